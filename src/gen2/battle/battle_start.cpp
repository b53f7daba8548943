/*
 * Starts a battle in two stages. `run` plays the song, describes the transition in a table and
 * pushes that screen; the `onDone` in the table then calls `begin`, which makes the `Battle` and
 * puts its `BattleState` on the stack. The options pass from `run` through a shared holder into
 * that callback and end up in the `BattleState`. `addScreens` supplies the transition under the
 * name that `run` asks for.
 */
#include "gen2/battle/battle_start.hpp"

#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "render/battle_wipe.hpp"
#include "sound/music.hpp"

namespace gen2 {

static constexpr int WIPE_STEPS = 60;

static std::string songOf(const Game& game, const BattleOptions& options) {
  BattleMusic::Options how;
  const std::string trainerClass(options.trainer["class"].text()), member(toText(options.trainer["memberId"]));
  const Value trainer = game.data->get("gen2Trainers")[trainerClass];
  // A wild creature's own record can name the theme; otherwise the record of the trainer's class
  // does.
  const Value theme = (options.wild ? game.data->get("kivvet")[options.wild->species] : trainer)["battleTheme"];
  how.battleTheme = theme.text();
  how.nevrin = game.services.versions.active().engine == "nevrin";
  how.battleType = options.battleType.value_or(0);
  how.trainerClass = trainerClass;
  how.landmark = game.data->get("gen2Maps")[options.map]["landmark"].whole();
  how.daytime = options.timeOfDay;
  std::vector<std::string> members;
  if (const Table* parties = trainer["parties"].table())
    for (size_t i = 1; i <= parties->length(); ++i) members.emplace_back(parties->get(double(i))["id"].text());
  how.members = members;
  how.member = member;
  return std::string(BattleMusic::battleSong(how));
}

void BattleStart::addScreens(Game& game) {
  game.screens.builtIn("Gen2BattleTransition", {.make = [](core::Game& owner, Args a) -> Ref<core::ScreenState> {
                         const Value how = argument(a, 0);
                         const render::BattleWipe::Situation situation{
                             .trainer = how["kind"] == "trainer", .indoors = how["kind"] == "cave", .stronger = how["stronger"].truthy()};
                         return make<render::BattleWipe>(owner, situation, WIPE_STEPS, [how] { render::answer(how["onDone"]); });
                       }});
}

static void begin(Game& game, BattleOptions options) {
  Battle::Options how;
  how.party = &game.save->child("party");
  how.save = game.save;
  if (options.tutorial) {  // a demonstration: it changes neither party nor save
    auto lent = list();
    // Places count from 1 and the copying stops at the first one without a creature.
    for (int i = 1; Ref<Dez> dez = Dez::at(*how.party, i); ++i) lent->append(Dez::copyOf(*dez));
    how.party = lent;
    how.save = nullptr;
  }
  how.wild = options.wild;
  how.trainer = options.trainer;
  how.roaming = options.roaming;
  if (options.battleType) how.battleType = *options.battleType;
  how.timeOfDay = options.timeOfDay;
  Ref<Battle> battle = Battle::make(game, how);
  // The options are given away only here, after `how` has taken its own fields from them.
  game.stack->push(make<BattleState>(game, battle, std::move(options)));
}

void BattleStart::run(Game& game, BattleOptions options) {
  const std::string_view trainer = options.wild ? "wild" : "trainer";
  // A flag that the caller has set stays set, and an absent battle type equals neither constant.
  options.tutorial |= options.battleType == BATTLETYPE_TUTORIAL;
  options.contest |= options.battleType == BATTLETYPE_CONTEST;
  if (game.music)
    game.music->play(game.data, songOf(game, options), true, {.reason = "battle", .kind = trainer, .trainerId = options.trainer["class"]});
  // Only creatures able to fight count: with a fainted one at level 30 and an able one at 12, a
  // wild one at level 20 is `stronger`.
  int strongest = 0;
  Table& party = game.save->child("party");
  for (int i = 1; i <= int(party.length()); ++i)
    if (Ref<Dez> dez = Dez::at(party, i); dez && dez->able()) strongest = std::max(strongest, dez->level);
  auto given = table({{"kind", options.transition.empty() ? trainer : std::string_view(options.transition)},
                      {"stronger", options.wild && options.wild->level > strongest}});
  // The options are moved out here, so nothing below may read them. The callback empties the
  // holder, and a second call therefore starts no second battle.
  auto waiting = std::make_shared<std::optional<BattleOptions>>(std::move(options));
  const Value next = function([&game, waiting](Args) {
    if (auto once = std::exchange(*waiting, std::nullopt)) begin(game, std::move(*once));
    return Results();
  });
  given->set("onDone", next);
  // If the transition can't be pushed, the callback is called directly and the battle starts
  // without one.
  if (!game.screens.push(game, "Gen2BattleTransition", given)) next.function()->call({});
}

}  // namespace gen2
