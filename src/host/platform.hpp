// `Platform`: what only some platforms can do: phones, consoles, Windows. An operation that this platform lacks is an empty function; the
// desktop has nearly none. Tests fill in those that they want to see called.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/value.hpp"

namespace host {

// The networking of a phone's system. Blocks: call it from a worker thread.
struct PhoneNetwork {
  std::function<bool(const std::string& url, const std::string& path, const std::string& userAgent, const std::string& accept)> download;
  struct Request {
    std::string url, method, userAgent;
    std::vector<std::pair<std::string, std::string>> headers;
    std::optional<std::string> body;
  };
  std::function<std::string(const Request&)> request;  // "STATUS 200" or "ERROR why", a line feed, the body
  std::function<bool(const std::string& url, const std::string& body, const std::string& contentType, const std::string& userAgent)> post;
};

struct WindowsCalls {
  struct Launch {
    std::optional<std::string> application;  // none: the first word of the command line, looked up
    std::string commandLine, folder;
    uint32_t flags = 0;
    bool captured = false;  // waits for its end and collects its output
  };
  struct Launched {
    std::string output;
    std::optional<int> status;
  };
  std::function<std::optional<Launched>(const Launch&)> createProcess;
  std::function<std::optional<std::string>()> modulePath;
  std::function<bool()> hideConsole;  // opens a hidden console for the child processes; false when there is one already
};

// A packaged shell may watch every frame and wrap each draw.
struct DisplayBackend {
  std::function<void(double dt)> update;
  std::function<void(std::string_view kind, const Value&subject)> beginFrame, endFrame;
};

struct Platform {
  PhoneNetwork network;
  std::function<bool()> restartApp;
  std::function<std::optional<std::string>()> launchUri, nextLaunchUri;  // the URI that started the program; one that came since
  std::function<std::optional<std::string>()> launchGame;                // the edition that an Android intent names
  std::function<bool(const std::string& title, const std::string& uri, const std::string& png)> homeScreenIcon;
  std::function<bool(const std::string& path)> exportImage;  // copies a picture of the save folder into the album "Pictures/Tarnwick"
  std::function<std::optional<std::string>()> pickFile;
  std::function<std::string()> deviceModel;

  std::function<bool(const std::string& hint, int androidConstant)> setOrientation;
  enum class Orientation { Unknown, Landscape, LandscapeFlipped, Portrait, PortraitFlipped };
  std::function<Orientation()> orientation;
  enum class Sensor { Accelerometer, Gyroscope };
  std::function<std::optional<std::array<double, 3>>(Sensor)> sensor;  // in the axes of the device, not of the turned screen

  std::function<std::optional<int>()> operationMode;  // for the Switch: 0 in the hand, 1 docked
  WindowsCalls windows;
  DisplayBackend display;
};

Platform desktopPlatform();  // sensors, where this machine has any

}  // namespace host
