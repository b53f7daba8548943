/*
 * Provides what the map's effects share: tests for kinds of floor, sounds, and drawing in map
 * coordinates. An effect's picture is either drawn at once with `draw` or passed to `add`, which
 * keeps it in `pictures_` and appends an actor that draws it later by its index. Drawing does
 * nothing without graphics.
 */
#include "gen3/field/effect_stage.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/field.hpp"
#include "gen3/session/mb.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// Looks up one bit in a table built on the first call: the index is the behaviour, the bit is the
// `Floor`. ICE, for instance, has the bits of Reflective, KestmarReflective and Ice. Floors must
// number at most 32 to fit.
bool isFloor(Behaviors::Id id, Floor kind) {
  static const std::vector<uint32_t> KINDS = [] {
    static constexpr std::pair<Floor, std::string_view> NAMED[] = {
        {Floor::Reflective, "POND_WATER PUDDLE UNUSED_CITY_DEEP_WATER_2 ICE CITY_DEEP_WATER REFLECTION_UNDER_BRIDGE"},
        {Floor::KestmarReflective, "POND_WATER PUDDLE UNUSED_WATER BIKE_ROAD_WATER ICE"},
        {Floor::Ice, "ICE"},
        {Floor::ShortGrass, "SHORT_GRASS"},
        {Floor::Sand, "SAND"},
        {Floor::DeepSand, "DEEP_SAND"},
        {Floor::Footprints, "FOOTPRINTS"},
        {Floor::Seaweed, "SEAWEED SEAWEED_NO_SURFACING"},
        {Floor::TallGrass, "TALL_GRASS"},
        {Floor::LongGrass, "LONG_GRASS"},
        {Floor::Pond, "POND_WATER"},
        {Floor::Puddle, "PUDDLE"},
        {Floor::Shallow, "SHALLOW_WATER"},
        {Floor::ShallowFlowing, "SHALLOW_WATER STAIRS_OUTSIDE_WRECK TIDAL_CAVE_ENTRANCE"},
        {Floor::CityWater, "CITY_DEEP_WATER"},
        {Floor::LowBridge, "BRIDGE_OVER_POND_LOW"},
        {Floor::MiddleBridge, "BRIDGE_OVER_POND_MED BRIDGE_OVER_POND_MED_EDGE_1 BRIDGE_OVER_POND_MED_EDGE_2"},
        {Floor::HighBridge, "BRIDGE_OVER_POND_HIGH BRIDGE_OVER_POND_HIGH_EDGE_1 BRIDGE_OVER_POND_HIGH_EDGE_2"}};
    std::vector<uint32_t> kinds;
    for (const auto& [kind, names] : NAMED)
      for (size_t from = 0; from < names.size();) {
        // After the last name `find` gives npos, which is cut to the length; `from` then passes
        // the end and the loop stops.
        const size_t end = std::min(names.find(' ', from), names.size());
        // Names without an id are skipped.
        if (const auto known = MB::id(names.substr(from, end - from))) {
          kinds.resize(std::max(kinds.size(), size_t(*known) + 1));
          kinds[size_t(*known)] |= 1u << int(kind);
        }
        from = end + 1;
      }
    return kinds;
  }();
  // A missing, negative or too large id belongs to no kind.
  return id && *id >= 0 && size_t(*id) < KINDS.size() && KINDS[size_t(*id)] >> int(kind) & 1;
}

EffectStage::EffectStage(Field& field) : field(field), sheets(field.game) {}

host::Graphics* EffectStage::graphics() const { return field.game.renderer ? field.game.renderer->graphics : nullptr; }

void EffectStage::play(std::string_view effect, int otherwise) const {
  Game& game = field.game;
  // `otherwise` is the song's number where the constants do not have the name.
  if (game.audio) game.audio->playSe(Value(game.constantSet().song(effect).value_or(otherwise)));
}

void EffectStage::draw(const EffectPicture& picture, const EffectCamera& camera) const {
  host::Graphics* graphics = this->graphics();
  if (!graphics) return;
  graphics->setColor({1, 1, 1, picture.alpha});
  drawFlipped(*graphics, picture.image, picture.quad, picture.x - camera.x, picture.y - camera.y, picture.hflip, picture.vflip);
  // Sets the default colour, not the one from before the call, so a caller's tint is lost.
  graphics->setColor({});
}

void EffectStage::draw(const EffectSheet* sheet, int frame, float x, float y, const EffectCamera& camera, bool hflip, bool vflip) const {
  if (const auto quad = sheet ? sheet->quad(frame) : std::nullopt) draw({sheet->image, *quad, x, y, hflip, vflip}, camera);
}

// Without an image neither list grows. The returned pointer holds only until `actors` grows again.
FieldActor* EffectStage::add(std::vector<FieldActor>& actors, std::string_view kind, EffectPicture picture) {
  if (!picture.image) return nullptr;
  FieldActor& actor = actors.emplace_back();
  actor.kind = FieldActor::Kind::Effect;
  actor.effect = kind;
  actor.x = picture.x;
  actor.y = picture.y;
  // Keeps an index, since a reference would dangle when `pictures_` grows. It is taken before the
  // push, so it is the new picture's place. The actor also holds `this` and must not outlive the
  // stage.
  actor.draw = [this, n = pictures_.size()](float camX, float camY) {
    if (n < pictures_.size()) draw(pictures_[n], {camX, camY});
  };
  pictures_.push_back(std::move(picture));
  return &actor;
}

}  // namespace gen3
