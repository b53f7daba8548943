// The records of a battle's animations: particles, tasks, and how each battler and the stage are shown.
#pragma once

#include <map>

#include "gen3/battle/battler.hpp"
#include "host/graphics.hpp"

namespace gen3 {

// Memory that a callback keeps with its slot: made when first asked for, replaced when another type is asked for, freed with the slot.
class SlotMemory {
 public:
  static constexpr size_t SIZE = 192;
  SlotMemory() = default;
  SlotMemory(const SlotMemory&) = delete;
  SlotMemory& operator=(const SlotMemory&) = delete;
  ~SlotMemory() { clear(); }

  template <class T>
  T& as() {
    static_assert(sizeof(T) <= SIZE && alignof(T) <= alignof(std::max_align_t), "keep it smaller, or in a pointer");
    if (end_ != &end<T>) {
      clear();
      new (bytes_) T();
      end_ = &end<T>;
    }
    return *std::launder(reinterpret_cast<T*>(bytes_));
  }
  void clear() {
    if (end_) std::exchange(end_, nullptr)(bytes_);
  }

 private:
  template <class T>
  static void end(std::byte* bytes) {
    std::launder(reinterpret_cast<T*>(bytes))->~T();
  }
  alignas(std::max_align_t) std::byte bytes_[SIZE];
  void (*end_)(std::byte*) = nullptr;
};

struct SlotRef {  // a sprite or a task; it resolves to null once the slot has been given to another
  int index = -1;
  uint32_t generation = 0;
};

// Which battler an animation means: a position, or a side, which stands for its battler that takes part at the moment. Keep the key and ask
// `AnimVm::at` each time: a script may exchange attacker and target.
using BattlerKey = int;
constexpr BattlerKey NOBODY = -1, ON_PLAYERS_SIDE = 4, ON_FOES_SIDE = 5;

struct Rgb {  // 0 to 1
  float r = 0, g = 0, b = 0;
};
struct Blend {
  int coeff = 0;  // sixteenths
  uint16_t color = 0;
};
struct PalAffine {  // each channel times `m`, plus `r`, `g` or `b`; `m` below 0 inverts colours
  float m = 1, r = 0, g = 0, b = 0;
  bool operator==(const PalAffine&) const = default;
};
struct BlendWeights {  // weights in sixteenths: of what is drawn, and of what lies below it
  int eva = 16, evb = 0;
};

struct AnimTag;
struct AnimSprite;
struct AnimTask;
class AnimVm;
class AnimPainter;

// Steps write these fields, and the painter draws them; callbacks never draw.
struct AnimSprite {
  bool active = false, visible = true, hFlip = false, vFlip = false;
  bool counted = false;          // the script waits for it
  bool followsPriority = false;  // its depth follows from the next two; else it is `z`
  int priority = 2, subpriority = 0;
  float z = 150;
  float x = 0, y = 0, ox = 0, oy = 0;  // its centre, and an offset
  float alpha = 1, rotation = 0, scaleX = 1, scaleY = 1;
  std::optional<std::pair<float, float>> pivot;  // absent: its centre
  bool additive = false, blended = false;        // `blended`: translucent, with the weights in `AnimVm::share`

  // Its picture: consecutive tiles of a sheet, or `picture`.
  AnimTag *tag = nullptr, *palTag = nullptr;  // `palTag`: the sheet whose palette it uses, if not its own
  int w = 32, h = 32, tile = 0;
  Ref<host::Image> picture;
  int copyOf = -1, copiedLook = -1;  // or a copy of the battler at position `copyOf`; `copiedLook`: with the picture of another battler
  std::optional<Blend> blend;
  std::optional<PalAffine> palAffine;
  bool gray = false;
  bool hole = false;                                        // it cuts a hole into the veil over the field, and is not drawn itself
  void (*draw)(const AnimSprite&, AnimPainter&) = nullptr;  // for shapes over the whole field, which have no picture

  BattlerKey host = NOBODY;
  Ref<Table> row;             // the script's row; null: a task made it. Words such as "target" are not resolved here
  std::array<int, 8> data{};  // not limited to 16 bits: routines wrap where the handheld's sums did
  void (*callback)(AnimSprite&, AnimVm&) = nullptr;

  template <class T>
  T& own() {  // memory of the callback
    return own_.as<T>();
  }

  uint32_t generation = 0;
  SlotMemory own_;
};

struct AnimTask {
  enum class Kind : uint8_t { Visual, Sound, Aux };  // which of the script's waits it holds up
  bool active = false, uncounted = false;
  Kind kind = Kind::Visual;
  std::string name;
  void (*func)(AnimTask&, AnimVm&) = nullptr;
  void (*draw)(const AnimTask&, AnimPainter&) = nullptr;
  float z = 150;
  Ref<Table> args;             // as the script wrote them
  std::array<int, 16> data{};  // the same as numbers at first, then the task's own
  template <class T>
  T& own() {
    return own_.as<T>();
  }
  template <class T>
  const T& own() const {  // for `draw`: a step must have made it
    return const_cast<AnimTask*>(this)->own_.as<T>();
  }

