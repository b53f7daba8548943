/*
 * Picks the four colours that take the place of the greys and hands them to a shader. `mode_`
 * decides where they come from: `pal`, `dezPal` and `spriteObp` look them up by name, creature or
 * sprite, while `ramp` gives the single set of a mono frame. `useColors` ends in `useShades`,
 * which sends the colours and turns the shader on. Pictures cached in the old colours are flushed
 * when the mode changes through `cycleMode` or `applyOptions`.
 */
#include "render/palette_fx.hpp"

#include "base/logger.hpp"
#include "base/table.hpp"
#include "core/option_values.hpp"
#include "host/shaders.hpp"
#include "render/gb_palettes.hpp"
#include "render/palette_tables.hpp"

namespace render {

// The first mode is both the default and the fallback for an unknown id; `cycleMode` follows the
// order of this table.
const std::array<ColorMode, 5> PaletteFX::MODES = {{
    {"gbc", false, false, true, true, true},
    {"sgb", false, false, false, false, true},
    {"og", true, true, false, true, false},
    {"og_inv", true, true, false, true, false},
    {"classic", true, false, false, true, false},
}};

static constexpr std::string_view CLASSIC = "Pea Green";

static Palette reversed(Palette palette) {
  std::reverse(palette.begin(), palette.end());
  return palette;
}

// One colour that is not a table makes the whole palette none. Channels are clamped, so 300
// becomes 255.
std::optional<Palette> paletteOf(const Value& colors) {
  if (!colors.isTable()) return {};
  Palette palette;
  for (int i = 0; i < 4; ++i) {
    Value color = colors[i + 1];
    if (!color.isTable()) return {};
    auto channel = [&](int at) { return uint8_t(std::clamp(color[at].number(), 0.0, 255.0)); };
    palette[size_t(i)] = {channel(1), channel(2), channel(3)};
  }
  return palette;
}

// A zone without a palette gets `colors` = false, which `zonesOf` reads back as none.
Value valueOf(std::span<const Zone> zones) {
  auto all = list();
  for (const Zone& zone : zones) {
    auto row = table({{"x", zone.rect.x}, {"y", zone.rect.y}, {"w", zone.rect.w}, {"h", zone.rect.h}, {"colors", false}});
    if (zone.colors) {
      auto colors = list();
      for (Rgb c : *zone.colors) colors->append(list({c.r, c.g, c.b}));
      row->set("colors", colors);
    }
    all->append(row);
  }
  return all;
}

// A row that leaves out its place and size covers the whole plane. One whose colours cannot be
// read is still a zone, but without a palette.
Zones zonesOf(const Value& list, float nativeWidth, float nativeHeight) {
  Zones zones;
  if (!list.isTable()) return zones;
  for (size_t i = 1; i <= list.table()->length(); ++i) {
    const Value& row = list.table()->get(double(i));
    if (!row.isTable()) continue;
    host::Rect rect{float(row["x"].number(0)), float(row["y"].number(0)), float(row["w"].number(nativeWidth)),
                    float(row["h"].number(nativeHeight))};
    zones.push_back({paletteOf(row["colors"]), rect});
  }
  return zones;
}

PaletteFX::PaletteFX(host::Graphics* graphics, const core::GameVersion& versions, core::Caches& caches)
    : graphics_(graphics), versions_(versions), caches_(caches), mode_(&MODES[0]), classic_(*gbPalette(CLASSIC)) {}

// Flushes nothing by itself: a caller that changes the mode has to see to the cached pictures, as
// `applyOptions` does.
void PaletteFX::setMode(std::string_view id) {
  mode_ = &MODES[0];
  for (const ColorMode& mode : MODES)
    if (mode.id == id) mode_ = &mode;
}

std::string_view PaletteFX::cycleMode() {
  // `mode_` points into `MODES`, so its distance from the start is its index. From the last mode,
  // 5 % 5 leads back to 0.
  mode_ = &MODES[size_t(mode_ - MODES.data() + 1) % MODES.size()];
  caches_.flush(core::Caches::Reason::Colours);
  return mode_->id;
}

void PaletteFX::applyOptions(const Value& options) {
  const ColorMode* before = mode_;
  setMode(options["colors"].text());
  classic_ = gbPalette(options["palette"].text()).value_or(*gbPalette(CLASSIC));
  if (mode_ != before) caches_.flush(core::Caches::Reason::Colours);
}

// Ask for it only when `mono()` holds, as the callers here do: a mode with colours of its own
// would fall through to the reversed ramp.
Palette PaletteFX::ramp() const {
  if (forced_) return *forced_;
  if (mode_->id == "classic") return classic_;
  return mode_->id == "og" ? tables::START_UP : reversed(tables::START_UP);
}

// The edition's own colours come first where they apply. Otherwise the built-in row wins in a mode
// with the large pack, and elsewhere only fills in for a palette that the dataset lacks. A name
// without a built-in row can still come from the dataset, in any mode.
std::optional<Palette> PaletteFX::pal(const Table& data, std::string_view name) const {
  const tables::Named* row = tables::named(name);
  if (row && usesVessikCgb())
    return Palette{tables::WHITE, tables::rgb(row->vessikLight), tables::rgb(row->vessikDark), tables::VESSIK_INK};
  auto cartridge = paletteOf(data.get("palettes")["palettes"][name]);
  if (row && (mode_->usesGbcPack || !cartridge))
    return Palette{tables::WHITE, tables::rgb(row->light), tables::rgb(row->dark), tables::INK};
  return cartridge;
}

// With the large pack, the light colour comes from the first type and the dark one from the
// second, or both from a single type. Otherwise the family of the first type names the palette.
std::optional<Palette> PaletteFX::dezPal(const Table& data, std::string_view species) const {
  Value types = data.get("kivvet")[species]["types"];
  if (!types.isTable()) return {};
  const auto& first = tables::ofType(types[1].text());
  if (!mode_->usesGbcPack || usesVessikCgb()) return pal(data, first.family);
  const auto& last = types[2].isText() ? tables::ofType(types[2].text()) : first;
  return Palette{tables::WHITE, tables::rgb(first.light), tables::rgb(last.dark), tables::INK};
}

// Follows the same switch as `dezPal`: where two types may be mixed, no family name fits, so the
// creature's own id is returned.
std::string PaletteFX::dezPalName(const Table& data, std::string_view species) const {
  if (mode_->usesGbcPack && !usesVessikCgb()) return std::string(species);
  return std::string(tables::ofType(data.get("kivvet")[species]["types"][1].text()).family);
}

std::string_view PaletteFX::barPalName(double hp, double maxHP, std::optional<int> shownPx) {
  // 20 of 100 HP give 9.6, so 9 px and red; 49 give 23 px and yellow; 50 give 24 px and green. The
  // lower limit of 1 avoids a division by zero.
  double px = shownPx ? *shownPx : std::floor(hp * 48 / std::max(maxHP, 1.0));
  return px < 10 ? "REDBAR" : px < 24 ? "YELLOWBAR" : "GREENBAR";
}

Rgb PaletteFX::paperShade() const { return mono() ? ramp()[0] : tables::WHITE; }

std::optional<ObjectPalette> PaletteFX::ogObjLit() const {
  if (!mode_->usesSpriteObp) return {};
  // The numbers 10 and 11 keep the sheets of the two modes apart in a cache.
  return ObjectPalette{ogObjBase(), mode_->id == "og" ? 10 : 11};
}

Palette PaletteFX::ogObjBase() const { return mode_->id == "og_inv" ? reversed(tables::START_UP_OBJECTS) : tables::START_UP_OBJECTS; }

std::optional<ObjectPalette> PaletteFX::spriteObp(const Table& data, std::string_view sprite, std::string_view who) const {
  if (!mode_->usesGbcPack) return ogObjLit();
  Value index = data.get("sprites")[sprite]["index"];
  if (!index.isNumber()) return {};
  bool vessik = usesVessikCgb();
  // `who`, when given, replaces the sprite's name in the choice of the group; the index still
  // comes from the sprite.
  int group = tables::spriteGroup(index.whole(), vessik, who.empty() ? sprite : who);
  return ObjectPalette{vessik && group == 4 ? tables::FOLLOWER : tables::SPRITES[size_t(group)], group};
}

TileColors PaletteFX::tileColors(const Table& data, std::string_view tileset) const {
  return tables::tileColors(data.get("tilesets")[tileset], tileset);
}

Palette PaletteFX::permute(const Palette& palette, const std::array<int, 4>& map) {
  Palette result;
  // The mask keeps the index within the four colours: 5 becomes 1.
  for (size_t i = 0; i < 4; ++i) result[i] = palette[size_t(map[i] & 3)];
  return result;
}

Zone PaletteFX::zone(const Palette& palette, int tx1, int ty1, int tx2, int ty2) {
  // Both ends count, hence the + 1: tiles 0 to 19 are 160 px wide.
  return {palette, {float(tx1 * 8), float(ty1 * 8), float((tx2 - tx1 + 1) * 8), float((ty2 - ty1 + 1) * 8)}};
}

// The outer optional records that an attempt was made, the inner null that it failed. So a shader
// that cannot be made is tried and logged once, not for each draw.
const Ref<host::Shader>& PaletteFX::shader() {
  if (!shader_) {
    auto made = graphics_ ? graphics_->newShader(host::shaders::SHADE) : fail("no graphics");
    if (graphics_ && !made) Logger::warn("greys stay grey: %s", made.error());
    shader_ = made.value_or(nullptr);
  }
  return *shader_;
}

bool PaletteFX::useShades(const Palette& shades) {
  static constexpr std::string_view UNIFORMS[] = {"c0", "c1", "c2", "c3"};
  // A shader exists only if there are graphics, so `graphics_` needs no check of its own below.
  if (!shader()) return false;
  for (size_t i = 0; i < 4; ++i) {
    host::Color c = shades[i].color();
    shader()->send(UNIFORMS[i], {c.r, c.g, c.b, c.a});
  }
  graphics_->setShader(shader());
  return true;
}

// In a mono mode each grey is swapped for the ramp's colour at the same place in `GRAYS`: white,
// white, dark grey, black become ramp colours 0, 0, 2, 3. So a permuted palette keeps its effect.
bool PaletteFX::useColors(const Palette& colors) {
  if (!mono()) return useShades(colors);
  Palette shown, ramp = this->ramp();
  for (size_t i = 0; i < 4; ++i) {  // a grey that an effect moved keeps its place in the ramp
    size_t shade = size_t(std::find(GRAYS.begin(), GRAYS.end(), colors[i]) - GRAYS.begin());
    shown[i] = ramp[shade < 4 ? shade : i];
  }
  return useShades(shown);
}

void PaletteFX::mark(Mark mark) {
  mark.x += markOffset_;
  // Without an image the quad is a part of the plane and moves along; with one it is a part of
  // that image and must stay.
  if (!mark.image) mark.quad.x += markOffset_;
  mark.world = inWorldPass;
  marks.push_back(std::move(mark));
}

}  // namespace render
