// What the shell lends to the launcher and its drawer.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/file_picker.hpp"
#include "core/game.hpp"
#include "host/graphics.hpp"
#include "host/platform.hpp"

namespace box {
class Service;
struct Show;
}  // namespace box
namespace core {
class FrameWindow;
class LaunchOptions;
class OptionRows;
}  // namespace core
namespace host {
class Audio;
class Events;
class Files;
class Graphics;
class System;
}  // namespace host
namespace import {
class Importer;
}
namespace links {
class Online;
}
namespace save {
class CartStore;
class SaveData;
}  // namespace save
namespace touch {
class TouchSkin;
}

namespace launcher {

// All of it outlives launcher and drawer.
struct LauncherServices {
  core::Services core;
  core::FrameWindow& window;
  host::Files& files;
  host::System& system;
  host::Platform& platform;
  save::SaveData& saves;
  save::CartStore& carts;
  import::Importer& importer;
  core::LaunchOptions& launch;
  const core::OptionRows& options;
  // Null where there is none.
  host::Graphics* graphics = nullptr;
  host::Events* events = nullptr;
  host::Audio* audio = nullptr;
  touch::TouchSkin* skins = nullptr;
  std::function<host::Rect()> roundArea{};  // of a round display: what pages can use of it; empty: it has corners
};

using core::FileKind;
using core::FilePick;

struct IssueReply {
  bool ok = false;
  std::string link, message;
};

struct UpdateNews {  // of this program
  enum class Now { Unknown, Looking, Ready, Nothing } now = Now::Unknown;
  std::string version{};
  bool operator==(const UpdateNews&) const = default;
};

// What the mods of the last game said: {`errors` [{`mod`, `message`, `foreign`}], `lines` of the log}. Among what lasts.
constexpr const char* MOD_REPORT = "mod_report.tdat";

// What lies in rooms below. An entry that is empty takes its row off the screen.
struct LauncherLinks {
  std::function<void(const std::string& edition, const std::string& slot)> openEditor{};
  std::function<void(const std::string& edition)> openTouchControlsEditor{};
  std::function<void(const std::string& edition, const std::string& skin)> openSkinStudio{};
  std::function<IssueReply(const Value& options, const Value& mods)> reportIssue{};
  std::function<void(double dt)> presence{};  // once a frame

  std::function<FilePick(const std::string& prompt, const FileKind& kind)> pickFile{};
  // Blocks. Called on a thread that may outlive the launcher, so it brings all it needs. Empty: no remote files here.
  std::function<Result<std::string>(const std::string& url)> fetch{};
  std::function<void()> lookForUpdate{};  // empty: something else keeps the program up to date; else all three are there
  std::function<UpdateNews()> updateNews{};
  std::function<void()> restart{};
  std::function<void()> resetTouch{};  // the on-screen controls let go of everything
  box::Service* box = nullptr;         // the storage box …
  box::Show* boxShow = nullptr;        // … and what one sees and hears of it; the page needs both
  ::links::Online* online = nullptr;   // null: nobody else can be met
  std::function<void(std::string_view invite, int players, int most)> invites{};  // to the room one waits in; empty texts: to none

  // What this machine is, in the words of `Platform`.
  std::string romImportMode = "desktop", padNavigation{}, inboxTransfer{};
  bool systemQuit = false, watch = false;
  std::string portableRefusal{};  // why the "portable.txt" beside the program was not followed
};

}  // namespace launcher
