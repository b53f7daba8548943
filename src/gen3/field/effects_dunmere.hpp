// `FxDunmere`: the second family's field effects: sand around the feet, tire tracks, splashes, bubbles. Each is a sprite that plays an
// animation at a place or follows the avatar until it is over. Shadows, disguises and berry trees are drawn here, too.
#pragma once

#include "gen3/field/effect_stage.hpp"

namespace gen3 {

struct FxEntry {
  enum class Layer { Actor, Behind, Front };  // among people, below them, over them

  int anim = 0, seek = 0;     // the sheet's animation, and the command it begins with
  float x = 0, y = 0;         // px in the world: the middle of a frame
  std::optional<Cell> along;  // set: it follows the avatar, this many px from the corner of its cell
  Layer layer = Layer::Actor;
  std::string_view effectName = {};  // "FLDEFF_…", for scripts that wait for its end
  std::function<bool()> keep = {};   // false: it is over
  bool restart = false;              // plays again when the avatar moves
  bool stopOnEnd = true;
  std::optional<int> endWait = {};  // steps for which it stays hidden before it is over
  float rise = 0;                   // px a step
  int delay = 0;                    // steps until it shows
  int elevation = 3;
  std::function<bool(FxEntry&)> onStep = {};  // true: it is over
  std::function<void()> onDone = {};          // not called when it is stopped

  // Its owner's functions may read and change these.
  std::string sheet;
  EffectAnim playing;
  int timer = 0;  // steps so far
  bool hidden = false;
  float risen = 0, lastX = 0, lastY = 0;
};

class FxDunmere {
 public:
  using Layer = FxEntry::Layer;
  using Done = std::function<void()>;

  explicit FxDunmere(EffectStage& stage) : stage_(stage), field_(stage.field) {}

  // --- running effects (effects_dunmere.cpp). Null: there is no such sheet, and nothing started.
  FxEntry* spawn(std::string_view sheet, FxEntry entry);
  FxEntry* spawnAt(std::string_view sheet, Cell cell, Cell offset, FxEntry entry);
  bool isActive(std::string_view effectName) const;
  int count(std::string_view sheet) const;
  void stopEffect(std::string_view effectName);  // without calling `onDone`
  void play(FxEntry& entry, int anim);           // switches to another animation of its sheet
  void step();

  // --- under the avatar's feet (effects_dunmere_ground.cpp). Arguments are the behaviours of the current cell and of the one before.
  void onSpawn(Behaviors::Id here, Behaviors::Id before);
  void onBeginStep(Behaviors::Id here, Behaviors::Id before);
  void onFinishStep(Behaviors::Id here);
  void clearGround(Cell shift);  // on another map: cells shift by so much
  void jumpLanding(Cell cell, Behaviors::Id here);
  void setJumpLandingEffect(bool on) { jumpLandings_ = on; }
  static int tireTrackAnim(std::string_view before, std::string_view now);
  FxEntry* startBubbles(Cell cell);

  // --- effects that other services start
  FxEntry* startWaterSurfacing(Cell cell);  // runs until `stopEffect`
  FxEntry* startSparkle(Cell cell, Done done);
  FxEntry* startBerryTreeSparkle(Cell cell);
  FxEntry* startAsh(Cell cell, std::optional<int> metatile = {}, int delay = 1);  // sets the metatile when it appears
  FxEntry* startAshPuff(Cell cell, Done done);
  FxEntry* startAshLaunch(Cell cell, Done done);
  FxEntry* startSandPillar(Cell cell, Done done);

  // --- the picture (effects_dunmere_draw.cpp)
  void collectActors(std::vector<FieldActor>& actors, const EffectCamera& camera);
  void draw(Layer layer, const EffectCamera& camera);
  void invalidate() { trees_.clear(); }

 private:
  struct Shadow {
    std::string_view sheet;
    int offset;
  };
  bool stepEntry(FxEntry& entry);
  void stepObjects();
  void readDisguiseAndTree(ObjectEvent& object);
  EffectAnim* disguiseOf(const ObjectEvent& object);
  void startShortGrass();
  void startSandPile();
  void startTireTracks(Cell cell, int anim);
  std::optional<EffectPicture> pictureOf(const FxEntry& entry);
  void addObject(std::vector<FieldActor>& actors, ObjectEvent& object);
  Shadow shadowFor(int graphicsId);
  std::optional<EffectPicture> treePicture(const ObjectEvent& object);

  EffectStage& stage_;
  Field& field_;
  std::vector<std::unique_ptr<FxEntry>> entries_;  // null: ended in this step

  bool shortGrass_ = false, sand_ = false, jumpLandings_ = true;
  std::string lastMoveDir_;

  Ref<Table> treeManifest_;
  bool treesRead_ = false;
  std::map<std::string, Ref<host::Image>, std::less<>> trees_;  // null: it cannot be read
  struct Disguise {
    Weak<ObjectEvent> wearer;
    EffectAnim anim;
  };
  std::vector<Disguise> disguises_;
};

}  // namespace gen3
