/*
 * Finds a line by its label and fills its brace tokens. `filled` walks the text and asks a
 * callback for each token; `line` runs it once to count the slots and once more to fill them, or
 * once by name for a single record.
 */
#include "core/rom_text.hpp"

#include "base/function_ref.hpp"

namespace core {
namespace {

// From "{" to the brace that closes it; 0 where none does.
size_t tokenLength(std::string_view text) {
  int open = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    // Nested braces belong to the outer token: "{A{B}} c" gives 6.
    open += text[i] == '{' ? 1 : text[i] == '}' ? -1 : 0;
    if (open == 0) return i + 1;
  }
  return 0;
}

// The line with every token replaced by what `fill` gives for it; none keeps it.
std::string filled(std::string_view line, FunctionRef<Value(std::string_view token)> fill) {
  std::string out;
  for (size_t at = 0; at < line.size();) {
    size_t length = line[at] == '{' ? tokenLength(line.substr(at)) : 0;
    // A brace that is never closed passes as one plain character, so the loop still advances.
    std::string_view part = line.substr(at, std::max(length, size_t(1)));
    Value value = length ? fill(part) : Value();
    if (value.isNone())
      out += part;
    else
      out += toText(value);
    at += part.size();
  }
  return out;
}

bool endsPage(std::string_view token) { return token == "{DONE}" || token == "{PROMPT}"; }
bool named(std::string_view token) { return token == "{PLAYER}" || token == "{RIVAL}"; }  // the text box knows these

}  // namespace

Result<std::string> RomText::line(std::string_view label, Args values) const {
  const Value lines = data_ ? data_->get("text") : Value(), found = lines[label];
  if (!found.isText()) return fail("ROM text " + std::string(label) + " is not in the cache");
  std::string_view line = found.text();
  while (!values.empty() && values.back().isNone()) values = values.first(values.size() - 1);
  if (values.empty()) return std::string(line);

  if (values.size() == 1 && (values[0].isTable() || values[0].isObject()))
    return filled(line, [&](std::string_view token) {
      // The key may be written with braces or without; the form with braces wins.
      Value whole = values[0][token];
      return whole.isNone() ? values[0][token.substr(1, token.size() - 2)] : whole;
    });

  size_t slots = 0, names = 0;
  // Only counts: the text it builds is dropped.
  filled(line, [&](std::string_view token) {
    slots += !endsPage(token);
    names += named(token);
    return Value();
  });
  bool all = values.size() == slots;
  // "{PLAYER} got {ITEM}{DONE}" has 2 slots, 1 of them a name. Two values fill both; one value
  // fills only the item and leaves the name to the text box.
  if (!all && values.size() != slots - names) return fail("ROM text " + std::string(label) + " does not fit the call");
  size_t next = 0;
  // The check above makes the tokens filled here as many as the values, so `next` stays in range.
  return filled(line, [&](std::string_view token) { return endsPage(token) || (named(token) && !all) ? Value() : values[next++]; });
}

}  // namespace core
