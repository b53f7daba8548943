// The storage box with a failing disk: no creature may be lost or duplicated.
#include "base/random.hpp"
#include "box/trainer_id_sync.hpp"
#include "program.hpp"

namespace box {
namespace {

using Fault = tests::MemoryFs::Fault;

// How often the creature exists. Departures and earlier forms do not count.
int countLiving(Program& p, const std::string& name) {
  int found = 0;
  auto look = [&](const Value& dez) { found += dez["nickname"] == name; };
  for (const std::string& path : {OLD, NEW}) {
    const auto save = SaveSerializer::decode(whole(p.disk, path));
    // A save that cannot be read adds nothing, so a creature lost with it shows up as a count of
    // 0.
    if (!save) continue;
    // Candidates are read by the rules of a generation: 1 for the old save and 3 for the new one.
    for (const SavedCreatures::Row& row : SavedCreatures::candidates(*save, path == OLD ? 1 : 3)) look(row.dez);
  }
  const auto store = SaveSerializer::decode(whole(p.disk, STORE));
  for (int box = 1; store && box <= Store::BOXES; ++box)
    for (const auto& [slot, entry] : *(*store)->get("boxes")[box]["mons"].table()) look(entry["dez"]);
  return found;
}

// Potions in the bag and in the locker.
int potions(Program& p) {
  // Both files must be readable here, since the results are used without a check.
  const auto save = SaveSerializer::decode(whole(p.disk, OLD)), store = SaveSerializer::decode(whole(p.disk, STORE));
  return (*save)->get("inventory")["POTION"].whole() + (*store)->get("items")["gen12"]["POTION"]["count"].whole();
}

// These are places, not creatures. LEADER is ANA until inhabitedDisk() deposits her; afterwards it
// is whoever now leads the party.
const PcRef MAX{.box = 1, .index = 1}, LEADER{.party = true, .index = 1};

// All operations that change both a save and the warehouse, after ANA and MAX were deposited.
struct Operation {
  const char* name;
  // A plain function pointer, so the functions below capture nothing and can run on a new Program
  // each time.
  Result<> (*run)(Program& p);
};
// Each of these must succeed on the disk that inhabitedDisk() returns, because the first test
// below asserts it. They also have to keep the three creatures and the three potions, wherever
// they move them.
const Operation OPERATIONS[] = {
    {"deposit", [](Program& p) { return p.box.deposit(source(OLD), {MAX}, 2); }},
    {"withdraw",
     [](Program& p) {
       return p.box.withdraw(source(OLD), {{1, 1}}, 3);
     }},
    {"withdraw into a party",
     [](Program& p) {
       return p.box.withdraw(source(OLD), {{1, 1}}, {.party = true, .index = 3});
     }},
    {"withdraw into another generation",
     [](Program& p) {
       // ANA comes from a generation 1 game and this save is of generation 3, so she is converted
       // on the way.
       return p.box.withdraw(source(NEW), {{1, 1}}, 1);
     }},
    {"move in the save", [](Program& p) { return p.box.movePC(source(OLD), {MAX}, {.party = true}); }},
    {"deploy a team", [](Program& p) { return p.box.deployPreset(source(OLD), 1); }},
    {"a thing into the locker", [](Program& p) { return p.box.depositItem(source(OLD), "POTION", 2); }},
    {"a thing out of it", [](Program& p) { return p.box.withdrawItem(source(OLD), "POTION", 1); }},
    {"the PC in order",
     [](Program& p) {
       // Two steps: the preview works out the new order and applyOrganize writes it. The rule
       // sends MAX from box 1 to box 4, so there is something to write.
       const auto agreed =
           p.box.previewOrganize(table({{"mode", "rules"},
                                        {"sort", "level"},
                                        {"descending", false},
                                        {"fallback", "keep"},
                                        {"rules", list({table({{"match", "all"},
                                                               {"firstBox", 4},
                                                               {"lastBox", 4},
                                                               {"conditions", list({table({{"field", "name"}, {"value", "max"}})})}})})}}),
                                 source(OLD));
       // With a failing disk the preview itself can be refused. That has to come back as a
       // failure, since there is nothing to apply then.
       return agreed ? p.box.applyOrganize(*agreed) : fail(agreed.error());
     }},
    {"one trainer everywhere",
     [](Program& p) {
       TrainerIdSync sync(p.needs, "tobrin", "slot1");
       // Each step does part of the work and returns true at the end, also after an error, which
       // is why the error is looked at afterwards.
       while (!sync.step()) {
       }
       return sync.error.empty() ? Result<>() : fail(sync.error);
     }},
};

Disk inhabitedDisk() {  // ANA is in the warehouse, and the only creature of a preset
  Program p(shelf());
  EXPECT_TRUE(p.box.open());
  // Deposits ANA into box 1, where she gets slot 1. The operations above and the preset below
  // refer to her by that place.
  const auto done = p.box.deposit(source(OLD), {LEADER}, 1);
  EXPECT_TRUE(done) << done.error();
  EXPECT_TRUE(p.box.preset("FIRST", {{1, 1}}));
  EXPECT_TRUE(p.box.depositItem(source(OLD), "POTION", 1));
  // A copy of the files, so each test can build as many programs from the same start as it needs.
  return p.disk.files;
}

}  // namespace

TEST(Service, WhereverAnOperationStopsEverybodyIsThereOnce) {
  const Disk before = inhabitedDisk();
  for (const Operation& operation : OPERATIONS) {
    // Begins with the untouched disk, so stopping before the first step is covered too.
    std::vector<Disk> moments{before};
    Program p(before);
    ASSERT_TRUE(p.box.open());
    // Attached after open(), so the list holds the steps of the operation and not those of
    // opening.
    p.disk.moments = &moments;
    const auto done = operation.run(p);
    ASSERT_TRUE(done) << operation.name << ": " << done.error();
    // Guards the test itself: with few or no recorded moments the loop below would pass without
    // showing anything.
    ASSERT_GT(moments.size(), 5u);
    for (size_t i = 0; i < moments.size(); ++i) {
      SCOPED_TRACE(std::string(operation.name) + ", stopped after step " + std::to_string(i));
      // Stands for the next start after a crash. Opening has to finish or undo the interrupted
      // transfer, and the journal must be gone afterwards.
      Program next(moments[i]);
      ASSERT_TRUE(next.box.open());
      for (const char* who : {"ANA", "MAX", "REX"}) EXPECT_EQ(countLiving(next, who), 1) << who;
      EXPECT_EQ(potions(next), 3);
      EXPECT_FALSE(next.disk.files.contains(Transaction::PATH));
    }
  }
}

TEST(Service, WhicheverCallToTheDiskFailsEverybodyIsThereOnce) {
  const Disk before = inhabitedDisk();
  // A refused or silently lost call happens once and the disk then works again. The full disk
  // keeps failing, since a million calls are more than an operation makes.
  for (const Operation& operation : OPERATIONS)
    for (const auto& [fault, calls] : {std::pair(Fault::Refused, 1), {Fault::SilentlyLost, 1}, {Fault::CutShort, 1000000}})  // a full disk
      for (int at = 1;; ++at) {
        SCOPED_TRACE(std::string(operation.name) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at));
        Program p(before);
        ASSERT_TRUE(p.box.open());
        // Counting starts after open(), so call 1 is the first call of the operation itself.
        p.disk.operations = 0;
        p.disk.fault = fault;
        p.disk.failFrom = at;
        p.disk.failCount = calls;
        // The order matters: the operation runs first, and only then does the counter tell whether
        // it got as far as the failing call.
        const bool done = operation.run(p).has_value(), reached = p.disk.operations >= at;
        p.disk.failCount = 0;
        // Opens what is left on the disk with a working one. The counts must be right whether the
        // operation reported success or refusal.
        Program next(p.disk.files);
        ASSERT_TRUE(next.box.open());
        for (const char* who : {"ANA", "MAX", "REX"}) ASSERT_EQ(countLiving(next, who), 1) << who << (done ? ", done" : ", refused");
        ASSERT_EQ(potions(next), 3);
        // The operation ended before call number "at", so nothing failed this time and each
        // earlier call has had its turn.
        if (!reached) break;
      }
}

