// Wild encounters that the player provokes: fishing, a sweet scent, a smashed rock.
#include "base/logger.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/video/message_box.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

// Rolls for wild Kivvets where the player provokes them and starts the battle through
// `startWildLogged`. Sweet scent and rock smash roll once and are done, while fishing is a small
// state machine kept in `fishing_`. `startFishing` takes the lock, `updateFishing` advances one
// step per call through waiting, dots and bite, and `decideBite` settles the outcome. When its
// message is closed, `stopFishing` gives the lock back before any battle begins.
static std::string fishingLine(const Game& game, std::string_view key) {
  return game.texts.has(key) ? game.texts.plain(key) : std::string();
}

// False: it did not begin; the reason is logged.
static bool startWildLogged(Field& field, const WildEncounter& encounter, std::string_view how) {
  const auto begun = field.battles->startWild(encounter);
  if (!begun) Logger::warn("[game3/field] %s startWild failed: %s", how, begun.error());
  return begun.has_value();
}

// --- sweet scent and rock smash

static bool suppressesSweetScent(int weather) {
  // In these kinds of weather no roll is made and the failure text follows.
  static constexpr int WET[] = {Weather::RAIN,     Weather::SNOW,           Weather::RAIN_THUNDERSTORM,
                                Weather::DOWNPOUR, Weather::FOG_HORIZONTAL, Weather::FOG_DIAGONAL};
  return std::ranges::find(WET, weather) != std::end(WET);
}

// `failText` may be a key or the finished words. A key that the texts lack, recognisable by
// `Text_` or `gText_`, must not appear on screen, so the general line replaces it.
static std::string failureText(const Game& game, const FieldMoveResult& result) {
  if (game.texts.has(result.failKey)) return fishingLine(game, result.failKey);
  if (game.texts.has(result.failText)) return fishingLine(game, result.failText);
  const std::string_view own = result.failText;
  if (!own.empty() && !own.starts_with("Text_") && !own.starts_with("gText_")) return result.failText;
  return FieldMoves::text(game, "NO_SWEET_SCENT_MONS");
}

// The caller must hold the field's lock, because both ways out release it: at once when a battle
// begins, otherwise when the message is closed.
void Field::finishSweetScent(const FieldMoveResult& result) {
  const std::string map = session().map.empty() ? game.map.current : session().map;
  const std::string_view terrain = encounters->terrainAt(game.player->cellX, game.player->cellY);
  if (!suppressesSweetScent(weather()) && !terrain.empty())
    if (const auto encounter = encounters->rollSweetScent(map, terrain); encounter && startWildLogged(*this, *encounter, "sweet scent"))
      return unlock();  // the battle has a lock of its own
  say(failureText(game, result), [this] { unlock(); });
}

// Shows no message and touches no lock; false means that no battle began, whether the roll or the
// start failed.
bool Field::tryRockSmashEncounter() {
  const auto encounter = encounters->rollRocks(session().map);
  return encounter && startWildLogged(*this, *encounter, "rock smash");
}

// --- fishing

static constexpr int WAIT_FRAMES = 60, DOT_FRAMES = 20, MIN_DOTS = 4, MAX_DOTS = 10;

// Takes the word or the digit: "good" and "1" both give 1. Anything else counts as the old rod, 0.
static int rodNumber(std::string_view rod) {
  static constexpr std::string_view RODS[] = {"old", "good", "super"};
  for (int i = 0; i < 3; ++i)
    if (rod == RODS[i] || rod == std::string(1, char('0' + i))) return i;
  return 0;
}

bool Field::startFishing(std::string_view rod) {
  // A second start would take the lock twice, while `stopFishing` releases it once.
  if (fishing_) return false;
  lock();
  game.player->fishing = true;
  fishing_ = Fishing{.rod = rodNumber(rod)};
  return true;
}

