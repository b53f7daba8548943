// `FrameTasks`: functions that are called once in each logic step until they are done, in the order in which they were started. A task
// started during a step runs from the next step on.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/rooms.hpp"

namespace gen3 {

class FrameTasks {
 public:
  struct Task {
    int id = 0;
    int frames = 0;  // steps so far, this one included
  };
  using Handle = std::shared_ptr<const Task>;

  // `onStep` gets the progress `u`, which is 1 in the last step; `onComplete` is called in the same step.
  Handle tween(int frames, std::function<void(double u, const Task& task)> onStep, std::function<void()> onComplete = {});
  Handle spawn(std::function<bool()> step, std::function<void(int id)> onDone = {});  // `step` is called until it returns true
  void cancel(int id);                                                                // without calling its completion
  void clear();
  void tick();  // a task that throws is dropped and logged
  bool empty() const;

 private:
  struct Running {
    std::shared_ptr<Task> task;
    std::function<bool(Task& task)> step;
    std::function<void(int id)> done;
  };
  Handle start(std::function<bool(Task&)> step, std::function<void(int)> done);

  std::vector<std::shared_ptr<Running>> running_;
  int lastId_ = 0;
};

}  // namespace gen3
