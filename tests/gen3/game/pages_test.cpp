// Pages of generation 3 in the sequences that a player makes. PLAY=file plays another one, PICTURES=folder keeps what is seen.
#include "screens_fixture.hpp"

namespace gen3 {

struct PagesTest : ScreensTest {};

TEST_F(PagesTest, PlaysWhatItIsGiven) {
  const char* file = std::getenv("PLAY");
  if (!file) GTEST_SKIP() << "PLAY names no script";
  open();
  std::ostringstream script;
  script << std::ifstream(file).rdbuf();
  play(script.str());
}

}  // namespace gen3
