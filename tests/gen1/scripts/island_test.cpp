// The burnt mansion and the quiz gym: what was opened stays open exactly as long as it should.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::Contains;
using testing::ElementsAre;

// A stage with two mansion floors, the island outside and the gym, shared by the tests below. Each
// of them enters a map, works a switch or quiz machine through press() and compares the log of
// what the scripts did.
struct Island : Stage {
  explicit Island(std::string_view edition = "tobrin") : Stage(edition) {
    for (std::string_view map : {maps::TOWN10_MANSION_1F, maps::TOWN10_MANSION_2F, maps::TOWN10_ISLAND}) addMap(map);
    std::vector<Object> people{{"TOWN10GYM_LEADER7"}, {"TOWN10GYM_TRAINER1"}};
    // substr(5) cuts off "TEXT_", which leaves the object's name. Leader and first trainer come
    // before the guardians, so TOWN10GYM_TRAINER2 is object 3, the number in the save key used
    // below.
    for (std::string_view text : GUARDIANS) people.push_back({text.substr(5), 17, 8});
    addMap(maps::TOWN10_GYM, people);
  }
  static constexpr std::string_view GUARDIANS[] = {texts::TEXT_TOWN10GYM_TRAINER2, texts::TEXT_TOWN10GYM_TRAINER3,
                                                   texts::TEXT_TOWN10GYM_TRAINER4, texts::TEXT_TOWN10GYM_TRAINER5,
                                                   texts::TEXT_TOWN10GYM_TRAINER6, texts::TEXT_TOWN10GYM_TRAINER7};
  std::vector<std::string> enter(std::string_view map) {
    ow->enter(map, 5, 5, "up");
    return play();
  }
  // The answer has to be in place before play() reaches the question. The player is turned up
  // first, and the script must accept the interaction, or the test fails here.
  std::vector<std::string> press(int x, int y, bool yes) {
    ow->player->facing = "up";
    answers = {yes};
    EXPECT_TRUE(ow->scripts.onInteract(*ow, x, y));
    return play();
  }
};

// The switch is pressed on the second floor and read off on the first: blocks 14 and 45 change
// places at all four gates. Going out to the island puts them back.
TEST(Island, OneSwitchMovesTheGatesOfAllFloorsUntilThePlayerLeaves) {
  Island stage;
  const std::vector<std::string> off = stage.enter(maps::TOWN10_MANSION_1F);
  EXPECT_THAT(off, ElementsAre("block 12 6 14", "block 8 3 45", "block 10 8 45", "block 13 13 45"));
  stage.enter(maps::TOWN10_MANSION_2F);
  // A "no" moves nothing: the log has no sound and no block.
  EXPECT_THAT(stage.press(2, 11, false), ElementsAre("ask _Town10Mansion2FSwitchQuestionText", "say _Town10Mansion2FSwitchNotPressedText"));
  EXPECT_THAT(stage.press(2, 11, true), Contains("sound Go_Inside"));
  EXPECT_THAT(stage.enter(maps::TOWN10_MANSION_1F), ElementsAre("block 12 6 45", "block 8 3 14", "block 10 8 14", "block 13 13 14"));
  stage.enter(maps::TOWN10_ISLAND);
  EXPECT_EQ(stage.enter(maps::TOWN10_MANSION_1F), off);
}

TEST(Island, AWrongAnswerBringsTheGuardianUntilHeIsBeaten) {
  Island stage;
  stage.enter(maps::TOWN10_GYM);
  // The guardian starts at 17,8 and goes one cell left to 16,8, diagonally below the machine at
  // 15,7, before he challenges.
  auto log = stage.press(15, 7, false);
  EXPECT_THAT(log, ElementsAre("say _Town10GymQuizIntroText", "ask _Town10GymQuizQuestion1Text", "sound Denied",
                               "say _Town10GymQuizWrongText", "TOWN10GYM_TRAINER2 left 1", "engage TOWN10GYM_TRAINER2"));
  EXPECT_FALSE(stage.has(flags::EVENT_TOWN10_GYM_GATE0_UNLOCKED)) << "he may have won";

  // As after a real battle, both records are made before onVictory runs, since the gate opens from
  // there.
  stage.game->save->child("defeatedTrainers").set("TOWN10_GYM_obj_3", true);
  stage.ow->beaten = {"TOWN10GYM_TRAINER2"};
  stage.ow->scripts.onVictory(*stage.ow);
  // Exactly one sound: the victory opens this guardian's gate and no other.
  EXPECT_THAT(stage.play(), testing::AllOf(Contains("sound Go_Inside").Times(1), Contains("block 9 3 14"), Contains("block 6 3 84")));
  EXPECT_TRUE(stage.has(flags::EVENT_TOWN10_GYM_GATE0_UNLOCKED));
  // With the guardian beaten, a wrong answer ends at the text; nobody walks up or challenges.
  EXPECT_EQ(stage.press(15, 7, false).back(), "say _Town10GymQuizWrongText");
  EXPECT_THAT(stage.press(15, 7, true), testing::Not(Contains("sound Go_Inside"))) << "it is open already";
}

// In "vessik" a guardian only lectures until a wrong answer at his machine, here the one at 10,1.
// In "tobrin" he can be challenged from the start.
TEST(Island, GuardiansOfTheThirdEditionLectureBehindClosedGates) {
  for (const char* edition : {"tobrin", "vessik"}) {
    Island stage(edition);
    stage.enter(maps::TOWN10_GYM);
    // Compared as a string_view, so the letters count and not the addresses of the two literals.
    bool third = edition == std::string_view("vessik");
    EXPECT_THAT(stage.talk(texts::TEXT_TOWN10GYM_TRAINER3),
                ElementsAre(third ? "say _Town10GymQuizLecture2Text" : "engage TOWN10GYM_TRAINER3"));
    stage.press(10, 1, false);
    EXPECT_THAT(stage.talk(texts::TEXT_TOWN10GYM_TRAINER3), ElementsAre("engage TOWN10GYM_TRAINER3"));
  }
}

}  // namespace
}  // namespace gen1
