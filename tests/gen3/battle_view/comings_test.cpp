// Creatures that come and go are shown doing so; without watching, the lines and the battlers are the same.
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/battle/ring.hpp"
#include "gen3/battle_view/anim_seq.hpp"
#include "gen3/battle_view/intro.hpp"
#include "gen3/battle_view/switches.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Plays openings, switches and replayed events frame by frame and compares the outcome with the
// same battle told without pictures. The fixture holds both ways: the shown sequences, and the
// quiet ones behind told. A test begins a sequence and hands it to watch, which ticks tasks,
// messages and animations and updates the sequence when nothing holds it up. standing then sums up
// who is in sight, and the screen's log gives the lines that were said. The later tests look at
// smaller parts: ball colours, interrupted switches, the choice of words, party trays and the
// opening's timing.
struct Lawn : tests::BattleFixture {
  explicit Lawn(bool four = false) : BattleFixture("brakken") {
    for (int position : {2, 3})
      if (four) enter(position, 9, 20, {33});
    // The waiting creature goes to slot 2, or to slot 3 when four fight, because the partner then
    // has slot 2.
    for (int position : {0, 1}) {  // and another one that waits
      const Ref<Creature> dez = at(position).dez->copy();
      dez->species = 11;
      (position ? st->foeParty : st->playerParty)->set(four ? 3 : 2, dez);
    }
    game->options = table({{"game3", table({{"textSpeed", 2}})}});
    screen.reset(false), screen.bind(&adapter);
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
  Presentation told = quiet.faces();
  SendOut out{*game, screen, host, launcher};
  IntroShow intro{*game, host, launcher, out, [] { return "grass"; }};
  // events is declared after switches and does not exist yet at this point. The two refer to each
  // other, so switches must not use it before the fixture is complete.
  SwitchShow switches{*game, screen, host, out, told.switches, events};
  AnimSequencer events{*game, screen, host, launcher, switches};

  std::function<void()> seen;
  int watch(Sequence& sequence) {  // as a battle does it, with patient presses → number of frames
    for (int frame = 1; frame < 5000; ++frame) {
      ++game->logicStep;
      game->tasks.tick();
      ui.message.tick();
      if (ui.message.isWaiting()) ui.message.advance();
      host.update(1 / 60.);
      if (seen) seen();
      // The order of the checks matters: a sequence is not updated while a line holds the battle
      // up, nor while an animation runs. The intro is the exception and goes on while the host is
      // busy. A result of 0 means the sequence never ended, so the EXPECT_GT checks catch that
      // too.
      if (screen.pump() && (&sequence == &intro || !host.busy()) && sequence.update()) return frame;
    }
    return 0;
  }
  // Lists who is in sight by position, with "!" if out of place, scaled or darkened and "+" if the
  // healthbox shows. "0+ 1+ " is two creatures at rest, each with its box.
  std::string standing() const {
    std::string all;
    for (int position = 0; position < 4; ++position)
      if (const BattlerPresent& who = vm.present[size_t(position)]; !who.hidden())
        all += std::to_string(position) + (who.ox == 0 && who.oy == 0 && who.scale == 1 && who.darken == 0 ? "" : "!") +
               (vm.stage.healthbox[size_t(position)].visible ? "+" : "") + " ";
    return all;
  }
};

TEST(Comings, EveryBattleOpensAsItIsTold) {
  const struct {
    const char* kind;
    std::function<void(Gen3BattleState&)> make;
    const char* standing;
  } CASES[] = {{"wild", [](Gen3BattleState& st) { st.wild = true; }, "0+ 1+ "},
               {"ghost", [](Gen3BattleState& st) { st.wild = true, st.ghostBattle = true, st.ghostUnveiled = true; }, "0+ 1+ "},
               {"safari", [](Gen3BattleState& st) { st.wild = true, st.safari = true; }, "1+ "},
               {"lesson", [](Gen3BattleState& st) { st.wild = true, st.oldManTutorial = true; }, "1+ "},
               {"trainer", [](Gen3BattleState&) {}, "0+ 1+ "},
               {"two", [](Gen3BattleState& st) { st.isDouble = true; }, "0+ 1+ 2+ 3+ "},
               {"one of two", [](Gen3BattleState& st) { st.absent[3] = true; }, "0+ 1+ 2+ "}};
  for (const auto& one : CASES) {
    SCOPED_TRACE(one.kind);
    // "two" and "one of two" both end this way and get four creatures; the second then marks
    // position 3 as absent.
    Lawn lawn(std::string_view(one.kind).ends_with("two"));
    one.make(*lawn.st);
    ASSERT_TRUE(lawn.intro.begin(*lawn.st));
    EXPECT_TRUE(lawn.vm.stage.win0);
    // 154 is the frame at which the grass in front has no more entry, as the last test shows, so
    // the opening must outlast it.
    EXPECT_GT(lawn.watch(lawn.intro), 154);
    EXPECT_EQ(lawn.standing(), one.standing);
    EXPECT_FALSE(lawn.vm.stage.win0 || lawn.vm.stage.enemyBar.visible || lawn.vm.stage.playerBar.visible);
    EXPECT_EQ(lawn.vm.stage.playerBgOx, 0);
    EXPECT_EQ(lawn.screen.log, openingLines(*lawn.game, *lawn.st));
  }
}

TEST(Comings, ChangesAreTheSameWatchedOrNot) {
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
         how.loseText = "Oh.", how.trainerB = make<BattleTrainer>();
         return to.beginTrainerSlideIn(a, std::move(how));
       }}};
  for (const auto& one : CASES) {
    SCOPED_TRACE(one.what);
    std::vector<std::string> said[2], hp[2];
    for (int watched : {0, 1}) {
      Lawn lawn(one.four);
      // Spikes lie on both sides, so coming in can cost HP, and the comparison below would notice
      // if one way left that out.
      for (BattleSide* side : {lawn.st->playerSide.get(), lawn.st->enemySide.get()}) side->spikes = 3, side->hazards->set("spikes", 3);
      int ends = 0;
      const SwitchSeq::Options how{.say = [&](const std::string& text, const SayOptions&) { lawn.screen.push(text, {}); },
                                   .done = [&] { ++ends; }};
      // The quiet way finishes within the call and returns false. The shown way returns true and
      // needs watch to carry it to its end. In both, done must be called exactly once.
      EXPECT_EQ(one.begin(watched ? static_cast<SwitchSeq&>(lawn.switches) : lawn.told.switches, lawn.adapter, how), bool(watched));
      if (watched) {
        EXPECT_GT(lawn.watch(lawn.switches), 30);
      }
      EXPECT_EQ(ends, 1);
      said[watched] = lawn.screen.log;
      for (int position : {0, 1, 2, 3})
        if (const Gen3Battler* who = lawn.st->at(position))
          hp[watched].push_back(std::to_string(*who->partyIndex) + ":" + toText(Adapter::hp(who)));
    }
    EXPECT_EQ(said[1], said[0]);
    EXPECT_EQ(hp[1], hp[0]);
    // Two empty logs would be equal as well, so something must have been said.
    EXPECT_FALSE(said[0].empty());
  }
}

