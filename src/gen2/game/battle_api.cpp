/*
 * Gives mods a view of the running battle and lets them act for the player. `running` tells
 * whether there is a battle, `sign` feeds its current state into a signature, `describe` copies it
 * into a table, and `play` carries out one choice. They look up the battle screen afresh through
 * `screen()` instead of keeping a pointer. The last three use the result unchecked, so they may be
 * called only while `running` is true.
 */
#include "gen2/game/battle_api.hpp"

#include "gen2/battle/battle_state.hpp"
#include "gen2/creatures/item_effects.hpp"

namespace gen2 {
namespace {

struct Facade final : owner::BattleAPI {
  explicit Facade(Game& game) : game(game) {}

  // Searches from the top down and stops at the first battle screen; if that one has no battle,
  // the answer is null even when another lies deeper.
  BattleState* screen() const {  // the battle may lie under other screens
    const auto& states = game.stack->states;
    for (auto state = states.rbegin(); state != states.rend(); ++state)
      if (auto* found = dynamic_cast<BattleState*>(state->get())) return found->battle ? found : nullptr;
    return nullptr;
  }
  bool running() override { return screen(); }

  template <class Visit>
  void eachBall(Visit visit) const {
    const Value bag = game.save->get("inventory");
    if (!bag.isTable()) return;
    for (const auto& [id, count] : *bag.table())
      if (const Value row = game.data->get("items")[id.text()]; count.whole() > 0 && row["pocket"] == "BALL")
        visit(id.text(), count.whole(), row);
  }
  template <class Visit>
  void eachMember(const Battle& b, Visit visit) const {
    // The save's party comes first; the battle's own list serves when the save has none. The walk
    // ends at the first empty place.
    const Ref<Table> saved = game.save->get("party").table(), party = saved ? saved : b.party;
    for (int slot = 1; Ref<Dez> dez = Dez::at(*party, slot); ++slot) visit(dez, slot);
  }

  void sign(Signature& s) override {
    const BattleState& state = *screen();
    const Battle& b = *state.battle;
    s << &state << game.stack->top() << state.phase << state.message << state.messageTimer << state.menuIndex << state.moveIndex;
    s << b.turn << b.over << b.outcome;
    for (const Ref<Dez>& dez : {b.player, b.enemy})
      if (dez) s << dez << dez->hpLeft() << dez->status;
    eachMember(b, [&](const Ref<Dez>& dez, int) { s << dez << dez->hpLeft() << dez->status; });
    eachBall([&](std::string_view id, int count, const Value&) { s << id << count; });
  }

  // A screen on top of the battle takes precedence over its phase: with the party menu open the
  // answer is `party`, even if the phase is still `menu`.
  std::string_view prompt(const BattleState& state) const {
    const Ref<core::ScreenState> top = game.stack->top();
    if (top != &state) return top->screenId == "Gen2PartyMenu" ? "party" : "locked";
    if (state.phase == "menu" || state.phase == "moves") return state.phase;
    return state.message ? "advance" : "locked";
  }

  // Mods get a fresh table, so writing to it does not change the creature. An empty nickname
  // counts as none, and a species without a name shows its id.
  Ref<Table> copyOf(const Dez& dez, bool active) const {
    const std::string_view species = game.data->get("kivvet")[dez.species]["name"].text(dez.species);
    auto copy = table({{"species", dez.species},
                       {"name", dez.nickname && !dez.nickname->empty() ? std::string_view(*dez.nickname) : species},
                       {"level", dez.level},
                       {"hp", dez.hpLeft()},
                       {"maxHp", maxHpOf(dez, dez.hpLeft())},
                       {"active", active}});
    if (dez.status) copy->set("status", *dez.status);
    return copy;
  }

  Value moves(const Dez& dez) const {
    auto made = list();
    // Slots count from 1 and end at the first gap. An entry whose `maxPp` is 0 gets the figure
    // from `Dez::maxPpOf`.
    for (int slot = 1; const MoveEntry* move = dez.move(slot); ++slot) {
      const Value row = game.data->get("moves")[move->id];
      auto copy = table({{"slot", slot},
                         {"id", move->id},
                         {"name", row["name"].text(move->id)},
                         {"pp", move->pp},
                         {"maxPp", move->maxPp ? move->maxPp : Dez::maxPpOf(*move, game.data)},
                         {"disabled", moveDisabled(dez, move->id)}});
      for (const char* field : {"type", "power", "accuracy"}) copy->set(field, row[field]);
      made->append(copy);
    }
    return made;
  }

  void describe(Table& made) override {
    BattleState& state = *screen();
    const Battle& b = *state.battle;
    // The tutorial is never catchable, even when its battle is wild, so its balls carry no catch
    // chance.
    const bool catchable = b.wild && !state.tutorial;
    made.set("kind", state.tutorial ? "oldman" : b.wild ? "wild" : "trainer");
    made.set("catchable", catchable);
    made.set("prompt", prompt(state));
    made.set("message", lines(std::string_view(state.message ? *state.message : "")));
    made.set("turn", b.turn);
    if (b.player) made.set("player", copyOf(*b.player, true));
    if (b.enemy) made.set("enemy", copyOf(*b.enemy, true));
    auto party = list();
    eachMember(b, [&](const Ref<Dez>& dez, int slot) {
      const Ref<Table> copy = copyOf(*dez, dez == b.player);
      copy->set("slot", slot);
      party->append(copy);
    });
    made.set("party", party);
    made.set("moves", b.player ? moves(*b.player) : Value(list()));
    std::vector<Ref<Table>> items;
    eachBall([&](std::string_view id, int count, const Value& row) {
      const auto chance = catchable ? state.catchChance(id) : std::nullopt;
      items.push_back(table({{"id", id},
                             {"name", row["name"].text(id)},
                             {"count", count},
                             {"ball", true},
                             {"needsTarget", false},
                             {"catchChance", chance ? Value(*chance) : Value()}}));
    });
    made.set("items", byName(std::move(items)));
  }

  // Returns a text that says why the choice was refused, or else what the battle screen itself
  // answers. The general tests come first, so a covered battle is reported before a wrong phase or
  // slot.
  std::string play(std::string_view kind, const Value& intent) override {
    BattleState& state = *screen();
    if (state.tutorial) return "battle kind is not controllable";
    if (game.stack->top() != &state) return "battle menu is covered";
    if (kind == "menu") {
      if (state.phase != "menu") return "battle menu is not active";
      return isMenuChoice(intent["choice"]) ? state.chooseMenu(intent["choice"].text()) : "unknown battle menu choice";
    }
    if (kind == "back") return state.cancelMove();
    if (kind != "move") return UNKNOWN;
    if (state.phase != "moves") return "move menu is not active";
    if (state.moveSwapIndex) return "move reorder is active";
    // A missing or unusable slot becomes 0, which stands for no move and ends as `invalid move
    // slot`.
    const int slot = wholeFrom1(intent["slot"]).value_or(0);
    const MoveEntry* move = slot ? state.battle->player->move(slot) : nullptr;
    if (!move) return "invalid move slot";
    if (move->pp <= 0) return "move has no PP";
    if (moveDisabled(*state.battle->player, move->id)) return "move is disabled";
    return state.chooseMove(slot);
  }

  Game& game;
};

}  // namespace

// The facade holds only a reference, so `game` must outlive the pointer returned here.
std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game) { return std::make_shared<Facade>(game); }

}  // namespace gen2
