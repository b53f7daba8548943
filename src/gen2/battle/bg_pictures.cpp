// Effects on colours, on whole pictures of battlers and on the whole screen. An effect ends by itself or waits in a state until the script
// moves it on.
#include "gen2/battle/bg_effects.hpp"

namespace gen2 {
namespace picture_effects {  // a namespace of its own: other files have functions with the same names
namespace {

using Palette = std::optional<uint8_t>;
using Palettes = std::span<const uint8_t>;
// Both markers are also valid shade bytes, dc(3, 3, 3, 3) and dc(3, 3, 3, 2), so no list can show
// those two palettes.
constexpr uint8_t END = 0xff, RESTART = 0xfe;  // in lists of palettes

// Packs four shades of two bits each, the first in the top bits: dc(3, 1, 0, 0) is 0xd0. A shade
// must be 0 to 3, or it spills into its neighbour.
constexpr uint8_t dc(int a, int b, int c, int d) { return uint8_t(a << 6 | b << 4 | c << 2 | d); }
constexpr uint8_t INVERTED = dc(0, 1, 2, 3), WHITE = 0, LIGHT = dc(2, 1, 0, 0), LIGHTER = dc(1, 0, 0, 0), DARK = dc(3, 3, 2, 0),
                  DARKER = dc(3, 3, 3, 0);

constexpr uint8_t WHITE_HUES[] = {NORMAL_PAL, dc(3, 2, 0, 0), dc(3, 1, 0, 0), END};
constexpr uint8_t BLACK_HUES[] = {NORMAL_PAL, dc(3, 3, 1, 0), DARK, END};
constexpr uint8_t ALTERNATE_HUES[] = {NORMAL_PAL, DARK, DARKER, DARK, NORMAL_PAL, LIGHT, LIGHTER, LIGHT, RESTART};
constexpr uint8_t GRAY_AND_YELLOW[] = {NORMAL_PAL, LIGHT, RESTART};
constexpr uint8_t MID_GRAY_AND_YELLOW[] = {NORMAL_PAL, dc(3, 1, 2, 0), RESTART};
constexpr uint8_t BGPALS_INVERTED[] = {INVERTED, dc(1, 2, 0, 3), dc(2, 0, 1, 3), RESTART};

constexpr uint8_t RAPID_FLASH[] = {NORMAL_PAL, dc(1, 2, 3, 0), RESTART};
constexpr uint8_t TO_LIGHT[] = {NORMAL_PAL, LIGHT, LIGHTER, END};
constexpr uint8_t TO_BLACK[] = {NORMAL_PAL, DARK, DARKER, END};
constexpr uint8_t TO_LIGHT_REPEATING[] = {NORMAL_PAL, LIGHT, LIGHTER, LIGHT, RESTART};
constexpr uint8_t TO_BLACK_REPEATING[] = {NORMAL_PAL, DARK, DARKER, DARK, RESTART};
constexpr uint8_t LIGHT_DARK_REPEATING[] = {NORMAL_PAL, DARK, DARKER, DARK, NORMAL_PAL, LIGHT, LIGHTER, LIGHT, RESTART};
constexpr uint8_t FLASH_REPEATING[] = {NORMAL_PAL, DARKER, NORMAL_PAL, WHITE, RESTART};
constexpr uint8_t WHITE_WAIT_FADE_BACK[] = {NORMAL_PAL, LIGHT, LIGHTER, WHITE, WHITE, WHITE,   WHITE, WHITE,      WHITE,
                                            WHITE,      WHITE, WHITE,   WHITE, WHITE, LIGHTER, LIGHT, NORMAL_PAL, END};
constexpr uint8_t FROM_WHITE[] = {WHITE, LIGHTER, LIGHT, NORMAL_PAL, END};

// The entry at `param`; none at the list's end. A restart shows the first entry and stays on it, so that it comes twice.
Palette palette(BgEffect& fx, Palettes list, bool advance) {
  // The index moves on even when this call meets the end of the list, so a caller that wants to
  // stay there has to step it back.
  size_t at = fx.param;
  if (advance) ++fx.param;
  if (at >= list.size() || list[at] == END) return {};
  if (list[at] != RESTART) return list[at];
  // For {NORMAL_PAL, LIGHT, RESTART} the calls of nextPal give normal, light, normal, normal,
  // light.
  fx.param = 0;
  return list[0];
}
Palette nextPal(BgEffect& fx, Palettes list) { return palette(fx, list, true); }

Palette nthPal(BgEffect& fx, Palettes list) {  // each is held for `turn` more frames; `jt` counts them
  // nextPal has already moved the index on, so the waiting frames show the entry after the one
  // just returned. With `turn` 2 the first entry shows for one frame and the second for three.
  if (fx.jt) {
    --fx.jt;
    return palette(fx, list, false);
  }
  fx.jt = fx.turn;
  return nextPal(fx, list);
}

// The low half of a byte counts down, the high half is the value to start again from. True: it had reached 0.
bool ticks(uint8_t& timer) {
  // 0x20 gives true and becomes 0x22, then two calls give false, so every third call is true. A
  // high half of 0 gives true on every call.
  if (timer & 0x0f) {
    --timer;
    return false;
  }
  timer |= swap(timer);
  return true;
}

void end(BgEffects&, BgEffect& fx) { fx.end(); }

// `param` counts the colour changes still to come, and each one stays for `turn` more frames.
template <uint8_t OTHER>
void flash(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) {
    --fx.jt;
    return;
  }
  fx.jt = fx.turn;
  if (!fx.param) return fx.end();
  // The count is lowered before the test, so the last change has 0 and brings back the normal
  // palette, whether the effect began with an odd or an even count. With 2 it shows OTHER, then
  // NORMAL_PAL, then ends.
  bg.bgp = --fx.param % 2 ? OTHER : NORMAL_PAL;
}

// Runs once through a list that finishes with END. The last palette stays in `bgp` afterwards, as
// nothing here puts the normal one back.
template <const auto& LIST>
void hues(BgEffects& bg, BgEffect& fx) {
  Palette shown = nthPal(fx, LIST);
  if (!shown) return fx.end();
  bg.bgp = *shown;
}

void alternateHues(BgEffects& bg, BgEffect& fx) {
  hues<ALTERNATE_HUES>(bg, fx);
  // Copied after `hues` has set `bgp`, so that `obp1` follows it within the same frame.
  if (!fx.func.isNone()) bg.obp1 = bg.bgp;
}

// Doesn't end by itself: when the list has nothing to show, the palette merely keeps its last
// value.
template <const auto& LIST, uint8_t BgScreen::*WHERE>
void cyclePals(BgEffects& bg, BgEffect& fx) {
  if (Palette shown = nthPal(fx, LIST)) bg.*WHERE = *shown;
}

// Changes the shades of one battler and leaves the rest of the background alone.
template <const auto& LIST>
void rapidCyclePals(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    fx.incJt();
    // The side is worked out and stored before `turn` and `param` get their new meanings, and the
    // later states use the stored one.
    fx.playerSide = bg.playerSide(fx);
    // `param` arrives as the speed in the two-halves form of `ticks`, and has to be saved before
    // it becomes the index into the list. A speed of 0x20 changes the shade every third frame.
    fx.turn = fx.param;  // from now on the speed
    fx.param = 0;
  } else if (fx.jt == 1) {
    if (!ticks(fx.turn)) return;
    if (Palette shown = nextPal(fx, LIST))
      bg.battlers.of(fx.playerSide).dezShade = *shown;
    else
      --fx.param;  // stays at the end
  } else {
    // Reached when the script moves `jt` past 1. Until then even a finished list keeps its last
    // shade on the battler.
    bg.battlers.of(fx.playerSide).dezShade = NORMAL_PAL;
    fx.end();
  }
}

void fadeMonsToBlackRepeating(BgEffects& bg, BgEffect& fx) {
  constexpr uint8_t FADE_BOTH[4][2] = {{NORMAL_PAL, NORMAL_PAL}, {DARK, LIGHT}, {DARKER, LIGHTER}, {DARK, LIGHT}};
  if (fx.jt == 0) {
    fx.incJt();
    fx.param = 0;
  } else if (fx.jt == 1) {
    // Here `param` is an age in frames. Each pair of shades lasts 8 frames and the cycle 32, which
    // divides 256, so the byte can wrap without a jump. At age 8 the one side turns DARK and the
    // other LIGHT.
    uint8_t age = fx.param++;
    if (age % 8) return;
    const auto& [aimedAt, other] = FADE_BOTH[age / 8 % 4];
    bg.battlers.of(bg.playerSide(fx)).dezShade = aimedAt;
    bg.battlers.of(!bg.playerSide(fx)).dezShade = other;
  } else {
    bg.battlers.player.dezShade = bg.battlers.enemy.dezShade = NORMAL_PAL;
    fx.end();
  }
}

// Hides the picture on the first call and ends on the fifth. The battler stays hidden after that.
void hideDez(BgEffects& bg, BgEffect& fx) {
  if (fx.jt > 4) return;
  if (fx.jt == 4) return fx.end();
  if (fx.jt == 0) bg.battler(fx).hidden = true;
  fx.incJt();
}

// The sizes in which a picture is shown, four frames each.
constexpr int HIDE = -1;
constexpr Sides<std::array<int, 1>> SHOW = {{0}, {3}};
// The player's sizes are 0 to 2 and the enemy's 3 to 5. ENTER finishes on the size that SHOW uses,
// and RETURN starts there and goes the other way before it hides the picture.
constexpr Sides<std::array<int, 3>> ENTER = {{2, 1, 0}, {5, 4, 3}};
constexpr Sides<std::array<int, 4>> RETURN = {{0, 1, 2, HIDE}, {3, 4, 5, HIDE}};

template <const auto& SIZES>
void runPicResize(BgEffects& bg, BgEffect& fx) {
  BgScreen::Battler& battler = bg.battler(fx);
  const auto& sizes = SIZES.of(bg.playerSide(fx));
  // The effect is over when the sizes run out, or at once if `jt` is set to 4. Clearing `picSize`
  // drops the override but leaves `hidden` as the last size set it.
  if (fx.jt == 4 || (fx.jt == 0 && fx.param >= sizes.size())) {
    battler.picSize.reset();
    fx.end();
  } else if (fx.jt == 0) {
    int size = sizes[fx.param++];
    battler.hidden = size == HIDE;
    battler.picSize = size == HIDE ? std::nullopt : std::optional(size);
    // Gives back the rows that `battlerObj` took out of the picture, since that effect doesn't do
    // so when it ends.
    battler.liftedRows.reset();
    fx.incJt();
  } else if (fx.jt < 4) {
    // `jt` goes 1, 2, 3 and back to 0, which makes four frames for each size. ENTER therefore
    // takes 12 frames and ends on the 13th call.
    fx.jt = fx.jt == 3 ? 0 : fx.jt + 1;
  }
}

void showDez(BgEffects& bg, BgEffect& fx) {
  if (bg.flyDig(fx))
    fx.end();
  else
    runPicResize<SHOW>(bg, fx);
}

void removeDez(BgEffects& bg, BgEffect& fx) {
  BgScreen::Battler& battler = bg.battler(fx);
  bool player = bg.playerSide(fx);
  switch (fx.jt) {
    case 0:
      // The number of steps of 8: the player's picture moves 72 to one side, the enemy's 64 to the
      // other.
      fx.param = player ? 9 : 8;
      return fx.incJt();
    case 1:
      battler.slide += player ? -8 : 8;
      --fx.param;
      return fx.incJt();
    case 2:
    case 3:
      return fx.incJt();
    case 4:
      if (fx.param) {
        // Back to the sliding state and not to 0, which would fill the step count again. One step
        // takes the four states 1 to 4.
        fx.jt = 1;
        return;
      }
      // The offset is cleared in the same call that hides the picture, so it isn't seen back at
      // its old place.
      battler.slide = 0;
      battler.hidden = true;
      fx.end();
  }
}

// An object takes over some rows of a battler's picture.
void battlerObj(BgEffects& bg, BgEffect& fx, const Sides<std::string_view>& objects, const Sides<BgScreen::Rows>& rows) {
  // Past 5 the effect stays idle without ending.
  if (fx.jt > 5) return;
  if (fx.jt == 5 || (fx.jt == 0 && bg.flyDig(fx))) return fx.end();
  bool player = bg.playerSide(fx);
  if (fx.jt == 0) bg.spawns.push_back({objects.of(player), uint8_t(player ? 48 : 132), 64, 0});
  // The rows leave the picture one call after the object was requested. They are given as first
  // row and count, so {5, 2} means rows 5 and 6.
  if (fx.jt == 1) bg.battler(fx).liftedRows = rows.of(player);
  fx.incJt();
}
void battlerObj1Row(BgEffects& bg, BgEffect& fx) {
  battlerObj(bg, fx, {"BATTLE_ANIM_OBJ_PLAYERHEAD_1ROW", "BATTLE_ANIM_OBJ_ENEMYFEET_1ROW"}, {{0, 1}, {6, 1}});
}
void battlerObj2Row(BgEffects& bg, BgEffect& fx) {
  battlerObj(bg, fx, {"BATTLE_ANIM_OBJ_PLAYERHEAD_2ROW", "BATTLE_ANIM_OBJ_ENEMYFEET_2ROW"}, {{0, 2}, {5, 2}});
}

// `jt`: frames left; `turn`: how far the screen is off its place, changing sides as `param` ticks. 0 at the end.
uint8_t shakeAmount(BgEffect& fx) {
  if (!fx.jt) {
    fx.end();
    return 0;
  }
  --fx.jt;
  // `turn` is an unsigned byte, so its negative wraps: 2 becomes 254, which stands for -2. With
  // `jt` 4, `turn` 2 and `param` 0x10 the results are 254, 254, 2, 2 and then 0.
  if (ticks(fx.param)) fx.turn = -fx.turn;
  return fx.turn;
}

void shakeScreenX(BgEffects& bg, BgEffect& fx) { bg.scx = shakeAmount(fx); }
void shakeScreenY(BgEffects& bg, BgEffect& fx) { bg.scy = shakeAmount(fx); }

void rollout(BgEffects& bg, BgEffect& fx) {
  uint8_t up = shakeAmount(fx);
  // The negative half of the shake is flattened to 0, so the screen moves to one side of its place
  // only. `rolloutYOffset` gets the opposite of the same amount: 2 gives 254.
  bg.scy = isNegative(up) ? 0 : up;
  bg.rolloutYOffset = uint8_t(-bg.scy);
}

void wobbleScreen(BgEffects& bg, BgEffect& fx) {
  // Set to 0 first, so that the screen is back in place once the wave is over. From 0, `param`
  // gives 32 frames of wave; after that the effect goes on without ending itself.
  bg.scx = 0;
  if (fx.param >= 0x40) return;
  bg.scx = sine(fx.param, 6);
  fx.param += 2;
}

// Pairs each effect's name with its function. Many rows share one template and differ in the list
// alone, so a further fade needs a list and a row.
constexpr NamedEffect EFFECTS[] = {
    {"END", end},
    {"FLASH_INVERTED", flash<INVERTED>},
    {"FLASH_WHITE", flash<WHITE>},
    {"WHITE_HUES", hues<WHITE_HUES>},
    {"BLACK_HUES", hues<BLACK_HUES>},
    {"ALTERNATE_HUES", alternateHues},
    {"CYCLE_OBPALS_GRAY_AND_YELLOW", cyclePals<GRAY_AND_YELLOW, &BgScreen::obp0>},
    {"CYCLE_MID_OBPALS_GRAY_AND_YELLOW", cyclePals<MID_GRAY_AND_YELLOW, &BgScreen::obp0>},
    {"CYCLE_BGPALS_INVERTED", cyclePals<BGPALS_INVERTED, &BgScreen::bgp>},
    {"HIDE_DEZ", hideDez},
    {"SHOW_DEZ", showDez},
    {"ENTER_DEZ", runPicResize<ENTER>},
    {"RETURN_DEZ", runPicResize<RETURN>},
    {"REMOVE_DEZ", removeDez},
    {"BATTLEROBJ_1ROW", battlerObj1Row},
    {"BATTLEROBJ_2ROW", battlerObj2Row},
    {"RAPID_FLASH", rapidCyclePals<RAPID_FLASH>},
    {"FADE_DEZ_TO_LIGHT", rapidCyclePals<TO_LIGHT>},
    {"FADE_DEZ_TO_BLACK", rapidCyclePals<TO_BLACK>},
    {"FADE_DEZ_TO_LIGHT_REPEATING", rapidCyclePals<TO_LIGHT_REPEATING>},
    {"FADE_DEZ_TO_BLACK_REPEATING", rapidCyclePals<TO_BLACK_REPEATING>},
    {"CYCLE_DEZ_LIGHT_DARK_REPEATING", rapidCyclePals<LIGHT_DARK_REPEATING>},
    {"FLASH_DEZ_REPEATING", rapidCyclePals<FLASH_REPEATING>},
    {"FADE_DEZ_TO_WHITE_WAIT_FADE_BACK", rapidCyclePals<WHITE_WAIT_FADE_BACK>},
    {"FADE_DEZ_FROM_WHITE", rapidCyclePals<FROM_WHITE>},
    {"FADE_MONS_TO_BLACK_REPEATING", fadeMonsToBlackRepeating},
    {"SHAKE_SCREEN_X", shakeScreenX},
    {"SHAKE_SCREEN_Y", shakeScreenY},
    {"ROLLOUT", rollout},
    {"WOBBLE_SCREEN", wobbleScreen},
};

}  // namespace
}  // namespace picture_effects

// The span points into a constant array with static lifetime, so callers may keep it.
std::span<const NamedEffect> pictureEffects() { return picture_effects::EFFECTS; }

}  // namespace gen2
