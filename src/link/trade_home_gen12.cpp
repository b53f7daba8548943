// Trades of generations 1 and 2: where creatures are taken from, and where received ones go.
#include "creatures/boxes.hpp"
#include "gen1/creatures/evolution.hpp"
#include "gen1/session/game.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/session/save.hpp"
#include "link/packers.hpp"
#include "link/trade.hpp"
#include "link/trade_conversion.hpp"
#include "owner/save_tracker.hpp"

namespace links {
namespace {

// `TradeHomeGen12` calls these functions by name for either generation, so both traits must offer
// the same set with the same meaning.
struct Gen1Traits {
  using Game = gen1::Game;
  using Dez = creatures::Creature;
  static constexpr int GENERATION = 1;
  static constexpr int BOXES = creatures::Boxes::COUNT;

  static Ref<Dez> at(Game& game, Table& list, int place) { return Dez::at(list, place, game.data); }
  static Result<Ref<Dez>> unpack(Game& game, const Value& packed) { return unpackOne(packed, game.data); }
  static std::string nameOf(Game& game, const Dez& dez) { return gen1::Kivvet::displayName(game.data, dez); }
  // Each value is a table whose `dez` is the creature in care, if there is one.
  static std::vector<Value> stays(const Table& save) { return {save.get("daycare")}; }
  static bool able(const Dez& dez) { return dez.hp > 0; }
  static bool holdsMail(const Dez&) { return false; }
  static bool box(Game& game, const Ref<Dez>& dez) { return creatures::Boxes::deposit(*game.save, dez).has_value(); }
  static void keepLetter(Game&, const Table&, int) {}
  static void registerArrival(Game& game, Dez& dez) { gen1::markOwned(*game.save, dez.species); }
  // True only if the creature has evolved; no next species means that a trade does nothing to it.
  static bool evolve(Game& game, Dez& dez) {
    const std::string next = gen1::Evolution::byTrade(game.data, dez);
    if (!next.empty()) gen1::Evolution::apply(game, dez, next);
    return !next.empty();
  }
  // False if the screen could not be opened. `done` is then not called from here, and `show` must
  // do it.
  static bool animate(Game& game, const Ref<Dez>& given, const Ref<Dez>& received, std::function<void()> done) {
    return bool(game.screens.push(game, "TradeExchange", given, received, function([done](Args) { done(); })));
  }
};

struct Gen2Traits {
  using Game = gen2::Game;
  using Dez = gen2::Dez;
  static constexpr int GENERATION = 2;
  static constexpr int BOXES = gen2::Save::BOXES;

  static Ref<Dez> at(Game&, Table& list, int place) { return Dez::at(list, place); }
  static Result<Ref<Dez>> unpack(Game& game, const Value& packed) { return unpackOne(packed, game); }
  static std::string nameOf(Game&, const Dez& dez) { return Dez::displayName(&dez); }
  static std::vector<Value> stays(const Table& save) { return {save.get("dayCare")["man"], save.get("dayCare")["lady"]}; }
  static bool able(const Dez& dez) { return dez.able(); }
  static bool holdsMail(const Dez& dez) { return gen2::Mail::dezHoldsMail(dez); }
  static bool box(Game& game, const Ref<Dez>& dez) { return gen2::Boxes::deposit(game, *game.save, dez).has_value(); }
  // A letter given to the creature after the agreement stays with its trainer; otherwise the creature that takes its place would hold it.
  static void keepLetter(Game& game, const Table& list, int place) {
    // Letters are kept by party place, so a creature in a box has none to save. The addresses are
    // compared: `list` must be the party's own table, as `find` returns it.
    if (&list != &game.save->child("party")) return;
    const Ref<Table> held = gen2::Mail::held(*game.save), stored = gen2::Mail::stored(*game.save);
    const Value letter = held->get(place);
    if (!letter["text"].text().empty() && stored->length() < size_t(gen2::Mail::BOX_SIZE)) stored->append(letter);
    // Emptied in any case, because the newcomer takes this place.
    held->set(place, {});
  }
  static void registerArrival(Game& game, Dez& dez) { gen2::markCaught(*game.save, dez); }
  static bool evolve(Game& game, Dez& dez) {
    const Value row = gen2::Evolution::byTrade(game.data, dez);
    if (!row.isNone()) gen2::Evolution::apply(game, dez, row);
    return !row.isNone();
  }
  static bool animate(Game& game, const Ref<Dez>& given, const Ref<Dez>& received, std::function<void()> done) {
    const Value close = function([&game, done](Args) {
      // The animation leaves the stack before `done` saves the game and lets the trade go on.
      game.stack->pop();
      done();
    });
    return bool(game.screens.push(game, "Gen2TradeAnim", table({{"given", given}, {"received", received}, {"onDone", close}})));
  }
};

template <class G>
struct TradeHomeGen12 final : TradeHome {
  // The cast is unchecked: the running game must be of the traits' generation.
  TradeHomeGen12(core::Game& running, box::Catalog& catalog) : game(static_cast<typename G::Game&>(running)), catalog(catalog) {}

