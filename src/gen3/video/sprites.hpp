// `Sprites`: the handheld's sprite manager: 64 sprites with animations, 32 matrices for those that turn or grow, 16 palette rows handed out
// by tag. A frame: `animateAll`, `buildOam`; `loadOam` then shows that list from the next vertical blank on.
#pragma once

#include <array>

#include "gen3/video/affine.hpp"
#include "gen3/video/index_images.hpp"
#include "gen3/video/palette.hpp"

namespace gen3 {

enum class AnimOp : uint8_t {
  End,    // the picture stays
  Frame,  // shows a picture for `duration` updates
  Jump,   // to the frame command `target`
  Loop,   // repeats the commands since the last loop, or since the start, `count` more times
};

struct ObjAnimCmd {
  AnimOp op = AnimOp::End;
  int frame = 0, duration = 0;
  bool hFlip = false, vFlip = false;
  int target = 0, count = 0;
};

struct ObjAffineAnimCmd {
  AnimOp op = AnimOp::End;
  int xScale = 0, yScale = 0, rotation = 0;  // 256 = natural size, 256 = a full turn
  int duration = 0;                          // 0: becomes that; else grows and turns by it in so many updates
  int target = 0, count = 0;
};

// The tables outlive the sprites that use them: make them `constexpr`.
template <class Command>
using Animations = std::span<const std::span<const Command>>;

class Sprites;
struct SpriteRecord;
using SpriteCallback = void (*)(SpriteRecord& sprite, Sprites& sprites);

struct ObjTemplate {
  int w = 8, h = 8;  // one of the twelve sizes
  int affineMode = 0, objMode = 0, priority = 0, paletteNum = 0;
  int bpp = 4;
  int paletteTag = 0xFFFF;  // takes the row that holds this tag
  Animations<ObjAnimCmd> anims = {};
  Animations<ObjAffineAnimCmd> affineAnims = {};
  Ref<IndexSheet> sheet = {};
  SpriteCallback callback = nullptr;  // called each frame, before the animation
};

struct SpriteRecord {
  int id = 0;
  bool inUse = false, invisible = false;
  int x = 0, y = 0, x2 = 0, y2 = 0;  // its middle, and what is added to it
  int centerToCornerVecX = 0, centerToCornerVecY = 0;
  int subpriority = 0;  // lower lies in front
  int animNum = 0, animCmdIndex = 0, animDelayCounter = 0, animLoopCounter = 0;
  bool animBeginning = false, animEnded = false, animPaused = false;
  bool affineAnimBeginning = false, affineAnimEnded = false, affineAnimPaused = false;
  bool hFlip = false, vFlip = false;  // added to each picture's own
  int frame = 0;
  std::array<int, 8> data{};  // free for the callback
  void* context = nullptr;    // the object that the callback works for

  struct Oam {  // what the hardware gets
    int shape = 0, size = 0, affineMode = 0, objMode = 0, priority = 0, paletteNum = 0, matrixNum = 0, bpp = 4;
    int x = 0, y = 0;  // the corner, of 512 and 256
    bool hFlip = false, vFlip = false;
  } oam;

  Animations<ObjAnimCmd> anims = {};
  Animations<ObjAffineAnimCmd> affineAnims = {};
  Ref<IndexSheet> sheet = {};
  SpriteCallback callback = nullptr;
};

struct AffineAnimState {
  int animNum = 0, animCmdIndex = 0, delayCounter = 0, loopCounter = 0;
  int16_t xScale = 0x100, yScale = 0x100;
  int rotation = 0;  // 0x10000 a turn
};

struct OamEntry {  // a sprite as it is shown
  Ref<IndexSheet> sheet;
  int frame = 0;
  int w = 8, h = 8, x = 0, y = 0;
  int affineMode = 0, objMode = 0, priority = 0, paletteNum = 0, bpp = 4;
  bool hFlip = false, vFlip = false;
  int matrixNum = 0;
  SpriteMatrix matrix;

  bool affine() const { return affineMode & 1; }
};

class Sprites {
 public:
  static constexpr int MAX = 64, MATRIX_COUNT = 32, TAG_NONE = 0xFFFF, NONE = 0xFF;
  static constexpr int AFFINE_OFF = 0, AFFINE_NORMAL = 1, AFFINE_ERASE = 2,
                       AFFINE_DOUBLE = 3;  // erase: never drawn; double: in a doubled box
  static constexpr int OBJ_NORMAL = 0, OBJ_BLEND = 1, OBJ_WINDOW = 2;

  explicit Sprites(Palette& palette);

  Palette& palette;
  std::array<SpriteRecord, MAX + 1> sprites;  // the last is a dummy to write to when all are taken
  std::array<uint8_t, MAX> order;             // front to back, kept from frame to frame
  std::array<SpriteMatrix, MATRIX_COUNT> matrices;
  uint32_t matrixBitmap = 0;                               // those in use; only `resetData` frees them
  std::array<AffineAnimState, MATRIX_COUNT> affineStates;  // the animation of the sprite that has this matrix
  std::array<int, 16> paletteTags;                         // the tags of the sprites' palette rows
  int reservedPalettes = 0;                                // the first rows, never handed out
  int oamLimit = MAX;
  std::vector<OamEntry> oamBuffer, oamShown;

  struct Shape {
    int shape = 0, size = 0;
  };
  static std::pair<int, int> dims(int shape, int size);
  static Result<Shape> shapeOf(int w, int h);
  static void calcCenterToCornerVec(SpriteRecord& s, int shape, int size, int affineMode);
  static Result<> setShape(SpriteRecord& s, int w, int h);
  static void startAnim(SpriteRecord& s, int n);
  static void startAnimIfDifferent(SpriteRecord& s, int n);

  void resetData();  // resets all but palettes and what is shown
  void resetMatrices() { matrices.fill({}); }
  void affineStateReset(int i) { affineStates[size_t(i)] = {}; }

  void freeAllPalettes();
  void setReservedPalettes(int n) { reservedPalettes = n; }
  int indexOfPaletteTag(int tag) const;                        // `NONE`: no row holds it
  int loadPalette(int tag, std::span<const uint16_t> colors);  // its row, loaded once; `NONE`: all are taken
  int allocMatrix();                                           // `NONE`: all are taken
  void setMatrix(int n, int a, int b, int c, int d);

  // Creates a sprite: its number, or `MAX` when there is no room. A template of a size that no sprite has is the program's own fault: it
  // throws.
  int create(const ObjTemplate& from, int x, int y, int subpriority = 0);
  int createAt(int i, const ObjTemplate& from, int x, int y, int subpriority = 0);
  void initAffineAnim(SpriteRecord& s);
  void destroy(SpriteRecord& s);
  SpriteRecord& get(int i) { return sprites[size_t(i)]; }
  static int matrixNumOf(const SpriteRecord& s) { return s.oam.affineMode & 1 ? s.oam.matrixNum : 0; }

  void startAffineAnim(SpriteRecord& s, int n);
  void beginAffineAnim(SpriteRecord& s);
  void continueAffineAnim(SpriteRecord& s);
  void animate(SpriteRecord& s);
  void animateAll();

  void buildOam();
  void loadOam() { oamShown = oamBuffer; }

 private:
  void sort();
  void updateMatrix(int matrix);
  void change(int matrix, const ObjAffineAnimCmd& command);
  int apply(int matrix, const ObjAffineAnimCmd& command);
};

}  // namespace gen3
