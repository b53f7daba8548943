// When a battle may be captured, and which records are refused.
#include "gen1/battle/battle_checkpoint.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/bench.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {
namespace {

// One species with two moves, and a trainer with a roster of two. The refusals below rest on what
// is absent: the move NAP, the species FERN, a third move slot and a third opponent.
constexpr const char* CHECKPOINT_DATA = R"(return {
  kivvet = { MOSS = { name = "MOSS", types = {"GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST", learnset = { {level=1,move="TACKLE"}, {level=1,move="FLY"} } } },
  moves = { TACKLE = { id = "TACKLE", pp = 35 }, FLY = { id = "FLY", pp = 15 } },
  trainers = { OPP_BOY = { id = "OPP_BOY", name = "BOY", parties = { { {species="MOSS",level=5}, {species="MOSS",level=6} } } } },
})";

struct Rest : tests::Gen1Bench {
  Ref<BattleState> battle;
  explicit Rest(bool trainer = false) : Gen1Bench(CHECKPOINT_DATA) {
    chance.add({8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8});
    game->save->set("version", "tobrin");
    // The party has four, but the trainer battle is made with 2 and 4, so 1 and 3 are in the party
    // and yet outside that battle.
    for (int i = 0; i < 4; ++i) game->save->child("party").append(Kivvet::make(game->data, "MOSS", 5, chance));
    battle = trainer ? newTrainer(*game, "OPP_BOY", 1, list({2, 4})) : newWild(*game, "MOSS", 5);
    // BattleSafety refuses a battle without an origin. The map has to agree with the overworld's
    // in record(), or validate calls the data inconsistent.
    battle->checkpointOrigin =
        trainer ? table({{"kind", "trainer_encounter"}, {"map", "HILL"}, {"npcId", "boy"}, {"trainerClass", "OPP_BOY"}, {"partyIndex", 1}})
                : table({{"kind", "wild_encounter"}, {"map", "HILL"}});
    // Set by hand, without playing the opening, because inspect refuses a battle that is not at
    // its command menu.
    battle->phase = BattlePhase::Menu;
  }
  // Wraps the captured battle in the form that validate and restore read, with the save and the
  // state of chance beside it. A refused capture throws, so a test cannot go on without a record.
  Value record() {
    auto captured = BattleCheckpoint::capture(*game, *battle);
    if (!captured) throw std::runtime_error(captured.error().message);
    return table({{"save", game->save},
                  {"rng", table({{"hostkit", captured->chance}})},
                  {"runtime", table({{"overworld", table({{"map", "HILL"}})}, {"battle", captured->battle}})}});
  }
};

// A path such as "player.stages.attack": names, and places in lists.
void put(Value at, std::string_view path, const Value& value) {
  // Goes down one name at a time and writes at the last: player.curMoves.1.id passes player,
  // curMoves and 1, then sets id. What comes before the last name must already be a table.
  for (;;) {
    size_t dot = path.find('.');
    std::string_view name = path.substr(0, dot);
    // Just the first digit counts, so places in a list can go no higher than 9.
    Value key = name[0] >= '0' && name[0] <= '9' ? Value(name[0] - '0') : Value(name);
    if (dot == path.npos) {
      // An empty value leaves the field without one, which is how the cases below make something
      // missing.
      at.table()->set(key, value);
      return;
    }
    at = at.table()->get(key);
    path.remove_prefix(dot + 1);
  }
}

}  // namespace

TEST(BattleSafety, OnlyASettledChoiceOfThePlayerIsAMomentToKeep) {
  // An untouched battle has to pass, or the refusals below would prove nothing.
  ASSERT_FALSE(BattleSafety::inspect(*Rest().game, *Rest().battle, {}));
  // Each case spoils one thing. Many share the code battle_phase_busy, so the message shows which
  // check refused. The cases about presentation change one side of a pair, such as shownHP without
  // the real HP. A drainHold of 0 refuses too: that it is set matters, not how large it is.
  const struct {
    std::function<void(BattleState& b, ScriptWork& scripts)> change;
    const char *code, *message;
  } cases[] = {
      {[](BattleState& b, auto&) { b.game.save->set("version", {}); }, "not_in_playthrough", "identified active playthrough"},
      {[](BattleState& b, auto&) { b.kind = "link"; }, "link_battle_unsupported", "Network"},
      {[](BattleState& b, auto&) { b.noCatch = true; }, "battle_variant_unsupported", "battle variant"},
      {[](BattleState& b, auto&) { b.checkpointOrigin = {}; }, "battle_origin_unsupported", "completion path"},
      {[](BattleState&, ScriptWork& scripts) { scripts.running = true; }, "script_busy", "suspended or queued script"},
      {[](BattleState&, ScriptWork& scripts) { scripts.pending = true; }, "script_busy", "suspended or queued script"},
      {[](BattleState& b, auto&) { b.phase = BattlePhase::MoveSelect; }, "battle_phase_busy", "command menu"},
      {[](BattleState& b, auto&) { b.say("Wait!"); }, "battle_phase_busy", "command menu"},
      {[](BattleState& b, auto&) { b.result = "win"; }, "battle_phase_busy", "current battle action"},
      {[](BattleState& b, auto&) { b.fx->introSlide = 1; }, "battle_phase_busy", "current battle action"},
      {[](BattleState& b, auto&) { b.player->mustRecharge = true; }, "battle_phase_busy", "supported player decision"},
      {[](BattleState& b, auto&) { b.player->dez->hp = 0; }, "battle_phase_busy", "supported player decision"},
      {[](BattleState& b, auto&) { b.enemy->shownHP = 1; }, "battle_phase_busy", "presentation"},
      {[](BattleState& b, auto&) { b.enemy->drainHold = 0; }, "battle_phase_busy", "presentation"},
      {[](BattleState& b, auto&) { b.enemy->dez->status = "PSN"; }, "battle_phase_busy", "presentation"},
  };
  for (const auto& one : cases) {
    Rest rest;
    ScriptWork scripts;
    one.change(*rest.battle, scripts);
    auto refusal = BattleSafety::inspect(*rest.game, *rest.battle, scripts);
    ASSERT_TRUE(refusal) << one.message;
    EXPECT_EQ(refusal->code, one.code);
    EXPECT_THAT(refusal->message, testing::HasSubstr(one.message));
  }
}

