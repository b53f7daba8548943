// The end of a turn.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/types.hpp"

using namespace gen3;
using base::Args;
using base::list;
using base::Results;
using base::ScriptedRandom;
using base::table;
using base::Value;
using tests::BattleFixture;

namespace {

// Tests put the battlers into a state, call end() and compare the text it returns. 160 divides
// evenly by 8 and 16, so an eighth shows as 20 and a sixteenth as 10. The state points to draws,
// so the destructor drops it in its body, which runs before the members are destroyed.
struct Evening : BattleFixture {  // two plain battlers with 160 HP each; the player's is faster
  Evening() : BattleFixture("brakken") {
    for (int position : {0, 1}) {
      Gen3Battler& who = at(position);
      who.dez->hp = who.dez->maxHp = 160;
      // 60 against 59 leaves no tie, so an evening needs no coin for the order; EqualsTossOneCoin
      // sets both to 60 to get one.
      who.dez->speed = 60 - position;
      who.ability = NO_ABILITY;
      who.type1 = Type::NORMAL;
      who.type2.reset();
    }
    st->rng = &draws;
  }
  ~Evening() { st->drop(); }

  // "phase: what was said" for each step, and the HP that both have lost.
  std::string end() {
    // The HP must be read before collectResiduals, which not only lists the steps but already
    // applies their losses and gains.
    const int before[] = {Adapter::hp(&at(0)), Adapter::hp(&at(1))};
    std::string told;
    for (const ResidualStep& step : collectResiduals(adapter)) {
      told += std::string(step.phase) + ":";
      // Cuts the prefix up to the first underscore, so "a_PIANO" becomes "PIANO". Without an
      // underscore, find gives npos, npos + 1 wraps to 0, and the whole text stays.
      for (const std::string& text : step.texts) told += " " + text.substr(text.find('_') + 1);
      told += "; ";
    }
    // A loss is positive and a gain negative: "-80 45" means that battler 0 gained 80 and battler
    // 1 lost 45.
    for (int position : {0, 1}) told += std::to_string(before[position] - Adapter::hp(&at(position))) + (position ? "" : " ");
    return told;
  }

  ScriptedRandom draws;
  Adapter adapter{*st};
};

}  // namespace

TEST(TurnEnd, BadPoisonGrowsUntilItCannot) {
  Evening evening;
  evening.at(1).status = "TOX";
  for (int turn = 1; turn <= 17; ++turn) {
    // Refilled each turn, since the growing losses 10 + 20 + 30 + 40 + 50 would leave just 10 HP
    // after five turns. Even the largest loss, 15 sixteenths or 150, leaves him standing, so no
    // faint mixes into the text.
    evening.at(1).dez->hp = 160;
    EXPECT_EQ(evening.end(), "status_chip: KVVTHURTBYPOISON; 0 " + std::to_string(10 * std::min(turn, 15)));
  }
}

TEST(TurnEnd, WhoeverFallsHasNothingMoreToBear) {
  Evening evening;
  Gen3Battler& who = evening.at(0);
  who.status = "BRN";
  who.expCursed = true;
  who.expPerishTurns = 3;
  who.dez->hp = 5;
  // The burn would cost 160 / 8 = 20, but only the 5 HP that are left are counted as lost. Curse
  // and perish count would come later in the evening and must not show for someone who has fallen.
  EXPECT_EQ(evening.end(), "status_chip: KVVTHURTBYBURN ATTACKERFAINTED; 5 0");
  EXPECT_EQ(std::ranges::count(evening.adapter.events, BattleEvent::Kind::Faint, &BattleEvent::kind), 1);
  // A second evening must neither hurt him again nor announce the faint once more.
  EXPECT_EQ(evening.end(), "0 0");
}

TEST(TurnEnd, WhatHasBeenCounting) {
  Evening evening;
  Gen3Battler &own = evening.at(0), &foe = evening.at(1);
  own.expSeeded = true;
  own.expSeedSource = Ref<Gen3Battler>(&foe);
  // Liquid Ooze counts for the one who is drained, not for the one who drinks: here the foe has it
  // and still gains HP.
  foe.ability = LIQUID_OOZE;
  foe.expTrapTurns = 2;
  foe.expTrapMove = 20;
  foe.dez->hp = 100;
  // A count of 1 runs out this very evening, on whichever side it stands.
  evening.st->playerSide->expReflectTurns = evening.st->enemySide->expSafeguardTurns = 1;
  evening.st->weather = "SANDSTORM";
  evening.st->weatherTurns = 2;
  own.type1 = Type::ROCK;
  // The foe goes from 100 to 90 by the sand, to 110 by the seed and back to 100 by the trap, hence
  // 0. The player's battler, being ROCK, is spared by the sand and loses just the 20 of the seed.
  EXPECT_EQ(evening.end(),
            "reflect: KVVTSXWOREOFF; safeguard: KVVTSAFEGUARDEXPIRED; weather_continue: SANDSTORMRAGES KVVTBUFFETEDBYSANDSTORM; "
            "leech_seed: KVVTSAPPEDBYLEECHSEED; partial_trap_chip: KVVTHURTBY; 20 0");
  // Both counts of 2 now run out, and on that evening sand and trap no longer hurt, so the foe
  // keeps its full 20 from the seed.
  EXPECT_EQ(evening.end(),
            "weather_continue: SANDSTORMSUBSIDED; leech_seed: KVVTSAPPEDBYLEECHSEED; partial_trap_chip: KVVTFREEDFROM; 20 -20");
  EXPECT_FALSE(foe.expTrapTurns || evening.st->playerSide->expReflectTurns);
  // Now the drained one has the ability, so the 20 HP that would heal the foe hurt it instead.
  own.ability = LIQUID_OOZE;
  EXPECT_EQ(evening.end(), "leech_seed: ITSUCKEDLIQUIDOOZE; 20 20");
}

