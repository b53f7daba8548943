// The colours of a creature: its coat, its pale parts, and its dark parts or what it wears.
#include <algorithm>

#include "practice/cartridge.hpp"
#include "practice/gen3/new_creatures.hpp"

namespace practice::gen3 {
namespace {

struct TypeCoat {
  std::string_view type, coat;
};
constexpr TypeCoat TYPE_COATS[] = {{"NORMAL", "wcr"}, {"FIGHTING", "rcb"},    {"FLYING", "sny"},   {"POISON", "vcg"}, {"GROUND", "ecw"},
                                   {"ROCK", "scy"},   {"BUG", "gyr"},         {"GHOST", "vns"},    {"STEEL", "snr"},  {"FIRE", "rys"},
                                   {"WATER", "bny"},  {"GRASS", "gyv"},       {"ELECTRIC", "ycb"}, {"ICE", "bnv"},    {"DRAGON", "vyg"},
                                   {"DARK", "scr"},   {"PSYCHIC_TYPE", "vcr"}};

struct Own {
  int species;
  std::string_view coat;
};
constexpr Own OWN[] = {
    {1, "rcl"},   {2, "rcl"},   {7, "wcs"},   {8, "wcs"},   {9, "wcb"},   {10, "wcr"},  {17, "bny"},  {21, "bnr"},  {26, "wce"},
    {27, "wcy"},  {28, "lyr"},  {30, "vcg"},  {32, "wcs"},  {34, "ycr"},  {35, "ycw"},  {41, "vcs"},  {53, "wcv"},  {55, "wcy"},
    {57, "wcr"},  {62, "lns"},  {63, "snv"},  {64, "lcs"},  {65, "bns"},  {66, "wcb"},  {67, "gns"},  {70, "wcg"},  {72, "bnr"},
    {77, "ycw"},  {83, "gcw"},  {90, "wcg"},  {123, "gns"}, {127, "gny"}, {137, "rcw"}, {147, "rcv"}, {148, "vyr"}, {170, "wys"},
    {202, "rcs"}, {213, "vys"}, {290, "ycr"}, {291, "rcy"}, {293, "ycv"}, {301, "gys"}, {302, "gnr"}, {308, "wcs"}, {329, "rnb"},
    {360, "rcv"}, {385, "rny"}, {386, "lcy"}, {387, "lcy"}, {407, "lyr"}, {408, "bns"}, {410, "vns"},
};

}  // namespace

std::string coatOf(int species, std::string_view types) {
  if (auto own = std::ranges::find(OWN, species, &Own::species); own != std::end(OWN)) return std::string(own->coat);
  const std::string first = split(types)[0];
  return std::string(std::ranges::find(TYPE_COATS, first, &TypeCoat::type)->coat);
}

// The colours of a rare creature: the coat and the dark parts change places.
std::string shinyCoat(std::string_view coat) {
  constexpr std::string_view PAIRS = "rbwygvsaecnl";  // used where both are the same: the first becomes the second, and the reverse
  std::string made = {coat[2], coat[1], coat[0]};
  if (made[0] != coat[0]) return made;
  const size_t at = PAIRS.find(coat[0]);
  return {PAIRS[at ^ 1], coat[1], coat[0]};
}

}  // namespace practice::gen3
