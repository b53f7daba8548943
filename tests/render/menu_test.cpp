/*
 * Plays menus, list menus and text boxes one step at a time and checks what the buttons bring
 * about. The first tests push a menu on the stack of a Played's game and read the log, where a
 * note is followed by the number of the step it fell in. That number runs on through a test, so
 * later buttons start from the state the earlier ones left. The Screen tests draw the expected
 * picture on paper and compare it with a shot of the game.
 */
#include "font_fixture.hpp"
#include "render/choice_box.hpp"
#include "render/list_menu.hpp"
#include "sound/sound_fixture.hpp"

namespace render {

MenuOptions roomy(MenuOptions place, size_t rows);  // its header has a `Screen`, as the fixture does

namespace {

// Plays one step for each word between single blanks, so "down a" is "down" in step 1 and "a" in
// step 2. After the last word find gives npos, which min brings down to the length. An empty
// string still plays one step, without a button.
void steps(Played& played, std::string_view buttons) {
  for (size_t at = 0; at <= buttons.size();) {
    size_t end = std::min(buttons.find(' ', at), buttons.size());
    played.step(buttons.substr(at, end - at));
    at = end + 1;
  }
}

// In generation 2 a sound keeps out those that rank below it.
TEST(Menu, WhatAButtonBringsAboutIsHeardOverItsClick) {
  tests::Players heard(2);
  heard.audio->set("sfxOrder", list({"Sfx_ReadText2", "Sfx_Swap"}));
  for (const char* name : {"Sfx_ReadText2", "Sfx_Swap"}) heard.audio->child("sfx").set(name, tests::header(0x4012, {{"generation", 2}}));
  Played played;
  played.game->data->set("audio", heard.audio);
  // heard is made before played and so outlives the game that keeps a pointer to its sound.
  played.game->sound = &heard.sound;
  // The click must already sound when the callback runs, and the callback's own sound must then
  // start in spite of it.
  auto swap = [&] { EXPECT_TRUE(heard.sound.isPlaying("Press_AB") && Theme::of(*played.game).play("Sfx_Swap").isPlaying); };
  played.game->stack->push(make<Menu>(*played.game, std::vector<MenuItem>{{"SWAP", swap}}, MenuOptions{}));
  steps(played, "a");
  EXPECT_TRUE(heard.sound.isPlaying("Sfx_Swap"));
}

// With three rows, "down down down a" goes to 2, 3 and 1 and chooses ONE in step 4, hence "one4";
// with noWrap, "up" leaves the cursor on ONE. Once "b" has closed a menu, a second "b" finds
// nothing to cancel.
TEST(Menu, ClosesFirstThenCallsBackUnlessItIsToStay) {
  const struct {
    const char* buttons;
    const char* expected;
    bool open = false;
    MenuOptions options = {};
  } cases[] = {
      {"a", "one1"},
      {"down a", "two2", true},
      {"up a", "three2"},  // wraps at the end
      {"down down down a", "one4"},
      {"up a", "one2", false, {.noWrap = true}},
      {"b b", "cancel1"},
      {"b b", "cancel1 cancel2", true, {.keepOnCancel = true}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.buttons);
    Played played;
    Ref<Menu> menu;
    auto noting = [&](const char* what, bool open) {
      return [&, what, open] {
        EXPECT_EQ(played.isOpen(menu.get()), open);
        played.note(what);
      };
    };
    MenuOptions options = c.options;
    options.onCancel = noting("cancel", options.keepOnCancel);
    menu = make<Menu>(
        *played.game,
        std::vector<MenuItem>{{"ONE", noting("one", false)}, {"TWO", noting("two", true), true}, {"THREE", noting("three", false)}},
        options);
    played.game->stack->push(menu);
    steps(played, c.buttons);
    EXPECT_EQ(played.log, c.expected);
    EXPECT_EQ(played.isOpen(menu.get()), c.open);
  }
}

// A creature that knows four field moves has a menu of eight rows.
TEST(Menu, AllItsRowsAndItsFrameAreOnTheScreen) {
  for (int rows = 1; rows <= 8; ++rows) {
    const MenuOptions place = roomy({.ty = 9}, size_t(rows));
    // The screen has 18 tile rows, and the last label must lie above the lower frame in row th -
    // 1. With itemY at 1, eight rows two tiles apart end in row 15 and need a th of 17, so ty
    // could not stay 9.
    EXPECT_LE(place.ty + place.th, 18) << rows;
    EXPECT_LT(place.itemY + 2 * (rows - 1), place.th - 1) << rows;
  }
  const MenuOptions low = roomy({.ty = 12, .th = 6, .rowStep = 1}, 4);  // below a battle's pictures
  EXPECT_EQ(low.ty, 12);
  EXPECT_EQ(low.th, 6);
}

TEST(Menu, AHeldDirectionRepeats) {
  for (const auto& [speed, expected] :
       {std::pair(1., "1 21 26 31 36 "), {1.5, "1 31 38 "}}) {  // as long for the player, however fast the game
    Played played;
    auto menu = make<Menu>(*played.game, std::vector<MenuItem>(9, MenuItem{"X"}));
    played.game->stack->push(menu);
    played.bench.input->speed = speed;
    played.bench.input->sourcePress("down", "player");
    std::string moves;
    // At speed 1 the first repeat comes 20 steps after the press and the next ones 5 apart. At 1.5
    // these become 30 and 7.5, and a third repeat would fall after the 40 steps.
    for (int i = 0, before = 1; i < 40; ++i) {
      played.step();
      if (std::exchange(before, menu->index) != menu->index) moves += std::to_string(played.now) + " ";
    }
    EXPECT_EQ(moves, expected);
  }
}

TEST(Menu, APressCountsEvenWhileADirectionRepeats) {
  Played played;
  int chosen = 0;
  Ref<Menu> menu;
  menu = make<Menu>(*played.game, std::vector<MenuItem>(9, MenuItem{"X", [&] { chosen = menu->index; }, true}));
  played.game->stack->push(menu);
  played.bench.input->sourcePress("down", "player");
  // The first step moves the cursor to 2, and the next move is due in step 21, the one that brings
  // "a".
  for (int i = 0; i < 20; ++i) played.step();
  played.step("a");  // the cursor would move in this very step
  EXPECT_EQ(chosen, 2);
  menu = nullptr;
}

TEST(ListMenu, ItsCallerClosesItAndBDoesSoItself) {
  Played played;
  std::vector<ListRow> rows;
  for (int i = 1; i <= 6; ++i) rows.push_back({"ROW", i});
  rows.push_back({.label = "CANCEL", .cancel = true});
  ListOptions options{.onChoose =
                          [&](const ListRow& row, ListMenu& list) {
                            played.note(row.cancel ? "cancel" : "row" + std::to_string(row.value.whole()) + "@");
                            if (row.cancel) list.close();
                          },
                      .onCancel = [&] { played.note("back"); }};
  auto list = make<ListMenu>(*played.game, "", rows, options);
  played.game->stack->push(list);
  // "up" on the first row does nothing, unlike in a Menu, so "a" chooses ROW 1 in step 2. Four
  // times down leads to row 5, and the window of four rows then starts at row 2.
  steps(played, "up a down down down down a");
  EXPECT_EQ(std::pair(list->index, list->top), std::pair(5, 2));
  steps(played, "up up up");
  EXPECT_EQ(std::pair(list->index, list->top), std::pair(2, 2));
  // Six times down from row 2 stops at CANCEL, the seventh row, which step 17 chooses.
  steps(played, "down down down down down down a");
  EXPECT_EQ(played.log, "row1@2 row5@7 cancel17");
  EXPECT_FALSE(played.isOpen(list.get()));
  played.game->stack->push(make<ListMenu>(*played.game, "", rows, options));
  played.log.clear();
  steps(played, "b b");
  EXPECT_EQ(played.log, "back18");
}

TEST(ListMenu, AScriptPlaysInPlaceOfThePlayer) {
  Played played;
  ListOptions options{.script = [&](ListMenu& list) {
    // The script counts the steps itself. It closes the list in the fifth although "b" came in the
    // second, and in the sixth it is no longer called.
    if (++list.steps == 3) list.hollowIndex = list.index;
    if (list.steps > 4) {
      list.close();
      played.note("thrown");
    }
  }};
  auto list = make<ListMenu>(*played.game, "ITEMS", std::vector<ListRow>{{"KIV BALL", "KIV_BALL", 50}}, options);
  played.game->stack->push(list);
  steps(played, "a b down b a b");
  EXPECT_EQ(played.log, "thrown5");
  EXPECT_EQ(list->hollowIndex, 1);
}

TEST_F(Screen, MenusAndListsStandWhereTheirTilesSay) {
  auto menu = make<Menu>(game, std::vector<MenuItem>{{"WATER"}, {"SODA"}, {"CANCEL"}},
                         MenuOptions{.tx = 0, .ty = 3, .tw = 14, .th = 8, .itemY = 2});
  menu->index = 2;
  menu->drawMore = [&] { Theme::of(game).font.draw("¥200", 72, 48); };
  game.stack->push(menu);
  paper.box(0, 3, 14, 8);
  paper.text("WATER", 16, 40);
  paper.text("SODA", 16, 56);
  paper.text("CANCEL", 16, 72);
  paper.code(Font::CURSOR, 8, 56);
  paper.text("Y200", 72, 48);
  EXPECT_EQ(host::difference(paper.image, shot("menu")), "");
  game.stack->pop();

  std::vector<ListRow> rows{{"KIV BALL", {}, 50}, {"POTION", {}, 7}, {"BIKE"}, {"ROPE", {}, 99}, {.label = "CANCEL", .cancel = true}};
  auto list = make<ListMenu>(game, "ITEMS", rows, ListOptions{.itemBox = true});
  list->hollowIndex = 1;
  game.stack->push(list);
  paper.image = Paper{sheet}.image;
  paper.box(4, 1, 16, 11);
  paper.fill(40, 8, 40, 8);
  paper.text("ITEMS", 40, 8);
  // Quantities stand 8 px below their labels, padded to two digits, and BIKE has none. CANCEL is
  // the fifth row in a window of four, so the arrow shows that more follows.
  for (int i = 0; i < 4; ++i) paper.text(rows[size_t(i)].label, 48, 24 + i * 16);
  paper.text("x50", 120, 32);
  paper.text("x 7", 120, 48);
  paper.text("x99", 120, 80);
  paper.code(Font::HOLLOW_CURSOR, 40, 24);
  paper.code(Font::ARROW, 144, 80);
  EXPECT_EQ(host::difference(paper.image, shot("list")), "");
}

// In a program that counts its allocations.
TEST_F(Screen, SteadyBoxesTakeNothingFromTheHeap) {
  game.stack->push(make<TextBox>(game, "Hello there, you!"));
  game.stack->push(make<Menu>(game, std::vector<MenuItem>{{"WATER"}, {"SODA"}}));
  game.stack->push(make<ListMenu>(game, "ITEMS", std::vector<ListRow>{{"BALL", {}, 50}}, ListOptions{}));
  game.stack->push(make<ChoiceBox>(game, [](bool) {}));
  auto typing = make<TextBox>(game, "Hello there, you and all of them!", nullptr, TextBoxOptions{.money = [] { return 7; }});
  game.stack->push(typing);
  auto frame = [&] {
    game.input->step();
    game.stack->update(1 / 60.);
    game.stack->draw();
    g.present();
  };
  // Buffers may still grow in these frames, so the count starts after them. The last text has 33
  // letters, which keeps it typing while the frames are measured.
  for (int i = 0; i < 3; ++i) frame();
  size_t before = tests::allocations;
  for (int i = 0; i < 10; ++i) frame();
  EXPECT_EQ(tests::allocations, before);
  EXPECT_FALSE(typing->done);
}

// The 18 letters fill the upper line up to x = 152. The arrow's column starts at 144, so a line
// that left room for it would have to break.
TEST_F(Screen, OnlyTheLowerLineMakesRoomForTheArrow) {
  game.stack->push(make<TextBox>(game, "Come on! Me first!", nullptr));
  for (int i = 0; i < 24; ++i) played.step();
  paper.box(0, 12, 20, 6);
  paper.text("Come on! Me first!", 8, 112);
  paper.code(Font::ARROW, 144, 128);
  EXPECT_EQ(host::difference(paper.image, shot("text-line")), "");
}

// One letter comes in a step and "\n" takes none: 12 and 4 make the 16 steps up to "you!", and 12
// more finish the line. "\v" waits for a button, then the lines rise 16 px before the third is
// typed. The money box comes with the question, as moneyWithChoice asks.
TEST_F(Screen, TextBoxTypesScrollsAsksAndShowsTheMoney) {
  TextBoxOptions options{.choice = [](bool) {}, .money = [] { return 3000; }, .moneyWithChoice = true};
  auto box = make<TextBox>(game, "Hello there,\nyou! Buy a fish,\vor a second one?", nullptr, options);
  game.stack->push(box);
  auto compare = [&](const char* name, std::initializer_list<std::pair<std::string_view, int>> lines, bool arrow = false) {
    SCOPED_TRACE(name);
    paper.image = Paper{sheet}.image;
    paper.box(0, 12, 20, 6);
    for (auto [text, y] : lines) paper.text(text, 8, y);
    if (arrow) paper.code(Font::ARROW, 144, 128);
    EXPECT_EQ(host::difference(paper.image, shot(std::string("text-") + name)), "");
  };
  for (int i = 0; i < 16; ++i) played.step();
  compare("typing", {{"Hello there,", 112}, {"you!", 128}});
  for (int i = 0; i < 12; ++i) played.step();
  compare("waits", {{"Hello there,", 112}, {"you! Buy a fish,", 128}}, true);
  for (int i = 0; i < 4; ++i) played.step("b");
  compare("rises", {{"Hello there,", 104}, {"you! Buy a fish,", 120}});
  for (int i = 0; i < 5; ++i) played.step();
  compare("risen", {{"you! Buy a fish,", 112}});
  for (int i = 0; i < 40; ++i) played.step();
  paper.image = Paper{sheet}.image;
  paper.box(0, 12, 20, 6);
  paper.text("you! Buy a fish,", 8, 112);
  paper.text("or a second one?", 8, 128);
  paper.box(11, 0, 9, 3);
  paper.text("Y3000", 112, 8);
  paper.box(14, 7, 6, 5);
  paper.text("YES", 128, 64);
  paper.text("NO", 128, 80);
  paper.code(Font::CURSOR, 120, 64);
  EXPECT_EQ(host::difference(paper.image, shot("text-asks")), "");
}

}  // namespace
}  // namespace render
