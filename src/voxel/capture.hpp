// The first half of a frame: the game's flat map is drawn without people, as the texture of the ground, and each person into a slot of an
// atlas.
#pragma once

#include "gen3/session/cells.hpp"
#include "voxel/camera.hpp"
#include "voxel/scene_cards.hpp"

namespace voxel {

struct Diorama;

struct CapturedFrame {
  gen3::Cell corner;  // world px of the ground picture's top left corner
  int w = 0, h = 0;
  int pan = 0;  // px that it reaches further south than north of the player
  std::vector<Figure> people;
  struct Visitor {  // a figure drawn by a mod
    int number = 0;
    double x = 0, y = 0;  // the corner of its cell
  };
  std::vector<Visitor> visitors;
};

struct Capture {
  static constexpr int SLOT_COLUMNS = 12, SLOT_ROWS = 4, FOOT_INSET = 4;

  double pitch = 0, yaw = 0;  // the camera's current angles, which approach the chosen ones
  bool leaning = false;       // it has not reached them yet
  int w = 0, h = 0;
  std::optional<Vector> focus;  // the centre of the player's cell
  Ref<host::Canvas> ground, atlas;
  std::optional<CapturedFrame> captured;  // this frame's, until it is drawn
};

Result<> capture(Diorama& b);
// The ground of the same frame without weather: with drifting fog everything would look alike.
Ref<host::Canvas> groundInClearAir(Diorama& b, const CapturedFrame& captured);
Camera cameraAt(Diorama& b, const Vector& focus);
std::optional<Vector> playerFocus(const Diorama& b);
double indoorZoom(Diorama& b, double width, double height, double scale);

// Returns a canvas of this size, and reuses the given one if it fits.
const Ref<host::Canvas>& fitCanvas(Diorama& b, Ref<host::Canvas>& canvas, int w, int h);

}  // namespace voxel
