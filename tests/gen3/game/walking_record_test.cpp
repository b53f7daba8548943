// A long recorded walk through a whole edition ends alike, with a picture and without one.
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"

namespace gen3 {

struct RecordedWalk : OwnerTest {
  void TestBody() override {}

  struct End {
    std::string map;
    int x, y, elevation;
    uint32_t chance;
    int maps;
    bool operator==(const End&) const = default;
  };
  // He holds each button for a while and often presses A; what he meets is as it comes.
  End play(const std::string& edition, bool picture, int steps) {
    if (picture) open();
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    frames(60);
    SeededRandom hand{11};
    std::set<std::string> maps;
    while (steps > 0) {
      static constexpr std::string_view BUTTONS[] = {"up", "up", "right", "down", "down", "left"};
      const std::string_view button = BUTTONS[hand.draw(0, 5)];
      const int length = hand.draw(4, 90);
      input->sourcePress(button, "record");
      for (int i = 0; i < length; ++i) {
        frames(1);
        if (picture && i % 16 == 0) game->draw();
      }
      input->sourceRelease(button, "record");
      if (hand.draw(0, 2) == 0) press("a"), frames(30), press("b");
      steps -= length;
      maps.insert(game->map.current);
    }
    return {game->map.current, game->player->cellX, game->player->cellY, game->player->elevation, game->rng.main.seed, int(maps.size())};
  }
};

TEST(RecordedWalks, EndAlikeWithAndWithoutPictures) {
  for (const char* edition : {"brakken", "torvane"}) {
    const auto blind = std::make_unique<RecordedWalk>()->play(edition, false, 6000);
    const auto seen = std::make_unique<RecordedWalk>()->play(edition, true, 6000);
    EXPECT_EQ(blind, seen) << edition << " " << blind.map << " " << seen.map;
    EXPECT_GT(blind.maps, 1) << "he found a way out";
  }
}

}  // namespace gen3
