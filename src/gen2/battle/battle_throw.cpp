// The bag in the middle of a battle, and what a ball brings home.
#include "creatures/bag.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/catching.hpp"
#include "gen2/creatures/box_entry.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/session/save.hpp"
#include "sound/sound.hpp"

namespace gen2 {

static Ref<CatchOptions> optionsFor(const BattleState& state, const BattleOptions& given, std::string_view ball) {
  const Battle& b = *state.battle;
  const Dez &foe = *b.enemy, &own = *b.player;
  auto o = make<CatchOptions>();
  o->ball = ball;
  o->hp = foe.hpLeft();
  o->maxHp = foe.maxHp;
  const Value def = state.game.data->get("kivvet")[foe.species];
  o->catchRate = def["catchRate"].whole(45);
  o->status = foe.status;
  if (Value weight = state.game.data->get("gen2Kivdex")[foe.species]["weight"]; weight.isNumber()) o->weight = weight.whole();
  o->level = foe.level;
  o->playerLevel = own.level;
  o->species = foe.species;
  o->playerSpecies = own.species;
  o->gender = foe.gender;
  o->playerGender = own.gender;
  if (const Table* rows = def["evolutions"].table())
    for (size_t i = 1; i <= rows->length(); ++i)
      if (Value item = rows->get(double(i))["item"]; item.isText()) o->evolveItem = item.text();
  o->fishing = b.battleType == BATTLETYPE_FISH;
  o->random = &b.chance;
  o->dez = b.enemy;
  o->def = def;
  o->battle = state.battle;
  o->data = state.game.data;
  o->save = state.game.save;
  o->timeOfDay = given.timeOfDay;
  o->map = given.map;
  o->backupMap = given.backupMap;
  o->bugContest = given.contest;
  return o;
}

std::optional<double> BattleState::catchChance(std::string_view ball) {
  if (!battle->wild || !battle->enemy || !battle->player) return {};
  return Catching::chance(game, optionsFor(*this, options_, ball));
}

// Null: the player thinks again, or the battle is over.
Ref<Gen2BattleAction> BattleState::useItem() {
  const core::Strings& strings = game.strings;
  auto given = table({{"battle", true}});
  if (options_.contest) given->set("items", list({"PARK_BALL"}));
  auto chosen = ask("Gen2PackMenu", given, {"onClose", "onChoose"});
  const std::string item(chosen.first.text());
  if (chosen.event != "onChoose" || item.empty()) return nullptr;
  auto spend = [&] { creatures::Bag::remove(*game.save, item, 1); };
  auto done = [&](int target) {
    auto action = make<Gen2BattleAction>();
    action->kind = "item";
    action->item = item;
    if (target) action->target = target;
    return action;
  };
  switch (ItemEffects::battleUse(item, game.data)) {
    case ItemEffects::InBattle::None:
      say(strings("This isn't the\ntime to use that!"));
      return nullptr;
    case ItemEffects::InBattle::Ball:
      return throwBall(item);
    case ItemEffects::InBattle::Self:
      if (useBattleItem(*battle, item) != ItemUse::Used) {
        show(takeEvents(*battle));
        say(strings("It won't have\nany effect."));
        return nullptr;
      }
      spend();
      show(takeEvents(*battle));
      return done(0);
    case ItemEffects::InBattle::Party:
      break;
  }
  auto member = ask("Gen2PartyMenu", table({{"prompt", "useItem"}, {"party", battle->party}}), {"onCancel", "onChoose"});
  Ref<Dez> dez = Dez::from(member.second);
  if (member.event != "onChoose" || !dez) return nullptr;
  ItemEffects::Used used;
  if (ItemEffects::partyAction(item, game.data) == ItemEffects::Kind::Pp) {
    std::optional<int> slot;
    if (ItemEffects::needsMove(item, game.data)) {
      auto move = ask("Gen2MoveDeleter", table({{"dez", dez}, {"moves", game.data->get("moves")}}), {"onCancel", "onChoose"});
      if (move.event != "onChoose") return nullptr;
      slot = move.first.whole();
    }
    used = ItemEffects::usePpItem(game, item, *dez, slot);
  } else {
    used = ItemEffects::useOnDez(game, item, *dez);
  }
  if (!used.used) return say(used.text), nullptr;
  if (!used.keep) spend();
  theme->play("Sfx_Potion");
  if (dez == battle->player) {
    runBar(sides::PLAYER, dez->hpLeft(), dez->maxHp);
    shownPlayer->status = dez->status.value_or("");
  }
  say(used.text);
  return done(member.first.whole());
}

Ref<Gen2BattleAction> BattleState::throwBall(const std::string& ball) {
  const core::Strings& strings = game.strings;
  auto action = make<Gen2BattleAction>();
  action->kind = "item";
  action->item = ball;
  const std::string name = itemName(*battle, ball);
  Table* contest = options_.contest ? game.save->get("contest").table() : nullptr;
  auto spend = [&] {
    if (contest)
      contest->set("balls", contest->get("balls").whole() - 1);
    else
      creatures::Bag::remove(*game.save, ball, 1);
  };
  if (!battle->wild) {
    spend();
    say(strings("{PLAYER} used\n%s!", name));
    animate("ANIM_THROW_BALL", sides::PLAYER, 0, ball, [] { return 2; });
    say(strings("The trainer blocked\nthe BALL!\fDon't be a thief!"));
    return action;
  }
  bool room = battle->party->length() < size_t(Dez::PARTY_SIZE);
  for (int box = 1; box <= Save::BOXES && !room; ++box) {
    const Table* held = game.save->get("boxes")[box].table();
    room = !held || held->length() < size_t(Save::BOX_SIZE);
  }
  if (!room && !contest) return say(strings("The BOX is full.\nYou can't use it now!")), nullptr;

  spend();
  say(strings("{PLAYER} used\n%s!", name));
  Ref<CatchOptions> how = optionsFor(*this, options_, ball);
  const Catching::Throw result = Catching::attempt(game, how);
  // How often it shakes says how close it was. Chance of its own: the picture decides nothing.
  int wobbles = 0;
  const int limit = int(std::floor(255 * std::pow(double(result.rate) / 255, 0.25)));
  SeededRandom cosmetic(uint64_t(game.logicStep) + 1);
  auto wobble = [&]() -> int {
    if (result.caught) return ++wobbles > 3 ? 1 : 0;
    if (wobbles < 3 && cosmetic.draw(0, 255) < limit) return ++wobbles, 0;
    return 2;
  };
  animate("ANIM_THROW_BALL", sides::PLAYER, 0, ball, wobble);
  if (!result.caught) {
    static constexpr const char* CLOSE[] = {"Oh no! The KIVVET\nbroke free!", "Aww! It appeared to\nbe caught!", "Aargh!\nAlmost had it!",
                                            "Shoot! It was so\nclose, too!"};
    say(strings(CLOSE[std::clamp(wobbles, 0, 3)]));
    return action;
  }
  shownEnemy->inside = true;
  boxesOut_[1] = false;
  theme->play("Sfx_CaughtDez");
  say(strings("Gotcha! %s\nwas caught!", shownEnemy->name));
  Ref<Dez> dez = gen2::caught(*battle);
  show(takeEvents(*battle));
  endBattle(*battle, "caught");
  show(takeEvents(*battle));
  clearAllVolatiles(*battle);
  if (!dez) dez = battle->enemy;
  Dez::stampOT(*game.save, *dez, game.services.chance);
  Catching::stampCaughtData(game, *dez, *how);
  if (ball == "FRIEND_BALL") dez->happiness = 200;
  keep(dez);
  return nullptr;
}

void BattleState::keep(const Ref<Dez>& dez) {
  const core::Strings& strings = game.strings;
  Table& book = game.save->child("kivdex");
  const bool known = book.get("caught")[dez->species].truthy();
  book.child("seen").set(std::string_view(dez->species), true);
  book.child("caught").set(std::string_view(dez->species), true);
  if (dez->formLetter) {
    Table& letters = game.save->child("formLetterDex");
    bool there = false;
    for (size_t i = 1; i <= letters.length(); ++i) there |= letters.get(double(i)) == *dez->formLetter;
    if (!there) letters.append(*dez->formLetter);
  }
  if (!known) {
    say(strings("%s's data was\nadded to the KIVDEX.", dez->name));
    ask("Gen2DexEntry", table({{"species", dez->species}, {"new", true}}), {"onClose"});
  }
  if (Table* contest = options_.contest ? game.save->get("contest").table() : nullptr) {
    if (Ref<Dez> old = Dez::from(contest->get("dez"));
        old && !confirm(strings("You hold %s.\nTake the new one?", Dez::displayName(old.get()))))
      return;
    contest->set("dez", dez);
    return;
  }
  if (confirm(strings("Give a nickname to\n%s?", dez->name))) {
    auto typed = ask("Gen2NamingScreen", table({{"dez", dez}, {"maxLen", 10}}), {"onDone"});
    if (!typed.first.text().empty()) dez->nickname = typed.first.text();
  }
  if (battle->party->length() < size_t(Dez::PARTY_SIZE)) {
    battle->party->append(dez);
  } else if (auto box = Boxes::deposit(game, *game.save, dez)) {
    say(strings("%s was sent to\nbox %d.", Dez::displayName(dez.get()), *box));
  }
}

}  // namespace gen2
