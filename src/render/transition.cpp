/*
 * Counts steps through a fade out, a hold and a fade in, and sets the renderer's fade to match.
 * The transition leaves the stack for the midpoint and pushes itself again only if there is a fade
 * in; otherwise `done_` follows the midpoint in the same step.
 */
#include "render/transition.hpp"

#include "core/screens.hpp"
#include "render/renderer.hpp"

namespace render {

FIELDS(Transition, screenId, name, isOpaque)

Transition::Transition(core::Game& game, std::function<void()> midpoint, std::function<void()> done, TransitionOptions options)
    : game_(game), midpoint_(std::move(midpoint)), done_(std::move(done)), options_(options) {
  name = "Transition";
}

Ref<Transition> Transition::battleReturn(core::Game& game, std::function<void()> done) {
  return make<Transition>(game, nullptr, std::move(done), TransitionOptions{.fadeOut = 0, .fadeIn = 24, .hold = 20, .white = true});
}

void Transition::update(double) {
  ++step_;
  if (!returning_) {
    if (step_ < options_.fadeOut + options_.hold) return;
    returning_ = true;
    step_ = 0;
    core::leave(*game_.stack, this);
    // Emptied before the call, so that it cannot run twice.
    if (auto change = std::exchange(midpoint_, nullptr)) change();
    if (options_.fadeIn > 0) return game_.stack->push(this);
  } else if (step_ < options_.fadeIn) {
    return;
  } else {
    core::leave(*game_.stack, this);
  }
  if (auto then = std::exchange(done_, nullptr)) then();
}

// The handheld changed its palettes every eight frames.
void Transition::draw() {
  if (!game_.renderer) return;
  // Steps are rounded up to stages of eight: at a length of 32, steps 1 to 8 give a quarter, 9 to
  // 16 a half.
  int length = returning_ ? options_.fadeIn : options_.fadeOut, stages = std::max(length / 8, 1), stage = (step_ + 7) / 8;
  float part = length ? std::min(float(stage) / float(stages), 1.f) : 1;
  float shade = options_.white ? 1.f : 0.f;
  game_.renderer->fade = host::Color{shade, shade, shade, returning_ ? 1 - part : part};
}

}  // namespace render
