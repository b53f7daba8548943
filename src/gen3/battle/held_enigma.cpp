/*
 * Reads the card's berry from a player's record and reduces it to a held effect. A null session
 * means the game's current one throughout. `localBattleInfo` goes through `packet`, which decodes
 * the stored record, and then through `battleInfo`, which also takes a berry from elsewhere. Where
 * `holdEffect` is not a number there is no berry.
 */
#include "gen3/battle/held_enigma.hpp"

namespace gen3 {

bool CardBerry::matches(const Gen3Session* session) const {
  // A session that names no version is judged by the version of the game.
  session = whose(session);
  return session && Profile::of(session->version.empty() ? game_.version() : std::string_view(session->version)).dunlow();
}

std::optional<Enigma::Hold> CardBerry::battleInfo(const Table& berry) const {
  const Value effect = berry.get("holdEffect");
  return effect.isNumber() ? std::optional(Hold{effect.whole(), berry.get("holdEffectParam").whole()}) : std::nullopt;
}

std::optional<Enigma::Hold> CardBerry::localBattleInfo(const Gen3Session* session) const {
  const Ref<Table> own = packet(session);
  return own ? battleInfo(*own) : std::nullopt;
}

Ref<Table> CardBerry::packet(const Gen3Session* session) const {
  session = whose(session);
  return session ? decode(session->get("enigmaBerry")) : nullptr;
}

// The packet may come from another machine: only known fields are taken, and only as bytes.
Ref<Table> CardBerry::decode(const Value& packet) const {
  constexpr int BYTES = 18;
  if (!packet["holdEffect"].isNumber()) return nullptr;
  // Out of range values are clamped, not wrapped: 300 becomes 255 and −1 becomes 0.
  auto byte = [](const Value& value) { return std::clamp(value.whole(), 0, 255); };
  auto effect = base::list();
  // Lists count from 1. At most 18 entries are read, however long the list that was sent.
  for (int i = 1; packet["itemEffect"].isTable() && i <= BYTES; ++i) effect->append(byte(packet["itemEffect"][i]));
  return table({{"holdEffect", byte(packet["holdEffect"])}, {"holdEffectParam", byte(packet["holdEffectParam"])}, {"itemEffect", effect}});
}

}  // namespace gen3
