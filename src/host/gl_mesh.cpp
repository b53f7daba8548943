// Meshes and depth buffers. Depth is tested only while a mesh is drawn.
#include <cstddef>

#include "host/graphics_impl.hpp"

namespace host {

// --- meshes

Geometry::~Geometry() {
  if (!vertices || !resources->alive) return;
  resources->flushQuads();
  for (unsigned* buffer : {&vertices, &indices}) glDeleteBuffers(1, buffer);
  glDeleteVertexArrays(1, &layout);
}

bool Resources::make(Geometry& geometry) {
  struct Attribute {
    int numbers;
    size_t offset;
    GLenum type = GL_FLOAT;
  };
  // The index in this table is the attribute location, so its order must match `layout(location =
  // …)` in the vertex prelude: 0 position, 1 texel, 2 tint, 3 the extra pair.
  static constexpr Attribute ATTRIBUTES[] = {
      // by their places in the shader
      {3, offsetof(MeshVertex, x)},
      {2, offsetof(MeshVertex, u)},
      {4, offsetof(MeshVertex, r), GL_UNSIGNED_BYTE},
      {2, offsetof(MeshVertex, extraX)},
  };
  flushQuads();
  // Older errors are dropped here, so that the check at the end speaks only of this mesh. A lost
  // context may report errors without end, hence the test of `alive`.
  while (glGetError() != GL_NO_ERROR && alive) {
  }
  glGenVertexArrays(1, &geometry.layout);
  // A vertex array remembers the index buffer that is bound while it is bound itself. So it comes
  // first, and `setIndices` later reaches the buffer through `layout` alone.
  glBindVertexArray(geometry.layout);
  glGenBuffers(1, &geometry.vertices);
  glGenBuffers(1, &geometry.indices);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, geometry.indices);
  glBindBuffer(GL_ARRAY_BUFFER, geometry.vertices);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(geometry.capacity * sizeof(MeshVertex)), nullptr,
               geometry.changesOften ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
  for (GLuint place = 0; place < std::size(ATTRIBUTES); ++place) {
    const Attribute& a = ATTRIBUTES[place];
    glEnableVertexAttribArray(place);
    // Bytes are normalised, so a colour of 255 arrives as 1.0, while floats pass unchanged. The
    // position supplies three numbers to a vec4, and GL fills w with 1.
    glVertexAttribPointer(place, a.numbers, a.type, a.type != GL_FLOAT, sizeof(MeshVertex), reinterpret_cast<const void*>(a.offset));
  }
  restoreStream();
  return glGetError() == GL_NO_ERROR;
}

void Resources::draw(const Geometry& geometry, const Matrix& matrix, Color color, const DepthTest& depth) {
  // In the order of `DepthTest::Show`, whose value is the index.
  static constexpr GLenum TESTS[] = {GL_ALWAYS, GL_LEQUAL, GL_GREATER};
  // Counted before the early return, so that measurements with `submitting` off still see the
  // call.
  ++drawCalls;
  if (!submitting || !alive) return;
  prepare(matrix, color);
  // GL writes no depth while the test is off. Always with `write` therefore enables the test with
  // GL_ALWAYS, and Always without `write` needs no depth at all.
  const bool deep = key.target.deep && (depth.write || depth.show != DepthTest::Show::Always);
  if (deep) {
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(TESTS[size_t(depth.show)]);
    glDepthMask(depth.write);
  }
  glBindVertexArray(geometry.layout);
  glDrawElements(GL_TRIANGLES, GLsizei(geometry.indexCount), GL_UNSIGNED_INT, nullptr);
  restoreStream();
  if (deep) {
    glDisable(GL_DEPTH_TEST);
    glDepthMask(true);  // otherwise the next `clear` would not reset the depth
  }
}

Mesh::Mesh(std::unique_ptr<Geometry> geometry) : geometry_(std::move(geometry)) {}
Mesh::~Mesh() = default;

void Mesh::release() { geometry_ = nullptr; }
bool Mesh::alive() const { return geometry_ && geometry_->resources->alive; }
size_t Mesh::capacity() const { return geometry_ ? geometry_->capacity : 0; }

void Mesh::setVertices(size_t first, std::span<const MeshVertex> vertices) {
  // This check also keeps the subtraction below from wrapping around. With a capacity of 100 and
  // `first` at 90, 20 vertices are cut to 10.
  if (!alive() || first >= geometry_->capacity) return;
  vertices = vertices.first(std::min(vertices.size(), geometry_->capacity - first));
  geometry_->resources->flushQuads();
  glBindBuffer(GL_ARRAY_BUFFER, geometry_->vertices);
  glBufferSubData(GL_ARRAY_BUFFER, GLintptr(first * sizeof(MeshVertex)), GLsizeiptr(vertices.size_bytes()), vertices.data());
  geometry_->resources->restoreStream();
}

