/*
 * Gives the cartridge its wording: lines that are found by label, names that are found by number,
 * and the words that players put together in easy chat. The tables at the top hold the content,
 * and writeWords at the end turns them into nested tables and hands these over under two paths.
 * Much of the meaning lies in positions: the place of a pocket or of a word decides its number,
 * and two lists about the groups run side by side. Changing the order of entries there therefore
 * changes what a number stands for, while the labelled lines may stand in any order.
 */
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// Both are views of literals, which live as long as the program, so nothing is copied until the
// tables are filled. The key has to match the label letter by letter, as it is handed on unchanged
// and nothing here checks whether such a label exists.
struct RomLine {
  std::string_view key, words;
};
// Names in braces are places to be filled in while playing, and a bar parts the pages. The number
// in a brace says which value is meant and not where it stands: gText_SwitchedKvvtItem names
// {STRVAR2} before {STRVAR1}, and gText_DezForgotOldMoveAndDezLearnedNewMove names the third
// before the second. When rewording a line, keep each number with its meaning. Many lines stand
// here twice or more under different labels, such as Text_CutTreeDown and Text_WantToCut, so a new
// wording has to go into each of them. A space at the front is not a slip: writeWords takes it as
// the sign of a piece.
constexpr RomLine ROM_LINES[] = {
    // Field moves.
    {"gText_CantUseHere", "Not here, of all places."},
    {"gText_AlreadySurfing", "You are out on the water already."},
    {"gText_NothingToCut", "There is nothing to snip here."},
    {"gText_CantSurfHere", "You would only get wet feet here."},
    {"gText_CurrentIsTooFast", "The water is in far too great a hurry."},
    {"gText_EnjoyCycling", "Enjoy the ride! Swimming can wait."},
    {"gText_InUseAlready_PM", "The lamp is lit already."},
    {"gText_NotEnoughHp", "It is too tired for that."},
    {"gText_CantUseUntilNewBadge", "You need another badge for that."},
    {"Text_CutTreeDown", "A sapling bars the way. Snip it?"},
    {"Text_WantToCut", "A sapling bars the way. Snip it?"},
    {"Text_TreeCanBeCutDown", "A thin little tree. Good shears would do."},
    {"Text_CantCut", "A thin little tree. Good shears would do."},
    {"Text_DezUsedMove", "{STRVAR1} used {STRVAR2}!"},
    {"Text_DezUsedFieldMove", "{STRVAR1} used {STRVAR2}!"},
    {"Text_UseRockSmash", "The rock has a crack in it. Give it a knock?"},
    {"Text_WantToSmash", "The rock has a crack in it. Give it a knock?"},
    {"Text_DezMaySmashRock", "The rock has a crack in it. One good knock..."},
    {"Text_CantSmash", "The rock has a crack in it. One good knock..."},
    {"Text_UseStrength", "A boulder. Lean on it together?"},
    {"Text_WantToStrength", "A boulder. Lean on it together?"},
    {"Text_DezMayPushBoulder", "A boulder. Somebody strong could shift it."},
    {"Text_CantStrength", "A boulder. Somebody strong could shift it."},
    {"Text_DezUsedStrengthCanMoveBoulders", "{STRVAR1} rolls up its sleeves.|Boulders will move now."},
    {"Text_DezUsedStrength", "{STRVAR1} rolls up its sleeves.|Boulders will move now."},
    {"Text_StrengthMadeMovingBouldersPossible", "Boulders move today. Just push."},
    {"Text_StrengthActivated", "Boulders move today. Just push."},
    {"Text_UseWaterfall", "A tall waterfall. Swim up it?"},
    {"Text_WantToWaterfall", "A tall waterfall. Swim up it?"},
    {"Text_DezUsedWaterfall", "{STRVAR1} swims straight up!"},
    {"Text_WallOfWaterCrashingDown", "A wall of water. Nobody swims up that. Yet."},
    {"Text_CantWaterfall", "A wall of water. Nobody swims up that. Yet."},
    {"Text_LooksLikeNothingHere", "Nobody is at home here, it seems."},
    {"Text_FailSweetScent", "Nobody is at home here, it seems."},
    {"Text_WantToSurf", "The water is calm. Set sail?"},
    {"gText_WantToUseSurf", "The water is calm. Set sail?"},
    {"Text_UsedSurf", "{STRVAR1} used {STRVAR2}!"},
    {"gText_PlayerUsedSurf", "{STRVAR1} used {STRVAR2}!"},
    {"Text_CurrentTooFast", "The water is in far too great a hurry."},
    {"Text_WantToDive", "It is deep and dark down there. Dive?"},
    {"Text_CantDive", "It is deep and dark down there."},
    {"Text_DezUsedDive", "{STRVAR1} used {STRVAR2}!"},
    {"Text_WantToSurface", "Light falls in from above. Come up?"},
    {"Text_CantSurface", "Light falls in from above."},
    // Found items.
    {"Text_FoundOneItem", "{PLAYER} found one {STRVAR2}!"},
    {"Text_FoundXCoins", "{PLAYER} found {STRVAR1} {STRVAR2}!"},
    {"Text_NothingToPutThemIn", "But there is no purse to put them in."},
    {"Text_CoinCaseIsFull", "But the purse is full to the brim."},
    {"Text_PutCoinsAwayInCoinCase", "{PLAYER} put the {STRVAR2} into the purse."},
    {"Text_PutItemAway", "{PLAYER} put the {STRVAR2} with the {STRVAR3}."},
    {"Text_TooBadBagFull", "But the bag is full."},
    {"Text_DugUpItemFromGround", "{PLAYER} dug up one {STRVAR2}!"},
    {"gText_NotEvenANibble", "Not even a nibble."},
    {"gText_KivvetOnHook", "Something pulls!"},
    {"gText_ItemFinderNearby", "The fork hums. There is something about."},
    {"gText_ItemfinderResponding", "The fork hums. There is something about."},
    {"gText_ItemFinderOnTop", "The fork points straight down!"},
    {"gText_ItemfinderShakingWildly", "The fork points straight down!"},
    {"gText_ItemFinderNothing", "The fork says nothing."},
    {"gText_NopeTheresNoResponse", "The fork says nothing."},
    {"gText_CantDismountBike", "You can't get off here."},
    // Items.
    {"gText_MentorForbidsUseOfItemHere", "“{PLAYER}! There is a time for everything,” somebody once said."},
    {"gText_DadsAdvice", "“{PLAYER}! There is a time for everything,” Dad always says."},
    {"gText_ThereIsNoKivvet", "There is nobody with you."},
    {"gText_WontHaveEffect", "It would do nothing at all."},
    {"gText_KvvtHPRestoredByVar2", "{STRVAR1} feels better by {STRVAR2} HP."},
    {"gText_KvvtCuredOfPoison", "{STRVAR1} can taste its tea again."},
    {"gText_KvvtCuredOfParalysis", "{STRVAR1} can feel its feet again."},
    {"gText_KvvtWokeUp2", "{STRVAR1} is up."},
    {"gText_KvvtBurnHealed", "{STRVAR1} has cooled down."},
    {"gText_KvvtThawedOut", "{STRVAR1} has thawed."},
    {"gText_KvvtSnappedOutOfConfusion", "{STRVAR1} knows left from right again."},
    {"gText_KvvtGotOverInfatuation", "{STRVAR1} has got over it."},
    {"gText_KvvtBecameHealthy", "{STRVAR1} is as right as rain."},
    {"gText_KvvtBaseVar2StatIncreased", "{STRVAR1}'s {STRVAR2} went up."},
    {"gText_KvvtElevatedToLvVar2", "{STRVAR1} is now at level {STRVAR2}."},
    {"gText_KvvtFriendlyBaseVar2Fell", "{STRVAR1} likes you more. Its {STRVAR2} fell."},
    {"gText_KvvtFriendlyBaseVar2CantFall", "{STRVAR1} likes you more. Its {STRVAR2} can't fall."},
    {"gText_KvvtAdoresBaseVar2Fell", "{STRVAR1} adores you. Its {STRVAR2} fell."},
    {"gText_PPWasRestored", "Its moves feel fresh again."},
    {"gText_MovesPPIncreased", "{STRVAR1} will last longer."},
    {"gText_RepelEffectsLingered", "You still smell of the last one."},
    {"gText_PlayerUsedVar2", "{PLAYER} used the {STRVAR2}."},
    {"gText_UsedVar2WildLured", "{PLAYER} played the {STRVAR2}. Somebody listens."},
    {"gText_UsedVar2WildRepelled", "{PLAYER} played the {STRVAR2}. Everybody leaves."},
    {"gText_PlayedKivFlute", "{PLAYER} played the flute."},
    {"gText_PlayedKivFluteCatchy", "{PLAYER} played the flute.|One hums along."},
    {"gText_KivFluteAwakenedDez", "The tune woke everybody up."},
    {"gText_CoinCase", "Coins in the purse: {STRVAR1}"},
    {"gText_PowderQty", "Flour in the jar: {STRVAR1}"},
    {"gText_BagFullCouldNotRemoveItem", "There is no room left in the {STRVAR1}."},
    {"gText_MenuBag", "BAG"},
    {"gText_ItemCantBeHeld", "The {STRVAR1} is not for carrying about."},
    {"gText_KvvtWasGivenItem", "{STRVAR1} now carries the {STRVAR2}."},
    {"gText_KvvtAlreadyHoldingItemSwitch", "{STRVAR1} has its paws full with a {STRVAR2}.|Exchange the two?"},
    {"gText_SwitchedKvvtItem", "The {STRVAR2} came back, the {STRVAR1} went."},
    {"gText_ReceivedItemFromKvvt", "{STRVAR1} hands over the {STRVAR2}."},
    {"gText_KvvtNotHolding", "{STRVAR1} carries nothing."},
    {"gText_RemoveMailBeforeItem", "It has a letter to carry. Take that first."},
    // Learning moves, and evolution.
    {"gText_KvvtLearnedMove3", "{STRVAR1} learned {STRVAR2}!"},
    {"gText_KvvtAlreadyKnows", "{STRVAR1} knows {STRVAR2} already."},
    {"gText_KvvtCantLearnMove", "{STRVAR1} and {STRVAR2} do not go together."},
    {"gText_KvvtNeedsToReplaceMove", "{STRVAR1} wants to learn {STRVAR2}, but knows four moves.|Forget one of them?"},
    {"gText_KivSum_HmMovesCantBeForgotten", "One does not forget that."},
    // Texts of several pages, whose number must stay the same.
    {"gText_12PoofForgotMove", "One, two, and... gone!|{STRVAR1} has forgotten {STRVAR2}.|And..."},
    {"gText_1_2_and_Poof", "One, two, and... gone!"},
    {"gText_DezForgotOldMoveAndDezLearnedNewMove", "{STRVAR1} has forgotten {STRVAR3}.|And...|{STRVAR1} learned {STRVAR2}!"},
    {"gText_DezLearnedMove", "{STRVAR1} remembers {STRVAR2}!"},
    {"gText_DezIsTryingToLearnMove", "{STRVAR1} tries to remember {STRVAR2}. Four moves are all it can keep in mind.|Forget one of them?"},
    {"gText_WhichMoveShouldBeForgotten", "Which one may go?"},
    {"gText_StopLearningMove", "Let {STRVAR2} rest, then?"},
    {"gText_StopLearningMove2", "Do without {STRVAR2}, then?"},
    {"gText_MoveNotLearned", "{STRVAR1} did not learn {STRVAR2}. It does not mind."},
    {"gText_KvvtIsEvolving", "Oh? {STRVAR1} is up to something!"},
    {"gText_CongratsKvvtEvolved", "{STRVAR1} has grown into {STRVAR2}!"},
    // Single words.
    {"gText_HP3", "HP"},
    {"gText_Attack3", "ATTACK"},
    {"gText_Defense3", "DEFENCE"},
    {"gText_SpAtk3", "SP. ATTACK"},
    {"gText_SpDef3", "SP. DEFENCE"},
    {"gText_Speed2", "SPEED"},
    {"gText_ItemEffect_HP", "HP"},
    {"gText_ItemEffect_Attack", "ATTACK"},
    {"gText_ItemEffect_Defense", "DEFENCE"},
    {"gText_ItemEffect_SpAtk", "SP. ATTACK"},
    {"gText_ItemEffect_SpDef", "SP. DEFENCE"},
    {"gText_ItemEffect_Speed", "SPEED"},
    {"gText_Poison", "upset stomach"},
    {"gText_Sleep", "sleep"},
    {"gText_Burn", "burn"},
    {"gText_Ice", "chill"},
    {"gText_Paralysis", "pins and needles"},
    {"gText_Confusion", "muddle"},
    {"gText_Love", "crush"},
    // The older pair of the second family has other labels for many of these lines.
    {"gOtherText_DadsAdvice", "“{PLAYER}! There is a time for everything,” Dad always says."},
    {"gOtherText_NoKivvet", "There is nobody with you."},
    {"gOtherText_HPRestoredBy", "{STRVAR1} feels better by {STRVAR2} HP."},
    {"gOtherText_RegainedHealth", "{STRVAR1} is back on its feet."},
    {"gOtherText_CuredPoisoning", "{STRVAR1} can taste its tea again."},
    {"gOtherText_CuredParalysis", "{STRVAR1} can feel its feet again."},
    {"gOtherText_WokeUp", "{STRVAR1} is up."},
    {"gOtherText_BurnHealed", "{STRVAR1} has cooled down."},
    {"gOtherText_ThawedOut", "{STRVAR1} has thawed."},
    {"gOtherText_SnapConfusion", "{STRVAR1} knows left from right again."},
    {"gOtherText_GotOverInfatuation", "{STRVAR1} has got over it."},
    {"gOtherText_BecameHealthy", "{STRVAR1} is as right as rain."},
    {"gOtherText_BagFullCannotRemoveItem", "There is no room left in the bag."},
    {"gOtherText_CantBeHeld", "The {STRVAR1} is not for carrying about."},
    {"gOtherText_MailMustBeRemoved", "It has a letter to carry. Take that first."},
    {"gOtherText_AlreadyHolding", "{STRVAR1} has its paws full with a {STRVAR2}.|Exchange the two?"},
    {"gOtherText_WasGivenToHold", "{STRVAR1} now carries the {STRVAR2}."},
    {"gOtherText_TakenAndReplaced", "The {STRVAR2} came back, the {STRVAR1} went."},
    {"gOtherText_Hp2", "HP"},
    {"gOtherText_Attack", "ATTACK"},
    {"gOtherText_Defense", "DEFENCE"},
    {"gOtherText_Speed", "SPEED"},
    {"gOtherText_SpAtk2", "SP. ATTACK"},
    {"gOtherText_SpDef2", "SP. DEFENCE"},
    // The chat room: rows of its keyboard, phrases, and what is said about it. The person's name stands in front.
    {"gText_UnionRoomChatKeyboard_ABCDE", "ABCDE"},
    {"gText_UnionRoomChatKeyboard_FGHIJ", "FGHIJ"},
    {"gText_UnionRoomChatKeyboard_KLMNO", "KLMNO"},
    {"gText_UnionRoomChatKeyboard_PQRST", "PQRST"},
    {"gText_UnionRoomChatKeyboard_UVWXY", "UVWXY"},
    {"gText_UnionRoomChatKeyboard_Z", "Z"},
    {"gText_UnionRoomChatKeyboard_01234Upper", "01234"},
    {"gText_UnionRoomChatKeyboard_56789Upper", "56789"},
    {"gText_UnionRoomChatKeyboard_PunctuationUpper", ".,!? "},
    {"gText_UnionRoomChatKeyboard_SymbolsUpper", "-/&:'"},
    {"gText_UnionRoomChatKeyboard_abcde", "abcde"},
    {"gText_UnionRoomChatKeyboard_fghij", "fghij"},
    {"gText_UnionRoomChatKeyboard_klmno", "klmno"},
    {"gText_UnionRoomChatKeyboard_pqrst", "pqrst"},
    {"gText_UnionRoomChatKeyboard_uvwxy", "uvwxy"},
    {"gText_UnionRoomChatKeyboard_z", "z"},
    {"gText_UnionRoomChatKeyboard_01234Lower", "01234"},
    {"gText_UnionRoomChatKeyboard_56789Lower", "56789"},
    {"gText_UnionRoomChatKeyboard_PunctuationLower", ".,!? "},
    {"gText_UnionRoomChatKeyboard_SymbolsLower", "-/&:'"},
    {"gText_UnionRoomChatKeyboard_Emoji1", "♂♀"},
    {"gText_Hello", "HELLO"},
    {"gText_Kivvet2", "KIVVET"},
    {"gText_Trade", "SWAP"},
    {"gText_Battle", "FIGHT"},
    {"gText_Lets", "LET US"},
    {"gText_Ok", "FINE"},
    {"gText_Sorry", "SORRY"},
    {"gText_YaySmileEmoji", "HOORAY"},
    {"gText_ThankYou", "THANKS"},
    {"gText_ByeBye", "TATA"},
    {"gText_F700JoinedChat", " has come in."},
    {"gText_F700LeftChat", " has gone home."},
    {"gText_QuitChatting", "Have you said everything?"},
    {"gText_RegisterTextWhere", "Which row shall remember it?"},
    {"gText_InputText", "Say something first."},
    {"gText_ExitingTheChat", "Nobody is left to talk to."},
    {"gText_LeaderHasLeftEndingChat", " has taken the room along."},
    {"gText_RegisteredTextChanged_OKtoSave", "You have new phrases. Save them?"},
    {"gText_RegisteredTextChanged_AlreadySavedFile", "Over the old ones?"},
    {"gText_RegisteredTextChanged_SavingDontTurnOff", "Writing it down..."},
    {"gText_RegisteredTextChanged_SavedTheGame", " has written it down."},
    {"gText_IfLeaderLeavesChatWillEnd", "If you go the room goes, too. Still go?"},
    // The cycling road's board.
    {"gText_SpaceTimes", " bumps"},
    {"gText_99TimesPlus", "A great many bumps"},
    {"gText_SpaceSeconds", " seconds"},
    {"gText_1MinutePlus", "More than a minute"},
};