  uint32_t generation = 0;
  SlotMemory own_;
};

template <class T, size_t FIRST, bool GROWS>
class AnimPool {
 public:
  AnimPool() {
    for (size_t i = 0; i < FIRST; ++i) slots_.push_back(std::make_unique<T>());
  }
  SlotRef acquire() {  // none: all slots are taken
    for (size_t i = 0; i < slots_.size(); ++i)
      if (!slots_[i]->active) return take(i);
    if (!GROWS) return {};
    slots_.push_back(std::make_unique<T>());
    return take(slots_.size() - 1);
  }
  T* get(SlotRef ref) {
    if (ref.index < 0 || size_t(ref.index) >= slots_.size()) return nullptr;
    T& slot = *slots_[size_t(ref.index)];
    return slot.active && slot.generation == ref.generation ? &slot : nullptr;
  }
  void release(T& slot) {
    const uint32_t generation = slot.generation + 1;
    std::destroy_at(&slot);
    std::construct_at(&slot)->generation = generation;
  }
  SlotRef refOf(const T& slot) const {
    const auto at = std::ranges::find(slots_, &slot, [](const auto& owned) { return owned.get(); });
    return {int(at - slots_.begin()), slot.generation};
  }
  size_t size() const { return slots_.size(); }
  T& operator[](size_t index) { return *slots_[index]; }

 private:
  SlotRef take(size_t index) {
    slots_[index]->active = true;
    return {int(index), slots_[index]->generation};
  }
  std::vector<std::unique_ptr<T>> slots_;
};
using AnimSprites = AnimPool<AnimSprite, 128, false>;
using AnimTasks = AnimPool<AnimTask, 48, true>;

// How a battler is shown; its colours are its row of `AnimTints`. It is hidden while any of the four flags says so; each flag has its own
// writer.
struct BattlerPresent {
  int id = 0;
  bool visible = true, blinkHidden = false, invisible = false, battlerInvisible = false;
  bool hidden() const { return !visible || blinkHidden || invisible || battlerInvisible; }
  float ox = 0, oy = 0, alpha = 1, darken = 0, scale = 1, sx = 1, sy = 1, rotation = 0;
  int flash = 0;
  bool hFlip = false, monbg = false, switchedOut = false, substitute = false, ghostUnveiled = false;
  std::optional<float> displayHp, displayExp, substituteY;
  std::optional<int> displayMaxHp, displayLevel;
  std::optional<std::string> displayStatus;  // absent: as the battler has it; empty: healthy
  Ref<Gen3Battler> shown;                    // shown instead of the battler at this position
  std::optional<int> transformSpecies, weatherForm, dezFrame;
  Ref<Creature> weatherFormDez;
  bool pendingTransform = false;
  int mosaic = 0;
  std::optional<Blend> ballTint;  // while it comes out of a ball, or goes into one
  struct StatMask {
    Value layer;  // a number of the cartridge's masks, or the name of a background
    int pal = 0, x = 0, y = 0, eva = 0;
    std::optional<int> evb;  // absent: 16 − `eva`
    SlotRef owner;           // only the task that laid it takes it away
  };
  std::optional<StatMask> statMask;
  struct RowShift {  // px aside, by row of the screen; only the routine that set them takes them back
    std::array<int16_t, 160> rows{};
  };
  std::unique_ptr<RowShift> hShift;
};

enum class SmallBall : uint8_t { Ok, Status, Faint, Empty, Caught };

struct BattleStage {
  float slide = 0;
  bool slideDone = false;
  std::optional<std::pair<int, int>> win0;  // rows that are seen while the scene opens
  struct Entry {                            // the foreground that passes meanwhile: grass, a wave, a crack
    std::string key, kind;
    int env = 0;
    float x = 0, y = 0, alpha = 1;
  };
  std::optional<Entry> entry;
  struct Trainer {
    bool visible = false;
    float ox = 0, oy = 0, x = 0, x2 = 0;
    int frame = 0, gender = 0;
    std::optional<int> picId, pic2, gender2;
    std::vector<std::pair<int, float>> fronts;  // trainers side by side: picture, x
  } player, enemy;
  struct Ball {
    bool visible = false;
    float x = 0, y = 0, ox = 0, oy = 0, rot = 0, darken = 0, flash = 0, alpha = 1;
    int frame = 0, battler = 0, ballId = 0;
    std::optional<Blend> blend;
  } ball;
  std::array<std::optional<Ball>, 4> balls;
  struct Healthbox {
    bool visible = false;
    float ox = 0;
    std::optional<Blend> levelUpBlend;
    bool paperGlows = false;  // `levelUpBlend` tints its paper, not its frame
  };
  std::array<Healthbox, 4> healthbox;
  struct PartyBar {
    bool visible = false, extended = false;  // `extended`: on its way out
    float ox = 0, oy = 0, alpha = 1;
    struct Ball {
      SmallBall look = SmallBall::Empty;
      float ox = 0;
      bool hidden = false;
    };
    std::array<Ball, 6> balls;
  } playerBar, enemyBar;
  float enemyBgOx = 0, playerBgOx = 0, bgDim = 0;
  int bgFlash = 0;  // sixteenths towards white: a ball opens
};

}  // namespace gen3
