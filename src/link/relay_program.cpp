/*
 * Turns the command-line arguments into start settings and runs the relay's loop until `goOn` says
 * no or, unless it is permanent, until it has stood empty too long. The port must be bound first,
 * as the ledger is built with the real one, and only then does the relay take over the listener.
 */
#include "link/relay_program.hpp"

#include <charconv>

#include "base/json.hpp"
#include "host/files.hpp"

namespace links {

std::optional<RelayStart> RelayStart::read(const std::vector<std::string>& arguments) {
  if (std::find(arguments.begin(), arguments.end(), "--relay") == arguments.end()) return {};
  RelayStart start;
  // Each option takes the next argument as its value, so an option at the very end is ignored.
  for (size_t i = 0; i + 1 < arguments.size(); ++i) {
    const std::string& value = arguments[i + 1];
    if (arguments[i] == "--listen") {
      start.address = value;
      start.isPermanent = true;
    }
    // Text that does not begin with a number leaves the default port.
    if (arguments[i] == "--port") std::from_chars(value.data(), value.data() + value.size(), start.port);
  }
  return start;
}

// The file that the operator has put into the folder "gifts".
static Value giftsFor(std::string_view family) {
  // Only these names become part of a path, so a family such as "../x" reaches no file.
  static constexpr std::string_view FAMILIES[] = {"kestmar", "dunmere", "dunlow"};
  if (std::ranges::find(FAMILIES, family) == std::end(FAMILIES)) return {};
  const auto text = host::NativeFiles::read("gifts/" + std::string(family) + ".json");
  return text ? Json::decode(*text, 12).value_or(Value()) : Value();
}

Result<> runRelay(const RelayStart& start, host::Clock& clock, core::PersistenceFs& files, const std::function<bool()>& goOn) {
  auto door = host::listen(start.address, start.port);
  if (!door) return fail(door.error());
  TradeLedger trades(files, start.address, (*door)->port(), [&clock] { return clock.wall(); });
  Relay relay(std::move(*door), trades);
  relay.giftsFor = giftsFor;
  for (double met = clock.now(); goOn() && (start.isPermanent || clock.now() - met < Relay::EMPTY_TIMEOUT);) {
    relay.wait(0.05);
    relay.update(clock.now());
    if (relay.guests()) met = clock.now();
    clock.sleep(0.001);  // lets messages that arrive together be read together
  }
  return {};
}

}  // namespace links
