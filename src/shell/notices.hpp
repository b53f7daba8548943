// `Notices`: short messages over the running game, from the game itself and about failing mods.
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
  void update(core::ServiceOwner& game);  // once a frame
  // A new game has its own list of errors.
  void forget() {
    errors_ = 0;
    text_.clear();
  }
  void draw(host::Graphics& graphics, float width, float height) const;
  const std::string& text() const { return text_; }  // empty: none is shown

 private:
  void show(std::string text, double seconds);

  host::Clock& clock_;
  std::string text_;
  double until_ = 0;
  size_t errors_ = 0;  // number of mod errors shown so far
};

}  // namespace shell
