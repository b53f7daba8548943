// Players of generations 1 and 2 fight each other, each on a machine of their own.
#include "link/match.hpp"

#include <gtest/gtest.h>

#include "base/json.hpp"
#include "gallery.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen2/bench.hpp"
#include "gen2/creatures/dez.hpp"
#include "link/cross_generation_battle.hpp"
#include "link/match_texts.hpp"
#include "practice/imported.hpp"

namespace links {
namespace {

// Members are initialised in the order of their declaration, so first and second must stay above
// one and two, which read from them.
struct Editions {
  practice::Imported first{"tobrin"}, second{"ostrel"};
  Value one = Ref<Table>(first.data.tables());
  Ref<Table> two = second.gen2Dataset();
  tests::Gen2Bench bench{"{}"};
  NeutralTable common;

  // The rows must be in the bench's game before the common table is built, because it is built
  // from that game's data. Parties of generation 1 are held to the same table.
  Editions() {
    for (const auto& [name, rows] : *two) bench.game->data->set(name, rows);
    common = *NeutralTable::build(OldRules::of(Value(bench.game->data), 2));
  }
  static std::vector<std::string> speciesOf(const Value& data) {
    std::vector<std::string> ids;
    for (const auto& [id, row] : *data["kivvet"].table())
      if (row["dex"].isNumber()) ids.emplace_back(id.text());
    return ids;
  }
  std::vector<std::string> movesOf(const Value& data, const char* constants) {
    std::vector<std::string> ids;
    // A number stays only if this edition has a row for its move and the common table does not ban
    // it. Both generations therefore bring only moves that a shared match can play.
    for (int number = 1; number <= 251; ++number)
      if (const Value id = data[constants]["moveOrder"][number]; !data["moves"][id.text()].isNone() && !common.isIllegal(number))
        if (!(id == "STRUGGLE")) ids.emplace_back(id.text());
    return ids;
  }
  // The order of the draws is part of what a seed means. Generation 1 draws level, species and
  // then moves; generation 2 draws its moves before the species, because make takes them in its
  // options.
  Ref<Table> party(int generation, Random& random) {
    const Value data = generation == 1 ? one : Value(bench.game->data);
    const auto species = speciesOf(data), moves = movesOf(data, generation == 1 ? "constants" : "gen2Constants");
    auto any = [&](const std::vector<std::string>& from) { return from[size_t(random.draw(0, int(from.size()) - 1))]; };
    auto party = list();
    for (int i = 0; i < 4; ++i) {
      const int level = random.draw(20, 60);
      if (generation == 1) {
        auto dez = gen1::Kivvet::make(data, any(species), level, random);
        dez->moves = list();
        for (int m = 0; m < 4; ++m) dez->moves->append(gen1::Kivvet::newMove(data, any(moves)));
        party->append(dez);
      } else {
        gen2::Dez::Options options;
        options.random = &random;
        options.moves = list();
        for (int m = 0; m < 4; ++m) options.moves->append(gen2::Dez::newMove(data, any(moves)));
        party->append(gen2::Dez::make(*bench.game, any(species), level, options));
      }
    }
    return party;
  }
};

// Built on the first call and shared from then on, so the editions are loaded once for all tests
// that ask.
Editions& editions() {
  static Editions all;
  return all;
}

const NeutralTable& common() { return editions().common; }

TEST(NeutralTable, OlderMovesInTheNumbersOfTheThirdGeneration) {
  struct Case {
    int generation, number;
    OldMove move;
    NeutralTable::Move row;
  };
  // A row holds power, type, accuracy, pp, effect, chance, target, priority and flags. Move 92
  // keeps its 85 and 10, while POISON becomes 3 and its effect 33. The effect's name alone does
  // not decide: 68 and 98 share one, yet 68 gets effect 89 with priority -1 and 98 gets effect 0
  // with priority 1. That is why mapMove needs the number as well.
  const Case cases[] = {{1, 92, {"POISON_EFFECT", "POISON", 0, 85, 10}, {0, 3, 85, 10, 33, 0, 0, 0, 18}},
                        {1, 20, {"TRAPPING_EFFECT", "NORMAL", 15, 75, 20}, {15, 0, 75, 20, 42, 100, 0, 0, 18}},
                        {1, 68, {"NO_ADDITIONAL_EFFECT", "FIGHTING", 1, 100, 20}, {1, 1, 100, 20, 89, 0, 1, -1, 2}},
                        {1, 98, {"NO_ADDITIONAL_EFFECT", "NORMAL", 40, 100, 30}, {40, 0, 100, 30, 0, 0, 0, 1, 18}},
                        {2, 182, {"EFFECT_PROTECT", "NORMAL", 0, 100, 10}, {0, 0, 100, 10, 111, 0, 16, 2, 0}},
                        {2, 191, {"EFFECT_SPIKES", "GROUND", 0, 100, 20}, {0, 4, 100, 20, 112, 0, 64, 0, 0}},
                        {2, 161, {"EFFECT_TRI_ATTACK", "NORMAL", 80, 100, 10, 20}, {80, 0, 100, 10, 36, 20, 0, 0, 18}},
                        {2, 233, {"EFFECT_ALWAYS_HIT", "FIGHTING", 70, 100, 10}, {70, 1, 100, 10, 17, 0, 0, -1, 18}},
                        {2, 174, {"EFFECT_CURSE", "CURSE_TYPE", 0, 0, 10}, {0, 9, 0, 10, 109, 0, 16, 0, 0}}};
  for (const Case& c : cases) EXPECT_EQ(*NeutralTable::mapMove(c.generation, c.number, c.move), c.row) << c.number;
  // Two different refusals: one for an effect that is known but cannot be carried over, one for a
  // name that the mapping does not know at all.
  EXPECT_EQ(NeutralTable::mapMove(1, 5, {"SPEED_UP1_EFFECT"}).error(), "unsupported_effect SPEED_UP1_EFFECT");
  EXPECT_EQ(NeutralTable::mapMove(1, 5, {"OF_A_MOD"}).error(), "unknown_effect OF_A_MOD");

  OldRules rules = OldRules::of(editions().one, 1);
  // This list counts from 0, so index 96 is move 97. One unsupported move does not fail the build:
  // it is marked illegal and still fills its row, so the moves after it keep their numbers.
  rules.moves[96] = {"SPEED_UP1_EFFECT", "PSYCHIC_TYPE", 0, 100, 30};
  const NeutralTable built = *NeutralTable::build(rules);
  EXPECT_TRUE(built.isIllegal(97));
  EXPECT_EQ(built.move(97), (NeutralTable::Move{0, 14, 0, 1, 0, 0, 0, 0, 0}));
  EXPECT_EQ(built.move(92)[NeutralTable::EFFECT], 33);  // practice editions use the usual move numbers
}

TEST(NeutralTable, AStrangersTableIsReadOrRefused) {
  const std::string text = *Json::encode(common().packed());
  EXPECT_LT(text.size(), 16384 - 30);
  EXPECT_EQ(*NeutralTable::read(*Json::decode(text), 2), common());
  // The text is decoded afresh each time, so one spoiled value never reaches the next check. An
  // empty word means that the table was accepted.
  auto refusal = [&](const std::function<void(Table&)>& spoil, int generation = 2) {
    const Value table = *Json::decode(text);
    spoil(*table.table());
    const auto read = NeutralTable::read(table, generation);
    return read ? std::string() : read.error();
  };
  auto cell = [&](const char* rows, int column, Value value) {
    return refusal([&](Table& t) { t.get(rows)[7].table()->set(column, value); });
  };
  // Each value but the last breaks the rule of its column: accuracy ends at 100, pp may not be 0,
  // and a tenth column makes the row too long. Type 9 passes, as it is what CURSE_TYPE maps to.
  const std::pair<int, std::pair<Value, const char*>> moves[] = {{1, {1.5, "bad_power"}},
                                                                 {2, {18, "bad_type"}},
                                                                 {3, {101, "bad_accuracy"}},
                                                                 {4, {0, "bad_pp"}},
                                                                 {5, {213, "bad_effect"}},
                                                                 {6, {"1", "bad_chance"}},
                                                                 {7, {2, "bad_target"}},
                                                                 {8, {-7, "bad_priority"}},
                                                                 {9, {64, "bad_flags"}},
                                                                 {10, {0, "bad_move_row"}},
                                                                 {2, {9, ""}}};
  for (const auto& [column, expected] : moves) EXPECT_EQ(cell("moves", column, expected.first), expected.second);
  EXPECT_EQ(cell("species", 3, 0), "bad_base_stat");
  EXPECT_EQ(cell("species", 1, Value()), "bad_species_row");
  // Two things are changed at once, and the word shows that unknown keys are reported ahead of a
  // different v.
  EXPECT_EQ(refusal([](Table& t) { t.set("more", 1), t.set("v", 9); }), "unknown_key");
  EXPECT_EQ(refusal([](Table& t) { t.set("gen", 1); }), "gen_mismatch");
  // Here the reader expects generation 1 too, so gen fits, but the limits in the table are still
  // those of generation 2.
  EXPECT_EQ(refusal([](Table& t) { t.set("gen", 1); }, 1), "bad_limits");
  EXPECT_EQ(refusal([](Table& t) { t.set("illegal", list({3, 3})); }), "bad_illegal");
  EXPECT_EQ(refusal([](Table& t) { t.set("illegal", table()); }), "");
  EXPECT_EQ(refusal([](Table& t) { t.set("moves", 7); }), "bad_move_count");
}

TEST(MatchWire, WhatAStrangerSaysFitsOrIsRefused) {
  const char* dez =
      R"({"species":7,"level":50,"hp":9,"maxHp":100,"atk":60,"def":60,"spAtk":60,"spDef":60,"speed":60,"moves":[{"id":1,"pp":5}]})";
  // Decoding the value inside brackets lets bare numbers and strings take the same path as tables;
  // lists count from 1, so spoiled[1] is the value itself.
  auto party = [&](const char* field, const char* value) {
    const Value record = *Json::decode(dez), spoiled = *Json::decode(std::string("[") + value + "]");
    record.table()->set(field, spoiled[1]);
    const auto read = wire::readParty(table({{"type", "g3u_party"}, {"records", list({record})}}), common());
    return read ? std::string() : read.error();
  };
  struct Case {
    const char *field, *value, *word;
  };
  // A word names the record, counted from 1, and then the field, though too large a maxHp is
  // reported as hp. Nicknames are measured in characters, not bytes: ten umlauts take 20 bytes in
  // UTF-8 and pass, while ELEVEN LONG has eleven characters and is refused.
  const Case records[] = {{"level", "50", ""},
                          {"species", "252", "record_1:species"},
                          {"hp", "0", "record_1:hp"},
                          {"maxHp", "363", "record_1:hp"},
                          {"atk", "308", "record_1:stat_atk"},
                          {"moves", "{}", "record_1:moves"},
                          {"moves", R"([{"id":1,"pp":5},{"id":1,"pp":5}])", "record_1:move_id"},
                          {"moves", R"([{"id":1,"pp":65}])", "record_1:pp"},
                          {"moves", R"([{"id":1,"pp":1,"ppUps":4}])", "record_1:pp_ups"},
                          {"nickname", "\"ÄÄÄÄÄÄÄÄÄÄ\"", ""},
                          {"nickname", "\"ELEVEN LONG\"", "record_1:nickname"},
                          {"gender", "3", "record_1:gender"},
                          {"ivs", R"({"hp":32})", "record_1:ivs"},
                          {"ivs", R"({"hp":3})", ""},
                          {"item", "1", "record_1:record_shape"}};
  for (const Case& c : records) EXPECT_EQ(party(c.field, c.value), c.word) << c.field << c.value;

  auto action = [](const char* text) {
    const auto read = wire::readAction(*Json::decode(text));
    return read ? std::string() : read.error();
  };
  // The kind decides which keys may appear: a move brings a slot and a switch an index, so an
  // index on a move is an unknown key. Slot 0 is accepted, but turn 0 is not.
  const std::pair<const char*, const char*> actions[] = {
      {R"({"type":"g3u_action","seat":1,"turn":4096,"kind":"move","slot":0})", ""},
      {R"({"type":"g3u_action","turn":0,"kind":"forfeit"})", "turn"},
      {R"({"type":"g3u_action","turn":1,"kind":"move","slot":5})", "slot"},
      {R"({"type":"g3u_action","turn":1,"kind":"move","slot":1,"index":1})", "unknown_key"},
      {R"({"type":"g3u_action","turn":1,"kind":"switch","index":7})", "index"},
      {R"({"type":"g3u_action","turn":1,"kind":"run"})", "kind"}};
  for (const auto& [text, word] : actions) EXPECT_EQ(action(text), word) << text;
  // Digests are put into lower case on reading, so the case a machine writes them in makes no
  // difference when they are compared.
  EXPECT_EQ(wire::readHash(*Json::decode(R"({"type":"g3u_hash","turn":0,"hash":"0123ABCD"})"))->hash, "0123abcd");
  EXPECT_EQ(wire::readHash(*Json::decode(R"({"type":"g3u_hash","turn":0,"hash":"0123ABC"})")).error(), "hash");
  EXPECT_EQ(wire::readBye(*Json::decode(R"({"type":"g3u_bye","why":"Desync"})")).error(), "why");
}

TEST(Match, AsksForWhatItNeedsAndTakesNothingElse) {
  const MatchDez dez{.species = 7,
                     .level = 50,
                     .hp = 100,
                     .maxHp = 100,
                     .attack = 60,
                     .defense = 60,
                     .spAtk = 60,
                     .spDef = 60,
                     .speed = 60,
                     .moves = {{1, 5}},
                     .nickname = "A"};
  MatchDez fallen = dez;
  fallen.hp = 0;
  Match match(common(), {.seed = 5, .parties = {{{fallen, dez, dez}, {dez}}}});
  EXPECT_EQ(match.submit({}).error(), "g3u match is not choosing actions");
  EXPECT_TRUE(match.legalActions(0).empty());
  const Match::Events begun = *match.start();
  ASSERT_GE(begun.size(), 2u);
  // The first creature of seat 0 has no hp, so start passes over it and sends out the second.
  // Indexes count from 1.
  EXPECT_EQ(begun[0].index, 2);
  EXPECT_EQ(begun[1].seat, 1);
  EXPECT_EQ(match.hash(0).size(), 8u);
  EXPECT_EQ(match.start().error(), "g3u match already started");
  EXPECT_EQ(match.replace({1, 1}).error(), "g3u match is not waiting for a replacement");
  const MatchAction hit{MatchAction::Move, 1}, change{MatchAction::Switch, 3};
  // Seat 1 has a single creature and cannot switch to 3. One bad action refuses the pair and
  // leaves the turn at 0, so the next submit can still play it.
  EXPECT_EQ(match.submit({hit, change}).error(), "g3u illegal action from seat 1");
  EXPECT_EQ(match.turn(), 0);
  ASSERT_TRUE(match.submit({change, hit}));
  EXPECT_EQ(match.active(0), 3);
  ASSERT_TRUE(match.submit({hit, {MatchAction::Forfeit}}));
  EXPECT_EQ(match.outcome()->winner, 0);
  EXPECT_EQ(match.outcome()->why, "forfeit");
  EXPECT_FALSE(match.hash(2).empty());
}

TEST(Match, WhoeverFallsOnThornsIsTold) {
  // 112 is what EFFECT_SPIKES maps to in the cases above. The position found counts from 0 and
  // move numbers from 1, hence the one added to it below.
  const auto spikes = std::ranges::find(common().moves, 112, [](const auto& row) { return row[NeutralTable::EFFECT]; });
  const MatchDez dez{.species = 1, .level = 50, .hp = 100, .maxHp = 100, .moves = {{int(spikes - common().moves.begin()) + 1, 20}}};
  MatchDez weak = dez;
  weak.hp = 1;
  Match match(common(), {.seed = 5, .parties = {{{dez}, {dez, weak, dez}}}});
  const MatchAction thorns{MatchAction::Move, 1};
  ASSERT_TRUE(match.start() && match.submit({thorns, thorns}));
  // Both sides have thorns after the first turn, so the creature with 1 hp falls as it comes in,
  // and seat 1 must send another.
  const auto told = match.submit({thorns, {MatchAction::Switch, 2}});
  ASSERT_TRUE(told && match.needsReplacement(1));
  std::string what;
  for (const MatchEvent& event : *told)
    if (event.kind == MatchEvent::Faint || event.name == "STRINGID_ATTACKERFAINTED") what += std::to_string(event.seat) + event.name + " ";
  // The faint comes first, with seat 1 and no name, and leaves just the number; the text follows
  // as an event of seat 0.
  EXPECT_EQ(what, "1 0STRINGID_ATTACKERFAINTED ");
}

// BATTLES=20000 plays that many.
TEST(XGen, BothMachinesComeToTheSameEnd) {
  Editions& data = editions();
  const char* asked = std::getenv("BATTLES");
  const int battles = asked ? std::atoi(asked) : 60;
  std::map<std::string, int> results, unsaid;
  for (int seed = 1; seed <= battles; ++seed) {
    SCOPED_TRACE(seed);
    SeededRandom random{uint64_t(seed)};
    const auto link = gallery(uint32_t(seed));
    const bool swapped = seed % 2;  // either player can be the host
    XGen old(link[swapped], {1, data.one, data.party(1, random)}),
        young(link[!swapped], {2, Value(data.bench.game->data), data.party(2, random)});
    MatchTexts words(*data.bench.game, 2);
    for (int frame = 0; frame < 20000 && (old.result().empty() || young.result().empty()); ++frame)
      for (XGen* machine : {&old, &young}) {
        for (const MatchEvent& event : machine->update(frame / 60.0)) {
          // Missing texts are gathered by name across the battles and reported once each, with
          // their count, at the end.
          if (event.kind == MatchEvent::Msg && !MatchTexts::knows(event.name)) ++unsaid[event.name];
          EXPECT_EQ(words.line(event, *machine->match(), machine->seat()).find_first_of("{}?"), std::string::npos) << event.name;
        }
        std::vector<MatchAction> choices = machine->choices();
        // Forfeit is left out while there is anything else to choose, otherwise random picks would
        // cut battles short. This relies on its being the last choice in the list.
        if (choices.size() > 1 && choices.back().kind == MatchAction::Forfeit) choices.pop_back();
        // A draw of 0 lets the frame pass without a choice, so the machines do not always answer
        // at once and either may have to wait.
        if (!choices.empty() && random.draw(0, 2)) machine->choose(choices[size_t(random.draw(0, int(choices.size()) - 1))]);
      }
    // Made without a party and only after the battle is over, so it has to rebuild everything from
    // link[2]. Seeds divisible by 3 give it the data of generation 2, the others that of
    // generation 1.
    XGen eve(link[2], {seed % 3 ? 1 : 2, seed % 3 ? data.one : Value(data.bench.game->data)});  // the spectator joins late
    for (int frame = 0; frame < 20000 && eve.result().empty(); ++frame) eve.update(frame / 60.0);
    // The spectator sees the battle from the side of link[0], which belongs to young when the seed
    // is odd.
    EXPECT_EQ(eve.result(), (swapped ? young : old).result()) << eve.why();
    ASSERT_EQ(old.why() + young.why(), "");
    ASSERT_FALSE(old.result().empty() || young.result().empty());
    EXPECT_EQ(young.result(), old.result() == "win" ? "lose" : old.result() == "lose" ? "win" : "draw");
    ++results[old.result()];
  }
  EXPECT_GT(results["win"] * results["lose"], 0);
  for (const auto& [key, times] : unsaid) ADD_FAILURE() << "nobody has words for " << key << " (" << times << ")";
}

TEST(XGen, AnotherDigestOrAnImpossibleChoiceEndsItForBoth) {
  Editions& data = editions();
  struct Case {
    Ref<Table> said;
    const char* why;
  };
  // In order: a digest for turn 0 that differs from the honest one, a switch to 6 in a party of
  // four, a forfeit for turn 2 while turn 1 is being chosen, and a goodbye whose reason is taken
  // over.
  for (const Case& c : {Case{wire::hash(0, "00000000"), "desync"}, Case{wire::action(1, {MatchAction::Switch, 6}), "illegal"},
                        Case{wire::action(2, {MatchAction::Forfeit}), "illegal"}, Case{wire::bye("desync"), "desync"}}) {
    SeededRandom random(9);
    auto link = Link::pair();
    XGen honest(link[0], {2, Value(data.bench.game->data), data.party(2, random)});
    honest.update(0);
    // The honest machine's table is taken off the link and none is sent back; a party that fits
    // the common table is enough to start the match.
    link[1]->take("g3u_table");
    link[1]->send(wire::party(matchParty(*data.party(1, random), data.one, common())));
    honest.update(0);
    ASSERT_TRUE(honest.match());
    link[1]->send(c.said);
    // Time stays at 0, so no limit can run out and only the message can have ended the match.
    for (int i = 0; i < 3; ++i) honest.update(0);
    EXPECT_EQ(honest.result(), "draw");
    EXPECT_EQ(honest.why(), c.why);
  }
}

TEST(XGen, WhoSaysNothingForFiveMinutesLoses) {
  Editions& data = editions();
  SeededRandom random(4);
  auto link = Link::pair();
  XGen quick(link[0], {1, data.one, data.party(1, random)}), slow(link[1], {2, Value(data.bench.game->data), data.party(2, random)});
  // 20000 frames are 333 seconds, and the five minutes are over at frame 18000. slow is updated
  // all along but never chooses, while quick takes its first choice as soon as it has one.
  for (int frame = 0; frame < 20000 && quick.result().empty(); ++frame) {
    if (slow.result().empty()) slow.update(frame / 60.0);
    quick.update(frame / 60.0);
    if (const auto choices = quick.choices(); !choices.empty()) quick.choose(choices.front());
  }
  EXPECT_EQ(quick.result(), "win");
  // The loop stops once quick has its result, so slow gets one more update, at 301 seconds, to
  // come to its own.
  slow.update(5 * 60 + 1);
  EXPECT_EQ(slow.result(), "lose");
}

}  // namespace
}  // namespace links
