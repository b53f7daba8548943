/*
 * Turns the state of a running animation into one picture of 160 × 144 pixels. `step` advances the
 * runner; `compose` then fetches what it lacks from the stage's callbacks, puts battlers and boxes
 * on a plane, scrolls and recolours that line by line, and paints the sprites over it. Dots carry
 * a shade from 0 to 3 and their owner, so palette effects can change the shade first and look up
 * the colour afterwards. `start` has to come before `strobe`, which uses the runner unasked.
 */
#include "gen2/battle/anim_view.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace gen2 {
namespace {

constexpr int WIDTH = 160, HEIGHT = 144;
constexpr int LONGEST = 1800;                    // steps; a longer script is ended
constexpr int PIC_SIZES[] = {6, 4, 2, 7, 5, 3};  // tiles a side
constexpr const render::Palette& GREYS = render::PaletteFX::GRAYS;

host::Pixel pixelOf(render::Rgb c) { return {c.r, c.g, c.b, 255}; }

// From 0 for the lightest to 3 for the darkest, rounded to the nearest: 255 gives 0 and 170 gives
// 1. Green weighs most.
int greyOf(host::Pixel p) { return 3 - ((p.r * 2 + p.g * 5 + p.b) / 8 * 3 + 127) / 255; }

// A palette holds two bits for each colour, the lowest for colour 0. 0xe4 leaves all four as they
// are, 0x1b reverses them.
constexpr int shade(uint8_t palette, int color) { return palette >> 2 * color & 3; }

}  // namespace

// Pixels that match one of the four greys exactly take the owner's colours. Others keep their own
// colour, and the nearest grey serves only as their shade.
AnimView::Dot AnimView::dotOf(host::Pixel pixel, uint8_t owner, const render::Palette& colors) {
  if (pixel.a < 128) return {};
  int color = greyOf(pixel);
  return {uint8_t(color), owner, false, pixel == pixelOf(GREYS[color]) ? pixelOf(colors[color]) : pixel};
}

void AnimView::start(AnimOptions options, AnimStage stage) {
  stage_ = std::move(stage);
  // `options` is moved away below, so the graphics and the script have to be read first.
  gfx_ = options.data["gfx"];
  const Value script = AnimRunner::scriptForMove(options.data, options.env.animId);
  runner_ = std::make_unique<AnimRunner>(std::move(options));
  runner_->start(script);
  // Counts the entries of the runner's `loaded` that are already copied to `tiles_`; the new
  // runner's list is empty, so this starts over with it.
  laid_ = 0;
  tiles_ = {};
  sheets_.clear();
  spriteColors_.clear();
  battlers_ = {};
  boxes_.clear();  // taken only when a picture is needed
}

void AnimView::strobe() { runner_->bg.queue("BATTLE_BG_EFFECT_CYCLE_OBPALS_GRAY_AND_YELLOW", 0, 2, 0); }

bool AnimView::step() {
  if (!running()) return false;
  auto goesOn = guard([this] { return runner_->step(); });
  // A last frame is passed on even at the limit. Only an error, or a script that still goes on in
  // step 1800, gets past this line.
  if (goesOn && (!*goesOn || runner_->frames < LONGEST)) return *goesOn;
  runner_->stopped = true;
  runner_->objects.clearOam();
  const std::string& id = runner_->env.animId;
  // The insertion succeeds once for each animation, so repeated failures do not fill the log.
  if (failed_.insert(id).second) Logger::warn("battle animation %s: %s", id, goesOn ? "it never ends" : goesOn.error());
  return false;
}

const host::ImageData& AnimView::compose() {
  if (!runner_) return picture_;
  if (boxes_.empty()) {
    boxes_.reserve(size_t(WIDTH) * HEIGHT);
    const host::ImageData boxes = stage_.boxes ? stage_.boxes() : host::ImageData();
    for (int y = 0; y < HEIGHT; ++y)
      for (int x = 0; x < WIDTH; ++x) boxes_.push_back(dotOf(boxes.at(x, y), BOXES, GREYS));
    behind_.resize(boxes_.size());
    takePicture(true);
    takePicture(false);
  }
  // An override set by the script since the last picture shows up here as a difference and has the
  // battler taken again.
  for (bool player : {true, false})
    if (battlers_.of(player).shown != runner_->picOverride.of(player)) takePicture(player);
  // Has to follow the pictures, because rows of a battler are copied from its dots.
  loadNewSheets();

  plane_.assign(boxes_.size(), {});
  // The enemy comes first, so that the player covers it and the boxes cover both.
  paintBattler(false);
  paintBattler(true);
  for (size_t i = 0; i < boxes_.size(); ++i)
    if (!boxes_[i].clear) plane_[i] = boxes_[i];
  for (int y = 0; y < HEIGHT; ++y) paintLine(y);
  // Needs the lines finished: they fill `behind_`, which decides where sprites with priority show.
  paintSprites();
  return picture_;
}

