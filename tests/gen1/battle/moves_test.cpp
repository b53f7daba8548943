// What the player sees of a move, row by row, and the numbers that a battle keeps.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "core/ids/gen1_flags.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/experience.hpp"
#include "gen1/bench.hpp"

namespace gen1 {
namespace {

// Pairs that the chart does not list are neutral. MOSS is twice as fast as SPARK, which decides
// whether FISSURE can work, and SPARK has HP enough to survive ordinary hits. In moveOrder,
// METRONOME is number 1 and TACKLE number 2, the numbers that a METRONOME draw picks from.
constexpr const char* MOVES_DATA = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 100, special = 50 }, baseExp = 64, growthRate = "GROWTH_MEDIUM_FAST", learnset = {} },
    SPARK = { name = "SPARK", dex = 2, types = {"FIRE"}, baseStats = { hp = 200, attack = 50, defense = 50, speed = 50, special = 50 }, baseExp = 64, growthRate = "GROWTH_MEDIUM_FAST", learnset = {} },
  },
  type_chart = { types = {}, matchups = { {attacker="GRASS",defender="FIRE",multiplier=5}, {attacker="WATER",defender="FIRE",multiplier=20}, {attacker="GHOST",defender="FIRE",multiplier=0} } },
  trainers = { OPP_BOY = { id = "OPP_BOY", name = "BOY", baseMoney = 35, parties = { { {species="SPARK",level=12} } } } },
  moves = {},
  constants = { moveOrder = {"METRONOME", "TACKLE"} },
})";

// A wild battle of MOSS against SPARK, both at level 50, where random numbers come from a list
// that the test fills beforehand. Tests that need another opponent replace the battle after
// construction.
struct Scene : tests::Gen1Bench {
  Ref<BattleState> battle;
  Scene() : Gen1Bench(MOVES_DATA) {
    using Row = std::tuple<const char*, const char*, int, const char*>;
    // The columns are id, type, power and effect. Accuracy is 100 throughout, so a miss in a test
    // comes from the draw and not from the move.
    for (const auto& [id, type, power, effect] : {Row{"TACKLE", "NORMAL", 40, "NO_ADDITIONAL_EFFECT"},
                                                  {"DRIZZLE", "WATER", 40, "NO_ADDITIONAL_EFFECT"},
                                                  {"SPROUT", "GRASS", 40, "NO_ADDITIONAL_EFFECT"},
                                                  {"SPOOK", "GHOST", 40, "NO_ADDITIONAL_EFFECT"},
                                                  {"BODY_SLAM", "NORMAL", 40, "PARALYZE_SIDE_EFFECT2"},
                                                  {"DOUBLESLAP", "NORMAL", 15, "TWO_TO_FIVE_ATTACKS_EFFECT"},
                                                  {"SOLARBEAM", "GRASS", 40, "CHARGE_EFFECT"},
                                                  {"DIG", "GROUND", 40, "CHARGE_EFFECT"},
                                                  {"THRASH", "NORMAL", 40, "THRASH_PETAL_DANCE_EFFECT"},
                                                  {"EXPLOSION", "NORMAL", 100, "EXPLODE_EFFECT"},
                                                  {"BIDE", "NORMAL", 0, "BIDE_EFFECT"},
                                                  {"ABSORB", "GRASS", 20, "DRAIN_HP_EFFECT"},
                                                  {"COUNTER", "FIGHTING", 1, "NO_ADDITIONAL_EFFECT"},
                                                  {"HI_JUMP_KICK", "FIGHTING", 40, "JUMP_KICK_EFFECT"},
                                                  {"FISSURE", "GROUND", 1, "OHKO_EFFECT"},
                                                  {"GROWL", "NORMAL", 0, "ATTACK_DOWN1_EFFECT"},
                                                  {"SWORDS_DANCE", "NORMAL", 0, "ATTACK_UP2_EFFECT"},
                                                  {"REST", "PSYCHIC_TYPE", 0, "HEAL_EFFECT"},
                                                  {"RECOVER", "NORMAL", 0, "HEAL_EFFECT"},
                                                  {"SUBSTITUTE", "NORMAL", 0, "SUBSTITUTE_EFFECT"},
                                                  {"METRONOME", "NORMAL", 0, "METRONOME_EFFECT"},
                                                  {"MIRROR_MOVE", "FLYING", 0, "MIRROR_MOVE_EFFECT"},
                                                  {"ROAR", "NORMAL", 0, "SWITCH_AND_TELEPORT_EFFECT"},
                                                  {"PSYWAVE", "PSYCHIC_TYPE", 1, "SPECIAL_DAMAGE_EFFECT"},
                                                  {"STRUGGLE", "NORMAL", 50, "RECOIL_EFFECT"},
                                                  {"ODD", "NORMAL", 0, "NOBODY_KNOWS_EFFECT"}})
      game->data->get("moves").table()->set(
          id, table({{"id", id}, {"name", id}, {"type", type}, {"power", power}, {"accuracy", 100}, {"pp", 10}, {"effect", effect}}));
    // Making a creature takes four draws, so eight cover MOSS and the wild SPARK. A test that
    // makes more creatures has to add four for each.
    chance.add({8, 8, 8, 8, 8, 8, 8, 8});
    game->save->child("party").append(Kivvet::make(game->data, "MOSS", 50, chance));
    battle = newWild(*game, "SPARK", 50);
    // Leaves MOSS something to heal, so RECOVER, REST and ABSORB work for it, while the same
    // RECOVER fails for SPARK at full HP.
    player().dez->hp -= 20;
  }
  // Puts the built-in effects into the game's data as a table, where a test can change a record as
  // a mod would.
  void mergeEffects() {
    auto merged = table();
    MoveEffects::registerInto([&](std::string_view id, const Value& record) { merged->set(id, record); });
    game->data->set("move_effects", merged);
  }
  Gen1Battler& player() { return *battle->player; }
  Gen1Battler& enemy() { return *battle->enemy; }
  // Performs one move on an emptied queue and returns the rows it added. HP, PP and lasting states
  // carry over, so several calls on one scene act as successive turns.
  std::string use(const Ref<MoveSlot>& move, std::initializer_list<int> draws, bool byEnemy = false) {
    battle->queue.clear();
    battle->nextInsert = 0;
    chance.add(draws);
    if (byEnemy)
      performMove(*battle, battle->enemy, battle->player, move, false);
    else
      performMove(*battle, battle->player, battle->enemy, move, false);
    // A draw left over means that the move asked for fewer numbers than the test expected.
    EXPECT_EQ(chance.left(), 0u) << move->id;
    return rows();
  }
  // The queue as text: messages, with "~" behind those that continue by themselves; [an animation and how its hit shakes]; pauses.
  std::string rows() const {
    std::string all;
    for (const RowPtr& row : battle->queue) {
      // Stands for actions and for row kinds that have no branch below, such as screens.
      std::string one = "act";
      if (auto* words = std::get_if<MessageRow>(row.get())) {
        one = words->text + (words->autoDelay ? "~" : "");
        std::replace_if(
            one.begin(), one.end(), [](char c) { return c == '\n' || c == '\v'; }, ' ');
      } else if (auto* anim = std::get_if<AnimationRow>(row.get())) {
        // An animation whose hit has animType 4 reads [TACKLE4]; one without a hit is the bare
        // name, as in [SWORDS_DANCE].
        one = "[" + anim->anim + (anim->hit ? std::to_string(anim->hit->animType) : "") + "]";
      } else if (auto* wait = std::get_if<WaitRow>(row.get())) {
        one = std::to_string(wait->frames);
      } else if (std::holds_alternative<DrainRow>(*row)) {
        one = "bar";
      } else if (std::holds_alternative<SoundRow>(*row)) {
        one = "sound";
      }
      all += (all.empty() ? "" : "|") + one;
    }
    return all;
  }
};

