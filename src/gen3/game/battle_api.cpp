/*
 * Answers questions about a running battle and turns requested choices into button presses on the
 * battle screen. sign gathers values that change as the battle goes on, describe builds a table of
 * the whole state, and play checks a request against phase and mode before it moves a cursor and
 * presses a button. These three dereference state() directly, so they may be called only while
 * running() is true. Nothing is cached here: battle, screen and message box are read afresh on
 * every call.
 */
#include "gen3/game/battle_api.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/battle_view/battle_menus.hpp"
#include "gen3/creatures/compat.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {
namespace {

using Mode = BattleUi::Mode;

struct Facade final : owner::BattleAPI {
  Facade(Game& game, BattleScreen& screen) : game(game), screen(screen) {}

  Gen3BattleState* state() const { return game.battle ? game.battle->running() : nullptr; }
  bool running() override { return state(); }
  // Even positions belong to the player and odd ones to the enemy. The result is 2 only in a
  // double battle while the screen is at 2, and otherwise 0, so it always names a position on the
  // player's side.
  int active(const Gen3BattleState& st) const { return st.isDouble && screen.active == 2 ? 2 : 0; }
  static int positions(const Gen3BattleState& st) { return st.isDouble ? 4 : 2; }

  // Splits the last logged text at form feeds and returns the lines of the page that the box
  // shows. "A\fB" gives the pages "A" and "B", and page 2 yields "B". If the number of pieces
  // differs from the box's own page count, the two cannot be matched and the whole text is
  // returned. A closed box or an empty log gives none.
  Value page() const {
    const MessageBox& box = *game.messageBox;
    if (!box.isOpen() || screen.log.empty()) return {};
    std::vector<std::string_view> pages;
    const std::string& said = screen.log.back();
    for (size_t at = 0; at <= said.size();) {
      const size_t end = std::min(said.find('\f', at), said.size());
      pages.push_back(std::string_view(said).substr(at, end - at));
      at = end + 1;
    }
    return lines(int(pages.size()) == box.pages() ? pages[size_t(std::clamp(box.page(), 1, box.pages()) - 1)] : std::string_view(said));
  }

  // Slots count from 1 and the walk ends at the first slot without a Creature, so members behind a
  // gap would not be visited.
  template <class Visit>
  void eachMember(const Gen3BattleState& st, Visit visit) const {
    for (int slot = 1; const auto* dez = st.playerParty->get(slot).as<Creature>(); ++slot) visit(*dez, slot);
  }
  std::vector<BagRow> balls() const {
    const Value bag = game.session ? Value(game.session->bag) : Value();
    return bag.isTable() && game.itemsData ? Bag::listPocket(*game.itemsData, *bag.table(), "KIV_BALLS") : std::vector<BagRow>();
  }

  void sign(Signature& s) override {
    const Gen3BattleState& st = *state();
    const auto pointer = screen.pointer();
    s << &st << int(game.battle->phase()) << int(screen.mode) << screen.menuIndex << screen.moveIndex << screen.active;
    // -1 stands for a missing pointer, because 0 is a valid position.
    s << (pointer ? pointer->at : -1) << st.turn << st.over << st.result;
    const Value said = page();
    for (int i = 1; said[i].isText(); ++i) s << said[i].text();
    for (int at = 0; at < positions(st); ++at) {
      const Gen3Battler* who = st.at(at);
      if (who) s << who->dez << who->dez->hpLeft() << std::string_view(who->dez->status);
      s << st.isPresent(at);
    }
    // The address is included so that a changed party order alters the signature even if health
    // and status are equal.
    eachMember(st, [&](const Creature& dez, int) { s << static_cast<const void*>(&dez) << dez.hpLeft() << std::string_view(dez.status); });
    for (const BagRow& ball : balls()) s << ball.name << ball.qty;
  }

  // In the command phase the screen's mode decides. Any mode other than these four, like any other
  // phase, falls through to the message box: "advance" if it waits, else "locked".
  std::string_view prompt() const {
    if (game.battle->phase() == BattlePhase::Command) {
      if (screen.mode == Mode::Menu) return "menu";
      if (screen.mode == Mode::Moves) return "moves";
      if (screen.mode == Mode::Target) return "target";
      if (screen.mode == Mode::Party) return "party";
    }
    return game.messageBox->isWaiting() ? "advance" : "locked";
  }

