// Effects that give each screen line a scroll or a palette of its own, over the lines of one battler's picture: it slides, sinks, melts,
// ripples. An effect ends by itself or waits in a state until the script moves it on.
#include "gen2/battle/bg_effects.hpp"

namespace gen2 {
namespace line_effects {  // a namespace of its own: other files have functions with the same names
namespace {

constexpr auto SCX = BgScreen::Register::Scx, SCY = BgScreen::Register::Scy, BGP = BgScreen::Register::Bgp;

// The first state of these effects. `more`: the band's last line is written, too.
void open(BgEffects& bg, BgEffect& fx, BgScreen::Register which, int more, uint8_t value = 0) {
  // The next frame runs state 1. `value` fills the whole buffer, not just the band, and `more` is
  // needed because height() leaves out `lyEnd` itself.
  fx.incJt();
  bg.clearLYOverrides(value);
  bg.setLCDStatCustoms1(which, fx);
  bg.lyEnd += more;
}

void withdraw(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCY, 1);
    fx.turn = 1;
  } else if (fx.jt == 1) {
    // The low six bits of `param` are the limit and the top two the step: 0x50 sinks by 1 a frame
    // while `turn` is below 0x10. Then the picture stays down until the script moves the effect
    // on.
    if (fx.turn >= (fx.param & 0x3f)) return;
    bg.displaceLY(fx.turn);
    fx.turn += fx.param >> 6;
  } else if (fx.jt == 2) {
    bg.resetLCDStatCustom(fx);
  }
}

void dig(BgEffects& bg, BgEffect& fx) {
  switch (fx.jt) {
    case 0:
      open(bg, fx, SCY, 1);
      fx.turn = 2;
      fx.param = 0;
      return;
    case 1:
      // Counts down the pause between two bursts of digging. On the first visit `param` is 0, so
      // there is no wait.
      if (fx.param) {
        --fx.param;
        return;
      }
      fx.param = 0x10;
      return fx.incJt();
    case 2:
      if (bg.height() - 1 < fx.turn) return;
      // The picture sinks 2 lines a frame and pauses after each multiple of 8: 2, 4, 6, 8, then
      // state 1 again.
      if (fx.turn % 8 == 0) fx.jt = 1;
      bg.displaceLY(fx.turn);
      fx.turn += 2;
      return;
    case 3:
      bg.resetLCDStatCustom(fx);
  }
}

// A picture slides by 10 pixels and back. A negative scroll moves it to the right.
void slideFrom(BgEffect& fx, bool toTheRight) {
  fx.param = 0;
  // `param` holds the scroll and `turn` its step per frame; 0xfe is -2 as a byte.
  fx.turn = toTheRight ? 0xfe : 2;
}

void tackleMoveForward(BgEffects& bg, BgEffect& fx) {
  // The line that reaches 8 is still drawn and `param` goes on to 10, so tackleReturn starts with
  // 10 and comes back through 8 to 0.
  if (fx.param == 8 || fx.param == 0xf8) fx.incJt();
  bg.fillLY(fx.param);
  fx.param += fx.turn;
}

void tackleReturn(BgEffects& bg, BgEffect& fx) {
  // The zero scroll is still drawn in this frame; the band is closed in the next.
  if (fx.param == 0) fx.incJt();
  bg.fillLY(fx.param);
  fx.param -= fx.turn;
}

void slide(BgEffects& bg, BgEffect& fx) {  // the states after the first
  if (fx.jt == 1) return tackleMoveForward(bg, fx);
  if (fx.jt == 2) return tackleReturn(bg, fx);
  if (fx.jt == 3) bg.resetLCDStatCustom(fx);
}

void tackle(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return slide(bg, fx);
  open(bg, fx, SCX, 1);
  slideFrom(fx, bg.playerSide(fx));
}

void betaPursuit(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return slide(bg, fx);
  open(bg, fx, SCX, 1);
  slideFrom(fx, !bg.playerSide(fx));
}

void bodySlam(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return slide(bg, fx);
  open(bg, fx, SCX, 1);
  // This sets the band anew and loses the extra line from open(), so it is added again.
  bg.setLCDStatCustoms2(SCX, fx);
  ++bg.lyEnd;
  slideFrom(fx, bg.playerSide(fx));
}

void vitalThrow(BgEffects& bg, BgEffect& fx) {  // stays in place between the two
  // State 2 draws nothing: the picture stays at the last scroll drawn, 8 pixels, until the script
  // starts the return.
  if (fx.jt <= 1) return betaPursuit(bg, fx);
  if (fx.jt == 3) return tackleReturn(bg, fx);
  if (fx.jt == 4) bg.resetLCDStatCustom(fx);
}

void wobbleDez(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 1);
    fx.param = 0;
  } else if (fx.jt == 1) {
    bg.fillLY(sine(fx.param, 8));
    fx.param += 4;
  } else if (fx.jt == 2) {
    bg.resetLCDStatCustom(fx);
  }
}

