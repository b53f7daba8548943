/*
 * Holds the third edition's own lines as one constant table of label and prose, and lends it out
 * as a span. The label says which text an entry is; the prose carries its placeholders in braces
 * and its breaks as `|`, and nothing is replaced or laid out here. Long prose is split into
 * neighbouring literals, which the language joins without a gap, so the space between two words
 * has to stand inside one of them.
 */
#include "practice/gen1/texts.hpp"

namespace practice::gen1 {

// Only the third edition says these, some of them in place of what the others say.
constexpr Line LINES[] = {
    {"_HomeTownMentorNearMissText", "Phew. My knees!|Something in this grass has been staring at you. Stand back!"},
    {"_HomeTownMentorReliefText", "There! A GOSLINK.|They take the first face they see for their mother. It would have been yours."},

    {"_MentorsLabMentor1ChooseADezText",
     "MENTOR: {RIVAL}? Ah. I did say noon. And it is... let's not look at the clock.|Here, {PLAYER}! A KIVVET lives in the ball on that "
     "table. It's for you!"},
    {"_MentorsLabMentor1WhichOneDoYouWantText", "MENTOR: Go on, {PLAYER}, take the ball! It won't bite. It's asleep."},
    {"_MentorsLabMentor1RaiseYourYoungDezText", "MENTOR: Have a word with your GOSLINK now and then. It's a good listener."},
    {"_MentorsLabMentor1GiftText",
     "MENTOR: Well, {PLAYER}... I've only got the one from the grass.|It has been asking for you ever since. At least I think that's what "
     "it says."},
    {"_MentorsLabMentor1ReceivedFollowerText", "{PLAYER} got a {RAM:wNameBuffer}!"},
    {"_MentorsLabBallThoseText", "That's a KIV BALL. Somebody in there is snoring."},
    {"_MentorsLabRivalGoAheadAndChooseText", "{RIVAL}: I'll get a better one than you. I know where Gramps hides them."},
    {"_MentorsLabRivalTakesBall1Text", "{RIVAL}: No way! I've waited since breakfast!"},
    {"_MentorsLabRivalTakesBall2Text", "{RIVAL} snatched the KIV BALL!"},
    {"_MentorsLabRivalTakesBall3Text", "MENTOR: {RIVAL}! That one was for {PLAYER}!"},
    {"_MentorsLabRivalTakesBall4Text", "{RIVAL}: It jumped into my hand! You all saw it!"},
    {"_MentorsLabRivalTakesBall5Text", "MENTOR: Nobody saw it. But keep it, before it wakes up."},
    {"_MentorsLabRivalWhatDidYouCallMeForText", "{RIVAL}: You called? Look how mine has grown! By a whole sock!"},
    {"_MentorsLabFollowerDislikesBalls1Text", "GOSLINK: Peep!|MENTOR: Dear me. It has climbed out of its ball again."},
    {"_MentorsLabFollowerDislikesBalls2Text", "It would rather see where you go. Let it walk behind you!"},
    {"_MentorsLabGirlText", "I water the plants. One of them says thank you."},

    {"_Town2CityTutorApologyText", "I've had my coffee! So sorry I lay in your way.|Let me make up for it. This is how you make a friend!"},
    {"_Town2CityTutorLosingMyTouchText", "It hopped out again. Hm! I must be losing my touch."},
    {"_Town2CityOldManShowYouAgainText", "I've been practising! On a teapot. Shall I show you once more?"},
    {"_Town2CityOldManWatchCloselyText", "Then watch closely!"},
    {"_Town2CityOldManNotGoodEnoughText", "Not good enough for you? The teapot was impressed."},
    {"_KivcenterAssistantText", "It's in charge of the hot-water bottles. It tests them all itself."},
    {"_FirstForestLeavingSignText", "You're leaving HUSH WOOD. You may sneeze now."},
};

// The table is visible in this file alone, and this is the way to it. It lives as long as the
// program, so the span can be kept without copying. Its length comes from the array: a new entry
// needs no count to be changed, and the order stays that of the table.
std::span<const Line> thirdLines() { return LINES; }

}  // namespace practice::gen1
