/*
 * Plays a script on a fiber, so that a command can wait in the middle of a row while the game goes
 * on. `run` guards the whole script, `play` takes its rows in turn, and each goes to
 * `playCommand`. `place_` points to the position in the innermost rows, which `jump` changes and
 * `checkpointOrigin` stores. When the fiber ends, `resume` tells the runner.
 */
#include "gen1/scripts/scene.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen1/battle/battle_state.hpp"
#include "gen1/scripts/commands.hpp"
#include "render/text_box.hpp"
#include "sound/sound.hpp"

namespace gen1 {

Scene::Scene(ScriptRunner& runner, Script script, RunOptions options)
    : Conversation(runner.overworld_.game),
      ow(runner.overworld_),
      game(ow.game),
      npc(options.npc),
      runner_(runner),
      script_(std::move(script)),
      options_(std::move(options)),
      fiber_([this] { run(); }) {}

// --- running

void Scene::run() {
  auto played = guard([&] { play(script_); });
  if (!played) {
    // The failed `play` has left its `Place` behind on the stack, so the pointer must not outlive
    // it.
    place_ = nullptr;
    reportMissing(played.error());
    closeOpenBoxes();
  }
  // Done after a failure too, or the screen could stay dark. The guard keeps a failing fade from
  // leaving the fiber.
  if (ow.screenFade) guard([&] { playCommand(*this, "fade", {"in"}); });
  if (!nextBox.cry.empty() && game.sound) game.sound->playCry(game.data, nextBox.cry);
}

// Reports to the mod whose script it is, else to the log.
void Scene::reportMissing(const std::string& what) const {
  const Value talk = npc && npc->def ? npc->def->get("text") : Value();
  std::string text = "script on " + (ow.map ? ow.map->id : "no map") + (talk.isText() ? ", " + toText(talk) : "") + ": " + what;
  if (options_.source.empty())
    Logger::warn("%s", text);
  else
    game.runtime.reportError(options_.source, text);
}

void Scene::resume() {
  // Each resume follows a wait, so the limit counts only rows that run without one.
  rowsAtOnce_ = 0;
  // `finished` drops the runner's reference, so whoever resumes the scene holds one too, and
  // nothing here touches the scene afterwards.
  if (!fiber_.resume()) runner_.finished(*this);
}

std::string Scene::line(std::string_view text) const {
  const Value texts = game.dataset["text"], line = texts[text];
  if (line.isText()) return std::string(line.text());
  // A text label that the edition lacks gives no text in a function. Rows show it as it stands, and so does a dataset without any texts.
  if (!place_ && texts.isTable() && texts.table()->size() > 0 && text.starts_with('_')) return {};
  return std::string(game.strings.lookup(text));
}

// --- rows

void Scene::play(const Script& script) {
  if (script.scene()) return script.scene()(*this);
  // `first_` differs from 1 only in a run resumed from a checkpoint. It is used up here, so that
  // scripts played within this one start at their first row.
  Place place{&script, first_, first_};
  first_ = 1;
  Place* outer = std::exchange(place_, &place);
  for (; !ended_ && place.row >= 1 && place.row <= script.length(); place.row = place.next) {
    // Set before the row is played, so that a jump in it can overwrite it.
    place.next = place.row + 1;
    // Without this, a row that jumps back to itself would never give control back to the game.
    if (++rowsAtOnce_ > MOST_ROWS_AT_ONCE) throw std::runtime_error("it goes round in circles");
    // Caught only to add the row and its command to the message; thrown on, it ends the script. An
    // unknown command is merely reported, and the next row follows.
    auto played = guard([&] { playRow(place); });
    if (!played)
      throw std::runtime_error("row " + std::to_string(place.row) + " (" + std::string(script.command(place.row)) + "): " + played.error());
  }
  place_ = outer;
}

void Scene::playRow(Place& place) {
  std::string_view name = place.script->command(place.row);
  const auto arguments = place.script->arguments(place.row, game);
  if (playCommand(*this, name, arguments)) return;
  reportMissing("unknown command '" + std::string(name) + "' in row " + std::to_string(place.row));
}

bool Scene::next(std::string_view command) const {
  return place_ && place_->next <= place_->script->length() && place_->script->command(place_->next) == command;
}

void Scene::jump(const Value& target) {
  if (!place_) return;
  const Script& script = *place_->script;
  // Past the last row, so both "end" and a missing label finish these rows. Only these: an outer
  // script goes on, unlike after `end`.
  place_->next = script.length() + 1;
  if (target.isNumber()) {
    place_->next = std::max(1, target.whole());
  } else if (target != "end") {
    for (int row = 1; row <= script.length(); ++row)
      if (script.command(row) == "label" && script.place(row) == target) {
        place_->next = row;
        return;
      }
    reportMissing("no label '" + toText(target) + "'");
  }
}

// --- battles

Value Scene::checkpointOrigin(const BattleState& battle) const {
  // A checkpoint can hold only rows and a row number, so a battle begun by a scene function, or by
  // a script within the script, gets no origin.
  if (script_.scene() || !place_ || place_->script != &script_) return {};
  auto origin = table({{"kind", "script_battle"},
                       {"map", ow.map ? Value(ow.map->id) : Value()},
                       {"script", script_.toTable(game)},
                       {"pc", place_->row},
                       {"command", script_.command(place_->row)},
                       {"battleKind", battle.kind}});
  if (battle.kind == "trainer") {
    origin->set("trainerClass", *battle.oppClass);
    origin->set("partyIndex", battle.partyIndex.value_or(1));
  } else {
    origin->set("wildSpecies", battle.enemy->dez->species);
    origin->set("wildLevel", battle.enemy->dez->level);
  }
  if (npc && npc->def) origin->set("npcId", npc->def->get("text"));
  if (!options_.checkpointOnDone.empty()) origin->set("checkpointOnDone", options_.checkpointOnDone);
  return origin;
}

Scene::Outcome Scene::fight(FunctionRef<Ref<BattleState>()> make, bool demonstration) {
  lastOutcome.clear();
  // Taken even if no battle comes about, so the text cannot turn up after a later one.
  const std::string beaten = std::exchange(endBattleText, {});
  if (!restored_) {
    auto made = guard([&] { return make(); });
    if (!made) {
      reportMissing(made.error());
      return {};
    }
    battle_ = *made;
    if (!beaten.empty()) battle_->endBattleText = words(beaten);
    if (!demonstration) battle_->checkpointOrigin = checkpointOrigin(*battle_);
  }
  lastOutcome = awaitAnswer<Outcome>([&](const auto& done) {
    battle_->onFinish = [&ow = ow, demonstration, done](const std::string& outcome, BattleState& battle) {
      // Comes before `done`, so that a change of map it begins is under way when the script goes
      // on and waits for it below.
      if (!demonstration) ow.afterBattle(outcome, battle);
      done(outcome);
    };
    // A restored battle is not pushed again, only waited for. Clearing the flag lets later battles
    // of this run be made as usual.
    if (!std::exchange(restored_, false)) ow.pushBattle(battle_, npc);
  });
  battle_ = nullptr;
  until([&] { return !ow.transitioning; });  // a defeat takes the player to another map
  return lastOutcome;
}

}  // namespace gen1
