// `Machine`: all modules that live as long as the program, in the order of their dependencies. Games and launcher borrow them.
#pragma once

#include "box/box_media.hpp"
#include "box/catalog.hpp"
#include "box/service.hpp"
#include "core/file_picker.hpp"
#include "core/host_shell.hpp"
#include "core/launch_options.hpp"
#include "core/option_rows.hpp"
#include "core/platform.hpp"
#include "core/session_lifecycle.hpp"
#include "display/display.hpp"
#include "host/host.hpp"
#include "import/importer.hpp"
#include "launcher/launcher_links.hpp"
#include "link/online.hpp"
#include "render/game_viewport.hpp"
#include "save/cart_store.hpp"
#include "save/portable.hpp"
#include "shell/discord_presence.hpp"
#include "shell/issue_report.hpp"
#include "shell/start.hpp"
#include "sound/sound.hpp"
#include "touch/touch_controls.hpp"
#include "touch/watch_gestures.hpp"
#include "touch/watch_translate.hpp"

namespace shell {

class Tickets;
class Updater;

struct Machine {
  Machine(host::Host& host, const Start& start);
  ~Machine();
  Machine(const Machine&) = delete;

  host::Host& host;
  const Start& start;
  host::System& system;
  host::Clock& clock;
  core::HostFrameWindow window;
  touch::Watch watch;
  core::Platform platform;
  core::SessionLifecycle lifecycle;
  core::Version version;
  core::GameVersion versions;
  events::Runtime runtime;
  core::Caches caches;
  SeededRandom chance;
  core::Pacing pacing;
  Ref<core::Input> input;
  touch::WatchText watchText;
  std::unique_ptr<touch::WatchGestures> gestures;  // only on a watch, where gestures use the whole screen
  display::Display display;
  core::HostShell hostShell;
  core::FilePicker filePicker;
  core::HostPaths paths;
  save::Portable portable;
  core::FolderFs userFolder, persistence;  // for carts; for saves and options: the same folder unless the program is portable
  import::Importer importer;
  touch::WatchTranslate watchTranslate;
  core::Services services;
  save::SaveData saves;
  save::CartStore carts;
  box::Catalog catalog;  // of all imported editions, whichever is running
  box::Transaction transfers;
  const std::unique_ptr<Tickets> tickets;
  box::Service box;
  sound::Services soundServices;
  sound::ChipAudio chip;
  sound::AudioMix mix;
  sound::Music music;
  sound::Sound sound;
  render::Playfield playfield;
  render::GameViewport viewport;
  core::LaunchOptions launch;
  core::OptionRows options;
  touch::TouchSkin skins;
  box::BoxMedia boxMedia;
  touch::TouchControls pad;  // the on-screen controls, or a watch's gestures
  links::Online online;
  DiscordPresence presence;
  IssueReport issues;
  const std::unique_ptr<Updater> updater;  // null: this package is updated by other means

  std::optional<std::string> env(const std::string& name) { return system.env(name); }
  launcher::LauncherServices launcherServices();
  launcher::LauncherLinks launcherLinks();
  void restart();                         // restarts the whole program, after writing everything
  void turnScreen(const Value& options);  // applies the orientation option; phones only

 private:
  core::SessionLifecycle::Entry flushWrites_;
};

}  // namespace shell
