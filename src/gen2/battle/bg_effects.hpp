// `BgEffects`: the background of one battle animation of generation 2: up to five effects, each of which changes once a frame what the
// screen shows behind the sprites. Battlers are part of the background: most effects move them by giving every screen line a scroll of its
// own.
#pragma once

#include <optional>
#include <vector>

#include "gen2/battle/anim_objects.hpp"

namespace gen2 {

constexpr uint8_t NORMAL_PAL = 0xe4;  // four shades of two bits, the darkest colour first: each colour shows its own

// The state that the effects change and the battle's screen shows, with its first values.
struct BgScreen {
  static constexpr int SCREEN_ROWS = 144;  // the last line of the buffer, one below the screen
  static constexpr uint8_t BLANK = 0x90;   // as a vertical scroll: where the background is empty
  enum class Register : uint8_t { None, Scx, Scy, Bgp };
  struct Rows {
    int first, count;
  };
  struct Battler {
    uint8_t dezShade = NORMAL_PAL;  // palette byte of this picture alone
    bool hidden = false;
    std::optional<Rows> liftedRows{};  // rows that an object draws instead
    std::optional<int> picSize{};      // 0 to 5: 6×6, 4×4, 2×2, 7×7, 5×5, 3×3 tiles
    int slide = 0;                     // px, negative to the left
  };

  uint8_t scx = 0, scy = 0;
  Register lcdc = Register::None;  // which one `lyBackup` replaces, line by line
  uint8_t lyStart = 0, lyEnd = 0;  // the band on which effects work
  std::array<uint8_t, SCREEN_ROWS + 1> lyBackup{};
  uint8_t bgp = NORMAL_PAL, obp0 = NORMAL_PAL, obp1 = NORMAL_PAL;
  Sides<Battler> battlers;
  std::optional<uint8_t> rolloutYOffset;  // for the first object
};

struct BgEffects;

struct BgEffect {
  void incJt() { ++jt; }
  void end() { func = {}; }

  Value func;  // a name, or the number of an effect without one; none: free
  uint8_t jt = 0, turn = 0, param = 0;
  bool playerSide = false;  // kept by effects that use `turn` for something else
  void (*run)(BgEffects& bg, BgEffect& effect) = nullptr;
};

struct NamedEffect {
  std::string_view name;  // without "BATTLE_BG_EFFECT_"
  decltype(BgEffect::run) run;
};
std::span<const NamedEffect> pictureEffects();  // colours, battlers, shakes
std::span<const NamedEffect> lineEffects();     // those that work line by line

struct BgEffects : BgScreen {
  // An unknown effect is skipped and its name noted in `dropped`, once; `strict` makes it an error.
  BgEffects(const Value& constants, const AnimEnv& env, std::vector<std::string>* dropped = nullptr, bool strict = false);

  void reset();
  BgEffect* queue(const Value& effectId, uint8_t jumptableIndex, uint8_t turn, uint8_t param);  // null: all are busy
  BgEffect* incEffect(const Value& effectId);
  void playFrame();

  struct Spawn {
    std::string_view object;
    uint8_t x, y, param;
  };
  std::vector<Spawn> spawns;  // objects to be made; the runner makes them and clears the list

  // For the effects. The side at which one is aimed: a `turn` of 1 means the attacker's.
  bool playerSide(const BgEffect& effect) const { return ((env.battleTurn & 1) ^ effect.turn) != 0; }
  bool flyDig(const BgEffect& effect) const { return env.flying.of(playerSide(effect)); }
  Battler& battler(const BgEffect& effect) { return battlers.of(playerSide(effect)); }

  void window(Register which, int first, int last);
  void setLCDStatCustoms1(Register which, const BgEffect& effect) {
    window(which, playerSide(effect) ? 0x2f : 0, playerSide(effect) ? 0x5e : 0x36);
  }
  void setLCDStatCustoms2(Register which, const BgEffect& effect) {
    window(which, playerSide(effect) ? 0x2d : 0, playerSide(effect) ? 0x5e : 0x36);
  }
  void resetLCDStatCustom(BgEffect& effect);
  void resetVideoHRAM();

  int height() const { return uint8_t(lyEnd - lyStart); }
  void setLine(int line, uint8_t value) {
    if (line >= 0 && line <= SCREEN_ROWS) lyBackup[line] = value;
  }
  uint8_t line(int line) const { return line >= 0 && line <= SCREEN_ROWS ? lyBackup[line] : 0; }
  void clearLYOverrides(uint8_t value = 0) { lyBackup.fill(value); }
  void fillLY(uint8_t value);
  void displaceLY(uint8_t lines);
  void deformScreen(uint8_t amplitude, uint8_t offset);
  void initSurfWaves(uint8_t amplitude, uint8_t offset);
  void rotateSurfWave();
  void deformWater(uint8_t count, uint8_t amplitude, uint8_t offset, uint8_t progress);
  void wavyScreenFX();

  const AnimEnv& env;
  std::array<BgEffect, 5> effects;
  std::optional<std::array<uint8_t, 64>> surfWave;

 private:
  Value order;
  std::vector<std::string>* dropped;
  bool strict;
};

}  // namespace gen2
