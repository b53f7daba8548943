// `FieldEffects`: field effects, the small animations on the map: grass that closes over the feet, ripples, dust, emotes over heads, the
// bird that carries the player away. Each ends by itself and then calls back, with pictures or without.
#pragma once

#include <functional>
#include <map>

#include "gen3/field/field_actor.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class EffectMirrors;
class Field;
class FxDunmere;
class FldeffMisc;
struct EffectCamera;
struct EffectStage;

class FieldEffects {
 public:
  using Done = std::function<void()>;
  using Handler = std::function<bool()>;  // starts an effect; false: it did not start

  explicit FieldEffects(Field& field);
  ~FieldEffects();

  // --- the step and the picture (field_effects.cpp, field_effects_draw.cpp)
  void step();
  void stepSurfBob();
  void resetSurfBob();
  int surfPlayerY2() const;  // px that the waves lift the avatar
  void collectActors(std::vector<FieldActor>& actors, float camX, float camY);
  void drawBehind(float camX, float camY);
  void drawFront(float camX, float camY);
  void drawOverlay(float camX, float camY);  // on the picture of 240×160
  float bgFlashAlpha() const;                // opacity of the white flash over the ground, below people
  void invalidate();

  // --- effects that other services start
  void tallGrassAt(int cx, int cy, bool seekEnd);
  void leaveTallGrass();
  void clearTallGrass();
  void startCutGrass(int cx, int cy, Done done);
  void startFlash(Done done);
  void startLandingShake(Done done = {});
  bool animateFlashLevel(int from, int to);  // → it runs; each step sets the view's flash radius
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
  void startRipple(Cell cell);
  void startDust(Cell cell);
  int count(std::string_view kind) const;  // running effects of that kind: "tracks" "ripple" …

  // --- by the cartridge's numbers, as scripts start them (field_effects_script.cpp)
  bool setFieldEffectArgument(int slot, int value);
  int fieldEffectArgument(int slot, int otherwise = 0) const;
  std::string_view fldeffName(int number) const;  // "FLDEFF_…"; empty: none
  bool doFieldEffect(int number);
  bool isFieldEffectActive(int number) const;
  void waitFieldEffect(int number, Done done);
  std::map<std::string, Handler, std::less<>> HANDLERS;  // by "FLDEFF_…" name; other services add theirs, the first one counts

  FxDunmere* dunmere() const;  // null: the first family's effects
  FldeffMisc& misc() const { return *misc_; }
  EffectStage& stage() const { return *stage_; }  // sheets and sounds, for effects that run outside of this class

 private:
  struct Running;
  struct Grass;
  struct Surf;
  struct Waiter {
    int number;
    Done done;
  };

  Running& start(Running running);
  template <class F>
  void each(F&& turn) const;
  void stepRunning();
  void resolveWaiters();

  // --- under the avatar's feet (field_effects_ground.cpp)
  void updateGroundEffects();
  void onMapChanged(Cell now);
  void clearGroundEffects();
  void onSpawned(std::optional<int> here, std::optional<int> before);
  void onStepBegan(std::optional<int> here, std::optional<int> before);
  void onStepEnded(std::optional<int> here, bool jumped, bool landing);
  void startSplash();
  void updateWading(std::optional<int> here, std::optional<int> before);
  void startFootprints(std::optional<int> before);

  void addGrass(std::vector<FieldActor>& actors);
  void addPeople(std::vector<FieldActor>& actors);
  void addShadow(std::vector<FieldActor>& actors);
  void drawSurfBlob(const EffectCamera& camera);

  void installHandlers();
  bool emoteByScript(std::string_view emote);

  Field& field_;
  std::unique_ptr<EffectStage> stage_;
  std::unique_ptr<EffectMirrors> mirrors_;
  std::unique_ptr<FxDunmere> dunmere_;
  std::unique_ptr<FldeffMisc> misc_;
  std::vector<std::unique_ptr<Running>> running_;  // null: ended in this step
  std::unique_ptr<Grass> grass_;
  std::unique_ptr<Surf> surf_;
  std::array<std::optional<int>, 16> arguments_;
  std::vector<Waiter> waiters_;
};

}  // namespace gen3