// A loose slot that belongs to no creature's move list. Keep the returned reference to use it over
// several turns, as its PP is counted in the slot itself.
Ref<MoveSlot> slot(const char* id) {
  auto move = make<MoveSlot>();
  move->id = id;
  move->pp = 10;
  return move;
}

}  // namespace

TEST(Moves, ShowTheirRowsInOrderAndDrawInOrder) {
  // An ordinary attack draws for accuracy, then for a critical hit, then for the damage. The
  // highest accuracy draw, 255, misses even at accuracy 100.
  static constexpr int HIT = 0, MISS = 255, PLAIN = 255, CRITICAL = 0, MOST = 255;
  // The draws tell how far a move gets. SPOOK stops after two, since a multiplier of 0 leaves no
  // damage to vary. DOUBLESLAP draws its number of hits first and its damage once for both.
  // METRONOME draws itself with 1 and has to draw again; 2 is TACKLE. The enemy's GROWL has an
  // extra draw before accuracy, failing at 63 and going on at 64. The enemy's FISSURE fails
  // without a draw, as SPARK is the slower one.
  const struct {
    const char* move;
    std::initializer_list<int> draws;
    const char* rows;
    bool byEnemy = false;
  } cases[] = {
      {"TACKLE", {HIT, PLAIN, MOST}, "MOSS used TACKLE!~|[TACKLE4]|bar|20"},
      {"TACKLE", {HIT, PLAIN, MOST}, "Enemy SPARK used TACKLE!~|[TACKLE1]|bar|20", true},
      {"TACKLE", {MISS}, "MOSS used TACKLE!~|30|MOSS's attack missed!"},
      {"DRIZZLE", {HIT, CRITICAL, MOST}, "MOSS used DRIZZLE!~|[DRIZZLE4]|bar|Critical hit!|20|It's super effective!"},
      {"SPROUT", {HIT, PLAIN, MOST}, "MOSS used SPROUT!~|[SPROUT4]|bar|20|It's not very effective..."},
      {"SPOOK", {HIT, PLAIN}, "MOSS used SPOOK!~|30|It doesn't affect Enemy SPARK!"},
      {"BODY_SLAM",
       {HIT, PLAIN, MOST, 76},
       "MOSS used BODY_SLAM!~|[BODY_SLAM5]|bar|20|[ENEMY_HUD_SHAKE_ANIM]|Enemy SPARK's paralyzed! It may not attack!"},
      {"BODY_SLAM", {HIT, PLAIN, MOST, 76}, "Enemy SPARK used BODY_SLAM!~|[BODY_SLAM2]|bar|20|MOSS's paralyzed! It may not attack!", true},
      {"DOUBLESLAP",
       {0, HIT, CRITICAL, MOST},
       "MOSS used DOUBLESLAP!~|[DOUBLESLAP5]|bar|Critical hit!|20|[DOUBLESLAP5]|bar|20|Hit the enemy 2 times!"},
      {"SOLARBEAM", {}, "[XSTATITEM_ANIM]|MOSS took in sunlight!"},
      {"SOLARBEAM", {}, "[XSTATITEM_DUPLICATE_ANIM]|Enemy SPARK took in sunlight!", true},
      {"DIG", {}, "[SLIDE_DOWN_ANIM]|MOSS dug a hole!"},
      {"THRASH", {3, HIT, PLAIN, MOST}, "MOSS used THRASH!~|[SHRINKING_SQUARE_ANIM6]|[THRASH5]|bar|20"},
      {"BIDE", {2}, "MOSS used BIDE!~|[XSTATITEM_ANIM6]"},
      {"ABSORB", {HIT, PLAIN, MOST}, "MOSS used ABSORB!~|[ABSORB5]|bar|20|It's not very effective...|bar|Sucked health from Enemy SPARK!"},
      {"COUNTER", {HIT}, "MOSS used COUNTER!~|30|MOSS's attack missed!"},
      {"HI_JUMP_KICK", {MISS}, "MOSS used HI_JUMP_KICK!~|30|MOSS's attack missed!|MOSS kept going and crashed!|bar"},
      {"EXPLOSION", {MISS}, "MOSS used EXPLOSION!~|[EXPLOSION]|MOSS's attack missed!|act|14|sound|MOSS fainted!|act"},
      {"EXPLOSION", {HIT, PLAIN, MOST}, "MOSS used EXPLOSION!~|[EXPLOSION5]|[MEGA_PUNCH5]|bar|20|act|14|sound|MOSS fainted!|act"},
      {"FISSURE", {HIT}, "MOSS used FISSURE!~|[FISSURE5]|bar|One-hit KO!|20|act|14|act|Enemy SPARK fainted!|act"},
      {"FISSURE", {}, "Enemy SPARK used FISSURE!~|But it failed!", true},
      {"GROWL", {HIT}, "MOSS used GROWL!~|[GROWL6]|Enemy SPARK's ATTACK fell!|bar"},
      {"GROWL", {63}, "Enemy SPARK used GROWL!~|But it failed!", true},
      {"GROWL", {64, HIT}, "Enemy SPARK used GROWL!~|[GROWL3]|MOSS's ATTACK fell!|bar", true},
      {"SWORDS_DANCE", {}, "MOSS used SWORDS_DANCE!~|[SWORDS_DANCE]|MOSS's ATTACK greatly rose!|bar"},
      {"REST", {}, "MOSS used REST!~|MOSS started sleeping!|[REST]|bar|MOSS regained health!"},
      {"RECOVER", {}, "MOSS used RECOVER!~|[RECOVER]|bar|MOSS regained health!"},
      {"RECOVER", {}, "Enemy SPARK used RECOVER!~|But it failed!|bar", true},
      {"SUBSTITUTE", {}, "MOSS used SUBSTITUTE!~|50|[SUBSTITUTE]|act|It created a SUBSTITUTE!|bar"},
      {"METRONOME", {1, 2, HIT, PLAIN, MOST}, "MOSS used METRONOME!~|[METRONOME]|MOSS used TACKLE!~|[TACKLE4]|bar|20"},
      {"MIRROR_MOVE", {}, "MOSS used MIRROR_MOVE!~|The MIRROR MOVE failed!"},
      {"ROAR", {}, "MOSS used ROAR!~|[ROAR]|Enemy SPARK ran away scared!"},
      {"ODD", {}, "MOSS used ODD!~|But it failed!"},
  };
  // Each case gets fresh scenes, so no damage or status from one reaches the next.
  for (const auto& one : cases) {
    EXPECT_EQ(Scene().use(slot(one.move), one.draws, one.byEnemy), one.rows);
    Scene modded;  // the same with the effects published by a loader
    modded.mergeEffects();
    EXPECT_EQ(modded.use(slot(one.move), one.draws, one.byEnemy), one.rows);
  }
}