// A move drives one creature away and drags another out.
TEST(Comings, WhoIsDraggedOutComesFromHisBall) {
  Lawn lawn;
  // No intro has run here, so both creatures and their boxes are put in sight by hand.
  for (size_t position : {0, 1}) lawn.vm.present[position].visible = lawn.vm.stage.healthbox[position].visible = true;
  // The switch is carried out while its events are captured; the sequencer then shows them
  // afterwards, with a line added at the end.
  std::vector<BattleEvent> events = capture(lawn.adapter, [&] { performSwitch(lawn.adapter, 1, 2, {.reason = "roar"}); });
  events.push_back({.kind = BattleEvent::Kind::Msg, .text = "dragged out"});
  lawn.events.beginEvents(events, [&](const std::string& text, const SayOptions&) { lawn.screen.pushTimed(text, 64, {}); });
  bool balls = false;
  // The ball is gone again by the end, so it is looked for in every frame. The pointer is tested
  // first because there may be no ball yet.
  lawn.seen = [&] { balls |= lawn.vm.stage.balls[1] && lawn.vm.stage.balls[1]->visible; };
  EXPECT_GT(lawn.watch(lawn.events), 100);
  EXPECT_TRUE(balls);
  EXPECT_EQ(lawn.standing(), "0+ 1+ ");
  EXPECT_EQ(lawn.screen.log, std::vector<std::string>{"dragged out"});
}

