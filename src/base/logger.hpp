// `Logger`: the one log of the program. A call prints one line and never fails, whatever its arguments: it is used on the way out of
// failures. Main thread only; workers report through their channels.
#pragma once

#include <deque>

#include "base/value.hpp"

namespace base {

class Logger {
 public:
  template <class... V>
  static void info(std::string_view format, const V&... values) {
    write("info", format, values...);
  }
  template <class... V>
  static void warn(std::string_view format, const V&... values) {
    write("warn", format, values...);
  }
  template <class... V>
  static void error(std::string_view format, const V&... values) {
    write("error", format, values...);
  }

  static const std::deque<std::string>& history();  // the newest 200 lines, oldest first

  static std::string message(std::string_view format, Args values);
  static void line(std::string_view level, std::string_view message);

 private:
  template <class... V>
  static void write(std::string_view level, std::string_view format, const V&... values) {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    line(level, message(format, list));
  }
};

}  // namespace base
