// `CrashScreen`: shown after an unhandled error: the message, the path of the report, and a button to quit. It depends only on the host.
#pragma once

#include "host/events.hpp"
#include "shell/diagnostics.hpp"

namespace shell {

class CrashScreen {
 public:
  static constexpr float lineHeight = 16;

  CrashScreen(host::Graphics& graphics, host::System& system, Report report);
  void fit(float width, float height);                                 // the window's size, in units
  bool handle(const host::Event& event, const host::Events& devices);  // true: the player closes it
  void draw();

  bool copied = false;
  const host::Rect& detailArea() const { return detail_; }
  const host::Rect& closeArea() const { return close_; }
  float scrolled() const { return scrolled_; }

 private:
  bool press(double x, double y);
  void scroll(float by);
  void copyPath();
  void text(const Ref<host::Font>& font, std::string_view text, float x, float y, host::Color color);

  host::Graphics& g_;
  host::System& system_;
  Report report_;
  Ref<host::Font> title_, plain_, strong_, mono_;
  std::vector<std::string> lines_;
  host::Rect detail_{}, copy_{}, close_{};
  float width_ = 0, height_ = 0, scrolled_ = 0, dragged_ = -1;
};

}  // namespace shell
