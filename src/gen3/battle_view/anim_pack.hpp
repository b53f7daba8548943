// `AnimPack`: what the cartridge brings for a battle's animations: scripts, sheets of particles with their colours, backgrounds. Pictures
// load when they are first drawn; a step needs none of them.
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
  void forget() { unfaded.reset(), faded.reset(); }
};

struct AnimPicture {       // of palette places where `indexed`, else in its own colours
  Ref<host::Image> image;  // null: it cannot be drawn
  int w = 0, h = 0;
  bool indexed = false;
};

struct AnimTag {
  std::string name, file, indexFile;
  AnimPalette colors;
  bool loaded = false;              // by the script that runs
  std::optional<Blend> blend;       // over all that has these colours
  int w = 0, h = 0;                 // of the sheet
  int frameW = 0, frameH = 0;       // of a particle that no template describes
  std::map<int, AnimPicture> laid;  // by width of a frame: its tiles one behind the other
};

struct AnimGround {
  std::string file, indexFile;
  std::optional<AnimColors> colors;
  bool opaque = false;  // its first colour too
  std::optional<AnimPicture> picture;
};

class AnimPack {
 public:
  using Read = std::function<std::optional<std::string>(const std::string& file)>;
  AnimPack(Ref<Table> pack, Read read) : pack_(std::move(pack)), read_(std::move(read)) {}

  Ref<Table> script(std::string_view list, const Value& key) const;  // null: there is none
  AnimTag* tag(std::string_view name);                               // in any spelling; null for an empty one
  AnimGround* ground(const Value& key);                              // null: there is none
  // A particle's template: the program's own, and what only the cartridge says about it. Null: nobody knows it.
  const SpriteTemplate* look(std::string_view name);
  std::vector<AffineCmd> battlerShapes(std::string_view name) const;            // that routines play on battlers
  std::string_view layout() const { return pack_->get("assetLayout").text(); }  // "dunlow": older routines by their own rules
  void resetTags();                                                             // each animation begins with the cartridge's colours
  std::optional<AnimColors> groundColors(std::string_view name) const;          // others for a background
  std::string_view tagNumbered(int number);                                     // scripts load sheets by name and number

  const AnimPicture& sheet(host::Graphics& graphics, AnimTag& tag, int width);
  const AnimPicture& picture(host::Graphics& graphics, AnimGround& ground);
  // What runs over a battler whose stats change: one of the cartridge's layers, by number, in one of its colours; or a background, by name.
  Ref<host::Image> statMask(host::Graphics& graphics, const Value& layer, int pal);
  const Ref<host::Image>& doll(host::Graphics& graphics, bool foe);  // that takes the hits for somebody
  bool hasStreak() const { return !streakTag().empty(); }            // of light, over a creature that has reached a new level
  const Ref<host::Image>& streak(host::Graphics& graphics);

 private:
  std::optional<host::ImageData> decode(const std::string& file) const;
  std::string streakTag() const;

  Ref<Table> pack_;
  Read read_;
  std::map<std::string, std::unique_ptr<AnimTag>, std::less<>> tags_;
  std::map<std::string, std::optional<SpriteTemplate>, std::less<>> looks_;  // without one: the program's own is all there is
  std::optional<std::map<int, std::string>> tagNames_;
  std::map<std::string, AnimGround, std::less<>> grounds_;
  std::map<std::pair<int, int>, Ref<host::Image>> masks_;
  std::array<std::optional<Ref<host::Image>>, 2> dolls_;
  std::optional<Ref<host::Image>> streak_;
};

}  // namespace gen3
