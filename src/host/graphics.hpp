// `Graphics`: drawing. Main thread only; `Host::graphics()` is null where there is none, and callers must do without. Nothing here throws.
// Positions are drawn as given, fractions too. "unit" = window unit, "px" = drawable pixel.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "base/value.hpp"
#include "host/font.hpp"
#include "host/image_data.hpp"

namespace host {

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Color&) const = default;
};
struct Rect {
  float x = 0, y = 0, w = 0, h = 0;
  bool operator==(const Rect&) const = default;
};
using Quad = Rect;  // part of an image, in its pixels; may pass the edge: wraps with Repeat, else repeats the edge

enum class Filter { Nearest, Linear };
enum class Wrap { Clamp, Repeat };
enum class Blend { Alpha, AlphaPre, Add, AddPre, Multiply, Replace, Erase };
enum class Align { Left, Center, Right };

struct Resources;  // GL names, freed only while their context lives
struct Program;
struct Sprites;
struct Geometry;

// What can be drawn as a picture. A released one answers `alive()` false and draws nothing.
class Surface {
 public:
  virtual ~Surface();
  int width() const { return width_; }  // units: the measure of quads, too
  int height() const { return height_; }
  std::pair<int, int> pixelSize() const { return {columns_, rows_}; }
  bool alive() const;
  void release();
  void setFilter(Filter filter);
  void setWrap(Wrap wrap);
  unsigned texture() const { return texture_; }

  uint32_t refs = 0;

 protected:
  friend class Graphics;
  int width_ = 0, height_ = 0, columns_ = 0, rows_ = 0;
  unsigned texture_ = 0, framebuffer_ = 0;
  float density_ = 1;
  Filter filter_ = Filter::Nearest;
  Wrap wrap_ = Wrap::Clamp;
  std::shared_ptr<Resources> resources_;
};

class Image final : public Surface {
 public:
  void replace(const ImageData& part, int x = 0, int y = 0);
};

class Canvas final : public Surface {  // starts transparent black; exact 8 bits
 public:
  ImageData read();
  float density() const { return density_; }
};

class Shader {
 public:
  explicit Shader(std::unique_ptr<Program> program);
  ~Shader();
  bool has(std::string_view uniform) const;
  // False when the program lacks it, which is no error. Arrays: all elements one after another.
  bool send(std::string_view uniform, std::span<const float> values);
  bool send(std::string_view uniform, std::initializer_list<float> values) {
    return send(uniform, std::span(values.begin(), values.size()));
  }
  bool send(std::string_view uniform, const Ref<Surface>& texture);

  uint32_t refs = 0;

 private:
  friend class Graphics;
  std::unique_ptr<Program> program_;
};

class SpriteBatch {  // many parts of one image as one draw call
 public:
  SpriteBatch(Ref<Surface> image, int capacity);
  ~SpriteBatch();
  int add(const Quad& quad, float x, float y, float sx = 1, float sy = 1);  // its number, from 1
  void set(int index, const Quad& quad, float x, float y, float sx = 1, float sy = 1);
  void setColor(Color color);  // for sprites added from now on
  void clear();                // keeps the memory
  int getCount() const;
  const Ref<Surface>& getTexture() const;
  void release();  // draws nothing from now on

  uint32_t refs = 0;

 private:
  friend class Graphics;
  std::unique_ptr<Sprites> sprites_;
};

// `DepthBuffer`: the distance of each pixel of a canvas. Made in the canvas's own size, in pixels; released when a device refuses the two
// together.
class DepthBuffer {
 public:
  enum class Format { Bits24, Bits16, Bits24Stencil8, Float32 };
  ~DepthBuffer();
  int width() const { return width_; }
  int height() const { return height_; }
  bool alive() const;
  void release();

  uint32_t refs = 0;

 private:
  friend class Graphics;
  friend struct Resources;
  int width_ = 0, height_ = 0;
  unsigned buffer_ = 0, framebuffer_ = 0;
  Ref<Canvas> beside_;  // the canvas that shares its framebuffer
  std::shared_ptr<Resources> resources_;
};

struct DepthTest {  // for one drawing
  enum class Show { Always, NearOrEqual, Behind } show = Show::Always;
  bool write = false;
};

struct MeshVertex {
  float x = 0, y = 0, z = 0;
  float u = 0, v = 0;
  float extraX = 0, extraY = 0;  // for the shader: "layout(location = 3) in vec2"
  uint8_t r = 255, g = 255, b = 255, a = 255;
};

// Triangles kept by the graphics driver, visible from both sides.
class Mesh {
 public:
  ~Mesh();
  void setVertices(size_t first, std::span<const MeshVertex> vertices);  // within its capacity
  void setIndices(std::span<const uint32_t> indices);                    // three for each triangle; all of them are drawn
  size_t capacity() const;
  bool alive() const;
  void release();

  uint32_t refs = 0;

 private:
  friend class Graphics;
  explicit Mesh(std::unique_ptr<Geometry> geometry);
  std::unique_ptr<Geometry> geometry_;
};

