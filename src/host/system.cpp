/*
 * Answers questions about the desktop through SDL and the C library, and opens web addresses and
 * folders with `xdg-open`. `system` hands out one instance, made on the first call. `openUrl` and
 * `openFolder` check what they are given before `show` starts the tool. Display sleep and
 * vibration are not supported and answer false.
 */
#include "host/system.hpp"

#include <SDL.h>
#include <malloc.h>

#include <clocale>
#include <cstdlib>
#include <ctime>

#include "host/files.hpp"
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
    // A null name only asks; the locale stays as it is.
    const char* name = std::setlocale(LC_TIME, nullptr);
    return name ? name : "";
  }
  size_t memoryInUse() override {
    auto heap = mallinfo2();
    // Blocks in use on the heap, plus those mapped on their own, which the first number leaves
    // out.
    return heap.uordblks + heap.hblkhd;
  }
  std::string localTime(int64_t seconds, const std::string& format) override {
    std::time_t time = seconds;
    std::tm parts{};
    // A time whose year does not fit gives an empty text. So does a result of more than 511
    // characters, for which strftime returns 0.
    if (!localtime_r(&time, &parts)) return {};
    char text[512];
    return {text, std::strftime(text, sizeof text, format.c_str(), &parts)};
  }
  std::string clipboard() override {
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
  }
  bool setClipboard(const std::string& text) override { return SDL_SetClipboardText(text.c_str()) == 0; }
  bool openUrl(const std::string& url) override { return isWebAddress(url) && show(url); }
  bool openFolder(const std::string& path) override {
    // Only an absolute path is looked up, so one that begins with a dash does not reach the tool
    // as an option.
    auto found = path.starts_with('/') ? NativeFiles::info(path) : std::nullopt;
    return found && found->type == FileInfo::Type::Folder && show(path);
  }
  bool displaySleep(bool) override { return false; }
  bool vibrate(double) override { return false; }

 private:
  static bool show(const std::string& what) {
    RunOptions options;
    options.env = cleanEnvironment();
    // The answer is about the start alone: nothing here waits for what the tool does.
    return spawnDetached({"xdg-open", what}, options).has_value();
  }
};

}  // namespace

// Anything else could name a file or an option of the tool that opens it.
bool isWebAddress(std::string_view url) { return url.starts_with("https://") || url.starts_with("http://"); }

System& system() {
  static DesktopSystem system;
  return system;
}

}  // namespace host
