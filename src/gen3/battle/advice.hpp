// The mentor's comments during the player's first battle, most of them said only once.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::advice {

enum Flag { INFLICT_DMG = 1, STAT_CHG = 2, HP_RESTORE = 4, PARTY_MENU = 8 };
using Say = std::function<void(const std::string& text, std::string_view id)>;

inline bool active(const Gen3BattleState& st) { return st.firstBattle; }
inline bool given(const Gen3BattleState& st, int flag) { return st.adviceMsgFlags & flag; }

bool isMentorLine(std::string_view id);  // true: a line of the mentor, which is shown as a voiceover
// Calls `say` for each page of `key`; true: there was one. Only the first battle has any.
bool say(Gen3BattleState& st, std::string_view key, const Say& say);
bool sayOnce(Gen3BattleState& st, int flag, std::string_view key, const Say& say);
// The screens of a comment, for a menu that shows them in a window of its own. Empty from the second time on.
std::vector<std::string> takeScreens(Gen3BattleState& st, int flag, std::string_view key);

}  // namespace gen3::advice
