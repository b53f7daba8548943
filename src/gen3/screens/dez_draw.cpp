#include "gen3/screens/dez_draw.hpp"

#include "gen3/creatures/growth.hpp"

namespace gen3 {

static constexpr host::Color GREEN{.35f, .78f, .35f, 1}, YELLOW{.95f, .78f, .2f, 1}, RED{.9f, .3f, .25f, 1}, TRACK{.3f, .32f, .38f, 1};

void DezDraw::icon(int species, float x, float y, int frame) const {
  if (!ui.graphics || !game.kivvet || !game.kivvet->pics) return;
  if (const auto picture = game.kivvet->pics->icon(species, frame)) return ui.graphics->draw(picture, x, y);
  ui.graphics->setColor({.6f, .6f, .66f, 1});
  ui.graphics->ellipse(true, x + 16, y + 18, 9, 9);
  ui.graphics->setColor({});
}

void DezDraw::icon(const Creature& dez, float x, float y) const {
  const int hp = dez.hpLeft();
  const int pace = hp <= 0 && !dez.egg() ? 0 : 2 * hp > dez.maxHp ? 8 : 5 * hp > dez.maxHp ? 16 : 32;
  const int frame = pace ? game.logicStep / pace % 2 : 0;
  icon(dez.egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez.species, dez.personality), x, y, frame);
}

void DezDraw::front(const Creature& dez, float x, float y) const {
  if (!ui.graphics || !game.kivvet->pics) return;
  const PicRequest request{.species = dez.egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez.species, dez.personality),
                           .shiny = !dez.egg() && Kivvet::isShiny(dez),
                           .personality = dez.personality};
  if (const auto picture = game.kivvet->pics->frontPic(request)) ui.graphics->draw(picture, x, y);
}

void DezDraw::front(int species, float x, float y, bool dark) const {
  if (!ui.graphics || !game.kivvet->pics) return;
  const auto picture = game.kivvet->pics->frontPic({.species = species});
  if (!picture) return;
  if (dark) ui.graphics->setColor({.12f, .14f, .22f, 1});
  ui.graphics->draw(picture, x, y);
  ui.graphics->setColor({});
}

void DezDraw::bar(float x, float y, float w, double filled, host::Color color) const {
  ui.graphics->setColor(TRACK);
  ui.graphics->rectangle(true, {x - 1, y - 1, w + 2, 5});
  ui.graphics->setColor(color);
  ui.graphics->rectangle(true, {x, y, std::floor(w * float(std::clamp(filled, 0.0, 1.0)) + .01f), 3});
  ui.graphics->setColor({});
}

void DezDraw::hpBar(float x, float y, float w, int hp, int maximum) const {
  const double left = maximum > 0 ? double(hp) / maximum : 0;
  const double shown = hp > 0 ? std::max(left, 1.0 / w) : 0;  // whoever stands has something left
  bar(x, y, w, shown, left > .5 ? GREEN : left > .2 ? YELLOW : RED);
}

void DezDraw::gender(const Creature& dez, float x, float y) const {
  static constexpr Window::Colors HE{{.25f, .45f, .85f, 1}, {.75f, .82f, .95f, 1}}, SHE{{.85f, .3f, .4f, 1}, {.97f, .8f, .82f, 1}};
  const std::string own = game.kivvet->genderOf(dez);
  if (own == "M") ui.window.printPx("♂", x, y, {.colors = &HE, .small = true});
  if (own == "F") ui.window.printPx("♀", x, y, {.colors = &SHE, .small = true});
}

void DezDraw::status(const Creature& dez, float x, float y) const {
  const bool fainted = !dez.egg() && dez.hpLeft() <= 0;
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
  ui.graphics->setColor({.72f, .55f, .35f, 1});
  ui.graphics->rectangle(true, {x + 5, y + 6, 14, 13});
  ui.graphics->setColor({.5f, .36f, .2f, 1});
  ui.graphics->rectangle(false, {x + 5, y + 6, 14, 13});
  ui.graphics->setColor({});
}

void DezDraw::type(int type, float x, float y) const {
  if (ui.pictures.draw("common", "types", x, y, type)) return;
  small(game.kivvet->tables.typeNames->get(type).text(), x, y);
}

std::vector<std::string> DezDraw::broken(std::string_view text, int room, bool small) const {
  std::vector<std::string> lines;
  std::string line;
  auto flush = [&] { lines.push_back(std::exchange(line, {})); };
  while (!text.empty()) {
    const size_t end = std::min(text.find_first_of(" \n"), text.size());
    const std::string_view word = text.substr(0, end);
    const bool breaks = end < text.size() && text[end] == '\n';
    if (!line.empty() && ui.font.measure(line + " " + std::string(word), small) > room) flush();
    if (!line.empty()) line += ' ';
    line += word;
    text.remove_prefix(std::min(end + 1, text.size()));
    if (breaks) flush();
  }
  if (!line.empty()) flush();
  return lines;
}

void DezDraw::lines(std::string_view text, float x, float y, int room, int count) const {
  for (const std::string& line : broken(text, room, true)) {
    if (count-- <= 0) return;
    small(line, x, y);
    y += 10;
  }
}

}  // namespace gen3
