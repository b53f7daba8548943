#include "gen3/creatures/field_moves.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto FieldMoves::sysFlag(const Game& game, std::string_view key) -> std::optional<int> { return {}; }
auto FieldMoves::tempSysFlags(const Game& game) -> std::vector<int> { return {}; }
auto FieldMoves::gfxId(const Game& game, std::string_view key) -> std::optional<int> { return {}; }
auto FieldMoves::hasBadge(const Game& game, std::string_view move) -> bool { return {}; }
auto FieldMoves::partyMoveUser(Game& game, std::string_view move) -> User { return {}; }
auto FieldMoves::textKey(const Game& game, std::string_view key) -> std::string { return {}; }

}  // namespace gen3
