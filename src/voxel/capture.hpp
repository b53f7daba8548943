// The first half of a frame: the flat map without its people becomes the picture that the land shows, and the people come apart, each in a
// slot of his own.
#pragma once

#include "gen3/session/cells.hpp"
#include "voxel/camera.hpp"
#include "voxel/scene_cards.hpp"

namespace voxel {

struct Bridge;

struct Shot {
  gen3::Cell corner;  // the world's pixel in the left top corner of the ground's picture
  int w = 0, h = 0;
  int pan = 0;  // px that it reaches further south than north of the player
  std::vector<Stander> people;
  struct Visitor {  // whom a mod brought
    int number = 0;
    double x = 0, y = 0;  // the corner of his cell
  };
  std::vector<Visitor> visitors;
};

struct Capture {
  static constexpr int SLOT_COLUMNS = 12, SLOT_ROWS = 4, FOOT_INSET = 4;

  double pitch = 0, yaw = 0;  // of the camera now: it follows what was chosen …
  bool leaning = false;       // … and has not come there yet
  int w = 0, h = 0;
  std::optional<Vector> focus;  // the middle of the player's cell
  Ref<host::Canvas> ground, atlas;
  std::optional<Shot> shot;  // of this frame, until it is drawn
};

Result<> capture(Bridge& b);
// The ground of the same frame without its weather: in drifting fog all that stands on a lawn looks like it.
Ref<host::Canvas> groundInClearAir(Bridge& b, const Shot& shot);
Camera cameraAt(Bridge& b, const Vector& focus);
std::optional<Vector> playerFocus(const Bridge& b);
double indoorZoom(Bridge& b, double width, double height, double scale);

// A canvas of this size: the one that is there, or a new one.
const Ref<host::Canvas>& sized(Bridge& b, Ref<host::Canvas>& canvas, int w, int h);

}  // namespace voxel
