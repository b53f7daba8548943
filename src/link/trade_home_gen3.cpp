// Trades of generation 3: where creatures are taken from, and where received ones go.
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/session/field_port.hpp"
#include "link/packers_gen3.hpp"
#include "link/trade.hpp"

namespace links {
namespace {

using gen3::Creature, gen3::Mail, gen3::Party, gen3::Storage;

// Stands between a `Trade` and the generation 3 save. Creatures cross the link as packed values,
// and a method that needs one unpacks it with this game's own data, so a value that doesn't unpack
// here is refused. `exchange` and `show` look for the sent creature anew, since it may have moved
// to a box or the day care after it was offered.
struct TradeHomeGen3 final : TradeHome {
  explicit TradeHomeGen3(gen3::Game& game) : game(game) {}

  // Makes an empty party in the session if there is none, so callers get a reference into the save
  // itself. `show` compares that address to tell a party member from a boxed one.
  Table& party() {
    if (!game.session->party) game.session->party = list();
    return *game.session->party;
  }
  int size() override { return int(party().length()); }
  Ref<Creature> member(int place) { return Creature::at(party(), place, game.kivvet); }

  // `place` counts from 1 and must be a filled slot, as the creature is used without a check.
  Value pack(int place) override {
    Value packed = packGen3(*member(place), *game.kivvet);
    packed.table()->set("gen", 3);
    return packed;
  }
  Result<Ref<Creature>> unpack(const Value& packed) const { return unpackGen3(packed, *game.kivvet, *game.itemsData, {}); }

  std::string whyNotTradable(int place) override {
    const Ref<Creature> dez = member(place);
    bool others = false;
    // Looks at the rest of the party, not at the chosen creature. With three members and `place`
    // 2, one of 1 and 3 must be able to fight. A party of one is always refused.
    for (int i = 1; i <= size(); ++i) others |= i != place && member(i)->able();
    if (!others) return game.strings("That's your only\nKIVVET that can\vfight!");
    if (dez->isBadEgg.value_or(false)) return game.strings("That one cannot\ncome here.");
    if (Mail::isMailItem(dez->heldItem)) return game.strings("It holds a letter.\nTake that first.");
    return "";
  }
  // The received value comes from the other player, so it is tested here as well: it must unpack,
  // and it may not bring a letter, the same rule that `whyNotTradable` sets for what is given.
  Result<> canReceive(const Value& packed) override {
    const auto dez = unpack(packed);
    if (!dez) return fail(game.strings("That one cannot\ncome here."));
    if (Mail::isMailItem((*dez)->heldItem)) return fail(game.strings("It holds a letter."));
    return {};
  }
  std::string nameOf(const Value& packed) override {
    const auto dez = unpack(packed);
    return dez ? game.kivvet->displayDezName(**dez) : "?";
  }
  // An empty text means that there is nothing to confirm before agreeing.
  Result<std::string> changes(const Value&, const Value&) override { return std::string(); }

  // Found by values that never change, such as its personality.
  struct Place {
    Ref<Table> list;
    int at = 0;         // 0: it is the list's `dez`
    Ref<Table> stay{};  // the day care's record, if the creature is boarded there
  };
  // Searches the party, then the boxes, then both day cares, and returns the first match. Nothing
  // is returned if the creature is gone or `packed` can't be unpacked.
  std::optional<Place> find(const Value& packed) {
    const auto wanted = unpack(packed);
    if (!wanted) return {};
    auto same = [&](const Creature& dez) {
      // The cheap test comes first: only a creature with the same personality is packed and
      // unpacked for the full comparison.
      if (dez.personality != (*wanted)->personality) return false;
      const auto other = unpack(packGen3(dez, *game.kivvet));  // as it would be packed
      // `all()` yields pointers, so the numbers behind them must be compared. Without this, two
      // different creatures would never be equal.
      auto equal = [](const int* a, const int* b) { return *a == *b; };
      return other && (*other)->otId == (*wanted)->otId && (*other)->otSecretId == (*wanted)->otSecretId &&
             std::ranges::equal((*other)->ivs->all(), (*wanted)->ivs->all(), equal);
    };
    auto search = [&](const Ref<Table>& list, int most) -> std::optional<Place> {
      for (int i = 1; i <= most; ++i)
        if (const Ref<Creature> dez = Creature::at(*list, i, game.kivvet); dez && same(*dez)) return Place{list, i};
      return {};
    };
    // Goes through every slot up to `Party::SIZE`.
    if (auto here = search(Ref<Table>(&party()), Party::SIZE)) return here;
    const Table& storage = Storage::ensure(*game.session);
    for (int box = 1; box <= Storage::BOXES; ++box)
      if (auto there = search(Ref<Table>(storage.get("boxes")[box]["mons"].table()), Storage::SLOTS)) return there;
    for (const Ref<Table>& stay : {game.session->daycare, game.session->secondDaycare}) {
      if (!stay) continue;
      // A day care for two may list its creatures in the record itself, under "mons", or in both,
      // so both lists are searched. `stay` goes along in the result, because `exchange` must then
      // empty the record with `leaveDaycare`.
      for (Table* list : {stay.get(), stay->get("mons").table()})
        if (const auto there = list ? search(Ref<Table>(list), 2) : std::nullopt) return Place{there->list, there->at, stay};
      if (const Ref<Creature> dez = Creature::from(stay->get("dez"), game.kivvet); dez && same(*dez)) return Place{stay, 0, stay};
    }
    return {};
  }
  bool has(const Value& packed) override { return find(packed).has_value(); }

