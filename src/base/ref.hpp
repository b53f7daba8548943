// `Ref`: counted references for one thread. A type brings a field `refs` and, where `delete` is not enough, a static `destroy`. What
// crosses threads is moved whole (`unique_ptr`) or immutable (`shared_ptr<const T>`).
#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

#include "base/rooms.hpp"

namespace base {

[[noreturn, gnu::cold]] void raiseEmptyRef();

// Dereferencing an empty one throws; the guards around mods and games catch that.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* p) : p_(p) {
    if (p_) ++p_->refs;
  }
  Ref(const Ref& o) : Ref(o.p_) {}
  Ref(Ref&& o) noexcept : p_(std::exchange(o.p_, nullptr)) {}
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& o) : Ref(o.get()) {}
  Ref& operator=(Ref o) noexcept {
    std::swap(p_, o.p_);
    return *this;
  }
  ~Ref() {
    if (p_ && --p_->refs == 0) {
      if constexpr (requires { T::destroy(p_); })
        T::destroy(p_);
      else
        delete p_;
    }
  }

  T* get() const { return p_; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!p_) [[unlikely]]
      raiseEmptyRef();
    return *p_;
  }
  explicit operator bool() const { return p_ != nullptr; }
  template <class U>
  bool operator==(const Ref<U>& o) const {
    return p_ == o.get();
  }
  bool operator==(const T* o) const { return p_ == o; }

 private:
  T* p_ = nullptr;
};

template <class T, class... A>
Ref<T> make(A&&... arguments) {
  return Ref<T>(new T(std::forward<A>(arguments)...));
}

}  // namespace base