TEST(TurnEnd, FourEveningsAndNoMore) {
  Evening evening;
  evening.at(1).expPerishTurns = 3;
  // With a count of 3 the text comes three times without loss; the fourth evening, at 0, takes all
  // 160 HP at once.
  for (int turn = 0; turn < 3; ++turn) EXPECT_EQ(evening.end(), "perish_song: KVVTPERISHCOUNTFELL; 0 0");
  EXPECT_EQ(evening.end(), "perish_song: KVVTPERISHCOUNTFELL ATTACKERFAINTED; 0 160");
}

TEST(TurnEnd, WhatWasSentAheadArrives) {
  Evening evening;
  evening.st->playerSide->tokens->append(table({{"id", "EXP_WISH"}, {"turns", 2}, {"wisher", "HOPE"}}));
  evening.st->enemySide->tokens->append(
      table({{"id", "EXP_FUTURE_SIGHT"}, {"turns", 2}, {"moveId", 248}, {"damage", 50}, {"attackerSide", "player"}}));
  evening.at(0).dez->hp = 60;
  // With 2 turns to go, the first evening passes in silence and without a draw; the script is
  // filled after it.
  EXPECT_EQ(evening.end(), "0 0");
  evening.draws.add({1, 90});  // it hits; 90 percent of its damage
  // The wish gives half of 160, from 60 to 140, hence -80. The attack does 50 * 90 / 100 = 45.
  EXPECT_EQ(evening.end(), "wish: KVVTWISHCAMETRUE KVVTREGAINEDHEALTH; future_sight: KVVTTOOKATTACK; -80 45");
  // None of the three counts can be negative, so a sum of 0 means that both draws were used and
  // both token lists are empty again.
  EXPECT_EQ(evening.draws.left() + evening.st->playerSide->tokens->length() + evening.st->enemySide->tokens->length(), 0u);
}

TEST(TurnEnd, EqualsTossOneCoin) {
  Evening evening;
  evening.at(1).dez->speed = 60;
  evening.at(0).status = evening.at(1).status = "PSN";
  evening.st->weather = "HAIL";
  for (int coin : {0, 1}) {
    // A single draw is scripted for the whole evening: the order it settles must serve the hail as
    // well as both poison steps.
    evening.draws.add({coin});
    std::vector<ResidualStep> steps = collectResiduals(evening.adapter);
    ASSERT_EQ(steps.size(), 3u);
    EXPECT_EQ(steps[1].battler, coin);
    EXPECT_EQ(steps[0].events[2].kind, BattleEvent::Kind::Msg);
    // Inside the weather step the hail strikes in the same order in which the poison steps follow.
    EXPECT_EQ(steps[0].events[3].battler, coin);
  }
}

TEST(TurnEnd, ModsSayWhomItCosts) {
  Evening evening;
  int asked = 0;
  Value seen;
  evening.game->runtime.wrap(
      events::Hook::BattleFieldResidual,
      [&](events::Next, Args a) {
        ++asked;
        seen = a[0];
        return Results(
            Value(list({table({{"side", "enemy"}, {"amount", 999}, {"message", "a_PIANO"}}),
                        table({{"side", "player"}, {"amount", 7}, {"battlerId", 1}}), table({{"side", "player"}, {"amount", 0.5}}),
                        table({{"side", "player"}, {"amount", 7}, {"battler", 0}})})));
      },
      "test");
  evening.st->turn = 1;
  // The 999 is cut to the 160 HP that the foe has. Of the player's rows, just one of the two 7s
  // reaches battler 0, and half a point costs nothing.
  EXPECT_EQ(evening.end(), "field_residual: PIANO ATTACKERFAINTED; 7 160");
  EXPECT_EQ(seen["battlers"]["player"]["types"][1], "NORMAL");
  // The same list can be read by side name and by position.
  EXPECT_EQ(seen["battlers"][1]["side"], "enemy");
  // The foe is raised again, HP and flag both, so that the silence of the next evening comes from
  // the hook not being asked rather than from a fallen battler.
  evening.at(1).dez->hp = 160;
  evening.at(1).fainted = false;
  EXPECT_EQ(evening.end(), "0 0");
  EXPECT_EQ(asked, 1) << "once a turn";
}
