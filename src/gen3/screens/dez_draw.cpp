/*
 * Draws creatures, their figures and marks, and small texts; where a picture is missing, many of
 * the methods use plain shapes or words instead. Larger pieces are built from a few helpers:
 * fill() and disc() reset the colour after drawing, so a colour set before them is gone, and
 * smallFitted() squeezes text into its room. The drawing methods keep nothing between calls; only
 * Glide remembers its last position and step.
 */
#include "gen3/screens/dez_draw.hpp"

#include "gen3/creatures/growth.hpp"

namespace gen3 {

// Goes half of the remaining way in each step and answers whole pixels: from 0 to 16 it shows 8,
// 12, 14, 15 and then 16, as 15.5 is rounded up. The first call, or one after more than 8 steps,
// jumps to the goal.
std::pair<float, float> Glide::to(float x, float y, int step) {
  constexpr int ARRIVES = 8;
  if (last_ < 0 || step - last_ > ARRIVES) {
    x_ = x;
    y_ = y;
  }
  // Makes up for steps without a call, eight at most, so the speed doesn't depend on how often
  // this is called. A second call in the same step moves nothing.
  for (; last_ < step; ++last_) {
    if (last_ < step - ARRIVES) last_ = step - ARRIVES;
    x_ += (x - x_) * .5f;
    y_ += (y - y_) * .5f;
  }
  return {std::round(x_), std::round(y_)};
}

static constexpr host::Color GREEN{.35f, .78f, .35f, 1}, YELLOW{.95f, .78f, .2f, 1}, RED{.9f, .3f, .25f, 1}, TRACK{.3f, .32f, .38f, 1};

void DezDraw::icon(int species, float x, float y, int frame) const {
  if (!ui.graphics || !game.kivvet || !game.kivvet->pics) return;
  if (const auto picture = game.kivvet->pics->icon(species, frame)) return ui.graphics->draw(picture, x, y);
  if (species == Kivvet::SPECIES_EGG) return egg(x, y + 4 - float(frame), 32);
  disc({.6f, .6f, .66f, 1}, x + 16, y + 18, 9, 9);
}

void DezDraw::icon(const Creature& dez, float x, float y) const {
  const int hp = dez.hpLeft();
  // Steps per frame: of 100 HP, 60 left give 8, 30 give 16 and 20 give 32, while none stops the
  // icon. An egg without HP still moves.
  const int pace = hp <= 0 && !dez.egg() ? 0 : 2 * hp > dez.maxHp ? 8 : 5 * hp > dez.maxHp ? 16 : 32;
  const int frame = pace ? game.logicStep / pace % 2 : 0;
  icon(dez.egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez.species, dez.personality), x, y, frame);
}

void DezDraw::front(const Creature& dez, float x, float y) const {
  if (!ui.graphics || !game.kivvet->pics) return;
  // An egg asks for the egg's picture and never for a shiny one, whatever creature is in it.
  const PicRequest request{.species = dez.egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez.species, dez.personality),
                           .shiny = !dez.egg() && Kivvet::isShiny(dez),
                           .personality = dez.personality};
  if (const auto picture = game.kivvet->pics->frontPic(request)) return ui.graphics->draw(picture, x, y);
  if (dez.egg()) egg(x, y, DezPics::SIDE);
}

void DezDraw::front(int species, float x, float y, bool dark) const {
  if (!ui.graphics || !game.kivvet->pics) return;
  const auto picture = game.kivvet->pics->frontPic({.species = species});
  if (!picture && species == Kivvet::SPECIES_EGG) return egg(x, y, DezPics::SIDE);
  if (!picture) return;
  if (dark) ui.graphics->setColor({.12f, .14f, .22f, 1});
  ui.graphics->draw(picture, x, y);
  ui.graphics->setColor({});
}

void DezDraw::egg(float x, float y, float side) const {
  const float cx = x + side / 2, cy = y + side * .6f, wide = side * .26f, high = side * .33f;
  disc({.3f, .28f, .32f, 1}, cx, cy, wide + 1, high + 1);
  disc({.98f, .95f, .84f, 1}, cx, cy, wide, high);
  static constexpr float SPOTS[][3] = {{-.45f, -.2f, .3f}, {.4f, -.45f, .22f}, {.3f, .35f, .34f}, {-.25f, .6f, .2f}};
  // Spots are placed in fractions of the egg's half axes, but both their radii come from the
  // width, so they stay round.
  for (const auto& [sx, sy, size] : SPOTS) disc({.55f, .78f, .55f, 1}, cx + sx * wide, cy + sy * high, size * wide, size * wide);
}

void DezDraw::name(const Creature& dez, float x, float y, int room) const {
  smallFitted(dez.egg() ? std::string(game.strings.lookup("EGG")) : game.kivvet->displayDezName(dez), x, y, room);
}

