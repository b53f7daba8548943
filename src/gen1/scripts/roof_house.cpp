// Two houses of the department store's town: the house on the roof with its ball and blackboard, and the gang's old chief.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"
#include "render/standing_menu.hpp"

namespace gen1 {
namespace {

// Scripts two houses: one with a ball to take, a blackboard and a notebook, the other with a
// former chief who can be fought. Talks go through script rows that test and set event flags,
// while presses on the blackboard and notebook are matched by cell in pressInRoofHouse. The ball
// disappears only after its creature has been received: "got" runs on into "gone", which hides it.
// With no room, the script ends earlier, so the ball stays for another try.
constexpr ScriptRow ROOFLING_BALL[] = {
    {"check_flag", flags::EVENT_GOT_ROOFLING},
    {"jump_if_true", "gone"},
    {"give_kivvet", species::ROOFLING, 25, false, true},
    {"jump_if_true", "got"},
    {"show_text", lines::BoxIsFull},
    {"jump", "end"},
    {"label", "got"},
    {"set_flag", flags::EVENT_GOT_ROOFLING},
    {"label", "gone"},
    {"hide_object", maps::TOWN7_MANSION_ROOF_HOUSE, objects::TOWN7MANSION_ROOF_HOUSE_ROOFLING_KIVBALL},
};

void linkHelp(Scene& scene) {
  static constexpr std::string_view INFOS[] = {lines::Town7MansionRoofHouseLinkInfo1, lines::Town7MansionRoofHouseLinkInfo2,
                                               lines::Town7MansionRoofHouseLinkInfo3};
  scene.say(lines::Town7MansionRoofHouseLinkHelp1);
  Ref<core::ScreenState> question = scene.sayAndKeep(lines::Town7MansionRoofHouseLinkHelp2);
  {
    // The count is fixed at four, so a shorter text leaves the last rows empty and further lines
    // of a longer one are not shown.
    std::vector<std::string> rows(4);  // one for each line of the text
    std::string_view text = scene.game.dataset["text"][lines::Town7MansionRoofHouseLinkHowTo].text();
    for (std::string& row : rows) {
      row = text.substr(0, text.find('\n'));
      // The extra 1 skips the line break, and the minimum stops at the end of the text, where
      // removing more would be undefined. For "A\nB" the first pass removes 2 characters, the
      // second only 1, and later rows come out empty.
      text.remove_prefix(std::min(row.size() + 1, text.size()));
    }
    render::StandingMenu menu(scene, rows, {.tw = 15, .th = 10, .rowStep = 2, .itemY = 2});
    // The menu stays open after each explanation, so several can be read in turn. The fourth row
    // or a cancel gives a value outside 1 to 3 and ends the loop.
    for (int row; (row = menu.ask()) >= 1 && row <= 3;) scene.say(INFOS[row - 1]);
  }
  // The question was kept on the stack beneath the menu and has to be removed by hand.
  core::leave(*scene.game.stack, question.get());
}

constexpr ScriptRow NOTEBOOK[] = {{"show_text", lines::Town7MansionRoofHouseNotebook}};

bool pressInRoofHouse(Overworld& ow, int x, int y) {
  // The blackboard covers two cells, (3, 0) and (4, 0), and the notebook one, (3, 4). Any other
  // cell returns false, without starting a script.
  if (y == 0 && (x == 3 || x == 4))
    ow.runner->run(linkHelp);
  else if (x == 3 && y == 4)
    ow.runner->run(NOTEBOOK);
  else
    return false;
  return true;
}

// These two speeches are written out here, unlike the other texts, which are named through
// lines::. Their control characters are part of the text's layout.
constexpr std::string_view CHIEFS_CHALLENGE = "You! Have you come\nto end what I\vbuilt?\fMy gang may be\nscattered, but I\vbow to nobody!",
                           CHIEFS_DEFEAT =
                               "So it is true.\nYou are stronger\vthan all of us.\fIt is over. There\nis no gang any\vmore. Leave me.";

// The challenge needs the champion rival beaten and the chief not yet beaten; otherwise the rows
// go to his ordinary talk. A lost battle ends the script before the flag is set, so he offers the
// fight again. After a win only "talk" is left.
constexpr ScriptRow CHIEF[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_CHAMPION_RIVAL},
    {"jump_if_false", "talk"},
    {"check_flag", flags::EVENT_BEAT_TOWN7_CHIEF},
    {"jump_if_true", "talk"},
    {"show_text", CHIEFS_CHALLENGE},
    {"start_battle", "trainer", classes::OPP_CHIEF, 1},
    {"jump_if_false", "end"},
    {"set_flag", flags::EVENT_BEAT_TOWN7_CHIEF},
    {"show_text", CHIEFS_DEFEAT},
    {"jump", "end"},
    {"label", "talk"},
    {"show_text", lines::Town7ChiefHouseChief},
};

constexpr TalkRow BALL_TALK[] = {{texts::TEXT_TOWN7MANSION_ROOF_HOUSE_ROOFLING_KIVBALL, ROOFLING_BALL}},
                  CHIEF_TALK[] = {{texts::TEXT_TOWN7CHIEFHOUSE_CHIEF, CHIEF}};
// The ball is reached by talking, as it is a map object; the blackboard and notebook are plain
// cells and need the onInteract hook.
constexpr MapModule ROOF_HOUSE_MAPS[] = {
    {.map = maps::TOWN7_MANSION_ROOF_HOUSE, .talk = BALL_TALK, .onInteract = pressInRoofHouse},
    {.map = maps::TOWN7_CHIEF_HOUSE, .talk = CHIEF_TALK},
};

}  // namespace

std::span<const MapModule> roofHouseMaps() { return ROOF_HOUSE_MAPS; }

}  // namespace gen1
