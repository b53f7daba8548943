/*
 * Starts and ends a worker's thread by one state: Untried may start, Running takes commands, Off
 * starts nothing more.
 */
#include "core/worker_lane.hpp"

#include "base/logger.hpp"

namespace core {

bool AnyWorker::ensure() {
  if (state_ != State::Untried) return running();
  // Set before the checks, so that a failed start is not tried again.
  state_ = State::Off;
  if (options_.capable && !options_.capable()) return false;
  thread_ = host::Thread::start(body());
  if (!thread_) return false;
  state_ = State::Running;
  if (!atExit_) atExit_ = lifecycle_.registerProcessShutdown([this] { shutdown(); });
  return true;
}

void AnyWorker::clearInbox(const AnyLane* except) {
  if (!running()) return;
  clearCommands();
  for (AnyLane* lane : lanes_)
    if (lane != except) lane->requeueInflight();
}

void AnyWorker::fail(std::string_view reason) {
  if (!reason.empty()) Logger::warn("%s worker off: %s", options_.name, reason);
  // Must come before the state changes, as `quit` does nothing unless the worker is running. The
  // thread is not joined here.
  quit();
  state_ = State::Off;
  stop();
}

void AnyWorker::shutdown() {
  end();
  // A worker that failed stays off.
  if (state_ != State::Off) state_ = State::Untried;
  stop();
}

void AnyWorker::end() {
  quit();
  thread_.reset();
}

void AnyWorker::quit() {
  if (!running()) return;
  clearCommands();  // the end must not wait behind queued jobs
  sendQuit();
}

void AnyWorker::stop() {
  for (AnyLane* lane : lanes_) lane->clear();
  if (options_.onStop) options_.onStop();
}

}  // namespace core
