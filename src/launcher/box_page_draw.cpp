// Draws the page of the storage box in all three layouts.
#include <cmath>

#include "box/metadata.hpp"
#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

using box::SavedCreatures;

// Indexed by `Place::Side`, so the order must stay that of the enum: Store, Party, Pc. With the
// slot number appended these make the control ids, which `focused` compares with the focus.
static constexpr std::string_view IDS[] = {"place:", "party:", "pc:"};
static constexpr float GAP = 12;

void BoxPage::build(View& view) {
  // Refilled by `grid`. A page that returns early below therefore leaves no seats behind, and a
  // pointer from `seatAt` or `focused` is good only until the next build.
  seats_.clear();
  if (!problem_.empty()) return problemPage(view);
  if (stage_) return stage_->build(view);
  if (sorter_) return sorter_->build(view);
  if (showsItems_) return itemsPage(view);
  if (!summaryEntry_.isNone()) return summaryPage(view);
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  const float side = l.small() ? 6 : l.upright() ? 10 : 32, top = l.wide() ? 68 : l.small() ? l.barHeight() + 4 : 44;
  const float bottom = l.height - (l.upright() ? l.barHeight() + 4 : l.hintHeight() + 2);
  const float strip = l.wide() ? 112 : l.small() ? 30 : 84;
  // The strip for the details stands at the bottom, and 6 are kept free between it and the area of
  // the boxes.
  Rect area{side, top, l.width - 2 * side, bottom - top - strip - 6}, below{side, bottom - strip, area.w, strip};

  if (l.wide() || l.low()) {
    // Both sides share one cell size: 10 columns of the warehouse, 40 of gap and 6 columns of the
    // save. An area 1216 wide allows floor(1176 / 16) = 73, unless the height allows less.
    // `headers` is what `save` needs besides its six rows of cells: 40 + 6 + 34 + 12 = 92 in the
    // wide layout, 26 + 6 + 24 + 12 = 68 in the low one.
    const float headers = l.wide() ? 92 : 68, cell = std::floor(std::min((area.w - 40) / 16, (area.h - headers) / 6)),
                width = cell * 16 + 40, left = area.x + (area.w - width) / 2;
    warehouse(view, {left, area.y, cell * 10, area.h});
    save(view, {left + cell * 10 + 40, area.y, cell * 6, area.h});
    below.x = left;
    below.w = width;
    if (l.wide()) {
      // The details move up to just below the six rows and take what height is left, as the cells
      // may have come out smaller than the area allowed.
      below.y = area.y + headers + cell * 6 + 14;
      below.h = bottom - 6 - below.y;
    }
  } else {
    // Small displays have the two tabs beside the name of the open box.
    const float row = l.small() ? 26 : 40, tab = l.small() ? 76 : (area.w - 6) / 2;
    for (bool saveSide : {false, true})
      view.controls.push_back({.id = saveSide ? "side:save" : "side:box",
                               .text = saveSide ? S("Save") : S("Warehouse"),
                               .box = {area.x + (saveSide ? tab + 4 : 0), area.y, tab, row},
                               .style = Control::Style::Button,
                               .on = saveSide_ == saveSide,
                               .press = [this, saveSide] { saveSide_ = saveSide; }});
    // In small layouts the tabs stay on the line of the header, which `firstLine` shortens to make
    // room, so the area is not moved down.
    if (!l.small()) {
      area.y += row + 5;
      area.h -= row + 5;
    }
    if (saveSide_)
      save(view, area);
    else
      warehouse(view, area);
  }
  detailsPanel(view, below);
  view.focus = "menu";
  // The proposed focus is the first occupied seat, in the order in which the grids were laid out;
  // "menu" remains if there is none.
  for (const Seat& seat : seats_)
    if (!seat.entry.isNone()) {
      view.focus = std::string(IDS[seat.place.side]) + std::to_string(seat.place.slot);
      break;
    }

  // Each backdrop wraps the one before and paints it first. This one is added last, so the seats
  // come out on top of the box's theme and the picture of the details.
  view.backdrop = [this, under = std::move(view.backdrop)](Paint& paint) {
    if (under) under(paint);
    for (const Seat& seat : seats_) drawSeat(paint, seat);
  };
  view.front = [this](Paint& paint) {  // the creatures being carried
    const float lift = 6;
    // Dragging takes precedence over carrying. The creature is centred on the pointer and lifted
    // by 6, in the size of the first seat.
    if (dragged_) {
      const float size = seats_.empty() ? 48 : seats_[0].box.w;
      return drawCreature(paint, at(dragged_->place), {dragged_->x - size / 2, dragged_->y - size / 2 - lift, size, size});
    }
    // Looked up while painting, so the carried creatures follow the focus without a new build.
    const Seat* here = focused();
    if (held_.empty() || !here) return;
    Rect box = here->box;
    box.y -= lift;
    // At most three are shown, from the back to the front, so that the first lies on top: offsets
    // 10, 5 and 0, with the rear ones paler. The index is unsigned, hence the test before the
    // decrement.
    for (size_t i = std::min<size_t>(held_.size(), 3); i-- > 0;) {
      const float off = float(i) * 5;
      drawCreature(paint, at(held_[i]), {box.x + off, box.y - off, box.w, box.h}, i ? 0.6f : 1);
    }
  };
}

