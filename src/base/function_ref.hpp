// `FunctionRef`: a callable lent for the length of a call: no allocation, no ownership.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "base/rooms.hpp"

namespace base {

template <class S>
class FunctionRef;

template <class R, class... A>
class FunctionRef<R(A...)> {
 public:
  template <class F>
  requires(!std::is_same_v<std::remove_cvref_t<F>, FunctionRef> && std::is_invocable_r_v<R, F&, A...>) FunctionRef(F&& f)
      : target_(const_cast<void*>(static_cast<const void*>(std::addressof(f)))), call_([](void* target, A... arguments) -> R {
          return (*static_cast<std::remove_reference_t<F>*>(target))(std::forward<A>(arguments)...);
        }) {}
  R operator()(A... arguments) const { return call_(target_, std::forward<A>(arguments)...); }

 private:
  void* target_;
  R (*call_)(void*, A...);
};

}  // namespace base
