// `SpriteRenderer`: characters and small objects: 16 × 16 frames from a grey sheet, in colours of their own where the colour mode gives
// them some.
#pragma once

#include "render/assets.hpp"
#include "render/palette_fx.hpp"

namespace render {

// Grey art in four colours; clear pixels stay clear.
host::Pixel recolored(host::Pixel pixel, const Palette& colors);
host::ImageData recolored(host::ImageData art, const Palette& colors);

class ObjectSheets {
 public:
  explicit ObjectSheets(Assets& assets);
  Ref<host::Image> obpImage(std::string_view path, const Palette& colors);  // kept; null: draw the plain sheet
  int serial() const { return serial_; }                                    // moves when pictures must be asked for anew

 private:
  Assets& assets_;
  std::map<std::string, Ref<host::Image>, std::less<>> sheets_;
  int serial_ = 0;
  core::Caches::Entry entry_;
};

class SpriteRenderer {
 public:
  // `definition`: {image, gbaArt}. The handheld draws people four pixels above their cell, unless the art is the later one's.
  SpriteRenderer(Assets& assets, ObjectSheets& sheets, const Value& definition)
      : assets_(assets), sheets_(sheets), path_(definition["image"].text()), lift_(definition["gbaArt"].truthy() ? 0 : 4) {}

  void setObjPalette(const std::optional<Palette>& colors);  // none: the sheet's greys
  // `walkPhase` 1 puts a foot forward, `stepFlip` the other one.
  void draw(host::Graphics& graphics, float x, float y, float camX, float camY, std::string_view facing, int walkPhase = 0,
            bool stepFlip = false);

 private:
  Assets& assets_;
  ObjectSheets& sheets_;
  std::string path_;
  float lift_;
  std::optional<Palette> colors_;
  Ref<host::Image> sheet_;
  int serial_ = -1;
};

}  // namespace render