TEST(Comings, WhoMovesKeepsTheColourOfHisBall) {
  Lawn lawn;
  DezAnim dance(table(), &lawn.game->tasks);
  lawn.game->dezAnim = &dance;
  std::optional<Blend>& colour = lawn.vm.present[0].ballTint;
  colour = Blend{9, 31};
  lawn.out.motions.start(*lawn.st, 0);
  lawn.game->tasks.tick();
  EXPECT_EQ(colour.value_or(Blend{}).coeff, 9);
  // dance is destroyed before lawn, so the motions are reset while it still exists.
  lawn.out.motions.reset();
}

// The screen closes while a creature is on its way: it arrives all the same.
TEST(Comings, WhoIsOnHisWayArrives) {
  // The switch is broken off at different points, early and late, and none of them may leave the
  // place half changed.
  for (int frames : {1, 8, 20, 45, 60}) {
    Lawn lawn;
    bool done = false;
    lawn.switches.beginSwitch(lawn.adapter, 0, 2, {.done = [&] { done = true; }, .withdraw = true});
    for (int i = 0; i < frames; ++i) {
      lawn.game->tasks.tick(), lawn.ui.message.tick(), lawn.host.update(0);
      if (!lawn.host.busy() && lawn.screen.pump()) lawn.switches.update();
    }
    EXPECT_FALSE(done);
    // After the reset no task is ticked and no press made: a few bare updates must be enough to
    // finish the switch and call done.
    lawn.screen.reset(true), lawn.screen.bind(&lawn.adapter), lawn.host.reset(true, false);
    for (int i = 0; i < 5 && !done; ++i) lawn.switches.update();
    EXPECT_TRUE(done) << frames;
    EXPECT_EQ(lawn.at(0).partyIndex, 2);
  }
}

// The player's words depend on the battle: on the foe's losses while the creature was there, and on the HP it has left.
TEST(Comings, WordsFollowTheFight) {
  // The text is replaced by the scale it would be chosen by, so the rows below can compare plain
  // numbers.
  struct : BattleTexts {
    std::string get(std::string_view, const Gen3BattleState&, const BattleTextFill& fill) override { return toText(*fill.hpScale); }
  } scales;
  Lawn lawn;
  BattleEnv env{.creatures = lawn.kivvet,
                .moves = lawn.moves,
                .texts = scales,
                .mods = lawn.game->runtime,
                .local = lawn.local,
                .cosmetic = lawn.game->cosmetic(),
                .profile = BattleProfile::of("brakken")};
  lawn.st->env = &env;
  lawn.at(1).dez->maxHp = 100;
  // With a maximum of 100, back follows the loss since the stamp: 29 gives 1, 30 gives 2, and 70
  // gives 3. in follows what is left: 70 gives 0, 69 gives 1, 39 gives 2, 9 gives 3, and 0 gives 0
  // again. In the last row the stamp is above the maximum.
  const struct {
    int stamp, hp;
    const char *back, *in;
  } ROWS[] = {{100, 100, "0", "0"}, {100, 71, "1", "0"}, {100, 70, "2", "0"}, {100, 69, "2", "1"}, {100, 39, "2", "2"},
              {100, 31, "2", "2"},  {100, 30, "3", "2"}, {100, 9, "3", "3"},  {100, 0, "3", "0"},  {300, 100, "0", "0"}};
  for (const auto& row : ROWS) {
    lawn.st->hpOnSwitchout[1] = row.stamp, lawn.at(1).dez->hp = row.hp;
    EXPECT_EQ(returnText(*lawn.st, 0), row.back) << row.hp;
    EXPECT_EQ(switchInText(*lawn.st, 0), row.in) << row.hp;
  }
}

