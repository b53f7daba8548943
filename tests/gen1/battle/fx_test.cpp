// What moves and hits do to the screen and the two pictures, and the low-health alarm.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/bench.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {
namespace {

using Kind = PictureFx::Kind;
using Shades = BattleFx::Shades;

// BROKEN has an entry in moveAnims but no seq, so it cannot start; its anim row asks for the shake
// and the flash that stand in.
constexpr const char* FX_DATA = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, spriteFront = "moss.png", spriteBack = "mossb.png", learnset = { {level=1,move="TACKLE"} } },
    SPARK = { name = "SPARK", dex = 2, types = {"FIRE"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, spriteFront = "spark.png", spriteBack = "sparkb.png", learnset = { {level=1,move="TACKLE"} } },
  },
  moves = { TACKLE = { id = "TACKLE", name = "TACKLE", type = "NORMAL", power = 40, pp = 35 }, BROKEN = { id = "BROKEN", anim = { shake = true, flash = true } } },
  battle_anims = { idEffects = {}, moveAnims = { BROKEN = {} } },
})";

struct FxFight : tests::Gen1Bench {
  Ref<BattleState> battle;
  // Borrowed from battle, which owns it, so it is valid only while battle is held.
  BattleFx* fx;
  FxFight() : Gen1Bench(FX_DATA) {
    chance.add({8, 8, 8, 8, 8, 8, 8, 8});
    game->save->child("party").append(Kivvet::make(game->data, "MOSS", 50, chance));
    battle = newWild(*game, "SPARK", 50);
    fx = battle->fx.get();
  }
  // Starts an animation that has only this effect, or none.
  void run(const std::string& effect, bool attackerIsPlayer = true, const std::string& name = "TACKLE") {
    // Replaces the stored animation of that name on each call, so effects can follow one another
    // under TACKLE. An empty effect gives an empty seq, which still starts and so still resets the
    // pictures.
    auto seq = list();
    if (!effect.empty()) seq->append(table({{"effect", effect}}));
    game->data->get("battle_anims")["moveAnims"].table()->set(std::string_view(name), table({{"seq", seq}}));
    ASSERT_TRUE(start(name, attackerIsPlayer));
  }
  bool start(const std::string& name, bool attackerIsPlayer = true) {
    AnimationRow row;
    row.anim = name;
    row.attackerIsPlayer = attackerIsPlayer;
    return fx->startAnimation(row);
  }
  void steps(int count) {
    for (; count > 0; --count) {
      // No battle loop runs here, so the battle's frame counter is moved by hand along with the
      // effects.
      ++battle->frame;
      fx->update();
    }
  }
  const PictureFx& player() { return fx->picFx(*battle->player); }
  const PictureFx& enemy() { return fx->picFx(*battle->enemy); }
};

}  // namespace

TEST(BattleFx, AFlashGoesBackToTheColoursInForce) {
  FxFight f;
  // This palette has no end of its own, so it is what the flash below must return to.
  f.run("SE_DARK_SCREEN_PALETTE");
  const Shades dark{3, 3, 2, 1};
  EXPECT_EQ(*f.fx->activeBgp(), dark);
  f.run("SE_DARK_SCREEN_FLASH");
  std::vector<Shades> seen;
  // Reads before stepping, so the first entry is the frame on which the flash starts. It lasts 4
  // frames, two with each set of shades.
  for (int i = 0; i < 5; ++i, f.steps(1)) seen.push_back(*f.fx->activeBgp());
  EXPECT_THAT(seen, testing::ElementsAre(Shades{3, 2, 1, 0}, Shades{3, 2, 1, 0}, Shades{0, 0, 0, 0}, Shades{0, 0, 0, 0}, dark));
  f.run("SE_RESET_SCREEN_PALETTE");
  EXPECT_FALSE(f.fx->activeBgp());
  f.run("SE_FLASH_SCREEN_LONG");
  EXPECT_EQ(*f.fx->activeBgp(), (Shades{0, 2, 3, 3}));
  int frames = 0;
  for (; f.fx->activeBgp(); f.steps(1)) ++frames;
  EXPECT_EQ(frames, 48);
}

