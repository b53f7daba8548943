// `DezPics`: the pictures of creatures from the running edition's cache, 64×64 each. Without graphics there are no images, only pixels.
#pragma once

#include "gen3/session/game.hpp"
#include "host/graphics.hpp"

namespace gen3 {

struct PicRequest {
  int species = 0;  // from `Kivvet::picSpecies`
  int form = 0;     // 0 to 3, for the species that changes with the weather
  bool shiny = false;
  uint32_t personality = 0;  // decides where the spots are, for the species that has them
  bool altForm = true;       // false: shows the first form of the species that looks different in each edition
};

class DezPics {
 public:
  static constexpr int SIDE = 64, ICON_SIDE = 32;

  explicit DezPics(Game& game) : game_(game) {}

  Ref<host::Image> frontPic(const PicRequest& request) { return image(Front, request); }
  Ref<host::Image> backPic(const PicRequest& request) { return image(Back, request); }
  Ref<host::Image> ghostPic();                                    // an unidentified ghost
  Ref<host::Image> sheetPic(int species, int frame, bool shiny);  // a frame of an animated front picture
  Ref<host::Image> icon(int species, int frame = 0);              // for lists and boxes
  // The same as pixels; no value: no such picture.
  std::optional<host::ImageData> pixels(std::string_view side, const PicRequest& request);
  std::optional<host::ImageData> frame(const std::string& file, int number, int side = SIDE);  // of a vertical sheet
  void clear() { images_.clear(); }

 private:
  enum Kind { Front, Back, Ghost, Sheet, Icon };
  using Key = std::array<uint32_t, 4>;  // kind, species, form or frame and the rest, spots

  Ref<host::Image> image(Kind side, const PicRequest& request);
  Ref<host::Image> cachedImage(const Key& key, FunctionRef<std::optional<host::ImageData>()> make);

  Game& game_;
  std::map<Key, Ref<host::Image>> images_;
};

}  // namespace gen3