  // `species` holds the name known to Gen3Compat, or the plain number if there is none. The shown
  // name is the first that exists of nickname, name by number, the creature's own name and the
  // number as text. The cast is there only to wrap the creature in a Ref for the lookup.
  Ref<Table> copyOf(const Creature& dez, bool active) const {
    const int species = Kivvet::speciesOf(Value(Ref<Creature>(const_cast<Creature*>(&dez)))).value_or(0);
    const Value known = Gen3Compat(game).speciesName(species);
    std::string name = dez.nickname.value_or("");
    if (name.empty()) name = game.kivvet->name(species).value_or(dez.name.empty() ? std::to_string(species) : dez.name);
    auto copy = table({{"species", known.isNone() ? Value(species) : known},
                       {"gen3Species", species},
                       {"name", name},
                       {"level", dez.level},
                       {"hp", dez.hpLeft()},
                       {"maxHp", dez.maxHp},
                       {"active", active}});
    if (!dez.status.empty()) copy->set("status", std::string_view(dez.status));
    return copy;
  }

  // Empty slots are skipped but the others keep their number: with moves in slots 1 and 3 the list
  // has two entries, whose `slot` is 1 and 3. chooseMove expects that number, not the place in the
  // list. A move without a row in the move table lacks type, power and accuracy.
  Value moves(const Gen3BattleState& st, const Gen3Battler& who) const {
    auto made = list();
    for (int slot = 1; slot <= Creature::MOVES; ++slot) {
      const int move = who.move(slot);
      if (!move) continue;
      const MoveRow* row = st.env->moves.find(move);
      auto copy = table({{"slot", slot}, {"id", move}, {"name", game.kivvet->moveName(move).value_or(std::to_string(move))}});
      copy->set("pp", who.pp() ? who.pp()->get(slot) : Value());
      copy->set("maxPp", BattleMenus::maxPp(st, who, slot));
      if (row) {
        copy->set("type", row->type);
        copy->set("power", row->power);
        copy->set("accuracy", row->accuracy);
      }
      made->append(copy);
    }
    return made;
  }

  void describe(Table& made) override {
    const Gen3BattleState& st = *state();
    const bool catchable = st.wild && !st.ghostBattle;
    const int chooser = active(st);
    made.set("kind", st.wild ? "wild" : "trainer");
    made.set("catchable", catchable);
    made.set("prompt", prompt());
    made.set("message", page());
    made.set("turn", st.turn);
    made.set("double", st.isDouble);
    made.set("active", chooser);
    auto battlers = list(), party = list();
    for (int at = 0; at < positions(st); ++at) {
      const Gen3Battler* who = st.at(at);
      if (!who) continue;
      // A battler without a creature still gets an entry, which then holds only position, side,
      // absence and perhaps the party index.
      const Ref<Table> copy = who->dez ? copyOf(*who->dez, st.isPresent(at)) : table();
      copy->set("id", at);
      copy->set("side", at % 2 ? "enemy" : "player");
      copy->set("absent", !st.isPresent(at));
      if (who->partyIndex) copy->set("partyIndex", *who->partyIndex);
      battlers->append(copy);
    }
    made.set("battlers", battlers);
    const Gen3Battler *own = st.at(chooser), *foe = st.at(1);
    if (own && own->dez) {
      made.set("player", copyOf(*own->dez, true));
      made.set("moves", moves(st, *own));
    }
    if (foe && foe->dez) made.set("enemy", copyOf(*foe->dez, true));
    // Readers find a list under `moves` even when no creature of the player's stands at the
    // choosing position.
    if (!made.has("moves")) made.set("moves", list());
    if (const auto pointer = screen.pointer()) {
      auto targets = list();
      for (int at = 0; at < 4; ++at)
        if (st.isPresent(at)) targets->append(at);
      made.set("targets", targets);
      made.set("target", pointer->at);
    }
    eachMember(st, [&](const Creature& dez, int slot) {
      bool fights = false;
      // Compares addresses, not species or names, so two alike members are told apart. The step of
      // 2 visits only the player's positions.
      for (int at = 0; at < positions(st); at += 2) fights |= st.at(at) && st.at(at)->dez == &dez;
      const Ref<Table> copy = copyOf(dez, fights);
      copy->set("slot", slot);
      party->append(copy);
    });
    made.set("party", party);
    std::vector<Ref<Table>> items;
    for (const BagRow& ball : balls())
      items.push_back(table({{"id", ball.id},
                             {"name", ball.name.empty() ? toText(ball.id) : ball.name},
                             {"count", ball.qty},
                             {"ball", true},
                             {"needsTarget", false},
                             {"catchable", catchable}}));
    made.set("items", byName(std::move(items)));
  }

