// The timed run on the cycling road, and the specials about bicycles that scripts call.
#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/field.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

// Times are counted in logic steps, 60 to the second.
static constexpr int SECOND = 60, MINUTE = 3600, MOST_COLLISIONS = 100;

void Bike::beginCyclingRoadChallenge() {
  state.cyclingChallenge = true;
  state.collisions = 0;
  // Only the starting step is stored; nothing has to be counted while the run lasts.
  state.cyclingTimer = field_.game.logicStep;
}

void Bike::resetCyclingRoadChallenge() {
  state.cyclingChallenge = false;
  state.collisions = state.cyclingTimer = 0;
}

// Reads the state without ending the run: cyclingChallenge stays set until
// resetCyclingRoadChallenge.
auto Bike::finishCyclingRoadChallenge() const -> Run { return {field_.game.logicStep - state.cyclingTimer, state.collisions}; }

// `limits` holds the highest value for each score, best score first.
static int scoreFor(int value, std::span<const int> limits) {
  // Limits must ascend. With {0, 3, 9, 19, 99} a value of 4 passes over two limits and scores 3;
  // above 99 it scores 0.
  int score = int(limits.size());
  for (int limit : limits) {
    if (value <= limit) return score;
    --score;
  }
  return 0;
}

auto Bike::cyclingRoadResults(Run run) const -> Results {
  // Each scale gives up to 5 points, so a perfect run scores 10. Whole seconds count: 1250 frames
  // are 20 seconds and score 3.
  static constexpr int COLLISIONS[] = {0, 3, 9, 19, 99}, SECONDS[] = {10, 15, 20, 40, 59};
  auto textOr = [&](std::string_view key, const char* otherwise) {
    return field_.game.texts.has(key) ? field_.game.texts.plain(key) : std::string(otherwise);
  };
  Results results{.score = scoreFor(run.collisions, COLLISIONS) + scoreFor(run.frames / SECOND, SECONDS)};
  results.collisions = run.collisions < MOST_COLLISIONS ? std::to_string(run.collisions) + textOr("gText_SpaceTimes", " times")
                                                        : textOr("gText_99TimesPlus", "99 times +");
  // The remainder becomes hundredths: 1250 frames leave 50, and 50 * 100 / 60 is 83, shown as
  // "20.83". From 3600 frames on a fixed text replaces the number.
  results.time = run.frames < MINUTE ? *base::format("%2d.%02d", run.frames / SECOND, run.frames % SECOND * 100 / SECOND) +
                                           textOr("gText_SpaceSeconds", " seconds")
                                     : textOr("gText_1MinutePlus", "1 minute +");
  return results;
}

// --- the record

namespace {
constexpr std::string_view TIME_LOW = "VAR_CYCLING_ROAD_RECORD_TIME_L", TIME_HIGH = "VAR_CYCLING_ROAD_RECORD_TIME_H",
                           COLLISIONS = "VAR_CYCLING_ROAD_RECORD_COLLISIONS", CHALLENGE = "VAR_CYCLING_CHALLENGE_STATE";

int readVar(const Game& game, std::string_view name) {
  const auto id = game.constantSet().var(name);
  // An edition whose constants lack the variable reads as 0, and writeVar skips it, so callers
  // need no check of their own.
  return id ? game.flags.getVar(Value(game.session), int(*id)) : 0;
}
void writeVar(const Game& game, std::string_view name, int value) {
  if (const auto id = game.constantSet().var(name)) game.flags.setVar(Value(game.session), int(*id), value);
}
// Joins the halves that recordCyclingRoadResults splits at 16 bits: 70000 frames are stored as
// high 1 and low 4464. Zero stands for no record.
int recordTime(const Game& game) { return readVar(game, TIME_LOW) + 0x10000 * readVar(game, TIME_HIGH); }
}  // namespace

