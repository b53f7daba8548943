/*
 * Keeps the sprite records and turns them once a frame into a list of entries to draw, front to
 * back. `createAt` fills a record from a template, `animateAll` runs callbacks and animations, and
 * `buildOam` computes corners, sorts and copies the visible records out. The entries hold their
 * own copy of the matrix, so later changes to `matrices` do not reach a list already built.
 * Palette rows are found by tag; matrices are handed out by a bitmap.
 */
#include "gen3/video/sprites.hpp"

#include <numeric>
#include <stdexcept>

#include "base/format.hpp"

namespace gen3 {
namespace {

constexpr std::pair<int, int> SIZES[3][4] = {
    // by shape: square, wide, tall
    {{8, 8}, {16, 16}, {32, 32}, {64, 64}},
    {{16, 8}, {32, 8}, {32, 16}, {64, 32}},
    {{8, 16}, {8, 32}, {16, 32}, {32, 64}},
};

bool shown(const SpriteRecord& s) { return s.inUse && !s.invisible; }

// Smaller lies in front: by priority, then the lower on the screen.
int sortKey(const SpriteRecord& s) {
  // Rows from 160 on lie below the screen, so they are read as wrapped round above it: 250 becomes
  // -6.
  int y = s.oam.y >= 160 ? s.oam.y - 256 : s.oam.y;
  // A 64 tall sprite in a doubled box covers 128 rows, so from 129 on it wraps past 256 to the top
  // of the screen: 150 becomes -106 and reaches down to row 21.
  if (s.oam.affineMode == Sprites::AFFINE_DOUBLE && s.oam.size == 3 && s.oam.shape != 1 && y > 128) y -= 256;
  // `y` lies between -127 and 159 here, so 512 - y stays within 353 to 639 and cannot spill over
  // into the subpriority, which counts in steps of 1024.
  return ((s.subpriority & 0xFF) + 256 * s.oam.priority) * 1024 + 512 - y;
}

}  // namespace

Sprites::Sprites(Palette& palette) : palette(palette) {
  oamBuffer.reserve(MAX);
  oamShown.reserve(MAX);
  resetData();
  freeAllPalettes();
}

// `order` must remain a permutation of 0 to 63, since `sort` only moves its entries; starting from
// rising numbers lets the lower number win among equals.
void Sprites::resetData() {
  sprites = {};
  std::iota(order.begin(), order.end(), uint8_t(0));
  matrixBitmap = 0;
  resetMatrices();
  affineStates.fill({});
  oamLimit = MAX;
  oamBuffer.clear();
}

// --- sizes

std::pair<int, int> Sprites::dims(int shape, int size) { return SIZES[shape][size]; }

Result<Sprites::Shape> Sprites::shapeOf(int w, int h) {
  for (int shape = 0; shape < 3; ++shape)
    for (int size = 0; size < 4; ++size)
      if (dims(shape, size) == std::pair(w, h)) return Shape{shape, size};
  return fail(format("gba_sprites: no OBJ shape for %dx%d", w, h).value());
}

// Bit 1 is set in both `AFFINE_ERASE` and `AFFINE_DOUBLE`. A 64x32 sprite gets (-32, -16), or
// (-64, -32) in a doubled box.
void Sprites::calcCenterToCornerVec(SpriteRecord& s, int shape, int size, int affineMode) {
  auto [w, h] = dims(shape, size);
  bool doubled = affineMode & 2;
  s.centerToCornerVecX = doubled ? -w : -w / 2;
  s.centerToCornerVecY = doubled ? -h : -h / 2;
}

// Leaves the corner offsets as they were; a new size needs `calcCenterToCornerVec` as well. On
// failure the sprite is unchanged.
Result<> Sprites::setShape(SpriteRecord& s, int w, int h) {
  auto found = shapeOf(w, h);
  if (!found) return fail(found.error());
  s.oam.shape = found->shape;
  s.oam.size = found->size;
  return {};
}

// --- palettes and matrices

void Sprites::freeAllPalettes() {
  paletteTags.fill(TAG_NONE);
  reservedPalettes = 0;
}

// The search begins after the reserved rows, so a tag set in one of those is not found. Searching
// for `TAG_NONE` finds a free row.
int Sprites::indexOfPaletteTag(int tag) const {
  for (size_t row = size_t(reservedPalettes); row < paletteTags.size(); ++row)
    if (paletteTags[row] == tag) return int(row);
  return NONE;
}

int Sprites::loadPalette(int tag, std::span<const uint16_t> colors) {
  // A tag that already has a row keeps the colours loaded there; the new ones are ignored.
  if (int row = indexOfPaletteTag(tag); row != NONE) return row;
  int row = indexOfPaletteTag(TAG_NONE);
  if (row == NONE) return NONE;
  paletteTags[size_t(row)] = tag;
  palette.load(colors, Palette::OBJ_OFFSET + 16 * row, 16);
  return row;
}

int Sprites::allocMatrix() {
  for (int i = 0; i < MATRIX_COUNT; ++i) {
    if (matrixBitmap >> i & 1) continue;
    matrixBitmap |= 1u << i;
    return i;
  }
  return NONE;
}

void Sprites::setMatrix(int n, int a, int b, int c, int d) { matrices[size_t(n)] = {int16_t(a), int16_t(b), int16_t(c), int16_t(d)}; }

// --- sprites

int Sprites::create(const ObjTemplate& from, int x, int y, int subpriority) {
  for (int i = 0; i < MAX; ++i)
    if (!get(i).inUse) return createAt(i, from, x, y, subpriority);
  return MAX;
}

int Sprites::createAt(int i, const ObjTemplate& from, int x, int y, int subpriority) {
  auto form = shapeOf(from.w, from.h);
  // Checked before the record is touched, so a throw leaves the old sprite in place.
  if (!form) throw std::runtime_error(form.error());
  SpriteRecord& s = get(i) = {};
  s.id = i;
  s.inUse = s.animBeginning = s.affineAnimBeginning = true;
  s.x = x;
  s.y = y;
  s.subpriority = subpriority;
  s.oam = {.shape = form->shape,
           .size = form->size,
           .affineMode = from.affineMode,
           .objMode = from.objMode,
           .priority = from.priority,
           .paletteNum = from.paletteNum,
           .bpp = from.bpp};
  s.anims = from.anims;
  s.affineAnims = from.affineAnims;
  s.sheet = from.sheet;
  s.callback = from.callback;
  calcCenterToCornerVec(s, form->shape, form->size, from.affineMode);
  // Sets the first picture already, so that a sprite shown before its first `animate` has the
  // right one.
  if (!from.anims.empty() && !from.anims[0].empty() && from.anims[0][0].op == AnimOp::Frame) s.frame = from.anims[0][0].frame;
  if (from.affineMode & 1) initAffineAnim(s);
  // A tag that no row holds gives 0xFF & 15 = 15, the last row.
  if (from.paletteTag != TAG_NONE) s.oam.paletteNum = indexOfPaletteTag(from.paletteTag) & 15;
  return i;
}

void Sprites::initAffineAnim(SpriteRecord& s) {
  int matrix = allocMatrix();
  if (matrix == NONE) return;  // none is free: it shares the first
  calcCenterToCornerVec(s, s.oam.shape, s.oam.size, s.oam.affineMode);
  s.oam.matrixNum = matrix;
  s.affineAnimBeginning = true;
  affineStateReset(matrix);
}

// Wipes the whole record, context and callback included, but the matrix bit stays set.
void Sprites::destroy(SpriteRecord& s) {
  if (s.inUse) s = {};
}

void Sprites::animateAll() {
  for (int i = 0; i < MAX; ++i) {
    SpriteRecord& s = get(i);
    if (!s.inUse) continue;
    if (s.callback) s.callback(s, *this);
    // Asked again because the callback may have destroyed its own sprite. A sprite created by a
    // callback still gets its turn in this pass if its number is higher.
    if (s.inUse) animate(s);
  }
}

// --- what is shown

void Sprites::buildOam() {
  for (int i = 0; i < MAX; ++i) {
    SpriteRecord& s = get(i);
    if (!shown(s)) continue;
    // Wraps as the hardware's coordinates do: -8 becomes 504 across and 248 down. This must
    // precede `sort`, whose keys read `oam.y`.
    s.oam.x = (s.x + s.x2 + s.centerToCornerVecX) & 0x1FF;
    s.oam.y = (s.y + s.y2 + s.centerToCornerVecY) & 0xFF;
  }
  sort();
  oamBuffer.clear();
  for (uint8_t i : order) {
    // `order` runs front to back, so the limit drops the sprites furthest behind.
    if (int(oamBuffer.size()) >= oamLimit) break;
    const SpriteRecord& s = get(i);
    if (!shown(s)) continue;
    auto [w, h] = dims(s.oam.shape, s.oam.size);
    oamBuffer.push_back({s.sheet, s.frame, w, h, s.oam.x, s.oam.y, s.oam.affineMode, s.oam.objMode, s.oam.priority, s.oam.paletteNum,
                         s.oam.bpp, s.oam.hFlip, s.oam.vFlip, s.oam.matrixNum, matrices[size_t(s.oam.matrixNum % MATRIX_COUNT)]});
  }
}

// Insertion sort from last frame's order, which is mostly right already; equals keep their places.
void Sprites::sort() {
  std::array<int, MAX> keys;
  // Keys go by sprite number, not by place in `order`, so they stay valid while entries move.
  for (size_t i = 0; i < keys.size(); ++i) keys[i] = sortKey(sprites[i]);
  for (size_t i = 1; i < order.size(); ++i) {
    uint8_t moved = order[i];
    size_t to = i;
    for (; to > 0 && keys[order[to - 1]] > keys[moved]; --to) order[to] = order[to - 1];
    order[to] = moved;
  }
}

}  // namespace gen3
