// `Screen`: the base of every page and box of generation 3. It lies on the stack, gets the buttons when no window takes them, and answers
// once, after it has left the stack. When other code takes it off, it does not answer.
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
  virtual Value pointsAt() const { return {}; }  // the row or thing under the cursor, for scripted runs

 protected:
  virtual void step() = 0;                // called when the page has the player's buttons
  virtual bool talks() { return false; }  // true: a conversation of the page ran in this step, and `step` is not called
  virtual void paint() = 0;               // called only with graphics

  bool pressed(std::string_view button) const { return game.input->wasPressed(button); }
  void say(std::string_view text, std::function<void()> then = {});
  void refuse(std::string_view why);  // the bump sound, and a line with the reason
  void ask(std::string_view question, std::function<void(bool yes)> answer);
  void finish(std::string_view callback, const Value& with = {});  // leaves the stack, then calls this function of its options

  void text(std::string_view words, float tx, float ty) { ui.window.print(words, tx, ty); }
  void textRight(std::string_view words, float tx, float ty) { ui.window.printRight(words, tx, ty); }
  void box(const BoxPlace& place) { ui.chrome.userFrame(place); }
  void backdrop(int frame);                                          // one of the backgrounds that pages share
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

// Registers a screen of ours, and that menus may offer it: they hide ids without a screen.
template <class S>
void add(Game& game, const std::string& id, std::map<std::string, core::Screens::Operation, std::less<>> operations = {}) {
  operations.try_emplace("offered", [](core::Game&, Args) { return Results(true); });
  game.screens.builtIn(id, {.make = [id](core::Game& g, Args a) -> Ref<core::ScreenState> {
                              Game& own = static_cast<Game&>(g);
                              if constexpr (std::is_constructible_v<S, Game&, std::string_view, const Value&>)  // a screen with several ids
                                return make<S>(own, id, argument(a, 0));
                              else
                                return make<S>(own, argument(a, 0));
                            },
                            .operations = std::move(operations)});
}
bool offered(Game& game, std::string_view id);

// What menus show of a game that was or will be saved: a session, or its record.
struct PlayerSummary {
  std::string name, location, time;
  int gender = 0, badges = 0, dexCount = 0;
  static PlayerSummary of(Game& game, const Value& record);
};
std::string locationName(Game& game, std::string_view map);  // empty: it has none
std::string sectionName(Game& game, int section);

}  // namespace gen3
