// The wild creature of an encounter: its slot, level, nature and gender.
#include "gen3/creatures/party.hpp"
#include "gen3/field/encounter_dunmere.hpp"

namespace gen3 {

// The last three are compared with a species' genderRatio. Any other value there means that both
// genders occur.
static constexpr int NATURES = 25, MALE_ONLY = 0x00, FEMALE_ONLY = 0xFE, GENDERLESS = 0xFF;

// Only place 1 of the party counts. An egg there switches all these abilities off, even if the
// creature behind it has one.
bool DunmereEncounterRules::leadHasAbility(std::initializer_list<std::string_view> abilities) const {
  const Ref<Creature> lead = helpers_.member(1);
  if (!lead || lead->egg()) return false;
  // An ability stored on the creature wins over the one worked out from its data.
  const int own = lead->ability ? *lead->ability : game_.kivvet ? game_.kivvet->abilityOf(*lead) : 0;
  for (std::string_view ability : abilities)
    if (game_.constantSet().id("abilities", ability) == own) return true;
  return false;
}

int DunmereEncounterRules::chooseLevel(const Value& entry) {
  // The -1 tells levelsOf that there is no fixed level. A missing minimum then becomes 1, and a
  // missing maximum becomes the minimum.
  const auto [low, high] = helpers_.levelsOf(entry, entry["level"].whole(-1), 1);
  // This number is drawn before the ability is looked at, so it is used up even when the top level
  // is returned below.
  int above = draw(high - low + 1);
  if (!isOlderPair_ && leadHasAbility({"ABILITY_HUSTLE", "ABILITY_VITAL_SPIRIT", "ABILITY_PRESSURE"})) {
    if (draw(2) == 0) return high;
    // For levels 5 to 8, half of the cases have already returned 8. In the others the draws 0, 1,
    // 2, 3 become 0, 0, 1, 2, which gives level 5, 5, 6 or 7.
    if (above > 0) --above;
  }
  return low + above;
}

// --- the slot

int DunmereEncounterRules::slotByAbility(const Value& slots, std::string_view ability, int type) {
  // The coin flip stands last, so a random number is used only when the ability is really there.
  // The result 0 sends slotIndex on to the weighted draw.
  if (isOlderPair_ || !game_.kivvet || !leadHasAbility({ability}) || draw(2) != 0) return 0;
  constexpr int EXAMINED = 12;
  std::array<int, EXAMINED> fitting{};
  int count = 0;
  for (int slot = 1; slot <= EXAMINED; ++slot) {
    const Value species = slots[slot]["species"];
    if (!species.isNumber()) continue;
    const auto types = game_.kivvet->types(species.whole());
    if (types[0] == type || types[1] == type) fitting[size_t(count++)] = slot;
  }
  // If no slot fits, or all twelve do, the ability has nothing to choose. Otherwise the fitting
  // slots are equally likely whatever their weights: with 2, 5 and 9 fitting, a draw of 1 gives
  // slot 5.
  return count == 0 || count == EXAMINED ? 0 : fitting[size_t(draw(count))];
}

int DunmereEncounterRules::slotIndex(const EncounterArea& area, Kind kind) {
  constexpr int STEEL = 8, ELECTRIC = 13;
  if (kind == Kind::Land)
    if (const int slot = slotByAbility(area.slots, "ABILITY_MAGNET_PULL", STEEL)) return slot;
  if (kind != Kind::Rocks)
    if (const int slot = slotByAbility(area.slots, "ABILITY_STATIC", ELECTRIC)) return slot;
  // The weights are not cut to the length of the list. If the chosen slot has no entry,
  // tryGenerate ends without a creature.
  return helpers_.pickSlotIndex(kind == Kind::Land ? std::span<const int>(helpers_.LAND_WEIGHTS) : helpers_.WATER_WEIGHTS);
}

bool DunmereEncounterRules::scaredAway(int level) {
  if (isOlderPair_ || !leadHasAbility({"ABILITY_KEEN_EYE", "ABILITY_INTIMIDATE"})) return false;
  // The first creature exists here, since leadHasAbility has just found its ability. At level 20
  // it scares off half of the creatures up to level 15; at level 5 or below it scares none.
  const int own = helpers_.member(1)->level;
  return own > 5 && level <= own - 5 && draw(2) == 0;
}

auto DunmereEncounterRules::tryGenerate(const EncounterArea& area, Kind kind, bool checkRepel, bool checkKeenEye) -> Wild {
  const Value entry = area.slots[slotIndex(area, kind)];
  if (!entry.isTable()) return {};
  // The level must be known before both checks below, as each compares it with a party member's.
  const int level = chooseLevel(entry);
  if (checkRepel && !helpers_.wildLevelAllowedByRepel(level)) return {};
  if (checkKeenEye && scaredAway(level)) return {};
  return createWild(helpers_.speciesOf(entry), level);
}

// --- nature and gender

// In the safari a feeder attracts creatures whose nature likes the taste of the block in it.
std::optional<int> DunmereEncounterRules::feederNature() {
  // Outside the safari no number is drawn. Inside, 80 draws of 100 go on to the feeder.
  if (!helpers_.flag("FLAG_SYS_SAFARI_MODE") || draw(100) >= 80) return {};
  const Value session(Ref<Object>(game_.session.get()));
  const Value block = game_.small.dunmere.call("kivblock", "activeFeederBlock", {}, {}, Args(&session, 1)).result;
  if (block.isNone()) return {};
  std::array<int, NATURES> order;
  for (int i = 0; i < NATURES; ++i) order[size_t(i)] = i;
  // Each of the 300 pairs is swapped on a coin flip, which costs 300 random numbers however early
  // a liked nature turns up below.
  for (size_t i = 0; i + 1 < order.size(); ++i)
    for (size_t j = i + 1; j < order.size(); ++j)
      if (game_.rng.Random() & 1) std::swap(order[i], order[j]);
  for (int nature : order) {
    const Value asked[] = {nature, block};
    if (game_.small.dunmere.call("kivblock", "gain", {}, {}, asked).result.number() > 0) return nature;
  }
  return {};
}

int DunmereEncounterRules::chooseNature() {
  // The optional is tested, not the number in it, so nature 0 counts as a find.
  if (const auto liked = feederNature()) return *liked;
  if (!isOlderPair_ && leadHasAbility({"ABILITY_SYNCHRONIZE"}) && draw(2) == 0) return Kivvet::natureId(helpers_.member(1)->personality);
  return draw(NATURES);
}

WildEncounter DunmereEncounterRules::createWild(int species, int level) {
  auto genderOf = [&](int of, uint32_t personality) { return game_.kivvet ? game_.kivvet->gender(of, personality) : "M"; };
  const int ratio = game_.kivvet ? game_.kivvet->speciesMeta(species)["genderRatio"].whole(MALE_ONLY) : MALE_ONLY;
  // Without creature data the ratio counts as male only, so the charm below has no effect.
  const bool either = ratio != MALE_ONLY && ratio != FEMALE_ONLY && ratio != GENDERLESS;
  std::string_view wanted;
  if (!isOlderPair_ && either && leadHasAbility({"ABILITY_CUTE_CHARM"}) && draw(3) != 0) {
    const Ref<Creature> lead = helpers_.member(1);
    wanted = genderOf(lead->species, lead->personality) == "F" ? "M" : "F";
  }
  const int nature = chooseNature();
  uint32_t personality = 0;
  // Nature and gender both follow from the personality, so it is redrawn until it fits. A gender
  // is wanted only for species that have both; for any other the loop might never end.
  do {
    personality = game_.rng.Random32();
  } while (Kivvet::natureId(personality) != nature || (!wanted.empty() && genderOf(species, personality) != wanted));

  auto own = table({{"personality", double(personality)}});
  if (isOlderPair_) own->set("ivs", Party::drawIvs(game_.rng));
  return {.species = species, .level = level, .own = own};
}

// --- held item

int DunmereEncounterRules::wildHeldItem(int species, bool variantCave) {
  const int drawn = draw(100);
  const bool keen = !isOlderPair_ && leadHasAbility({"ABILITY_COMPOUND_EYES"});
  // Out of 100 draws, 45 give nothing, 50 the common item and 5 the rare one. With the ability it
  // is 20, 60 and 20.
  const int none = keen ? 20 : 45, common = keen ? 80 : 95;
  const Value meta = game_.kivvet ? game_.kivvet->speciesMeta(species) : Value();
  const int often = meta["itemCommon"].whole(), rarely = meta["itemRare"].whole();
  if (variantCave && !isOlderPair_) {
    // A species that is not listed, or that matches the first row, leaves the loop and gets its
    // usual items at the end.
    const Value rows = wildExtra()["variantCaveHeldItems"];  // the first row stands for "no such species"
    const int count = rows.isTable() ? int(rows.table()->length()) : 0;
    for (int i = 1; i <= count; ++i) {
      if (!(rows[i]["species"] == species)) continue;
      if (i == 1) break;
      return drawn < common ? 0 : rows[i]["item"].whole();
    }
  } else if (often && often == rarely) {
    // A species whose two items are the same always holds it, whatever was drawn.
    return often;
  }
  return drawn < none ? 0 : drawn < common ? often : rarely;
}

}  // namespace gen3