void Mesh::setIndices(std::span<const uint32_t> indices) {
  if (!alive()) return;
  geometry_->resources->flushQuads();
  geometry_->indexCount = indices.size();
  // Binding the layout brings its index buffer along. The new data replaces the old wholly,
  // whatever its size; an empty span leaves a count of 0, which `Graphics::draw` skips.
  glBindVertexArray(geometry_->layout);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(),
               geometry_->changesOften ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
  geometry_->resources->restoreStream();
}

Ref<Mesh> Graphics::newMesh(size_t capacity, bool changesOften) {
  if (!active() || capacity == 0) return {};
  auto geometry = std::make_unique<Geometry>();
  geometry->resources = impl_->resources;
  geometry->capacity = capacity;
  geometry->changesOften = changesOften;
  if (!impl_->resources->make(*geometry)) return {};
  return Ref<Mesh>(new Mesh(std::move(geometry)));
}

void Graphics::draw(const Ref<Mesh>& mesh, const Ref<Surface>& image, const DepthTest& depth) {
  if (!mesh || !mesh->alive() || !image || mesh->geometry_->indexCount == 0 || !impl_->aim(*image)) return;
  impl_->resources->flushQuads();
  impl_->resources->draw(*mesh->geometry_, impl_->now.matrix, impl_->now.color, depth);
}

// --- depth

DepthBuffer::~DepthBuffer() { release(); }
bool DepthBuffer::alive() const { return buffer_ != 0 && resources_->alive; }

void DepthBuffer::release() {
  // Must run before the names are zeroed, as `drop` deletes by them. Clearing `beside_` then lets
  // go of the canvas.
  if (alive()) resources_->drop(*this);
  buffer_ = framebuffer_ = 0;
  beside_ = {};
}

void Resources::drop(DepthBuffer& depth) {
  flushQuads();
  stale = true;
  // GL falls back to framebuffer 0 when the bound one is deleted, and may hand out the same name
  // again, so the remembered binding is forgotten.
  if (aimed_ && aimed_->framebuffer == depth.framebuffer_) aimed_.reset();
  glDeleteFramebuffers(1, &depth.framebuffer_);
  glDeleteRenderbuffers(1, &depth.buffer_);
}

Ref<DepthBuffer> Graphics::newDepthBuffer(int width, int height, DepthBuffer::Format format) {
  static constexpr GLenum FORMATS[] = {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT16, GL_DEPTH24_STENCIL8, GL_DEPTH_COMPONENT32F};
  if (!active() || std::min(width, height) < 1 || std::max(width, height) > impl_->largest) return {};
  Ref<DepthBuffer> depth(new DepthBuffer);
  while (glGetError() != GL_NO_ERROR && active()) {
  }
  glGenRenderbuffers(1, &depth->buffer_);
  depth->resources_ = impl_->resources;
  depth->width_ = width;
  depth->height_ = height;
  glBindRenderbuffer(GL_RENDERBUFFER, depth->buffer_);
  glRenderbufferStorage(GL_RENDERBUFFER, FORMATS[size_t(format)], width, height);
  return glGetError() == GL_NO_ERROR ? depth : nullptr;
}

// A canvas and its depth share a framebuffer, which belongs to the depth.
bool Graphics::Impl::aimDeep(DrawTarget& target) {
  DepthBuffer& depth = *now.depth;
  if (!depth.alive() || depth.width_ != target.columns || depth.height_ != target.rows) return false;
  // The shared framebuffer is rebuilt only when the depth buffer meets another canvas than last
  // time; otherwise the one at hand serves again.
  if (depth.beside_ != now.target) {
    resources->flushQuads();
    depth.framebuffer_ = resources->newDeepFramebuffer(depth.framebuffer_, target.texture, depth.buffer_);
    depth.beside_ = now.target;
  }
  // A refused pair releases the depth buffer, so the next try fails at `alive` above instead of
  // building a framebuffer again each time.
  if (!depth.framebuffer_) {
    depth.release();
    return false;
  }
  target.framebuffer = depth.framebuffer_;
  target.deep = true;
  return true;
}

unsigned Resources::newDeepFramebuffer(unsigned before, unsigned texture, unsigned depth) {
  if (before) glDeleteFramebuffers(1, &before);
  unsigned framebuffer = 0;
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  // The bind above went past `aimed_`, which would otherwise name a framebuffer that is no longer
  // bound.
  aimed_.reset();
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return framebuffer;
  glDeleteFramebuffers(1, &framebuffer);
  return 0;
}

}  // namespace host