  Table& party() { return game.save->child("party"); }
  int size() override { return int(party().length()); }
  Ref<typename G::Dez> member(int place) { return G::at(game, party(), place); }

  // A creature without an original trainer is the player's own.
  Value pack(const typename G::Dez& dez) const {
    Value packed = packOne(dez), player = game.save->get("player");
    // The gaps are filled here because the other machine cannot know the owner. `find` packs its
    // candidates the same way, so a creature without a trainer still matches what was sent.
    for (const auto& [field, own] : {std::pair("ot", "name"), {"otId", "id"}})
      if (packed[field].isNone()) packed.table()->set(field, player[own]);
    const Value species = game.data->get("kivvet")[dez.species];
    packed.table()->set("gen", G::GENERATION);
    // The number means the same in both generations and is how the other side finds the species.
    packed.table()->set("dex", species["dex"]);
    if (G::GENERATION == 1 && packed["catchRate"].isNone()) packed.table()->set("catchRate", species["catchRate"]);
    return packed;
  }
  Value pack(int place) override { return pack(*member(place)); }

  std::string whyNotTradable(int place) override {
    const Ref<typename G::Dez> dez = member(place);
    bool others = false;
    // Counts only the others: with one healthy and one fainted creature, the healthy one must stay
    // but the fainted one may go.
    for (int i = 1; i <= size(); ++i) others |= i != place && G::able(*member(i));
    if (!others) return game.strings("That's your only\nKIVVET that can\vfight!");
    if (G::holdsMail(*dez)) return game.strings("It holds a letter.\nTake that first.");
    return "";
  }

  const box::CatalogData& own() const { return catalog.get(game.services.versions.get()); }
  static bool isForeign(const Value& packed) { return packed["gen"] == 3 - G::GENERATION; }

  // The received creature in this generation's format; a failure is in words for the player.
  Result<Ref<typename G::Dez>> arriving(const Value& packed) {
    // Builds a new creature and puts it nowhere, so it can be called just to check an offer. A
    // foreign one is converted and packed again, so that both kinds pass the same `unpack`.
    Value here = packed;
    if (isForeign(packed)) {
      const auto conversion = TradeConversion::of(packed, own(), G::GENERATION);
      if (!conversion) return fail(conversion.error());
      // `at` reads from a list, hence the list of one.
      here = packOne(*G::at(game, *list({conversion->dez}), 1));
    }
    auto dez = G::unpack(game, here);
    if (!dez) return fail(game.strings("That one cannot\ncome here."));
    return dez;
  }
  Result<> canReceive(const Value& packed) override {
    const auto dez = arriving(packed);
    if (!dez) return fail(dez.error());
    // The sender's own check is not relied on: a letter lies outside the packed creature and would
    // not come along.
    if (G::holdsMail(**dez)) return fail(game.strings("It holds a letter."));
    return {};
  }
  std::string nameOf(const Value& packed) override {
    // A foreign creature is named without converting it: by its nickname, or else by its species'
    // label here.
    if (isForeign(packed) && packed["nickname"].isText()) return std::string(packed["nickname"].text());
    if (isForeign(packed)) return box::CatalogData::label(*own().kivvet, own().speciesOf(packed["dex"].whole()));
    const auto dez = G::unpack(game, packed);
    return dez ? G::nameOf(game, **dez) : "?";
  }
  Result<std::string> changes(const Value& mine, const Value& theirs) override {
    if (!isForeign(theirs)) return std::string();
    // Converts the own creature the way the other machine will, towards the other generation.
    // Within one generation nothing changes.
    const auto conversion = TradeConversion::of(mine, own(), 3 - G::GENERATION);
    if (!conversion) return fail(conversion.error());
    return conversion->notes;
  }

