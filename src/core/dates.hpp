// `Dates`: moments as people read them: local time in the form that the options `dateFormat` and `timeFormat` ask for.
#pragma once

#include <cstdint>
#include <string>

#include "base/value.hpp"

namespace core {

struct Dates {
  std::string date, time;  // "----": it cannot be shown

  // "device" follows the locale where it is a real one; else day-month-year and 24 hours.
  using Render = std::string (*)(int64_t seconds, const char* pattern);  // strftime in local time; empty: failed
  static std::string localTime(int64_t seconds, const char* pattern);
  static Dates formatWithLocale(double timestamp, const Value& dateFormat, const Value& timeFormat, std::string_view locale,
                                Render render = localTime);
  static Dates of(const Value& options, double timestamp);
  static std::string dateTime(const Value& options, double timestamp);
};

}  // namespace core
