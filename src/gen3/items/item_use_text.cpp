// The texts of items that are used.
#include "gen3/items/item_use.hpp"

namespace gen3 {

// A key that the loaded texts lack gives an empty string, and callers build on that:
// cantDismountBikeText falls back to its own wording, and useEscapeRope skips the message box.
std::string ItemUse::rom(std::string_view key, std::string_view first, std::string_view second) const {
  return game_.texts.has(key)
             ? game_.texts.box(key, {.playerName = playerName(), .stringVars = {std::string(first), std::string(second), {}}})
             : std::string();
}

std::string ItemUse::dezText(std::string_view key, const Creature& dez, std::string_view second) const {
  return rom(key, game_.kivvet->displayDezName(dez), second);
}

std::string ItemUse::hpRestoredText(const Creature& dez, int restored) const {
  // The creature's name fills the first string variable and the amount the second, whichever text
  // is chosen.
  return dezText(dunlow() ? "gOtherText_HPRestoredBy" : "gText_KvvtHPRestoredByVar2", dez, std::to_string(restored));
}

std::string ItemUse::notTheTime() const {
  // This must be settled first: dunlow() only chooses between the two texts of dunmere() editions.
  if (!game_.profile().dunmere()) return rom("gText_MentorForbidsUseOfItemHere");
  return rom(dunlow() ? "gOtherText_DadsAdvice" : "gText_DadsAdvice");
}

std::string ItemUse::cantDismountBikeText() const {
  const std::string own = rom("gText_CantDismountBike");
  return own.empty() ? game_.strings("You can't dismount your BIKE here.") : own;
}

}  // namespace gen3
