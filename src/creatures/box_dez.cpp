/*
 * Converts between the packed 80 bytes of a creature and a table with named fields. The first 32
 * bytes are plain and hold personality, owner id and names; the 48 behind them are four enciphered
 * blocks whose order follows from the personality. decode() deciphers first, then finds the blocks
 * and reads them through FIELDS; encode() fills the same places from zero, then takes the checksum
 * and enciphers last. Name bytes and spare bytes that the named fields cannot express travel in
 * cartExtra.
 */
#include "creatures/box_dez.hpp"

#include "creatures/text_ir.hpp"

namespace creatures {
namespace {

constexpr size_t NAME = 8, LANGUAGE = 18, FLAGS = 19, OWNER = 20, MARKINGS = 27, SUM = 28, SPARE = 30, BLOCKS = 32, BLOCK = 12;
enum Flag { BAD_EGG = 1, PRESENT = 2, EGG = 4 };

// Little-endian: the highest byte is read first and shifted up, so the bytes 34 12 give 0x1234.
// Neither this nor put() checks the range.
uint32_t get(std::string_view bytes, size_t at, size_t size) {
  uint32_t value = 0;
  for (size_t i = size; i-- > 0;) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}
void put(std::string& bytes, size_t at, size_t size, uint32_t value) {
  for (size_t i = 0; i < size; ++i, value >>= 8) bytes[at + i] = char(value);
}

// The places of the blocks that hold growth, moves, effort and the rest: their order depends on the personality.
std::array<size_t, 4> placesOf(uint32_t personality) {
  // order[i] names the block that lies i-th; places turns that round into an offset for each
  // block. A personality with remainder 3 gives the order 0, 2, 3, 1, so block 1 lies last, at 32
  // + 3 * 12 = 68.
  std::array<size_t, 4> order{0, 1, 2, 3}, places{};
  for (uint32_t i = 0; i < personality % 24; ++i) std::next_permutation(order.begin(), order.end());
  for (size_t i = 0; i < order.size(); ++i) places[order[i]] = BLOCKS + i * BLOCK;
  return places;
}

// XOR undoes itself, so one function serves both ways. The key comes from the first eight bytes,
// which stay plain and must be in place before the call.
void cipher(std::string& bytes) {
  const uint32_t key = get(bytes, 0, 4) ^ get(bytes, 4, 4);
  for (size_t at = BLOCKS; at < BoxDez::SIZE; at += 4) put(bytes, at, 4, get(bytes, at, 4) ^ key);
}

// Taken over the deciphered blocks: decode() calls it after cipher(), encode() before.
uint32_t sumOf(std::string_view bytes) {
  uint32_t sum = 0;
  for (size_t at = BLOCKS; at < BoxDez::SIZE; at += 2) sum += get(bytes, at, 2);
  return sum & 0xFFFF;
}

// A run of bits in one of the blocks. The rows below list them all, for reading and writing.
struct Field {
  const char *name, *part;  // a table in the record; null: the record itself
  // The bytes from `at` on, `size` of them, are read as one number, and `bits` of it are taken
  // from `bit` upwards. The two bytes at M + 2 with the value 0x2185 hold metLevel 5, metGame 3
  // and kivball 4.
  int block, at, size, bit, bits;
};
enum Block { G, A, E, M };
constexpr Field FIELDS[] = {
    {"species", {}, G, 0, 2, 0, 16},        {"heldItem", {}, G, 2, 2, 0, 16},     {"exp", {}, G, 4, 4, 0, 32},
    {"ppBonusesPacked", {}, G, 8, 1, 0, 8}, {"friendship", {}, G, 9, 1, 0, 8},    {"evs", "hp", E, 0, 1, 0, 8},
    {"evs", "atk", E, 1, 1, 0, 8},          {"evs", "def", E, 2, 1, 0, 8},        {"evs", "spe", E, 3, 1, 0, 8},
    {"evs", "spa", E, 4, 1, 0, 8},          {"evs", "spd", E, 5, 1, 0, 8},        {"contest", "cool", E, 6, 1, 0, 8},
    {"contest", "beauty", E, 7, 1, 0, 8},   {"contest", "cute", E, 8, 1, 0, 8},   {"contest", "smart", E, 9, 1, 0, 8},
    {"contest", "tough", E, 10, 1, 0, 8},   {"contest", "sheen", E, 11, 1, 0, 8}, {"kivrus", {}, M, 0, 1, 0, 8},
    {"metLocation", {}, M, 1, 1, 0, 8},     {"metLevel", {}, M, 2, 2, 0, 7},      {"metGame", {}, M, 2, 2, 7, 4},
    {"kivball", {}, M, 2, 2, 11, 4},        {"otGender", {}, M, 2, 2, 15, 1},     {"ivs", "hp", M, 4, 4, 0, 5},
    {"ivs", "atk", M, 4, 4, 5, 5},          {"ivs", "def", M, 4, 4, 10, 5},       {"ivs", "spe", M, 4, 4, 15, 5},
    {"ivs", "spa", M, 4, 4, 20, 5},         {"ivs", "spd", M, 4, 4, 25, 5},       {"abilityNum", {}, M, 4, 4, 31, 1},
    {"ribbons", {}, M, 8, 4, 0, 31}};
// CHAMPION_BIT also lies within the 31 bits of ribbons, FATEFUL_BIT just above them; EGG_BIT fills
// the gap between the last of the ivs and abilityNum.
constexpr int EGG_BIT = 30, CHAMPION_BIT = 15, FATEFUL_BIT = 31;

// Shifting a 32-bit one by 32 is undefined, so the full width has a case of its own.
uint32_t mask(int bits) { return bits == 32 ? ~0u : (1u << bits) - 1; }

uint32_t numberOf(const Value& value) {  // other tools write flags where a bit is meant
  if (value.isFlag()) return value.truthy();
  // Converting a double outside the range of uint32_t is undefined; negative, too large and NaN
  // values fail the comparison below and become 0.
  const double number = value.number();
  return number > 0 && number < 4294967296.0 ? uint32_t(number) : 0;
}

// The bytes of a name that its letters alone would not give again: of another alphabet, or with something behind their end.
void keepRaw(Table& dez, const char* field, std::string_view bytes, std::string_view name, int language) {
  if (TextIr::encodeName(name, bytes.size(), TextIr::END, language) != bytes) dez.child("cartExtra").set(field, bytes);
}

std::string nameBytes(const Value& dez, const char* field, std::string_view name, size_t width, int language) {
  // The kept bytes count just while they still read as the current name; after a renaming the new
  // name is encoded instead.
  const std::string_view raw = dez["cartExtra"][field].text();
  return raw.size() == width && TextIr::name(raw, language) == name ? std::string(raw)
                                                                    : TextIr::encodeName(name, width, TextIr::END, language);
}

}  // namespace

Ref<Table> BoxDez::decode(std::string_view packed) {
  if (packed.size() != SIZE) return nullptr;
  std::string bytes(packed);
  cipher(bytes);
  const uint32_t personality = get(bytes, 0, 4), owner = get(bytes, 4, 4), flags = get(bytes, FLAGS, 1);
  const auto places = placesOf(personality);
  const int language = int(get(bytes, LANGUAGE, 1));
  const std::string_view nameRaw = std::string_view(bytes).substr(NAME, NICKNAME),
                         ownerRaw = std::string_view(bytes).substr(OWNER, TRAINER);
  const std::string nickname = TextIr::name(nameRaw, language), trainer = TextIr::name(ownerRaw, language);

  auto dez = table({{"speciesNumbering", "internal"},
                    {"personality", personality},
                    {"otId", owner & 0xFFFF},
                    {"otSecretId", owner >> 16},
                    {"nickname", nickname},
                    {"otName", trainer},
                    {"language", language},
                    {"markings", get(bytes, MARKINGS, 1)}});
  for (const Field& field : FIELDS) {
    const uint32_t value = get(bytes, places[size_t(field.block)] + size_t(field.at), size_t(field.size)) >> field.bit & mask(field.bits);
    (field.part ? dez->child(field.name) : *dez).set(field.part ? field.part : field.name, value);
  }
  auto moves = list(), pp = list();
  for (size_t i = 0; i < 4; ++i) {
    moves->append(get(bytes, places[A] + i * 2, 2));
    pp->append(get(bytes, places[A] + 8 + i, 1));
  }
  dez->set("moves", moves);
  dez->set("pp", pp);
  const uint32_t ribbons = get(bytes, places[M] + 8, 4);
  if (ribbons >> CHAMPION_BIT & 1) dez->set("championRibbon", true);
  if (ribbons >> FATEFUL_BIT & 1) dez->set("modernFatefulEncounter", true);
  if (get(bytes, places[M] + 4, 4) >> EGG_BIT & 1) {
    dez->set("isEgg", true);
    dez->set("eggCycles", dez->get("friendship"));
  }
  // Either sign is enough. encode() writes a fresh checksum, so after it only the flag carries a
  // bad egg on.
  if (get(bytes, SUM, 2) != sumOf(bytes) || flags & BAD_EGG) dez->set("isBadEgg", true);

  keepRaw(*dez, "nicknameRaw", nameRaw, nickname, language);
  keepRaw(*dez, "otNameRaw", ownerRaw, trainer, language);
  // Two spare halves in one number: SPARE below, the last two bytes of block G above. Zero is not
  // stored.
  if (const uint32_t spare = get(bytes, SPARE, 2) | get(bytes, places[G] + 10, 2) << 16) dez->child("cartExtra").set("spare", spare);
  return dez;
}

std::string BoxDez::encode(const Value& dez) {
  std::string bytes(SIZE, '\0');
  const uint32_t personality = numberOf(dez["personality"]), id = numberOf(dez["otId"]);
  const Value secret = dez["otSecretId"], extra = dez["cartExtra"];
  const auto places = placesOf(personality);
  const int language = dez["language"].whole(TextIr::ENGLISH);
  const bool egg = dez["isEgg"].truthy();
  put(bytes, 0, 4, personality);
  // Without otSecretId, otId is taken as the whole 32 bits; with it, the lower half of otId is
  // joined to the secret id above.
  put(bytes, 4, 4, secret.isNone() ? id : (id & 0xFFFF) | numberOf(secret) << 16);

  std::string nickname = nameBytes(dez, "nicknameRaw", dez["nickname"].text(), NICKNAME, language);
  if (const Table* codes = extra["nicknameBytes"].table(); codes && egg) {  // the name of an egg in its own language
    // END fills the places that the list of codes leaves open, and codes beyond the tenth are
    // dropped.
    nickname.assign(NICKNAME, char(TextIr::END));
    for (size_t i = 0; i < std::min(codes->length(), NICKNAME); ++i) nickname[i] = char(numberOf(codes->get(double(i + 1))));
  }
  bytes.replace(NAME, NICKNAME, nickname);
  bytes.replace(OWNER, TRAINER, nameBytes(dez, "otNameRaw", dez["otName"].text(dez["ot"].text()), TRAINER, language));
  put(bytes, LANGUAGE, 1, uint32_t(language));
  put(bytes, FLAGS, 1, PRESENT | (egg ? EGG : 0) | (dez["isBadEgg"].truthy() ? BAD_EGG : 0));
  put(bytes, MARKINGS, 1, numberOf(dez["markings"]));

  for (const Field& field : FIELDS) {
    const size_t at = places[size_t(field.block)] + size_t(field.at);
    const Value value = field.part ? dez[field.name][field.part] : dez[field.name];
    // Several fields share a word, so each is added by OR to what is there; the mask keeps a value
    // that is too large out of its neighbours' bits.
    put(bytes, at, size_t(field.size), get(bytes, at, size_t(field.size)) | (numberOf(value) & mask(field.bits)) << field.bit);
  }
  for (size_t i = 0; i < 4; ++i) {
    put(bytes, places[A] + i * 2, 2, numberOf(dez["moves"][double(i + 1)]));
    put(bytes, places[A] + 8 + i, 1, numberOf(dez["pp"][double(i + 1)]));
  }
  auto raise = [&](size_t at, int bit, const Value& on) {
    // A flag may come as the number 0, which counts as off here.
    put(bytes, at, 4, get(bytes, at, 4) | uint32_t(on.truthy() && !(on == 0)) << bit);
  };
  raise(places[M] + 4, EGG_BIT, egg);
  raise(places[M] + 8, CHAMPION_BIT, dez["championRibbon"]);
  raise(places[M] + 8, FATEFUL_BIT, dez["modernFatefulEncounter"]);
  put(bytes, SPARE, 2, numberOf(extra["spare"]) & 0xFFFF);
  put(bytes, places[G] + 10, 2, numberOf(extra["spare"]) >> 16);
  // The checksum needs all blocks written and still plain, so cipher() comes after it.
  put(bytes, SUM, 2, sumOf(bytes));
  cipher(bytes);
  return bytes;
}

}  // namespace creatures
