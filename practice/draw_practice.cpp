// Draws every map and sheet of a practice edition as pictures, to look at: `draw_practice FOLDER [edition]`. Maps come out of the importer
// as the game gets them, in greys and in the program's colours; of generation 3 in their own, with all people.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "host/image_data.hpp"
#include "practice/imported.hpp"
#include "practice/world_pictures.hpp"
#include "render/gen2_palettes.hpp"
#include "render/palette_tables.hpp"

using base::Value;
using host::ImageData;
using host::Pixel;

namespace {

constexpr int SCALE = 2;

std::string folderOf(std::string_view hour) { return hour == "MORN" ? "morning" : hour == "NITE" ? "night" : "day"; }

struct Drawer : practice::Imported {
  Drawer(std::filesystem::path to, std::string edition) : Imported(std::move(edition)), folder(std::move(to)) {}
  std::filesystem::path folder;

  // Paths in the data lack the edition's folder, so it is put in front. A picture that can't be
  // decoded becomes a 16 × 16 image, and drawing goes on.
  ImageData picture(const Value& path) {
    return ImageData::decode(files.files[edition + "/" + std::string(path.text())]).value_or(ImageData(16, 16));
  }

  // Enlarges without smoothing: each pixel becomes a square of 2 × 2. Fully see-through pixels get
  // an opaque blue, so that holes in a sheet can be told from its white.
  void save(const std::string& name, const ImageData& image) {
    ImageData large(image.width() * SCALE, image.height() * SCALE);
    for (int y = 0; y < large.height(); ++y)
      for (int x = 0; x < large.width(); ++x) {
        Pixel pixel = image.at(x / SCALE, y / SCALE);
        large.set(x, y, pixel.a ? pixel : Pixel{120, 150, 190, 255});
      }
    std::filesystem::path path = folder / (name + ".png");
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << large.encodePng();
  }

  // Takes the shade from red alone, which is enough for greys: 255, 170, 85 and 0 give places 0,
  // 1, 2 and 3 of the palette.
  static Pixel coloured(Pixel pixel, const render::Palette& palette) {
    render::Rgb color = palette[size_t((255 - pixel.r) / 85)];
    return {color.r, color.g, color.b, pixel.a};
  }

  void animation(const std::string& id, const Value& rows);
  // Prepares the backdrop that each frame of an animation starts from. `second` must be set
  // before, since it decides which back picture is loaded.
  void setBattle() {
    battle_ = ImageData(160, 96, {255, 255, 255, 255});
    ImageData front = picture("assets/generated/battle/front/dez_009.png"),
              back =
                  picture(second.isTable() ? "assets/generated/battle/back/dez_001.png" : "assets/generated/battle/back/starter_fire.png");
    for (int y = 0; y < 56; ++y)
      for (int x = 0; x < 56; ++x) {
        if (Pixel pixel = front.at(x, y); pixel.a) battle_.set(96 + x, y, pixel);
        // Halving the place draws the back picture at double size: 28 × 28 of its pixels fill 56 ×
        // 56, from (8, 40) down to the lower edge.
        if (Pixel pixel = back.at(x / 2, y / 2); pixel.a) battle_.set(8 + x, 40 + y, pixel);
      }
  }
  ImageData battle_;

  // The colours of the ground; `hour` counts from generation 2 on.
  render::TileColors coloursOf(const Value& def, const Value& tileset, std::string_view hour) {
    if (second.isTable()) return render::Palettes::tileColors(second, def, tileset, hour).value_or(render::TileColors{});
    return render::tables::tileColors(tileset, def["tileset"].text());
  }
  render::Palette coloursOf(const Value& def, const Value& object, const Value& sprite, std::string_view hour) {
    if (second.isTable()) return render::Palettes::spritePalette(second, hour, def, sprite, object).value_or(render::PaletteFX::GRAYS);
    bool third = edition == "vessik";
    int group = render::tables::spriteGroup(sprite["index"].whole(), third, object["name"].text());
    return third && group == 4 ? render::tables::FOLLOWER : render::tables::SPRITES[size_t(group)];
  }
  Value second;  // the dataset of generation 2

