// `Ui`: menus, questions, text inputs and forms over a page.
#include <cmath>

#include "launcher/ui.hpp"

namespace launcher {

void Ui::open(Sheet sheet) {
  focusBelow_.push_back(focus_);
  for (const Control& row : sheet.rows)  // starts at the current choice
    if (sheet.focus.empty() && row.mark == Control::Mark::Ring && row.on) sheet.focus = row.id;
  focus_ = sheet.focus.empty() ? "" : "sheet:" + sheet.focus;
  sheets_.push_back(std::move(sheet));
  scrolls_[sheetList()] = {};
  sheetIn_.set(0);
  sheetIn_.go(1, 0.15f);
  finger_.reset();
  stale_ = true;
}

void Ui::close() {
  if (sheets_.empty()) return;
  if (links_.events && sheet() == "text") links_.events->textInput(false);
  sheets_.pop_back();
  focus_ = focusBelow_.back();
  focusBelow_.pop_back();
  top_ = {};
  stale_ = true;
}

void Ui::dismiss() {
  auto back = sheets_.empty() ? nullptr : sheets_.back().back;
  close();
  if (back) back();
}

void Ui::ask(const std::string& title, const std::string& text, const std::string& no, const std::string& yes,
             std::function<void()> action) {
  open({.name = "question",
        .title = title,
        .text = text,
        .answers = {{.id = "no", .text = no, .press = [] {}}, {.id = "yes", .text = yes, .press = std::move(action)}},
        .focus = "no"});
}

void Ui::tell(const std::string& title, const std::string& text) {
  open({.name = "question",
        .title = title,
        .text = text,
        .answers = {{.id = "ok", .text = (*strings)("OK"), .press = [] {}}},
        .focus = "ok"});
}

void Ui::edit(const std::string& title, const std::string& value, std::function<void(const std::string& text)> done) {
  entry_ = {value, value.empty(), byPad_, std::move(done)};
  const core::Strings& S = *strings;
  Sheet sheet{.name = "text", .title = title, .focus = byPad_ ? "a" : "ok"};
  sheet.answers = {{.id = "cancel", .text = S("Cancel"), .press = [] {}}, {.id = "ok", .text = S("OK"), .press = [this] {
                                                                             Entry entry = entry_;  // `done` may open the next input
                                                                             entry.done(entry.text);
                                                                           }}};
  sheet.refresh = [this](Sheet& open) { fillEntry(open); };
  open(std::move(sheet));
  if (links_.events) links_.events->textInput(true);
}

void Ui::fillEntry(Sheet& sheet) {
  const core::Strings& S = *strings;
  sheet.rows = {{.id = "field", .text = entry_.text + "|", .typed = true}};
  sheet.keys.clear();
  if (!(entry_.letters |= byPad_)) return;
  static constexpr std::string_view LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789.-'!";
  for (size_t i = 0; i < LETTERS.size(); ++i) {
    if (i % 10 == 0) sheet.keys.emplace_back();
    std::string id(1, LETTERS[i]), letter = id;
    if (entry_.capitals && i < 26) letter[0] = char(letter[0] - 32);
    sheet.keys.back().push_back({.id = id, .text = letter, .press = [this, letter, id] {
                                   type(letter);
                                   entry_.capitals = false;
                                   focus_ = "sheet:" + id;
                                 }});
  }
  auto key = [&](const char* id, const std::string& text, std::function<void()> press) {
    sheet.keys.back().push_back({.id = id, .text = text, .press = std::move(press)});
  };
  sheet.keys.emplace_back();
  key("capitals", entry_.capitals ? "abc" : "ABC", [this] { entry_.capitals = !entry_.capitals; });
  key("space", S("Space"), [this] {
    type(" ");
    entry_.capitals = true;
    focus_ = "sheet:space";
  });
  key("delete", S("Delete"), [this] {
    Ui::key("backspace");
    byPad_ = true;
  });
}

Control Ui::inSheet(const Control& control, bool closes) {
  Control c = control;
  c.id = "sheet:" + c.id;
  if (closes && c.press)
    c.press = [this, press = control.press] {
      close();
      press();
    };
  return c;
}

void Ui::layAnswers(const Sheet& sheet, Rect area, bool stacked) {
  float gap = layout.small() ? 6 : 10, count = float(sheet.answers.size());
  float width = stacked ? area.w : (area.w - gap * (count - 1)) / count;
  float height = stacked ? (area.h - gap * (count - 1)) / count : area.h;
  for (size_t i = 0; i < sheet.answers.size(); ++i) {
    Control c = inSheet(sheet.answers[i], true);
    float step = float(i);
    c.box = {stacked ? area.x : area.x + step * (width + gap), stacked ? area.y + step * (height + gap) : area.y, width, height};
    c.style = Control::Style::Button;
    top_.controls.push_back(std::move(c));
  }
}

void Ui::layOutSheet(Sheet& sheet) {
  if (sheet.refresh) sheet.refresh(sheet);
  top_ = {};
  float pad = layout.small() ? 12 : 20, gap = layout.small() ? 6 : 10, buttonHeight = layout.small() ? 30 : 44;
  float width = std::min(layout.small() ? 360.f : 440.f, layout.width - 16), inner = width - 2 * pad;
  Type titleType{layout.small() ? 15.f : 20.f, true}, textType{layout.small() ? 12.f : 14.f};
  float line = std::round(textType.size * 1.4f), keyHeight = layout.small() ? 26 : 34;

  auto titles = paint_.wrap(sheet.title, titleType, inner), texts = paint_.wrap(sheet.text, textType, inner);
  bool stacked = false;
  for (const Control& answer : sheet.answers)
    stacked |= paint_.width(answer.text, layout.smallType(true)) >
               (inner - gap * float(sheet.answers.size() - 1)) / float(sheet.answers.size()) - 12;

  float head = float(titles.size()) * (titleType.size + 6) + (titles.empty() ? 0 : 4);
  float rows = layout.small() ? 32 : 46, between = layout.gap();
  float body = float(texts.size()) * line +
               (sheet.rows.empty() ? 0 : (texts.empty() ? 0 : gap) + float(sheet.rows.size()) * (rows + between) - between);
  float keys = sheet.keys.empty() ? 0 : float(sheet.keys.size()) * (keyHeight + 4) + gap;
  float answersHeight = sheet.answers.empty() ? 0 : stacked ? float(sheet.answers.size()) * (buttonHeight + gap) - gap : buttonHeight;
  float fixed = 2 * pad + head + keys + answersHeight + (keys + answersHeight > 0 ? gap : 0);
  float height = std::min(fixed + body, layout.height - 12);
  sheetBox_ = {std::round((layout.width - width) / 2), std::round((layout.height - height) / 2), width, height};
  float x = sheetBox_.x + pad, y = sheetBox_.y + pad;

  for (const std::string& text : titles) {
    top_.labels.push_back({text, x, y + titleType.size, titleType, TEXT});
    y += titleType.size + 6;
  }
  if (!titles.empty()) y += 4;

  ScrollList list{sheetList(), {x, y, inner, height - fixed}, scrolled(sheetList()), body};
  float at = y - list.scrolled;
  for (const std::string& text : texts) {
    top_.labels.push_back({text, x, at + textType.size, textType, QUIET, Align::Left, 0});
    at += line;
  }
  if (!texts.empty()) at += gap;
  for (const Control& row : sheet.rows) {
    Control c = inSheet(row, sheet.name == "menu");
    c.box = {x, at, inner, rows};
    c.list = 0;
    top_.controls.push_back(std::move(c));
    at += rows + between;
  }
  top_.lists.push_back(list);
  y += list.view.h + (keys > 0 ? gap : 0);

  for (const auto& keyRow : sheet.keys) {
    float each = (inner - 4 * float(keyRow.size() - 1)) / float(keyRow.size());
    for (size_t i = 0; i < keyRow.size(); ++i) {
      Control c = inSheet(keyRow[i], false);
      c.box = {x + float(i) * (each + 4), y, each, keyHeight};
      c.style = Control::Style::Key;
      top_.controls.push_back(std::move(c));
    }
    y += keyHeight + 4;
  }
  layAnswers(sheet, {x, sheetBox_.y + height - pad - answersHeight, inner, answersHeight}, stacked);
  top_.backdrop = [box = sheetBox_, radius = layout.radius() + 4](Paint& paint) { paint.box(box, radius, lighter(GROUND, 0.03f)); };
}

}  // namespace launcher
