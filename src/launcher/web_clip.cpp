#include "launcher/web_clip.hpp"

#include "base/guard.hpp"
#include "core/game_version.hpp"
#include "core/launch_options.hpp"
#include "host/platform.hpp"
#include "save/cart_store.hpp"

namespace launcher {

static std::string cleaned(std::string title) {
  for (char& c : title)
    if (c == '\r' || c == '\n') c = ' ';
  return title.substr(0, 48);
}

std::optional<WebClip::Entry> WebClip::entryFor(const std::string& id, const std::string& cartId) const {
  const core::Edition* edition = core::GameVersion::find(id);
  if (!edition) return {};
  if (cartId.empty()) return Entry{cleaned(std::string(edition->displayName)), core::LaunchOptions::uriFor(id), "", ""};
  auto installed = guard([&] { return carts.get(cartId); });
  if (!installed || !(installed->cart->get("base") == id)) return {};
  auto art = guard([&] { return carts.labelArt(cartId); });
  std::string icon = art ? art->png : "";
  core::LaunchUri options;
  options.cart = cartId;
  return Entry{cleaned(std::string(installed->cart->get("title").text(cartId))), core::LaunchOptions::uriFor(id, options), icon, cartId};
}

Result<std::string> WebClip::install(const std::string& edition, const std::string& cart) const {
  if (!platform.homeScreenIcon) return fail("Home Screen entries are only available on iOS");
  auto entry = entryFor(edition, cart);
  if (!entry || entry->icon.empty() || entry->url.empty()) return fail("This game has no artwork to use for its Home Screen entry");
  auto opened = guard([&] { return platform.homeScreenIcon(entry->title, entry->url, entry->icon); });
  if (!opened || !*opened) return fail("iOS could not open the Home Screen entry installer");
  return entry->title;
}

}  // namespace launcher
