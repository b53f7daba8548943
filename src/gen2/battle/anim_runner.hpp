// `AnimRunner`: plays one battle animation of generation 2, one frame a step. It reads the animation's script, drives the sprites and the
// background, and leaves both for the battle screen; sounds are played through hooks. Nothing here draws, so it runs without graphics, too.
#pragma once

#include <functional>

#include "gen2/battle/bg_effects.hpp"

namespace gen2 {

struct AnimSound {
  std::string_view label;  // empty: the edition has no sound with this id
  int panning;             // channels to the left in the high half, to the right in the low one
  int duration;            // 0 to 63
  int id;
};

struct AnimHooks {  // each may be missing
  std::function<void(const AnimSound&)> sound{};
  std::function<void(bool playersSide, int pitch, int length)> cry{};  // the attacker's cry, with its pitch and length changed
  std::function<int()> kivballWobble{};                                // how one wobble of the ball ends
};

struct AnimOptions {
  Value data, constants, sfxOrder;  // `battle_anims`, `constants`, and the sounds by their numbers
  uint8_t param = 0;                // for the script: number of the hit, slot in the party …
  AnimEnv env{};
  AnimHooks hooks{};
  std::vector<std::string>* dropped = nullptr;  // collects the names of unknown effects, each once
  bool strict = false;                          // raises an error for those instead, for developers
};

struct PicOverride {
  enum Kind : uint8_t { None, Own, Transform, Substitute, Minimize, BeatUp } kind = None;
  int slot = 0;  // of the party, for `BeatUp`
  bool operator==(const PicOverride&) const = default;
};

struct AnimRunner {
  static constexpr int NUM_TILEDICT_ENTRIES = 5, MAX_ANIM_TILES = 79;

  explicit AnimRunner(AnimOptions options);
  AnimRunner(const AnimRunner&) = delete;
  static Value scriptForMove(const Value& data, std::string_view animId);  // none: no such animation

  void start(const Value& scriptKey);
  bool step();  // false: this was the last frame. An error in the edition's data is raised here
  std::span<OamEntry> oam() { return objects.oam(); }

  const AnimEnv env;
  BgEffects bg;
  AnimObjects objects;
  Sides<PicOverride> picOverride;

  struct Sheet {  // `tiles` tiles of this sheet, from `tile` on
    enum Picture : uint8_t { None, Player, Enemy };
    Value gfx;
    int tile, tiles;
    Picture battler = None;  // instead of a sheet, rows of this battler's picture
    int rows = 0;
  };
  std::vector<Sheet> loaded;  // since the start; later sheets cover earlier ones

  bool stopped = false, keepSprites = false;
  int frames = 0;
  uint8_t param;
  int var = 0;

 private:
  struct Command;
  static const Command COMMANDS[];
  struct Cursor {
    Value rows;
    int index = 1;
  };
  struct TileEntry {
    Value gfx;
    int tile = 0;
  };

  void runCommands();
  void jumpTo(const Value& key);
  void queueObject(const Value& row, int x, int y, int param);
  int tileOffsetFor(const Value& gfx) const;
  void loadGfx(const Value& row, int count);
  void loadBattlerGfx(int rows);
  void playSound(int packed, int id);
  void playCry(int variant);
  void loop(int count, const Value& target);
  PicOverride& attackersPicture() { return picOverride.of(env.playerAttacks()); }

  Value scripts, gfx, gfxOrder, sfxOrder;
  AnimHooks hooks;
  Cursor cursor, parent;
  std::array<TileEntry, NUM_TILEDICT_ENTRIES> tileDict;
  int delay = 0;
  uint8_t loops = 0;
  bool inSubroutine = false, inLoop = false;
};

}  // namespace gen2
