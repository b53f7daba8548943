/*
 * Loads sprite sheets from the cache on demand and plays their animations. `load` finds a sheet's
 * row in the list, turns its commands into `EffectAnimation`s and has `read` make the image;
 * results are kept by name, failures included. `EffectAnim` then runs on its own: `enter` goes
 * through commands up to a frame and `tick` counts that frame down. It shares ownership of its
 * commands, so it can go on after `invalidate` has dropped the sheets.
 */
#include "gen3/field/effect_sheets.hpp"

#include "gen3/session/cache_faults.hpp"
#include "gen3/session/game.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// --- animations

EffectAnim::EffectAnim(EffectAnimation commands, int seek) : commands_(std::move(commands)), at_(size_t(std::max(seek, 0))) { enter(); }

// Runs commands up to the next frame. A list that never reaches one counts as ended.
void EffectAnim::enter() {
  // Bounds the commands run in one go, so that a jump to itself cannot hang the game.
  constexpr int MOST = 64;
  for (int i = 0; i < MOST; ++i) {
    const EffectCommand* now = command();
    if (!now || now->op == EffectCommand::Op::End) break;
    switch (now->op) {
      case EffectCommand::Op::Frame:
        frame = now->number;
        left_ = now->duration;
        hflip = now->hflip;
        vflip = now->vflip;
        return;
      case EffectCommand::Op::Jump:
        // A target past the end makes `command` return null, which ends the animation.
        at_ = size_t(std::max(now->number, 0));
        break;
      case EffectCommand::Op::Loop:
        ++at_;
        if (now->number == 0) {
          loopStart_ = at_;
        } else {
          // Number 0 marks the start of a loop, any other its end. With number 2 the counter goes
          // 2, 1, 0 and the jump is taken twice, so the body plays three times. It is left at −1,
          // ready for the next loop.
          if (loopLeft_ < 0) loopLeft_ = std::max(now->number, 0);
          if (loopLeft_-- > 0) at_ = loopStart_;
        }
        break;
      default:
        ++at_;
    }
  }
  ended = true;
}

void EffectAnim::tick() {
  // `paused` is tested before the countdown, so a pause uses up no time. A frame of duration 3
  // gives way on the third tick.
  if (ended || paused || --left_ > 0) return;
  ++at_;
  enter();
}

// Columns count from 1: name, number, duration, hflip, vflip. A duration is at least 1. An unknown
// name stays `Other`, which `enter` steps over.
static EffectCommand commandFrom(const Value& row) {
  using Op = EffectCommand::Op;
  static constexpr std::pair<std::string_view, Op> OPS[] = {{"frame", Op::Frame}, {"jump", Op::Jump}, {"loop", Op::Loop}, {"end", Op::End}};
  EffectCommand made{
      .number = row[2].whole(), .duration = std::max(row[3].whole(1), 1), .hflip = row[4].is(true), .vflip = row[5].is(true)};
  for (const auto& [name, op] : OPS)
    if (row[1] == name) made.op = op;
  return made;
}

// Lists count from 1 in the table and from 0 in the result, as `EffectSheet::anim` expects. The
// first gap ends a list.
static std::vector<EffectAnimation> animationsFrom(const Value& lists) {
  std::vector<EffectAnimation> made;
  for (int n = 1; lists[n].isTable(); ++n) {
    EffectCommands commands;
    for (int i = 1; lists[n][i].isTable(); ++i) commands.push_back(commandFrom(lists[n][i]));
    made.push_back(std::make_shared<const EffectCommands>(std::move(commands)));
  }
  return made;
}

// --- the sheets of the cartridge

const Table* EffectSheets::manifest() {
  // The flag is set before reading, so a missing list is not looked for again until `invalidate`.
  if (std::exchange(manifestRead_, true)) return manifest_.get();
  manifest_ = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/field_effects/objects.tdat");
  if (manifest_)
    for (const char* part : {"objects", "extras"})  // a sheet of "extras" replaces an object's of the same name
      if (const Table* rows = manifest_->get(part).table())
        for (const auto& [n, row] : *rows)
          if (row["name"].isText()) entries_[std::string(row["name"].text())] = row;
  return manifest_.get();
}

