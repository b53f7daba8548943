/*
 * Carries out the rows that change what the player owns: items, money, coins and creatures. Menus
 * and questions return their answer to the caller, so each function reads from top to bottom and
 * changes the save only once the answers and checks allow it. Failure shows in different ways: a
 * full bag ends the script, a gift that finds no place leaves scene.result false, and a declined
 * trade leaves its flag unset.
 */
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "creatures/boxes.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/scripts/commands.hpp"

namespace gen1 {

using ::creatures::Bag;
using ::creatures::Boxes;

// The menu gets the same callback for choosing and cancelling, so the scene resumes either way. A
// cancelled answer is no creature and becomes null.
Ref<Creature> pickFromParty(Scene& scene) {
  auto push = [&](const Value& answer) {
    auto options = table({{"pickOnly", true}, {"prompt", "Choose a KIVVET."}, {"onSwitch", answer}, {"onCancel", answer}});
    return scene.game.screens.push(scene.game, "PartyMenu", options);
  };
  return scene.screen(push).as<Creature>();
}

// Works like pickFromParty, with a limit of 10 characters. The caller takes an empty answer as no
// nickname.
std::string askName(Scene& scene, Creature& creature) {
  auto push = [&](const Value& answer) {
    std::string title = scene.game.strings("NICKNAME?");
    auto options = table({{"title", title}, {"maxLen", 10}, {"dez", Ref<Creature>(&creature)}, {"onDone", answer}});
    return scene.game.screens.push(scene.game, "NamingScreen", options);
  };
  return std::string(scene.screen(push).text());
}

namespace {

// item, count[, received text or false][, no-room text][, sound]
void giveItem(Scene& scene, Args a) {
  Game& game = scene.game;
  std::string_view item = text(a);
  if (scene.isFromMod() && game.dataset["items"][item].isNone()) return scene.reportMissing("there is no item " + std::string(item));
  // Set before the bag is tried, so both the received text and the no-room text can name the item.
  game.stringBuffer = itemName(game, item);
  // A missing count means 1. If the bag refuses, the script ends here, so later rows, such as one
  // that sets a flag for the gift, do not run and the player can come back.
  if (!Bag::add(*game.save, item, argument(a, 1).whole(1), game.data)) {
    scene.say(text(a, 3).empty() ? "You have no room\nfor this!" : text(a, 3));
    return scene.end();
  }
  bool key = game.dataset["items"][item]["keyItem"].truthy();
  // The sound belongs to the next text box, so it is armed before the text. It is armed even if
  // this row has no text, and then goes with the first box of a later row.
  scene.nextBox.arm(argument(a, 4).text(key ? sounds::Get_Key_Item : sounds::Get_Item1));
  if (argument(a, 2).isText()) scene.say(text(a, 2));
}

void takeItem(Scene& scene, Args a) {
  // Never asks the bag for more than it holds: with 1 held and 3 wanted, 1 is removed.
  int held = scene.game.save->child("inventory").get(text(a)).whole();
  Bag::remove(*scene.game.save, text(a), std::min(held, whole(a, 1)));
}

// Stops at zero and does not report a shortage: 300 less 500 leaves 0. A script that must refuse a
// poor player has to test first.
void take(Scene& scene, const char* purse, Args a) {
  Table& save = *scene.game.save;
  save.set(purse, std::max(0., save.get(purse).number() - argument(a, 0).number()));
}

void askNickname(Scene& scene, Creature& creature) {
  std::string_view own = "_DoYouWantToNicknameText";  // the same text as after a catch
  // Without this text in the dataset, the built-in question is asked.
  bool there = scene.game.dataset["text"][own].isText();
  if (!scene.ask(there ? own : "Do you want to\ngive a nickname\vto {RAM:name}?", speciesName(scene.game, creature.species))) return;
  std::string given = askName(scene, creature);
  if (!given.empty()) creature.nickname = given;
}

// species, level[, false, true]: gives a creature. The last two announce it here; without them the rows have done so, and the party has
// room.
void giveKivvet(Scene& scene, Args a) {
  Game& game = scene.game;
  Table& save = *game.save;
  // Set first, so that each early return below counts as a failure for a following jump_if_false.
  scene.result = false;
  Ref<Creature> creature = Kivvet::make(game.data, text(a), whole(a, 1), game.services.chance);
  if (!creature) return scene.reportMissing("there is no species " + std::string(text(a)));
  Kivvet::stampOT(save, *creature, game.services.chance);

  std::optional<int> box;
  // A full party sends the creature to a box. If that fails too, the function returns before the
  // species is marked as owned, and the result stays false.
  if (!Party::add(save.child("party"), creature, game.data)) {
    box = Boxes::deposit(save, creature);
    if (!box) return;
  }
  markOwned(save, creature->species);
  std::string name = speciesName(game, creature->species);
  if (argument(a, 3).truthy()) {
    scene.nextBox.arm(sounds::Get_Key_Item);
    scene.say(game.romText(lines::GotDez, "%s got\n%s!", save.get("player")["name"], name));
  }
  askNickname(scene, *creature);
  // Comes after the nickname, so the message already shows the new name.
  if (box) scene.say(game.romText(lines::SentToBox, "%s was\nsent to BOX %d!", Kivvet::displayName(game.data, *creature), *box));
  scene.result = true;
}

// --- trades: the texts of a set of dialogue, filled with the wanted species and the offered one

struct TradeLines {
  std::string_view offer, refusal, wrongDez, thanks, later;
};
constexpr TradeLines TRADE_LINES[] = {{lines::InGameTrade1Offer, lines::InGameTrade1Refusal, lines::InGameTrade1WrongDez,
                                       lines::InGameTrade1Thanks, lines::InGameTrade1Later},
                                      {lines::InGameTrade2Offer, lines::InGameTrade2Refusal, lines::InGameTrade2WrongDez,
                                       lines::InGameTrade2Thanks, lines::InGameTrade2Later},
                                      {lines::InGameTrade3Offer, lines::InGameTrade3Refusal, lines::InGameTrade3WrongDez,
                                       lines::InGameTrade3Thanks, lines::InGameTrade3Later}};

// The new creature takes the level of the one given away. The caller has checked that its species
// exists, as the result of make is used without a test.
Ref<Creature> tradedFor(Game& game, const Creature& given, const Value& row) {
  Ref<Creature> creature = Kivvet::make(game.data, row["get"].text(), given.level, game.services.chance);
  if (!row["nickname"].text().empty()) creature->nickname = row["nickname"].text();
  creature->traded = true;
  creature->ot = "TRAINER";
  int own = game.save->get("player")["id"].whole(-1);
  creature->otId = game.services.chance.draw(0, 65535);
  // The trainer id must differ from the player's own. On a match the next number is taken, and
  // 65535 wraps to 0. A player without an id counts as -1, which the draw cannot give.
  if (creature->otId == own) creature->otId = (own + 1) % 65536;
  return creature;
}

// number, flag
void trade(Scene& scene, Args a) {
  Game& game = scene.game;
  Value row = game.dataset["field"]["trades"][whole(a, 0)];
  if (!row.isTable()) throw std::runtime_error("there is no trade " + std::to_string(whole(a, 0)));
  if (!game.dataset["kivvet"][row["get"].text()].isTable())
    return scene.reportMissing("there is no species " + std::string(row["get"].text()));
  // Dialogue sets count from 1: a missing number gives the first, and 5 is cut to the third.
  const TradeLines& line = TRADE_LINES[std::clamp(row["dialogset"].whole(1), 1, 3) - 1];
  std::string wanted = speciesName(game, row["give"].text()), offered = speciesName(game, row["get"].text());
  auto words = [&](std::string_view label, std::string_view fallback) { return game.romText(label, fallback, wanted, offered); };

  if (scene.has(text(a, 1))) return scene.say(words(line.later, "How is %s\ndoing? My %s\vis just fine!"));
  Ref<Creature> given;
  // Saying no and backing out of the menu both leave `given` null, so they share the refusal.
  if (scene.ask(words(line.offer, "Will you trade\nyour %s for\vmy %s?"))) given = pickFromParty(scene);
  if (!given) return scene.say(words(line.refusal, "No %s for\nme, no %s\vfor you."));
  if (given->species != row["give"].text()) return scene.say(words(line.wrongDez, "That is no %s.\nMy %s stays\vwith me."));

  Ref<Creature> received = tradedFor(game, *given, row);
  // Shown while the party still holds the old creature; the swap follows.
  scene.screen("TradeExchange", {given, received});
  Table& party = game.save->child("party");
  // Finds the creature by identity, not species, so a second one of the same kind is left alone.
  // The received one takes over its slot.
  for (size_t i = 1; i <= party.length(); ++i)
    if (party.get(double(i)).as<Creature>() == given.get()) party.set(double(i), received);
  markOwned(*game.save, received->species);
  // Set only after the swap, so a trade that was refused can be offered again.
  scene.set(text(a, 1));
  scene.say(words(line.thanks, "I will look after\nyour %s. Be kind\vto my %s!"));
}

void openMart(Scene& scene, Args a) {
  if (!scene.ow.map) return;
  // The goods are found through the label of the current map and the text id, which is why a
  // loaded map is needed.
  Value entry = scene.game.dataset.textEntry(scene.ow.map->def->get("label").text(), text(a));
  scene.screen("Mart", {entry["mart"]});
}

constexpr Command GOODS_COMMANDS[] = {
    {"give_item", giveItem},
    {"take_item", takeItem},
    {"take_money", [](Scene& s, Args a) { take(s, "money", a); }},
    {"take_coins", [](Scene& s, Args a) { take(s, "coins", a); }},
    {"give_kivvet", giveKivvet},
    {"trade", trade},
    {"open_mart", openMart},
};

}  // namespace

std::span<const Command> goodsCommands() { return GOODS_COMMANDS; }

}  // namespace gen1
