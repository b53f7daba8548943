/*
 * Makes the generation's screens available by id. Each row of ROWS pairs an id with a function
 * that unpacks the loosely typed arguments into a constructor call, and registerScreens hands
 * these to game.screens. ASKED adds operations that work without an open screen, such as drawing a
 * page for the printer. Both tables are read again whenever a screen is made or asked, so they
 * must outlive the registration.
 */
#include "gen1/creatures/evolution.hpp"
#include "gen1/screens/bag_menu.hpp"
#include "gen1/screens/boot_screens.hpp"
#include "gen1/screens/hall_of_fame.hpp"
#include "gen1/screens/kivdex.hpp"
#include "gen1/screens/naming_screen.hpp"
#include "gen1/screens/options_menu.hpp"
#include "gen1/screens/party_menu.hpp"
#include "gen1/screens/printed_pages.hpp"
#include "gen1/screens/slot_machine.hpp"
#include "gen1/screens/small_boxes.hpp"
#include "gen1/screens/start_menu.hpp"
#include "gen1/screens/surfing_minigame.hpp"
#include "gen1/screens/town_map.hpp"
#include "gen1/screens/town_services.hpp"

namespace gen1 {

namespace {

// make is a plain function pointer, so the lambdas in ROWS cannot capture anything; what they need
// has to come in through the game and the arguments.
struct RegisteredScreen {
  const char* id;
  Ref<core::ScreenState> (*make)(Game& game, Args a);
};

Value at(Args a, size_t i) { return argument(a, i); }
// Gives an owned string, so the screen does not depend on how long the argument lives.
std::string textAt(Args a, size_t i) { return std::string(argument(a, i).text()); }
Ref<Creature> creatureAt(Args a, size_t i) { return argument(a, i).as<Creature>(); }

template <class T>
Ref<core::ScreenState> plain(Game& game, Args a) {  // for screens that take only a callback
  return make<T>(game, at(a, 0));
}

// A named function because both tables use it: ROWS to open the page and ASKED, through drawn, to
// print it.
Ref<core::ScreenState> statsPage(Game& game, Args a) { return make<PrinterDezStats>(game, creatureAt(a, 0)); }

// Arguments as every caller passes them: the screen's own, then the callback.
constexpr RegisteredScreen ROWS[] = {
    {"IntroMovie", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<IntroMovie>(game, "IntroMovie", at(a, 0)); }},
    {"VessikIntro", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<IntroMovie>(game, "VessikIntro", at(a, 0)); }},
    {"TitleState", plain<TitleState>},
    {"IntroSpeech", plain<IntroSpeech>},
    {"NamingScreen", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<NamingScreen>(game, at(a, 0)); }},
    {"StartMenu", [](Game& game, Args) -> Ref<core::ScreenState> { return make<StartMenu>(game); }},
    {"SaveMenu", plain<SaveMenu>},
    {"TrainerCard", plain<TrainerCard>},
    {"PartyMenu", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<PartyMenu>(game, at(a, 0)); }},
    {"StatsScreen", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<StatsScreen>(game, creatureAt(a, 0), at(a, 1)); }},
    {"BagMenu", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<BagMenu>(game, at(a, 0), at(a, 1)); }},
    {"MoveLearn",
     [](Game& game, Args a) -> Ref<core::ScreenState> {
       return make<MoveLearn>(game, creatureAt(a, 0), textAt(a, 1), at(a, 2), textAt(a, 3));
     }},
    {"EvolutionScreen",
     [](Game& game, Args a) -> Ref<core::ScreenState> {
       return make<EvolutionScreen>(game, creatureAt(a, 0), textAt(a, 1), at(a, 2), at(a, 3).truthy());
     }},
    {"KivdexMenu", plain<KivdexMenu>},
    {"DexEntryMenu",
     [](Game& game, Args a) -> Ref<core::ScreenState> {
       // Takes either the species as plain text or a table that holds species and forceOwned.
       Value what = at(a, 0);
       return make<DexEntryMenu>(game, std::string(what.isText() ? what.text() : what["species"].text()), what["forceOwned"].truthy(),
                                 at(a, 1));
     }},
    {"Mart", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<Mart>(game, at(a, 0), at(a, 1)); }},
    {"Nurse", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<Nurse>(game, at(a, at(a, 0).isFunction() ? 0 : 1)); }},
    {"Computer", plain<Computer>},
    {"BoxMenu", plain<BoxMenu>},
    {"PicBox", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<PicBox>(game, textAt(a, 0), textAt(a, 1), textAt(a, 2)); }},
    {"TradeExchange",
     [](Game& game, Args a) -> Ref<core::ScreenState> { return make<TradeExchange>(game, creatureAt(a, 0), creatureAt(a, 1), at(a, 2)); }},
    {"OptionsMenu", [](Game& game, Args) -> Ref<core::ScreenState> { return make<OptionsMenu>(game); }},
    {"TownMap",
     [](Game& game, Args a) -> Ref<core::ScreenState> { return make<TownMap>(game, at(a, 0), at(a, at(a, 0).isFunction() ? 0 : 1)); }},
    {"PrizeCounter",
     [](Game& game, Args a) -> Ref<core::ScreenState> {
       return make<PrizeCounter>(game, at(a, 0), at(a, 1), at(a, 2), at(a, 3).whole(1));
     }},
    {"ElevatorShake",
     [](Game& game, Args a) -> Ref<core::ScreenState> {
       // The number falls back to LEAD_IN when the caller gives none.
       return make<ElevatorShake>(game, at(a, 0), at(a, 1).whole(ElevatorShake::LEAD_IN), at(a, 2));
     }},
    {"HallOfFame", plain<HallOfFame>},
    {"SlotMachine", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<SlotMachine>(game, at(a, 0).whole(), at(a, 1)); }},
    {"Diploma", plain<Diploma>},
    {"PrinterDezStats", statsPage},
    {"SurfingMinigame", plain<SurfingMinigame>},
    {"SurfHiScore", plain<SurfHiScore>},
    {"QuarantineReport", [](Game& game, Args a) -> Ref<core::ScreenState> { return make<QuarantineReport>(game, at(a, 0)); }},
};

