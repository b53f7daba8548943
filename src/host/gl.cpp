/*
 * Turns batches of quads and sprite lists into GL calls. Vertices written where `add` points wait
 * under one `key` until `flushQuads` sends them in one draw, by way of `prepare`, `aim` and
 * `upload`. `Resources` remembers the texture, target, clip, mask, blend and program it last set
 * and skips repeated calls, so code that changes such GL state must update or reset these fields
 * too. Waiting quads must be flushed before `key` or a texture they use changes. Between calls the
 * stream's vertex array and buffer stay bound.
 */
#include "host/gl.hpp"

#include <bit>

namespace host {
namespace {

// Nearest sampling at a texel's edge, or a pixel centre on a quad's edge, would be decided by rounding, and differently
// on screen and canvas. This much to the right and down keeps every centre off both.
constexpr float NUDGE = 1 / 64.f;  // px
constexpr size_t MOST_VERTICES = 1 << 18;

struct BlendFactors {
  GLenum source, target, sourceAlpha, targetAlpha;
};
// Indexed by the value of `Blend`, so the order must be the same. Add and AddPre leave the
// target's alpha as it was.
constexpr std::array<BlendFactors, 7> BLENDS{{
    {GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA},  // Alpha
    {GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA},        // AlphaPre
    {GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE},                                 // Add
    {GL_ONE, GL_ONE, GL_ZERO, GL_ONE},                                       // AddPre
    {GL_DST_COLOR, GL_ZERO, GL_DST_ALPHA, GL_ZERO},                          // Multiply
    {GL_ONE, GL_ZERO, GL_ONE, GL_ZERO},                                      // Replace
    {GL_ZERO, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA},      // Erase
}};

}  // namespace

Resources::Resources() {
  glGenBuffers(1, &stream_);
  glGenBuffers(1, &indices_);
  glGenVertexArrays(1, &streamLayout_);
  glBindVertexArray(streamLayout_);
  glBindBuffer(GL_ARRAY_BUFFER, stream_);
  layout();
  glEnable(GL_BLEND);
  glEnable(GL_SCISSOR_TEST);
  glDisable(GL_DITHER);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  waiting_.resize(4096);
}

// For the vertex array and buffer that are bound.
void Resources::layout() {
  // The vertex array records this binding, so the layouts made here share one index buffer.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
  for (auto [place, size, offset] : {std::array{0, 2, 0}, std::array{1, 2, 8}, std::array{2, 4, 16}}) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, size, GL_FLOAT, GL_FALSE, sizeof(Vertex), reinterpret_cast<const void*>(intptr_t(offset)));
  }
}

// Two triangles for each quad: the second quad gets 4 5 6 6 7 4. Room grows to a power of two, 128
// for 100 quads, and never shrinks.
void Resources::indexQuads(size_t quads) {
  if (quads <= indexed_) return;
  indexed_ = std::bit_ceil(quads);
  std::vector<uint32_t> indices;
  indices.reserve(indexed_ * 6);
  for (uint32_t first = 0; first < indexed_ * 4; first += 4)
    for (uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(), GL_STATIC_DRAW);
}

void Resources::bind(unsigned texture) {
  if (texture_ != texture) glBindTexture(GL_TEXTURE_2D, texture);
  texture_ = texture;
}

unsigned Resources::newTexture(int columns, int rows, const void* pixels) {
  unsigned texture = 0;
  // Old errors are taken away first, so that the check below speaks of this texture.
  for (int old = 0; old < 8 && glGetError() != GL_NO_ERROR; ++old) {  // a lost context never runs out of errors
  }
  glGenTextures(1, &texture);
  bind(texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, columns, rows, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  if (glGetError() != GL_NO_ERROR) {
    glDeleteTextures(1, &texture);
    texture_ = 0;
    return 0;
  }
  textureBytes += size_t(columns) * rows * 4;
  return texture;
}

void Resources::setSampling(unsigned texture, Filter filter, Wrap wrap) {
  // The quads that wait were meant for the old sampling.
  flushQuads();
  stale = true;
  bind(texture);
  int sampling = filter == Filter::Nearest ? GL_NEAREST : GL_LINEAR, edge = wrap == Wrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sampling);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, sampling);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
}

void Resources::replace(unsigned texture, const ImageData& part, int x, int y) {
  flushQuads();
  bind(texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, part.width(), part.height(), GL_RGBA, GL_UNSIGNED_BYTE, part.pixels().data());
}