TEST(Moves, AModGoesOnFromTheGamesOwnEffect) {
  Scene s;
  s.mergeEffects();
  // The record is the one inside the game's data, so setting a field on it changes the effect at
  // once. The old handler has to be fetched first, or the new one would have nothing to go on
  // from.
  Value record = s.game->data->get("move_effects")["DRAIN_HP_EFFECT"], own = record["afterDamage"];
  record.table()->set("afterDamage", function([own](Args a) {
                        own.function()->call(a);
                        const Value words[] = {a[0], "More!"};
                        return a[0]["say"].function()->call(words);
                      }));
  EXPECT_EQ(s.use(slot("ABSORB"), {0, 255, 255}),
            "MOSS used ABSORB!~|[ABSORB5]|bar|20|It's not very effective...|bar|Sucked health from Enemy SPARK!|More!");
  record.table()->set("gate", function([](Args) -> Results { throw std::runtime_error("oops"); }));  // a failing handler counts as missing
  // The added line still appears after the gate has thrown, so the rest of the record goes on
  // working.
  EXPECT_THAT(s.use(slot("ABSORB"), {0, 255, 255}), testing::HasSubstr("More!"));
}

TEST(Moves, PsywaveDrawsItsDamageAsItIs) {
  // The highest damage is one and a half times the level, rounded down, less 1: level 50 gives 75
  // - 1 = 74, and level 3 gives 4 - 1 = 3. Level 1 would come to 0 and is held at 1.
  for (auto [level, most] : {std::pair(50, 74), {1, 1}, {3, 3}}) {
    Scene s;
    s.player().dez->level = level;
    const int before = s.enemy().dez->hp;
    s.use(slot("PSYWAVE"), {0, most});
    EXPECT_EQ(s.enemy().dez->hp, before - most);
    // One above the limit lies outside the range that the move asks for, and the bench throws on
    // it. This pins the limit from above, as the first use did from below.
    s.chance.add({0, most + 1});
    EXPECT_THROW(performMove(*s.battle, s.battle->player, s.battle->enemy, slot("PSYWAVE"), false), std::logic_error);
  }
}

