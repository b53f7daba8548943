// Trainers who see the player, their battles, and what follows.
#include "base/logger.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/scripts/commands.hpp"
#include "gen1/scripts/victories.hpp"
#include "render/battle_wipe.hpp"
#include "sound/music.hpp"

namespace gen1 {

using core::Cell;

// Turns a trainer who stands on the map into a battle and settles what follows it. seenByTrainer
// finds one whose line of sight reaches the player, shows the bubble, walks the trainer over and
// hands on to engageTrainer, which says the challenge and starts the battle. The battle comes back
// through onFinish to afterTrainerBattle, where a win is recorded and leads on to the closing
// words, the reward and the machine. The steps are chained by callbacks: one that dropped its done
// would leave the caller waiting. pushBattle is the common way onto the stack, and
// restoreBattleContinuation rebuilds the callback from a saved origin.
static constexpr int SURPRISE = 60;  // steps for which the bubble shows

// Headers are found by the map's label and the object's place in the map's list, which
// createActors stores as its index. Callers must expect a value that is no table.
Value OverworldController::headerOf(const Actor& object) const {
  return game.dataset.trainerHeader(map->def->get("label").text(), object.index());
}

// The text of a label; empty: there is none.
std::string OverworldController::line(const Value& label) const { return std::string(game.dataset["text"][label.text()].text()); }

// Object 4 of a map with the id "X" gives "X_obj_4". The key is written to the save after a win
// and read back by trainerDefeated, so a new format would bring beaten trainers back.
static std::string keyOf(const Map& map, const Actor& object) { return map.id + "_obj_" + std::to_string(object.index()); }

// Either record is enough: the header's event flag, or the entry under keyOf, which also covers
// trainers without an event.
bool OverworldController::trainerDefeated(const Actor& object) {
  Value event = headerOf(object)["event"];
  return (event.isText() && game.save->get("flags")[event.text()].truthy()) ||
         game.save->get("defeatedTrainers")[keyOf(*map, object)].truthy();
}

// --- sight

int OverworldController::distanceInSight(const Actor& trainer) const {
  // With the trainer at (3,5) and the player at (6,5), dx is 3, dy is 0 and cells is 3.
  const int dx = player->cellX - trainer.cellX, dy = player->cellY - trainer.cellY, cells = std::abs(dx) + std::abs(dy);
  // The first test is true when both differences are zero or neither is, so the same cell and
  // diagonals are out. The second demands that the trainer faces the player.
  if ((dx != 0) == (dy != 0) || core::towards(trainer.facing, cells) != Cell{dx, dy} || trainer.moving) return 0;
  Value header = headerOf(trainer);
  if (!header.isTable() || cells > header["range"].whole(1)) return 0;
  // Looks at the cells strictly between the two, here (4,5) and (5,5). A wall or somebody standing
  // there blocks the view.
  for (int i = 1; i < cells; ++i) {
    const Spot between = spotAt(Cell{trainer.cellX, trainer.cellY} + core::towards(trainer.facing, i));
    if (core::CollPermissions::isWall(between.code()) || taken(between, nullptr)) return 0;
  }
  return cells;
}

// The first trainer in the order of npcs who qualifies takes the player, and the rest are not
// asked. True means that a talk has begun and the player is no longer free to walk.
bool OverworldController::seenByTrainer() {
  for (const Ref<Actor>& npc : npcs) {
    if (!npc->def || !npc->def->get("trainerClass").isText()) continue;
    const int cells = distanceInSight(*npc);
    if (cells == 0 || trainerDefeated(*npc)) continue;
    beginTalk(nullptr);
    engaging = true;
    playTrainerMusic(npc->def->get("trainerClass").text());
    emote = make<Emote>();
    emote->frames = SURPRISE;
    emote->object = npc;
    emote->bubble = Emote::EXCLAMATION;
    // Runs once the bubble is gone. The Ref and the distance are captured by value, since the
    // loop's variables no longer exist by then.
    emote->done = [this, npc = npc, cells] {
      // The trainer walks over at the normal pace; the old one is kept and put back on arrival.
      const auto pace = std::exchange(npc->stepFrames, PACE);
      // One step fewer than the distance, so the trainer stops beside the player: 3 cells away
      // means 2 steps, and a neighbour takes none.
      scriptMove(npc, npc->facing, cells - 1, [this, npc, pace] {
        npc->stepFrames = pace;
        player->facePlayer(*npc);
        engageTrainer(npc, EndOfTalk{this});
      });
    };
    return true;
  }
  return false;
}

// A class without an encounterSong of its own gets the male trainer's tune.
void OverworldController::playTrainerMusic(std::string_view trainerClass) {
  if (!game.music) return;
  Value song = game.dataset["trainers"][trainerClass]["encounterSong"];
  game.music->play(game.data, song.text(songs::Music_MeetMaleTrainer), true, {.reason = "encounter"});
}

// --- the battle of a trainer who stands on the map

void OverworldController::engageTrainer(const Ref<Actor>& object, Done done, Engagement engagement) {
  // Without an object there is nobody to fight, but done must still run so that the caller goes
  // on.
  if (!object || !object->def) return done();
  engaging = true;
  playTrainerMusic(object->def->get("trainerClass").text());
  std::string words = engagement.skipOwnText ? "" : line(headerOf(*object)["battle"]);
  say(words, [this, object, done = std::move(done), engagement = std::move(engagement)] { startTrainerBattle(object, done, engagement); });
}

// Needs an object with a def, which engageTrainer has checked. The battle gets its callbacks
// before it is pushed, because pushBattle fills in a default for a missing onFinish.
void OverworldController::startTrainerBattle(const Ref<Actor>& object, Done done, const Engagement& engagement) {
  const std::string trainer(object->def->get("trainerClass").text());
  const int party = object->def->get("party").whole(1);
  auto made = guard([&] { return newTrainer(game, trainer, party); });
  if (!made) {
    Logger::error("no battle against %s on %s: %s", object->name(), map->id, made.error());
    // A battle that can't be built must release the player here, as no onFinish will ever do it.
    engaging = {};
    return done();
  }
  const Ref<BattleState>& battle = *made;
  // ownEnd means that the header's "won" line is said on the map afterwards. A caller's endText
  // replaces it inside the battle, and the reward then counts as shown unless rewardShown says
  // otherwise.
  const bool ownEnd = engagement.endText.empty(), shown = engagement.rewardShown.value_or(!ownEnd);
  if (!ownEnd) battle->endBattleText = engagement.endText;
  if (!engagement.jingle.empty()) {
    battle->endBattleSound = engagement.jingle;
    battle->endBattleSoundPage = engagement.jinglePage;
  }
  if (done.target<EndOfTalk>())  // nothing else waits for the battle's end: a checkpoint can resume it
    battle->checkpointOrigin = table({{"kind", "trainer_encounter"},
                                      {"map", map->id},
                                      {"npcId", object->def->get("text")},
                                      {"trainerClass", trainer},
                                      {"partyIndex", party},
                                      {"ownEnd", ownEnd},
                                      {"rewardShown", shown}});
  // Captures copies, because the parameters are references and the battle ends long after this
  // call has returned.
  battle->onFinish = [=, this](const std::string& result, BattleState& over) {
    afterTrainerBattle(result, over, object, {ownEnd, shown}, done);
  };
  pushBattle(battle, object);
}

void OverworldController::afterTrainerBattle(const std::string& result, BattleState& battle, const Ref<Actor>& object, Aftermath after,
                                             const Done& done) {
  // Comes first, so that a lost battle has already started the way home when done runs.
  afterBattle(result, battle);
  if (result == "win") return afterTrainerDefeat(object, Victories::find(*battle.oppClass, battle.partyIndex.value_or(1)), after, done);
  engaging = {};
  done();
}

// The win is written down before the scripts and the talk, so onVictory already finds the flags
// set. The callbacks are built from last to first; they run as won line, reward, machine, end.
void OverworldController::afterTrainerDefeat(const Ref<Actor>& object, const Victory* victory, Aftermath after, const Done& done) {
  game.save->child("defeatedTrainers").set(Value(keyOf(*map, *object)), true);
  const Value header = headerOf(*object);
  if (header["event"].isText()) flags().set(header["event"], true);
  const bool granted = victory && Victories::apply(*this, *victory);
  guarded("a victory", [&] { scripts.onVictory(*this); });

  auto end = [this, done] {
    engaging = {};
    done();
  };
  auto machine = [this, victory, granted, end] {
    if (granted && !victory->machine.empty())
      offerGymTm(*victory, end);
    else
      end();
  };
  auto reward = [this, victory, granted, after, machine] {
    // The reward's words are skipped when nothing was granted or the battle has already shown
    // them, but the machine is still considered.
    if (!granted || after.rewardShown) return machine();
    sayLines(victory->dialogue, Victories::badgeSoundFor(game, *victory), machine);
  };
  say(after.ownEnd ? line(header["won"]) : "", reward);
}

// victory is captured by reference and must outlive the talk. With a full bag gotFlag stays unset,
// so the save doesn't claim that the machine was handed over.
void OverworldController::offerGymTm(const Victory& victory, Done done) {
  sayLines(victory.tmPre, {}, [this, &victory, done = std::move(done)] {
    const std::string item = Victories::machine(game, victory);
    game.stringBuffer = itemName(game, item);
    if (!::creatures::Bag::add(*game.save, item, 1, game.data)) return say(line(victory.noRoom), done);
    if (!victory.gotFlag.empty()) flags().set(victory.gotFlag, true);
    sayLines(victory.tmDialogue, victory.tmSound, done);
  });
}

// The jingle plays with the first line; the others wait for its end.
void OverworldController::sayLines(std::span<const std::string_view> labels, std::string_view jingle, Done done) {
  if (labels.empty()) return done();
  // subspan copies no labels, so the list behind it has to last until the final line is said.
  auto rest = [this, left = labels.subspan(1), done = std::move(done)] { sayLines(left, {}, done); };
  say(line(labels[0]), std::move(rest), jingle);
}

// --- every battle that begins on the map

void OverworldController::pushBattle(const Ref<BattleState>& battle, const Ref<Actor>&) {
  // A battle that already has an onFinish keeps it and its origin. The others get the plain
  // aftermath, and wild ones also a checkpoint.
  if (!battle->onFinish) {
    battle->onFinish = [this](const std::string& result, BattleState& over) { afterBattle(result, over); };
    if (battle->checkpointOrigin.isNone() && battle->kind == "wild")
      battle->checkpointOrigin = table({{"kind", "wild_encounter"}, {"map", map->id}});
  }
  playBattleTheme(*battle);
  // Three levels make the difference: against a level 10 creature, one of level 13 counts as
  // stronger and one of level 12 doesn't.
  const render::BattleWipe::Situation situation{
      .trainer = battle->kind != "wild",
      .indoors = !map->def->get("outdoor").truthy(),
      .stronger = battle->player && battle->enemy && battle->enemy->dez->level >= battle->player->dez->level + 3};
  // The battle itself is pushed by the wipe's callback, so it doesn't run underneath the effect.
  game.stack->push(make<render::BattleWipe>(game, situation, 100, [this, battle] { game.stack->push(battle); }));
}

// Losing to the rival in the starter lab does neither: there is no blackout and no look at the
// safari.
void OverworldController::afterBattle(const std::string& result, BattleState& battle) {
  if (result == "lose" && !isStarterLabRival(battle)) return returnAfterBlackout();
  if (player && result != "lose") endOfSafari();
}

// Gives a restored battle the onFinish it can't carry in a save. The keys must match those written
// by startTrainerBattle and pushBattle. False means that the origin is unknown or its trainer
// isn't on the map.
bool OverworldController::restoreBattleContinuation(const Ref<BattleState>& battle, const Value& origin) {
  const Value kind = origin["kind"];
  if (kind == "wild_encounter") {
    battle->onFinish = [this](const std::string& result, BattleState& over) { afterBattle(result, over); };
    return true;
  }
  if (kind == "script_battle") return runner->resume(origin, battle, EndOfTalk{this});
  if (kind != "trainer_encounter") return false;
  for (const Ref<Actor>& npc : npcs) {
    if (!npc->def || npc->def->get("text") != origin["npcId"]) continue;
    // Opens the talk that EndOfTalk will close after the battle, as seenByTrainer did the first
    // time.
    beginTalk(npc);
    engaging = true;
    const Aftermath after{origin["ownEnd"].truthy(), origin["rewardShown"].truthy()};
    battle->onFinish = [this, npc = npc, after](const std::string& result, BattleState& over) {
      afterTrainerBattle(result, over, npc, after, EndOfTalk{this});
    };
    return true;
  }
  return false;
}

}  // namespace gen1
