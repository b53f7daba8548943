// `AnimPack`: what the cartridge brings for the animations of battles: scripts, sheets of particles with their palettes, backgrounds.
// Pictures load when they are first drawn; the logic needs none of them.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>

#include "gen3/battle_view/anim_records.hpp"
#include "gen3/battle_view/templates.hpp"

namespace gen3 {

using AnimColors = std::array<uint16_t, 16>;  // the first is transparent

// Sixteen colours as they were loaded, and as effects have changed them.
struct AnimPalette {
  std::optional<AnimColors> base, unfaded, faded;  // `base`: the cartridge's own

  const AnimColors* loaded();  // null: it has none
  const AnimColors* shown() { return faded ? &*faded : loaded(); }
  AnimColors* writable();
  void forget() {
    unfaded.reset();
    faded.reset();
  }
};

struct AnimPicture {       // palette indices where `indexed`, else finished colours
  Ref<host::Image> image;  // null: it cannot be drawn
  int w = 0, h = 0;
  bool indexed = false;
};

struct AnimTag {
  std::string name, file, indexFile;
  AnimPalette colors;
  bool loaded = false;                       // by the running script
  std::optional<Blend> blend;                // tints everything that uses this palette
  int w = 0, h = 0;                          // of the sheet
  int frameW = 0, frameH = 0;                // of particles that no template describes
  std::map<int, AnimPicture> sheetsByWidth;  // the sheet by width of a frame, with its tiles rearranged to that width
};

struct AnimBackground {
  std::string file, indexFile;
  std::optional<AnimColors> colors;
  bool opaque = false;  // its first colour is drawn, too
  std::optional<AnimPicture> picture;
};

class AnimPack {
 public:
  using Read = std::function<std::optional<std::string>(const std::string& file)>;
  AnimPack(Ref<Table> pack, Read read) : pack_(std::move(pack)), read_(std::move(read)) {}

  Ref<Table> script(std::string_view list, const Value& key) const;  // null: there is none
  AnimTag* tag(std::string_view name);                               // with or without "ANIM_TAG_", in any case; null for an empty name
  AnimBackground* background(const Value& key);                      // null: there is none
  // A particle's template: the built-in one, completed by what only the cartridge says. Null: unknown.
  const SpriteTemplate* look(std::string_view name);
  std::vector<AffineCmd> battlerShapes(std::string_view name) const;            // a list of shapes that routines play on battlers
  std::string_view layout() const { return pack_->get("assetLayout").text(); }  // "dunlow": some routines differ for the older pair
  void resetTags();                                                             // each animation begins with the cartridge's colours
  std::optional<AnimColors> backgroundColors(std::string_view name) const;      // another palette for a background
  std::string_view tagNumbered(int number);                                     // a sheet's name by its number, as the scripts pair them

  const AnimPicture& sheet(host::Graphics& graphics, AnimTag& tag, int width);
  const AnimPicture& picture(host::Graphics& graphics, AnimBackground& background);
  // The pattern that runs over a battler whose stats change: a layer of the cartridge by number, in one of its palettes; or a background by
  // name.
  Ref<host::Image> statMask(host::Graphics& graphics, const Value& layer, int pal);
  const Ref<host::Image>& doll(host::Graphics& graphics, bool foe);  // the picture of a substitute
  bool hasStreak() const { return !streakTag().empty(); }            // the light over a creature that has gained a level
  const Ref<host::Image>& streak(host::Graphics& graphics);

 private:
  std::optional<host::ImageData> decode(const std::string& file) const;
  std::string streakTag() const;

  Ref<Table> pack_;
  Read read_;
  std::map<std::string, std::unique_ptr<AnimTag>, std::less<>> tags_;
  std::map<std::string, std::optional<SpriteTemplate>, std::less<>> looks_;  // empty: the cartridge adds nothing to the built-in one
  std::optional<std::map<int, std::string>> tagNames_;
  std::map<std::string, AnimBackground, std::less<>> backgrounds_;
  std::map<std::pair<int, int>, Ref<host::Image>> masks_;
  std::array<std::optional<Ref<host::Image>>, 2> dolls_;
  std::optional<Ref<host::Image>> streak_;
};

}  // namespace gen3
