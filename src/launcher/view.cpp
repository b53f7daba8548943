#include "launcher/view.hpp"

#include <algorithm>
#include <cmath>

namespace launcher {

Column::Column(View& view, const Layout& layout, Paint& paint, std::string id, Rect area, float scrolled)
    : view_(view), layout_(layout), paint_(paint), area_(area), scrolled_(scrolled), list_(int(view.lists.size())) {
  view.lists.push_back({std::move(id), area, scrolled});
}

Rect Column::place(float height) {
  if (y_ > 0) y_ += layout_.gap();
  Rect placed{area_.x, area_.y + y_ - scrolled_, area_.w, height};
  y_ += height;
  return placed;
}

Control& Column::row(Control control, float height) {
  control.box = place(height > 0 ? height : layout_.rowHeight());
  control.list = list_;
  return view_.controls.emplace_back(std::move(control));
}

void Column::pair(Control left, Control right, float height) {
  Rect both = place(height);
  float gap = layout_.small() ? 6 : 12, half = (both.w - gap) / 2;
  left.box = {both.x, both.y, half, height};
  right.box = {both.x + half + gap, both.y, half, height};
  left.list = right.list = list_;
  view_.controls.push_back(std::move(left));
  view_.controls.push_back(std::move(right));
}

void Column::heading(const std::string& text) {
  float size = layout_.small() ? 12 : 15;
  if (y_ > 0) y_ += layout_.small() ? 4 : 12;
  Rect line = place(size + 4);
  view_.labels.push_back({text, line.x, line.y + size, {size, true}, QUIET, Align::Left, list_});
}

void Column::paragraph(const std::string& text, Color color) {
  Type type = layout_.smallType();
  float step = std::round(type.size * 1.35f);
  for (const std::string& line : paint_.wrap(text, type, area_.w - 8)) {
    view_.labels.push_back({line, area_.x + 2, area_.y + y_ - scrolled_ + type.size, type, color, Align::Left, list_});
    y_ += step;
  }
}

namespace {

class ViewPainter {
 public:
  ViewPainter(Paint& paint, const Layout& layout, const Highlight& highlight) : p_(paint), l_(layout), h_(highlight) {}

  void control(const Control& control) {
    Control c = control;
    if (c.id == h_.pressed && c.enabled) {  // shrinks a little while pressed
      c.box.x += c.box.w * 0.01f;
      c.box.w *= 0.98f;
      c.box.y += c.box.h * 0.01f;
      c.box.h *= 0.98f;
    }
    switch (c.style) {
      case Control::Style::Row:
        row(c);
        break;
      case Control::Style::Button:
      case Control::Style::Key:
        button(c);
        break;
      case Control::Style::Main:
        main(c);
        break;
      case Control::Style::Page:
        page(c);
        break;
      case Control::Style::Card:
      case Control::Style::Place:
        break;
      case Control::Style::Spot:
        if (c.on) p_.box(grown(c.box), radius(c), faded(h_.accent, 0.45f));  // being carried
        break;
    }
    if (h_.ring && c.id == h_.focus) focus(c);
  }
  void label(const Label& label) { p_.text(label.text, label.x, label.baseline, label.type, label.color, label.align); }

  void thumb(const ScrollList& list) {  // a scroll bar, if not everything fits
    if (list.length <= list.view.h + 1) return;
    float height = std::max(list.view.h * list.view.h / list.length, 20.f), most = list.length - list.view.h;
    float y = list.view.y + (list.view.h - height) * std::clamp(list.scrolled / most, 0.f, 1.f);
    p_.box({list.view.x + list.view.w + (l_.small() ? 4 : 7), y, 3, height}, 1.5f, faded(QUIET, 0.35f));
  }

 private:
  static bool isMain(const Control& c) { return c.style == Control::Style::Row && c.mark == Control::Mark::None && c.on; }
  float middle(const Rect& box, Type type) const { return box.y + box.h / 2 + type.size * 0.36f; }
  float dimming(const Control& c) const { return c.enabled && !c.dim ? 1 : 0.45f; }

  static Rect grown(const Rect& r) { return {r.x - 5, r.y - 5, r.w + 10, r.h + 10}; }
  static float radius(const Control& c) { return std::min(c.box.w, c.box.h) / 2 + 5; }

