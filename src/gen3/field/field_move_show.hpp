// `FieldMoveShowDez`: the cut-in before a move outside of battle. A band opens, the creature slides in, cries and slides out. It takes the
// same steps with pictures and without.
#pragma once

#include <functional>
#include <optional>

#include "base/table.hpp"
#include "gen3/creatures/dez_pics.hpp"

namespace gen3 {

class Field;

class FieldMoveShowDez {
 public:
  struct Options {
    bool pose = true;     // the player strikes a pose first
    bool noDuck = false;  // the cry does not lower the music
  };
  explicit FieldMoveShowDez(Field& field) : field_(field) {}

  // `dez`: a creature or a species number. A running show is dropped without its callback.
  void start(const Value& dez, const Options& options, std::function<void()> done);
  void step();
  void draw(int wide);  // `wide`: width of the view, which has the picture of 240×160 in its middle
  bool isActive() const { return show_.has_value(); }
  void reset() { show_.reset(); }  // without its callback
  void invalidate();               // drops the bands' pictures, which are then loaded again

 private:
  static constexpr int TOP = 40, HEIGHT = 80, WIDTH = 256, SCREEN = 240, COLUMN = 16, COLUMNS = 16;
  struct Portrait {
    enum class State { On, Wait, Off } state = State::On;
    int x = 320, hold = 0;
    bool done = false;
  };
  struct Show {
    PicRequest picture;
    int species = 0;
    bool noDuck = false, outdoors = false, posed = false, hidden = false;
    std::function<void()> done;
    int phase = 1, pose = 0;  // `pose`: remaining steps of the pose
    int offset = 0;           // scroll offset of the band's picture
    int left = SCREEN, top = 80, bottom = 81, revealed = 0, cleared = 0;
    std::optional<Portrait> portrait;
    Ref<host::Image> image;
    bool read = false;
  };
  bool stepOutdoors(Show& show);  // → it is over
  bool stepIndoors(Show& show);
  void stepPortrait(Show& show);
  void drawBand(const Show& show, int left, int right, int top, int bottom);
  const Ref<host::Image>& band(bool outdoors);

  Field& field_;
  std::optional<Show> show_;
  struct Band {
    Ref<host::Image> image;
    bool read = false;
  } bands_[2];
};

}  // namespace gen3
