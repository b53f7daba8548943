#include "link/cable_entry.hpp"

namespace links {

std::string_view classOf(int linkType) {
  static constexpr std::pair<int, std::string_view> WIRES[] = {
      {link_type::TRADE, "trade"},
      {link_type::SINGLE_BATTLE, "battle_single"},
      {link_type::DOUBLE_BATTLE, "battle_double"},
      {link_type::MULTI_BATTLE, "battle_multi"},
      {link_type::BATTLE_TOWER_50, "battle_tower"},
      {link_type::BATTLE_TOWER_OPEN, "battle_tower_open"},
      {link_type::RECORD_MIX, "record_corner"},
      {link_type::BERRY_BLENDER, "berry_blender"},
      {link_type::MYSTERY_EVENT, "mystery_event"},
      {link_type::CONTEST, "contest"},
      {link_type::CONTEST_OTHER, "contest"},
  };
  const auto at = std::ranges::find(WIRES, linkType, &std::pair<int, std::string_view>::first);
  return at == std::end(WIRES) ? std::string_view() : at->second;
}

}  // namespace links