TEST(Service, WhoeverMovesStandsWhereHeWasPutByOneTransfer) {
  Program p(inhabitedDisk());
  ASSERT_TRUE(p.box.open());
  std::vector<Disk> moments;
  p.disk.moments = &moments;
  // Counts how often a journal appears where the moment before had none, which is once per
  // transfer. It then keeps the current files as the only moment, so that the next count has
  // something to compare its first step with.
  auto journals = [&] {
    int written = 0;
    for (size_t i = 1; i < moments.size(); ++i)
      written += moments[i].contains(Transaction::PATH) && !moments[i - 1].contains(Transaction::PATH);
    moments.assign(1, p.disk.files);
    return written;
  };
  // No moments exist yet, so this call just sets the starting point.
  journals();
  const PcRef seat{.box = 2, .index = 7};
  ASSERT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, seat));
  // One journal means that she went straight to box 2, slot 7. Putting her in a free slot first
  // and moving her afterwards would write two, and a crash between them would leave her in the
  // wrong place.
  EXPECT_EQ(journals(), 1);
  const auto save = SaveSerializer::decode(whole(p.disk, NEW));
  EXPECT_EQ(SavedCreatures::at(*save, 3, seat)["nickname"], "ANA");
  ASSERT_TRUE(p.box.deposit(source(NEW), {seat}, BoxRef{4, 9}));
  EXPECT_EQ(journals(), 1);
  EXPECT_EQ(Store::at(p.box.state(), {4, 9})["dez"]["nickname"], "ANA");
  const auto joined = p.box.withdraw(source(NEW), {{4, 9}}, {.party = true, .index = 2});
  ASSERT_TRUE(joined) << joined.error();
  EXPECT_EQ(journals(), 1);
  // A member of the party needs its maxHp, so joining has to work it out.
  EXPECT_TRUE(SavedCreatures::at(*SaveSerializer::decode(whole(p.disk, NEW)), 3, {.party = true, .index = 2})["maxHp"].isNumber());
}

