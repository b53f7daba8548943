// The events of a turn are shown in their order, and each lasts as long as it should.
#include "gen3/battle_view/anim_seq.hpp"

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

using Kind = BattleEvent::Kind;

// The id serves as the text too, so a test can recognize the line on the screen by its id.
static BattleEvent line(std::string id) { return {.kind = Kind::Msg, .text = id, .id = id}; }

// Writes the steps as one line of words, so that a failure shows the whole order at once. A blow
// carries its effectiveness, a pause its frames, and a step with HP that number: "enter20".
static std::string written(std::span<const BattleEvent> events, double effectiveness = 1) {
  // Indexed by the step's kind, so the words must stand in the order of that enum.
  static constexpr const char* NAMES[] = {"line", "pause", "move", "anim", "blow", "bar", "cry", "faint", "leave", "enter", "icon", "item"};
  std::string all;
  for (const SeqStep& step : buildSteps(events, effectiveness)) {
    all += (all.empty() ? "" : " ") + std::string(NAMES[step.kind]);
    if (step.kind == SeqStep::HitEffect) all += toText(step.effectiveness);
    if (step.kind == SeqStep::Pause) all += std::to_string(step.frames);
    if (step.hp) all += std::to_string(*step.hp);
  }
  return all;
}

TEST(AnimSeq, StepsFollowFromEvents) {
  const BattleEvent move{.kind = Kind::Move, .moveId = 33, .attackerId = 0, .targetId = 1};
  const BattleEvent hit{.kind = Kind::Hit, .battler = 1, .from = 20, .to = 12, .maxHp = 30};
  const BattleEvent hp{.kind = Kind::Hp, .battler = 1, .from = 12, .to = 10, .maxHp = 30};
  const BattleEvent sick{.kind = Kind::StatusApply, .battler = 1, .status = "PSN"};
  const BattleEvent out{.kind = Kind::Switch, .battler = 1, .from = 1, .to = 2, .reason = "roar"};
  // The same switch for another reason: here the line is told between leaving and entering.
  BattleEvent passed = out;
  passed.reason = "baton_pass";
  // In the cases with a switch, whoever enters shows the HP from which his first bar starts: the
  // hit's 20 gives enter20, the later loss from 12 gives enter12.
  const struct {
    const char* why;
    std::vector<BattleEvent> events;
    const char* steps;
  } CASES[] = {
      {"twice as hard, and the second of two hits as usual",
       {line("sText_AttackerUsedX"), move, hit, hit},
       "line move blow2 bar blow1 bar"},
      {"missed before anything was seen", {line("a"), line("STRINGID_ATTACKMISSED")}, "line pause32 line"},
      {"missed afterwards", {line("a"), move, line("STRINGID_ATTACKMISSED")}, "line move line"},
      {"the doll was hit", {move, line("STRINGID_SUBSTITUTEDAMAGED")}, "move blow2 line"},
      {"confused", {line("STRINGID_ITHURTCONFUSION"), hp}, "line blow1 bar"},
      {"the icon changes when it was said", {move, sick, line("x")}, "move line icon"},
      {"or before the next blow", {sick, hp}, "icon bar"},
      {"or at the end", {sick}, "icon"},
      {"fainted", {{.kind = Kind::Faint, .battler = 1}}, "cry pause64 faint"},
      {"who comes in shows what he came with", {out, hit}, "leave enter20 blow1 bar"},
      {"he is spoken of first", {passed, line("x"), hp}, "leave line enter12 bar"},
      {"a thing is heard before it is told of", {{.kind = Kind::ItemUse}, line("x")}, "item line"},
      {"nothing to see", {{.kind = Kind::Stage}, {.kind = Kind::End}}, ""},
  };
  // Each case is told an effectiveness of 2, but only the first blow after a move takes it. The
  // second hit, a blow out of confusion and one without a move stay at 1.
  for (const auto& one : CASES) EXPECT_EQ(written(one.events, 2), one.steps) << one.why;
}

