// Services and functions that the shell passes to the launcher and the drawer.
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
struct BoxMedia;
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

// Everything here outlives the launcher and the drawer.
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
  // Null if not available.
  host::Graphics* graphics = nullptr;
  host::Events* events = nullptr;
  host::Audio* audio = nullptr;
  touch::TouchSkin* skins = nullptr;
  std::function<host::Rect()> roundArea{};  // usable area on a round display; empty: the display has corners
};

using core::FileKind;
using core::FilePick;

struct IssueReply {
  bool ok = false;
  std::string link, message;
};

struct UpdateNews {  // an update of this program
  enum class Now { Unknown, Looking, Ready, Nothing } now = Now::Unknown;
  std::string version{};
  bool operator==(const UpdateNews&) const = default;
};

// The file with the mods' messages from the last game: {`errors` [{`mod`, `message`, `foreign`}], `lines` of the log}.
constexpr const char* MOD_REPORT = "mod_report.tdat";

// Functions of the shell and other modules. Empty ones hide their row on the page.
struct LauncherLinks {
  std::function<void(const std::string& edition, const std::string& slot)> openEditor{};
  std::function<void(const std::string& edition)> openTouchControlsEditor{};
  std::function<void(const std::string& edition, const std::string& skin)> openSkinStudio{};
  std::function<IssueReply(const Value& options, const Value& mods)> reportIssue{};
  std::function<void(double dt)> presence{};  // once a frame

  std::function<FilePick(const std::string& prompt, const FileKind& kind)> pickFile{};
  // Blocks, and runs on a thread that may outlive the launcher, so it must own everything it uses. Empty: downloads are not possible.
  std::function<Result<std::string>(const std::string& url)> fetch{};
  std::function<void()> lookForUpdate{};  // empty: the system updates the program; otherwise all three are set
  std::function<UpdateNews()> updateNews{};
  std::function<void()> restart{};
  std::function<void()> resetTouch{};  // releases all on-screen controls
  box::Service* box = nullptr;         // the storage box …
  box::BoxMedia* boxMedia = nullptr;   // … and its pictures and sounds; the page needs both
  ::links::Online* online = nullptr;   // null: no online play
  // Invites friends to the player's room; an empty text withdraws the invitation.
  std::function<void(std::string_view invite, int players, int most)> invites{};

  // Properties of this device, as in `Platform`.
  std::string romImportMode = "desktop", padNavigation{}, inboxTransfer{};
  bool systemQuit = false, watch = false;
  std::string portableRefusal{};  // why the file "portable.txt" beside the program was ignored
};

}  // namespace launcher
