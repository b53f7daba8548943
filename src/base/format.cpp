/*
 * Walks a format text once, copies what lies between the directives and lets each directive take
 * the next value. The parser describes the directive at a percent sign; the formatter checks it
 * and the value, then pads a text itself or builds a new pattern for snprintf. The C library
 * therefore never gets the caller's format text, and a directive or value that does not fit comes
 * back as a failure.
 */
#include "base/format.hpp"

#include <cmath>
#include <cstdio>

namespace base {

static bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// `percent` is the index of the percent sign. "%-8.3f" yields the flags "-", width 8, precision 3
// and length 6. A length modifier, as in "%ld", is taken for the letter, which the formatter then
// refuses.
Directive directiveAt(std::string_view format, size_t percent) {
  Directive d;
  size_t at = percent + 1;
  auto peek = [&] { return at < format.size() ? format[at] : '\0'; };
  auto digits = [&] {
    // The cap keeps a long run of digits from overflowing the int; it lies far above the 99 that
    // the formatter accepts.
    int n = 0;
    while (isDigit(peek())) n = std::min(n * 10 + (format[at++] - '0'), 100000);
    return n;
  };
  while (peek() && std::string_view("-+ #0").find(peek()) != std::string_view::npos) ++at;
  d.flags = format.substr(percent + 1, at - percent - 1);
  if (isDigit(peek())) d.width = digits();
  if (peek() == '.') {
    ++at;
    // A point without digits gives precision 0, as in printf.
    d.precision = digits();
  }
  if (!isLetter(peek())) return {};
  d.letter = format[at++];
  d.length = at - percent;
  return d;
}

static std::string quoted(std::string_view text) {
  std::string out = "\"";
  for (char c : text) {
    // A line break stays a real one behind its backslash, as in Lua's %q.
    if (c == '"' || c == '\\' || c == '\n') out += '\\';
    if (c == '\r')
      out += "\\r";
    else if (c == '\0')
      out += "\\0";
    else
      out += c;
  }
  return out + '"';
}

// The width counts bytes, so a two-byte character uses up two of it.
static void pad(std::string& out, std::string_view text, const Directive& d) {
  size_t width = d.width < 0 ? 0 : d.width, blanks = width > text.size() ? width - text.size() : 0;
  bool left = d.flags.find('-') != std::string_view::npos;
  if (!left) out.append(blanks, ' ');
  out += text;
  if (left) out.append(blanks, ' ');
}

template <class N>
static void print(std::string& out, const Directive& d, const char* length, N number) {
  char pattern[32], buffer[512];  // 99 digits behind the point of the largest double fit
  char* at = pattern;
  *at++ = '%';
  // Each flag goes in once, however often the text repeats it. This bounds the pattern at 14
  // characters: percent sign, five flags, "99", ".99", "ll" and the letter.
  for (char flag : {'-', '+', ' ', '#', '0'})
    if (d.flags.find(flag) != std::string_view::npos) *at++ = flag;
  if (d.width >= 0) at += std::snprintf(at, 8, "%d", d.width);
  if (d.precision >= 0) at += std::snprintf(at, 8, ".%d", d.precision);
  std::snprintf(at, 8, "%s%c", length, d.letter);
  out.append(buffer, std::snprintf(buffer, sizeof buffer, pattern, number));
}

Result<std::string> Format::operator()(std::string_view text, Args values) const {
  std::string out;
  size_t taken = 0;
  for (size_t at = 0; at < text.size();) {
    size_t percent = text.find('%', at);
    out += text.substr(at, percent - at);
    if (percent == std::string_view::npos) break;
    if (percent + 1 < text.size() && text[percent + 1] == '%') {
      out += '%';
      at = percent + 2;
      continue;
    }
    Directive d = directiveAt(text, percent);
    // An invalid directive has length 0; the message then shows the percent sign alone.
    auto directive = text.substr(percent, std::max(d.length, size_t(1)));
    if (!d.length || d.width > 99 || d.precision > 99 || std::string_view("cdiouxXeEfgGqs").find(d.letter) == std::string_view::npos)
      return fail("invalid directive '" + std::string(directive) + "'");
    at = percent + d.length;
    if (taken >= values.size()) return fail("no value for '" + std::string(directive) + "'");
    const Value& value = values[taken++];
    double n = value.number();
    switch (d.letter) {
      case 's':
        pad(out, std::string_view(toText(value)).substr(0, d.precision < 0 ? std::string_view::npos : d.precision), d);
        continue;
      case 'q':
        pad(out, quoted(toText(value)), d);
        continue;
      default:
        break;
    }
    if (!value.isNumber())
      return fail("value " + std::to_string(taken) + " for '" + std::string(directive) + "' is no number but " +
                  std::string(kindName(value.kind())));
    if (std::string_view("eEfgG").find(d.letter) != std::string_view::npos) {
      print(out, d, "", n);
      continue;
    }
    // Infinity equals its own truncation, so the limit has to refuse it. It lies just below 2^63,
    // about 9.22e18, which keeps the casts below defined.
    if (n != std::trunc(n) || !(std::fabs(n) < 9.2e18))
      return fail("value " + std::to_string(taken) + " for '" + std::string(directive) + "' is no whole number");
    if (d.letter == 'c')
      pad(out, std::string(1, static_cast<char>(static_cast<long long>(n))), d);
    else
      print(out, d, "ll", static_cast<long long>(n));
  }
  return out;
}

}  // namespace base
