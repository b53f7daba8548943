/*
 * Works out which trainer a save or a creature belongs to, and rewrites the parts of a creature's
 * record that name its trainer. A save yields a profile; a creature's id, name and secret id
 * become the same kind of text key that `Owners` uses, so finding its player is one lookup. Id
 * fields pass through u16 or packed, which turn malformed values into none. Of the changing
 * methods, personality reads the creature's old ids and so has to run before they are overwritten.
 */
#include "box/trainer_identity.hpp"

#include <charconv>
#include <cmath>

#include "base/format.hpp"
#include "box/character_set.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {
namespace {

using gen3::Kivvet;

constexpr std::string_view NAMES[] = {"otName", "ot", "originalTrainer"};
constexpr double HALF = 65536;
constexpr int BRANCHING = 290;  // the species whose second evolution depends on the upper half
constexpr size_t LONGEST = 7;

// Text must be used up completely: "12" gives 12, "12a" gives none. The fallback -1 fails the last
// test, as do negative numbers, fractions, NaN and infinity.
std::optional<double> wholeNumber(const Value& value) {  // accepts a number written as text
  double number = value.number(-1);
  if (value.isText()) {
    const std::string_view text = value.text();
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return {};
  }
  return number >= 0 && std::isfinite(number) && number == std::floor(number) ? std::optional(number) : std::nullopt;
}

int high(uint32_t number) { return int(number >> 16); }
int low(uint32_t number) { return int(number & 0xFFFF); }

std::optional<int> hexDigits(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
  // from_chars accepts a minus sign for an int, so "-1" has to be refused here.
  return !text.empty() && text[0] != '-' && error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

size_t rawPlace(int generation) { return generation == 1 ? 24 : 12; }  // position of the id's four hex digits in `cartRaw`

}  // namespace

// --- reading

std::optional<int> TrainerIdentity::u16(const Value& value) {
  const auto number = wholeNumber(value);
  return number ? std::optional(int(std::fmod(*number, HALF))) : std::nullopt;
}

std::optional<uint32_t> TrainerIdentity::packed(const Value& id, const Value& secretId) {
  const auto number = wholeNumber(id);
  if (!number || *number >= HALF * HALF) return {};
  const uint32_t whole = uint32_t(*number);
  // A readable secret id wins over the id's upper half: id 131073 (2 × 65536 + 1) stays 131073
  // without one and becomes 327681 with secret id 5.
  return uint32_t(u16(secretId).value_or(high(whole))) << 16 | uint32_t(low(whole));
}

std::string TrainerIdentity::nameOf(const Value& save, int generation) {
  Value name = generation == 3 ? save["name"] : Value();
  if (generation == 3 && name.isNone()) name = save["playerName"];
  if (name.isNone()) name = save["player"]["name"];
  return std::string(name.text());
}

std::optional<std::string> TrainerIdentity::dezName(const Value& dez) {
  for (std::string_view field : NAMES)
    if (const Value name = dez[field]; !name.isNone()) {
      if (name.isText()) return std::string(name.text());
      // A field that is present but not text ends this search: later fields are not tried, and
      // only `cartOt` can still supply a name.
      break;
    }
  const std::string_view codes = dez["cartOt"].text();
  if (!dez["cartOt"].isText() || codes.find_first_not_of("0123456789abcdefABCDEF") != codes.npos) return {};
  std::string name;
  for (size_t i = 0; i + 1 < codes.size(); i += 2) {
    const uint8_t code = uint8_t(*hexDigits(codes.substr(i, 2)));
    if (code == CharacterSet::END) break;
    const std::string_view sign = CharacterSet::of(1, code);
    if (sign.empty()) return {};
    name += sign;
  }
  return name;
}

std::optional<int> TrainerIdentity::rawId(const Value& dez, int generation) {
  const std::string_view raw = dez["cartRaw"].text();
  const size_t at = rawPlace(generation);
  return generation == 3 || raw.size() < at + 4 ? std::nullopt : hexDigits(raw.substr(at, 4));
}

// If the save has no secret id, it is taken from the player's own creatures.
static std::optional<int> secretIn(const Value& list, int id, std::string_view name) {
  if (const Table* rows = list.table())
    for (const auto& [place, dez] : *rows)
      if (TrainerIdentity::u16(dez["otId"]) == id && TrainerIdentity::dezName(dez) == name)
        if (auto secret = TrainerIdentity::u16(dez["otSecretId"])) return secret;
  return {};
}

// Looks in the party, then in the boxes from 1 up to the first missing one. Without a match that
// has a readable secret id, the result is 0.
static int secretOfOwn(const Value& save, int id, std::string_view name) {
  auto secret = secretIn(save["party"], id, name);
  const Value boxes = save["storage"]["boxes"];
  for (int box = 1; !secret && !boxes[box].isNone(); ++box) secret = secretIn(boxes[box]["mons"], id, name);
  return secret.value_or(0);
}

std::optional<TrainerProfile> TrainerIdentity::profile(const Value& save, int generation) {
  const std::string name = nameOf(save, generation);
  const Value id = generation == 3 ? save["trainerId"] : save["player"]["id"];
  const auto both = packed(id, generation == 3 ? save["secretId"] : Value(0));
  if (!both || name.empty()) return {};
  TrainerProfile found{.id = low(*both), .name = name};
  if (generation != 3) return found;
  // An id below 65536 has nothing in its upper half, so a 0 there does not count as a stored
  // secret id. A larger one carries it: trainerId 131073 without secretId gives id 1 and secret id
  // 2.
  const bool unknown = save["secretId"].isNone() && wholeNumber(id) < HALF;
  found.sid = unknown ? secretOfOwn(save, found.id, name) : high(*both);
  return found;
}

// --- finding the owner

std::string TrainerIdentity::key(int generation, int id, std::string_view name, int secretId) {
  // The length stands before the name, so a `|` inside a name cannot make the keys of two players
  // equal. Generation 1, id 5 and name AB give "1|5|2|AB|0", whatever the secret id.
  return *format("%d|%d|%d|%s|%d", generation, id, name.size(), name, generation == 3 ? secretId : 0);
}

const TrainerProfile* TrainerIdentity::owner(const Value& dez, int generation, const Owners& owners, const TrainerProfile* local) {
  auto id = u16(dez["otId"]);
  if (!id) id = rawId(dez, generation);
  if (!id) return nullptr;
  const auto both = packed(dez["otId"], dez["otSecretId"]);
  int secret = generation == 3 && both ? high(*both) : 0;
  auto name = dezName(dez);
  const bool maybeHis = local && !dez["traded"].truthy() && *id == local->id;
  const int localSecret = local ? local->sid.value_or(0) : 0;
  // A creature without a readable name counts as the local player's if it was not traded and the
  // ids match; in generation 3 the secret ids must match too.
  if (!name && maybeHis && (generation != 3 || secret == localSecret)) name = local->name;
  if (!name) return nullptr;
  // Here the record says nothing about a secret id: the field is absent and otId fits in 16 bits.
  // Id and name are the local player's, so his secret id completes the key; with 0 the lookup
  // could miss him.
  if (generation == 3 && maybeHis && *name == local->name && dez["otSecretId"].isNone() && wholeNumber(dez["otId"]) == *id)
    secret = localSecret;
  const auto found = owners.find(key(generation, *id, *name, secret));
  return found == owners.end() ? nullptr : &found->second;
}

// --- changing the trainer

Result<uint32_t> TrainerIdentity::personality(const Value& dez, const TrainerProfile& target) {
  static constexpr int VARIANTS = 8, MADE_PLAIN = 25600;
  const Value given = dez["personality"];
  if (!given.isNumber() || !wholeNumber(given) || given.number() >= HALF * HALF)
    return fail("A Gen 3 Kivvet has no valid personality value.");
  const uint32_t was = uint32_t(given.number()), owner = packed(dez["otId"], dez["otSecretId"]).value_or(0);
  const int secret = target.sid.value_or(0);
  const Value said = dez["isShiny"];
  const bool shiny = said.isNone() ? Kivvet::isShiny(was, low(owner), high(owner)) : said.truthy();
  if (Kivvet::isShiny(was, target.id, secret) == shiny) return was;
  const int upper = high(was), lower = low(was);
  // A step of 25600 (25 × 1024) ends the shininess but keeps the remainder of the whole value by
  // 25, that of the upper half by 10, and the upper half's lowest ten bits. Where adding would
  // pass 65535 it subtracts: 60000 becomes 34400.
  if (!shiny) return uint32_t(upper + MADE_PLAIN <= 0xFFFF ? upper + MADE_PLAIN : upper - MADE_PLAIN) << 16 | uint32_t(lower);

  const Value species = dez["species"];
  const bool letters = species == Kivvet::LETTER_SPECIES, branching = species == BRANCHING;
  auto same = [&](uint32_t p) {
    return p % 25 == was % 25 && p % 2 == was % 2 && (!letters || Kivvet::letterForm(p) == Kivvet::letterForm(was)) &&
           (!branching || (high(p) % 10 < 5) == (upper % 10 < 5));
  };
  for (int offset = 0; offset < (letters ? 65536 : 256); ++offset) {
    // Ordinary species keep the lowest byte and step only the one above it, with wraparound:
    // 0xFF12 is followed by 0x0012. For the letter species all 65536 lower halves are candidates,
    // beginning with the present one.
    const int half = letters ? (lower + offset) & 0xFFFF : (lower & 255) | (((lower >> 8) + offset) & 255) << 8;
    // The upper half is solved from the lower one: XORing the id, the secret id and both halves
    // leaves exactly `variant`, 0 to 7, which makes the value shiny for the target.
    for (int variant = 0; variant < VARIANTS; ++variant)
      if (const uint32_t p = uint32_t(target.id ^ secret ^ half ^ variant) << 16 | uint32_t(half); same(p)) return p;
  }
  return fail("Shininess and this Kivvet's personality traits cannot be preserved together.");
}

Result<std::string> TrainerIdentity::nameCodes(std::string_view name, int generation) {
  const auto codes = CharacterSet::encode(name, generation);
  if (!codes) return fail("The trainer name cannot be represented in a Gen " + std::to_string(generation) + " save.");
  if (codes->size() > LONGEST) return fail("The trainer name is longer than the game's seven-character limit.");
  return *codes;
}

std::string TrainerIdentity::hex(std::string_view bytes) {
  std::string text;
  // Without the cast to uint8_t, a char from 0x80 up could be negative and print as eight digits.
  for (char byte : bytes) text += *format("%02X", int(uint8_t(byte)));
  return text;
}

Result<bool> TrainerIdentity::rename(Table& dez, std::string_view name, int generation) {
  bool changed = false, named = false;
  auto write = [&](std::string_view field, std::string_view text) {
    changed |= !(dez.get(field) == text);
    dez.set(field, text);
  };
  for (std::string_view field : NAMES)
    if (dez.has(field)) {
      named = true;
      write(field, name);
    }
  if (!named) write(generation == 3 ? "otName" : "ot", name);
  if (generation != 1 || !dez.get("cartOt").isText()) return changed;
  const auto codes = nameCodes(name, 1);
  if (!codes) return fail(codes.error());
  const std::string_view old = dez.get("cartOt").text();
  std::string field = hex(*codes) + "50";
  // Keeps the field's length, which the day care block of generation 1 depends on: a name of 3
  // codes makes 8 digits, and the other 14 of 22 come from the old text.
  if (old.size() > field.size()) field += old.substr(field.size());
  write("cartOt", field);
  return changed;
}

void TrainerIdentity::writeRawId(Table& dez, int generation, int id) {
  std::string raw(dez.get("cartRaw").text());
  const size_t at = rawPlace(generation);
  if (generation == 3 || raw.size() < at + 4) return;
  dez.set("cartRaw", raw.replace(at, 4, *format("%04X", id)));
}

}  // namespace box
