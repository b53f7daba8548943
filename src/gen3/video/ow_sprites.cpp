/*
 * Loads sprite sheets by number through a stream, keeps them until the caches are invalidated, and
 * works out which frame to draw and where. `getDraw` is the way in for drawing, sizes, reflections
 * and recolouring: on a miss it asks the stream, whose work ends in `upload`, which fills
 * `sprites_`. Recolouring is only noted by `setObjectPalette` and carried out by the next
 * `getDraw`. The player's number depends on the avatar's state and on whether the profile names
 * its own graphics.
 */
#include "gen3/video/ow_sprites.hpp"

#include "base/logger.hpp"
#include "gen3/session/cache_faults.hpp"
#include "gen3/session/cells.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// `entry_` comes last in the class, so the stream and the maps that its callback clears exist
// before it is registered and outlive it.
OwSprites::OwSprites(Game& game)
    : game_(game),
      stream_(game.streams, "sprite", [this](const std::string& id, AssetStream::Where where) { return preparation(id, where); }),
      entry_(game.services.caches.add({.invalidate = [this] { invalidate(); }, .release = {}})) {}

// Pointers handed out by `getDraw`, `peekDraw` and `getReflectionDraw` end here. The recolourings
// themselves are kept, only marked as not shown, so that a sheet loaded again gets its colours on
// the next `getDraw`.
void OwSprites::invalidate() {
  stream_.clear();
  sprites_.clear();
  reflections_.clear();
  for (auto& [id, colours] : recolours_) colours.shown = false;
  ready_.reset();
  // Makes `playerGraphicsId` look up its numbers again even if the profile's table is still at the
  // same address.
  poseNames_ = nullptr;
}

// --- sheets

static std::string sheets(const Game& game) { return game.cache.paths.CACHE_ROOT + "/ow_sprites"; }

// Looks only for the sheet of the player's current state, and remembers the answer, a no as well,
// until `invalidate`.
bool OwSprites::ready() const {
  if (!ready_) ready_ = game_.cache.exists(sheets(game_) + "/" + std::to_string(playerGraphicsId()) + ".meta");
  return *ready_;
}

// The work has two stages: the outer function reads and prepares the sheet, the function it
// returns makes the image and enters it in `sprites_`. `id` must be a decimal number, since
// `std::stoi` turns it back.
Stream::Work OwSprites::preparation(const std::string& id, AssetStream::Where where) {
  const std::string root = sheets(game_);
  auto files = where == AssetStream::MAIN_THREAD ? AssetFiles::forMainThread(game_) : AssetFiles::forWorker(game_, root, "sprite", id);
  if (!files) return {};
  return [this, id, root, files = std::move(*files)](const Stream::Cancelled&) -> Result<Stream::Upload> {
    auto made = prepareSheet(files, root + "/" + id);
    if (!made) return fail(made.error());
    return [this, id, made = std::make_shared<PreparedSheet>(std::move(*made))] { upload(std::stoi(id), std::move(*made)); };
  };
}

void OwSprites::upload(int graphicsId, PreparedSheet&& sheet) {
  // A sheet that was cut off is reported but still used.
  if (sheet.cutOff) reportCacheFault(sheets(game_) + "/" + std::to_string(graphicsId) + ".rgba", "is damaged");
  auto sprite = std::make_unique<OwSprite>(OwSprite{std::move(sheet), {}});
  if (game_.renderer && game_.renderer->graphics) sprite->image = game_.renderer->graphics->newImage(sprite->pixels);
  sprites_[graphicsId] = std::move(sprite);
}

void OwSprites::prefetch(int graphicsId) {
  // A null entry counts as known too, so a sheet that could not be read is not asked for again
  // before `invalidate`.
  if (!sprites_.contains(graphicsId)) stream_.prefetch(std::to_string(graphicsId));
}

const OwSprite* OwSprites::getDraw(int graphicsId) {
  auto known = sprites_.find(graphicsId);
  if (known == sprites_.end()) {
    if (const auto got = stream_.get(std::to_string(graphicsId)); !got) Logger::warn("[game3/sprites] %s", got.error());
    // Keeps the record if `upload` has stored one, and otherwise enters null, so that a failure is
    // logged once and not at each draw.
    known = sprites_.try_emplace(graphicsId).first;
  }
  OwSprite* sprite = known->second.get();
  if (sprite && !recolours_.empty())
    if (auto colours = recolours_.find(graphicsId); colours != recolours_.end() && !colours->second.shown) {
      recolour(*sprite, colours->second);
      // An empty key has just put the sheet's own colours back, so nothing is left to remember.
      if (colours->second.key.empty()) recolours_.erase(colours);
    }
  return sprite;
}

