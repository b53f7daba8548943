// `LaunchOptions`: what the program was asked to start: an edition, a cart, a save slot or the launcher, by command line, launch URI,
// launch intent or environment. It only works out the request; the shell acts on it.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/function_ref.hpp"

namespace core {

struct LaunchTasks {           // what runs before the game
  std::optional<bool> sync{};  // absent: whenever it is available
  bool update = false, mods = false;
};

struct LaunchUri {
  std::string game{}, cart{}, slot{};  // empty: none, or not one we know
  bool gameSpecified = false, cartSpecified = false;
  std::optional<bool> launcher{}, sync{}, update{}, updateMods{};
};

struct LaunchRequest {
  std::string game, cart, slot;  // a slot's id, or its place in the list
  bool cartSpecified = false;    // true also for an invalid cart id: then the launcher opens
  bool launcher = false;
  std::optional<LaunchUri> uri;
  LaunchTasks tasks;
  std::string source;  // "intent": asked while the program ran
};

struct LaunchSources {
  std::function<std::optional<std::string>(const std::string& name)> environment;
  // Of phones; null elsewhere.
  std::function<std::string()> startUri = nullptr;     // the program was started with it
  std::function<std::string()> receivedUri = nullptr;  // came while it ran
  std::function<std::string()> intentGame = nullptr;   // Android
};

class LaunchOptions {
 public:
  using Arguments = std::span<const std::string>;

  explicit LaunchOptions(LaunchSources sources) : sources_(std::move(sources)) {}

  LaunchRequest resolveRequest(Arguments arguments);
  std::optional<LaunchRequest> fromGame(std::string_view game) const;  // a launch intent while the program runs
  std::string pollURI() const;                                         // empty: nothing came

  static bool isLaunchURI(std::string_view text);
  static std::optional<LaunchUri> parseURI(std::string_view text);
  // Empty for an edition we do not know. Only `cart`, `slot` and the switches of `options` count.
  static std::string uriFor(std::string_view game, const LaunchUri& options = {});
  // The arguments that start the same again, as shown to the player.
  static std::string commandFor(std::string_view edition, std::string_view slot, const LaunchTasks& tasks);

  // Makes the slot that `slot` names, by place or id, the active one; its id, or empty when there is none such.
  static std::string selectSlot(std::string_view slot, FunctionRef<std::vector<std::string>()> list,
                                FunctionRef<void(const std::string& id)> activate);

  std::string pendingTab;  // the edition a request named when the launcher opened instead

 private:
  LaunchTasks tasks(Arguments arguments, const std::optional<LaunchUri>& uri) const;
  std::string environment(const std::string& name) const;
  std::optional<LaunchUri> startUri() const;

  LaunchSources sources_;
  std::optional<std::string> intentGame_;  // read only once
};

}  // namespace core