unsigned Resources::newFramebuffer(unsigned texture) {
  unsigned framebuffer = 0;
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  aimed_.reset();
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    glDeleteFramebuffers(1, &framebuffer);
    return 0;
  }
  // Scissor and colour mask would limit the clear, and `mask_` must follow the change.
  glDisable(GL_SCISSOR_TEST);
  glColorMask(1, 1, 1, 1);
  mask_ = 15;
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_SCISSOR_TEST);
  return framebuffer;
}

void Resources::drop(unsigned texture, unsigned framebuffer, size_t bytes) {
  flushQuads();
  stale = true;
  if (framebuffer) {
    glDeleteFramebuffers(1, &framebuffer);
    if (aimed_ && aimed_->framebuffer == framebuffer) aimed_.reset();
  }
  glDeleteTextures(1, &texture);
  // GL may give a deleted name out again, and a remembered one would then pass for bound.
  if (texture_ == texture) texture_ = 0;
  textureBytes -= bytes;
}

void Resources::drop(Sprites& sprites) {
  glDeleteBuffers(1, &sprites.buffer);
  glDeleteVertexArrays(1, &sprites.layout);
}

// The pointer holds until the next `add`, which may move the storage. The corners count as waiting
// at once, so the caller must fill them all. 4096 waiting vertices and one more quad make room for
// 8192. Past 262144 the batch is drawn first; a single larger request still gets its room.
Vertex* Resources::add(size_t quads) {
  size_t count = quads * 4;
  if (waitingCount + count > waiting_.size()) {
    if (waitingCount + count > MOST_VERTICES) flushQuads();
    if (waitingCount + count > waiting_.size()) waiting_.resize(std::bit_ceil(waitingCount + count));
  }
  Vertex* first = waiting_.data() + waitingCount;
  waitingCount += count;
  return first;
}

void Resources::aim() {
  const DrawTarget& target = key.target;
  if (aimed_ != target) {
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(0, 0, target.columns, target.rows);
    aimed_ = target;
    clipped_ = {-1, -1, -1, -1};
  }
  if (clipped_ != key.clip) {
    auto [left, top, width, height] = clipped_ = key.clip;
    // GL counts screen rows from the bottom: with 600 rows, top 10 and height 100 give 490.
    glScissor(left, target.framebuffer ? top : target.rows - top - height, width, height);
  }
  if (mask_ != key.mask) {
    mask_ = key.mask;
    glColorMask(mask_ & 1, mask_ & 2 ? 1 : 0, mask_ & 4 ? 1 : 0, mask_ & 8 ? 1 : 0);
  }
}

// Makes GL draw as `key` says. A canvas's first row is clip y −1, the screen's is +1.
void Resources::prepare(const Matrix& m, Color color) {
  aim();
  const DrawTarget& target = key.target;
  if (blend_ != key.blend) {
    blend_ = key.blend;
    const BlendFactors& f = BLENDS[size_t(key.blend)];
    glBlendFuncSeparate(f.source, f.target, f.sourceAlpha, f.targetAlpha);
  }
  if (program_ != key.program) {
    program_ = key.program;
    glUseProgram(program_->name);
  }
  bool canvas = target.framebuffer != 0;
  // Maps units to the clip range from -1 to 1: on a target 800 wide, x = 600 gives 0.5, before the
  // nudge. That range is two long, hence the doubled nudge.
  float sx = 2 / target.width, sy = (canvas ? 2 : -2) / target.height, nudge = key.nearest ? NUDGE * 2 : 0;
  float left = nudge / float(target.columns) - 1, top = (canvas ? 1 : -1) * (nudge / float(target.rows) - 1);
  std::array<float, 12> place{
      sx * m.xx,           sy * m.yx, sx * m.xy, sy * m.yy, sx * m.x0 + left, sy * m.y0 + top, canvas ? 0 : float(target.rows),
      canvas ? 1.f : -1.f, color.r,   color.g,   color.b,   color.a};
  // Uniforms belong to a program, so each keeps its own last values; it must be in use before they
  // are sent.
  if (program_->place != place) {
    program_->place = place;
    glUniform4fv(program_->placeLocation, 3, place.data());
  }
  program_->apply();
  bind(key.texture);
}