const OwSprite* OwSprites::peekDraw(int graphicsId) const {
  const auto known = sprites_.find(graphicsId);
  return known == sprites_.end() ? nullptr : known->second.get();
}

// Reflections in water are bluer and paler.
const OwSprite* OwSprites::getReflectionDraw(int graphicsId) {
  if (auto known = reflections_.find(graphicsId); known != reflections_.end()) return known->second.get();
  const OwSprite* sprite = getDraw(graphicsId);
  if (!sprite) return nullptr;
  auto mirrored = std::make_unique<OwSprite>(*sprite);
  constexpr host::Pixel WATER{96, 160, 240};
  // Three parts of the sprite to five of water: white becomes 155, 195, 245 and black 60, 100,
  // 150.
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
    // An empty record has no colours and is not shown: the next `getDraw` therefore writes the
    // unchanged pixels to the picture and then erases the record.
    if (known != recolours_.end()) known->second = {};
    return true;
  }
  // On failure an earlier recolouring stays as it was.
  if (target.size() != source.size() || target.size() > std::tuple_size_v<decltype(Recolour::target)> || !getDraw(graphicsId)) return false;
  // Looked up afresh, because `getDraw` may have erased the record that `known` points to.
  Recolour& colours = recolours_[graphicsId];
  // The same request again leaves `shown` alone, which spares the picture another upload.
  if (colours.key == key && colours.count == target.size() && std::ranges::equal(target, std::span(colours.target).first(colours.count)) &&
      std::ranges::equal(source, std::span(colours.source).first(colours.count)))
    return true;
  colours.key = key;
  colours.count = target.size();
  colours.shown = false;
  std::ranges::copy(target, colours.target.begin());
  std::ranges::copy(source, colours.source.begin());
  return true;
}

// Starts from the sheet's own pixels each time and changes only the image, so recolourings do not
// pile up and a count of zero restores the original.
void OwSprites::recolour(OwSprite& sprite, Recolour& colours) const {
  colours.shown = true;
  if (!sprite.image) return;
  host::ImageData picture = sprite.pixels;
  for (host::Pixel& p : picture.pixels())
    for (size_t i = 0; i < colours.count && p.a; ++i)
      if (const host::Pixel& own = colours.source[i]; p.r == own.r && p.g == own.g && p.b == own.b) {
        p = {colours.target[i].r, colours.target[i].g, colours.target[i].b, p.a};
        // One exchange for each pixel: with red to blue and blue to green in one list, red ends as
        // blue.
        break;
      }
  sprite.image->replace(picture);
}

// --- poses

// Sheets begin with the person standing, seen from the front, from behind and from the left; two steps for each follow. For running there
// are the same nine again. Sheets of a pose have four frames for each of the three ways; what breaks has four in all, and no other side.
enum { WAYS = 3, BREAKING = 4, WALKING = 9, POSE_FRAMES = 4, POSE_TICKS = 4 };

// "right" falls to the left's frames as well; `pose` mirrors them.
static int wayOf(std::string_view facing) { return facing == "down" ? 0 : facing == "up" ? 1 : 2; }

// The options rank in this order: `frame`, `fieldMoveFrame`, `fishFrame`, `bow`, then walking or
// running. A frame the sheet lacks becomes the standing one, or frame 0 if that is missing too.
auto OwSprites::pose(const OwSprite& sprite, std::string_view facing, int phase, bool flip, const PoseOptions& options) -> Pose {
  const bool breaks = sprite.frameCount == BREAKING;
  const int way = breaks ? 0 : wayOf(facing);
  const bool hflip = facing == "right" && sprite.frameCount >= WAYS && !breaks;  // things have only one side
  const int standing = way < sprite.frameCount ? way : 0;
  auto poseAt = [&](int frame) { return Pose{frame >= 0 && frame < sprite.frameCount ? frame : standing, hflip}; };
  if (options.frame) return poseAt(*options.frame);
  if (const auto posed = options.fieldMoveFrame ? options.fieldMoveFrame : options.fishFrame) return poseAt(way * POSE_FRAMES + *posed);
  // The bow is the frame after the nine for walking. In a sheet of 18 or more that place belongs
  // to running, so the person just stands.
  if (options.bow) return poseAt(sprite.frameCount < 2 * WALKING ? int(WALKING) : standing);
  // Walking left with `flip` set gives 3 + 2 * 2 + 1 = 8; running adds 9 and gives 17.
  const int walking = phase ? WAYS + way * 2 + flip : way;
  return poseAt(options.running && sprite.frameCount >= 2 * WALKING ? WALKING + walking : walking);
}

