// What A does on the map: people, signs, objects.
#include "base/logger.hpp"
#include "creatures/bag.hpp"
#include "gen2/battle/trainer_record.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "gen2/session/dialogue.hpp"

namespace gen2 {

using core::Cell;
using core::CollPermissions;

void WorldController::run(std::string_view key, const Ref<Actor>& npc) { vm->start(key, npc); }

// Nothing happens until the player stands still with no walk forced on him. Then the nearest claim
// wins: a person, a sign, a hidden item, and last a field move for the cell ahead.
void WorldController::interact() {
  if (busy() || player->moving || !forcedDirection_.empty()) return;
  const Cell way = core::towards(player->facing), here{player->cellX, player->cellY};
  const Cell ahead = here + way;
  const int code = map->grid->codeAt(ahead.x, ahead.y);
  Ref<Actor> object = npcAtCell(ahead.x, ahead.y);
  // A counter is reached across: with the player at (4,6) facing up and a counter at (4,5), the
  // person at (4,4) answers.
  if (!object && code == CollPermissions::COUNTER) object = npcAtCell(ahead.x + way.x, ahead.y + way.y);
  if (!object) object = npcAtCell(here.x, here.y);  // people from other machines can be walked through, so one may share the player's cell
  if (object) return talkTo(object);
  if (readSign(ahead) || findHidden(ahead)) return;
  offerFieldMove(ahead);
}

// A text without an entry in `gen2Text` is shown as it stands, because the key itself is the
// fallback.
static std::string wordsOf(const Game& game, const Value& text) {
  return std::string(game.data->get("gen2Text")[text.text()].text(text.text()));
}

// The first property that fits decides, so an object with a script never gets as far as its item,
// trainer class or text.
void WorldController::talkTo(const Ref<Actor>& object) {
  if (object->moving) return;
  const Table& def = *object->def;
  render::Theme::of(game).press();
  if (Value key = def.get("script"); key.isText()) {
    // A missing script is only reported here; `run` is still called with its key.
    if (!game.data->get("gen2Scripts")[key.text()].isTable()) blameMod(def, "has no script '" + toText(key) + "'");
    return run(key.text(), object);
  }
  if (def.get("item").isText()) return pickUp(object);
  if (def.get("trainerClass").isText()) {
    object->facePlayer(*player);
    // The event named by `beaten` chooses between a fight and the words for afterwards. `engage`
    // sets it on a win only.
    if (!has(def.get("beaten").text())) return engage(object);
    return game.say(wordsOf(game, def.get("after")));
  }
  if (def.get("move") == "push") {
    if (!canPushBoulders_ && askFieldMove("STRENGTH", "This boulder can\nbe moved!\fUse %s?")) return;
    return game.say(game.strings(canPushBoulders_ ? "It can be pushed now." : "It could be moved\nwith enough\vstrength."));
  }
  if (Value text = def.get("text"); text.isText()) {
    object->facePlayer(*player);
    return game.say(wordsOf(game, text));
  }
  blameMod(def, "has neither 'text' nor 'script'");
}

void WorldController::pickUp(const Ref<Actor>& object) {
  const std::string id(object->def->get("item").text()), name(game.data->get("items")[id]["name"].text(id));
  // The bag is tried before the event is set. If it is full, the event stays unset and the item
  // can be tried again later.
  if (!creatures::Bag::add(*game.save, id, 1, game.data))
    return game.say(game.strings("{PLAYER} found\n%s!\fBut the PACK\nis full…", name));
  set(object->def->get("event").text());
  refreshActors();
  game.say(game.strings("{PLAYER} found\n%s!", name), {}, render::TextBox::soundOpts(game, "Sfx_Item"));
}

bool WorldController::readSign(Cell at) {
  const Table* signs = map->def->get("signs").table();
  for (size_t i = 1; signs && i <= signs->length(); ++i) {
    const Value sign = signs->get(double(i));
    if (sign["x"] != at.x || sign["y"] != at.y) continue;
    // The first sign on the cell decides. Seen from the wrong side it counts as no sign, so
    // `interact` goes on to hidden items.
    if (sign["facing"].isText() && sign["facing"] != player->facing) return false;
    if (sign["script"].isText())
      run(sign["script"].text());
    else
      game.say(wordsOf(game, sign["text"]));
    return true;
  }
  return false;
}

bool WorldController::findHidden(Cell at) {
  const Table* items = map->def->get("hiddenItems").table();
  for (size_t i = 1; items && i <= items->length(); ++i) {
    const Value row = items->get(double(i));
    if (row["x"] != at.x || row["y"] != at.y) continue;
    // The event's name is built from the map's id and the cell: an item at (3,7) on map `M` gives
    // `M_hidden_3_7`. Moving the item or renaming the map therefore makes it new to existing
    // saves.
    const std::string event = map->id + "_hidden_" + std::to_string(at.x) + "_" + std::to_string(at.y), id(row["item"].text());
    if (has(event)) return false;
    const std::string name(game.data->get("items")[id]["name"].text(id));
    if (!creatures::Bag::add(*game.save, id, 1, game.data)) {
      game.say(game.strings("{PLAYER} found\n%s!\fBut the PACK\nis full…", name));
      // This counts as found although the event is unset: A is used up, and the item can still be
      // taken once there is room.
      return true;
    }
    set(event);
    game.say(game.strings("{PLAYER} found\n%s!", name), {}, render::TextBox::soundOpts(game, "Sfx_Item"));
    return true;
  }
  return false;
}

void WorldController::engage(const Ref<Actor>& trainer) {
  // The callbacks below outlive this call, so they hold the definition itself and do not depend on
  // the actor.
  const Ref<Table> def = trainer->def;
  Dialogue::start(game, [this, def](Dialogue& talk) {
    if (std::string words = wordsOf(game, def->get("battle")); !words.empty()) talk.say(words);
    BattleRequest request;
    request.cause = BattleRequest::Cause::Trainer;
    request.trainer = TrainerRecord::build(game, def->get("trainerClass").text(), def->get("party"));
    // Without a party no battle starts and `beaten` stays unset; only the map's music is put back.
    if (!request.trainer.isTable()) {
      Logger::warn("%s has nobody to fight with", def->get("name").text());
      return restoreMapMusic();
    }
    if (Value won = def->get("won"); won.isText()) request.trainer.table()->set("winText", wordsOf(game, won));
    startBattle(std::move(request), [this, def](std::string_view outcome) {
      if (outcome != "win") return;
      set(def->get("beaten").text());
      // `beaten` is set by now, so this script already sees the trainer as defeated.
      if (Value key = def->get("afterBattle"); key.isText()) run(key.text());
    });
  });
}

}  // namespace gen2
