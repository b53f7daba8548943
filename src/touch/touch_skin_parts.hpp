// What the readers and writers of skins share: untrusted texts and numbers, and the files they lie in.
#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/budget.hpp"
#include "host/files.hpp"
#include "touch/touch_skin.hpp"

namespace touch {

inline bool blank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
inline std::string_view trim(std::string_view text) {
  while (!text.empty() && blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && blank(text.back())) text.remove_suffix(1);
  return text;
}
inline char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
inline std::string lower(std::string_view text) {
  std::string low(text);
  std::transform(low.begin(), low.end(), low.begin(), [](char c) { return lower(c); });
  return low;
}
inline bool sameText(std::string_view a, std::string_view b) {  // ignoring case
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}
inline bool containsWord(std::string_view text, std::string_view word) {  // contains `word`, which is in lower case
  return std::search(text.begin(), text.end(), word.begin(), word.end(), [](char x, char y) { return lower(x) == y; }) != text.end();
}
inline bool endsIn(std::string_view text, std::string_view ending) {
  return text.size() >= ending.size() && sameText(text.substr(text.size() - ending.size()), ending);
}
inline std::string below(std::string_view folder, std::string_view name) {
  std::string path(folder);
  return (path += '/') += name;
}

// Names of pages, and of the pages that controls lead to: both are cut alike, so that they still match.
inline std::string pageName(std::string_view text) { return std::string(budget::cut(text, budget::NAME)); }

// Wide enough for every skin, and narrow enough that no calculation with it leaves the range of a float.
inline double bounded(double number) { return std::clamp(number, -1e9, 1e9); }

inline std::optional<double> numberIn(std::string_view text) {
  text = trim(text);
  bool minus = text.starts_with('-');
  if (minus || text.starts_with('+')) text.remove_prefix(1);
  bool hex = text.starts_with("0x") || text.starts_with("0X");
  if (hex) text.remove_prefix(2);
  if (text.empty() || !(text[0] == '.' || (text[0] >= '0' && text[0] <= '9') || hex)) return {};  // no "inf", no "nan"
  double number = 0;
  auto [end, error] =
      std::from_chars(text.data(), text.data() + text.size(), number, hex ? std::chars_format::hex : std::chars_format::general);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
  return bounded(minus ? -number : number);
}
inline double numberOf(const Value& value, double otherwise) {
  if (value.isText()) return numberIn(value.text()).value_or(otherwise);
  double number = value.number(otherwise);
  return std::isnan(number) ? otherwise : bounded(number);
}

// A file in the program's tree, or at a host path; none when it holds more than `most` bytes.
Result<std::string> readFile(host::Files& files, const std::string& path, size_t most);
std::vector<std::string> listDir(host::Files& files, const std::string& path);
bool isDir(host::Files& files, const std::string& path);

struct PictureSize {
  size_t width = 0, height = 0;
};
// The size that a PNG or JPEG declares, without unpacking it; none: it is neither.
std::optional<PictureSize> pictureSize(std::string_view bytes);

Orient namedOrient(std::string_view pageName);

}  // namespace touch
