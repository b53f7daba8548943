// `Updater`: looks for a newer program and brings it here, on threads of its own. It runs from the next start on. There is none where the
// project has no key, and in packages that something else keeps up to date.
#pragma once

#include "core/host_shell.hpp"
#include "launcher/links.hpp"
#include "shell/payload.hpp"
#include "shell/prelaunch.hpp"

namespace shell {

struct Machine;

class Updater final : public UpdateChecker {
 public:
  using Fetch = core::HostShell::Getter;  // blocks; on any thread
  Updater(Payload::Place place, Fetch fetch) : place_(std::move(place)), fetch_(std::move(fetch)) {}

  static std::unique_ptr<Updater> of(Machine& machine);  // null: this package is not for us to change
  // Before anything is opened: where a newer program lies ready it runs in this one's place, and this never returns.
  static void takeOver(const std::vector<std::string>& arguments);

  void start() override;  // does nothing while it looks, while something comes and once it is here
  State state() override;
  double progress() override;
  void download() override;
  std::string version() const;  // of what was found; empty: nothing
  launcher::UpdateNews news();  // for a page whose player asked: an update that is found is fetched at once

  void drawn(double dt);  // somebody sees it: after a while this program counts as one that works
  void works();           // as it does when it ends in order

 private:
  struct Work;
  void run(State meanwhile, std::function<Result<State>(Work& work)> job);

  const Payload::Place place_;
  const Fetch fetch_;
  std::shared_ptr<Work> work_;  // null: nobody has looked yet
  double seen_ = 0;
  bool proved_ = false;
};

}  // namespace shell
