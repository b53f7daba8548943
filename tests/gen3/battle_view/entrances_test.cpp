// Creatures that come and go are shown doing so; without watching, the lines and the battlers are the same.
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/battle_view/anim_seq.hpp"
#include "gen3/battle_view/intro.hpp"
#include "gen3/battle_view/switches.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Runs battle openings and switches one frame at a time and checks that what is shown ends where
// the untold version ends. The fixture builds the screen, the animation host, the shown sequences
// and their quiet counterpart around one battle state. A test begins a sequence, lets watch run it
// to its end, and reads the result from standing, the log and the battlers. The sequences share
// the screen and the host, and these decide when the next update may come. Other tests leave watch
// out and tick the tasks themselves, or ask the functions for words and timing directly.
struct WatchedBattle : tests::BattleFixture {
  explicit WatchedBattle(bool four = false) : BattleFixture("brakken") {
    for (int position : {2, 3})
      if (four) enter(position, 9, 20, {33});
    // Each side needs somebody to switch to. With four in battle slots 1 and 2 are taken, so the
    // one that waits gets slot 3.
    for (int position : {0, 1}) {  // and another one that waits
      const Ref<Creature> dez = at(position).dez->copy();
      dez->species = 11;
      (position ? st->foeParty : st->playerParty)->set(four ? 3 : 2, dez);
    }
    game->options = table({{"game3", table({{"textSpeed", 2}})}});
    screen.reset(false);
    screen.bind(&adapter);
    host.reset(false, four);
  }
  Ui ui{*game, nullptr};
  AnimNames names;
  SeededRandom luck{1};
  AnimVm vm{names, luck};
  AnimHost host{vm, game->tasks, kivvet};
  BattleScene scene{ui, host};
  BattleScreen screen{*game, host, scene};
  Adapter adapter{*st};
  AnimLauncher launcher{*game, host, scene.battlers.pics};
  QuietPresentation quiet{*game};
  // told is made from quiet and has to come after it; switches in turn takes told.switches and
  // comes after both.
  Presentation told = quiet.faces();
  SendOut out{*game, screen, host, launcher};
  IntroShow intro{*game, host, launcher, out, [] { return "grass"; }};
  // Here events is named before it is constructed, since switches and events need each other.
  // Nothing may be called on it until the constructor body runs.
  SwitchShow switches{*game, screen, host, out, told.switches, events};
  AnimSequencer events{*game, screen, host, launcher, switches};

  std::function<void()> seen;
  int watch(Sequence& sequence) {  // as a battle does it, with patient presses → number of frames
    for (int frame = 1; frame < 5000; ++frame) {
      ++game->logicStep;
      game->tasks.tick();
      ui.message.tick();
      // A waiting line is moved on at once, so the count holds the time for writing and animation
      // but no reading time.
      if (ui.message.isWaiting()) ui.message.advance();
      host.update(1 / 60.);
      if (seen) seen();
      // pump comes first and runs in every frame, even when the host is busy. The sequence is
      // updated last, if both let it. The intro may go on during its own animations, while the
      // others wait for the host. 4999 frames without an end give 0.
      if (screen.pump() && (&sequence == &intro || !host.busy()) && sequence.update()) return frame;
    }
    return 0;
  }
  // Turns the picture into a short text: the position, then "!" if the creature is moved, scaled
  // or darkened, then "+" for a visible healthbox. "1+ " means that just the foe is there, in its
  // place.
  std::string standing() const {
    std::string all;
    for (int position = 0; position < 4; ++position)
      if (const BattlerPresent& who = vm.present[size_t(position)]; !who.hidden())
        all += std::to_string(position) + (who.ox == 0 && who.oy == 0 && who.scale == 1 && who.darken == 0 ? "" : "!") +
               (vm.stage.healthbox[size_t(position)].visible ? "+" : "") + " ";
    return all;
  }
};

