// Functions that scripts call by name, for what their rows cannot express.
#include "creatures/bag.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/scripts/ball_fruits.hpp"
#include "gen2/scripts/contest.hpp"
#include "gen2/scripts/union_desk.hpp"
#include "gen2/session/nests.hpp"

namespace gen2 {
namespace {

using creatures::Bag;

// Slot 0 and a null `dez` mean that nobody was chosen; callers test `dez`.
struct Chosen {
  int slot = 0;
  Ref<Dez> dez;
};
Chosen chooseMember(ScriptRun& s) {
  Chosen chosen;
  s.dialogue([&](Dialogue& talk) {
    auto answer = talk.open("Gen2PartyMenu", table({{"prompt", "choose"}}), {"onCancel", "onChoose"});
    if (!answer.event.empty()) talk.close();
    if (answer.event == "onChoose") chosen = {answer.first.whole(), Dez::from(answer.second)};
  });
  return chosen;
}

// Counts the members fit to fight apart from the one in `slot`, which counts from 1. With members
// 1 and 2 able and 3 not, slot 1 gives 1 and slot 3 gives 2. `dayCare` refuses a member for which
// this is 0.
int ableBeside(Table& party, int slot) {
  int able = 0;
  for (int i = 1; i <= int(party.length()); ++i)
    if (Ref<Dez> dez = Dez::at(party, i); dez && i != slot) able += dez->able();
  return able;
}

int moneyOf(const ScriptRun& s) { return s.game.save->get("player")["money"].whole(); }
// A negative price pays money out to the player, which `momBank` relies on. The result stops at 0
// but has no upper limit here, so the caller must keep it in range: with 300, a price of 500
// leaves 0, and a price of -200 leaves 500.
void pay(ScriptRun& s, int price) { s.game.save->child("player").set("money", std::max(0, moneyOf(s) - price)); }

// Goes from the contact to its map, from there to the landmark and its name, and leaves that in
// buffer "1" for the next text, or "?" if there is no name. It needs `curPhoneCaller`, which
// `cleanUp` empties at the end of the run.
void callerPlace(ScriptRun& s, Args) {
  const Value data = s.game.data;
  const Value map = data["gen2EventTables"]["phone"][s.vm.curPhoneCaller]["map"];
  const Value place = Nests::landmarkId(data, data["gen2Maps"][map.text()]["landmark"]);
  s.vm.buffers->set("1", data["gen2Landmarks"]["landmarks"][place.text()]["name"].text("?"));
}

// The mother saves a part of every prize, once the player has agreed.
void momBank(ScriptRun& s, Args) {
  const core::Strings& strings = s.game.strings;
  Table& mom = s.game.save->child("mom");
  // The first visit only asks whether to save. `active` is set whatever the answer, so later
  // visits go straight to the menu, where saving can still be switched on or off.
  if (!mom.get("active").truthy()) {
    const bool saves = s.ask(strings("Shall I save a\nlittle of your\vmoney for you?"));
    mom.set("active", true);
    mom.set("savingMoney", saves);
    return s.say(strings(saves ? "Good. I will keep\na quarter of it." : "As you like."));
  }
  const int saved = mom.get("savedMoney").whole();
  const int row = s.choose({strings("TAKE"), strings("SAVE"), mom.get("savingMoney").truthy() ? strings("STOP") : strings("START")});
  if (row == 3) {
    const bool saves = !mom.get("savingMoney").truthy();
    mom.set("savingMoney", saves);
    return s.say(strings(saves ? "I will keep a part\nof what you earn." : "Then I stop saving\nfor you."));
  }
  if (row != 1 && row != 2) return;
  // Both the purse and the savings end at 999999, so only what fits on the other side is moved.
  // With 990000 in hand and 20000 saved, TAKE moves 9999 and leaves 10001 saved.
  const int amount = row == 1 ? std::min(saved, 999999 - moneyOf(s)) : std::min(moneyOf(s), 999999 - saved);
  if (amount <= 0) return s.say(strings(row == 1 ? "There is nothing\nsaved yet." : "You have no money\nto save."));
  if (!s.ask(strings(row == 1 ? "Take all ¥%d?" : "Save all ¥%d?", amount))) return;
  mom.set("savedMoney", saved + (row == 1 ? -amount : amount));
  // The sign is the same as for the savings because `pay` subtracts: taking 500 lowers the savings
  // by 500 and pays -500, which adds 500 to the purse.
  pay(s, row == 1 ? -amount : amount);
  s.nextBox.arm("Sfx_Transaction");
  s.say(strings(row == 1 ? "Here you are. Do\nnot waste it." : "It is safe with me."));
}

void nameRival(ScriptRun& s, Args) {
  Value name = s.screen("Gen2NamingScreen", table({{"title", s.game.strings("RIVAL's NAME?")}, {"maxLen", 7}}), {"onDone"});
  // Without a name, or with an empty one, the rival keeps the name he had.
  if (name.isText() && !name.text().empty()) s.game.save->child("player").set("rival", name);
}

// Deals with one matter a visit, in this order: an egg that waits (only with "man"), a guest to
// give back, a new guest to take in. Each branch returns, so while an egg waits the man does not
// talk about his guest, even if the egg is declined.
void dayCare(ScriptRun& s, Args a) {
  Game& game = s.game;
  const core::Strings& strings = game.strings;
  Table &save = *game.save, &party = save.child("party");
  const std::string who(argument(a, 0).text("man"));
  if (who == "man" && !save.get("dayCare")["egg"].isNone()) {
    if (!s.ask(strings("We found an EGG\nbeside them!\vDo you want it?"))) return s.say(strings("Then I keep it."));
    // The room is checked before `takeEgg`, so that an egg is not taken out of the save with no
    // place to go.
    if (party.length() >= size_t(Dez::PARTY_SIZE)) return s.say(strings("You have no room\nfor it."));
    party.append(DayCare::takeEgg(save));
    s.nextBox.arm("Sfx_Item");
    return s.say(strings("{PLAYER} received\nthe EGG!"));
  }
  if (Ref<Dez> guest = DayCare::at(save, who)) {
    const int grown = DayCare::levelsGained(game.data, *guest), price = DayCare::price(game.data, *guest);
    const std::string name = Dez::displayName(guest.get());
    s.say(grown > 0 ? strings("%s is well.\nIt grew by %d.", name, grown) : strings("%s is well.", name));
    if (!s.ask(strings("Do you want it\nback for ¥%d?", price))) return s.say(strings("Come again."));
    if (party.length() >= size_t(Dez::PARTY_SIZE)) return s.say(strings("Your party is full."));
    if (moneyOf(s) < price) return s.say(strings("You do not have\nenough money."));
    // Money and guest change hands only after the last refusal, so every "no" above leaves the
    // save as it was.
    pay(s, price);
    party.append(DayCare::withdraw(game, save, who));
    s.nextBox.arm("Sfx_Transaction");
    return s.say(strings("%s came back.", name));
  }
  if (!s.ask(strings("Shall I raise one\nof yours for you?"))) return s.say(strings("Come again."));
  const Chosen chosen = chooseMember(s);
  if (!chosen.dez) return s.say(strings("Come again."));
  if (chosen.dez->isEgg.value_or(false)) return s.say(strings("An EGG needs you\nmore than me."));
  if (ableBeside(party, chosen.slot) == 0) return s.say(strings("That is the only\none that can\vfight!"));
  if (Mail::dezHoldsMail(*chosen.dez)) return s.say(strings("Take its MAIL first."));
  // The deposit comes before the member leaves the party: if it fails, the party is unchanged.
  // `chosen.dez` holds its own reference, so the name can still be read after both steps.
  if (!DayCare::deposit(save, who, chosen.dez)) return;
  leaveParty(save, chosen.slot);
  s.say(strings("I will take care\nof %s.", Dez::displayName(chosen.dez.get())));
}

void moveDeleter(ScriptRun& s, Args) {
  const core::Strings& strings = s.game.strings;
  if (!s.ask(strings("Shall I make one\nforget a move?"))) return s.say(strings("Come again."));
  const Chosen chosen = chooseMember(s);
  if (!chosen.dez) return s.say(strings("Come again."));
  if (chosen.dez->isEgg.value_or(false)) return s.say(strings("An EGG knows no\nmoves."));
  // One move must remain, so at least two are needed.
  if (chosen.dez->moveCount() < 2) return s.say(strings("It knows only one."));
  int slot = 0;
  s.dialogue([&](Dialogue& talk) {
    auto answer =
        talk.open("Gen2MoveDeleter", table({{"dez", chosen.dez}, {"moves", s.game.data->get("moves")}}), {"onCancel", "onChoose"});
    if (!answer.event.empty()) talk.close();
    if (answer.event == "onChoose") slot = answer.first.whole();
  });
  // `slot` is still 0 if the screen was cancelled; a slot without a move ends the visit.
  const MoveEntry* move = chosen.dez->move(slot);
  if (!move) return s.say(strings("Come again."));
  // The name is copied now, since `move` may not outlive the list that is replaced below.
  const std::string name = moveName(s.game.data, move->id);
  if (!s.ask(strings("Shall it forget\n%s?", name))) return s.say(strings("Come again."));
  // The remaining moves close up in a new list: if slot 2 of four is forgotten, the old 3 and 4
  // become 2 and 3.
  auto rest = list();
  for (int i = 1; i <= chosen.dez->moveCount(); ++i)
    if (i != slot) rest->append(chosen.dez->moves->get(i));
  chosen.dez->moves = rest;
  s.nextBox.arm("Sfx_SwitchKivvet");
  s.say(strings("It worked.\f%s\nis forgotten.", name));
}

// The prize is the better, the more last digits of a creature's trainer id agree with today's number.
void luckyNumber(ScriptRun& s, Args) {
  Game& game = s.game;
  const core::Strings& strings = game.strings;
  Table& daily = game.save->child("daily");
  // Drawn at the first question and kept in `daily`, so asking again while it is there shows the
  // same number.
  if (!daily.get("luckyNumber").isNumber()) daily.set("luckyNumber", game.random(65536));
  const int number = daily.get("luckyNumber").whole();
  s.say(strings("Today's lucky\nnumber is %05d.", number));
  if (daily.get("luckyShown").truthy()) return;
  int best = 0;
  std::string whose;
  auto compare = [&](Dez& dez) {
    int digits = 0;
    // Compares from the last digit and stops at the first difference: 12345 against 90345 gives 3.
    // Both count as five digits with leading zeros, so 7 against 7 gives 5. A creature without an
    // id starts at -1 and gives 0.
    for (int a = number, b = dez.otId.value_or(-1); b >= 0 && digits < 5 && a % 10 == b % 10; a /= 10, b /= 10) ++digits;
    // Only a better match replaces the last one, so the first of several equals is named.
    if (digits > best) {
      best = digits;
      whose = Dez::displayName(&dez);
    }
  };
  // Only the third edition checks all boxes; the others check the open one.
  if (game.services.versions.active().fixed("luckyNumberBoxes")) {
    Dez::eachSaveDez(*game.save, compare);
  } else {
    // The party is looked through before the box, each up to its first empty place.
    const Value open = game.save->get("boxes")[game.save->get("currentBox").whole(1)];
    for (Table* list : {game.save->get("party").table(), open.table()})
      for (int place = 1; Ref<Dez> dez = list ? Dez::at(*list, place) : nullptr; ++place) compare(*dez);
  }
  constexpr std::string_view PRIZES[] = {"", "", "PP_UP", "EXP_SHARE", "MAX_REVIVE", "MASTER_BALL"};
  // The index is the number of matching digits, which the loop above limits to 5: one digit wins
  // nothing, two give PP_UP, all five MASTER_BALL.
  const std::string_view prize = PRIZES[best];
  if (prize.empty() || !game.data->get("items")[prize].isTable()) return s.say(strings("None of yours\nfits. Come back\vtomorrow."));
  s.say(strings("The number of\n%s fits:\v%d digits!", whose, best));
  if (!Bag::add(*game.save, prize, 1, game.data)) return s.say(strings("But your PACK\nis full."));
  // Set only once the prize is in the pack, so a player whose pack was full can make room and ask
  // again.
  daily.set("luckyShown", true);
  s.nextBox.arm("Sfx_Item");
  s.say(strings("{PLAYER} received\n%s!", game.data->get("items")[prize]["name"].text(prize)));
}

// The operand is the script that ends the contest.
void contestStart(ScriptRun& s, Args a) {
  if (Contest::running(*s.game.save)) {  // asking again ends the running contest
    s.game.save->child("contest").set("steps", 0);
    return s.answer(false);
  }
  // Checked before the start because `contestFinish` may hand over a caught creature, which then
  // needs a place. Each way out sets an answer, so the script can branch on whether the contest
  // has begun.
  if (!Boxes::roomFor(*s.game.save)) {
    s.say(s.game.strings("You have no room\nfor another one!"));
    return s.answer(false);
  }
  Contest::start(*s.game.save);
  s.game.save->child("contest").set("map", s.world.map->id);
  s.game.save->child("contest").set("over", argument(a, 0));
  s.answer(true);
}

void contestFinish(ScriptRun& s, Args) {
  Game& game = s.game;
  const core::Strings& strings = game.strings;
  static constexpr const char* RANKS[] = {"First", "Second", "Third"};
  static constexpr std::string_view PRIZES[] = {"SUN_STONE", "EVERSTONE", "BERRY"};
  const auto places = Contest::finish(game, *game.save);
  // Announces the last place first: with three places, `i` runs 2, 1, 0. `RANKS` and `PRIZES` have
  // three entries, so there must not be more places than that.
  for (size_t i = places.size(); i-- > 0;)
    s.say(strings("%s place:\n%s with\v%s!", strings(RANKS[i]), places[i].name,
                  game.data->get("kivvet")[places[i].species]["name"].text("?")));
  // The creature is read out before the next line clears the contest's record; the reference keeps
  // it.
  Ref<Dez> caught = Dez::from(game.save->get("contest")["dez"]);
  game.save->set("contest", {});
  double place = 0;
  for (size_t i = 0; i < places.size(); ++i) {
    // Only the player's own place brings a prize and becomes the answer: 1 for the first, 2 for
    // the second, 0 if the player is not among them.
    if (!places[i].player) continue;
    place = double(i + 1);
    const std::string_view prize = game.data->get("items")[PRIZES[i]].isTable() ? PRIZES[i] : std::string_view("POTION");
    const bool carried = Bag::add(*game.save, prize, 1, game.data);
    // The prize goes to the store only if the pack did not take it, so it is not given twice.
    const bool stored = !carried && Bag::add(*game.save, prize, 1, game.data, Bag::STORED);
    s.nextBox.arm("Sfx_3rdPlace");
    s.say(strings("{PLAYER} won the\n%s!", game.data->get("items")[prize]["name"].text(prize)));
    if (stored) s.say(strings("Your PACK is full.\nIt was sent to\vyour PC."));
    if (!carried && !stored) s.say(strings("But there is no\nroom for it."));
  }
  if (caught) {
    Table& party = game.save->child("party");
    const std::string name = Dez::displayName(caught.get());
    // The party comes first, then a box; the box number is named only if the deposit succeeded.
    if (party.length() < size_t(Dez::PARTY_SIZE)) {
      party.append(caught);
      s.say(strings("You may keep\n%s!", name));
    } else if (auto box = Boxes::deposit(game, *game.save, caught)) {
      s.say(strings("%s was\nsent to box %d.", name, *box));
    }
  }
  s.answer(place);
}

// Takes two visits. The first takes a fruit and notes it in `fruitBall`; a later one hands over
// the ball, once `carving` is gone from `daily`.
void makeBall(ScriptRun& s, Args) {
  Game& game = s.game;
  const core::Strings& strings = game.strings;
  Table& save = *game.save;
  if (Value waiting = save.get("fruitBall"); waiting.isTable()) {
    if (save.get("daily")["carving"].truthy()) return s.say(strings("I am still\ncarving. Come\vback tomorrow."));
    const std::string ball(BallFruits::ballFor(game.data, waiting["item"].text()).text());
    // The order is set only aside once the ball is in the pack; with a full pack it stays and can
    // be fetched later.
    if (!Bag::add(save, ball, 1, game.data)) return s.say(strings("Your PACK is full."));
    save.set("fruitBall", {});
    s.nextBox.arm("Sfx_Item");
    return s.say(strings("{PLAYER} received\n%s!", game.data->get("items")[ball]["name"].text(ball)));
  }
  // Both lists have the same order, so row 2 of the menu, which shows `names`, is `fruits[1]`.
  std::vector<std::string> fruits, names;
  if (const Table* rows = game.data->get("gen2EventTables")["fruits"].table())
    for (const auto& [fruit, ball] : *rows)
      if (save.get("inventory")[fruit.text()].whole() > 0) {
        fruits.emplace_back(fruit.text());
        names.emplace_back(game.data->get("items")[fruit.text()]["name"].text(fruit.text()));
      }
  if (fruits.empty()) return s.say(strings("Bring me a hard\nfruit. I will\vcarve you a ball."));
  s.say(strings("Which fruit shall\nI carve?"));
  const int row = s.choose(names);
  // 0 is tested first, as it would lead to an index before the list. If the fruit cannot be
  // removed, no ball is ordered.
  if (row == 0 || !Bag::remove(save, fruits[size_t(row - 1)], 1)) return;
  save.set("fruitBall", table({{"item", fruits[size_t(row - 1)]}}));
  save.child("daily").set("carving", true);
  s.say(strings("It will be ready\ntomorrow."));
}

// These names are what the rows of scripts contain. `buildUnionRoom` also writes "union_leave" and
// "union_talk" into rows, so a new name here must be changed there, too.
constexpr Special SPECIALS[] = {
    {"caller_place", callerPlace},
    {"mom_bank", momBank},
    {"name_rival", nameRival},
    {"day_care", dayCare},
    {"move_deleter", moveDeleter},
    {"lucky_number", luckyNumber},
    {"release_roamers", [](ScriptRun& s, Args) { Roaming::release(s.game, *s.game.save); }},
    {"contest_start", contestStart},
    {"contest_finish", contestFinish},
    {"make_ball", makeBall},
    {"union_desk", unionDesk},
    {"union_leave", unionLeave},
    {"union_talk", unionTalk},
};

}  // namespace

std::span<const Special> specials() { return SPECIALS; }

}  // namespace gen2