void BoxPage::problemPage(View& view) {
  const Layout& l = context_.ui.layout;
  Column column(view, l, context_.paint, "box", l.body(), context_.ui.scrolled("box"));
  column.paragraph(LauncherContext::sentence(problem_), FAILURE);
  column.space(8);
  // Trying again runs `enter` once more, which opens the service anew and clears `problem_` if
  // that succeeds.
  column.row({.id = "again", .text = context_.S("Try again"), .style = Control::Style::Main, .press = [this] { enter(); }},
             l.small() ? 34 : 56);
}

// --- both sides

// In small layouts the first line is shared with the tabs, if there are any.
static Rect firstLine(const Layout& l, Rect area, float height) {
  // Two tabs of 76 with 4 between them take 156, and 8 of gap make 164. A low layout shows both
  // sides at once and has no tabs.
  return l.small() && !l.low() ? Rect{area.x + 164, area.y, area.w - 164, height} : Rect{area.x, area.y, area.w, height};
}

void BoxPage::header(View& view, Rect area, const std::string& id, const std::string& text, std::function<void(int by)> step,
                     std::function<void()> press) {
  // The arrows keep a width of at least 34, even on a line only 24 high, so that they can be hit
  // by touch.
  const float arrow = std::max(area.h, 34.f);
  auto button = [&](const std::string& name, const std::string& label, Rect box, std::function<void()> does) {
    view.controls.push_back({.id = name, .text = label, .box = box, .style = Control::Style::Button, .press = std::move(does)});
  };
  button(id + ":previous", "‹", {area.x, area.y, arrow, area.h}, [step] { step(-1); });
  button(id, text, {area.x + arrow + 4, area.y, area.w - 2 * arrow - 8, area.h}, std::move(press));
  button(id + ":next", "›", {area.x + area.w - arrow, area.y, arrow, area.h}, [step] { step(1); });
}

// Adds one control and one seat for each slot, empty ones included, since an empty slot can be
// chosen as a target too.
void BoxPage::grid(View& view, Place::Side side, int box, int count, int columns, Rect area) {
  // Rounded up, so that an unfinished last row counts: 20 slots in 6 columns give 25 / 6 = 4 rows.
  const int rows = (count + columns - 1) / columns;
  // Cells are square and whole, limited by the tighter of width and height. The grid is then
  // centred sideways but begins at the top of its area.
  const float cell = std::floor(std::min(area.w / float(columns), area.h / float(rows)));
  const float left = area.x + (area.w - cell * float(columns)) / 2;
  for (int i = 0; i < count; ++i) {
    const Place place{side, box, i + 1};
    const Value entry = at(place);
    // The seat is inset by 1 on each side, which leaves 2 between neighbours; `seatAt` adds this
    // margin again.
    const Rect spot{left + cell * float(i % columns) + 1, area.y + cell * float(i / columns) + 1, cell - 2, cell - 2};
    Control c{.id = std::string(IDS[side]) + std::to_string(i + 1),
              .text = std::string(entry["display"]["name"].text()),
              .box = spot,
              .style = Control::Style::Place,
              .press = [this, place] { choose(place); }};
    // Only an occupied seat has a menu and can be dragged.
    if (!entry.isNone()) {
      c.more = [this, place] { creatureMenu(place); };
      c.moveTo = [this, place](float x, float y) { dragged_ = {place, x, y}; };
      // Letting go ends the drag and also drops whatever was carried by pressing. Released outside
      // the seats, or on its own seat, the creature stays where it was.
      c.drop = [this, place](float x, float y) {
        dragged_.reset();
        held_.clear();
        const Seat* to = seatAt(x, y);
        // `to` points into `seats_`, so the target is passed on as a copy that does not depend on
        // that vector.
        if (to && !(to->place == place)) put({place}, Place(to->place));
      };
    }
    view.controls.push_back(std::move(c));
    seats_.push_back({place, spot, entry});
  }
}

