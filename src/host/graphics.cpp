/*
 * Keeps the drawing state in `now` and turns it into GL work late. Setters of what belongs to the
 * `DrawKey` mark the resources stale; `aim` then builds the key from target, clip, mask, shader,
 * image and blend, and flushes the waiting quads only when it differs. Transform and colour stay
 * out of the key, as they are written into the vertices or passed with the draw. `pushAll` and
 * `popAll` save `now` whole, `push` and `pop` just its matrix. `present` ends the frame and
 * returns the state to its defaults.
 */
#include "host/graphics.hpp"

#include <SDL.h>

#include "host/graphics_impl.hpp"

namespace host {
namespace {

constexpr std::string_view PLAIN = "vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return texture(image, uv) * color; }";

// The first px whose centre lies behind `edge`, within 0…size.
int pixelAt(float edge, int size) {
  // NaN fails this test too and gives 0. Px 2 has its centre at 2.5, so an edge at 2.4 gives 2 and
  // one at 2.5 gives 3. The comparison with `size` also keeps a huge edge away from the cast.
  if (!(edge > 0)) return 0;
  return edge >= float(size) ? size : int(std::floor(edge + .5f));
}

std::string textOf(GLenum name) {
  auto* text = reinterpret_cast<const char*>(glGetString(name));
  return text ? text : "";
}

}  // namespace

std::unique_ptr<Graphics::Impl> Graphics::Impl::make(SDL_Window* window) {
  auto impl = std::make_unique<Impl>();
  impl->window = window;
  impl->resources = std::make_shared<Resources>();
  auto plain = impl->resources->compile(impl->resources, PLAIN);
  if (!plain) return nullptr;
  impl->plain = Ref<Shader>(new Shader(std::move(*plain)));
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &impl->largest);
  return impl;
}

void Graphics::Impl::moveTo(SDL_Window* next) {
  window = next;
  screenTarget.reset();
  resources->stale = true;
}

Graphics::Graphics(std::unique_ptr<Impl> impl) : impl_(std::move(impl)) {
  ImageData dot(1, 1, {255, 255, 255, 255});
  impl_->white = newImage(dot);
  impl_->soft = newImage(dot);
  if (impl_->soft) impl_->soft->setFilter(Filter::Linear);
}
// Surfaces, shaders and meshes share ownership of the resources and may outlive this object, so
// these are closed here and not left to the last owner.
Graphics::~Graphics() { impl_->resources->close(); }

void Graphics::reset() {
  impl_->now = {};
  impl_->states.clear();
  impl_->matrices.clear();
  impl_->screenTarget.reset();
  impl_->resources->stale = true;
}

void Graphics::push() { impl_->matrices.push_back(impl_->now.matrix); }

void Graphics::pop() {
  // A `pop` cannot reach below the last `pushAll`. After two pushes, a `pushAll` and one more
  // push, the first `pop` works and the second is ignored.
  size_t floor = impl_->states.empty() ? 0 : impl_->states.back().matrices;
  if (impl_->matrices.size() <= floor) return;
  impl_->now.matrix = impl_->matrices.back();
  impl_->matrices.pop_back();
}

void Graphics::pushAll() {
  impl_->states.push_back(impl_->now);
  impl_->states.back().matrices = impl_->matrices.size();
}

void Graphics::popAll() {
  if (impl_->states.empty()) return;
  if (impl_->now.target != impl_->states.back().target) ++impl_->canvasSwitches;
  impl_->now = std::move(impl_->states.back());
  impl_->states.pop_back();
  impl_->matrices.resize(impl_->now.matrices);  // forgets a `push` that an error left open
  impl_->resources->stale = true;
}

void Graphics::origin() { impl_->now.matrix = {}; }
void Graphics::translate(float x, float y) { impl_->use({1, 0, 0, 1, x, y}); }
void Graphics::scale(float sx, float sy) { impl_->use({sx, 0, 0, sy, 0, 0}); }
void Graphics::rotate(float radians) {
  float c = std::cos(radians), s = std::sin(radians);
  impl_->use({c, -s, s, c, 0, 0});
}
void Graphics::shear(float kx, float ky) { impl_->use({1, kx, ky, 1, 0, 0}); }
void Graphics::transform(float xx, float xy, float yx, float yy) { impl_->use({xx, xy, yx, yy, 0, 0}); }
std::pair<float, float> Graphics::transformPoint(float x, float y) const { return impl_->now.matrix(x, y); }

void Graphics::setTarget(const Ref<Canvas>& canvas, const Ref<DepthBuffer>& depth) {
  if (impl_->now.target == canvas && impl_->now.depth == depth) return;
  impl_->now.target = canvas;
  impl_->now.depth = depth;
  impl_->resources->stale = true;
  ++impl_->canvasSwitches;
}
Ref<Canvas> Graphics::target() const { return impl_->now.target; }

