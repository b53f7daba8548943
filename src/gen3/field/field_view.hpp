// `FieldView`: draws the map: ground, people sorted by depth, the layer above their heads, darkness.
#pragma once

#include "gen3/field/field_actor.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/layout_native.hpp"
#include "gen3/video/display.hpp"

namespace gen3 {

class Field;

struct FlashSpan {                             // equal rows of the darkness around the avatar
  int y = 0, height = 0, left = 0, right = 0;  // lit from `left` on, dark again at `right`
  bool operator==(const FlashSpan&) const = default;
};

// A picture of the map for other views, such as the diorama: without darkness and without the cut-in of field moves.
struct FieldShot {
  int w = 0, h = 0;
  int panY = 0;         // px by which the camera is moved south
  bool weather = true;  // include the weather
  // Set: only people and effects are drawn. It gets the position of an actor's feet on the picture and returns where to draw them instead.
  std::function<std::pair<float, float>(const FieldActor& actor, float footX, float footY)> stand = {};
};

class FieldView final : public TileLayer {
 public:
  explicit FieldView(Field& field);
  ~FieldView() override;

  void draw(const FieldPass& pass) { paint(pass, nullptr); }
  std::optional<Cell> take(const FieldShot& shot);  // → the world pixel at the top left corner; none: this map cannot be drawn
  void invalidate();                                // drops every picture, which is then made again
  int viewW() const { return viewW_; }
  int viewH() const { return viewH_; }
  void setCameraPanning(float x, float y) {
    panX_ = x;
    panY_ = y;
  }
  float cameraPanX() const { return panX_; }
  float cameraPanY() const { return panY_; }
  bool hideActors = false;  // draws the map without people

  void invalidateLayoutCell(const LayoutNative& layout, int x, int y) override;
  void invalidateLayer() override;

  // --- darkness (field_view_flash.cpp)
  void setFlashLevel(int level);  // 0: no darkness
  int getFlashLevel();
  int maxFlashLevel() const;
  int radiusForLevel(int level) const;
  void setFlashRadius(std::optional<int> radius) { radius_ = radius; }
  std::optional<int> flashRadius() const;  // none: no darkness
  bool animateFlashLevel(int from, int to);
  int defaultFlashLevel(std::string_view map) const;
  int setDefaultFlashLevel(std::string_view map);
  static std::vector<FlashSpan> flashSpans(int radius, int w, int h, int centerX, int centerY);
  int bgMosaicLevel() const;

 private:
  struct Picture;
  struct Frame;  // what is known while a frame is drawn
  struct Camera {
    int x = 0, y = 0;
  };
  std::optional<Cell> paint(const FieldPass& pass, const FieldShot* shot);
  Camera camera(const FieldPass& pass) const;
  bool drawGround(const Frame& frame);
  void drawAbove(const Frame& frame);

  // --- people (field_view_actors.cpp)
  void collectActors(const Frame& frame);
  void addPlayer();
  void addModActors();
  void addObject(ObjectEvent& object, Cell corner, int index);
  void addNeighbourPeople(const Frame& frame);
  void drawActors(const Frame& frame, const std::vector<DrawOrder::Place>& order);
  void drawActor(const Frame& frame, const FieldActor& actor);
  bool drawSprite(const Frame& frame, const FieldActor& actor);
  bool drawModCharacter(const Frame& frame, const FieldActor& actor);

  // --- darkness and mosaic (field_view_flash.cpp)
  const std::vector<int>& flashRadii() const;
  void drawDarkness(const Frame& frame);
  void drawMosaic(const Frame& frame, int level, FunctionRef<void()> draw);
  void applyMosaic(const Frame& frame, int level);  // everything drawn so far
  void drawThroughMosaic(const Frame& frame, int level, const Ref<host::Canvas>& picture, host::Blend blend);

  bool drawBlocks(const Frame& frame);  // for maps of mods that have no tileset of the cartridge (field_view_blocks.cpp)

  Field& field_;
  int viewW_ = 240, viewH_ = 160;
  float panX_ = 0, panY_ = 0;
  int flashLevel_ = 0;
  std::string flashMap_;  // the map whose default darkness was set last
  std::optional<int> radius_;
  mutable std::vector<int> radii_;  // by level; empty: not read yet
  std::unique_ptr<Picture> picture_;
  core::Caches::Entry entry_;
};

}  // namespace gen3
