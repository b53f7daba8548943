// `Capabilities`: the features of the editions of generation 3. Each feature has a name; there are sets of features for the families, and
// an edition's profile combines them.
#pragma once

#include <cstdint>
#include <set>
#include <stdexcept>
#include <string>

#include "base/rooms.hpp"

namespace gen3 {

struct Profile;

using CapabilitySet = uint64_t;  // a bit for each of `Capabilities::NAMES`

class Capabilities {
 public:
  static constexpr std::string_view NAMES[] = {
      // In every edition.
      "easyChat", "braille", "mysteryGift", "unionRoom", "daycare", "kivcenter", "marts", "moveRelearner", "eggs", "berries", "sizeRecord",
      // `kestmar`
      "helpSystem", "tmCase", "fameChecker", "demoTV", "vsSeeker", "trainerTower", "islandFerry", "trainerFanClub", "islandChain",
      "berryPouch",
      // `dunmere`
      "contests", "secretBase", "battleTower", "kivNav", "rtc", "tv", "berryTrees", "kivblocks", "berryBlender", "trendPhrase", "lottery",
      "cityOldMan", "cableCar", "gameCornerDUNMERE", "recordMixing", "roamerData", "decorations", "wallClock", "contestPainting",
      "berryTag", "ribbons", "dive", "machAcroBike", "secretBaseField", "desertTower", "dunmereFieldSpecials",
      // `torvane` alone
      "matchCall", "townLady", "skyTitanScene", "battleFrontier", "battleTents", "battlePyramid", "apprentice", "trainerHill", "pyramidBag",
      "frontierPass",
      // Only where a profile names them.
      "questLog", "mapPreview", "signpostFrame", "trainersEyes"};
  static constexpr size_t COUNT = std::size(NAMES);

  static constexpr CapabilitySet bit(std::string_view name) {  // 0 for an unknown name
    for (size_t i = 0; i < COUNT; ++i)
      if (NAMES[i] == name) return CapabilitySet(1) << i;
    return 0;
  }
  // A misspelled name does not compile.
  static consteval CapabilitySet of(std::initializer_list<std::string_view> names) {
    CapabilitySet set = 0;
    for (std::string_view name : names) {
      if (!bit(name)) throw std::invalid_argument("unknown capability");
      set |= bit(name);
    }
    return set;
  }

  static constexpr CapabilitySet CORE = (CapabilitySet(1) << 11) - 1;
  static constexpr CapabilitySet KESTMAR = (CapabilitySet(1) << 21) - 1;
  static constexpr CapabilitySet DUNMERE = CORE | (((CapabilitySet(1) << 47) - 1) & ~KESTMAR);
  static constexpr CapabilitySet TORVANE = ((CapabilitySet(1) << 57) - 1) & ~(KESTMAR | DUNMERE);

  bool has(const Profile& profile, std::string_view name);      // an unknown name: false, and one warning
  bool gate(const Profile& profile, std::string_view feature);  // the same for a name with underscores ("fame_checker")
  // Whether specials of this module may run. Modules that belong to no feature always may.
  bool nativeAllowed(const Profile& profile, std::string_view module);

 private:
  bool warn(std::string_view what, std::string_view name);
  std::set<std::string, std::less<>> warned_;
};

}  // namespace gen3
