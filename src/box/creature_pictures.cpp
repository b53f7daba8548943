/*
 * Finds a front picture and an icon for a stored creature by trying the imported editions from
 * newest to oldest. `of` looks in `known_` first. On a miss it fills an `Art` with a copy of the
 * creature fitted to the candidate edition and lets `draw` load the images. `draw` branches by
 * generation: the third reads pixels through a game object opened per edition, the older ones cut
 * out and colour a four-shade picture. Results, fruitless searches included, stay in `known_`
 * until it fills up or `reset` runs; opened editions stay in `editions_` until `reset`.
 */
#include "box/creature_pictures.hpp"

#include <algorithm>
#include <cmath>

#include "creatures/letter_form.hpp"
#include "gen2/creatures/dez.hpp"
#include "gen2/screens/page.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "import/importer.hpp"
#include "render/palette_fx.hpp"

namespace box {

using creatures::LetterForm;

// An edition's cache, opened beside the running game and independent of it.
struct CreaturePictures::Edition {
  // Members are destroyed in reverse order, so `pics` and this reference to `game` go before the
  // versions, caches and pacing that `game` was built with. Keep the two last.
  core::GameVersion versions;
  core::Caches caches;
  core::Pacing pacing;
  Ref<gen3::Game> game;
  std::unique_ptr<gen3::DezPics> pics;

  // For generations 1 and 2 `game` and `pics` stay null, so only the generation 3 branch of `draw`
  // may use `pics`. `versions` is set in any case, because the palettes of generation 1 need it.
  Edition(const Needs& needs, std::string_view id) : pacing(needs.services.clock) {
    versions.set(id);
    if (versions.active().generation != 3) return;
    const core::Services& of = needs.services;
    game = make<gen3::Game>(
        core::Services{of.runtime, versions, of.version, of.cache, of.persistence, caches, of.clock, of.chance, pacing, of.input},
        &needs.importer);
    pics = std::make_unique<gen3::DezPics>(*game);
  }
};

CreaturePictures::CreaturePictures(const Needs& needs) : needs_(needs) {}
CreaturePictures::~CreaturePictures() = default;

void CreaturePictures::reset() {
  known_.clear();
  editions_.clear();
}

// Opens an edition at its first use and keeps it. The reference survives the opening of further
// editions, but not `reset`.
auto CreaturePictures::edition(std::string_view id) -> Edition& {
  auto known = editions_.find(id);
  if (known == editions_.end()) known = editions_.emplace(id, std::make_unique<Edition>(needs_, id)).first;
  return *known->second;
}

// Gives null for missing pixels as well as for missing graphics, so a failed load can be passed
// straight in.
Ref<host::Image> CreaturePictures::image(const std::optional<host::ImageData>& pixels) {
  return pixels && needs_.graphics ? needs_.graphics->newImage(*pixels) : nullptr;
}

// --- pictures with four shades

// Makes the background around a figure transparent, but not light areas inside it.
static void cutOut(host::ImageData& picture) {
  const int w = picture.width(), h = picture.height();
  // A flood fill with its own stack, started from all border pixels. Light areas enclosed by
  // darker lines are not reached and stay opaque.
  std::vector<std::pair<int, int>> edge;
  for (int x = 0; x < w; ++x) edge.insert(edge.end(), {{x, 0}, {x, h - 1}});
  for (int y = 0; y < h; ++y) edge.insert(edge.end(), {{0, y}, {w - 1, y}});
  while (!edge.empty()) {
    const auto [x, y] = edge.back();
    edge.pop_back();
    const host::Pixel pixel = picture.at(x, y);
    // A cleared pixel has alpha 0, so this test also stops second visits and lets the loop end.
    // Neighbours may lie one step outside the picture, so `at` has to accept such coordinates.
    if (pixel.a == 0 || pixel.r < 200) continue;
    picture.set(x, y, {0, 0, 0, 0});
    edge.insert(edge.end(), {{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}});
  }
}

static void colour(host::ImageData& picture, const render::Palette& colors) {
  for (host::Pixel& pixel : picture.pixels()) {
    // Maps the gray levels 255, 170, 85 and 0 to the colours 0, 1, 2 and 3: for 170, (255 - 170) /
    // 85 = 1. Alpha is kept, so what was cut out stays transparent.
    const render::Rgb color = colors[size_t(std::lround((255 - pixel.r) / 85.0))];
    pixel = {color.r, color.g, color.b, pixel.a};
  }
}

static std::optional<host::ImageData> shaded(import::Importer& importer, const std::string& path, const render::Palette& colors) {
  const auto file = importer.cache().readAt(path);
  auto picture = file ? host::ImageData::decode(*file) : fail("");
  if (!picture) return {};
  // Has to run before `colour`, because it recognises the background by its original light gray.
  cutOut(*picture);
  colour(*picture, colors);
  return std::move(*picture);
}

// Cartridges of generation 2 have no picture file of an egg: the game draws it, and so does the box.
static host::ImageData gen2EggPicture() {
  static constexpr int SIDE = 56;
  static constexpr host::Pixel LINE{24, 24, 24, 255}, SHELL{255, 247, 222, 255}, SHADE{230, 206, 165, 255}, SPOT{123, 189, 115, 255};
  static constexpr struct { float x, y, size; } SPOTS[] = {{21, 25, 4.5f}, {34, 20, 3.5f}, {31, 35, 5}, {20, 41, 3}};
  host::ImageData picture(SIDE, SIDE);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      // Offsets from the centre (28, 33), measured at the middle of the pixel. With half-axes of
      // 16 across, 24 upwards and 17 downwards, the egg reaches from 12 to 44 in width and from 9
      // to 50 in height.
      const float across = float(x) + 0.5f - 28, down = float(y) + 0.5f - 33, high = down < 0 ? 24 : 17;  // narrower at the top
      const float far = std::hypot(across / 16, down / high);
      if (far > 1) continue;
      const bool spot = std::ranges::any_of(
          SPOTS, [&](const auto& one) { return std::hypot(float(x) + 0.5f - one.x, float(y) + 0.5f - one.y) < one.size; });
      // The outline wins over spots, and spots over shading. The shade test measures from a centre
      // moved 4 up and left, so the shaded rim falls at the lower right.
      picture.set(x, y, far > 0.93f ? LINE : spot ? SPOT : std::hypot((across + 4) / 16, (down + 4) / high) > 0.85f ? SHADE : SHELL);
    }
  return picture;
}

