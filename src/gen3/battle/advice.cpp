#include "gen3/battle/advice.hpp"

namespace gen3::advice {

bool sayOnce(Gen3BattleState& st, int flag, std::string_view, const std::function<void(const std::string&, std::string_view)>&) {
  if (!active(st) || given(st, flag)) return false;
  st.adviceMsgFlags |= flag;
  return false;
}

}  // namespace gen3::advice
