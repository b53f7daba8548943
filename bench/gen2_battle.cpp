// Battles of generation 2 without a screen: whole ones, and single turns against a trainer without an AI, and with all of it.
#include <benchmark/benchmark.h>

#include "gen2/battle/small_rules.hpp"

using namespace gen2;

namespace {

// Plays battles of two creatures against two, with random choices for the player. The constructor
// registers the effects and statuses and lengthens the type chart once, begin() makes a new
// battle, and turn() plays one step of it, so begin() has to come first. One benchmark plays until
// the battle is over, the other times single turns and starts again when needed.
struct Field : SmallRules {
  base::SeededRandom dice{1};
  base::Ref<Battle> b;

  Field() {
    // Points the rules at this object's seeded dice, which turn() draws from as well, so a run can
    // be repeated.
    random = &dice;
    Table &moves = game->data->child("gen2MoveEffects"), &statuses = game->data->child("gen2Statuses");  // as the mod loader leaves them
    registerMoveEffectsInto(game->data, [&](std::string_view id, const Value& record) { moves.set(id, record); });
    registerStatusesInto([&](std::string_view id, const Value& record) { statuses.set(id, record); });
    Table& chart = *game->data->get("type_chart")["matchups"].table();
    while (chart.length() < 110)
      chart.append(base::table({{"attacker", "STEEL"}, {"defender", "ICE"}, {"multiplier", 20}}));  // as a cartridge's
  }
  void begin(int thoughts) {
    b = battle(
        {creature("GULL", 40, {"TACKLE", "GUST", "THUNDER", "TOXIC"}), creature("EMBER", 40, {"TACKLE", "BURN_HIT"})},
        {creature("PUDDLE", 38, {"TACKLE", "EARTHQUAKE", "REFLECT", "SLEEP"}), creature("SHADE", 38, {"CONFUSE", "TACKLE", "CURSE"})});
    // The layers are a bit set split into a low and a high byte: ALL_LAYERS, 1023, becomes 255 and
    // 3.
    b->trainer.table()->set("attributes", base::list({0, 0, 25, thoughts % 256, thoughts / 256, 0, 0, 0}));
  }
  void turn() {
    auto action = base::make<Gen2BattleAction>();
    // A switch that is due takes up the whole call, so no turn is played in it.
    if (b->pendingSwitch) {
      forcedReplacement(*b, sides::PLAYER, 1);
    } else {
      auto usable = usableMoves(*b->player);
      // Both ends of the draw are included, hence the minus one: three usable moves give 0 to 2.
      // Without a usable move the action goes on with none chosen.
      if (!usable.empty()) action->move = usable[dice.draw(0, int(usable.size()) - 1)]->id;
      benchmark::DoNotOptimize(takeTurn(*b, action));
    }
  }
};

constexpr int NO_LAYERS = 0, ALL_LAYERS = 0x3ff;

void gen2WholeBattle(benchmark::State& state) {
  Field field;
  for (auto _ : state)
    for (field.begin(ALL_LAYERS); !field.b->over;) field.turn();
}
BENCHMARK(gen2WholeBattle)->Unit(benchmark::kMicrosecond);

void gen2Turn(benchmark::State& state) {
  Field field;
  field.begin(int(state.range(0)));
  for (auto _ : state) {
    if (field.b->over) field.begin(int(state.range(0)));
    field.turn();
  }
}
BENCHMARK(gen2Turn)->Arg(NO_LAYERS)->Arg(ALL_LAYERS)->Unit(benchmark::kMicrosecond);

}  // namespace
