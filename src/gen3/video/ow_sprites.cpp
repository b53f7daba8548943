#include "gen3/video/ow_sprites.hpp"

#include "base/logger.hpp"
#include "gen3/session/cache_faults.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/video/asset_prepare.hpp"
#include "render/renderer.hpp"

namespace gen3 {

OwSprites::OwSprites(Game& game) : game_(game), entry_(game.services.caches.add({.invalidate = [this] { invalidate(); }, .release = {}})) {}

void OwSprites::invalidate() {
  sprites_.clear();
  reflections_.clear();
  for (auto& [id, colours] : recolours_) colours.shown = false;
  ready_.reset();
  poseNames_ = nullptr;
}

// --- sheets

static std::string sheetPath(const Game& game, int graphicsId) {
  return game.cache.paths.CACHE_ROOT + "/ow_sprites/" + std::to_string(graphicsId);
}

bool OwSprites::ready() const {
  if (!ready_) ready_ = game_.cache.exists(sheetPath(game_, playerGraphicsId()) + ".meta");
  return *ready_;
}

std::unique_ptr<OwSprite> OwSprites::load(int graphicsId) const {
  constexpr int LARGEST = 256, MOST_FRAMES = 512;
  const std::string path = sheetPath(game_, graphicsId);
  const Ref<Table> meta = game_.cache.loadDataTable(path + ".meta");
  std::optional<std::string> pixels = meta ? readPicture(game_, path + ".rgba") : std::nullopt;
  if (!pixels) return nullptr;
  auto sprite = std::make_unique<OwSprite>();
  sprite->width = meta->get("width").whole(), sprite->height = meta->get("height").whole();
  sprite->frameCount = meta->get("frameCount").whole(), sprite->paletteSlot = meta->get("paletteSlot").whole();
  auto within = [](int value, int most) { return value >= 1 && value <= most; };
  const size_t frame = size_t(std::max(sprite->width, 0)) * size_t(std::max(sprite->height, 0)) * 4;
  if (!within(sprite->width, LARGEST) || !within(sprite->height, LARGEST) || !within(sprite->frameCount, MOST_FRAMES) ||
      pixels->size() < frame) {
    Logger::warn("[game3/sprites] the sheet of %d is damaged", graphicsId);
    return nullptr;
  }
  if (pixels->size() < frame * size_t(sprite->frameCount)) reportCacheFault(path + ".rgba", "is damaged");
  pixels->resize(frame * size_t(sprite->frameCount));  // what was cut off is clear
  sprite->pixels = *host::ImageData::raw(sprite->width, sprite->height * sprite->frameCount, *pixels);
  if (game_.renderer && game_.renderer->graphics) sprite->image = game_.renderer->graphics->newImage(sprite->pixels);
  return sprite;
}

const OwSprite* OwSprites::getDraw(int graphicsId) {
  auto known = sprites_.find(graphicsId);
  if (known == sprites_.end()) known = sprites_.emplace(graphicsId, load(graphicsId)).first;
  OwSprite* sprite = known->second.get();
  if (sprite && !recolours_.empty())
    if (auto colours = recolours_.find(graphicsId); colours != recolours_.end() && !colours->second.shown) {
      recolour(*sprite, colours->second);
      if (colours->second.key.empty()) recolours_.erase(colours);
    }
  return sprite;
}

const OwSprite* OwSprites::peekDraw(int graphicsId) const {
  const auto known = sprites_.find(graphicsId);
  return known == sprites_.end() ? nullptr : known->second.get();
}

// What lies in water looks bluer and paler.
const OwSprite* OwSprites::getReflectionDraw(int graphicsId) {
  if (auto known = reflections_.find(graphicsId); known != reflections_.end()) return known->second.get();
  const OwSprite* sprite = getDraw(graphicsId);
  if (!sprite) return nullptr;
  auto mirrored = std::make_unique<OwSprite>(*sprite);
  constexpr host::Pixel WATER{96, 160, 240};
  auto mixed = [](int own, int water) { return uint8_t((own * 3 + water * 5) / 8); };
  for (host::Pixel& p : mirrored->pixels.pixels())
    if (p.a) p = {mixed(p.r, WATER.r), mixed(p.g, WATER.g), mixed(p.b, WATER.b), p.a};
  if (sprite->image) mirrored->image = game_.renderer->graphics->newImage(mirrored->pixels);
  return (reflections_[graphicsId] = std::move(mirrored)).get();
}

auto OwSprites::sizeOf(int graphicsId) -> Size {
  const OwSprite* sprite = getDraw(graphicsId);
  return sprite ? Size{sprite->width, sprite->height} : Size();
}

// --- other colours

// The picture follows when it is next drawn, however often the colours change until then.
bool OwSprites::setObjectPalette(int graphicsId, std::string_view key, std::span<const host::Pixel> target,
                                 std::span<const host::Pixel> source) {
  const auto known = recolours_.find(graphicsId);
  if (key.empty()) {
    if (known != recolours_.end()) known->second = {};
    return true;
  }
  if (target.size() != source.size() || target.size() > std::tuple_size_v<decltype(Recolour::target)> || !getDraw(graphicsId)) return false;
  Recolour& colours = recolours_[graphicsId];
  if (colours.key == key && colours.count == target.size() && std::ranges::equal(target, std::span(colours.target).first(colours.count)) &&
      std::ranges::equal(source, std::span(colours.source).first(colours.count)))
    return true;
  colours.key = key, colours.count = target.size(), colours.shown = false;
  std::ranges::copy(target, colours.target.begin());
  std::ranges::copy(source, colours.source.begin());
  return true;
}

void OwSprites::recolour(OwSprite& sprite, Recolour& colours) const {
  colours.shown = true;
  if (!sprite.image) return;
  host::ImageData picture = sprite.pixels;
  for (host::Pixel& p : picture.pixels())
    for (size_t i = 0; i < colours.count && p.a; ++i)
      if (const host::Pixel& own = colours.source[i]; p.r == own.r && p.g == own.g && p.b == own.b) {
        p = {colours.target[i].r, colours.target[i].g, colours.target[i].b, p.a};
        break;
      }
  sprite.image->replace(picture);
}

// --- poses

// Sheets begin with who stands, seen from the front, from behind and from the left; two steps for each follow. Whoever can run has the same
// nine again. Sheets of a pose have four frames for each of the three ways.
enum { WAYS = 3, WALKING = 9, POSE_FRAMES = 4, POSE_TICKS = 4 };

static int wayOf(std::string_view facing) { return facing == "down" ? 0 : facing == "up" ? 1 : 2; }

auto OwSprites::pose(const OwSprite& sprite, std::string_view facing, int phase, bool flip, const PoseOptions& options) -> Pose {
  const int way = wayOf(facing);
  const bool hflip = facing == "right" && sprite.frameCount >= WAYS;  // a thing has but one side
  const int standing = way < sprite.frameCount ? way : 0;
  auto there = [&](int frame) { return Pose{frame >= 0 && frame < sprite.frameCount ? frame : standing, hflip}; };
  if (options.frame) return there(*options.frame);
  if (const auto posed = options.fieldMoveFrame ? options.fieldMoveFrame : options.fishFrame) return there(way * POSE_FRAMES + *posed);
  if (options.bow) return there(sprite.frameCount < 2 * WALKING ? int(WALKING) : standing);
  const int walking = phase ? WAYS + way * 2 + flip : way;
  return there(options.running && sprite.frameCount >= 2 * WALKING ? WALKING + walking : walking);
}

bool OwSprites::draw(host::Graphics& graphics, int graphicsId, float x, float y, float camX, float camY, std::string_view facing, int phase,
                     bool flip, const PoseOptions& options) {
  const OwSprite* sprite = getDraw(graphicsId);
  if (!sprite || !sprite->image) return false;
  const Pose pose = OwSprites::pose(*sprite, facing, phase, flip, options);
  const float left = std::floor(x - camX) + std::floor(float(CELL - sprite->width) / 2),
              top = std::floor(y - camY) + float(CELL - sprite->height);
  if (options.alpha < 1) graphics.setColor({1, 1, 1, options.alpha});
  graphics.draw(sprite->image, sprite->quad(pose.frame), pose.hflip ? left + float(sprite->width) : left, top,
                {.sx = pose.hflip ? -1.f : 1.f});
  if (options.alpha < 1) graphics.setColor({});
  return true;
}

int OwSprites::playerGraphicsId() const {
  enum { NORMAL, BICYCLE, SURFING, FIELD_MOVE, FISHING, OTHER, OTHER_RIDING, KESTMAR_POSES };
  const PlayerState& avatar = *game_.player;
  const Value gender = game_.session ? game_.session->gender : Value();
  const bool second = gender == 1 || gender == "female" || gender == "F";
  const auto* names = game_.profile().field.playerGraphics;
  const bool seeks = avatar.fieldMoveKind == "vs_seeker" && !names;
  const int pose = avatar.fieldMoveAnim > 0                                ? (seeks ? (avatar.biking ? OTHER_RIDING : OTHER) : FIELD_MOVE)
                   : avatar.fishing                                        ? FISHING
                   : avatar.surfing || avatar.underwater || avatar.flyRide ? SURFING
                   : avatar.biking                                         ? (names && avatar.bikeType == "acro" ? OTHER : BICYCLE)
                                                                           : NORMAL;
  if (!names) return (second ? int(KESTMAR_POSES) : 0) + pose;
  if (poseNames_ != names) {
    poseNames_ = names;
    for (size_t who = 0; who < poses_.size(); ++who)
      for (size_t i = 0; i < poses_[who].size(); ++i)
        poses_[who][i] = int(game_.constantSet().id("event_objects", (*names)[who][i]).value_or(0));
  }
  return poses_[second][size_t(pose)];
}

auto OwSprites::fieldMoveFrame(int elapsed, std::string_view) -> Timed {
  return {std::clamp(elapsed / POSE_TICKS, 0, POSE_FRAMES - 1), elapsed >= POSE_FRAMES * POSE_TICKS};
}

auto OwSprites::fishingFrame(std::string_view, std::string_view anim, int age) -> Timed {
  const int frame = std::clamp(age / POSE_TICKS, 0, POSE_FRAMES - 1);
  const bool ended = age >= POSE_FRAMES * POSE_TICKS;
  if (anim == "putaway") return {POSE_FRAMES - 1 - frame, ended};
  if (anim == "hooked") return {POSE_FRAMES - 1 - (ended ? 0 : frame % 2), ended};  // the rod jerks
  return {frame, ended};
}

// These sheets stand on the cell like all others.
auto OwSprites::fishingOffset(std::string_view, int) -> Offset { return {}; }

}  // namespace gen3