TEST(Battle, ModsSeeActionsAndAnswerWithThem) {
  Scene s;
  BattleState& b = *s.battle;
  // Two moves make the enemy's own choice a draw from 1 to 2, so 1 stands for TACKLE and 2 for
  // GROWL.
  s.enemy().curMoves = list({slot("TACKLE"), slot("GROWL")});
  Value answer, seen;
  bool own = false;
  // The handler reads own and answer by reference, so one wrap serves the whole test: it either
  // passes the question on or gives the answer set last.
  s.game->runtime.wrap(
      events::Hook::BattleEnemyAction, [&](events::Next next, Args a) { return own ? next(a) : Results(answer); }, "mod");
  // Gives the chosen move or special action as text, with "!" when it was forced by the mod. An
  // accepted answer takes no draw; a refused one leads to the game's own choice, which takes one.
  auto decide = [&](Value given, std::initializer_list<int> draws = {}) {
    answer = std::move(given);
    s.chance.add(draws);
    Ref<BattleAction> action = enemyAction(b);
    EXPECT_EQ(s.chance.left(), 0u);
    return (action->move ? action->move->id : action->special) + (b.enemyActionForced.value_or(false) ? "!" : "");
  };
  own = true;
  EXPECT_EQ(decide({}, {2}), "GROWL");
  own = false;
  EXPECT_EQ(decide(s.enemy().curMoves->get(1)), "TACKLE!");
  // STRUGGLE is accepted although it is not among the enemy's moves, unlike an unknown id such as
  // DANCE below.
  EXPECT_EQ(decide(table({{"id", "STRUGGLE"}})), "STRUGGLE!");
  EXPECT_EQ(decide(table({{"special", "recharge"}})), "recharge!");
  // An impossible answer is ignored.
  for (Value odd : {Value(), Value(7), Value(table({{"id", "DANCE"}})), Value(table({{"special", "bide"}})),
                    Value(table({{"special", "aiSwitch"}, {"index", 2}}))})
    EXPECT_EQ(decide(odd, {1}), "TACKLE");

  auto listening = s.game->runtime.on(
      events::Event::BattleTurnStarted, [&](const Value& payload) { seen = payload; }, 0, "mod");
  answer = table({{"special", "recharge"}});
  resolveTurn(b, moveAction(slot("ABSORB")));
  EXPECT_EQ(seen["playerAction"]["id"], "ABSORB");
  EXPECT_EQ(seen["enemyAction"]["special"], "recharge");

  // What a mod's `brain` can read.
  Value battle = s.battle;
  EXPECT_EQ(battle["phase"], "messages");
  EXPECT_EQ(battle["ruleset"]["randMin"], 217);
  s.chance.add({3, 5});
  // The bounds may come in either order; the second call would otherwise ask for an empty range.
  const Value range[] = {1, 6}, backwards[] = {6, 1};
  EXPECT_EQ(battle["rng"].function()->call(range)[0], 3);
  EXPECT_EQ(battle["rng"].function()->call(backwards)[0], 5);
}

TEST(Battle, ModsKeepAndPayForWhoIsCaught) {
  Scene s;
  // The places are filled with the same record, so one creature stands in the party six times and
  // is paid for each place.
  Table& party = s.game->save->child("party");
  while (int(party.length()) < Party::max(s.game->data)) party.append(party.get(1));
  s.game->save->child("player").set("id", 7);
  // Any answer that counts as true will do, here a string: one hook keeps the catch out of the
  // box, the other pays experience for it.
  for (events::Hook hook : {events::Hook::CatchPartyFull, events::Hook::BattleCatchExp})
    s.game->runtime.wrap(
        hook, [](events::Next, Args) { return Results("yes"); }, "mod");
  s.game->runtime.wrap(
      events::Hook::ExpGain,
      [](events::Next next, Args a) {
        // Level 7 cancels the division by 7 in the formula: 64 cut six ways is 10, and 10 * 7 / 7
        // stays 10.
        a[0].object()->set("level", 7);
        return next(a);
      },
      "mod");
  markParticipant(*s.battle);
  const int before = s.player().dez->exp;
  s.battle->queue.clear();
  s.battle->nextInsert = 0;
  queueBallResult(*s.battle, {true, 3}, [] {});
  // The last row is the action that stores the catch. It is run alone, without playing the
  // messages before it.
  RowPtr store = s.battle->queue.back();
  std::get<ActionRow>(*store).run();
  EXPECT_EQ(s.player().dez->exp, before + 6 * 10);  // it has six places in the party
  // The first place of the first box stays empty although the party was full.
  EXPECT_TRUE(s.game->save->get("boxes")[1][1].isNone());
}

