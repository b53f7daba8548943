// `Updater`: checks for a new version of the program and downloads it in the background; it is used from the next start on. Not available
// without a signing key, and in packages that are updated by other means.
#pragma once

#include "core/host_shell.hpp"
#include "launcher/launcher_links.hpp"
#include "shell/payload.hpp"
#include "shell/prelaunch.hpp"

namespace shell {

struct Machine;

class Updater final : public UpdateChecker {
 public:
  using Fetch = core::HostShell::Getter;  // blocks; on any thread
  Updater(Payload::Place place, Fetch fetch) : place_(std::move(place)), fetch_(std::move(fetch)) {}

  static std::unique_ptr<Updater> of(Machine& machine);  // null: not available
  // Called before anything is opened: runs a downloaded update in place of this program, and then never returns.
  static void runDownloadedUpdate(const std::vector<std::string>& arguments);

  void start() override;  // does nothing while it is working or after an update is ready
  State state() override;
  double progress() override;
  void download() override;
  std::string version() const;  // of the update found; empty: none
  launcher::UpdateNews news();  // for the launcher's page, where the player asked: a found update is downloaded at once

  void countShownTime(double dt);  // counts the time in which frames were shown; after a while the update is marked as working
  void confirmWorking();           // marks it at once, for a regular exit

 private:
  struct Work;
  void run(State meanwhile, std::function<Result<State>(Work& work)> job);

  const Payload::Place place_;
  const Fetch fetch_;
  std::shared_ptr<Work> work_;  // null: no check has been started
  double shownFor_ = 0;
  bool confirmed_ = false;
};

}  // namespace shell