bool EffectSheets::known() { return manifest() != nullptr; }
bool EffectSheets::dunmere() { return known() && manifest_->get("family") == "dunmere"; }

// Needs a loaded manifest, so callers check `known` first. An alias is followed once, not through
// a chain.
Value EffectSheets::entry(std::string_view name) {
  const Value other = manifest_->get("aliases")[name];
  const auto row = entries_.find(other.isText() ? other.text() : name);
  return row == entries_.end() ? Value() : row->second;
}

std::string_view EffectSheets::nameAt(int index, std::string_view otherwise) {
  if (const Table* rows = known() ? manifest_->get("objects").table() : nullptr)
    for (const auto& [n, row] : *rows)
      if (row["index"] == index && row["name"].isText()) return row["name"].text();
  return otherwise;
}

std::unique_ptr<EffectSheet> EffectSheets::read(const std::string& file, const Size& size) const {
  constexpr int MOST = 4096;  // px of a side that every graphics card supports
  // Frames are stacked downwards, so height times frames is limited too: at 32 px, 128 frames fit.
  // The product is taken in 64 bits so that it cannot overflow.
  if (size.w <= 0 || size.h <= 0 || size.frames <= 0 || size.w > MOST || int64_t(size.h) * size.frames > MOST) return nullptr;
  const std::string path = game_.cache.paths.CACHE_ROOT + "/field_effects/" + file;
  const std::optional<std::string> bytes = game_.cache.read(path);
  if (!bytes) return nullptr;
  const auto pixels = host::ImageData::raw(size.w, size.h * size.frames, *bytes);
  if (!pixels) {
    reportCacheFault(path, "is damaged");
    return nullptr;
  }
  auto sheet = std::make_unique<EffectSheet>();
  sheet->w = size.w;
  sheet->h = size.h;
  sheet->frames = size.frames;
  // Without graphics the sheet is still returned, with its sizes but no image.
  if (game_.renderer && game_.renderer->graphics) sheet->image = game_.renderer->graphics->newImage(*pixels);
  return sheet;
}

const EffectSheet* EffectSheets::load(std::string_view name, Size size) {
  if (const auto loaded = sheets_.find(name); loaded != sheets_.end()) return loaded->second.get();
  std::string file = std::string(name) + ".rgba";
  std::vector<EffectAnimation> anims;
  if (known()) {
    const Value row = entry(name);
    // Once there is a list, it overrides the caller's size. A row without a picture gives size 0,
    // which `read` refuses, and the null is remembered.
    size = row["rgba"].isText() ? Size{row["fw"].whole(), row["fh"].whole(), row["frames"].whole()} : Size();
    file = row["rgba"].text();
    anims = animationsFrom(row["anims"]);
  } else if (!size.w || !size.h || !size.frames) {
    return nullptr;  // not cached: another caller may know the size
  }
  std::unique_ptr<EffectSheet> sheet = read(file, size);
  if (sheet) sheet->anims = std::move(anims);
  return (sheets_[std::string(name)] = std::move(sheet)).get();
}

const Table* EffectSheets::personLooks() {
  if (!std::exchange(personLooksRead_, true))
    personLooks_ = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/field_fc/manifest.tdat");
  return personLooks_.get();
}

void EffectSheets::invalidate() {
  manifest_ = personLooks_ = nullptr;
  manifestRead_ = personLooksRead_ = false;
  entries_.clear();
  sheets_.clear();
}

void drawFlipped(host::Graphics& graphics, const Ref<host::Image>& image, const host::Quad& quad, float x, float y, bool hflip,
                 bool vflip) {
  if (!image) return;
  // A negative scale draws backwards from the origin, so the origin moves to the far edge: at x 10
  // with width 16 it starts at 26 and fills 10 to 26.
  graphics.draw(image, quad, hflip ? x + quad.w : x, vflip ? y + quad.h : y, {.sx = hflip ? -1.f : 1.f, .sy = vflip ? -1.f : 1.f});
}

}  // namespace gen3
