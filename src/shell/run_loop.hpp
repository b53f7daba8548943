// `RunLoop`: the main loop: events, update, drawing, present, and waiting for the next frame. Games keep their own time, so a lower frame
// rate does not slow them down.
#pragma once

#include <optional>

#include "shell/emergency_quit.hpp"
#include "shell/shell.hpp"

namespace shell {

struct Outcome {
  int status = 0;
  bool restart = false;  // restart the program within this process
};

class RunLoop {
 public:
  RunLoop(Machine& machine, Shell& shell, EmergencyQuit& emergency);
  std::optional<Outcome> frame();  // none: the program goes on

 private:
  static constexpr double SLEEP_FLOOR = 0.001;

  std::optional<Outcome> events();
  void show();
  int frameRate(bool visible, bool focused);
  std::optional<double> idlePresentationCap();
  void wait(int frameRate, bool shown);
  void sleepUntilFrame(double deadline);

  Machine& m_;
  Shell& shell_;
  EmergencyQuit& emergency_;
  host::FrameTimer timer_;
  const bool paced_;
  double deadline_, idle_ = 0;
  bool slowed_ = false;  // below the player's frame rate, while idle
};

}  // namespace shell
