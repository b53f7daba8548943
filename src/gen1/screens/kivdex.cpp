/*
 * Lists the species seen in order of their number and shows a page of data for the chosen one. The
 * list is built once, in the constructor, as an array indexed by number with empty strings for the
 * gaps, and at() reads it for both input and painting. A on a filled row opens a small menu, from
 * which the data page, the cry or the map is reached. The data page draws through the static
 * render(), which needs no screen object and so also serves other callers.
 */
#include "gen1/screens/kivdex.hpp"

#include "gen1/creatures/sprites.hpp"
#include "sound/sound.hpp"

namespace gen1 {

static constexpr int KIVDEX_VISIBLE = 7;

static bool known(const Game& game, const char* list, std::string_view species) {
  return !species.empty() && game.save->get("kivdex")[list][species].truthy();
}

// Pads with zeros to the width in the constants, 3 by default: 7 becomes "007". A longer number
// stays whole; the comparison keeps the unsigned subtraction from wrapping.
static std::string numberText(const Game& game, int number) {
  std::string text = std::to_string(number);
  size_t digits = size_t(game.dataset["constants"]["dexDigits"].whole(3));
  return std::string(digits > text.size() ? digits - text.size() : 0, '0') + text;
}

KivdexMenu::KivdexMenu(Game& game, Value done) : Screen(game, "KivdexMenu", std::move(done)) {
  Value all = game.dataset["kivvet"];
  if (!all.isTable()) return;
  for (const auto& [id, row] : *all.table()) {
    int number = row["dex"].whole();
    // The upper bound limits how far one entry can stretch the array below. If two species share a
    // number, the one visited last takes the place.
    if (number < 1 || number > 9999 || !known(game, "seen", id.text())) continue;
    if (int(species_.size()) < number) species_.resize(size_t(number));
    species_[size_t(number) - 1] = id.text();
  }
}

const std::string& KivdexMenu::at(int number) const {
  // The result is a reference, so the empty answer needs an object that outlives the call.
  static const std::string NOBODY;
  return number >= 1 && number <= int(species_.size()) ? species_[size_t(number) - 1] : NOBODY;
}

void KivdexMenu::update(double) {
  int count = int(species_.size());
  std::string_view way = direction.step(*game.input);
  cursor_.move(way, std::max(1, count), KIVDEX_VISIBLE);
  // Left and right go a whole window by repeating the single step, so the cursor's own rules for
  // the ends of the list apply to each of the 7 moves.
  for (int i = 0; (way == "left" || way == "right") && i < KIVDEX_VISIBLE; ++i)
    cursor_.move(way == "left" ? "up" : "down", std::max(1, count), KIVDEX_VISIBLE);
  if (pressed("b")) {
    theme->press();
    return close();
  }
  if (pressed("a") && !at(cursor_.index).empty()) {
    theme->press();
    open(at(cursor_.index));
  }
}

// The functions capture `species` by value: they run after this call has returned, when the
// reference may no longer hold.
void KivdexMenu::open(const std::string& species) {
  std::vector<render::MenuItem> items{
      {std::string(game.strings.lookup("DATA")), [this, species] { game.screens.push(game, "DexEntryMenu", species); }},
      {std::string(game.strings.lookup("CRY")),
       [this, species] {
         if (game.sound) game.sound->playCry(game.data, species);
       },
       true},
      {std::string(game.strings.lookup("AREA")), [this, species] {
         game.screens.push(game, "TownMap", table({{"species", species}}));
       }}};
  if (game.services.versions.get() == "vessik")
    items.push_back({std::string(game.strings.lookup("PRNT")), [this, species] {
                       if (game.printPage) game.printPage(species);
                     }});
  showMenu(std::move(items), {.tx = 12, .ty = 18, .tw = 8});
}

void KivdexMenu::paint() {
  auto count = [&](const char* list) {
    Value table = game.save->get("kivdex")[list];
    // These tables are keyed by species, so their size() counts the entries, unlike the 1-based
    // lists read with length().
    return std::to_string(table.isTable() ? table.table()->size() : 0);
  };
  text(game.strings.lookup("SEEN"), 1, 0.75f);
  textRight(count("seen"), 9, 0.75f);
  text(game.strings.lookup("OWN"), 11, 0.75f);
  textRight(count("owned"), 18, 0.75f);
  theme->graphics->rectangle(true, {0, 18, 160, 1});
  for (int i = 0; i < KIVDEX_VISIBLE && cursor_.top + i <= int(species_.size()); ++i) {
    int number = cursor_.top + i;
    float y = float(3 + 2 * i);
    const std::string& species = at(number);
    ink(2);
    text(numberText(game, number), 1.5f, y);
    ink();
    text(species.empty() ? "----------" : game.dataset["kivvet"][species]["name"].text(species), 7, y);
    if (known(game, "owned", species)) theme->graphics->ellipse(false, 48, y * 8 + 4, 3, 3, 12);
    if (number == cursor_.index) cursor(0.5f, y);
  }
}

// `owned_` is worked out from `species_`, not from the parameter, which has been moved from by
// then. This relies on `species_` being declared before `owned_`.
DexEntryMenu::DexEntryMenu(Game& game, std::string species, bool forceOwned, Value done)
    : Screen(game, "DexEntryMenu", std::move(done)), species_(std::move(species)), owned_(forceOwned || known(game, "owned", species_)) {}

void DexEntryMenu::enter(Args) {
  if (!game.dataset["kivvet"][species_].isTable()) return close();
  if (game.sound) game.sound->playCry(game.data, species_);
}

// update(), render() and paint() all split the text through this function, so they agree on the
// number of pages.
static std::vector<render::TextPage> pagesOf(Game& game, const std::string& species) {
  return render::TextBox::paginate(render::Theme::of(game).font, game.dataset["kivvet"][species]["dexEntry"]["text"].text(), 18, 3);
}

void DexEntryMenu::update(double) {
  if (!pressed("a") && !pressed("b")) return;
  theme->press();
  // Without ownership there is no text to leaf through, so A closes the page at once, as B does in
  // either case.
  if (owned_ && pressed("a") && page_ + 1 < int(pagesOf(game, species_).size())) {
    ++page_;
    return;
  }
  close();
}

// From tenths of a metre or a kilogram; a mod may give a text instead.
static std::string measure(const Value& tenths, const char* unit) {
  if (tenths.isText()) return std::string(tenths.text());
  return std::to_string(tenths.whole() / 10) + "." + std::to_string(tenths.whole() % 10) + unit;
}

void DexEntryMenu::render(Game& game, render::Theme& theme, const std::string& species, bool owned, int page) {
  Value row = game.dataset["kivvet"][species], entry = row["dexEntry"];
  auto text = [&](std::string_view words, float tx, float ty) { theme.font.draw(words, tx * 8, ty * 8); };
  auto front = Sprites::of(game.data, species, true);
  if (auto image = front.path.empty() ? nullptr : theme.assets.image(front.path)) {
    theme.graphics->setColor({});
    // The negative scale draws leftwards from x, hence the added width. An image 40 wide and 40
    // high gets x = 8 + 8 + 40 = 56 and covers 16 to 56, centred in the 56-pixel square; y = 24
    // puts its feet on the lower edge.
    theme.graphics->draw(image, 8 + float(56 - image->width()) / 2 + float(image->width()), 8 + float(56 - image->height()), {.sx = -1});
    theme.graphics->setColor({0, 0, 0});
  }
  text(row["name"].text(species), 9, 1.5f);
  text("No." + numberText(game, row["dex"].whole()), 2, 8);
  if (owned) {
    text(entry["kind"].text(), 9, 3);
    text(game.strings("HT %s", measure(entry["height"], "m")), 9, 5);
    text(game.strings("WT %s", measure(entry["weight"], "kg")), 9, 6.5f);
  }
  theme.graphics->rectangle(true, {8, 76, 144, 1});
  theme.graphics->rectangle(true, {8, 79, 144, 1});
  if (!owned) return;
  auto pages = pagesOf(game, species);
  // An entry without text may give no pages, and then the lower half stays blank.
  if (page >= int(pages.size())) return;
  float y = 11;
  // The exchange hands over the current row and moves on, so lines land on rows 11, 13 and 15.
  for (const std::string& line : pages[size_t(page)].lines) text(line, 1, std::exchange(y, y + 2));
}

void DexEntryMenu::paint() {
  render(game, *theme, species_, owned_, page_);
  colour(species_, {8, 8, 56, 56});
  if (owned_ && page_ + 1 < int(pagesOf(game, species_).size())) theme->font.drawCode(render::Font::ARROW, 144, 128);
}

}  // namespace gen1
