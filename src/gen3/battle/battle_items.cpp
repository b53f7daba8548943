/*
 * Turns the effect bytes of an item into an `Effect` and applies it, for the player, to a battler
 * or a party member. `Effect::of` is the common source: the tests before use and the use itself
 * both read it, and `boost` and `calm` serve both through their `act` flag. `use` builds a `Use`
 * whose `run` picks one path by the kind of item; each path settles first whether anything
 * happens, and takes the item from the bag only then. A treated creature that is also on the field
 * has its battler brought into line afterwards. What comes back tells the caller whether the turn
 * or the battle is over.
 */
#include "gen3/battle/battle_items.hpp"

#include "gen3/battle/advice.hpp"
#include "gen3/battle/battle_lines.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/item_use.hpp"

namespace gen3::battle_items {

// Without a card that matches the session, the berry counts as an ordinary item and its own row
// decides.
static bool isEnigmaBerry(const Gen3BattleState& st, int item) {
  return item == held::ENIGMA_BERRY && st.env->enigma && st.env->enigma->matches(st.session.get());
}

// The cartridge's bytes for what an item does; for the enigma berry those of its card.
static Ref<Table> bytesOf(const Gen3BattleState& st, int item) {
  // Without item data, or for an unknown item, there is no row and `own` stays null.
  const auto info = st.env->items ? st.env->items->info(item) : std::nullopt;
  Ref<Table> own = info ? Ref<Table>(info->row["effect"].table()) : nullptr;
  if (!isEnigmaBerry(st, item)) return own;
  const Enigma& cards = *st.env->enigma;
  const Ref<Table>& sent = st.enigmaBerries[0];
  // The berry sent for the first seat comes first. In a linked battle nothing replaces it: neither
  // this machine's session nor the item's row is asked, so a missing card means no effect. Outside
  // a link the session's card is tried, then the row.
  const Ref<Table> card = sent ? cards.decode(sent) : st.link ? nullptr : cards.packet(st.session.get());
  return card ? Ref<Table>(card->get("itemEffect").table()) : st.link ? nullptr : own;
}

std::optional<Effect> Effect::of(const Gen3BattleState& st, int item) {
  const Ref<Table> bytes = bytesOf(st, item);
  // Byte 6 is the last that is read for each item, so a shorter table gives no effect at all.
  if (!bytes || bytes->length() < 6) return {};
  // The table counts from 1. The mask makes a byte that was stored as a negative number positive
  // again, so -1 reads as 255 and the shifts below stay within 0 to 15.
  auto at = [bytes](int n) { return bytes->get(n).whole() & 0xFF; };
  // Two stats share a byte: 0x12 in the second gives Defense 1 stage and Speed 2. All five stats
  // are entered even with 0 stages, and `boostText` relies on finding each of them.
  Effect effect{.boosts = {{{Stat::Attack, at(1) & 15},
                            {Stat::Defense, at(2) >> 4},
                            {Stat::Speed, at(2) & 15},
                            {Stat::Accuracy, at(3) >> 4},
                            {Stat::SpAtk, at(3) & 15}}}};
  effect.infatuation = at(1) & 0x80;
  effect.critical = at(1) & 0x30;
  effect.mist = at(4) & 0x80;
  effect.heals = at(5) & 4;
  effect.revives = at(5) & 0x40;
  // The low six bits are confusion and the five ailments; the top bit of the same byte is the mist
  // read above, so it has to be masked away.
  effect.cures = at(4) & (CONFUSION | AILMENTS);
  // The seventh byte is an amount of HP only if the healing bit is set; otherwise `hp` stays 0.
  if (effect.heals) effect.hp = at(7);
  return effect;
}

int Effect::cureOf(std::string_view status) {
  // Both kinds of poisoning map to the same bit, so whatever cures PSN cures TOX as well.
  static constexpr std::pair<std::string_view, int> CURES[] = {{"SLP", SLEEP}, {"PSN", POISON}, {"TOX", POISON},
                                                               {"BRN", BURN},  {"FRZ", FREEZE}, {"PAR", PARALYSIS}};
  for (const auto& [ailment, cure] : CURES)
    if (ailment == status) return cure;
  return 0;
}

namespace {

constexpr int POTION = 13, MAX_REVIVE = 25, SACRED_ASH = 45, KIV_DOLL = 80, MIST_TURNS = 5;
constexpr std::string_view NOT_NOW = "This can't be used right now.";

// What is known about one item, gathered once so that the tests and the use classify it alike.
struct Item {
  // Has to stay the first member: members are initialised in the order of declaration, and `kind`
  // is computed by calling `rules`.
  const ItemUse rules;
  int id;
  std::string kind;  // what it is used for on the map
  std::string medicine;
  std::optional<ItemInfo> info;

