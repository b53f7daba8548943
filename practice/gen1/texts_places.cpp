/*
 * Holds the words of signs and townspeople as one constant table of label and prose, and hands it
 * out through placeLines. The labels are not free names: Names::line in world.cpp builds the same
 * text from a place id and a role, and the maps refer to the words by it. For example, place
 * HOME_TOWN and role ORCHARD_SIGN give "_HomeTownOrchardSignText". Trainers need three entries,
 * with Battle, Won and After before the final Text, so role DIGGER1 in TOWN2_GYM has
 * "_Town2GymDigger1BattleText" and two more. If a place or a role is renamed, its labels here must
 * follow.
 */
#include "practice/gen1/texts.hpp"

namespace practice::gen1 {

// Signs, and people who have only one line.
constexpr Line PLACE_LINES[] = {
    {"_HomeTownOrchardSignText", "NOOKTON/A good place to start from.|The apples are for everybody."},
    {"_HomeTownLabSignText", "MENTOR'S LABORATORY/Please knock. Then come in anyway."},
    {"_HomeTownPondSignText", "No bathing! TEACUPPY are at home."},
    {"_HomeTownGirlText", "I'm raising a flower! It's that one. Or that one. They look alike when they're happy."},
    {"_HomeTownFisherText", "I've been fishing here for nine years.|One day I'll bring a hook."},
    {"_HomeTownPetText", "NAPSOCK: Pip!|It's wearing your left sock. It suits it."},
    {"_SemmetsHouseSister2Text", "With a map and a sandwich you can get anywhere."},
    {"_SemmetsHouseTownMapText", "It's a big map of the land. Somebody has drawn a sea serpent into the duck pond."},
    {"_MentorsLabMentor2Text", "MENTOR: This way, this way!"},
    {"_MentorsLabKivdex1Text", "It's a thick little book. The pages are empty, and hum."},
    {"_MentorsLabKivdex2Text", "A second one, with {RIVAL}'s name on it. In {RIVAL}'s handwriting."},
    {"_MentorsLabScientist1Text", "I study what KIVVET dream of. Mostly food."},
    {"_MentorsLabScientist2Text", "MENTOR has written forty books, and lost thirty-eight."},

    {"_MentorsLabPetText", "EMBRUIN: Brum!|It has just had coal for breakfast. MENTOR would never part with this one."},
    {"_Route1SignText", "ROUTE 1/NOOKTON and MARKET BARROW"},
    {"_Route1LedgeSignText", "Hop down where you like! Coming back up, please use the path."},
    {"_Route1Youngster2Text", "See those little banks? You can jump off them!|I've done it forty times. I'm late for school."},

    {"_Town2CitySchoolSignText", "SCHOOL OF KIVVET/We learn by doing. We did windows last week."},
    {"_Town2CityGymSignText", "MARKET BARROW GYM/Leader: MOLDWARP/He who digs"},
    {"_Town2CityKivcenterSignText", "HEALING HOUSE/Tired? Come in!"},
    {"_Town2CityMartSignText", "THE SHOP/If we haven't got it, you don't need it."},
    {"_Town2CityWomanText", "There used to be a market here every day. Now it's every other day, and twice as loud."},
    {"_Town2CityBakerText", "Buns! Warm buns! One for you and one for each of your friends.|All six? Oh dear."},
    {"_Town2CityGentlemanText", "I sell single socks. Business is good, thanks to NAPSOCK."},
    {"_Town2CityPetText", "LETTERN: Kree?|It looks at you, then at its letters. Nothing for you today."},
    {"_Town2MartShopperText", "HERB DROPS, KNEE RUB, COOL CREAM... I'm not ill. I'm a grandmother."},
    {"_Town2MartBoyText", "I came for bread. They have no bread. They have eleven kinds of ball!"},
    {"_Town2KivcenterGentlemanText", "They look after KIVVET here, day and night, and never send a bill."},
    {"_Town2KivcenterGirlText", "My BOOTNAP caught a cold. It left the boot open."},
    {"_Town2SchoolHouseTeacherText", "Read the blackboard, it's all in the test.|There is no test. But read it."},
    {"_Town2SchoolHouseBoyText", "I write everything into my notebook. Don't look at the last page!"},

    {"_Town2GymDigger1BattleText", "Who left the light on up there?"},
    {"_Town2GymDigger1WonText", "I've hit rock!"},
    {"_Town2GymDigger1AfterText", "Dig where you stand, MOLDWARP says. Never in the hall, though. Not again."},
    {"_Town2GymDigger2BattleText", "Halt! This tunnel is still wet!"},
    {"_Town2GymDigger2WonText", "Caved in!"},
    {"_Town2GymDigger2AfterText", "My toad has a chapel on its back. On Sundays we can't get a seat."},
    {"_Town2GymScoutBattleText", "I've mapped every corner in here. You're not on the map!"},
    {"_Town2GymScoutWonText", "Now you are."},
    {"_Town2GymScoutAfterText", "\"Here be a strong one.\" I've written it beside you."},

    {"_Route2SignText", "ROUTE 2/MARKET BARROW and HUSH WOOD"},
    {"_Route2KiteBoyBattleText", "My kite flies higher than yours! You haven't got one? Then I win already!"},
    {"_Route2KiteBoyWonText", "It got stuck in a tree!"},
    {"_Route2KiteBoyAfterText", "LETTERN bring the kite back when the string breaks. They think it's mail."},
    {"_Route2GardenerBattleText", "Mind the seedlings! You stepped on them? Right! That's it!"},
    {"_Route2GardenerWonText", "Uprooted!"},
    {"_Route2GardenerAfterText", "They were weeds, to be honest. But it's the thought."},
    {"_FirstForestSignText", "HUSH WOOD/Please whisper.|The path further in is still being swept."},
    {"_FirstForestSweeperText", "I'm sweeping the path. The trees don't help.|Come back when there's more of it!"},
    {"_FirstForestYoungster1Text", "Shh! If you're quiet you can hear them knitting."},

    {"_Route22GateSignText", "LEAGUE GATE/Wet paint! Come back with eight pins, or a brush."},
};

// Gives a view of the table without copying it. The array and the literals it points to last for
// the whole run, so the caller may keep the span and the views in it. The length comes from the
// array itself, so a new entry needs no change here. Labels must match to the letter, capitals
// included: ROUTE_2 with KITE_BOY becomes Route2KiteBoy, because each part between underscores
// keeps its first letter large and makes the rest small. The lines of the third edition also
// replace others by label, so a label changed here must be changed there too.
std::span<const Line> placeLines() { return PLACE_LINES; }

}  // namespace practice::gen1
