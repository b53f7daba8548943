// Simpler forms of the routines, for names that have no other and for routines that failed. A cartridge's script can rely on them: they
// take as long, and every battler is restored in the end.
#pragma once

#include "gen3/battle_anims/routines.hpp"

namespace gen3::fallback {

void addFallbackMoves(AnimNames& names);   // battlers that shake and slide,
void addFallbackShapes(AnimNames& names);  // stretch, turn, dig
void addFallbackColors(AnimNames& names);
void addFallbackParticles(AnimNames& names);  // particles that stay in place,
void addFallbackFlights(AnimNames& names);    // and particles that fly
void addFallbackWeather(AnimNames& names);    // what is drawn over the field and behind the battlers

// The arguments of a script's row. Missing ones are 0 for a task, and `usual` for a particle.
class ScriptArgs {
 public:
  explicit ScriptArgs(const TaskFlow& f) : vm_(*f.vm), words_(f.vm->tasks.get(f.self())->args) {}
  ScriptArgs(const AnimSprite& s, const SpriteFlow& f) : vm_(*f.vm), words_(Value(s.row)["args"]) {}
  int operator()(int i, int usual = 0) const { return words_[i + 1].isNumber() ? words_[i + 1].whole() : usual; }
  int least(int i, int least) const { return std::max((*this)(i), least); }
  int position(int i) const { return vm_.at(vm_.named(words_[i + 1].isNone() ? Value(0) : words_[i + 1])); }

 private:
  AnimVm& vm_;
  Value words_;
};

// Calls `each` in so many frames, counted from 0; the code after it runs in the next frame.
template <class F>
void during(int frames, F&& each) {
  for (int frame = 0; frame < frames; ++frame) {
    each(frame);
    AnimFlow::frame();
  }
}
inline float part(int frame, int of) { return float(frame) / float(std::max(of, 1)); }
inline float swell(int frame, int of) { return float(std::sin(M_PI * part(frame, of))); }  // from 0 to 1 and back to 0
inline float down(double value) { return float(std::floor(value)); }                       // to whole pixels

}  // namespace gen3::fallback
