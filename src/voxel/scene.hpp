// `Scene`: draws the diorama into a canvas. It keeps a mesh for each layer and their textures; the other parts refill the layers in each
// frame. Positions are px of the current map, heights px above its ground, texture coordinates texels of the layer's picture.
#pragma once

#include <array>
#include <functional>

#include "voxel/camera.hpp"
#include "voxel/scene_cards.hpp"

namespace voxel {

enum class Layer : uint8_t {
  Terrain,    // textured with the flat picture of the ground
  Backdrop,   // the same, where there is no landscape
  Prints,     // 8×8
  Wakes,      // 8×8
  Shadows,    // 16×8
  Actors,     // the atlas
  Chimneys,   // plain colours: texture coordinates are (.5, .5)
  Puffs,      // 16×16
  Weather,    // plain colours
  Birds,      // plain colours
  Flies,      // 16×16, a soft glow
  CaveAir,    // likewise
  FallSpray,  // likewise
  Overlay,    // the game's own sprites, flat on the ground
  Count,
};

struct Piece {           // of a large landscape; its mesh is shared
  Ref<host::Mesh> mesh;  // null: it has no faces
  WorldRect bounds;
};

struct SceneFrame {
  Ref<host::Canvas> target;
  Camera camera;  // solved for the target's size
  double time = 0;

  struct Sky {
    Colour top, bottom;
    float clouds = 0, stars = 0, drift = 0;  // `drift`: px that the clouds have moved, in a picture 720 px wide
    Colour cloud = {1, 1, 1};
  } sky;
  struct Fog {
    Colour colour;
    float start = 0, end = 1, strength = 1;
  } fog;
  struct Clouds {  // cloud shadows on the land
    float x = 0, y = 0, size = 512, strength = 0;
  } clouds;
  struct Dark {
    float x = 0, y = 0, radius = 0;
    bool warm = false;
  };
  std::optional<Dark> dark;  // a dark cave, lit only within a circle

  Colour tint = {1, 1, 1}, shadowTint = {.58f, .62f, .76f};
  float desat = 0, night = 0;
  bool light = true;  // use the baked light

  Ref<host::Surface> ground, atlas, overlay;  // only `ground` is required
  float groundX = 0, groundY = 0;             // world position of the ground picture
  float atlasY = 0;                           // the atlas's first row of slots
  float shiftX = 0, shiftY = 0;               // from the map that the landscape was built for to the current one
  std::optional<WorldRect> cull;              // in px of that map: pieces outside it are not drawn

  float wind = 0;  // px at the top of a tree
  struct Parter {
    float x = 0, y = 0, radius = 1, weight = 0;
  };
  std::span<const Parter> parters;  // people in tall grass, in the same coordinates; only the first twelve count
  bool water = false, foam = false, falls = false, reflect = false, shadows = true, xray = true;
  float waterZ = -6, reflectStrength = .42f;
};

class Scene {
 public:
  explicit Scene(host::Graphics& g);
  ~Scene();

  struct Trouble {
    std::string_view reason;  // "shader", "mesh", "depth"
    std::string detail;
  };
  std::optional<Trouble> trouble();  // why the diorama cannot be drawn on this device

  void fill(Layer layer, const Shape& shape);
  size_t count(Layer layer) const;  // number of corners
  void setActors(std::span<const Figure> people, const CardStyle& style);
  void setBackdrop(const WorldRect& ground);
  void setOverlay(const WorldRect& place, double height);

  // The landscape is one mesh, or pieces of which only the visible ones are drawn. The old one stays until the new one is complete.
  using Tick = std::function<void()>;
  bool setTerrain(const Shape& shape, const Tick& tick = {});  // false: not enough memory, and the old landscape stays
  Piece makePiece(const Shape& shape, const WorldRect& bounds, const Tick& tick = {});
  void setPieces(std::vector<Piece> pieces);
  void setLight(Ref<host::Surface> image, const WorldRect& place = {});  // null: none

  bool render(const SceneFrame& frame);  // false: no depth buffer, and nothing was drawn
  Ref<host::Shader> blurShader();        // uniforms uTexel, uRadius, uStart; null: it does not compile

  struct Stats {
    int blinks = 0, reflections = 0, lostLights = 0, piecesDrawn = 0, pieces = 0;
  };
  const Stats& stats() const { return stats_; }

 private:
  struct Entry {
    Ref<host::Mesh> mesh;
    size_t count = 0;
  };
  struct Pictures;

  bool compile();
  bool deepen(const Ref<host::Canvas>& canvas, Ref<host::DepthBuffer>& depth);  // attaches a depth buffer of the canvas's size
  Ref<host::Mesh> upload(const Shape& shape, const Tick& tick);
  Entry& at(Layer layer) { return layers_[size_t(layer)]; }
  bool hasTerrain() const;
  void drawTerrain(const SceneFrame& frame);
  void drawLayer(Layer layer, const Ref<host::Surface>& image, const host::DepthTest& depth);
  void drawSky(const SceneFrame& frame);
  void sendFrame(const SceneFrame& frame);
  void send(std::string_view name, std::initializer_list<float> values);  // to both shaders
  void send(std::string_view name, const Ref<host::Surface>& image);
  void showLand(const SceneFrame& frame);  // prepares for drawing land
  void showThings(const Ref<host::Surface>& image, float cutout);
  bool reflect(const SceneFrame& frame);
  void drawLand(const SceneFrame& frame);
  void drawActors(const SceneFrame& frame);
  void drawEffects(const SceneFrame& frame, bool over);

  host::Graphics& g_;
  Ref<host::Shader> land_, things_, blur_;
  std::string shaderError_;
  bool asked_ = false, blurAsked_ = false;
  std::optional<bool> meshes_;  // whether the driver supports them
  Ref<host::DepthBuffer> depth_, reflectionDepth_;
  Ref<host::Canvas> reflection_;
  std::optional<host::DepthBuffer::Format> format_;
  bool depthFailed_ = false;  // in the last frame

  std::array<Entry, size_t(Layer::Count)> layers_;
  std::vector<Piece> pieces_;
  bool inPieces_ = false;
  Ref<host::Surface> light_;
  WorldRect lightPlace_;
  std::unique_ptr<Pictures> pictures_;
  Ref<host::Mesh> sky_;
  Shape cards_, shadows_;  // reused buffers
  Stats stats_;
};

}  // namespace voxel
