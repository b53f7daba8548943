// The berry that only a card brings. Its bytes say what it does, like those of other items, but it may do several things at once.
#include "gen3/creatures/experience.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/items/item_use.hpp"

namespace gen3 {
namespace {

// Turns the bytes of the card's berry into changes on a creature. cardKind sorts the bytes into a
// single kind, useCard picks the message on the map by that kind, and applyCard does the work,
// which may be several effects in one call. Flags sit in the first six bytes, and parameterOf
// finds their parameters from byte 6 on. The steps of applyCard share `gained`, the last rise of
// the maximum HP, so new stats have to be computed before the healing that may use it.
constexpr std::string_view LEVEL_UP_HP = "levelUpHP";  // the HP that were gained when the stats were last computed
constexpr int FULL = 255, HALF = 254, BY_LEVEL = 253;

struct Trains {
  size_t byte;
  int bit;
  std::string_view stat;
};
// The order of the rows counts: applyCard trains in this order, and trainsOf returns the first
// match, which is the stat that useCard names.
constexpr Trains TRAINS[] = {{4, 2, "atk"}, {4, 1, "hp"}, {5, 8, "spa"}, {5, 4, "spd"}, {5, 2, "spe"}, {5, 1, "def"}};

int at(std::span<const int> bytes, size_t byte) { return byte < bytes.size() ? bytes[byte] & 0xFF : 0; }

// Parameters follow in the order of their bits.
int parameterOf(std::span<const int> bytes, size_t byte, int bit) {
  static constexpr std::pair<size_t, int> ORDER[] = {{4, 1}, {4, 2}, {4, 4},  {4, 8},  {5, 1},  {5, 2},
                                                     {5, 4}, {5, 8}, {5, 32}, {5, 64}, {5, 128}};
  // A place depends on which earlier flags are set. With byte 4 = 0x05, bit 1 has its parameter in
  // byte 6 and bit 4 in byte 7; with byte 4 = 0x04, bit 4 has it in byte 6.
  size_t place = 6;
  for (const auto& [mark, flag] : ORDER) {
    if (!(at(bytes, mark) & flag)) continue;
    if (mark == byte && flag == bit) return at(bytes, place);
    ++place;
  }
  return 0;
}

const Trains* trainsOf(std::span<const int> bytes) {
  const auto row = std::ranges::find_if(TRAINS, [&](const Trains& row) { return at(bytes, row.byte) & row.bit; });
  return row == std::end(TRAINS) ? nullptr : row;
}

}  // namespace

bool ItemUse::isCardBerry(const Value& item) const {
  return numberOf(item) == ItemsData::LAST_BERRY && game_.small.enigma->matches(game_.session.get());
}

// The first test that fits decides, so their order is a ranking. Byte 3 = 0x42 is "level" on the
// map although it also cures, and "none" in a battle.
std::string_view ItemUse::cardKind(std::span<const int> bytes, bool inBattle) {
  if (at(bytes, 0) & 0x3F || at(bytes, 1) || at(bytes, 2) || at(bytes, 3) & 0x80) return inBattle ? "battle" : "none";
  if (at(bytes, 0) & 0x40) return "revive";  // the whole party
  if (at(bytes, 3) & 0x40) return inBattle ? "none" : "level";
  if (at(bytes, 3) & 0x3E) return "status";
  if (at(bytes, 3) & 1 || at(bytes, 0) & 0x80) return inBattle ? "status" : "none";
  if (at(bytes, 4) & 0x40) return "revive";
  if (at(bytes, 4) & 4) return "heal";
  if (trainsOf(bytes)) return inBattle ? "none" : "vitamin";
  if (at(bytes, 4) & 0x80) return inBattle ? "none" : "evo";
  if (at(bytes, 4) & 8) return "pp";
  return !inBattle && (at(bytes, 4) & 0x20 || at(bytes, 5) & 0x10) ? "pp" : "none";
}

ItemUse::CardDone ItemUse::applyCard(const Ref<Creature>& whom, int moveSlot, const CardUse& use) {
  CardDone done;
  if (!whom) return done;
  // A preview runs the same calculations on a copy. The tests of `use.preview` below hold back the
  // stored gain, the event, the `healed` callback, the evolution itself and the friendship.
  const Ref<Creature> dez = use.preview ? whom->copy() : whom;
  const std::span<const int> bytes = use.bytes;
  Object& memory = use.memory ? *use.memory : static_cast<Object&>(*game_.session);
  // A healing parameter of 253 restores this many HP, even if no step of this call computes new
  // stats.
  int gained = memory.get(LEVEL_UP_HP).whole();
  // New stats: a creature that has not fainted also gains the additional HP.
  auto summed = [&](int hp, int before) {
    // With 20 of 50 HP and a new maximum of 53, the gain is 3 and the HP become 23. The value kept
    // for later healing is at least 1, even if the maximum did not rise.
    gained = std::max(dez->maxHp - before, 0);
    if (hp > 0) dez->hp = std::min(dez->maxHp, hp + gained);
    gained = std::max(gained, 1);
    if (!use.preview) memory.set(LEVEL_UP_HP, gained);
  };

  if ((at(bytes, 0) & 0x80 || at(bytes, 3) & 1) && use.calm) done.changed |= use.calm();
  if (use.boost) done.changed |= use.boost();
  if (at(bytes, 3) & 0x40 && dez->level < Creature::MAX_LEVEL) {
    const int hp = dez->hpLeft(), before = dez->maxHp;
    ++dez->level;
    Experience::syncExpToLevel(*game_.kivvet, *dez);
    game_.kivvet->applyStats(*dez);
    dez->hp = std::min(hp, dez->maxHp);
    summed(hp, before);
    if (!use.preview) levelUpEvent(dez);
    done.changed = true;
  }
  if (at(bytes, 3) & 0x3E) done.changed |= !clearStatus(*dez, {}, bytes).empty();

  for (const Trains& row : TRAINS) {
    if (!(at(bytes, row.byte) & row.bit)) continue;
    const int points = signedByte(parameterOf(bytes, row.byte, row.bit)), hp = dez->hpLeft(), before = dez->maxHp;
    // Only raising meets this limit. Stats trained by earlier rows stay trained, but healing,
    // power points, evolution and friendship are skipped.
    if (points > 0 && Kivvet::evCount(*dez) >= Kivvet::MAX_EVS) {
      done.aborted = true;
      return done;
    }
    if (!(points > 0 ? game_.kivvet->raiseEvFromItem(*dez, row.stat, points) : game_.kivvet->lowerEvFromItem(*dez, row.stat, points)))
      continue;
    summed(hp, before);
    done.changed = true;
  }

  const int hp = dez->hpLeft();
  const bool revives = at(bytes, 4) & 0x40;
  // The revive flag has to agree with the creature's state: with it only a fainted one is healed,
  // without it only one that still has HP.
  if (at(bytes, 4) & 4 && revives == (hp <= 0) && hp < dez->maxHp) {
    int amount = parameterOf(bytes, 4, 4);
    if (amount == FULL) amount = dez->maxHp;
    if (amount == HALF) amount = std::max(1, dez->maxHp / 2);
    if (amount == BY_LEVEL) amount = gained;
    if (amount > 0) {
      dez->hp = std::min(dez->maxHp, hp + amount);
      done.restored = *dez->hp - hp;
      done.changed = true;
      if (!use.preview && use.healed) use.healed(hp, dez->maxHp, revives);
    }
  }
  done.changed |= changePp(*dez, bytes, moveSlot);
  // A preview only asks whether there is a target, since useEvolutionStone would really evolve the
  // creature.
  if (at(bytes, 4) & 0x80)
    done.changed |=
        use.preview ? Evolution(game_).itemTarget(*dez, ItemsData::LAST_BERRY) > 0 : useEvolutionStone(dez, ItemsData::LAST_BERRY).ok;
  // Friendship is a side effect: it moves only after something else has changed, and does not
  // count as a change itself.
  if (!done.changed || use.preview || !(at(bytes, 5) & 0xE0)) return done;
  Kivvet::Tiers liked{};
  for (size_t tier = 0; tier < liked.size(); ++tier) liked[tier] = signedByte(parameterOf(bytes, 5, 0x20 << tier));
  game_.kivvet->itemFriendship(*dez, liked, here());
  return done;
}

// Using it on the map; the text depends on the kind of effect.
Used ItemUse::useCard(const Ref<Creature>& dez, const std::string& kind, std::optional<int> moveSlot) {
  const CardUse use{.bytes = effect(ItemsData::LAST_BERRY)};
  const Trains* trains = trainsOf(use.bytes);
  // `trains` may be null for other kinds; cardKind answers "vitamin" only when trainsOf finds a
  // row.
  if (kind == "vitamin" && trains->stat == "hp" && dez->species == Kivvet::ONE_HP_SPECIES) return {false, "noeffect"};
  if (at(use.bytes, 0) & 0x40) {
    Used all{false, kind};
    // Walks the places from 1 until member() finds nobody. Creatures on which nothing changed get
    // no page.
    for (int place = 1; const Ref<Creature> each = member(place); ++place)
      if (const CardDone done = applyCard(each, 1, use); done.changed) {
        all.text += (all.ok ? "\f" : "") + hpRestoredText(*each, done.restored);
        all.ok = true;
      }
    return all;
  }
  const int before = dez->hpLeft();
  if (!applyCard(dez, moveSlot.value_or(1), use).changed) return {false, "noeffect"};
  if (kind == "pp") return {true, kind, ppItemText(*dez, ItemsData::LAST_BERRY, moveSlot.value_or(1))};
  if (kind == "level") return {true, kind, dezText("gText_KvvtElevatedToLvVar2", *dez, std::to_string(dez->level))};
  if (kind == "evo") return {true, kind};
  // Training that also raised the current HP falls through to medicineText, which reports the HP
  // gained instead of the stat.
  if (kind == "vitamin" && dez->hpLeft() <= before)
    return {true, kind, dezText("gText_KvvtBaseVar2StatIncreased", *dez, statName(trains->stat))};
  return {true, kind, medicineText(*dez, before, cureKind(ItemsData::LAST_BERRY))};
}

}  // namespace gen3