bool OwSprites::draw(host::Graphics& graphics, int graphicsId, float x, float y, float camX, float camY, std::string_view facing, int phase,
                     bool flip, const PoseOptions& options) {
  const OwSprite* sprite = getDraw(graphicsId);
  if (!sprite || !sprite->image) return false;
  const Pose pose = OwSprites::pose(*sprite, facing, phase, flip, options);
  // Centred across the cell with the lower edges level, so a tall sheet rises above it. Rounding
  // down keeps the sprite on whole pixels.
  const float left = std::floor(x - camX) + std::floor(float(CELL - sprite->width) / 2),
              top = std::floor(y - camY) + float(CELL - sprite->height);
  if (options.alpha < 1) graphics.setColor({1, 1, 1, options.alpha});
  // A scale of -1 draws leftwards from the starting point, so a mirrored frame starts at its right
  // edge.
  graphics.draw(sprite->image, sprite->quad(pose.frame), pose.hflip ? left + float(sprite->width) : left, top,
                {.sx = pose.hflip ? -1.f : 1.f});
  if (options.alpha < 1) graphics.setColor({});
  return true;
}

// Field moves go before fishing, fishing before surfing and the like, and those before the
// bicycle.
int OwSprites::playerGraphicsId() const {
  enum { NORMAL, BICYCLE, SURFING, FIELD_MOVE, FISHING, OTHER, OTHER_RIDING, KESTMAR_POSES };
  const PlayerState& avatar = *game_.player;
  const Value gender = game_.session ? game_.session->gender : Value();
  const bool second = gender == 1 || gender == "female" || gender == "F";
  const auto* names = game_.profile().field.playerGraphics;
  // `OTHER_RIDING` is possible only without names; `poses_` has six places for each person and
  // none for it.
  const bool seeks = avatar.fieldMoveKind == "vs_seeker" && !names;
  const int pose = avatar.fieldMoveAnim > 0                                ? (seeks ? (avatar.biking ? OTHER_RIDING : OTHER) : FIELD_MOVE)
                   : avatar.fishing                                        ? FISHING
                   : avatar.surfing || avatar.underwater || avatar.flyRide ? SURFING
                   : avatar.biking                                         ? (names && avatar.bikeType == "acro" ? OTHER : BICYCLE)
                                                                           : NORMAL;
  // Without names the poses are the sheet numbers themselves, the second person's starting at 7:
  // on the bicycle that is 7 + 1 = 8.
  if (!names) return (second ? int(KESTMAR_POSES) : 0) + pose;
  // The numbers are looked up once for each table of names; a name that is not found becomes 0.
  if (poseNames_ != names) {
    poseNames_ = names;
    for (size_t who = 0; who < poses_.size(); ++who)
      for (size_t i = 0; i < poses_[who].size(); ++i)
        poses_[who][i] = int(game_.constantSet().id("event_objects", (*names)[who][i]).value_or(0));
  }
  return poses_[second][size_t(pose)];
}

// Four ticks a frame: tick 9 shows frame 2, and from tick 16 on the last frame stays and `ended`
// is true.
auto OwSprites::fieldMoveFrame(int elapsed, std::string_view) -> Timed {
  return {std::clamp(elapsed / POSE_TICKS, 0, POSE_FRAMES - 1), elapsed >= POSE_FRAMES * POSE_TICKS};
}

auto OwSprites::fishingFrame(std::string_view, std::string_view anim, int age) -> Timed {
  const int frame = std::clamp(age / POSE_TICKS, 0, POSE_FRAMES - 1);
  const bool ended = age >= POSE_FRAMES * POSE_TICKS;
  // The same frames backwards: age 5 gives 3 - 1 = 2.
  if (anim == "putaway") return {POSE_FRAMES - 1 - frame, ended};
  if (anim == "hooked") return {POSE_FRAMES - 1 - (ended ? 0 : frame % 2), ended};  // the rod jerks
  return {frame, ended};
}

// These sheets are placed on the cell like all others.
auto OwSprites::fishingOffset(std::string_view, int) -> Offset { return {}; }

}  // namespace gen3
