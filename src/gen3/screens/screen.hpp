// `Screen`: what every page and box of generation 3 is made of. It lies on the stack, gets the buttons when no window has them, and answers
// once, after it has left. Taken off by somebody else it answers nobody.
#pragma once

#include "gen3/audio/audio.hpp"
#include "gen3/video/ui.hpp"
#include "render/menu.hpp"

namespace gen3 {

struct Screen : core::ScreenState {
  enum class Kind {
    Page,  // hides the map; comes out of black and goes into it
    Box,   // lies over the map
  };
  Screen(Game& game, std::string_view id, const Value& options, Kind kind);

  void enter(Args) override;
  void update(double) final;
  void draw() final;
  virtual Value pointsAt() const { return {}; }  // what the cursor is on, for scripted runs

 protected:
  virtual void step() = 0;                // with the player's buttons
  virtual bool talks() { return false; }  // a conversation of the page's went on: it hears no buttons itself
  virtual void paint() = 0;               // only with graphics

  bool pressed(std::string_view button) const { return game.input->wasPressed(button); }
  void say(std::string_view text, std::function<void()> then = {});
  void refuse(std::string_view why);  // a wall, and a line about it
  void ask(std::string_view question, std::function<void(bool yes)> answer);
  void finish(std::string_view callback, const Value& with = {});  // one of the options; leaves first

  void text(std::string_view words, float tx, float ty) { ui.window.print(words, tx, ty); }
  void textRight(std::string_view words, float tx, float ty) { ui.window.printRight(words, tx, ty); }
  void box(const BoxPlace& place) { ui.chrome.userFrame(place); }
  void backdrop(int frame);                                          // of those that pages share
  void header(std::string_view title, std::string_view right = {});  // the first three rows of cells

  Game& game;
  Ui& ui;
  const Value options;
  render::HeldDirection direction;

 private:
  void leave(const std::string& callback, const Value& with);

  const Kind kind_;
  int since_;  // the step in which it was opened
};

// Shows a question that stays until it is answered; then it closes.
void askPlayer(Game& game, std::string_view question, std::function<void(bool yes)> answer);

// A screen of ours, and whether menus may offer it: ids that nobody has built yet are not shown.
template <class S>
void add(Game& game, const std::string& id, std::map<std::string, core::Screens::Operation, std::less<>> operations = {}) {
  operations.try_emplace("offered", [](core::Game&, Args) { return Results(true); });
  game.screens.builtIn(id, {.make = [id](core::Game& g, Args a) -> Ref<core::ScreenState> {
                              Game& own = static_cast<Game&>(g);
                              if constexpr (std::is_constructible_v<S, Game&, std::string_view, const Value&>)  // one with several names
                                return make<S>(own, id, argument(a, 0));
                              else
                                return make<S>(own, argument(a, 0));
                            },
                            .operations = std::move(operations)});
}
bool offered(Game& game, std::string_view id);

// What menus say about a game that was or will be saved: a session, or its record.
struct PlayerSummary {
  std::string name, location, time;
  int gender = 0, badges = 0, dexCount = 0;
  static PlayerSummary of(Game& game, const Value& record);
};
std::string locationName(Game& game, std::string_view map);  // empty: it has none
std::string sectionName(Game& game, int section);

}  // namespace gen3
