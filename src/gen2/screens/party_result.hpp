// `PartyResult`: the party's list shows what an item has done to a creature: its HP bar moves, then the text follows.
#pragma once

#include <functional>
#include <optional>
#include <string>

namespace gen2 {

struct PartyResult {
  struct Shown {
    std::optional<int> fromHp;  // absent: the bar stays
    int toHp = 0;
    std::string sfx, text;
    std::function<void()> onDone;
  };
  virtual ~PartyResult() = default;
  virtual void showItemResult(int slot, Shown result) = 0;
};

}  // namespace gen2