  Item(Game& game, int id)
      : rules(game), id(id), kind(rules.fieldUseKind(id)), medicine(game.itemsData->medicineKind(id)), info(game.itemsData->info(id)) {}
  bool isBerry() const { return info && info->pocket == "BERRY_POUCH"; }
  // The herb is named by its id, so it revives whatever kind the item data give it.
  bool revives() const { return medicine == "revive" || kind == "revive" || id == ItemUse::ITEM_REVIVAL_HERB; }
  bool cures() const { return medicine == "status" || kind == "status"; }
  // Takes in every berry, also one that does nothing in battle; whether it has an effect is
  // settled later, by `whyNotUse` or by the use itself.
  bool isMedicine() const { return (info && info->battleUsage == 1) || kind == "heal" || revives() || cures() || isBerry(); }
};

Gen3Battler* battlerOfSlot(const Gen3BattleState& st, std::optional<int> partySlot) {  // null: it is not on the field
  // The player's side holds the even positions. An empty slot matches nobody, and a battler that
  // is no longer present is passed over even if its index fits.
  for (int position : {0, 2})
    if (Gen3Battler* who = st.at(position); who && partySlot && who->partyIndex == partySlot && st.isPresent(position)) return who;
  return nullptr;
}

// Each returns whether anything changes; without `act` it only tests.
bool boost(Adapter& adapter, Gen3Battler& who, const Effect& effect, bool act) {
  bool changes = false;
  for (const auto& [stat, stages] : effect.boosts) {
    int& stage = (*who.stages)[stat];
    // A stat already at the limit is no change, so an item that raises only that stat is refused
    // and not spent.
    if (stages <= 0 || stage >= Stages::LIMIT) continue;
    changes = true;
    // Stops at the limit: two stages on a stat one below it raise it by one, and that still counts
    // as a change.
    if (act) stage = std::min(Stages::LIMIT, stage + stages);
  }
  // Either of the two flags means that the battler is pumped already, and a second dose does
  // nothing.
  if (effect.critical && !who.focusEnergy && !who.expFocusEnergy) {
    changes = true;
    if (act) who.focusEnergy = true;
  }
  // Mist belongs to the whole side, not to the battler. While turns are left it is not renewed, so
  // the count never goes back up to 5 early.
  if (std::optional<int>& mist = adapter.ownSide(who).expMistTurns; effect.mist && !mist.value_or(0)) {
    changes = true;
    if (act) mist = MIST_TURNS;
  }
  return changes;
}

// Ends infatuation and confusion, which are kept on the battler alone. So a creature that is not
// on the field has nothing to calm, and the answer is false.
bool calm(Gen3Battler* who, const Effect& effect, bool act) {
  if (!who) return false;
  const bool loves = effect.infatuation && who->expInfatuated,
             reels = (effect.cures & Effect::CONFUSION) && who->confusionTurns.value_or(0) > 0;
  // The flag and both references to the partner are cleared together; otherwise the battler would
  // keep pointing at a love that has ended.
  if (act && loves) {
    who->expInfatuated = false;
    who->expInfatuatedWith = nullptr;
    who->expInfatuatedBy.reset();
  }
  if (act && reels) who->confusionTurns.reset();
  return loves || reels;
}

// Each part that applies overwrites `text`, so only the last one is shown. An item that raises
// Attack and Speed gives the Speed line, and mist beats everything before it.
std::string boostText(const Adapter& adapter, Gen3Battler& who, const Effect& effect) {
  BattleTexts& texts = adapter.st.env->texts;
  std::string text;
  auto rises = [&](Stat stat) {
    // Never misses for an `Effect` made by `Effect::of`, which lists all five stats; a hand-made
    // one without them would make the next line read past the end.
    const auto boost = std::ranges::find(effect.boosts, stat, &Effect::Boost::stat);
    if (boost->stages > 0)
      text = texts.get("STRINGID_DEFENDERSSTATROSE", adapter.st,
                       {.def = who, .buff1 = statName(adapter, stat), .buff2 = texts.get("STRINGID_STATROSE", adapter.st, {})});
  };
  rises(Stat::Attack);
  if (effect.critical) text = texts.get("STRINGID_KVVTGETTINGPUMPED", adapter.st, {.atk = who});
  for (Stat stat : {Stat::Speed, Stat::Defense, Stat::SpAtk, Stat::Accuracy}) rises(stat);
  if (effect.mist) text = texts.get("STRINGID_KVVTSHROUDEDINMIST", adapter.st, {.atk = who});
  return text;
}

// Copies the health of a treated creature to its battler.
void copyHealth(Gen3Battler& who, const Creature& dez, bool woken) {
  // Fainted follows the creature's HP in both directions, so a revived creature's battler stands
  // again.
  who.fainted = dez.hpLeft() <= 0;
  who.status = dez.status;
  // The counters belong to a status. Left behind, they would carry over into the next sleep or
  // poisoning.
  if (who.status.empty()) {
    who.sleepTurns.reset();
    who.toxicCounter.reset();
  }
  // A nightmare ends only if the creature slept before and the item cures sleep; curing another
  // ailment leaves it alone.
  if (woken && who.status.empty()) who.expNightmare = false;
}

// The enigma berry, used as an item in battle.
struct EnigmaBerryItem {
  std::vector<int> bytes;
  std::string_view kind;
  std::optional<Effect> effect;

