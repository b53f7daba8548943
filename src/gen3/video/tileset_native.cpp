#include "gen3/video/tileset_native.hpp"

#include "base/logger.hpp"
#include "gen3/session/cache_faults.hpp"
#include "gen3/video/tileset_pairs.hpp"
#include "render/renderer.hpp"

namespace gen3 {

NativeTileset::NativeTileset(Game& game)
    : game_(game), entry_(game.services.caches.add({.invalidate = [this] { invalidate(); }, .release = {}})) {}
NativeTileset::~NativeTileset() = default;

void NativeTileset::invalidate() {
  pairs_.clear();
  ++generation_;
}

auto NativeTileset::load(const std::string& name) -> std::unique_ptr<Loaded> {
  const std::string folder = game_.cache.paths.NATIVE_ROOT + "/pairs/" + name;
  auto prepared = preparePair([this](const std::string& path) { return readPicture(game_, path); }, folder);
  if (!prepared) {
    Logger::warn("[game3/tiles] %s: %s", name, prepared.error());
    return nullptr;
  }
  for (const std::string& file : prepared->damaged) reportCacheFault(file, "is damaged");
  auto pair = std::make_unique<Loaded>();
  pair->name = name;
  pair->prepared = std::move(*prepared);
  pair->colours = pair->prepared.colours;
  const MetatileIndex& index = pair->prepared.ground.index;
  pair->cols = index.columns;
  for (size_t slot = 0; slot < index.mids.size(); ++slot) pair->midToSlot.emplace(index.mids[slot], int(slot));
  if (const auto& over = pair->prepared.over) {
    pair->layered = true;
    for (size_t slot = 0; slot < index.mids.size(); ++slot) {
      const std::span places(over->index.picture(slot), MetatileIndex::PICTURE);
      pair->covers.push_back(std::ranges::any_of(places, [](uint8_t place) { return place % 16 != 0; }));
    }
  }
  if (host::Graphics* graphics = game_.renderer ? game_.renderer->graphics : nullptr) {
    pair->image = graphics->newImage(pair->prepared.ground.atlas);
    if (pair->prepared.over) pair->overImage = graphics->newImage(pair->prepared.over->atlas);
    if (pair->prepared.middle) pair->midImage = graphics->newImage(pair->prepared.middle->atlas);
    loadAnimations(*pair, folder);
  }
  return pair;
}

const TilesetPair* NativeTileset::get(std::string_view name) {
  if (name.empty()) return nullptr;
  auto known = pairs_.find(name);
  if (known == pairs_.end()) {
    known = pairs_.emplace(std::string(name), load(std::string(name))).first;
    ++generation_;
  }
  if (known->second) known->second->used = ++uses_;
  return known->second.get();
}

bool NativeTileset::ready(std::string_view name) {
  if (const auto known = pairs_.find(name); known != pairs_.end()) return known->second != nullptr;
  return !name.empty() && game_.cache.exists(game_.cache.paths.NATIVE_ROOT + "/pairs/" + std::string(name) + "/mids.idx");
}

const TilesetPair* NativeTileset::resident(std::string_view name) const {
  const auto known = pairs_.find(name);
  return known == pairs_.end() ? nullptr : known->second.get();
}

const PreparedPair* NativeTileset::pixels(std::string_view name) const {
  const auto known = pairs_.find(name);
  return known == pairs_.end() || !known->second ? nullptr : &known->second->prepared;
}

bool NativeTileset::hasMid(std::string_view name, int mid) {
  const TilesetPair* pair = get(name);
  return pair && pair->slotFor(mid);
}

// Those go first that nobody has asked for the longest.
std::vector<std::string> NativeTileset::trim(const std::set<std::string, std::less<>>& keep, size_t max) {
  std::vector<std::string> gone;
  while (pairs_.size() > max) {
    auto oldest = pairs_.end();
    for (auto at = pairs_.begin(); at != pairs_.end(); ++at) {
      auto used = [](const auto& pair) { return pair->second ? pair->second->used : 0; };
      if (!keep.contains(at->first) && (oldest == pairs_.end() || used(at) < used(oldest))) oldest = at;
    }
    if (oldest == pairs_.end()) break;
    gone.push_back(oldest->first);
    pairs_.erase(oldest);
    ++generation_;
  }
  return gone;
}

// --- other colours

bool NativeTileset::setSlotPalette(std::string_view name, int slot, std::span<const host::Pixel> colours) {
  constexpr size_t SLOT = 16;
  const auto known = pairs_.find(name);
  if (known == pairs_.end() || !known->second || slot < 0 || slot >= 16 || colours.size() < SLOT) return false;
  Loaded& pair = *known->second;
  const std::span now = std::span(pair.colours).subspan(size_t(slot) * SLOT, SLOT);
  if (std::ranges::equal(now, colours.first(SLOT))) return true;
  std::ranges::copy(colours.first(SLOT), now.begin());
  pair.recoloured = true;
  return true;
}

bool NativeTileset::resetSlotPalette(std::string_view name, int slot) {
  const auto known = pairs_.find(name);
  if (known == pairs_.end() || !known->second || slot < 0 || slot >= 16) return false;
  const PreparedPair::Colours own = known->second->prepared.colours;
  return setSlotPalette(name, slot, std::span(own).subspan(size_t(slot) * 16, 16));
}

void NativeTileset::recolour(Loaded& pair) {
  pair.recoloured = false;
  auto show = [&](MetatileLayer& layer, const Ref<host::Image>& image) {
    bakeAtlas(layer, pair.colours);
    if (image) image->replace(layer.atlas);
  };
  show(pair.prepared.ground, pair.image);
  if (pair.prepared.over) show(*pair.prepared.over, pair.overImage);
  if (pair.prepared.middle) show(*pair.prepared.middle, pair.midImage);
  for (Bank& bank : pair.banks) bank.shown = -1;
}

}  // namespace gen3
