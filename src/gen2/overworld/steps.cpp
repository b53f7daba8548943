// What may follow a step of the player, in this order, until one of them takes over.
#include "base/one_more.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/creatures/happiness.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "gen2/scripts/phone.hpp"
#include "gen2/session/dialogue.hpp"
#include "sound/music.hpp"

namespace gen2 {

using core::Cell;
using core::CollPermissions;

// Both are divisors of the step counter in the save: every 512th step pleases the party, every 4th
// hurts the poisoned.
static constexpr int STEPS_OF_JOY = 512, STEPS_OF_POISON = 4;

void WorldController::afterStep() {
  steering_.arrived();
  // A step over the map's edge is settled first, because the events below look up the player's
  // cell on the current map.
  if (!map->grid->inBounds(player->cellX, player->cellY)) crossSeam();
  hopLeft_ = 0;
  // Whatever takes over here ends the step: the phone and wild encounters have no turn then.
  if (countSteps() || runCellEvents()) return;
  // The flag is cleared as it is read, so each permission gives the phone one chance. A call may
  // start a script, hence the test before encounter().
  if (std::exchange(phoneMayRing_, false)) Phone::tick(*this);
  if (!vm->running()) encounter();
}

// What the cell itself starts. After a message about the step it still runs: a repel that ends here skips neither a scene nor a door.
bool WorldController::runCellEvents() { return coordEvent() || startForcedMove() || stepIntoWarp() || seenByTrainer(); }

// True means that a message or dialogue has taken over. Its callback then runs the cell events,
// which afterStep() skips in that case.
bool WorldController::countSteps() {
  Table& save = *game.save;
  const int steps = oneMore(save.get("steps"));
  save.set("steps", steps);
  if (steps % STEPS_OF_JOY == 0) Happiness::changeParty(party(), Happiness::WALKED);
  DayCare::step(game, save);
  if (const int left = save.get("repelSteps").whole(); left > 0) {
    save.set("repelSteps", left - 1);
    // On the repel's last step eggs and poison wait until the message is closed, so that two
    // messages don't meet. The step itself has already been counted and is not counted again.
    if (left == 1) {
      game.say(game.strings("REPEL's effect\nwore off."), [this] {
        if (!hatchAndPoison()) runCellEvents();
      });
      return true;
    }
  }
  return hatchAndPoison();
}

// Hatches eggs and applies poison.
bool WorldController::hatchAndPoison() {
  // Read from the save again, because this may run later, from the callback of the repel's
  // message.
  const int steps = game.save->get("steps").whole();
  // An egg goes before poison: on a step where one hatches, nobody is hurt.
  if (Ref<Dez> egg = Eggs::step(game, party(), steps)) {
    Dialogue::start(game, [this, egg](Dialogue& talk) {
      talk.say(game.strings("Huh?"));
      Eggs::hatch(game, *egg);
      if (!talk.open("Gen2HatchAnim", table({{"dez", egg}}), {"onDone"}).event.empty()) talk.close();
      talk.say(game.strings("%s came\nout of its EGG!", egg->name), "Sfx_DexFanfare5079");
      if (talk.ask(game.strings("Give a nickname to\n%s?", egg->name))) {
        auto name = talk.open("Gen2NamingScreen", table({{"dez", egg}, {"maxLen", 10}}), {"onDone"});
        if (!name.event.empty()) talk.close();
        // An empty name leaves the creature without a nickname.
        if (!name.first.text().empty()) egg->nickname = name.first.text();
      }
      // Comes last, so that a script, door or trainer on this cell waits until the hatching is
      // over.
      runCellEvents();
    });
    return true;
  }
  return steps % STEPS_OF_POISON == 0 && hurtPoisoned();
}

// Takes 1 HP from each poisoned member that still has some. Returns true only when someone
// fainted, so mere damage flashes and sounds but lets the cell events follow at once.
bool WorldController::hurtPoisoned() {
  std::string fainted;
  bool hurt = false, able = false;
  for (int i = 1; i <= int(party().length()); ++i) {
    Ref<Dez> dez = Dez::at(party(), i);
    if (!dez || dez->isEgg.value_or(false)) continue;
    const bool poisoned = dez->status == "poison" || dez->status == "toxic";
    if (poisoned && dez->hpLeft() > 0) {
      hurt = true;
      dez->hp = dez->hpLeft() - 1;
      if (dez->hpLeft() == 0) {
        // Fainting ends the poison, and its counter goes with it.
        dez->status.reset();
        dez->toxicCounter.reset();
        Happiness::change(*dez, Happiness::FAINTED);
        fainted += (fainted.empty() ? "" : "\f") + game.strings("%s\nfainted!", Dez::displayName(dez.get()));
      }
    }
    // Taken after the loss of HP and for healthy members too, so it is false only when no one but
    // eggs is left. The message then leads to whiteOut() and not to the cell events.
    able |= dez->hpLeft() > 0;
  }
  if (hurt) {
    poisonFlashLeft_ = 4;
    sound("Sfx_Poison");
  }
  if (fainted.empty()) return false;
  game.say(fainted, [this, able] {
    if (able)
      runCellEvents();
    else
      whiteOut();
  });
  return true;
}

bool WorldController::coordEvent() {
  const Table* rows = map->def->get("coordEvents").table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value row = rows->get(double(i));
    // A row counts only in its own scene of the map. The first match is the only one run.
    if (row["x"] != player->cellX || row["y"] != player->cellY || row["scene"].whole() != scene()) continue;
    run(row["script"].text());
    // A script that has already ended doesn't hold up the step, and the other cell events get
    // their turn.
    return vm->running();
  }
  return false;
}