void Graphics::setScissor(std::optional<Rect> rect) {
  impl_->now.scissor = rect;
  impl_->resources->stale = true;
}

void Graphics::intersectScissor(Rect rect) {
  if (auto old = impl_->now.scissor) {
    // Both far edges are taken before `rect.x` and `rect.y` move. An old span of 0…100 and a new
    // one from 80, 50 wide, leave 80…100. Rectangles that do not meet get a size of 0, and then
    // nothing is drawn.
    float right = std::min(rect.x + rect.w, old->x + old->w), bottom = std::min(rect.y + rect.h, old->y + old->h);
    rect.x = std::max(rect.x, old->x);
    rect.y = std::max(rect.y, old->y);
    rect.w = std::max(right - rect.x, 0.f);
    rect.h = std::max(bottom - rect.y, 0.f);
  }
  setScissor(rect);
}
std::optional<Rect> Graphics::scissor() const { return impl_->now.scissor; }

void Graphics::setColor(Color color) { impl_->now.color = color; }
Color Graphics::color() const { return impl_->now.color; }

void Graphics::setBlend(Blend blend) {
  impl_->resources->stale |= impl_->now.blend != blend;
  impl_->now.blend = blend;
}
Blend Graphics::blend() const { return impl_->now.blend; }

void Graphics::setShader(const Ref<Shader>& shader) {
  if (impl_->now.shader == shader) return;
  impl_->now.shader = shader;
  impl_->resources->stale = true;
}
Ref<Shader> Graphics::shader() const { return impl_->now.shader; }

void Graphics::setColorMask(bool r, bool g, bool b, bool a) {
  // Red is bit 0 and alpha bit 3, so all four together make 15.
  impl_->now.mask = uint8_t(r | g << 1 | b << 2 | a << 3);
  impl_->resources->stale = true;
}

void Graphics::setLineWidth(float width) { impl_->now.lineWidth = width; }
float Graphics::lineWidth() const { return impl_->now.lineWidth; }

const DrawTarget& Graphics::Impl::screen() {
  // Measured once and kept until `reset` or `moveTo`. Without a window every size is 0, and
  // `aimTarget` refuses the target.
  if (!screenTarget) {
    int width = 0, height = 0, columns = 0, rows = 0;
    if (window) {
      SDL_GetWindowSize(window, &width, &height);
      SDL_GL_GetDrawableSize(window, &columns, &rows);
    }
    screenTarget = {0, 0, columns, rows, float(width), float(height)};
  }
  return *screenTarget;
}

bool Graphics::Impl::aimTarget() {
  DrawTarget target;
  if (now.target) {
    if (!now.target->alive()) return false;
    target = {now.target->framebuffer_, now.target->texture_,      now.target->columns_,
              now.target->rows_,        float(now.target->width_), float(now.target->height_)};
    if (now.depth && !aimDeep(target)) return false;
  } else {
    target = screen();
  }
  std::array<int, 4> clip{0, 0, target.columns, target.rows};
  if (now.scissor) {
    auto [x, y, w, h] = *now.scissor;
    float sx = float(target.columns) / target.width, sy = float(target.rows) / target.height;
    clip[0] = pixelAt(x * sx, target.columns);
    clip[1] = pixelAt(y * sy, target.rows);
    // The edges are rounded, not the size, so neighbouring scissors share no px and leave no gap.
    // At 2 px for each unit, x = 10 and w = 20 run from px 20 to 60, which gives 40.
    clip[2] = pixelAt((x + w) * sx, target.columns) - clip[0];
    clip[3] = pixelAt((y + h) * sy, target.rows) - clip[1];
  }
  if (!(clip[2] > 0 && clip[3] > 0)) return false;
  if (resources->key.target != target || resources->key.clip != clip || resources->key.mask != now.mask) {
    resources->flushQuads();
    resources->key.target = target;
    resources->key.clip = clip;
    resources->key.mask = now.mask;
  }
  return true;
}

bool Graphics::Impl::aim(const Surface& image) {
  resources->stale = true;  // until all of the key is made
  // An image of other resources is refused, because its texture name could mean something else in
  // this context.
  if (!resources->alive || image.texture_ == 0 || image.resources_ != resources || !aimTarget()) return false;
  Program* program = now.shader ? now.shader->program_.get() : nullptr;
  // A shader of other resources does not stop the drawing; the plain one takes its place.
  if (!program || program->resources != resources) program = plain->program_.get();
  unsigned target = resources->key.target.texture;
  // Reading a texture while drawing into it is undefined in GL. The screen has texture 0 and needs
  // no such check.
  if (target && (image.texture_ == target || program->reads(target))) return false;
  DrawKey key = resources->key;
  key.program = program;
  key.texture = image.texture_;
  key.nearest = image.filter_ == Filter::Nearest;
  key.blend = now.blend;
  if (key != resources->key) {
    resources->flushQuads();
    resources->key = key;
  }
  resources->stale = false;
  return true;
}

