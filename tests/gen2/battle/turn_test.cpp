// Whole turns, by the events that they return.
#include <gtest/gtest.h>

#include "gen2/battle/small_rules.hpp"

namespace gen2 {
namespace {

// The numbers in next are handed out from the front. One above the asked limit means that the
// draws are out of step with the test; it fails the test but is still returned.
struct Dice : Random {  // beyond the given numbers the highest: no critical hits, no luck, full damage
  std::deque<int> next;
  int draw(int, int high) override {
    if (next.empty()) return high;
    int given = next.front();
    next.pop_front();
    EXPECT_LE(given, high);
    return given;
  }
  std::string state() const override { return "-"; }
  bool restore(std::string_view) override { return false; }
};

// The events as text: "Moss used TACKLE! | enemy 30 | …", with a side's HP after each change.
std::string told(const BattleEvents& events) {
  std::string all;
  for (const auto& event : events) {
    // An event without text, of none of the kinds below, stays empty and is left out of the
    // result.
    std::string one = event->text.value_or("");
    if (event->kind == "damage" || event->kind == "heal") one = *event->side + " " + std::to_string(*event->hp);
    if (event->kind == "choose-switch" || event->kind == "identity") one = event->kind;
    std::ranges::replace(one, '\n', ' ');
    std::ranges::replace(one, '\v', ' ');
    if (one.ends_with(' ')) one.pop_back();
    if (!one.empty()) all += (all.empty() ? "" : " | ") + one;
  }
  return all;
}

// random points at the fight's own dice, so a Fight must not be copied or moved. The moves get one
// type and accuracy 255, which hits without a draw, before start builds the battle.
struct Fight : SmallRules {
  Dice dice;
  Ref<Battle> b;
  Fight() {
    random = &dice;
    for (const std::string& id : moveIds) {
      game->data->get("moves")[id].table()->set("type", "NORMAL");
      game->data->get("moves")[id].table()->set("accuracyRaw", 255);
    }
  }
  void start(std::initializer_list<Ref<Dez>> own, std::initializer_list<Ref<Dez>> enemies, bool wild = false) {
    b = battle(own, enemies, wild);
    takeEvents(*b);
  }
  // An empty move and an index of 0 leave their fields unset. Zero is free for this because places
  // in the party count from 1.
  std::string turn(std::string_view move, std::string_view kind = "move", int index = 0) {
    auto action = make<Gen2BattleAction>();
    action->kind = kind;
    if (!move.empty()) action->move = move;
    if (index) action->index = index;
    return told(takeTurn(*b, action));
  }
};

}  // namespace

TEST(Turn, AFallenEnemyIsReplacedAndTheWeatherGoesOn) {
  Fight f;
  f.start({f.creature("GULL", 40)}, {f.creature("MOSS", 5), f.creature("PEBBLE", 5, {"SPLASH"})});
  f.b->weather = "rain";
  f.b->weatherTurns = 3;
  EXPECT_EQ(
      f.turn("TACKLE"),
      "Gull used TACKLE! | enemy 0 | Enemy Moss fainted! | Gull gained 67 EXP. Points! | ROY sent out Pebble! | Rain continues to fall.");
  EXPECT_EQ(f.b->enemyIndex, 2);
  EXPECT_EQ(f.turn("", "run"), "No! There's no running from a trainer battle!");  // does not cost the turn
  // From 3 the fought turn leaves 2. Had the refused escape counted as a turn, 1 would be left.
  EXPECT_EQ(f.b->weatherTurns, 2);
}

// When both sides fall at once, the player's choice comes first: the turn stops at choose-switch,
// and the enemy's next creature appears only in the events after forcedReplacement.
TEST(Turn, BothFallAndBothAreReplaced) {
  Fight f;
  f.start({f.creature("GULL", 40, {"SELFDESTRUCT"}), f.creature("GULL", 40)}, {f.creature("MOSS", 5), f.creature("MOSS", 7, {"SPLASH"})});
  EXPECT_EQ(f.turn("SELFDESTRUCT"), "Gull used SELFDESTRUCT! | player 0 | enemy 0 | Enemy Moss fainted! | Gull fainted! | choose-switch");
  EXPECT_TRUE(forcedReplacement(*f.b, "player", 2));
  EXPECT_EQ(told(takeEvents(*f.b)), "Go! Gull! | ROY sent out Moss!");
  // A creature that has fainted gets no share of the next award.
  EXPECT_EQ(f.turn("TACKLE"),
            "Gull used TACKLE! | enemy 0 | Enemy Moss fainted! | Gull gained 96 EXP. Points! | ROY was defeated! | Well done. | "
            "ANA got ¥700 for winning!");
  EXPECT_EQ(f.b->outcome, "win");
}

// Spikes strike the replacement as it enters. The second creature has 1 HP and falls at once, so
// the battle must ask again; the third is there so that a choice remains and the battle is not
// lost.
TEST(Turn, NobodyFightsOnAfterFallingOnSpikes) {
  Fight f;
  f.start({f.creature("MOSS", 5), f.creature("PEBBLE", 5), f.creature("PEBBLE", 5)}, {f.creature("GULL", 40)});
  f.b->spikes->player = true;
  Dez::at(*f.b->party, 2)->hp = 1;
  EXPECT_EQ(f.turn("TACKLE"), "Enemy Gull used TACKLE! | player 0 | Moss fainted! | choose-switch");
  EXPECT_TRUE(forcedReplacement(*f.b, "player", 2));
  EXPECT_EQ(told(takeEvents(*f.b)), "Go! Pebble! | Pebble is hurt by SPIKES! | player 0 | Pebble fainted! | choose-switch");
  EXPECT_TRUE(f.b->pendingSwitch);
}

// The weather comes first, then the trap, and LEFTOVERS only after both. Of 160 HP at most the
// sandstorm takes an eighth, 20, and leaves 5 of 25; the trap takes the rest. If the food came
// earlier, a heal would stand between the two and the creature might live.
TEST(Turn, ItFaintsBeforeItEats) {
  Fight f;
  f.start({f.creature("MOSS", 5, {"SPLASH"})}, {f.creature("PEBBLE", 5, {"SPLASH"})}, true);
  Dez& dez = *f.b->player;
  dez.maxHp = dez.stats->hp = 160;
  dez.hp = 25;
  dez.item = "LEFTOVERS";
  volatileOf(dez).wrapCount = 3;
  f.b->weather = "sandstorm";
  f.b->weatherTurns = 3;
  EXPECT_EQ(
      f.turn("SPLASH"),
      "Moss used SPLASH! | But nothing happened. | Enemy Pebble used SPLASH! | But nothing happened. | The sandstorm rages. | player 5 | "
      "SandstormHitsText Moss Moss | Moss's hurt by the trap! | player 0 | Moss fainted! | You have no more KIVVET!");
  EXPECT_EQ(f.b->outcome, "lose");
}

// The first turn measures a plain PURSUIT, the second the same move against one who leaves. The
// dice give the highest numbers both times, so the two losses can be compared.
TEST(Turn, WhoeverLeavesMayBePursued) {
  Fight f;
  f.start({f.creature("PUDDLE", 40), f.creature("PEBBLE", 40)}, {f.creature("GULL", 30, {"PURSUIT"})});
  int most = f.b->player->maxHp;
  f.turn("TACKLE");
  int once = most - f.b->player->hpLeft();
  f.b->player->hp = most;
  std::string leaving = f.turn("", "switch", 2);
  EXPECT_TRUE(leaving.starts_with("Enemy Gull used PURSUIT! | ")) << leaving;
  EXPECT_TRUE(leaving.ends_with("Go! Pebble!")) << leaving;  // that was the enemy's turn
  // The one who left is read from the party, because b->player is already Pebble. Doubling before
  // the last rounding can differ by 1 from twice the rounded loss.
  EXPECT_NEAR(most - Dez::at(*f.b->party, 1)->hpLeft(), 2 * once, 1);
}

TEST(Turn, EveryMoveGivesBackWhatItBorrowed) {
  Fight f;
  f.start({f.creature("DEZ_132", 20, {"TRANSFORM", "MIMIC"}), f.creature("GULL", 30)}, {f.creature("EMBER", 30, {"TACKLE", "MIMIC"})},
          true);
  Ref<Dez> dez = f.b->player;
  // stats shares the creature's own object and so shows what TRANSFORM writes into it, while
  // before is a copy that stays as it was.
  Ref<Stats> stats = dez->stats;
  Stats before = *stats;
  f.dice.next = {};
  f.turn("MIMIC");  // after the enemy's own move, so that a copy stands in the list it fights with
  f.turn("TRANSFORM");
  EXPECT_EQ(dez->species, "EMBER");
  EXPECT_EQ(stats->attack, f.b->enemy->stats->attack);
  EXPECT_EQ(stats->hp, before.hp);
  // A move learned meanwhile goes to its own list, and stays.
  f.game->data->get("kivvet")["DEZ_132"].table()->set("levelMoves", list({table({{"level", 21}, {"move", "GUST"}})}));
  Ref<Dez> loser = f.creature("EMBER", 100);
  awardExperience(*f.b, *loser);
  EXPECT_GT(dez->level, 20);
  // Still transformed, it fights with the copied moves, so GUST is not found until endBattle has
  // put its own list back.
  EXPECT_FALSE(findMove(*dez, "GUST"));

  endBattle(*f.b, "run");
  EXPECT_TRUE(told(takeEvents(*f.b)).ends_with("identity"));
  EXPECT_EQ(dez->species, "DEZ_132");
  EXPECT_EQ(dez->moveCount(), 3);
  EXPECT_TRUE(findMove(*dez, "TRANSFORM") && findMove(*dez, "MIMIC") && findMove(*dez, "GUST"));
  EXPECT_LT(findMove(*dez, "TRANSFORM")->pp, findMove(*dez, "TRANSFORM")->maxPp);
}

// SKETCH must replace itself in the lasting list, wherever it stands in the list of the fight.
// Here it is moved from place 2 to 3 after MIMIC has borrowed a move; written by place, GUST would
// wipe out TACKLE.
TEST(Turn, ASketchTakesItsOwnPlace) {
  Fight f;
  f.start({f.creature("DEZ_132", 30, {"MIMIC", "SKETCH", "TACKLE"})}, {f.creature("EMBER", 30, {"GUST"})});
  Dez &dez = *f.b->player, &enemy = *f.b->enemy;
  volatileOf(enemy).lastMove = "SPLASH";
  useMove(*f.b, dez, enemy, "MIMIC");
  ASSERT_TRUE(findMove(dez, "SPLASH"));
  const Value sketch = dez.moves->get(2);  // the player reorders the list with which it fights
  dez.moves->set(2, dez.moves->get(3));
  dez.moves->set(3, sketch);
  volatileOf(enemy).lastMove = "GUST";
  useMove(*f.b, dez, enemy, "SKETCH");
  endBattle(*f.b, "run");
  EXPECT_TRUE(findMove(dez, "MIMIC") && findMove(dez, "GUST") && findMove(dez, "TACKLE"));
}

TEST(Turn, DrawsNoMoreAndNoLessThanItMust) {
  Fight f;
  f.random = nullptr;  // every draw is prepared, and one too many is an error
  f.start({f.creature("GULL", 30)}, {f.creature("PUDDLE", 30)});
  f.chance.add({0, 255, 38, 255, 38});  // the enemy's choice; for each side a critical hit and the variation. A sure hit draws nothing
  f.turn("TACKLE");
  EXPECT_EQ(f.chance.left(), 0u);

  // Both hold a QUICK CLAW: the enemy's is rolled first, on the other machine of a link the player's.
  f.b->player->item = f.b->enemy->item = "QUICK_CLAW";
  for (bool mirrored : {false, true}) {
    f.b->mirrored = mirrored;
    // A claw works on 59 and not on 60. Unmirrored, the enemy draws 60 and fails, then the player
    // draws 59 and goes first.
    f.chance.add({60, 59});
    EXPECT_EQ(orderOf(*f.b, "TACKLE", "TACKLE"), mirrored ? "enemy" : "player");
    // One number is enough, for once the first side's claw works the other is not rolled.
    f.chance.add({59});
    EXPECT_EQ(orderOf(*f.b, "TACKLE", "TACKLE"), mirrored ? "player" : "enemy");
  }
  // Nothing is prepared for this call: the late move settles the order before a claw is rolled.
  EXPECT_EQ(orderOf(*f.b, "VITAL_THROW", "TACKLE"), "enemy");
}

TEST(Turn, WhatWasForeseenStrikesWhoeverStandsThere) {
  Fight f;
  f.start({f.creature("DEZ_025", 30, {"FUTURE_SIGHT", "SPLASH"}), f.creature("GULL", 30, {"SPLASH"})},
          {f.creature("PUDDLE", 30, {"SPLASH"})});
  EXPECT_TRUE(f.turn("FUTURE_SIGHT").starts_with("Spark used FUTURE_SIGHT! | ForesawAttackText Spark Enemy Puddle"));
  EXPECT_NE(f.turn("FUTURE_SIGHT").find("ButItFailedText Spark Enemy Puddle"), std::string::npos);  // only one at a time
  std::string third = f.turn("", "switch", 2);
  EXPECT_NE(third.find("BattleText_TargetWasHitByFutureSight Gull Enemy Puddle | enemy "), std::string::npos) << third;
}

TEST(Turn, TheBatonHandsOnWhatWasWon) {
  Fight f;
  f.start({f.creature("GULL", 30, {"BATON_PASS", "ATTACK_UP_2"}), f.creature("MOSS", 30)}, {f.creature("PUDDLE", 30, {"SPLASH"})});
  f.turn("ATTACK_UP_2");
  // v refers to the state of the creature that leaves. After the pass that creature has none, so v
  // must not be used beyond it.
  Volatile& v = volatileOf(*f.b->player);
  v.substitute = 12;
  v.encore = "BATON_PASS";
  v.encoreTurns = 3;
  f.b->spikes->player = true;
  EXPECT_TRUE(f.turn("BATON_PASS").starts_with("Gull used BATON_PASS! | Gull passed the baton! | Go! Moss! | Enemy Puddle"));
  EXPECT_EQ(f.b->playerIndex, 2);
  EXPECT_EQ(f.b->stages->player->attack, 2);
  EXPECT_EQ(f.b->player->volatiles->substitute, 12);
  EXPECT_FALSE(f.b->player->volatiles->encore);
  EXPECT_FALSE(Dez::at(*f.b->party, 1)->volatiles);
}

// A hit in a row is twice as strong as the one before, up to the fifth: 1, 2, 4, 8, 16. The fifth
// must therefore exceed ten times the first, and the sixth starts again from the bottom.
TEST(Turn, ARollGathersWayUntilItMisses) {
  Fight f;
  f.start({f.creature("DEZ_132", 30, {"ROLLOUT"})}, {f.creature("PUDDLE", 60, {"SPLASH"})});
  f.b->enemy->maxHp = f.b->enemy->stats->hp = 999;
  std::vector<int> lost;
  for (int i = 0; i < 6; ++i) {
    f.b->enemy->hp = 999;
    f.turn(i < 5 ? "SPLASH" : "ROLLOUT");  // ROLLOUT continues whatever is chosen
    // The first pass takes two turns: SPLASH does no harm, then ROLLOUT begins. The next four
    // passes continue it, and the last one chooses it anew.
    if (i == 0) f.turn("ROLLOUT");
    lost.push_back(999 - f.b->enemy->hpLeft());
  }
  EXPECT_GT(lost[4], 10 * lost[0]);
  EXPECT_EQ(lost[5], lost[0]);
  // Two uses for six hits: PP is spent when a roll begins, not while it goes on.
  EXPECT_EQ(f.b->player->move(1)->pp, f.b->player->move(1)->maxPp - 2);
}

TEST(Turn, StrangersObeyBadges) {
  struct Row {
    std::initializer_list<int> draws;
    const char* told;
  };
  // The limit is 30 and the creature's level 31, so draws run from 0 to 60. A first draw under 30
  // obeys. After a higher one, a second under 30 uses another move. If both fail, the third is
  // measured against the one level too many: 0 naps, 1 hurts itself, 2 only refuses.
  for (const Row& row : {Row{{29}, "Gull used TACKLE!"},  // below the limit for one badge
                         {{30, 29, 0}, "Gull used SPLASH!"},
                         {{61, 60, 60, 0, 3}, "Gull began to nap!"},  // 61 is drawn again
                         {{60, 60, 1}, "Gull won't obey! | HurtItselfText Gull Gull"},
                         {{60, 60, 2, 2}, "Gull turned away!"}}) {
    Fight f;
    f.game->save->child("player").set("id", 7);
    f.game->save->child("player").set("badges", table({{"R2_BADGE_2", true}}));
    f.start({f.creature("GULL", 31, {"TACKLE", "SPLASH"})}, {f.creature("PUDDLE", 30, {"SPLASH"})});
    f.b->player->otId = 8;
    f.dice.next = {0};  // the enemy's choice
    f.dice.next.insert(f.dice.next.end(), row.draws);
    std::string all = f.turn("TACKLE");
    EXPECT_TRUE(all.starts_with(row.told)) << row.told << ": " << all;
  }
}

// The events of single moves while the other side only splashes. `own`, `other`: states of both sides before it.
TEST(Turn, MovesOneByOne) {
  // told needs to occur only somewhere in the turn. A lambda for before must capture nothing, or
  // it no longer converts to the plain function pointer.
  struct Row {
    const char* move;
    void (*before)(Battle& b);
    const char* told;
  };
  constexpr auto nothing = [](Battle&) {};
  // Gull has 77 HP and Puddle 69. A substitute costs a quarter, 19, and leaves 58, but with just
  // 19 it fails. BELLY_DRUM costs half, 38, so 36 is too little. PAIN_SPLIT shares 10 and 69 as 39
  // for both. The sandstorm takes an eighth, 9, and leaves 68.
  const Row rows[] = {
      {"SUBSTITUTE", nothing, "player 58 | Gull made a SUBSTITUTE!"},
      {"SUBSTITUTE", [](Battle& b) { b.player->hp = 19; }, "But it failed!"},
      {"BELLY_DRUM", [](Battle& b) { b.player->hp = 36; }, "But it failed!"},
      {"REST",
       [](Battle& b) {
         b.player->hp = 10;
         b.player->status = "poison";
       },
       "Gull fell asleep and became healthy! | player 77 | Gull regained health!"},
      {"REST", nothing, "Gull's HP is full!"},
      {"PAIN_SPLIT", [](Battle& b) { b.player->hp = 10; }, "player 39 | enemy 39 | SharedPainText Gull Enemy Puddle"},
      {"COUNTER", nothing, "AttackMissedText Gull Enemy Puddle"},
      {"MIRROR_MOVE", nothing, "But it failed!"},
      {"DREAM_EATER", nothing, "Gull's attack missed!"},
      {"FLY", nothing, "Gull flew up high!"},
      {"SANDSTORM", nothing, "The sandstorm rages. | player 68 | SandstormHitsText Gull Gull"},
      {"MEAN_LOOK", nothing, "Enemy Puddle can't escape now!"},
      {"TELEPORT", [](Battle& b) { volatileOf(*b.enemy).trapsTarget = true; }, "But it failed!"},
      {"ROAR", nothing, "Enemy Puddle fled in fear!"},
      {"FISSURE", [](Battle& b) { b.enemy->level = 31; }, "It doesn't affect Enemy Puddle!"},
      {"SKETCH", nothing, "It didn't affect Enemy Puddle!"},
      {"PSYCH_UP", nothing, "But it failed!"},
      {"CONVERSION", nothing, "Gull used CONVERSION! | Enemy Puddle used SPLASH!"},
      {"HEAL_BELL",
       [](Battle& b) {
         b.player->status = "toxic";
         b.player->toxicCounter = 1;
       },
       "BellChimedText Gull Gull"},
      {"TOXIC", [](Battle& b) { volatileOf(*b.enemy).substitute = 5; }, "DidntAffect1Text Enemy Puddle Enemy Puddle"},
      {"SAFEGUARD", nothing, "Gull's covered by a veil!"},
      {"MAGNITUDE", [](Battle& b) { volatileOf(*b.enemy).protect = true; }, "Magnitude 10!"},
  };
  for (const Row& row : rows) {
    Fight f;
    f.start({f.creature("GULL", 30, {row.move})}, {f.creature("PUDDLE", 30, {"SPLASH"})}, true);
    f.b->enemy->maxHp = f.b->enemy->stats->hp = 69;
    f.b->enemy->hp = 69;
    row.before(*f.b);
    std::string all = f.turn(row.move);
    EXPECT_NE(all.find(row.told), all.npos) << row.move << ": " << all;
  }
}

// --- mods

TEST(Turn, ModsWrapWhatTheProgramBrings) {
  Fight f;
  // As the loader does it: the built-in handlers can be called.
  Table& merged = f.game->data->child("gen2MoveEffects");
  registerMoveEffectsInto(f.game->data, [&](std::string_view id, const Value& record) { merged.set(id, record); });
  EXPECT_EQ(merged.get("EFFECT_NORMAL_HIT")["kind"], "full");
  EXPECT_EQ(merged.get("EFFECT_THUNDER")["status"], "paralyze");
  // Taken before the record is replaced; looked up later inside the handler, it would be the
  // handler itself.
  Value own = merged.get("EFFECT_SPLASH")["run"];
  merged.set("EFFECT_SPLASH", table({{"kind", "primary"}, {"run", function([own](Args a) {
                                                             own.function()->call(a);
                                                             // The first three arguments pass on unchanged and 7
                                                             // is the damage: 50 HP become 43.
                                                             const Value hurt[] = {a[0], a[1], a[2], 7};
                                                             return a[0]["dealDamage"].function()->call(hurt);
                                                           })}}));
  f.game->runtime.wrap(
      events::Hook::BattleDamage,
      [](events::Next next, Args a) {
        // The request is changed in place before next runs, so the built-in works with power 0.
        // TACKLE then takes nothing, and its event repeats the 43 left by the turn before.
        a[0]["opts"].as<DamageRequest>()->power = 0;  // an argument that the built-in reads
        return next(a);
      },
      "mod");
  f.start({f.creature("GULL", 30, {"SPLASH", "TACKLE"})}, {f.creature("PUDDLE", 30, {"SPLASH"})});
  f.b->enemy->hp = 50;
  EXPECT_TRUE(f.turn("SPLASH").starts_with("Gull used SPLASH! | But nothing happened. | enemy 43"));
  EXPECT_TRUE(f.turn("TACKLE").starts_with("Gull used TACKLE! | enemy 43"));
}

}  // namespace gen2
