// Which actors are visible, in which order they are drawn, and how each looks.
#include "gen3/field/connections.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_view_frame.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// --- the order

static constexpr int FIXED_SUBPRIORITY = 83;
// `priority` picks the list: below 2 an actor is drawn after the overhead layer, otherwise before
// it. `subpriority` orders actors within a list, and the higher value is drawn first, so it ends
// up behind.
struct Level {
  int priority, subpriority;
};
static constexpr Level LEVELS[] = {{2, 115}, {2, 115}, {2, 83}, {2, 115}, {1, 83}, {2, 115}, {1, 83}, {2, 115},  // by elevation
                                   {1, 83},  {2, 115}, {1, 83}, {2, 115}, {1, 83}, {0, 0},   {0, 0},  {2, 115}};
// An elevation outside 0 to 15 counts as 3, which keeps the index inside the table even for values
// that mods supply.
static constexpr const Level& levelOf(int elevation) { return LEVELS[elevation >= 0 && elevation < 16 ? elevation : 3]; }

int DrawOrder::classOf(int elevation) { return levelOf(elevation).priority; }

void DrawOrder::sort(std::span<const FieldActor> actors, float camY) {
  under.clear();
  over.clear();
  for (size_t i = 0; i < actors.size(); ++i) {
    const FieldActor& actor = actors[i];
    // Rounds down, so that an actor 1 px above the top of the view is in row −1 and not in row 0.
    const int row = int(std::floor(std::floor(actor.y - camY) / CELL));
    // Each row further south lowers the value by 2 and so brings the actor forward. Elevation 2
    // starts at 83 and elevation 3 at 115, both in the `under` list: the 32 between them is worth
    // 16 rows, so an actor at elevation 3 must stand more than 16 rows further south to have the
    // lower value.
    int subpriority = levelOf(actor.elevation).subpriority + (CELL - row) * 2 + 1;
    // A value of its own replaces the one from elevation and row, so the actor's depth no longer
    // changes as it walks. A fixed priority without such a value gets 83.
    if (actor.subpriority || actor.fixedPriority) subpriority = actor.subpriority.value_or(FIXED_SUBPRIORITY);
    const Place place{i, subpriority, actor.sortY.value_or(actor.y) + actor.sortBias, actor.index};
    (actor.priority.value_or(classOf(actor.elevation)) < 2 ? over : under).push_back(place);
  }
  // A disguise takes the value of the object that it covers, less one, so that it is drawn just
  // after it: 100 gives 99, and 0 wraps round to 255. This has to be done before the lists are
  // sorted. Only the value is taken over; the disguise stays in the list that its own priority
  // chose.
  for (auto* list : {&under, &over})
    for (Place& place : *list)
      if (const ObjectEvent* behind = actors[place.actor].disguiseOf)
        for (const auto* other : {&under, &over})
          for (const Place& it : *other)
            if (actors[it.actor].object == behind && it.actor != place.actor) place.subpriority = (it.subpriority + 255) % 256;
  // At equal subpriority the actor further north is drawn first. The position in the list of
  // actors comes last and is unique, so no two places are equal and the order can't flicker
  // between frames.
  const auto before = [](const Place& a, const Place& b) {
    if (a.subpriority != b.subpriority) return a.subpriority > b.subpriority;
    return std::tie(a.row, a.index, a.actor) < std::tie(b.row, b.index, b.actor);
  };
  std::ranges::sort(under, before);
  std::ranges::sort(over, before);
}

// --- collecting actors

// An actor that walks down is sorted by the row that it enters.
static float sortRow(double py, bool moving, int cellY, int targetY) {
  // Going from row 5 down to row 6 gives 6 * CELL from the first frame of the step, while going up
  // gives the current position. The result only settles ties, because `DrawOrder::sort` takes the
  // row for the subpriority from the actor's `y`.
  return float(moving && targetY > cellY ? std::max(py, double(targetY * CELL)) : py);
}

void FieldView::collectActors(const Frame& frame) {
  Picture& p = *picture_;
  // The list is built anew for each frame. The places in `order` are positions in it, so sorting
  // comes last and nothing may be added or removed until the actors are drawn.
  p.actors.clear();
  Game& game = field_.game;
  if (field_.objects->hasMap())
    for (const Ref<ObjectEvent>& object : field_.objects->forDraw()) addObject(*object, {}, object->localId.whole());
  if (game.linkPlayers && game.linkPlayers->inLinkRoom())
    for (const Ref<ObjectEvent>& object : game.linkPlayers->forDraw()) addObject(*object, {}, object->localId.whole());
  addNeighbourPeople(frame);
  addPlayer();
  if (std::optional<FieldActor> follower = field_.follower->actor()) p.actors.push_back(std::move(*follower));
  field_.effects->collectActors(p.actors, frame.camX, frame.camY);
  addModActors();
  p.order.sort(p.actors, frame.camY);
}

