/*
 * Turns the running battle into plain tables for mods and turns their choices into battle actions.
 * `describe` builds the full view, `sign` feeds the state of the battle, party and bag into a
 * signature, and `play` checks a choice before handing it to a helper that acts on the battle.
 * Nothing is cached: the battle is looked up on the screen stack at each call. These three use the
 * result of `battle` without testing it, so they need `running` to be true first.
 */
#include "gen1/game/battle_api.hpp"

#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/type_chart.hpp"
#include "gen1/items/item_effects.hpp"
#include "gen1/screens/party_menu.hpp"

namespace gen1 {
namespace {

struct Facade final : owner::BattleAPI {
  explicit Facade(Game& game) : game(game) {}

  // Walks from the top down, so the uppermost battle wins; null when there is none, which
  // `running` turns into false.
  BattleState* battle() const {  // the battle may lie under other screens
    const auto& states = game.stack->states;
    for (auto state = states.rbegin(); state != states.rend(); ++state)
      if (auto* found = dynamic_cast<BattleState*>(state->get())) return found;
    return nullptr;
  }
  bool running() override { return battle(); }
  bool onTop(const BattleState& b) const { return game.stack->top() == &b; }
  render::TextBox* textBox() const { return dynamic_cast<render::TextBox*>(game.stack->top().get()); }

  // A text box on top takes precedence over the battle's own text. Under any other screen the list
  // is empty.
  std::vector<std::string> words(const BattleState& b) const {
    if (const render::TextBox* box = textBox()) return box->visibleText();
    return onTop(b) ? b.visibleText() : std::vector<std::string>();
  }

  // Passes on balls and battle medicine only, with the count as stored. Entries of zero reach the
  // visitor too, and `describe` drops them itself.
  template <class Visit>
  void eachItem(Visit visit) const {
    const Value bag = game.save->get("inventory");
    if (!bag.isTable()) return;
    for (const auto& [id, count] : *bag.table()) {
      const bool ball = ItemEffects::isBall(game.data, id.text());
      if (ball || ItemEffects::isBattleMedicine(id.text())) visit(id.text(), count.whole(), ball);
    }
  }
  template <class Visit>
  void eachMember(Visit visit) const {
    Table& party = game.save->child("party");
    // Slots count from 1, and the first empty one ends the walk, so the party must have no gaps.
    for (int slot = 1; Ref<Creature> dez = Creature::at(party, slot, game.data); ++slot) visit(*dez, slot);
  }

  void sign(Signature& s) override {
    const BattleState& b = *battle();
    s << &b << game.stack->top() << int(b.phase) << b.turnCount.value_or(0) << b.queue.size() << b.current.get();
    // Without a safari the value is -1, which keeps it apart from a safari with 0 balls left.
    s << b.message.waiting() << b.msgPrompt << b.menuIndex << b.mimicIndex << (b.safari ? b.safari->get("balls").whole() : -1);
    s << b.ghost.value_or(false) << b.noCatch.value_or(false);
    for (const std::string& line : words(b)) s << line;
    for (const Ref<Gen1Battler>& battler : {b.player, b.enemy}) {
      if (!battler) continue;
      s << battler->dez << battler->dez->hp << battler->dez->status;
      for (int i = 1; battler->curTypes[i].isText(); ++i) s << battler->curTypes[i].text();
    }
    eachMember([&](const Creature& dez, int) { s << static_cast<const void*>(&dez) << dez.hp << dez.status; });
    std::vector<std::pair<std::string_view, int>> bag;
    eachItem([&](std::string_view id, int count, bool) { bag.emplace_back(id, count); });
    // Sorted by id, so that the same bag gives the same signature whatever order its table is
    // walked in.
    std::ranges::sort(bag);
    for (const auto& [id, count] : bag) s << id << count;
  }

