// Scripts that belong to no map: those that others call, and those of things that the player looks at.
#pragma once

#include <string_view>

namespace practice::gen3 {

// std.0 puts item 0x8000 into the bag, 0x8001 times; std.1 does so with the item ball that was spoken to.
inline constexpr std::string_view COMMON_TALK = R"(
std.0
  give_item VAR_0x8000 VAR_0x8001
  compare VAR_RESULT 0
  goto_if 1 @std.full
  string 2 item VAR_0x8000
  play_fanfare MUS_OBTAIN_ITEM
  "{PLAYER} got one {STRVAR2}!"
  wait_fanfare
  set_var VAR_RESULT 1
  return
std.1
  callstd 0
  compare VAR_RESULT 0
  goto_if 1 @std.left
  remove_object VAR_LAST_TALKED
  return
std.full
  "There is no room left in the bag."
  set_var VAR_RESULT 0
  return
std.left
  return
thing.CLOCK
  "Tick. It thinks about it. Tock."
thing.GLOBE
  "The whole world, and a fingerprint where we are."
thing.BENCH
  "A bench. It has all the time in the world."
cell.up.PC
  play_sound SE_PC_ON
  special pc_menu
  play_sound SE_PC_OFF
)";

// Only for the family in which furniture and the like can be read.
inline constexpr std::string_view KESTMAR_TALK = R"(
cell.TELEVISION
  "A man bakes bread on the television./He has done so for thirty years."
cell.BOOKSHELF
  "Novels, maps, and a book of recipes with butter on every page."
cell.KITCHEN
  "Something simmers. It has always simmered."
cell.DRESSER
  "Socks. One of them is asleep."
cell.COMPUTER
  "Numbers run across the screen. They look busy."
cell.PAINTING
  "The sea, from memory."
cell.KIVMART_SHELF
  "Tins, jars, tins."
EventScript_KivcenterSign
  "HEALING HOUSE/Tea and rest at all hours."
EventScript_KivmartSign
  "SHOP/If we have not got it, you do not need it."
EventScript_Quilder_UltimateGoal
  "Our goal: a bus that comes on time."
EventScript_Quilder_HighestAuthority
  "The highest authority here is the cat."
)";

// The jumps to std.left and the callstd 0 lead into COMMON_TALK, so this text needs that one
// beside it. A hidden item comes with its number in 0x8005 and its flag in 0x8004; the item is
// copied to 0x8000, where std.0 looks for it. If the bag is full, std.0 leaves 0 in VAR_RESULT and
// the script ends before set_flag, so the item can still be found later. For surfing, check_move
// answers with a place in the party, or 6 if nobody knows the move; the place is handed on to
// effect 9.
inline constexpr std::string_view DUNMERE_TALK = R"(
thing.BOOKSHELF
  "Books about the wind, by strength. The last one is chained to the shelf."
thing.KITCHEN
  "Soup. The lid is tied down, in case somebody opens the door."
thing.DRESSER
  "Scarves, by length. The longest goes on in the next drawer."
thing.COMPUTER
  "A thin line runs over the screen. That is the wind, from the side."
thing.PAINTING
  "All the isles, from above. The painter must have held on very tight."
thing.KIVMART_SHELF
  "Candles, string, and stones to put on things."
cell.TELEVISION
  special NextTelevisionShow
  compare VAR_RESULT 1
  goto_if 1 @television.show
  "The weather, for people who have no window./Behind the lady with the pointer it rains on the map."
television.show
  "{STRVAR1}"
EventScript_HiddenItemScript
  lock
  copy_var VAR_0x8000 VAR_0x8005
  set_var VAR_0x8001 1
  callstd 0
  compare VAR_RESULT 0
  goto_if 1 @std.left
  set_flag VAR_0x8004
EventScript_UseSurf
  check_move 57
  compare VAR_RESULT 6
  goto_if 1 @std.left
  effect_arg 0 VAR_RESULT
  "The water is calm. Set sail?" no -> std.left
  effect 9
  wait_effect 9
EventScript_UseWaterfall
  "A tall waterfall. Swim up it?" no -> std.left
  effect 43
  wait_effect 43
EventScript_CannotUseWaterfall
  "A wall of water. Nobody swims up that. Yet."
EventScript_UseDive
  "It is deep and dark down there. Dive?" no -> std.left
  effect 44
  wait_effect 44
EventScript_UseDiveUnderwater
  "Light falls in from above. Come up?" no -> std.left
  effect 44
  wait_effect 44
EventScript_WhiteOut
  special HealPlayerParty
EventScript_UseFlash
  animate_flash 1
  set_flag FLAG_SYS_USE_FLASH
S_WaterBerryTreeFromBag
  "The soil drinks it all up."
BerryTree_EventScript_ItemUseWateringCan
  "The soil drinks it all up."
BattleFrontier_OutsideEast_EventScript_WaterTreeMimic
  "The tree shakes itself like a wet dog."
)";

// For a person called "carer", who minds two creatures at a time.
inline constexpr std::string_view DAYCARE_TALK = R"(
carer
  special DaycareState
  compare VAR_RESULT 1
  goto_if 1 @carer.egg
  compare VAR_RESULT 2
  goto_if 1 @carer.one
  compare VAR_RESULT 3
  goto_if 1 @carer.back
  "I look after other people's creatures. They look after me.|Shall I mind one of yours?" no -> carer.bye
  goto @carer.leave
carer.leave
  special daycare_party
  compare VAR_0x8004 6
  goto_if 4 @carer.bye
  special DaycareDeposit
  compare VAR_RESULT 0
  goto_if 1 @carer.last
  "In you come! There is a cushion, and a window."
carer.last
  "Then you would be all alone out there. No, no."
carer.one
  "It has been as good as gold. Shall another keep it company?" no -> carer.back
  goto @carer.leave
carer.back
  "Do you want to take one home again?" no -> carer.bye
  special daycare_menu
  compare VAR_0x8004 6
  goto_if 4 @carer.bye
  special DaycareCost
  string 1 number VAR_RESULT
  "That makes {STRVAR1} for bed, breakfast and being missed. Shall I fetch it?" no -> carer.bye
  special DaycareTake
  compare VAR_RESULT 0
  goto_if 1 @carer.short
  "There it is. A little rounder, I think."
carer.short
  "Your purse is as thin as it is round. It may stay until you have the rest."
carer.crowd
  "You have your hands full already. Come back with a free one."
carer.egg
  "There you are! They sat there and did nothing. And suddenly: an egg!|Will you have it?" no -> carer.keeps
  special DaycareGiveEgg
  compare VAR_RESULT 0
  goto_if 1 @carer.crowd
  play_fanfare MUS_OBTAIN_ITEM
  wait_fanfare
  "Keep it warm, and walk about with it. They like the rocking."
carer.keeps
  special DaycareRemoveEgg
  "Then I shall find it a home. I know a hen."
carer.bye
  "They will be here. So shall I."
)";

}  // namespace practice::gen3