TEST(Battle, WhoHasFaintedIsNotSentOut) {
  Scene s;
  Value options, refusal;
  // Stands in for the real menu: it keeps the options it is opened with, so that the test can call
  // onSwitch itself.
  s.game->screens.builtIn("PartyMenu", {.make = [&](core::Game&, Args a) {
                            options = argument(a, 0);
                            return make<core::ScreenState>();
                          }});
  openReplacementMenu(*s.battle);
  // The menu is made only when its row is built, so options has no value before this line.
  std::get<ScreenRow>(*s.battle->queue.back()).build();
  // MOSS faints after the menu has opened, which shows that its HP is judged at the moment of
  // choosing.
  s.player().dez->hp = 0;
  Value menu = table({{"refuse", function([&](Args a) { refusal = argument(a, 1); })}});
  const Value picked[] = {s.player().dez, menu};
  options["onSwitch"].function()->call(picked);
  EXPECT_EQ(refusal, "There's no will\nto fight!");
}

TEST(Moves, GoOnOverTurns) {
  Scene s;
  // The same slots are used again below, so that PP paid twice would show.
  Ref<MoveSlot> beam = slot("SOLARBEAM"), thrash = slot("THRASH");
  s.use(beam, {});
  EXPECT_EQ(s.use(beam, {0, 255, 255}), "MOSS used SOLARBEAM!~|[SOLARBEAM5]|bar|20|It's not very effective...");
  EXPECT_EQ(beam->pp, 9);  // PP is paid only once
  // The first draw, 2, is the number of further turns; then come accuracy, critical hit and
  // damage. The low damage draw 217 spares SPARK's HP for the attacks that follow.
  s.use(thrash, {2, 0, 255, 217});
  EXPECT_EQ(s.use(thrash, {0, 255, 217}), "MOSS's thrashing about!~|[THRASH5]|bar|20");
  // This is the third use and the last of the thrashing. Its first draw is the length of the
  // confusion, made before the accuracy draw.
  s.use(thrash, {5, 0, 255, 217});
  EXPECT_FALSE(s.player().thrashTurns);
  EXPECT_EQ(s.player().confusedTurns, 5);
  EXPECT_EQ(thrash->pp, 9);

  // COUNTER needs a move it can answer and damage to return. Both are set by hand here, and 40
  // comes back as 80.
  s.enemy().lastMove = "TACKLE";
  s.battle->lastDamage = 40;
  int hp = s.enemy().dez->hp;
  s.use(slot("COUNTER"), {0});
  EXPECT_EQ(s.enemy().dez->hp, hp - 80);
}

TEST(Battle, WordsFollowWhatIsLeftOfTheEnemy) {
  Scene s;
  // A maximum of 400 makes 4 HP one percent, so the lines change at 70, 40 and 10 percent: 280 is
  // still 70, while 279 rounds down to 69.
  s.enemy().dez->stats->hp = 400;
  for (auto [hp, line] : {std::pair(400, "Go! MOSS!"),
                          {280, "Go! MOSS!"},
                          {279, "Do it! MOSS!"},
                          {160, "Do it! MOSS!"},
                          {159, "Get'm! MOSS!"},
                          {40, "Get'm! MOSS!"},
                          {39, "The enemy's weak!\nGet'm! MOSS!"},
                          {0, "Go! MOSS!"}}) {
    s.enemy().dez->hp = hp;
    EXPECT_EQ(sendOutText(*s.battle, "MOSS"), line) << hp;
  }
  // The last call had an enemy with 0 HP, which leaves the remembered value at the 39 of the call
  // before.
  EXPECT_EQ(s.battle->lastSwitchInEnemyHP, 39);
  s.game->data->set(
      "text",
      table({{"_PlayerDez2Text", "{N}"}, {"_ComeBackText", "."}, {"_EnoughText", "-"}, {"_OKExclamationText", "+"}, {"_GoodText", "++"}}));
  s.battle->lastSwitchInEnemyHP = 400;
  // What counts is the HP lost since the last switch, in percent of the maximum 400: 396 is 1
  // percent, 281 rounds down to 29, 280 is 30, 121 is 69 and 120 is 70. An enemy that has gained
  // HP counts as having lost none.
  for (auto [hp, line] : {std::pair(401, "A-."), {400, "A-."}, {396, "A."}, {281, "A."}, {280, "A+."}, {121, "A+."}, {120, "A++."}}) {
    s.enemy().dez->hp = hp;
    EXPECT_EQ(withdrawText(*s.battle, "A"), line) << hp;
  }
}