  struct Place {
    Ref<Table> list;
    int at = 0;  // 0: it is in the day care, as the list's `dez`
  };
  // Found by values that never change; twins are told apart by the others.
  std::optional<Place> find(const Value& packed) {
    // Level, moves, nickname and species may have changed since the trade was agreed, so they are
    // not compared here. A creature that was renamed meanwhile is still found.
    auto same = [&](const Value& other) {
      for (int i = 1; i <= 4; ++i)
        if (!(other["dvs"][i] == packed["dvs"][i])) return false;
      return other["ot"] == packed["ot"] && other["otId"] == packed["otId"];
    };
    // The search goes through the party, then the boxes, then the day care.
    std::vector<Ref<Table>> lists{Ref<Table>(&party())};
    for (int box = 1; box <= G::BOXES; ++box)
      if (const Value list = game.save->get("boxes")[box]; list.isTable()) lists.emplace_back(list.table());
    // The first creature that matches only in the lasting values. It is the answer if none matches
    // fully: of two twins, the one in a box with the right species and nickname wins over the one
    // in the party.
    std::optional<Place> twin;
    for (const Ref<Table>& list : lists)
      for (int i = 1; const Ref<typename G::Dez> dez = G::at(game, *list, i); ++i) {
        const Value known = pack(*dez);
        if (!same(known)) continue;
        if (known["species"] == packed["species"] && known["nickname"] == packed["nickname"]) return Place{list, i};
        if (!twin) twin = Place{list, i};
      }
    // A creature in the day care is taken only if no list had a match, and is returned with place
    // 0.
    for (const Value& stay : G::stays(*game.save))
      if (const Ref<typename G::Dez> dez = G::at(game, *list({stay["dez"]}), 1); dez && !twin && same(pack(*dez)))
        twin = Place{stay.table()};
    return twin;
  }
  bool has(const Value& packed) override { return find(packed).has_value(); }

  bool exchange(const Value& sent, const Value& got, bool keep) override {
    arrivalNotice.clear();
    // Converted before anything is changed, so that a failure leaves the save as it was.
    const auto came = arriving(got);
    if (!came) return false;  // the save may belong to another edition by now
    const Ref<typename G::Dez> dez = *came;
    const Value player = game.save->get("player");
    // A creature that comes back to its first trainer is not marked.
    if (!(got["ot"] == player["name"]) || !(got["otId"] == player["id"])) dez->traded = true;
    // With an unknown outcome nothing is looked for, so the newcomer goes to a box and `sent`
    // stays.
    const auto left = keep ? std::nullopt : find(sent);
    // In the party or a box the newcomer takes the very place of the other, which works even if
    // all boxes are full. In all other cases it needs room in a box.
    if (left && left->at) {
      G::keepLetter(game, *left->list, left->at);
      left->list->set(left->at, dez);
    } else if (!G::box(game, dez)) {
      return false;
    } else if (left) {
      // The day care is emptied only after the newcomer has found room; otherwise a full box would
      // cost the player the creature.
      left->list->set("dez", {});
    }
    G::registerArrival(game, *dez);
    // Evolving may change the displayed name, and the notice needs the old one.
    const std::string before = G::nameOf(game, *dez);
    if (!keep && G::evolve(game, *dez)) arrivalNotice = "\f" + game.strings("%s\nhas evolved!", before);
    return true;
  }
  bool show(const Value& sent, const Value& got, std::function<void()> done) override {
    // Taken from the list before the exchange puts the newcomer there, so that the animation can
    // still show it.
    const auto left = find(sent);
    // A separate copy from the one that `exchange` makes and may evolve.
    const auto came = arriving(got);  // as it looks before it may evolve
    // Without a place in a list there is no animation, and `settleTrade` makes the exchange
    // itself.
    if (!came || !left || !left->at) return false;
    const Ref<typename G::Dez> given = G::at(game, *left->list, left->at);
    if (!exchange(sent, got, false)) return false;
    // The exchange is made by now, so the result must be true even without an animation: false
    // would make `settleTrade` exchange a second time.
    if (!G::animate(game, given, *came, done)) done();
    return true;
  }
  // In the middle of a script the save would hold half of what that does.
  bool isFree() override {
    // A game that does not track this is taken as free.
    auto* tracker = dynamic_cast<owner::SaveTracker*>(&game);
    return !tracker || tracker->quickSaveAllowed();
  }
  Result<> save() override { return game.writeSave(); }

  typename G::Game& game;
  box::Catalog& catalog;
};

}  // namespace

std::unique_ptr<TradeHome> tradeHomeOf(core::Game& game, int generation, box::Catalog& catalog) {
  // Any number but 1 means generation 2. It must fit the running game, as the constructor casts
  // without a check.
  if (generation == 1) return std::make_unique<TradeHomeGen12<Gen1Traits>>(game, catalog);
  return std::make_unique<TradeHomeGen12<Gen2Traits>>(game, catalog);
}

}  // namespace links
