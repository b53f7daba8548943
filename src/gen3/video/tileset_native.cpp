/*
 * Loads pairs of tile sets, keeps them by name and brings their pictures up to date after palette
 * changes. A request goes through the stream, whose work prepares the pixels and hands back a
 * second step; that step makes the images and files the record in pairs_. A null record there
 * stands for a pair that failed to load. Palette changes only alter numbers and set a flag, and
 * the pixels follow in refresh. Pointers to a record last until it is dropped or replaced, and
 * generation_ goes up whenever that happens.
 */
#include "gen3/video/tileset_native.hpp"

#include "base/logger.hpp"
#include "gen3/session/cache_faults.hpp"
#include "gen3/video/tileset_pairs.hpp"
#include "render/renderer.hpp"

namespace gen3 {

NativeTileset::NativeTileset(Game& game)
    : game_(game),
      stream_(game.streams, "pair", [this](const std::string& name, AssetStream::Where where) { return preparation(name, where); }),
      entry_(game.services.caches.add({.invalidate = [this] { invalidate(); }, .release = {}})) {}
NativeTileset::~NativeTileset() = default;

void NativeTileset::invalidate() {
  stream_.clear();
  // Null records go too, so a pair that failed before is tried again.
  pairs_.clear();
  ++generation_;
}

Stream::Work NativeTileset::preparation(const std::string& name, AssetStream::Where where) {
  const std::string root = game_.cache.paths.NATIVE_ROOT + "/pairs";
  auto files = where == AssetStream::MAIN_THREAD ? AssetFiles::forMainThread(game_) : AssetFiles::forWorker(game_, root, "pair", name);
  if (!files) return {};
  return [this, name, root, files = std::move(*files)](const Stream::Cancelled& cancelled) mutable -> Result<Stream::Upload> {
    files.cancelled = cancelled;
    auto made = preparePair(files, root + "/" + name);
    if (!made) return fail(made.error());
    // The upload holds the pixels through a shared pointer, so copying it copies no pixels. It
    // moves them out when it runs, so it can run only once.
    return [this, name, made = std::make_shared<PreparedPair>(std::move(*made))] { upload(name, std::move(*made)); };
  };
}

void NativeTileset::upload(const std::string& name, PreparedPair&& prepared) {
  for (const std::string& file : prepared.damaged) reportCacheFault(file, "is damaged");
  auto pair = std::make_unique<Loaded>();
  pair->name = name;
  pair->layered = prepared.over.has_value();
  pair->cols = prepared.ground.index.columns;
  pair->midToSlot = std::move(prepared.midToSlot);
  pair->covers = std::move(prepared.covers);
  pair->colours = prepared.colours;
  if (host::Graphics* graphics = game_.renderer ? game_.renderer->graphics : nullptr) {
    pair->image = graphics->newImage(prepared.ground.atlas);
    if (prepared.over) {
      // The new record is not in pairs_ yet, so what runs during a pause cannot find it with half
      // of its images.
      base::Fiber::pause();
      pair->overImage = graphics->newImage(prepared.over->atlas);
    }
    if (prepared.middle) {
      base::Fiber::pause();
      pair->midImage = graphics->newImage(prepared.middle->atlas);
    }
  }
  // Moved last, because the columns, the flag and the images above are still taken from it.
  pair->prepared = std::move(prepared);
  pairs_[name] = std::move(pair);
  ++generation_;
}

void NativeTileset::prefetch(const std::string& name) {
  if (!name.empty() && !pairs_.contains(name)) stream_.prefetch(name);
}

const TilesetPair* NativeTileset::get(std::string_view name) {
  if (name.empty()) return nullptr;
  auto known = pairs_.find(name);
  if (known == pairs_.end()) {
    const std::string key(name);
    if (const auto got = stream_.get(key); !got) Logger::warn("[game3/tiles] %s: %s", key, got.error());
    // If the upload has filed a record, try_emplace leaves it alone. Otherwise it files null, so
    // the same name is not read again at each call until trim or invalidate drops it.
    known = pairs_.try_emplace(key).first;
  }
  if (known->second) known->second->used = ++uses_;
  return known->second.get();
}

bool NativeTileset::ready(std::string_view name) {
  if (const auto known = pairs_.find(name); known != pairs_.end()) return known->second != nullptr;
  // Nothing is loaded here: one file in the cache is enough for a yes, even if the pair then fails
  // to load.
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
  // The optional is tested and not the number in it, so slot 0 counts as found.
  return pair && pair->slotFor(mid);
}

// Drops the least recently used first.
std::vector<std::string> NativeTileset::trim(const std::set<std::string, std::less<>>& keep, size_t max) {
  std::vector<std::string> gone;
  while (pairs_.size() > max) {
    auto oldest = pairs_.end();
    for (auto at = pairs_.begin(); at != pairs_.end(); ++at) {
      auto used = [](const auto& pair) { return pair->second ? pair->second->used : 0; };
      // Failed pairs count as used 0 and go first. With uses 5, 9 and 7 and a max of 2, the pair
      // with 5 goes.
      if (!keep.contains(at->first) && (oldest == pairs_.end() || used(at) < used(oldest))) oldest = at;
    }
    // All that is left is in keep, which outranks max, so more than max pairs may stay.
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
  // Slot 3 covers colours 48 to 63. The span leads into the pair's own copy, so the comparison and
  // the writing below work on it directly.
  const std::span now = std::span(pair.colours).subspan(size_t(slot) * SLOT, SLOT);
  // Equal colours leave the flag alone, which spares baking the whole atlas again.
  if (std::ranges::equal(now, colours.first(SLOT))) return true;
  std::ranges::copy(colours.first(SLOT), now.begin());
  pair.recoloured = true;
  return true;
}

bool NativeTileset::resetSlotPalette(std::string_view name, int slot) {
  const auto known = pairs_.find(name);
  if (known == pairs_.end() || !known->second || slot < 0 || slot >= 16) return false;
  // Palette changes go to the pair's other set of colours, so this one still holds those it was
  // loaded with.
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
  // animate skips a frame that equals shown. No frame is -1, so each animation is painted again
  // over the fresh atlas.
  for (MetatileAnimation& animation : pair.prepared.animations) animation.shown = -1;
}

}  // namespace gen3
