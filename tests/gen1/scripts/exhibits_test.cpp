// The singing creature: it turns while its song lasts, and the player cannot shorten it.
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"
#include "sound/sound_fixture.hpp"

namespace gen1 {
namespace {

// Runs the singer's talk script frame by frame beside a music player that ticks along, and counts
// how long the song and the script last. Stack, input and music advance together in one loop,
// since the script waits for both the text and the song.
TEST(Exhibits, TheSingerTurnsAsLongAsItSings) {
  tests::Players players;
  players.audio->child("songs").set("Music_Singer", tests::header(0x4220, {{"generation", 1}}));  // 60 ticks
  players.audio->child("mapSongs").set(maps::TOWN3_KIVCENTER, "Music_Room");
  Stage stage;
  stage.game->data->set("audio", players.audio);
  stage.addMap(maps::TOWN3_KIVCENTER, {{"TOWN3KIVCENTER_SINGER", 2, 3}});
  stage.ow->enter(maps::TOWN3_KIVCENTER, 1, 3, "right");
  stage.game->music = &players.music;
  players.music.playMap(stage.game->data, maps::TOWN3_KIVCENTER);

  Ref<Actor> singer = stage.ow->npcByIndex(1);
  // The player stands at 1 3, to the left of the singer at 2 3, so the record of turns starts from
  // there.
  singer->facing = "left";
  stage.ow->runner->run(stage.ow->scripts.talk(maps::TOWN3_KIVCENTER, texts::TEXT_TOWN3KIVCENTER_SINGER).script, {.npc = singer});
  auto* box = dynamic_cast<render::TextBox*>(stage.game->stack->top().get());
  ASSERT_TRUE(box);
  std::vector<std::string> seen;
  int sung = 0, steps = 0;
  for (; stage.ow->runner->isRunning() && steps < 1000; ++steps) {
    stage.press("a");
    stage.input->step();
    if (singer->facing != (seen.empty() ? "left" : seen.back())) seen.push_back(singer->facing);
    sung += players.music.oneShotPlaying();
    // Taking one away cancels the loop's increment, so steps stands still while the text is being
    // written.
    steps -= !box->done;  // counts only after the last letter
    stage.game->stack->update(1 / 60.0);
    players.tick();
  }
  EXPECT_THAT(seen, testing::ElementsAre("up", "right"));
  EXPECT_NEAR(sung, 60, 8);
  // That makes 32 + 72 + 48 = 152 frames, with two to spare.
  EXPECT_NEAR(steps, 32 + 3 * 24 + 48, 2);
  EXPECT_EQ(players.music.current(), "Music_Room");
  stage.game->music = nullptr;
}

}  // namespace
}  // namespace gen1
