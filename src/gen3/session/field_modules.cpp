/*
 * Answers two questions about an edition's field: whether an optional feature is on, and which
 * number a field variable or flag such as "repelSteps" has. Both follow the profile, with built-in
 * answers where it has no list. `getVar` and `setVar` resolve the name by the session's version
 * and then go through `Flags`; a name the edition lacks reads as 0, and a write to it is dropped.
 */
#include "gen3/session/field_modules.hpp"

#include <stdexcept>

#include "gen3/session/gen3_session.hpp"

namespace gen3 {

bool FieldModules::enabled(std::string_view name, const Profile& profile) {
  if (std::find(std::begin(NAMES), std::end(NAMES), name) == std::end(NAMES))
    throw std::invalid_argument("field module name '" + std::string(name) + "' is not known");
  // Without a list every known feature is on. With one, a feature it leaves out is off, except
  // "mapNamePopup" where `dunmere()` holds.
  if (!profile.map.fieldModules) return true;
  for (const Profile::Switch& module : *profile.map.fieldModules)
    if (module.name == name) return module.on;
  return profile.dunmere() && name == "mapNamePopup";
}

struct Numbered {
  std::string_view name;
  int id;
};
static constexpr Numbered KESTMAR_VARS[] = {
    {"repelSteps", 0x4020}, {"happinessSteps", 0x4021}, {"poisonSteps", 0x4022}, {"massageSteps", 0x4025}};
static constexpr Numbered KESTMAR_FLAGS[] = {{"flashActive", 0x806}};

static std::optional<int> kestmarNumber(std::span<const Numbered> rows, std::string_view name) {
  for (const Numbered& row : rows)
    if (row.name == name) return row.id;
  return {};
}

static std::optional<int> constantOf(const ConstantSet& set, const Profile& profile, std::string_view kind,
                                     std::span<const Profile::Named> rows, std::string_view name) {
  for (const Profile::Named& row : rows) {
    if (row.name != name) continue;
    // A name without a row gives none, which callers accept. A row whose constant the set lacks
    // throws instead, so that a wrong table is not mistaken for a missing feature.
    if (auto id = set.id(kind, row.constant)) return *id;
    throw std::out_of_range("field semantics: " + std::string(profile.id) + " has no " + std::string(row.constant));
  }
  return {};
}

std::optional<int> Sem::var(const Profile& profile, std::string_view name) const {
  if (!profile.map.semantics) return kestmarNumber(KESTMAR_VARS, name);
  return constantOf(constants_.of(profile.id), profile, "vars", profile.map.semantics->vars, name);
}

std::optional<int> Sem::flag(const Profile& profile, std::string_view name) const {
  if (!profile.map.semantics) return kestmarNumber(KESTMAR_FLAGS, name);
  return constantOf(constants_.of(profile.id), profile, "flags", profile.map.semantics->flags, name);
}

// `Flags` takes its store as a `Value`, which needs a non-const object; `getVar` only reads
// through it.
static Value recordOf(const Gen3Session& session) { return Value(Ref<Object>(const_cast<Gen3Session*>(&session))); }

int Sem::getVar(const Gen3Session& session, std::string_view name) const {
  auto id = var(Profile::of(session.version), name);
  return id ? flags_.getVar(recordOf(session), *id) : 0;
}

void Sem::setVar(Gen3Session& session, std::string_view name, int value) const {
  if (auto id = var(Profile::of(session.version), name)) flags_.setVar(recordOf(session), *id, value);
}

}  // namespace gen3
