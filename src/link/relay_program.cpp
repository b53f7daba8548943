#include "link/relay_program.hpp"

#include <charconv>

#include "link/relay.hpp"

namespace links {

std::optional<RelayStart> RelayStart::read(const std::vector<std::string>& arguments) {
  if (std::find(arguments.begin(), arguments.end(), "--relay") == arguments.end()) return {};
  RelayStart start;
  for (size_t i = 0; i + 1 < arguments.size(); ++i) {
    const std::string& value = arguments[i + 1];
    if (arguments[i] == "--listen") start.address = value, start.stays = true;
    if (arguments[i] == "--port") std::from_chars(value.data(), value.data() + value.size(), start.port);
  }
  return start;
}

Result<> runRelay(const RelayStart& start, host::Clock& clock, TradeLedger& trades, const std::function<bool()>& goOn) {
  constexpr double ALONE = 60;
  auto door = host::listen(start.address, start.port);
  if (!door) return fail(door.error());
  Relay relay(std::move(*door), trades);
  for (double met = clock.now(); goOn() && (start.stays || clock.now() - met < ALONE);) {
    relay.update(clock.now());
    if (relay.guests()) met = clock.now();
    clock.sleep(relay.guests() ? 0.002 : 0.05);
  }
  return {};
}

}  // namespace links
