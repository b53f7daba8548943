// `TouchControls`: the pad on the screen, for all games. A finger that lands on a control holds that button until it lifts. One for the
// life of the program; each game takes it over with `init`. Here: configuration, places, visibility. What fingers do stands in
// touch_controls_touches.cpp, the picture in touch_controls_draw.cpp.
#pragma once

#include "core/game.hpp"
#include "touch/touch_art.hpp"
#include "touch/touch_skin.hpp"

namespace core {
class FrameWindow;
}
namespace display {
class SafeArea;
}

namespace touch {

struct TouchLinks {
  core::Input& input;
  core::GameVersion& versions;
  core::FrameWindow& window;
  display::SafeArea& safeArea;
  host::System& system;
  host::Files& files;
  TouchSkin& skins;
  host::Events* events = nullptr;       // none: quick actions do nothing
  host::Graphics* graphics = nullptr;   // null: touches still act
  core::TouchOverlay* watch = nullptr;  // on a watch: its gestures, which take the whole screen
};

struct HotbarCell {
  std::string_view key, label;
  double x = 0, y = 0, w = 0, h = 0;
};
using HotbarStrip = std::array<HotbarCell, 6>;

class TouchControls final : public core::TouchOverlay {
 public:
  explicit TouchControls(const TouchLinks& links) : links_(links) { init(nullptr); }

  void init(core::Game* game, std::function<void(std::string_view action, bool pressed)> hotkey = {},
            std::function<bool()> freeRoam = {}) override;
  void applyOptions(const Value& options) override;  // `generation`, `version` and `shoulders` besides the stored ones
  bool touchpressed(int id, double x, double y) override;
  void touchmoved(int id, double x, double y) override;
  void touchreleased(int id, double x, double y) override;
  void reset() override;
  void noteGamepad() override;
  void joystickremoved() override;
  void draw() override;

  // The player's choices. The layout editor changes them and keeps `config()`.
  bool enabled = true, hotbarEnabled = true;
  std::string_view haptics = HAPTIC_DEFAULT;
  float skinOpacity = 1;
  PadConfig config() const;

  bool wanted() const { return active_; }  // this machine has a touch screen, or is told to act as if it had
  bool visible() const;
  bool ensureImages() { return art_.loaded() || art_.load(links_.files); }
  void setPreview(bool on);  // while the pad is only shown as an example: always visible, and takes no touch

  Skin* skin() const { return visible() ? links_.skins.active.get() : nullptr; }
  Result<> selectSkin(std::string_view id);  // empty: none
  const std::string& skinError() const { return skinError_; }
  bool holds(int id) const {  // that finger began on a control
    return std::ranges::any_of(fingers_, [id](const Finger& finger) { return finger.id == id; });
  }

  std::span<const std::string_view> controls() const { return {CONTROLS.data(), shoulders_ ? CONTROLS.size() : size_t(SHOULDER_L)}; }
  std::span<const PadControl> buttons() const;
  const PadLayout& layout();   // the current places, in units of the window
  PadBucket& currentBucket();  // the places for the current orientation
  void setControlCenter(PadControl control, double cx, double cy);
  void clearPositions();
  double setScale(double scale);
  double nudgeScale(double by) { return setScale(currentBucket().scale + by); }

  bool hotbarShown() const { return hotbarEnabled && !links_.skins.active; }
  HotbarStrip hotbarStrip();
  std::optional<size_t> hotbarCellAt(double x, double y);  // while the strip is open

  struct Hit {
    std::string_view name;  // of a control, or what a skin's control is bound to; empty: none
    const SkinControl* control = nullptr;
  };
  Hit hitTest(double x, double y);
  bool covers(const host::Rect& part);  // whether a control of the pad lies on that part of the window. False with a skin, which places the
                                        // picture itself
  std::optional<PadPlace> placeOf(std::string_view button);  // where a finger presses that button alone, in units of the window

 private:
  struct Finger {
    enum class On : uint8_t { Button, Pad, Skin, Cell, Toggle } on;
    int id;
    std::string_view button{};  // the button that it holds; on the pad the direction's, or none
    size_t cell = 0;
    std::shared_ptr<Skin> skin{};            // lives as long as something of it is held
    std::vector<const SkinControl*> held{};  // the skin's controls that it holds
    bool turned = false;                     // it turned a page, and turns no other: pages often have that control at the same place
  };
  struct Count {
    std::string_view name;
    int owners;
  };

  bool gestures() const { return links_.watch && !preview_; }
  int generationFor(const Value& options) const;

  Finger* finger(int id);
  void take(Finger finger) { fingers_.push_back(std::move(finger)); }
  bool press(std::string_view button);  // true: no other finger held it
  void release(std::string_view button);
  void point(Finger& finger, double x, double y);  // a thumb on the pad chooses a direction
  void key(std::string_view name, bool pressed);
  void buzz() { touch::buzz(links_.system, haptics); }

  std::vector<const SkinControl*> skinHits(const Finger* finger, double x, double y);
  void hold(int id, const std::vector<const SkinControl*>& wanted);
  bool enter(const SkinControl& control);  // true: it turned the page
  void leave(const SkinControl& control);
  bool fire(std::string_view action, bool pressed, const SkinControl& control);
  void tell(std::string_view action, bool pressed);

  void drawControl(PadControl control, TouchArt::Piece piece, TouchArt::Piece backing, bool pressed, float alpha);
  void drawHotbar(float alpha);
  void drawLabel(std::string_view text, double x, double y, float white, float alpha);
  bool drawSkin(float alpha);

  const TouchLinks links_;
  std::function<void(std::string_view, bool)> hotkey_;
  bool playing_ = false;  // a game uses it
  bool active_ = false, shoulders_ = false, preview_ = false;
  bool controllerHidden_ = false;  // hidden until the next touch
  int generation_ = 0;
  std::string skin_;  // as configured; not selected while the controls are off
  std::string skinError_;
  std::array<PadBucket, ORIENTATIONS.size()> layouts_;

  PadLayout zones_;
  host::Rect safe_;  // the area that the places were made for; no width: make them anew
  TouchArt art_;
  Ref<host::Font> font_;  // for the labels
  float fontSize_ = 0, density_ = 1;

  std::vector<Finger> fingers_;
  std::vector<Count> held_, actions_;
  bool hotbarOpen_ = false;
  int resets_ = 0;  // counts resets: code that calls out compares it afterwards, since the call may have released all fingers
};

}  // namespace touch