TEST(Service, WhoComesBackIsWhoWentAway) {
  Program p(inhabitedDisk());
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.mark({{1, 1}}, 5, "dear"));
  // Kept for comparison: the id, the tag and the original dvs have to survive the journey through
  // the other generation.
  const Value was = Store::at(p.box.state(), {1, 1});
  ASSERT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, 1));
  // The entry stays behind as a departure, and its archive holds the form she had before the
  // conversion.
  EXPECT_EQ(p.box.state().get("departures")[1]["entry"]["archives"][1]["dez"]["species"], "BIRD");

  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}}, 4));
  const Value back = Store::at(p.box.state(), {4, 1});
  EXPECT_EQ(back["id"], was["id"]);
  EXPECT_EQ(back["tags"], "dear");
  EXPECT_EQ(back["generation"], 3);
  // Two 16-bit numbers in one, 200 in the upper half and 100 in the lower: 200 * 65536 + 100 =
  // 13107300.
  EXPECT_EQ(back["depositorId"], 200 * 65536 + 100);
  // The departure was used up by her return. If it stayed, it could be matched a second time.
  EXPECT_TRUE(p.box.state().get("departures").table()->size() == 0);

  ASSERT_TRUE(p.box.withdraw(source(OLD), {{4, 1}}, 2));
  const auto home = p.box.read(source(OLD));
  // The dvs equal the first ones exactly, although she comes from a generation 3 entry, so her
  // earlier form is used again.
  EXPECT_TRUE(deepEqual(home->record->get("boxes")[2][1]["dvs"], was["dez"]["dvs"]));
  // Something in the save that transfers do not deal with must still be there after the file was
  // rewritten.
  EXPECT_EQ(home->record->get("ofAMod")["kept"], true);
}

