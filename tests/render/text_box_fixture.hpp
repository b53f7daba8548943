// A game with nothing but screens, a player who presses buttons, and a log of what happened in which step.
#pragma once

#include <gtest/gtest.h>

#include "render/text_box.hpp"
#include "tests_support.hpp"

namespace render {

struct Played {
  enum class Buttons { None, Held, Mashed };  // A is left alone, held, or pressed anew in every step

  tests::Bench bench;
  Ref<core::Game> game;
  Ref<core::ScreenState> below = make<core::ScreenState>();
  int now = 0;
  std::string log;

  explicit Played(host::Host* host = nullptr) {
    auto services = bench.services();
    services.host = host;
    game = make<core::Game>(services);
    game->options->set("textSpeed", 1);
    game->stack->push(below);
  }

  void note(std::string_view what) { log += (log.empty() ? "" : " ") + std::string(what) + std::to_string(now); }
  std::function<void()> noting(std::string what) {
    return [this, what] { note(what); };
  }
  // Sounds for so many steps from the step in which it was started.
  std::function<SoundHandle()> sound(int steps, double seconds = 0) {
    return [=, this]() -> SoundHandle {
      note("sound");
      return {[this, end = now + steps] { return now < end; }, [=] { return seconds; }};
    };
  }

  void step(std::string_view button = {}) {
    ++now;
    if (!button.empty()) {
      bench.input->sourcePress(button, "player");
      bench.input->sourceRelease(button, "player");
    }
    bench.input->step();
    game->stack->update(1 / 60.);
  }
  bool isOpen(const core::ScreenState* state) const {
    return std::any_of(game->stack->states.begin(), game->stack->states.end(), [&](const auto& s) { return s.get() == state; });
  }

  // When its text was typed, when an arrow came up and when it closed, among whatever its callbacks note.
  std::string play(const Ref<TextBox>& box, Buttons buttons, int steps = 1500) {
    game->stack->push(box);
    if (buttons == Buttons::Held) bench.input->sourcePress("a", "player");
    for (bool waited = false, typed = false; steps-- > 0 && isOpen(box.get());) {
      step(buttons == Buttons::Mashed ? "a" : "");
      if (!std::exchange(typed, box->done) && box->done) note("typed");
      if (!std::exchange(waited, box->waiting) && box->waiting) note("arrow");
    }
    if (!isOpen(box.get())) note("closed");
    return std::exchange(log, "");
  }
};

}  // namespace render
