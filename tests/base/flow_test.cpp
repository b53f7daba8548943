/*
 * Tests that fibers keep exceptions apart, unwind when dropped and pass errors on, and that random
 * sources stay in range and resume from a saved state.
 */
#include <gtest/gtest.h>

#include "base/guard.hpp"
#include "base/random.hpp"

namespace base {

// C++ tracks caught exceptions per thread, so switching fibers inside a handler must switch that
// record too. Otherwise the bare `throw` could rethrow the other fiber's exception and the letters
// would mix.
TEST(Fiber, KeepsItsOwnCaughtExceptions) {
  std::string log;
  auto talk = [&log](const char* name) {
    return [&log, name] {
      for (int i = 0; i < 2; ++i) {
        try {
          throw std::runtime_error(name);
        } catch (...) {
          Fiber::pause();  // the other fiber pauses inside a handler of its own meanwhile
          try {
            throw;
          } catch (const std::exception& e) {
            log += e.what();
          }
        }
      }
    };
  };
  Fiber a(talk("a")), b(talk("b"));
  // `&&` keeps a finished fiber from being resumed again.
  for (bool x = true, y = true; x || y;) {
    x = x && a.resume();
    y = y && b.resume();
  }
  EXPECT_EQ(log, "abab");
}

TEST(Fiber, DroppingOneUnwindsIt) {
  struct Held {
    int& gone;
    ~Held() { ++gone; }
  };
  int gone = 0, swallowed = 0;
  {
    Fiber fiber([&] {
      Held outer{gone};
      for (int i = 0; i < 3; ++i) {  // code that catches the unwinding and goes on is ended, too
        auto result = guard([&] {
          Held inner{gone};
          Fiber::pause();
        });
        if (!result) ++swallowed;
      }
    });
    fiber.resume();
  }
  // `outer` and the first `inner` are destroyed. Had the loop gone on, a second `inner` would have
  // made it 3.
  EXPECT_EQ(gone, 2);
  EXPECT_EQ(swallowed, 0);
}

TEST(Fiber, ErrorsReachWhoeverResumed) {
  Fiber outer([] {
    Fiber inner([] { throw std::runtime_error("inside"); });
    Fiber::pause();
    // Runs only on the second resume; the error then passes through both fibers to the caller, and
    // the outer one is finished.
    inner.resume();
  });
  EXPECT_TRUE(outer.resume());
  EXPECT_EQ(guard([&] { outer.resume(); }).error(), "inside");
  EXPECT_FALSE(outer.resume());
  EXPECT_ANY_THROW(Fiber::pause());
}

TEST(Random, DrawsTheWholeRangeAndGoesOnFromAState) {
  SeededRandom random(3);
  int counts[6] = {};
  for (int i = 0; i < 6000; ++i) ++counts[random.draw(1, 6) - 1];
  // Each face is expected 6000 / 6 = 1000 times.
  for (int count : counts) EXPECT_NEAR(count, 1000, 150);
  // This range holds 2^32 values, one more than 32 bits can count.
  random.draw(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());

  std::string state = random.state();
  // Another seed, so equal draws can only come from the restored state.
  SeededRandom other(99);
  ASSERT_TRUE(other.restore(state));
  for (int i = 0; i < 10; ++i) EXPECT_EQ(random.draw(0, 255), other.draw(0, 255));
  EXPECT_FALSE(other.restore(""));
  EXPECT_FALSE(other.restore(std::string(64, '0')));

  ScriptedRandom scripted{5, 300};
  EXPECT_EQ(scripted.draw(0, 255), 5);
  ScriptedRandom copy;
  ASSERT_TRUE(copy.restore(scripted.state()));
  // 300 is outside the range, and the failed draw does not use it up: the next one still returns
  // it. After that the script is empty, so drawing throws.
  EXPECT_ANY_THROW(copy.draw(0, 255));
  EXPECT_EQ(copy.draw(0, 300), 300);
  EXPECT_ANY_THROW(copy.draw(0, 1));
}

}  // namespace base
