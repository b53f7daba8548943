// `FieldModules`: the optional features of an edition's field. `Sem`: variables and flags that the field itself uses, whose numbers differ
// between editions.
#pragma once

#include "gen3/session/flags.hpp"
#include "gen3/session/profile.hpp"

namespace gen3 {

struct FieldModules {
  static constexpr std::string_view NAMES[] = {"questLog",   "mapPreview", "mapNamePopup",         "helpSystem",
                                               "vsSeeker",   "rockPuzzle", "renewableHiddenItems", "leagueLighting",
                                               "cruiseShip", "unionPlaza", "icyIslandsSurf",       "forestEscape"};
  static bool enabled(std::string_view name, const Profile& profile);  // throws for an unknown name
};

class Sem {
 public:
  Sem(const Constants& constants, const Flags& flags) : constants_(constants), flags_(flags) {}

  // "repelSteps", "happinessSteps", "poisonSteps", "massageSteps"; "flashActive". None: the edition has no such variable.
  std::optional<int> var(const Profile& profile, std::string_view name) const;
  std::optional<int> flag(const Profile& profile, std::string_view name) const;
  int getVar(const Gen3Session& session, std::string_view name) const;
  void setVar(Gen3Session& session, std::string_view name, int value) const;

 private:
  const Constants& constants_;
  const Flags& flags_;
};

}  // namespace gen3
