/*
 * Finds the picture of a trainer or creature, its colours, its scale and its place on the screen.
 * BattleArt::load reads the file and, for art from certain folders, has measure find the clear
 * edges. backPlacement later needs those edges to set the visible content, not the file's border,
 * on its line. The trainer functions look at the trainer's own record first and then fall back on
 * shared data.
 */
#include "gen1/battle/battle_pictures.hpp"

#include "core/ids/gen1_trainers.hpp"

namespace gen1 {

static constexpr int BACK_SIZE = 32, BACK_SHOWN = 28;
static constexpr int GANG_DUO_FROM = 42;  // from this party of the gang's class on, two people lead it

// Known by its path: "…/battle/back/x.png", or a name that ends in b: "…/battle/xb.png".
static bool isBackPicture(std::string_view path) {
  if (path.find("/battle/back/") != path.npos) return true;
  static constexpr std::string_view FOLDER = "/battle/", END = "b.png";
  size_t at = path.rfind(FOLDER);
  if (at == path.npos || !path.ends_with(END)) return false;
  std::string_view name = path.substr(at + FOLDER.size());
  // "/battle/xb.png" leaves "x", which passes; "/battle/b.png" leaves nothing and is refused, as
  // is a name with digits or a further folder in it.
  name.remove_suffix(std::min(name.size(), END.size()));
  return !name.empty() && std::all_of(name.begin(), name.end(), [](char c) { return std::isalpha(static_cast<unsigned char>(c)); });
}

// Expects width and height to be set from the picture already. A back picture of 32 × 32 is cut to
// 28 and its edges stay 0. A wholly clear picture ends with padBottom equal to height and padLeft
// equal to width.
void BattleArt::measure(const host::ImageData& picture) {
  if (picture.width() == BACK_SIZE && picture.height() == BACK_SIZE && isBackPicture(path)) {
    width = height = BACK_SHOWN;
    return;
  }
  auto seen = [](const host::Pixel& pixel) { return pixel.a > 0; };
  while (padBottom < height) {
    const host::Pixel* row = picture.row(height - 1 - padBottom);
    if (std::any_of(row, row + width, seen)) break;
    ++padBottom;
  }
  auto clear = [&](int x) {
    for (int y = 0; y < height; ++y)
      if (seen(picture.at(x, y))) return false;
    return true;
  };
  while (padLeft < width && clear(padLeft)) ++padLeft;
}

BattleArt BattleArt::load(render::Assets& assets, const std::string& path) {
  BattleArt art{.path = path};
  auto picture = path.empty() ? std::nullopt : assets.imageData(path);
  if (!picture) return art;
  art.width = picture->width();
  art.height = picture->height();
  const std::string& found = assets.resolve(path);
  // The resolved path decides, not the one asked for, so a file that is found elsewhere keeps
  // edges of 0.
  if (found.starts_with("assets/generated/") || found.starts_with("save/mod-derived/")) art.measure(*picture);
  art.image = assets.image(path);
  return art;
}

// --- trainers

std::string trainerPicPath(const Value& data, const Value& trainer, std::string_view trainerClass, int partyIndex) {
  if (trainerClass == classes::OPP_GANG && partyIndex >= GANG_DUO_FROM && trainer["picGangDuo"].isText())
    return std::string(trainer["picGangDuo"].text());
  Value own = trainer["pic"];
  return std::string((own.isText() ? own : data["trainers"][trainer["basePic"].text()]["pic"]).text());
}

bool trainerTrueColor(const Value& data, const Value& trainer) {
  // An explicit false in the trainer's own record wins over a true in the base trainer's; only a
  // missing value falls through.
  Value own = trainer["trueColor"];
  return (own.isNone() ? data["trainers"][trainer["basePic"].text()]["trueColor"] : own).truthy();
}

std::optional<render::Palette> trainerPalette(const render::PaletteFX& palettes, const Table& data, const Value& trainer) {
  // A name or source that yields no palette falls through to the next step, and PLAINMON comes
  // last.
  if (Value name = trainer["palette"]; name.isText())
    if (auto own = palettes.pal(data, name.text())) return own;
  if (Value source = trainer["paletteSource"]; source.isText())
    if (auto walker = palettes.spriteObp(data, source.text(), trainer["id"].text())) return walker->colors;
  return palettes.pal(data, "PLAINMON");
}

// --- sizes and places

double battleScale(const Value& data, PicSide side, std::string_view path, std::string_view species) {
  // A row for this very path wins over the species' scale. Without either, a back picture is
  // doubled and a front one keeps its size.
  if (Value scales = data["battle_sprite_scales"]; scales.isTable() && !path.empty())
    for (const auto& [id, row] : *scales.table())
      if (row.isTable() && row["path"] == path && row["scale"].isNumber()) return row["scale"].number();
  const bool back = side == PicSide::Back;
  return data["kivvet"][species][back ? "battleScaleBack" : "battleScaleFront"].number(back ? 2 : 1);
}

PicPlace foeSlot(int width, int height) {
  // Centres the picture in whole tiles and stands it on the frame's floor. For 40 × 40, 5 columns
  // give left = 3 / 2 = 1, so x is 104 and y is 8 * 2 = 16.
  const int columns = std::clamp(width / 8, 1, 7), rows = std::clamp(height / 8, 1, 7), left = (8 - columns) / 2;
  return {float(96 + 8 * left), float(8 * (7 - rows))};
}

PicPlace frontPlacement(PicPlace slot, int width, int height, double scale) {
  // Half of the width saved goes to the left, all of the height saved goes on top. A 40 × 40
  // picture at 104, 16 with scale 0.5 moves to 114, 36 and still ends at y = 56.
  return {float(slot.x + width * (1 - scale) / 2), float(slot.y + height * (1 - scale))};
}

PicPlace backPlacement(const BattleArt& art, double scale) {
  // The edges are scaled too, so the content starts at x = 8 and ends at y = 96. A height of 28
  // without edges at scale 2 gives y = 96 - 56 = 40.
  return {float(8 - art.padLeft * scale), float(96 - (art.height - art.padBottom) * scale)};
}

}  // namespace gen1
