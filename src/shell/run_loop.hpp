// The main loop: events, update, drawing, present, and the wait until the next frame is due. Games keep their own time, so a
// lower rate here only shows fewer frames.
#pragma once

#include <optional>

#include "shell/emergency_quit.hpp"
#include "shell/shell.hpp"

namespace shell {

struct Outcome {
  int status = 0;
  bool restart = false;  // the program starts over in this process
};

class RunLoop {
 public:
  RunLoop(Machine& machine, Shell& shell, EmergencyQuit& emergency);
  std::optional<Outcome> frame();  // none: it goes on

 private:
  static constexpr double SLEEP_FLOOR = 0.001;

  std::optional<Outcome> events();
  void show();
  int cap(bool visible, bool focused);
  std::optional<double> idlePresentationCap();
  void wait(int cap, bool shown);
  void sleepUntilFrame(double deadline);

  Machine& m_;
  Shell& shell_;
  EmergencyQuit& emergency_;
  host::FrameTimer timer_;
  const bool paced_;
  double deadline_, idle_ = 0;
  bool slowed_ = false;  // below what the player chose
};

}  // namespace shell
