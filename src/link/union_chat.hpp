// The page of the chat room: keyboard on the left, messages on the right, and the player's own line below.
#pragma once

#include "gen3/screens/screen.hpp"
#include "link/chat.hpp"

namespace links {

struct UnionChat final : gen3::Screen {
  UnionChat(gen3::Game& game, Chat& chat) : Screen(game, "union_chat", table(), Kind::Page), chat_(chat) {}

 private:
  Value pointsAt() const override;  // the last message and its author
  void step() override;
  void paint() override;
  void paintKeys() const;

  Chat& chat_;
};

}  // namespace links
