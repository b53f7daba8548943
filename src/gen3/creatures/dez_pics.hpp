// `DezPics`: the pictures of creatures, 64×64 each, as the running edition's cache has them. Without graphics there are none.
#pragma once

#include "gen3/session/game.hpp"
#include "host/graphics.hpp"

namespace gen3 {

struct PicRequest {
  int species = 0;  // as `Kivvet::picSpecies` says
  int form = 0;     // 0 to 3, of the one that changes with the weather
  bool shiny = false;
  uint32_t personality = 0;  // places the spots of the one that has them
  bool altForm = true;       // false: the one that looks different in each edition shows its first shape
};

class DezPics {
 public:
  static constexpr int SIDE = 64, ICON_SIDE = 32;

  explicit DezPics(Game& game) : game_(game) {}

  Ref<host::Image> frontPic(const PicRequest& request) { return image(Front, request); }
  Ref<host::Image> backPic(const PicRequest& request) { return image(Back, request); }
  Ref<host::Image> ghostPic();                                    // of one that nobody can make out
  Ref<host::Image> sheetPic(int species, int frame, bool shiny);  // of a front picture that moves
  Ref<host::Image> icon(int species, int frame = 0);              // of lists and boxes
  // The same as plain pixels. None: no such picture.
  std::optional<host::ImageData> pixels(std::string_view side, const PicRequest& request);
  std::optional<host::ImageData> frame(const std::string& file, int number, int side = SIDE);  // of a sheet, one below the other
  void clear() { images_.clear(); }

 private:
  enum Kind { Front, Back, Ghost, Sheet, Icon };
  using Key = std::array<uint32_t, 4>;  // kind, species, form or frame and the rest, spots

  Ref<host::Image> image(Kind side, const PicRequest& request);
  Ref<host::Image> kept(const Key& key, FunctionRef<std::optional<host::ImageData>()> make);

  Game& game_;
  std::map<Key, Ref<host::Image>> images_;
};

}  // namespace gen3
