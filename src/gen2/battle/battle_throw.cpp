// Items used in a battle, thrown balls, and what becomes of a caught creature.
#include "core/ids/gen2_items.hpp"
#include "creatures/bag.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/catching.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/item_effects.hpp"

namespace gen2 {

// Gathers what the catch formula needs, both for `catchChance` and for a real throw, so the two
// work from the same facts. Both battlers must exist, since they are dereferenced at once.
static Ref<CatchOptions> catchOptions(const BattleState& state, const BattleOptions& given, std::string_view ball) {
  const Battle& b = *state.battle;
  const Dez &foe = *b.enemy, &own = *b.player;
  auto o = make<CatchOptions>();
  o->ball = ball;
  o->hp = foe.hpLeft();
  o->maxHp = maxHpOf(foe);
  const Value def = state.game.data->get("kivvet")[foe.species];
  o->catchRate = def["catchRate"].whole(45);
  o->status = foe.status;
  // Without a numeric weight the field keeps the default of `CatchOptions`.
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
  // The throw is given the battle's own random source, unlike the wobbles in `throwBall`, which
  // must not draw from it.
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
  // There is no chance to tell against a trainer, in a tutorial, or while a side has no creature.
  if (!battle->wild || tutorial || !battle->enemy || !battle->player) return {};
  return Catching::chance(game, catchOptions(*this, options_, ball));
}

// Reports a use whose effect the caller has already carried out; `target` is the place in the
// party, if the item went to a member.
static Ref<Gen2BattleAction> used(const std::string& item, std::optional<int> target = {}) {
  auto action = make<Gen2BattleAction>();
  action->kind = "item";
  action->item = item;
  action->target = target;
  return action;
}

// Null: back to the menu, or the battle is over.
BattleState::Action BattleState::useItem() {
  auto given = table({{"battle", true}});
  // A tutorial offers this one ball instead of the bag's contents. A contest sets its own list
  // afterwards, with the count from the save.
  if (tutorial) given->set("items", list({items::KIV_BALL}));
  if (options_.contest) {
    given->set("items", list({items::PARK_BALL}));
    given->set("count", game.save->get("contest")["balls"]);
  }
  auto chosen = ask("Gen2PackMenu", given, {"onClose", "onChoose"});
  const std::string item(chosen.first.text());
  if (chosen.event != "onChoose" || item.empty()) return nullptr;
  switch (ItemEffects::battleUse(item, game.data)) {
    case ItemEffects::InBattle::None:
      say(game.strings("This isn't the\ntime to use that!"));
      return nullptr;
    case ItemEffects::InBattle::Ball:
      return throwBall(item);
    case ItemEffects::InBattle::Party:
      return useOnMember(item);
    case ItemEffects::InBattle::Self:
      break;
  }
  // The item is spent only after it has worked, so a refusal costs neither the item nor the turn.
  if (useBattleItem(*battle, item) != ItemUse::Used) {
    say(game.strings("It won't have\nany effect."));
    return nullptr;
  }
  creatures::Bag::remove(*game.save, item, 1);
  // The effect is shown here, before the action goes back to the caller.
  show(takeEvents(*battle));
  return used(item);
}

// Applies the item to a member directly, without battle events. Backing out of either screen
// returns null and leaves the item in the bag.
BattleState::Action BattleState::useOnMember(const std::string& item) {
  auto member = ask("Gen2PartyMenu", table({{"prompt", "useItem"}, {"party", battle->party}}), {"onCancel", "onChoose"});
  Ref<Dez> dez = member.event == "onChoose" ? Dez::from(member.second) : nullptr;
  if (!dez) return nullptr;
  ItemEffects::Used result;
  if (ItemEffects::partyAction(item, game.data) == ItemEffects::Kind::Pp) {
    std::optional<int> slot;
    // An egg is not asked for a move; it goes on without a slot, and the item's effect decides the
    // outcome.
    if (ItemEffects::needsMove(item, game.data) && !dez->isEgg.value_or(false)) {
      auto move = ask("Gen2MoveDeleter", table({{"dez", dez}, {"moves", game.data->get("moves")}, {"known", Dez::ownMoves(*dez)}}),
                      {"onCancel", "onChoose"});
      if (move.event != "onChoose") return nullptr;
      slot = move.first.whole();
    }
    result = ItemEffects::usePpItem(game, item, *dez, slot);
  } else {
    result = ItemEffects::useOnDez(game, item, *dez);
  }
  if (!result.used) {
    say(result.text);
    return nullptr;
  }
  if (!result.keep) creatures::Bag::remove(*game.save, item, 1);
  // Only the creature on the field has a bar to update. As no event tells of this change, `shown`
  // is brought up to date by hand: a potion moves the bar, while a mere status cure plays no
  // potion sound.
  if (dez == battle->player) {
    if (shown->player->hp != dez->hpLeft()) theme->play("Sfx_Potion");
    animateHpBar(sides::PLAYER, dez->hpLeft());
    shown->player->status = dez->status.value_or("");
  }
  say(result.text, result.sfx);
  return used(item, member.first.whole());
}

// --- balls

// After each wobble the animation's script asks how it ends: 0 with another one, 1 the ball holds, 2 it breaks open.
int BattleState::animateThrow(const std::string& ball, FunctionRef<int(int wobbles)> answer) {
  // A ball that is not listed here gets the red palette.
  static constexpr std::pair<std::string_view, std::string_view> COLOURS[] = {
      {items::MASTER_BALL, "GREEN"}, {items::ULTRA_BALL, "YELLOW"}, {items::GREAT_BALL, "BLUE"},  {items::SAFARI_BALL, "GREEN"},
      {items::PARK_BALL, "GREEN"},   {items::HEAVY_BALL, "GRAY"},   {items::LEVEL_BALL, "BROWN"}, {items::LURE_BALL, "BLUE"},
      {items::FAST_BALL, "BLUE"},    {items::FRIEND_BALL, "GREEN"}, {items::MOON_BALL, "GRAY"}};
  const auto colour = std::ranges::find(COLOURS, ball, &std::pair<std::string_view, std::string_view>::first);
  int wobbles = 0, end = 0;
  // Counts the answers of 0 and remembers the first other one, which it then repeats without
  // asking again. Answers of 0, 0, 2 thus give two wobbles, and the loop after the animation stops
  // at once if the end is already known.
  auto next = [&] {
    if (end == 0 && (end = answer(wobbles)) == 0) ++wobbles;
    return end;
  };
  AnimOptions options = animOptions("ANIM_THROW_BALL", sides::PLAYER, battle->wild);  // 0: the trainer blocks the ball
  options.env.ballPalette = "PAL_BATTLE_OB_" + std::string(colour == std::end(COLOURS) ? "RED" : colour->second);
  // The hook refers to locals of this call, so it may be called only until the animation is over.
  options.hooks.kivballWobble = next;
  playAnimation(std::move(options), Catching::recordFor(game.data, ball)["flicker"].truthy());
  while (next() == 0) continue;  // if no animation has asked
  return wobbles;
}

BattleState::Action BattleState::throwBall(const std::string& ball) {
  const core::Strings& strings = game.strings;
  Table* contest = options_.contest ? game.save->get("contest").table() : nullptr;
  // Room is checked before the ball is spent. A contest catch goes into the contest's record and a
  // tutorial catch is not kept, so neither needs a place.
  if (battle->wild && !contest && !tutorial && !Boxes::roomFor(*game.save)) {
    say(strings("The BOX is full.\nYou can't use it now!"));
    return nullptr;
  }
  if (contest && contest->get("balls").whole() <= 0) {
    say(strings("There are no\nmore balls!"));
    return nullptr;
  }
  // A contest has its own count of balls and a tutorial costs none. In other battles the ball
  // leaves the bag here, even if a trainer is about to block it.
  if (contest)
    contest->set("balls", contest->get("balls").whole() - 1);
  else if (!tutorial)
    creatures::Bag::remove(*game.save, ball, 1);
  say(strings("{PLAYER} used\n%s!", itemName(*battle, ball)));
  if (!battle->wild) {
    // The first answer is already 2, so the ball never wobbles.
    animateThrow(ball, [](int) { return 2; });
    say(strings("The trainer\nblocked the BALL!\fDon't be a thief!"));
    return used(ball);
  }

  const Ref<CatchOptions> how = catchOptions(*this, options_, ball);
  // A tutorial throw succeeds without an attempt, so it draws nothing from the battle's random
  // source.
  const Catching::Throw result = tutorial ? Catching::Throw{true, 255} : Catching::attempt(game, how);
  // The number of wobbles tells how close it was. It has random numbers of its own, since what is shown must not change the battle.
  const int limit = int(std::floor(255 * std::pow(double(result.rate) / 255, 0.25)));
  // The limit is a fourth root, which lifts low rates: a rate of 16 gives 127, so draws from 0 to
  // 126 earn another wobble. The seed comes from the logic step, and the added 1 keeps it from
  // being 0 at step 0.
  SeededRandom cosmetic(uint64_t(game.logicStep) + 1);
  // A catch takes exactly three wobbles and then holds. A failure breaks open after 0 to 3, which
  // matches the four messages in `CLOSE`.
  const int wobbles = animateThrow(ball, [&](int before) {
    if (result.caught) return before < 3 ? 0 : 1;
    return before < 3 && cosmetic.draw(0, 255) < limit ? 0 : 2;
  });
  if (!result.caught) {
    static constexpr const char* CLOSE[] = {"Oh no! The KIVVET\nbroke free!", "Aww! It appeared\nto be caught!", "Aargh!\nAlmost had it!",
                                            "Shoot! It was so\nclose, too!"};
    say(strings(CLOSE[wobbles]));
    return used(ball);
  }
  // The creature is in the ball now, so it must no longer count as standing on the field while the
  // messages run.
  shown->enemy->inside = true;
  say(strings("Gotcha! %s\nwas caught!", shown->enemy->name), "Sfx_Fanfare", true);
  show(takeEvents(*battle));  // the events of the catch itself
  // Ending the battle adds events of its own, which are taken and shown separately after those of
  // the catch.
  endBattle(*battle, "caught");
  show(takeEvents(*battle));
  clearAllVolatiles(*battle);
  // The demonstration stops here, before anything is written to the save.
  if (tutorial) return nullptr;
  const Ref<Dez> dez = battle->enemy;
  Dez::stampOT(*game.save, *dez, game.services.chance);
  Catching::stampCaughtData(game, *dez, *how);
  if (Value happiness = Catching::recordFor(game.data, ball)["catchHappiness"]; happiness.isNumber()) dez->happiness = happiness.whole();
  // This has to be read before `registerInDex` marks the species as caught, or it would never be
  // new.
  const bool isNew = !game.save->get("kivdex")["caught"][dez->species].truthy();
  registerInDex(*dez);
  if (contest) {
    // A contest holds one creature. The question comes only if there is an old one, and a no keeps
    // that one, although the new species is already registered.
    const Ref<Dez> old = Dez::from(contest->get("dez"));
    if (!old || confirm(strings("You hold %s.\nTake the new one?", Dez::displayName(old.get())))) contest->set("dez", dez);
  } else {
    storeCaughtDez(dez, ball, isNew);
  }
  return nullptr;
}

void BattleState::registerInDex(const Dez& dez) {
  // Read before marking, so that the message and the entry appear only for the first catch of a
  // species.
  const bool known = game.save->get("kivdex")["caught"][dez.species].truthy();
  markCaught(*game.save, dez);
  if (known) return;
  say(game.strings("%s is now\nin the KIVDEX!", dez.name));
  ask("Gen2DexEntry", table({{"species", dez.species}, {"new", true}}), {"onClose"});
}

void BattleState::storeCaughtDez(const Ref<Dez>& dez, const std::string& ball, bool isNew) {
  const core::Strings& strings = game.strings;
  if (confirm(strings("Give a nickname to\n%s?", dez->name))) {
    auto typed = ask("Gen2NamingScreen", table({{"dez", dez}, {"maxLen", 10}}), {"onDone"});
    // An empty name leaves the creature without a new nickname.
    if (!typed.first.text().empty()) dez->nickname = typed.first.text();
  }
  // `box` stays empty when the party has room. With a full party the creature is deposited, and if
  // that fails, neither event nor message follows.
  std::optional<int> box;
  const bool inParty = battle->party->length() < size_t(Dez::PARTY_SIZE);
  if (inParty)
    battle->party->append(dez);
  else if (box = Boxes::deposit(game, *game.save, dez); !box)
    return;
  // The event's table is built only if something wants it. By now the nickname is set and the
  // creature stored, so a listener sees the final state.
  if (game.runtime.wants(events::Event::KivvetCaught))
    game.runtime.emit(events::Event::KivvetCaught, table({{"battle", battle},
                                                          {"dez", dez},
                                                          {"species", dez->species},
                                                          {"isNew", isNew},
                                                          {"ball", ball},
                                                          {"destination", inParty ? "party" : "box"},
                                                          {"game", Ref<Object>(&game)}}));
  if (box) say(strings("%s went\nto BOX %d.", Dez::displayName(dez.get()), *box));
}

}  // namespace gen2
