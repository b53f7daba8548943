// What somebody says beside the lawn in the very first battle, each thing once.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::advice {

enum Flag { INFLICT_DMG = 1, STAT_CHG = 2, HP_RESTORE = 4, PARTY_MENU = 8 };

inline bool active(const Gen3BattleState& st) { return st.firstBattle; }
inline bool given(const Gen3BattleState& st, int flag) { return st.adviceMsgFlags & flag; }
// Page by page, through `say`; true: something was said. Only the first battle has any.
bool sayOnce(Gen3BattleState& st, int flag, std::string_view key,
             const std::function<void(const std::string& text, std::string_view id)>& say);

}  // namespace gen3::advice
