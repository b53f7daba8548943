/*
 * Captures a settled moment of the game as a data-only record and puts such a record back.
 * `inspect` decides whether the moment is settled, `capture` builds the record, and `validated`
 * checks a given one on a private copy before anything in the game changes. `restore` and `resume`
 * then apply it, capture the game again and compare the two; on a failure they return to the
 * earlier state or to a new title screen. The player's options stay outside the record and are
 * carried over from the running game. `operations` offers the same steps to mods.
 */
#include "gen1/game/checkpoint.hpp"

#include "base/guard.hpp"
#include "base/save_serializer.hpp"
#include "core/option_values.hpp"
#include "gen1/battle/battle_checkpoint.hpp"
#include "save/gen1_validation.hpp"

namespace gen1 {
namespace {

using Refusal = Checkpoint::Refusal;
template <class T = void>
using Outcome = Checkpoint::Outcome<T>;

// The result converts to an `Outcome` of any type, so each function can return it directly.
tl::unexpected<Refusal> refuse(std::string code, std::string message) {
  return tl::unexpected(Refusal{std::move(code), std::move(message)});
}

// A deep copy that can be written to a file and shares nothing with the running game.
Result<Ref<Table>> dataCopy(const Value& value) {
  // A value that cannot be encoded ends here with the serializer's error, and decoding is not
  // tried.
  return SaveSerializer::encode(value).and_then([](const std::string& text) { return SaveSerializer::decode(text); });
}

// Text for comparing two values. What cannot be encoded gives an empty text, so a comparison means
// something only for data that does encode, such as the results of `dataCopy`.
std::string canonical(const Value& value) { return SaveSerializer::encode(value).value_or(""); }

bool isDirection(const Value& facing) { return facing == "up" || facing == "down" || facing == "left" || facing == "right"; }
// 3.0 passes; 3.5 and NaN do not.
bool isWhole(const Value& n) { return n.isNumber() && n.number() == std::floor(n.number()); }
bool isName(const Value& text) { return text.isText() && !text.text().empty(); }

struct Identity {
  Value gameVersion, playthroughId;
};
// Both values come from the save itself, so they describe the playthrough that is running now.
Identity identityOf(const Table& save) { return {save.get("version"), save.get("meta")["playthroughId"]}; }

// While one of these or `emote` is set, something moves on the map.
constexpr Value Overworld::*BUSY[] = {&Overworld::engaging,  &Overworld::teleportOut, &Overworld::dustAnim, &Overworld::cutAnim,
                                      &Overworld::fishPose,  &Overworld::followerHop, &Overworld::healAnim, &Overworld::flyAnim,
                                      &Overworld::flyArrive, &Overworld::flyHidden};

// --- the random source

Value chanceOf(const Owner& game) {
  // A source that throws or has no state gives an empty value, and the record is then made without
  // a random state instead of failing.
  auto state = guard([&] { return game.services.chance.state(); });
  return state && !state->empty() ? Value(table({{"hostkit", *state}})) : Value();
}

// A record without a random state leaves the source as it is. A refused state throws, so that the
// `guard` around the callers treats the whole restore as failed.
void restoreChance(Owner& game, const Value& rng) {
  if (!rng.isNone() && !game.services.chance.restore(rng["hostkit"].text()))
    throw std::runtime_error("checkpoint RNG restore is unavailable");
}

// --- validating a record

std::optional<Refusal> faultOfForm(const Table& record, const Identity& expected) {
  // Checks the shape of the record without looking at the game's data. Missing fields read as
  // empty values and fail the type tests, so no separate test for their presence is needed.
  auto invalid = [](std::string message) { return Refusal{"invalid_checkpoint", std::move(message)}; };
  const Value &identity = record.get("identity"), &save = record.get("save"), &rng = record.get("rng");
  const Value place = record.get("runtime")["overworld"];
  if (!identity["engineVersion"].isText() || !identity["gameVersion"].isText() || !identity["playthroughId"].isText())
    return invalid("Checkpoint identity is missing or corrupt.");
  // Tested before the progress, so that a record from another game or playthrough is reported as
  // that and not as a corrupt one.
  if (!(identity["gameVersion"] == expected.gameVersion)) return Refusal{"wrong_game", "Checkpoint belongs to another game version."};
  if (!(identity["playthroughId"] == expected.playthroughId))
    return Refusal{"wrong_playthrough", "Checkpoint belongs to another playthrough."};
  Value player = save["player"];
  if (!player.isTable() || !place.isTable()) return invalid("Checkpoint progress or runtime data is missing.");
  // The identity is stored twice, and the save's copy is the one the game would go on with.
  // Without this test a matching outer identity could bring in the progress of another
  // playthrough.
  if (!(save["version"] == identity["gameVersion"]) || !(save["meta"]["playthroughId"] == identity["playthroughId"]))
    return invalid("Checkpoint progress identity is inconsistent.");
  // The random state may be missing, but if it is there it must be a text that is not empty.
  if (!rng.isNone() && !isName(rng["hostkit"])) return invalid("Checkpoint RNG state is corrupt.");
  if (!place["map"].isText() || !isWhole(place["x"]) || !isWhole(place["y"]) || !isDirection(place["facing"]) || !place["surfing"].isFlag())
    return invalid("Overworld position is missing or corrupt.");
  // The position too is stored in both progress and runtime. `apply` writes the runtime one over
  // the other, so a disagreement must be refused before that.
  for (const char* key : {"map", "x", "y", "facing"})
    if (!(player[key] == place[key])) return invalid("Progress and runtime position disagree.");
  // Compared as flags, because the progress may lack the field where the runtime holds false.
  if (player["surfing"].truthy() != place["surfing"].truthy()) return invalid("Progress and runtime position disagree.");
  return {};
}

// Relies on `faultOfForm` having passed: the position is read as numbers here without another
// test.
std::optional<Refusal> faultOfContent(const Owner& game, Table& record) {
  Value place = record.get("runtime")["overworld"], map = game.dataset["maps"][place["map"].text()];
  if (!map.isTable()) return Refusal{"invalid_map", "Checkpoint references a map that is unavailable."};
  auto width = core::readNumber(map["width"]), height = core::readNumber(map["height"]);
  double x = place["x"].number(), y = place["y"].number();
  // Sizes in the data count units of two cells: a width of 10 allows x from 0 to 19, and 20 is
  // refused.
  if (!width || !height || x < 0 || y < 0 || x >= 2 * *width || y >= 2 * *height)
    return Refusal{"invalid_position", "Checkpoint position is outside the map."};

  // Nothing is repaired silently: a record that the validator would change is refused.
  const Refusal content{"invalid_content", "Checkpoint references unavailable or invalid game content."};
  // The validator gets the record's own save and can change it, so the text from before shows a
  // change even when the report is empty.
  std::string before = canonical(record.get("save"));
  auto report = guard([&] { return save::validateGen1(*record.get("save").table(), game.data); });
  if (!report || !save::emptyReport(*report) || canonical(record.get("save")) != before) return content;
  // The battle's own validation cannot judge script rows by itself, so it is given a test that
  // accepts them only when `ScriptRunner` finds nothing wrong.
  if (record.get("kind") == "battle")
    return BattleCheckpoint::validate(game, Ref<Table>(&record),
                                      [](const Value& rows) { return ScriptRunner::validate(Script(Ref<Table>(rows.table()))).empty(); });
  // `apply` would ignore a battle in an overworld record, so it is refused instead of being
  // dropped without a word.
  if (!record.get("runtime")["battle"].isNone())
    return Refusal{"invalid_checkpoint", "Overworld checkpoint contains unexpected battle state."};
  return {};
}

// Returns a private copy of the record. The checks may alter what they look at, and the caller may
// still hold the original. Format and kind are tested first, since the later checks assume this
// layout.
Outcome<Ref<Table>> validated(const Owner& game, const Value& record, const Identity& expected) {
  if (!record.isTable()) return refuse("invalid_checkpoint", "Checkpoint root must be a table.");
  if (!(record["format"] == Checkpoint::FORMAT)) return refuse("unsupported_format", "This checkpoint format is not supported.");
  if (!(record["kind"] == "overworld") && !(record["kind"] == "battle"))
    return refuse("unsupported_runtime_kind", "This checkpoint runtime kind is not supported.");
  auto copy = dataCopy(record);
  if (!copy) return refuse("invalid_checkpoint", "Checkpoint is not data-only: " + copy.error());
  // Form comes before content, which reads the fields without testing their types.
  if (auto fault = faultOfForm(**copy, expected)) return tl::unexpected(*fault);
  if (auto fault = faultOfContent(game, **copy)) return tl::unexpected(*fault);
  return *copy;
}

// --- restoring

void apply(Owner& game, Table& record, const Ref<Table>& options) {
  // Copied once more, because the game goes on to change its save while the record must stay as it
  // was for the comparison in `applyAndVerify`.
  auto copy = dataCopy(record.get("save"));
  if (!copy) throw std::runtime_error("checkpoint progress decode failed: " + copy.error());
  Table& save = **copy;
  // `capture` leaves the options out, so the current ones are put in before the game takes over
  // the save.
  save.set("options", options);
  Value place = record.get("runtime")["overworld"];
  for (const char* key : {"map", "x", "y", "facing", "surfing"}) save.child("player").set(key, place[key]);
  // The save goes first: the battle below is rebuilt in the world that it sets up.
  game.restoreCheckpointSave(*copy);
  if (record.get("kind") == "battle") {
    Ref<BattleState> battle = BattleCheckpoint::restore(game, Ref<Table>(&record));
    // Links what follows the battle to the world again. It must succeed before the battle is
    // handed to the game, or the end of the battle would have nothing to return to.
    if (!game.world()->restoreBattleContinuation(battle, battle->checkpointOrigin))
      throw std::runtime_error("battle continuation reconstruction is unavailable");
    game.restoreCheckpointBattle(battle);
  }
  restoreChance(game, record.get("rng"));  // last, since rebuilding the battle draws from it
}

// The path of the first value that is not as expected; empty: they are equal.
std::string difference(const Value& expected, const Value& actual, const std::string& path = "$") {
  // Kinds are compared first, so that below this line both sides are tables or neither is. For a y
  // of 5 against 6 the result is "$.runtime.overworld.y".
  if (expected.kind() != actual.kind()) return path + " (type)";
  if (!expected.isTable()) return expected == actual ? "" : path;
  for (const auto& [key, value] : *expected.table()) {
    std::string below = path + "." + toText(key);
    const Value& other = actual.table()->get(key);
    if (other.isNone()) return below + " (missing)";
    if (std::string found = difference(value, other, below); !found.empty()) return found;
  }
  // The loop above sees only the expected keys; this one finds those that exist on the actual side
  // alone.
  for (const auto& [key, value] : *actual.table())
    if (!expected.table()->has(key)) return path + "." + toText(key) + " (unexpected)";
  return "";
}

// Returns what went wrong; empty: the game now equals the record.
std::string applyAndVerify(Owner& game, Table& record, const Ref<Table>& options, const std::string& verb) {
  // An exception may leave the game partly changed. Undoing that is left to the callers, which is
  // why the reason is returned and not thrown.
  if (auto applied = guard([&] { apply(game, record, options); }); !applied) return applied.error();
  // `capture` inspects the game first, so a restored game that is not settled also counts as a
  // failure.
  auto now = Checkpoint::capture(game);
  if (!now) return verb + " state could not be captured: " + now.error().code;
  Table& fresh = **now;
  // Without a random state in the record there is nothing to compare, so the fresh one is dropped
  // as well.
  if (!record.has("rng")) fresh.set("rng", {});
  fresh.child("identity").set("engineVersion", record.get("identity")["engineVersion"]);  // releases differ: only the content is compared
  const Value expected = Ref<Table>(&record);
  if (canonical(expected) == canonical(*now)) return "";
  // The texts decide; this walk only looks for a place to name. If it finds none, the message
  // blames the encoding.
  std::string where = difference(expected, *now);
  return verb + " state differed at " + (where.empty() ? "canonical encoding" : where);
}

void announce(Owner& game, const Table& record) {
  // The table is built only when someone listens.
  if (game.runtime.wants(events::Event::CheckpointRestored))
    game.runtime.emit(events::Event::CheckpointRestored, table({{"game", Ref<Object>(&game)}, {"kind", record.get("kind")}}));
}

}  // namespace

// Each test makes the next one possible: the save before its version, the world before its map and
// player. The order also decides which reason is reported when several apply.
Checkpoint::Inspection Checkpoint::inspect(Owner& game) {
  auto refused = [](const char* kind, const char* code, const char* message) { return Inspection{kind, Refusal{code, message}}; };
  if (!game.save || !game.save->get("version").isText())
    return refused("unknown", "not_in_playthrough", "A checkpoint requires an identified active playthrough.");
  const Overworld* ow = game.world();
  if (!ow || !ow->map || !ow->player) return refused("unknown", "not_overworld", "Only a settled overworld can be checkpointed.");
  Ref<core::ScreenState> top = game.stack->top();
  auto* battle = dynamic_cast<BattleState*>(top.get());
  const char* kind = battle ? "battle" : "overworld";
  // The top screen must be a battle or the overworld itself, since a record has no place for any
  // other screen.
  if (!battle && top != game.overworld)
    return refused("overworld", "screen_busy", "Close the active menu or screen before creating a checkpoint.");
  // This may write an id into the save. It is needed because a record is tied to its playthrough
  // and refused in any other.
  if (game.services.saves->ensurePlaythroughId(*game.save).empty())
    return refused(kind, "not_in_playthrough", "The active playthrough could not be identified.");
  const bool running = ow->runner && ow->runner->isRunning();
  // Work that is queued but not yet started counts too, since the record would lose it.
  const bool pending = ow->parallelRunners->size() || !ow->pendingScripts.empty() || ow->parallelQueue->size() || !ow->scriptMoves.empty();
  // In a battle a running script is no refusal by itself, because it may be the one that started
  // the battle. `BattleSafety` is told whether that is so and decides.
  if (battle) return {kind, BattleSafety::inspect(game, *battle, {running, pending, running && ow->runner->isCheckpointBattle(*battle)})};
  if (ow->transitioning) return refused("overworld", "transition_busy", "Wait for the map transition to finish.");
  if (running || pending) return refused("overworld", "script_busy", "Wait for the active or queued script to finish.");
  // `BUSY` holds pointers to members, so a new kind of animation only needs an entry there.
  const bool animated = ow->emote || std::any_of(std::begin(BUSY), std::end(BUSY), [&](auto flag) { return (ow->*flag).truthy(); });
  if (animated) return refused("overworld", "animation_busy", "Wait for the overworld animation to finish.");
  // The record knows whole cells only; a step that is half done would be lost or finished wrongly.
  if (ow->player->moving || ow->player->targetX || ow->player->targetY)
    return refused("overworld", "movement_busy", "Wait for movement to settle on a tile.");
  return {"overworld", {}};
}

Outcome<Ref<Table>> Checkpoint::capture(Owner& game) {
  auto state = inspect(game);
  if (state.refusal) return tl::unexpected(*state.refusal);
  Value chance = chanceOf(game);  // before anything else can draw
  auto live = table();
  // This first table still shares its inner tables with the running save; the copy below separates
  // them.
  for (const auto& [key, value] : *game.save)
    if (!(key == "options")) live->set(key, value);
  auto progress = dataCopy(live);
  if (!progress) return refuse("capture_failed", "Progress contains non-serializable runtime data.");
  Overworld& ow = *game.world();
  // The world writes its present state into the copy, so capturing does not alter the running
  // save's progress.
  if (auto written = guard([&] { ow.captureSave(**progress); }); !written)
    return refuse("capture_failed", "Could not synchronize overworld progress: " + written.error());
  // Copied again, so that nothing the world has just written stays shared with it and all of it is
  // known to be plain data.
  progress = dataCopy(*progress);
  if (!progress) return refuse("capture_failed", "Synchronized progress is not data-only: " + progress.error());

  const Actor& player = *ow.player;
  auto runtime = table(
      {{"overworld",
        table({{"map", ow.map->id}, {"x", player.cellX}, {"y", player.cellY}, {"facing", player.facing}, {"surfing", player.surfing}})}});
  if (state.kind == "battle") {
    // The cast holds because `inspect` reports "battle" only when the top screen is a
    // `BattleState`.
    auto battle = BattleCheckpoint::capture(game, static_cast<BattleState&>(*game.stack->top()));
    if (!battle) return tl::unexpected(battle.error());
    runtime->set("battle", battle->battle);
    // The battle supplies its own random state, which replaces the one read at the start.
    chance = table({{"hostkit", battle->chance}});
  }
  Identity identity = identityOf(*game.save);
  return table({{"format", FORMAT},
                {"kind", state.kind},
                {"identity", table({{"engineVersion", game.services.version.engine},
                                    {"gameVersion", identity.gameVersion},
                                    {"playthroughId", identity.playthroughId}})},
                {"save", *progress},
                {"runtime", runtime},
                {"rng", chance}});
}

// Nothing is changed until the game is settled, the record is valid and the present state has been
// captured, so the refusals up to that point leave the game's progress as it was.
Outcome<> Checkpoint::restore(Owner& game, const Value& given) {
  if (auto state = inspect(game); state.refusal) return tl::unexpected(*state.refusal);
  auto record = validated(game, given, identityOf(*game.save));
  if (!record) return tl::unexpected(record.error());
  auto before = capture(game);
  if (!before) return tl::unexpected(before.error());
  // Held here because applying replaces the save, and both the restore and a rollback need the
  // same options.
  const Ref<Table> options = game.options;
  std::string reason = applyAndVerify(game, **record, options, "restored");
  if (reason.empty()) {
    announce(game, **record);
    return Outcome<>();
  }
  // The way back is not captured and compared again: only an exception counts as a failed
  // rollback.
  if (auto back = guard([&] { apply(game, **before, options); }); !back)
    return refuse("rollback_failed", "Checkpoint restore and rollback both failed: " + back.error());
  return refuse("restore_failed", "Checkpoint restoration failed: " + reason);
}

// Writes the first ordinary save only when none exists, and does not overwrite one that does.
Outcome<Checkpoint::Saved> Checkpoint::ensureNormalSave(Owner& game, const Value& given) {
  if (auto state = inspect(game); state.refusal) return tl::unexpected(*state.refusal);
  auto record = validated(game, given, identityOf(*game.save));
  if (!record) return tl::unexpected(record.error());
  save::SaveData& saves = *game.services.saves;
  auto stored = saves.selectedNormalSaveInfo(game.save.get());
  if (!stored) return tl::unexpected(stored.error());
  if (stored->exists) return Saved::AlreadyThere;
  auto now = capture(game);
  if (!now) return tl::unexpected(now.error());
  // The file is written from the running game and not from the record, so the two must still be
  // equal. A single step taken since the capture is enough for a refusal.
  if (canonical(*now) != canonical(*record))
    return refuse("checkpoint_not_current", "The active runtime changed after this checkpoint was captured.");
  auto written = guard([&] { return game.writeSave(); });
  if (!written) return refuse("save_failed", "Could not create the first ordinary progress save.");
  // Asked again instead of relying on the write alone: success is reported only when the store now
  // finds the save.
  stored = saves.selectedNormalSaveInfo(game.save.get());
  if (!stored || !stored->exists) return refuse("save_verify_failed", "The first ordinary progress save could not be verified.");
  return Saved::Written;
}

Outcome<> Checkpoint::resume(Owner& game, const Value& given) {
  const auto& states = game.stack->states;
  // The title may lie under other screens, so the whole stack is searched. `inspect` is no help
  // here, since it demands a settled overworld or battle.
  if (std::none_of(states.begin(), states.end(), [](const auto& state) { return state->screenId == "TitleState"; }))
    return refuse("not_at_title", "Checkpoint resume is available only from the title session.");
  // Taken from the selected save in the store, so the record is held against the playthrough
  // chosen there.
  auto playthrough = game.services.saves->selectedPlaythroughId(game.save.get());
  if (!playthrough) return tl::unexpected(playthrough.error());
  auto record = validated(game, given, {game.save->get("version"), *playthrough});
  if (!record) return tl::unexpected(record.error());
  // There is no checkpoint to fall back on at the title, so its save and random state are kept by
  // hand before anything changes.
  auto title = dataCopy(game.save);
  if (!title) return refuse("title_recovery_unavailable", "Could not preserve the title session: " + title.error());
  const Value chance = chanceOf(game);

  std::string reason = applyAndVerify(game, **record, game.options, "resumed");
  if (reason.empty()) {
    announce(game, **record);
    return Outcome<>();
  }
  // A failed attempt may have left screens of the restored game on the stack, so it is emptied and
  // a new title is pushed once the old save is back.
  auto rebuilt = guard([&] {
    game.adoptSave(*title);
    restoreChance(game, chance);
    game.stack->clear();
    game.stack->push(game.makeTitleState());
  });
  if (!rebuilt) return refuse("title_recovery_failed", "Checkpoint resume failed and title recovery failed: " + rebuilt.error());
  return refuse("resume_failed", "Checkpoint resume failed: " + reason);
}

Value Checkpoint::operations(Owner& owner) {
  auto operation = [&](Results (*run)(Owner&, const Value&)) {
    // Holds the game weakly: a mod may keep the function after the game has ended, and then gets a
    // refusal instead of keeping the game alive. `run` is a plain function pointer, so the lambdas
    // below cannot capture anything.
    return function([game = Weak<Owner>(&owner), run](Args a) -> Results {
      if (!game) return {false, "not_in_playthrough", "The game has ended."};
      return run(*game.get(), argument(a, 0));
    });
  };
  // Success gives true alone; failure gives false, the code and the sentence.
  static constexpr auto plain = [](const Outcome<>& done) -> Results {
    return done ? Results(true) : Results(false, done.error().code, done.error().message);
  };
  return table({{"inspect", operation([](Owner& game, const Value&) -> Results {
                   Inspection state = inspect(game);
                   // Both flags follow from the same inspection. A true "canRestore" speaks for
                   // the game only; the record itself is checked when it is restored.
                   auto made = table({{"canCapture", !state.refusal}, {"canRestore", !state.refusal}, {"kind", state.kind}});
                   if (state.refusal) {
                     made->set("reason", state.refusal->code);
                     made->set("message", state.refusal->message);
                   }
                   return made;
                 })},
                {"capture", operation([](Owner& game, const Value&) -> Results {
                   auto record = capture(game);
                   // The first result is empty here and not false, since success returns the
                   // record in that place.
                   if (!record) return {Value(), record.error().code, record.error().message};
                   return *record;
                 })},
                {"restore", operation([](Owner& game, const Value& record) { return plain(restore(game, record)); })},
                {"ensureNormalSave", operation([](Owner& game, const Value& record) -> Results {
                   auto saved = ensureNormalSave(game, record);
                   if (!saved) return {false, saved.error().code, saved.error().message};
                   // Both cases count as success; the second result tells a mod that nothing was
                   // written.
                   return *saved == Saved::AlreadyThere ? Results(true, "already_exists") : Results(true);
                 })},
                {"resume", operation([](Owner& game, const Value& record) { return plain(resume(game, record)); })}});
}

}  // namespace gen1
