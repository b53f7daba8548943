// What may follow a step of the player, in this order, until one of them takes over.
#include "base/one_more.hpp"
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/overworld/encounters.hpp"
#include "gen1/overworld/overworld_controller.hpp"

namespace gen1 {

using core::CollPermissions;

static constexpr int POISON_FLASH_STEPS = 8;  // steps for which the map is dim

// Runs once the player has arrived on a cell. Counters come first, since the later checks read
// them: a safari step that brings the count from 1 to 0 ends the game on this same cell. A hook
// that fails or claims the step stops the rest, and a spinner's push with it.
void OverworldController::afterStep() {
  steering_.arrived();
  hopLeft_ = 0;
  // The player has walked over the edge onto a neighbouring map. This must come before all lookups
  // by cell, which need the new map and its coordinates.
  if (!map->inBounds(player->cellX, player->cellY)) crossSeam();
  if (!player) return;
  countSteps();
  bool over = false;
  if (!guarded("a step", [&] { over = scripts.onStep(*this, player->cellX, player->cellY); }) || over || !player)
    return forcedDirection_.clear();
  // The hook may have begun a talk or queued a script. A warp or battle must not start on top of
  // it.
  if (busy() || !pendingScripts.empty()) return;
  // The first of these that returns true has taken over and the others are skipped, so a forced
  // move goes before a warp, and a trainer's challenge before a wild creature.
  if (continueForcedMove() || stepOntoWarp() || endOfSafari() || blackOutIfAllFainted() || stopAtBadgeGuard() || seenByTrainer()) return;
  encounter();
}

// --- counters

void OverworldController::countSteps() {
  Table& save = *game.save;
  // At 1 the count drops to 0 and the message is queued. `encounter` runs later in the same step
  // and already sees 0, so that cell has no protection left.
  if (int left = save.get("repelSteps").whole(); left > 0) {
    save.set("repelSteps", left - 1);
    if (left == 1) pendingMessages_.push_back(game.strings("Wild creatures\ncome near again."));
  }
  if (Table* boarded = save.get("daycare").table()) boarded->set("steps", oneMore(boarded->get("steps")));
  if (Table* safari = save.get("safari").table(); safari && inSafari()) safari->set("steps", std::max(0, safari->get("steps").whole() - 1));
  poison();
}

// Hurts the poisoned party on one step in four. The stored count is the remainder: 1, 2, 3, then
// 0, and at 0 each poisoned creature that still stands loses 1 HP. One with 1 HP left faints,
// loses its status, and its message waits in `pendingMessages_`.
void OverworldController::poison() {
  const int steps = oneMore(game.save->get("poisonSteps"));
  game.save->set("poisonSteps", steps % 4);
  if (steps % 4) return;
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i) {
    if (creature->status != "PSN" || creature->hp <= 0) continue;
    poisonFlashLeft_ = POISON_FLASH_STEPS;
    if (--creature->hp > 0) continue;
    creature->status.reset();
    pendingMessages_.push_back(game.strings("%s\nfainted!", Kivvet::displayName(game.data, *creature)));
  }
  // The flash was set to its full length only if someone was hurt just now, so the sound plays
  // once, however many were hurt.
  if (poisonFlashLeft_ == POISON_FLASH_STEPS) sound(sounds::Not_Very_Effective);
}

// The whole party has fainted.
bool OverworldController::blackOutIfAllFainted() {
  Table& party = game.save->child("party");
  // An empty party does not count as fainted, so the player can walk about before he owns a
  // creature.
  if (party.length() == 0 || Party::firstHealthy(party, game.data)) return false;
  std::string words, name(game.save->get("player")["name"].text());
  // Messages still waiting, such as who fainted, become the first pages of this text. They are
  // cleared here so that they are not shown a second time.
  for (const std::string& line : pendingMessages_) words += line + "\f";
  pendingMessages_.clear();
  // Keeps the player from acting while the box is open. No person is involved, hence no
  // `beginTalk`.
  talking_ = true;
  say(words + game.strings("%s is out of\nuseable KIVVET!\f%s blacked\nout!", name, name), [this] { returnAfterBlackout(); });
  return true;
}

