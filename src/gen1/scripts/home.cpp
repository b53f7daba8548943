// Home: the mother downstairs, and the mentor in the town's street once the story is over.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Each jump tests the result of the check_flag row before it. Without the starter she only says
// the wake-up text and jumps to "end"; with it the rows from "rest" run. The healing and its tune
// stand between the two fades, so that the party is restored while the screen is white.
constexpr ScriptRow MOTHER[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_true", "rest"},
    {"show_text", lines::HomeHouse1FMomWakeUp},
    {"jump", "end"},
    {"label", "rest"},
    {"show_text", lines::HomeHouse1FMomRest},
    {"fade", "out", "white"},
    {"heal_party"},
    {"play_once", songs::Music_KvvtHealed},
    {"fade", "in", "white"},
    {"show_text", lines::HomeHouse1FMomLookingGreat},
};

// Written out here instead of taken from lines; the first is shown before the mentor's battle and
// the second after it is won.
constexpr std::string_view MENTORS_CHALLENGE =
                               "Champion! I have\nwatched every step\vyou took.\fNow show an old\nresearcher what\vyou have learned!",
                           PRAISE = "Splendid! There is\nnothing left that\vI could teach you!";

// The battle needs both conditions: the champion rival is beaten and the mentor is not. If
// start_battle gives false, the rows jump to "end" with the flag unset, so the challenge comes
// again at the next talk. After a win the flag sends each later talk to "advice", where the
// starter flag chooses between the two ordinary texts.
constexpr ScriptRow MENTOR_AT_HOME[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_CHAMPION_RIVAL},
    {"jump_if_false", "advice"},
    {"check_flag", flags::EVENT_BEAT_PROF_MENTOR},
    {"jump_if_true", "advice"},
    {"show_text", MENTORS_CHALLENGE},
    {"start_battle", "trainer", classes::OPP_PROF_MENTOR, starterParty},
    {"jump_if_false", "end"},
    {"set_flag", flags::EVENT_BEAT_PROF_MENTOR},
    {"show_text", PRAISE},
    {"jump", "end"},
    {"label", "advice"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_true", "unsafe"},
    {"show_text", lines::HomeTownMentorHeyWait},
    {"jump", "end"},
    {"label", "unsafe"},
    {"show_text", lines::HomeTownMentorItIsUnsafe},
};

constexpr TalkRow HOME_TOWN_TALK[] = {{texts::TEXT_HOMETOWN_MENTOR, MENTOR_AT_HOME}},
                  HOME_HOUSE_TALK[] = {{texts::TEXT_HOMEHOUSE1F_MOM, MOTHER}};
constexpr MapModule HOME_MAPS[] = {{.map = maps::HOME_TOWN, .talk = HOME_TOWN_TALK}, {.map = maps::HOME_HOUSE_1F, .talk = HOME_HOUSE_TALK}};

}  // namespace

std::span<const MapModule> homeMaps() { return HOME_MAPS; }

}  // namespace gen1
