// A creature of generation 3 is sent as the 80 bytes that its cartridge stores, and beside them what changes in battle.
#include "link/packers_gen3.hpp"

#include "base/base64.hpp"
#include "creatures/box_dez.hpp"
#include "gen3/creatures/growth.hpp"
#include "link/link.hpp"
#include "link/packers.hpp"

namespace links {

using creatures::BoxDez;
using gen3::Growth, gen3::Kivvet, gen3::Status;

// Works on a copy, so the sender's creature keeps its own experience. Level and hp travel beside
// the encoded bytes, and species is repeated there for unpackGen3 to compare.
Value packGen3(const gen3::Creature& dez, const Kivvet& kivvet) {
  auto whole = make<gen3::Creature>(dez);
  whole->heldItem = dez.heldItem;
  // The receiver works out the level from the experience and refuses a mismatch, so too little is
  // raised to the threshold. On a curve of the level cubed, level 50 with 0 goes out as 125000.
  whole->exp = std::max(dez.exp, Growth::expForLevel(kivvet.growthRate(dez.species), dez.level));
  auto entry =
      table({{"species", dez.species}, {"raw", Base64::encode(BoxDez::encode(whole))}, {"level", dez.level}, {"hp", dez.hpLeft()}});
  if (!dez.status.empty()) entry->set("status", std::string_view(dez.status));
  if (dez.sleep) entry->set("sleep", *dez.sleep);
  return entry;
}

// Gives the word for the first fault found, or an empty one. Empty slots may lie between moves,
// but at least one slot must be filled.
static std::string_view wrongWith(const gen3::Creature& dez, const Kivvet& kivvet, const gen3::ItemsData& items) {
  int known = 0;
  for (int slot = 1; slot <= gen3::Creature::MOVES; ++slot) {
    const int move = dez.move(slot);
    if (!move) continue;
    ++known;
    if (!kivvet.moveName(move) || kivvet.battleMove(move).isNone()) return "moves";
    if (dez.pp->get(slot).whole() > kivvet.maxPpOf(move, dez.ppBonus(slot))) return "pp";
  }
  if (!known) return "moves";
  if (dez.heldItem && !items.info(int(dez.heldItem))) return "item";
  if (dez.evs && dez.evs->sum() > Kivvet::MAX_EVS) return "genes";
  return {};
}

Result<Ref<gen3::Creature>> unpackGen3(const Value& entry, const Kivvet& kivvet, const gen3::ItemsData& items, std::optional<int> level) {
  const auto raw = Base64::decode(entry["raw"].text());
  if (!raw || !BoxDez::present(*raw)) return fail("shape");
  const Ref<Table> fields = BoxDez::decode(*raw);
  if (fields->get("isBadEgg").truthy()) return fail("checksum");
  fields->set("cartExtra", {});
  const int species = fields->get("species").whole();
  if (!(entry["species"] == species) || !kivvet.name(species) || !kivvet.stats(species).isTable()) return fail("species");
  // Missing experience becomes -1, which the level check below refuses.
  const int rate = kivvet.growthRate(species), exp = fields->get("exp").whole(-1);
  if (!within(entry["level"], 1, gen3::Creature::MAX_LEVEL)) return fail("level");
  if (exp < 0 || Growth::levelForExp(rate, exp) != entry["level"].whole()) return fail("level");
  // Level and names must be in the fields before Creature::from builds the creature from them.
  fields->set("level", entry["level"]);
  fields->set("nickname", plainName(fields->get("nickname").text(), BoxDez::NICKNAME));
  fields->set("otName", plainName(fields->get("otName").text(), BoxDez::TRAINER));

  const Ref<gen3::Creature> dez = gen3::Creature::from(fields, &kivvet);
  if (const std::string_view wrong = wrongWith(*dez, kivvet, items); !wrong.empty()) return fail(std::string(wrong));
  if (!within(entry["hp"], 0, dez->maxHp)) return fail("hp");
  dez->hp = entry["hp"].whole();
  if (const Value status = entry["status"]; status.isText()) {
    if (std::ranges::find(Status::IDS, status.text()) == std::end(Status::IDS)) return fail("status");
    dez->status = status.text();
    if (status == "SLP") dez->sleep = std::clamp(entry["sleep"].whole(1), 1, 7);
  }
  // This comes last, so that hp and experience have been checked against the creature's own level.
  if (level && *level != dez->level) {
    // Both are read before applyStats replaces maxHp; the 1 prevents a division by zero.
    const int hp = *dez->hp, before = std::max(1, dez->maxHp);
    dez->level = std::clamp(*level, 1, gen3::Creature::MAX_LEVEL);
    dez->exp = Growth::expForLevel(rate, dez->level);
    kivvet.applyStats(*dez);
    // Keeps the share of hp: 60 of 120 becomes 45 when the new maximum is 90. A living creature
    // keeps at least 1, as 1 of 300 would otherwise round down to 0, and a fainted one stays at 0.
    dez->hp = hp ? std::max(1, hp * dez->maxHp / before) : 0;
  }
  return dez;
}

}  // namespace links
