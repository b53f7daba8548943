// `System`: name, environment, clipboard and browser of the operating system. This one is the desktop's; tests and other platforms bring
// their own.
#pragma once

#include <optional>
#include <string>

#include "base/result.hpp"

namespace host {

class System {
 public:
  virtual ~System() = default;
  virtual std::string os() = 0;  // "Linux" "Windows" "OS X" "Android" "iOS" "NX" "UWP" "PS4", "Unknown"
  virtual std::optional<std::string> env(const std::string& name) = 0;  // unset is not empty
  virtual int processorCount() = 0;
  virtual std::string architecture() = 0;
  virtual std::string locale() = 0;
  virtual size_t memoryInUse() = 0;
  virtual std::string localTime(int64_t seconds, const std::string& format) = 0;  // strftime
  virtual std::string clipboard() = 0;
  virtual bool setClipboard(const std::string& text) = 0;
  virtual bool openUrl(const std::string& url) = 0;      // https:// and http:// only
  virtual bool openFolder(const std::string& path) = 0;  // of this machine, in its file manager
  virtual bool displaySleep(bool allowed) = 0;
  virtual bool vibrate(double seconds) = 0;
};

System& system();
bool isWebAddress(std::string_view url);

std::string deflate(std::string_view bytes);  // zlib streams, on any thread
Result<std::string> inflate(std::string_view bytes, size_t limit);

}  // namespace host
