// Counts the allocations of a test program. Include it in one file of a program only: it replaces `operator new`.
#pragma once

#include <cstdlib>
#include <new>

#include "core/allocations.hpp"

// Zero bytes become one because `malloc(0)` may return null, and null here means that memory has
// run out. The count goes up before the attempt, so a failed request counts too.
static void* counted(size_t size) noexcept {
  ++tests::allocations;
  return std::malloc(size ? size : 1);
}
// The throwing forms of `new` must not return null, so failure becomes an exception here; the
// nothrow forms call `counted` directly.
static void* demanded(size_t size) {
  if (void* memory = counted(size)) return memory;
  throw std::bad_alloc();
}
void* operator new(size_t size) { return demanded(size); }
void* operator new[](size_t size) { return demanded(size); }
void* operator new(size_t size, const std::nothrow_t&) noexcept { return counted(size); }
void* operator new[](size_t size, const std::nothrow_t&) noexcept { return counted(size); }
// All forms of `delete` below use `free`, to match the `malloc` behind each `new` above. They do
// not lower the counter: a frame that allocates and frees again still shows up.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete[](void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete[](void* memory, size_t) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete[](void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
