// `ChoiceBox`: YES or NO. It takes itself off the stack, then answers; B is NO.
#pragma once

#include "render/theme.hpp"

namespace render {

struct ChoiceBox : core::ScreenState {
  RECORD(ChoiceBox)
  ChoiceBox(core::Game& game, std::function<void(bool yes)> answer, std::optional<BoxPlace> place = {});

  int index = 1;  // YES

  void update(double) override;
  void draw() override;

 private:
  core::Game& game_;
  Ref<Theme> theme_;
  BoxPlace place_;
  std::function<void(bool)> answer_;
};

}  // namespace render