// The order is fixed, as a name's place is added to FIRST_POCKET: COINS gets 23, ITEMS 24, KEY
// ITEMS 25, KIV BALLS 26, RECIPES 27 and BERRIES 28. A name put in between would move all those
// behind it to the wrong number; one at the end would take 29.
constexpr std::string_view POCKETS[] = {"COINS", "ITEMS", "KEY ITEMS", "KIV BALLS", "RECIPES", "BERRIES"};
constexpr int FIRST_POCKET = 23;

// The words stand in one string with commas between them and are split only while writing. An
// entry may thus hold a space, as GOOD MORNING does, but no comma of its own: OH, WELL makes two
// words.
struct Group {
  std::string_view name, words;
};
// A word's place in its string becomes the lower part of its number. To reword an entry, replace
// it where it stands; taking one out or putting one in renumbers all that follow in the group, and
// a number noted down earlier would then mean another word. New words belong at the end of a
// string.
constexpr Group GROUPS[] = {
    {"PEOPLE", "I, YOU, WE, MOTHER, FRIEND, NEIGHBOUR, EVERYBODY, NOBODY"},
    {"GREETINGS", "HELLO, GOOD MORNING, THANKS, SORRY, WELCOME, GOOD NIGHT, OH, WELL"},
    {"ACTIONS", "WALK, DANCE, SLEEP, EAT, WIN, LOSE, SING, LOOK"},
    {"FEELINGS", "HAPPY, HUNGRY, TIRED, PROUD, SHY, CROSS, BRAVE, COSY"},
    {"TIME", "TODAY, TOMORROW, ALWAYS, NEVER, SOON, AT TEATIME, ON SUNDAY, LATER"},
};
// Read side by side with GROUPS: PEOPLE is 5, GREETINGS 4, ACTIONS 11, FEELINGS 9 and TIME 14. The
// numbers need not rise, but each may occur only once, as it is the key of its group. The loop
// counts the entries of GROUPS, so this list has to have at least as many; a group added there
// needs its number here at the same place.
constexpr int FIRST_GROUPS[] = {5, 4, 11, 9, 14};  // their numbers in every edition

}  // namespace

