// `Fiber`: a coroutine with a stack of its own. It may pause anywhere, deep inside nested calls and exception handlers: a script at a text
// box, a move that asks for a choice, a build with a time budget. A resume and pause costs some 20 ns. A fiber lives on the thread that
// made it. Dropping one unwinds it: its objects are destroyed properly.
#pragma once

#include <exception>
#include <functional>

#include "base/rooms.hpp"

namespace base {

class Fiber {
 public:
  struct Dropped {};  // thrown to unwind a fiber that will not be resumed; `guard` lets it pass

  explicit Fiber(std::function<void()> body);
  Fiber(const Fiber&) = delete;
  Fiber& operator=(const Fiber&) = delete;
  ~Fiber();

  // Runs until the next pause; false once the body has ended. An error of the body is raised here.
  bool resume();
  bool done() const { return done_; }
  unsigned pauses() const { return pauses_; }  // so far

  static void pause();      // returns to the code that resumed the running fiber; an error outside of one
  static Fiber* current();  // none outside of a fiber

 private:
  struct Exceptions {  // the exception state that the C++ runtime keeps for each thread
    void* caught;
    unsigned uncaught;
  };
  static void run(Fiber& self);
  void step();
  void swapExceptions();

  std::function<void()> body_;
  char* stack_;
  void *inside_ = nullptr, *outside_ = nullptr;
  const void* callerStack_ = nullptr;
  size_t callerSize_ = 0;
  Exceptions exceptions_{};
  std::exception_ptr error_;
  Fiber* outer_ = nullptr;
  unsigned pauses_ = 0;
  bool started_ = false, done_ = false, dropped_ = false;
  friend struct FiberEntry;
};

}  // namespace base