struct Placement {  // how a picture is turned and scaled about its origin
  float angle = 0, sx = 1, sy = 1, ox = 0, oy = 0;
};

struct DrawStats {
  int drawCalls = 0, canvasSwitches = 0;
  size_t textureBytes = 0;
};

class Graphics {
 public:
  ~Graphics();

  Ref<Image> newImage(const ImageData& data);  // null when it cannot be made, as all below
  struct CanvasOptions {
    int width = 0, height = 0;
    float density = 1;
    Filter filter = Filter::Nearest;
    Wrap wrap = Wrap::Clamp;
  };
  Ref<Canvas> newCanvas(const CanvasOptions& options);
  // GLSL ES 3.00 behind the host's prelude: a body that defines
  //   vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel)   // `pixel` from the target's top left, centres at .5
  // A source that names VERTEX is compiled for both stages: "#ifdef VERTEX" vec4 position(vec4 clip, vec4 vertex), "#else" effect.
  // In three dimensions `vertex` is a corner of the mesh, and `position` answers where it lies before the eye; on a canvas y grows
  // downwards.
  Result<Ref<Shader>> newShader(std::string_view source);
  Ref<DepthBuffer> newDepthBuffer(int width, int height, DepthBuffer::Format format = {});
  Ref<Mesh> newMesh(size_t capacity, bool changesOften = false);
  int maxTextureSize() const;

  // --- state; everything is at its default when a frame starts
  void reset();  // to the defaults, after an error cut a frame short
  void push();   // the transform only
  void pop();
  void pushAll();  // transform, target, scissor, colour, blend, shader, colour mask, font, line width
  void popAll();
  void origin();
  void translate(float x, float y);
  void scale(float sx, float sy);
  void rotate(float radians);
  void shear(float kx, float ky);
  void transform(float xx, float xy, float yx, float yy);  // any 2×2 matrix: x' = xx·x + xy·y, y' = yx·x + yy·y
  std::pair<float, float> transformPoint(float x, float y) const;

  void setTarget(const Ref<Canvas>& canvas, const Ref<DepthBuffer>& depth = {});  // null: the screen. Changes nothing else.
  Ref<Canvas> target() const;
  void setScissor(std::optional<Rect> rect);  // in the target's units, untouched by the transform
  void intersectScissor(Rect rect);
  std::optional<Rect> scissor() const;
  void setColor(Color color);  // multiplies texel and vertex colour
  Color color() const;
  void setBlend(Blend blend);
  Blend blend() const;
  void setShader(const Ref<Shader>& shader);  // null: plain
  Ref<Shader> shader() const;
  void setColorMask(bool r, bool g, bool b, bool a);
  void setFont(const Ref<Font>& font);  // null: the default typeface
  Ref<Font> font() const;
  void setLineWidth(float width);
  float lineWidth() const;

  // --- drawing
  void clear(Color color);  // the whole target within the scissor, and its depth
  void draw(const Ref<Surface>& image, float x, float y, const Placement& placement = {});
  void draw(const Ref<Surface>& image, const Quad& quad, float x, float y, const Placement& placement = {});
  void draw(const Ref<SpriteBatch>& batch, float x = 0, float y = 0, const Placement& placement = {});
  void draw(const Ref<Mesh>& mesh, const Ref<Surface>& image, const DepthTest& depth = {});
  void rectangle(bool filled, Rect rect, float radius = 0);
  void ellipse(bool filled, float x, float y, float rx, float ry, int segments = 0);
  void arc(bool filled, float x, float y, float radius, float from, float to, int segments = 0);  // open, or a filled sector
  void line(std::span<const float> points);                                                       // x, y, x, y …
  void polygon(bool filled, std::span<const float> points);                                       // concave ones too
  void print(std::string_view text, float x, float y, float scale = 1);
  void printf(std::string_view text, float x, float y, float width, Align align = Align::Left);

  // --- frame
  bool active() const;  // the context can be used
  void present();
  DrawStats stats() const;  // of this frame; read before `present`
  ImageData capture();      // the frame just drawn; before `present`
  struct Info {
    std::string name, version, vendor, device;
    std::array<int, 3> host = {1, 0, 0};  // version of this drawing layer
  };
  Info info() const;
  // Measurements record draw calls and submit none.
  void setSubmitting(bool submitting);

 private:
  friend class Window;
  struct Impl;
  explicit Graphics(std::unique_ptr<Impl> impl);
  std::unique_ptr<Impl> impl_;
};

// State restored on every way out, errors included.
class Saved {
 public:
  explicit Saved(Graphics& g) : g_(g) { g_.push(); }
  ~Saved() { g_.pop(); }
  Saved(const Saved&) = delete;

 private:
  Graphics& g_;
};
class SavedAll {
 public:
  explicit SavedAll(Graphics& g) : g_(g) { g_.pushAll(); }
  ~SavedAll() { g_.popAll(); }
  SavedAll(const SavedAll&) = delete;

 private:
  Graphics& g_;
};

}  // namespace host
