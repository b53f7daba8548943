// The pictures of a battle: file, palette, clear edges and position. Art is kept grey; its colours are applied while it is drawn, so that
// they can fade and flash.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

struct BattleArt {
  std::string path;
  int width = 0, height = 0;       // of the part that is drawn: of an extracted back picture its upper left 28 × 28
  int padBottom = 0, padLeft = 0;  // clear rows below and columns beside the content
  Ref<host::Image> image;          // null: there is nothing to draw

  static BattleArt load(render::Assets& assets, const std::string& path);
  void measure(const host::ImageData& picture);  // finds the clear edges, which only art from the cartridge has
};

// --- trainers
std::string trainerPicPath(const Value& data, const Value& trainer, std::string_view trainerClass, int partyIndex);  // empty: none
bool trainerTrueColor(const Value& data, const Value& trainer);
std::optional<render::Palette> trainerPalette(const render::PaletteFX& palettes, const Table& data, const Value& trainer);

// --- sizes, which mods may change by the picture's path or by species
enum class PicSide { Front, Back };
double battleScale(const Value& data, PicSide side, std::string_view path, std::string_view species = {});

// --- positions. At every scale the feet stay on their line and the middle stays where it is.
struct PicPlace {
  float x = 0, y = 0;
  bool operator==(const PicPlace&) const = default;
};
PicPlace foeSlot(int width, int height);  // in a frame of 7 × 7 tiles whose corner is at 96, 0
PicPlace frontPlacement(PicPlace slot, int width, int height, double scale);
PicPlace backPlacement(const BattleArt& art, double scale);

}  // namespace gen1