void wobblePlayer(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 0);
    // A fixed band from the top, whichever side the effect is aimed at.
    bg.window(SCX, 0, 0x37);
    // From 0 in steps of 2 to 0x40: 32 frames of wobbling, then the effect ends by itself unless
    // the script ends it sooner.
    fx.param = 0;
  } else if (fx.jt == 2 || (fx.jt == 1 && fx.param >= 0x40)) {
    bg.resetLCDStatCustom(fx);
  } else if (fx.jt == 1) {
    bg.fillLY(sine(fx.param, 6));
    fx.param += 2;
  }
}

void flail(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 1);
    fx.turn = fx.param = 0;
  } else if (fx.jt == 1) {
    // Two waves added together: a wide one, and a small one whose angle advances four times as
    // fast.
    bg.fillLY(sine(fx.param, 6) + sine(fx.turn, 2));
    fx.turn += 8;
    fx.param += 2;
  } else if (fx.jt == 2) {
    bg.resetLCDStatCustom(fx);
  }
}

void vibrateDez(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 1);
    fx.turn = 1;
    fx.param = 0x20;
  } else if (fx.jt == 1) {
    if (!fx.param) return bg.resetLCDStatCustom(fx);
    // Only even counts flip the direction, so from 0x20 the picture jumps every second frame, 16
    // times in all.
    if (--fx.param % 2) return;
    fx.turn = -fx.turn;
    bg.fillLY(fx.turn);
  }
}

void bounceDown(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCY, 1);
    bg.setLCDStatCustoms2(SCY, fx);
    ++bg.lyEnd;
    fx.turn = 1;
    fx.param = 0x20;
  } else if (fx.jt == 1) {
    // Adding 0x10 lifts the cosine above zero, since displaceLY takes a count of lines that cannot
    // be negative.
    bg.displaceLY(fx.turn + cosine(fx.param, 0x10) + 0x10);
    fx.param += 2;
  } else if (fx.jt == 2) {
    bg.resetLCDStatCustom(fx);
  }
}

// The animation object of the wave opens and closes the band.
void surf(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    // State 1 below runs in this same frame, but the wave turns only once a register has been
    // chosen.
    fx.incJt();
    bg.initSurfWaves(2, 2);
  }
  if (fx.jt == 1 && bg.lcdc != BgScreen::Register::None) bg.rotateSurfWave();
  if (fx.jt == 2) bg.resetLCDStatCustom(fx);
}

// Moves the waves up the band once they are there.
void travel(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 1) bg.wavyScreenFX();
  if (fx.jt == 2) bg.resetLCDStatCustom(fx);
}

void whirlpool(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return travel(bg, fx);
  open(bg, fx, SCY, 0);
  // Set before deformScreen, which reads the band's limits.
  bg.window(SCY, 0, 0x5e);
  bg.deformScreen(2, 2);
}

void psychic(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 0);
    bg.window(SCX, 0, 0x5f);
    bg.deformScreen(6, 5);
    // `param` counts frames in state 1 and the band moves on every fourth, beginning with the
    // first. The other states pass without counting.
    fx.param = 0;
  } else if (fx.jt != 1 || fx.param++ % 4 == 0) {
    travel(bg, fx);
  }
}