  // A letter that the creature was given after the agreement stays with its trainer.
  void keepLetter(const Place& place) {
    // Must run before the slot is overwritten, while the creature and its letter can still be read
    // from it. The letter is dropped only if it can't be stored.
    const Ref<Creature> dez = Creature::at(*place.list, place.at, game.kivvet);
    if (dez->mail && !Mail::store(*game.session, *dez)) Mail::drop(*game.session, *dez);
  }

  // Takes the creature out of the day care: its letter goes into the mailbox, and the other creature moves up.
  void leaveDaycare(const Place& place) {
    Table& stay = *place.stay;
    if (!place.at) {  // this day care takes a single creature
      // The letter is saved before the fields that hold it are cleared.
      Mail::keep(*game.session, stay.get("mail")["message"]);
      for (const char* field : {"dez", "mail", "steps"}) stay.set(field, {});
      return;
    }
    Table &mail = stay.child("mail"), &steps = stay.child("steps"), *both = stay.get("mons").table();
    Mail::keep(*game.session, mail.get(place.at)["message"]);
    place.list->set(place.at, {});
    mail.set(place.at, {});
    steps.set(place.at, 0);
    // A slot counts as free only if neither list has a creature in it. If the creature stood in
    // both, the slot stays taken until the second call has cleared the other entry.
    auto isFree = [&](int slot) { return stay.get(slot).isNone() && (!both || both->get(slot).isNone()); };
    // Only a gap at 1 with a creature at 2 needs closing. Taking out 2 leaves 1 filled, and taking
    // out the last one leaves both free, so nothing moves then.
    if (!isFree(1) || isFree(2)) return;
    // The letters and steps are kept in lists parallel to the creatures, so all must move
    // together, or the one moving up would lose its own letter and steps.
    for (Table* list : {&stay, both, &mail, &steps})
      if (list) {
        list->set(1, list->get(2));
        list->set(2, {});
      }
  }

  void registerArrival(const Creature& dez) {
    if (!game.session->dex) game.session->dex = gen3::Dex::record();
    // An egg is not registered, as its species isn't known to the player yet.
    if (game.dex && !dez.egg()) game.dex->registerCapture(game.session->dex.get(), dez.species, game.session.get(), dez.personality);
  }

  // Puts the received creature where the sent one was, or deposits it if that one was boarded,
  // can't be found, or is kept. False means that nothing was exchanged. With `keep`, the sent
  // creature stays and the new one does not evolve.
  bool exchange(const Value& sent, const Value& got, bool keep) override {
    arrivalNotice.clear();
    const auto came = unpack(got);
    if (!came) return false;  // the save may belong to another edition by now
    const Ref<Creature> dez = *came;
    const auto left = keep ? std::nullopt : find(sent);
    if (left && !left->stay) {
      keepLetter(*left);
      left->list->set(left->at, dez);
    } else if (!Storage::deposit(*game.session, dez, *game.kivvet)) {
      return false;
    }
    for (auto gone = left; gone && gone->stay; gone = find(sent)) leaveDaycare(*gone);  // a broken record may list the creature twice
    registerArrival(*dez);
    if (keep) return true;
    const gen3::Evolution evolution(game);
    // The name is read before evolving, which may change what is displayed.
    const std::string before = game.kivvet->displayDezName(*dez);
    if (const int target = evolution.tradeTarget(*dez); target && evolution.apply(dez, target, "trade"))
      arrivalNotice = "\f" + game.strings("%s\nhas evolved!", before);
    return true;
  }

  // For a party member the trade scene is shown, which also makes the exchange and evolves the new creature.
  bool show(const Value& sent, const Value& got, std::function<void()> done) override {
    // Returns false if the scene can't be shown, for instance because the sent creature is in a
    // box.
    arrivalNotice.clear();
    const auto came = unpack(got);
    const auto left = find(sent);
    if (!came || !left || left->list.get() != &party() || !game.ui) return false;
    const Ref<Creature> dez = *came;
    keepLetter(*left);
    registerArrival(*dez);
    // The callback holds a plain pointer to this object, which must therefore outlive the scene.
    // `done` is called whether or not the scene made the exchange itself.
    return bool(game.screens.push(game, "trade_scene",
                                  table({{"given", left->list->get(left->at)},
                                         {"received", dez},
                                         {"link", true},
                                         {"onDone", function([this, sent, got, done = std::move(done)](Args) {
                                            if (!has(got)) exchange(sent, got, false);  // a mod's scene may leave it out
                                            done();
                                            return Results();
                                          })}})));
  }
  // With no field there is nothing to wait for; with one, the HUD must exist, be idle and allow
  // the start button.
  bool isFree() override { return !game.field || (game.hud && !game.hud->busy() && game.hud->startButtonAllowed()); }
  Result<> save() override { return game.saveGame(); }

  gen3::Game& game;
};

}  // namespace

// The cast is unchecked: `game` must really be a generation 3 game.
std::unique_ptr<TradeHome> tradeHomeOfGen3(core::Game& game) { return std::make_unique<TradeHomeGen3>(static_cast<gen3::Game&>(game)); }

}  // namespace links
