// Tables of field moves: numbers, badges, flags and texts in each edition.
#include "gen3/creatures/field_moves.hpp"

#include "base/guard.hpp"

namespace gen3 {
namespace {

// `kestmar` is the flag's number itself, while `dunmere` is the name of a constant that
// `flagNamed` looks up at run time.
struct SystemFlag {
  std::string_view key;
  int kestmar;
  std::string_view dunmere;
};
constexpr SystemFlag SYS_FLAGS[] = {{"WHITE_FLUTE_ACTIVE", 0x803, "FLAG_SYS_ENC_UP_ITEM"},
                                    {"BLACK_FLUTE_ACTIVE", 0x804, "FLAG_SYS_ENC_DOWN_ITEM"},
                                    {"USE_STRENGTH", 0x805, "FLAG_SYS_USE_STRENGTH"},
                                    {"FLASH_ACTIVE", 0x806, "FLAG_SYS_USE_FLASH"}};

// Used only where the profile lists no pictures of its own, see `gfxId`.
struct Graphics {
  std::string_view key;
  int kestmar;
};
constexpr Graphics GFX_IDS[] = {{"CUT_TREE", 95}, {"ROCK_SMASH_ROCK", 96}, {"PUSHABLE_BOULDER", 97}};

// Moves that need a badge: the first eight in the second family's menu.
constexpr std::string_view BADGE_GATED[] = {"CUT", "FLASH", "ROCK_SMASH", "STRENGTH", "SURF", "FLY", "DIVE", "WATERFALL"};

// An empty `kestmar` means that the first family has no such text. `builtIn` is what `text` gives
// when the edition's own words can't be had.
struct Words {
  std::string_view key, kestmar, dunmere, builtIn = {};  // `dunmere` empty: the same key
};
constexpr Words TEXTS[] = {
    {"CANT_USE_HERE", "gText_CantUseHere", {}, "Can't use that here."},
    {"ALREADY_SURFING", "gText_AlreadySurfing", {}, "You're already surfing."},
    {"CUT_NOTHING", "gText_NothingToCut", {}, "There's nothing to CUT here."},
    {"CANT_SURF_HERE", "gText_CantSurfHere", {}, "You can't surf here."},
    {"CURRENT_TOO_FAST", "gText_CurrentIsTooFast", {}},
    {"ENJOY_CYCLING", "gText_EnjoyCycling", {}},
    {"FLASH_IN_USE", "gText_InUseAlready_PM", {}, "FLASH is already in use."},
    {"NOT_ENOUGH_HP", "gText_NotEnoughHp", {}, "Not enough HP."},
    {"BADGE_REQUIRED", "gText_CantUseUntilNewBadge", {}},
    {"ASK_CUT_TREE", "Text_CutTreeDown", "Text_WantToCut"},
    {"TREE_CAN_BE_CUT", "Text_TreeCanBeCutDown", "Text_CantCut", "This tree looks like it can be CUT down!"},
    {"USED_MOVE", "Text_DezUsedMove", "Text_DezUsedFieldMove"},
    {"ASK_ROCK_SMASH", "Text_UseRockSmash", "Text_WantToSmash"},
    {"DEZ_MAY_SMASH_ROCK", "Text_DezMaySmashRock", "Text_CantSmash", "This rock looks like it can be smashed with a KIVVET move!"},
    {"ASK_STRENGTH", "Text_UseStrength", "Text_WantToStrength"},
    {"DEZ_MAY_PUSH_BOULDER", "Text_DezMayPushBoulder", "Text_CantStrength",
     "It's a big boulder, but a KIVVET may be able to push it aside."},
    {"USED_STRENGTH", "Text_DezUsedStrengthCanMoveBoulders", "Text_DezUsedStrength"},
    {"STRENGTH_ACTIVE", "Text_StrengthMadeMovingBouldersPossible", "Text_StrengthActivated"},
    {"ASK_WATERFALL", "Text_UseWaterfall", "Text_WantToWaterfall"},
    {"USED_WATERFALL", "Text_DezUsedWaterfall", {}},
    {"CANT_WATERFALL", "Text_WallOfWaterCrashingDown", "Text_CantWaterfall"},
    {"NO_SWEET_SCENT_MONS", "Text_LooksLikeNothingHere", "Text_FailSweetScent", "Looks like there's nothing here…"},
    {"ASK_SURF", "Text_WantToSurf", "gText_WantToUseSurf"},
    {"USED_SURF", "Text_UsedSurf", "gText_PlayerUsedSurf"},
    {"CANT_SURF_CURRENT", "Text_CurrentTooFast", {}},
    {"ASK_DIVE", {}, "Text_WantToDive"},
    {"CANT_DIVE", {}, "Text_CantDive"},
    {"USED_DIVE", {}, "Text_DezUsedDive"},
    {"ASK_SURFACE", {}, "Text_WantToSurface"},
    {"CANT_SURFACE", {}, "Text_CantSurface"},
};

// Gives null for an unknown key, so the result has to be checked before use.
template <class Row, size_t N>
const Row* rowOf(const Row (&rows)[N], std::string_view key) {
  for (const Row& row : rows)
    if (row.key == key) return &row;
  return nullptr;
}

// A name without a constant in this edition gives no value, which callers pass on as "no such
// flag".
std::optional<int> flagNamed(const Game& game, std::string_view name) {
  const auto id = game.constantSet().flag(name);
  return id ? std::optional(int(*id)) : std::nullopt;
}

TextContext namesOf(const Game& game) {
  TextContext names;
  if (game.session) {
    names.playerName = game.session->name;
    names.rivalName = game.session->rivalName;
  }
  return names;
}

}  // namespace

// The live object's id comes first, then `localId` and `index` from its definition. Without an
// object, or with none of the three, there is no value.
Value FieldMoveContext::facingLocalId() const {
  if (!facingObject) return {};
  for (const Value& id : {facingObject->localId, facingObject->def["localId"], facingObject->def["index"]})
    if (!id.isNone()) return id;
  return {};
}

std::string_view FieldMoves::keyOf(int move) {
  for (const Move& row : MOVES)
    if (row.id == move) return row.key;
  return {};
}

// Numbers pass unchecked, so the result need not be a field move, while names have to be in
// `MOVES`. A record is resolved through its `id`, which may again be a number, a name or a record.
std::optional<int> FieldMoves::normalizeMoveId(const Value& move) {
  if (move.isNumber()) return move.whole();
  if (!move.isText()) return move["id"].isNone() ? std::nullopt : normalizeMoveId(move["id"]);
  std::string name;
  // Letters become capitals, a hyphen becomes an underscore, and a run of blanks becomes a single
  // one: "rock smash" gives ROCK_SMASH.
  for (char letter : move.text()) {
    const bool blank = std::isspace(static_cast<unsigned char>(letter));
    if (!blank) name += letter == '-' ? '_' : char(std::toupper(static_cast<unsigned char>(letter)));
    if (blank && (name.empty() || name.back() != '_')) name += '_';
  }
  // Compared after the conversion above, so the left side has to be in capitals with underscores.
  // "Soft-Boiled" arrives as SOFT_BOILED and only here becomes the key SOFTBOILED.
  static constexpr std::pair<std::string_view, std::string_view> SPELLINGS[] = {
      {"SOFT_BOILED", "SOFTBOILED"}, {"ROCKSMASH", "ROCK_SMASH"}, {"SWEETSCENT", "SWEET_SCENT"}, {"MILKDRINK", "MILK_DRINK"}};
  for (const auto& [other, key] : SPELLINGS)
    if (name == other) name = key;
  const Move* row = rowOf(MOVES, name);
  return row ? std::optional(row->id) : std::nullopt;
}

// --- flags, pictures, badges

std::optional<int> FieldMoves::sysFlag(const Game& game, std::string_view key) {
  const SystemFlag* row = rowOf(SYS_FLAGS, key);
  if (!row) return {};
  // In the second family a known key can still give no value, if the edition lacks the constant.
  return game.profile().dunmere() ? flagNamed(game, row->dunmere) : row->kestmar;
}

std::vector<int> FieldMoves::tempSysFlags(const Game& game) {
  std::vector<int> flags;
  auto add = [&](std::optional<int> flag) {
    if (flag) flags.push_back(*flag);
  };
  // `FLASH_ACTIVE` is not among them, although it stands in the same table.
  for (std::string_view key : {"WHITE_FLUTE_ACTIVE", "BLACK_FLUTE_ACTIVE", "USE_STRENGTH"}) add(sysFlag(game, key));
  if (game.profile().dunmere())
    for (std::string_view name : {"FLAG_SYS_CTRL_OBJ_DELETE", "FLAG_NURSE_UNION_ROOM_REMINDER"}) add(flagNamed(game, name));
  return flags;
}

std::optional<int> FieldMoves::gfxId(const Game& game, std::string_view key) {
  const auto& named = game.profile().field.fieldMoveGfx;
  // A profile's own list replaces `GFX_IDS` as a whole: a key that it lacks gives no value and
  // isn't looked up among the built-in numbers.
  if (named.empty()) {
    const Graphics* row = rowOf(GFX_IDS, key);
    return row ? std::optional(row->kestmar) : std::nullopt;
  }
  for (const Profile::Named& row : named)
    if (row.name == key) return int(game.constantSet().require("event_objects", row.constant));
  return {};
}

// No value means that no badge of the running version is tied to the move, which `hasBadge` takes
// as permission.
std::optional<int> FieldMoves::badgeFlag(const Game& game, std::string_view move) {
  for (const Badge& badge : game.flags.forVersion(game.profile().id).BADGES)
    if (badge.fieldMove == move) return badge.flag;
  return {};
}

// Asks one source after another: the flag, an entry in the session's flags, the session's
// `badges`, and last the player in the save. The first that can decide does so, and later ones
// aren't read, so the order matters.
bool FieldMoves::hasBadge(const Game& game, std::string_view move) {
  const std::optional<int> flag = badgeFlag(game, move);
  // Comes before the test for a session, so a move that needs no badge is allowed even without
  // one.
  if (!flag) return true;
  if (!game.session) return false;
  const Gen3Session& session = *game.session;
  // `getFlag` is given the session as a value, and `Ref<Object>` needs a pointer that isn't const.
  const Value record(Ref<Object>(const_cast<Gen3Session*>(&session)));
  if (game.flags.getFlag(record, *flag)) return true;
  if (session.flags && session.flags->has(*flag)) return false;  // wins over another game's badges
  // Badges may be listed by move or by flag number; either one being true is enough.
  if (session.badges.isTable()) return session.badges[move].is(true) || session.badges[*flag].is(true);
  const Value badges = game.save ? game.save->get("player")["badges"] : Value(), own = badges[move];
  // In the save an entry under the move's name decides even if it is false; the flag number counts
  // only without such an entry.
  return own.isNone() ? badges[*flag].is(true) : own.is(true);
}

// Returns the string from `BADGE_GATED` and not the argument, so the result stays valid after the
// caller's text is gone.
std::string_view FieldMoves::menuBadgeKey(const Game& game, std::string_view move) {
  if (!game.profile().dunmere()) return {};
  for (std::string_view gated : BADGE_GATED)
    if (gated == move) return gated;
  return {};
}

// --- which creature uses the move

static bool knows(const Creature& dez, int move) {
  // An egg doesn't count, whatever moves it holds.
  if (!dez.moves || dez.egg()) return false;
  for (const auto& [slot, known] : *dez.moves)
    if (FieldMoves::normalizeMoveId(known) == move) return true;
  return false;
}

static FieldMoves::User findMoveUser(const Game& game, Table& party, int move) {
  // Places count from 1 and slots from 0: a creature at place 3 gets slot 2. An empty place is
  // passed over and doesn't end the search.
  for (int place = 1; place <= FieldMoves::NOBODY; ++place)
    if (const Ref<Creature> dez = Creature::at(party, place, game.kivvet); dez && knows(*dez, move)) return {dez, place - 1};
  return {};
}

// Searches the party directly, or lets a mod's hook choose and then finds the chosen creature's
// slot. If there is nobody, `dez` is null and `slot` is `NOBODY`, so callers have to test `dez`
// first.
FieldMoves::User FieldMoves::partyMoveUser(Game& game, std::string_view move) {
  const std::optional<int> id = normalizeMoveId(move);
  if (!id || !game.session || !game.session->party) return {};
  Table& party = *game.session->party;
  if (!game.runtime.wantsHook(events::Hook::FieldmoveEligibility)) return findMoveUser(game, party, *id);

  const Ref<Table> request = table({{"save", game.save}, {"data", game.data}, {"party", game.session->party}, {"moveId", *id}});
  // Reads move and party from its arguments instead of the outer variables, so that a hook which
  // passes on changed ones gets an answer for those.
  auto builtIn = [&](Args arguments) -> Results {
    Table* asked = argument(arguments, 1)["party"].table();
    const std::optional<int> wanted = normalizeMoveId(argument(arguments, 0));
    return Value(asked && wanted ? findMoveUser(game, *asked, *wanted).dez : nullptr);
  };
  const Value arguments[] = {*id, request};
  const Results answer = game.runtime.call(events::Hook::FieldmoveEligibility, builtIn, arguments);
  // An answer that is no creature leaves this null; the loop is then skipped and nobody is
  // returned.
  const auto* chosen = answer[0].as<Creature>();
  for (int place = 1; chosen && !chosen->egg() && place <= NOBODY; ++place)  // a mod must return a member of the party itself, not a copy
    if (const Ref<Creature> dez = Creature::at(party, place, game.kivvet); dez.get() == chosen) return {dez, place - 1};
  return {};
}

// --- texts

std::string FieldMoves::textKey(const Game& game, std::string_view key) {
  // "FLASH_IN_USE" has no key of its own for the second family, so both use the first one's.
  // "ASK_DIVE" has none for the first family and gives an empty string there.
  const Words* row = rowOf(TEXTS, key);
  if (!row) return {};
  return std::string(game.profile().dunmere() && !row->dunmere.empty() ? row->dunmere : row->kestmar);
}

// Tries the edition's text first and falls back to the built-in words if it is missing or yields
// nothing; a row without built-in words then gives an empty string.
std::string FieldMoves::text(const Game& game, std::string_view key) {
  const std::string line = textKey(game, key);
  if (!line.empty() && game.texts.has(line))
    if (auto words = guard([&] { return game.texts.box(line, namesOf(game)); })) return *words;
  const Words* row = rowOf(TEXTS, key);
  return std::string(row ? row->builtIn : std::string_view());
}

// Without `Kivvet` the nickname is used, then the creature's own name, then a general word; an
// empty nickname counts as none.
std::string FieldMoves::dezName(const Game& game, const Ref<Creature>& dez) {
  if (!dez) return "KIVVET";
  if (game.kivvet) return game.kivvet->displayDezName(*dez);
  if (dez->nickname && !dez->nickname->empty()) return *dez->nickname;
  return dez->name.empty() ? "KIVVET" : dez->name;
}

std::string FieldMoves::dezText(const Game& game, std::string_view key, const Ref<Creature>& dez, std::optional<int> move) {
  const std::string line = textKey(game, key);
  // Unlike `text` this has no built-in words to fall back on, so callers must expect an empty
  // string.
  if (line.empty() || !game.texts.has(line)) return {};
  TextContext names = namesOf(game);
  // The first variable takes the creature's name and the second the move's, which is filled in
  // only if a move is given and `Kivvet` is there.
  names.stringVars[0] = dezName(game, dez);
  if (move && game.kivvet) names.stringVars[1] = game.kivvet->moveName(*move).value_or("");
  return game.texts.box(line, names);
}

bool FieldMoves::valleyDoorCutCheck(const Game& game, const FieldMoveContext& context) {
  const ValleyDoor& door = VALLEY_DOOR;
  // Once the door's flag is set the check no longer succeeds.
  if (!game.session || game.flags.getFlag(Value(game.session), door.flag)) return false;
  // All four must match: on the door's map the player stands at 24, 25 and faces up, towards the
  // door at 24, 24.
  return context.mapId == door.map && context.x == door.x && context.y == door.y && context.facing == door.facing;
}

}  // namespace gen3
