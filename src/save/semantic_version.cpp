/*
 * Reads version texts and puts them in the order of Semantic Versioning: first the three numbers,
 * then the parts after the hyphen, held in `before`. Parsing is more lenient than the standard, as
 * it allows blanks around the text, one leading "v" and leading zeros. If either side cannot be
 * parsed, `compare` gives no answer, which callers must keep apart from 0, meaning equal.
 */
#include "save/semantic_version.hpp"

#include <charconv>

namespace save {

static bool isNumber(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == std::string_view::npos; }

// Empty parts are kept, so "1..2" gives three and an empty text gives one; `areWords` and
// `isNumber` then refuse them.
static std::vector<std::string> split(std::string_view text) {
  std::vector<std::string> parts;
  for (size_t at = 0;;) {
    size_t dot = text.find('.', at);
    parts.emplace_back(text.substr(at, dot - at));
    if (dot == std::string_view::npos) return parts;
    at = dot + 1;
  }
}

static bool areWords(const std::vector<std::string>& parts) {
  return std::all_of(parts.begin(), parts.end(), [](const std::string& part) {
    return !part.empty() && part.find_first_not_of("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-") == std::string::npos;
  });
}

std::optional<SemanticVersion> SemanticVersion::parse(std::string_view text) {
  constexpr std::string_view BLANKS = " \t\r\n\v\f";
  text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
  // For a text of blanks only, the search finds nothing and adding 1 wraps to 0, which leaves an
  // empty text.
  text = text.substr(0, text.find_last_not_of(BLANKS) + 1);
  if (text.starts_with('v')) text.remove_prefix(1);

  SemanticVersion version;
  // The plus must be handled before the hyphen, as build data may hold hyphens: "1.0.0+a-b" is a
  // release. The build data is checked and dropped, so it has no part in the order.
  if (size_t plus = text.find('+'); plus != std::string_view::npos) {
    if (!areWords(split(text.substr(plus + 1)))) return {};
    text = text.substr(0, plus);
  }
  if (size_t minus = text.find('-'); minus != std::string_view::npos) {
    version.before = split(text.substr(minus + 1));
    if (!areWords(version.before)) return {};
    text = text.substr(0, minus);
  }
  auto numbers = split(text);
  if (numbers.size() != 3) return {};
  for (size_t i = 0; i < 3; ++i) {
    const std::string& digits = numbers[i];
    if (!isNumber(digits)) return {};
    // Digits alone do not suffice: a number too large for its field is refused as well.
    if (std::from_chars(digits.data(), digits.data() + digits.size(), version.numbers[i]).ec != std::errc()) return {};
  }
  return version;
}

// Numbers come before words, and compare by value however long they are.
static int compareParts(std::string_view a, std::string_view b) {
  if (isNumber(a) != isNumber(b)) return isNumber(a) ? -1 : 1;
  if (isNumber(a)) {
    // Without leading zeros the longer number is the larger, and equal lengths compare as text:
    // "10" beats "9", and "007" equals "7".
    a.remove_prefix(std::min(a.find_first_not_of('0'), a.size()));
    b.remove_prefix(std::min(b.find_first_not_of('0'), b.size()));
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
  }
  return a.compare(b);
}

std::optional<int> SemanticVersion::compare(std::string_view left, std::string_view right) {
  auto a = parse(left), b = parse(right);
  if (!a || !b) return {};
  if (a->numbers != b->numbers) return a->numbers < b->numbers ? -1 : 1;
  if (a->before.empty() || b->before.empty()) return int(a->before.empty()) - int(b->before.empty());  // the release comes last
  for (size_t i = 0; i < std::min(a->before.size(), b->before.size()); ++i)
    if (int order = compareParts(a->before[i], b->before[i])) return order < 0 ? -1 : 1;
  // When all shared parts are equal, the shorter list comes first: "1.0.0-rc" before "1.0.0-rc.1".
  return a->before.size() == b->before.size() ? 0 : a->before.size() < b->before.size() ? -1 : 1;
}

}  // namespace save