TEST(Service, TwinsThatWentAwayAreToldApart) {
  Program p(shelf());
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  // The twins agree in species, personality, trainer and experience. Name and hp iv are what is
  // left to tell them apart.
  auto twin = [](const char* name, int iv) {
    return table(
        {{"species", 1}, {"nickname", name}, {"personality", 9}, {"otId", 1}, {"otSecretId", 0}, {"ivs", table({{"hp", iv}})}, {"exp", 8}});
  };
  save->child("storage").set("boxes", list({table({{"mons", list({twin("ONE", 3), twin("TWO", 4)})}})}));
  p.disk.files[NEW] = text(save);
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}, {.box = 1, .index = 2}}, 1));
  ASSERT_TRUE(p.box.withdraw(source(NEW), {{1, 1}, {1, 2}}, 5));
  // The second of them returns first and must get the id 2 back, not that of the first departure
  // that looks similar.
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 5, .index = 2}}, 2));
  EXPECT_EQ(Store::at(p.box.state(), {2, 1})["id"], 2);
}

TEST(Service, RefusalsLeaveEverythingAsItWas) {
  Program p(inhabitedDisk());
  ASSERT_TRUE(p.box.open());
  const Disk before = p.disk.files;
  // text() takes a Ref to a table that may be changed, while state() returns a const one. The cast
  // serves printing and nothing is written through it.
  const std::string state = text(Ref<Table>(const_cast<Table*>(&p.box.state())));
  const BoxSource old = source(OLD), now = source(NEW);
  // The calls run one after the other while this list is built, on the same program, so a refusal
  // that changed something would disturb the later ones. Naming MAX twice counts as missing
  // because one creature cannot fill two places. Box 13 and slot 21 lie just beyond the old PC.
  const std::pair<Result<>, const char*> refused[] = {
      {p.box.deposit(old, {}, 1), "Select Kivvet to deposit."},
      {p.box.deposit(old, {MAX}, 1, {.seen = "another"}), "That save changed. Reload before transferring."},
      {p.box.deposit(old, {MAX, MAX}, 1), "A selected Kivvet is missing."},
      {p.box.deposit(old, {LEADER}, 1), "Keep at least one Kivvet able to battle in the party."},
      {p.box.deposit(old, {MAX}, 26), "That Box does not have enough room."},
      {p.box.withdraw(old, {{1, 1}, {1, 1}}, 1), "A selected Box Kivvet is missing."},
      {p.box.withdraw(old, {{1, 1}}, 13), "Choose a valid destination PC box."},
      {p.box.movePC(old, {MAX}, {.box = 1, .index = 21}), "Choose a valid destination PC box."},
      {p.box.deployPreset(old, 2), "Choose a saved team."},
      {p.box.deployPreset(now, 1), "This Kivvet must return to a game in its original generation."},
      {p.box.withdraw({.version = "semmet", .slotId = "slot1", .path = OLD}, {{1, 1}}, 1), "The save's game does not match."},
  };
  for (const auto& [done, sentence] : refused) EXPECT_EQ(done ? "" : done.error(), sentence);
  EXPECT_EQ(p.disk.files, before);
  EXPECT_EQ(text(Ref<Table>(const_cast<Table*>(&p.box.state()))), state);

  // This same deposit works in the tests above, so it is the entry with something sent that blocks
  // it.
  p.disk.files["saves/tobrin/slot1_trade.tdat"] = text(table({{"entries", list({table({{"sent", table()}})})}}));
  EXPECT_EQ(p.box.deposit(old, {MAX}, 1).error(), "Finish this save's pending online trade before using Box.");
}

