#include "base/fiber.hpp"

#include <cxxabi.h>
#include <sys/mman.h>

#include <boost/context/detail/fcontext.hpp>
#include <new>
#include <stdexcept>
#include <utility>
#include <vector>
#if defined(__has_feature) && !defined(__SANITIZE_ADDRESS__)  // older clangs tell of the sanitizer in another way
#if __has_feature(address_sanitizer)
#define __SANITIZE_ADDRESS__ 1
#endif
#endif
#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#include <sanitizer/common_interface_defs.h>
#include <sanitizer/lsan_interface.h>
#endif

namespace __cxxabiv1 {  // every C++ library has it, but not all declare it
struct __cxa_eh_globals;
extern "C" __cxa_eh_globals* __cxa_get_globals() noexcept;
}  // namespace __cxxabiv1

namespace base {
namespace fc = boost::context::detail;

#if defined(__SANITIZE_ADDRESS__)
static constexpr size_t STACK = 4 << 20;  // frames of a sanitizer build are several times larger
static void startSwitch(void** fake, const void* stack, size_t size) { __sanitizer_start_switch_fiber(fake, stack, size); }
static void finishSwitch(void* fake, const void** stack, size_t* size) { __sanitizer_finish_switch_fiber(fake, stack, size); }
// Lets the leak checker search the stacks of paused fibers: what they hold is no leak.
static void announce(char* stack) { __lsan_register_root_region(stack, STACK); }
static void forget(char* stack) {
  __lsan_unregister_root_region(stack, STACK);
  __asan_unpoison_memory_region(stack, STACK);
}
#else
static constexpr size_t STACK = 1 << 20;
static void startSwitch(void**, const void*, size_t) {}
static void finishSwitch(void*, const void**, size_t*) {}
static void announce(char*) {}
static void forget(char*) {}
#endif
static constexpr size_t GUARD = 4096;  // a guard page: a stack overflow ends the program instead of overwriting other memory

namespace {
struct Pool {
  std::vector<char*> free;
  ~Pool() {
    for (char* stack : free) munmap(stack - GUARD, GUARD + STACK);
  }
  char* take() {
    if (!free.empty()) {
      char* stack = free.back();
      free.pop_back();
      return stack;
    }
    void* memory = mmap(nullptr, GUARD + STACK, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    mprotect(memory, GUARD, PROT_NONE);
    return static_cast<char*>(memory) + GUARD;
  }
  void give(char* stack) {
    if (free.size() < 192)  // stacks kept for reuse: as many as a battle has particles and tasks
      free.push_back(stack);
    else
      munmap(stack - GUARD, GUARD + STACK);
  }
};
thread_local Pool pool;
thread_local Fiber* running = nullptr;
}  // namespace

struct FiberEntry {
  static void enter(fc::transfer_t from) {
    auto& self = *static_cast<Fiber*>(from.data);
    self.outside_ = from.fctx;
    finishSwitch(nullptr, &self.callerStack_, &self.callerSize_);
    Fiber::run(self);
    startSwitch(nullptr, self.callerStack_, self.callerSize_);
    fc::jump_fcontext(self.outside_, &self);
  }
};

Fiber::Fiber(std::function<void()> body) : body_(std::move(body)), stack_(pool.take()) {
  announce(stack_);
  inside_ = fc::make_fcontext(stack_ + STACK, STACK, FiberEntry::enter);
}

Fiber::~Fiber() {
  dropped_ = true;
  while (started_ && !done_) step();
  forget(stack_);
  pool.give(stack_);
}

void Fiber::run(Fiber& self) {
  try {
    self.body_();
  } catch (const Dropped&) {
  } catch (...) {
    self.error_ = std::current_exception();
  }
  self.done_ = true;
}

bool Fiber::resume() {
  if (done_) return false;
  step();
  if (error_) std::rethrow_exception(std::exchange(error_, nullptr));
  return !done_;
}

void Fiber::pause() {
  Fiber* self = running;
  if (!self) throw std::logic_error("paused outside of a fiber");
  ++self->pauses_;
  if (!self->dropped_) {
    void* fake = nullptr;
    startSwitch(&fake, self->callerStack_, self->callerSize_);
    self->outside_ = fc::jump_fcontext(self->outside_, self).fctx;
    finishSwitch(fake, &self->callerStack_, &self->callerSize_);
  }
  if (self->dropped_) throw Dropped{};
}

Fiber* Fiber::current() { return running; }

// Each fiber has its own stack of caught exceptions: another one may pause inside a handler meanwhile.
void Fiber::swapExceptions() { std::swap(*reinterpret_cast<Exceptions*>(abi::__cxa_get_globals()), exceptions_); }

void Fiber::step() {
  started_ = true;
  outer_ = std::exchange(running, this);
  swapExceptions();
  void* fake = nullptr;
  startSwitch(&fake, stack_, STACK);
  inside_ = fc::jump_fcontext(inside_, this).fctx;
  finishSwitch(fake, nullptr, nullptr);
  swapExceptions();
  running = outer_;
}

}  // namespace base
