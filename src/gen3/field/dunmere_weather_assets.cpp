// Loads the weather's pictures and shaders.
#include "base/logger.hpp"
#include "gen3/field/dunmere_weather_view.hpp"
#include "gen3/session/cache_faults.hpp"

namespace gen3 {

using Colors = DunmereWeatherColors;

// Maps every pixel's 5-bit colour through a brightness curve, or through a drought table.
static constexpr std::string_view SPRITE_SHADER = R"(
uniform sampler2D lut, dlut, amask;
uniform int mode;     // 1: curves, 2: drought
uniform int row, dtable;
uniform bool useMask; // where it is set, the brighter curves hold

const int CONTRAST = 19;

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  if (mode == 0 || texel.a <= 0.0) return texel * color;
  ivec3 c = ivec3(texel.rgb * 31.0 + 0.5);
  vec3 mapped;
  if (mode == 1) {
    int r = row;
    if (useMask && row < CONTRAST && texelFetch(amask, ivec2(pixel), 0).r > 0.5) r += CONTRAST;
    mapped = vec3(texelFetch(lut, ivec2(c.r, r), 0).r, texelFetch(lut, ivec2(c.g, r), 0).r, texelFetch(lut, ivec2(c.b, r), 0).r);
  } else {
    c /= 2;
    mapped = texelFetch(dlut, ivec2(c.r + c.g % 4 * 16, c.g / 4 + c.b * 4 + dtable * 64), 0).rgb;
  }
  return vec4(mapped, texel.a) * color;
}
)";

// The draw colour where the picture is opaque, white elsewhere: for multiplying onto the ground.
static constexpr std::string_view MASK_SHADER = R"(
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  return texture(image, uv).a > 0.0 ? vec4(color.rgb, 1.0) : vec4(1.0);
}
)";

// Opaque pixels get `code` in the red channel; the others are discarded, so what the target
// already held there stays.
static constexpr std::string_view MASK_WRITE_SHADER = R"(
uniform float code;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  if (texture(image, uv).a * color.a <= 0.0) discard;
  return vec4(code, 0.0, 0.0, 1.0);
}
)";

namespace {

struct Sheet {
  host::ImageData picture;

  // A frame is `wide` × `high` tiles of 8×8 that follow one another in the sheet, row by row.
  host::ImageData frame(int first, int wide, int high) const {
    // A picture narrower than a tile has no columns; the loop is then skipped, as it would divide
    // by zero, and the frame stays blank.
    const int columns = picture.width() / 8;
    host::ImageData made(wide * 8, high * 8);
    for (int i = 0; columns && i < wide * high; ++i) {
      const int tile = first + i;
      // With 8 columns and `wide` = 8, `first` = 64 and i = 9 give tile 73, copied from (8, 72) to
      // (8, 8).
      made.paste(picture, i % wide * 8, i / wide * 8, tile % columns * 8, tile / columns * 8, 8, 8);
    }
    return made;
  }
};

// Spreads 0 to 31 over 0 to 255, rounded to nearest: 16 becomes 132, which the sprite shader's `*
// 31.0 + 0.5` turns back into 16.
uint8_t wide(int five) { return uint8_t((five * 255 + 15) / 31); }

// The 5-bit value runs across and each row is a curve: rows 0 to 18 are the dark family, 19 to 37
// the contrast one. The shader's `CONTRAST` is that offset and must change along with
// `NUM_WEATHER_COLOR_MAPS`.
host::ImageData curves() {
  host::ImageData made(32, 2 * Colors::NUM_WEATHER_COLOR_MAPS);
  for (int i = 0; i < made.width() * made.height(); ++i) {
    const int value = i % 32, row = i / 32, map = row % Colors::NUM_WEATHER_COLOR_MAPS;
    const auto& family = row == map ? Colors::colorMaps.dark : Colors::colorMaps.contrast;
    const uint8_t grey = wide(family[size_t(map)][size_t(value)]);
    made.set(value, row, {grey, grey, grey, 255});
  }
  return made;
}

}  // namespace