  // Names the input that the battle waits for. The order of the tests matters: battles that cannot
  // be controlled come first, then text to advance and the forced switch, which may lie above the
  // battle, and only then does a covering screen mean "locked".
  std::string_view prompt(const BattleState& b, std::string_view kind) const {
    if (kind == "oldman" || kind == "link") return "locked";
    const bool top = onTop(b);
    if (top && b.phase == BattlePhase::Messages && b.current && (b.message.waiting() || b.msgPrompt)) return "advance";
    // A box that offers a choice is not simply advanced; since it covers the battle, it ends up as
    // "locked" below.
    if (const render::TextBox* box = textBox(); box && !box->choice && (box->waiting || box->done)) return "advance";
    if (const auto* party = dynamic_cast<PartyMenu*>(game.stack->top().get()); party && party->battle && party->forceSwitch) return "party";
    if (!top) return "locked";
    if (b.phase == BattlePhase::Menu) return kind == "safari" ? "safari" : "menu";
    return b.phase == BattlePhase::MimicSelect ? "mimic" : b.phase == BattlePhase::MoveSelect ? "moves" : "locked";
  }

  // Copies the values into a fresh table, so a mod that changes it does not change the creature.
  // Without computed stats the current HP also serves as the maximum, and "status" is left out
  // when there is none.
  Ref<Table> copyOf(const Creature& dez, bool active) const {
    auto copy = table({{"species", dez.species},
                       {"name", Kivvet::displayName(game.data, dez)},
                       {"level", dez.level},
                       {"hp", dez.hp},
                       {"maxHp", dez.stats ? dez.stats->hp : dez.hp},
                       {"active", active}});
    if (dez.status) copy->set("status", *dez.status);
    return copy;
  }

  // Falls back to the id when the data holds no name.
  std::string nameOf(const char* registry, std::string_view id) const { return std::string(game.data->get(registry)[id]["name"].text(id)); }

  // What is certain before the move is used: effectiveness, power and hit chance, but no damage.
  void preview(Table& copy, const BattleState& b, const Value& row) const {
    // Needs both battlers to be present; `moves` and its caller see to that. A field that does not
    // apply is left out rather than set to zero.
    const int power = row["power"].whole();
    const std::string_view effect = row["effect"].text();
    const std::optional<Effect> record = effectRecord(b, effect);
    const bool counter = copy.get("id") == "COUNTER", chooses = record && record->chooseDamage;
    const bool immunityOnly = effect == "SPECIAL_DAMAGE_EFFECT" || effect == "SUPER_FANG_EFFECT" || effect == "OHKO_EFFECT";
    if (power > 0 && !counter) {
      const int multiplier = TypeChart::effectiveness(game.data, row["type"].text(), b.enemy->curTypes);
      // For these effects the type chart only decides whether the move works at all: multipliers
      // of 5 or 20 are both reported as 10, and 0 stays 0. No power is shown, since it would
      // suggest ordinary damage.
      if (immunityOnly) {
        copy.set("effectiveness", multiplier == 0 ? 0 : 10);
      } else if (!chooses) {
        copy.set("effectiveness", multiplier);
        copy.set("displayPower", power);
      }
    }
    // The never-miss test comes first, so such a move shows 100 even against an invulnerable
    // enemy, where others show 0. An effect with a `gate` gets no chance at all, and neither does
    // a move without power unless its effect checks accuracy.
    if (record && record->neverMiss)
      copy.set("hitChance", 100);
    else if (!(record && record->gate) && (power > 0 || (record && record->accuracyChecked)))
      copy.set("hitChance", b.enemy->invulnerable.value_or(false) ? 0 : DamageRules::accuracyChance(b.ruleset, row, *b.player, *b.enemy));
  }

  Value moves(const BattleState& b) const {
    auto made = list();
    for (int slot = 1; const MoveSlot* move = b.player->move(slot); ++slot) {
      const Value row = game.data->get("moves")[move->id];
      // If the data has no PP for the move, the current PP stands in as the base and the bonus is
      // 0. Otherwise a base of 35 with 2 PP Ups gives 35 + 2 * 7 = 49.
      const int base = row["pp"].whole(move->pp);
      auto copy =
          table({{"slot", slot},
                 {"id", move->id},
                 {"name", nameOf("moves", move->id)},
                 {"pp", move->pp},
                 {"maxPp", base + move->ppUps.value_or(0) * Kivvet::ppUpBonus(row["pp"].isNumber() ? std::optional(base) : std::nullopt)},
                 {"disabled", b.player->disabledSlot == slot}});
      for (const char* field : {"type", "power", "accuracy"}) copy->set(field, row[field]);
      if (row.isTable() && b.enemy) preview(*copy, b, row);
      made->append(copy);
    }
    return made;
  }