// --- choosing a picture

static std::optional<int> pictureLetter(const Value& entry) {
  if (!(entry["generation"] == 2) || !(entry["display"]["national"] == gen3::Kivvet::LETTER_SPECIES)) return {};
  return LetterForm::dezLetter(entry["dez"]);
}

// A personality that generation 3 reads as this letter, counted from 0.
static int personalityOfLetter(int letter) { return letter % 4 + letter / 4 % 4 * 256 + letter / 16 % 4 * 65536; }

// Expects `version` and `dez` to be set by `of` and fills only the images. If both stay null, `of`
// goes on to the next older edition.
void CreaturePictures::draw(Art& art, const Value& display) {
  Edition& from = edition(art.version);
  const CatalogData& data = needs_.catalog.get(art.version);
  const Value species = art.dez->get("species");
  const bool shiny = display["shiny"].truthy(), egg = display["egg"].truthy();
  if (data.generation == 3) {
    const uint32_t personality = Catalog::personalityOf(art.dez);
    // An egg has a picture number of its own, which replaces the species and ignores shininess.
    // Otherwise the personality can select the variant, which is how a letter set by `of` takes
    // effect.
    const int picture = egg ? gen3::Kivvet::SPECIES_EGG : gen3::Kivvet::picSpecies(species.whole(), personality);
    art.front = image(from.pics->pixels("front", {.species = picture, .shiny = shiny && !egg, .personality = personality}));
    art.icon = image(from.pics->frame("kivvet/icons/" + std::to_string(picture) + ".rgba", 0, gen3::DezPics::ICON_SIDE));
    if (egg && !art.front) art.front = image(gen2EggPicture());  // some editions of generation 3 have no picture of an egg either
    return;
  }
  const Value row = data.kivvet->get(species);
  if (data.generation == 2 && egg) {
    art.front = image(gen2EggPicture());
    return;
  }
  if (data.generation == 2) {
    const bool letters = species == LetterForm::SPECIES;
    // `shown` supplies the path of the picture, while the colours come from the species' own
    // `row`.
    const Value shown = gen2::Dez::pictured(row, letters ? std::optional(LetterForm::dezLetter(art.dez)) : std::nullopt);
    art.front = image(shaded(needs_.importer, art.version + "/" + std::string(shown["spriteFront"].text()), gen2::colorsOf(row, shiny)));
    return;
  }
  const render::PaletteFX palettes(nullptr, from.versions, from.caches);
  // Without a palette for the species the picture is still drawn, in grays.
  const auto colors = palettes.dezPal(*table({{"kivvet", data.kivvet}}), species.text());
  art.front =
      image(shaded(needs_.importer, art.version + "/" + std::string(row["spriteFront"].text()), colors.value_or(render::PaletteFX::GRAYS)));
}

