// The session, flags and random numbers of generation 3, and what each edition can do.
#include <gtest/gtest.h>

#include <bit>

#include "gen3/session/bench.hpp"
#include "gen3/session/options.hpp"
#include "gen3/session/recording_field_port.hpp"

namespace gen3 {

// Checks the state a generation 3 game keeps and the tables that decide what an edition can do.
// Many tests write through one path and read through another, for instance by name into the
// session's maps and by number through `Flags`, so that both must reach the same storage. Tests
// that need a whole game build a Gen3Bench, mostly for one named edition; the others create the
// single object they examine. The later tests cover the per-frame tasks, the fallback order of
// special calls, the field port without a field, and the filling of texts.
TEST(Rng, DrawsAsTheHandheld) {
  Rng rng;
  // The numbers below hold only for this order of draws from a fresh Rng; a draw added or moved
  // changes those that follow.
  EXPECT_EQ(rng.Random32(), 0xE97E0000u);
  EXPECT_EQ(rng.Random(), 21105);
  EXPECT_EQ(rng.Random(), 12720);
  // The last draw is the upper half of this seed: 0x31B0 is 12720.
  EXPECT_EQ(rng.main.seed, 0x31B0DDE4u);
  EXPECT_EQ(rng.compat(1, 1), 1);
  EXPECT_NE(rng.main.seed, 0x31B0DDE4u);  // only one choice, and still a draw

  Gen3Session session;
  // Nothing has been captured into this session yet, so restoring reports false.
  EXPECT_FALSE(rng.restoreFromSession(session));
  // Gives the second generator a seed of its own, so the capture must carry both states and not
  // just the main one.
  rng.SeedRng2(0xFFFFFFFF);
  rng.captureToSession(session);
  Rng other;
  ASSERT_TRUE(other.restoreFromSession(session));
  EXPECT_EQ(other.Random(), rng.Random());
  EXPECT_EQ(other.Random2(), rng.Random2());
}

TEST(Flags, AreFoundUnderEveryName) {
  tests::Gen3Bench b("brakken");
  Game& game = *b.game;
  Gen3Session& session = *game.session;
  // Two handles on the same data: the session's store and the session object itself. `Flags` must
  // accept either.
  const Value live = session.store, record = Ref<Object>(&session);
  // Three spellings of a flag: decimal text (2080 is 0x820), hexadecimal text, and a name, which
  // stands for number 10 here.
  session.flags->set("2080", true);
  session.flags->set("0x821", true);
  session.flags->set("FLAG_TEMP_A", true);
  session.vars->set("VAR_STARTER_DEZ", 7);
  EXPECT_TRUE(game.flags.getFlag(live, 0x820) && game.flags.getFlag(live, 0x821) && game.flags.getFlag(record, 10));
  EXPECT_FALSE(game.flags.getFlag(live, 0x822));
  EXPECT_EQ(game.flags.getVar(live, 0x4031), 7);
  // The badges are ordinary flags: 0x820 and 0x821 are set and give badges 1 and 2, while 0x822 is
  // not, so badge 3 is missing.
  EXPECT_TRUE(game.flags.hasBadge(live, 1) && game.flags.hasBadge(live, 2));
  EXPECT_FALSE(game.flags.hasBadge(live, 3));

  const Ref<Table> saved = game.flags.serialize(live);
  // The saved table is keyed by number, whatever spelling was used to set the flag.
  EXPECT_TRUE(saved->get("flags")[0x821].is(true));
  EXPECT_EQ(saved->get("flags").table()->size(), 3u);

  game.flags.setFlag(record, 0x821, false);
  // Variables hold 16 bits: 0x10001 is cut to 1. It also replaces the 7 stored by name, so the map
  // still has one entry.
  game.flags.setVar(live, 0x4031, 0x10001);
  EXPECT_FALSE(game.flags.getFlag(live, 0x821));
  EXPECT_EQ(session.vars->size(), 1u);
  EXPECT_EQ(session.vars->get(0x4031), 1);

  game.flags.setVar(live, Flags::VAR_RESULT, 5);  // the running game's own variable, however it is read
  EXPECT_EQ(game.flags.getVar(record, Flags::VAR_RESULT), 5);
  // The size is unchanged because VAR_RESULT is kept apart from the session's saved variables.
  EXPECT_EQ(session.vars->size(), 1u);
}

TEST(Session, IsReachedByEveryName) {
  Gen3Session session;
  session.set("playerName", "ANA");
  // A field the session does not know is kept and can be read back.
  session.set("newerField", 3);
  EXPECT_EQ(session.name, "ANA");
  EXPECT_EQ(session.get("newerField"), 3);
  // "playerName" is only another way to reach `name`; it must not appear as a second key in the
  // table.
  EXPECT_TRUE(session.toTable()->get("playerName").isNone());
  session.set("_continueWarpDeferred", true);
  EXPECT_TRUE(session.continueWarpDeferred);
  // A name in RUNTIME without a field in the type fails here, and the message tells which.
  for (std::string_view field : Gen3Session::RUNTIME) EXPECT_TRUE(Gen3Session::TYPE().find(field)) << field;

  auto options = table();
  Options::bind(session, *options);
  // Set after the binding and still seen, so the session refers to this table and holds no copy of
  // its values.
  options->child("game3").set("battleStyle", "set");
  EXPECT_EQ(Options::battleStyle(session), "set");
  EXPECT_TRUE(Options::battleScene(session));
  session.options = nullptr;
  // Without any options the default answers, no longer the "set" chosen above.
  EXPECT_EQ(Options::battleStyle(session), "shift");
}

TEST(Capabilities, ComposeAsTheFamiliesDo) {
  using C = Capabilities;
  EXPECT_EQ(std::popcount(C::CORE), 11);
  EXPECT_EQ(std::popcount(C::KESTMAR), 21);
  EXPECT_EQ(std::popcount(C::DUNMERE), 37);
  EXPECT_EQ(std::popcount(C::TORVANE), 10);
  // 37 + 10 = 47, so the two sets have no capability in common.
  EXPECT_EQ(std::popcount(C::DUNMERE | C::TORVANE), 47);
  EXPECT_EQ(C::COUNT, 61u);

  struct Case {
    std::string_view capability, editions;  // the editions that have it
  };
  const Case cases[] = {{"eggs", "brakken sollow garrith velmar torvane"},
                        {"islandChain", "brakken sollow"},
                        {"dive", "garrith velmar torvane"},
                        {"matchCall", "torvane"},
                        {"trainersEyes", "garrith velmar"},
                        {"questLog", "brakken sollow"}};
  C capabilities;
  // Tries all five editions on each row, so a capability that an edition has by mistake fails too.
  // Searching the list as text works because no edition's name is part of another's.
  for (const Case& c : cases)
    for (std::string_view edition : {"brakken", "sollow", "garrith", "velmar", "torvane"})
      EXPECT_EQ(capabilities.has(Profile::of(edition), c.capability), c.editions.find(edition) != std::string_view::npos)
          << c.capability << " " << edition;
  EXPECT_TRUE(capabilities.gate(Profile::of("brakken"), "trainer_tower"));
  EXPECT_FALSE(capabilities.gate(Profile::of("brakken"), "tea_party"));
  EXPECT_FALSE(capabilities.nativeAllowed(Profile::of("torvane"), "natives_tower"));
  EXPECT_TRUE(capabilities.nativeAllowed(Profile::of("torvane"), "natives_of_a_mod"));
}

TEST(FieldModules, FollowListFamilyAndDefault) {
  // A copy, so the list set below does not reach the edition's own profile.
  Profile profile = Profile::of("brakken");
  EXPECT_TRUE(FieldModules::enabled("forestEscape", profile));
  EXPECT_FALSE(FieldModules::enabled("forestEscape", Profile::of("torvane")));
  EXPECT_TRUE(FieldModules::enabled("mapNamePopup", Profile::of("torvane")));
  // Once a profile has a list, it alone decides: "mapNamePopup" is not on it and is therefore off,
  // although it was on by default.
  const Profile::Switch list[] = {{"cruiseShip", true}, {"helpSystem", false}};
  profile.map.fieldModules = list;
  EXPECT_TRUE(FieldModules::enabled("cruiseShip", profile));
  EXPECT_FALSE(FieldModules::enabled("helpSystem", profile) || FieldModules::enabled("mapNamePopup", profile));
  // Names are case-sensitive, and an unknown one throws instead of counting as switched off.
  EXPECT_THROW(FieldModules::enabled("Forestescape", profile), std::invalid_argument);
}

TEST(Sem, CountsInTheEditionsOwnVariables) {
  tests::Gen3Bench b("brakken");
  const Sem& sem = b.game->sem;
  EXPECT_EQ(sem.var(Profile::of("sollow"), "repelSteps"), 0x4020);
  EXPECT_EQ(sem.flag(Profile::of("brakken"), "flashActive"), 0x806);
  EXPECT_EQ(sem.var(Profile::of("torvane"), "repelSteps"), 0x4021);
  EXPECT_EQ(sem.var(Profile::of("garrith"), "happinessSteps"), 0x402A);
  // An edition without such a counter gives an empty result, unlike the flag below, which exists
  // but has no number yet.
  EXPECT_FALSE(sem.var(Profile::of("torvane"), "massageSteps"));
  EXPECT_THROW(sem.flag(Profile::of("torvane"), "flashActive"), std::out_of_range);  // the number is only known with a cartridge
  sem.setVar(*b.game->session, "repelSteps", 100);
  // Reads by plain number what was written by name, which proves that the name led to 0x4020.
  EXPECT_EQ(b.game->flags.getVar(b.game->session->store, 0x4020), 100);
  EXPECT_EQ(sem.getVar(*b.game->session, "repelSteps"), 100);
}

TEST(FrameTasks, RunInOrderAndEndAlone) {
  FrameTasks tasks;
  std::string heard;
  // With a length of 2 the progress is 0.5 and then 1, heard as "a50/1" and "a100/2". The end
  // callback runs in the same tick as the last step.
  tasks.tween(
      2, [&](double u, const auto& task) { heard += "a" + std::to_string(int(u * 100)) + "/" + std::to_string(task.frames) + " "; },
      [&] { heard += "done "; });
  // The exception ends this task only; tick does not pass it on, and the tasks after it still run.
  auto failing = tasks.spawn([]() -> bool { throw std::runtime_error("broken"); });
  auto late = FrameTasks::Handle();
  // A task returns true when it has finished and false to be called again. The inner one is
  // spawned during a tick and first runs in the next, so "late" is missing after the first tick.
  tasks.spawn([&] {
    late = tasks.spawn([&] {
      heard += "late ";
      return false;
    });
    return true;
  });
  tasks.tick();
  EXPECT_EQ(heard, "a50/1 ");
  tasks.tick();
  EXPECT_EQ(heard, "a50/1 a100/2 done late ");
  tasks.cancel(late->id);
  tasks.tick();
  EXPECT_EQ(heard, "a50/1 a100/2 done late ");
  EXPECT_TRUE(tasks.empty());
  // A length of no frames counts as one.
  tasks.tween(0, {}, [&] {
    // Empties the list from inside a callback, while tick is still at work on it.
    tasks.clear();
    heard = "once";
  });
  tasks.tick();
  EXPECT_EQ(heard, "once");
}

TEST(Dunmere, FallsBackFromFeatureToSpecialToDefault) {
  Dunmere dunmere;
  EXPECT_EQ(dunmere.call("tv", "start", "StartTv", 9).result, 9);
  // The default was returned, but `handled` stays false, so a caller can tell that nobody
  // answered.
  EXPECT_FALSE(dunmere.call("tv", "start", "StartTv", 9).handled);
  // An empty optional means that the special is unknown, and the search goes on to the default.
  dunmere.specials = [](std::string_view name, Args) { return name == "StartTv" ? std::optional<Value>(1) : std::nullopt; };
  EXPECT_EQ(dunmere.call("tv", "start", "StartTv", 9).result, 1);
  // A registered feature is asked before the specials, so the result changes from 1 to its own
  // first argument.
  dunmere.add("tv", "start", [](Args a) { return argument(a, 0); });
  const Value arguments[] = {"show"};
  EXPECT_EQ(dunmere.call("tv", "start", "StartTv", 9, arguments).result, "show");
}

TEST(FieldPort, RunsWithoutAField) {
  FieldPort nothing;
  tests::RecordingFieldPort recording;
  int done = 0;
  for (FieldPort* field : {&nothing, static_cast<FieldPort*>(&recording)}) {
    // The tag "default" comes from the declaration in FieldPort, since C++ takes default arguments
    // from the static type of the pointer.
    field->lock();
    field->startTrack(3, {{"walk", "down", 16}}, [&] { ++done; });
    field->waitFieldEffect(4, [&] { ++done; });
  }
  // Two callbacks on each of two ports: the plain port must call them as well, or scripts would
  // wait forever.
  EXPECT_EQ(done, 4);
  EXPECT_FALSE(nothing.startBattle({}, {}));
  EXPECT_EQ(recording.calls, (std::vector<std::string>{"lock default", "startTrack 3 walk-down", "waitFieldEffect 4"}));

  tests::RecordingLinkPlayers others;
  others.taken.emplace(3, 4);
  EXPECT_TRUE(others.tryInteract(3, 4) && !others.tryInteract(4, 3));
  EXPECT_EQ(others.spokenTo.size(), 1u);
}

TEST(RomText, FillsItsPlaceholders) {
  // The first variable contains a placeholder itself. Inserted text is not filled again, so
  // "{RIVAL}" stays and does not become "BEN". An empty variable leaves nothing, and the unknown
  // {X} is kept as written.
  TextContext context{"ANA", "BEN", {"{RIVAL}", "two", ""}};
  EXPECT_EQ(RomText::fill("{PLAYER} {STRVAR1}, {STRVAR2}{STRVAR3} {X}", context), "ANA {RIVAL}, two {X}");
  tests::Gen3Bench b;
  EXPECT_THROW(b.game->texts.plain("gText_Nothing"), std::out_of_range);
  b.game->texts.overrides->set("gText_Nothing", "Hi");
  EXPECT_EQ(b.game->texts.box("gText_Nothing", context), "Hi");
  // An override may also be a list of segments. The code 15 is shown as two hexadecimal digits,
  // giving "{B_0F}".
  b.game->texts.overrides->set("gText_Nothing", list({table({{"t", "bph"}, {"code", 15}}), table({{"t", "text"}, {"s", " fell."}})}));
  EXPECT_EQ(b.game->texts.plain("gText_Nothing"), "{B_0F} fell.");
}

}  // namespace gen3
