/*
 * Keeps one message at a time and draws it near the bottom of the picture. `update` collects the
 * game's own notice and then new mod errors; a later message replaces an earlier one, so a mod
 * error wins over a notice of the same frame.
 */
#include "shell/notices.hpp"

#include "host/font.hpp"
#include "host/graphics.hpp"

namespace shell {

void Notices::show(std::string text, double seconds) {
  text_ = std::move(text);
  until_ = clock_.now() + seconds;
}

void Notices::update(core::ServiceOwner& game) {
  if (!text_.empty() && clock_.now() > until_) text_.clear();
  if (!game.notice.empty()) {
    // 10 bytes of text stay 1.5 seconds, 100 bytes stay 7.
    const double seconds = std::max(1.5, 0.07 * double(game.notice.size()));  // long enough to be read
    show(std::exchange(game.notice, {}), seconds);
  }
  const Value errors = Value(Ref<Object>(&game))["modStatus"]["errors"];
  const size_t count = errors.isTable() ? errors.table()->length() : 0;
  // With 2 errors seen and 4 listed, entries 3 and 4 are read. If the list shrank, nothing is
  // shown and the lower count is kept.
  for (size_t i = std::exchange(errors_, count) + 1; i <= count; ++i)
    if (Value error = errors[int(i)]; !error["foreign"].truthy()) show("A mod failed: " + toText(error["message"]), 12);
}

void Notices::draw(host::Graphics& g, float width, float height) const {
  auto font = text_.empty() ? nullptr : g.font();
  if (!font) return;
  host::SavedAll saved(g);
  g.origin();
  // Whole steps keep the letters sharp: height 720 gives 2, and less than 600 gives 1.
  const float scale = std::max(1.0f, std::floor(height / 300));
  g.scale(scale, scale);
  const auto lines = font->wrap(text_, width / scale - 32);
  float widest = 0, tall = font->height() * float(lines.size()), y = height / scale - tall - 16;
  for (const std::string& line : lines) widest = std::max(widest, font->width(line));
  const float x = std::floor((width / scale - widest) / 2);
  g.setColor({0, 0, 0, 0.75f});
  g.rectangle(true, {x - 8, y - 5, widest + 16, tall + 10});
  g.setColor({1, 1, 1, 1});
  for (const std::string& line : lines) {
    g.print(line, x, y);
    y += font->height();
  }
}

}  // namespace shell
