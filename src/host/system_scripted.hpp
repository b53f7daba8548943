// A `System` for tests; it remembers what it was asked to do.
#pragma once

#include <ctime>
#include <map>
#include <vector>

#include "host/system.hpp"

namespace host {

// Plain fields take the place of the desktop: a test sets the answers beforehand and afterwards
// reads `copied`, `opened` and `buzzes`. The switches `hasClipboard`, `hasBrowser` and `vibrates`
// decide whether a request succeeds, and a refused one leaves no trace.
struct ScriptedSystem final : System {
  std::string name = "Linux", processor = "x64", language = "C", copied;
  std::map<std::string, std::string> variables;
  int processors = 8;
  size_t memory = 0;
  bool hasClipboard = true, hasBrowser = true;
  std::vector<std::string> opened;
  bool vibrates = false;
  std::vector<double> buzzes;

  std::string os() override { return name; }
  std::optional<std::string> env(const std::string& variable) override {
    // A variable missing from the map is unset; one with an empty text is set.
    auto at = variables.find(variable);
    return at == variables.end() ? std::nullopt : std::optional(at->second);
  }
  int processorCount() override { return processors; }
  std::string architecture() override { return processor; }
  std::string locale() override { return language; }
  size_t memoryInUse() override { return memory; }
  // The machine's time zone has no influence, so a test can expect a fixed text.
  std::string localTime(int64_t seconds, const std::string& format) override {  // always UTC
    std::time_t time = seconds;
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[256];
    return {text, std::strftime(text, sizeof text, format.c_str(), &parts)};
  }
  std::string clipboard() override { return copied; }
  bool setClipboard(const std::string& text) override {
    if (hasClipboard) copied = text;
    return hasClipboard;
  }
  bool openUrl(const std::string& url) override { return isWebAddress(url) && open(url); }
  // Web addresses pass the same check as on the desktop. For a folder the leading slash is enough;
  // the disk is not asked.
  bool openFolder(const std::string& path) override { return path.starts_with('/') && open(path); }
  bool open(const std::string& what) {
    if (hasBrowser) opened.push_back(what);
    return hasBrowser;
  }
  bool displaySleep(bool) override { return false; }
  bool vibrate(double seconds) override {
    if (vibrates) buzzes.push_back(seconds);
    return vibrates;
  }
};

}  // namespace host