// Fills everything from the constants above and takes nothing from the cartridge but the place to
// write to. The three parts do not depend on each other: labelled lines, numbered names with the
// descriptions, and the groups of words. Within each part the table is filled first and handed
// over afterwards.
void writeWords(Cartridge& cartridge) {
  auto texts = table(), standard = table();
  for (const RomLine& line : ROM_LINES) {
    // The space has to survive, because the piece is joined to what stands before it: “ seconds”
    // follows a number, “ has come in.” a person's name. Such a piece is stored just as it is
    // written, while all other lines go through speech, even single words like HP. A new piece
    // without its space would be treated as a line of its own and would stick to the word before
    // it.
    bool piece = line.words.starts_with(' ');  // goes behind a number
    texts->set(line.key, piece ? std::string(line.words) : speech(line.words));
  }
  // The keys here are numbers, unlike the labels in texts, which is why the names get a table of
  // their own. With six names, i runs from 0 to 5 and the keys from 23 to 28.
  for (size_t i = 0; i < std::size(POCKETS); ++i) standard->set(FIRST_POCKET + int(i), POCKETS[i]);
  // The numbered names go in one level deeper, under stdStrings, which leaves room beside them for
  // the descriptions that the next call adds to the same outer table. That call has to stay before
  // the table is handed over, so that what is written is complete.
  auto tables = table({{"stdStrings", standard}});
  addDescriptions(*tables);
  // Both calls name the same path; the last argument, texts or tables, keeps the two parts apart.
  // They have to stay different, and a third part for this path would need a name of its own.
  cartridge.data(ROOT + "text/rom_text.tdat", texts, "texts");
  cartridge.data(ROOT + "text/rom_text.tdat", tables, "tables");

  auto groups = table();
  for (size_t i = 0; i < std::size(GROUPS); ++i) {
    const int id = FIRST_GROUPS[i];
    auto words = list();
    for (const std::string& word : split(GROUPS[i].words)) words->append(table({{"id", id * 512 + int(words->length())}, {"text", word}}));
    // The number is stored twice, as the key and within the entry, and both come from the same id,
    // so they cannot differ. It is also the upper part of the numbers of the words inside, so a
    // group that gets another number takes all its words along.
    groups->set(id, table({{"id", id}, {"name", GROUPS[i].name}, {"words", words}}));
  }
  // Written once, after the loop, so that all groups lie together in one table under a single key.
  // There is no name for a part here, unlike above, as this path is written only once in this
  // function.
  cartridge.data(ROOT + "easy_chat/words.tdat", table({{"groups", groups}}));
}

}  // namespace practice::gen3
