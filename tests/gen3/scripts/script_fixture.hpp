// Scripts of a practice cartridge, with a field that only records calls and windows without a picture.
#pragma once

#include <gtest/gtest.h>

#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/bench.hpp"
#include "gen3/session/recording_field_port.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// The base makes the game before these members exist, which is why they can take *game in their
// initializers. They are also destroyed before it, so the pointers set in the constructor have to
// be cleared again.
struct ScriptTest : testing::Test, tests::PracticeGame {
  Kivvet kivvet;
  // The constructor's own initializer takes the place of this one, so the items follow the edition
  // that was asked for.
  ItemsData items{Profile::of("brakken")};
  Trainers trainers{*game};
  Ui ui{*game, nullptr};
  tests::RecordingFieldPort field;
  Space space{*game};

  explicit ScriptTest(const std::string& edition = "brakken") : PracticeGame(edition), items(Profile::of(edition)) {
    hydrate();
    EXPECT_TRUE(kivvet.install(game->cache));
    EXPECT_TRUE(items.load(game->cache));
    trainers.load();
    game->kivvet = &kivvet;
    game->itemsData = &items;
    game->field = &field;
    game->trainers = &trainers;
    game->session->name = "IVY";
    game->session->bag = Bag::make();
    space.bundle = table();
  }
  // The game lives in the base and outlasts these members; without this it would hold dangling
  // pointers while it is destroyed.
  ~ScriptTest() override {
    game->kivvet = nullptr;
    game->itemsData = nullptr;
    game->field = nullptr;
    game->trainers = nullptr;
  }

  // "name operand operand": digits are a number, [1,2] a list, "-" none.
  static Value operand(const std::string& word) {
    if (word == "-") return {};
    if (word[0] == '[') {
      auto made = list();
      std::istringstream parts(word.substr(1, word.size() - 2));
      for (std::string part; std::getline(parts, part, ',');) made->append(operand(part));
      return made;
    }
    const bool hex = word.starts_with("0x");
    // A single other character makes the whole word text. Hex digits must be capitals, so 0xAB is
    // a number and 0xab stays text.
    if (word.find_first_not_of(hex ? "x0123456789ABCDEF" : "0123456789") != word.npos) return word;
    // Base 0 lets the prefix decide: 0x10 gives 16, 10 gives 10, and a leading zero means octal.
    return std::stoi(word, nullptr, 0);
  }
  static Ref<Table> row(std::string_view line) {
    auto made = list();
    std::istringstream words{std::string(line)};
    int at = 0;
    // Places are counted here and not taken from the table's length, so operands after a "-" keep
    // their numbers: in "name - 5" the 5 is third.
    for (std::string word; words >> word;) made->set(++at, operand(word));
    return made;
  }
  void script(std::string_view key, std::initializer_list<std::string_view> rows) {
    auto made = list();
    for (std::string_view line : rows) made->append(row(line));
    space.bundle->child("scripts").set(key, made);
  }
  int var(int id) { return game->flags.getVar(space.store(), id); }
  void setVar(int id, int value) { game->flags.setVar(space.store(), id, value); }
  // The script goes last, so it sees the input and the windows as they are in this step.
  void step() {
    ++game->logicStep;
    input->step();
    ui.choice.tick();
    ui.message.tick();
    ui.fade.tick();
    space.vm.tick();
  }
  void steps(int count) {
    for (int i = 0; i < count; ++i) step();
  }
  // Takes two steps, one with the button down and one after its release, which matters to tests
  // that count steps.
  void press(std::string_view button) {
    input->sourcePress(button, "test");
    step();
    input->sourceRelease(button, "test");
    step();
  }
  bool free() { return !space.vm.isRunning() && field.locks.empty() && !ui.message.isOpen() && !ui.choice.active(); }
};

}  // namespace gen3