  explicit EnigmaBerryItem(const Gen3BattleState& st) : effect(Effect::of(st, held::ENIGMA_BERRY)) {
    const Ref<Table> own = bytesOf(st, held::ENIGMA_BERRY);
    // Copies the table, which counts from 1, into a vector that counts from 0. Without a card the
    // vector stays empty, and `cardKind` decides from that.
    for (size_t i = 1; own && i <= own->length(); ++i) bytes.push_back(own->get(double(i)).whole());
    kind = ItemUse::cardKind(bytes, true);
  }
  // `user`: the battler whose side uses it. `who`: the battler that gets it; null: the creature is not on the field.
  ItemUse::CardUse use(Adapter& adapter, Gen3Battler& user, Gen3Battler* who, bool preview) const {
    Gen3BattleState& st = adapter.st;
    // The callbacks hold `this`, the adapter, the user and the state by reference or pointer, so
    // the result must not outlive them; both callers use it up within one call. With `preview`
    // they only test and leave the battler unchanged.
    return {.bytes = bytes,
            .preview = preview,
            .calm = [this, who, preview] { return effect && calm(who, *effect, !preview); },
            .boost = [this, &adapter, &user, preview] { return effect && boost(adapter, user, *effect, !preview); },
            .healed = [this, &st, who](int before, int maximum, bool revive) { tell(st, who, before, maximum, revive); },
            .memory = &st};
  }

 private:
  void tell(Gen3BattleState& st, const Gen3Battler* who, int before, int maximum, bool revive) const {
    constexpr int NOT_OUT = 4, MOST = 255;
    // Only revivals are counted, and the count stays at 255: 254 becomes 255, and 255 stays.
    if (Table* results = st.battleResults.get(); results && revive)
      results->set("reviveCount", std::min(MOST, results->get("reviveCount").whole() + 1));
    if (const ResultsPolicy* results = st.env->profile.results)
      results->hpItem(st, table({{"hpEffect", true},
                                 {"revive", revive},
                                 {"inBattle", true},
                                 {"effectMode", 0},
                                 {"committed", true},
                                 {"hpBefore", before},
                                 {"maxHP", maximum},
                                 {"battleId", who ? int(who->id) : NOT_OUT},
                                 {"usingSide", 0}}));
  }
};

// One use of one item. The fields hold the request as it was made, and `run` is called once on a
// fresh object.
class Use {
 public:
  Use(Game& game, Adapter& adapter, int id, std::optional<int> slot, int position, int moveSlot)
      : game_(game), adapter_(adapter), st_(adapter.st), item_(game, id), slot_(slot), position_(position), moveSlot_(moveSlot) {}
  Used run();