// Smaller front pictures stand at the bottom of their place, in its middle.
void AnimView::takePicture(bool player) {
  Battler& battler = battlers_.of(player);
  const Place place = placeOf(player);
  battler.shown = runner_->picOverride.of(player);
  // Emptied first, so a picture that is missing leaves a clear place and not the previous one.
  battler.dots.assign(size_t(place.size) * place.size, {});
  auto picture = stage_.picture ? stage_.picture(player, battler.shown) : std::nullopt;
  if (!picture) return;
  // Whole tiles only: in a place 7 tiles wide, pictures of 5 and of 6 tiles both start one tile
  // in.
  const int left = (place.size / 8 - picture->width() / 8 + 1) / 2 * 8, top = place.size - picture->height();
  for (int y = 0; y < place.size; ++y)
    for (int x = 0; x < place.size; ++x)
      battler.dots[y * place.size + x] = dotOf(picture->at(x - left, y - top), player ? PLAYER : ENEMY, stage_.colors.of(player));
}

const std::optional<host::ImageData>& AnimView::sheet(const Value& name) {
  for (const auto& [known, image] : sheets_)
    if (known == name) return image;
  // A missing sheet is remembered, too, so the stage is asked once for each name.
  return sheets_.emplace_back(name, stage_.sheet ? stage_.sheet(valueAt(gfx_, name)["image"].text()) : std::nullopt).second;
}

void AnimView::loadNewSheets() {
  for (; laid_ < runner_->loaded.size(); ++laid_) {
    const AnimRunner::Sheet& sheet = runner_->loaded[laid_];
    // Tiles beyond the end of `tiles_` are cut off.
    const int last = std::min<int>(sheet.tile + sheet.tiles, int(tiles_.size()));
    auto lay = [&](int columns, auto colorAt) {
      for (int tile = sheet.tile; tile < last; ++tile)
        for (int i = 0; i < 64; ++i) {
          int n = tile - sheet.tile;
          // Tiles are numbered row by row: in a sheet of 16 columns, number 18 is read from x 16,
          // y 8.
          tiles_[tile][i] = colorAt(n % columns * 8 + i % 8, n / columns * 8 + i / 8);
        }
    };
    if (sheet.battler != AnimRunner::Sheet::None) {  // the player's head, the enemy's feet
      const bool player = sheet.battler == AnimRunner::Sheet::Player;
      const int size = placeOf(player).size, from = player ? 0 : size - 8 * sheet.rows;
      const std::vector<Dot>& dots = battlers_.of(player).dots;
      lay(size / 8, [&](int x, int y) { return dots[(from + y) * size + x].color; });
    } else if (const auto& image = this->sheet(sheet.gfx)) {
      lay(std::max(1, image->width() / 8), [&](int x, int y) { return dotOf(image->at(x, y), BOXES, GREYS).color; });
    }
  }
}

void AnimView::paintBattler(bool player) {
  const BgScreen::Battler& state = runner_->bg.battlers.of(player);
  if (state.hidden) return;
  const Place place = placeOf(player);
  const int size = state.picSize ? PIC_SIZES[*state.picSize] * 8 : place.size;
  // A shrunken picture keeps its middle and its bottom line.
  const int left = place.x + (place.size - size) / 2 + state.slide, top = place.y + place.size - size;
  for (int y = 0; y < size; ++y) {
    const int fromY = y * place.size / size, row = fromY / 8;
    if (state.liftedRows && row >= state.liftedRows->first && row < state.liftedRows->first + state.liftedRows->count) continue;
    // Cut at both sides, as a dot beyond the edge would land in a neighbouring line of the plane.
    for (int x = std::max(0, -left); x < size && left + x < WIDTH; ++x) {
      const Dot& dot = battlers_.of(player).dots[fromY * place.size + x * place.size / size];
      if (!dot.clear) plane_[(top + y) * WIDTH + left + x] = dot;
    }
  }
}

