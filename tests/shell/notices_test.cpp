/*
 * Checks the short messages shown over a running game. Each update looks at the game's mod errors
 * and its notice, and the clock decides when the text disappears.
 */
#include "shell/notices.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests_support.hpp"

namespace shell {
namespace {

struct Told : core::ServiceOwner {
  RECORD(Told)
  void load(const core::LoadOptions&) override {}
  void update(double) override {}
  void draw() override {}
  void handle(const host::Event&) override {}
  void reset() override {}
  // The smallest status that can be read: a list of errors, empty until fail() appends rows.
  Value modStatus = table({{"errors", list()}});
  void fail(const char* message, bool foreign = false) {
    modStatus["errors"].table()->append(table({{"mod", "surf"}, {"message", message}, {"foreign", foreign}}));
  }
};
FIELDS(Told, modStatus)

}  // namespace

TEST(Notices, TellForAMomentWhatPassedUnseen) {
  tests::Bench bench;
  Notices notices(bench.clock);
  auto game = make<Told>();
  game->fail("surf: was not made for Tobrin", true);  // not an error
  notices.update(*game);
  EXPECT_EQ(notices.text(), "");
  game->fail("surf/main.lua:7: no such move");
  notices.update(*game);
  EXPECT_THAT(notices.text(), testing::HasSubstr("surf/main.lua:7: no such move"));
  // A notice replaces the error on show and is taken out of the game, so it is told once.
  game->notice = "Speed 2";
  notices.update(*game);
  EXPECT_EQ(notices.text(), "Speed 2");
  EXPECT_EQ(game->notice, "");
  // Both error rows are still in the list, so the empty text also proves that an old error is not
  // told again.
  bench.clock.time += 2;
  notices.update(*game);
  EXPECT_EQ(notices.text(), "");
}

}  // namespace shell