void BoxPage::warehouse(View& view, Rect area) {
  const Layout& l = context_.ui.layout;
  const float head = l.small() ? 26 : 40;
  const Table* box = service_.state().get("boxes")[box_].table();
  const Table* mons = box ? box->get("mons").table() : nullptr;
  const std::string name(box ? box->get("name").text() : "");
  header(
      view, firstLine(l, area, head), "box", name + "  ·  " + std::to_string(mons ? mons->size() : 0), [this](int by) { stepBox(by); },
      [this] { boxMenu(); });
  const Rect places{area.x, area.y + head + 6, area.w, area.h - head - 6};
  // Remembers where the warehouse's seats begin, so that its corners and middle row are found even
  // if other seats were laid out before.
  const size_t first = seats_.size();
  grid(view, Place::Store, box_, box::Store::SLOTS, l.upright() ? 6 : 10, places);
  // Spans the first to the last seat with a margin of 4. The right edge is that of the last seat,
  // so `SLOTS` has to fill its last row in both column counts.
  const Rect from = seats_[first].box, to = seats_.back().box,
             ground{from.x - 4, from.y - 4, to.x + to.w - from.x + 8, to.y + to.h - from.y + 8};
  view.backdrop = [this, ground, under = std::move(view.backdrop)](Paint& paint) {
    if (under) under(paint);
    // The box is fetched again at painting time instead of keeping the pointer from above, which a
    // change of the state could leave dangling.
    if (const Table* open = service_.state().get("boxes")[box_].table())
      show_.themes.draw(paint.graphics(), *open, paint.px(ground), paint.scale());
  };
  if (box::Store::count(service_.state()) > 0) return;
  // The hint lies in the middle row, or below it while the focus frame stands there.
  const Type type = l.smallType();
  // Index of the first seat in the middle row, the upper one if the number of rows is even: six
  // rows of 10 give (6 - 1) / 2 = 2, so 20 seats after the first.
  const size_t columns = l.upright() ? 6 : 10, middle = first + (size_t(box::Store::SLOTS) / columns - 1) / 2 * columns;
  const Seat* here = focused();
  const Rect row = seats_[here && here->box.y == seats_[middle].box.y ? middle + columns : middle].box;
  const auto lines = context_.paint.wrap(context_.S("Creatures of all your games can live here. Carry one over."), type, ground.w - 40);
  const float step = type.size * 1.4f;
  // Centres the block of lines on the row: with three lines the first baseline lies one step
  // higher than with one. The 0.36 of the type size brings a baseline down so that the letters
  // look centred.
  float y = row.y + row.h / 2 + type.size * 0.36f - step * float(lines.size() - 1) / 2;
  for (const std::string& line : lines) {
    view.labels.push_back({line, ground.x + ground.w / 2, y, type, TEXT, Align::Centre});
    y += step;
  }
}