// --- currents and spinners

bool OverworldController::areCurrentsStopped() const {
  // True once the flag of each boulder hole that the dataset lists for this map is set. One open
  // hole keeps the currents running, and a map without such holes gives false, so its currents do
  // not stop.
  bool plugged = false;
  const Value holes = game.dataset["field"]["boulderHoles"], set = game.save->get("flags");
  if (!holes.isTable()) return false;
  for (const auto& [above, list] : *holes.table())
    for (int i = 1; list[i].isTable(); ++i) {
      if (list[i]["map"] != map->id || !list[i]["flag"].isText()) continue;
      if (!set[list[i]["flag"].text()].truthy()) return false;
      plugged = true;
    }
  return plugged;
}

bool OverworldController::continueForcedMove() {
  // The mask clears the two lowest bits, so four neighbouring codes form one family; `points` then
  // tells which way the exact code leads.
  const int code = map->grid->codeAt(player->cellX, player->cellY), family = code & 0xFC;
  const bool current = family == CollPermissions::CURRENT && player->surfing && !areCurrentsStopped();
  // A new arrow replaces the direction. On plain floor the old one is kept, which is how a spinner
  // sends the player on over cells without arrows until something blocks him.
  if (current || family == CollPermissions::SPINNER) {
    for (std::string_view way : {"up", "down", "left", "right"})
      if (CollPermissions::points(code, way)) forcedDirection_ = way;
  } else if (CollPermissions::isWater(code)) {
    forcedDirection_.clear();  // out of the current
  }
  if (forcedDirection_.empty()) return false;
  if (blocked(*player, forcedDirection_)) {
    forcedDirection_.clear();
    return false;
  }
  startWalk(*player, forcedDirection_);
  return true;
}

bool OverworldController::stepOntoWarp() {
  Value warp = map->warpAtCell(player->cellX, player->cellY);
  if (warp.isNone() || map->grid->codeAt(player->cellX, player->cellY) == CollPermissions::MAT)
    return false;  // a mat leads on only with one more step
  takeWarp(warp);
  return true;
}

// --- the safari zone

bool OverworldController::inSafari() const {
  return std::string_view(map->id).starts_with("SAFARI_ZONE") && map->id != maps::SAFARI_ZONE_GATE && game.save->get("safari").isTable();
}

bool OverworldController::endOfSafari() {
  if (!inSafari()) return false;
  Value safari = game.save->get("safari");
  // Either count at zero ends the game. If balls are left, it was the steps that ran out, and the
  // text below is chosen by that.
  if (safari["steps"].whole() > 0 && safari["balls"].whole() > 0) return false;
  talking_ = true;
  say(
      game.strings(safari["balls"].whole() > 0 ? "Ding-dong!\fTime's up! Your\ngame is over!"
                                               : "Ding-dong!\fThat was your last\nball! Your game is\vover!"),
      [this] {
        game.save->set("safari", {});
        game.save->set("safariGameOver", true);
        // Looks for the gate's warp with the smallest `y`. On a tie the earlier one stays: with
        // rows at 5, 0 and 0 the second is taken. The talk ends only on arrival, so the player
        // cannot act in between.
        Value gate = game.dataset["maps"][maps::SAFARI_ZONE_GATE]["warps"], door = gate[1];
        for (int i = 2; gate[i].isTable(); ++i)
          if (gate[i]["y"].whole() < door["y"].whole()) door = gate[i];
        startWarpTo(maps::SAFARI_ZONE_GATE, door["x"].whole(), door["y"].whole(), "down", EndOfTalk{this});
      },
      sounds::Public_Address);
  return true;
}

// --- the guarded road before the last cave

