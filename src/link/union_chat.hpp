// The page of the chat room: a keyboard on the left, what was said on the right, and below what one is about to say.
#pragma once

#include "gen3/screens/screen.hpp"
#include "link/chat.hpp"

namespace links {

struct UnionChat final : gen3::Screen {
  UnionChat(gen3::Game& game, Chat& chat) : Screen(game, "union_chat", table(), Kind::Page), chat_(chat) {}

 private:
  Value pointsAt() const override;  // what was said last, and by whom
  void step() override;
  void paint() override;
  void paintKeys() const;

  Chat& chat_;
};

}  // namespace links
