// Machines, candy, vitamins and stones: what changes a creature for good.
#include "events/runtime.hpp"
#include "gen3/creatures/experience.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/items/item_use.hpp"

namespace gen3 {

using events::Event;

// --- machines

ItemUse::Preflight ItemUse::checkTmPreflight(const Creature* dez, const Value& machine) const {
  if (!dez) return {"none", noKivvetText()};
  // An egg is turned down before the machine is looked up, so `move` stays 0 in this answer.
  if (dez->egg()) return {"incompatible", wontHaveEffect()};
  const int number = numberOf(machine), move = game_.kivvet->moveFromTmItem(number);
  if (!move) return {"invalid", wontHaveEffect()};
  const std::string name = game_.kivvet->moveName(move).value_or("");
  const bool knows = Kivvet::knowsMove(*dez, move);
  auto answer = [&](std::string_view status, std::string_view key) { return Preflight{status, dezText(key, *dez, name), move, name}; };
  // The order of the two tests differs by game. A creature that knows the move, but whose species
  // cannot learn it from the machine, gets "knows" in dunlow and "incompatible" elsewhere.
  if (knows && dunlow()) return answer("knows", "gText_KvvtAlreadyKnows");
  if (!game_.kivvet->canLearnTmItem(dez->species, number)) return answer("incompatible", "gText_KvvtCantLearnMove");
  if (knows) return answer("knows", "gText_KvvtAlreadyKnows");
  // "ok" with a text means that the move fits but no slot is free, so one must be given up first.
  // "ok" without a text, as below, means there is room.
  if (Kivvet::moveSlotCount(*dez) >= Creature::MOVES) return answer("ok", "gText_KvvtNeedsToReplaceMove");
  return {"ok", {}, move, name};
}

// Does not teach the move itself. It does what follows a success, so call it only once the
// creature has the move; calling it earlier could use up the machine for nothing.
void ItemUse::learnedFromMachine(Creature& dez, const Value& machine, std::string_view moveName) {
  game_.kivvet->adjustFriendship(dez, FRIENDSHIP_EVENT_LEARN_TMHM, here());
  const bool hidden = items().isHm(machine);
  noteInQuestLog(hidden ? "DezLearnedMoveFromHM" : "DezLearnedMoveFromTM", {game_.kivvet->displayDezName(dez), moveName});
  if (!hidden) Bag::remove(items(), bag(), machine);
}

Used ItemUse::useTm(const Value& machine, int partySlot) {
  const Ref<Creature> dez = member(partySlot);
  if (!dez) return {false, "noparty", noKivvetText()};
  Preflight check = checkTmPreflight(dez.get(), machine);
  if (check.status != "ok") return {false, std::string(check.status), std::move(check.text)};
  // The preflight also says "ok" when the slots are full, so a refusal by teachMove is what stops
  // that case here. The machine is still in the bag then, because learnedFromMachine has not run.
  if (!game_.kivvet->teachMove(*dez, check.move)) return {false, "full", dezText("gText_KvvtNeedsToReplaceMove", *dez, check.moveName)};
  learnedFromMachine(*dez, machine, check.moveName);
  return {true, "tm", dezText("gText_KvvtLearnedMove3", *dez, check.moveName)};
}

// --- a level

void ItemUse::levelUpEvent(const Ref<Creature>& dez) const {
  // Building the lists is pointless if nobody listens. The level must already be raised at this
  // point: the moves are looked up for the new level, and `prevLevel` is simply one less.
  if (!game_.runtime.wants(Event::KivvetLevelUp)) return;
  auto names = list(), ids = list();
  for (int move : game_.kivvet->movesLearnedAt(dez->species, dez->level)) {
    names->append(game_.kivvet->moveKey(move));
    ids->append(move);
  }
  game_.runtime.emit(Event::KivvetLevelUp, table({{"dez", dez},
                                                  {"level", dez->level},
                                                  {"prevLevel", dez->level - 1},
                                                  {"learnable", names},
                                                  {"learnableIds", ids},
                                                  {"via", "item"}}));
}

Used ItemUse::useRareCandy(const Ref<Creature>& dez) {
  if (!dez) return {false, "none", noKivvetText()};
  // Both values are taken before the stats change, since the HP to add are the difference between
  // the old and the new maximum.
  const int hp = dez->hpLeft(), before = dez->maxHp;
  if (dez->level >= Creature::MAX_LEVEL || hp <= 0) return {false, "no_effect", wontHaveEffect()};
  ++dez->level;
  Experience::syncExpToLevel(*game_.kivvet, *dez);  // boxes and cartridges read the level from it
  game_.kivvet->applyStats(*dez);
  // The damage taken so far stays the same: 20 of 50 HP with a new maximum of 53 become 23 of 53.
  // If the maximum does not rise, nothing is added.
  dez->hp = std::min(dez->maxHp, hp + std::max(0, dez->maxHp - before));
  game_.kivvet->itemFriendship(*dez, Kivvet::VITAMIN_FRIENDSHIP_CHANGE, here());
  // Comes last, so that listeners get the creature with its new stats, HP and friendship.
  levelUpEvent(dez);
  return {true, "level", dezText("gText_KvvtElevatedToLvVar2", *dez, std::to_string(dez->level))};
}

// --- effort

std::string ItemUse::statName(std::string_view stat) const {
  struct Name {
    std::string_view stat, kestmar, torvane, dunlow;
  };
  static constexpr Name NAMES[] = {{"hp", "gText_ItemEffect_HP", "gText_HP3", "gOtherText_Hp2"},
                                   {"atk", "gText_ItemEffect_Attack", "gText_Attack3", "gOtherText_Attack"},
                                   {"def", "gText_ItemEffect_Defense", "gText_Defense3", "gOtherText_Defense"},
                                   {"spe", "gText_ItemEffect_Speed", "gText_Speed2", "gOtherText_Speed"},
                                   {"spa", "gText_ItemEffect_SpAtk", "gText_SpAtk3", "gOtherText_SpAtk2"},
                                   {"spd", "gText_ItemEffect_SpDef", "gText_SpDef3", "gOtherText_SpDef2"}};
  // dunlow is asked first, then dunmere, which reads the `torvane` column; any other profile gets
  // `kestmar`. A stat without a row comes back as its own key instead of a text.
  for (const Name& name : NAMES)
    if (name.stat == stat) return rom(dunlow() ? name.dunlow : game_.profile().dunmere() ? name.torvane : name.kestmar);
  return std::string(stat);
}

Used ItemUse::useVitamin(Creature& dez, const Value& item) {
  static constexpr std::pair<int, std::string_view> VITAMINS[] = {{63, "hp"},  {64, "atk"}, {65, "def"},
                                                                  {66, "spe"}, {67, "spa"}, {70, "spd"}};
  static constexpr int VITAMIN_ADD_EV = 10;
  const int number = numberOf(item);
  const auto vitamin = std::ranges::find(VITAMINS, number, [](const auto& row) { return row.first; });
  // Any number outside the table is tried as a berry that lowers effort, and that function answers
  // "no_effect" if its bytes do not fit. An item of a mod has the number 0 and goes the same way.
  if (vitamin == std::end(VITAMINS)) return lowerEffort(dez, item);
  const std::string_view stat = vitamin->second;
  const int hp = dez.hpLeft(), before = dez.maxHp;
  // The species test comes first, so that raiseEvFromItem is not called and no effort is spent on
  // HP that cannot grow.
  if ((stat == "hp" && dez.species == Kivvet::ONE_HP_SPECIES) || !game_.kivvet->raiseEvFromItem(dez, stat, VITAMIN_ADD_EV))
    return {false, "no_effect", wontHaveEffect()};
  if (hp > 0) dez.hp = std::min(dez.maxHp, hp + std::max(0, dez.maxHp - before));  // HP gained with the new maximum are added to those left
  game_.kivvet->itemFriendship(dez, Kivvet::VITAMIN_FRIENDSHIP_CHANGE, here());
  return {true, "vitamin", dezText("gText_KvvtBaseVar2StatIncreased", dez, statName(stat))};
}

// Berries that lower effort values and raise the friendship.
Used ItemUse::lowerEffort(Creature& dez, const Value& item) {
  struct Bit {
    size_t byte;
    int bit;
    std::string_view stat;
  };
  // The first row whose flag is set names the stat; further flags are ignored.
  static constexpr Bit BITS[] = {{4, 1, "hp"}, {4, 2, "atk"}, {5, 1, "def"}, {5, 2, "spe"}, {5, 4, "spd"}, {5, 8, "spa"}};
  const std::vector<int> bytes = effect(item);
  const auto bit = std::ranges::find_if(BITS, [&](const Bit& b) { return b.byte < bytes.size() && bytes[b.byte] & b.bit; });
  // The places are fixed here, unlike in parameterOf: byte 6 holds the change and the bytes from 7
  // on the friendship tiers. The change is signed and must be negative: 0xF6 is -10 and passes,
  // 0x0A is +10 and is refused.
  const int change = bytes.size() > 6 ? signedByte(bytes[6]) : 0;
  if (bit == std::end(BITS) || change >= 0) return {false, "no_effect", wontHaveEffect()};
  Kivvet::Tiers liked{};
  for (size_t i = 0; i < liked.size(); ++i) liked[i] = 7 + i < bytes.size() ? signedByte(bytes[7 + i]) : 0;
  // Both calls are made before either result is judged, so a berry still raises the friendship of
  // a creature whose effort cannot fall. Only when neither did anything is the answer "no_effect";
  // otherwise the pair of results picks one of three texts.
  const bool fell = game_.kivvet->lowerEvFromItem(dez, bit->stat, change) != 0;
  const bool likes = game_.kivvet->itemFriendship(dez, liked, here());
  if (!fell && !likes) return {false, "no_effect", wontHaveEffect()};
  const std::string_view key = fell && likes ? "gText_KvvtFriendlyBaseVar2Fell"
                               : likes       ? "gText_KvvtFriendlyBaseVar2CantFall"
                                             : "gText_KvvtAdoresBaseVar2Fell";
  return {true, "vitamin", dezText(key, dez, statName(bit->stat))};
}

// --- stones

Used ItemUse::useEvolutionStone(const Ref<Creature>& dez, const Value& item) {
  const Evolution evolution(game_);
  const int target = evolution.itemTarget(*dez, item);
  if (!target) return {false, "no_evo", wontHaveEffect()};
  // The scene gets the target and carries out the evolution, so no text is returned. Without a
  // renderer, or if the scene does not open, the evolution is applied at once below.
  if (game_.renderer && open("evolution_scene", table({{"dez", dez}, {"target", target}, {"canStop", false}, {"via", "item"}})))
    return {true, "evo"};
  // Read before the evolution, so that the message calls the creature by the name it had until
  // then.
  const std::string before = game_.kivvet->displayDezName(*dez);
  evolution.apply(dez, target, "item");
  return {true, "evo", rom("gText_CongratsKvvtEvolved", before, game_.kivvet->name(target).value_or(""))};
}

}  // namespace gen3
