#include "host/system.hpp"

#include <SDL.h>
#include <malloc.h>

#include <clocale>
#include <cstdlib>
#include <ctime>

#include "host/process.hpp"

namespace host {
namespace {

class DesktopSystem final : public System {
 public:
  std::string os() override {
    std::string_view name = SDL_GetPlatform();
    if (name == "Mac OS X") return "OS X";
    if (name == "WinRT") return "UWP";
    return std::string(name);
  }
  std::optional<std::string> env(const std::string& name) override {
    const char* value = std::getenv(name.c_str());
    return value ? std::optional<std::string>(value) : std::nullopt;
  }
  int processorCount() override { return SDL_GetCPUCount(); }
  std::string architecture() override {
#if defined(__x86_64__)
    return "x64";
#elif defined(__aarch64__)
    return "arm64";
#elif defined(__arm__)
    return "arm";
#else
    return "";
#endif
  }
  std::string locale() override {
    const char* name = std::setlocale(LC_TIME, nullptr);
    return name ? name : "";
  }
  size_t memoryInUse() override {
    auto heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
  }
  std::string localTime(int64_t seconds, const std::string& format) override {
    std::time_t time = seconds;
    std::tm parts{};
    if (!localtime_r(&time, &parts)) return {};
    char text[512];
    return {text, std::strftime(text, sizeof text, format.c_str(), &parts)};
  }
  std::string clipboard() override {
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
  }
  bool setClipboard(const std::string& text) override { return SDL_SetClipboardText(text.c_str()) == 0; }
  bool openUrl(const std::string& url) override {
    // Anything else could name a file or an option of the tool.
    if (!url.starts_with("https://") && !url.starts_with("http://")) return false;
    RunOptions options;
    options.env = cleanEnvironment();
    return spawnDetached({"xdg-open", url}, options).has_value();
  }
  bool displaySleep(bool) override { return false; }
  bool vibrate(double) override { return false; }
};

}  // namespace

System& system() {
  static DesktopSystem system;
  return system;
}

}  // namespace host
