/*
 * Dispatches calls to registered feature operations, and computes the local time for the clock.
 */
#include "gen3/session/optional_features.hpp"

#include <ctime>

#include "gen3/session/gen3_session.hpp"
#include "gen3/session/profile.hpp"

namespace gen3 {

// A second registration under the same names replaces the first.
void Dunmere::add(std::string_view feature, std::string_view operation, Operation body) {
  features_[std::string(feature)][std::string(operation)] = std::move(body);
}

// A registered operation goes before a special. `handled` is true even if the result is empty, so
// callers can tell that from a missing operation.
Dunmere::Answer Dunmere::call(std::string_view feature, std::string_view operation, std::string_view special, const Value& otherwise,
                              Args arguments) {
  if (auto known = features_.find(feature); known != features_.end())
    if (auto at = known->second.find(operation); at != known->second.end()) return {at->second(arguments), true};
  if (specials && !special.empty())
    if (auto answer = specials(special, arguments)) return {*answer, true};
  return {otherwise, false};
}

bool Rtc::enabled(const Gen3Session& session) { return Profile::of(session.version).dunmere(); }

Rtc::Time Rtc::calcLocalTime(host::Clock& clock) {
  constexpr std::time_t DAY = 86400;
  const std::time_t now = clock.wall();
  std::tm local{};
  if (!localtime_r(&now, &local)) return {};
  // Makes days change at local midnight: 82800 seconds at UTC+2 become 90000, which is day 1,
  // 01:00.
  const std::time_t here = timegm(&local);  // local time, counted as if it were UTC
  return {int(here / DAY), local.tm_hour, local.tm_min, local.tm_sec};
}

}  // namespace gen3
