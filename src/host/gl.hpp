// The OpenGL side of `Graphics`. Quads that share texture, shader and state are collected until something else comes, and then drawn in one
// call. Every GL name belongs to `Resources`, which surfaces share: a surface that outlives the context is harmless.
#pragma once

#include <epoxy/gl.h>

#include "host/graphics.hpp"

namespace host {

struct Matrix {  // x' = xx·x + xy·y + x0, y' = yx·x + yy·y + y0
  float xx = 1, xy = 0, yx = 0, yy = 1, x0 = 0, y0 = 0;
  Matrix operator*(const Matrix& o) const {  // applies `o` first
    return {xx * o.xx + xy * o.yx, xx * o.xy + xy * o.yy,      yx * o.xx + yy * o.yx,
            yx * o.xy + yy * o.yy, xx * o.x0 + xy * o.y0 + x0, yx * o.x0 + yy * o.y0 + y0};
  }
  std::pair<float, float> operator()(float x, float y) const { return {xx * x + xy * y + x0, yx * x + yy * y + y0}; }
};

struct Vertex {
  float x = 0, y = 0, u = 0, v = 0;
  Color color;
};

struct DrawTarget {
  unsigned framebuffer = 0, texture = 0;  // 0: the screen
  int columns = 0, rows = 0;              // px
  float width = 0, height = 0;            // units
  bool deep = false;                      // it has a depth buffer
  bool operator==(const DrawTarget&) const = default;
};

struct DrawKey {  // what one draw call shares
  DrawTarget target;
  std::array<int, 4> clip{};  // px from the target's top left: left, top, width, height
  Program* program = nullptr;
  unsigned texture = 0;
  bool nearest = true;
  Blend blend = Blend::Alpha;
  uint8_t mask = 15;  // channels written: red 1, green 2, blue 4, alpha 8
  bool operator==(const DrawKey&) const = default;
};

struct Program {
  struct Uniform {
    std::string name;
    int location = 0, size = 1;  // elements
    unsigned type = 0;
    int unit = 0;  // its texture unit
    bool changed = false;
    std::vector<float> values;
    Ref<Surface> surface;
  };
  ~Program();
  Uniform* find(std::string_view name);
  void apply();
  bool reads(unsigned texture) const;

  std::shared_ptr<Resources> resources;
  unsigned name = 0;
  int placeLocation = -1;
  std::array<float, 12> place{};  // the values that were sent last
  std::vector<Uniform> uniforms;
};

struct Sprites {
  Ref<Surface> image;
  std::shared_ptr<Resources> resources;
  std::vector<Vertex> vertices;
  Color color;
  size_t changedFrom = 0, changedTo = 0;  // vertices to send
  size_t room = 0;                        // vertices that the buffer holds
  unsigned buffer = 0, layout = 0;
};

struct Geometry {
  ~Geometry();
  std::shared_ptr<Resources> resources;
  size_t capacity = 0, indexCount = 0;
  unsigned vertices = 0, indices = 0, layout = 0;
  bool changesOften = false;
};

struct Resources {
  Resources();

  Result<std::unique_ptr<Program>> compile(const std::shared_ptr<Resources>& self, std::string_view source);
  void forget(Program& program);
  unsigned newTexture(int columns, int rows, const void* pixels);
  void setSampling(unsigned texture, Filter filter, Wrap wrap);
  void replace(unsigned texture, const ImageData& part, int x, int y);
  unsigned newFramebuffer(unsigned texture);  // cleared to transparent; 0 when it cannot be drawn on
  void drop(unsigned texture, unsigned framebuffer, size_t bytes);
  void drop(Sprites& sprites);
  void drop(DepthBuffer& depth);

  Vertex* add(size_t quads);  // four corners each, in turn, for `key`
  void flushQuads();          // draws the quads that wait
  void draw(Sprites& sprites, const Matrix& matrix, Color color);
  void draw(const Geometry& geometry, const Matrix& matrix, Color color, const DepthTest& depth);
  void clear(Color color);  // `key.target` within `key.clip`
  bool make(Geometry& geometry);
  unsigned newDeepFramebuffer(unsigned before, unsigned texture, unsigned depth);  // 0: the driver refuses the two together
  void restoreStream();                                                            // call it after another vertex array was bound
  ImageData read(const DrawTarget& target);
  void endFrame();
  void close();  // call it before the context goes

  DrawKey key;        // the state of the quads that wait
  bool stale = true;  // the state changed: `key` must be made anew before anything is added
  bool alive = true, submitting = true;
  int drawCalls = 0;
  size_t textureBytes = 0, waitingCount = 0;

 private:
  void aim();
  void prepare(const Matrix& matrix, Color color);
  void bind(unsigned texture);
  void indexQuads(size_t quads);
  size_t upload();
  void layout();

  std::vector<Vertex> waiting_;  // the first `waitingCount` are taken
  unsigned stream_ = 0, streamLayout_ = 0, indices_ = 0;
  size_t streamRoom_ = 0, streamUsed_ = 0, frameVertices_ = 0, indexed_ = 0;
  std::optional<DrawTarget> aimed_;
  std::array<int, 4> clipped_{};
  unsigned texture_ = 0;
  Program* program_ = nullptr;
  std::optional<Blend> blend_;
  int mask_ = -1;
};

}  // namespace host
