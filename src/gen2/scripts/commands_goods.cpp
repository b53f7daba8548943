// Script commands that give and take: texts, items, money, creatures.
#include "core/ids/gen2.hpp"
#include "creatures/bag.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/scripts/phone.hpp"
#include "gen2/scripts/script_run.hpp"
#include "render/menu.hpp"

namespace gen2 {
namespace {

using creatures::Bag;

// Purse::add cuts off at these limits, and the surplus is lost: 999000 plus 5000 leaves 999999.
constexpr int MOST_MONEY = 999999, MOST_COINS = 9999;

// The player's money, or what the mother keeps.
struct Purse {
  // Refers to the table inside the save, so add changes the save directly. A Purse is made anew
  // for each command and is not kept, which also means it never outlives a replaced table.
  Table& owner;
  std::string_view field;
  int most;
  int holds() const { return owner.get(field).whole(); }
  // Clamped at both ends: taking 500 from 300 leaves 0 and tells the script nothing. A script that
  // must be paid in full has to run check_money or check_coins first.
  void add(int n) { owner.set(field, std::clamp(holds() + n, 0, most)); }
};
// The amount is the first argument and is read by the commands themselves. Only the second is
// looked at here: "mom" picks the savings, and anything else, or nothing, picks the player's own
// money.
Purse money(ScriptRun& s, Args a) {
  if (argument(a, 1) == "mom") return {s.game.save->child("mom"), "savedMoney", MOST_MONEY};
  return {s.game.save->child("player"), "money", MOST_MONEY};
}
Purse coins(ScriptRun& s) { return {s.game.save->child("player"), "coins", MOST_COINS}; }

// Answers whether the item went into the bag. An unknown id answers false and is reported, without
// a text for the player.
void giveItem(ScriptRun& s, Args a) {
  const std::string id(text(a));
  const Value item = s.game.data->get("items")[id];
  if (item.isNone()) {
    s.answer(false);
    return s.reportProblem("there is no item '" + id + "'");
  }
  // A count of 0 or less is raised to 1, so this command cannot be used to take items away.
  const int count = std::max(1, number(a, 1, 1));
  const std::string_view name = item["name"].text(id);
  // The bag is filled before any text, because its answer decides which of the two texts appears.
  const bool room = Bag::add(*s.game.save, id, count, s.game.data);
  if (room) {
    // The test for a key item comes first, so a key item that also teaches something still gets
    // the key item sound.
    const bool key = item["pocket"] == "KEY_ITEM", machine = item["teaches"].isText();
    s.nextBox.arm(key ? "Sfx_KeyItem" : machine ? "Sfx_GetTm" : "Sfx_Item");
    s.say(s.game.strings(count > 1 ? "{PLAYER} received\n%s ×%d!" : "{PLAYER} received\n%s!", name, count));
  } else {
    s.say(s.game.strings("But the PACK\nis full…"));
  }
  s.answer(room);
}

// Gives a creature to the player, who may name it. It goes into the party or a box; false: there is no room.
bool receive(ScriptRun& s, const Ref<Dez>& dez, bool named = true) {
  Game& game = s.game;
  Dez::stampOT(*game.save, *dez, game.services.chance);
  if (Dez::hasCaughtData(game.services.versions.active())) Dez::setGiftCaughtData(*dez, "unknown");
  Table& party = game.save->child("party");
  const bool inParty = party.length() < size_t(Dez::PARTY_SIZE);
  // Stays empty when the creature joins the party, and otherwise holds the number of the box. The
  // last text depends on it.
  std::optional<int> box;
  if (inParty)
    party.append(dez);
  else if (box = Boxes::deposit(game, *game.save, dez); !box)
    return false;
  // An egg is not recorded as caught at this point, since its species is not yet known to the
  // player.
  if (!dez->isEgg.value_or(false)) markCaught(*game.save, *dez);
  s.nextBox.arm("Sfx_Item");
  s.say(game.strings("{PLAYER} received\n%s!", Dez::displayName(dez.get())));  // the name of an egg does not tell its species
  if (named && s.ask(game.strings("Give a nickname to\nthe %s you\vreceived?", dez->name))) {
    Value name = s.screen("Gen2NamingScreen", table({{"dez", dez}, {"maxLen", 10}}), {"onDone"});
    // A result that is no text, or an empty one, leaves the nickname as it was.
    if (name.isText() && !name.text().empty()) dez->nickname = name.text();
  }
  // Told after the naming, so that the text is built when the nickname is settled.
  if (box) s.say(game.strings("%s was\nsent to box %d.", Dez::displayName(dez.get()), *box));
  return true;
}

// Takes a species, a level, which is 5 when absent, and an optional item to hold. The script gets
// false both for an unknown species and when receive finds no room, but only the first is reported
// as a problem.
void giveKivvet(ScriptRun& s, Args a) {
  Dez::Options options;
  if (argument(a, 2).isText()) options.item = text(a, 2);
  Ref<Dez> dez = Dez::make(s.game, text(a), number(a, 1, 5), options);
  if (!dez) s.reportProblem("there is no species '" + std::string(text(a)) + "'");
  s.answer(dez && receive(s, dez));
}

void trade(ScriptRun& s, Args a) {
  Game& game = s.game;
  const Table* deals = game.data->get("gen2EventTables")["trades"].table();
  const Value deal = deals ? deals->get(argument(a, 0)) : Value();
  // False is answered up front and true only at the very end, so each early return below leaves
  // the trade marked as failed.
  s.answer(false);
  if (!deal.isTable()) return s.reportProblem("there is no such trade");
  Table& party = game.save->child("party");
  Ref<Dez> given;
  int slot = 0;
  // Only onChoose sets `given`. After a cancel it stays empty, and the test below ends the trade
  // with the party unchanged.
  s.dialogue([&](Dialogue& talk) {
    auto choice = talk.open("Gen2PartyMenu", table({{"prompt", "choose"}}), {"onCancel", "onChoose"});
    if (!choice.event.empty()) talk.close();
    slot = choice.first.whole();
    if (choice.event == "onChoose") given = Dez::at(party, slot);
  });
  // The empty test has to stay first, because the others read through `given`. Refused are a wrong
  // species, an egg, and a creature that holds mail.
  if (!given || given->species != deal["give"].text() || given->isEgg.value_or(false) || Mail::dezHoldsMail(*given)) return;
  Dez::Options options;
  if (deal["item"].isText()) options.item = deal["item"].text();
  if (deal["nickname"].isText()) options.nickname = deal["nickname"].text();
  if (const Table* dvs = deal["dvs"].table()) {
    options.dvs = make<Dvs>();
    for (const auto& [name, value] : *dvs) options.dvs->set(name.text(), value);
  }
  // The new creature takes over the level of the old one: for a creature of level 23 the player
  // gets one of level 23.
  Ref<Dez> got = Dez::make(game, deal["get"].text(), given->level, options);
  if (!got) return s.reportProblem("the traded species does not exist");
  got->traded = true;
  got->ot = got->otName = deal["ot"].text("?");
  got->otId = deal["otId"].whole();
  // The newcomer takes the same slot, so the length and order of the party do not change. `given`
  // still holds the old creature, which the animation below needs.
  party.set(slot, got);
  markCaught(*game.save, *got);
  s.screen("Gen2TradeAnim", table({{"given", given}, {"received", got}}), {"onDone"});
  // Looked up after the swap, because the evolution screen gets the party and the slot number and
  // has to find the new creature there.
  if (Value entry = Evolution::byTrade(game.data, *got); !entry.isNone())
    s.screen("Gen2EvolutionAnim",
             table({{"dez", got}, {"entry", entry}, {"index", slot}, {"party", Ref<Table>(&party)}, {"save", game.save}, {"force", true}}),
             {"onDone"});
  s.world.restoreMapMusic();
  s.answer(true);
}

// The rows come either as one table or as separate arguments, and buffered words are filled into
// each. The answer is the number of the chosen row, counted from 1, or 0 when none was chosen.
void menu(ScriptRun& s, Args a) {
  const Value given = argument(a, 0);
  std::vector<std::string> rows;
  if (const Table* list = given.table())
    for (size_t i = 1; i <= list->length(); ++i) rows.push_back(s.words(list->get(double(i)).text(), s.vm.buffers));
  else
    for (const Value& row : a) rows.push_back(s.words(row.text(), s.vm.buffers));
  s.answer(double(s.choose(rows)));
}

// The take commands pass a negative amount to the same clamped add as the give commands. The
// checks compare with >=, so holding exactly the price is enough. text_opts, text_sound and
// play_cry show nothing themselves but prepare the next box, so they go before the text they
// belong to.
constexpr Command GOODS_COMMANDS[] = {
    {"show_text", [](ScriptRun& s, Args a) { s.tell(text(a)); }},
    {"ask", [](ScriptRun& s, Args a) { s.answer(s.ask(text(a), s.vm.buffers)); }},
    {"menu", menu},
    {"text_opts", [](ScriptRun& s, Args a) { s.nextBox.options = argument(a, 0); }},
    {"text_sound", [](ScriptRun& s, Args a) { s.nextBox.arm(text(a)); }},
    {"play_cry", [](ScriptRun& s, Args a) { s.nextBox.arm({}, text(a), argument(a, 1).truthy()); }},

    {"give_item", giveItem},
    {"take_item", [](ScriptRun& s, Args a) { s.answer(Bag::remove(*s.game.save, text(a), std::max(1, number(a, 1, 1)))); }},
    {"check_item", [](ScriptRun& s, Args a) { s.answer(s.game.save->get("inventory")[text(a)].whole() >= std::max(1, number(a, 1, 1))); }},
    {"take_money", [](ScriptRun& s, Args a) { money(s, a).add(-number(a, 0)); }},
    {"give_money", [](ScriptRun& s, Args a) { money(s, a).add(number(a, 0)); }},
    {"check_money", [](ScriptRun& s, Args a) { s.answer(money(s, a).holds() >= number(a, 0)); }},
    {"take_coins", [](ScriptRun& s, Args a) { coins(s).add(-number(a, 0)); }},
    {"give_coins", [](ScriptRun& s, Args a) { coins(s).add(number(a, 0)); }},
    {"check_coins", [](ScriptRun& s, Args a) { s.answer(coins(s).holds() >= number(a, 0)); }},
    {"give_kivvet", giveKivvet},
    {"give_egg",
     [](ScriptRun& s, Args a) {
       // If no egg could be made, receive is not called and the answer is false. The last argument
       // of receive turns off the question for a nickname.
       Ref<Dez> egg = Eggs::make(s.game, text(a));
       s.answer(egg && receive(s, egg, false));
     }},
    {"heal_party",
     [](ScriptRun& s, Args) {
       // Healing reuses the routine for a creature that enters a box, so a change to that routine
       // changes this command too. Eggs are passed over, and slots count from 1.
       Table& party = s.game.save->child("party");
       for (int i = 1; i <= int(party.length()); ++i)
         if (Ref<Dez> dez = Dez::at(party, i); dez && !dez->isEgg.value_or(false)) Boxes::enterBox(*dez, s.game.data);
     }},
    {"open_mart",
     [](ScriptRun& s, Args a) {
       s.screen("Gen2Mart", table({{"items", s.game.data->get("gen2Marts")[text(a)]}}), {"onClose"});
     }},
    {"trade", trade},
    {"add_contact", [](ScriptRun& s, Args a) { s.answer(Phone::add(*s.game.save, text(a))); }},
    {"remove_contact", [](ScriptRun& s, Args a) { Phone::remove(*s.game.save, text(a)); }},
    {"check_contact", [](ScriptRun& s, Args a) { s.answer(Phone::knows(*s.game.save, text(a))); }},
};

}  // namespace

std::span<const Command> goodsCommands() { return GOODS_COMMANDS; }

}  // namespace gen2