TEST(BattleFx, BlowsShakeTheScreenAsLongAsTheQueueWaits) {
  struct Case {
    int type, frames, dx, dy;  // the first offset
  };
  // Only the first row names Case; the type of the others is deduced from it.
  for (auto [type, frames, dx, dy] : {Case{1, 48, 0, 8}, {2, 72, 8, 0}, {3, 48, 1, 0}, {5, 18, 2, 0}, {6, 24, 1, 0}}) {
    FxFight f;
    f.fx->applyHit({.animType = type});
    EXPECT_EQ(f.battle->waitFrames, frames);
    // The offset comes from update, so nothing moves before the first step.
    EXPECT_EQ(f.fx->shake(), std::pair(0, 0));
    f.steps(1);
    EXPECT_EQ(f.fx->shake(), std::pair(dx, dy)) << type;
    int last = 0;
    // i is the number of steps taken, so last is the final step with the screen displaced. The
    // shake may stop up to 4 frames before the wait is over, but not after it.
    for (int i = 1; i <= 80; ++i, f.steps(1))
      if (f.fx->shake() != std::pair(0, 0)) last = i;
    EXPECT_LE(last, frames) << type;
    EXPECT_GE(last, frames - 4) << type;
  }
  FxFight f;
  f.fx->applyHit({.animType = 4});
  EXPECT_EQ(f.battle->waitFrames, 0);  // there is no battler to blink
  f.fx->applyHit({.blink = f.battle->enemy});
  EXPECT_EQ(f.battle->waitFrames, 78);
  int away = 0;
  // Adds up the frames on which the picture is gone, going past 78 to catch a blink that does not
  // stop.
  for (int i = 0; i < 90; ++i, f.steps(1)) away += f.fx->blinksOff(*f.battle->enemy);
  EXPECT_EQ(away, 30);
  f.fx->applyHit({.blink = f.battle->player});
  EXPECT_EQ(f.battle->waitFrames, 48);
}

TEST(BattleFx, PicturesMoveAndStayAsTheEffectLeavesThem) {
  struct Case {
    const char* effect;
    int frames;
    bool hidden;
    int dx;
  };
  // frames is the exact length: one step before it the effect still runs, and on it the effect is
  // over. hidden and dx are what it leaves, such as a picture 32 to the left after the half slide.
  for (auto [effect, frames, hidden, dx] : {Case{"SE_SLIDE_DEZ_OFF", 24, true, 0},
                                            {"SE_SLIDE_DEZ_HALF_OFF", 19, false, -32},
                                            {"SE_SLIDE_DEZ_UP", 14, false, 0},
                                            {"SE_SLIDE_DEZ_DOWN", 21, true, 0},
                                            {"SE_SHAKE_BACK_AND_FORTH", 96, true, 0},
                                            {"SE_BOUNCE_UP_AND_DOWN", 105, false, 0},
                                            {"SE_SQUISH_DEZ_PIC", 24, true, 0},
                                            {"SE_BLINK_DEZ", 78, false, 0}}) {
    FxFight f;
    f.run(effect);
    f.steps(frames - 1);
    EXPECT_NE(f.player().kind, Kind::None) << effect;
    f.steps(1);
    EXPECT_EQ(f.player().kind, Kind::None) << effect;
    EXPECT_EQ(f.player().hidden, hidden) << effect;
    EXPECT_EQ(f.player().offset(true), std::pair(dx, 0)) << effect;
    f.run("");  // the next animation starts afresh
    EXPECT_TRUE(f.player().isVisible() && f.player().offset(true) == std::pair(0, 0)) << effect;
  }
  // The non-zero columns close in on the middle: three at t = 9, one at t = 15.
  PictureFx squeezed{.kind = Kind::Squish, .t = 9};
  EXPECT_THAT(squeezed.columns(), testing::ElementsAre(0, 0, 1, 2, 7, 0, 0));
  squeezed.t = 15;
  EXPECT_THAT(squeezed.columns(), testing::ElementsAre(0, 0, 0, 1, 0, 0, 0));
  EXPECT_FALSE((PictureFx{.kind = Kind::SlideUp, .t = 0}.isVisible()));
  EXPECT_EQ((PictureFx{.kind = Kind::SlideUp, .t = 13}.risen()), 7);
}

