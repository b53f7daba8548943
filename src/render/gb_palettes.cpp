/*
 * Keeps named ramps of four shades as text and looks one up by its exact name. `gbPalette` goes
 * through the groups in order and hands the first matching row to `parse`, which turns it into a
 * `Palette`. A name with the suffix for inversion is cut back to its plain form first and then
 * accepted from the first group alone. Nothing is stored between calls.
 */
#include "render/gb_palettes.hpp"

namespace render {

namespace {

// `parse` checks nothing: `colors` must have exactly 24 digits, with letters in lower case. Names
// should differ across the groups too, since the first match wins.
struct Row {
  std::string_view name, colors;  // darkest first, six hexadecimal digits each
};

// The group whose ramps can be inverted. `GbcPalette` asks for "Pea Green" by name, so renaming
// that row would leave its mode without colours.
constexpr Row TINTS[] = {
    {"Grey", "1414145c5c5ca4a4a4ececec"},      {"Pea Green", "0d371a446935849d53c6cb75"}, {"Pewter", "2422165b594b9b998ad4d2c1"},
    {"Teal Glow", "003538016c6a40a59a84d7c4"}, {"Amber", "400e00904701d48d35fcd999"},     {"Sepia", "30180d775135be9e7cf9edd8"},
    {"Ruby", "410016a32038ed8177ffe9e3"},      {"Sapphire", "14144f2a56aa6aaae7def2fe"},  {"Emerald", "00261c036c466fb880e1f5dd"},
    {"Topaz", "3515007f4e02ce9b31faefc6"},     {"Amethyst", "2410476b4399bb91d6f8e8fb"},  {"Rose Quartz", "53273d9e536ce096a1fde0df"},
    {"Jade", "00252501696170b4a2ddf5e9"},
};
// These names match in their plain form; with the suffix for inversion they give no palette.
constexpr Row GALLERY[] = {
    {"Harbour Dusk", "000c2f5d3173c97b8bfeefe3"}, {"First Frost", "263a4e43769182b8c7d9eced"},
    {"Hayfield", "3317007c5003c1a057f4efd5"},     {"Old Map", "4c2f288f6348c7a885eee7d8"},
    {"Pine Needle", "00140b19552c80a16feff5e0"},  {"Rain Barrel", "09222e31637080aeb3e2f2f1"},
    {"Plum Jam", "210020792149d07975feeee6"},     {"Night Ferry", "0c05310e468a43a0ced8f9ff"},
    {"Brick Lane", "3c0c0c8f4023d59466feebd6"},   {"Sea Glass", "0041440c807776bfa9d9eee1"},
    {"Candle End", "280003782d00c58639fcf2d3"},   {"Wet Slate", "1721274c5e6996a8b2e9f0f3"},
    {"Apricot", "58252fa75243e09c71f6e5cf"},      {"Fern Gully", "002620016d4387b374edf2d7"},
    {"Violet Hour", "201740784281d68aaafee9e7"},  {"Copper Kettle", "390f0a8b432dd49374feeadd"},
    {"Lichen", "2f3d1f67763fadb380eae9d7"},       {"Snowmelt", "16323b3d737893c2bceaf9f3"},
    {"Blackberry", "190327622f6db87eb3feecf7"},   {"Desert Road", "532b289b5c40d2a478f0e7d3"},
    {"Lagoon", "001e4505648335b9c2d5f7ed"},       {"Peach Fuzz", "5b3444b16969eaae93fbecdb"},
    {"Mossy Stone", "152415526141a5a888f2efe3"},  {"Thunderhead", "090c2660365bbd857df9f1e0"},
    {"Cherry Soda", "3f0022a50c53f67591fee8e9"},  {"Paper Lantern", "42000f9d310de08f4affeccd"},
    {"Kelp", "003634246c55769e79c0c7b6"},         {"Lavender Bag", "353452716699b6a4d4ede4f4"},
    {"Autumn Bus", "2403006b3900bf8b1ff9f3d1"},   {"Milk Tea", "47322b876653c3a891eee7dd"},
    {"Glow Worm", "00121c04535329af77eaf8d5"},    {"Polar Night", "040d29004d7455a2b4def8f6"},
    {"Terracotta", "582720a6533ee5987dfde1d5"},   {"Mint Leaf", "01423c00826978c09cdaeedd"},
    {"Ink and Rust", "021f4268488fd58aabfee9e2"}, {"Orchid", "482955935297d993cafcdeee"},
    {"Lighthouse", "00203e02686b7fb483f5efd7"},   {"Beetroot", "25001482103fd97179ffedea"},
    {"Willow", "223f30567954a4b58ce8e9da"},       {"Smoke Signal", "281c166b535ba8a0b4e9eff5"},
    {"Tide Pool", "00242a046b5196af71f8edd7"},    {"Clementine", "4300049b3400ea8938feebd4"},
    {"Blue Hour", "131c3f5b4f90b695cffbe7f9"},    {"Green Tea", "1c35174f672a91985ec7c5b1"},
    {"Foxglove", "2f12318b3f46ca9a65ebf2db"},
};
// Searched last, so a name that also stood in an earlier group would be found there instead.
constexpr Row TWO_TONES[] = {
    {"Chalkboard", "0121151e3420d4d9cff5f6ed"}, {"Blueprint", "03266d004e8db0d3edeaf8ff"},    {"Newsprint", "14110c403d36d0cabcefe8d3"},
    {"Neon Sign", "1401295f0078eb6cd9fee7f1"},  {"Night Vision", "000e0200451440ac49a1f898"}, {"Heat Map", "18083bb0062df59926fdf9ba"},
    {"Sunprint", "00234d0f68a288c0dcf8f5ea"},   {"Bumblebee", "1f1306624727e8b616fef6d0"},
};
// The order matters: `gbPalette` recognises the invertible group by its being the first element
// here.
constexpr std::span<const Row> GROUPS[] = {TINTS, GALLERY, TWO_TONES};
// The leading space belongs to the suffix, so cutting it off leaves exactly the name in the row.
constexpr std::string_view INVERTED = " - Inverted";

}  // namespace

static Palette parse(std::string_view colors) {
  // Digits come before letters in ASCII, so one comparison tells them apart. A capital 'A' would
  // come out as -22.
  auto digit = [&](size_t at) { return colors[at] <= '9' ? colors[at] - '0' : colors[at] - 'a' + 10; };
  // Two digits make a channel: "5c" is 5 * 16 + 12 = 92.
  auto byte = [&](size_t at) { return uint8_t(digit(at) * 16 + digit(at + 1)); };
  Palette palette;
  // Rows run from dark to light and a `Palette` from light to dark, so the colour at digit 0 goes
  // to index 3 and the one at digit 18 to index 0.
  for (size_t i = 0; i < 4; ++i) palette[3 - i] = {byte(i * 6), byte(i * 6 + 2), byte(i * 6 + 4)};
  return palette;
}

std::optional<Palette> gbPalette(std::string_view name) {
  bool invert = name.ends_with(INVERTED);
  if (invert) name.remove_suffix(INVERTED.size());
  // `group` has to be a reference: its address is compared with that of the first group below, and
  // a copy would have another address, which would turn down every inverted name.
  for (const std::span<const Row>& group : GROUPS)
    for (const Row& row : group) {
      // "Kelp - Inverted" finds its row here but is passed over, and the search ends with none.
      if (row.name != name || (invert && &group != GROUPS)) continue;
      Palette colors = parse(row.colors);
      // Reversing swaps the roles of the shades: index 0, otherwise the lightest, now holds the
      // darkest.
      if (invert) std::reverse(colors.begin(), colors.end());
      return colors;
    }
  return {};
}

}  // namespace render
