// The warehouse alone: how it is put in order.
#include "box/organizer_config.hpp"
#include "box/service.hpp"

namespace box {

Result<> Service::saveOrganizer(std::string_view name, std::string_view target, const Value& config, int index) {
  if (!isName(name, 1, 64)) return fail("Name this preset with 1 to 64 bytes.");
  if (auto sound = OrganizerConfig::validate(config); !sound) return sound;
  if (target != "box" && target != "pc") return fail("Choose Box storage or Game PC.");
  Draft next(*state_);
  Table& profiles = next.part("organizerProfiles");
  const int after = int(profiles.length()) + 1;
  if (!index) index = after;
  if (index < 1 || index > std::min(after, Store::PROFILES)) return fail("All 20 preset slots are full.");
  profiles.set(index, table({{"name", name}, {"target", target}, {"config", deepCopy(config)}}));
  return commit(next.done());
}

Result<> Service::deleteOrganizer(int index) {
  if (state_->get("organizerProfiles")[index].isNone()) return fail("Choose a saved preset.");
  Draft next(*state_);
  Table& profiles = next.part("organizerProfiles");
  for (int i = index; i <= int(profiles.length()); ++i) profiles.set(i, Value(profiles.get(i + 1)));
  return commit(next.done());
}

}  // namespace box