TEST(BattleFx, SomePicturesStayAwayThroughTheNextAnimation) {
  FxFight f;
  // The enemy attacks here, so its own picture goes. Unlike the effects in the test above, this
  // one still hides it after the next animation has started.
  f.run("SE_SLIDE_DEZ_DOWN_AND_HIDE", false);
  f.steps(19);
  f.run("");
  EXPECT_TRUE(f.enemy().hidden);
  f.run("SE_SHOW_ENEMY_DEZ_PIC");
  EXPECT_TRUE(f.enemy().isVisible());

  f.run("SE_HIDE_DEZ_PIC");
  // While invulnerable is set, the start of the other side's animation does not bring the picture
  // back.
  f.battle->player->invulnerable = true;
  f.run("", false);
  EXPECT_TRUE(f.player().hidden);
  f.battle->player->invulnerable.reset();
  f.run("", true, "DIG");  // shown again by the next animation
  EXPECT_TRUE(f.player().hidden);
  f.run("", false);
  EXPECT_FALSE(f.player().hidden);

  f.run("SE_MINIMIZE_DEZ");
  // Showing the picture does not undo minimized, but transforming does. The player then gets the
  // back picture of the enemy's species, as its own side needs.
  f.run("SE_SHOW_DEZ_PIC");
  EXPECT_TRUE(f.player().minimized);
  f.run("SE_TRANSFORM_DEZ");
  EXPECT_FALSE(f.player().minimized);
  EXPECT_EQ(f.battle->player->sprite.path, "sparkb.png");
  EXPECT_EQ(f.battle->player->sprite.palette, "GRAYMON");
  f.battle->player->substitutePending = true;
  f.run("SE_SUBSTITUTE_DEZ");
  EXPECT_FALSE(f.battle->player->substitutePending);
}

TEST(BattleFx, AnAnimationThatCannotPlayShakesAndFlashesInstead) {
  for (bool animations : {true, false}) {  // the edition may have no animations at all
    FxFight f;
    // Both ways have to end alike: with the table BROKEN lacks its seq, and without it there is
    // nothing to look up.
    if (!animations) f.game->data->set("battle_anims", {});
    EXPECT_FALSE(f.start("BROKEN"));
    f.battle->frame = 0;
    EXPECT_EQ(f.fx->shake(), std::pair(2, 0));
    EXPECT_TRUE(f.fx->whiteFlash());
    f.steps(24);
    EXPECT_EQ(f.fx->shake(), std::pair(0, 0));
  }
}

TEST(BattleFx, TheAlarmFollowsTheBar) {
  FxFight f;
  Gen1Battler& own = *f.battle->player;
  own.dez->stats->hp = 100;
  // hp is the real value and shownHP the one on the bar. The alarm is worked out in update, so a
  // step is needed before asking. Of 100 HP, 21 is quiet and 19 sounds.
  auto alarm = [&](int hp, double shown) {
    own.dez->hp = hp;
    own.shownHP = shown;
    f.steps(1);
    return f.fx->lowHealthAlarmActive();
  };
  EXPECT_FALSE(alarm(21, 21));
  EXPECT_FALSE(alarm(19, 40));  // the bar is still draining
  EXPECT_TRUE(alarm(19, 19));
  EXPECT_TRUE(alarm(0, 12));  // the next hit drains it
  // Healing to 60 ends the alarm at once, although the bar still shows 12.
  EXPECT_FALSE(alarm(60, 12));
  EXPECT_TRUE(alarm(19, 19));
  f.fx->lowHealthAlarmDisabled = true;
  EXPECT_FALSE(alarm(19, 19));
}

TEST(BattleFx, AGhostFadesAndComesBackAsWhoItIs) {
  FxFight f;
  // Setting ghostReveal, even to 0, starts the reveal; ghostReal is what the enemy turns into.
  f.battle->ghostReveal = 0;
  f.battle->ghostReal = {"MOSS", {}};
  f.battle->enemy->name = "GHOST";
  std::map<int, double> fades;
  for (int t = 1; t <= 150; ++t) {
    f.steps(1);
    // -1 marks a frame without a fade, as on frame 150 when the reveal is over.
    fades[t] = f.enemy().fade.value_or(-1);
    // The name changes on frame 111, just after the fade has reached 0 on frame 110.
    EXPECT_EQ(f.battle->enemy->name, t < 111 ? "GHOST" : "MOSS");
  }
  for (auto [t, fade] : std::map<int, double>{{1, 1}, {11, 0.5}, {80, 0.5}, {81, 2 / 3.0}, {110, 0}, {111, 0.25}, {141, 1}, {150, -1}})
    EXPECT_DOUBLE_EQ(fades[t], fade) << t;
  EXPECT_FALSE(f.battle->ghostReveal);
}

}  // namespace gen1
