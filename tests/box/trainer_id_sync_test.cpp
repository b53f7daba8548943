// Gives all saves one trainer, or leaves everything unchanged.
#include "box/trainer_id_sync.hpp"

#include "gen3/creatures/kivvet.hpp"
#include "program.hpp"

namespace box {
namespace {

// Calls step until it returns true and hands back the error, which is empty on success. Progress
// must grow with each unfinished step; starting at -1 lets the first value be 0. The count starts
// at 1 to include the last call, which does not enter the loop body.
std::string run(TrainerIdSync& sync) {
  int steps = 1;
  double before = -1;
  for (; !sync.step(); ++steps) {
    EXPECT_GT(sync.progress(), before);
    before = sync.progress();
  }
  EXPECT_LE(steps, 5);
  return sync.error;
}

// The player of `tobrin` has id 300. The new game's box has one creature for each kind of owner.
Disk family() {
  Disk files = shelf();
  auto old = SaveSerializer::decode(files[OLD]).value(), now = SaveSerializer::decode(files[NEW]).value();
  old->child("player").set("id", 300);
  // Both party creatures get the new player id, so they still count as his own.
  for (int place : {1, 2}) old->get("party")[place].table()->set("otId", 300);
  // The owner's id stands at digit 70 (24 + 8 + 14 + 24) as four hex digits: 0064 is 100, the id
  // of the other save's player. The name starts at digit 24. The test reads the same two places
  // again after the run.
  old->set("daycare", table({{"cartRaw", std::string(24, 'A') + "84958050" + std::string(14, '5') + std::string(24, '0') + "0064" +
                                             std::string(60, '1')}}));
  // The secret id is a Value so that it can be missing, as in the second creature below. Not
  // traded is stored as no value instead of false.
  auto third = [](const char* owner, int id, Value secret, bool traded) {
    return table({{"species", 308},
                  {"personality", 7},
                  {"otName", owner},
                  {"otId", id},
                  {"otSecretId", secret},
                  {"traded", traded ? Value(true) : Value()}});
  };
  // The first two belong to this save's player, one of them without a secret id. The third belongs
  // to the other save's player and counts as traded. TOM belongs to no save and must stay as he
  // is.
  now->child("storage").set("boxes", list({table({{"name", "A"},
                                                  {"mons", list({third("EVA", 100, 200, false), third("EVA", 100, {}, false),
                                                                 third("LEO", 300, 0, true), third("TOM", 5, 5, true)})}})}));
  now->set("mail", list({table({{"playerName", "EVA"}, {"trainerId", 100}}), table({{"playerName", "TOM"}, {"trainerId", 5}})}));
  // The trainer id is four bytes, lowest first: 100, 0 is the id and 200, 0 the secret id.
  now->set("secretBases", list({table({{"trainerId", list({100, 0, 200, 0})}, {"trainerName", "EVA"}})}));
  files[OLD] = text(old);
  files[NEW] = text(now);
  Program p(files);  // registers both saves in the options
  EXPECT_EQ(p.box.sources().size(), 2u);
  // The disk is returned after the registration, so tests that compare whole disks do not take it
  // for a change.
  return p.disk.files;
}

}  // namespace

TEST(TrainerIdSync, EverybodyOfTheFamilyHasOneTrainer) {
  // Runs once without a warehouse file, which the sync must not create, and once with a creature
  // in it, which the sync must update.
  for (bool housed : {false, true}) {
    Program p(family());
    if (housed) {
      ASSERT_TRUE(p.box.open());

      ASSERT_TRUE(p.box.deposit(source(OLD), {{.party = true, .index = 2}}, 1));
    }
    // The named save lends its trainer to the others, so here everybody becomes LEO with id 300.
    TrainerIdSync sync(p.needs, "tobrin", "slot1");
    ASSERT_EQ(run(sync), "");
    // The save that sets the trainer is written too, because its daycare creature belonged to the
    // other player.
    EXPECT_EQ(sync.written, 2);
    EXPECT_EQ(sync.boxUpdated, housed);
    EXPECT_EQ(p.disk.files.contains(Store::PATH), housed);

    const std::string block(SaveSerializer::decode(p.disk.files[OLD]).value()->get("daycare")["cartRaw"].text());
    // The new name and id sit exactly where the old ones were; 012C is 300.
    EXPECT_EQ(block.substr(24, 8) + block.substr(70, 4), "8B848E50012C");
    const auto now = SaveSerializer::decode(p.disk.files[NEW]).value();
    EXPECT_EQ(now->get("trainerId"), 300);
    // 100 ^ 200 and 300 ^ 384 are both 172. With this secret id the xor of id, secret id and
    // personality stays the same, so personality 7 can remain and the creature is as shiny or
    // plain as before.
    EXPECT_EQ(now->get("secretId"), 384);
    EXPECT_EQ(now->get("name"), "LEO");
    const Value mons = now->get("storage")["boxes"][1]["mons"];
    for (int slot : {1, 2, 3}) {
      EXPECT_EQ(mons[slot]["otId"], 300);
      EXPECT_EQ(mons[slot]["otSecretId"], 384);
      EXPECT_EQ(mons[slot]["otName"], "LEO");
      EXPECT_EQ(mons[slot]["personality"], 7) << "the numbers go together as before";
      // The third creature was traded between the two saves. Now that both have one trainer it is
      // his own, so the mark must go.
      EXPECT_TRUE(mons[slot]["traded"].isNone());
    }
    EXPECT_EQ(mons[4]["otName"], "TOM");
    // Mail keeps both numbers in one: the secret id in the upper 16 bits and the id in the lower,
    // here 25166124.
    EXPECT_EQ(now->get("mail")[1]["trainerId"], 384 * 65536 + 300);
    EXPECT_EQ(now->get("mail")[2]["playerName"], "TOM");
    // The bytes are 44, 1, 128, 1, since 300 = 256 + 44 and 384 = 256 + 128.
    EXPECT_TRUE(deepEqual(now->get("secretBases")[1]["trainerId"], list({300 & 255, 1, 384 & 255, 1})));

    // A second run finds nothing to do and must leave each byte as it is.
    const Disk settled = p.disk.files;
    TrainerIdSync again(p.needs, "tobrin", "slot1");
    ASSERT_EQ(run(again), "");
    EXPECT_EQ(again.written, 0);
    EXPECT_EQ(p.disk.files, settled);
  }
}

// Players of generations 1 and 2 also have creatures on the islands, where their secret id is 0.
TEST(TrainerIdSync, HisFriendsOnTheIslandsKnowHim) {
  Disk files = family();
  const auto old = SaveSerializer::decode(files[OLD]).value();
  auto friendOf = [](const char* owner, int id) {
    return table({{"species", 308}, {"personality", 7}, {"otName", owner}, {"otId", id}, {"otSecretId", 0}});
  };
  // The guest names its owner twice, in its own fields and under host, and both places must change
  // together.
  const Value guest = table({{"species", 4}, {"otName", "LEO"}, {"otId", 300}, {"host", table({{"ot", "LEO"}, {"otId", 300}})}});
  old->child("modData").set("brakken_game3",
                            table({{"companions", list({friendOf("LEO", 300), friendOf("TOM", 5)})},
                                   {"storage", table({{"boxes", list({table({{"mons", list({friendOf("LEO", 300), guest})}})})}})}}));
  files[OLD] = text(old);
  Program p(files);
  // This time the other save sets the trainer, so LEO's creatures in the old save become EVA's
  // with id 100.
  TrainerIdSync sync(p.needs, "torvane", "slot1");
  ASSERT_EQ(run(sync), "");
  const Value side = SaveSerializer::decode(p.disk.files[OLD]).value()->get("modData")["brakken_game3"];
  const Value boxed = side["storage"]["boxes"][1]["mons"];
  for (const Value& dez : {side["companions"][1], boxed[1], boxed[2]}) {
    EXPECT_EQ(dez["otId"], 100);
    EXPECT_EQ(dez["otName"], "EVA");
    EXPECT_EQ(dez["otSecretId"].whole(), 0);
  }
  EXPECT_EQ(boxed[2]["host"]["otId"], 100);
  EXPECT_EQ(boxed[2]["host"]["ot"], "EVA");
  EXPECT_EQ(side["companions"][2]["otName"], "TOM");
}

TEST(TrainerIdSync, OneThatCannotTakePartStopsAll) {
  struct Case {
    const char* error;
    // Changes the files before the program starts. A plain function pointer, so the lambdas cannot
    // capture anything.
    void (*spoil)(Disk& files);
  };
  // A missing save counts as unreadable even with a good .bak beside it. A trade that is pending,
  // or whose file cannot be decoded, also stops the run. ABCDEFGH has eight letters, one too many.
  const Case cases[] = {
      {"A save could not be read: saves/torvane/slot1.tdat",
       [](Disk& files) {
         files[NEW + ".bak"] = files[NEW];
         files.erase(NEW);
       }},
      {"Finish the pending online trade before using ID Sync.",
       [](Disk& files) {
         files["saves/tobrin/slot1_xtrade.tdat"] = text(table({{"entries", list({table({{"out", table()}})})}}));
       }},
      {"Online trade status could not be read.", [](Disk& files) { files["saves/tobrin/slot1_xtrade.tdat"] = "x"; }},
      {"The trainer name is longer than the game's seven-character limit.",
       [](Disk& files) {
         auto save = SaveSerializer::decode(files[OLD]).value();
         save->child("player").set("name", "ABCDEFGH");
         files[OLD] = text(save);
       }},
      {"Box storage could not be decoded: ", [](Disk& files) { files[Store::PATH] = "x"; }},
  };
  for (const Case& c : cases) {
    Disk files = family();
    c.spoil(files);
    Program p(files);
    TrainerIdSync sync(p.needs, "tobrin", "slot1");
    // Only the beginning is compared, because a reason may follow, as after "could not be decoded:
    // ".
    EXPECT_TRUE(run(sync).starts_with(c.error)) << sync.error;
    // Nothing may be written for the healthy save either; otherwise the two would be left with
    // different trainers.
    EXPECT_EQ(p.disk.files, files);
  }

  Program p(family());
  TrainerIdSync sync(p.needs, "tobrin", "slot1");
  sync.step();
  // The first step has already run, so the change falls between two steps. One added blank is
  // enough to stop the sync.
  p.disk.files[OLD] += " ";  // as if another window had written it
  EXPECT_EQ(run(sync), "A save changed. Run ID Sync again.");
}

}  // namespace box
