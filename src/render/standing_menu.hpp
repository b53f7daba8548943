// `StandingMenu`: a menu that a conversation asks several times. It stays up, also while boxes lie on it, until it dies.
#pragma once

#include "render/conversation.hpp"
#include "render/menu.hpp"

namespace render {

class StandingMenu {
  const std::shared_ptr<std::function<void(int)>> answer_;

 public:
  StandingMenu(Conversation& talk, const std::vector<std::string>& labels, MenuOptions options);
  ~StandingMenu();
  int ask();  // the row from 1; 0: B

  const Ref<Menu> menu;

 private:
  Conversation& talk_;
};

}  // namespace render
