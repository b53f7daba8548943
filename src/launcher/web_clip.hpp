// `WebClip`: creates an icon on the iOS Home Screen that starts an edition or a cart directly.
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
  Result<std::string> install(const std::string& edition, const std::string& cart) const;  // returns its title
};

}  // namespace launcher
