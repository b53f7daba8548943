// `TouchEditor`: the player drags the on-screen controls to comfortable places. It changes only the options.
#pragma once

#include "launcher/editor.hpp"
#include "touch/touch_controls.hpp"

namespace launcher {

struct TouchEditor final : Editor {
  struct Links {
    touch::TouchControls& pad;
    std::function<Rect()> picture{};                        // the game's picture, in window units
    std::function<void(const std::string& skin)> studio{};  // empty: skins cannot be edited
    std::function<void()> onClose;
    std::string padNavigation{};
  };
  TouchEditor(const LauncherServices& services, const std::string& edition, Links links);
  void unload() override;

 private:
  struct State {
    touch::PadConfig config;
    std::string haptics;
    bool hotbar = true;
    bool operator==(const State&) const = default;
  };
  State state() const { return {links_.pad.config(), std::string(links_.pad.haptics), links_.pad.hotbarEnabled}; }

  void build(View& view) override;
  void back() override;
  void panel(View& view);
  void spots(View& view);
  bool store();
  void save();
  void close() { leave = links_.onClose; }

  const Links links_;
  const int generation_;
  Ref<Table> options_;  // as stored
  State before_;
};

}  // namespace launcher