TEST(Comings, TraysRollAsOnTheHandheld) {
  Lawn lawn;
  PartyTrays trays(*lawn.game, lawn.vm);
  lawn.st->trainerPartySize = 2;
  // The foe is both poisoned and without HP, and fainting comes before the status in the tray.
  lawn.at(0).dez->status = "PSN", lawn.at(1).dez->status = "PSN", lawn.at(1).dez->hp = 0;
  const PartyTrays::Looks own = PartyTrays::looksOf(*lawn.st, Side::Player), foes = PartyTrays::looksOf(*lawn.st, Side::Enemy);
  using enum SmallBall;
  EXPECT_EQ(own, (PartyTrays::Looks{Status, Ok, Empty, Empty, Empty, Empty}));
  // The foe's tray is mirrored: the first creature is at the right end, the empty places on the
  // left.
  EXPECT_EQ(foes, (PartyTrays::Looks{Empty, Empty, Empty, Empty, Ok, Faint}));

  trays.show(Side::Player, own), trays.show(Side::Enemy, foes);
  const auto landing = [&](const BattleStage::PartyBar& bar, size_t slot) {
    for (int frame = 1;; ++frame) {
      lawn.game->tasks.tick();
      if (bar.balls[slot].ox == 0 || frame > 90) return frame;
    }
  };
  BattleStage& stage = lawn.vm.stage;
  // landing goes on ticking from where the last call stopped, so each later value is a difference.
  // Counted from the start, the balls land at 19, 26, 54 and 61.
  EXPECT_EQ(landing(stage.playerBar, 0), 19);
  EXPECT_EQ(landing(stage.enemyBar, 5), 26 - 19);
  EXPECT_EQ(landing(stage.playerBar, 5), 54 - 26);
  EXPECT_EQ(landing(stage.enemyBar, 0), 61 - 54);
  trays.hide(Side::Player);
  // These are 31 ticks, after which the bar must still be there; the 32nd takes it away.
  for (int frame = 1; frame < 32; ++frame) lawn.game->tasks.tick();
  EXPECT_TRUE(stage.playerBar.visible);
  lawn.game->tasks.tick();
  EXPECT_FALSE(stage.playerBar.visible);
}

TEST(Comings, TheSceneOpensRowByRow) {
  // The gap grows by one row a frame at either edge up to frame 33, then by four: 48 and 113
  // become 44 and 117, and eleven frames later 0 and 161.
  const std::tuple<int, int, int> ROWS[] = {{0, 80, 80}, {1, 80, 81}, {33, 48, 113}, {34, 44, 117}, {44, 4, 157}, {45, 0, 161}};
  for (const auto& [frame, top, bottom] : ROWS) EXPECT_EQ(opening::win0Rows(frame), std::pair(top, bottom));
  const opening::Entry water{2, 4}, grass{1, 0}, tall{1, 1}, hall{3, 9};
  EXPECT_EQ(opening::entryAt(water, 1)->y, 0);
  EXPECT_EQ(opening::entryAt(water, 46)->y, -16);
  EXPECT_EQ(opening::entryAt(water, 76)->y, 0);
  EXPECT_EQ(opening::entryAt(tall, 106)->y, -80);
  EXPECT_EQ(opening::entryAt(grass, 121)->y, -55);
  // The hall fades where the others move; 108 is its last visible frame.
  EXPECT_GT(opening::entryAt(hall, 108)->alpha, 0);
  EXPECT_EQ(opening::entryAt(hall, 109)->alpha, 0);
  EXPECT_FALSE(opening::entryAt(grass, 154));
}

}  // namespace gen3
