// A particle of the simpler routines: its place, its aim, and its pictures one after the other.
#pragma once

#include "gen3/battle_anims/fallback.hpp"

namespace gen3::fallback {

struct FallbackParticle {
  FallbackParticle(AnimSprite& sprite, SpriteFlow& flow);

  AnimSprite& s;
  SpriteFlow& f;
  ScriptArgs words;
  Spot to{}, home{};  // from its place to its aim, and to the attacker
  int way = 0;        // for slices and noise: which way they go

  // Calls `each` for every step of its life, counted from 1; the last call only ends it.
  template <class F>
  void live(int calls, F&& each) {
    during(calls - 1, [&](int n) { each(n + 1); });
  }

  int cells() const { return cells_; }
  void cell(int which) { s.tile = std::clamp(which, 0, cells_ - 1) * tiles_; }
  void cycle(int n, int frames) { cell((n - 1) / frames % cells_); }
  void once(int n, int frames) { cell((n - 1) / frames); }
  void offset(double x, double y) {
    s.ox = down(x);
    s.oy = down(y);
  }

 private:
  int tiles_ = 1, cells_ = 1;
};

void addAll(AnimNames& names, SpriteCallback callback, std::string_view all);  // `all`: names separated by blanks

}  // namespace gen3::fallback