TEST(Entrances, EveryBattleOpensAsItIsTold) {
  const struct {
    const char* kind;
    std::function<void(Gen3BattleState&)> make;
    const char* standing;
  } CASES[] = {{"wild", [](Gen3BattleState& st) { st.wild = true; }, "0+ 1+ "},
               {"ghost",
                [](Gen3BattleState& st) {
                  st.wild = true;
                  st.ghostBattle = true;
                  st.ghostUnveiled = true;
                },
                "0+ 1+ "},
               {"safari",
                [](Gen3BattleState& st) {
                  st.wild = true;
                  st.safari = true;
                },
                "1+ "},
               {"lesson",
                [](Gen3BattleState& st) {
                  st.wild = true;
                  st.oldManTutorial = true;
                },
                "1+ "},
               {"trainer", [](Gen3BattleState&) {}, "0+ 1+ "},
               {"two", [](Gen3BattleState& st) { st.isDouble = true; }, "0+ 1+ 2+ 3+ "},
               {"one of two", [](Gen3BattleState& st) { st.absent[3] = true; }, "0+ 1+ 2+ "}};
  for (const auto& one : CASES) {
    SCOPED_TRACE(one.kind);
    // kind is a plain char pointer, so it needs the string_view for ends_with. Both cases that end
    // in "two" start with four creatures.
    WatchedBattle fight(std::string_view(one.kind).ends_with("two"));
    one.make(*fight.st);
    ASSERT_TRUE(fight.intro.begin(*fight.st));
    EXPECT_TRUE(fight.vm.stage.win0);
    // The scenery in front runs up to frame 154, so a shorter opening would have cut it off. It
    // also fails if watch gives up with 0.
    EXPECT_GT(fight.watch(fight.intro), 154);
    EXPECT_EQ(fight.standing(), one.standing);
    // Whatever the opening used must be put away again: the window, both trays and the shift of
    // the player's background.
    EXPECT_FALSE(fight.vm.stage.win0 || fight.vm.stage.enemyBar.visible || fight.vm.stage.playerBar.visible);
    EXPECT_EQ(fight.vm.stage.playerBgOx, 0);
    EXPECT_EQ(fight.screen.log, openingLines(*fight.game, *fight.st));
  }
}

TEST(Entrances, ChangesAreTheSameWatchedOrNot) {
  using Begin = std::function<bool(SwitchSeq&, Adapter&, SwitchSeq::Options)>;
  const struct {
    const char* what;
    bool four;
    Begin begin;
  } CASES[] = {
      {"called back", false,
       [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) {
         how.withdraw = true;
         return to.beginSwitch(a, 0, 2, std::move(how));
       }},
      {"fell", false, [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) { return to.beginSwitch(a, 1, 2, std::move(how)); }},
      {"both", false, [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) { return to.beginShiftSwitch(a, 2, 2, std::move(how)); }},
      {"beside another", true, [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) { return to.beginSwitch(a, 2, 3, std::move(how)); }},
      {"a lesson", false, [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) { return to.beginCatchTutorialThrow(a, std::move(how)); }},
      {"two lose", false, [](SwitchSeq& to, Adapter& a, SwitchSeq::Options how) {
         how.loseText = "Oh.";
         how.trainerB = make<BattleTrainer>();
         return to.beginTrainerSlideIn(a, std::move(how));
       }}};
  for (const auto& one : CASES) {
    SCOPED_TRACE(one.what);
    std::vector<std::string> said[2], hp[2];
    // The same case runs twice on a new battle each time, first quiet and then watched, so neither
    // run sees what the other changed.
    for (int watched : {0, 1}) {
      WatchedBattle fight(one.four);
      // With spikes on both sides an entrance can hurt, which makes the HP worth comparing. The
      // count is set in the side's field and in its hazards.
      for (BattleSide* side : {fight.st->playerSide.get(), fight.st->enemySide.get()}) {
        side->spikes = 3;
        side->hazards->set("spikes", 3);
      }
      int ends = 0;
      const SwitchSeq::Options how{.say = [&](const std::string& text, const SayOptions&) { fight.screen.push(text, {}); },
                                   .done = [&] { ++ends; }};
      // The return value tells whether anything is left to watch: false from the quiet version,
      // which is done by now, and true from the shown one.
      EXPECT_EQ(one.begin(watched ? static_cast<SwitchSeq&>(fight.switches) : fight.told.switches, fight.adapter, how), bool(watched));
      if (watched) {
        EXPECT_GT(fight.watch(fight.switches), 30);
      }
      // done may be called neither twice nor not at all, whichever way was taken.
      EXPECT_EQ(ends, 1);
      said[watched] = fight.screen.log;
      for (int position : {0, 1, 2, 3})
        if (const Gen3Battler* who = fight.st->at(position))
          hp[watched].push_back(std::to_string(*who->partyIndex) + ":" + toText(Adapter::hp(who)));
    }
    EXPECT_EQ(said[1], said[0]);
    EXPECT_EQ(hp[1], hp[0]);
    // Guards the comparison above, which two silent runs would pass too.
    EXPECT_FALSE(said[0].empty());
  }
}

