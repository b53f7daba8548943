/*
 * Prints log lines and keeps the newest in memory. When a message cannot be formatted as asked,
 * its values are turned into texts and the format is rewritten to take them, so the content still
 * reaches the log beside the error.
 */
#include "base/logger.hpp"

#include <cstdio>
#include <vector>

#include "base/format.hpp"

namespace base {

static std::deque<std::string> lines;

const std::deque<std::string>& Logger::history() { return lines; }

// The format with every directive printed as plain text.
static std::string plain(std::string_view format, const std::vector<Value>& texts, size_t given) {
  std::string rewritten;
  size_t directives = 0;
  for (size_t at = 0; at < format.size();) {
    if (format[at] != '%') {
      rewritten += format[at++];
    } else if (format.substr(at, 2) == "%%") {
      rewritten += "%%";
      at += 2;
    } else if (Directive d = directiveAt(format, at); d.length) {
      // Flags, width and precision go too: "%5.1f" becomes "%s", which fits the prepared texts.
      rewritten += "%s";
      at += d.length;
      ++directives;
    } else {
      // A lone percent sign makes the formatting below fail, which leads to the joined form.
      rewritten += format[at++];
    }
  }
  std::vector<Value> values = texts;
  // Directives without a value print "nil".
  values.resize(std::max(given, directives), Value("nil"));
  if (auto text = base::format(rewritten, Args(values))) return *text;
  std::string joined(format);
  for (const Value& value : values) joined.append(" ").append(value.text());
  return joined;
}

std::string Logger::message(std::string_view format, Args values) {
  // Without values the text stays as it is: "100% done" needs no doubled percent sign.
  if (values.empty()) return std::string(format);
  auto text = base::format(format, values);
  if (text) return *text;
  std::vector<Value> texts;
  for (const Value& value : values) texts.emplace_back(toText(value));
  return plain(format, texts, values.size()) + " (bad log format: " + text.error() + ")";
}

void Logger::line(std::string_view level, std::string_view message) {
  std::string line = "[" + std::string(level) + "] " + std::string(message);
  std::fwrite(line.data(), 1, line.size(), stdout);
  std::fputc('\n', stdout);
  std::fflush(stdout);
  lines.push_back(std::move(line));
  if (lines.size() > 200) lines.pop_front();
}

}  // namespace base
