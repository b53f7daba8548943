#include "gen3/field/field_view.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // the ground alone, and nothing that moves

namespace gen3 {

struct FieldView::Picture {
  Ref<host::Image> ground;  // the player stands in its middle
  int columns = 0, rows = 0;
  Cell middle;
  std::string map;
};

FieldView::FieldView(Field& field) : field_(field), picture_(std::make_unique<Picture>()) { field.game.tileLayer = this; }
FieldView::~FieldView() { field_.game.tileLayer = nullptr; }

void FieldView::invalidate() { picture_->ground = nullptr; }
void FieldView::invalidateLayoutCell(const LayoutNative& layout, int x, int y) { invalidate(); }
void FieldView::invalidateLayer() { invalidate(); }
void FieldView::setFlashLevel(int level) { flashLevel_ = level; }
int FieldView::maxFlashLevel() const { return 4; }
int FieldView::radiusForLevel(int level) const { return level ? 72 : 0; }
std::optional<int> FieldView::flashRadius() const { return radius_; }
bool FieldView::animateFlashLevel(int from, int to) { return setFlashLevel(to), false; }
int FieldView::setDefaultFlashLevel(std::string_view map) { return 0; }
bool FieldView::setBgPaletteOverride(int slot, std::span<const host::Pixel> colours) { return false; }

// --- the picture

namespace {

// Metatiles of a set, each 16×16 places of its palettes.
struct Tiles {
  std::string bytes;
  std::map<int, size_t> at;

  explicit Tiles(std::optional<std::string> read) : bytes(std::move(read).value_or("")) {
    constexpr size_t HEAD = 10, PICTURE = CELL * CELL;
    if (bytes.size() < HEAD || !bytes.starts_with("IDX1")) return;
    const size_t count = size_t(u16(8));
    if (bytes.size() < HEAD + count * (2 + PICTURE)) return;
    for (size_t i = 0; i < count; ++i) at.emplace(u16(HEAD + 2 * i), HEAD + 2 * count + i * PICTURE);
  }
  int u16(size_t from) const { return uint8_t(bytes[from]) | uint8_t(bytes[from + 1]) << 8; }
};

std::array<host::Pixel, 256> coloursFrom(const std::string& bytes) {
  std::array<host::Pixel, 256> made{};
  for (size_t i = 0; i < made.size() && 2 * i + 1 < bytes.size(); ++i) {
    const int color = uint8_t(bytes[2 * i]) | uint8_t(bytes[2 * i + 1]) << 8;
    auto wide = [](int five) { return uint8_t((five & 31) * 255 / 31); };
    made[i] = {wide(color), wide(color >> 5), wide(color >> 10), 255};
  }
  return made;
}

}  // namespace

static Ref<host::Image> bake(Game& game_, host::Graphics& graphics, int columns_, int rows_) {
  host::ImageData picture(columns_ * CELL, rows_ * CELL, {24, 28, 40, 255});
  const MapDef& map = *game_.map.def;
  const std::string folder = game_.cache.paths.NATIVE_ROOT + "/pairs/" + map.pair + "/";
  const auto colours = coloursFrom(game_.cache.read(folder + "palettes.bin").value_or(""));
  const int left = game_.player->cellX - columns_ / 2, top = game_.player->cellY - rows_ / 2;
  for (const char* layer : {"mids.idx", "mids_mid.idx", "mids_over.idx"}) {
    const Tiles tiles(game_.cache.read(folder + layer));
    const bool ground = layer == std::string_view("mids.idx");
    for (int cell = 0; map.midLayout && !tiles.at.empty() && cell < columns_ * rows_; ++cell) {
      const int x = cell % columns_, y = cell / columns_;
      const auto tile = tiles.at.find(map.midLayout->midAt(left + x, top + y));
      if (tile == tiles.at.end()) continue;
      for (int i = 0; i < CELL * CELL; ++i) {
        const uint8_t place = uint8_t(tiles.bytes[tile->second + size_t(i)]);
        if (ground || place % 16) picture.set(x * CELL + i % CELL, y * CELL + i / CELL, colours[place]);
      }
    }
  }
  return graphics.newImage(picture);
}

void FieldView::draw(const FieldPass& pass) {
  Game& game = field_.game;
  if (!game.map.def || !game.renderer || !game.renderer->graphics) return;
  host::Graphics& graphics = *game.renderer->graphics;
  viewW_ = pass.w, viewH_ = pass.h;
  const int columns = (pass.w / CELL + 3) | 1, rows = (pass.h / CELL + 3) | 1;
  Picture& p = *picture_;
  const Cell here{game.player->cellX, game.player->cellY};
  if (!p.ground || !p.ground->alive() || columns > p.columns || rows > p.rows || p.map != game.map.current || !(p.middle == here)) {
    p.columns = columns, p.rows = rows, p.middle = here, p.map = game.map.current;
    p.ground = bake(game, graphics, columns, rows);
  }
  const float middleX = std::floor(float(pass.w) / 2), middleY = std::floor(float(pass.h) / 2);
  graphics.setColor({});
  if (p.ground && pass.part != FieldPass::Part::Actors)
    graphics.draw(p.ground, middleX - float(p.columns * CELL) / 2, middleY - float(p.rows * CELL) / 2);
  if (pass.part == FieldPass::Part::Ground) return;
  graphics.setColor({.12f, .14f, .24f, 1});
  graphics.ellipse(true, middleX, middleY - 1, 6, 8);
  graphics.setColor({.93f, .36f, .27f, 1});
  graphics.ellipse(true, middleX, middleY + 1, 4.5f, 5.5f);
  graphics.setColor({.98f, .84f, .7f, 1});
  graphics.ellipse(true, middleX, middleY - 5, 3.5f, 3.5f);
  graphics.setColor({});
}

}  // namespace gen3
