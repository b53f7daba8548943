#include "gen3/battle_view/battle_menus.hpp"

namespace gen3 {

int BattleMenus::ppState(int pp, int maximum) {
  if (pp == maximum) return 3;
  if (maximum <= 7) return pp > (maximum <= 2 ? 1 : 2) ? 3 : 2 - pp;
  if (pp == 0) return 2;
  if (pp <= maximum / 4) return 1;
  return pp > maximum / 2 ? 3 : 0;
}

int BattleMenus::moveType(const Gen3BattleState& st, const Gen3Battler& who, int slot) {
  if (const Value own = who.dez ? who.dez->get("moveTypes")[slot] : Value(); own.isNumber()) return own.whole();
  const MoveRow* row = st.env->moves.find(who.move(slot));
  return row ? row->type : 0;
}

void BattleMenus::reset() {}

void BattleMenus::draw(const Gen3BattleState&, const ShownMenu& menu) {
  using Mode = BattleUi::Mode;
  using Panel = BattleChrome::Panel;
  chrome_.panel(menu.mode == Mode::Menu                                 ? Panel::Menu
                : menu.mode == Mode::Moves || menu.mode == Mode::Target ? Panel::Moves
                                                                        : Panel::Words);
}

}  // namespace gen3