void teleport(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return travel(bg, fx);
  open(bg, fx, SCX, 0);
  bg.deformScreen(6, 5);
}

void nightShade(BgEffects& bg, BgEffect& fx) {
  if (fx.jt) return travel(bg, fx);
  open(bg, fx, SCY, 0);
  // `param` sets how quickly the angle grows from line to line, so the script chooses how tight
  // the ripples are.
  bg.deformScreen(2, fx.param);
}

void startWater(BgEffects& bg, BgEffect& fx) {
  open(bg, fx, SCY, 0);
  // Frees its slot at once but leaves the band open for the water effects that follow, until
  // endWater closes it.
  fx.end();
}

void water(BgEffects& bg, BgEffect& fx) {  // `jt`: how far down the centre lies; `turn` counts the frames
  uint8_t angle = fx.param, amplitude = fx.turn < 0x10 ? 3 : 2;
  fx.param += 4;
  if (fx.turn >= 0x20) {
    // Flattens the lines without closing the band, so another ripple can use it.
    bg.clearLYOverrides();
    return fx.end();
  }
  // `turn` is also the number of steps from the centre, so the ripple widens by 2 lines each way
  // every frame.
  bg.deformWater(fx.turn, amplitude, angle, fx.jt);
  fx.turn += 2;
}

void endWater(BgEffects& bg, BgEffect& fx) { bg.resetLCDStatCustom(fx); }

// Every second line moves to one side, the others to the other.
void doubleTeamOverrides(BgEffects& bg, uint8_t apart) {
  // Both values are bytes: `apart` 3 gives 3 and 0xfd, which is -3.
  for (int i = 0; i < bg.height(); ++i) bg.setLine(bg.lyStart + i, i % 2 ? -apart : apart);
}

void doubleTeam(BgEffects& bg, BgEffect& fx) {
  switch (fx.jt) {
    case 0:
      open(bg, fx, SCX, 1);
      fx.turn = 0;
      return;
    case 1:
      // Draws distances 0 to 15, then goes to state 2 with `param` at 0x10, around which the
      // images sway.
      if (fx.param >= 0x10)
        fx.incJt();
      else
        doubleTeamOverrides(bg, fx.param++);
      return;
    case 2:
      doubleTeamOverrides(bg, sine(fx.turn, 2) + fx.param);
      fx.turn += 4;
      return;
    case 3:
      // 0 is drawn before `param` wraps to 0xff. State 4 has no case, so the effect then waits for
      // the script.
      if (fx.param == 0xff)
        fx.incJt();
      else
        doubleTeamOverrides(bg, fx.param--);
      return;
    case 5:
      bg.resetLCDStatCustom(fx);
  }
}

void acidArmor(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCY, 0);
    bg.deformScreen(2, fx.param);
    bg.setLine(bg.lyEnd, 0);
    bg.setLine(bg.lyEnd - 1, 0);
  } else if (fx.jt == 1) {
    // Goes from the bottom up so that each line is read before it is overwritten; the other way
    // the first value would fill the band.
    for (int line = bg.lyEnd; line > bg.lyStart; --line) bg.setLine(line, bg.line(line - 1));
    bg.setLine(bg.lyStart, BgScreen::BLANK);
    // The last two lines stand still until they are gone.
    if (bg.line(bg.lyEnd) != BgScreen::BLANK) bg.setLine(bg.lyEnd, 0);
    if (uint8_t above = bg.line(bg.lyEnd - 1); above >= 2 && above != BgScreen::BLANK) bg.setLine(bg.lyEnd - 1, 0);
  } else if (fx.jt == 2) {
    bg.resetLCDStatCustom(fx);
  }
}

