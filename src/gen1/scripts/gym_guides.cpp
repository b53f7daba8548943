// The guides beside the gyms' doors.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Builds the short scripts of the gym guides, who give advice until the leader is beaten and
// another line afterwards. The template fills in one flag and two lines; the first guide has a
// longer script with a question. Jumps here count rows from 1: with the flag set, row 2 goes to
// row 5, the later line, while the advice in row 3 is followed by a jump to 6, past the last row,
// which ends the script. Adding a row means renumbering both jumps.
template <const std::string_view& BEATEN, const std::string_view& ADVICE, const std::string_view& AFTER>
constexpr ScriptRow GYM_GUIDE[] = {{"check_flag", BEATEN}, {"jump_if_true", 5}, {"show_text", ADVICE}, {"jump", 6}, {"show_text", AFTER}};

// Both answers lead to the advice: yes shows one line before it, no another. Jumps go to labels
// instead of row numbers, so rows can be added without counting.
constexpr ScriptRow FIRST[] = {
    {"check_flag", flags::EVENT_BEAT_LEADER1},
    {"jump_if_true", "beaten"},
    {"ask", lines::Town3GymGymGuidePreAdvice},
    {"jump_if_false", "free"},
    {"show_text", lines::Town3GymGymGuideLetsGo},
    {"jump", "advice"},
    {"label", "free"},
    {"show_text", lines::Town3GymGymGuideFreeService},
    {"label", "advice"},
    {"show_text", lines::Town3GymGymGuideAdvice},
    {"jump", "end"},
    {"label", "beaten"},
    {"show_text", lines::Town3GymGymGuidePostBattle},
};

// The guide for the fourth leader stands in the game hall, so his row has that map's text but
// tests EVENT_BEAT_LEADER4.
constexpr TalkRow GYM_1[] = {{texts::TEXT_TOWN3GYM_GYM_GUIDE, FIRST}},
                  GYM_2[] = {{texts::TEXT_TOWN4GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_LEADER2, lines::Town4GymGymGuideAdvice, lines::Town4GymGymGuideLeaderBeaten>}},
                  GYM_3[] = {{texts::TEXT_TOWN5GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_LT_LEADER3, lines::Town5GymGymGuideAdvice, lines::Town5GymGymGuideLeaderBeaten>}},
                  CORNER_GUIDE[] =
                      {{texts::TEXT_GAMECORNER_GYM_GUIDE,
                        GYM_GUIDE<flags::EVENT_BEAT_LEADER4, lines::GameCornerGymGuideAdvice, lines::GameCornerGymGuideRareDez>}},
                  GYM_5[] = {{texts::TEXT_TOWN8GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_LEADER5, lines::Town8GymGymGuideAdvice, lines::Town8GymGymGuideLeaderBeaten>}},
                  GYM_6[] = {{texts::TEXT_TOWN9GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_LEADER6, lines::Town9GymGymGuideAdvice, lines::Town9GymGymGuideLeaderBeaten>}},
                  GYM_7[] = {{texts::TEXT_TOWN10GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_LEADER7, lines::Town10GymGymGuideAdvice, lines::Town10GymGymGuideLeaderBeaten>}},
                  GYM_8[] = {{texts::TEXT_TOWN2GYM_GYM_GUIDE,
                              GYM_GUIDE<flags::EVENT_BEAT_BOSS, lines::Town2GymGymGuidePreBattle, lines::Town2GymGymGuidePostBattle>}};
// The game hall is also listed in gameCornerMaps with its own talk rows; this entry adds only the
// guide.
constexpr MapModule GYM_GUIDE_MAPS[] = {
    {.map = maps::TOWN3_GYM, .talk = GYM_1},          {.map = maps::TOWN4_GYM, .talk = GYM_2}, {.map = maps::TOWN5_GYM, .talk = GYM_3},
    {.map = maps::GAME_CORNER, .talk = CORNER_GUIDE}, {.map = maps::TOWN8_GYM, .talk = GYM_5}, {.map = maps::TOWN9_GYM, .talk = GYM_6},
    {.map = maps::TOWN10_GYM, .talk = GYM_7},         {.map = maps::TOWN2_GYM, .talk = GYM_8},
};

}  // namespace

std::span<const MapModule> gymGuideMaps() { return GYM_GUIDE_MAPS; }

}  // namespace gen1
