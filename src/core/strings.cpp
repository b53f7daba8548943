/*
 * Finds the catalog's text for an English source and fills in its values. The public calls look a
 * translation up by source, context or label, and those with values to fill in hand it to
 * `render`, which uses it only if its format directives fit the source's. A translation may number
 * its directives to reorder the values; `numbered` turns that into a plain format and an order.
 * Where the directives do not fit, the source is used and a warning goes out once for each source.
 */
#include "core/strings.hpp"

#include <charconv>

#include "base/format.hpp"
#include "base/logger.hpp"

namespace core {
namespace {

struct Count {
  int directives = 0, escapes = 0;
};
Count count(std::string_view text) {
  Count found;
  // Steps over two bytes at a time, so the second sign of "%%" never begins a directive. A lone
  // "%" at the end counts as neither.
  for (size_t at = text.find('%'); at != std::string_view::npos && at + 1 < text.size(); at = text.find('%', at + 2))
    ++(text[at + 1] == '%' ? found.escapes : found.directives);
  return found;
}

// "%2$s" in a translation: which value comes here.
struct Position {
  int number = 0;
  size_t length = 0;  // bytes from "%" to "$"; 0: there is none here
};
Position positionAt(std::string_view text, size_t percent) {
  const char *from = text.data() + percent + 1, *end = text.data() + text.size();
  // `from_chars` would accept a minus sign, so the first byte must be a digit.
  if (from == end || *from < '0' || *from > '9') return {};
  int number = 0;
  auto [behind, error] = std::from_chars(from, end, number);
  if (behind == end || *behind != '$') return {};
  // For "%2$s" the length is 1 digit + 2 = 3. A number too large for an int becomes 0, which
  // `render` rejects as out of range.
  return {error == std::errc() ? number : 0, size_t(behind - from) + 2};
}

struct Numbered {
  std::string format;
  std::vector<int> order;  // empty: the directives take the values as they come
  bool mixed = false;
};
// "%2$d for %1$s" gives the format "%d for %s" and the order 2, 1. A text without numbers comes
// back at once with an empty order.
Numbered numbered(std::string_view text) {
  Numbered read;
  bool any = false;
  for (size_t at = text.find('%'); at != std::string_view::npos; at = text.find('%', at + 1)) any |= positionAt(text, at).length > 0;
  if (!any) return read;
  for (size_t at = 0; at < text.size();) {
    if (text[at] != '%' || text.substr(at, 2) == "%%") {
      size_t taken = text[at] == '%' ? 2 : 1;
      read.format += text.substr(at, taken);
      at += taken;
      continue;
    }
    Position position = positionAt(text, at);
    size_t dollar = at + position.length - 1;
    // The directive is read from the "$" as if that were its "%". A plain directive among numbered
    // ones gets an empty one here, which makes the text mixed.
    Directive directive = position.length ? directiveAt(text, dollar) : Directive{};
    if (!directive.length) return {{}, {}, true};
    read.order.push_back(position.number);
    read.format.append("%").append(text.substr(dollar + 1, directive.length - 1));
    at = dollar + directive.length;
  }
  return read;
}

}  // namespace

void Strings::load(const Table& dataset) {
  catalog_ = dataset.get("strings").table();
  if (catalog_ && catalog_->size() == 0) catalog_ = nullptr;
}

std::string_view Strings::lookup(std::string_view source, std::string_view context) const {
  if (!catalog_) return source;
  if (!context.empty()) {
    // Where the catalog has no text under "context|source", the source alone is tried next.
    std::string key = std::string(context) + "|" + std::string(source);
    if (const Value& text = catalog_->get(std::string_view(key)); text.isText()) return text.text();
  }
  return catalog_->get(source).text(source);
}

std::string Strings::get(std::string_view source, Args values) const {
  // Without values nothing is formatted, so a "%%" stays as it is.
  if (values.empty()) return std::string(lookup(source));
  if (values.size() == 1 && values[0].isText())  // nothing to fill in: a single text is the context
    if (Count found = count(source); !found.directives && !found.escapes) return std::string(lookup(source, values[0].text()));
  return render(source, lookup(source), values);
}

std::optional<std::string> Strings::translate(std::string_view source, std::string_view context, Args values) const {
  std::string_view text = lookup(source, context);
  if (text == source) return {};
  return render(source, text, values);
}

std::optional<std::string> Strings::translateLabel(std::string_view label, std::string_view source, Args values) const {
  std::string_view text = catalog_ ? catalog_->get(label).text() : std::string_view();
  if (text.empty()) return {};
  // The source goes along because its directives are the measure for the label's text, and it is
  // what appears if they do not fit.
  return render(source, text, values);
}

void Strings::complain(std::string_view source, const char* format, Args values) const {
  if (complained_.emplace(source).second) Logger::line("warn", Logger::message(format, values));
}

std::string Strings::render(std::string_view source, std::string_view translation, Args values) const {
  if (translation != source) {
    int directives = count(source).directives, own = count(translation).directives;
    Numbered read = numbered(translation);
    // A translation may repeat or leave out values, but each number must lie between 1 and the
    // source's count of directives.
    bool outside = std::any_of(read.order.begin(), read.order.end(), [&](int n) { return n < 1 || n > directives; });
    if (read.mixed || outside) {
      const Value told[] = {source, directives};
      complain(source, "strings: translation of %q numbers its format directives wrongly for %d argument(s) -- using the source", told);
    } else if (!read.order.empty()) {
      std::vector<Value> picked;
      for (int n : read.order) picked.push_back(argument(values, size_t(n - 1)));
      if (auto text = format(read.format, Args(picked))) return *text;
    } else if (own != directives) {
      const Value told[] = {source, own, directives};
      complain(source, "strings: translation of %q has %d format directives, source has %d -- using the source", told);
    } else if (auto text = format(translation, values)) {
      return *text;
    }
  }
  // A source that cannot be formatted either is shown raw.
  return format(source, values).value_or(std::string(source));
}

}  // namespace core
