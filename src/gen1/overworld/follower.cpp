/*
 * Keeps one actor trailing the player: the cell that the player leaves becomes the target of a
 * walk, which update() then advances until it is done. isOut() decides from the edition, the save
 * and the party whether it may show at all; current() adds whether it stands apart from the
 * player, and pressing, making way and drawing rely on that. enter() has to come first, as it
 * creates the actor, without which the movement functions return early. The functions at the end
 * give scripts access through the controller.
 */
#include "gen1/overworld/follower.hpp"

#include "core/ids/gen1_species.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/creatures/sprites.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using core::Cell;

static constexpr const char* SLEEPS = "followerCenterSleepScene";  // set by the singing creature
static constexpr int STARTLED = 60, ASIDE = 16;

bool Follower::isOut() const {
  Game& game = world_.game;
  if (game.services.versions.get() != "vessik" || !world_.player) return false;
  const Table& save = *game.save;
  if (world_.player->surfing || save.get("followerInBall").truthy() || save.get("onBike").truthy()) return false;
  const FollowerCreature heart(game);
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i)
    if (creature->hp > 0 && heart.isStarterFollower(creature.get())) return true;
  return false;
}

// Standing still in the player's cell counts as not there, so after enter() this is null until the
// player's cell changes. The player must exist once the actor does, as his cell is read before
// isOut() tests for him.
Actor* Follower::current() const {
  if (!actor_ || leftBehind_ || (!actor_->moving && actor_->cellX == world_.player->cellX && actor_->cellY == world_.player->cellY) ||
      !isOut())
    return nullptr;
  return actor_.get();
}

bool Follower::asleep() const { return world_.get(SLEEPS).truthy(); }

void Follower::startle() {
  Game& game = world_.game;
  // At step 1000 this gives 1060, and startled() holds up to step 1059.
  startledUntil_ = game.logicStep + STARTLED;
  if (game.sound) game.sound->playFollowerCry(game.data);
}

bool Follower::startled() const { return world_.game.logicStep < startledUntil_; }

void Follower::enter() {
  hopLeft_ = 0;
  if (asleep()) world_.set(SLEEPS, {});
  leftBehind_ = false;
  world_.followerHop = {};
  if (world_.game.services.versions.get() != "vessik") return;
  if (!actor_) {
    actor_ = make<Actor>();
    actor_->def = table({{"name", species::FOLLOWER}, {"sprite", species::FOLLOWER}});
  }
  actor_->place(world_.player->cellX, world_.player->cellY);
  actor_->facing = world_.player->facing;
}

void Follower::comeOut() {
  enter();
  if (!actor_) return;
  const Cell behind = Cell{actor_->cellX, actor_->cellY} + core::towards(core::opposite(actor_->facing));
  // If the cell behind is blocked or taken, it stays under the player, where current() does not
  // report it.
  if (world_.map->isWalkableCell(behind.x, behind.y) && !world_.npcAtCell(behind.x, behind.y)) actor_->place(behind.x, behind.y);
}

void Follower::playerLeaves(Cell cell, int pace) {
  if (!actor_ || asleep()) return;
  // Away now or at the step before, it does not walk but is put on the cell just left. Coming back
  // thus takes one step, without a walk across the map from where it was last seen.
  const bool wasAway = std::exchange(leftBehind_, !isOut());
  if (leftBehind_ || wasAway) {
    hopLeft_ = 0;
    world_.followerHop = {};
    return actor_->place(cell.x, cell.y);
  }
  // An unfinished walk is completed at once, so that the distance below is measured from a whole
  // cell.
  if (actor_->moving) actor_->place(*actor_->targetX, *actor_->targetY);
  const Cell from{actor_->cellX, actor_->cellY}, between{(from.x + cell.x) / 2, (from.y + cell.y) / 2};
  // The longer side counts as the distance. One or two cells are walked, with a pace of 16 over
  // two cells giving 8; anything further is bridged by placing it.
  const int cells = std::max(std::abs(cell.x - from.x), std::abs(cell.y - from.y));
  if (cells == 0) return;
  if (cells > 2) return actor_->place(cell.x, cell.y);
  walkTo(cell, std::max(1, pace / cells));  // it hurries to catch up
  // Two cells with a ledge between them mean that the player jumped, so it hops after him.
  if (cells < 2 || !core::CollPermissions::isLedge(world_.map->grid->codeAt(between.x, between.y))) return;
  hopLeft_ = pace;
  world_.followerHop = true;
}

