/*
 * Sets up a session with empty tables and keeps its `store`, the record that scripts work on, tied
 * to it. The store shares the session's `flags` and `vars` tables, so a write through either is
 * seen by both.
 */
#include "gen3/session/gen3_session.hpp"

namespace gen3 {

// Each pair gives another name and the field it leads to; "id" and "playerId" both lead to
// `trainerId`.
constexpr Alias Gen3Session::ALIASES[7] = {{"playerName", "name"},        {"id", "trainerId"},
                                           {"playerId", "trainerId"},     {"_continueWarpDeferred", "continueWarpDeferred"},
                                           {"_partyProof", "partyProof"}, {"_questNewScene", "questNewScene"},
                                           {"_questMap", "questMap"}};
FIELDS(Gen3Session, version, name, rivalName, gender, trainerId, secretId, money, coins, playTime, map, x, y, facing, elevation, surfing,
       underwater, biking, bikeType, healMap, healX, healY, healHealerLocalId, escapeWarp, diveWarp, dynamicWarp, lastUsedWarp,
       continueWarpDeferred, objectState, flashLevel, weather, party, move_overlay, storage, dex, kivdex, mail, savedPlayerParty, bag,
       savedPlayerBag, registeredItem, berryPowder, repelSteps, flags, vars, badges, battleOutcome, gameStats, ramScript, store, safari,
       roamer, outbreak, trendPhrases, fameChecker, daycare, secondDaycare, frontier, frontierDomeLastMoves, secretBases, levelUpHP,
       registeredTexts, linkBattleRecords, trainerCard, hallOfFame, boxFlags, tv, options, modData, meta, rng, game, enteredAt, partyProof,
       questNewScene, questMap)

Gen3Session::Gen3Session()
    : playTime(table({{"hours", 0}, {"minutes", 0}, {"seconds", 0}, {"frames", 0}})),
      party(list()),
      dex(table()),
      bag(table()),
      flags(table()),
      vars(table()),
      modData(table()) {
  // Must follow the initialisers, because the store takes over the tables they create.
  openStore();
}

Table& Gen3Session::openStore() {
  // Held before `store` is replaced, so special variables survive a reopening.
  Ref<Table> special(store ? &store->child("special") : nullptr);
  if (!flags) flags = table();
  if (!vars) vars = table();
  // Call this again after giving `flags` or `vars` another table, else the store still holds the
  // old one.
  store = table({{"version", version}, {"flags", flags}, {"vars", vars}, {"special", special ? special : table()}});
  return *store;
}

}  // namespace gen3