 private:
  Table& bag() const { return *game_.session->bag; }
  void spend() { Bag::remove(*game_.itemsData, bag(), item_.id); }
  // Falls back to the battler at position 0, which therefore has to exist whenever `position_` is
  // empty.
  Gen3Battler& user() const { return st_.at(position_) ? *st_.at(position_) : *st_.at(0); }
  Kivvet::Circumstances here() const { return {.mapSec = Kivvet::currentMapSec(game_)}; }

  // `result` keeps its default "error" and `endsTurn` stays false, so a refusal costs neither the
  // item nor the turn.
  Used refuse(std::string text) {
    adapter_.say(text, {});
    return {.texts = {std::move(text)}};
  }
  Used noEffect() { return refuse(item_.rules.wontHaveEffect()); }
  // The text is handed back for the menu and not said here; a path that wants it said in the
  // battle does so itself.
  static Used done(std::string_view result, std::string text) { return {.result = result, .endsTurn = true, .text = std::move(text)}; }

  Used useModItem(const Value& effect);
  Used card();
  Used useDoll();
  Used useBall();
  Used useBooster(const Effect& effect);
  Used restorePp(const Ref<Creature>& dez);
  Used medicine(const Ref<Creature>& dez);
  std::string applyMedicine(Creature& dez, bool& changed);  // → what it cured

