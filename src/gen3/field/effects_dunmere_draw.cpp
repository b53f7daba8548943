// Draws the second family's effects: sorted among people, below them and above them.
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/session/cache_faults.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// Turns the state of effects and objects into pictures for one frame. Effects behind or in front
// of people are drawn directly by `draw`; those among people go through `collectActors`, which
// also adds the disguise, berry tree and jump shadow of objects near the view. There, `sortY` and
// `index` settle the order. Images of trees are kept by file name until `invalidate`.
static constexpr std::string_view KIND = "field_effect_dunmere";
static constexpr int FIRST = 95000;  // above the indices of all other actors: drawn last within a row

std::optional<EffectPicture> FxDunmere::pictureOf(const FxEntry& entry) {
  if (entry.hidden || entry.delay > 0) return {};
  const EffectSheet* sheet = stage_.sheets.load(entry.sheet);
  const auto quad = sheet ? sheet->quad(entry.playing.frame) : std::nullopt;
  if (!quad) return {};
  // The entry's position is the middle, the picture's the left top corner. Rounding down keeps it
  // on whole pixels: a frame 15 px wide at x 24 starts at 16.
  return EffectPicture{.image = sheet->image,
                       .quad = *quad,
                       .x = std::floor(entry.x - quad->w / 2),
                       .y = std::floor(entry.y - quad->h / 2),
                       .hflip = entry.playing.hflip,
                       .vflip = entry.playing.vflip};
}

void FxDunmere::draw(Layer layer, const EffectCamera& camera) {
  for (const auto& entry : entries_)
    if (entry && entry->layer == layer)
      if (const auto picture = pictureOf(*entry)) stage_.draw(*picture, camera);
}

void FxDunmere::collectActors(std::vector<FieldActor>& actors, const EffectCamera& camera) {
  const PlayerState& avatar = *field_.game.player;
  for (const auto& entry : entries_) {
    if (!entry || entry->layer != Layer::Actor) continue;
    auto picture = pictureOf(*entry);
    FieldActor* actor = picture ? stage_.add(actors, KIND, std::move(*picture)) : nullptr;
    if (!actor) continue;
    actor->x = entry->x;
    actor->y = entry->y;
    // Brings the middle back to the top of its row, half a pixel further on so that it sorts after
    // an object there: with a top of 160 and an offset of 8, y is 168 and `sortY` 160.5. An effect
    // that follows the avatar uses the avatar's own row, whatever its offset.
    actor->sortY = (entry->along ? float(avatar.py) : entry->y - 8) + .5f;
    actor->elevation = entry->along ? avatar.elevation : entry->elevation;
    // Must come after `add`, when the size already counts the new actor. Later ones get higher
    // indices.
    actor->index = FIRST + int(actors.size()) - 1;
  }
  // Only the object's corner is tested, so the margin keeps those whose pictures reach into the
  // view from outside.
  constexpr float MARGIN = 64;
  const float left = camera.x - MARGIN, top = camera.y - MARGIN;
  const float right = camera.x + float(field_.view->viewW()) + MARGIN, bottom = camera.y + float(field_.view->viewH()) + MARGIN;
  for (const Ref<ObjectEvent>& object : field_.objects->live().order) {
    const float x = float(object->px), y = float(object->py);
    if (object->visible && !object->hidden && x > left && x < right && y > top && y < bottom) addObject(actors, *object);
  }
}

