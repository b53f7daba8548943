/*
 * Works out which gift egg a generation 3 save can receive next, and builds it. `progress` counts
 * the creatures its trainer has deposited, compares the highest count with the thresholds in
 * `AWARDS`, and reads from the save's flags which eggs are taken. `recordProgress` stores that
 * highest count in a draft of the box state, `create` makes the egg from a seed, and `claim` marks
 * it as taken in the save.
 */
#include "box/gift_eggs.hpp"

#include "box/trainer_identity.hpp"
#include "core/game_version.hpp"
#include "save/save_meta.hpp"

namespace box {

// Each half of the ID is looked up on its own, first at the top level of the save and then under
// `player`. A missing secret ID gives no result.
std::optional<uint32_t> GiftEggs::trainerId(const Value& save) {
  Value id = save["trainerId"], secret = save["secretId"];
  if (id.isNone()) id = save["player"]["trainerId"];
  if (secret.isNone()) secret = save["player"]["secretId"];
  return secret.isNone() ? std::nullopt : TrainerIdentity::packed(id, secret);
}

// The key under which progress is stored. Path and version are part of it, so a save moved to
// another path starts with a new record.
std::string GiftEggs::identity(const BoxSource& source, const Value& save) {
  const auto trainer = trainerId(save);
  Value who = save["meta"]["playthroughId"];
  for (const char* name : {"name", "playerName"})
    if (who.isNone()) who = save[name];
  return source.version + "|" + source.path + "|" + (trainer ? std::to_string(*trainer) : "nil") + "|" + (who.isNone() ? "" : toText(who));
}

// Bit 0: the first egg is taken. Bits 1 and 2: how many further ones. Higher bits belong to the save and are kept.
void GiftEggs::claim(Table& save, int award) {
  const int old = flags(Ref<Table>(&save));
  // Award 3 with old flags 11: 11 - 3 keeps 8, then + 1 + 4 gives 13. Awards 1 to 4 fit into the
  // three low bits; a fifth would spill into the save's own.
  save.set("boxFlags", old - old % 8 + 1 + (award - 1) * 2);
}

auto GiftEggs::progress(const Table& state, const BoxSource& source, const Value& save) -> Result<Progress> {
  if (source.generation() != 3) return fail("Original Box gift eggs require a Gen 3 save.");
  const auto trainer = trainerId(save);
  if (!trainer) return fail("This save needs a recorded trainer ID and secret ID for Box gifts.");
  Progress found{.key = identity(source, save)};
  for (int box = 1; box <= Store::BOXES; ++box)
    for (const auto& [slot, entry] : *state.get("boxes")[box]["mons"].table())
      found.current += entry["generation"] == 3 && entry["depositorId"] == *trainer;
  // The peak does not fall when creatures are withdrawn: with 100 recorded and 40 present it stays
  // 100.
  found.peak = std::max(found.current, state.get("progress")[found.key].whole());
  const int taken = flags(save);
  // Flags 13 have bit 0 set and hold 2 in the next two bits, so award 4 is next. With bit 0 clear
  // it is award 1.
  found.nextAward = taken & 1 ? (taken >> 1 & 3) + 2 : 1;
  // The range test has to come first, because after the last award `nextAward` points past the
  // table.
  found.eligible = found.nextAward <= int(std::size(AWARDS)) && found.peak >= AWARDS[found.nextAward - 1].threshold;
  return found;
}

// Counts from the draft, so deposits already made in it are included. If `progress` fails, nothing
// is recorded.
void GiftEggs::recordProgress(Draft& next, const BoxSource& source, const Value& save) {
  if (const auto now = progress(next.root(), source, save)) next.part("progress").set(std::string_view(now->key), now->peak);
}

// The same number, seed and data give the same egg.
auto GiftEggs::create(const CatalogData& data, int number, uint32_t seed) -> Result<Egg> {
  if (number < 1 || number > int(std::size(AWARDS)) || !data.ready || !data.giftTrainer.isText())
    return fail("Import this game's complete species and move data first.");
  const Award& award = AWARDS[number - 1];
  const Value species = data.speciesOf(award.national), meta = data.meta->get(species), cycles = meta["eggCycles"];
  if (species.isNone() || cycles.isNone() || meta["growthRate"].isNone()) return fail("The gift species data is incomplete.");

  // Advances the 32-bit seed, which wraps on overflow, and returns its upper 16 bits.
  auto draw = [&] { return (seed = seed * 0x41C64E6D + 0x6073) >> 16; };
  // The order of the draws is part of the result: swapping two would give another egg for the same
  // seed.
  const uint32_t high = draw(), low = draw(), first = draw(), second = draw();
  auto ivs = table();
  constexpr const char* STATS[] = {"hp", "atk", "def", "spe", "spa", "spd"};
  // Three values of 5 bits come from each draw, so each lies between 0 and 31. For `i` = 4 it is
  // bits 5 to 9 of `second`.
  for (int i = 0; i < 6; ++i) ivs->set(STATS[i], (i < 3 ? first : second) >> i % 3 * 5 & 31);
  auto moves = list(), pp = list();
  for (int move : award.moves) {
    // A zero ends the list, so an award can have fewer moves than places.
    if (!move) break;
    const Value full = data.battleMoves->get(move)["pp"];
    if (!full.isNumber()) return fail("The gift move data is incomplete.");
    moves->append(move);
    pp->append(full);
  }
  const Value abilities = data.abilities->get(species);
  // Only a species with a second ability lets the lowest bit of the personality choose; otherwise
  // it is ability 0.
  const bool two = abilities[2].number() > 0;
  // `friendship` holds the egg cycles as well, because generation 3 counts down to hatching in
  // that field.
  const Ref<Table> egg = table({{"species", species},
                                {"speciesId", species},
                                {"speciesNumbering", "internal"},
                                {"personality", high << 16 | low},
                                {"ivs", ivs},
                                {"evs", table()},
                                {"contest", table()},
                                {"level", 5},
                                {"exp", Catalog::experienceAt(data, species, 5)},
                                {"nickname", "EGG"},
                                {"otName", data.giftTrainer},
                                {"ot", data.giftTrainer},
                                {"isEgg", true},
                                {"friendship", cycles},
                                {"eggCycles", cycles},
                                {"metGame", core::GameVersion::find(data.version)->gameCode},
                                {"abilityNum", two ? int(low & 1) : 0},
                                {"moves", moves},
                                {"pp", pp},
                                {"cartExtra", table({{"nicknameBytes", list({0x60, 0x6F, 0x8B, 0xFF})}, {"nicknameLanguage", 1}})}});
  for (const auto& [field, value] : {std::pair("otId", 0),
                                     {"otSecretId", 0},
                                     {"language", 1},
                                     {"otGender", 1},
                                     {"kivball", 4},
                                     {"metLocation", 255},
                                     {"metLevel", 0},
                                     {"ribbons", 0},
                                     {"markings", 0},
                                     {"kivrus", 0},
                                     {"heldItem", 0},
                                     {"ppBonusesPacked", 0}})
    egg->set(field, value);
  // The advanced seed goes back to the caller, so a further egg can continue the sequence instead
  // of repeating it.
  return Egg{egg, seed};
}

}  // namespace box
