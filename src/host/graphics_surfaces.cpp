/*
 * Creates images, canvases, shaders and sprite batches, and gives their graphics memory back. Each
 * surface shares `resources_` with the drawing state and holds plain handles in which 0 means
 * none. `alive` guards the calls that use those handles, so a surface may outlast the graphics and
 * then does nothing. A sprite batch collects its corners in plain memory and notes which of them
 * changed.
 */
#include "host/graphics_impl.hpp"

namespace host {

Surface::~Surface() { release(); }

// The handle is tested first, so a surface that never got a texture does not touch `resources_`.
bool Surface::alive() const { return texture_ != 0 && resources_->alive; }

void Surface::release() {
  // The size in bytes, at 4 per texel: 100 by 50 gives back 20000. The handles become 0
  // afterwards, so a second release, such as the destructor's, drops nothing.
  if (alive()) resources_->drop(texture_, framebuffer_, size_t(columns_) * rows_ * 4);
  texture_ = framebuffer_ = 0;
}

void Surface::setFilter(Filter filter) {
  // Both settings go out together. The new value is stored even without a texture.
  if (filter_ != filter && alive()) resources_->setSampling(texture_, filter, wrap_);
  filter_ = filter;
}

void Surface::setWrap(Wrap wrap) {
  if (wrap_ != wrap && alive()) resources_->setSampling(texture_, filter_, wrap);
  wrap_ = wrap;
}

void Image::replace(const ImageData& part, int x, int y) {
  if (!alive()) return;
  bool inside = x >= 0 && y >= 0 && part.width() <= columns_ - x && part.height() <= rows_ - y;
  if (inside) return resources_->replace(texture_, part, x, y);
  // Keeps only what overlaps the image. A part 10 wide at x = -4 on an image 8 wide leaves 6
  // columns, read from column 4 of the part and written at 0. Without overlap the size is zero or
  // negative, which `ImageData` turns into an empty picture, and nothing is sent.
  ImageData cut(std::min(x + part.width(), columns_) - std::max(x, 0), std::min(y + part.height(), rows_) - std::max(y, 0));
  cut.paste(part, 0, 0, std::max(-x, 0), std::max(-y, 0), cut.width(), cut.height());
  if (!cut.pixels().empty()) resources_->replace(texture_, cut, std::max(x, 0), std::max(y, 0));
}

ImageData Canvas::read() {
  if (!alive()) return {};
  return resources_->read({framebuffer_, texture_, columns_, rows_, float(width_), float(height_)});
}

Ref<Image> Graphics::newImage(const ImageData& data) {
  if (!active() || data.pixels().empty() || std::max(data.width(), data.height()) > impl_->largest) return {};
  unsigned texture = impl_->resources->newTexture(data.width(), data.height(), data.pixels().data());
  if (!texture) return {};
  Ref<Image> image(new Image);
  image->resources_ = impl_->resources;
  image->texture_ = texture;
  image->width_ = image->columns_ = data.width();
  image->height_ = image->rows_ = data.height();
  impl_->resources->setSampling(texture, image->filter_, image->wrap_);
  return image;
}

Ref<Canvas> Graphics::newCanvas(const CanvasOptions& options) {
  float columns = std::round(float(options.width) * options.density), rows = std::round(float(options.height) * options.density);
  // Checked as floats before the conversion to int, and worded so that a density of NaN is refused
  // too. A width of 300 at density 1.5 makes 450 columns.
  if (!active() || !(std::min(columns, rows) >= 1 && std::max(columns, rows) <= float(impl_->largest))) return {};
  unsigned texture = impl_->resources->newTexture(int(columns), int(rows), nullptr);
  if (!texture) return {};
  Ref<Canvas> canvas(new Canvas);
  canvas->resources_ = impl_->resources;
  canvas->texture_ = texture;
  canvas->width_ = options.width;
  canvas->height_ = options.height;
  canvas->density_ = options.density;
  canvas->columns_ = int(columns);
  canvas->rows_ = int(rows);
  canvas->filter_ = options.filter;
  canvas->wrap_ = options.wrap;
  impl_->resources->setSampling(texture, options.filter, options.wrap);
  // The canvas already owns the texture here, so when this fails its destructor gives the texture
  // back.
  canvas->framebuffer_ = impl_->resources->newFramebuffer(texture);
  return canvas->framebuffer_ ? canvas : nullptr;
}

Result<Ref<Shader>> Graphics::newShader(std::string_view source) {
  if (!active()) return fail("no graphics");
  auto program = impl_->resources->compile(impl_->resources, source);
  if (!program) return fail(program.error());
  return Ref<Shader>(new Shader(std::move(*program)));
}

SpriteBatch::SpriteBatch(Ref<Surface> image, int capacity) : sprites_(std::make_unique<Sprites>()) {
  // The capacity only reserves memory, for at most 65536 sprites; `add` can go beyond it.
  sprites_->vertices.reserve(size_t(std::clamp(capacity, 1, 1 << 16)) * 4);
  sprites_->image = std::move(image);
}

SpriteBatch::~SpriteBatch() { release(); }

void SpriteBatch::release() {
  Sprites& sprites = *sprites_;
  if (sprites.buffer && sprites.resources->alive) sprites.resources->drop(sprites);
  sprites.buffer = 0;
  sprites.room = 0;
  sprites.vertices.clear();
  // Without an image `add` returns 0, and with no corners left `set` refuses every index. So `set`
  // can rely on an image whenever there are sprites.
  sprites.image = {};
}

int SpriteBatch::add(const Quad& quad, float x, float y, float sx, float sy) {
  if (!sprites_->image) return 0;
  sprites_->vertices.resize(sprites_->vertices.size() + 4);
  int index = getCount();
  set(index, quad, x, y, sx, sy);
  return index;
}

void SpriteBatch::set(int index, const Quad& quad, float x, float y, float sx, float sy) {
  Sprites& sprites = *sprites_;
  if (index < 1 || index > getCount()) return;
  // Indices start at 1: sprite 3 owns corners 8 to 11.
  size_t first = size_t(index - 1) * 4;
  float width = float(sprites.image->width()), height = float(sprites.image->height());
  float u = quad.x / width, v = quad.y / height, u2 = (quad.x + quad.w) / width, v2 = (quad.y + quad.h) / height;
  float x2 = x + quad.w * sx, y2 = y + quad.h * sy;
  Vertex* corner = sprites.vertices.data() + first;
  corner[0] = {x, y, u, v, sprites.color};
  corner[1] = {x2, y, u2, v, sprites.color};
  corner[2] = {x2, y2, u2, v2, sprites.color};
  corner[3] = {x, y2, u, v2, sprites.color};
  // One range covers all changes, and equal ends mean none. Setting sprite 3 and then sprite 1
  // gives 8 to 12 and then 0 to 12, which includes the untouched sprite 2.
  bool none = sprites.changedFrom == sprites.changedTo;
  sprites.changedFrom = none ? first : std::min(sprites.changedFrom, first);
  sprites.changedTo = none ? first + 4 : std::max(sprites.changedTo, first + 4);
}

void SpriteBatch::setColor(Color color) { sprites_->color = color; }

void SpriteBatch::clear() {
  sprites_->vertices.clear();
  sprites_->changedFrom = sprites_->changedTo = 0;
}

int SpriteBatch::getCount() const { return int(sprites_->vertices.size() / 4); }
const Ref<Surface>& SpriteBatch::getTexture() const { return sprites_->image; }

}  // namespace host
