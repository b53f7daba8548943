// The drawing state, and how a shape or picture becomes corners in the queue.
#pragma once

#include "host/gl.hpp"

struct SDL_Window;

namespace host {

struct Graphics::Impl {
  struct State {
    Matrix matrix;
    Ref<Canvas> target;
    Ref<DepthBuffer> depth;
    std::optional<Rect> scissor;
    Color color;
    Blend blend = Blend::Alpha;
    Ref<Shader> shader;
    uint8_t mask = 15;
    Ref<Font> font;
    float lineWidth = 1;
    size_t matrices = 0;  // number of matrices that `push` had kept
  };

  // Null when it cannot draw. The window's context is current.
  static std::unique_ptr<Impl> make(SDL_Window* window);
  void moveTo(SDL_Window* next);  // also after a new size

  // Room for the corners of so many pictures of `image` in the queue; null when nothing would show.
  Vertex* quads(const Surface& image, size_t count) {
    bool same = !resources->stale && image.texture_ == resources->key.texture && image.resources_ == resources;
    return same || aim(image) ? resources->add(count) : nullptr;
  }
  bool aim(const Surface& image);
  bool aimTarget();  // target, clip and mask of the key; false when nothing would show
  bool aimDeep(DrawTarget& target);
  const DrawTarget& screen();
  void use(const Matrix& matrix) { now.matrix = now.matrix * matrix; }
  void picture(const Surface& image, const Quad& quad, const Matrix& matrix);
  void text(Graphics& graphics, Font& font, std::string_view line, float x, float y, float scale);

  // Shapes stand in `path`. Soft edges fade over one px, for curves on the screen; canvases keep hard ones.
  void addArc(float x, float y, float rx, float ry, float from, float to, int segments);
  void fillConvex();  // clockwise
  void fillPolygon();
  void stroke(bool closed, bool soft);
  float pixel();  // size of a pixel in the current units
  bool softens() const { return !now.target && (now.blend == Blend::Alpha || now.blend == Blend::Add); }
  void findNormals(bool closed);
  void band(const Surface& texel, bool closed, float from, float to, float alphaFrom, float alphaTo);
  Vertex corner(float x, float y, float alpha = 1) const;

  std::shared_ptr<Resources> resources;
  SDL_Window* window = nullptr;
  State now;
  std::vector<State> states;
  std::vector<Matrix> matrices;
  Ref<Shader> plain;
  Ref<Image> white, soft;  // texels of shapes with hard and soft edges
  Ref<Font> typeface;      // the default
  std::optional<DrawTarget> screenTarget;
  int canvasSwitches = 0;
  int largest = 0;  // texture edge
  struct Point {
    float x = 0, y = 0;
    bool operator==(const Point&) const = default;
  };
  std::vector<Point> path, normals;
  std::vector<int> corners;
};

Matrix placed(float x, float y, const Placement& placement);

}  // namespace host
