// A small game, and presses through its screens: no graphics, no sound.
#pragma once

#include "gen1/bench.hpp"
#include "gen1/screens/screen.hpp"

namespace gen1 {

// Puts a small game on the bench and plays its screens by letters, without drawing. press gives
// each letter to the input as a tap, steps moves the input and the screen stack on together, and
// read taps A until the texts are through. Screens answer through the function from done, and
// tests count what has gathered in answers.
inline constexpr const char* ROWS = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"LEAF"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST",
      tmhm = {"GLOW"}, evolutions = { {method="EVOLVE_ITEM",item="LEAF_STONE",species="FERN"} }, learnset = { {level=1,move="TACKLE"}, {level=2,move="GROWL"}, {level=3,move="LEAF"}, {level=4,move="SING"} },
      dexEntry = { kind = "PEBBLE", height = "0.3m", weight = "2kg", text = "It hums\nwhen it rains." } },
    FERN = { name = "FERN", types = {"LEAF"}, baseStats = { hp = 90, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST" },
  },
  moves = { TACKLE = {name="TACKLE",pp=35}, GROWL = {name="GROWL",pp=40}, LEAF = {name="LEAF",pp=25}, GLOW = {name="GLOW",pp=5}, SING = {name="SING",pp=15} },
  items = { POTION = { name = "POTION", price = 300 }, TM_GLOW = { name = "TM01", teaches = "GLOW", price = 1000 }, MAP_KEY = { name = "KEY", keyItem = true } },
  field = { boot = { playerName = "TOBRIN", rivalName = "SEMMET", namePresets = { player = {"TOBRIN", "MIRA"}, rival = {"SEMMET"} } } },
  constants = { hmMoves = {"SING"} },
})";

struct Player : tests::Gen1Bench {
  Player() : Gen1Bench(ROWS) {
    registerScreens(*game);
    game->options->set("textSpeed", 1);
  }
  void press(std::string_view buttons) {  // letters: a b s(tart) u d l r; 0 waits
    for (char c : buttons) {
      static constexpr std::pair<char, const char*> NAMES[] = {{'a', "a"},    {'b', "b"},    {'s', "start"}, {'u', "up"},
                                                               {'d', "down"}, {'l', "left"}, {'r', "right"}};
      for (const auto& [letter, name] : NAMES)
        if (letter == c) {
          // The release is given before the step that follows, so no button stays held into the
          // next letter.
          input->sourcePress(name, "test");
          input->sourceRelease(name, "test");
        }
      // At 60 steps a second, 0 waits 200 / 60, a little over three seconds. A letter that is not
      // in the list taps nothing but still takes its one step.
      steps(c == '0' ? 200 : 1);
    }
  }
  void steps(int count) {
    for (int i = 0; i < count; ++i) {
      input->step();
      game->stack->update(1 / 60.0);
    }
  }
  // Reads every text until another kind of screen is on top or nothing is left.
  void read(int most = 60) {
    // The limit ends the loop on a text that never closes, after 60 rounds of 200 steps.
    for (; most > 0; --most) {
      steps(200);
      auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
      // A finished text with a choice stays for the test to answer. On an empty stack the cast
      // gives null, which ends the reading too.
      if (!box || (box->choice && box->done)) return;
      press("a");
    }
  }
  std::string top() {
    return game->stack->top() ? game->stack->top()->screenId.empty() ? game->stack->top()->name : game->stack->top()->screenId : "";
  }
  Ref<Creature> creature(int level = 3) {
    chance.add({8, 8, 8, 8});
    auto made = Kivvet::make(game->data, "MOSS", level, chance);
    game->save->child("party").append(made);
    return made;
  }
  // The function holds this, so it must not be called once the Player is gone.
  Value done() {
    return function([this](Args a) { answers.push_back(argument(a, 0)); });
  }
  std::vector<Value> answers;
};

}  // namespace gen1