TEST(Service, AnEggForWhoeverFillsTheWarehouse) {
  Program p(shelf());
  ASSERT_TRUE(p.box.open());
  EXPECT_EQ(p.box.claimEgg(source(OLD), 0).error(), "Original Box gift eggs require a Gen 3 save.");
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  save->set("boxFlags", 8);  // the upper bits must be kept
  p.disk.files[NEW] = text(save);
  const auto done = p.box.claimEgg(source(NEW), 0);
  ASSERT_TRUE(done) << done.error();
  const Value egg = Store::at(p.box.state(), {1, 1})["dez"], ivs = egg["ivs"];
  // The same input gives the same egg, so exact values can be expected. A change in the order of
  // the random draws would show here.
  EXPECT_EQ(egg["personality"], 0x0000E97E);
  EXPECT_TRUE(deepEqual(ivs, table({{"hp", 17}, {"atk", 19}, {"def", 20}, {"spe", 16}, {"spa", 13}, {"spd", 12}})));
  EXPECT_EQ(GiftEggs::create(p.catalog.get("torvane"), 1, 0)->seed, 0x31B0DDE4u);
  // The 8 from before plus 1 for the first award.
  EXPECT_EQ(p.box.read(source(NEW))->record->get("boxFlags"), 9);
  EXPECT_EQ(p.box.giftProgress(source(NEW))->nextAward, 2);
  EXPECT_EQ(p.box.claimEgg(source(NEW), 0).error(), "The next gift egg has not been unlocked.");
  // Taking the egg out empties the warehouse, but the peak stays at 1, so progress once made is
  // not lost.
  EXPECT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, 1));
  EXPECT_EQ(p.box.giftProgress(source(NEW))->current, 0);
  EXPECT_EQ(p.box.giftProgress(source(NEW))->peak, 1);
  auto flags = table();
  // An award switches on one low bit and leaves the others alone. 41 is 101001 in binary; award 2
  // adds the second bit, which gives 101011, or 43.
  for (const auto& [before, award, after] : {std::tuple(0, 1, 1), {8, 1, 9}, {41, 2, 43}}) {
    flags->set("boxFlags", before);
    GiftEggs::claim(*flags, award);
    EXPECT_EQ(flags->get("boxFlags"), after);
  }
}

TEST(Service, RemembersHowToPutThingsInOrder) {
  Program p(shelf());
  ASSERT_TRUE(p.box.open());
  auto config = [](const char* sort) { return table({{"mode", "sort"}, {"sort", sort}, {"descending", false}}); };
  EXPECT_EQ(p.box.saveOrganizer("A", "box", config("size")).error(), "Choose a valid sort and box.");
  // The list is still empty, so number 2 would leave a gap before it. That is refused with the
  // same sentence as a full list.
  EXPECT_EQ(p.box.saveOrganizer("A", "box", config("level"), 2).error(), "All 20 preset slots are full.");
  for (int i = 1; i <= Store::PROFILES; ++i) ASSERT_TRUE(p.box.saveOrganizer(std::to_string(i), "box", config("level")));
  EXPECT_EQ(p.box.saveOrganizer("B", "pc", config("level")).error(), "All 20 preset slots are full.");
  // Naming an occupied number replaces that preset, which works even when the list is full.
  EXPECT_TRUE(p.box.saveOrganizer("last", "pc", config("name"), 20));
  // The later presets move up by one. Number 20 no longer exists after this, and "last" stands at
  // 19.
  EXPECT_TRUE(p.box.deleteOrganizer(1));
  EXPECT_EQ(p.box.deleteOrganizer(20).error(), "Choose a saved preset.");
  EXPECT_EQ(p.box.state().get("organizerProfiles")[1]["name"], "2");
  EXPECT_EQ(p.box.state().get("organizerProfiles")[19]["name"], "last");
}