  Game& game_;
  Adapter& adapter_;
  Gen3BattleState& st_;
  const Item item_;
  std::optional<int> slot_;
  int position_, moveSlot_;
};

// The order of the tests matters. An effect defined by a mod overrides the built-in one, the
// enigma berry has to be caught before it is taken for a plain berry, and boosters go before
// medicine because they need no party slot.
Used Use::run() {
  if (!item_.id || !game_.session || !game_.session->bag) return {};
  if (!Bag::has(*game_.itemsData, bag(), item_.id)) return refuse(game_.strings("You don't have that item."));
  if (const Value effect = item_.rules.modEffect(item_.id); !effect.isNone()) return useModItem(effect);
  if (isEnigmaBerry(st_, item_.id)) return card();
  if (item_.id == KIV_DOLL) return useDoll();
  if (catching::isBall(st_, item_.id)) return useBall();
  // Dereferencing is sound here, since `isStatBooster` is true only if `Effect::of` gave a value
  // for the same item.
  if (isStatBooster(st_, item_.id)) return useBooster(*Effect::of(st_, item_.id));
  if (item_.kind != "pp" && !item_.isMedicine()) return refuse(game_.strings(NOT_NOW));
  // Nothing has been spent yet, so the caller can ask for a creature and call again with its slot.
  if (!slot_) return {.result = "need_slot"};
  const Ref<Creature> dez = partyDez(st_, Side::Player, *slot_);
  if (!dez) return noEffect();
  return item_.kind == "pp" ? restorePp(dez) : medicine(dez);
}

Used Use::useModItem(const Value& effect) {
  // Only an explicit false forbids the use in battle; an effect that does not mention it is
  // allowed.
  if (effect["battle"].is(false)) return noEffect();
  const Ref<Creature> dez = slot_ ? partyDez(st_, Side::Player, *slot_) : nullptr;
  if (effect["needsTarget"].truthy() && !dez) return {.result = "need_slot"};
  ItemUse rules(game_);
  const gen3::Used used = rules.runModEffect(item_.id, dez, slot_, moveSlot_, Ref<Gen3BattleState>(&st_));
  if (!used.ok) return refuse(used.text);
  Used done = this->done("heal", used.text);
  if (!used.text.empty()) {
    adapter_.say(used.text, {});
    done.texts.push_back(used.text);
  }
  return done;
}

Used Use::card() {
  const EnigmaBerryItem card(st_);
  if (card.kind == "none") return noEffect();
  // A card that boosts works on the user itself, whatever slot was chosen; the other kinds need a
  // choice.
  const std::optional<int> slot = card.kind == "battle" ? user().partyIndex : slot_;
  if (!slot) return {.result = "need_slot"};
  const Ref<Creature> dez = partyDez(st_, Side::Player, *slot);
  if (!dez || dez->egg()) return noEffect();
  Gen3Battler* who = battlerOfSlot(st_, slot);
  // The party's creature is what gets treated, so it takes over the battler's present state first.
  // `refreshMoves` and `copyHealth` then carry the result back.
  if (who) syncBattlerToParty(st_, *who);
  const int before = dez->hpLeft();
  // Noted before the treatment, which may clear the status; afterwards nothing would tell that the
  // creature had been asleep.
  const bool slept = dez->status == "SLP" || dez->sleep.value_or(0) > 0;
  ItemUse rules(game_);
  const ItemUse::CardDone done = rules.applyCard(dez, moveSlot_, card.use(adapter_, user(), who, false));
  if (who) {
    refreshMoves(*who);
    copyHealth(*who, *dez, slept && card.effect && (card.effect->cures & Effect::SLEEP));
  }
  if (!done.changed) return noEffect();
  spend();
  if (card.kind == "battle") return this->done("xitem", boostText(adapter_, user(), *card.effect));
  return this->done(
      "heal", card.kind == "pp" ? rules.ppItemText(*dez, item_.id, moveSlot_) : rules.medicineText(*dez, before, rules.cureKind(item_.id)));
}

Used Use::useDoll() {
  // Only a wild battle can be left this way; against a trainer the doll stays in the bag.
  if (!st_.wild) return refuse(game_.strings(NOT_NOW));
  spend();
  const std::string text = item_.rules.rom("gText_PlayerUsedVar2", {}, game_.itemsData->displayName(item_.id));
  adapter_.say(text, {});
  return {.result = "doll", .texts = {text}, .endsTurn = true, .endsBattle = true};
}

Used Use::useBall() {
  Used used;
  const BattleTextFill fill = ballFill(st_, item_.id);
  auto say = [&](std::string_view id) { used.texts.push_back(adapter_.sayText(id, fill)); };
  // Both refusals come before `spend`, so the ball is kept and the turn goes on. Against a trainer
  // the room in the boxes is not even looked at.
  if (!st_.wild || !catching::hasRoomForCatch(game_)) {
    say(st_.wild ? "STRINGID_BOXISFULL" : "STRINGID_TRAINERBLOCKEDBALL");
    return used;
  }
  // The ball is gone before the throw is decided, whether it catches or not.
  spend();
  say(thrownBallLine(st_));
  used.endsTurn = true;
  Gen3Battler& foe = *catching::targetFor(st_, position_);
  const catching::Throw thrown = catching::tryCatch(adapter_, item_.id, foe);
  if (!thrown.caught) {
    say(brokeFreeLine(thrown.shakes));
    // The turn is over but the battle goes on; only a catch sets `endsBattle`.
    used.result = "fail_catch";
    return used;
  }
  const catching::Stored stored = catching::storeCaught(game_, st_, foe, item_.id);
  say(caughtLine(st_));
  if (stored.firstTime) say("STRINGID_KVVTDATAADDEDTODEX");
  if (stored.location == "pc") {
    used.texts.push_back(Storage::pcTransferMessage(game_.strings, displayName(st_, &foe), *game_.session, {stored.box, stored.place}));
    // This message is built outside the battle's text ids, so `say` inside this function cannot
    // produce it and it is said directly.
    adapter_.say(used.texts.back(), {});
  }
  used.result = "catch";
  used.endsBattle = true;
  return used;
}

Used Use::useBooster(const Effect& effect) {
  // Tests and acts in one call: a false answer means that nothing was touched, so the booster is
  // not spent.
  if (!boost(adapter_, user(), effect, true)) return noEffect();
  spend();
  game_.kivvet->adjustFriendship(*user().dez, FRIENDSHIP_EVENT_BATTLE_ITEM, here());
  return done("xitem", boostText(adapter_, user(), effect));
}

Used Use::restorePp(const Ref<Creature>& dez) {
  Gen3Battler* who = battlerOfSlot(st_, slot_);
  // The restoring works on the party's creature. It has to know the PP used up so far in this
  // battle, and `refreshMoves` brings the new values back to the battler.
  if (who) syncBattlerToParty(st_, *who);
  ItemUse rules(game_);
  if (!rules.applyPpItem(*dez, item_.id, moveSlot_)) return noEffect();
  if (who) refreshMoves(*who);
  spend();
  return done("heal", rules.ppItemText(*dez, item_.id, moveSlot_));
}

std::string Use::applyMedicine(Creature& dez, bool& changed) {
  if (item_.id == SACRED_ASH) {
    // Goes through the whole party and leaves out eggs and empty slots. One creature revived is
    // enough for `changed`, because the results are joined and do not replace each other.
    for (int slot = 1; slot <= Party::SIZE; ++slot)
      if (const Ref<Creature> each = partyDez(st_, Side::Player, slot); each && !each->egg())
        changed |= ItemUse::revive(*each, true).changed;
  } else if (item_.revives()) {
    changed = ItemUse::revive(dez, item_.id == MAX_REVIVE || item_.id == ItemUse::ITEM_REVIVAL_HERB).changed;
  } else if (item_.cures()) {
    std::string cured = item_.rules.clearStatus(dez, item_.id);
    changed = !cured.empty();
    return cured;
  } else {
    changed = item_.rules.healDez(dez, item_.id).changed;
  }
  return {};
}

Used Use::medicine(const Ref<Creature>& dez) {
  const std::optional<Effect> effect = Effect::of(st_, item_.id);
  Gen3Battler* who = battlerOfSlot(st_, slot_);
  const int before = dez->hpLeft();
  const bool slept = dez->status == "SLP" || dez->sleep.value_or(0) > 0;
  bool changed = false;
  std::string cured = applyMedicine(*dez, changed);
  if (effect) {
    // Curing confusion or infatuation counts by itself: a healthy but confused creature on the
    // field still makes the item work.
    changed |= calm(who, *effect, true);
    cured = item_.rules.cureKind(item_.id);
  }
  // Everything below has a lasting cost, so an item without effect leaves before the report, the
  // friendship and the bag.
  if (!changed) return noEffect();

  if (const ResultsPolicy* results = st_.env->profile.results; results && effect)
    results->hpItem(st_, table({{"hpEffect", effect->heals},
                                {"revive", effect->revives},
                                {"inBattle", true},
                                {"effectMode", 0},
                                {"committed", !item_.revives() && !item_.cures()},
                                {"hpBefore", before},
                                {"maxHP", dez->maxHp},
                                {"battleId", who ? int(who->id) : 4},
                                {"usingSide", 0}}));
  if (const Kivvet::Tiers* bitter = ItemUse::bitterMedicine(item_.id)) game_.kivvet->itemFriendship(*dez, *bitter, here());
  // Flutes can be used again and stay in the bag.
  if (!ItemUse::isFlute(item_.id)) spend();
  // Comes last, when the creature has its final HP and status. The nightmare goes only if it was
  // asleep and the bytes cure sleep.
  if (who) copyHealth(*who, *dez, slept && effect && (effect->cures & Effect::SLEEP));
  return done("heal", item_.rules.medicineText(*dez, before, cured));
}

}  // namespace

bool isStatBooster(const Gen3BattleState& st, int item) {
  const auto effect = Effect::of(st, item);
  // `boostsAny` covers the stats and the critical bit but not mist, so mist is asked for
  // separately.
  return effect && (effect->boostsAny() || effect->mist);
}

// Tells whether the item may be picked in battle at all, not whether it would change anything now;
// that is the question of `whyNotUse`.
bool isBattleUsable(Game& game, const Gen3BattleState& st, int id) {
  const Item item(game, id);
  if (const Value effect = item.rules.modEffect(id); !effect.isNone()) return !effect["battle"].is(false);
  if (isEnigmaBerry(st, id)) return EnigmaBerryItem(st).kind != "none";
  return item.info && (item.info->battleUsage > 0 || item.info->pocket == "KIV_BALLS" || item.isBerry());
}

bool needsPartySelect(Game& game, const Gen3BattleState& st, int id) {
  if (!id || catching::isBall(st, id)) return false;
  const Item item(game, id);
  if (const Value effect = item.rules.modEffect(id); !effect.isNone()) return effect["needsTarget"].is(true);
  // Boosters are ruled out before the medicine test, because an item can pass both and `Use::run`
  // treats it as a booster.
  return id != KIV_DOLL && !isStatBooster(st, id) && item.isMedicine();
}

// Foretells the outcome of `use` without spending anything, going through the cases in a similar
// order.
std::optional<std::string> whyNotUse(Game& game, Adapter& adapter, int id, std::optional<int> partySlot, int moveSlot, int position) {
  Gen3BattleState& st = adapter.st;
  const Item item(game, id);
  const std::optional<Effect> effect = Effect::of(st, id);
  auto unless = [&](bool works) { return works ? std::nullopt : std::optional(item.rules.wontHaveEffect()); };
  if (isEnigmaBerry(st, id) && item.rules.modEffect(id).isNone()) {
    const EnigmaBerryItem card(st);
    Gen3Battler* user = st.at(position) ? st.at(position) : st.at(0);
    // Without a choice the user's own creature is meant, as for a card that boosts.
    if (!partySlot) partySlot = user->partyIndex;
    const Ref<Creature> dez = partySlot ? partyDez(st, Side::Player, *partySlot) : nullptr;
    if (dez && dez->egg()) return game.strings("An EGG can't be used on.");
    if (!dez || card.kind == "none") return unless(false);
    Gen3Battler* who = battlerOfSlot(st, partySlot);
    if (who) syncBattlerToParty(st, *who);
    // A preview: the callbacks only test. A use that was broken off does not count as "no effect",
    // so the player may still go ahead.
    const ItemUse::CardDone would = ItemUse(game).applyCard(dez, moveSlot, card.use(adapter, *user, who, true));
    return unless(would.changed || would.aborted);
  }
  // Without a slot only boosters can be judged; for any other item there is no objection yet, as
  // the choice of a creature is still to come.
  if (!partySlot) return unless(!isStatBooster(st, id) || (st.at(position) && boost(adapter, *st.at(position), *effect, false)));

  const Ref<Creature> dez = partyDez(st, Side::Player, *partySlot);
  if (!dez || !id) return unless(false);
  if (dez->egg()) return game.strings("An EGG can't be used on.");
  if (!item.rules.modEffect(id).isNone()) return {};
  if (item.kind == "pp") return unless(item.rules.ppItemHasEffect(*dez, id, moveSlot));
  if (item.revives()) return unless(dez->hpLeft() <= 0);
  // From here on the item is no revival, so a creature without HP cannot gain from it.
  if (dez->hpLeft() <= 0) return unless(false);
  if (effect && calm(battlerOfSlot(st, partySlot), *effect, false)) return {};
  const bool ill = !dez->status.empty();
  if (item.cures()) return unless(ill);
  if (!effect || !effect->heals) return unless(false);
  // Full HP is no obstacle if there is an ailment to cure: at 100 of 100 HP with PAR, an item that
  // heals and cures ailments passes, while a pure healing item does not.
  return unless(dez->hpLeft() < std::max(1, dez->maxHp) || (ill && (effect->cures & Effect::AILMENTS)));
}

Used use(Game& game, Adapter& adapter, int item, std::optional<int> partySlot, int position, int moveSlot) {
  return Use(game, adapter, item, partySlot, position, moveSlot).run();
}

bool afterPlayerItem(Adapter& adapter, int item) {
  // The id is tested first, so other items never use up the advice, which is given once.
  return item == POTION && advice::sayOnce(adapter.st, advice::HP_RESTORE, "keepAnEyeOnHp",
                                           [&](const std::string& text, std::string_view id) { adapter.say(text, id); });
}

}  // namespace gen3::battle_items