  void map(const std::string& id, const Value& def, bool colours, std::string_view hour = "DAY") {
    Value tileset = data["tilesets"][def["tileset"].text()];
    ImageData tiles = picture(tileset["image"]);
    render::TileColors groups = coloursOf(def, tileset, hour);
    int width = def["width"].whole(), height = def["height"].whole();
    // One block of 32 pixels is added on each side. The loops reach it with -1 and with width or
    // height, and fill it with the border block.
    ImageData image(width * 32 + 64, height * 32 + 64);
    for (int by = -1; by <= height; ++by) {
      for (int bx = -1; bx <= width; ++bx) {
        bool inside = bx >= 0 && by >= 0 && bx < width && by < height;
        // Lists in the data count from 1, block numbers from 0, hence each + 1. On a map 10 blocks
        // wide, the block at (3, 2) is entry 24.
        Value block = tileset["blocks"][(inside ? def["blocks"][by * width + bx + 1] : def["borderBlock"]).whole() + 1];
        for (int i = 0; i < 256 * 4; ++i) {
          // `i` runs over the 32 × 32 pixels of a block, which has 4 × 4 tiles. For i = 300, x is
          // 12 and y is 9, so the tile is entry 1 * 4 + 1 + 1 = 6.
          int x = i % 32, y = i / 32, tile = block[y / 8 * 4 + x / 8 + 1].whole();
          Pixel pixel = tiles.at(tile % 16 * 8 + x % 8, tile / 16 * 8 + y % 8);
          image.set(bx * 32 + 32 + x, by * 32 + 32 + y, colours ? coloured(pixel, groups.palettes[groups.groups[size_t(tile)]]) : pixel);
        }
      }
    }
    for (const auto& [n, object] : *def["objects"].table()) {
      Value sprite = data["sprites"][object["sprite"].text()];
      ImageData sheet = picture(sprite["image"]);
      std::string_view facing = object["facing"].text();
      render::Palette colors = coloursOf(def, object, sprite, hour);
      // Frames of 16 pixels stand one below the other: down, up, left. Right is the left one
      // mirrored. A sheet lower than 48 pixels shows its first frame whatever the facing.
      int frame = sheet.height() < 48 ? 0 : facing == "up" ? 1 : facing == "down" ? 0 : 2;
      for (int y = 0; y < 16; ++y) {
        for (int x = 0; x < 16; ++x) {
          Pixel pixel = sheet.at(facing == "right" ? 15 - x : x, frame * 16 + y);
          // Hidden objects lose every other pixel in a chequered pattern, which tells them from
          // those in sight.
          if (!pixel.a || (object["hidden"].truthy() && (x + y) % 2)) continue;
          if (colours) pixel = coloured(pixel, colors);
          image.set(object["x"].whole() * 16 + 32 + x, object["y"].whole() * 16 + 28 + y, pixel);
        }
      }
    }
    save((!colours ? "greys/" : second.isTable() ? folderOf(hour) + "/" : "colours/") + id, image);
  }
};

// All frames of a battle animation, one after the other, on the player's turn.
void Drawer::animation(const std::string& id, const Value& rows) {
  std::vector<ImageData> frames;
  for (const auto& [n, row] : *rows.table()) {
    // Rows for effects of the screen have no subanimation, and so nothing to draw.
    if (row["subanim"].isNone()) continue;
    Value tables = data["battle_anims"], sheet = tables["tilesheets"][row["tileset"].whole()];
    ImageData tiles = picture(sheet["path"]), frame = battle_;
    for (const auto& [i, entry] : *tables["subanims"][row["subanim"].text()]["blocks"].table()) {
      Value at = tables["baseCoords"][entry["coord"].whole()];
      for (const auto& [k, tile] : *tables["frameBlocks"][entry["block"].whole()].table())
        for (int p = 0; p < 64; ++p) {
          Pixel pixel = tiles.at(tile["tile"].whole() % 16 * 8 + p % 8, tile["tile"].whole() / 16 * 8 + p / 8);
          // Takes off the offsets that objects are stored with, 8 across and 16 down, after the
          // sum has wrapped at 256 like a byte.
          if (pixel.a)
            frame.set((at["x"].whole() + tile["x"].whole()) % 256 - 8 + p % 8, (at["y"].whole() + tile["y"].whole()) % 256 - 16 + p / 8,
                      pixel);
        }
      // Mode 2 means that the next block belongs to the same picture, so tiles keep piling up on
      // `frame`. Any other mode finishes it, and the next one starts from the bare battle.
      if (entry["mode"] == 2) continue;
      frames.push_back(frame);
      frame = battle_;
    }
  }
  ImageData sheet(160 * 6, 96 * int((frames.size() + 5) / 6));
  for (size_t i = 0; i < frames.size(); ++i) sheet.paste(frames[i], int(i % 6) * 160, int(i / 6) * 96, 0, 0, 160, 96);
  if (!frames.empty()) save("battle/" + id, sheet);
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::cerr << "usage: draw_practice FOLDER [edition]\n";
    return 1;
  }
  if (count > 2 && core::GameVersion::find(arguments[2])->generation == 3) {
    practice::drawGen3World(arguments[1], arguments[2]);
    return 0;
  }
  Drawer drawer(arguments[1], count > 2 ? arguments[2] : "tobrin");
  // Has to come before anything is drawn: both the colours of maps and setBattle() choose by
  // whether `second` is a table.
  if (core::GameVersion::find(drawer.edition)->generation == 2) drawer.second = drawer.gen2Dataset();
  for (const auto& [id, set] : *drawer.data["tilesets"].table()) {
    int tiles = 0;
    for (const auto& [n, block] : *set["blocks"].table())
      for (const auto& [i, tile] : *block.table()) tiles = std::max(tiles, tile.whole() + 1);
    std::cout << id.text() << ": " << tiles << " tiles, " << set["blocks"].table()->length() << " blocks\n";
  }
  // This round uses the default hour, DAY. The next one adds the other two in colour only, as
  // greys don't depend on the hour.
  for (const auto& [id, def] : *drawer.data["maps"].table())
    for (bool colours : {false, true}) drawer.map(std::string(id.text()), def, colours);
  if (drawer.second.isTable())
    for (const char* hour : {"MORN", "NITE"})
      for (const auto& [id, def] : *drawer.data["maps"].table()) drawer.map(std::string(id.text()), def, true, hour);
  if (Value plays = drawer.data["battle_anims"]["moveAnims"]; plays.isTable()) {
    drawer.setBattle();
    for (const auto& [id, play] : *plays.table()) drawer.animation(std::string(id.text()), play["seq"]);
  }
  // Keeps what stands between "generated/" (10 letters) and ".png" (4):
  // "assets/generated/battle/anim0.png" goes to "sheets/battle/anim0", and save() adds the ending
  // again.
  for (const auto& [path, bytes] : drawer.files.files)
    if (path.ends_with(".png"))
      if (auto sheet = ImageData::decode(bytes))
        drawer.save("sheets/" + path.substr(path.find("generated/") + 10, path.size() - path.find("generated/") - 14), *sheet);
}