void BoxPage::save(View& view, Rect area) {
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  const float head = l.small() ? 26 : 40;
  if (!hasSave()) {
    Column column(view, l, context_.paint, "box:save", area, 0);
    column.paragraph(S("Play a game first, or import a card file."));
    return;
  }
  // Drawn before the check of `save_`, so that a save that cannot be read still offers the way to
  // the others.
  header(
      view, firstLine(l, area, head), "save", source().label, [this](int by) { stepSave(by); }, [this] { saveMenu(); });
  area.y += head + 6;
  area.h -= head + 6;
  if (!save_) {
    Column column(view, l, context_.paint, "box:save", area, 0);
    column.paragraph(LauncherContext::sentence(refusal_), FAILURE);
    return;
  }
  const int slots = SavedCreatures::slotCount(generation());
  const std::string name = SavedCreatures::boxName(save_->record, generation(), pcBox_);
  auto pcHeader = [&](Rect at) {
    // A press on the box's name goes one box forward, just as the right arrow does.
    header(
        view, at, "pcbox", name, [this](int by) { stepPc(by); }, [this] { stepPc(1); });
  };
  if (l.small() && !l.low()) {  // the party is shown beside the box
    // The party stands in one column with a sixth of the height for each cell. The box begins 20
    // past the cell, and its own header takes 24 plus 4 of gap.
    const float cell = std::floor(area.h / 6);
    grid(view, Place::Party, 0, SavedCreatures::PARTY, 1, {area.x, area.y, cell + 8, area.h});
    const Rect right{area.x + cell + 20, area.y, area.w - cell - 20, area.h};
    pcHeader({right.x, right.y, right.w, 24});
    return grid(view, Place::Pc, pcBox_, slots, 6, {right.x, right.y + 28, right.w, right.h - 28});
  }
  // Six rows have to fit: the party and five of the box. The 12 are the gaps of 6 above and below
  // the box's header.
  const float line = l.small() ? 24 : 34, cell = std::floor(std::min(area.w / 6, (area.h - line - 12) / 6));
  grid(view, Place::Party, 0, SavedCreatures::PARTY, 6, {area.x, area.y, area.w, cell});
  pcHeader({area.x, area.y + cell + 6, area.w, line});
  grid(view, Place::Pc, pcBox_, slots, 6, {area.x, area.y + cell + line + 12, area.w, area.h - cell - line - 12});
}

// --- a creature

auto BoxPage::seatAt(float x, float y) const -> const Seat* {
  // The margin of 1 restores the full cell, so there are no dead gaps between seats. The lower
  // bound is included and the upper one is not, so a point on a shared edge belongs to one seat
  // only.
  for (const Seat& seat : seats_)
    if (x >= seat.box.x - 1 && x < seat.box.x + seat.box.w + 1 && y >= seat.box.y - 1 && y < seat.box.y + seat.box.h + 1) return &seat;
  return nullptr;
}

// Matches the focus by side and slot. The number of the box is not part of the id, so the focus
// stays on the same slot when another box is opened.
auto BoxPage::focused() const -> const Seat* {
  const std::string& id = context_.ui.focus();  // empty while the page opens: then the first creature counts
  for (const Seat& seat : seats_)
    if (id.empty() ? !seat.entry.isNone() : id == std::string(IDS[seat.place.side]) + std::to_string(seat.place.slot)) return &seat;
  return nullptr;
}

// Scaled by a whole number, as long as it fits.
void BoxPage::drawCreature(Paint& paint, const Value& entry, Rect box, float alpha) const {
  if (entry.isNone()) return;
  const box::CreaturePictures::Art* art = show_.pictures.of(entry);
  const bool large = box.w >= 60;
  // From a width of 60 the front picture is preferred, below that the icon. If the preferred one
  // is missing the other is taken, and without either the name's first letters stand in.
  const Ref<host::Image> picture = !art ? nullptr : large && art->front ? art->front : art->icon ? art->icon : art->front;
  const Rect px = paint.px(box);
  if (picture) {
    const float side = float(std::max(picture->width(), picture->height()));
    float scale = std::min(px.w, px.h) / side;
    // The 0.02 makes up for rounding of the box: a scale of 1.99 becomes 2 and not 1, while 1.875
    // still becomes 1. Below 1 the exact scale is kept, as rounding down would give 0.
    if (scale >= 1) scale = std::floor(scale + 0.02f);
    const float w = float(picture->width()) * scale, h = float(picture->height()) * scale;
    // Whole scales keep hard pixels; a reduced picture is smoothed, because dropping single pixels
    // would tear it.
    picture->setFilter(scale < 1 ? host::Filter::Linear : host::Filter::Nearest);
    paint.graphics().setColor({1, 1, 1, alpha * paint.alpha});
    paint.graphics().draw(picture, std::round(px.x + (px.w - w) / 2), std::round(px.y + (px.h - h) / 2), {.sx = scale, .sy = scale});
    return;
  }
  std::string letters(entry["display"]["name"].text("?"));
  letters = letters.substr(0, 3);
  const Type type{box.w * 0.3f, true};
  paint.text(letters, box.x + box.w / 2, box.y + box.h / 2 + type.size * 0.36f, type, faded(TEXT, alpha), Align::Centre);
}

