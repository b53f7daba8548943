/*
 * Looks up scripts, tags and backgrounds in the pack's tables and turns their files into images.
 * Most results are made at the first request and kept; a picture that could not be decoded is
 * remembered as empty, so its file is not read again. Where there are colours and a readable index
 * file, the picture is marked as indexed and its palette stays separate; otherwise the file with
 * finished colours is used. Palettes are copied in stages, from `base` to `unfaded` to `faded`, so
 * that tints never change the base.
 */
#include "gen3/battle_view/anim_pack.hpp"

namespace gen3 {

// Copies the base at the first request. Null means that there is neither a base nor a loaded
// palette.
const AnimColors* AnimPalette::loaded() {
  if (!unfaded) unfaded = base;
  return unfaded ? &*unfaded : nullptr;
}

AnimColors* AnimPalette::writable() {
  // The copy is made once; later calls go on with the tinted colours until they are forgotten.
  if (!faded && loaded()) faded = unfaded;
  return faded ? &*faded : nullptr;
}

static std::optional<AnimColors> colorsFrom(const Value& list, int row = 0) {
  // A palette row is 16 entries long and the list counts from 1, so row 2 begins at entry 33. A
  // later row that is missing gives no colours at all, which lets `tag` try its next source.
  if (!list.isTable() || (row && list[16 * row + 1].isNone())) return {};
  AnimColors colors;
  for (int i = 0; i < 16; ++i) colors[size_t(i)] = uint16_t(list[16 * row + i + 1].whole());
  return colors;
}

Ref<Table> AnimPack::script(std::string_view list, const Value& key) const {
  const Table* scripts = pack_->get(list).table();
  if (!scripts) return {};
  // Tables may be keyed by number or by text: a key 33 without a table is tried again as "33".
  const Value &found = scripts->get(key), &written = found.isTable() ? found : scripts->get(std::string_view(toText(key)));
  return written.table();
}

// Spellings that differ in case or in the prefix share one tag: "anim_tag_impact" and "IMPACT" are
// the same. Null is returned only for an empty name; a name that the pack lacks still gets a tag,
// with empty file names.
AnimTag* AnimPack::tag(std::string_view spelling) {
  constexpr std::string_view PREFIX = "ANIM_TAG_";
  std::string name(spelling);
  std::ranges::transform(name, name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
  if (name.starts_with(PREFIX)) name.erase(0, PREFIX.size());
  if (name.empty()) return nullptr;
  std::unique_ptr<AnimTag>& tag = tags_[name];
  if (tag) return tag.get();
  tag = std::make_unique<AnimTag>();
  tag->name = name;
  const Value row = pack_->get("tags")[name];
  tag->file = row["file"].text();
  tag->indexFile = row["idxFile"].text();
  tag->w = row["w"].whole();
  tag->h = row["h"].whole();
  tag->frameW = row["frameW"].whole(tag->w);
  tag->frameH = row["frameH"].whole(tag->h);
  // The tag's own palette comes first, then the separate list, and last the palette of the sheet
  // it is derived from.
  tag->colors.base = colorsFrom(row["pal"]);
  if (!tag->colors.base) tag->colors.base = colorsFrom(pack_->get("tagPals")[name]);
  // Only a single character may follow "_PAL". For "FOO_PAL2", `stem` is 3 and `end` is 7, so the
  // colours are row 2 of "FOO", with rows counted from 0.
  if (const size_t end = name.size() - 1, stem = name.rfind("_PAL"); !tag->colors.base && stem != name.npos && stem + 4 == end) {
    const std::string sheet = name.substr(0, stem);  // the same sheet with another palette
    tag->colors.base = colorsFrom(pack_->get("tags")[sheet]["pal"], name[end] - '0');
    if (!tag->colors.base) tag->colors.base = colorsFrom(pack_->get("tagPals")[sheet], name[end] - '0');
  }
  return tag.get();
}

AnimBackground* AnimPack::background(const Value& key) {
  const std::string name = toText(key);
  if (auto known = backgrounds_.find(name); known != backgrounds_.end()) return &known->second;
  const Table* all = pack_->get("animBgs").table();
  // The key is tried in its own type before its text form. A miss is not stored, unlike an unknown
  // tag.
  const Value row = !all ? Value() : all->has(key) ? all->get(key) : all->get(std::string_view(name));
  if (!row.isTable()) return nullptr;
  return &(backgrounds_[name] = {.file = std::string(row["file"].text()),
                                 .indexFile = std::string(row["idxFile"].text()),
                                 .colors = colorsFrom(row["pal"]),
                                 .opaque = row["opaque0"].truthy()});
}

std::optional<AnimColors> AnimPack::backgroundColors(std::string_view name) const { return colorsFrom(pack_->get("bgPals")[name]); }

void AnimPack::resetTags() {
  for (auto& [name, tag] : tags_) {
    // Base colours and finished sheets stay, and so do the tags themselves, so pointers held by
    // sprites remain valid.
    tag->colors.forget();
    tag->loaded = false;
    tag->blend.reset();
  }
}

// --- pictures

std::optional<host::ImageData> AnimPack::decode(const std::string& file) const {
  // Without a file name nothing is read; a missing, unreadable or undecodable file gives the same
  // empty result.
  const std::optional<std::string> bytes = file.empty() ? std::nullopt : read_(file);
  auto pixels = bytes ? host::ImageData::decode(*bytes) : fail("");
  return pixels ? std::optional(std::move(*pixels)) : std::nullopt;
}

// Sheets with finished colours have violet where they are transparent.
static std::optional<host::ImageData> withoutViolet(std::optional<host::ImageData> sheet) {
  if (!sheet) return sheet;
  // The violet is matched as a range, so slightly different shades such as (100, 0, 255) also
  // vanish.
  for (host::Pixel& p : sheet->pixels())
    if (p.a < 3 || (p.r > 76 && p.r < 128 && p.g < 64 && p.b > 242)) p = {0, 0, 0, 0};
  return sheet;
}

// Lays the 8×8 tiles out anew in reading order. A 64×32 sheet set to width 32 becomes 32×64, and
// tile 9 moves from (8, 8) to (8, 16). The height is rounded up to whole rows, and source edges
// narrower than a tile are dropped.
static host::ImageData rearrangedTiles(const host::ImageData& from, int width) {
  const int across = std::max(from.width() / 8, 1), tiles = across * (from.height() / 8), columns = std::max(width / 8, 1);
  host::ImageData to(columns * 8, std::max((tiles + columns - 1) / columns, 1) * 8);
  for (int t = 0; t < tiles; ++t) to.paste(from, t % columns * 8, t / columns * 8, t % across * 8, t / across * 8, 8, 8);
  return to;
}

const AnimPicture& AnimPack::sheet(host::Graphics& graphics, AnimTag& tag, int width) {
  // The entry exists before anything is decoded, so a failure is found again as an empty picture.
  auto [at, isNew] = tag.sheetsByWidth.try_emplace(width);
  AnimPicture& made = at->second;
  if (!isNew) return made;
  std::optional<host::ImageData> pixels = tag.colors.base ? decode(tag.indexFile) : std::nullopt;
  made.indexed = pixels.has_value();
  if (!pixels) pixels = withoutViolet(decode(tag.file));
  if (!pixels) return made;
  if (pixels->width() != width) pixels = rearrangedTiles(*pixels, width);
  // Taken from the result, as rearranging rounds the width down to whole tiles.
  made.w = pixels->width();
  made.h = pixels->height();
  made.image = graphics.newImage(*pixels);
  return made;
}

const AnimPicture& AnimPack::picture(host::Graphics& graphics, AnimBackground& background) {
  if (background.picture) return *background.picture;
  AnimPicture& made = background.picture.emplace();
  std::optional<host::ImageData> pixels = background.colors ? decode(background.indexFile) : std::nullopt;
  made.indexed = pixels.has_value();
  if (!pixels) pixels = decode(background.file);
  if (!pixels) return made;
  made.w = pixels->width();
  made.h = pixels->height();
  // Repeating lets a background scroll past its edges without a gap.
  if ((made.image = graphics.newImage(*pixels))) made.image->setWrap(host::Wrap::Repeat);
  return made;
}

const Ref<host::Image>& AnimPack::doll(host::Graphics& graphics, bool foe) {
  std::optional<Ref<host::Image>>& made = dolls_[foe];
  if (made) return *made;
  // `tag` cannot be null here because both names are fixed and not empty. Sheets of another width
  // are laid out 64 pixels wide.
  const auto pixels = withoutViolet(decode(tag(foe ? "SUBSTITUTE_DOLL_FRONT" : "SUBSTITUTE_DOLL_BACK")->file));
  return made.emplace(pixels ? graphics.newImage(pixels->width() == 64 ? *pixels : rearrangedTiles(*pixels, 64)) : nullptr);
}

std::string AnimPack::streakTag() const {
  const Value row = pack_->get("levelUpVertical");
  // Any version but 1 gives an empty name, for which `streak` stores a null image.
  return row["version"].whole() == 1 ? std::string(row["tag"].text()) : std::string();
}

const Ref<host::Image>& AnimPack::streak(host::Graphics& graphics) {
  if (streak_) return *streak_;
  const AnimTag* art = tag(streakTag());
  const auto pixels = withoutViolet(decode(art ? art->file : ""));
  return streak_.emplace(pixels ? graphics.newImage(*pixels) : nullptr);
}

Ref<host::Image> AnimPack::statMask(host::Graphics& graphics, const Value& layer, int pal) {
  // A text names a background, which is cached there and ignores `pal`; a number picks a mask file
  // that is coloured below.
  if (layer.isText()) {
    AnimBackground* found = background(layer);
    return found ? picture(graphics, *found).image : nullptr;
  }
  auto [at, isNew] = masks_.try_emplace({layer.whole(1), pal});
  // Also returns the null that a failed attempt left behind.
  if (!isNew) return at->second;
  const Value all = pack_->get("statMask"), colors = all["pals"][pal];
  auto pixels = colors.isTable() ? decode(std::string(all["files"][layer.whole(1)].text())) : std::nullopt;
  if (!pixels) return nullptr;
  for (int y = 0; y < pixels->height(); ++y)
    for (int x = 0; x < pixels->width(); ++x) {
      const host::Pixel was = pixels->at(x, y);
      // The red value selects the colour, rounded to steps of 16: 136 gives entry 10. 255 gives
      // entry 17, and an entry that is missing falls back to the first.
      const Value own = colors[(was.r + 8) / 16 + 1], color = own.isTable() ? own : colors[1];
      auto channel = [&](int i) { return uint8_t(std::clamp(color[i].whole(), 0, 255)); };
      pixels->set(x, y, was.a < 128 ? host::Pixel{} : host::Pixel{channel(1), channel(2), channel(3), 255});
    }
  if ((at->second = graphics.newImage(*pixels))) at->second->setWrap(host::Wrap::Repeat);
  return at->second;
}

}  // namespace gen3
