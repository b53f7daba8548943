// The numbered slots in a cartridge's battle messages, and what each stands for. It needs no other part of the game, so that the maker of
// practice cartridges can use it too.
#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

namespace gen3::battle_text {

inline constexpr auto FIRST_FAMILY = std::to_array<std::string_view>({
    "buff1", "buff2", "stringVar1", "stringVar2", "stringVar3",                                                          // 00
    "playerDez1", "opponentDez1", "playerDez2", "opponentDez2",                                                          // 05
    "linkPlayerDez1", "linkOpponentDez1", "linkPlayerDez2", "linkOpponentDez2",                                          // 09
    "atkDez1", "atkPartner", "atk", "def", "eff", "active", "scrActive",                                                 // 0D
    "currentMove", "lastMove", "lastItem", "lastAbility", "atkAbility", "defAbility", "scrActiveAbility", "effAbility",  // 14
    "trainer1Class", "trainer1Name", "linkPlayerName", "linkPartnerName", "linkOpponent1Name", "linkOpponent2Name",      // 1C
    "linkScrTrainerName", "playerName", "trainer1LoseText", "trainer1WinText", "scrActivePartyDez", "pcOwner",           // 22
    // Words for a battler's side: at the start of a line, within one, and as "our", "their".
    "atkSide", "defSide", "atkSideWithin", "defSideWithin", "atkOwner", "defOwner",  // 28
    "trainer2LoseText", "trainer2WinText", "buff3",                                  // 2E
});
inline constexpr size_t SHARED = 0x2E;
static_assert(FIRST_FAMILY[SHARED] == "trainer2LoseText");
inline constexpr auto SECOND_FAMILY = [] {
  std::array<std::string_view, SHARED + 7> slots;
  std::copy_n(FIRST_FAMILY.begin(), SHARED, slots.begin());
  constexpr std::string_view OWN[] = {"trainer2Class", "trainer2Name", "trainer2LoseText", "trainer2WinText", "partnerClass",
                                      "partnerName",   "buff3"};
  std::ranges::copy(OWN, slots.begin() + SHARED);
  return slots;
}();

constexpr std::span<const std::string_view> slots(bool secondFamily) {
  return secondFamily ? std::span<const std::string_view>(SECOND_FAMILY) : FIRST_FAMILY;
}

}  // namespace gen3::battle_text