TEST(Battle, WeatherOfAModCostsWhatIsThere) {
  Scene s;
  s.player().dez->hp = 4;
  int enemyHP = s.enemy().dez->hp, ticks = 0, ends = 0;
  auto row = [](const char* side, Value amount, Value message = {}) {
    return table({{"side", side}, {"amount", amount}, {"message", message}});
  };
  // Only two of these rows cost HP: the first, and the 10 for the player. Amounts that are zero,
  // negative, fractional or infinite are passed over, as are a message that is not text, an entry
  // that is not a table and an unknown side. The final row finds the player already at 0.
  s.game->runtime.wrap(
      events::Hook::BattleFieldResidual,
      [&](const auto&, Args a) {
        EXPECT_EQ(argument(a, 0)["battlers"]["player"]["hp"], 4);
        // The hook sees the field's tokens without their handlers.
        EXPECT_TRUE(argument(a, 0)["field"]["tokens"][1]["onResidual"].isNone());
        return Results(list({row("enemy", 5, "Hail!"), row("enemy", 0), row("enemy", -3), row("enemy", 2.5), row("enemy", INFINITY),
                             row("enemy", 1, 7), 3, row("nobody", 1), row("player", 10), row("player", 1)}));
      },
      "weather");
  // With one turn left, the token acts and expires in the same end of turn. Copying ticks into
  // ends proves the order: expiry first would leave ends at 0.
  s.battle->field->tokens->append(
      table({{"turns", 1}, {"onResidual", function([&](Args) { ++ticks; })}, {"onExpire", function([&](Args) { ends = ticks; })}}));
  s.battle->queue.clear();
  s.battle->nextInsert = 0;
  endOfTurn(*s.battle);
  EXPECT_EQ(s.enemy().dez->hp, enemyHP - 5);
  // The 10 is cut to the 4 HP that were left, so HP stops at 0.
  EXPECT_EQ(s.player().dez->hp, 0);
  EXPECT_EQ(s.rows(), "Hail!|bar|bar|act|14|sound|MOSS fainted!|act");
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(s.battle->field->tokens->length(), 0u);
}

TEST(Battle, EscapesByTheRoll) {
  // The limit is own * 32 / (other / 4) in whole numbers, plus 30 for each earlier attempt, and a
  // draw up to it escapes. 50 against 100 gives 1600 / 25 = 64, and 124 on the third attempt. No
  // draw is needed when the player is at least as fast, when the limit passes 255 (85 + 180 on the
  // seventh), or when the divisor is 0. The divisor keeps only its low byte, so 1025 / 4 = 256
  // counts as 0 too.
  const struct {
    int own, other, attempt, draw;  // below 0: no draw is made
    bool away;
  } cases[] = {{50, 100, 1, 64, true}, {50, 100, 1, 65, false},  {50, 100, 3, 124, true}, {50, 100, 3, 125, false}, {100, 100, 1, -1, true},
               {1, 3, 1, -1, true},    {200, 300, 1, 86, false}, {200, 300, 7, -1, true}, {20, 1025, 1, -1, true}};
  for (const auto& one : cases) {
    Scene s;
    // runRoll counts the present attempt itself, so only the earlier ones are set.
    s.battle->runAttempts = one.attempt - 1;
    if (one.draw >= 0) s.chance.add({one.draw});
    EXPECT_EQ(runRoll(*s.battle, one.own, one.other), one.away) << one.own << " " << one.other << " " << one.attempt;
    EXPECT_EQ(s.chance.left(), 0u);
  }
}

// Neither side can hurt the other, and the player cannot run from a trainer.
TEST(Battle, OneWithoutEndCanBeGivenUp) {
  Scene s;
  s.chance.add({8, 8, 8, 8});
  s.battle = newTrainer(*s.game, "OPP_BOY");
  // Nothing else fills the queue in these turns, so a queue that is not empty means the question
  // has been asked.
  auto asksAfter = [&](int turns) {
    while (turns-- > 0) endOfTurn(*s.battle);
    return !s.battle->queue.empty();
  };
  EXPECT_FALSE(asksAfter(10));
  // The lost HP starts the count afresh: the next turn notes the change, and ten more without one
  // must follow before the question comes.
  --s.enemy().dez->hp;  // it may end after all
  EXPECT_FALSE(asksAfter(10));
  ASSERT_TRUE(asksAfter(1));
  // A copy of the row, so that both answers can be tried whatever they do to the queue.
  const auto question = std::get<MessageRow>(*s.battle->queue.back());
  EXPECT_TRUE(question.careful);

  question.choice(false);
  EXPECT_FALSE(s.battle->result);
  question.choice(true);
  std::get<ActionRow>(*s.battle->queue.back()).run();
  EXPECT_EQ(s.battle->result, "lose");
}

// Wins against OPP_BOY and leaves in the queue only what the victory itself adds. The last row of
// the faint is the action that goes on from there; it is held by its own pointer while the queue
// is cleared, then run alone.
static void beatTheBoy(Scene& s, const char* words = nullptr) {
  s.chance.add({8, 8, 8, 8});
  s.battle = newTrainer(*s.game, "OPP_BOY");
  if (words) s.battle->endBattleText = words;
  s.enemy().dez->hp = 0;
  onFaint(*s.battle, s.battle->enemy);
  RowPtr last = s.battle->queue.back();
  s.battle->queue.clear();
  s.battle->nextInsert = 0;
  std::get<ActionRow>(*last).run();
}

