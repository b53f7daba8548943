// `AnimObjects`: the sprites of one battle animation of generation 2: up to ten objects, each a handful of bytes that wrap as the
// handheld's did. Once a frame every object moves by its own function (`anim_functions_*.cpp`), advances through its frameset and adds its
// sprites to a list of 40.
#pragma once

#include <array>
#include <span>
#include <string>

#include "base/table.hpp"

namespace gen2 {

struct AnimObjects;
struct BgScreen;

template <class T>
struct Sides {  // one for each battler
  T player{}, enemy{};
  T& of(bool playersSide) { return playersSide ? player : enemy; }
  const T& of(bool playersSide) const { return playersSide ? player : enemy; }
};

// What an animation knows of the battle; constant while it runs.
struct AnimEnv {
  uint8_t battleTurn = 0;  // 0: the player's side attacks
  std::string animId;
  Value ballPalette;  // of the ball that is thrown
  bool sgb = false;
  Sides<bool> flying;  // off the field, in the air or underground
  bool playerAttacks() const { return battleTurn == 0; }
};

// 64 steps are a full turn; the result is a signed byte.
uint8_t sine(int angle, uint8_t amplitude);
inline uint8_t cosine(int angle, uint8_t amplitude) { return sine(angle + 16, amplitude); }
inline bool isNegative(uint8_t byte) { return byte & 0x80; }
inline uint8_t swap(uint8_t byte) { return uint8_t(byte << 4 | byte >> 4); }
inline uint8_t halved(uint8_t byte, int times = 1) { return uint8_t(int8_t(byte) >> times); }  // keeps the sign

const Value& valueAt(const Value& table, const Value& key);  // none if `table` is not one
Value named(const Value& order, const Value& id);            // a number stands for a place in the list, counted from 0

constexpr uint8_t OAM_PRIO = 0x80, OAM_YFLIP = 0x40, OAM_XFLIP = 0x20, OAM_PAL1 = 0x10, FIX_COORDS = 0x01;

struct AnimObject {
  void incJt() { ++jt; }
  // Its first row shows in this frame.
  void reinit(uint8_t frameset) {
    framesetId = frameset;
    duration = 0;
    frame = 0xff;
  }
  void deinit() { index = 0; }  // ends the object, which is still drawn in this frame

  uint8_t index = 0;  // 0: free
  uint8_t oamFlags = 0, fixY = 0, framesetId = 0, tileId = 0;
  uint8_t x = 0, y = 0, xOffset = 0, yOffset = 0;
  uint8_t param = 0, duration = 0, frame = 0xff;  // `frame`: the row shown last, before the first 0xff
  uint8_t jt = 0, var1 = 0, var2 = 0;             // the state of its function, and two bytes for it
  void (*func)(AnimObjects& pool, AnimObject& object) = nullptr;
  Value palette;
};
using AnimFunction = decltype(AnimObject::func);

struct NamedFunction {
  std::string_view name;  // without "BATTLE_ANIM_FUNC_"
  AnimFunction run;
};
std::span<const NamedFunction> travelFunctions();  // those that move the object itself
std::span<const NamedFunction> placeFunctions();   // those that only move it about its place
AnimFunction animFunction(std::string_view name);  // null: unknown

struct OamEntry {
  uint8_t y = 0, x = 0;  // the sprite's top is at y − 16, its left edge at x − 8
  uint8_t tile = 0, attr = 0;
  Value palette;
};

struct AnimObjects {
  static constexpr size_t OAM_LIMIT = 40;

  // `data` and `constants` are the edition's `battle_anims` and `constants`; `env` and `screen` outlive the pool.
  AnimObjects(const Value& data, const Value& constants, const AnimEnv& env, BgScreen& screen);

  void clear();
  void clearObjs();  // all but the last three, which the handheld forgot
  Value row(const Value& object) const { return valueAt(objects, named(objectOrder, object)); }
  AnimObject* queue(const Value& row, uint8_t x, uint8_t y, uint8_t param, uint8_t tileId);  // null: no such object, or all are busy
  AnimObject* findByIndex(int index);
  uint8_t framesetId(std::string_view name) const;  // raises an error where the edition has none of that name
  void playFrame();
  void clearOam() { oamCount = 0; }
  std::span<OamEntry> oam() { return std::span(oamList).first(oamCount); }  // until the next frame

  const AnimEnv& env;
  BgScreen& screen;
  std::array<AnimObject, 10> structs;
  uint8_t lastIndex = 0;
  Value objects, framesets, oamsets, objectOrder, framesetOrder;

 private:
  Value getFrame(AnimObject& object) const;
  bool updateOam(AnimObject& object);  // true: the list is full

  Ref<Table> framesetIds;  // [name] = place in the order
  std::array<OamEntry, OAM_LIMIT> oamList;
  size_t oamCount = 0;
};

}  // namespace gen2