// A move drives one creature away and drags another out.
TEST(Entrances, WhoIsDraggedOutComesFromHisBall) {
  WatchedBattle fight;
  // The opening is skipped, so both sides are made visible here; otherwise standing would have
  // nobody to start from.
  for (size_t position : {0, 1}) fight.vm.present[position].visible = fight.vm.stage.healthbox[position].visible = true;
  // performSwitch runs first and its events are collected. Showing them comes later, so the
  // sequencer works from the list and not from the switch itself.
  std::vector<BattleEvent> events = captureEvents(fight.adapter, [&] { performSwitch(fight.adapter, 1, 2, {.reason = "roar"}); });
  events.push_back({.kind = BattleEvent::Kind::Msg, .text = "dragged out"});
  fight.events.beginEvents(events, [&](const std::string& text, const SayOptions&) { fight.screen.pushTimed(text, 64, {}); });
  bool balls = false;
  // Checked in every frame, because a ball that came and went leaves no trace in the final
  // picture.
  fight.seen = [&] { balls |= fight.vm.stage.balls[1] && fight.vm.stage.balls[1]->visible; };
  EXPECT_GT(fight.watch(fight.events), 100);
  EXPECT_TRUE(balls);
  EXPECT_EQ(fight.standing(), "0+ 1+ ");
  EXPECT_EQ(fight.screen.log, std::vector<std::string>{"dragged out"});
}

TEST(Entrances, WhoMovesKeepsTheColourOfHisBall) {
  WatchedBattle fight;
  DezAnim dance(table(), &fight.game->tasks);
  fight.game->dezAnim = &dance;
  // This refers to the tint itself, not to a copy, so the check below sees whether starting the
  // motion has cleared it. An empty tint is compared as a default Blend.
  std::optional<Blend>& colour = fight.vm.present[0].ballTint;
  colour = Blend{9, 31};
  fight.out.motions.start(*fight.st, 0);
  fight.game->tasks.tick();
  EXPECT_EQ(colour.value_or(Blend{}).coeff, 9);
  // dance is a local declared after fight and goes away first, so the motions are stopped before
  // that.
  fight.out.motions.reset();
}

// The screen closes while a creature is on its way: it arrives all the same.
TEST(Entrances, WhoIsOnHisWayArrives) {
  // Each number is how many frames the switch gets before the screen closes.
  for (int frames : {1, 8, 20, 45, 60}) {
    WatchedBattle fight;
    bool done = false;
    fight.switches.beginSwitch(fight.adapter, 0, 2, {.done = [&] { done = true; }, .withdraw = true});
    for (int i = 0; i < frames; ++i) {
      fight.game->tasks.tick();
      fight.ui.message.tick();
      // No time passes for the host, and no line is pressed away. The switch must therefore still
      // be under way after 60 frames, as the check for done demands.
      fight.host.update(0);
      if (!fight.host.busy() && fight.screen.pump()) fight.switches.update();
    }
    EXPECT_FALSE(done);
    // Screen and host are both reset, and the screen is bound again before the updates. From here
    // the sequence is called directly, without asking pump or the host, and may take five calls at
    // most.
    fight.screen.reset(true);
    fight.screen.bind(&fight.adapter);
    fight.host.reset(true, false);
    for (int i = 0; i < 5 && !done; ++i) fight.switches.update();
    EXPECT_TRUE(done) << frames;
    EXPECT_EQ(fight.at(0).partyIndex, 2);
  }
}

// The player's words depend on the battle: on the foe's losses while the creature was there, and on the HP it has left.
TEST(Entrances, WordsFollowTheFight) {
  // Returns the scale in place of a sentence, so each row can name the expected step as a number.
  struct : BattleTexts {
    std::string get(std::string_view, const Gen3BattleState&, const BattleTextFill& fill) override { return toText(*fill.hpScale); }
  } scales;
  WatchedBattle fight;
  BattleEnv env{.creatures = fight.kivvet,
                .moves = fight.moves,
                .texts = scales,
                .mods = fight.game->runtime,
                .local = fight.local,
                .cosmetic = fight.game->cosmetic(),
                .profile = BattleProfile::of("brakken")};
  fight.st->env = &env;
  fight.at(1).dez->maxHp = 100;
  // The foe has 100 HP at most. back counts what it lost since stamp: 71 left is a loss of 29 and
  // gives 1, 70 left gives 2, 30 left gives 3. in looks at what is left: 69 gives 1, 39 gives 2, 9
  // gives 3. At 0 in falls back to 0, and so does back when the stamp is above the maximum.
  const struct {
    int stamp, hp;
    const char *back, *in;
  } ROWS[] = {{100, 100, "0", "0"}, {100, 71, "1", "0"}, {100, 70, "2", "0"}, {100, 69, "2", "1"}, {100, 39, "2", "2"},
              {100, 31, "2", "2"},  {100, 30, "3", "2"}, {100, 9, "3", "3"},  {100, 0, "3", "0"},  {300, 100, "0", "0"}};
  for (const auto& row : ROWS) {
    fight.st->hpOnSwitchout[1] = row.stamp;
    fight.at(1).dez->hp = row.hp;
    EXPECT_EQ(returnText(*fight.st, 0), row.back) << row.hp;
    EXPECT_EQ(switchInText(*fight.st, 0), row.in) << row.hp;
  }
}