void FieldView::addObject(ObjectEvent& object, Cell corner, int index) {
  if (!object.visible || object.hidden || object.invisible) return;
  // The reference holds only until the next actor is appended, since the vector may then move its
  // elements.
  FieldActor& actor = picture_->actors.emplace_back();
  // Objects are positioned relative to their own map. `corner` is that map's place in cells: zero
  // for the current map, an offset for a neighbour.
  const float x = float(corner.x * CELL), y = float(corner.y * CELL);
  actor.object = &object;
  actor.index = index;
  actor.x = float(object.px) + float(object.raiseX) + x;
  actor.y = float(object.py) + float(object.raiseY) + y;
  // Leaves out `raiseY`, so that an object lifted off the ground keeps its place among actors of
  // equal subpriority.
  actor.sortY = sortRow(object.py, object.moving, object.cellY, object.targetY) + y;
  actor.elevation = object.elevation;
  actor.facing = object.facing;
  actor.walkPhase = field_.objects->walkPhase(object);
  actor.stepFlip = object.stepFlip;
  actor.frame = object.customFrame;
  // The bow shows while the counter is between 9 and 40.
  actor.bow = (object.bowFrames > 8 && object.bowFrames <= 40) || object.raiseHand;
  actor.alpha = float(field_.objects->fadeAlpha(object).value_or(1));
  Value look = object.graphicsId;
  if (look.isNone()) look = field_.game.space ? field_.game.space->resolveObjectGraphicsId(object.def) : object.def["graphicsId"];
  // −1 makes `drawSprite` decline, which leaves the actor to `drawModCharacter` or the plain
  // rectangle.
  actor.graphicsId = look.isNumber() ? look.whole() : -1;
  // An object with a fixed priority keeps the class it had when that was set.
  if (!object.fixedPriority) return object.fixedClass.reset();
  // Taken once and kept until the priority is no longer fixed. An object fixed at elevation 3 has
  // class 2 and is still drawn below the overhead layer after it walks to elevation 4, whose class
  // is 1.
  if (!object.fixedClass) object.fixedClass = DrawOrder::classOf(object.elevation);
  actor.fixedPriority = true;
  actor.priority = object.fixedClass;
  actor.subpriority = object.subpriority;
}

void FieldView::addPlayer() {
  Game& game = field_.game;
  const Player& player = *field_.player;
  const PlayerState& avatar = *game.player;
  if (!player.isVisible()) return;
  const auto fishing = field_.fishingPose();
  FieldActor& actor = picture_->actors.emplace_back();
  actor.kind = FieldActor::Kind::Player;
  // An offset set on the avatar replaces the height of a jump; the two are not added.
  int lift = avatar.spriteYOffset ? avatar.spriteYOffset : player.jumpSpriteY();
  if (avatar.surfing || avatar.underwater) lift += field_.effects->surfPlayerY2();
  actor.x = float(avatar.px) + float(avatar.spriteXOffset);
  actor.y = float(avatar.py) + float(lift);
  // Uses the position on the ground without `lift`, so that a jump doesn't change the order among
  // equals.
  actor.sortY = sortRow(avatar.py, avatar.moving, avatar.cellY, avatar.targetY);
  actor.elevation = avatar.elevation;
  actor.facing = avatar.facing;
  actor.walkPhase = player.walkPhase() == 1;
  actor.stepFlip = player.drawFlip();
  actor.running = player.runPose();
  const auto jump = player.surfJumpFrame();
  actor.frame = jump ? jump : player.acroFrame();
  actor.fieldMoveFrame = player.fieldMoveFrame();
  // The pose of a field move wins over fishing, and the shift that belongs to the rod's pose is
  // then left out too.
  if (fishing && !actor.fieldMoveFrame) {
    actor.fishFrame = fishing->frame;
    actor.x += float(fishing->x);
    actor.y += float(fishing->y);
  }
  if (game.owSprites) actor.graphicsId = game.owSprites->playerGraphicsId();
  constexpr int ORDINARY = 2;  // the priority that follows from the elevation
  // Priority 1 puts the avatar in the `over` list, in front of the overhead layer, whatever its
  // elevation. A fixed priority, set further down, overrides this.
  if (avatar.jumping || avatar.surfHopping || field_.warp->isEscalatorActive() || field_.fixtures->escalatorActive())
    actor.priority = 1;
  else if (avatar.oamPriority != ORDINARY)
    actor.priority = avatar.oamPriority;
  if (avatar.fixedPriority) {
    actor.fixedPriority = true;
    actor.priority = avatar.fixedPriority;
    actor.subpriority = avatar.subpriority;
  }
}