auto CreaturePictures::of(const Value& entry) -> const Art* {
  if (!needs_.graphics) return nullptr;
  const Value display = entry["display"], dez = entry["dez"], national = display["national"];
  const std::string own(entry["version"].text());
  const std::optional<int> letter = pictureLetter(entry);
  // The key has to contain whatever changes the picture. The creature's own version is part of it,
  // because only that edition may fall back on the stored species number.
  std::string key = own;
  for (const Value& part :
       {dez["species"], national, dez["personality"], letter ? Value(*letter) : Value(), display["shiny"], display["egg"]})
    key += "|" + toText(part);
  // An `Art` with neither picture nor `dez` records an earlier search without result and gives
  // null at once, without another pass through the editions.
  if (auto known = known_.find(key); known != known_.end()) {
    const Art& art = known->second;
    const Ref<host::Image>& picture = art.front ? art.front : art.icon;
    if (!picture || picture->alive()) return art.dez ? &art : nullptr;  // otherwise the display was lost, and the picture is loaded again
  }

  // Clearing has to come before the new entry is made, since `art` refers into the map. It also
  // ends all results returned earlier.
  if (known_.size() >= MAX_PICTURES) known_.clear();
  Art& art = known_[key];
  const auto editions = core::GameVersion::editions();
  for (size_t i = editions.size(); i-- > 0;) {  // newest edition first: its pictures are the best
    const core::Edition& candidate = editions[i];
    const CatalogData& data = needs_.catalog.get(candidate.id);
    Value species = data.ready ? data.speciesOf(national.whole()) : Value();
    // A species that cannot be found by national number can still be shown by its own edition,
    // where the stored number is valid as it is.
    if (data.ready && species.isNone() && candidate.id == own) species = dez["species"];
    if (species.isNone() || (display["egg"].truthy() && candidate.generation == 1)) continue;  // generation 1 has no eggs
    art.version = candidate.id;
    // A deep copy, because species and personality are overwritten below and the stored creature
    // must not change.
    art.dez = deepCopy(dez).table();
    art.dez->set("species", species);
    // `letter` counts from 1 here. Letter 27 becomes 26, which gives 2 + 2 * 256 + 1 * 65536 =
    // 66050.
    if (candidate.generation == 3 && letter) art.dez->set("personality", personalityOfLetter(*letter - 1));
    draw(art, display);
    if (art.front || art.icon) return &art;
  }
  // Empties what the last attempt left, so that the missing `dez` marks this key as having no
  // picture.
  art = {};
  return nullptr;
}

std::vector<Ref<host::Image>> CreaturePictures::frames(const std::string& version, int species, bool shiny, size_t most) {
  static constexpr int SIDE = gen3::DezPics::SIDE;
  static constexpr size_t SIZE = size_t(SIDE) * SIDE * 4;
  const std::string folder = shiny ? "front_shiny/" : "front/";
  const auto sheet =
      needs_.importer.cache().readAt(version + "/data/generated/gba/kivvet/pics/" + folder + std::to_string(species) + ".rgba");
  std::vector<Ref<host::Image>> frames;
  // Starts at the second frame, because the first is the still picture itself. An incomplete frame
  // at the end of the sheet is left out.
  for (size_t at = SIZE; sheet && at + SIZE <= sheet->size() && frames.size() < most; at += SIZE)
    frames.push_back(needs_.graphics->newImage(*host::ImageData::raw(SIDE, SIDE, std::string_view(*sheet).substr(at, SIZE))));
  return frames;
}

}  // namespace box
