/*
 * Runs the specials that scripts call by name or number, and opens screens whose answer a script
 * waits for. `addOwnSpecials` fills the space's map of handlers; `runSpecial` looks there first,
 * then for a screen of that name, and otherwise warns and answers 0. A screen holds the script
 * through `run.stateWait` until it has answered or is gone, and its answer lands in a script
 * variable. The handlers keep references to the game and the space, so both must outlive them.
 */
#include "gen3/scripts/natives.hpp"

#include "core/screens.hpp"
#include "gen3/creatures/party.hpp"

namespace gen3 {

// --- screens

void openScreen(Game& game, ScriptContext& run, std::string_view id, const Ref<Table>& options, std::function<void(const Value&)> answer) {
  struct Asked {
    core::AskedScreen screen;
    bool answered = false;
  };
  auto asked = std::make_shared<Asked>();
  auto push = [&](const Value& done) {
    // Screens report their result under different names, so the same callback is set under all
    // four.
    for (std::string_view callback : {"onDone", "onSelect", "onPick", "onClose"}) options->set(callback, done);
    return game.screens.push(game, id, options);
  };
  // Only `stateWait` owns `asked`. Once the script has dropped its wait, a late answer finds
  // nothing here and is ignored.
  asked->screen.open(push, [asked = std::weak_ptr(asked), answer = std::move(answer)](const Value& with) {
    if (auto page = asked.lock()) {
      page->answered = true;
      answer(with);
    }
  });
  // A screen that is gone without an answer also ends the wait, but only once the stack is empty;
  // the script's variable then keeps its old value.
  run.stateWait = [&game, asked] { return asked->answered || (game.stack->states.empty() && asked->screen.lost(*game.stack)); };
}

namespace {

constexpr int VAR_SLOT = 0x8004;

// A flag becomes 1 or 0; anything else is read as a whole number.
int answerCode(const Value& answer) { return answer.isFlag() ? answer.truthy() : answer.whole(); }

void openPage(const Call& c, const std::string& page, int var) {
  const bool party = page == "party_menu", creature = party || page.starts_with("daycare_");  // the answer is a party slot
  const Value store = c.space.store();
  // The slot reported when no creature was chosen, which differs between the profiles.
  const int nobody = c.game.profile().dunmere() ? 255 : 7;
  Ref<Table> options = table();
  if (party) {
    options->set("mode", "choose");
    options->set("count", 1);
  }
  openScreen(c.game, c.run, page, options, [&game = c.game, store, var, creature, nobody](const Value& answer) {
    // Other screens answer in the variable the script named; those that pick a creature ignore it
    // and write to `VAR_SLOT`.
    if (!creature) return game.flags.setVar(store, var, answerCode(answer));
    // The answer may be a list of picks, of which the first counts, or the slot itself. Slot 1 is
    // stored as 0, and an answer without a number as `nobody`.
    const Value slot = answer.isTable() ? answer[1] : answer;
    game.flags.setVar(store, VAR_SLOT, slot.isNumber() ? slot.whole() - 1 : nobody);  // scripts count from 0
  });
}

std::string_view withoutPrefix(std::string_view name) {
  for (std::string_view prefix : {"ScrSpecial_", "Special_"})
    if (name.starts_with(prefix)) return name.substr(prefix.size());
  return name;
}

}  // namespace

// --- specials

const Space::Special* findSpecial(Space& space, std::string_view name) {
  // Tries the exact name first, so a handler registered with its prefix wins over one without. The
  // pointer leads into the map, so callers copy the handler before running it.
  for (std::string_view spelling : {name, withoutPrefix(name)})
    if (const auto found = space.specials.find(spelling); found != space.specials.end()) return &found->second;
  return nullptr;
}

void runSpecial(const Call& c, const Value& special, int var) {
  const std::string name(special.isNumber() ? c.game.constantSet().specialName(special.whole()) : special.text());
  if (const Space::Special* found = findSpecial(c.space, name)) {
    const Space::Special handler = *found;  // a copy: the handler may replace itself in the map
    const Space::SpecialAnswer answer = handler(c.run);
    // A handler may ask for a wait without setting one up; it then gets one that is over at its
    // first poll. A wait the handler did set must not be overwritten.
    if (answer.wait && !c.run.stateWait) c.run.stateWait = [] { return true; };
    if (!answer.result.isNone()) c.setVar(var, answerCode(answer.result));
    return;
  }
  // A mod's screen counts if it is a function under `screens`; any other must be reported as
  // offered by `screens.call`.
  const bool ofMod = c.game.data && c.game.data->get("screens")[name].isFunction();
  if (ofMod || c.game.screens.call(c.game, name, "offered", {})[0].truthy()) return openPage(c, name, var);
  c.space.warnOnce("nobody built the special %s", name.empty() ? toText(special) : name);
  // Otherwise the script would go on with whatever the variable held before.
  c.setVar(var, 0);
}

void addOwnSpecials(Space& space) {
  Game& game = space.game;
  addTelevision(space);
  // Wraps a rule so that it runs only with a session, a party and `kivvet`; without one of them
  // the special does nothing. The rules below may therefore use `*session.party` unchecked.
  auto party = [&game](void (*rule)(Gen3Session & session, const Kivvet& kivvet)) -> Space::Special {
    return [&game, rule](ScriptContext&) {
      if (game.session && game.session->party && game.kivvet) rule(*game.session, *game.kivvet);
      return Space::SpecialAnswer{};
    };
  };
  space.specials["HealPlayerParty"] = party([](Gen3Session& session, const Kivvet& kivvet) { Party::healAll(*session.party, kivvet); });
  space.specials["SavePlayerParty"] = party([](Gen3Session& session, const Kivvet& kivvet) { Party::savePlayerParty(session, &kivvet); });
  space.specials["LoadPlayerParty"] = party([](Gen3Session& session, const Kivvet& kivvet) { Party::loadPlayerParty(session, &kivvet); });
  // Replaces the party by one creature for a lesson in catching. The first two arguments are its species and level.
  space.specials["LendKivvet"] = [&space, &game](ScriptContext&) {
    constexpr int FIRST_ARGUMENT = 0x8004;
    if (game.session && game.kivvet) {
      // Emptied first, so that the creature given becomes the only one. No copy of the old party
      // is made here; a script that wants it back must run `SavePlayerParty` before. Species and
      // level come from variables 0x8004 and 0x8005.
      game.session->party = list();
      Party::giveDez(game, *game.session, game.flags.getVar(space.store(), FIRST_ARGUMENT),
                     game.flags.getVar(space.store(), FIRST_ARGUMENT + 1));
    }
    return Space::SpecialAnswer{};
  };
  space.specials["BattleOutcome"] = [&game](ScriptContext&) {
    return Space::SpecialAnswer{.result = game.session ? game.session->battleOutcome : Value()};
  };
  // For texts that depend on the time of day and the weather.
  space.specials["IsNight"] = [&game](ScriptContext&) {
    constexpr int DAWN = 6, DUSK = 20;
    const int hour = Rtc::calcLocalTime(game.services.clock).hours;
    // Night runs from 20:00 to 5:59, so it spans midnight and needs `||`: hours 20 and 5 count, 6
    // and 19 don't.
    return Space::SpecialAnswer{.result = hour < DAWN || hour >= DUSK};
  };
  space.specials["IsRaining"] = [&game](ScriptContext&) {
    constexpr int RAIN = 3, THUNDERSTORM = 5, DOWNPOUR = 13;
    // Without a field the weather is 0, which is none of the three, so it isn't raining.
    const int now = game.field ? game.field->weather() : 0;
    return Space::SpecialAnswer{.result = now == RAIN || now == THUNDERSTORM || now == DOWNPOUR};
  };
  game.small.dunmere.add("natives_field", "hiddenIslandPresent", [&game](Args) -> Value {
    constexpr int ONE_DAY_IN = 64;
    // True on one day in 64: days 0, 64, 128 and so on of the local clock.
    return Rtc::calcLocalTime(game.services.clock).days % ONE_DAY_IN == 0;
  });
  // Lets that module call the same handlers by name. No value means that the special is unknown,
  // which differs from a known one with an empty result. The handler is copied before the call for
  // the same reason as in `runSpecial`.
  game.small.dunmere.specials = [&space](std::string_view name, Args) -> std::optional<Value> {
    const Space::Special* found = findSpecial(space, name);
    if (!found) return {};
    return Space::Special(*found)(space.vm.ctx).result;
  };
}

}  // namespace gen3