// Reloads everything once the curve texture is dead; one that could not be made at all does not
// count as dead. False means that the manifest could not be had, and a later call tries again.
// Missing sheets still give true.
bool DunmereWeatherView::loadAssets(host::Graphics& graphics) {
  if (assets_ && (!assets_->lut || assets_->lut->alive())) return true;
  const Ref<Table> manifest = engine_.colors.manifest();
  if (!manifest) return false;
  assets_ = std::make_unique<Assets>();
  loadShaders(graphics);

  std::map<std::string_view, Sheet> sheets;
  // Keeps each sheet it has read, since several cuts share one. The returned pointers stay valid
  // while others are added, because `std::map` does not move its elements.
  auto sheet = [&](std::string_view name) -> const Sheet* {
    if (auto found = sheets.find(name); found != sheets.end()) return &found->second;
    const Value& blob = manifest->get("blobs")[name];
    const auto bytes = blob.isTable() ? engine_.colors.read(blob["file"].text()) : std::nullopt;
    const int w = blob["w"].whole(), h = blob["h"].whole();
    if (!bytes || w < 8 || h < 8) return nullptr;
    // Dividing keeps a huge size from overflowing. A 64×64 sheet needs 16384 bytes; one byte less
    // gives 63 full rows and is refused.
    if (bytes->size() / 4 / size_t(w) < size_t(h)) {
      reportCacheFault("weather/" + std::string(blob["file"].text()), "is damaged");
      return nullptr;
    }
    auto picture = host::ImageData::raw(w, h, std::string_view(*bytes).substr(0, size_t(w) * size_t(h) * 4));
    return picture ? &sheets.emplace(name, Sheet{std::move(*picture)}).first->second : nullptr;
  };

  static constexpr struct {
    std::string_view sheet;
    int frame, wide, high;
  } CUTS[SPRITES] = {{"rain", 0, 2, 4},   {"rain", 8, 2, 4},   {"rain", 16, 2, 4},     {"rain", 24, 2, 4},
                     {"rain", 32, 2, 4},  {"rain", 40, 2, 4},  {"snow_1", 0, 1, 1},    {"snow_2", 0, 1, 1},
                     {"bubble", 0, 1, 1}, {"bubble", 1, 1, 1}, {"sandstorm", 64, 4, 4}};
  // A strip with one slot per sprite. A missing sheet leaves its slot blank and its `loaded` flag
  // false.
  host::ImageData all(SPRITES * SLOT, SLOT);
  for (int spriteCell = 0; spriteCell < SPRITES; ++spriteCell) {
    const auto& from = CUTS[spriteCell];
    const Sheet* own = sheet(from.sheet);
    assets_->loaded[spriteCell] = own != nullptr;
    if (own) all.paste(own->frame(from.frame, from.wide, from.high), spriteCell * SLOT, 0, 0, 0, from.wide * 8, from.high * 8);
  }
  assets_->sprites = graphics.newImage(all);

  static constexpr struct {
    std::string_view sheet;
    int frame;
  } REPEATED[LAYERS] = {{"cloud", 0}, {"fog_h", 0}, {"fog_d", 0}, {"ash", 0}, {"ash", 64}, {"sandstorm", 0}};
  for (int layer = 0; layer < LAYERS; ++layer) {
    const Sheet* own = sheet(REPEATED[layer].sheet);
    Ref<host::Image> image = own ? graphics.newImage(own->frame(REPEATED[layer].frame, 8, 8)) : nullptr;
    if (image) image->setWrap(host::Wrap::Repeat);
    assets_->layers[layer] = image;
  }
  return true;
}

void DunmereWeatherView::loadShaders(host::Graphics& graphics) {
  Assets& a = *assets_;
  auto build = [&](std::string_view source) -> Ref<host::Shader> {
    auto built = graphics.newShader(source);
    if (!built) Logger::warn("[game3/field] weather has plain colours: %s", built.error());
    return built.value_or(nullptr);
  };
  sent_ = {};
  a.shader = build(SPRITE_SHADER);
  a.mask = build(MASK_SHADER);
  a.maskWrite = build(MASK_WRITE_SHADER);
  a.lut = graphics.newImage(curves());
  // The sprite and mask shaders are of use only together and with the curves, so if one is missing
  // all are dropped. `maskWrite` may fail alone.
  if (!a.shader || !a.mask || !a.lut) {
    a.shader = a.mask = a.maskWrite = nullptr;
    return;
  }
  a.shader->send("lut", a.lut);

  if (engine_.colors.droughtTable(0).empty()) return;
  host::ImageData drought(64, 64 * Colors::DROUGHT_TABLES);
  for (int table = 0; table < Colors::DROUGHT_TABLES; ++table) {
    const auto entries = engine_.colors.droughtTable(table);
    for (int e = 0; e < int(entries.size()); ++e) {
      const int c = entries[size_t(e)];
      // Must match the shader's lookup. Halved colours 5, 6, 7 make entry 5 + 6 * 16 + 7 * 256 =
      // 1893, stored at column 37, row 29; the shader gets the same from 5 + 2 * 16 and 1 + 7 * 4.
      drought.set(e % 64, table * 64 + e / 64, {wide(c & 31), wide(c >> 5 & 31), wide(c >> 10 & 31), 255});
    }
  }
  a.dlut = graphics.newImage(drought);
  a.shader->send("dlut", a.dlut);
}

// Drops the manifest and drought tables as well, so the next `loadAssets` reads from the cache
// again.
void DunmereWeatherView::invalidate() {
  assets_.reset();
  engine_.colors.invalidate();
  spare_ = nullptr;
  masked_ = false;
}

}  // namespace gen3
