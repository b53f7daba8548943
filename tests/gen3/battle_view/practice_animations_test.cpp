// Every animation of a practice cartridge, from its file to its last frame.
#include <gtest/gtest.h>

#include "gen3/battle_view/anim_machine.hpp"
#include "gen3/session/bench.hpp"
#include "host/image_data.hpp"

namespace gen3 {

// Each script is first read row by row, to see that what its rows name exists, and then run by the
// machine to its end. The commands met on the way are gathered, because one that no script used
// would leave a part of the machine untried.
TEST(PracticeAnimations, AllEndAndShowEveryCommand) {
  constexpr std::string_view COMMANDS[] = {"loadspritegfx",
                                           "unloadspritegfx",
                                           "createsprite",
                                           "createvisualtask",
                                           "createsoundtask",
                                           "delay",
                                           "waitforvisualfinish",
                                           "waitsound",
                                           "waitanimation",
                                           "jumpifcontest",
                                           "stopsound",
                                           "end",
                                           "playse",
                                           "playsewithpan",
                                           "setpan",
                                           "loopsewithpan",
                                           "waitplaysewithpan",
                                           "panse",
                                           "panse_adjustnone",
                                           "panse_adjustall",
                                           "monbg",
                                           "monbg_static",
                                           "clearmonbg",
                                           "setalpha",
                                           "blendoff",
                                           "call",
                                           "return",
                                           "goto",
                                           "setarg",
                                           "choosetwoturnanim",
                                           "jumpifmoveturn",
                                           "jumpargeq",
                                           "fadetobg",
                                           "fadetobgfromset",
                                           "restorebg",
                                           "waitbgfadeout",
                                           "waitbgfadein",
                                           "changebg",
                                           "splitbgprio",
                                           "splitbgprio_all",
                                           "splitbgprio_foes",
                                           "invisible",
                                           "visible"};
  tests::PracticeGame p("brakken");
  const std::string folder = "data/generated/gba/kivvet/battle_anims/";
  const Ref<Table> data = p.game->cache.loadDataTable(folder + "pack.tdat");
  ASSERT_TRUE(data);
  AnimPack pack(data, [&](const std::string& file) { return p.game->cache.read(folder + file); });
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  vm.pack = &pack;
  // Holds views of texts, not copies, so the pack's table in `data` has to outlive it.
  std::set<std::string_view> seen;
  for (const char* list : {"moves", "labels", "general", "special", "status"}) {
    for (const auto& [name, script] : *data->get(list).table()) {
      for (const auto& [n, row] : *script.table()) {
        seen.insert(row["op"].text());
        // A row may do without these labels, but one that it has must be among the pack's labels;
        // otherwise a jump or call would lead nowhere.
        for (const char* label : {"label", "label1", "label2"})
          EXPECT_TRUE(row[label].isNone() || data->get("labels").table()->has(row[label])) << toText(row[label]);
        const std::string_view sound = row["se"].text();
        EXPECT_TRUE(sound.empty() || p.game->constantSet().song(sound)) << sound;
        // A name that the pack does not know as a tag passes here; a known one needs its picture
        // file.
        const AnimTag* tag = pack.tag(row["tag"].text());
        EXPECT_TRUE(!tag || p.game->cache.exists(folder + tag->indexFile)) << row["tag"].text();
      }
      // Turn 1 also swaps the sides: attacker 1 strikes target 0. So each script runs from both
      // sides, and scripts that branch on the turn are started with either value.
      for (int turn : {0, 1}) {
        vm.launch(script.table(), {.attacker = turn, .target = 1 - turn, .turn = turn});
        int frames = 0;
        // The bound of 2000 keeps an endless script from hanging the test.
        while (vm.active && frames < 2000) {
          vm.update();
          ++frames;
        }
        EXPECT_LT(frames, AnimVm::WAIT_CAP) << list << " " << toText(name);
      }
    }
  }
  // Only after all five lists have been read can a command count as missing.
  for (std::string_view command : COMMANDS) EXPECT_TRUE(seen.contains(command)) << command;
  const auto picture = host::ImageData::decode(*p.game->cache.read(folder + "impact.png"));
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->at(0, 0).a, 0);
  // A step of one fifteenth is 17, so the places 1 to 3 have red values of 17, 34 and 51, all
  // between 8 and 60, while 0 and 68 fall outside. Fully transparent pixels may have any colour.
  for (const host::Pixel& pixel : picture->pixels())  // one of the first three places, in fifteenths
    ASSERT_TRUE(pixel.a == 0 || (pixel.r > 8 && pixel.r < 60)) << int(pixel.r);
}

}  // namespace gen3