// Actors that mods place in `fieldActors`.
void FieldView::addModActors() {
  const Value rows = field_.game.get("fieldActors");
  if (!rows.isTable()) return;
  for (const auto& [n, row] : *rows.table()) {
    auto px = [&row = row](const char* side) {
      constexpr double FAR = 1e6;
      // The comparison also fails for a NaN, so a broken position becomes 0 and never reaches the
      // conversion to int in `DrawOrder::sort`.
      const double at = row[side].number();
      return float(std::abs(at) < FAR ? at : 0);
    };
    FieldActor& actor = picture_->actors.emplace_back();
    actor.kind = FieldActor::Kind::Mod;
    actor.index = row["i"].whole();
    actor.x = px("x");
    actor.y = px("y");
    actor.elevation = row["elevation"].whole(3);
    actor.graphicsId = row["graphicsId"].whole(-1);
    actor.walkPhase = row["walkPhase"].whole();
    if (const Direction* facing = directionOf(row["facing"].text())) actor.facing = facing->name;
  }
}

// Visible people of the neighbouring maps.
void FieldView::addNeighbourPeople(const Frame& frame) {
  // `inside` tests a single point per actor, so the view is widened by 64 px for pictures that
  // reach in from outside.
  constexpr int MARGIN = 64, FIRST = 10001, NEVER_SEEN = 0x4C;
  const float left = frame.camX - MARGIN, top = frame.camY - MARGIN;
  const float right = frame.camX + float(frame.w) + MARGIN, bottom = frame.camY + float(frame.h) + MARGIN;
  auto inside = [&](float x, float y) { return x > left && x < right && y > top && y < bottom; };
  int index = FIRST;
  const Game& game = field_.game;
  for (const MapState::Placed& map : *game.map.world) {
    const Cell size = Connections::sizeOf(*map.def), corner{map.ox, map.oy};
    const float x = float(map.ox * CELL), y = float(map.oy * CELL);
    // Skips a map whose whole area lies outside the widened view, before any of its people are
    // looked at.
    if (x + float(size.x * CELL) <= left || x >= right || y + float(size.y * CELL) <= top || y >= bottom) continue;
    // Once a map has a pool, its people come from there alone. Even an empty pool ends the work
    // for this map, so nobody appears a second time at a starting position.
    if (const auto* pool = field_.ghosts->forDraw(map.id)) {
      for (const Ref<ObjectEvent>& object : *pool)
        if (inside(float(object->px) + x, float(object->py) + y)) addObject(*object, corner, index++);
      continue;
    }
    if (!map.def->objects || !game.space) continue;  // no pool yet: drawn at their starting positions
    for (const auto& [n, row] : *map.def->objects) {
      const float atX = float(row["x"].whole() * CELL) + x, atY = float(row["y"].whole() * CELL) + y;
      const Value look = game.space->resolveObjectGraphicsId(row);
      // These rows have no live object, so the checks that `addObject` makes on its flags are
      // replaced by a test of the row itself.
      if (!look.isNumber() || row["movementType"] == NEVER_SEEN || !inside(atX, atY) || !game.space->objectVisible(row)) continue;
      FieldActor& actor = picture_->actors.emplace_back();
      actor.index = index++;
      actor.x = atX;
      actor.y = atY;
      actor.graphicsId = look.whole();
      if (const Direction* facing = directionOf(row["facing"].text())) actor.facing = facing->name;
    }
  }
}

// --- drawing actors

void FieldView::drawActors(const Frame& frame, const std::vector<DrawOrder::Place>& order) {
  for (const DrawOrder::Place& place : order) drawActor(frame, picture_->actors[place.actor]);
  frame.graphics.setColor({});
}