TEST(BattleCheckpoint, RefusesWhatNoBattleCanHaveWritten) {
  // A complete script origin, with pc counting commands from 1. It is refused because the callback
  // given to validate answers false, whereas the bare kind script_battle is refused for the fields
  // it lacks.
  const Value script = table({{"kind", "script_battle"},
                              {"map", "HILL"},
                              {"script", list({list({"start_battle"})})},
                              {"pc", 1},
                              {"command", "start_battle"},
                              {"battleKind", "wild"},
                              {"wildSpecies", "MOSS"},
                              {"wildLevel", 5}});
  // Some values are wrong by themselves, such as a stage of 2.5 or a level of 101. Others clash
  // with the rest: partyIndex 2 against the origin's 1, or chargingSlot 3 with two moves. Among
  // the participants, 3 is in the party but not in the trainer battle of 2 and 4, which gets a
  // message of its own.
  const struct {
    bool trainer;
    const char* path;
    Value value;
    const char* message;
  } cases[] = {
      {false, "kind", "link", "Battle continuation data is unsupported or inconsistent."},
      {false, "origin.map", "LAKE", "Battle continuation data is unsupported or inconsistent."},
      {false, "rulesetId", "own", "Battle ruleset is unavailable."},
      {false, "origin", script, "Script battle continuation commands are unavailable."},
      {false, "origin.kind", "script_battle", "Script battle continuation data is incomplete or inconsistent."},
      {true, "origin.npcId", {}, "Trainer continuation data is incomplete or inconsistent."},
      {true, "partyIndex", 2, "Trainer continuation data is incomplete or inconsistent."},
      {false, "player.stages.attack", 7, "Player battle state is invalid."},
      {false, "player.stages.attack", 2.5, "Player battle state is invalid."},
      {false, "player.chargingSlot", 3, "Player battle state is invalid."},
      {false, "player.index", 5, "Player battle state is invalid."},
      {false, "player.curMoves.1.id", "NAP", "Player battle state is invalid."},
      {false, "playerPartyIndices", list({1}), "Battle party scope is invalid."},
      {true, "playerPartyIndices", list({4, 3}), "Battle party scope is invalid."},
      {false, "enemyDez.level", 101, "Wild opponent state is invalid."},
      {true, "enemyIndex", 3, "Trainer battle identity or roster is invalid."},
      {true, "enemyParty.2.species", "FERN", "Trainer opponent state is invalid."},
      {false, "participants", {}, "Battle party reference set is missing."},
      {false, "participants", list({2, 2}), "Battle party reference set is missing."},
      {false, "leveledUp", list({5}), "Battle party reference set is missing."},
      {true, "participants", list({3}), "Battle party reference is invalid."},
      {false, "mimicRestores", {}, "Mimic restore state is missing."},
      {false, "mimicRestores", list({table({{"side", "player"}, {"slot", 3}, {"id", "FLY"}})}), "Mimic restore state is invalid."},
  };
  for (const auto& one : cases) {
    Rest rest(one.trainer);
    Value record = rest.record();
    auto fault = [&] { return BattleCheckpoint::validate(*rest.game, record, [](const Value&) { return false; }); };
    // The record has to be accepted before the edit, so that the refusal can come from the edit
    // alone.
    ASSERT_FALSE(fault()) << fault()->message;
    put(record["runtime"]["battle"], one.path, one.value);
    auto refusal = fault();
    ASSERT_TRUE(refusal) << one.path;
    EXPECT_EQ(refusal->message, one.message) << one.path;
  }
}

TEST(BattleCheckpoint, GivesBackTheVeryMoves) {
  Rest rest;
  Gen1Battler& player = *rest.battle->player;
  // charging refers to a slot among the battler's moves; the record keeps it as a number,
  // chargingSlot, and restore has to find the slot again.
  player.charging = player.move(2);
  player.chargeReady = true;
  Value record = rest.record();
  rest.chance.add({8, 8, 8, 8});
  Ref<BattleState> again = BattleCheckpoint::restore(*rest.game, record);
  // Compared with the party's own dez, not with the old battler: the restored one has to be tied
  // to the moves and stats that the party holds.
  EXPECT_EQ(again->player->charging, player.dez->move(2));
  EXPECT_EQ(again->player->curMoves, player.dez->moves);
  EXPECT_EQ(again->player->curStats, player.dez->stats);

  // A slot that is not among the player's moves has no number to be stored under, so capture
  // refuses it.
  auto stranger = make<MoveSlot>();
  player.charging = stranger;
  EXPECT_EQ(BattleCheckpoint::capture(*rest.game, *rest.battle).error().message, "Player move references are inconsistent.");
}

}  // namespace gen1
