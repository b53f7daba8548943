// Eight slots for each kind of place: ground, green (indoors: walls), water, red things, doors and rugs, what is built, roofs, windows.
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {
namespace {

using Four = std::array<uint32_t, 4>;
// Only the colours of the day are written down; setOf works out morning and night from them. The
// place in the array is the slot, so the eight rows must keep the order given at the head of the
// file.
struct Surroundings {
  std::string_view id;
  std::array<Four, 8> day;
  // Decides how strongly the hour tints the colours, and whether the windows are lit at night.
  bool outdoors;
};

constexpr uint32_t INK = 0x181820;
constexpr Surroundings PLACES[] = {
    {"TOWN",
     {{{0xF8F0D8, 0xE0C890, 0xA88850, INK},
       {0xF8F8E8, 0x78C850, 0x388838, 0x103018},
       {0xD8F0F8, 0x80B8F0, 0x3868C0, 0x102048},
       {0xF8E0D0, 0xF09878, 0xB83828, INK},
       {0xF8E8C8, 0xD8A868, 0x905028, INK},
       {0xF8F8F0, 0xE0D0B8, 0xA08870, INK},
       {0xF8D8C0, 0xE88870, 0xA83840, 0x281018},
       {0xF8F8F0, 0xA8D0E8, 0x6088A8, INK}}},
     true},
    {"ROUTE",
     {{{0xF8F0D0, 0xE0C888, 0xA88048, INK},
       {0xF8F8E0, 0x70C048, 0x308030, 0x103018},
       {0xD8F0F8, 0x78B0F0, 0x3060B8, 0x102048},
       {0xF8E0D0, 0xF09878, 0xB83828, INK},
       {0xF8E8C8, 0xD8A868, 0x905028, INK},
       {0xF8F8F0, 0xD8C8B0, 0x988068, INK},
       {0xF0E0B8, 0xC8A058, 0x785030, 0x201810},
       {0xF8F8F0, 0xA8D0E8, 0x6088A8, INK}}},
     true},
    {"INDOOR",
     {{{0xF8F0E0, 0xE8D0A8, 0xB08860, INK},
       {0xF0F0E0, 0xD0C098, 0x906848, INK},
       {0xE8F0F8, 0x98B8E0, 0x4868A8, INK},
       {0xF8E0D8, 0xE88878, 0xA83838, INK},
       {0xF8E0E0, 0xE09098, 0x984058, INK},
       {0xF8E8C8, 0xD8A868, 0x885030, INK},
       {0xF8F0E0, 0xD8B888, 0x906840, INK},
       {0xF8F8F0, 0xB0D0E8, 0x6088A8, INK}}},
     false},
    {"CAVE",
     {{{0xE8E0D0, 0xB8A890, 0x786858, 0x181418},
       {0xD8C8B0, 0xA08868, 0x604838, 0x181418},
       {0xC8E0F0, 0x6898C8, 0x305088, 0x101828},
       {0xF8E8B0, 0xF0A050, 0xA04828, 0x181418},
       {0xE0D0B8, 0xB09070, 0x685040, 0x181418},
       {0xD8D0C8, 0xA09890, 0x605858, 0x181418},
       {0xD8C8B0, 0xA08868, 0x604838, 0x181418},
       {0xE8E0D0, 0xB8A890, 0x786858, 0x181418}}},
     false},
};
// People and things: red, blue, green, brown, grey, yellow, violet, pink; skin is the light shade.
constexpr std::array<Four, 8> PEOPLE = {{{0xF8F8F8, 0xF8C090, 0xD83830, INK},
                                         {0xF8F8F8, 0xF8C090, 0x3870C0, INK},
                                         {0xF8F8F8, 0xF8C090, 0x389048, INK},
                                         {0xF8F8F8, 0xF0B880, 0x986038, INK},
                                         {0xF8F8F8, 0xC8C0B8, 0x706870, INK},
                                         {0xF8F8F8, 0xF8D080, 0xC08020, INK},
                                         {0xF8F8F8, 0xF0B8A0, 0x7850A0, INK},
                                         {0xF8F8F8, 0xF8C8B0, 0xD06090, INK}}};

// The values are used as positions in HOURS and in SHARES within lit, so all three must keep the
// same order.
enum Hour { Morning, Day, Night };
constexpr std::string_view HOURS[] = {"MORN", "DAY", "NITE"};

// Mornings are pink, nights blue.
uint32_t lit(uint32_t colour, Hour hour, int strength) {
  // Percentages for red, green and blue in each hour. The day has 100 throughout, so its colours
  // come out as they were written, whatever the strength.
  static constexpr std::array<int, 3> SHARES[] = {{106, 94, 96}, {100, 100, 100}, {50, 56, 84}};
  uint32_t made = 0;
  for (int i = 0; i < 3; ++i) {
    // Strength moves the share from 100 towards the full tint. Red at night has 50: at strength 60
    // that gives 70, and 0xF8 becomes 173; at strength 15 it gives 93, and 0xF8 becomes 230.
    // Divisions drop the fraction.
    int part = int(colour >> (16 - 8 * i) & 255), share = 100 + (SHARES[hour][size_t(i)] - 100) * strength / 100;
    // A morning can push a bright part too far: 248 at 106 percent is 262, which no longer fits
    // eight bits and would spill into the neighbouring colour. The limit 248 is 0xF8, the
    // brightest part used in the tables.
    made = made << 8 | uint32_t(std::min(part * share / 100, 248));
  }
  return made;
}

// Gives eight slots of four colours for one hour. Indoors the tint is only 15 for ground and
// people alike; outdoors people get 60 and the ground 100, so figures stand out at night. Slot 7,
// the windows, isn't tinted on outdoor nights but takes the lamplight instead, and only for the
// ground, since in PEOPLE the same slot is a colour of clothes.
Value setOf(const std::array<Four, 8>& day, Hour hour, bool outdoors, bool people) {
  static constexpr Four LAMPLIGHT = {0xF8E070, 0xF0B840, 0x906028, INK};
  auto slots = list();
  for (size_t slot = 0; slot < 8; ++slot) {
    auto colours = list();
    for (size_t i = 0; i < 4; ++i)
      colours->append(rgb(outdoors && !people && hour == Night && slot == 7 ? LAMPLIGHT[i]
                                                                            : lit(day[slot][i], hour,
                                                                                  !outdoors ? 15
                                                                                  : people  ? 60
                                                                                            : 100)));
    slots->append(colours);
  }
  return slots;
}

}  // namespace

// Each place gets a ground set and a people set for each hour. PEOPLE is the same everywhere, so
// the people sets of TOWN and ROUTE are equal, as are those of INDOOR and CAVE.
void writeColours(Cartridge& cartridge) {
  auto ground = table(), people = table();
  for (const Surroundings& place : PLACES) {
    for (Hour hour : {Morning, Day, Night}) {
      ground->child(place.id).set(HOURS[hour], setOf(place.day, hour, place.outdoors, false));
      people->child(place.id).set(HOURS[hour], setOf(PEOPLE, hour, place.outdoors, true));
    }
  }
  auto pair = [](uint32_t light, uint32_t fill) { return list({rgb(light), rgb(fill)}); };
  auto battle = table();
  // These have no hours: a battle looks the same at any time. objectOf and the four head and feet
  // objects in battle_anims.cpp refer to them by name, so an id changed here must be changed there
  // too.
  static constexpr std::pair<std::string_view, Four> SPRITES[] = {
      {"PAL_BATTLE_OB_ENEMY", {0xF8F8F8, 0xF0C090, 0x906048, INK}}, {"PAL_BATTLE_OB_PLAYER", {0xF8F8F8, 0xF0C090, 0x906048, INK}},
      {"PAL_BATTLE_OB_GRAY", {0xF8F8F8, 0xC0C0C8, 0x686878, INK}},  {"PAL_BATTLE_OB_YELLOW", {0xF8F8F8, 0xF8E058, 0xC88818, INK}},
      {"PAL_BATTLE_OB_RED", {0xF8F8F8, 0xF8A050, 0xD02818, INK}},   {"PAL_BATTLE_OB_GREEN", {0xF8F8F8, 0x90D860, 0x308838, INK}},
      {"PAL_BATTLE_OB_BLUE", {0xF8F8F8, 0x88C8F8, 0x2860C8, INK}},  {"PAL_BATTLE_OB_BROWN", {0xF8F8F8, 0xD8A870, 0x805030, INK}}};
  for (const auto& [id, four] : SPRITES) {
    auto colours = list();
    for (uint32_t colour : four) colours->append(rgb(colour));
    battle->set(id, colours);
  }
  cartridge.data(
      "palettes",
      table(
          {{"hpBar", table({{"green", pair(0xF8F8F8, 0x38B048)}, {"yellow", pair(0xF8F8F8, 0xE8A820)}, {"red", pair(0xF8F8F8, 0xD83028)}})},
           {"expBar", pair(0xF8F8F8, 0x3888E0)},
           {"bg", ground},
           {"objects", people},
           {"battle", battle}}));
}

}  // namespace practice::gen2