void DezDraw::bar(float x, float y, float w, double filled, host::Color color) const {
  fill(TRACK, {x - 1, y - 1, w + 2, 5}, 1);
  // The .01 makes up for rounding: 1 / w times w may end just below 1, and the single pixel
  // hpBar() asks for would be lost.
  const float full = std::floor(w * float(std::clamp(filled, 0.0, 1.0)) + .01f);
  if (full <= 0) return;
  fill(color, {x, y, full, 3});
  fill({1, 1, 1, .45f}, {x, y, full, 1});
}

void DezDraw::hpBar(float x, float y, float w, int hp, int maximum) const {
  const double left = maximum > 0 ? double(hp) / maximum : 0;
  const double shown = hp > 0 ? std::max(left, 1.0 / w) : 0;  // with HP left at least one pixel
  // The colour follows the real share, not the lengthened one: of 100 HP, 51 are green, 21 yellow
  // and 20 red.
  bar(x, y, w, shown, left > .5 ? GREEN : left > .2 ? YELLOW : RED);
}

float DezDraw::level(const Creature& dez, float x, float y, int level) const {
  char words[8];
  // Level 0 stands for the creature's own. The clamp keeps the text to five characters, so it fits
  // the buffer and length is what was really written.
  const int length = std::snprintf(words, sizeof words, "Lv%d", std::clamp(level ? level : dez.level, 0, 999));
  const std::string_view shown(words, size_t(length));
  small(shown, x, y);
  const float end = x + float(ui.font.measure(shown, true)) + 3;
  gender(dez, end, y);
  return end + 9;
}

void DezDraw::gender(const Creature& dez, float x, float y) const {
  static constexpr Window::Colors HE{{.25f, .45f, .85f, 1}, {.75f, .82f, .95f, 1}}, SHE{{.85f, .3f, .4f, 1}, {.97f, .8f, .82f, 1}};
  const std::string own = game.kivvet->genderOf(dez);
  if (own == "M") small("♂", x, y, {.colors = &HE, .small = true});
  if (own == "F") small("♀", x, y, {.colors = &SHE, .small = true});
}

// The bits are those that editMarkings() flips, from 1 for the circle to 8 for the heart. Each
// mark keeps its own place: 5 shows circle and triangle with a free space between.
void DezDraw::marks(int markings, float x, float y) const {
  static constexpr host::Color INK{.32f, .36f, .5f, 1};
  if (markings & 1) disc(INK, x + 4, y + 4, 4, 4);
  if (markings & 2) fill(INK, {x + 12, y, 7, 8});
  // The polygons need this colour, and disc() resets it, so the heart's two discs come after them.
  ui.graphics->setColor(INK);
  if (markings & 4) ui.graphics->polygon(true, std::array{x + 22, y + 8, x + 31, y + 8, x + 26.5f, y});
  if (markings & 8) ui.graphics->polygon(true, std::array{x + 34, y + 3, x + 43, y + 3, x + 38.5f, y + 8.5f});
  ui.graphics->setColor({});
  if (markings & 8) {
    disc(INK, x + 36.3f, y + 2.3f, 2.4f, 2.4f);
    disc(INK, x + 40.7f, y + 2.3f, 2.4f, 2.4f);
  }
}

void DezDraw::star(float x, float y) const {
  static constexpr float POINTS[] = {0, -6,   1.6f,  -1.8f, 5.7f,  -1.8f, 2.4f,  .9f,   3.6f,  5,
                                     0, 2.4f, -3.6f, 5,     -2.4f, .9f,   -5.7f, -1.8f, -1.6f, -1.8f};
  ui.graphics->push();
  ui.graphics->translate(x + 6, y + 6);
  ui.graphics->setColor({.93f, .7f, .15f, 1});
  ui.graphics->polygon(true, POINTS);
  ui.graphics->setColor({});
  ui.graphics->pop();
}

void DezDraw::status(const Creature& dez, float x, float y) const {
  const bool fainted = !dez.egg() && dez.hpLeft() <= 0;
  // Fainting goes before any ailment. The numbers begin at 1, picture frames and WORDS at 0, hence
  // the - 1 below.
  const int ailment = fainted ? 7 : int(Growth::statusAilment(dez));
  if (ailment <= 0) return;
  if (ui.pictures.draw("common", "status", x, y, ailment - 1)) return;
  static constexpr std::string_view WORDS[] = {"PSN", "PAR", "SLP", "FRZ", "BRN", "PKV", "FNT"};
  small(WORDS[size_t(std::min(ailment, 7) - 1)], x, y);
}

void DezDraw::item(int item, float x, float y) const {
  const Value frames = ui.pictures.manifest("common").get("itemFrame");
  const Value frame = frames[item];
  if (frame.isNumber() && ui.pictures.draw("common", "items", x, y, frame.whole())) return;
  if (!item) return;
  fill({.5f, .36f, .2f, 1}, {x + 4, y + 5, 16, 15}, 2);
  fill({.82f, .64f, .42f, 1}, {x + 5, y + 6, 14, 13}, 2);
}

