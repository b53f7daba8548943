// Small tables that only one family's rules read.
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {

// The floor of the league's rooms glows and fades.
void writeLighting(Cartridge& cartridge) {
  auto cycle = [](int red, int blue) {
    auto palettes = list(), timers = list();
    for (int step = 0; step < 8; ++step) {
      // The dimming runs 0, 2, 4, 6, 8, 6, 4, 2, so the step from the last palette back to the
      // first is no bigger than the others.
      int dim = step < 4 ? step * 2 : (8 - step) * 2;
      auto colours = list();
      for (int i = 0; i < COLOURS; ++i) {
        // Colours 0 and 1 share the full light, and each later one loses 7 more. The floor of 0
        // matters: at i = 5 and dim 8 the sum is -5, and its sign bits would spill over the whole
        // packed colour.
        int light = std::max(0, 31 - (i > 0 ? (i - 1) * 7 : 0) - dim);
        // Five bits each for red, green and blue, lowest first. The weights are quarters and must
        // not pass 4, or 31 would outgrow its five bits; with 4 and 3, light 31 gives 31, 31 and
        // 23.
        colours->append(light * red / 4 | light << 5 | (light * blue / 4) << 10);
      }
      palettes->append(colours);
      timers->append(12);
    }
    return table({{"pals", palettes}, {"timers", timers}});
  };
  cartridge.data(ROOT + "league/lighting.tdat", table({{"palette_slot", 0}, {"e4", cycle(4, 3)}, {"champion", cycle(3, 4)}}));
}

void writeExtra(Cartridge& cartridge, std::string_view prefix) {
  // The route of the roaming creature: round and round.
  constexpr std::string_view ROUTE[] = {"MEADOW", "ASHFIELD", "SOUND", "CRATER_CITY"};
  auto routes = table();
  for (size_t i = 0; i < std::size(ROUTE); ++i) {
    auto map = [&](size_t place) { return std::string(prefix) + std::string(ROUTE[place % std::size(ROUTE)]); };
    // Each place lists the next one and the one before. Adding the size before taking 1 keeps the
    // index from dropping below 0, so MEADOW gets ASHFIELD and CRATER_CITY.
    routes->set(std::string_view(map(i)), list({map(i + 1), map(i + std::size(ROUTE) - 1)}));
  }
  cartridge.data(ROOT + "roamer/locations.tdat", table({{"routes", routes}}));

  auto sections = list();
  for (int band = 0; band < 3; ++band) sections->append(table({{"yMin", band * 8}, {"yMax", band * 8 + 7}, {"spotBase", band * 40}}));
  cartridge.data(
      ROOT + "wild_extra.tdat",
      table({{"rareFish", table({{"sections", sections}, {"dez", table({{"species", 18}, {"minLevel", 20}, {"maxLevel", 25}})}})},
             {"variantCaveHeldItems", list({table({{"species", 0}, {"item", 0}}), table({{"species", 13}, {"item", 110}})})}}));

  auto found = list(), rare = list();
  constexpr int ITEMS[] = {13, 14, 22, 86, 4, 3, 23, 24, 21, 85, 68, 19, 25, 2, 20, 110, 63, 64};
  for (int item : ITEMS) found->append(table({{"id", item}}));
  for (int item : {110, 21, 68, 19, 25, 20, 63, 64, 65, 66, 67}) rare->append(table({{"id", item}}));
  cartridge.data(
      ROOT + "kivvet/battle/dunmere_data.tdat",
      table({{"pickupItems", found}, {"rarePickupItems", rare}, {"pickupProbabilities", list({30, 40, 50, 60, 70, 80, 90, 94, 98})}}));

  auto tastes = table(), calm = list();
  for (int nature = 0; nature < 25; ++nature)
    for (int flavour = 0; flavour < 5; ++flavour) {
      int liked = nature / 5, disliked = nature % 5;
      // Nature 7 likes flavour 1 and dislikes 2, so keys 35 to 39 hold 0, 1, -1, 0, 0. Natures 0,
      // 6, 12, 18 and 24 like what they dislike and stay at 0 throughout.
      tastes->set(nature * 5 + flavour, liked == disliked ? 0 : flavour == liked ? 1 : flavour == disliked ? -1 : 0);
    }
  for (int throws = 1; throws <= 3; ++throws) calm->append(list({throws, throws * 2, throws * 3}));
  cartridge.data(ROOT + "kivvet/battle/safari.tdat", table({{"goNearCounterToCatchFactor", list({4, 3, 2, 1})},
                                                            {"goNearCounterToEscapeFactor", list({4, 4, 4, 4})},
                                                            {"flavorCompatibility", tastes},
                                                            {"kvblToEscapeFactor", calm}}));
}

}  // namespace practice::gen3
