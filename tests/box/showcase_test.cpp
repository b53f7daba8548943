// Stages, their music, and backgrounds of boxes.
#include "box/showcase.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <set>

#include "box/showcase_channel.hpp"
#include "box/showcase_songs.hpp"
#include "box/store_check.hpp"
#include "host/events_scripted.hpp"
#include "tests_support.hpp"

namespace box {

// Adds up the numbers that follow the colons, so "a:2 b:3" gives 5. The text must go on with
// something other than a digit behind its last number, as a literal does with its final zero,
// because atoi does not know where the view ends.
static int stepsOf(std::string_view score) {
  int steps = 0;
  for (size_t at = score.find(':'); at != score.npos; at = score.find(':', at + 1)) steps += std::atoi(score.data() + at + 1);
  return steps;
}

TEST(ShowcaseMusic, EveryMelodyLastsAsLongAsItsChords) {
  for (const songs::Song& song : songs::all()) EXPECT_EQ(stepsOf(song.melody), stepsOf(song.chords)) << song.name;
  EXPECT_EQ(songs::all().size(), 8u);
}

TEST(ShowcaseMusic, ASongIsMadeALittleAtATime) {
  host::ScriptedClock clock;
  ShowcaseMusic music(clock);
  EXPECT_EQ(music.request("Silent").reason, "unknown");
  // Without a time budget a request never finishes the song, however often it is repeated.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(music.request("Bright", 0).reason, "pending");
  const auto [sound, reason] = music.request("Bright", 1);  // the clock stands still, so one request does all of the work
  ASSERT_TRUE(sound) << reason;
  EXPECT_EQ(sound->frames(), 294000u);
  int loudest = 0;
  for (int16_t sample : sound->samples) loudest = std::max(loudest, std::abs(int(sample)));
  // The song is scaled so that its loudest sample lies at 55 percent of the full range, about
  // 18022 of 32767.
  EXPECT_NEAR(loudest / 32767.0, 0.55, 0.001);
  // The finished song is kept: even without a budget the same object comes back.
  EXPECT_EQ(music.request("Bright", 0).sound, sound);
}

TEST(ShowcaseChannel, OneIsHeardAtATimeAndNobodyWhileTheProgramIsAway) {
  host::ScriptedEvents events;
  host::ScriptedClock clock;
  host::ScriptedCard card;
  const std::unique_ptr<host::Audio> audio = host::openAudio(events, clock, &card);
  // Sound now moves on by advance() alone, so the amount heard is exact.
  audio->useTicks();
  ShowcaseMusic songs(clock);
  bool away = false;
  ShowcaseChannel channel({.music = songs, .audio = audio.get(), .suspended = [&] { return away; }, .volume = [] { return 7; }});
  // The first tick lets a change of track, volume or pause take effect, and what it produced is
  // dropped before the recording starts.
  auto heard = [&] {  // returns the sound of a third of a second
    channel.update();
    audio->advance(735);
    card.heard.clear();
    for (int i = 0; i < 20; ++i) {
      channel.update();
      audio->advance(735);
      audio->update();
    }
    return card.heard;
  };
  // The root of the mean square. The lower bound of 1 avoids a division by zero when nothing was
  // recorded.
  auto loud = [](const std::vector<float>& sound) {
    double power = 0;
    for (float sample : sound) power += double(sample) * sample;
    return std::sqrt(power / double(std::max<size_t>(sound.size(), 1)));
  };
  std::set<std::vector<float>> all;
  for (std::string_view track : StoreCheck::TRACKS) {
    ASSERT_TRUE(channel.ensure(std::string(track), "box")) << track;
    const auto sound = heard();
    // Two channels, 20 ticks and 735 frames each make 29400 samples.
    EXPECT_EQ(sound.size(), 2u * 20 * 735);
    EXPECT_EQ(loud(sound) > 0.01, track != "Silent") << track;
    // The set refuses a recording it already has, so two tracks that sound alike fail here.
    EXPECT_TRUE(all.insert(sound).second) << track;
  }
  away = true;
  EXPECT_EQ(loud(heard()), 0);
  // While the program is away a new track can be asked for, but it has to wait.
  EXPECT_EQ(channel.ensure("Waltz", "box"), ShowcaseChannel::State::Pending);
  away = false;
  EXPECT_GT(loud(heard()), 0.01);
  // Values beyond both ends are accepted: -1 is silent and 9 can still be heard.
  channel.setVolume(-1);
  EXPECT_EQ(loud(heard()), 0);
  channel.setVolume(9);
  EXPECT_GT(loud(heard()), 0.01);
  EXPECT_EQ(channel.ensure("Polka", "box").error(), "Choose a stage music track.");
  channel.stop();
  EXPECT_EQ(loud(heard()), 0);
}

TEST(Showcase, PiecesComeUpInRowsAndAreHitWhereTheyStand) {
  Store::State state = Store::empty();
  Draft draft(*state);
  for (int slot = 1; slot <= 3; ++slot) draft.put({1, slot}, table({{"id", draft.takeId()}}));
  state = draft.done();
  const Ref<Table> stage = Showcase::fresh();
  // Ten pieces in one spot, so that the new ones get the numbers 11 to 13 and hitting the pile has
  // to pick one of many.
  for (int i = 0; i < 10; ++i)
    stage->child("pieces").append(table({{"kind", "Tree"}, {"x", 0.1}, {"y", 0.1}, {"scale", 1}, {"rotation", 0}}));
  const Ref<Table> full = Showcase::add(stage, {{1, 1}, {1, 2}, {1, 3}}, *state).value();
  const Value last = full->get("pieces")[13];
  EXPECT_NEAR(last["x"].number(), 0.54, 1e-9);
  EXPECT_NEAR(last["y"].number(), 0.53, 1e-9);
  EXPECT_EQ(Showcase::add(stage, {{1, 4}}, *state).error(), "A selected Kivvet is missing.");
  // The stage passed in keeps its ten pieces, since add() returns a new one.
  EXPECT_EQ(stage->get("pieces").table()->length(), 10u);

  const host::Rect area{100, 50, 800, 400};           // pieces are 100 px wide
  // The point is the common centre of the ten trees: 100 + 0.1 * 800 = 180 and 50 + 0.1 * 400 =
  // 90.
  EXPECT_EQ(Showcase::hit(full, area, 180, 90), 10);  // the topmost piece
  EXPECT_EQ(Showcase::hit(full, area, 100 + 0.54f * 800, 50 + 0.53f * 400), 13);
  // The value shares its table with the stage, so this turns the piece in "full" as well.
  last.table()->set("rotation", std::numbers::pi / 4);
  // 48 px each way is inside the upright piece, whose half width is 50. Turned by 45 degrees, the
  // point lies 48 * 1.414, or about 68 px, along one of its axes and so outside.
  EXPECT_EQ(Showcase::hit(full, area, 100 + 0.54f * 800 + 48, 50 + 0.53f * 400 + 48), std::nullopt);  // beyond the rotated piece's corner
  EXPECT_EQ(Showcase::reorder(*full, 13, 1), 1);
  // There are 13 pieces, so 14 is no position to move to.
  EXPECT_EQ(Showcase::reorder(*full, 1, 14), std::nullopt);
  // The piece moved to the bottom was the one with id 3, and creatures are resolved in the order
  // of the pieces.
  EXPECT_EQ(Showcase::resolve(*state, full)[0].entry["id"], 3);

  EXPECT_EQ(Showcase::save(*state, 6, full).error(), "Choose one of five stages.");
  full->set("music", "Waltz");
  const Store::State saved = Showcase::save(*state, 3, full).value();
  // Saving returns a new state with the next revision; the old state keeps its number.
  EXPECT_EQ(saved->get("revision").number(), state->get("revision").number() + 1);
  // A box that shows a stage as its background takes over the music of that stage, and a box
  // without one stays silent.
  const Value hung = table({{"theme", "Showcase"}, {"wallpaper", "box/showcase/0000000000000000000000013.png"}});
  EXPECT_EQ(Showcase::boxMusic(*saved, hung), "Waltz");
  EXPECT_EQ(Showcase::boxMusic(*saved, {}), "Silent");
}

}  // namespace box
