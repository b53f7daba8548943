// `FrameTasks`: small functions that run once in each logic step until they are done. In order of starting; one that starts during a step
// begins with the next.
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

  // `onStep` hears how far it is, 1 on the last step; `onComplete` follows in the same step.
  Handle tween(int frames, std::function<void(double u, const Task& task)> onStep, std::function<void()> onComplete = {});
  Handle spawn(std::function<bool()> step, std::function<void(int id)> onDone = {});  // until it answers true
  void cancel(int id);                                                                // without its completion
  void clear();
  void tick();  // one that fails is dropped and reported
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
