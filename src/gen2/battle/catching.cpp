/*
 * Decides whether a thrown ball catches, by comparing a rate of 1 to 255 with a random byte.
 * Catching::rate builds that rate from the hit points, the ball's record and the status bonus; the
 * record comes from the game's data, or from BALLS if there is none. Catching::attempt lets a
 * CatchRate hook decide if one is wanted, with the built-in decision for it to call, then marks
 * the battle and sends the event. One CatchOptions object goes through all these steps, so changes
 * made to it on the way count in the later ones. The last two functions settle what is recorded
 * about the place of the catch.
 */
#include "gen2/battle/catching.hpp"

#include <cmath>
#include <limits>

#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_maps.hpp"
#include "creatures/record_of.hpp"

namespace gen2 {

using creatures::recordOf;
using events::Event;
using events::Hook;

FIELDS(CatchOptions, ball, maxHp, hp, catchRate, status, fixBugs, weight, level, playerLevel, species, playerSpecies, gender, playerGender,
       evolveItem, fishing, fleeing, random, dez, def, battle, data, save, timeOfDay, landmark, map, backupMap, bugContest)

// --- balls with a specialty

int Catching::heavyBallBoost(int weight) {
  static constexpr int BOOSTS[] = {-20, 0, 20, 30};
  // Half the weight less a sixteenth and a thirty-second of that half is about 0.453 of it, which
  // turns pounds into kilograms. 8800 gives 4400 - 275 - 137 = 3988, a high byte of 15, and 15 / 4
  // = 3 picks the boost of 30.
  const int half = std::max(0, weight) / 2, part = half / 16, k = (half - part - part / 2) / 256;  // the high byte of its kilograms
  return k / 4 < int(std::size(BOOSTS)) ? BOOSTS[k / 4] : 40;
}

// The boost is added, not multiplied, so a low rate could drop below 1 without the limit: 3 - 20
// becomes 1. An unknown weight leaves the rate alone.
static int heavyBall(int rate, const CatchOptions& o) { return o.weight ? std::max(1, rate + Catching::heavyBallBoost(*o.weight)) : rate; }

static int levelBall(int rate, const CatchOptions& o) {
  if (!o.level || !o.playerLevel) return rate;
  // Each test passed doubles the rate once more. Level 10 against 45 is below 45, 22 and 11, so
  // the rate grows eightfold; equal levels change nothing.
  for (int part : {1, 2, 4})
    if (*o.level < *o.playerLevel / part) rate *= 2;
  return std::min(255, rate);
}

static int lureBall(int rate, const CatchOptions& o) { return o.fishing ? std::min(255, rate * 3) : rate; }

// The cartridge checks only the first three species of its list.
static bool fastBallKnows(const CatchOptions& o) {
  const Value known = o.data ? o.data->get("gen2Constants")["flee"]["sometimes"] : Value();
  for (int i = 1; i <= 3; ++i)
    if (!o.species.empty() && known[i] == o.species) return true;
  return false;
}
// With `fixBugs` the caller's `fleeing` decides and the list of species isn't read.
static int fastBall(int rate, const CatchOptions& o) { return (o.fixBugs ? o.fleeing : fastBallKnows(o)) ? std::min(255, rate * 4) : rate; }

// A fault of the cartridge: it asks for an item by which no species evolves.
static int moonBall(int rate, const CatchOptions& o) {
  return o.evolveItem == (o.fixBugs ? items::MOON_STONE : items::BURN_HEAL) ? std::min(255, rate * 4) : rate;
}

// The cartridge mixed up the genders: the ball works on creatures of the same one.
static int loveBall(int rate, const CatchOptions& o) {
  auto known = [](const std::optional<std::string>& gender) { return gender && *gender != "unknown"; };
  if (o.species.empty() || o.species != o.playerSpecies || !known(o.gender) || !known(o.playerGender)) return rate;
  // Comparing with `fixBugs` turns the test round: without it equal genders get the factor 8, with
  // it different ones do.
  return (*o.gender == *o.playerGender) != o.fixBugs ? std::min(255, rate * 8) : rate;
}

namespace {
struct Ball {
  std::string_view id;
  double multiplier = 0;  // 0: `specialty` decides
  int (*specialty)(int rate, const CatchOptions&) = nullptr;
  bool flicker = false;
  int catchHappiness = 0;
};
}  // namespace

// A mark rather than a factor: Catching::rate looks for it before it does any arithmetic.
static constexpr double SURE = std::numeric_limits<double>::infinity();
static constexpr Ball BALLS[] = {
    {.id = items::MASTER_BALL, .multiplier = SURE, .flicker = true},
    {.id = items::ULTRA_BALL, .multiplier = 2, .flicker = true},
    {.id = items::GREAT_BALL, .multiplier = 1.5},
    {.id = items::KIV_BALL, .multiplier = 1},
    {.id = items::SAFARI_BALL, .multiplier = 1.5},
    {.id = items::PARK_BALL, .multiplier = 1.5},
    {.id = items::FRIEND_BALL, .multiplier = 1, .catchHappiness = 200},
    {.id = items::HEAVY_BALL, .specialty = heavyBall},
    {.id = items::LEVEL_BALL, .specialty = levelBall},
    {.id = items::LURE_BALL, .specialty = lureBall},
    {.id = items::FAST_BALL, .specialty = fastBall},
    {.id = items::MOON_BALL, .specialty = moonBall},
    {.id = items::LOVE_BALL, .specialty = loveBall},
};

static Value recordOfBall(const Ball& ball) {
  auto record = table({{"randMax", ball.multiplier == SURE ? 0 : 255}});
  if (ball.multiplier == SURE) record->set("autoCatch", true);
  // A multiplier of 0 is left out, because `ballRate` prefers any number it finds here and would
  // never reach `specialty`.
  if (ball.multiplier > 0) record->set("multiplier", ball.multiplier);
  if (ball.flicker) record->set("flicker", true);
  if (ball.catchHappiness) record->set("catchHappiness", ball.catchHappiness);
  if (auto rule = ball.specialty)
    record->set("specialty", function([rule](Args a) {
                  // A mod may call this without proper options. The defaults then apply, and with
                  // them every specialty returns the rate unchanged.
                  Ref<CatchOptions> options = recordOf<CatchOptions>(argument(a, 1));
                  return Results(rule(argument(a, 0).whole(), options ? *options : CatchOptions()));
                }));
  return record;
}

void Catching::registerInto(const Register& add) {
  for (const Ball& ball : BALLS) add(ball.id, recordOfBall(ball));
}

Value Catching::recordFor(const Value& data, std::string_view ball) {
  // The game's data comes first, so that a changed or added ball replaces the built-in one.
  if (Value merged = data["gen2Balls"][ball]; !merged.isNone()) return merged;
  for (const Ball& known : BALLS)
    if (known.id == ball) return recordOfBall(known);
  return {};
}

// --- the odds

static int ballRate(Game& game, const Ref<CatchOptions>& options, const Value& ball) {
  int rate = options->catchRate;
  // The multiplier wins if a record has both. The product is rounded down: 45 * 1.5 gives 67.
  if (ball["multiplier"].isNumber()) return int(std::clamp(std::floor(rate * ball["multiplier"].number()), 1.0, 255.0));
  if (ball["specialty"].isFunction()) {
    const Value arguments[] = {rate, options};
    // If the call gives no answer, the species' plain rate stays.
    if (auto answer = game.runtime.run(ball["specialty"], arguments)) rate = (*answer)[0].whole(rate);
  }
  return std::clamp(rate, 1, 255);
}

Catching::Rate Catching::rate(Game& game, const Ref<CatchOptions>& options) {
  // Filled in before `ballRate` runs, as the fast ball's rule reads its list from here. The
  // caller's object keeps the value.
  if (!options->data) options->data = game.data;
  const CatchOptions& o = *options;
  const Value ball = recordFor(game.data, o.ball);
  if (ball["autoCatch"].truthy() || ball["multiplier"].number() == SURE) return {255, true};
  const int maxHp = std::clamp(o.maxHp.value_or(1), 1, 65535);
  // Full hit points leave a third of the rate, and fewer leave more. With 30 of 60 and a rate of
  // 45, most is 180 and left 60, so 120 * 45 / 180 = 30.
  int most = 3 * maxHp, left = 2 * std::clamp(o.hp.value_or(maxHp), 0, maxHp);
  if (most >= 256) {
    most /= 4;
    if (!o.fixBugs) most &= 255;  // the handheld keeps a byte of it
    left = std::max(1, left / 4);
  }
  // The mask can leave 0, as with 342 hit points (1026 / 4 = 256), and the next line divides by
  // this.
  most = std::max(1, most);
  // After the mask `left` can be larger than `most`; the lower limit turns the negative result
  // into 1.
  const int rate = std::max(1, (most - left) * ballRate(game, options, ball) / most);
  const Value status = statusRecordFor(game.data, o.status);
  const Value meant = o.fixBugs ? status["catchBonusIntended"] : Value();
  // The status bonus is added after the hit points and the ball have been counted, so neither of
  // them scales it.
  return {std::clamp(rate + (meant.isNone() ? status["catchBonus"] : meant).whole(), 1, 255)};
}

std::optional<double> Catching::chance(Game& game, const Ref<CatchOptions>& options) {
  if (game.runtime.wantsHook(Hook::CatchRate)) return {};
  const Rate odds = rate(game, options);
  // 255 counts as 100 percent because `decide` accepts it without a draw. Below that the chance is
  // out of 256: a rate of 64 gives 25 percent.
  return odds.certain || odds.rate >= 255 ? 100 : odds.rate * 100 / 256.0;
}

// --- the throw

static Catching::Throw decide(Game& game, const Ref<CatchOptions>& options) {
  const Catching::Rate odds = Catching::rate(game, options);
  // Returns before the draw, so a sure catch doesn't advance the random sequence.
  if (odds.certain || odds.rate >= 255) return {true, odds.rate};
  Random& random = options->random ? *options->random : game.services.chance;
  return {random.draw(0, 255) < odds.rate, odds.rate};
}

static Catching::Throw askMods(Game& game, const Ref<CatchOptions>& options) {
  const Value arguments[] = {options->ball, options->dez, options->def, options};
  auto builtIn = [&](Args a) {
    Ref<CatchOptions> given = recordOf<CatchOptions>(argument(a, 3));
    // The hook may pass on an options object of its own; anything else falls back to the one of
    // this throw.
    const Catching::Throw thrown = decide(game, given ? given : options);
    return Results(thrown.caught, thrown.rate);
  };
  const Results answer = game.runtime.call(Hook::CatchRate, builtIn, arguments);
  // The answer comes from a mod, so the rate is brought back to 1 to 255, and a missing one counts
  // as 1.
  return {answer[0].truthy(), std::clamp(answer[1].whole(1), 1, 255)};
}

Catching::Throw Catching::attempt(Game& game, const Ref<CatchOptions>& options) {
  const Throw thrown = game.runtime.wantsHook(Hook::CatchRate) ? askMods(game, options) : decide(game, options);
  // Done before the event is sent, so its listeners find the catch already entered in the battle.
  if (thrown.caught && options->battle) gen2::caught(*options->battle, options->dez);
  if (game.runtime.wants(Event::BattleBallThrown))
    game.runtime.emit(Event::BattleBallThrown, table({{"battle", options->battle},
                                                      {"ball", options->ball},
                                                      {"caught", thrown.caught},
                                                      {"rate", thrown.rate},
                                                      {"dez", options->dez},
                                                      {"species", options->species}}));
  return thrown;
}

// --- the place of the catch

int Catching::caughtLandmark(const Game& game, const CatchOptions& o) {
  const Value data = game.data;
  // The contest comes before a landmark given by the caller, and that one before the map's own.
  if (o.bugContest) return data["gen2Landmarks"]["landmarks"][landmarks::LANDMARK_CONTEST_PARK]["index"].whole(landmarks::CONTEST_PARK);
  if (o.landmark) return *o.landmark;
  const bool upstairs = o.map == maps::KIVCENTER_2F && !o.backupMap.empty();
  return data["gen2Maps"][upstairs ? o.backupMap : o.map]["landmark"].whole();
}

void Catching::stampCaughtData(Game& game, Dez& dez, const CatchOptions& o) {
  if (!Dez::hasCaughtData(game.services.versions.active())) return;
  // The options' save is preferred to the game's, so the gender comes from the same save the
  // caller works on.
  const Value player = (o.save ? o.save : game.save)->get("player");
  Dez::setCaughtData(dez, {o.timeOfDay, player["gender"], o.level.value_or(dez.level), caughtLandmark(game, o)});
}

}  // namespace gen2
