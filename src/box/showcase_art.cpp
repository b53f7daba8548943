/*
 * Paints a stage into any rectangle and turns saved stages into PNG wallpapers. `draw` lays down
 * the background colour and pattern, then places each row from `Showcase::resolve` with its own
 * transform, and falls back to simple shapes where a picture is absent. `exportStage` runs the
 * same `draw` on an off-screen canvas, writes the result under a name made from its hash and then
 * calls `prune` to delete exports that are no longer used. The name format is shared: `prune`
 * recognises its files by it, and `Showcase::boxMusic` reads the stage number from it.
 */
#include "box/showcase_art.hpp"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/digests.hpp"
#include "base/guard.hpp"
#include "base/json.hpp"
#include "base/save_serializer.hpp"
#include "box/transaction.hpp"

namespace box {

using host::Rect;

static constexpr const char *FOLDER = "box/showcase", *SCENERY = "assets/box/showcase/scenery-v1";

struct Ground {
  std::string_view name;
  int r, g, b;
};
static constexpr Ground GROUNDS[] = {{"Forest", 46, 92, 61},  {"Sky", 77, 128, 173},    {"Brick", 112, 77, 87},  {"Sunset", 153, 82, 64},
                                     {"Ocean", 36, 107, 128}, {"Midnight", 31, 36, 66}, {"Meadow", 92, 128, 61}, {"Lavender", 110, 87, 148},
                                     {"Sand", 166, 143, 97},  {"Snow", 153, 171, 184}};

// --- backgrounds

void ShowcaseArt::drawPattern(std::string_view pattern, Rect area) {
  if (pattern == "Plain") return;
  host::Graphics& g = *needs_.graphics;
  // Cells are squares with a side of 1/20 of the width. An area of 1136 by 432 has cells of 56.8
  // and eight rows, the last one cut to 34.4.
  const float c = area.w / 20;
  auto line = [&](std::initializer_list<float> points) { g.line({points.begin(), points.size()}); };
  for (int row = 0; float(row) * c < area.h; ++row)
    for (int column = 0; column < 20; ++column) {
      const float x = area.x + float(column) * c, y = area.y + float(row) * c;
      const float w = std::min(c, area.x + area.w - x), h = std::min(c, area.y + area.h - y), midX = x + w / 2, midY = y + h / 2;
      const bool even = (row + column) % 2 == 0;
      if (pattern == "Checks") {
        if (even) g.rectangle(true, {x, y, w, h});
      } else if (pattern == "Dots") {
        g.ellipse(true, midX, midY, c / 8, c / 8);
      } else if (pattern == "Stripes") {
        if (column % 2 == 0) g.rectangle(true, {x, y, w / 2, h});
      } else if (pattern == "Crosses") {
        line({x + c / 2, y + 0.3f * c, x + c / 2, y + 0.7f * c});
        line({x + 0.3f * c, y + c / 2, x + 0.7f * c, y + c / 2});
      } else if (pattern == "Diamonds") {
        line({midX, y, x + w, midY, midX, y + h, x, midY, midX, y});
      } else if (pattern == "Bricks") {
        line({x, y, x + w, y});
        // Upright joints appear in every other cell and shift by one cell from row to row, which
        // gives the brick bond.
        if (even) line({x, y, x, y + h});
      } else if (pattern == "Waves") {
        line({x, midY, midX, y + h / 3, x + w, midY});
      } else if (pattern == "Stars") {
        g.ellipse(true, midX, midY, c / 16, c / 16);
        line({midX, y + h / 4, midX, y + 3 * h / 4});
      } else if (pattern == "Grid") {
        line({x, y, x + w, y});
        line({x, y, x, y + h});
      }
    }
}

// --- pieces, drawn around their centres

void ShowcaseArt::drawCreature(const Value& entry, float size) {
  host::Graphics& g = *needs_.graphics;
  g.setColor({0, 0, 0, 0.25f});
  g.ellipse(true, 0, 0.37f * size, 0.33f * size, 0.06f * size);
  const CreaturePictures::Art* art = needs_.pictures.of(entry);
  const Ref<host::Image> picture = !art ? nullptr : art->front ? art->front : art->icon;
  if (!picture) {
    g.setColor({1, 1, 1, 0.5f});
    return g.rectangle(true, {-size / 5, -size / 4, 0.4f * size, 0.55f * size}, 8);
  }
  // The longer side fills `size`. A 64 by 32 picture at size 128 is doubled and drawn from (-64,
  // -32), which centres it on the origin.
  const float scale = size / float(std::max(picture->width(), picture->height()));
  g.setColor({});
  g.draw(picture, -float(picture->width()) * scale / 2, -float(picture->height()) * scale / 2, {.sx = scale, .sy = scale});
}

bool ShowcaseArt::drawProp(std::string_view kind, float x, float y, float size) {
  // The flag is set before loading, so a failed load is not tried again for each prop in each
  // frame; `reset` allows another attempt.
  if (!std::exchange(loaded_, true)) {
    const auto file = needs_.files.read(std::string(SCENERY) + ".png"), rects = needs_.files.read(std::string(SCENERY) + ".json");
    const auto picture = file ? host::ImageData::decode(*file) : fail("");
    if (picture) scenery_ = needs_.graphics->newImage(*picture);
    const auto listed = rects ? Json::decode(*rects) : fail("");
    if (const Table* parts = listed ? (*listed)["rects"].table() : nullptr)
      for (const auto& [name, rect] : *parts) {
        // An entry with fewer than four numbers is skipped, and its prop then gets a plain shape.
        const bool whole = rect[1].isNumber() && rect[2].isNumber() && rect[3].isNumber() && rect[4].isNumber();
        if (whole)
          parts_[toText(name)] = {float(rect[1].number()), float(rect[2].number()), float(rect[3].number()), float(rect[4].number())};
      }
  }
  const auto part = parts_.find(kind);
  // False tells the caller that nothing was drawn; `drawPiece` then uses `drawPlainProp`.
  if (!scenery_ || part == parts_.end()) return false;
  const host::Quad& quad = part->second;
  // Fits the prop into a square whose top left corner is (x, y) and centres the shorter side. A 40
  // by 20 part at size 80 is doubled and starts 20 below y.
  const float scale = size / std::max(quad.w, quad.h);
  needs_.graphics->setColor({});
  needs_.graphics->draw(scenery_, quad, x + (size - quad.w * scale) / 2, y + (size - quad.h * scale) / 2, {.sx = scale, .sy = scale});
  return true;
}

void ShowcaseArt::drawPlainProp(std::string_view kind, float s) {
  host::Graphics& g = *needs_.graphics;
  g.setColor({217 / 255.f, 219 / 255.f, 230 / 255.f, 1});
  if (kind == "Platform") return g.rectangle(true, {-s / 2, -s / 10, s, s / 5});
  if (kind == "Block") return g.rectangle(true, {-s / 3, -s / 3, 2 * s / 3, 2 * s / 3});
  if (kind == "Pillar") return g.rectangle(true, {-s / 8, -s / 2, s / 4, s});
  if (kind == "Arch") {
    g.rectangle(true, {-s / 2, -s / 2, s, s / 6});
    for (float x : {-s / 2, s / 3}) g.rectangle(true, {x, -s / 2, s / 6, s});
    return;
  }
  // Stairs rising to the right, also used for any kind not matched above. At size 80 the columns
  // are 20 wide and 20, 40, 60 and 80 high, all standing on the bottom edge.
  for (int k = 1; k <= 4; ++k) g.rectangle(true, {-s / 2 + float(k - 1) * s / 4, s / 2 - float(k) * s / 4, s / 4, float(k) * s / 4});
}

void ShowcaseArt::drawPiece(const Showcase::Row& row, float size) {
  host::Graphics& g = *needs_.graphics;
  if (!row.entry.isNone()) return drawCreature(row.entry, size);
  // A crossed square marks a creature that has left the boxes. This test must come before the prop
  // code, which would otherwise draw stairs for it.
  if (row.missing) {
    const float a = size / 3;
    const float square[] = {-a, -a, a, -a, a, a, -a, a, -a, -a}, down[] = {-a, -a, a, a}, up[] = {-a, a, a, -a};
    g.setColor({1, 1, 1, 0.65f});
    g.line(square);
    g.line(down);
    g.line(up);
    return;
  }
  const std::string_view kind = row.piece["kind"].text();
  if (!drawProp(kind, -size / 2, -size / 2, size)) drawPlainProp(kind, size);
}

void ShowcaseArt::draw(const Table& state, const Value& stage, Rect area) {
  if (!needs_.graphics || area.w <= 0 || area.h <= 0) return;
  host::Graphics& g = *needs_.graphics;
  const Ground* ground = std::ranges::find(GROUNDS, stage["background"].text(), &Ground::name);
  // An unknown background name falls back to the first entry, Forest.
  if (ground == std::end(GROUNDS)) ground = GROUNDS;
  g.setColor({float(ground->r) / 255, float(ground->g) / 255, float(ground->b) / 255, 1});
  g.rectangle(true, area);
  const auto before = g.scissor();
  // Pieces near an edge can reach beyond the stage, so drawing is clipped to it until the earlier
  // scissor is put back at the end.
  g.intersectScissor(area);
  g.setColor({1, 1, 1, 0.1f});
  drawPattern(stage["pattern"].text(), area);
  for (const Showcase::Row& row : Showcase::resolve(state, stage)) {
    const host::Saved saved(g);
    // Moving the origin to the piece's centre first makes the rotation and the flips turn around
    // that centre.
    g.translate(area.x + float(row.piece["x"].number()) * area.w, area.y + float(row.piece["y"].number()) * area.h);
    g.rotate(float(row.piece["rotation"].number()));
    g.scale(row.piece["flip"].truthy() ? -1.f : 1.f, row.piece["flipY"].truthy() ? -1.f : 1.f);
    drawPiece(row, Showcase::sizeOf(row.piece, area));
  }
  g.setScissor(before);
}

// --- exporting

// 24 digits from the picture's hash, as a file name.
static std::string numbered(std::string_view bytes) {
  const std::string hex = sha256(bytes);
  std::string digits;
  for (int group = 0; group < 3; ++group) {
    // Six hex digits are at most 16777215, which has eight decimal digits, so padding gives each
    // group a fixed width: "00002a" becomes "00000042".
    const std::string part = std::to_string(std::stoul(hex.substr(size_t(group) * 6, 6), nullptr, 16));
    digits += std::string(8 - part.size(), '0') + part;
  }
  return digits;
}

Result<std::string> ShowcaseArt::exportStage(const Table& state, int index) {
  const Value stage = state.get("stages")[index];
  if (stage.isNone()) return fail("Save the stage before exporting.");
  host::Graphics* g = needs_.graphics;
  const Ref<host::Canvas> canvas = g ? g->newCanvas({.width = WIDTH, .height = HEIGHT}) : nullptr;
  if (!canvas) return fail("PNG export requires the running launcher.");
  const auto drawn = guard([&] {
    const host::SavedAll saved(*g);
    g->setTarget(canvas);
    // The canvas must not inherit the transform, scissor, shader or blend mode of the frame in
    // progress, so each is reset before drawing.
    g->origin();
    g->setScissor({});
    g->setShader(nullptr);
    g->setBlend(host::Blend::Alpha);
    g->clear({0, 0, 0, 0});
    draw(state, stage, {0, 0, WIDTH, HEIGHT});
  });
  if (!drawn) return fail(drawn.error());
  const std::string png = canvas->read().encodePng();
  // The stage number has to stay the last character before ".png", because `Showcase::boxMusic`
  // reads it there.
  const std::string path = std::string(FOLDER) + "/" + numbered(png) + std::to_string(index) + ".png";
  core::PersistenceFs& fs = needs_.fs;
  if (!fs.getInfo(FOLDER) && !fs.createDirectory(FOLDER)) return fail("Could not create the showcase folder.");
  if (auto written = fs.write(path, png); !written) return fail(written.error());
  if (const auto back = fs.read(path); !back || *back != png) return fail("Could not verify the exported PNG.");
  // The same picture gets the same path again, so `themes` is told to drop what it holds for that
  // path.
  needs_.themes.forget(path);
  // No box needs to refer to the new picture yet, so its path is passed along to be kept.
  prune(state, path);
  return path;
}

int ShowcaseArt::prune(const Table& state, std::string_view keep) {
  core::PersistenceFs& fs = needs_.fs;
  if (fs.getInfo(Transaction::PATH)) return 0;  // a pending transfer may refer to a wallpaper
  std::set<std::string> used{std::string(keep)};
  auto hangs = [&](const Value& boxes) {
    if (!boxes.isTable()) return;
    for (const auto& [number, box] : *boxes.table()) used.emplace(box["wallpaper"].text());
  };
  // Wallpapers named by the given state and by the file on disk both count as used, since the two
  // can differ.
  hangs(state.get("boxes"));
  const auto text = fs.read(Store::PATH);
  if (const auto stored = text ? SaveSerializer::decode(*text) : fail("")) hangs((*stored)->get("boxes"));
  int gone = 0;
  for (const std::string& name : fs.getDirectoryItems(FOLDER)) {
    const std::string path = std::string(FOLDER) + "/" + name;
    // Only names made of digits and ".png" are candidates. In "123.png" the first other character
    // is at 3, which is 7 - 4; "my1.png" is left alone.
    const bool ours = name.ends_with(".png") && name.size() > 4 && name.find_first_not_of("0123456789") == name.size() - 4;
    if (!ours || used.contains(path) || !fs.remove(path)) continue;
    needs_.themes.forget(path);
    ++gone;
  }
  return gone;
}

}  // namespace box
