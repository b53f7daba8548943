// `ModPlan`: which of the installed mods a game runs, in which order and with whose settings.
#pragma once

#include <string>
#include <vector>

#include "base/table.hpp"

namespace save {

struct PlannedMod {
  std::string id;
  Ref<Table> options;  // settings that the cart brings for it; null: none
  bool fixed = false;  // they win over the player's own
};
struct ModPlan {
  std::vector<PlannedMod> mods;  // in load order
  struct Missing {
    std::string mod, message;
  };
  std::vector<Missing> missing;  // what the cart pins and cannot have: each gets a line, and the seal breaks
};

// `cart`: the one that is played; null: none. `mode`: "" the player's set and the cart's, "cartOnly" no more than the cart
// pins, "disableAll" nothing. `installed`: rows {`id`, `version`}.
ModPlan planMods(const Table& options, std::string_view edition, const Table* cart, const Table& installed, std::string_view mode = {});

}  // namespace save
