/*
 * Turns indexed pictures and their palettes into images and draws them as wrapping layers, and
 * picks the effect for a name. An image is made from cached palette indices and 16 colours, and is
 * kept under both its key and those colours, so an effect may change its palette freely and gets a
 * matching image. Failures are cached as well and come back as null. The layers are drawn in rows,
 * once or in two blended passes.
 */
#include "gen3/battle_view/transition_torvane.hpp"

namespace gen3 {

std::unique_ptr<TransitionEffect> torvaneEffect(std::string_view name, const TransitionStage& stage) {
  // The makers are asked in turn, and the first that knows the name wins.
  for (auto* make : {&torvane::patternEffect, &torvane::holeEffect, &torvane::facilityEffect})
    if (auto made = make(name, stage)) return made;
  return nullptr;
}

namespace torvane {

std::optional<Colours> Art::colours(std::string_view key, int list, int bank) const {
  const Value found = manifest_.get("assets")[key]["palettes"][list][bank + 1];
  if (!found.isTable()) return {};
  Colours made;
  for (int i = 0; i < 16; ++i) made[size_t(i)] = uint16_t(found[i + 1].whole());
  return made;
}

auto Art::pixels(std::string_view key) -> const Pixels& {
  if (auto known = pixels_.find(key); known != pixels_.end()) return known->second;
  const Value row = manifest_.get("assets")[key];
  Pixels made{row["w"].whole(), row["h"].whole()};
  constexpr int MOST = 1024;
  const bool fits = made.w > 0 && made.h > 0 && made.w <= MOST && made.h <= MOST;
  // The file must hold exactly one byte for each pixel. Otherwise `places` stays empty, and that
  // result is stored too, so the file is not read again.
  if (auto bytes = fits ? ui_.pictures.read("ui/transitions/" + std::string(row["file"].text())) : std::nullopt)
    if (bytes->size() == size_t(made.w) * size_t(made.h)) made.places = std::move(*bytes);
  return pixels_[std::string(key)] = std::move(made);
}

const Ref<host::Image>& Art::image(std::string_view key, const std::optional<Colours>& in) {
  static const Ref<host::Image> NOTHING;
  const std::optional<Colours> colours = in ? in : this->colours(key, 1, 0);
  if (!ui_.graphics || !colours) return NOTHING;
  // The entry is made before the pixels are looked up, so a picture that fails leaves a null image
  // that later calls return at once.
  const auto [at, isNew] = images_.try_emplace({std::string(key), *colours});
  if (!isNew) return at->second;
  const Pixels& from = pixels(key);
  if (from.places.empty()) return at->second;
  host::ImageData made(from.w, from.h);
  for (size_t i = 0; i < from.places.size(); ++i) {
    // Index 0 is transparent and its pixel is left untouched. The others spread five bits per
    // channel to 0 to 255.
    const int place = from.places[i] & 15, colour = (*colours)[size_t(place)];
    auto channel = [&](int shift) { return uint8_t((colour >> shift & 31) * 255 / 31); };
    if (place) made.pixels()[i] = {channel(0), channel(5), channel(10), 255};
  }
  return at->second = ui_.graphics->newImage(made);
}

void drawRows(host::Graphics& g, const Ref<host::Image>& layer, const RowOffset& x, const RowOffset& y) {
  const int w = layer->width(), h = layer->height();
  for (int row = 0; row < TransitionView::H; ++row) {
    // The mask wraps negative offsets too: -8 on a layer 256 wide starts at column 248, so 8
    // columns come from there and the rest from column 0.
    const float from = float(x(row) & (w - 1)), line = float((row + y(row)) & (h - 1)),
                first = std::min(float(w) - from, float(TransitionView::W));
    g.draw(layer, {from, line, first, 1}, 0, float(row));
    if (first < TransitionView::W) g.draw(layer, {0, line, TransitionView::W - first, 1}, first, float(row));
  }
}

void drawBlended(host::Graphics& g, const Ref<host::Image>& layer, int own, int below, float light, const RowOffset& x,
                 const RowOffset& y) {
  if (!layer) return;
  if (below < 16) {
    g.setColor({0, 0, 0, 1 - float(std::max(below, 0)) / 16});
    drawRows(g, layer, x, y);
  }
  if (const float share = float(std::min(own, 16)) / 16 * light; share > 0) {
    g.setBlend(host::Blend::Add);
    g.setColor({share, share, share, 1});
    drawRows(g, layer, x, y);
    g.setBlend(host::Blend::Alpha);
  }
  g.setColor({});
}

}  // namespace torvane
}  // namespace gen3
