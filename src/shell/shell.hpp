// `Shell`: decides what has the window: the launcher, an editor, the import of a scripted run, or a game with its drawer. The main loop
// passes it every event, update and drawing.
#pragma once

#include <memory>
#include <optional>

#include "core/service_owner.hpp"
#include "launcher/editor.hpp"
#include "launcher/launcher.hpp"
#include "launcher/overlay.hpp"
#include "shell/console.hpp"
#include "shell/frame_driver.hpp"
#include "shell/islands.hpp"
#include "shell/machine.hpp"
#include "shell/notices.hpp"
#include "shell/prelaunch.hpp"

namespace shell {

using MakeOwner = Ref<core::ServiceOwner> (*)(Machine& machine);  // one for each generation

class Shell {
 public:
  explicit Shell(Machine& machine);
  ~Shell();

  void load();  // decides what is shown first
  void update(double dt);
  void draw();
  void handle(host::Event event);
  bool quit();  // the window is being closed. True: the program continues
  void endProcess();

  bool launcherHasWindow() const { return (launcher_ && !editor_) || importing_; }
  bool gameHasWindow() const { return game_ && !launcherHasWindow() && !prelaunch_; }
  const Ref<core::ServiceOwner>& game() const { return game_; }

  void startLaunchRequest(core::LaunchRequest request);

 private:
  static constexpr core::ServiceOwner::Loss LEAVING{core::Strings::source("Leave this game?"), core::Strings::source("Leave")};
  static constexpr std::string_view WAITING = "Mend the mod, then F5 takes you back to where you were.";
  static constexpr const char* RELAUNCH_MARKER = "relaunch_to_launcher.txt";

  // --- shell_start.cpp
  void showLauncher(const std::string& edition);
  void makeLauncher(const Value& shell);  // `shell` none: a cold start
  static Value screenNamed(std::string_view tab, const Value& more = {});
  void bootRequest(const core::LaunchRequest& request);
  void updatePrelaunch(double dt);
  void startScripted(const std::string& edition, const std::string& cart);
  void startEditor(const std::string& edition);
  void startDriver(const Value& game);
  void openEditor(Ref<launcher::Editor> editor);
  void closeEditor();
  void enlargeWindowForEditor();
  void restoreWindowAfterEditor();
  void openSaveEditor(const std::string& edition, const std::string& slot, const std::string& file = {});
  void openTouchEditor(const std::string& edition);
  void openSkinStudio(const std::string& edition, const std::string& skin);
  Ref<Table> readRelaunchHandoff();  // null: not a restart from a game
  void launchUri(const std::string& text);
  Value driverHost();

  // --- shell_game.cpp
  bool transfersEnded();
  void bootGame(const std::string& edition, const std::string& cart, const Value& arena = {});
  void returnToLauncher(const Value& options, const core::LaunchRequest* request = nullptr, bool restarting = false);
  void endGameSession();
  void reloadGame();
  int scriptedIterations() const;
  void updateGame(double dt);
  bool resumeDriver();  // false: the script has ended
  void drawGame();
  std::string currentScreenAndMap() const;
  bool unsaved() const;           // leaving would lose progress
  bool playthroughWaits() const;  // … behind the title, until a mod is mended
  void confirmLeaving(std::function<void()> then);
  bool askBeforeClosing();
  void writeModReport();

  void post(Value exitValue);
  void handleGame(host::Event& event);
  void passToGame(const host::Event& event);
  bool modTakesKeys() const;
  bool developerKey(const host::Event& event);
  void handleDroppedFile(const std::string& file);
  void deviceChanged(bool suspended);

  Machine& m_;
  Ref<launcher::Launcher> launcher_;
  Ref<launcher::Editor> editor_;  // has the window while the launcher waits behind it
  std::unique_ptr<Prelaunch> prelaunch_;
  core::LaunchRequest prelaunched_;  // starts after `prelaunch_`
  std::unique_ptr<import::ImportJob> job_;
  std::unique_ptr<launcher::HeadlessLauncher> importing_;
  Ref<core::ServiceOwner> game_;
  Islands islands_{m_};
  Ref<launcher::Overlay> drawer_;
  std::unique_ptr<FrameDriver> driver_;
  Notices notices_;
  std::unique_ptr<Console> console_;  // only in developer mode
  bool reloadAsked_ = false;
  struct Carried {
    std::string record;
    bool unsaved;
  };
  std::optional<Carried> carried_;  // the playthrough during a reload; if that fails, it waits behind the title

  Value arena_;                       // for a scripted run
  std::optional<Value> returnAsked_;  // handled in the next update
  std::optional<core::LaunchRequest> returnFor_;
  std::optional<core::LaunchRequest> deferred_;
  std::optional<std::pair<host::WindowMode, host::WindowMode>>
      enlargedWindow_;        // the window before it was enlarged for the save editor, and after
  bool editorAlone_ = false;  // there is no launcher to return to
  bool relaunched_ = false, launchedIntoGame_ = false, leaving_ = false, quitting_ = false, processEnded_ = false;
  bool mayClose_ = false;  // the player has confirmed it
  const bool mouseTouch_;
};

}  // namespace shell
