/*
 * On systems with glibc, this takes the place of the runtime's throw function and notes the call
 * stack of each throw before passing it on. The note belongs to the thread, and the next throw
 * overwrites it. lastRaise() turns it into names only when asked, which keeps throwing cheap.
 * Elsewhere the result is empty.
 */
#include "shell/raise_trace.hpp"

#if defined(__GLIBC__)
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>

static constexpr int DEPTH = 40;
static thread_local void* raised[DEPTH];
static thread_local int depth = 0;

// Stands before the C++ library's own.
extern "C" [[noreturn]] void __cxa_throw(void* object, void* type, void (*destroy)(void*)) {
  using Throw = void (*)(void*, void*, void (*)(void*));
  // RTLD_NEXT skips this definition and finds the library's, which does the real throwing.
  static const Throw next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  // Only addresses are stored here, in a fixed array; deeper calls than DEPTH are cut off.
  depth = backtrace(raised, DEPTH);
  next(object, type, destroy);
  std::abort();
}

namespace shell {

static std::string nameOf(void* address) {
  Dl_info info{};
  if (!dladdr(address, &info) || !info.dli_sname) return "";
  int status = 0;
  std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), &std::free);
  // Names that cannot be demangled, such as "main", are kept as they are.
  return status == 0 ? name.get() : info.dli_sname;
}

std::string lastRaise() {
  std::string text;
  // Entry 0 is the replaced throw function itself.
  for (int i = 1; i < depth; ++i)
    if (std::string name = nameOf(raised[i]); !name.empty()) text += name + "\n";
  return text;
}

}  // namespace shell
#else
namespace shell {
std::string lastRaise() { return ""; }
}  // namespace shell
#endif
