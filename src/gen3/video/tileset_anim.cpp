// Metatiles that move: each bank is a film, and its clock runs whether anybody looks or not.
#include "gen3/session/cache_faults.hpp"
#include "gen3/video/tileset_pairs.hpp"

namespace gen3 {

void NativeTileset::loadAnimations(Loaded& pair, const std::string& folder) {
  constexpr int SIZE = 16;
  constexpr size_t BYTES = SIZE * SIZE * 4;
  const Ref<Table> manifest = game_.cache.loadDataTable(folder + "/anim_manifest.tdat");
  const Value rows = manifest ? manifest->get("banks") : Value();
  if (!rows.isTable()) return;
  for (const auto& [n, row] : *rows.table())
    for (const char* file : {"file", "overFile"}) {
      const bool over = file == std::string_view("overFile");
      if (!row[file].isText() || !row["mids"].isTable() || (over && !pair.overImage)) continue;
      Bank bank{.over = over, .steps = std::max(row["steps"].whole(16), 1)};
      std::vector<size_t> known;  // metatiles that this pair lacks stay in the file
      size_t all = 0;
      for (const auto& [i, mid] : *row["mids"].table()) {
        if (const auto slot = pair.slotFor(mid.whole())) {
          const host::Quad quad = pair.quad(*slot);
          bank.places.emplace_back(quad.x, quad.y);
          known.push_back(all);
        }
        ++all;
      }
      const auto bytes = readPicture(game_, folder + "/" + std::string(row[file].text()));
      if (!bytes || known.empty()) continue;
      for (size_t frame = 0; (frame + 1) * all * BYTES <= bytes->size(); ++frame)
        for (size_t i : known)
          bank.frames.push_back(*host::ImageData::raw(SIZE, SIZE, std::string_view(*bytes).substr((frame * all + i) * BYTES, BYTES)));
      if (bank.frames.empty())
        reportCacheFault(folder + "/" + std::string(row[file].text()), "is damaged");
      else
        pair.banks.push_back(std::move(bank));
    }
}

void NativeTileset::stepAnimations() { ++clock_; }

void NativeTileset::animate(Loaded& pair) {
  for (Bank& bank : pair.banks) {
    const int frame = int(clock_ / bank.steps % bank.count());
    if (frame == bank.shown) continue;
    bank.shown = frame;
    const Ref<host::Image>& image = bank.over ? pair.overImage : pair.image;
    for (size_t i = 0; image && i < bank.places.size(); ++i)
      image->replace(bank.frames[size_t(frame) * bank.places.size() + i], int(bank.places[i].first), int(bank.places[i].second));
  }
}

void NativeTileset::refresh() {
  for (const std::string& name : visible_) {
    const auto known = pairs_.find(name);
    if (known == pairs_.end() || !known->second) continue;
    if (known->second->recoloured) recolour(*known->second);
    animate(*known->second);
  }
}

}  // namespace gen3
