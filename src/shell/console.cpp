/*
 * Edits one line of input, hands it to `run_` when it is entered, and draws it below the end of
 * the log. While it is open, `handle` takes each key press and text input and lets other events
 * pass. Typed text goes straight into `line_`, while `key` does the editing, the history and the
 * closing.
 */
#include "shell/console.hpp"

#include "base/logger.hpp"
#include "host/events.hpp"
#include "host/font.hpp"
#include "host/graphics.hpp"

namespace shell {

using Kind = host::Event::Kind;

void Console::open(bool open) {
  open_ = open;
  events_.textInput(open);
}

bool Console::handle(const host::Event& event) {
  if (!open_ || (event.kind != Kind::KeyPressed && event.kind != Kind::TextInput)) return false;
  if (event.kind == Kind::KeyPressed) {
    if (event.scancode == "`")
      open(false);
    else
      key(event.name);
  } else if (event.name != "`") {  // the key that opens it may arrive as text, too
    line_.insert(cursor_, event.name);
    cursor_ += event.name.size();
  }
  return true;
}

void Console::key(std::string_view name) {
  // In UTF-8 the bytes after a character's first have the form 10xxxxxx. With the cursor at 2
  // behind "é", `before` starts at 1, finds such a byte and moves to 0.
  auto follows = [&](size_t at) { return at < line_.size() && (uint8_t(line_[at]) & 0xC0) == 0x80; };  // inside a character
  // Both stay within the line: at its start `before` is 0, at its end `after` is the size.
  size_t before = cursor_ - (cursor_ > 0), after = std::min(cursor_ + 1, line_.size());
  while (before > 0 && follows(before)) --before;
  while (follows(after)) ++after;
  if (name == "escape") return open(false);
  if (name == "left") cursor_ = before;
  if (name == "right") cursor_ = after;
  if (name == "backspace") {
    line_.erase(before, cursor_ - before);
    cursor_ = before;
  }
  if (name == "up" && at_ > 0) recall(at_ - 1);
  if (name == "down" && at_ < earlier_.size()) recall(at_ + 1);
  if ((name != "return" && name != "kpenter") || line_.empty()) return;
  // A copy, since `recall` below empties `line_` before the line runs.
  const std::string typed = line_;
  // The same line entered twice in a row is kept once.
  if (earlier_.empty() || earlier_.back() != typed) earlier_.push_back(typed);
  recall(earlier_.size());
  run_(typed);
}

void Console::recall(size_t at) {
  at_ = at;
  line_ = at < earlier_.size() ? earlier_[at] : "";
  cursor_ = line_.size();
}

void Console::draw(host::Graphics& g, float width, float height) const {
  const auto font = g.font();
  if (!font) return;
  host::SavedAll saved(g);
  g.origin();
  // Whole steps only: a height of 1080 gives 2, anything below 1000 gives 1. The 16 leaves a
  // margin of 8 on both sides.
  const float scale = std::max(1.0f, std::floor(height / 500)), room = width / scale - 16;
  g.scale(scale, scale);
  float y = std::floor(height / scale * 0.6f);
  g.setColor({0, 0, 0, 0.85f});
  g.rectangle(true, {0, 0, width / scale, y + 6});
  // From the bottom upwards: the typed line, then the log from its end.
  auto put = [&](const std::string& text) {
    const auto lines = font->wrap(text, room);
    // Wrapped lines are printed last first, each moving `y` up, until no room is left at the top.
    for (auto line = lines.rbegin(); line != lines.rend() && y > font->height(); ++line) g.print(*line, 8, y -= font->height());
  };
  g.setColor({1, 1, 1, 1});
  put("> " + line_.substr(0, cursor_) + "|" + line_.substr(cursor_));
  g.setColor({0.75f, 0.85f, 0.75f, 1});
  const auto& log = base::Logger::history();
  for (auto line = log.rbegin(); line != log.rend() && y > font->height(); ++line) put(*line);
}

}  // namespace shell