// Appends the waiting vertices to what this buffer already holds, so that the driver never waits for earlier calls.
size_t Resources::upload() {
  frameVertices_ += waitingCount;
  if (streamUsed_ + waitingCount > streamRoom_) {
    // New storage leaves the old to draws still under way. 5000 vertices so far this frame make
    // room for 16384. This batch is among those counted, so it fits.
    streamRoom_ = std::bit_ceil(std::max<size_t>(frameVertices_ * 2, 8192));
    streamUsed_ = 0;
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(streamRoom_ * sizeof(Vertex)), nullptr, GL_STREAM_DRAW);
    // A batch may begin anywhere in the buffer, so the indices must reach all of it.
    indexQuads(streamRoom_ / 4);
  }
  size_t first = std::exchange(streamUsed_, streamUsed_ + waitingCount);
  void* room = glMapBufferRange(GL_ARRAY_BUFFER, GLintptr(first * sizeof(Vertex)), GLsizeiptr(waitingCount * sizeof(Vertex)),
                                GL_MAP_WRITE_BIT | GL_MAP_UNSYNCHRONIZED_BIT | GL_MAP_INVALIDATE_RANGE_BIT);
  if (room) std::memcpy(room, waiting_.data(), waitingCount * sizeof(Vertex));
  glUnmapBuffer(GL_ARRAY_BUFFER);
  return first;
}

void Resources::flushQuads() {
  if (waitingCount == 0) return;
  ++drawCalls;
  if (submitting && alive) {
    prepare({}, {});
    size_t first = upload();
    // Indices go by quad: a batch at vertex 400 is quad 100 and starts at index 600, byte 2400.
    glDrawElements(GL_TRIANGLES, GLsizei(waitingCount / 4 * 6), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(first / 4 * 6 * sizeof(uint32_t)));
  }
  waitingCount = 0;
}

// Draws at once with `key` as it stands and leaves waiting quads alone: without a flush before,
// they would land on top.
void Resources::draw(Sprites& sprites, const Matrix& matrix, Color color) {
  ++drawCalls;
  if (!submitting || !alive) return;
  if (!sprites.buffer) {
    glGenBuffers(1, &sprites.buffer);
    glGenVertexArrays(1, &sprites.layout);
    glBindVertexArray(sprites.layout);
    glBindBuffer(GL_ARRAY_BUFFER, sprites.buffer);
    layout();
  } else {
    glBindVertexArray(sprites.layout);
    glBindBuffer(GL_ARRAY_BUFFER, sprites.buffer);
  }
  prepare(matrix, color);
  size_t count = sprites.vertices.size();
  if (sprites.room < count) {
    // Capacity rather than size, so that added sprites fit until the vector itself grows. New
    // storage holds nothing yet, so all vertices are sent.
    sprites.room = sprites.vertices.capacity();
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(sprites.room * sizeof(Vertex)), nullptr, GL_DYNAMIC_DRAW);
    sprites.changedFrom = 0;
    sprites.changedTo = count;
  }
  if (sprites.changedFrom < sprites.changedTo)
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(sprites.changedFrom * sizeof(Vertex)),
                    GLsizeiptr((sprites.changedTo - sprites.changedFrom) * sizeof(Vertex)), sprites.vertices.data() + sprites.changedFrom);
  sprites.changedFrom = sprites.changedTo = 0;
  indexQuads(count / 4);
  glDrawElements(GL_TRIANGLES, GLsizei(count / 4 * 6), GL_UNSIGNED_INT, nullptr);
  restoreStream();
}

void Resources::restoreStream() {
  glBindVertexArray(streamLayout_);
  glBindBuffer(GL_ARRAY_BUFFER, stream_);
}

void Resources::clear(Color color) {
  if (!submitting || !alive) return;
  aim();
  glClearColor(color.r, color.g, color.b, color.a);
  // `aim` has set clip and mask, and both limit the clear.
  glClear(GL_COLOR_BUFFER_BIT | (key.target.deep ? GL_DEPTH_BUFFER_BIT : 0));
}

ImageData Resources::read(const DrawTarget& target) {
  flushQuads();
  ImageData image(target.columns, target.rows);
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
  aimed_.reset();
  // Rows come as GL holds them: a canvas from its top, the screen from its bottom.
  glReadPixels(0, 0, target.columns, target.rows, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels().data());
  return image;
}

void Resources::endFrame() {
  flushQuads();
  drawCalls = 0;
  // Only the count starts anew; the stream is filled on from where it was.
  frameVertices_ = 0;
  stale = true;
}

void Resources::close() {
  // From here on flushing, drawing and clearing skip GL, and the quads that still wait are lost.
  alive = false;
  waitingCount = 0;
  stale = true;
}

}  // namespace host
