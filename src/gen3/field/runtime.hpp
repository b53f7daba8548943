// `Runtime`: a session on the field, from its first step to its last.
#pragma once

#include "gen3/field/field.hpp"
#include "gen3/video/display.hpp"

namespace gen3 {

class Runtime {
 public:
  explicit Runtime(Game& game);
  ~Runtime();

  Game& game;
  Field field;

  // `reason`: "continue", "new_game", or what another generation's game says. Fails for a map that the edition lacks.
  Result<> start(std::string_view reason);
  void stop();
  bool isActive() const { return field.running(); }
  void update(double dt);  // one logic step
  void draw(const FieldPass& pass);
  bool freeRoam();  // he walks about, and nobody asks him anything
  int vblankCounter() const { return vblank_; }

 private:
  int vblank_ = 0;
};

}  // namespace gen3