// None also while the last message is still open but the rod has been put away, so the avatar is
// drawn normally again.
std::optional<Field::FishingPose> Field::fishingPose() const {
  if (!fishing_ || !game.player->fishing) return {};
  const std::string& facing = game.player->facing;
  const int frame = OwSprites::fishingFrame(facing, fishing_->anim, fishing_->animT).frame;
  const OwSprites::Offset offset = OwSprites::fishingOffset(facing, frame);
  return FishingPose{frame, offset.x, offset.y};
}

void Field::stopFishing() {
  fishing_.reset();
  game.player->fishing = false;
  unlock();
}

// The dots are 12 px apart. Each position is reached in two steps, since the control byte 12 would begin a new page.
static std::string dotsText(int dots) {
  std::string text;
  for (int i = 0; i < dots; ++i) {
    // The second dot moves by 11 and then 1, in place of a single byte 12. The tenth needs 107 and
    // 1, which still fits a signed char.
    if (i) text += {'\xFC', '\x12', char(12 * i - 1), '\xFC', '\x11', '\x01'};
    text += "·";
  }
  return text;
}

void Field::updateFishing() {
  if (!fishing_) return;
  Fishing& state = *fishing_;
  using Step = Fishing::Step;
  ++state.timer;
  ++state.animT;
  // The pose ends with its animation, but `fishing_` and the lock last until the message is
  // closed.
  if (state.step == Step::Result && state.anim == "putaway" && game.player->fishing &&
      OwSprites::fishingFrame(game.player->facing, state.anim, state.animT).ended)
    game.player->fishing = false;
  auto show = [&](const std::string& text) {
    if (!game.messageBox) return;
    game.messageBox->showStay(text, 0);
    game.messageBox->tick();  // shown completely in this frame, or the dots would flicker
  };
  if (state.step == Step::Bite) return decideBite();
  if (state.step == Step::Wait && state.timer >= WAIT_FRAMES) {
    // The remainders 0 to 5 give 4 to 9 dots and 6 to 9 are cut to 10, so ten dots are the most
    // frequent case.
    state.required = std::min(MAX_DOTS, game.rng.Random() % 10 + MIN_DOTS);
    state.dots = state.timer = 0;
    state.step = Step::Dots;
    show("");
  } else if (state.step == Step::Dots && state.timer >= DOT_FRAMES) {
    state.timer = 0;
    // Checked before a dot is added, so the full row stays for another 20 updates: with 4
    // required, the dots come at 20, 40, 60 and 80 and the bite follows at 100.
    if (state.dots >= state.required) {
      state.step = Step::Bite;
      return;
    }
    show(dotsText(++state.dots));
  }
}

void Field::decideBite() {
  Fishing& state = *fishing_;
  state.step = Fishing::Step::Result;
  state.animT = 0;
  // Where nothing can be caught, no random number is drawn; elsewhere the chance is one half.
  const bool bites = encounters->hasFishingMons(session().map) && game.rng.Random() % 2 == 0;
  state.anim = bites ? "hooked" : "putaway";
  // Everything in `state` must be set before this: without a message box, `say` runs the callback
  // at once, and that destroys `fishing_`.
  say(fishingLine(game, bites ? "gText_KivvetOnHook" : "gText_NotEvenANibble"), [this, bites] {
    // Read before `stopFishing` clears it.
    const int rod = fishing_ ? fishing_->rod : 0;
    stopFishing();
    if (bites) tryFishingEncounter(rod);
    if (!game.profile().dunmere()) return;
    const Value caught = bites;
    game.small.dunmere.call("tv", "recordFishingAttempt", "RecordFishingAttemptForTV", {}, Args(&caught, 1));
  });
}

bool Field::tryFishingEncounter(int rod) {
  // Only the Dunmere profile passes on the cell being fished.
  const Cell spot = game.profile().dunmere() ? facingCell() : Cell();
  const auto encounter = encounters->rollFishing(session().map, rod, spot.x, spot.y);
  if (!encounter) return false;
  if (game.profile().dunmere()) {
    const Value species = encounter->species;
    game.small.dunmere.call("tv", "setKivvetAnglerSpecies", "SetKivvetAnglerSpecies", {}, Args(&species, 1));
  }
  return startWildLogged(*this, *encounter, "fishing");
}

}  // namespace gen3