bool OverworldController::stopAtBadgeGuard() {
  // A guard stops the player who steps into his row, at any distance. One whose flag is set is
  // passed over, so each of them asks only until he has let the player through.
  struct Guard {
    std::string_view text, badge, flag;
  };
  static constexpr Guard GUARDS[] = {
      {texts::TEXT_ROUTE23_GUARD1, items::R1_BADGE_8, flags::EVENT_PASSED_R1_BADGE_8_CHECK},
      {texts::TEXT_ROUTE23_GUARD2, items::R1_BADGE_7, flags::EVENT_PASSED_R1_BADGE_7_CHECK},
      {texts::TEXT_ROUTE23_GUARD3, items::R1_BADGE_4, flags::EVENT_PASSED_R1_BADGE_4_CHECK},
      {texts::TEXT_ROUTE23_GUARD4, items::R1_BADGE_3, flags::EVENT_PASSED_R1_BADGE_3_CHECK},
      {texts::TEXT_ROUTE23_GUARD5, items::R1_BADGE_2, flags::EVENT_PASSED_R1_BADGE_2_CHECK},
      {texts::TEXT_ROUTE23_SWIMMER1, items::R1_BADGE_6, flags::EVENT_PASSED_R1_BADGE_6_CHECK},
      {texts::TEXT_ROUTE23_SWIMMER2, items::R1_BADGE_5, flags::EVENT_PASSED_R1_BADGE_5_CHECK},
  };
  if (map->id != maps::ROUTE_23) return false;
  for (const Ref<Actor>& npc : npcs) {
    if (npc->cellY != player->cellY || !npc->def) continue;
    for (const Guard& guard : GUARDS) {
      if (npc->def->get("text") != guard.text || game.save->get("flags")[guard.flag].truthy()) continue;
      beginTalk(npc);
      badgeGuardCheck(guard.badge, guard.flag, EndOfTalk{this});
      return true;
    }
  }
  return false;
}

// --- wild creatures

void OverworldController::encounter() {
  Value here = game.dataset["encounters"][map->id];
  if (!here.isTable()) return;
  const int code = map->grid->codeAt(player->cellX, player->cellY);
  // The player's way of moving decides first: while surfing only the water list counts, even in a
  // bare cave. On land it takes grass underfoot or a map without any grass.
  Value area = player->surfing ? here["water"] : CollPermissions::isGrass(code) || bareCave_ ? here["grass"] : Value();
  if (!area.isTable()) return;
  Ref<Creature> first = Party::firstHealthy(game.save->child("party"), game.data);
  // Without a healthy creature there can be no battle. The hook is then not asked, and `first` is
  // not read below.
  bool quiet = !first;
  guarded("an encounter", [&] { quiet = quiet || scripts.noBattles(*this, player->cellX, player->cellY); });
  if (quiet) return;
  // While a repel lasts, the level of the first healthy creature goes into the roll as the lowest
  // level; a leader at level 20 gives 20. Otherwise it is 0.
  const int lowest = game.save->get("repelSteps").whole() > 0 ? first->level : 0;
  if (auto wild = Encounters::roll(area, game.services.chance, lowest)) startWildBattle(*wild, false);
}

void OverworldController::startWildBattle(const Wild& wild, bool hooked) {
  guarded("an encounter", [&] {
    Ref<BattleState> battle = newWild(game, wild.species, wild.level, hooked);
    // The safari rules are put on the battle before it is pushed, together with the saved table
    // that holds steps and balls.
    if (inSafari()) makeSafari(*battle, game.save->get("safari").table());
    pushBattle(battle);
  });
}

// A map with wild creatures but without grass: they are on every cell.
bool OverworldController::isBareCave() const {
  // Scans the whole map, and a single cell of grass makes it false. `encounter` reads the stored
  // `bareCave_` instead of repeating this on each step.
  if (!game.dataset["encounters"][map->id]["grass"].isTable()) return false;
  for (int y = 0; y < map->grid->heightCells(); ++y)
    for (int x = 0; x < map->widthCells; ++x)
      if (CollPermissions::isGrass(map->grid->codeAt(x, y))) return false;
  return true;
}

}  // namespace gen1