void waveDeformDez(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 0);
  } else if (fx.jt == 1) {
    // The amplitude grows to 31 and holds while `param` stays at 32; state 2 then takes it down
    // from 32 to 1.
    if (fx.param < 0x20) bg.deformScreen(fx.param++, 4);
  } else if (fx.jt == 2) {
    if (!fx.param) return bg.resetLCDStatCustom(fx);
    bg.deformScreen(fx.param--, 4);
  }
}

// Fades in from white: first every second line, then the others.
std::optional<uint8_t> betaPal(BgEffect& fx) {
  constexpr uint8_t BETA_SEND_OUT_PALS[] = {0x00, 0x40, 0x90, 0xe4};
  // Each shade lasts 8 frames. After 32 there is none, which tells the caller to move on.
  size_t at = fx.param++ / 8;
  return at < std::size(BETA_SEND_OUT_PALS) ? std::optional(BETA_SEND_OUT_PALS[at]) : std::nullopt;
}

void betaBlind(BgEffects& bg, uint8_t value) {
  for (int i = 0; i < bg.height() / 2; ++i) bg.setLine(bg.lyStart + 2 * i, value);
}

void betaSendOutDez1(BgEffects& bg, BgEffect& fx) {
  switch (fx.jt) {
    case 0:
      open(bg, fx, BGP, 1, NORMAL_PAL);
      // Only the band starts at 0; the rest of the buffer keeps the normal palette. State 1 has no
      // case and waits for the script.
      bg.fillLY(0);
      fx.param = 0;
      return;
    case 2:
      if (auto value = betaPal(fx)) return betaBlind(bg, *value);
      fx.param = 0;
      // Moving the start by one line makes betaBlind reach the lines it skipped before.
      ++bg.lyStart;
      return fx.incJt();
    case 3:
      if (auto value = betaPal(fx)) {
        betaBlind(bg, *value);
        // The halved height leaves out the last line: from 1 to 55 the loop writes 1, 3 and so on
        // to 53, and this adds 54.
        return bg.setLine(bg.lyEnd - 1, *value);
      }
      return fx.incJt();
    case 5:
      bg.resetVideoHRAM();
      fx.end();
  }
}

void betaSendOutDez2(BgEffects& bg, BgEffect& fx) {
  if (fx.jt == 0) {
    open(bg, fx, SCX, 0);
    fx.turn = 0x40;
  } else if (fx.jt == 1) {
    if (!fx.turn) return bg.resetLCDStatCustom(fx);
    // Falls by one about every 8 frames: 64 gives 8, 63 to 56 give 7. Below 8 it gives 0, and the
    // picture is straight before the band closes.
    uint8_t strength = fx.turn-- >> 3 & 0x0f;
    bg.deformScreen(strength, strength);
  }
}

// handler() compares these names after removing the prefix, so they must be written without it.
constexpr NamedEffect EFFECTS[] = {
    {"WITHDRAW", withdraw},
    {"DIG", dig},
    {"TACKLE", tackle},
    {"VITAL_THROW", vitalThrow},
    {"BETA_PURSUIT", betaPursuit},
    {"BODY_SLAM", bodySlam},
    {"WOBBLE_DEZ", wobbleDez},
    {"WOBBLE_PLAYER", wobblePlayer},
    {"FLAIL", flail},
    {"VIBRATE_DEZ", vibrateDez},
    {"BOUNCE_DOWN", bounceDown},
    {"SURF", surf},
    {"WHIRLPOOL", whirlpool},
    {"START_WATER", startWater},
    {"WATER", water},
    {"END_WATER", endWater},
    {"PSYCHIC", psychic},
    {"TELEPORT", teleport},
    {"NIGHT_SHADE", nightShade},
    {"DOUBLE_TEAM", doubleTeam},
    {"ACID_ARMOR", acidArmor},
    {"WAVE_DEFORM_DEZ", waveDeformDez},
    {"BETA_SEND_OUT_DEZ1", betaSendOutDez1},
    {"BETA_SEND_OUT_DEZ2", betaSendOutDez2},
};

}  // namespace
}  // namespace line_effects

std::span<const NamedEffect> lineEffects() { return line_effects::EFFECTS; }

}  // namespace gen2