void Follower::walkTo(Cell cell, int pace) {
  const int dx = cell.x - actor_->cellX, dy = cell.y - actor_->cellY;
  // Sideways wins when both differ: one right and one down faces right.
  actor_->facing = dx > 0 ? "right" : dx < 0 ? "left" : dy > 0 ? "down" : "up";
  actor_->targetX = cell.x;
  actor_->targetY = cell.y;
  actor_->moving = true;
  actor_->stepFramesCur = pace;
  actor_->stepFlip = !actor_->stepFlip;
}

// Under the player nothing bumps into it.
void Follower::makeWay() {
  if (current()) walkTo({world_.player->cellX, world_.player->cellY}, ASIDE);
}

void Follower::update() {
  if (!actor_ || !actor_->moving) return;
  const auto& scenes = world_.scriptMoves;  // a script that moves it also advances it
  if (std::any_of(scenes.begin(), scenes.end(), [&](const Ref<ScriptMove>& move) { return move->actor == actor_; })) return;
  if (hopLeft_ > 0) --hopLeft_;
  if (!actor_->advance()) return;
  hopLeft_ = 0;
  world_.followerHop = {};
}

// Moves everything over to the coordinates of the map just entered, whose origin lay at `at`. With
// `at` (20, 0), cell 20 becomes 0 and px 320 becomes 0. The target has to shift too, or a walk in
// progress would head for a cell of the old map.
void Follower::seamCrossed(Cell at) {
  if (!actor_) return;
  actor_->cellX -= at.x;
  actor_->cellY -= at.y;
  actor_->px -= at.x * 16;
  actor_->py -= at.y * 16;
  if (actor_->targetX) *actor_->targetX -= at.x;
  if (actor_->targetY) *actor_->targetY -= at.y;
}

bool Follower::pressedAt(Cell cell) {
  const Actor* there = current();
  if (!there || there->cellX != cell.x || there->cellY != cell.y) return false;
  Game& game = world_.game;
  if (asleep()) {
    world_.set(SLEEPS, {});
    game.screens.push(game, "PicBox", Sprites::of(game.data, species::FOLLOWER, true).path,
                      game.strings("It is fast asleep.\f… Oh! Now it is\nawake."));
    return true;
  }
  actor_->facePlayer(*world_.player);
  if (game.sound) game.sound->playFollowerCry(game.data);
  const FollowerCreature inside(game);
  const int heart = inside.happiness();
  // High spirits win over happiness; otherwise 99 looks away, 100 to 199 looks up, and 200 or more
  // smiles.
  std::string mood = game.strings(inside.mood() > FollowerCreature::CALM ? "It is in high\nspirits!"
                                  : heart < 100                          ? "It looks the other\nway."
                                  : heart < 200                          ? "It looks up at\nyou."
                                                                         : "It can't stop\nsmiling at you!");
  game.screens.push(game, "PicBox", Sprites::of(game.data, species::FOLLOWER, true).path, mood);
  return true;
}

// --- called by scripts

void OverworldController::spawnFollower() {
  game.save->set("followerInBall", {});
  follower_->comeOut();
}

Ref<Actor> OverworldController::followerActor() const { return follower_->current(); }

void OverworldController::followerMakeWay() { follower_->makeWay(); }

void OverworldController::followerSees(FollowerMoment moment) {
  if (!follower_->isOut()) return;
  game.save->set("followerMapScriptActive", true);  // for mods; cleared by the maps outside
  if (moment == FollowerMoment::TinkerWalksAroundPlayer) followerMakeWay();
  follower_->startle();
}

}  // namespace gen1