TEST(Entrances, TraysRollAsOnTheHandheld) {
  WatchedBattle fight;
  PartyTrays trays(*fight.game, fight.vm);
  fight.st->trainerPartySize = 2;
  fight.at(0).dez->status = "PSN";
  fight.at(1).dez->status = "PSN";
  // Without HP the foe counts as fainted, although it is poisoned as well.
  fight.at(1).dez->hp = 0;
  const PartyTrays::Looks own = PartyTrays::looksOf(*fight.st, Side::Player), foes = PartyTrays::looksOf(*fight.st, Side::Enemy);
  using enum SmallBall;
  EXPECT_EQ(own, (PartyTrays::Looks{Status, Ok, Empty, Empty, Empty, Empty}));
  // The foe's places are filled from the right, so its first creature is the last entry.
  EXPECT_EQ(foes, (PartyTrays::Looks{Empty, Empty, Empty, Empty, Ok, Faint}));

  trays.show(Side::Player, own);
  trays.show(Side::Enemy, foes);
  // Ticks until the ball in this slot has no offset left and returns the frames used. Past 90 it
  // gives up, so a ball that never lands fails the check and does not hang the test.
  const auto landing = [&](const BattleStage::PartyBar& bar, size_t slot) {
    for (int frame = 1;; ++frame) {
      fight.game->tasks.tick();
      if (bar.balls[slot].ox == 0 || frame > 90) return frame;
    }
  };
  BattleStage& stage = fight.vm.stage;
  EXPECT_EQ(landing(stage.playerBar, 0), 19);
  // The differences continue one clock: the foe's first ball lands 7 frames after the player's,
  // and so does its last, at 61 after 54. Each tray needs 35 frames from its first ball to its
  // last.
  EXPECT_EQ(landing(stage.enemyBar, 5), 26 - 19);
  EXPECT_EQ(landing(stage.playerBar, 5), 54 - 26);
  EXPECT_EQ(landing(stage.enemyBar, 0), 61 - 54);
  trays.hide(Side::Player);
  // The loop ticks 31 times; the bar goes with the tick after it.
  for (int frame = 1; frame < 32; ++frame) fight.game->tasks.tick();
  EXPECT_TRUE(stage.playerBar.visible);
  fight.game->tasks.tick();
  EXPECT_FALSE(stage.playerBar.visible);
}

TEST(Entrances, TheSceneOpensRowByRow) {
  // The window opens from the middle. Up to frame 33 each edge moves one row a frame, 80 - 32 = 48
  // at the top; after that it moves four, so eleven more frames bring 44 down to 0.
  const std::tuple<int, int, int> ROWS[] = {{0, 80, 80}, {1, 80, 81}, {33, 48, 113}, {34, 44, 117}, {44, 4, 157}, {45, 0, 161}};
  for (const auto& [frame, top, bottom] : ROWS) EXPECT_EQ(opening::win0Rows(frame), std::pair(top, bottom));
  const opening::Entry water{2, 4}, grass{1, 0}, tall{1, 1}, hall{3, 9};
  // Water goes up by 16 and comes back to where it was, while grass is still moved at frame 121.
  EXPECT_EQ(opening::entryAt(water, 1)->y, 0);
  EXPECT_EQ(opening::entryAt(water, 46)->y, -16);
  EXPECT_EQ(opening::entryAt(water, 76)->y, 0);
  EXPECT_EQ(opening::entryAt(tall, 106)->y, -80);
  EXPECT_EQ(opening::entryAt(grass, 121)->y, -55);
  EXPECT_GT(opening::entryAt(hall, 108)->alpha, 0);
  EXPECT_EQ(opening::entryAt(hall, 109)->alpha, 0);
  // At 154 there is no entry any more, which is the bound the openings above are measured against.
  EXPECT_FALSE(opening::entryAt(grass, 154));
}

}  // namespace gen3
