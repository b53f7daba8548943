// The mentor's laboratory, as far as all editions share it: the talk about the parcel, and how the rival walks up to a new trainer.
#pragma once

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1::lab {

// Used both as the object number in script rows and for `npcByIndex`, so the two must keep meaning
// the same person.
constexpr int RIVAL = 1;  // map object
// Where the rival stops when he is called in during the delivery: he is placed at (4, 7) and walks
// four cells up to here.
constexpr core::Cell RIVALS_PLACE{4, 3};
constexpr int EXIT_ROW = 6;  // from this row on the rival stops a new trainer

// The rival walks to a free cell beside the player and faces him.
void approach(std::vector<ScriptRow>& rows, const Overworld& ow, const Actor& rival, core::Cell player);
void placeLabObjects(Overworld& ow);  // places the mentor and the KIVDEXes by the flags: a save from a cartridge has nothing else

// The last row moves the player from row 6 back to row 5, above `EXIT_ROW`, so the hook is quiet
// again until the next attempt to leave. As a template it can be made for a mentor with another
// object number.
template <int MENTOR>
constexpr ScriptRow DONT_GO_AWAY[] = {
    {"face_object", MENTOR, "down"},
    {"face_object", RIVAL, "down"},
    {"show_text", lines::MentorsLabMentor1DontGoAwayYet},
    {"move_player", "up", 1},
};

// The player cannot leave without a creature, nor with one before the rival has fought it. `challenge` makes the rival's rows.
template <int MENTOR, auto challenge>
bool stepToTheDoor(Overworld& ow, int x, int y) {
  // A script may be started only while the runner is idle. Returning false during a script leaves
  // the step to whatever else handles it.
  if (y < EXIT_ROW || ow.runner->isRunning()) return false;
  if (!hasFlag(ow, flags::EVENT_GOT_STARTER)) {
    // A player who has not yet followed the mentor in may still walk out freely.
    if (!hasFlag(ow, flags::EVENT_FOLLOWED_MENTOR_INTO_LAB)) return false;
    // Returning true after this marks the step as dealt with, so nothing else acts on it.
    ow.runner->run(DONT_GO_AWAY<MENTOR>);
    return true;
  }
  // Null while the rival is hidden. It is tested before `*rival` is used below, and without him
  // the player may simply leave.
  Ref<Actor> rival = ow.npcByIndex(RIVAL);
  if (hasFlag(ow, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB) || !rival) return false;
  // `challenge` gets the cell just stepped on, so the rows fit this very position: a step to (5,
  // 6) makes the rival walk to a cell next to (5, 6). The rival also goes along as the script's
  // own person.
  ow.runner->run(challenge(ow, *rival, {x, y}), {.npc = rival});
  return true;
}

// The tests run from the latest stage of the story to the earliest, and the first that fits
// decides. The rating comes first, then the gift of five balls, then the talk about the KIVDEX,
// the battle and the parcel. A player who has fought the rival and carries the parcel, but has no
// KIVDEX or balls, passes `balls`, `kivdex`, `battled` and `parcel` to reach `delivery`. With
// `VESSIK` the KIVDEX check becomes a plain jump to `rating`, so the `jump_if_false` after it is
// not reached. The delivery sets its flags only after its texts, and they steer the next talk.
template <int MENTOR, bool VESSIK>
constexpr ScriptRow MENTOR_TALK[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_HOME_TOWN_AFTER_GETTING_KIVBALLS},
    {"jump_if_true", "rating"},
    {"check_dex_owned", 2},
    {"jump_if_false", "balls"},
    VESSIK ? ScriptRow{"jump", "rating"} : ScriptRow{"check_flag", flags::EVENT_GOT_KIVDEX},
    {"jump_if_false", "balls"},
    {"label", "rating"},
    {"show_text", lines::MentorsLabMentor1HowIsYourKivdex},
    {"dex_rating"},
    {"jump", "end"},

    {"label", "balls"},
    {"check_item", items::KIV_BALL},
    {"jump_if_true", "come"},
    {"check_flag", flags::EVENT_BEAT_ROUTE22_RIVAL_1ST_BATTLE},
    {"jump_if_false", "kivdex"},
    {"check_flag", flags::EVENT_GOT_KIVBALLS_FROM_MENTOR},
    {"jump_if_true", "come"},
    {"give_item", items::KIV_BALL, 5},  // a full bag ends the talk, and the mentor offers them again
    {"set_flag", flags::EVENT_GOT_KIVBALLS_FROM_MENTOR},
    {"text_sound", sounds::Get_Key_Item},
    {"show_text", lines::MentorsLabMentor1ReceivedKivballs},
    {"show_text", lines::MentorsLabMentor1KivballsExplanation},
    {"jump", "end"},
    {"label", "come"},
    {"show_text", lines::MentorsLabMentor1ComeSeeMe},
    {"jump", "end"},

    {"label", "kivdex"},
    {"check_flag", flags::EVENT_GOT_KIVDEX},
    {"jump_if_false", "battled"},
    {"show_text", lines::MentorsLabMentor1DezAroundTheWorld},
    {"jump", "end"},
    {"label", "battled"},
    {"check_flag", flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB},
    {"jump_if_true", "parcel"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_true", "fight"},
    {"show_text", lines::MentorsLabMentor1WhichOneDoYouWant},
    {"jump", "end"},
    {"label", "fight"},
    {"show_text", lines::MentorsLabMentor1YourDezCanFight},
    {"jump", "end"},
    {"label", "parcel"},
    {"check_item", items::MENTORS_PARCEL},
    {"jump_if_true", "delivery"},
    {"show_text", lines::MentorsLabMentor1RaiseYourYoungDez},
    {"jump", "end"},

    {"label", "delivery"},
    {"text_sound", sounds::Get_Key_Item},
    {"show_text", lines::MentorsLabMentor1DeliverParcel},
    {"show_text", lines::MentorsLabMentor1ParcelThanks},
    {"take_item", items::MENTORS_PARCEL, 1},
    {"stop_music"},
    {"play_music", songs::Music_MeetRival, rivalStart},
    {"show_text", lines::MentorsLabRivalGramps},
    {"follower_make_way"},
    {"show_object", maps::MENTORS_LAB, objects::MENTORSLAB_RIVAL},
    {"place_npc", RIVAL, 4, 7, "up"},
    {"move_npc_to", RIVAL, RIVALS_PLACE.x, RIVALS_PLACE.y},
    {"play_music", songs::Music_MentorsLab},
    {"face_object", RIVAL, "up"},
    {"face_object", MENTOR, "down"},
    {"show_text", lines::MentorsLabRivalWhatDidYouCallMeFor},
    {"face_object", RIVAL, "up"},
    {"face_object", MENTOR, "down"},
    {"show_text", lines::MentorsLabMentor1Request},
    {"face_object", RIVAL, "up"},
    {"face_object", MENTOR, "down"},
    {"show_text", lines::MentorsLabMentor1Invention},
    {"text_sound", sounds::Get_Key_Item},
    {"show_text", lines::MentorsLabMentor1GotKivdex},
    {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_KIVDEX1},
    {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_KIVDEX2},
    {"face_object", RIVAL, "up"},
    {"face_object", MENTOR, "down"},
    {"show_text", lines::MentorsLabMentor1ThatWasMyDream},
    {"face_object", RIVAL, "right"},
    {"show_text", lines::MentorsLabRivalLeaveItAllToMe},
    {"set_flag", flags::EVENT_GOT_KIVDEX},
    {"set_flag", flags::EVENT_MENTOR_GOT_PARCEL},
    {"hide_object", maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN_SLEEPY},
    {"show_object", maps::TOWN2_CITY, VESSIK ? objects::TOWN2CITY_TUTOR : objects::TOWN2CITY_OLD_MAN},
    {"stop_music"},
    {"play_music", songs::Music_MeetRival, rivalStart},
    {"move_npc_to", RIVAL, 4, 7},
    {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_RIVAL},
    {"play_music", songs::Music_MentorsLab},
    {"set_flag", flags::EVENT_1ST_ROUTE22_RIVAL_BATTLE},
    {"clear_flag", flags::EVENT_2ND_ROUTE22_RIVAL_BATTLE},
    {"set_flag", flags::EVENT_ROUTE22_RIVAL_WANTS_BATTLE},
    {"show_object", maps::ROUTE_22, objects::ROUTE22_RIVAL1},
};

}  // namespace gen1::lab
