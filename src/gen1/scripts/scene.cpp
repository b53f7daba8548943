#include "gen1/scripts/scene.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen1/battle/battle_state.hpp"
#include "gen1/scripts/commands.hpp"
#include "render/text_box.hpp"
#include "sound/sound.hpp"

namespace gen1 {

Scene::Scene(ScriptRunner& runner, Script script, RunOptions options)
    : ow(runner.overworld_),
      game(ow.game),
      npc(options.npc),
      runner_(runner),
      script_(std::move(script)),
      options_(std::move(options)),
      fiber_([this] { run(); }) {}

// --- the flow

void Scene::run() {
  auto played = guard([&] { play(script_); });
  if (!played) {
    place_ = nullptr;
    complain(played.error());
    for (const auto& box : leftUp_) core::leave(*game.stack, box.get());
  }
  if (ow.screenFade) guard([&] { playCommand(*this, "fade", {"in"}); });
  if (!nextBox.cry.empty() && game.sound) game.sound->playCry(game.data, nextBox.cry);
}

// To the mod whose script it is, or into our own log.
void Scene::complain(const std::string& what) const {
  std::string text = "script on " + (ow.map ? ow.map->id : "no map") + ": " + what;
  options_.source.empty() ? Logger::warn("%s", text) : game.runtime.reportError(options_.source, text);
}

void Scene::resume() {
  rowsAtOnce_ = 0;
  if (!fiber_.resume()) runner_.finished(*this);
}

struct Scene::Waiting {
  std::weak_ptr<Scene> scene;
  bool over = false, paused = false;
};

void Scene::await(FunctionRef<void(Done done)> start) {
  auto waiting = std::make_shared<Waiting>(Waiting{weak_from_this()});
  start([waiting] {
    if (std::exchange(waiting->over, true)) return Logger::warn("a script was called back twice");
    if (!waiting->paused) return;
    if (auto scene = waiting->scene.lock()) scene->resume();
  });
  if (waiting->over) return;
  waiting->paused = true;
  Fiber::pause();
}

void Scene::until(FunctionRef<bool()> met) {
  if (met()) return;
  met_ = &met;
  Fiber::pause();
  met_ = nullptr;
}

void Scene::pause(int steps) {
  int left = steps + 1;
  until([&] { return --left <= 0; });
}

// --- rows

void Scene::play(const Script& script) {
  if (script.scene()) return script.scene()(*this);
  Place place{&script, first_, first_};
  first_ = 1;
  Place* outer = std::exchange(place_, &place);
  for (; !ended_ && place.row >= 1 && place.row <= script.length(); place.row = place.next) {
    place.next = place.row + 1;
    if (++rowsAtOnce_ > MOST_ROWS_AT_ONCE) throw std::runtime_error("it goes round in circles");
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
  complain("unknown command '" + std::string(name) + "' in row " + std::to_string(place.row));
}

bool Scene::next(std::string_view command) const {
  return place_ && place_->next <= place_->script->length() && place_->script->command(place_->next) == command;
}

void Scene::jump(const Value& target) {
  if (!place_) return;
  const Script& script = *place_->script;
  place_->next = script.length() + 1;
  if (target.isNumber()) {
    place_->next = std::max(1, target.whole());
  } else if (target != "end") {
    for (int row = 1; row <= script.length(); ++row)
      if (script.command(row) == "label" && script.place(row) == target) return void(place_->next = row);
    complain("no label '" + toText(target) + "'");
  }
}

// --- boxes

static std::string filled(std::string_view text, const Value& fill, const std::string& buffer) {
  std::string made;
  for (size_t open; (open = text.find('{')) != text.npos;) {
    made.append(text.substr(0, open));
    text.remove_prefix(open);
    std::string_view token = text.substr(0, text.find('}') + 1), name = token;
    bool number = token.starts_with("{NUM:"), buffered = token.starts_with("{RAM:");
    if (token.empty()) break;  // nothing closes it
    text.remove_prefix(token.size());
    if (buffered && fill.isNone()) {
      made.append(buffer);
    } else if (!(number || buffered) || fill.isNone()) {
      made.append(token);
    } else {
      name = token.substr(5, token.find_first_of(" ,}", 5) - 5);
      Value value = fill.isTable() ? fill[name] : fill;
      if (value.isNone() && fill.isTable()) value = fill[number ? "NUM" : "RAM"];
      made.append(value.isNone() ? number ? "0" : "" : toText(value));
    }
  }
  made.append(text);
  std::replace(made.begin(), made.end(), '\t', '\n');  // a continue code of the cartridge
  return made;
}

std::string Scene::words(std::string_view text, const Value& fill) const {
  Value line = game.dataset["text"][text];
  return filled(line.isText() ? line.text() : game.strings.lookup(text), fill, game.stringBuffer);
}

void Scene::box(const std::string& text, const Value& options, std::function<void(bool)> choice, Done done) {
  NextBox armed = std::exchange(nextBox, {});
  Value record = armed.options;
  if (options.isTable()) {
    record = record.isTable() ? deepCopy(record) : Value(table());
    for (const auto& [key, value] : *options.table()) record.table()->set(key, value);
  }
  auto made = render::TextBoxOptions::from(game, record);
  if (!armed.sound.empty() || !armed.cry.empty()) {
    if (!made.automatic) made.automatic = render::TextBoxOptions::Auto{.wait = armed.button};
    made.automatic->sound = [&game = game, armed]() -> render::SoundHandle {
      if (armed.cry.empty()) return render::Theme::of(game).play(armed.sound);
      render::SoundHandle cry = game.sound ? game.sound->playCry(game.data, armed.cry) : nullptr;
      if (cry.isPlaying || armed.button) return cry;
      return {[&game, until = game.logicStep + 90] { return game.logicStep < until; }};  // unheard, it still leaves time to read
    };
  }
  if (armed.opening) made.preSound = armed.opening;
  if (!armed.pageSound.empty()) made = render::TextBox::soundOpts(game, armed.pageSound, std::move(made));
  if (choice) made.choice = std::move(choice);
  game.stack->push(base::make<render::TextBox>(game, text, std::move(done), std::move(made)));
}

void Scene::say(std::string_view text, const Value& fill, const Value& options) {
  await([&](Done done) { box(words(text, fill), options, nullptr, std::move(done)); });
}

bool Scene::ask(std::string_view text, const Value& fill, const Value& options) {
  return awaitAnswer<bool>([&](std::function<void(bool)> done) { box(words(text, fill), options, std::move(done), nullptr); });
}

Ref<core::ScreenState> Scene::leaveUp(std::string_view text, const Value& fill) {
  Ref<core::ScreenState> box;
  await([&](Done done) {
    auto options = render::TextBoxOptions::from(game, std::exchange(nextBox, {}).options);
    options.stay = true;
    options.onShown = std::move(done);
    box = base::make<render::TextBox>(game, words(text, fill), nullptr, std::move(options));
    game.stack->push(box);
  });
  leftUp_.push_back(box);
  return box;
}

Value Scene::screen(std::string_view id, std::initializer_list<Value> arguments) {
  return awaitAnswer<Value>([&](const auto& done) {
    std::vector<Value> all(arguments);
    all.push_back(function([done](Args answer) {
      done(argument(answer, 0));
      return Results();
    }));
    if (!game.screens.push(game, id, Args(all))) done({});
  });
}

// --- battles

Value Scene::checkpointOrigin(const BattleState& battle) const {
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
  const std::string beaten = std::exchange(endBattleText, {});
  if (!restored_) {
    auto made = guard([&] { return make(); });
    if (!made) {
      complain(made.error());
      return {};
    }
    battle_ = *made;
    if (!beaten.empty()) battle_->endBattleText = words(beaten);
    if (!demonstration) battle_->checkpointOrigin = checkpointOrigin(*battle_);
  }
  lastOutcome = awaitAnswer<Outcome>([&](const auto& done) {
    battle_->onFinish = [&ow = ow, demonstration, done](const std::string& outcome, BattleState& battle) {
      if (!demonstration) ow.afterBattle(outcome, battle);
      done(outcome);
    };
    if (!std::exchange(restored_, false)) ow.pushBattle(battle_, npc);
  });
  battle_ = nullptr;
  until([&] { return !ow.transitioning; });  // a defeat ends somewhere else
  return lastOutcome;
}

}  // namespace gen1
