#include "shell/throw_trace.hpp"

#if defined(__GLIBC__) && defined(__GLIBCXX__)
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>
#include <sstream>
#include <typeinfo>

static constexpr int DEPTH = 40;
static thread_local void* raised[DEPTH];
static thread_local int depth = 0;

// Replaces the C++ library's function, and calls it.
[[noreturn]] void recordThrow(void* object, void* type, void (*destroy)(void*)) __asm__("__cxa_throw");
void recordThrow(void* object, void* type, void (*destroy)(void*)) {
  using Throw = void (*)(void*, void*, void (*)(void*));
  static const Throw next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  // Lua throws a pointer whenever a script pauses; those need no trace.
  if (!static_cast<std::type_info*>(type)->__is_pointer_p()) depth = backtrace(raised, DEPTH);
  next(object, type, destroy);
  std::abort();
}

namespace shell {

// Functions that are not exported have only an address: `addr2line -Cfe tarnwick 0x…` resolves it.
static std::string nameOf(void* address) {
  Dl_info info{};
  if (!dladdr(address, &info)) return "";
  if (!info.dli_sname) {
    std::string_view file = info.dli_fname;
    std::ostringstream place;
    place << file.substr(file.find_last_of('/') + 1) << " 0x" << std::hex
          << (static_cast<char*>(address) - static_cast<char*>(info.dli_fbase));
    return place.str();
  }
  int status = 0;
  std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), &std::free);
  return status == 0 ? name.get() : info.dli_sname;
}

std::string lastThrowTrace() {
  std::string text;
  for (int i = 1; i < depth; ++i)
    if (std::string name = nameOf(raised[i]); !name.empty()) text += name + "\n";
  return text;
}

}  // namespace shell
#else
namespace shell {
std::string lastThrowTrace() { return ""; }
}  // namespace shell
#endif
