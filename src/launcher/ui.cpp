// `Ui`: controls, focus and drawing. Devices are in ui_input.cpp, sheets in ui_sheets.cpp.
#include "launcher/ui.hpp"

#include <cmath>

namespace launcher {

// Keeps one screen of controls current, acts on it and draws it. Other methods mark the controls
// stale; the page callback then builds new ones, and an open sheet is laid out over them. `update`
// advances glides and held keys, then handles the queued events one by one, rebuilding before
// each. Focus, the carried control and scroll positions are kept by id, because a rebuild replaces
// the `Control` objects and ends the life of pointers to them.
void Ui::rebuildIfStale() {
  if (!stale_) return;
  stale_ = false;
  rebuilt_ = true;
  // A list that became shorter can leave its scroll position past the end. With length 300 in a
  // view of 200, a target of 150 is set to 100 and the second pass lays the rows out there.
  for (int pass = 0; pass < 2; ++pass) {
    page_ = {};
    links_.page(page_);
    if (!sheets_.empty()) layOutSheet(sheets_.back());
    bool scrolledOut = false;
    for (const View* view : {&page_, &top_})
      for (const ScrollList& list : view->lists) {
        Scroll& scroll = scrolls_[list.id];
        float most = std::max(list.length - list.view.h, 0.f);
        if (scroll.at.target() <= most) continue;
        scroll.at.set(most);
        scrolledOut = true;
      }
    if (!scrolledOut) break;
  }
  // A focus that no longer exists falls back to the view's own choice, then to the first control,
  // then to none.
  if (view().find(focus_)) return;
  const Control* first = view().find(view().focus);
  if (!first && !view().controls.empty()) first = &view().controls.front();
  focus_ = first ? first->id : "";
}

void Ui::fit(const Layout& to) {
  layout = to;
  mouseIgnoredFor_ = 0.5;
  changed();
}

// Returns true also for a rebuild made since the last call, for example by `press`, because
// `rebuilt_` is cleared only here.
bool Ui::update(double dt) {
  bool moved = stepFingers(dt);
  mouseIgnoredFor_ -= dt;
  stepPointer(dt);
  for (EasedValue* glide : {&pageIn_, &sheetIn_}) moved |= glide->step(still ? 1 : dt);
  // Row positions come from the layout, so a moving list needs a rebuild; the page and sheet
  // glides only affect drawing.
  for (auto& [id, scroll] : scrolls_) stale_ |= scroll.at.step(still ? 1 : dt);

  if (waitingForRelease_) waitingForRelease_ = anythingDown();
  // Released keys go first, so that they cannot repeat once more below.
  std::erase_if(held_, [](const Held& held) { return !held.down(); });
  for (size_t i = 0; i < held_.size(); ++i) {
    // Directions are the first four actions and the only ones that repeat. The others stay in
    // `held_` so that `hold` recognises them until their release.
    if (held_[i].action > Action::Right || (held_[i].next -= dt) > 0) continue;
    held_[i].next = 0.09;
    act(held_[i].action);
  }
  // Each event leaves the queue before it is handled, since handlers may clear the queue or add to
  // it. The rebuild lets a second quick press meet what the first one opened.
  while (!waiting_.empty()) {
    host::Event event = std::move(waiting_.front());
    waiting_.pop_front();
    rebuildIfStale();
    processEvent(event);
  }
  rebuildIfStale();
  return std::exchange(rebuilt_, false) || moved;
}

void Ui::turnPage() {
  pageIn_.set(0);
  pageIn_.go(1, 0.12f);
  stale_ = true;
}

static void drawPointer(Paint& paint, float x, float y) {
  paint.box({x - 9, y - 9, 18, 18}, 9, faded(BLACK, 0.4f));
  paint.box({x - 7, y - 7, 14, 14}, 7, WHITE);
}

// A covered page is drawn without focus or press highlight, which belong to the sheet. After a
// touch the focus stays stored but is not shown, unless `padNavigation` asks for it.
void Ui::draw(Color accent) {
  Highlight highlight{accent, {}, {}, showsFocus_ || links_.padNavigation == "focus"};
  if (highlight.ring || hover_) highlight.focus = focus_;
  if (finger_ && !finger_->dragging) highlight.pressed = finger_->control;
  auto layer = [&](const View& view, const EasedValue& in, const Highlight& shown) {
    paint_.begin();
    paint_.alpha = in.at();
    // The layer rises into place in whole pixels: at progress 0.25 and scale 2 it is 15 pixels
    // low. Only the page takes `shift`.
    paint_.graphics().translate(&view == &page_ ? std::round(shift * paint_.scale()) : 0, std::round((1 - in.at()) * 10 * paint_.scale()));
    show(paint_, layout, view, shown);
    paint_.alpha = 1;
    paint_.end();
  };
  bool covered = !sheets_.empty();
  layer(page_, pageIn_, covered ? Highlight{accent} : highlight);
  if (covered) {
    paint_.begin();
    paint_.fill(layout.window, faded(BLACK, 0.55f * sheetIn_.at()));
    paint_.end();
    layer(top_, sheetIn_, highlight);
  }
  if (!pointer_) return;
  paint_.begin();
  drawPointer(paint_, mouseX_, mouseY_);
  paint_.end();
}

// Describes the top sheet, or the page if none is open, in window units. `enabled` uses the same
// test as `press`, so a control that has just a menu is listed as disabled.
ControlList Ui::controls() const {
  ControlList list;
  for (const Control& c : view().controls) {
    Rect box = layout.toWindow(c.box);
    bool enabled = c.enabled && (c.press || c.step || c.moveTo);
    list.push_back({c.id, c.text, c.value, enabled, box.x, box.y, box.w, box.h});
  }
  return list;
}

// The prefix "more:<id>" opens a control's menu.
static constexpr std::string_view MORE = "more:";

// True means that the press was queued. `pressed` looks the id up again during `update`, when the
// control may have gone.
bool Ui::press(std::string_view id) {
  rebuildIfStale();
  if (const Control* of = id.starts_with(MORE) ? view().find(id.substr(MORE.size())) : nullptr; of && of->more) {
    waiting_.push_back(host::Event::custom(id));
    return true;
  }
  const Control* control = view().find(id);
  if (!control || !control->enabled || (!control->press && !control->step && !control->moveTo)) return false;
  waiting_.push_back(host::Event::custom(id));
  return true;
}

void Ui::pressed(std::string_view id) {
  if (const Control* control = view().find(id)) return choose(*control);
  if (id.starts_with(MORE)) more(view().find(id.substr(MORE.size())));
}

// A control that can be moved but not pressed is picked up by the first choice and put down by the
// second.
void Ui::choose(const Control& control, int direction) {
  if (!control.enabled) return;
  stale_ = true;
  if (control.moveTo && !control.press) {
    carried_ = carried_ == control.id ? "" : control.id;
    return;
  }
  auto press = control.press;  // copies, since a callback may replace the controls
  auto step = control.step;
  if (press)
    press();
  else if (step)
    step(direction);
}

// A carried control gets the action first, then the open sheet or the page. Cases that end in
// `break` reach `command`, but only while no sheet is open.
void Ui::act(Action action) {
  rebuildIfStale();
  const Control* control = view().find(focus_);
  bool free = sheets_.empty();
  if (free && moveCarried(action)) return;
  switch (action) {
    case Action::Up:
    case Action::Down:
      return move(action);
    case Action::Left:
    case Action::Right:
      if (!control || !control->step || !control->enabled) return move(action);
      if (auto step = control->step) step(action == Action::Left ? -1 : 1);
      stale_ = true;
      return;
    case Action::Choose:
      if (control) choose(*control);
      return;
    case Action::More:
      return more(control);
    case Action::Back:
      if (!free) return dismiss();
      break;
    case Action::Play:
      // Confirms the text wherever the focus is; the text sheet must contain this control.
      if (sheet() == "text") return choose(*view().find("sheet:ok"));
      break;
    default:
      break;
  }
  if (!free) return;
  links_.command(action);
  stale_ = true;
}

bool Ui::moveCarried(Action action) {
  if (carried_.empty()) return false;
  const Control* control = view().find(carried_);
  if (!control || !control->moveTo) {
    carried_.clear();
    return false;
  }
  stale_ = true;
  if (action == Action::Back) {
    carried_.clear();
    return true;
  }
  // Choose is passed on to `act`, where choosing the focused control again puts it down.
  if (action > Action::Right) return false;
  const host::Events* keys = links_.events;
  // A step is 8 window units, or 1 with shift; at `u` = 2 that is 4 or 0.5 layout units.
  const float step = (keys && (keys->isDown("lshift") || keys->isDown("rshift")) ? 1 : 8) / layout.u;
  const float x = action == Action::Left ? -step : action == Action::Right ? step : 0;
  const float y = action == Action::Up ? -step : action == Action::Down ? step : 0;
  const Rect& box = control->box;
  if (auto moveTo = control->moveTo) moveTo(box.x + box.w / 2 + x, box.y + box.h / 2 + y);
  return true;
}

void Ui::more(const Control* control) {
  if (!control || !control->more) return;
  auto more = control->more;
  focus_ = control->id;
  // Ends the touch, so that lifting the finger after a long press does not also tap.
  finger_.reset();
  more();
  stale_ = true;
}

// Whether the focus can move there from elsewhere: not to rows scrolled out of view, and on the shelf only to the chosen card.
bool Ui::inSight(const Control& c) const {
  if (c.style == Control::Style::Card) return c.on;
  if (c.list < 0) return true;
  const Rect& list = view().lists[size_t(c.list)].view;
  return c.box.y + c.box.h > list.y + 1 && c.box.y < list.y + list.h - 1;
}

// Picks the control with the lowest score in the given direction. A match in the same list wins
// over a closer one outside, and may be scrolled out of view, since `move` then scrolls to it.
const Control* Ui::neighbour(const Control& from, Action direction) const {
  bool vertical = direction == Action::Up || direction == Action::Down;
  float sign = direction == Action::Up || direction == Action::Left ? -1 : 1;
  auto group = [](const Control& c) { return c.style == Control::Style::Card ? -2 : c.list; };
  struct Span {
    float from, to;
  };
  auto along = [&](const Rect& r) { return vertical ? Span{r.y, r.y + r.h} : Span{r.x, r.x + r.w}; };
  auto across = [&](const Rect& r) { return vertical ? Span{r.x, r.x + r.w} : Span{r.y, r.y + r.h}; };
  Span a = along(from.box), b = across(from.box);

  // First in the same list, then everywhere.
  for (bool near : {true, false}) {
    // Controls outside lists are no group of their own, so they search everything at once.
    if (near && group(from) == -1) continue;
    const Control* best = nullptr;
    float least = 1e9f;
    for (const Control& c : view().controls) {
      if (&c == &from || (near ? group(c) != group(from) : !inSight(c))) continue;
      const bool shelf = vertical && c.style == Control::Style::Card;  // the card stands for all of it
      Span ca = along(c.box), cb = across(shelf ? view().drag.area : c.box);
      // The distance between the facing edges; controls on the other side come out negative. One
      // unit of overlap is tolerated.
      float gap = sign > 0 ? ca.from - a.to : a.from - ca.to;
      if (gap < -1) continue;
      float side = std::max({cb.from - b.to, b.from - cb.to, 0.f});
      if (!vertical && side > 0 && !near) {  // must be beside it, or in a list that is beside it
        const Span list = c.list < 0 || c.list == from.list ? Span{} : across(view().lists[size_t(c.list)].view);
        if (list.to <= b.from || list.from >= b.to) continue;
      }
      // Being out of line costs double. From a span of 0 to 100, a control at 40 to 140 with gap
      // 10 scores 14; one at 106 to 146 with gap 4 scores 23.6 and loses.
      float score = gap + 2 * side + std::abs(cb.from + cb.to - b.from - b.to) * 0.05f;
      if (score < least) {
        least = score;
        best = &c;
      }
    }
    if (best) return best;
  }
  return nullptr;
}

void Ui::move(Action direction) {
  const Control* from = view().find(focus_);
  if (!from) return;
  const Control* to = direction == Action::Down && !from->below.empty() ? view().find(from->below) : nullptr;
  if (!to) to = neighbour(*from, direction);
  if (!to && direction > Action::Down && from->id == view().focus && view().wheel) {  // from the main button, left and right turn the shelf
    view().wheel(direction == Action::Left ? -1 : 1);
    stale_ = true;
    return;
  }
  if (!to) {  // a page of plain text scrolls instead
    if (direction <= Action::Down && !view().lists.empty())
      scrollBy(int(view().lists.size()) - 1, direction == Action::Up ? -layout.rowHeight() : layout.rowHeight());
    return;
  }
  focus_ = to->id;
  stale_ = true;
  // Done before `reached`, which may change the controls that `to` points into.
  scrollTo(*to);
  if (auto reached = to->reached) reached();
}

// Scrolls just far enough to show the row. `c` must be an element of the current controls, because
// it is compared by address.
void Ui::scrollTo(const Control& c) {
  if (c.list < 0) return;
  const ScrollList& list = view().lists[size_t(c.list)];
  EasedValue& at = scrolls_[list.id].at;
  // The position after the current scrolling has ended.
  float top = c.box.y + at.at() - list.view.y, margin = 2;
  float most = std::max(list.length - list.view.h, 0.f);
  // In a view of 200, a 40 high row at 240 needs a position from 82 to 238, so a target of 50
  // becomes 82. The inner `max` keeps the bounds in order for rows taller than the view.
  float lowest = top + c.box.h + margin - list.view.h, to = std::clamp(at.target(), lowest, std::max(top - margin, lowest));
  auto inList = [&](const Control& other) { return other.list == c.list; };
  const auto& all = view().controls;
  if (&*std::find_if(all.begin(), all.end(), inList) == &c)
    to = 0;  // also shows the heading above the first row
  else if (&*std::find_if(all.rbegin(), all.rend(), inList) == &c)
    to = most;
  at.go(std::clamp(to, 0.f, most), 0.12f);
  stale_ = true;
}

void Ui::scrollBy(int index, float distance) {
  const ScrollList& list = view().lists[size_t(index)];
  Scroll& scroll = scrolls_[list.id];
  // Adds to the target, not to the current position, so quick wheel steps add up. Under a finger
  // the list follows at once.
  float most = std::max(list.length - list.view.h, 0.f), to = std::clamp(scroll.at.target() + distance, 0.f, most);
  if (finger_)
    scroll.at.set(to);
  else
    scroll.at.go(to, 0.12f);
  stale_ = true;
}

}  // namespace launcher
