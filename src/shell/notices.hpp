// `Notices`: a few words over the running game, for a moment: what its owner has to say, and every mod that fails.
#pragma once

#include "core/service_owner.hpp"
#include "host/clock.hpp"

namespace host {
class Graphics;
}

namespace shell {

class Notices {
 public:
  explicit Notices(host::Clock& clock) : clock_(clock) {}
  void update(core::ServiceOwner& game);         // once a frame
  void forget() { errors_ = 0, text_.clear(); }  // a new game has its own list of errors
  void draw(host::Graphics& graphics, float width, float height) const;
  const std::string& text() const { return text_; }  // empty: nothing is shown

 private:
  void show(std::string text, double seconds);

  host::Clock& clock_;
  std::string text_;
  double until_ = 0;
  size_t errors_ = 0;  // of mods, told so far
};

}  // namespace shell
