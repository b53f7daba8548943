/*
 * Keeps a small table in the session with the last move of each side and the outcome of the
 * battle. `start` clears it, `resolveMove` notes each choice, and `finalResult` adds the end.
 * Without a session nothing is remembered, but the result is still worked out.
 */
#include "gen3/battle_view/dome.hpp"

#include "gen3/battle/positions.hpp"

namespace gen3 {

// Creates the table on first use, with 0 for both sides, so callers need no check for null.
static Table& memoryOf(Gen3Session& session) {
  if (!session.frontierDomeLastMoves) session.frontierDomeLastMoves = table({{"player", 0}, {"opponent", 0}});
  return *session.frontierDomeLastMoves;
}

void Dome::start(Gen3BattleState& st) {
  if (st.session) {
    st.session->frontierDomeLastMoves = nullptr;
    memoryOf(*st.session);
  }
}

// Remembers the move even if it is not carried out.
std::optional<MoveResolution> Dome::resolveMove(Gen3BattleState& st, Adapter&, const BattleAction& row) {
  // Without a battler given, the user's side stands for its first position, 0 or 1.
  const int position = row.battler.value_or(row.user == Side::Player ? 0 : 1) & 3;
  const Gen3Battler* who = st.at(position);
  // A battler locked into a move is noted with that one, not with the one chosen. Fainted battlers
  // leave the entry as it was.
  if (st.session && Adapter::hp(who) > 0)
    memoryOf(*st.session).set(sideOf(position) == Side::Player ? "player" : "opponent", who->expLockedMove.value_or(row.move));
  return {};
}

static bool anybodyLeft(const Gen3BattleState& st, Side side) {
  const Table& party = side == Side::Player ? *st.playerParty : *st.foeParty;
  // Slots count from 1.
  for (int slot = 1; slot <= int(party.length()); ++slot)
    if (const Ref<Creature> dez = partyDez(st, side, slot); dez && dez->able()) return true;
  return false;
}

std::string Dome::finalResult(Gen3BattleState& st, std::string result) {
  // A loss becomes a draw when neither party has a creature able to fight. Other results pass
  // unchanged.
  if (result == "lose" && !anybodyLeft(st, Side::Enemy) && !anybodyLeft(st, Side::Player)) result = "draw";
  if (st.session) memoryOf(*st.session).set("outcome", result);
  return result;
}

}  // namespace gen3
