/*
 * Draws the report of an error and handles the input that scrolls it, copies its path or closes
 * the screen. `fit` must come before input and drawing, because it places the areas that both use
 * and wraps the text. Every way of scrolling ends in `scroll`, which keeps the position within the
 * text. `handle` only reports the wish to close; acting on it is left to the caller.
 */
#include "shell/crash_screen.hpp"

#include <algorithm>

namespace shell {

using Kind = host::Event::Kind;

// Splits 0xRRGGBB into parts from 0 to 1, opaque: 0xe5a952 becomes 229, 169 and 82, each divided
// by 255.
static constexpr host::Color shade(uint32_t rgb) {
  return {float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
}
static constexpr host::Color GROUND = shade(0x1b1e2a), BOX = shade(0x12141c), BUTTON = shade(0x2a2f42), TEXT = shade(0xf2efe6),
                             QUIET = shade(0xa9aec0), HINT = shade(0xe5a952), MAIN = shade(0xc8843a), DARK = shade(0x14161f);

// The right and lower edges do not belong to the area.
static bool inside(const host::Rect& r, double x, double y) { return x >= r.x && y >= r.y && x < r.x + r.w && y < r.y + r.h; }

CrashScreen::CrashScreen(host::Graphics& graphics, host::System& system, Report report)
    : g_(graphics), system_(system), report_(std::move(report)) {
  // A font that cannot be made is null; `fit` and the button labels check for that before they
  // measure text.
  auto font = [](float size) { return host::Font::make({}, {.size = size}).value_or(nullptr); };
  title_ = font(26);
  strong_ = font(15);
  plain_ = font(14);
  mono_ = font(12);
}

void CrashScreen::fit(float width, float height) {
  // Wrapping is costly to repeat, so an unchanged size ends here.
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  // The hint takes a row of its own, which moves the box down by 28.
  float side = std::min(32.f, width * 0.04f), top = report_.hint.empty() ? 104 : 132;
  close_ = {width - side - 150, height - side - 44, 150, 44};
  copy_ = {side, close_.y, 150, 44};
  // With a hint, 800 by 600 gives a side of 32, a button row at 524 and a box 524 - 36 - 132 = 356
  // high. The 36 leaves room for the line with the report's path; a tiny window still keeps one
  // line of text.
  detail_ = {side, top, width - 2 * side, std::max(lineHeight, close_.y - 36 - top)};
  lines_ = mono_ ? mono_->wrap(report_.message + "\n\n" + report_.trace, detail_.w - 24) : std::vector<std::string>();
  // The new size may allow less scrolling than before; this brings the position back into range.
  scroll(0);
}

void CrashScreen::scroll(float by) {
  // The 20 is the space around the text. 40 lines make 660, so a box of 356 can scroll by at most
  // 304.
  float length = float(lines_.size()) * lineHeight + 20;
  scrolled_ = std::clamp(scrolled_ + by, 0.f, std::max(0.f, length - detail_.h));
}

// Once true, `copied` stays true, even if a later attempt fails.
void CrashScreen::copyPath() { copied |= !report_.logPath.empty() && system_.setClipboard(report_.logPath); }

bool CrashScreen::press(double x, double y) {
  if (inside(copy_, x, y)) copyPath();
  // The last height of the pointer during a drag; -1 means that no drag is under way.
  dragged_ = inside(detail_, x, y) ? float(y) : -1;
  return inside(close_, x, y);
}

bool CrashScreen::handle(const host::Event& event, const host::Events& devices) {
  const std::string& name = event.name;
  switch (event.kind) {
    case Kind::Quit:
      return true;
    case Kind::GamepadPressed:
      if (name == "dpdown" || name == "dpup") scroll((name == "dpdown" ? 3 : -3) * lineHeight);
      return name == "start" || name == "back";
    case Kind::MousePressed:
      return !event.flag && event.number == 1 && press(event.x, event.y);
    case Kind::TouchPressed:
      return press(event.x, event.y);
    case Kind::MouseMoved:
    case Kind::TouchMoved:
      if (dragged_ < 0 || event.flag) return false;
      // Moving up from 300 to 290 scrolls by 10, so the text follows the pointer.
      scroll(dragged_ - float(event.y));
      dragged_ = float(event.y);
      return false;
    case Kind::MouseReleased:
    case Kind::TouchReleased:
      dragged_ = -1;
      return false;
    case Kind::WheelMoved:
      scroll(float(-event.y) * 3 * lineHeight);
      return false;
    case Kind::KeyPressed:
      break;
    default:
      return false;
  }
  struct Step {
    std::string_view key;
    float by;
  };
  // The huge steps for "end" and "home" rely on the limits in `scroll`.
  const Step steps[] = {{"down", lineHeight},   {"up", -lineHeight}, {"pagedown", detail_.h},
                        {"pageup", -detail_.h}, {"end", 1e9f},       {"home", -1e9f}};
  for (const Step& step : steps)
    if (name == step.key) scroll(step.by);
  if (name == "c" && (devices.isDown("lctrl") || devices.isDown("rctrl"))) copyPath();
  return name == "escape";
}

void CrashScreen::text(const Ref<host::Font>& font, std::string_view text, float x, float y, host::Color color) {
  g_.setFont(font);
  g_.setColor(color);
  g_.print(text, x, y);
}

void CrashScreen::draw() {
  g_.reset();
  g_.clear(GROUND);
  float side = detail_.x;
  text(title_, "Tarnwick has stopped", side, 30, TEXT);
  text(plain_, "Your saves are as you last saved them.", side, 70, QUIET);
  if (!report_.hint.empty()) text(strong_, report_.hint, side, 102, HINT);

  auto box = [&](const host::Rect& rect, host::Color color) {
    g_.setColor(color);
    g_.rectangle(true, rect, 6);
  };
  box(detail_, BOX);
  g_.setScissor(detail_);
  float y = detail_.y + 12 - scrolled_;
  bool message = true;
  for (const std::string& line : lines_) {
    // `fit` puts an empty line between message and trace. From the first empty line on, the text
    // is drawn in the quiet colour.
    message &= !line.empty();
    // Skips lines wholly outside the box; those partly inside are cut by the scissor.
    if (y > detail_.y - lineHeight && y < detail_.y + detail_.h) text(mono_, line, side + 12, y, message ? TEXT : QUIET);
    y += lineHeight;
  }
  // The path and the buttons lie outside the box and would otherwise be cut away.
  g_.setScissor({});
  if (!report_.logPath.empty()) text(mono_, "Report: " + report_.logPath, side, close_.y - 26, QUIET);

  auto button = [&](const host::Rect& rect, std::string_view label, host::Color color, host::Color ink) {
    box(rect, color);
    float width = strong_ ? strong_->width(label) : 0;
    text(strong_, label, rect.x + (rect.w - width) / 2, rect.y + 12, ink);
  };
  if (!report_.logPath.empty()) button(copy_, copied ? "Copied" : "Copy path", BUTTON, TEXT);
  button(close_, "Close", MAIN, DARK);
}

}  // namespace shell