  void describe(Table& made) override {
    BattleState& b = *battle();
    const std::string kind = battleKind(b);
    // Only an ordinary wild battle qualifies; this also decides below whether catch chances are
    // worked out.
    const bool catchable = kind == "wild" && !b.ghost.value_or(false) && !b.noCatch.value_or(false);
    made.set("kind", kind);
    made.set("catchable", catchable);
    made.set("prompt", prompt(b, kind));
    made.set("message", lines(words(b)));
    made.set("turn", b.turnCount.value_or(0));
    if (b.player) made.set("player", copyOf(*b.player->dez, true));
    if (b.enemy) made.set("enemy", copyOf(*b.enemy->dez, true));
    auto party = list();
    eachMember([&](const Creature& dez, int slot) {
      // The active member is found by the identity of the object, so two creatures of the same
      // species and level are not confused.
      const Ref<Table> copy = copyOf(dez, b.player && b.player->dez == &dez);
      copy->set("slot", slot);
      party->append(copy);
    });
    made.set("party", party);
    made.set("moves", b.player ? moves(b) : Value(list()));
    std::vector<Ref<Table>> items;
    eachItem([&](std::string_view id, int count, bool ball) {
      if (count <= 0) return;
      // Stays empty for medicine, and for balls too when the enemy cannot be caught.
      const auto chance = ball && catchable ? catchChance(b, id) : std::nullopt;
      items.push_back(table({{"id", id},
                             {"name", nameOf("items", id)},
                             {"count", count},
                             {"ball", ball},
                             {"needsTarget", !ball},
                             {"catchChance", chance ? Value(*chance) : Value()}}));
    });
    made.set("items", byName(std::move(items)));
    if (b.safari) made.set("safariBalls", b.safari->get("balls").whole());
    auto offered = list();
    for (const BattleState::MimicChoice& move : b.mimicMoves)
      offered->append(
          table({{"index", int(offered->length()) + 1}, {"slot", move.slot}, {"id", move.id}, {"name", nameOf("moves", move.id)}}));
    made.set("mimicMoves", offered);
    if (b.mimicIndex) made.set("mimicIndex", *b.mimicIndex);
  }

  // The general refusals come before those of the single menus, so a covered or uncontrollable
  // battle is reported as such whatever the choice was. The phase is tested again here because the
  // battle may have moved on since the mod read its prompt.
  std::string play(std::string_view kind, const Value& intent) override {
    BattleState& b = *battle();
    const std::string battles = battleKind(b);
    if (battles == "oldman" || battles == "link") return "battle kind is not controllable";
    if (!onTop(b)) return "battle menu is covered";
    if (battles == "safari" && kind != "safari") return "battle kind is not controllable";
    if (kind == "safari") return battles == "safari" ? chooseSafari(b, intent["action"].text()) : "safari menu is not active";
    // An unusable index is passed on as 0, which matches none of the choices, since `describe`
    // counts them from 1.
    if (kind == "mimic") return chooseMimic(b, wholeFrom1(intent["index"]).value_or(0));
    if (kind == "back") return cancelMove(b);
    if (kind == "menu") {
      if (b.phase != BattlePhase::Menu) return "battle menu is not active";
      return isMenuChoice(intent["choice"]) ? chooseMenu(b, intent["choice"].text()) : "unknown battle menu choice";
    }
    if (kind != "move") return UNKNOWN;
    if (b.phase != BattlePhase::MoveSelect) return "move menu is not active";
    if (b.moveSwapIndex) return "move reorder is active";
    // 0 stands for an unusable slot and skips the lookup, so it ends in the same refusal as a slot
    // without a move.
    const int slot = wholeFrom1(intent["slot"]).value_or(0);
    const MoveSlot* move = slot ? b.player->move(slot) : nullptr;
    if (!move) return "invalid move slot";
    if (move->pp <= 0) return "move has no PP";
    if (b.player->disabledSlot == slot) return "move is disabled";
    return chooseMove(b, slot);
  }

  Game& game;
};

}  // namespace

// The result keeps a plain reference to the game, so the game must outlive it.
std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game) { return std::make_shared<Facade>(game); }

}  // namespace gen1