// Two programs work with what they last read, and sometimes one of them crashes during an operation.
TEST(Service, TwoWindowsLoseNobody) {
  // The fixed seed repeats the same 250 steps on each run, so a failing step can be found again.
  base::SeededRandom dice(7);
  Disk disk = inhabitedDisk();
  std::unique_ptr<Program> windows[2];
  int done = 0, died = 0;
  for (int step = 0; step < 250; ++step) {
    SCOPED_TRACE("step " + std::to_string(step));
    std::unique_ptr<Program>& window = windows[dice.draw(0, 1)];
    if (!window) window = std::make_unique<Program>(disk);
    Program& p = *window;
    // The window sees the current files but keeps in memory what it read earlier. In about two of
    // three steps it does not reopen, and so works with a state the other window may have changed.
    p.disk.files = disk;
    if (dice.draw(0, 2) == 0 || Store::count(p.box.state()) == 0) {
      ASSERT_TRUE(p.box.open());
    }
    const BoxSource where = source(dice.draw(0, 1) ? OLD : NEW);
    const auto save = SaveSerializer::decode(whole(p.disk, where.path));
    const auto there = SavedCreatures::candidates(*save, where.generation());
    const auto stored = Search::find(p.box.state(), "");
    // One step in four ends in a crash. From a random call onwards the writes are cut short, and
    // the window is thrown away afterwards.
    const bool dies = dice.draw(0, 3) == 0;
    if (dies) {
      p.disk.operations = 0;
      p.disk.fault = Fault::CutShort;
      p.disk.failFrom = dice.draw(1, 60);
      p.disk.failCount = 1000000;
    }
    // The target may be occupied or unsuitable. Refusals are welcome here, as long as nobody is
    // lost.
    const PcRef to{.party = dice.draw(0, 1) > 0, .box = dice.draw(1, 3), .index = dice.draw(1, 9)};
    Result<> moved;
    const int what = dice.draw(0, 3);
    if (what == 0 && !there.empty())
      moved = p.box.deposit(where, {there[size_t(dice.draw(0, int(there.size()) - 1))].place}, dice.draw(1, 3));
    if (what == 1 && !stored.empty()) moved = p.box.withdraw(where, {stored[size_t(dice.draw(0, int(stored.size()) - 1))].place}, to);
    if (what == 2 && !there.empty()) moved = p.box.movePC(where, {there[size_t(dice.draw(0, int(there.size()) - 1))].place}, to);
    if (what == 3 && !stored.empty()) moved = p.box.move(stored[0].place, {dice.draw(1, 3), dice.draw(1, 9)});
    // Steps that crash are not counted, even if the operation got through before the failing call.
    done += moved.has_value() && !dies;
    p.disk.failCount = 0;
    disk = p.disk.files;
    if (dies) {
      window = nullptr;
      ++died;
    }
    // Works on a copy. What it repairs does not reach the shared disk, so the windows have to cope
    // with an interrupted transfer themselves.
    Program next(disk);
    ASSERT_TRUE(next.box.open());
    for (const char* who : {"ANA", "MAX", "REX"}) ASSERT_EQ(countLiving(next, who), 1) << who << ": " << (moved ? "done" : moved.error());
  }
  // Makes sure that the dice led to enough real transfers and crashes; with refusals alone the
  // counts above would prove little.
  EXPECT_GT(done, 50);
  EXPECT_GT(died, 50);
}

// Another window or a game has changed the files meanwhile.
TEST(Service, WritesOnlyOverWhatItHasRead) {
  Program p(inhabitedDisk());
  ASSERT_TRUE(p.box.open());
  Program other(p.disk.files);
  ASSERT_TRUE(other.box.open());
  ASSERT_TRUE(other.box.deposit(source(OLD), {MAX}, 2));
  // The program now has the files of the other one, but its memory still shows MAX in the save and
  // not in the warehouse.
  p.disk.files = other.disk.files;
  EXPECT_EQ(p.box.withdraw(source(NEW), {{1, 1}}, 1).error(), "That save changed. Reload before transferring.");
  // Reading again is enough; the same withdrawal then goes through.
  ASSERT_TRUE(p.box.open());
  EXPECT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, 1));

  const std::string staged = p.disk.files[OLD];  // a game was interrupted while saving, so its newest text is only in the staged copy
  p.disk.files.erase(OLD);
  p.disk.files.erase(OLD + ".bak");
  p.disk.files[OLD + ".tmp"] = staged;
  // MAX stands in box 2 since the other program put him there. Getting him into this save works
  // only if the staged copy is found and read.
  EXPECT_TRUE(p.box.withdraw(source(OLD), {{2, 1}}, 1));
  EXPECT_EQ(countLiving(p, "MAX"), 1);
}

}  // namespace box
