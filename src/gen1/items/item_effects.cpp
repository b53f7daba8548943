/*
 * Maps an item id to a row of ITEMS, whose function pointer carries out the effect and returns an
 * ItemResult. ItemEffects::use is the entry: it checks place and target, makes sure of the
 * creature's stats, then calls the row's handler with a Use that bundles game, row and target. An
 * id without a row can only be a machine and goes to teach. Handlers change the creature or the
 * save directly, but leave evolution and the learning of moves to the caller through the result.
 */
#include "gen1/items/item_effects.hpp"

#include <unordered_map>

#include "creatures/growth.hpp"
#include "creatures/stats.hpp"
#include "gen1/creatures/evolution.hpp"
#include "gen1/creatures/follower_creature.hpp"

namespace gen1 {

using creatures::Stats;

namespace {

struct Item;
// Lives only for one call of a handler and holds references, so a handler must not keep it.
// creature() dereferences without a check, which is sound only for rows with target set, since
// ItemEffects::use refuses those without a creature.
struct Use {
  Game& game;
  const Item& item;
  std::string_view id;
  const ItemUse& on;

  Creature& creature() const { return *on.creature; }
  std::string name() const { return Kivvet::displayName(game.data, creature()); }
  template <class... V>
  ItemResult refuse(std::string_view text, const V&... values) const {
    return {.text = game.strings(text, values...)};
  }
  template <class... V>
  ItemResult done(std::string_view text, const V&... values) const {
    return {.used = true, .text = game.strings(text, values...)};
  }
};

constexpr std::string_view NO_EFFECT = "It won't have\nany effect.", NOT_NOW = "This isn't the\ntime to use that!";

// The values are bits, so that Both is Field | Battle and usable can test one place with &.
enum Where : uint8_t { Field = 1, Battle = 2, Both = 3 };
struct Item {
  std::string_view id;
  Where where;
  bool target;
  ItemResult (*use)(const Use&);
  // 0 means "fill up" for heal, ether and elixir, but revive divides by it, so its rows need at
  // least 1.
  int amount = 0;              // HP, PP, steps, tenths …
  std::string_view word = {};  // a status, a stat, a field
};

void cure(const Use& use) {
  use.creature().status.reset();
  use.creature().sleepTurns.reset();
  // Battle keeps an optional callback for this; outside battle the pointer is null and only the
  // creature's own fields change.
  if (use.on.battle && use.on.battle->cured) use.on.battle->cured(use.creature());
}

ItemResult heal(const Use& use) {
  Creature& creature = use.creature();
  int most = creature.stats ? creature.stats->hp : 0;
  // A fainted creature is refused as well, so healing can't stand in for a revive. Missing stats
  // give a maximum of 0 and end here too.
  if (creature.hp <= 0 || creature.hp >= most) return use.refuse(NO_EFFECT);
  // exchange returns the old HP for the text. With 35 of 50 HP and an amount of 20, HP becomes 50
  // and the text says 15.
  int before = std::exchange(creature.hp, use.item.amount ? std::min(most, creature.hp + use.item.amount) : most);
  auto result = use.done("%s\nrecovered %d HP!", use.name(), creature.hp - before);
  result.sfx = "Heal_HP";
  result.barShown = true;
  return result;
}

ItemResult cureStatus(const Use& use) {
  Creature& creature = use.creature();
  // An empty word accepts every status; otherwise it has to match, so a row with "BRN" refuses a
  // creature with "PSN".
  if (creature.hp <= 0 || !creature.status || (!use.item.word.empty() && *creature.status != use.item.word)) return use.refuse(NO_EFFECT);
  cure(use);
  auto result = use.done("%s is well\nagain!", use.name());
  result.sfx = "Heal_Ailment";
  return result;
}

ItemResult fullRestore(const Use& use) {
  Creature& creature = use.creature();
  if (creature.hp <= 0 || (creature.hp >= creature.stats->hp && !creature.status)) return use.refuse(NO_EFFECT);
  // The cure comes first because heal returns its own result. With both a status and lost HP the
  // text speaks of the HP only; the text below is for a creature at full HP.
  if (creature.status) cure(use);
  if (creature.hp < creature.stats->hp) return heal(use);
  auto result = use.done("%s is well\nagain!", use.name());
  result.sfx = "Heal_Ailment";
  return result;
}

ItemResult revive(const Use& use) {
  Creature& creature = use.creature();
  if (creature.hp > 0) return use.refuse(NO_EFFECT);
  // Integer division: a maximum of 45 with amount 2 gives 22. The lower limit of 1 matters for a
  // maximum of 1, which would otherwise give 0 and leave the creature fainted.
  creature.hp = std::max(1, creature.stats->hp / use.item.amount);
  auto result = use.done("%s is back\non its feet!", use.name());
  result.sfx = "Heal_HP";
  result.barShown = true;
  return result;
}

// Returns false when the move is already full, which lets the callers refuse and the item stay
// unspent. With 28 of 30 PP an amount of 10 stops at 30.
bool fill(const Value& data, MoveSlot& move, int amount) {
  int most = Kivvet::maxPP(data, move);
  if (move.pp >= most) return false;
  move.pp = amount ? std::min(most, move.pp + amount) : most;
  return true;
}
ItemResult ether(const Use& use) {
  if (!use.on.move || !fill(use.game.data, *use.on.move, use.item.amount)) return use.refuse(NO_EFFECT);
  return use.done("PP was restored.");
}
ItemResult elixir(const Use& use) {
  bool any = false;
  // Moves count from 1 and end at the first null. |= doesn't short-circuit, so later moves are
  // filled even after one has succeeded.
  for (int i = 1; MoveSlot* move = use.creature().move(i); ++i) any |= fill(use.game.data, *move, use.item.amount);
  return any ? use.done("PP was restored.") : use.refuse(NO_EFFECT);
}
ItemResult ppUp(const Use& use) {
  MoveSlot* move = use.on.move;
  if (!move || move->ppUps.value_or(0) >= 3) return use.refuse(NO_EFFECT);
  move->ppUps = move->ppUps.value_or(0) + 1;
  Value row = use.game.dataset["moves"][move->id];
  // The current PP grow by the bonus too, not only the count of PP Ups from which the maximum
  // follows.
  move->pp += Kivvet::ppUpBonus(row["pp"].whole());
  return use.done("%s's PP\nincreased.", row["name"].text(move->id));
}

ItemResult vitamin(const Use& use) {
  Creature& creature = use.creature();
  if (!creature.statExp) creature.statExp = make<Stats>();
  int experience = creature.statExp->get(use.item.word).whole();
  // The item stops working at 25600, far below what the field can hold: ten uses from 0 reach
  // exactly that, and the eleventh is refused.
  if (experience >= 25600) return use.refuse(NO_EFFECT);
  creature.statExp->set(use.item.word, std::min(65535, experience + 2560));
  // The level passed is the present one, so only what depends on the changed stat experience can
  // move.
  Kivvet::changeLevel(use.game.data, creature, creature.level);
  std::string label(use.item.word == "hp" ? "HEALTH" : use.item.word);
  for (char& c : label) c = char(std::toupper(c));
  return use.done("%s's %s\nrose.", use.name(), use.game.strings.lookup(label));
}

ItemResult candy(const Use& use) {
  Creature& creature = use.creature();
  const Value data = use.game.data;
  if (creature.level >= data["constants"]["levelCap"].whole(100)) return use.refuse(NO_EFFECT);
  Value species = data["kivvet"][creature.species];
  int before = creature.level;
  // Experience is set to the threshold of the next level, so progress already made towards it is
  // not carried over.
  creature.exp = creatures::Growth::expForLevel(species["growthRate"].text(), before + 1, data["growth_rates"]);
  Kivvet::changeLevel(data, creature, before + 1);
  FollowerCreature(use.game).modifyHappiness("LEVELUP", &creature);
  auto result = use.done("%s grew to\nlevel %d!", use.name(), creature.level);
  result.learned = Evolution::movesAtLevel(species, creature.level);
  // Has to follow changeLevel, since the check reads the creature with its new level.
  result.evolution = Evolution::byLevel(data, creature);
  result.sfx = "Level_Up";
  auto& runtime = use.game.runtime;
  // The list and the table are built only when someone listens. By now the level has changed, so
  // the old one is sent from before.
  if (runtime.wants(events::Event::KivvetLevelUp)) {
    auto learnable = list();
    for (const std::string& move : result.learned) learnable->append(move);
    runtime.emit(
        events::Event::KivvetLevelUp,
        table({{"dez", use.on.creature}, {"level", creature.level}, {"prevLevel", before}, {"learnable", learnable}, {"via", "item"}}));
  }
  return result;
}

ItemResult stone(const Use& use) {
  auto result = use.done("");
  // Only names the species; the creature is not changed here. An empty name means that this stone
  // does nothing for it.
  result.evolution = Evolution::byItem(use.game.data, use.creature(), use.id);
  return result.evolution.empty() ? use.refuse(NO_EFFECT) : result;
}

ItemResult repel(const Use& use) {
  Table& save = *use.game.save;
  if (save.get("repelSteps").whole() > 0) return use.refuse("The last one is\nstill working.");
  save.set("repelSteps", use.item.amount);
  return use.done("Wild creatures\nwill keep away.");
}

ItemResult rope(const Use& use) {
  // escape() stands last because it acts: the checks before it keep a null pointer or an empty
  // function from being called, and false from it becomes a refusal.
  return use.on.field && use.on.field->escape && use.on.field->escape() ? use.done("") : use.refuse(NOT_NOW);
}

ItemResult fieldItem(const Use& use) {
  if (!use.on.field || !use.on.field->useFieldItem) return use.refuse(NOT_NOW);
  // The callback returns the text of a refusal, and an empty string means success.
  std::string refusal = use.on.field->useFieldItem(use.id);
  return {.used = refusal.empty(), .keep = true, .text = refusal};
}

ItemResult flute(const Use& use) {
  // In battle only the battle's callback counts, even if it is empty. The last branch is a
  // temporary, so the expression yields a copy that the reference keeps alive.
  const auto& play = use.on.battle ? use.on.battle->playFlute : use.on.field ? use.on.field->playFlute : std::function<std::string()>();
  return play ? ItemResult{.used = true, .keep = true, .text = play()} : use.refuse(NOT_NOW);
}

ItemResult stage(const Use& use) {
  if (!use.on.battle || !use.on.battle->changeStage) return use.refuse(NOT_NOW);
  // Raises by one stage; false from the callback means that nothing changed, so the item is not
  // spent.
  return use.on.battle->changeStage(use.item.word, 1) ? use.done("") : use.refuse(NO_EFFECT);
}
ItemResult battleField(const Use& use) {
  if (!use.on.battle || !use.on.battle->setField) return use.refuse(NOT_NOW);
  return use.on.battle->setField(use.item.word) ? use.done("") : use.refuse(NO_EFFECT);
}
ItemResult doll(const Use& use) {
  return use.on.battle && use.on.battle->escapeWithDoll && use.on.battle->escapeWithDoll() ? use.done("") : use.refuse(NOT_NOW);
}

constexpr Item ITEMS[] = {
    {"POTION", Both, true, heal, 20},
    {"SUPER_POTION", Both, true, heal, 50},
    {"HYPER_POTION", Both, true, heal, 200},
    {"MAX_POTION", Both, true, heal},
    {"FRESH_WATER", Both, true, heal, 50},
    {"SODA_POP", Both, true, heal, 60},
    {"LEMONADE", Both, true, heal, 80},
    {"FULL_RESTORE", Both, true, fullRestore},
    {"ANTIDOTE", Both, true, cureStatus, 0, "PSN"},
    {"BURN_HEAL", Both, true, cureStatus, 0, "BRN"},
    {"ICE_HEAL", Both, true, cureStatus, 0, "FRZ"},
    {"AWAKENING", Both, true, cureStatus, 0, "SLP"},
    {"PARLYZ_HEAL", Both, true, cureStatus, 0, "PAR"},
    {"FULL_HEAL", Both, true, cureStatus},
    {"REVIVE", Both, true, revive, 2},
    {"MAX_REVIVE", Both, true, revive, 1},
    {"ETHER", Both, true, ether, 10},
    {"MAX_ETHER", Both, true, ether},
    {"ELIXIR", Both, true, elixir, 10},
    {"MAX_ELIXIR", Both, true, elixir},
    {"HP_UP", Field, true, vitamin, 0, "hp"},
    {"PROTEIN", Field, true, vitamin, 0, "attack"},
    {"IRON", Field, true, vitamin, 0, "defense"},
    {"CARBOS", Field, true, vitamin, 0, "speed"},
    {"CALCIUM", Field, true, vitamin, 0, "special"},
    {"RARE_CANDY", Field, true, candy},
    {"PP_UP", Field, true, ppUp},
    {"MOON_STONE", Field, true, stone},
    {"FIRE_STONE", Field, true, stone},
    {"THUNDER_STONE", Field, true, stone},
    {"WATER_STONE", Field, true, stone},
    {"LEAF_STONE", Field, true, stone},
    {"REPEL", Field, false, repel, 100},
    {"SUPER_REPEL", Field, false, repel, 200},
    {"MAX_REPEL", Field, false, repel, 250},
    {"ESCAPE_ROPE", Field, false, rope},
    {"BICYCLE", Field, false, fieldItem},
    {"TOWN_MAP", Field, false, fieldItem},
    {"ITEMFINDER", Field, false, fieldItem},
    {"OLD_ROD", Field, false, fieldItem},
    {"GOOD_ROD", Field, false, fieldItem},
    {"SUPER_ROD", Field, false, fieldItem},
    {"KIV_FLUTE", Both, false, flute},
    {"X_ATTACK", Battle, false, stage, 0, "attack"},
    {"X_DEFEND", Battle, false, stage, 0, "defense"},
    {"X_SPEED", Battle, false, stage, 0, "speed"},
    {"X_SPECIAL", Battle, false, stage, 0, "special"},
    {"X_ACCURACY", Battle, false, battleField, 0, "xAccuracy"},
    {"GUARD_SPEC", Battle, false, battleField, 0, "mist"},
    {"DIRE_HIT", Battle, false, battleField, 0, "focusEnergy"},
    {"KIV_DOLL", Battle, false, doll},
};

// By id, since mods look up the whole bag in every frame.
const Item* find(std::string_view id) {
  // Built once, on the first call. The keys view string literals and the values point into ITEMS,
  // so both outlive the map.
  static const auto PLACES = [] {
    std::unordered_map<std::string_view, const Item*> places;
    for (const Item& item : ITEMS) places.emplace(item.id, &item);
    return places;
  }();
  auto at = PLACES.find(id);
  return at == PLACES.end() ? nullptr : at->second;
}

ItemResult teach(Game& game, std::string_view move, const ItemUse& on) {
  Value data = game.data;
  std::string name = Kivvet::displayName(data, *on.creature), moveName(data["moves"][move]["name"].text(move));
  const Table* machines = data["kivvet"][on.creature->species]["tmhm"].table();
  bool can = false;
  // A species without a list has a null table, which skips the loop and ends in "can't learn".
  for (size_t i = 1; machines && i <= machines->length(); ++i) can |= machines->get(double(i)) == move;
  if (!can) return {.text = game.strings("%s can't learn\n%s!", name, moveName)};
  if (Kivvet::knows(*on.creature, move)) return {.text = game.strings("%s already knows\n%s!", name, moveName)};
  return {.used = true, .teaches = std::string(move)};
}

}  // namespace

bool ItemEffects::isBall(const Value& data, std::string_view id) {
  // The five named balls count even without a row in balls.
  return data["balls"][id].isTable() || id == "KIV_BALL" || id == "GREAT_BALL" || id == "ULTRA_BALL" || id == "MASTER_BALL" ||
         id == "SAFARI_BALL";
}
bool ItemEffects::isBattleMedicine(std::string_view id) {
  const Item* item = find(id);
  return item && item->target && item->where & Battle;
}
bool ItemEffects::needsMove(std::string_view id) {
  const Item* item = find(id);
  // Compares handlers instead of ids, so a new row with ether or ppUp is covered at once. elixir
  // is absent because it fills every move.
  return item && (item->use == ether || item->use == ppUp);
}
bool ItemEffects::needsTarget(const Value& data, std::string_view id) {
  const Item* item = find(id);
  return item ? item->target : data["items"][id]["teaches"].isText();
}
bool ItemEffects::usable(const Value& data, std::string_view id, bool inBattle) {
  if (isBall(data, id)) return inBattle;
  const Item* item = find(id);
  // An id without a row is usable only outside battle, and only if its data names a move to teach.
  return item ? (item->where & (inBattle ? Battle : Field)) != 0 : !inBattle && data["items"][id]["teaches"].isText();
}

ItemResult ItemEffects::use(Game& game, std::string_view id, const ItemUse& on) {
  const Item* item = find(id);
  Value teaches = game.dataset["items"][id]["teaches"];
  // Balls are refused here even in battle, where usable accepts them. A target is demanded before
  // any handler or teach dereferences the creature.
  if (!usable(game.data, id, on.battle != nullptr) || isBall(game.data, id) || (needsTarget(game.data, id) && !on.creature))
    return {.text = game.strings(NOT_NOW)};
  if (!item) {
    auto result = teach(game, teaches.text(), on);
    result.keep = id.starts_with("HM_");
    return result;
  }
  // Must run before the handler, as revive and fullRestore read creature.stats without a check.
  if (on.creature) Stats::ensure(game.dataset["kivvet"][on.creature->species], *on.creature);
  return item->use(Use{game, *item, id, on});
}

}  // namespace gen1
