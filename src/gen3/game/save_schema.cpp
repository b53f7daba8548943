/*
 * Converts between the session of a running game and the table in a save file, and sets up the
 * session of a new game. Saving writes the session's fields, takes out what is meaningful only at
 * run time and moves some records into `modData`. Loading reverses this on a copy: it takes the
 * fields, repairs ids, party and number keys, limits money and coins, and only then returns the
 * session, so a damaged save leaves no half-loaded game. Both directions share the KEPT list, so a
 * record added there is moved and found again.
 */
#include "gen3/game/save_schema.hpp"

#include <charconv>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/session/options.hpp"

namespace gen3 {

// Records that are stored in `modData`, although the session has fields for them.
struct Kept {
  std::string_view field;
  Ref<Table> Gen3Session::*member;
  // True if the record lies in a table of its own inside `modData`, false if it lies directly in
  // it.
  bool ofDayCare;
};
static constexpr Kept KEPT[] = {{"fameChecker", &Gen3Session::fameChecker, false},
                                {"daycare", &Gen3Session::daycare, true},
                                {"secondDaycare", &Gen3Session::secondDaycare, true}};

// The key under which day care records are stored. A dunmere profile uses its own id as the
// prefix, while all others share "brakken_daycare". Changing it would make records in existing
// saves unfindable.
static std::string dayCareKey(std::string_view version) {
  const Profile& profile = Profile::of(version);
  return std::string(profile.dunmere() ? profile.id : "brakken") + "_daycare";
}

// Needs `modData` to exist, which both callers make sure of first.
static Table& storageOf(const Kept& kept, Gen3Session& session) {
  return kept.ofDayCare ? session.modData->child(dayCareKey(session.version)) : *session.modData;
}

// Also changes the session: `modData` is created if missing and receives the KEPT records. The
// options are stored by reference, not copied here.
Ref<Table> SaveSchema::toSaveTable(Gen3Session& session, const Ref<Table>& options) {
  if (!session.modData) session.modData = table();
  Ref<Table> save = session.toTable();
  // Setting an empty value removes the field, so these do not reach the file.
  for (std::string_view field : Gen3Session::RUNTIME) save->set(field, {});
  for (const Kept& kept : KEPT) {
    save->set(kept.field, {});
    if (session.*kept.member) storageOf(kept, session).insert(kept.field, session.*kept.member);
  }
  save->set("continueWarpDeferred", {});
  save->set("_continueWarpDeferred", session.continueWarpDeferred);  // the name in save files
  save->set("engine", ENGINE);
  save->set("generation", 3);
  save->set("options", options);
  return save;
}

// --- reading a save

static std::optional<double> numberIn(const Value& value) {
  if (value.isNumber()) return value.number();
  const std::string_view text = value.text();
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return !text.empty() && error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Converts text keys that are numbers into numbers. An existing number key takes precedence.
static void numberKeys(const Value& value) {
  Table* marks = value.table();
  if (!marks) return;
  // The keys are collected first, because changing the table while walking through it would
  // disturb the walk. A key "25" becomes 25; if 25 is already there its value stays and the text
  // key is dropped.
  std::vector<std::pair<Value, double>> written;
  for (const auto& [key, mark] : *marks)
    if (const auto number = key.isText() ? numberIn(key) : std::nullopt) written.emplace_back(key, *number);
  for (const auto& [text, number] : written) {
    marks->insert(number, marks->get(text));
    marks->set(text, {});
  }
}

// The party without gaps, in order.
static Ref<Table> withoutGaps(Table& party) {
  numberKeys(Ref<Table>(&party));
  std::vector<std::pair<double, Value>> members;
  for (const auto& [place, dez] : party)
    if (place.isNumber() && (dez.isTable() || dez.isObject())) members.emplace_back(place.number(), dez);
  std::stable_sort(members.begin(), members.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  auto made = list();
  for (const auto& [place, dez] : members) made->append(dez);
  return made;
}

static bool isOwnName(const base::Field* field, std::string_view name) { return field && field->name == name; }

// Aliases first, so that a field's own name wins if a save has both. Fails if an essential record is damaged.
static Result<> takeFields(Gen3Session& session, const Table& save) {
  // Not taken as fields: the ids are combined in takeIds, the options are bound at the end of
  // loading, and engine and generation describe the file, not the session.
  static constexpr std::string_view APART[] = {"engine", "generation", "options", "trainerId", "id", "playerId", "secretId"};
  auto listed = [](auto& names, std::string_view name) { return std::find(std::begin(names), std::end(names), name) != std::end(names); };
  // The first pass takes names that are not a field's own, the second the own names, which
  // overwrite what an alias has set.
  for (bool own : {false, true})
    for (const auto& [key, value] : save) {
      const std::string_view name = key.text();
      const base::Field* field = Gen3Session::TYPE().find(name);
      if (own != isOwnName(field, name) || listed(APART, name)) continue;
      if (!key.isText() || (field && listed(Gen3Session::RUNTIME, field->name)) || session.set(name, value)) continue;
      // A field that refuses the value gets a second chance with its number, so the text "3000"
      // still fills a number field.
      const auto number = numberIn(value);
      if (number && session.set(name, *number)) continue;
      // Losing one of these would cost the player real progress, so loading stops. Any other
      // unreadable field keeps its default and is only logged.
      const bool record = name == "party" || name == "storage" || name == "bag" || name == "flags" || name == "vars" || name == "dex";
      if (record) return fail("This save is damaged: " + std::string(name) + " cannot be read.");
      Logger::warn("[game3/save] %s is no %s", toText(value), name);
    }
  return {};
}

// Some files have trainer id and secret id combined in one number.
static void takeIds(Gen3Session& session, const Value& save) {
  double packed = 0;
  for (const char* name : {"trainerId", "id", "playerId"})
    if (const auto id = numberIn(save[name])) {
      // Limited before the conversion, because a number outside the range of 32 bits must not be
      // converted to an unsigned integer.
      packed = std::clamp(*id, 0.0, 4294967295.0);
      break;
    }
  const auto secret = numberIn(save["secretId"]);
  session.trainerId = int(uint32_t(packed) & 0xFFFF);
  session.secretId = secret && packed <= 65535 ? int(std::clamp(*secret, 0.0, 65535.0)) : int(uint32_t(packed) >> 16);
}

Result<Ref<Gen3Session>> SaveSchema::fromSaveTable(const Value& original) const {
  if (!original.isTable()) return fail("This save is damaged.");
  // All repairs below work on a copy, so the caller's record stays as it was read.
  const Result<Value> copy = guard([&] { return deepCopy(original); });
  if (!copy) return fail("This save is damaged: " + copy.error());
  const Value& save = *copy;
  if (!Profile::find(save["version"].text())) return fail("This save belongs to no edition that is known here.");

  auto session = make<Gen3Session>();
  if (auto taken = takeFields(*session, *save.table()); !taken) return fail(taken.error());
  takeIds(*session, save);
  session->party = session->party ? withoutGaps(*session->party) : list();
  if (session->storage) Storage::ensure(*session);
  if (!session->dex) session->dex = Dex::record();
  // Number keys can arrive as text, and lookups by species number would then miss them. A missing
  // set is passed over.
  for (const char* set : {"seen", "caught", "owned"}) numberKeys(session->dex->get(set));
  if (session->savedPlayerBag) session->bag = std::exchange(session->savedPlayerBag, nullptr);  // a lesson had replaced it
  if (migrateBag) session->bag = migrateBag(session->bag);
  // Values outside the limits are corrected, not refused: 1200000 becomes 999999 and a negative
  // amount 0.
  session->money = std::clamp(session->money, 0, 999999);
  session->coins = std::clamp(session->coins, 0, 9999);

  session->openStore();
  // Flags and variables pass through the store once and come back as new tables. The store
  // therefore has to be opened a second time, on these tables instead of the old ones.
  const Ref<Table> known = flags_.serialize(session->store);
  session->flags = known->get("flags").table();
  session->vars = known->get("vars").table();
  session->openStore();

  if (!session->modData) session->modData = table();
  // The reverse of the loop in toSaveTable. A record that is not in `modData` leaves the field as
  // takeFields set it.
  for (const Kept& kept : KEPT)
    if (Table* record = storageOf(kept, *session).get(kept.field).table()) (*session).*kept.member = record;
  if (Table* options = save["options"].table()) Options::bind(*session, *options);
  return session;
}

// --- a new game

Ref<Gen3Session> SaveSchema::newGame(Game& game, const NewGame& player) {
  // Builds the session but does not adopt it; the caller does that and also adds the meta table.
  Random& chance = game.services.chance;
  // The lower half is drawn first and the upper half second, in a fixed order. The id that comes
  // back supplies the trainer id from its lower 16 bits and the secret id from its upper 16.
  const uint32_t low = uint32_t(chance.draw(0, 0xFFFF)), id = game.rng.seedNewGame(low | uint32_t(chance.draw(0, 0xFFFF)) << 16);
  auto session = make<Gen3Session>();
  session->version = game.services.versions.get();
  session->name = player.name;
  session->rivalName = player.rivalName;
  session->gender = player.gender;
  // A given trainer id takes precedence and is cut to 16 bits, so 70000 becomes 4464.
  session->trainerId = player.trainerIdLower.value_or(int(id & 0xFFFF)) & 0xFFFF;
  session->secretId = int(id >> 16);
  session->money = 3000;
  session->dex = Dex::record();
  Storage::ensure(*session).child("items").append(table({{"id", 13}, {"qty", 1}}));
  const MapCatalog::Start& start = player.start;
  session->map = start.map;
  session->x = start.x;
  session->y = start.y;
  // Without a healing place of its own the start serves as one, so the map and its coordinates
  // come from the same source.
  session->healMap = start.healMap.value_or(start.map);
  session->healX = start.healMap ? start.healX : start.x;
  session->healY = start.healMap ? start.healY : start.y;
  session->openStore();
  return session;
}

// --- summary of a save for menus

std::optional<int> SaveSchema::badgeCount(const Value& save) const {
  const Profile* profile = Profile::find(save["version"].text());
  if (!profile) return {};
  const std::vector<Badge> badges = FlagNames(constants_.of(profile->id)).BADGES;
  if (badges.empty()) return {};
  return int(std::count_if(badges.begin(), badges.end(), [&](const Badge& badge) { return flags_.getFlag(save, badge.flag); }));
}

}  // namespace gen3