  void focus(const Control& c) {
    if (c.style == Control::Style::Spot) return p_.ring(grown(c.box), radius(c), 2.5f, h_.accent);
    // Leaves a gap where the ring would have the control's own colour.
    bool apart = c.style == Control::Style::Main || c.style == Control::Style::Card || isMain(c);
    float off = apart ? 3.5f : 0, radius = c.style == Control::Style::Card ? l_.radius() + 2 : l_.radius() + off;
    p_.ring({c.box.x - off, c.box.y - off, c.box.w + 2 * off, c.box.h + 2 * off}, radius, l_.small() ? 2 : 2.5f, h_.accent);
  }

  void button(const Control& c) {
    p_.box(c.box, l_.radius(), c.on ? lighter(PANEL, 0.12f) : PANEL);
    Type type = l_.smallType(true);
    if (c.style == Control::Style::Key) type.size += 2;
    while (type.size > 8 && p_.width(c.text, type) > c.box.w - 8) type.size -= 1;
    p_.text(p_.cut(c.text, type, c.box.w - 6), c.box.x + c.box.w / 2, middle(c.box, type), type, faded(TEXT, dimming(c)), Align::Centre);
  }

  void main(const Control& c) {
    Type type = l_.mainType();
    p_.box(c.box, l_.radius(), c.enabled ? h_.accent : PANEL);
    if (c.progress >= 0) {
      p_.clip({c.box.x, c.box.y, c.box.w * float(c.progress), c.box.h});
      p_.box(c.box, l_.radius(), faded(h_.accent, 0.4f));
      p_.unclip();
    }
    while (type.size > l_.smallType().size && p_.width(c.text, type) > c.box.w - 16) type.size -= 1;
    p_.text(p_.cut(c.text, type, c.box.w - 12), c.box.x + c.box.w / 2, middle(c.box, type), type,
            c.enabled ? INK : faded(TEXT, c.progress >= 0 ? 1 : 0.45f), Align::Centre);
  }

  void page(const Control& c) {
    Type type = l_.upright() ? l_.smallType(true) : l_.rowType();
    p_.text(c.text, c.box.x + c.box.w / 2, middle(c.box, type), type, c.on ? TEXT : QUIET, Align::Centre);
    if (!c.on) return;
    float width = l_.upright() ? 44 : p_.width(c.text, type) - 2, x = c.box.x + (c.box.w - width) / 2;
    float y = l_.upright() ? c.box.y : middle(c.box, type) + (l_.small() ? 5 : 10);
    p_.box({x, y, width, l_.small() ? 2.f : 3.f}, 1.5f, h_.accent);
  }

  float mark(const Control& c) {  // distance of the text from the left edge
    float pad = l_.small() ? 10 : 16;
    if (c.mark != Control::Mark::Ring) return pad;
    float r = l_.small() ? 6 : 8, x = c.box.x + pad + r - (l_.small() ? 2 : 0), y = c.box.y + c.box.h / 2;
    p_.ring({x - r, y - r, 2 * r, 2 * r}, r, l_.small() ? 1.5f : 2, c.on ? h_.accent : LINE);
    if (c.on) p_.box({x - r / 2, y - r / 2, r, r}, r / 2, h_.accent);
    return l_.small() ? 27 : l_.upright() ? 44 : 46;
  }

  float flip(const Control& c, float right) {
    float w = l_.small() ? 32 : 44, h = l_.small() ? 18 : 24, knob = h - 6;
    Rect track{right - w, c.box.y + (c.box.h - h) / 2, w, h};
    p_.box(track, h / 2, faded(c.on ? h_.accent : LINE, dimming(c)));
    p_.box({c.on ? track.x + w - knob - 3 : track.x + 3, track.y + 3, knob, knob}, knob / 2, c.on ? INK : QUIET);
    return w;
  }

  void dots(const Control& c) {  // shows that the control has a menu
    float r = l_.small() ? 1.2f : 1.6f, x = c.box.x + c.box.w - (l_.small() ? 9 : 13), y = c.box.y + c.box.h / 2;
    for (int i = -1; i <= 1; ++i) p_.box({x - r, y - r + float(i) * 3.4f * r, 2 * r, 2 * r}, r, faded(QUIET, 0.7f));
  }

