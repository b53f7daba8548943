/*
 * Runs step functions once per `tick` and calls their completion when they return true. `tween`
 * and `spawn` both wrap their functions for `start`, which appends to `running_`. Cancelling only
 * empties a slot, so positions stay valid while `tick` walks the list; it erases empty slots at
 * the end.
 */
#include "gen3/session/frame_tasks.hpp"

#include <algorithm>

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace gen3 {

FrameTasks::Handle FrameTasks::start(std::function<bool(Task&)> step, std::function<void(int)> done) {
  auto task = std::make_shared<Task>(Task{++lastId_});
  running_.push_back(std::make_shared<Running>(Running{task, std::move(step), std::move(done)}));
  return task;
}

FrameTasks::Handle FrameTasks::tween(int frames, std::function<void(double, const Task&)> onStep, std::function<void()> onComplete) {
  // Avoids a division by zero; a tween of 0 frames completes in its first step. With 4 frames the
  // progress is 0.25, 0.5, 0.75, 1.
  frames = std::max(1, frames);
  auto step = [frames, onStep = std::move(onStep)](Task& task) {
    if (onStep) onStep(double(task.frames) / frames, task);
    return task.frames >= frames;
  };
  return start(std::move(step), [onComplete = std::move(onComplete)](int) {
    if (onComplete) onComplete();
  });
}

FrameTasks::Handle FrameTasks::spawn(std::function<bool()> step, std::function<void(int)> onDone) {
  return start([step = std::move(step)](Task&) { return step(); }, std::move(onDone));
}

void FrameTasks::cancel(int id) {
  for (auto& running : running_)
    if (running && running->task->id == id) running = nullptr;  // `tick` removes the entry
}

void FrameTasks::clear() {
  for (auto& running : running_) running = nullptr;
}

bool FrameTasks::empty() const {
  return std::all_of(running_.begin(), running_.end(), [](const auto& running) { return !running; });
}

void FrameTasks::tick() {
  // Tasks appended by a step lie beyond this count and wait for the next tick.
  const size_t started = running_.size();
  for (size_t i = 0; i < started; ++i) {
    const std::shared_ptr<Running> running = running_[i];  // a copy: the task may cancel itself or others
    if (!running) continue;
    auto ran = guard([&] {
      ++running->task->frames;
      // A step that cancels itself and still returns true must not reach its completion.
      if (!running->step(*running->task) || running_[i] != running) return;
      // Emptied before the completion runs, so that `empty` no longer counts this task there.
      running_[i] = nullptr;
      if (running->done) running->done(running->task->id);
    });
    if (ran) continue;
    Logger::error("[game3] task %d dropped: %s", running->task->id, ran.error());
    running_[i] = nullptr;
  }
  std::erase(running_, nullptr);
}

}  // namespace gen3
