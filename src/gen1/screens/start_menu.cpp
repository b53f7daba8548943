/*
 * Builds the menu opened on the map and two of the screens it leads to, saving and the trainer
 * card. `rowsOf` decides from the save which rows exist, and a row's action pushes a screen by
 * name or opens a question. The start menu keeps its cursor place in `game`, so it outlives the
 * menu itself. Saving reports true or false to its `done` callback, and true makes the start menu
 * beneath it close as well. The paint methods read straight from `game.save`, so they show its
 * present state.
 */
#include "gen1/screens/start_menu.hpp"

#include "creatures/badges.hpp"
#include "gen1/creatures/sprites.hpp"

namespace gen1 {

std::string playTime(const Table& save) {
  // `playTime` is kept in seconds. 3725 seconds make 62 whole minutes, shown as "1:02"; minutes
  // are padded to two digits, hours are not.
  int minutes = int(save.get("playTime").number() / 60);
  std::string rest = std::to_string(minutes % 60);
  return std::to_string(minutes / 60) + ":" + (rest.size() < 2 ? "0" : "") + rest;
}

// The dex row needs its event flag and the party row a party that is not empty. The other five
// rows are added unconditionally, so the list is never empty, which the clamp in the constructor
// relies on.
static std::vector<render::MenuItem> rowsOf(Game& game) {
  const Table& save = *game.save;
  std::vector<render::MenuItem> rows;
  auto add = [&](std::string label, const char* screen) {
    rows.push_back({std::move(label), [&game, screen] { game.screens.push(game, screen); }, true});
  };
  auto word = [&](std::string_view source) { return std::string(game.strings.lookup(source)); };
  if (save.get("flags")["EVENT_GOT_KIVDEX"].truthy()) add(word("KIVDEX"), "KivdexMenu");
  if (save.get("party").isTable() && save.get("party").table()->length() > 0) add("KIVVET", "PartyMenu");
  add(word("ITEM"), "BagMenu");
  add(std::string(save.get("player")["name"].text("PLAYER")), "TrainerCard");
  rows.push_back({word("SAVE"),
                  [&game] {
                    game.screens.push(game, "SaveMenu", function([&game](Args a) {  // saving closes this menu, too
                                        Ref<core::ScreenState> below = game.stack->top();
                                        // Pops only after a successful save and only if the start
                                        // menu is on top, so that no other screen is removed in
                                        // its place.
                                        if (argument(a, 0).is(true) && below && below->screenId == "StartMenu") game.stack->pop();
                                        return Results();
                                      }));
                  },
                  true});
  add(word("OPTION"), "OptionsMenu");
  rows.push_back({word("QUIT"),
                  [&game] {
                    // Leaving waits for a yes, because `returnToTitle` gives up unsaved progress.
                    game.stack->push(make<render::TextBox>(game, game.strings("Quit to the title?\fWhat you did since\nsaving is lost."),
                                                           nullptr, render::TextBoxOptions{.choice = [&game](bool yes) {
                                                             if (yes) game.returnToTitle();
                                                           }}));
                  },
                  true});
  return rows;
}

// Passes the finished rows on to the private constructor, which needs their number to size the
// menu before its base is built.
StartMenu::StartMenu(Game& game) : StartMenu(game, rowsOf(game)) {}

StartMenu::StartMenu(Game& game, const std::vector<render::MenuItem>& rows)
    : Menu(game, rows, roomy({.tx = 9, .tw = 11}, rows.size())), game_(game) {
  screenId = "StartMenu";
  isMenu = true;
  // The list can be shorter than when the place was stored, so it is clamped: a stored 7 with five
  // rows becomes 5. The first opening starts at 1.
  index = std::clamp(game.startMenuIndex.value_or(1), 1, int(items.size()));
}

void StartMenu::update(double dt) {
  // Handled before `Menu::update`, so the press that closes the menu does nothing else in it. The
  // cursor place was already stored by the previous update.
  if (game_.input->wasPressed("start")) {
    render::Theme::of(game_).press();
    return core::leave(*game_.stack, this);
  }
  Menu::update(dt);
  game_.startMenuIndex = index;
}

void StartMenu::draw() {
  Menu::draw();
  Value safari = game_.save->get("safari");
  auto& theme = render::Theme::of(game_);
  // The extra box with steps and balls left is drawn only while the save holds a `safari` table.
  if (!safari.isTable() || !theme.graphics) return;
  theme.font.drawBox(0, 0, 9, 5);
  theme.graphics->setColor({0, 0, 0});
  theme.font.draw(std::to_string(safari["steps"].whole()) + "/500", 8, 8);
  theme.font.draw(game_.strings("BALL×%d", safari["balls"].whole()), 8, 24);
  theme.graphics->setColor({});
}

SaveMenu::SaveMenu(Game& game, Value done) : Screen(game, "SaveMenu", std::move(done), false) {}

// Leads through question, writing and message, with one `close` at each end. A no or a failed
// write gives false. True is passed only once the success message has been read, so the caller
// does not act while it still shows.
void SaveMenu::enter(Args) {
  ask(game.romText("_WouldYouLikeToSaveText", "Would you like to\nsave the game?"), [this](bool yes) {
    if (!yes) return close(false);
    auto saved = game.writeSave();
    if (!saved) return say(game.strings("The game could\nnot be saved.\f%s", saved.error()), [this] { close(false); });
    say(
        game.romText("_GameSavedText", "{PLAYER} saved\nthe game!"), [this] { close(true); }, render::TextBox::soundOpts(game, "Save"));
  });
}

void SaveMenu::paint() {
  const Table& save = *game.save;
  box(2, 0, 18, 7);
  Value owned = save.get("kivdex")["owned"];
  const std::pair<std::string_view, std::string> rows[] = {{"PLAYER", std::string(save.get("player")["name"].text())},
                                                           {"BADGES", std::to_string(creatures::Badges::count(save))},
                                                           {"KIVDEX", std::to_string(owned.isTable() ? owned.table()->size() : 0)},
                                                           {"TIME", playTime(save)}};
  float y = 1;
  for (const auto& [label, value] : rows) {
    text(game.strings.lookup(label), 3.5f, y);
    textRight(value, 18.5f, y);
    y += 1.25f;
  }
}

TrainerCard::TrainerCard(Game& game, Value done) : Screen(game, "TrainerCard", std::move(done)) {}

void TrainerCard::update(double) {
  if (!pressed("a") && !pressed("b")) return;
  theme->press();
  close();
}

void TrainerCard::paint() {
  const Table& save = *game.save;
  box(0, 0, 20, 10);
  float y = 1.25f;
  // Draws a label with its value 1.25 rows below, then moves `y` down 2.75, so the labels stand at
  // 1.25, 4 and 6.75.
  auto row = [&](std::string_view label, std::string_view value) {
    ink(2);
    text(game.strings.lookup(label), 1.5f, y);
    ink();
    text(value, 2.5f, y + 1.25f);
    y += 2.75f;
  };
  row("NAME", save.get("player")["name"].text());
  row("MONEY", "¥" + std::to_string(save.get("money").whole()));
  row("TIME", playTime(save));
  player(120, 72);
  box(0, 10, 20, 8);
  text(game.strings.lookup("BADGES"), 7, 11);
  colour("BADGE", {8, 96, 144, 40});
  for (int i = 0; i < 8; ++i) {
    const int column = i % 4, line = i / 4;
    const float x = float(32 + column * 32), y = float(106 + line * 18);
    bool held = save.get("inventory")["R1_BADGE_" + std::to_string(i + 1)].truthy();
    ink(held ? 1 : 0);
    theme->graphics->ellipse(true, x, y, 8, 8, 8);
    // The outline comes after the filling, which would otherwise cover its inner edge.
    ink(held ? 3 : 2);
    theme->graphics->ellipse(false, x, y, 8, 8, 8);
    // `text` counts in cells of 8 pixels. Half a cell is taken off to centre the digit on the
    // circle.
    text(std::to_string(i + 1), x / 8 - 0.5f, y / 8 - 0.5f);
  }
  ink();
}

}  // namespace gen1
