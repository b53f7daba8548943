// The picture unit's picture: a pass for each layer, one for the sprites, and one that puts them together.
#include "gen3/video/ppu.hpp"
#include "gen3/video/shaders.hpp"

namespace gen3 {
namespace {

// 16 becomes (16 * 255 + 15) / 31 = 132, and 31 becomes 255.
host::Pixel stored(int color) {  // 31sts in 8 bits, read back exactly
  auto wide = [](int c) { return uint8_t((c * 255 + 15) / 31); };
  return {wide(color & 31), wide(color >> 5 & 31), wide(color >> 10 & 31), 255};
}

// Right and bottom edges that lie beyond the screen, or before their opposites, are the screen's.
std::array<float, 4> window(int h, int v) {
  // The upper byte is the first edge, the lower one the end. From 200 to 250 across ends at 240,
  // and so does from 100 to 50.
  auto range = [](int edges, int most) {
    int from = edges >> 8 & 255, to = edges & 255;
    return std::pair(float(from), float(to > most || from > to ? most : to));
  };
  auto [left, right] = range(h, Ppu::W);
  auto [top, bottom] = range(v, Ppu::H);
  return {left, top, right, bottom};
}

// The values that a sprite passes to its shader besides its corner in the sheet: see `SPRITE`.
float packedColors(const OamEntry& e, bool window) {
  // Priority 2, blended, with palette 3 gives alpha 26 and 48 + 256 * 26 = 6704. Sprites with 8
  // bits a pixel use the whole palette, so they add no row.
  int alpha = window ? 255 : 16 + 4 * e.priority + 2 * (e.objMode == Sprites::OBJ_BLEND);
  return float((e.bpp == 8 ? 0 : e.paletteNum * 16) + 256 * alpha);
}
float packedShape(const OamEntry& e) {
  // 0 to 3 are the flips, from 4 on the matrices: a sprite is either flipped or turned. One of
  // 32×64 flipped across packs to 4 + 128 + 256 = 388, small enough for a float to hold exactly.
  int turn = e.affine() ? 4 + e.matrixNum % Sprites::MATRIX_COUNT : e.hFlip + 2 * e.vFlip;
  const int form = e.w / 8 + 16 * (e.h / 8) + 256 * turn + 16384 * (e.affineMode == Sprites::AFFINE_DOUBLE);
  return float(form);
}

}  // namespace

Ppu::Gpu::Gpu(host::Graphics* graphics)
    : backgrounds{render::PixelCanvas(graphics, W, H), render::PixelCanvas(graphics, W, H), render::PixelCanvas(graphics, W, H),
                  render::PixelCanvas(graphics, W, H)},
      sprites(graphics, W, H),
      spriteWindow(graphics, W, H),
      output(graphics, W, H) {
  if (!graphics) return;
  layer = graphics->newShader(shaders::LAYER).value_or(nullptr);
  sprite = graphics->newShader(shaders::SPRITE).value_or(nullptr);
  compose = graphics->newShader(shaders::COMPOSE).value_or(nullptr);
  colors = graphics->newImage(colorData);
  lines = graphics->newImage(lineData);
  // One missing part makes the whole unusable, and `render` then returns null each time without
  // trying to build it again.
  complete = layer && sprite && compose && colors && lines && sprites && spriteWindow && output &&
             std::ranges::all_of(backgrounds, [](const render::PixelCanvas& canvas) { return bool(canvas); });
  if (!complete) return;
  // Bound once: later frames replace the contents of these images and canvases, not the objects.
  layer->send("colors", colors);
  layer->send("lines", lines);
  sprite->send("colors", colors);
  compose->send("colors", colors);
  for (size_t i = 0; i < 4; ++i) compose->send("layer" + std::to_string(i), backgrounds[i].surface);
  compose->send("sprites", sprites.surface);
  compose->send("spriteWindow", spriteWindow.surface);
}

bool Ppu::turned(int i) const {
  int mode = regs[DISPCNT] & 7;
  return (mode == 1 && i == 2) || (mode == 2 && i >= 2);
}

// Mode 1 has no layer 3, and mode 2 has no layers 0 and 1. A forced blank hides all of them
// through `on`.
bool Ppu::layerShown(int i) const {
  int mode = regs[DISPCNT] & 7;
  const IndexLayer* layer = bg[size_t(i)].layer.get();
  return on(DISPCNT_BG0_ON << i) && !(mode == 1 && i == 3) && !(mode == 2 && i < 2) && layer && layer->image;
}

// Colours and line values go up before the passes that read them, and `compose` comes last because
// it reads all the canvases. The canvas of a hidden layer keeps its old picture, which does no
// harm since `compose` leaves that layer's bit out of `shown`.
Ref<host::Canvas> Ppu::render() {
  if (!gpu_) gpu_ = std::make_unique<Gpu>(graphics_);
  if (!gpu_->complete) return {};
  uploadColors();
  uploadLines();
  for (int i = 0; i < 4; ++i)
    if (layerShown(i)) renderLayer(i);
  ranges_.clear();
  if (on(DISPCNT_OBJ_ON)) objScanlineRanges(sprites.oamShown, regs[DISPCNT], ranges_);
  // Runs with sprites off as well: the ranges are then empty and the pass just clears the canvas.
  renderSprites(gpu_->sprites, false);
  if (on(DISPCNT_OBJ_ON) && on(DISPCNT_OBJWIN_ON)) renderSprites(gpu_->spriteWindow, true);
  compose();
  return gpu_->output.surface;
}

void Ppu::uploadColors() {
  // 512 entries fill the image of 256×2: backgrounds in the first row, sprites in the second.
  std::ranges::transform(palette.pltt, gpu_->colorData.pixels().begin(), stored);
  gpu_->colors->replace(gpu_->colorData);
}

void Ppu::uploadLines() {
  const auto& lines = scanline.lineValues();
  // The old values may stay, since `renderLayer` then marks no layer as `lined`.
  if (!lines) return;
  std::ranges::transform(lines->values, gpu_->lineData.row(0), [](int value) {
    // Nine bits in two channels: 300 is stored as 44 and 1.
    return host::Pixel{uint8_t(value), uint8_t(value >> 8 & 1), 0, 255};
  });
  gpu_->lines->replace(gpu_->lineData);
}

void Ppu::renderLayer(int i) {
  const Background& background = bg[size_t(i)];
  const IndexLayer& layer = *background.layer;
  host::Shader& shader = *gpu_->layer;
  // The numbers of the layer's two scroll registers, also compared with the register that the line
  // effect writes to.
  const int across = BG0HOFS + 2 * i, down = across + 1;
  const int target = scanline.lineValues() ? scanline.lineValues()->target : -1;
  shader.send("size", {float(layer.w), float(layer.h)});
  shader.send("depth", {layer.bpp == 8 ? 256.f : 16.f});
  shader.send("turned", {float(turned(i))});
  if (turned(i)) {
    const int* reg = &regs[i == 2 ? BG2PA : BG3PA];
    shader.send("wraps", {float(background.wrap)});
    shader.send("turn", {float(reg[0]), float(reg[1]), float(reg[2]), float(reg[3])});
    // Split into halves because a float cannot hold all 32 bits exactly. The shift keeps the sign:
    // -1 becomes -1 and 65535.
    shader.send("start", {float(reg[4] >> 16), float(reg[4] & 0xFFFF), float(reg[5] >> 16), float(reg[5] & 0xFFFF)});
  } else {
    shader.send("scroll", {float(regs[size_t(across)] & 0x1FF), float(regs[size_t(down)] & 0x1FF)});
    shader.send("lined", {target == across ? 1.f : target == down ? 2.f : 0.f});
  }
  auto drawing = gpu_->backgrounds[size_t(i)].draw();
  graphics_->setBlend(host::Blend::Replace);
  graphics_->setShader(gpu_->layer);
  // Stretched over the whole canvas so that the shader runs for each pixel of the screen.
  graphics_->draw(layer.image, 0, 0, {.sx = float(W) / float(layer.image->width()), .sy = float(H) / float(layer.image->height())});
}

void Ppu::renderSprites(const render::PixelCanvas& canvas, bool window) {
  const std::vector<OamEntry>& list = sprites.oamShown;
  std::array<float, Sprites::MATRIX_COUNT * 4> matrices{};
  // Entries that share a matrix number share its place here, and the last one in the list decides.
  for (const OamEntry& entry : list) {
    const SpriteMatrix& m = entry.matrix;
    std::ranges::copy(std::array<float, 4>{float(m.a), float(m.b), float(m.c), float(m.d)},
                      matrices.begin() + entry.matrixNum % Sprites::MATRIX_COUNT * 4);
  }
  gpu_->sprite->send("matrices", matrices);
  auto drawing = canvas.draw();
  graphics_->clear({0, 0, 0, 0});
  graphics_->setBlend(host::Blend::Replace);
  graphics_->setShader(gpu_->sprite);
  for (size_t i = ranges_.size(); i-- > 0;) {  // the first ends on top
    const auto& [number, from, to] = ranges_[i];
    const OamEntry& entry = list[size_t(number)];
    // The same ranges serve both passes; sprites that form the window appear only in theirs.
    if (!entry.sheet || !entry.sheet->image || (entry.objMode == Sprites::OBJ_WINDOW) != window) continue;
    const int times = entry.affineMode == Sprites::AFFINE_DOUBLE ? 2 : 1;
    const int x = entry.x >= 256 ? entry.x - 512 : entry.x, y = entry.y >= H ? entry.y - 256 : entry.y;
    auto corner = entry.sheet->corner(entry.frame, entry.h);
    // The colour carries numbers for the shader, not a tint.
    graphics_->setColor({float(corner.x), float(corner.y), packedColors(entry, window), packedShape(entry)});
    // Only the rows of this range are drawn: at y 248, which means -8, a range from row 0 starts 8
    // rows down in the sprite.
    graphics_->draw(entry.sheet->image, {0, float(from - y), float(entry.w * times), float(to - from)}, float(x), float(from));
  }
}

// Packs the registers into numbers the shader can take apart. Bits 0 to 3 of `shown` are the
// layers and bit 4 the sprites; priorities take two bits each, so 0, 1, 2, 3 become 228.
void Ppu::compose() {
  host::Shader& shader = *gpu_->compose;
  int shown = on(DISPCNT_OBJ_ON) ? 16 : 0, priorities = 0;
  for (int i = 0; i < 4; ++i) {
    shown |= int(layerShown(i)) << i;
    priorities |= (bg[size_t(i)].priority & 3) << 2 * i;
  }
  const int dispcnt = regs[DISPCNT], blend = regs[BLDCNT];
  int windows = int((dispcnt & DISPCNT_WIN0_ON) != 0) | int((dispcnt & DISPCNT_WIN1_ON) != 0) << 1 |
                int(on(DISPCNT_OBJ_ON) && on(DISPCNT_OBJWIN_ON)) << 2;
  auto whole = [&](std::string_view name, int value) { shader.send(name, {float(value)}); };
  whole("shown", shown);
  whole("priorities", priorities);
  whole("windows", windows);
  shader.send("window0", window(regs[WIN0H], regs[WIN0V]));
  shader.send("window1", window(regs[WIN1H], regs[WIN1V]));
  whole("inside0", regs[WININ] & 63);
  whole("inside1", regs[WININ] >> 8 & 63);
  whole("insideSprites", regs[WINOUT] >> 8 & 63);
  whole("outside", regs[WINOUT] & 63);
  whole("mode", blend >> 6 & 3);
  whole("first", blend & 63);
  whole("second", blend >> 8 & 63);
  // The fields have five bits, but sixteen sixteenths is the most: 17 to 31 count as 16.
  whole("eva", std::min(regs[BLDALPHA] & 31, 16));
  whole("evb", std::min(regs[BLDALPHA] >> 8 & 31, 16));
  whole("evy", std::min(regs[BLDY] & 31, 16));
  auto drawing = gpu_->output.draw();
  graphics_->setBlend(host::Blend::Replace);
  graphics_->setShader(gpu_->compose);
  graphics_->rectangle(true, {0, 0, float(W), float(H)});
}

// Draws under saved graphics state with plain colour and no shader, so the caller's tint does not
// reach the picture and its settings return afterwards.
Ref<host::Canvas> Ppu::draw(float x, float y) {
  Ref<host::Canvas> picture = render();
  if (!picture) return picture;
  host::SavedAll saved(*graphics_);
  graphics_->setBlend(host::Blend::Alpha);
  graphics_->setColor({});
  graphics_->setShader(nullptr);
  graphics_->draw(picture, x, y);
  return picture;
}

// Renders anew and reads the canvas back; without a picture the image is empty.
host::ImageData Ppu::snapshot() {
  Ref<host::Canvas> picture = render();
  return picture ? picture->read() : host::ImageData();
}

}  // namespace gen3