void DezDraw::type(int type, float x, float y) const {
  if (ui.pictures.draw("common", "types", x, y, type)) return;
  small(game.kivvet->tables.typeNames->get(type).text(), x, y);
}

void DezDraw::types(int species, float x, float y) const {
  const auto both = game.kivvet->types(species);
  type(both[0], x, y);
  // A creature with a single type has it in both entries, and it is drawn once.
  if (both[1] != both[0]) type(both[1], x + 34, y);
}

// --- shapes

const host::Color& DezDraw::titleColor() const {
  static constexpr host::Color BLUE{.19f, .27f, .45f, 1}, GREEN{.11f, .36f, .39f, 1};
  return game.profile().dunmere() ? GREEN : BLUE;
}

void DezDraw::fill(const host::Color& color, host::Rect place, float radius) const {
  ui.graphics->setColor(color);
  ui.graphics->rectangle(true, place, radius);
  ui.graphics->setColor({});
}

void DezDraw::disc(const host::Color& color, float x, float y, float rx, float ry) const {
  ui.graphics->setColor(color);
  ui.graphics->ellipse(true, x, y, rx, ry);
  ui.graphics->setColor({});
}

void DezDraw::pedestal(float x, float y) const {
  disc({1, 1, 1, .3f}, x + 32, y + 34, 38, 36);
  disc({1, 1, 1, .3f}, x + 32, y + 34, 32, 30);
  disc(Tints::SHADE, x + 32, y + 61, 24, 5);
}

void DezDraw::tag(std::string_view text, float x, float y, const host::Color& color) const {
  fill(color, {x, y, float(ui.font.measure(text, true)) + 7, 12}, 3);
  small(text, x + 4, y + 1);
}

void DezDraw::pageArrows(float x, float y) const {
  ui.graphics->setColor({.95f, .42f, .38f, 1});
  ui.graphics->polygon(true, std::array{x, y + 4, x + 5, y, x + 5, y + 8});
  ui.graphics->polygon(true, std::array{x + 14, y + 4, x + 9, y, x + 9, y + 8});
  ui.graphics->setColor({});
}

// --- texts

void DezDraw::row(std::string_view label, std::string_view value, float x, float right, float y) const {
  static constexpr Window::Colors BLUE{{.24f, .4f, .66f, 1}, {.78f, .86f, .95f, 1}};
  smallRight(value, right, y);
  // The label gets the room the value leaves: of 65 pixels, a value of 20 and a space of 3 leave
  // 42.
  smallFitted(game.strings.lookup(label), x, y, int(right - x) - ui.font.measure(value, true) - 3, {.colors = &BLUE, .small = true});
}

void DezDraw::fitted(std::string_view text, float x, float y, int room) const {
  if (ui.font.measure(text) <= room)
    ui.window.printPx(text, x, y, {});
  else
    smallFitted(text, x, y + 2, room);
}

void DezDraw::smallFitted(std::string_view text, float x, float y, int room, const Window::Style& style) const {
  const int wide = ui.font.measure(text, true);
  if (wide <= room) return small(text, x, y, style);
  ui.graphics->push();
  ui.graphics->translate(x, y);
  // Only the width shrinks: 120 pixels of text in a room of 60 are drawn at half. The lower bound
  // of 1 keeps a room of 0 or less from flattening or mirroring the text.
  ui.graphics->scale(float(std::max(room, 1)) / float(wide), 1);
  small(text, 0, 0, style);
  ui.graphics->pop();
}

// Cuts the next line off rest and answers it as a view into the caller's text, without the space
// or newline that ended it. With room for "one two" and no more, "one two three" gives "one two"
// and leaves "three".
std::string_view DezDraw::nextLine(std::string_view& rest, int room, bool small) const {
  size_t end = 0, word = 0;
  do {
    const size_t next = std::min(rest.find_first_of(" \n", word), rest.size());
    // end is 0 until a word is taken, so a first word wider than the room still gets a line,
    // uncut.
    if (end && ui.font.measure(rest.substr(0, next), small) > room) break;
    end = next;
    word = next + 1;
  } while (end < rest.size() && rest[end] != '\n');
  const std::string_view line = rest.substr(0, end);
  rest.remove_prefix(std::min(end + 1, rest.size()));
  return line;
}

std::vector<std::string> DezDraw::wrapped(std::string_view text, int room, bool small) const {
  std::vector<std::string> lines;
  while (!text.empty()) lines.emplace_back(nextLine(text, room, small));
  return lines;
}

void DezDraw::lines(std::string_view text, float x, float y, int room, int count) const {
  // Text that needs more than count lines is left out after the last one.
  for (; !text.empty() && count > 0; --count, y += 11) small(nextLine(text, room, true), x, y);
}

}  // namespace gen3
