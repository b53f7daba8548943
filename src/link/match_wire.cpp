/*
 * Turns the messages between the two machines of a battle into tables and back. The writers set a
 * type and the fields that belong to it, and leave out an empty nickname or a zero ppUps. Each
 * reader first lets formError check form and size, then checks the fields, and returns either a
 * typed value or a short word for what was wrong. A party is read against a NeutralTable, so that
 * table has to be there first. Nothing is kept between calls.
 */
#include "link/match_wire.hpp"

#include "base/json.hpp"
#include "link/packers.hpp"

namespace links::wire {

// --- writing

Ref<Table> table(const NeutralTable& table) { return base::table({{"type", "g3u_table"}, {"table", table.packed()}}); }

// Follows the order of MatchDez::ivs, with speed before the two special values. packed and readDez
// both go by position, so another order would put values under the wrong names.
static constexpr std::string_view IVS[] = {"hp", "atk", "def", "spe", "spa", "spd"};

static Value packed(const MatchDez& dez) {
  auto moves = list(), ivs = base::table();
  for (const MatchMove& move : dez.moves) {
    auto entry = base::table({{"id", move.id}, {"pp", move.pp}});
    if (move.ppUps) entry->set("ppUps", move.ppUps);
    moves->append(entry);
  }
  for (size_t at = 0; at < dez.ivs.size(); ++at) ivs->set(IVS[at], dez.ivs[at]);
  auto record = base::table({{"species", dez.species},
                             {"level", dez.level},
                             {"hp", dez.hp},
                             {"maxHp", dez.maxHp},
                             {"atk", dez.attack},
                             {"def", dez.defense},
                             {"spAtk", dez.spAtk},
                             {"spDef", dez.spDef},
                             {"speed", dez.speed},
                             {"moves", moves},
                             {"gender", dez.gender},
                             {"friendship", dez.friendship},
                             {"ivs", ivs}});
  if (!dez.nickname.empty()) record->set("nickname", dez.nickname);
  return record;
}

Ref<Table> party(const MatchParty& party) {
  auto records = list();
  for (const MatchDez& dez : party) records->append(packed(dez));
  return base::table({{"type", "g3u_party"}, {"records", records}});
}

Ref<Table> action(int turn, const MatchAction& action) {
  static constexpr std::string_view KINDS[] = {"move", "switch", "forfeit"};
  // KINDS is indexed by the kind, so both must keep the same order. The action's one number
  // travels as "slot" for a move and as "index" for a switch; readAction refuses the wrong one of
  // the two.
  auto message = base::table({{"type", "g3u_action"}, {"turn", turn}, {"kind", KINDS[action.kind]}});
  if (action.kind == MatchAction::Move) message->set("slot", action.slot);
  if (action.kind == MatchAction::Switch) message->set("index", action.slot);
  return message;
}

Ref<Table> replace(int turn, int slot) { return base::table({{"type", "g3u_replace"}, {"turn", turn}, {"index", slot}}); }
Ref<Table> hash(int turn, std::string_view hash) { return base::table({{"type", "g3u_hash"}, {"turn", turn}, {"hash", hash}}); }
Ref<Table> bye(std::string_view why) { return base::table({{"type", "g3u_bye"}, {"why", why}}); }

// --- reading

static bool tooBig(const Value& message) {
  struct Most {
    std::string_view type;
    size_t bytes;
  };
  static constexpr Most MOST[] = {{"g3u_table", 16384}, {"g3u_party", 4096}, {"g3u_action", 128},
                                  {"g3u_replace", 96},  {"g3u_hash", 96},    {"g3u_bye", 128}};
  // The size is that of the message encoded again without its seat, which the writers above don't
  // set but the readers allow.
  auto said = base::table();
  for (const auto& [key, value] : *message.table())
    if (!(key == "seat")) said->set(key, value);
  const auto text = Json::encode(said);
  const auto most = std::ranges::find(MOST, message["type"].text(), &Most::type);
  // A type that MOST doesn't list, or a message that can't be encoded, counts as too big as well.
  return !text || most == std::end(MOST) || text->size() > most->bytes;
}

// Null means that the form is right. The check for a table comes first, as tooBig goes through its
// entries. An empty list of fields skips the check of the keys, which readAction needs because its
// keys depend on the kind. The type isn't compared with the one that the reader is for, so the
// caller has to choose the reader by it.
static const char* formError(const Value& message, std::initializer_list<std::string_view> fields) {
  if (!message.isTable() || !message["type"].isText()) return "not_a_message";
  if (tooBig(message)) return "too_big";
  return !fields.size() || hasOnly(message, fields) ? nullptr : "unknown_key";
}

Result<NeutralTable> readTable(const Value& message, int generation) {
  if (const char* why = formError(message, {"type", "seat", "table"})) return fail(why);
  auto read = NeutralTable::read(message["table"], generation);
  return read ? read : fail("bad_table:" + read.error());
}

static bool optional(const Value& value, int low, int high) { return value.isNone() || within(value, low, high); }

static bool isNickname(const Value& name) {
  // Counts characters, not only bytes: in UTF-8 the later bytes of a character begin with the bits
  // 10 and are skipped, so é has two bytes but counts once. Ten characters of four bytes make the
  // 40.
  const std::string_view text = name.text();
  return name.isText() && text.size() <= 40 && std::ranges::count_if(text, [](char c) { return (uint8_t(c) & 0xC0) != 0x80; }) <= 10;
}

static const char* readKnownMove(const Value& entry, const NeutralTable& table, MatchDez& dez) {
  if (!hasOnly(entry, {"id", "pp", "ppUps"})) return "move_shape";
  const Value id = entry["id"];
  // dez.moves holds the moves read so far, so the same move twice is refused here, too.
  if (!within(id, 1, int(table.moves.size())) || std::ranges::count(dez.moves, id.whole(), &MatchMove::id)) return "move_id";
  if (table.isIllegal(id.whole())) return "move_unsupported";
  if (!optional(entry["ppUps"], 0, 3)) return "pp_ups";
  const int base = table.move(id.whole())[NeutralTable::PP];
  // Multiplied before it is divided: a base of 5 allows 8 PP, 35 allows 56, and 40 reaches the cap
  // of 64. The limit doesn't depend on the ppUps sent.
  if (!within(entry["pp"], 0, std::min(64, base + 3 * base / 5))) return "pp";
  dez.moves.push_back({id.whole(), entry["pp"].whole(), entry["ppUps"].whole()});
  return nullptr;
}

// Refuses stats that no creature of that level can have.
static std::string readDez(const Value& record, const NeutralTable& table, MatchDez& dez) {
  if (!hasOnly(record, {"species", "level", "hp", "maxHp", "atk", "def", "spAtk", "spDef", "speed", "moves", "nickname", "gender",
                        "friendship", "ivs"}))
    return "record_shape";
  if (!within(record["species"], 1, int(table.species.size()))) return "species";
  if (!within(record["level"], 1, 100)) return "level";
  dez.species = record["species"].whole();
  dez.level = record["level"].whole();
  // Needs a level that has been checked. At level 50 this is 302, which allows up to 362 HP and
  // 307 in each of the other stats. Since hp starts at 1, a fainted creature can't take part.
  const int most = 604 * dez.level / 100;
  if (!within(record["maxHp"], 1, most + dez.level + 10) || !within(record["hp"], 1, record["maxHp"].whole())) return "hp";
  dez.maxHp = record["maxHp"].whole();
  dez.hp = record["hp"].whole();
  static constexpr std::pair<std::string_view, int MatchDez::*> STATS[] = {{"atk", &MatchDez::attack},
                                                                           {"def", &MatchDez::defense},
                                                                           {"spAtk", &MatchDez::spAtk},
                                                                           {"spDef", &MatchDez::spDef},
                                                                           {"speed", &MatchDez::speed}};
  for (const auto& [name, stat] : STATS) {
    if (!within(record[name], 1, most + 5)) return "stat_" + std::string(name);
    dez.*stat = record[name].whole();
  }
  const Value moves = record["moves"], name = record["nickname"], ivs = record["ivs"];
  if (!isList(moves, 1, 4)) return "moves";
  for (int at = 1; at <= int(moves.table()->length()); ++at)
    if (const char* why = readKnownMove(moves[at], table, dez)) return why;
  if (!name.isNone() && !isNickname(name)) return "nickname";
  if (!optional(record["gender"], 0, 2)) return "gender";
  if (!optional(record["friendship"], 0, 255)) return "friendship";
  dez.nickname = name.text();
  // A missing gender becomes 2. Without ivs, those that MatchDez starts with stay.
  dez.gender = record["gender"].whole(2);
  dez.friendship = record["friendship"].whole();
  if (ivs.isNone()) return {};
  if (!hasOnly(ivs, {"hp", "atk", "def", "spe", "spa", "spd"})) return "ivs";
  for (size_t at = 0; at < dez.ivs.size(); ++at) {
    if (!optional(ivs[IVS[at]], 0, 31)) return "ivs";
    dez.ivs[at] = ivs[IVS[at]].whole();
  }
  return {};
}

Result<MatchParty> readParty(const Value& message, const NeutralTable& table) {
  if (const char* why = formError(message, {"type", "seat", "records"})) return fail(why);
  const Value records = message["records"];
  if (!isList(records, 1, 6)) return fail("party_size");
  MatchParty party(records.table()->length());
  // Records count from 1 in the list and in the error: a bad level in the second gives
  // "record_2:level".
  for (size_t at = 0; at < party.size(); ++at)
    if (const std::string why = readDez(records[int(at) + 1], table, party[at]); !why.empty())
      return fail("record_" + std::to_string(at + 1) + ":" + why);
  return party;
}

Result<MatchTurn> readAction(const Value& message) {
  if (const char* why = formError(message, {})) return fail(why);
  // Turn 0 is refused for an action, while readReplace and readHash accept it.
  if (!within(message["turn"], 1, MAX_TURN)) return fail("turn");
  const Value kind = message["kind"], slot = message["slot"], index = message["index"];
  const int turn = message["turn"].whole();
  if (kind == "move") {
    if (!hasOnly(message, {"type", "seat", "turn", "kind", "slot"})) return fail("unknown_key");
    // Slot 0 is Struggle, as in MatchScreen::chooseMove. Only the range is checked, since this
    // reader knows nothing of the creature's moves.
    return within(slot, 0, 4) ? Result<MatchTurn>(MatchTurn{turn, {MatchAction::Move, slot.whole()}}) : fail("slot");
  }
  if (kind == "switch") {
    if (!hasOnly(message, {"type", "seat", "turn", "kind", "index"})) return fail("unknown_key");
    return within(index, 1, 6) ? Result<MatchTurn>(MatchTurn{turn, {MatchAction::Switch, index.whole()}}) : fail("index");
  }
  if (!(kind == "forfeit")) return fail("kind");
  // The empty braces make a default MatchAction, so that default has to remain a forfeit.
  return hasOnly(message, {"type", "seat", "turn", "kind"}) ? Result<MatchTurn>(MatchTurn{turn, {}}) : fail("unknown_key");
}

Result<MatchPick> readReplace(const Value& message) {
  if (const char* why = formError(message, {"type", "seat", "turn", "index"})) return fail(why);
  if (!within(message["turn"], 0, MAX_TURN)) return fail("turn");
  if (!within(message["index"], 1, 6)) return fail("index");
  return MatchPick{message["turn"].whole(), message["index"].whole()};
}

Result<MatchHash> readHash(const Value& message) {
  if (const char* why = formError(message, {"type", "seat", "turn", "hash"})) return fail(why);
  if (!within(message["turn"], 0, MAX_TURN)) return fail("turn");
  std::string hash(message["hash"].text());
  // Brought to small letters, so that 00AF12BC and 00af12bc give the same hash.
  for (char& c : hash) c = c >= 'A' && c <= 'F' ? char(c + 32) : c;
  if (hash.size() != 8 || hash.find_first_not_of("0123456789abcdef") != hash.npos) return fail("hash");
  return MatchHash{message["turn"].whole(), hash};
}

Result<std::string> readBye(const Value& message) {
  // A new word for bye has to be added here as well, or the receiving side refuses the message.
  static constexpr std::string_view WORDS[] = {"forfeit", "desync", "illegal", "timeout", "quit", "error", "bad_table", "bad_party"};
  if (const char* why = formError(message, {"type", "seat", "why"})) return fail(why);
  const std::string word(message["why"].text());
  return std::ranges::find(WORDS, word) == std::end(WORDS) ? Result<std::string>(fail("why")) : word;
}

}  // namespace links::wire
