/*
 * Decides what an enemy trainer does in a turn and applies the items it uses. `classAction` looks
 * up the trainer's class record and may return an item or a switch; `useItem` carries out an item
 * and returns the lines to show. `chooseMove` scores the usable moves through the layers listed in
 * `enemyAIMods`, where the lowest score wins. Classes and layers are registered as data under one
 * set of ids, and lookups prefer that data to the tables here, so replaced entries take effect.
 */
#include "gen1/battle/trainer_ai.hpp"

#include "creatures/type_chart.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"

namespace gen1 {

namespace {

// `hpBelow` and `switchBelow` are divisors of the maximum HP: 10 means below a tenth.
// `switchChance` is out of 256, like `chance`.
struct Class {
  std::string_view id;
  int uses, chance = 0;  // of 256; 0: always
  std::string_view item = {};
  int hpBelow = 0, switchBelow = 0, switchChance = 0;
  bool onStatus = false;
};
// A row without an item makes its trainer switch instead, as the first one does.
constexpr Class CLASSES[] = {
    {"OPP_JUGGLER", 3, 64},
    {"OPP_BLACKBELT", 2, 32, "X_ATTACK"},
    {"OPP_COOLTRAINER_M", 2, 64, "X_ATTACK"},
    {"OPP_COOLTRAINER_F", 1, 0, "HYPER_POTION", 10, 5},
    {"OPP_RIVAL2", 1, 32, "POTION", 5},
    {"OPP_RIVAL3", 1, 32, "FULL_RESTORE", 5},
    {"OPP_LEADER1", 5, 0, "FULL_HEAL", 0, 0, 0, true},
    {"OPP_LEADER2", 1, 64, "X_DEFEND"},
    {"OPP_LT_LEADER3", 1, 64, "X_SPEED"},
    {"OPP_LEADER4", 1, 128, "SUPER_POTION", 10},
    {"OPP_LEADER5", 2, 64, "X_ATTACK"},
    {"OPP_LEADER6", 1, 64, "HYPER_POTION", 10},
    {"OPP_LEADER7", 2, 64, "SUPER_POTION"},
    {"OPP_BOSS", 1, 64, "GUARD_SPEC"},
    {"OPP_ELITE1", 2, 128, "SUPER_POTION", 5},
    {"OPP_ELITE2", 2, 64, "X_DEFEND"},
    {"OPP_ELITE3", 2, 128, "SUPER_POTION", 4, 0, 20},
    {"OPP_ELITE4", 1, 128, "HYPER_POTION", 5},
};
// Rows that replace those with the same id when the edition is "vessik"; they are whole rows, so
// nothing is merged from the ones above.
constexpr Class THIRD_EDITION[] = {
    {"OPP_LEADER5", 2, 32, "X_ATTACK"}, {"OPP_LEADER7", 2, 64, "SUPER_POTION", 10}, {"OPP_LEADER6", 1, 64, "X_DEFEND"}};

// Zero fields are left out on purpose. `classAction` takes a missing `chance` as always, but a
// stored 0 would mean never, since every draw from 0 to 255 reaches it.
Value classRecord(const Class& row) {
  auto record = table({{"uses", row.uses}});
  if (row.chance) record->set("chance", row.chance);
  if (row.item.empty())
    record->set("switch", true);
  else
    record->set("item", row.item);
  if (row.hpBelow) record->set("hpBelow", row.hpBelow);
  if (row.switchBelow) record->set("switchBelow", row.switchBelow);
  if (row.switchChance) record->set("switchChance", row.switchChance);
  if (row.onStatus) record->set("onStatus", true);
  return record;
}

// Effects that `againstAiling` finds useless on a target that already has a status, provided the
// move has no power.
constexpr std::string_view AILMENTS[] = {"EFFECT_01", "SLEEP_EFFECT", "POISON_EFFECT", "PARALYZE_EFFECT"};
constexpr std::string_view ENCOURAGED[] = {"ATTACK_UP1_EFFECT",     "DEFENSE_UP1_EFFECT",   "SPEED_UP1_EFFECT",    "SPECIAL_UP1_EFFECT",
                                           "ACCURACY_UP1_EFFECT",   "EVASION_UP1_EFFECT",   "PAY_DAY_EFFECT",      "SWIFT_EFFECT",
                                           "ATTACK_DOWN1_EFFECT",   "DEFENSE_DOWN1_EFFECT", "SPEED_DOWN1_EFFECT",  "SPECIAL_DOWN1_EFFECT",
                                           "ACCURACY_DOWN1_EFFECT", "EVASION_DOWN1_EFFECT", "CONVERSION_EFFECT",   "HAZE_EFFECT",
                                           "ATTACK_UP2_EFFECT",     "DEFENSE_UP2_EFFECT",   "SPEED_UP2_EFFECT",    "SPECIAL_UP2_EFFECT",
                                           "ACCURACY_UP2_EFFECT",   "EVASION_UP2_EFFECT",   "HEAL_EFFECT",         "TRANSFORM_EFFECT",
                                           "ATTACK_DOWN2_EFFECT",   "DEFENSE_DOWN2_EFFECT", "SPEED_DOWN2_EFFECT",  "SPECIAL_DOWN2_EFFECT",
                                           "ACCURACY_DOWN2_EFFECT", "EVASION_DOWN2_EFFECT", "LIGHT_SCREEN_EFFECT", "REFLECT_EFFECT"};
// Effects that `byType` accepts as a better alternative, whatever the type of the move.
constexpr std::string_view BETTER[] = {"SUPER_FANG_EFFECT", "SPECIAL_DAMAGE_EFFECT", "FLY_EFFECT"};

// A layer: (view, move, score) → score; none keeps the old one.
Results againstAiling(Args a) {
  // The 5 points outweigh a single point from each of the other two layers, so such a move is
  // picked just when the rest score no better.
  Value move = argument(a, 1), target = argument(a, 0)["target"];
  bool useless = move["power"].whole() == 0 && among(AILMENTS, move["effect"]) && target["dez"]["status"].isText();
  return argument(a, 2).number() + (useless ? 5 : 0);
}
// Takes one point off the listed effects, but just in the turn that `chooseMove` marks with
// `encourageTurn`.
Results encouraging(Args a) {
  return argument(a, 2).number() - (argument(a, 0)["encourageTurn"].truthy() && among(ENCOURAGED, argument(a, 1)["effect"]) ? 1 : 0);
}
Results byType(Args a) {
  Value view = argument(a, 0), move = argument(a, 1);
  double score = argument(a, 2).number();
  std::optional<int> first;
  // Just the first matching row counts and later ones are ignored: for a target with two types, 20
  // followed by 5 is judged as 20. With no row the matchup is neutral, 10.
  creatures::TypeChart::rows(view["data"]["type_chart"]["matchups"], move["type"].text(), view["target"]["curTypes"],
                             [&](int multiplier) { first = first.value_or(multiplier); });
  if (first.value_or(10) == 10) return score;
  if (*first > 10) return score - 1;
  // A weak matchup costs a point only if the user knows something else worth using: a move with a
  // `BETTER` effect, or a damaging move of another type. Without one the score stays.
  const Table* moves = view["user"]["curMoves"].table();
  for (size_t i = 1; moves && i <= moves->length(); ++i) {
    Value other = view["data"]["moves"][moves->get(double(i))["id"].text()];
    if (among(BETTER, other["effect"]) || (other["power"].whole() > 0 && !(other["type"] == move["type"]))) return score + 1;
  }
  return score;
}
using Layer = Results (*)(Args);
constexpr std::pair<std::string_view, Layer> LAYERS[] = {{"LAYER_1", againstAiling}, {"LAYER_2", encouraging}, {"LAYER_3", byType}};

// A text entry is an id; another value is appended to "LAYER_", so 3 means "LAYER_3". A score
// function in the game's data wins over the built-in one, and an unknown id gives an empty value,
// which `chooseMove` skips.
Value layerFor(const BattleState& battle, const Value& entry) {
  std::string id = entry.isText() ? std::string(entry.text()) : "LAYER_" + toText(entry);
  if (Value score = battle.data->get("ai_classes")[id]["score"]; score.isFunction()) return score;
  for (const auto& [known, layer] : LAYERS)
    if (known == id) return function(layer);
  return {};
}

}  // namespace

void TrainerAI::registerInto(std::string_view edition, const std::function<void(std::string_view, const Value&)>& add) {
  for (const Class& row : CLASSES) {
    const Class* own = &row;
    for (const Class& other : THIRD_EDITION)
      if (edition == "vessik" && other.id == row.id) own = &other;
    add(own->id, classRecord(*own));
  }
  // Layers go in beside the classes; `kind` tells them apart, and `layerFor` finds them by their
  // `score`.
  for (const auto& [id, layer] : LAYERS) add(id, table({{"kind", "layer"}, {"score", function(layer)}}));
}

Value TrainerAI::classFor(const BattleState& battle) {
  if (!battle.trainer.isTable()) return {};
  std::string_view id = battle.trainer["aiClass"].text(battle.trainer["id"].text());
  // Once the data has a class table, its answer is final: an id missing there has no class, even
  // if `CLASSES` lists it.
  if (Value merged = battle.data->get("ai_classes"); merged.isTable()) return merged[id];
  for (const Class& row : CLASSES)
    if (row.id == id) return classRecord(row);
  return {};
}

// Picks the first party member, counted from 1, that isn't the one in battle and has HP left;
// empty if there is none.
std::optional<int> TrainerAI::switchAction(const BattleState& battle) {
  for (int i = 1; battle.enemyParty && i <= int(battle.enemyParty->length()); ++i)
    if (const Creature* creature = battle.enemyParty->get(i).as<Creature>(); i != battle.enemyIndex && creature && creature->hp > 0)
      return i;
  return {};
}

// Returns an action without carrying it out or lowering `aiUses`, so that is up to the caller. An
// empty result means that the class does nothing this turn.
std::optional<TrainerAI::ClassAction> TrainerAI::classAction(BattleState& battle) {
  Value row = battle.kind == "trainer" ? classFor(battle) : Value();
  if (!row.isTable() || battle.aiUses <= 0) return {};
  // One draw serves both chances below. For "OPP_ELITE3", 0 to 19 asks for a switch, 20 to 127 may
  // use the potion, and 128 or more does nothing.
  int draw = battle.rng.draw(0, 255), hp = battle.enemy->dez->hp, most = battle.enemy->maxHP();
  auto switching = [&]() -> std::optional<ClassAction> {
    auto to = switchAction(battle);
    return to ? std::optional(ClassAction{.switchTo = *to}) : std::nullopt;
  };
  ClassAction item{.item = std::string(row["item"].text())};
  // If nobody can come in, the result is empty; it doesn't fall through to the item.
  if (row["switchChance"].isNumber() && draw < row["switchChance"].whole()) return switching();
  // Decided by the status alone, before `chance` is looked at.
  if (row["onStatus"].truthy()) return battle.enemy->dez->status ? std::optional(item) : std::nullopt;
  if (row["chance"].isNumber() && draw >= row["chance"].whole()) return {};
  if (row["switch"].truthy()) return switching();
  // With 100 maximum HP, "OPP_COOLTRAINER_F" uses its item at 9 HP or less, tries to switch from
  // 10 to 19, and does nothing from 20 up.
  if (int part = row["hpBelow"].whole(); part > 0 && hp >= most / part) {
    int other = row["switchBelow"].whole();
    return other > 0 && hp < most / other ? switching() : std::nullopt;
  }
  return item;
}

bool TrainerAI::playsRestoringSfx(std::string_view item) {
  return item == "FULL_HEAL" || item == "GUARD_SPEC" || item == "X_ACCURACY" || item == "DIRE_HIT";
}

std::vector<TrainerAI::Line> TrainerAI::useItem(BattleState& battle, std::string_view item) {
  Gen1Battler& enemy = *battle.enemy;
  Creature& creature = *enemy.dez;
  std::vector<Line> lines{{battle.romText("_AIBattleUseItemText", "%s\nused %s\von %s!", battle.trainer["name"],
                                          battle.data->get("items")[item]["name"].text(item), enemy.name),
                           {}}};
  auto cure = [&] {
    // Has to come before the status is cleared, or the stat penalty that should outlast the cure
    // could no longer be found.
    Status::keepPenaltyOnCure(battle, enemy);
    creature.status.reset();
    enemy.toxicCounter.reset();
  };
  static constexpr std::pair<std::string_view, int> POTIONS[] = {{"POTION", 20}, {"SUPER_POTION", 50}, {"HYPER_POTION", 200}};
  struct Raise {
    std::string_view item, stat, label;
  };
  static constexpr Raise RAISES[] = {{"X_ATTACK", "attack", "ATTACK"},
                                     {"X_DEFEND", "defense", "DEFENSE"},
                                     {"X_SPEED", "speed", "SPEED"},
                                     {"X_SPECIAL", "special", "SPECIAL"}};
  // Healing stops at the maximum: a SUPER_POTION takes 180 of 200 HP to 200, not 230.
  for (const auto& [potion, amount] : POTIONS)
    if (potion == item) creature.hp = std::min(enemy.maxHP(), creature.hp + amount);
  if (item == "FULL_RESTORE") creature.hp = enemy.maxHP();
  if (item == "FULL_RESTORE" || item == "FULL_HEAL") cure();
  if (item == "GUARD_SPEC") enemy.mist = true;
  for (const Raise& raise : RAISES) {
    if (raise.item != item) continue;
    // At stage 6 or with the stat at its cap, the item is spent without effect: the stage and the
    // penalties stay as they are.
    if (enemy.stage(raise.stat) >= 6 || DamageRules::statAtCap(battle, enemy, raise.stat)) {
      lines.push_back({battle.romText("_NothingHappenedText", "Nothing happened!"), {}});
      break;
    }
    enemy.stages->set(raise.stat, enemy.stage(raise.stat) + 1);
    // The player is passed as the other side, so under baking rules its burn or paralysis can gain
    // a stack from the enemy's item. `hazeStatReset` is cleared afterwards, because this call
    // reads it to see whether the enemy's own penalty is in force.
    Status::afterStatChange(battle, enemy, raise.stat, battle.player.get());
    enemy.hazeStatReset.reset();
    lines.push_back({{}, "XSTATITEM_DUPLICATE_ANIM"});
    lines.push_back({battle.game.strings("%s's\n%s rose!", battle.displayName(enemy), battle.game.strings(raise.label)), {}});
  }
  return lines;
}

Ref<MoveSlot> TrainerAI::chooseMove(BattleState& battle, Gen1Battler& battler) {
  std::vector<Ref<MoveSlot>> usable;
  // Slots count from 1 and end at the first missing one. A move without PP is still usable where
  // the ruleset sets "enemyUnlimitedPP".
  for (int i = 1; MoveSlot* move = battler.move(i); ++i)
    if (battler.disabledSlot != i && (move->pp > 0 || battle.ruleset.onOnlyIfTrue("enemyUnlimitedPP"))) usable.emplace_back(move);
  if (usable.empty()) return struggle();
  // `aiLayer2` counts the choices made, so the encouraged turn is the second one: the first call
  // finds 0 and the next finds 1. A turn that ends in `struggle` isn't counted.
  bool encourage = battler.aiLayer2.value_or(0) == 1;
  battler.aiLayer2 = battler.aiLayer2.value_or(0) + 1;
  const Table* mods = battle.enemyAIMods.table();
  if (!mods || mods->length() == 0) return usable[size_t(battle.rng.draw(1, int(usable.size()))) - 1];

  Value view = table({{"battle", Ref<BattleState>(&battle)},
                      {"user", Ref<Gen1Battler>(&battler)},
                      {"target", Ref<Gen1Battler>(&battle.other(battler))},
                      {"data", battle.data},
                      {"rng", battle.draws},
                      {"encourageTurn", encourage}});
  // Moves start equal at 10. Layers run in the order of `enemyAIMods`, each receiving the score
  // left by the one before. A move without data or an answer that isn't a number leaves the score
  // alone.
  std::vector<double> scores(usable.size(), 10);
  for (size_t i = 1; i <= mods->length(); ++i) {
    Value layer = layerFor(battle, mods->get(double(i)));
    for (size_t m = 0; layer.isFunction() && m < usable.size(); ++m) {
      Value data = battle.moveData(usable[m]->id);
      if (data.isNone()) continue;
      const Value arguments[] = {view, data, scores[m]};
      if (auto answer = battle.game.runtime.run(layer, arguments); answer && (*answer)[0].isNumber()) scores[m] = (*answer)[0].number();
    }
  }
  double lowest = *std::min_element(scores.begin(), scores.end());
  std::vector<Ref<MoveSlot>> best;
  for (size_t m = 0; m < usable.size(); ++m)
    if (scores[m] == lowest) best.push_back(usable[m]);
  // Ties are settled by a draw: scores of 10, 9, 15 and 9 choose between the second and fourth
  // move. A single best move uses no draw, which matters for the sequence of random numbers.
  return best.size() == 1 ? best[0] : best[size_t(battle.rng.draw(1, int(best.size()))) - 1];
}

}  // namespace gen1
