// `FieldEffects`: small scenes on the map: grass that closes over the feet, ripples, dust, bubbles over heads, the bird that carries one
// away. Each is a record that ends by itself and then calls back, with pictures or without.
#pragma once

#include <functional>
#include <map>

#include "gen3/field/field_actor.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
class FxDunmere;
class FldeffMisc;

class FieldEffects {
 public:
  using Done = std::function<void()>;
  using Handler = std::function<bool()>;  // → its effect began

  explicit FieldEffects(Field& field);
  ~FieldEffects();

  // --- the step and the picture (field_effects.cpp, field_effects_draw.cpp)
  void step();
  void stepSurfBob();
  void resetSurfBob();
  int surfPlayerY2() const;  // px that the water lifts him
  void collectActors(std::vector<FieldActor>& actors, float camX, float camY);
  void drawBehind(float camX, float camY);
  void drawFront(float camX, float camY);
  void drawOverlay(float camX, float camY);  // on the picture of 240×160
  float bgFlashAlpha() const;                // of white over the map, below people
  void invalidate();
  void reset();  // nothing runs any more; nobody is called

  // --- those that others start
  void tallGrassAt(int cx, int cy, bool seekEnd);
  void leaveTallGrass();
  void clearTallGrass();
  void startCutGrass(int cx, int cy, Done done);
  void startFlash(Done done);
  void startLandingShake(Done done = {});
  bool animateFlashLevel(int from, int to);  // → it runs; the view hears of every step
  void startFlyOut(Done flownOff);
  void startFlyIn(Done done);
  void startTeleportOut(Done risen);
  void startTeleportIn(Done done);
  void startSweetScent(Done done);
  void startBgFlash(int duration = 8);
  bool startMovePuzzleRock(const Value& localId, int x, int y, int frames);
  bool startDestroyPuzzleRock(const Value& localId, const Value& graphicsId = {});
  void startEmote(ObjectEvent* over, std::string_view emote, Done done);  // null: over the avatar
  void startExclamation(ObjectEvent* over, Done done) { startEmote(over, "exclamation", std::move(done)); }

  // --- by the cartridge's numbers, as scripts start them (field_effects_script.cpp)
  bool setFieldEffectArgument(int slot, int value);
  int fieldEffectArgument(int slot, int otherwise = 0) const;
  void clearFieldEffectArguments();
  std::string_view fldeffName(int number) const;  // "FLDEFF_…"; empty: none
  bool doFieldEffect(int number);
  bool isFieldEffectActive(int number) const;
  void waitFieldEffect(int number, Done done);
  std::map<std::string, Handler, std::less<>> HANDLERS;  // open: others add theirs, unless there is one

  FxDunmere* dunmere() const { return dunmere_.get(); }  // null: the first family's effects
  FldeffMisc& misc() const { return *misc_; }

 private:
  Field& field_;
  std::unique_ptr<FxDunmere> dunmere_;
  std::unique_ptr<FldeffMisc> misc_;
};

}  // namespace gen3