// The whole chain from events to screen, without a window: the sequencer hands lines to the screen
// and pictures to the launcher and the host. Members hold references to those above them, so their
// order matters.
struct Stage : tests::BattleFixture {
  Stage() : BattleFixture("brakken") {
    screen.reset(false);
    screen.bind(&adapter);
    host.reset(false, false);
    for (int position : {0, 1}) vm.present[size_t(position)].visible = true;
    game->options = table({{"game3", table({{"textSpeed", 2}})}});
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
  AnimSequencer events{*game, screen, host, launcher, quiet.faces().switches};

  // A line stays for 64 frames unless its options name another wait.
  Say say() {
    return [this](const std::string& text, const SayOptions& how) { screen.pushTimed(text, how.wait.value_or(64), {}); };
  }
  bool step() {  // as a battle does it: true when all has been shown
    ++game->logicStep;
    game->tasks.tick();
    ui.message.tick();
    host.update(1 / 60.);
    // The order of the three matters: while a bar or picture is busy the text stands still, and
    // the next event is taken up only when the text is through as well.
    return !host.busy() && screen.pump() && events.update();
  }
};

TEST(AnimSeq, ABlowIsSeenFromItsLineToItsLastPixel) {
  Stage s;
  // Needs a value before the first step, because the loop reads it without asking whether it is
  // there.
  s.vm.present[1].displayHp = 30;
  s.events.beginEvents({line("hit"), {.kind = Kind::Hit, .battler = 1, .from = 30, .to = 20, .maxHp = 30}}, s.say());
  int before = 0, blinks = 0, falls = 0;
  bool over = false;
  for (int i = 0; i < 600 && !over; ++i) {
    over = s.step();
    if (s.vm.present[1].blinkHidden) ++blinks;
    const float hp = *s.vm.present[1].displayHp;
    if (hp == 30 && !blinks) ++before;
    if (hp < 30 && hp > 20) ++falls;
  }
  EXPECT_TRUE(over);
  EXPECT_GT(before, 64) << "the line is read first";
  EXPECT_EQ(blinks, 16);
  // The bar takes 14 frames from 30 to 20, and the last of them already shows 20, so 13 lie
  // strictly between.
  EXPECT_EQ(falls, 13);
  EXPECT_EQ(s.vm.present[1].displayHp, 20);
  EXPECT_FALSE(s.events.busy());
}

// What scripts may ask about the battle.
TEST(AnimSeq, AScriptKnowsTheDollThatStepsAsideAndTheFoesTemper) {
  Stage s;
  s.st->at(0)->substituteHP = 10;
  s.st->safariReaction = 2;
  // The doll is set twice: its HP in the battle's state and, here, its picture on the screen. The
  // test is about the moment when the two differ.
  s.host.setSubstitute(0, true);
  s.events.beginEvents({{.kind = Kind::Anim, .anim = "special", .name = "SUBSTITUTE_TO_DEZ", .attackerId = 0},
                        {.kind = Kind::Move, .moveId = 33, .power = 35, .attackerId = 0, .targetId = 1}},
                       s.say());
  // The power of 35 belongs to the move alone, so seeing it means that the move's launch has
  // replaced the one for the doll.
  for (int i = 0; i < 600 && s.vm.now.ctx.movePower != 35; ++i) s.step();
  // The screen no longer shows the doll, yet the script is told that he is behind one.
  EXPECT_TRUE(s.vm.now.ctx.behindSubstitute[0] && !s.vm.present[0].substitute);
  EXPECT_EQ(s.vm.now.ctx.safariReaction, 2);
}

TEST(AnimSeq, WhoHasSunkTakesNoPartInAnAnimation) {
  Stage s;
  s.st->at(1)->dez->hp = 0;
  s.launcher.makeLaunch(*s.st, 0, 1);
  // HP of 0 is not enough to be gone: what counts is whether his picture is still visible when the
  // launch is made.
  EXPECT_TRUE(s.vm.isThere(1)) << "he has yet to sink";
  s.vm.present[1].visible = false;
  s.launcher.makeLaunch(*s.st, 0, 1);
  EXPECT_FALSE(s.vm.isThere(1));
}

TEST(AnimSeq, EveryMoveAndEveryNameEnds) {
  Stage s;
  std::vector<BattleEvent> events;
  // Every seventh move from 1 to 351, which makes 51. Seven is odd, so the attacker changes sides
  // each time.
  for (int move = 1; move < 355; move += 7)
    events.push_back({.kind = Kind::Move, .moveId = move, .attackerId = move % 2, .targetId = 1 - move % 2});
  // The last name is unknown on purpose: it must end like the others.
  for (const char* name : {"STATS_CHANGE", "RAIN_CONTINUES", "ITEM_STEAL", "LEECH_SEED_DRAIN", "nobody knows it"})
    events.push_back({.kind = Kind::Anim, .anim = "general", .name = name, .attackerId = 0, .targetId = 1});
  for (const char* name : {"POISON", "CONFUSION"}) events.push_back({.kind = Kind::Anim, .anim = "status", .name = name, .attackerId = 1});
  s.events.beginEvents(events, s.say());
  int frames = 0;
  while (!s.step() && frames < 20000) ++frames;
  EXPECT_LT(frames, 20000);
  // The lower limit shows that the animations were played and not just skipped.
  EXPECT_GT(frames, 500);

  // The screen is gone: the remaining lines are still told, and nothing waits.
  s.events.beginEvents({line("one"), events[0], line("two")}, s.say());
  s.screen.reset(true);
  s.screen.bind(&s.adapter);
  s.host.reset(true, false);
  // One single call must be enough, with the move between the two lines passed over.
  EXPECT_TRUE(s.events.update());
  EXPECT_EQ(s.screen.log, (std::vector<std::string>{"one", "two"}));
}

}  // namespace gen3