TEST(Battle, WhoLosesSaysSoWithinTheBox) {
  // With the name in front, the first text takes 11 characters and stays on one line. The second
  // would take 22, so it starts on a line of its own.
  for (auto [words, shown] : {std::pair("Oh no!", "BOY: Oh no!"), {"I was too sleepy!", "BOY:\nI was too sleepy!"}}) {
    Scene s;
    beatTheBoy(s, words);
    auto said = [&](const RowPtr& row) {
      auto* message = std::get_if<MessageRow>(row.get());
      return message && message->text == shown;
    };
    EXPECT_TRUE(std::any_of(s.battle->queue.begin(), s.battle->queue.end(), said)) << s.rows();
  }
}

struct Juggling : Scene {  // a trainer with two creatures who likes to switch them
  // The trainer's second creature, the very record that the battle sends out, so tests can prepare
  // it beforehand and recognise it afterwards.
  Ref<Creature> next;
  Juggling() {
    const Value two = list({table({{"species", "SPARK"}, {"level", 12}}), table({{"species", "SPARK"}, {"level", 12}})});
    game->data->get("trainers").table()->set("OPP_JUGGLER", table({{"id", "OPP_JUGGLER"}, {"name", "JOE"}, {"parties", list({two})}}));
    // Four draws for each of the two creatures.
    chance.add({8, 8, 8, 8, 8, 8, 8, 8});
    battle = newTrainer(*game, "OPP_JUGGLER");
    next = Creature::at(*battle->enemyParty, 2, battle->data);
  }
  void play() {  // runs only the rows that change something, since nothing is drawn
    BattleState& b = *battle;
    while (!b.queue.empty()) {
      const RowPtr row = b.queue.front();
      b.queue.pop_front();
      b.nextInsert = 0;
      if (const auto* action = std::get_if<ActionRow>(row.get())) action->run();
    }
  }
};

// The creature that left has had its turn; its replacement takes poison damage only after it has acted.
TEST(Battle, WhoIsSentInWithPoisonPaysLater) {
  Juggling s;
  s.next->status = "PSN";
  // The draw of 0 makes the trainer switch in place of using TACKLE.
  s.chance.add({0});
  s.battle->act([&b = *s.battle] { executeAction(b, b.enemy, b.player, moveAction(slot("TACKLE"))); });
  s.play();
  // Without this check the next one would prove nothing, as a creature that stayed out keeps its
  // HP anyway.
  ASSERT_EQ(s.battle->enemy->dez, s.next);
  EXPECT_EQ(s.next->hp, s.next->stats->hp);
}

TEST(Battle, WhoFellWithTheLastOneHasNoShareInTheNext) {
  Juggling s;
  s.chance.add({8, 8, 8, 8});
  // A second creature keeps the player from losing when the first one falls.
  s.game->save->child("party").append(Kivvet::make(s.game->data, "MOSS", 50, s.chance));
  markParticipant(*s.battle);
  // The player's creature falls first, so it is already down when the trainer's next one comes in.
  for (const Ref<Gen1Battler>& fallen : {s.battle->player, s.battle->enemy}) {
    fallen->dez->hp = 0;
    onFaint(*s.battle, fallen);
  }
  s.play();
  ASSERT_EQ(s.battle->enemy->dez, s.next);
  // The replacement menu is a screen row, which play passes over, so nobody stands against the new
  // creature yet.
  EXPECT_TRUE(s.battle->participants.empty());
}

TEST(Battle, ATrainerPaysBeforeHeSaysSo) {
  Scene s;
  beatTheBoy(s);
  // The prize is baseMoney times the level of the creature, 35 * 12 = 420. It is already in the
  // save while the message about it still waits in the queue.
  EXPECT_EQ(s.game->save->get("money"), 420);
  EXPECT_EQ(s.battle->result, "win");
  EXPECT_THAT(s.rows(), testing::HasSubstr("act|ANA defeated BOY!|act|64|ANA got ¥420 for winning!"));
}

