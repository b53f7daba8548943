// `WebClip`: an entry on the Home Screen of iOS that starts the program straight into an edition or a cart.
#pragma once

#include <optional>
#include <string>

#include "base/result.hpp"

namespace host {
struct Platform;
}
namespace save {
class CartStore;
}

namespace launcher {

struct WebClip {
  save::CartStore& carts;
  const host::Platform& platform;

  struct Entry {
    std::string title, url, icon, cart;  // `icon`: a PNG; empty: none
  };
  std::optional<Entry> entryFor(const std::string& edition, const std::string& cart) const;
  Result<std::string> install(const std::string& edition, const std::string& cart) const;  // its title
};

}  // namespace launcher
