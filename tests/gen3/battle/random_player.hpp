// `RandomPlayer`: a player who makes random choices.
#pragma once

#include "gen3/battle/commands.hpp"
#include "gen3/battle/headless_battle.hpp"

namespace tests {

using namespace gen3;

// Chooses at random, sees everything at once, and reads every line.
struct RandomPlayer : BattleUi {
  // The dice are held by reference and must outlive the player.
  explicit RandomPlayer(gen3::Random& dice) : dice(dice) {}

  // Logs the line at once but only queues what follows; `pump` runs it later. So a continuation
  // never runs inside the call that pushed it. The timed and gated forms come here too, and
  // neither the time nor the gate is looked at.
  void push(const std::string& text, Done then) override {
    if (!text.empty()) log.push_back(text);
    if (then) waiting.push_back(std::move(then));
  }
  void pushTimed(const std::string& text, int, Done then) override { push(text, std::move(then)); }
  void pushGated(const std::string& text, std::function<bool()>, std::optional<int>, Done then) override { push(text, std::move(then)); }
  // Takes the whole queue out before running it, because a continuation may push more and would
  // otherwise change the vector under the loop. What it pushes waits for the next round, until a
  // round adds nothing.
  bool pump() override {
    while (!waiting.empty())
      for (Done& then : std::exchange(waiting, {})) then();
    return true;
  }
  void askYesNo(const std::string& prompt, std::function<void(bool)> answer) override {
    // The draw happens when `pump` runs this, not when the question is asked, which matters for
    // the order of draws.
    push(prompt, [this, answer] { answer(dice.draw(0, 1)); });
  }
  void askForget(const std::vector<std::string>&, std::function<void(int)> answer) override { answer(dice.draw(-1, 3)); }
  void reset(bool) override {
    log.clear();
    waiting.clear();
    pendingCommand = nullptr;
  }
  void bind(Adapter* given) override { adapter = given; }

  // Sets pendingCommand at once, from one draw of 0 to 99 outside the safari: below 78 a move, to
  // 87 a switch, to 96 the bag, and the rest a run, except that 97 at position 2 cancels the
  // partner's choice. `bind` must have come first, as the adapter is null until then.
  void openMenu(int position, const Ref<BattleAction>&) override {
    mode = Mode::Menu;
    active = position;
    const Gen3BattleState& st = adapter->st;
    const int what = dice.draw(0, 99);
    if (st.safari) {
      pendingCommand = playerAction(st, dice.draw(1, 4), 1);
    } else if (what < 78) {
      const Shortcut only = fightShortcut(*adapter, position);
      // Starts at a random slot and goes round from 4 back to 1 until one is usable. The loop has
      // no other end, so fightShortcut must give an action when no slot can be used.
      int slot = dice.draw(1, 4);
      while (!only.action && !moveUsable(*adapter, slot, position)) slot = slot % 4 + 1;
      pendingCommand = only.action ? only.action : playerAction(st, 1, slot, position);
    } else {
      pendingCommand = base::make<BattleAction>();
      pendingCommand->battler = position;
      pendingCommand->kind = what < 88 ? "switch" : what < 97 ? "bag" : what < 98 && position == 2 ? "cancel_partner" : "run";
      if (what < 88) {
        pendingCommand->slot = dice.draw(1, int(st.playerParty->length()));
        // A switch that would be refused becomes the fight action with slot 1.
        if (switchError(*adapter, *pendingCommand->slot, false, position)) pendingCommand = playerAction(st, 1, 1, position);
      } else if (what < 97) {
        pendingCommand->itemId = what < 92 ? dice.draw(1, 12) : dice.draw(13, 376);
        pendingCommand->partySlot = dice.draw(1, int(st.playerParty->length()));
        pendingCommand->moveSlot = dice.draw(1, 4);
      }
    }
  }
  void chooseTarget(int, int, std::function<void(std::optional<int>)> answer) override {
    // Only stored here; `handleInput` gives the answer. One time in ten it is no target, otherwise
    // any position from 0 to 3, the user's own included.
    aiming = [this, answer] {
      if (dice.draw(0, 9))
        answer(dice.draw(0, 3));
      else
        answer({});
    };
  }
  void handleInput() override {
    // Emptied before the call, so an answer that asks for another target is not overwritten.
    if (const Done aim = std::exchange(aiming, {})) aim();
  }
  void refuseItems() override { openMenu(active, nullptr); }
  void openPartyMenu(int position, const PartyChoice& choice) override {
    // The slots that may be chosen. If the choice brings its own `refuse`, that is asked instead
    // of switchError.
    std::vector<int> slots;
    for (int slot = 1; slot <= int(adapter->st.playerParty->length()); ++slot)
      if (!(choice.refuse ? choice.refuse(slot) : switchError(*adapter, slot, choice.forced, position))) slots.push_back(slot);
    EXPECT_TRUE(anyhow || !choice.forced || !slots.empty());
    // A choice that is not forced is declined one time in four. With no slots, or when forced,
    // that draw is not made at all.
    const auto chosen =
        slots.empty() || (!choice.forced && !dice.draw(0, 3)) ? std::optional<int>() : slots[size_t(dice.draw(0, int(slots.size()) - 1))];
    // `answer` and `chosen` are copied, because `choice` is only a reference and `pump` runs this
    // later.
    push("", [answer = choice.answer, chosen] { answer(chosen); });
  }

  Random& dice;
  bool anyhow = false;  // mods take part: they may have removed every creature that could come in
  Adapter* adapter = nullptr;
  std::vector<Done> waiting;
  Done aiming;
};

}  // namespace tests