TEST(Battle, SharesAreCutBeforeTheyAreMultiplied) {
  Scene s;
  s.chance.add({8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8});
  Table& party = s.game->save->child("party");
  for (const char* name : {"B", "C"}) {
    party.append(Kivvet::make(s.game->data, "MOSS", 50, s.chance));
    // Nicknames tell the three creatures of the same species apart in the messages.
    party.get(int(party.length())).as<Creature>()->nickname = name;
  }
  s.battle = newWild(*s.game, "SPARK", 5);
  // awardExp empties the list of participants, so each call starts with just the places it is
  // given.
  auto award = [&](std::initializer_list<int> fighters) {
    for (int place : fighters) s.battle->participants.push_back(party.get(place).as<Creature>());
    s.battle->queue.clear();
    s.battle->nextInsert = 0;
    awardExp(*s.battle);
    EXPECT_TRUE(s.battle->participants.empty());
    return s.rows();
  };
  // Base 64 times level 5 over 7 is 45, rounded down. With two fighters the 64 is halved first,
  // and 32 * 5 / 7 gives 22 for each.
  EXPECT_EQ(award({1}), "MOSS gained 45 EXP. Points!");
  EXPECT_EQ(award({1, 3}), "MOSS gained 22 EXP. Points!|C gained 22 EXP. Points!");
  s.game->save->child("player").set("id", 7);
  // An owner id other than the player's brings half as much again: 45 becomes 67.
  party.get(2).as<Creature>()->otId = 8;
  EXPECT_EQ(award({2}), "B gained a boosted 67 EXP. Points!");
  // EXP_ALL first halves the 64, so the fighter gets 22. The other 32 is cut among three to 10,
  // and 10 * 5 / 7 is 7; B's boost makes that 10.
  s.game->save->child("inventory").set("EXP_ALL", 1);
  EXPECT_EQ(award({1}),
            "MOSS gained 22 EXP. Points!|MOSS gained with EXP.ALL, 7 EXP. Points!|B gained with EXP.ALL, 10 EXP. Points!|C gained with "
            "EXP.ALL, 7 EXP. Points!");
}

TEST(Battle, ALevelGainedCountsAtOnce) {
  for (bool transformed : {false, true}) {
    Scene s;
    Ref<Stats> copied = make<Stats>(), before = s.player().curStats;
    // After a transformation the battle uses a separate set of stats, which a new level must leave
    // alone.
    if (transformed) s.player().curStats = copied;
    // Level 50 begins at 50 cubed, 125000, and level 51 at 132651, so the extra 10000 makes sure
    // that the award brings a level.
    s.player().dez->exp += 10000;
    markParticipant(*s.battle);
    s.battle->queue.clear();
    s.battle->nextInsert = 0;
    awardExp(*s.battle);
    // Runs over a copy, because an action may insert rows and so spoil the iterators of the queue
    // itself.
    for (const RowPtr& row : std::vector<RowPtr>(s.battle->queue.begin(), s.battle->queue.end()))
      if (auto* action = std::get_if<ActionRow>(row.get())) action->run();
    EXPECT_GT(s.player().dez->level, 50);
    EXPECT_NE(s.player().dez->stats, before);
    // These compare objects and not numbers: a new level makes new stats, and the battle must
    // point to them unless transformed.
    EXPECT_EQ(s.player().curStats, transformed ? copied : s.player().dez->stats);
  }
  Scene s;  // a mod that had made it stronger is gone
  s.player().dez->stats->hp += 500;
  s.player().dez->exp += 10000;
  Experience::Gain gain = Experience::apply(*s.game, s.player().dez, {s.enemy().def, 50}, 1, false);
  ASSERT_FALSE(gain.steps.empty());
  // The recomputed maximum lacks the 500 and lies far below the old one, yet the step reports a
  // gain of 1 and not a loss.
  EXPECT_EQ(gain.steps.front().hp, 1);
}

TEST(Battle, WhatIsOnlyCopiedCanStillBeLearned) {
  Scene s;
  const Ref<MoveSlot> copy = slot("TACKLE");
  // A slot marked as mimic does not count as knowing the move, so the first call adds a real
  // TACKLE. The second call finds that one and adds nothing.
  copy->mimic = true;
  s.player().dez->moves = list({copy});
  for (int time : {1, 2}) {
    learnMove(*s.battle, s.player().dez, "TACKLE");
    EXPECT_EQ(s.player().dez->moves->length(), 2u) << time;
  }
}

TEST(Battle, WhoFindsNoRoomInThePartyWaitsInABox) {
  for (bool met : {false, true}) {
    Scene s;
    Table& party = s.game->save->child("party");
    while (int(party.length()) < Party::max(s.game->data)) party.append(party.get(1));
    s.game->save->child("player").set("id", 7);
    s.game->save->child("flags").set(flags::EVENT_MET_TINKER, met);
    s.battle->queue.clear();
    s.battle->nextInsert = 0;
    queueBallResult(*s.battle, {true, 3}, [] {});
    RowPtr store = s.battle->queue.back();
    // With the queue emptied before the action runs, rows() shows only what storing the catch
    // adds.
    s.battle->queue.clear();
    s.battle->nextInsert = 0;
    std::get<ActionRow>(*store).run();
    // The box holds the very creature that was fought, not a copy.
    EXPECT_EQ(s.game->save->get("boxes")[1][1].object(), s.enemy().dez.get());
    EXPECT_THAT(s.rows(), testing::HasSubstr(met ? "SPARK was transferred to the keeper's PC!" : "SPARK was transferred to someone's PC!"));
  }
}

TEST(Battle, TheIntroStandsStillUntilTheSilhouettesHaveLanded) {
  Scene s;
  s.game->stack->push(s.battle);
  // Holding the pointer keeps the first row alive, so a later row cannot take its address and pass
  // for it.
  RowPtr first = s.battle->queue.front();
  // Steps are counted by calls, as the time passed in is 0: after 71 the first row is still
  // waiting, and the 72nd moves on.
  for (int step = 1; step <= 71; ++step) s.battle->update(0);
  EXPECT_EQ(s.battle->queue.front(), first);
  s.battle->update(0);
  EXPECT_NE(s.battle->queue.front(), first);
}

}  // namespace gen1