// Currents and spinners carry the player on until they end.
bool WorldController::startForcedMove() {
  const int code = map->grid->codeAt(player->cellX, player->cellY);
  // The lowest two bits of the code hold the direction, so masking them off leaves the kind,
  // shared by four codes.
  const bool current = (code & ~3) == CollPermissions::CURRENT, spinner = (code & ~3) == CollPermissions::SPINNER;
  if (!current && !spinner) return false;
  for (std::string_view direction : {"up", "down", "left", "right"})
    if (CollPermissions::points(code, direction)) forcedDirection_ = direction;
  return !forcedDirection_.empty();
}

bool WorldController::stepIntoWarp() {
  const int number = map->grid->warpAt(player->cellX, player->cellY);
  // A mat is a warp that isn't taken just by stepping on it. Number 0 means that the cell has no
  // warp.
  if (!number || map->grid->codeAt(player->cellX, player->cellY) == CollPermissions::MAT) return false;
  takeWarp(map->grid->warp(number), {});
  return true;
}

bool WorldController::seenByTrainer() {
  for (const Ref<Actor>& npc : npcs) {
    const Table& def = *npc->def;
    const int range = def.get("range").whole();
    // Passed over are people without a range or a trainer class, trainers already beaten and those
    // still walking.
    if (range <= 0 || !def.get("trainerClass").isText() || has(def.get("beaten").text()) || npc->moving) continue;
    const Cell way = core::towards(npc->facing);
    int distance = 0;
    for (int cells = 1; cells <= range && !distance; ++cells) {
      const Cell at{npc->cellX + way.x * cells, npc->cellY + way.y * cells};
      // The player's cell is tested before the obstacles. Any other cell that is blocked, occupied
      // or beyond the map's edge ends the view.
      if (at == Cell{player->cellX, player->cellY})
        distance = cells;
      else if (spotAt(at).beyond || !map->grid->isWalkable(at.x, at.y) || npcAtCell(at.x, at.y))
        break;
    }
    if (!distance) continue;
    // Stays set from the moment of being seen until the trainer has arrived.
    trainerApproaches_ = true;
    sound("Sfx_Shock");
    emote(npc, "shock", [this, npc, distance] {
      const Value song = game.data->get("gen2Trainers")[npc->def->get("trainerClass").text()]["encounterSong"];
      if (game.music) game.music->play(game.data, song.text("Music_MeetTrainer"), true, {.reason = "encounter"});
      // The trainer stops beside the player: seen from 3 cells away, 2 steps are walked, and from
      // 1 cell away none.
      walk(npc, std::vector<std::string>(size_t(distance - 1), npc->facing), [this, npc] {
        trainerApproaches_ = false;
        player->facePlayer(*npc);
        engage(npc);
      });
    });
    // Only the first trainer in the list who sees the player comes.
    return true;
  }
  return false;
}

}  // namespace gen2
