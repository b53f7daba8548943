/*
 * Answers whether an edition has a feature by testing a bit of its profile. `gate` and
 * `nativeAllowed` turn other names into a capability through one table and then ask `has`. Unknown
 * capabilities and features end in `warn`, which logs each of them once and returns false, so a
 * misspelled name behaves like an absent feature.
 */
#include "gen3/session/capabilities.hpp"

#include "base/logger.hpp"
#include "gen3/session/profile.hpp"

namespace gen3 {

struct Feature {
  std::string_view id, cap, natives;
};
static constexpr Feature FEATURES[] = {
    {"fame_checker", "fameChecker", "natives_fame"},
    {"demo_tv", "demoTV", ""},
    {"vs_seeker", "vsSeeker", ""},
    {"trainer_tower", "trainerTower", "natives_tower"},
    {"island_ferry", "islandFerry", "natives_island_ferry"},
    {"help_system", "helpSystem", ""},
    {"tm_case", "tmCase", ""},
    {"match_call", "matchCall", ""},
};
// Stops the build when a `cap` in the table is no known capability, which would otherwise show up
// as a warning at run time.
static_assert([] {
  for (const Feature& feature : FEATURES)
    if (!Capabilities::bit(feature.cap)) return false;
  return true;
}());

bool Capabilities::warn(std::string_view what, std::string_view name) {
  if (warned_.insert(std::string(what) + std::string(name)).second) Logger::warn("[game3/capabilities] unknown %s '%s'", what, name);
  return false;
}

bool Capabilities::has(const Profile& profile, std::string_view name) {
  const CapabilitySet known = bit(name);
  return known ? (profile.capabilities & known) != 0 : warn("capability", name);
}

bool Capabilities::gate(const Profile& profile, std::string_view feature) {
  for (const Feature& row : FEATURES)
    if (row.id == feature) return has(profile, row.cap);
  return warn("feature", feature);
}

bool Capabilities::nativeAllowed(const Profile& profile, std::string_view module) {
  for (const Feature& row : FEATURES)
    if (!row.natives.empty() && row.natives == module) return has(profile, row.cap);
  return true;
}

}  // namespace gen3