void Graphics::clear(Color color) {
  if (!impl_->resources->alive || !impl_->aimTarget()) return;
  // `aimTarget` flushes only when target, clip or mask change, but quads drawn before the clear
  // must reach the target before it in any case.
  impl_->resources->flushQuads();
  impl_->resources->clear(color);
}

Matrix placed(float x, float y, const Placement& p) {
  float c = 1, s = 0;
  if (p.angle != 0) {
    c = std::cos(p.angle);
    s = std::sin(p.angle);
  }
  Matrix m{c * p.sx, -s * p.sy, s * p.sx, c * p.sy, x, y};
  // Moves the picture so that its origin lands on x, y. With x = 100, sx = 2, ox = 8 and no angle,
  // x0 becomes 84, and 8 · 2 + 84 is 100 again.
  m.x0 -= m.xx * p.ox + m.xy * p.oy;
  m.y0 -= m.yx * p.ox + m.yy * p.oy;
  return m;
}

// `quad` in the image's measure; drawn from 0, 0 to its size under `matrix`.
void Graphics::Impl::picture(const Surface& image, const Quad& quad, const Matrix& matrix) {
  Vertex* corner = quads(image, 1);
  if (!corner) return;
  Matrix m = now.matrix * matrix;
  float u = quad.x / float(image.width_), v = quad.y / float(image.height_);
  float u2 = (quad.x + quad.w) / float(image.width_), v2 = (quad.y + quad.h) / float(image.height_);
  // Only the two edges are transformed, and the far corner is reached by adding both. The corners
  // run round the picture from its top left: right along the width, down the height, and back.
  float wx = m.xx * quad.w, wy = m.yx * quad.w, hx = m.xy * quad.h, hy = m.yy * quad.h;
  corner[0] = {m.x0, m.y0, u, v, now.color};
  corner[1] = {m.x0 + wx, m.y0 + wy, u2, v, now.color};
  corner[2] = {m.x0 + wx + hx, m.y0 + wy + hy, u2, v2, now.color};
  corner[3] = {m.x0 + hx, m.y0 + hy, u, v2, now.color};
}

void Graphics::draw(const Ref<Surface>& image, float x, float y, const Placement& placement) {
  if (image) impl_->picture(*image, {0, 0, float(image->width_), float(image->height_)}, placed(x, y, placement));
}

void Graphics::draw(const Ref<Surface>& image, const Quad& quad, float x, float y, const Placement& placement) {
  if (image) impl_->picture(*image, quad, placed(x, y, placement));
}

void Graphics::draw(const Ref<SpriteBatch>& batch, float x, float y, const Placement& placement) {
  if (!batch) return;
  Sprites& sprites = *batch->sprites_;
  if (!sprites.image || sprites.vertices.empty() || !impl_->aim(*sprites.image)) return;
  if (!sprites.buffer) sprites.resources = impl_->resources;
  // The batch is drawn from a buffer of its own, so quads collected earlier must go out first to
  // stay beneath it.
  impl_->resources->flushQuads();
  impl_->resources->draw(sprites, impl_->now.matrix * placed(x, y, placement), impl_->now.color);
}

bool Graphics::active() const { return impl_->resources->alive; }

void Graphics::present() {
  if (!active()) return;
  impl_->resources->endFrame();
  glFlush();  // where there is no window nothing is swapped, and a driver that draws by itself would keep every frame
  SDL_GL_SwapWindow(impl_->window);
  impl_->canvasSwitches = 0;
  reset();
}

DrawStats Graphics::stats() const {
  const Resources& resources = *impl_->resources;
  // Quads still waiting are counted as one more call: 4 calls made and 10 quads waiting give 5.
  return {resources.drawCalls + (resources.waitingCount > 0), impl_->canvasSwitches, resources.textureBytes};
}

ImageData Graphics::capture() {
  if (!active()) return {};
  ImageData upsideDown = impl_->resources->read(impl_->screen());
  ImageData image(upsideDown.width(), upsideDown.height());
  for (int y = 0; y < image.height(); ++y) {
    // GL reads rows from the bottom up. At a height of 600, row 0 is copied from row 599.
    std::copy_n(upsideDown.row(image.height() - 1 - y), image.width(), image.row(y));
    for (int x = 0; x < image.width(); ++x) image.row(y)[x].a = 255;  // a window has no holes
  }
  return image;
}

Graphics::Info Graphics::info() const {
  if (!active()) return {};
  return {"OpenGL ES", textOf(GL_VERSION), textOf(GL_VENDOR), textOf(GL_RENDERER)};
}

int Graphics::maxTextureSize() const { return impl_->largest; }

void Graphics::setSubmitting(bool submitting) {
  // Quads collected so far are dealt with under the setting they were drawn with.
  impl_->resources->flushQuads();
  impl_->resources->submitting = submitting;
}

}  // namespace host
