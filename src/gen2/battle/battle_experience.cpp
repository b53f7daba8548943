// Experience and new moves after an enemy has fainted, and the player's answers about moves to forget.
#include "core/ids/gen2_items.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/creatures/happiness.hpp"
#include "gen2/creatures/kivrus.hpp"

namespace gen2 {

static constexpr std::string_view FANFARE = "Sfx_DexFanfare5079";

// Prepares the count for the next enemy. The table is keyed by party place, and the creature now
// out is its only entry, provided it has HP left.
void resetParticipants(Battle& b) {
  b.participants->clear();
  if (b.player && b.player->hpLeft() > 0) b.participants->set(b.playerIndex, true);  // a fainted participant would halve the next award
}

// --- moves

static Dez::Learned learnPartyMove(Battle& b, Dez& dez, std::string_view move) {
  // `Dez::learnMove` works on `dez.moves`, so the party's list takes that place for the call and
  // the list used in battle is put back afterwards. Without the swap a new move would go into the
  // battle's list wherever the two differ.
  Ref<Table> fightsWith = dez.moves;
  dez.moves = partyMoves(dez);
  Dez::Learned so = Dez::learnMove(b.game, dez, move);
  dez.moves = fightsWith;
  return so;
}

static void sayLearned(Battle& b, const Dez& dez, std::string_view move) {
  auto event = say(b, "%s learned %s!", dezName(&dez), move);
  event->sfx = FANFARE;
  event->waitSfx = true;
}

// Only two results have a visible effect: `Learned` is announced, and `Full` asks the player
// through "choose-forget". That event carries the party place, the finished entry and the name,
// which `resolveForget` needs along with the chosen slot.
static void teach(Battle& b, int place, Dez& dez, std::string_view move) {
  std::string name = moveName(b, move);
  Dez::Learned so = learnPartyMove(b, dez, move);
  if (so == Dez::Learned::Learned) sayLearned(b, dez, name);
  if (so != Dez::Learned::Full) return;
  auto event = emit(b, "choose-forget");
  event->index = place;
  event->move = Dez::newMove(b.data, move);
  event->moveName = name;
}

// Returns false and changes nothing if the place has no creature, the slot has no move or `entry`
// is null.
bool resolveForget(Battle& b, int index, int slot, const Ref<MoveEntry>& entry, std::string_view name) {
  Ref<Dez> dez = Dez::at(*b.party, index);
  Ref<Table> own = dez ? partyMoves(*dez) : nullptr;
  auto* forgotten = own ? own->get(slot).as<MoveEntry>() : nullptr;
  if (!forgotten || !entry) return false;
  // The name is fetched before the slot is overwritten, because `forgotten` is a bare pointer to
  // the entry that `set` replaces.
  std::string old = moveName(b, forgotten->id);
  own->set(slot, entry);
  emit(b, "message", {}, b.game.strings("1, 2 and…"))->textPause = true;
  say(b, "Poof! %s forgot %s!", dezName(dez.get()), old)->sfx = "Sfx_SwitchKivvet";
  sayLearned(b, *dez, name.empty() ? std::string_view(entry->id) : name);
  if (b.game.runtime.wants(events::Event::KivvetMoveLearned))
    b.game.runtime.emit(events::Event::KivvetMoveLearned, table({{"dez", dez}, {"moveId", entry->id}}));
  return true;
}

void declineForget(Battle& b, int index, std::string_view name) {
  Ref<Dez> dez = Dez::at(*b.party, index);
  say(b, "%s did not learn %s.", dez ? dezName(dez.get()) : "It", name.empty() ? "the move" : name);
}

// --- experience

namespace {
// Holds plain references, so an `Award` must not outlive the battle or the loser. `applyShare`
// keeps both alive for its own copy.
struct Award {
  Battle& b;
  Dez& loser;
  Value def;  // the row of its species
  bool halved;
};
}  // namespace

// The default calculation reads the context and not `a`, so a hook can change an input, such as
// the level or the count, and still use the normal formula. A negative answer becomes 0.
static int gainOf(const Award& a, Dez& dez, int count, bool traded) {
  events::ExpGain context;
  context.defeatedDef = a.def;
  context.level = a.loser.level;
  context.isTrainer = !a.b.wild;
  context.participants = count;
  context.traded = traded;
  context.halved = a.halved;
  context.luckyEgg = dez.item == items::LUCKY_EGG;
  context.dez = Ref<Dez>(&dez);
  context.battle = Ref<Battle>(&a.b);
  context.loser = Ref<Dez>(&a.loser);
  Results answer = events::ask(a.b.game.runtime, events::Hook::ExpGain, context, [](events::ExpGain& c) {
    return Results(Dez::experienceGain(c.defeatedDef, c.level, c.participants, c.isTrainer,
                                       {.halved = c.halved.value_or(false), .traded = c.traded, .luckyEgg = c.luckyEgg.value_or(false)}));
  });
  return std::max(0, answer[0].whole());
}

static void tellGain(const Award& a, int place, Dez& dez, int amount, const Dez::Growth& growth) {
  if (!a.b.game.runtime.wants(events::Event::BattleExpGained)) return;
  auto levels = list();
  // Growth from level 5 to 7 lists 6 and 7; without a new level the list stays empty.
  for (int level = growth.from + 1; growth.levels > 0 && level <= growth.to; ++level) levels->append(level);
  a.b.game.runtime.emit(
      events::Event::BattleExpGained,
      table({{"battle", Ref<Battle>(&a.b)}, {"dez", Ref<Dez>(&dez)}, {"gained", amount}, {"levels", levels}, {"index", place}}));
}

// The event takes a copy of level and HP, because it is shown after the whole turn has been
// decided and the creature may have changed by then.
static void tellLevel(Battle& b, int place, const Dez& dez) {
  auto event = emit(b, "level", {}, b.game.strings("%s grew to level %d!", dezName(&dez), dez.level));
  event->index = place;
  event->level = dez.level;
  event->sfx = FANFARE;
  event->waitSfx = true;
  event->hp = dez.hpLeft();
  event->maxHp = maxHpOf(dez);
  if (dez.stats) event->stats = make<Stats>(*dez.stats);  // a copy of the stats of this moment
}

// Pays one share to one party place; `count` is the number of creatures sharing. An empty place or
// a creature that is not able gets nothing, but the caller has still counted it in `count`.
static void pay(const Award& a, int place, int count, bool silent) {
  Battle& b = a.b;
  Ref<Dez> dez = Dez::at(*b.party, place);
  if (!dez || !dez->able()) return;
  bool traded = isOutsider(b, *dez);
  int amount = gainOf(a, *dez, count, traded);
  Dez::gainStatExp(*dez, a.def, count, Kivrus::doublesStatExp(*dez), a.halved);
  Dez::Growth growth = Dez::gainExperience(b.game, *dez, amount);
  tellGain(a, place, *dez, amount, growth);
  // `silent` drops only the line about the points. A new level and new moves are announced all the
  // same.
  if (!silent) {
    auto line = traded ? "%s gained a boosted %d EXP. Points!" : "%s gained %d EXP. Points!";
    auto event = emit(b, "experience", {}, b.game.strings(line, dezName(dez.get()), amount));
    event->index = place;
    event->amount = amount;
  }
  if (growth.levels <= 0) return;
  Happiness::change(*dez, Happiness::GAINLEVEL);
  tellLevel(b, place, *dez);
  for (const std::string& move : growth.learned) teach(b, place, *dez, move);
}

static Ref<Table> asList(const std::vector<int>& places) {
  auto made = list();
  for (int place : places) made->append(place);
  return made;
}

// The function by which a mod awards experience: applyShare(dez, split, announce). An `announce` that is empty or false makes it silent.
static Value applyShare(const Award& award) {
  // The two captured `Ref`s look unused but are needed: a mod may keep the function, and `award`
  // alone would not keep its battle and loser alive.
  return function([award, battle = Ref<Battle>(&award.b), loser = Ref<Dez>(&award.loser)](Args a) {
    // The creature is matched by identity within the party, so any other creature is paid nothing.
    // A split below 1 counts as 1, and leaving out the third argument means the gain is announced.
    for (int place = 1; place <= int(award.b.party->length()); ++place)
      if (Dez::at(*award.b.party, place) == argument(a, 0).as<Dez>())
        pay(award, place, std::max(1, argument(a, 1).whole(1)), a.size() > 2 && !a[2].truthy());
    return Results();
  });
}

void awardExperience(Battle& b, Dez& loser) {
  // These battles give no experience, but the participants must still be reset for the next enemy.
  if (b.linkBattle || b.inBattleTowerBattle) return resetParticipants(b);
  std::vector<int> recipients, holders;
  auto alive = list();
  for (int place = 1; place <= int(b.party->length()); ++place) {
    Ref<Dez> dez = Dez::at(*b.party, place);
    // A place counts as a recipient even if its creature has no HP left; only `alive` leaves it
    // out. `resolveFaints` therefore removes a fainted creature before it comes to the award.
    if (b.participants->has(place)) {
      recipients.push_back(place);
      if (dez && dez->hpLeft() > 0) alive->append(dez);
    }
    if (dez && dez->able() && dez->item == items::EXP_SHARE) holders.push_back(place);
  }
  // One able holder of the item is enough to halve every share, including those of the
  // participants.
  Award award{b, loser, b.speciesDef(loser), !holders.empty()};
  auto payAll = [&](Args) {
    // If places 1 and 3 took part and 3 holds the item, both are first paid with a count of 2,
    // then 3 is paid again with a count of 1, all of it halved. A creature in both lists thus gets
    // two separate awards.
    for (const std::vector<int>& places : {recipients, holders})
      for (int place : places) pay(award, place, int(places.size()), false);
    return Results();
  };
  // `payAll` is the default passed to the hook. A mod can pay out by itself through `applyShare`,
  // using the same `pay` underneath.
  if (b.game.runtime.wantsHook(events::Hook::BattleExpAward)) {
    const Value arguments[] = {table({{"battle", Ref<Battle>(&b)},
                                      {"participants", int(recipients.size())},
                                      {"alive", alive},
                                      {"applyShare", applyShare(award)},
                                      {"recipients", asList(recipients)},
                                      {"holders", asList(holders)},
                                      {"halved", award.halved},
                                      {"loser", Ref<Dez>(&loser)}})};
    b.game.runtime.call(events::Hook::BattleExpAward, payAll, arguments);
  } else {
    payAll({});
  }
  resetParticipants(b);
}

// --- after a catch

Ref<Dez> caught(Battle& b, Ref<Dez> dez) {
  if (!dez) dez = b.enemy;
  // The flag is set on the first call, so a second call for the same battle only returns the
  // creature and cannot award twice.
  if (std::exchange(b.caughtHandled, true) || !dez) return dez;
  // Has to come before the award, which looks up the species row of this creature.
  untransform(*dez);
  if (!b.game.runtime.wantsHook(events::Hook::BattleCatchExp)) return dez;
  const Value arguments[] = {table({{"battle", Ref<Battle>(&b)}})};
  // The default answer is false: a catch gives experience only if a hook asks for it.
  if (b.game.runtime
          .call(
              events::Hook::BattleCatchExp, [](Args) { return Results(false); }, arguments)[0]
          .truthy())
    awardExperience(b, *dez);
  return dez;
}

}  // namespace gen2
