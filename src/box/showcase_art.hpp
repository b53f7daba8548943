// `ShowcaseArt`: draws stages, and exports them as wallpapers for boxes.
#pragma once

#include <map>

#include "box/creature_pictures.hpp"
#include "box/showcase.hpp"
#include "box/themes.hpp"
#include "host/files.hpp"

namespace box {

class ShowcaseArt {
 public:
  static constexpr int WIDTH = 1136, HEIGHT = 432;  // px, of a wallpaper

  struct Needs {
    core::PersistenceFs& fs;
    host::Files& files;  // with the pictures of props
    CreaturePictures& pictures;
    Themes& themes;
    host::Graphics* graphics = nullptr;
  };
  explicit ShowcaseArt(const Needs& needs) : needs_(needs) {}

  void draw(const Table& state, const Value& stage, host::Rect area);
  bool drawProp(std::string_view kind, float x, float y, float size);
  Result<std::string> exportStage(const Table& state, int index);  // returns the picture's path
  int prune(const Table& state, std::string_view keep = {});       // deletes exported pictures that no box uses
  void reset() {
    scenery_ = nullptr;
    loaded_ = false;
  }

 private:
  void drawPattern(std::string_view pattern, host::Rect area);
  void drawPiece(const Showcase::Row& row, float size);
  void drawCreature(const Value& entry, float size);
  void drawPlainProp(std::string_view kind, float size);

  Needs needs_;
  bool loaded_ = false;
  Ref<host::Image> scenery_;
  std::map<std::string, host::Quad, std::less<>> parts_;
};

}  // namespace box
