// `StandingMenu`: a menu that a scene asks several times. It stays up, also while boxes lie on it, until it dies.
#pragma once

#include "gen1/scripts/scene.hpp"
#include "render/menu.hpp"

namespace gen1 {

class StandingMenu {
  const std::shared_ptr<std::function<void(int)>> answer_;

 public:
  StandingMenu(Scene& scene, const std::vector<std::string>& labels, render::MenuOptions options);
  ~StandingMenu();
  int ask();  // the row from 1; 0: B

  const Ref<render::Menu> menu;

 private:
  Scene& scene_;
};

}  // namespace gen1
