// `FameChecker`: what the player has learned about the region's well-known people. The session and its `modData` refer to the same list.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

struct FameChecker {
  enum PERSON {
    MENTOR,
    RIVAL_HOUSEHOLD,
    GYM_LEADER_1,
    GYM_LEADER_2,
    GYM_LEADER_3,
    GYM_LEADER_4,
    GYM_LEADER_5,
    GYM_LEADER_6,
    GYM_LEADER_7,
    ELITE_1,
    ELITE_2,
    ELITE_3,
    ELITE_4,
    PC_OWNER,
    TOWN_ELDER,
    TEAM_BOSS,
    NUM_PERSONS
  };
  static constexpr int NO_DRAW = 0, SILHOUETTE = 1, COLORED = 2;  // how a person's picture is shown
  static constexpr int NUM_FLAVOR_TEXTS = 6, NON_TRAINER_START = 0xFE00;
  static constexpr int TRAINER_IDS[NUM_PERSONS] = {
      NON_TRAINER_START,     NON_TRAINER_START + 1, 414, 415, 416, 417, 418, 420, 419, 410, 411, 412, 413,
      NON_TRAINER_START + 2, NON_TRAINER_START + 3, 348};

  // Arguments out of range change nothing and return false or 0.
  static Ref<Table> records(Gen3Session& session);  // created or completed where needed
  static Ref<Table> record(Gen3Session& session, int person);
  static void reset(Gen3Session& session);
  static void fullyUnlock(Gen3Session& session);
  static bool updatePickState(Gen3Session& session, int person, int state);  // never back from `COLORED`
  static bool setFlavorText(Gen3Session& session, int person, int slot);
  static int pickState(Gen3Session& session, int person);
  static int flavorTextFlags(Gen3Session& session, int person);
  static bool hasFlavorText(Gen3Session& session, int person, int slot);
  static bool hasUnlockedAllFlavorTexts(Gen3Session& session, int person);
  static int adjustBossIndex(int index, bool beaten);
  static std::vector<int> unlockedPersons(const Game& game);  // in the order of the list
};

}  // namespace gen3