// The background has 256 × 256 pixels; beyond the screen's own it is empty.
void AnimView::paintLine(int y) {
  using Register = BgScreen::Register;
  const BgScreen& bg = runner_->bg;
  // The values line by line replace one register at a time, the one `lcdc` names; the others apply
  // to the whole screen.
  auto value = [&](Register which, uint8_t everywhere) { return bg.lcdc == which ? bg.lyBackup[y] : everywhere; };
  const uint8_t scx = value(Register::Scx, bg.scx), palette = value(Register::Bgp, bg.bgp);
  const int row = uint8_t(y + value(Register::Scy, bg.scy));
  const render::Palette* palettes[] = {&GREYS, &stage_.colors.player, &stage_.colors.enemy};
  // Both arrays are indexed by a dot's owner, so their order must match the owners' numbers.
  const uint8_t shades[] = {NORMAL_PAL, bg.battlers.player.dezShade, bg.battlers.enemy.dezShade};
  const Dot empty;
  for (int x = 0; x < WIDTH; ++x) {
    const int column = uint8_t(x + scx);
    const Dot& dot = row < HEIGHT && column < WIDTH ? plane_[row * WIDTH + column] : empty;
    // The battler's own palette is applied first, the one of the whole background to its result.
    const int shown = shade(palette, shade(shades[dot.owner], dot.color));
    // An unchanged shade keeps the dot's own colour, so pictures with more than four colours
    // survive until an effect touches them.
    picture_.row(y)[x] = shown == dot.color ? dot.own : pixelOf((*palettes[dot.owner])[shown]);
    // The shade before the palettes: fading the background does not change which sprites it hides.
    behind_[y * WIDTH + x] = dot.color;
  }
}

const render::Palette& AnimView::spriteColors(const Value& name) {
  for (const auto& [known, colors] : spriteColors_)
    if (known == name) return colors;
  auto colors = stage_.palette ? stage_.palette(name.text()) : std::nullopt;
  // For the two battlers the stage's colours win over whatever the callback returned.
  if (name == "PAL_BATTLE_OB_PLAYER") colors = stage_.colors.player;
  if (name == "PAL_BATTLE_OB_ENEMY") colors = stage_.colors.enemy;
  return spriteColors_.emplace_back(name, colors.value_or(GREYS)).second;
}

void AnimView::paintSprites() {
  const std::span<OamEntry> sprites = runner_->oam();
  for (size_t i = sprites.size(); i-- > 0;) {  // the first one on top
    const OamEntry& sprite = sprites[i];
    const render::Palette& colors = spriteColors(sprite.palette);
    const uint8_t palette = sprite.attr & OAM_PAL1 ? runner_->bg.obp1 : runner_->bg.obp0;
    for (int dot = 0; dot < 64; ++dot) {
      const int x = sprite.x - 8 + dot % 8, y = sprite.y - 16 + dot / 8;
      if (x < 0 || x >= WIDTH || y < 0 || y >= HEIGHT) continue;
      // In a tile's 64 dots the low three bits are the column and the next three the row. Dot 10,
      // in row 1 and column 2, becomes 13 when flipped sideways and 50 when flipped upright.
      const int color = tiles_[sprite.tile][dot ^ (sprite.attr & OAM_XFLIP ? 7 : 0) ^ (sprite.attr & OAM_YFLIP ? 56 : 0)];
      // Colour 0 of a sprite is clear. With priority it shows only where the background has colour
      // 0.
      if (color == 0 || (sprite.attr & OAM_PRIO && behind_[y * WIDTH + x])) continue;
      picture_.row(y)[x] = pixelOf(colors[shade(palette, color)]);
    }
  }
}

const host::ImageData* AnimView::left() {
  if (!runner_ || running() || runner_->oam().empty()) return nullptr;
  // Called for its side effects, the laid tiles and `behind_`. The picture itself is then emptied,
  // so that only the sprites the animation kept remain on clear ground.
  compose();
  std::ranges::fill(picture_.pixels(), host::Pixel{0, 0, 0, 0});
  paintSprites();
  return &picture_;
}

void AnimView::draw(host::Graphics& graphics) {
  const host::ImageData* picture = running() ? &compose() : left();
  if (!picture) return;
  // The image is made once and gets new pixels afterwards.
  if (image_)
    image_->replace(*picture);
  else
    image_ = graphics.newImage(*picture);
  if (image_) graphics.draw(image_, 0, 0);
}

}  // namespace gen2