void FxDunmere::addObject(std::vector<FieldActor>& actors, ObjectEvent& object) {
  const float px = float(object.px), py = float(object.py), alpha = float(field_.objects->fadeAlpha(object).value_or(1));
  // The three pictures of one object are layered by `sortY`: shadow at py - .5, tree at py,
  // disguise at py + .6, which also puts the disguise after effects at + .5.
  auto add = [&](EffectPicture picture, float sortY) {
    FieldActor* actor = stage_.add(actors, KIND, std::move(picture));
    if (actor) {
      actor->sortY = sortY;
      actor->elevation = object.elevation;
      actor->index = FIRST + int(actors.size()) - 1;
    }
    return actor;
  };
  if (object.disguise.isTable() && !object.disguise["done"].truthy() && !object.invisible) {
    const EffectSheet* sheet = stage_.sheets.load(object.disguise["sheet"].text());
    if (const auto quad = sheet ? sheet->quad(disguiseOf(object)->frame) : std::nullopt)
      if (FieldActor* actor =
              add({.image = sheet->image, .quad = *quad, .x = px + 8 - quad->w / 2, .y = py - quad->h / 2, .alpha = alpha}, py + .6f))
        actor->disguiseOf = &object;
  }
  if (object.berryTree["visible"].truthy())
    if (auto picture = treePicture(object)) {
      picture->alpha = alpha;
      add(std::move(*picture), py);
    }
  // The middle lies `offset` px above the line py + 16: at py + 12 for an offset of 4. The fading
  // of the object does not apply to its shadow.
  if (object.jumpArc["shadow"].truthy() && !object.invisible) {
    const auto [name, offset] = shadowFor(object.graphicsId.whole(-1));
    const EffectSheet* sheet = stage_.sheets.load(name);
    if (const auto quad = sheet ? sheet->quad(0) : std::nullopt)
      add({.image = sheet->image, .quad = *quad, .x = px + 8 - quad->w / 2, .y = py + 16 - float(offset) - quad->h / 2}, py - .5f);
  }
}

// Without the table, or with a size outside 0 to 3, the medium shadow is used.
auto FxDunmere::shadowFor(int graphicsId) -> Shadow {
  static constexpr Shadow SHADOWS[] = {{"shadow_small", 4}, {"shadow_medium", 4}, {"shadow_large", 4}, {"shadow_extra_large", 16}};
  const Table* personLooks = stage_.sheets.personLooks();
  const int size = personLooks ? personLooks->get("gfx")[graphicsId]["shadow"].whole(1) : 1;
  return SHADOWS[size >= 0 && size < 4 ? size : 1];
}

// The berry tree's current frame; it sways by the game's clock.
std::optional<EffectPicture> FxDunmere::treePicture(const ObjectEvent& object) {
  constexpr int SWAYS = 32;
  Game& game = field_.game;
  auto pathOf = [&](std::string_view file) { return game.cache.paths.CACHE_ROOT + "/berry_trees/" + std::string(file); };
  // The flag is set before loading, so a manifest that cannot be read is not tried again each
  // frame. `invalidate` does not reset it.
  if (!std::exchange(treesRead_, true)) treeManifest_ = game.cache.loadDataTable(pathOf("manifest.tdat"));
  // A tree table set on the object itself takes precedence over the manifest's entry for its id.
  Value tree = object.berryTree["tree"];
  if (tree.isNone() && treeManifest_) tree = treeManifest_->get("trees")[object.berryTree["id"].whole()];
  const Table* frames = tree["frames"].table();
  host::Graphics* graphics = stage_.graphics();
  if (!frames || !frames->length() || !graphics) return {};

  const std::string_view file = tree["file"].text();
  auto known = trees_.find(file);
  if (known == trees_.end()) {
    const auto bytes = game.cache.read(pathOf(file));
    const auto pixels = host::ImageData::raw(tree["width"].whole(), tree["height"].whole(), bytes.value_or(""));
    if (bytes && !pixels) reportCacheFault(pathOf(file), "is damaged");
    // A failure is stored as null, too, which spares reading the file again in each frame.
    known = trees_.emplace(file, pixels ? graphics->newImage(*pixels) : nullptr).first;
  }
  if (!known->second) return {};
  // The list counts from 1. With two frames, logic steps 0 to 31 show the first, 32 to 63 the
  // second, and 64 the first again.
  const Value& frame = frames->get(1 + game.logicStep / SWAYS % int(frames->length()));
  // Frames lie below one another in the sheet. The picture is centred on 16 px and stands on the
  // line py + 16, so a frame 32 px high begins at py - 16 and taller ones grow upwards.
  const host::Quad quad{0, float(frame["y"].number()), float(frame["w"].number()), float(frame["h"].number())};
  return EffectPicture{
      .image = known->second, .quad = quad, .x = float(object.px) + (16 - quad.w) / 2, .y = float(object.py) + 16 - quad.h};
}

}  // namespace gen3
