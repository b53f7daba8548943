// The relay as a program of its own: `tarnwick --relay [--listen ADDRESS] [--port N]`. Without an address it serves only this machine and
// ends a minute after the last player has left; clients that find no relay there start one.
#pragma once

#include "base/result.hpp"
#include "host/clock.hpp"
#include "link/relay.hpp"

namespace links {

struct RelayStart {
  std::string address = "127.0.0.1";
  int port = Relay::PORT;
  bool isPermanent = false;
  static std::optional<RelayStart> read(const std::vector<std::string>& arguments);  // none: the arguments do not ask for a relay
};
// `files`: where the outcomes of trades are stored.
Result<> runRelay(const RelayStart& start, host::Clock& clock, core::PersistenceFs& files, const std::function<bool()>& goOn);

}  // namespace links
