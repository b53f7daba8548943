// Plainer forms of the routines, for names that have no other, or whose routine failed. A cartridge's script gets along with them: they
// take as long, and everybody is back in the end.
#pragma once

#include "gen3/battle_anims/routines.hpp"

namespace gen3::older {

void addOlderMoves(AnimNames& names);   // battlers that shake and slide,
void addOlderShapes(AnimNames& names);  // stretch, turn, dig
void addOlderColors(AnimNames& names);
void addOlderParticles(AnimNames& names);  // that stay where they are,
void addOlderFlights(AnimNames& names);    // and that fly
void addOlderWeather(AnimNames& names);    // what is drawn over the field and behind those who fight

// What a script's row says. Words that it leaves out are 0 for a task, and for a particle whatever is usual.
class Words {
 public:
  explicit Words(const TaskFlow& f) : vm_(*f.vm), words_(f.vm->tasks.get(f.self())->args) {}
  Words(const AnimSprite& s, const SpriteFlow& f) : vm_(*f.vm), words_(Value(s.row)["args"]) {}
  int operator()(int i, int usual = 0) const { return words_[i + 1].isNumber() ? words_[i + 1].whole() : usual; }
  int least(int i, int least) const { return std::max((*this)(i), least); }
  int position(int i) const { return vm_.at(vm_.named(words_[i + 1].isNone() ? Value(0) : words_[i + 1])); }

 private:
  AnimVm& vm_;
  Value words_;
};

// So many frames, counted from 0; the next call goes on behind them.
template <class F>
void during(int frames, F&& each) {
  for (int frame = 0; frame < frames; ++frame) each(frame), AnimFlow::frame();
}
inline float part(int frame, int of) { return float(frame) / float(std::max(of, 1)); }
inline float swell(int frame, int of) { return float(std::sin(M_PI * part(frame, of))); }  // 0, 1, 0
inline float down(double value) { return float(std::floor(value)); }                       // whole pixels

}  // namespace gen3::older
