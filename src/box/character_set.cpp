/*
 * Translates between UTF-8 text and the one-byte codes of generations 1 and 2. The maps are built
 * at compile time from runs of consecutive codes; of reads them, and encode searches them
 * backwards to measure a name for fit. Generation 3 goes to TextIr instead.
 */
#include "box/character_set.hpp"

#include "creatures/text_ir.hpp"

namespace box {
namespace {

struct Run {
  uint8_t first;
  std::string_view letters;  // separated by blanks
};
// The letters of a run take consecutive codes, so "? ! ." stands for 0xE6, 0xE7 and 0xE8.
constexpr Run BOTH[] = {
    {0x80, "A B C D E F G H I J K L M N O P Q R S T U V W X Y Z ( ) : ; [ ] a b c d e f g h i j k l m n o p q r s t u v w x y z"},
    {0xE0, "'"},
    {0xE3, "-"},
    {0xE6, "? ! ."},
    {0xEF, "♂"},
    {0xF1, "×"},
    {0xF3, "/ ,"},
    {0xF5, "♀ 0 1 2 3 4 5 6 7 8 9"}};
constexpr Run FIRST[] = {{0xBA, "é 'd 'l 's 't 'v"}, {0xE4, "'r 'm"}},
              SECOND[] = {{0xC0, "Ä Ö Ü ä ö ü"}, {0xD0, "'d 'l 'm 'r 's 't 'v"}, {0xE9, "& é"}};

using Charmap = std::array<std::string_view, 256>;
constexpr Charmap mapOf(std::span<const Run> own) {
  Charmap all{};
  // The blank is set by hand because it separates the letters in a run.
  all[0x7F] = " ";
  for (std::span<const Run> runs : {std::span<const Run>(BOTH), own})
    for (const Run& run : runs) {
      size_t code = run.first;
      for (std::string_view left = run.letters; !left.empty(); ++code) {
        all[code] = left.substr(0, left.find(' '));
        // The last letter has no blank after it, hence the min.
        left.remove_prefix(std::min(left.size(), all[code].size() + 1));
      }
    }
  return all;
}
constexpr Charmap MAPS[] = {mapOf(FIRST), mapOf(SECOND)};
// 26 capitals and 6 signs from 0x80 put "a" at 0xA0; a letter lost from a run would shift it.
static_assert(MAPS[0][0xA0] == "a" && MAPS[0][0xFF] == "9" && MAPS[1][0xEA] == "é");

}  // namespace

// Every generation but 2 gets the first map.
std::string_view CharacterSet::of(int generation, uint8_t code) { return MAPS[generation == 2][code]; }

std::optional<std::string> CharacterSet::encode(std::string_view name, int generation) {
  std::string codes;
  while (!name.empty()) {
    // The longest sign wins, so "'d" becomes one code and not an apostrophe and a letter. Among
    // equals the lowest code stays.
    int best = -1;
    for (int code = 0; code < 256; ++code)
      if (const std::string_view sign = of(generation, uint8_t(code)); !sign.empty() && name.starts_with(sign))
        if (best < 0 || sign.size() > of(generation, uint8_t(best)).size()) best = code;
    if (best < 0) return {};
    codes += char(best);
    name.remove_prefix(of(generation, uint8_t(best)).size());
  }
  return codes;
}

bool CharacterSet::fit(std::string_view name, size_t most, int generation) {
  if (std::ranges::any_of(name, [](char c) { return uint8_t(c) < 32 || c == 127; })) return false;
  if (generation == 3) return creatures::TextIr::fits(name, most);
  const auto codes = encode(name, generation);
  // Codes count, not bytes: in generation 1 "L'dé" has five bytes but needs three codes.
  return codes && codes->size() <= most;
}

}  // namespace box
