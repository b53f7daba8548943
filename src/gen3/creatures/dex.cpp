/*
 * Works out which species a player has seen and caught, and which belong to an edition's index. A
 * species may come as a number, as digits in text or as a name; idOf turns it into a number, and
 * marks are kept under that. Questions about an edition go to its profile first, and a pack is
 * decoded from the cache only if the profile gives no plain prefix. The register methods test the
 * gate, read the old mark, then write. The last part moves marks to and from a host game that
 * stops at species 251.
 */
#include "gen3/creatures/dex.hpp"

#include <charconv>
#include <set>

#include "base/save_serializer.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "import/cache_fs.hpp"

namespace gen3 {

// Text must be a number from its first to its last character: "25" gives 25, but "25a", an empty
// text and one too large for an int give nothing. Zero and negative numbers are refused too, so
// callers may rely on at least 1.
std::optional<int> Dex::numberOf(const Value& key) {
  int number = key.whole();
  const std::string_view text = key.text();
  if (key.isText())
    if (auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        error != std::errc() || end != text.data() + text.size())
      return {};
  return number >= 1 ? std::optional(number) : std::nullopt;
}

// The extra test drops a mark stored as the number 0, whatever truthy() says of it.
static bool isSet(const Value& value) { return value.truthy() && !(value == 0); }

// The value given for `owned` refers to the `caught` table itself and is no copy. The methods
// below still write and read both names, so they also work on a record that holds two separate
// tables.
static void complete(Table& record) {
  Table& caught = record.child("caught");
  record.child("seen");
  record.insert("owned", Ref<Table>(&caught));
}

// --- the index of an edition

std::string Dex::editionOf(const Value& save) const {
  const Value version = save["version"];
  return std::string(version.isText() && !version.text().empty() ? version.text() : sources_.versions.get());
}

// The running cache is asked first, but only for the active edition; if it lacks the file, the
// search goes on in the general caches under the edition's prefix. An edition that is not found
// gets an empty prefix.
std::optional<std::string> Dex::read(std::string_view edition, const std::string& file) const {
  const std::string path = std::string(CachePaths::ROOT) + "/" + file;
  if (sources_.running && (edition.empty() || edition == sources_.versions.get()))
    if (auto bytes = sources_.running->read(sources_.running->paths.CACHE_ROOT + "/" + file)) return bytes;
  const core::Edition* other = core::GameVersion::find(edition.empty() ? sources_.versions.get() : edition);
  return sources_.caches ? sources_.caches->readAt((other ? other->cachePrefix() : std::string()) + path) : std::nullopt;
}

// Decodes each pack once and keeps it under edition and file. A failed read or decode throws
// before the slot is filled, so the next call tries again. An empty edition has its own key, and
// its pack stays after a change of the active edition until resetPacks() is called. That call also
// drops the references held here, so don't keep the result across it.
const Table& Dex::pack(std::string_view edition, std::string_view file) {
  Ref<Table>& pack = packs_[std::string(edition) + "|" + std::string(file)];
  if (pack) return *pack;
  const auto bytes = read(edition, std::string(file));
  if (!bytes) throw std::runtime_error("dex pack " + std::string(file) + " is not in the " + std::string(edition) + " cache");
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  limits.rootName = "data";
  auto parsed = SaveSerializer::decode(*bytes, limits);
  if (!parsed) throw std::runtime_error("dex pack " + std::string(file) + " is damaged: " + parsed.error());
  return *(pack = *parsed);
}

static const Profile::Dex& rulesOf(const core::GameVersion& versions, std::string_view edition) {
  return Profile::of(edition.empty() ? versions.get() : edition).dex;
}

// A prefix other than 0 means that the index is simply the first so many numbers, and no pack is
// needed.
int Dex::regionalMax(std::string_view edition) {
  const Profile::Dex& rules = rulesOf(sources_.versions, edition);
  return rules.regionalPrefix ? rules.regionalPrefix : pack(edition, rules.orderPack).get("count").whole();
}

// With a prefix of 151, species 151 gives 151 and species 152 gives nothing. Otherwise the pack
// translates the species into its place, and a place beyond regionalMax counts as outside the
// index.
std::optional<int> Dex::regionalNumber(const Value& species, std::string_view edition) {
  if (!species.isNumber()) return {};
  const Profile::Dex& rules = rulesOf(sources_.versions, edition);
  const int number = rules.regionalPrefix ? species.whole() : pack(edition, rules.regionalPack).get("toRegion3")[species.whole()].whole();
  return number >= 1 && number <= regionalMax(edition) ? std::optional(number) : std::nullopt;
}

// Takes a national number, where regionalNumber takes a species number. Without a prefix it
// searches the order list from place 1, so the cost grows with the length of the index.
bool Dex::nationalInRegional(const Value& number, std::string_view edition) {
  if (!number.isNumber()) return false;
  const Profile::Dex& rules = rulesOf(sources_.versions, edition);
  if (rules.regionalPrefix) return number.number() >= 1 && number.number() <= rules.regionalPrefix;
  const Value order = pack(edition, rules.orderPack).get("order");
  for (int place = 1; place <= regionalMax(edition); ++place)
    if (order[place] == number) return true;
  return false;
}

// --- one species

std::optional<int> Dex::idOf(const Value& species) const {
  // Digits in text are read as a number before any name is looked up.
  if (auto number = numberOf(species)) return number;
  return species.isText() && sources_.names ? sources_.names->speciesFromName(species.text()) : std::nullopt;
}

// Looks under the number and under the key as given, since a save may use either. A plain true
// under the given key is enough. Otherwise an entry under the number decides, even if it is 0, and
// the given key counts only when there is none.
bool Dex::isMarked(const Value& set, const Value& species) const {
  const Table* marks = set.table();
  if (!marks) return false;
  const auto id = idOf(species);
  const Value byId = id ? marks->get(*id) : Value(), asGiven = marks->get(species);
  return asGiven.is(true) || isSet(byId.isNone() ? asGiven : byId);
}

// A name that can't be resolved is stored as it stands, and isMarked finds it again under the same
// key.
void Dex::mark(Table& set, const Value& species) const {
  const auto id = idOf(species);
  set.set(id ? Value(*id) : species, true);
}

bool Dex::isSeen(const Table* record, const Value& species) const { return record && isMarked(record->get("seen"), species); }

bool Dex::isCaught(const Table* record, const Value& species) const {
  return record && (isMarked(record->get("caught"), species) || isMarked(record->get("owned"), species));
}

void Dex::setSeen(Table* record, const Value& species) const {
  if (!record) return;
  // Comes before the test for none, so the set exists afterwards even when there is nothing to
  // mark.
  Table& seen = record->child("seen");
  if (!species.isNone()) mark(seen, species);
}

// Catching also marks the species as seen. With no species the call only completes the record's
// sets.
void Dex::setCaught(Table* record, const Value& species) const {
  if (!record) return;
  complete(*record);
  if (species.isNone()) return;
  for (const char* set : {"seen", "caught", "owned"}) mark(record->child(set), species);
}

static const char* personalityField(int species) {
  return species == Kivvet::LETTER_SPECIES ? "letterFormPersonality" : species == Kivvet::SPOT_SPECIES ? "spotPatternPersonality" : nullptr;
}

// Keeps the low 32 bits: -1 is stored as 4294967295.
static void keepPersonality(Table& record, int species, int64_t personality) {
  if (const char* field = personalityField(species)) record.set(field, uint32_t(personality));
}

// An existing mark ends the call, so only the first sighting and the first catch store a
// personality. A catch after a sighting replaces the stored one; a sighting after a catch can't,
// because setCaught has marked the species as seen.
void Dex::handleSetKivdexFlag(Table* record, const Value& species, bool caught, int64_t personality) const {
  const auto id = idOf(species);
  if (!record || !id || (caught ? isCaught(record, *id) : isSeen(record, *id))) return;
  if (caught)
    setCaught(record, *id);
  else
    setSeen(record, *id);
  keepPersonality(*record, *id, personality);
}

// The value is clamped while still a double, because converting one outside the integer's range is
// undefined. A stored -5 gives 0.
uint32_t Dex::defaultPersonality(const Table* record, int species) {
  const char* field = record ? personalityField(species) : nullptr;
  return field ? uint32_t(int64_t(std::clamp(record->get(field).number(), 0.0, 4294967295.0))) : 0;
}

// Applies only in editions with the gate and to numbers above 151; a species without a readable
// number counts as 1 and passes. Without a session only the record's own `national` can lift the
// gate. The cast is there because Ref needs a non-const object.
bool Dex::isRegistrationBlocked(const Table& record, const Value& species, const Gen3Session* session) const {
  const Value save = session ? Value(Ref<Object>(const_cast<Gen3Session*>(session))) : Value();
  if (!Profile::of(editionOf(save)).dex.registerGate || numberOf(species).value_or(1) <= REGION1_MAX) return false;
  return !record.get("national").is(true) && !nationalEnabled(save);
}

bool Dex::registerEncounter(Table* record, const Value& species, const Gen3Session* session) {
  if (!record || species.isNone()) return false;
  // A blocked species is reported as known already and the record stays as it was, so true does
  // not prove that a mark exists.
  if (isRegistrationBlocked(*record, species, session)) return true;
  const bool before = isSeen(record, species);
  setSeen(record, species);
  return before;
}

bool Dex::registerCapture(Table* record, const Value& species, const Gen3Session* session, int64_t personality) {
  if (!record || species.isNone()) return false;
  if (isRegistrationBlocked(*record, species, session)) return true;
  // Must be read before setCaught, which would make it true each time.
  const bool before = isCaught(record, species);
  setCaught(record, species);
  if (const auto id = idOf(species); id && !before) keepPersonality(*record, *id, personality);
  return before;
}

// --- counts

static int countIn(const Table* record, std::string_view mode, std::initializer_list<const char*> sets) {
  if (!record) return 0;
  // Setting bit 32 turns ASCII capitals into small letters, so "National" matches as well. Any
  // other mode counts up to 151.
  const bool national = mode.size() == 8 && std::equal(mode.begin(), mode.end(), "national", [](char a, char b) { return (a | 32) == b; });
  const int last = national ? Dex::NATIONAL_MAX : Dex::REGION1_MAX;
  // A set, so that a species found in both `caught` and `owned`, or under both 25 and "25", counts
  // once.
  std::set<int> counted;
  for (const char* name : sets) {
    const Table* set = record->get(name).table();
    if (!set) continue;
    for (const auto& [key, value] : *set)
      if (const auto id = Dex::numberOf(key); id && isSet(value) && (*id <= last || national)) counted.insert(*id);
  }
  return int(counted.size());
}

int Dex::countSeen(const Table* record, std::string_view mode) { return countIn(record, mode, {"seen"}); }
int Dex::countCaught(const Table* record, std::string_view mode) { return countIn(record, mode, {"caught", "owned"}); }

// One sign is enough: a field in the save's index, a field of the save itself, or the edition's
// own flag or variable.
bool Dex::nationalEnabled(const Value& save) const {
  if (!save.isTable() && !save.isObject()) return false;
  const Value dex = save["dex"];
  for (const char* sign : {"national", "nationalUnlocked", "isNationalUnlocked"})
    if (dex[sign].is(true)) return true;
  if (save["national_dex_unlocked"].is(true)) return true;

  const Profile& profile = Profile::of(editionOf(save));
  const ConstantSet& names = sources_.constants.of(profile.id);  // flag and variable are ignored where the edition lacks them
  const auto flag = names.flag(profile.dex.nationalFlag), var = names.var(profile.dex.nationalVar);
  return (flag && flags_.getFlag(save, int(*flag))) || (var && flags_.getVar(save, int(*var)) == profile.dex.nationalValue);
}

// Writes the index field as well as the edition's variable and flag, because isRegistrationBlocked
// reads the record while nationalEnabled accepts either kind of sign.
void Dex::enableNational(Gen3Session& session) const {
  const Value store = Ref<Object>(&session);
  const Profile& profile = Profile::of(editionOf(store));
  if (!session.dex) session.dex = record();
  session.dex->set("national", true);
  if (profile.dunmere()) session.kivdex = table({{"mode", 1}, {"order", 0}});
  const ConstantSet& names = sources_.constants.of(profile.id);
  if (const auto var = names.var(profile.dex.nationalVar)) flags_.setVar(store, int(*var), profile.dex.nationalValue);
  if (const auto flag = names.flag(profile.dex.nationalFlag)) flags_.setFlag(store, int(*flag), true);
}

// Joins the species caught here with those of an imported save. With 25 and 30 caught, 25 and 300
// imported and the national index enabled, the set holds 25 and 30, `others` is 1 and the result
// is 3.
int Dex::summaryCount(const Value& save) {
  if (!save.isTable() && !save.isObject()) return 0;
  const std::string edition = editionOf(save);
  const int prefix = Profile::of(edition).dex.regionalPrefix;
  const bool national = nationalEnabled(save);
  const Value index = save["dex"].isTable() ? save["dex"] : save["kivdex"];

  std::set<int> counted;
  for (const char* name : {"caught", "owned"}) {
    const Value set = index[name];
    if (!set.isTable()) continue;
    for (const auto& [key, value] : *set.table()) {
      const auto id = isSet(value) ? idOf(key) : std::nullopt;
      if (id && (national || (prefix ? *id <= REGION1_MAX : inRegional(*id, edition)))) counted.insert(*id);
    }
  }

  int others = 0;  // species from an imported cartridge save, by national number, which above 251 differs from the species' number
  const Value imported = save["modData"]["cartImport"]["dexOwned"];
  if (!imported.isTable()) return int(counted.size());
  for (const auto& [place, value] : *imported.table()) {
    const auto number = numberOf(value);
    if (!number || !(national ? *number <= NATIONAL_MAX : prefix ? *number <= REGION1_MAX : nationalInRegional(*number, edition))) continue;
    // Up to 251 both numberings agree, so the set can recognise a species that was also caught
    // here. Larger numbers can't be compared with its entries and are added separately.
    if (*number > HOST_MAX)
      ++others;
    else
      counted.insert(*number);
  }
  return int(counted.size()) + others;
}

// --- inside another generation's game

static void eachMark(const Value& set, FunctionRef<void(int species)> visit) {
  // Marks under keys that are not numbers, such as names, are passed over.
  if (!set.isTable()) return;
  for (const auto& [key, value] : *set.table())
    if (const auto id = Dex::numberOf(key); id && value.truthy()) visit(*id);
}

static void markCaught(Table& record, int species) {
  record.child("caught").set(species, true);
  record.child("owned").set(species, true);
}

// Only adds marks and never clears one. Host species above 251 are ignored.
void Dex::mergeFromHost(Table* record, const Value& host) {
  if (!record) return;
  complete(*record);
  const Value index = host["kivdex"].isTable() ? host["kivdex"] : host["kivDex"];
  // Takes the first table that exists and does not join them: an empty `caught` still hides
  // `owned`.
  auto first = [](std::initializer_list<Value> sets) {
    for (const Value& set : sets)
      if (set.isTable()) return set;
    return Value();
  };
  eachMark(first({index["seen"], host["seen"]}), [&](int species) {
    if (species <= HOST_MAX) record->child("seen").set(species, true);
  });
  eachMark(first({index["caught"], index["owned"], host["caught"]}), [&](int species) {
    if (species <= HOST_MAX) markCaught(*record, species);
  });
}

// The counterpart of mergeFromHost: it adds only species above 251, so the two can't overwrite
// each other's part. The marks may lie in `national_dex` or directly in the given table.
void Dex::restoreNational(Table* record, const Value& side) {
  if (!record || !side.isTable()) return;
  complete(*record);
  const Value national = side["national_dex"].isTable() ? side["national_dex"] : side;
  eachMark(national["seen"], [&](int species) {
    if (species > HOST_MAX) record->child("seen").set(species, true);
  });
  eachMark(national["caught"], [&](int species) {
    if (species > HOST_MAX) markCaught(*record, species);
  });
}

// Species 251 goes to the host's part and 252 to the national one. Both parts are new tables and
// have their two sets even for a null record.
Dex::Split Dex::splitForHost(const Table* record) {
  Split split{table({{"seen", table()}, {"caught", table()}}), table({{"seen", table()}, {"caught", table()}})};
  for (const char* set : {"seen", "caught"})
    if (record)
      eachMark(record->get(set), [&](int species) { (species <= HOST_MAX ? split.host : split.national)->child(set).set(species, true); });
  return split;
}

}  // namespace gen3