  // Returns an empty text on success and otherwise the reason for the refusal. Battles that are
  // watched or run automatically are refused first, then phases other than Command, so an unknown
  // kind is reported only when a choice would be possible. A missing or invalid slot becomes 0,
  // which chooseMove rejects.
  std::string play(std::string_view kind, const Value& intent) override {
    const Gen3BattleState& st = *state();
    if (st.spectate || game.battle->automatic()) return "battle kind is not controllable";
    if (game.battle->phase() != BattlePhase::Command) return "battle menu is covered";
    if (kind == "menu") return chooseEntry(intent["choice"]);
    if (kind == "move") return chooseMove(st, wholeFrom1(intent["slot"]).value_or(0));
    if (kind == "target") return chooseTarget(st, intent["target"]);
    if (kind != "back") return UNKNOWN;
    if (screen.mode != Mode::Moves && screen.mode != Mode::Target) return "move menu is not active";
    screen.press("b");
    return "";
  }

  std::string chooseEntry(const Value& choice) {
    if (screen.mode != Mode::Menu) return "battle menu is not active";
    if (!isMenuChoice(choice)) return "unknown battle menu choice";
    // Menu indices count from 1, so the first entry of MENU_CHOICES gives 1. The check above must
    // stay in front: for an unknown text the search would return the end and yield an index past
    // the last entry.
    screen.menuIndex = int(std::ranges::find(MENU_CHOICES, choice.text()) - std::begin(MENU_CHOICES)) + 1;
    screen.press("a");
    return "";
  }

  std::string chooseMove(const Gen3BattleState& st, int slot) {
    if (screen.mode != Mode::Moves) return "move menu is not active";
    if (screen.reordersMoves()) return "move reorder is active";
    const Gen3Battler* who = st.at(active(st));
    // The range is tested before the slot is used for a lookup.
    if (slot < 1 || slot > Creature::MOVES || !who || !who->move(slot)) return "invalid move slot";
    // Only a known number of zero or less blocks the move; if no PP is recorded, the choice goes
    // through.
    if (const Value pp = who->pp() ? who->pp()->get(slot) : Value(); pp.isNumber() && pp.number() <= 0) return "move has no PP";
    screen.moveIndex = slot;
    screen.press("a");
    return "";
  }

  std::string chooseTarget(const Gen3BattleState& st, const Value& target) {
    const auto pointer = screen.pointer();
    if (screen.mode != Mode::Target || !pointer) return "target cursor is not active";
    // Anything but a whole number from 0 to 3 is refused: 1.5 differs from its whole part, and a
    // text fails isNumber even if it reads "1".
    const int at = target.whole(-1);
    if (!target.isNumber() || !(target == at) || at < 0 || at > 3) return "target must be a battler id 0-3";
    if (!st.isPresent(at)) return "no battler in that slot";
    // The user may be its own target only if the move's row carries USER_OR_SELECTED. The move is
    // looked up by the slot stored in the pointer, not by the cursor of the move menu.
    if (at == screen.active) {
      const MoveRow* row = st.env->moves.find(st.at(at)->move(pointer->slot));
      if (!row || !(row->target & MoveRow::USER_OR_SELECTED)) return "that move cannot target its user";
    }
    screen.pointAt(at);
    screen.press("a");
    return "";
  }

  Game& game;
  BattleScreen& screen;
};

}  // namespace

// The result keeps references to both arguments, so game and screen must outlive it.
std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game, BattleScreen& screen) { return std::make_shared<Facade>(game, screen); }

}  // namespace gen3
