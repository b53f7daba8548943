/*
 * Finds a text by its key, brings it into the player's language and fills its placeholders. A text
 * goes from `found`, where a mod's entry hides the file's, through `written`, which flattens lists
 * of parts, to the lookup in `strings_`; `box` then puts in names and variables. `labels` leaves
 * this path after `found`, because it needs the separate parts to see where a column begins.
 */
#include "gen3/session/rom_text.hpp"

#include <stdexcept>

#include "creatures/text_ir.hpp"

namespace gen3 {

// Imported texts may still be lists of parts.
static Value written(const Value& line) { return line.isTable() ? Value(creatures::TextIr::plain(line)) : line; }

Value RomText::found(std::string_view key) const {
  const Value& own = overrides->get(key);
  return own.isNone() ? file_->get("texts")[key] : own;
}
Value RomText::raw(std::string_view key) const { return written(found(key)); }

std::vector<std::string> RomText::labels(std::string_view key) const {
  constexpr int COLUMN = 0x13;
  std::vector<std::string> made;
  std::string label;
  // Closes the current label. Empty ones are dropped, so two separators in a row add no blank
  // entry.
  auto end = [&] {
    if (!label.empty()) made.emplace_back(strings_.lookup(label, key));
    label.clear();
  };
  const Value text = found(key);
  if (const Table* parts = text.table()) {
    for (const auto& [place, part] : *parts) {
      const Value kind = part["t"];
      if (kind == "text") label += part["s"].text();
      if (kind == "line" || (kind == "ctrl" && part["code"] == COLUMN)) end();
    }
  } else {
    for (char c : text.text())
      if (c == '\n')
        end();
      else
        label.push_back(c);
  }
  // The last label has no separator after it.
  end();
  return made;
}

std::string RomText::plain(std::string_view key) const {
  const Value text = raw(key);
  if (!text.isText()) throw std::out_of_range("no ROM text " + std::string(key));
  return std::string(strings_.lookup(text.text()));
}

std::string RomText::box(std::string_view key, const TextContext& context) const { return fill(plain(key), context); }

// Reads the file's table directly, so `overrides` have no effect here.
std::string RomText::at(std::string_view list, int index) const {
  const Value text = written(file_->get("tables")[list][index]);
  return text.isText() ? std::string(strings_.lookup(text.text())) : std::string();
}

std::string RomText::fill(std::string_view text, const TextContext& context) {
  const std::pair<std::string_view, std::string_view> slots[] = {{"{PLAYER}", context.playerName},
                                                                 {"{RIVAL}", context.rivalName},
                                                                 {"{STRVAR1}", context.stringVars[0]},
                                                                 {"{STRVAR2}", context.stringVars[1]},
                                                                 {"{STRVAR3}", context.stringVars[2]}};
  std::string filled;
  // Each pass copies up to the next brace and then consumes either a placeholder or the brace
  // alone, so the loop always ends and unknown placeholders stay as written. Inserted values are
  // not scanned again: a player named "{RIVAL}" keeps that name.
  while (!text.empty()) {
    const size_t brace = std::min(text.find('{'), text.size());
    filled += text.substr(0, brace);
    text.remove_prefix(brace);
    auto slot = std::find_if(std::begin(slots), std::end(slots), [&](const auto& s) { return text.starts_with(s.first); });
    if (slot != std::end(slots)) {
      filled += slot->second;
      text.remove_prefix(slot->first.size());
    } else if (!text.empty()) {
      filled += '{';
      text.remove_prefix(1);
    }
  }
  return filled;
}

}  // namespace gen3