void BoxPage::drawSeat(Paint& paint, const Seat& seat) const {
  auto among = [&](const Places& places) { return std::ranges::find(places, seat.place) != places.end(); };
  // A creature that is carried or dragged stays in its seat, pale and ringed, until it has really
  // been moved; the `front` layer paints the one in the hand.
  const bool away = among(held_) || (dragged_ && dragged_->place == seat.place), marked = among(marked_);
  const Color accent = context_.accent();
  paint.box(seat.box, 7, marked ? faded(accent, 0.5f) : seat.entry.isNone() ? faded(PANEL, 0.4f) : faded(lighter(PANEL, 0.05f), 0.85f));
  drawCreature(paint, seat.entry, seat.box, away ? 0.3f : 1);
  if (away) paint.ring(seat.box, 7, 1.5f, faded(accent, 0.8f));
  if (!seat.entry["display"]["shiny"].truthy()) return;
  // The dot's radius is 5% of the seat but at least 2: a seat of 60 gives 3. A box of side 2r with
  // corners of radius r is a circle.
  const float r = std::max(2.f, seat.box.w * 0.05f);
  paint.box({seat.box.x + seat.box.w - 3 * r, seat.box.y + r, 2 * r, 2 * r}, r, rgb(0xf0d070));
}

// Puts the separator only between two parts that have text, so missing facts leave no stray dots.
static void addTo(std::string& text, std::string_view part) {
  if (part.empty()) return;
  text += (text.empty() ? "" : " · ") + std::string(part);
}

std::string BoxPage::summaryLine(const Value& entry) const {
  const core::Strings& S = context_.S;
  const Value is = entry["display"];
  std::string text;
  if (is["egg"].truthy())
    addTo(text, S("Egg"));
  else if (const int level = is["level"].whole())
    addTo(text, S("Level %d", level));
  // The species is added only when the creature's name differs from it; otherwise the line would
  // repeat the name shown beside it.
  if (!(is["name"] == is["species"])) addTo(text, is["species"].text());
  const core::Edition* edition = core::GameVersion::find(entry["version"].text());
  addTo(text, edition ? edition->label : "");
  if (const std::string_view item = is["item"].text(); !item.empty()) addTo(text, S("holds %s", item));
  return text;
}