  void row(const Control& c) {
    bool main = isMain(c);
    p_.box(c.box, l_.radius(), main ? h_.accent : c.id == h_.focus ? lighter(PANEL, 0.05f) : PANEL);
    float left = c.box.x + mark(c), right = c.box.x + c.box.w - (l_.small() ? 10 : 16);
    if (c.more) {
      dots(c);
      right = c.box.x + c.box.w - (l_.small() ? 18 : 28);
    }
    Type name = l_.rowType(), note = l_.smallType();
    bool two = !c.note.empty() || !c.valueNote.empty();
    float first = two ? c.box.y + c.box.h * 0.44f : middle(c.box, name), second = c.box.y + c.box.h * 0.8f;
    float alpha = dimming(c), taken = 0, takenBelow = 0;
    if (c.progress >= 0) {
      first -= 4;
      second -= 6;
    }

    if (c.mark == Control::Mark::Switch) {
      taken = takenBelow = flip(c, right);
    } else if (c.text.empty() && c.mark == Control::Mark::Choice) {  // only the value, between its arrows
      p_.text("‹", left, first, name, h_.accent);
      p_.text("›", right, first, name, h_.accent, Align::Right);
      p_.text(p_.cut(c.value, name, right - left - 40), (left + right) / 2, first, name, faded(TEXT, alpha), Align::Centre);
    } else if (!c.value.empty()) {
      std::string value = c.mark == Control::Mark::Choice ? "‹ " + c.value + " ›" : c.value;
      Type type = c.mark == Control::Mark::Choice || c.valueNote.empty() ? Type{name.size - 1, true} : name;
      value = p_.cut(value, type, c.box.w * 0.6f);
      taken = p_.width(value, type);
      p_.text(value, right, c.valueNote.empty() ? middle(c.box, type) : first, type, faded(TEXT, alpha), Align::Right);
      if (c.valueNote.empty()) takenBelow = taken;
    }
    if (!c.valueNote.empty()) {
      takenBelow = p_.width(c.valueNote, note);
      p_.text(c.valueNote, right, second, note, faded(QUIET, alpha), Align::Right);
    }
    if (c.text.empty() && c.mark == Control::Mark::Choice) return;
    const float room = right - taken - left - 8;
    p_.text(c.typed ? p_.cutStart(c.text, name, room) : p_.cut(c.text, name, room), left, first, name, main ? INK : faded(TEXT, alpha));
    Color quiet = c.failed ? FAILURE : faded(QUIET, alpha);
    if (!c.note.empty()) p_.text(p_.cut(c.note, note, right - takenBelow - left - 8), left, second, note, quiet);
    if (c.progress >= 0) bar(c, left, right);
  }

  void bar(const Control& c, float left, float right) {
    Rect track{left, c.box.y + c.box.h - (l_.small() ? 7 : 11), right - left, l_.small() ? 3.f : 5.f};
    p_.box(track, track.h / 2, LINE);
    track.w = std::max(track.w * float(c.progress), track.h);
    p_.box(track, track.h / 2, h_.accent);
  }

  Paint& p_;
  const Layout& l_;
  const Highlight& h_;
};

}  // namespace

void show(Paint& paint, const Layout& layout, const View& view, const Highlight& highlight) {
  if (view.backdrop) view.backdrop(paint);
  ViewPainter show(paint, layout, highlight);
  for (int list = -1; list < int(view.lists.size()); ++list) {
    if (list >= 0) {  // slightly larger than the list, for the focus ring
      Rect r = view.lists[size_t(list)].view;
      paint.clip({r.x - 3, r.y - 3, r.w + 6, r.h + 6});
    }
    // Rows fade out at the list's edge before their text is cut.
    float full = paint.alpha;
    auto seen = [&](float top, float bottom) {
      if (list < 0) return true;
      const Rect& r = view.lists[size_t(list)].view;
      float inside = std::min(bottom, r.y + r.h + 1) - std::max(top, r.y - 1);
      paint.alpha = full * std::clamp((inside / (bottom - top) - 0.6f) / 0.4f, 0.f, 1.f);
      return paint.alpha > 0;
    };
    for (const Control& control : view.controls)
      if (control.list == list && seen(control.box.y, control.box.y + control.box.h)) show.control(control);
    for (const Label& label : view.labels)
      if (label.list == list && seen(label.baseline - label.type.size, label.baseline + 4)) show.label(label);
    paint.alpha = full;
    if (list < 0) continue;
    paint.unclip();
    show.thumb(view.lists[size_t(list)]);
  }
  if (view.front) view.front(paint);
}

}  // namespace launcher