void FieldView::drawActor(const Frame& frame, const FieldActor& actor) {
  host::Graphics& graphics = frame.graphics;
  graphics.setColor({});
  std::optional<host::Saved> saved;
  const auto* stand = frame.shot && frame.shot->stand ? &frame.shot->stand : nullptr;
  if (frame.upright() || stand) {  // on a tilted world the feet stay on their point of the ground
    // The feet are the middle of the cell's bottom edge, relative to the view.
    const float footX = actor.x - frame.camX + CELL / 2.f, footY = actor.y - frame.camY + CELL;
    const auto [x, y] =
        stand ? (*stand)(actor, footX, footY) : frame.pass.world->tilt.groundPoint(footX, footY, float(frame.w), float(frame.h));
    // `saved` is declared outside this block so that the shift lasts until the method returns,
    // whichever way the actor is drawn.
    saved.emplace(graphics);
    // Moves the picture without scaling it: feet at (100, 80) that belong at (110, 70) shift
    // everything by (10, −10).
    graphics.translate(x - footX, y - footY);
  }
  if (actor.draw) return actor.draw(frame.camX, frame.camY);
  if (drawSprite(frame, actor) || drawModCharacter(frame, actor)) return;
  const bool player = actor.kind == FieldActor::Kind::Player;
  // The last resort when neither way of drawing has a picture: a red block for the player, a blue
  // one for others.
  graphics.setColor(player ? host::Color{.95f, .25f, .25f, 1} : host::Color{.3f, .55f, .95f, 1});
  graphics.rectangle(true, {actor.x - frame.camX + 4, actor.y - frame.camY + 2, 8, 12});
  graphics.setColor({});
}

bool FieldView::drawSprite(const Frame& frame, const FieldActor& actor) {
  OwSprites* sprites = field_.game.owSprites;
  if (!sprites || actor.graphicsId < 0) return false;
  const OwSprites::PoseOptions options{.frame = actor.frame,
                                       .running = actor.running,
                                       .bow = actor.bow,
                                       .fieldMoveFrame = actor.fieldMoveFrame,
                                       .fishFrame = actor.fishFrame,
                                       .alpha = actor.alpha};
  // Called a second time for the mask, so that its outline matches the visible pose exactly.
  auto draw = [&] {
    return sprites->draw(frame.graphics, actor.graphicsId, actor.x, actor.y, frame.camX, frame.camY, actor.facing, actor.walkPhase,
                         actor.stepFlip, options);
  };
  // The mask below reads the sprite's palette slot through `getDraw`, so it is only written after
  // a successful draw.
  if (!draw()) return false;
  if (Weather& weather = *field_.weatherService; weather.maskActive() && !frame.shot)
    weather.writeActorMask(frame.graphics, weather.actorMaskCode(sprites->getDraw(actor.graphicsId)->paletteSlot), [&] { draw(); });
  return true;
}

bool FieldView::drawModCharacter(const Frame& frame, const FieldActor& actor) {
  Game& game = field_.game;
  const ObjectEvent* object = actor.object.get();
  // Only `addObject` sets `object` among the methods here that add actors, so the player and the
  // actors of `fieldActors` stop at this point.
  if (!object || !game.ui) return false;
  const Value sprite = object->sprite.isText() ? object->sprite : object->def["sprite"];
  if (!sprite.isText() || sprite.text().empty()) return false;
  Picture::Named& named = picture_->named;
  // Renderers are kept by sprite name until `invalidate` drops them. A name without an image isn't
  // remembered and is looked up again at the next draw.
  auto known = named.renderers.find(sprite.text());
  if (known == named.renderers.end()) {
    const Value all = game.data->get("gen2Sprites").isTable() ? game.data->get("gen2Sprites") : game.data->get("sprites");
    const Value row = all[sprite.text()];
    if (!row["image"].isText()) return false;
    // One set of sheets serves all the renderers. Each is handed a reference to it, so the set has
    // to exist first and be dropped only together with them.
    if (!named.sheets) named.sheets = std::make_unique<render::ObjectSheets>(game.ui->assets);
    auto made =
        std::make_unique<render::SpriteRenderer>(game.ui->assets, *named.sheets, table({{"image", row["image"]}, {"gbaArt", true}}));
    known = named.renderers.emplace(std::string(sprite.text()), std::move(made)).first;
  }
  known->second->draw(frame.graphics, actor.x, actor.y, frame.camX, frame.camY, actor.facing, actor.walkPhase, actor.stepFlip);
  return true;
}

}  // namespace gen3