void Bike::recordCyclingRoadResults(Run run) {
  const Game& game = field_.game;
  const int record = recordTime(game);
  // Only the time decides. An equal time keeps the old record, and the collisions saved are those
  // of the fastest run, not the fewest ever.
  if (record && record <= run.frames) return;
  writeVar(game, TIME_LOW, run.frames % 0x10000);
  writeVar(game, TIME_HIGH, run.frames / 0x10000);
  writeVar(game, COLLISIONS, run.collisions);
}

// --- for scripts

static void swapRegistered(Game& game) {
  if (!game.session) return;
  const ConstantSet& set = game.constantSet();
  const int mach = int(set.require("items", "ITEM_MACH_BIKE")), acro = int(set.require("items", "ITEM_ACRO_BIKE"));
  Value& item = game.session->registeredItem;
  // The registered item may be a name or a number. Unknown names become 0 and match neither
  // bicycle, so other items stay as they are; a swapped one is written back as a number.
  const int id = item.isText() ? int(set.id("items", item.text()).value_or(0)) : item.whole();
  if (id == mach || id == acro) item = id == mach ? acro : mach;
}

void Bike::installSpecials() {
  Game& game = field_.game;
  // Comes before the early return, so an old run is cleared even when no specials are installed.
  resetCyclingRoadChallenge();
  if (!game.space || !has()) return;
  using Answer = Space::SpecialAnswer;
  // Puts the two texts in the first two script strings and the score in VAR_RESULT. The handlers
  // below copy this lambda, because they outlive the function that declares it.
  auto showResults = [this](ScriptContext& ctx, Run run) {
    Results results = cyclingRoadResults(run);
    ctx.strings[0] = std::move(results.collisions);
    ctx.strings[1] = std::move(results.time);
    field_.game.flags.setVar(field_.game.space->store(), Flags::VAR_RESULT, results.score);
  };
  auto& specials = game.space->specials;
  specials["GetPlayerAvatarBike"] = [this](ScriptContext&) {
    const PlayerState& avatar = *field_.game.player;
    // 0 means not on a bicycle, 1 the acro bike and 2 any other type.
    return Answer{.result = !avatar.biking ? 0 : avatar.bikeType == "acro" ? 1 : 2};
  };
  specials["SwapRegisteredBike"] = [this](ScriptContext&) {
    swapRegistered(field_.game);
    return Answer{};
  };
  specials["Special_BeginCyclingRoadChallenge"] = [this](ScriptContext&) {
    beginCyclingRoadChallenge();
    return Answer{};
  };
  specials["FinishCyclingRoadChallenge"] = [this, showResults](ScriptContext& ctx) {
    // Taken once, so the run shown and the run recorded are the same.
    const Run run = finishCyclingRoadChallenge();
    showResults(ctx, run);
    recordCyclingRoadResults(run);
    return Answer{};
  };
  specials["GetRecordedCyclingRoadResults"] = [this, showResults](ScriptContext& ctx) {
    const int time = recordTime(field_.game);
    // Without a record the strings and the score stay untouched and the script gets 0.
    if (time) showResults(ctx, {time, readVar(field_.game, COLLISIONS)});
    return Answer{.result = time ? 1 : 0};
  };
  specials["UpdateCyclingRoadState"] = [this](ScriptContext&) {
    Game& g = field_.game;
    const std::string entrance = std::string(g.profile().map.enginePrefix) + "CYCLING_ROAD_NORTH_ENTRANCE";
    // Coming through the north entrance leaves the challenge as it is.
    if (g.session->lastUsedWarp && g.session->lastUsedWarp->get("map") == entrance) return Answer{};
    // Only states 2 and 3 are cleaned up: the variable returns to 0, the saved song is dropped and
    // the run is reset.
    if (const int spent = readVar(g, CHALLENGE); spent != 2 && spent != 3) return Answer{};
    writeVar(g, CHALLENGE, 0);
    if (g.audio) g.audio->clearSavedSong();
    resetCyclingRoadChallenge();
    return Answer{};
  };
  specials["SetLegendCityGymCrackedIceMetatiles"] = [](ScriptContext&) { return Answer{}; };  // no edition here has that floor yet
}

}  // namespace gen3