template <auto make>
Results drawn(Game& game, Args a) {  // draws the page at 0, 0, for the printer
  // The page is not pushed on the stack; a temporary reference keeps it alive for this one draw
  // and then lets it go. Taking the maker as a template argument gives a plain function that fits
  // Asked::answer.
  make(game, a)->draw();
  return {};
}

// An operation of a screen that does not need it to be open.
struct Asked {
  // A string_view, so that the match with a row's id in registerScreens compares characters, not
  // pointers.
  std::string_view id;
  const char* operation;
  Results (*answer)(Game& game, Args a);
};
// An id may occur more than once, with one entry for each operation, as Diploma does. An entry
// whose id has no row in ROWS is never registered.
constexpr Asked ASKED[] = {
    {"Diploma", "printHeight", [](Game&, Args) { return Results(Diploma::HEIGHT); }},
    {"Diploma", "renderPrint", drawn<plain<Diploma>>},
    {"SurfHiScore", "render", drawn<plain<SurfHiScore>>},
    {"PrinterDezStats", "render", drawn<statsPage>},
};

}  // namespace

void registerScreens(Game& game) {
  // The row has to be taken by reference: the lambdas below still refer to it after this function
  // has returned, which works because the tables have static storage. A copy in the loop would be
  // gone by then.
  for (const RegisteredScreen& row : ROWS) {
    core::Screens::BuiltIn screen{.make = [&row](core::Game& owner, Args arguments) { return row.make(gameOf(owner), arguments); }};
    for (const Asked& asked : ASKED)
      if (asked.id == row.id)
        screen.operations[asked.operation] = [&asked](core::Game& owner, Args arguments) { return asked.answer(gameOf(owner), arguments); };
    // The operations have to be filled in before this, because the entry is moved away here.
    game.screens.builtIn(row.id, std::move(screen));
  }
}

}  // namespace gen1
