/*
 * Puts the player on the session's map and paints the cells around him as a still picture. `start`
 * must succeed first: it sets `game_.map`, which `draw` checks and `bake` reads. `draw` keeps the
 * baked picture in `ground_` and lays it under the middle of the view, with a simple figure on
 * top. The destructor takes the field and the map out of the game again.
 */
#include "gen3/game/still_field.hpp"

#include "base/logger.hpp"

namespace gen3 {

static constexpr int CELL = 16;

StillField::~StillField() {
  game_.field = nullptr;
  game_.map = {};
}

// Tags form a set, so a tag locked twice is free after one unlock; an unknown tag is ignored.
void StillField::unlock(std::string_view tag) {
  if (auto held = locks_.find(tag); held != locks_.end()) locks_.erase(held);
}

Result<> StillField::start() {
  const Gen3Session& session = *game_.session;
  const Ref<MapDef> def(game_.data->get("maps")[session.map].as<MapDef>());
  // Checked before the game is touched, so a failed start leaves the old map and player as they
  // were.
  if (!def) return fail("there is no map " + session.map);
  game_.map = {.current = session.map, .def = def};
  PlayerState& player = *game_.player;
  player = PlayerState();
  player.cellX = player.targetX = player.prevCellX = session.x, player.cellY = player.targetY = player.prevCellY = session.y;
  player.px = session.x * CELL, player.py = session.y * CELL;
  player.facing = session.facing;
  player.elevation = session.elevation;
  // Makes the next `draw` bake again, as it does not itself notice a new map or position.
  ground_ = nullptr;
  Logger::warn("[game3/field] %s stands still: nobody can walk yet, there are no people and no scripts", session.map);
  return {};
}

// --- the picture

namespace {

// Metatiles of a set, each 16×16 places of its palettes.
struct Tiles {
  std::string bytes;
  std::map<int, size_t> at;

  // Layout: the mark IDX1, the count at byte 8, a list of 2-byte ids, then 256 bytes per picture.
  // With two ids the second picture starts at 10 + 4 + 256 = 270. A missing, foreign or short file
  // leaves `at` empty, and `bake` skips that layer.
  explicit Tiles(std::optional<std::string> read) : bytes(std::move(read).value_or("")) {
    constexpr size_t HEAD = 10, PICTURE = CELL * CELL;
    if (bytes.size() < HEAD || !bytes.starts_with("IDX1")) return;
    const size_t count = size_t(u16(8));
    if (bytes.size() < HEAD + count * (2 + PICTURE)) return;
    for (size_t i = 0; i < count; ++i) at.emplace(u16(HEAD + 2 * i), HEAD + 2 * count + i * PICTURE);
  }
  int u16(size_t from) const { return uint8_t(bytes[from]) | uint8_t(bytes[from + 1]) << 8; }
};

// Two bytes per colour, low byte first, with five bits per channel: 31 widens to 255 and 16 to
// 131.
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

void StillField::bake(host::Graphics& graphics, int columns, int rows) {
  // A view 240 wide asks for 240 / 16 + 3 = 18 columns, made 19 here, so 9 lie on each side of the
  // player.
  columns_ = columns | 1, rows_ = rows | 1;  // one in the middle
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
        // The ground layer paints every place; in the upper ones the first colour of each 16 is
        // see-through.
        if (ground || place % 16) picture.set(x * CELL + i % CELL, y * CELL + i / CELL, colours[place]);
      }
    }
  }
  ground_ = graphics.newImage(picture);
}

void StillField::draw(host::Graphics& graphics, const FieldPass& pass) {
  if (!game_.map.def) return;
  const int columns = pass.w / CELL + 3, rows = pass.h / CELL + 3;
  if (!ground_ || !ground_->alive() || columns > columns_ || rows > rows_) bake(graphics, columns, rows);
  const float middleX = std::floor(float(pass.w) / 2), middleY = std::floor(float(pass.h) / 2);
  graphics.setColor({});
  if (ground_ && pass.part != FieldPass::Part::Actors)
    graphics.draw(ground_, middleX - float(columns_ * CELL) / 2, middleY - float(rows_ * CELL) / 2);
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
