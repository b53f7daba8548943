// `ServiceOwner`: the running game of any generation, as the shell drives it.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/object.hpp"

namespace host {
struct Event;
}

namespace core {

struct LoadOptions {
  Value arena;                   // the record of an arena script, or none
  std::string cartId;            // empty: the plain edition
  std::function<void()> onExit;  // back to the launcher
};

struct ServiceOwner : Object {
  // Errors reach the crash screen.
  virtual void load(const LoadOptions& options) = 0;
  virtual void update(double dt) = 0;
  virtual void draw() = 0;
  virtual void handle(const host::Event& event) = 0;  // keys, pads, pointers, focus, visibility, devices
  virtual void onResume() {}
  virtual void reset() = 0;                          // ends the game; nothing of it may be alive afterwards
  virtual std::string currentMapId() { return {}; }  // the map of the game under way; empty: no progress could get lost

  // Every action that loses unsaved progress goes through `confirmLoss`, which asks the player first, always in the same way.
  struct Loss {
    std::string_view title, answer;  // sources of the text catalog: "Leave this game?", "Leave"
  };
  void confirmLoss(const Loss& loss, std::function<void()> then) {
    if (currentMapId().empty() || !askFirst)
      then();
    else
      askFirst(loss, std::move(then));
  }
  std::function<void(const Loss& loss, std::function<void()> then)> askFirst;  // set by the shell; empty: there is no player to ask
  std::string notice;  // a few words that the shell shows over the picture for a moment

  std::optional<double> speedOverride;  // held fast-forward
  std::optional<double> driverSpeed;    // a scripted run's own pace
  std::string capturePath;              // the next frame is written there as a PNG
  std::function<void(const Value& options)> returnToLauncher;
};

}  // namespace core