void BoxPage::detailsPanel(View& view, Rect area) {
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  const float width = l.wide() ? 150 : l.small() ? 66 : 92, height = l.small() ? 26 : l.wide() ? 44 : 38;
  const bool beside = l.small();
  // The buttons stand at the right edge, side by side in small layouts and one above the other
  // elsewhere. `left` also bounds the text.
  const float left = area.x + area.w - (beside ? 2 * width + 4 : width);
  std::string select = S("Select");
  if (selecting_) select = marked_.empty() ? S("Cancel") : S("Carry %d", marked_.size());
  view.controls.push_back({.id = "select",
                           .text = select,
                           .box = {left, area.y + 2, width, height},
                           .style = Control::Style::Button,
                           .on = selecting_,
                           .press = [this] {
                             // A second press turns the selection into the carried creatures and
                             // empties `marked_`. With nothing marked, `held_` becomes empty as
                             // well, which is what the label "Cancel" stands for.
                             if (selecting_) held_ = std::exchange(marked_, {});
                             selecting_ = !selecting_;
                           }});
  view.controls.push_back({.id = "menu",
                           .text = S("More"),
                           .box = {beside ? left + width + 4 : left, beside ? area.y + 2 : area.y + height + 6, width, height},
                           .style = Control::Style::Button,
                           .press = [this] { pageMenu(); }});

  const Seat* here = focused();
  Value entry = here ? here->entry : Value();
  // While something is carried, its first creature is described instead of the one in focus.
  if (!held_.empty()) entry = at(held_[0]);
  if (entry.isNone()) return;
  const float picture = beside     ? 0
                        : l.wide() ? std::min(area.h, 192.f)
                                   : 72,
              x = area.x + (beside ? 4 : picture + GAP), room = left - x - GAP;
  if (picture > 0)
    view.backdrop = [this, entry, box = Rect{area.x, area.y, picture, picture}, under = std::move(view.backdrop)](Paint& paint) {
      if (under) under(paint);
      drawCreature(paint, entry, box);
    };
  const std::string name(entry["display"]["name"].text()), facts = summaryLine(entry);
  if (beside) {
    const Type bold = l.smallType(true);
    // The name gets at most half of the room, and the facts start right after its actual width, so
    // a short name leaves them more.
    const std::string shown = context_.paint.cut(name, bold, room / 2);
    const float after = x + context_.paint.width(shown, bold) + 8;
    view.labels.push_back({shown, x, area.y + 19, bold, TEXT});
    view.labels.push_back({context_.paint.cut(facts, l.smallType(), left - after - 4), after, area.y + 19, l.smallType(), QUIET});
    return;
  }
  const Type bold = l.mainType(), type = l.smallType();
  float y = area.y + (l.wide() ? area.h / 2 - 20 : 22);
  view.labels.push_back({context_.paint.cut(name, bold, room), x, y, bold, TEXT});
  std::vector<std::string> lines = context_.paint.wrap(facts, type, room);
  if (l.wide())
    for (const std::string& line : context_.paint.wrap(std::string(entry["display"]["moves"].text()), type, room)) lines.push_back(line);
  for (const std::string& line : lines) {
    // The line is advanced before the test, so a line whose baseline would fall below the panel is
    // left out together with those after it.
    if ((y += type.size + 6) > area.y + area.h) break;
    view.labels.push_back({line, x, y, type, QUIET});
  }
}

// --- the summary

void BoxPage::summaryPage(View& view) {
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  Rect area = l.body();
  if (l.wide()) area = {l.width / 2 - 440, 76, 880, area.h + 44};
  const float side = l.wide() ? 256 : l.small() ? 128 : 192;
  const Rect picture = l.upright() ? Rect{area.x + (area.w - side) / 2, area.y, side, side} : Rect{area.x, area.y, side, side};
  view.front = [this, picture](Paint& paint) {
    const Rect px = paint.px(picture);
    // The still picture takes over when there is no animation, and also when the animation reports
    // that it could not draw.
    if (!moving_ || !moving_->draw(paint.graphics(), px.x, px.y, px.w)) drawCreature(paint, summaryEntry_, picture);
  };
  const std::string name(summaryEntry_["display"]["name"].text());
  const Type bold = l.mainType();
  const float under = picture.y + picture.h + bold.size + 4, middle = picture.x + picture.w / 2;
  view.labels.push_back({context_.paint.cut(name, bold, side + 20), middle, under, bold, TEXT, Align::Centre});
  float y = under;
  // `y` moves on with each wrapped line, so in the upright layout the facts below begin after
  // however many lines there were.
  for (const std::string& line : context_.paint.wrap(summaryLine(summaryEntry_), l.smallType(), l.upright() ? area.w : side))
    view.labels.push_back({line, middle, y += l.smallType().size + 6, l.smallType(), QUIET, Align::Centre});
  y += 12;

  const Rect rows =
      l.upright() ? Rect{area.x, y, area.w, area.y + area.h - y} : Rect{area.x + side + 24, area.y, area.w - side - 24, area.h};
  Column column(view, l, context_.paint, "box:summary", rows, context_.ui.scrolled("box:summary"));
  column.row({.id = "back", .text = S("Back"), .style = Control::Style::Button, .press = [this] { back(); }}, l.small() ? 28 : 40);
  for (const auto& [label, value] : box::Metadata::summary(summaryEntry_)) {
    // A value wider than half the row goes into the note, and the row becomes taller for it: 50
    // instead of 38, or 38 instead of 26 in small layouts.
    const bool wide = context_.paint.width(value, l.rowType()) > rows.w * 0.5f;
    column.row({.id = "fact:" + label, .text = label, .note = wide ? value : "", .value = wide ? "" : value},
               wide ? (l.small() ? 38 : 50) : (l.small() ? 26 : 38));
  }
  view.focus = "back";
}

}  // namespace launcher
