#include "core/dates.hpp"

#include <clocale>
#include <ctime>

namespace core {

static constexpr std::string_view UNKNOWN = "----";

std::string Dates::localTime(int64_t seconds, const char* pattern) {
  std::time_t moment = seconds;
  std::tm parts{};
  char text[128];
  if (!localtime_r(&moment, &parts)) return {};
  return {text, std::strftime(text, sizeof text, pattern, &parts)};
}

struct Pattern {
  std::string_view preference;
  const char* pattern;
};
static constexpr Pattern DATES[] = {{"dmy", "%d-%m-%Y"}, {"mdy", "%m-%d-%Y"}, {"ymd", "%Y-%m-%d"}};
static constexpr Pattern TIMES[] = {{"24h", "%H:%M"}, {"12h", "%I:%M %p"}};

template <size_t N>
static const char* patternOf(const Pattern (&patterns)[N], const Value& preference) {
  for (const Pattern& row : patterns)
    if (preference == row.preference) return row.pattern;
  return nullptr;
}

Dates Dates::formatWithLocale(double timestamp, const Value& dateFormat, const Value& timeFormat, std::string_view locale, Render render) {
  if (!(timestamp >= 0 && timestamp < 9e18)) return {std::string(UNKNOWN), std::string(UNKNOWN)};
  auto seconds = int64_t(timestamp);
  bool usable = !locale.empty() && locale != "C" && locale != "POSIX";

  const char* date = patternOf(DATES, dateFormat);
  if (!date) date = usable ? "%x" : DATES[0].pattern;
  const char* time = patternOf(TIMES, timeFormat);
  if (!time) {
    std::string marker = usable ? render(seconds, "%p") : "";
    bool twelve = !marker.empty() && render(seconds, "%X").find(marker) != std::string::npos;
    time = TIMES[twelve].pattern;
  }
  auto shown = [&](const char* pattern) {
    std::string text = render(seconds, pattern);
    return text.empty() ? std::string(UNKNOWN) : text;
  };
  return {shown(date), shown(time)};
}

Dates Dates::of(const Value& options, double timestamp) {
  const char* locale = std::setlocale(LC_TIME, nullptr);
  return formatWithLocale(timestamp, options["dateFormat"], options["timeFormat"], locale ? locale : "");
}

std::string Dates::dateTime(const Value& options, double timestamp) {
  Dates both = of(options, timestamp);
  return both.date == UNKNOWN || both.time == UNKNOWN ? std::string(UNKNOWN) : both.date + " " + both.time;
}

}  // namespace core
