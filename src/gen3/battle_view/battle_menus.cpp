/*
 * Draws the panel below a battle: the prompt with the four actions, or the four moves with PP and
 * type of the chosen one. draw() picks between them by the menu's mode and fills words_ first,
 * which the other methods rely on. Positions come from the row of PLACES for the current layout.
 * Text that is too wide changes to small letters in drawText(), and a room of 0 is how callers ask
 * for small letters outright.
 */
#include "gen3/battle_view/battle_menus.hpp"

#include "gen3/battle/types.hpp"

namespace gen3 {

// Four entries and four moves stand in two columns and two rows.
struct BattleMenus::Places {
  Point prompt, entry, entryCursor, move, moveCursor;
  float entryStep, moveStep;
  Point pp, ppNumbers, type;
  float frame = 0;  // width of the frame around the chosen entry; 0: an arrow points to it instead
  float moveFrame = 0;
};
// The value of BattleChrome::Layout is the index, so the rows have to keep its order. Only the
// last one has frames; the others leave both widths at 0 and get arrows.
const BattleMenus::Places BattleMenus::PLACES[] = {
    {{10, 122}, {136, 122}, {128, 122}, {16, 122}, {8, 122}, 56, 72, {168, 122}, {202, 122}, {168, 138}},
    {{8, 121}, {136, 121}, {128, 121}, {16, 121}, {8, 121}, 56, 72, {168, 121}, {200, 121}, {168, 137}},
    {{16, 120}, {144, 120}, {144, 120}, {8, 120}, {8, 120}, 46, 80, {184, 120}, {200, 120}, {184, 136}, 44, 72}};

static constexpr int LINE = 16;
static constexpr float RIGHT = 232;  // where the last window ends

// The result picks a pair of colours in describe(): 3 is the plain one, then come 0, 1 and 2 as PP
// run out. Of 20, 11 gives 3, 10 gives 0, 5 gives 1 and 0 gives 2. The full case comes first, so 0
// of 0 counts as full.
int BattleMenus::ppColorState(int pp, int maximum) {
  if (pp == maximum) return 3;
  // Small maxima go by the number left: of 5, 3 gives 3, 2 gives 0, 1 gives 1 and 0 gives 2. The
  // limit keeps 2 - pp from going below 0.
  if (maximum <= 7) return pp > (maximum <= 2 ? 1 : 2) ? 3 : 2 - pp;
  if (pp == 0) return 2;
  if (pp <= maximum / 4) return 1;
  return pp > maximum / 2 ? 3 : 0;
}

int BattleMenus::moveType(const Gen3BattleState& st, const Gen3Battler& who, int slot) {
  if (const Value own = who.dez ? who.dez->get("moveTypes")[slot] : Value(); own.isNumber()) return own.whole();
  const MoveRow* row = st.env->moves.find(who.move(slot));
  return row ? row->type : 0;
}

int BattleMenus::maxPp(const Gen3BattleState& st, const Gen3Battler& who, int slot) {
  // `slot` counts from 1, `permanent` from 0. A move that is not permanent must not take the
  // maximum stored for the creature's own move in that slot.
  const bool borrowed = who.battleMoves && !who.battleMoves->permanent[size_t(slot - 1)];
  const int own = who.dez && who.dez->maxPp && !borrowed ? who.dez->maxPp->get(slot).whole() : 0;
  if (own) return own;
  const MoveRow* row = st.env->moves.find(who.move(slot));
  // Not less than the PP left: a table value of 5 with 8 left gives 8.
  return std::max(row ? row->pp : 0, who.pp() ? who.pp()->get(slot).whole() : 0);
}

// --- text

bool BattleMenus::fits(std::string_view text, float room) {
  // Takes one line off and asks again for the rest, so a single wide line makes the whole text
  // small.
  const size_t line = std::min(text.find('\n'), text.size());
  return float(ui_.font.measure(text.substr(0, line))) <= room && (line == text.size() || fits(text.substr(line + 1), room));
}

void BattleMenus::drawText(std::string_view text, const Point& at, const Colors& colors, float room) {
  const bool small = !fits(text, room);
  ui_.window.printPx(text, at.x, at.y + (small ? 2 : 0), {&colors, small});
}

// The cartridge's colours for its windows, or `otherwise`.
auto BattleMenus::cartridgeColors(std::string_view list, int text, int shadow, const Colors& otherwise) -> Colors {
  auto own = [&](int place, const host::Color& plain) {
    const std::optional<uint16_t> paletteColor = chrome_.paletteColor(list, place);
    auto channel = [&](int shift) {
      // Stretches 5 bits to 8: 31 gives 248 + 7 = 255, and 16 gives 128 + 4 = 132.
      const int c = *paletteColor >> shift & 31, wide = 8 * c + c / 4;
      return float(wide) / 255;
    };
    return paletteColor ? host::Color{channel(0), channel(5), channel(10), 1} : plain;
  };
  return {own(text, otherwise.fg), own(shadow, otherwise.shadow)};
}

// For text on the light panels. The layout with frames has a fixed ink.
auto BattleMenus::panelTextColors() -> Colors {
  static constexpr Colors FRAMED{{74 / 255.f, 74 / 255.f, 74 / 255.f, 1}, {214 / 255.f, 214 / 255.f, 206 / 255.f, 1}};
  return chrome_.layout() == BattleChrome::Layout::Dunlow ? FRAMED : cartridgeColors("windowTextPal", 13, 15, render::KestmarFont::NORMAL);
}

void BattleMenus::frame(const Point& at, float width) {
  host::Graphics& g = *ui_.graphics;
  g.setColor({.93f, .45f, .3f, 1});
  g.rectangle(true, {at.x - 3, at.y + 1, width + 3, 14}, 3);
  g.setColor({1, .93f, .72f, 1});
  g.rectangle(true, {at.x - 2, at.y + 2, width + 1, 12}, 2);
  g.setColor({});
}

// --- the action menu

void BattleMenus::prompt(const Gen3BattleState& st, Gen3Battler& who) {
  const std::string_view key = st.safari                                      ? "gText_WhatWillPlayerThrow"
                               : st.oldManTutorial                            ? "gText_WhatWillOldManDo"
                               : st.kinds->get("tutorial") == "catchTutorial" ? "gText_WhatWillCatchTutorialDo"
                                                                              : "gText_WhatWillKvvtDo";
  // The prompt is built anew only when the phrase or the creature changes, not in each frame.
  if (words_->key == key && words_->asked == who.dez) return;
  words_->key = key;
  words_->asked = who.dez;
  words_->prompt = st.env->texts.get(key, st, {.active = who});
}

void BattleMenus::actions(const Gen3BattleState& st, Gen3Battler& who, const ShownMenu& menu) {
  const Places& places = PLACES[int(chrome_.layout())];
  const Colors text = panelTextColors();
  prompt(st, who);
  drawText(words_->prompt, places.prompt, render::KestmarFont::WHITE, 116 - places.prompt.x);
  const int chosen = menu.entry >= 1 && menu.entry <= 4 ? menu.entry : 1;
  // k = 3 is the second column of the second row, in the first layout {136 + 56, 122 + 16}.
  auto at = [&](const Point& first, int k) { return Point{first.x + places.entryStep * float(k % 2), first.y + (k > 1 ? LINE : 0)}; };
  const Point cursor = at(places.entryCursor, chosen - 1);
  if (places.frame)
    frame(cursor, places.frame);
  else
    ui_.window.cursorPx(cursor.x, cursor.y);
  // One label that is too wide makes them all small, so that they match. A room of 240 leaves the
  // others as they are, since they fit in less.
  const bool all = std::ranges::all_of(words_->labels, [&](const std::string& label) { return fits(label, places.entryStep - 2); });
  for (int k = 0; k < 4 && k < int(words_->labels.size()); ++k)
    drawText(words_->labels[size_t(k)], at(places.entry, k), text, all ? 240 : 0);
}

// --- moves

void BattleMenus::moves(const Gen3BattleState& st, const Gen3Battler& who, const ShownMenu& menu) {
  const Places& places = PLACES[int(chrome_.layout())];
  const Colors text = panelTextColors();
  auto at = [&](const Point& first, int k) { return Point{first.x + places.moveStep * float(k % 2), first.y + (k > 1 ? LINE : 0)}; };
  const int chosen = menu.slot >= 1 && menu.slot <= 4 ? menu.slot : 1, goal = menu.swap.value_or(chosen);
  const Point from = at(places.moveCursor, chosen - 1), to = at(places.moveCursor, goal - 1);
  if (places.moveFrame) {
    frame(to, places.moveFrame);
  } else if (goal == chosen) {
    ui_.window.cursorPx(from.x, from.y);
  } else {  // a pale arrow at the move that is moved, a full one at its new place
    const Colors pale{text.shadow, {0, 0, 0, 0}}, full{text.fg, {0, 0, 0, 0}};
    ui_.window.printPx("▶", from.x, from.y, {&pale});
    ui_.window.printPx("▶", to.x, to.y, {&full});
  }
  const Colors moving{{0, 1, 1, 1}, text.shadow};
  for (int k = 0; k < 4; ++k) {
    const int move = who.move(k + 1);
    // With a frame there is no second arrow, so the move that is being moved is marked by its
    // colour.
    const bool goes = places.moveFrame && menu.swap && k + 1 == chosen;
    const Point place = at(places.move, k);
    ui_.window.printPx(move ? st.env->creatures.moveName(move).value_or("-") : "-", place.x, place.y + 2, {goes ? &moving : &text, true});
  }
  // While a move is being placed, the question takes the room of PP and type.
  if (menu.swap) return drawText(words_->swap, places.pp, text, RIGHT - places.pp.x);
  if (who.move(chosen)) describe(st, who, chosen);
}

void BattleMenus::describe(const Gen3BattleState& st, const Gen3Battler& who, int slot) {
  static constexpr host::Color PALE{.84f, .84f, .78f, 1};
  static constexpr Colors LEFT[] = {{{.78f, .56f, 0, 1}, PALE}, {{.93f, .4f, .05f, 1}, PALE}, {{.87f, .1f, .13f, 1}, PALE}};
  const Places& places = PLACES[int(chrome_.layout())];
  const Colors text = panelTextColors();
  const int pp = who.pp() ? who.pp()->get(slot).whole() : 0, maximum = maxPp(st, who, slot);
  using Layout = BattleChrome::Layout;
  const Layout layout = chrome_.layout();
  const int state = ppColorState(pp, maximum);
  // State 3 must not index LEFT, which has just three entries. The palette holds text and shadow
  // in pairs: state 1 reads places 2 and 3.
  const Colors left =
      layout == Layout::Dunlow ? text : cartridgeColors("ppTextPal", 2 * state, 2 * state + 1, state == 3 ? text : LEFT[state]);

  std::array<char, 12> numbers{};
  // The clamps keep the text within seven characters, such as 999/999.
  std::snprintf(numbers.data(), numbers.size(), "%2d/%2d", std::clamp(pp, 0, 999), std::clamp(maximum, 0, 999));
  const std::string_view both = numbers.data();
  // The numbers end at RIGHT whatever their width, and the label before them gets at most what is
  // left, less 3 px.
  const float from = RIGHT - float(ui_.font.measure(both));
  const float room = layout == Layout::Kestmar ? 0 : RIGHT - places.type.x;  // Kestmar writes all but the numbers in small letters
  drawText(words_->pp, places.pp, layout == Layout::Torvane ? left : text, std::min(room, from - places.pp.x - 3));
  drawText(both, {from, places.ppNumbers.y}, left);
  const std::string type = typeName(*st.env, moveType(st, who, slot));
  if (places.moveFrame) return drawText(type, places.type, text, room);
  ui_.window.printPx(words_->type, places.type.x, places.type.y + 2, {&text, true});
  const float width = float(ui_.font.measure(words_->type, true));
  drawText(type, {places.type.x + width, places.type.y}, text, room - width);
}

void BattleMenus::draw(const Gen3BattleState& st, const ShownMenu& menu) {
  using Mode = BattleUi::Mode;
  using Panel = BattleChrome::Panel;
  if (!ui_.graphics) return;
  const bool asks = menu.mode == Mode::Menu, shows = menu.mode == Mode::Moves || menu.mode == Mode::Target;
  chrome_.panel(asks ? Panel::Menu : shows ? Panel::Moves : Panel::Words);
  // In a single battle menu.position is ignored and 0 is taken.
  Gen3Battler* who = st.at(st.isDouble ? menu.position : 0);
  if (!who || !(asks || shows)) return;
  // Read at the first menu and then kept, with the labels for the kind of battle at that moment. A
  // phrase that does not exist becomes an empty text.
  if (!words_) {
    auto phrase = [&](const char* key) { return ui_.game.texts.has(key) ? ui_.game.texts.plain(key) : std::string(); };
    words_ = Words{.labels = ui_.game.texts.labels(st.safari ? "gText_SafariZoneMenu" : "gText_BattleMenu"),
                   .swap = phrase("gText_BattleSwitchWhich"),
                   .pp = phrase("gText_MoveInterfacePP"),
                   .type = phrase("gText_MoveInterfaceType")};
  }
  if (asks)
    actions(st, *who, menu);
  else
    moves(st, *who, menu);
}

}  // namespace gen3
