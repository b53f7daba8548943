// `Version`: the numbers that decide whether this build fits its shell, its mods, its peers and the files it finds.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/rooms.hpp"

namespace core {

struct Version {
  static constexpr std::string_view PLACEHOLDER = "0.0.0-dev";  // a packaged release carries its number here

  std::string engine{PLACEHOLDER};
  static constexpr int shell = 3;  // contract with the native shell around the program
  static constexpr std::string_view payloadHost = "hostkit";
  static constexpr int minShell = 1;
  static constexpr int modApi = 3;
  static constexpr int linkProtocol = 3;
  static constexpr int saveFormat = 5;
  static constexpr std::string_view cache = "rom-cache-v5";

  bool isDev() const { return engine.find("-dev") != std::string::npos; }
  std::string title(std::string_view base = "Tarnwick") const;

  using Read = std::function<std::optional<std::string>(const std::string& path)>;
  // A development build adds its commit: from `buildInfo` (the text of build-info.json), else the checkout in `source`.
  static std::string devEngine(std::string_view engine, std::string_view source, std::optional<std::string_view> buildInfo,
                               const Read& read);
};

}  // namespace core
