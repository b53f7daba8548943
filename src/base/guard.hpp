// `guard`: the one place that catches every exception: around mods, cache data and optional facilities, at the smallest step.
#pragma once

#include "base/fiber.hpp"
#include "base/result.hpp"

namespace base {

template <class T>
struct Guarded {
  using type = Result<T>;
};
template <class T>
struct Guarded<Result<T>> {  // a failure that was returned and one that was thrown come out the same
  using type = Result<T>;
};

// Runs `f`; its result, or the message of what it raised. A dropped fiber goes on unwinding.
template <class F>
auto guard(F&& f) -> typename Guarded<std::remove_cvref_t<std::invoke_result_t<F>>>::type {
  try {
    if constexpr (std::is_void_v<std::invoke_result_t<F>>) {
      f();
      return {};
    } else {
      return f();
    }
  } catch (const Fiber::Dropped&) {
    throw;
  } catch (const std::exception& e) {
    return fail(e.what());
  } catch (...) {
    return fail("unknown error");
  }
}

}  // namespace base
