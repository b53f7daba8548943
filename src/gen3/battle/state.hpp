// `Gen3BattleState`: one battle, from its first line to its result. The fields of each part of the rules stand together.
#pragma once

#include "gen3/battle/action.hpp"
#include "gen3/battle/env.hpp"
#include "gen3/battle/paused_move.hpp"
#include "gen3/session/gen3_session.hpp"

namespace gen3 {

class Facility;
struct AiHistory;

struct BattleSide : Object {
  RECORD(BattleSide)
  static const Alias ALIASES[4];
  Side id = Side::Player;
  Ref<Table> hazards = table(), tokens = list();  // `hazards` also has the number of `spikes`; `tokens`: delayed attacks and wishes
  int spikes = 0;                                 // layers
  std::optional<int> expReflectTurns, expLightScreenTurns, expSafeguardTurns, expMistTurns, expFollowMeId, expUsedHeldItem;
  Ref<Gen3Battler> expFollowMe;
};

struct BattleTrainer : Object {  // the second opponent, or the player's partner
  RECORD(BattleTrainer)
  std::optional<int> trainerId, trainerClass, pic, backPic, playerPic;
  std::string className, name, defeatText, victoryText;
};

struct ModMemory {  // what mods' statuses and AI keep for a creature, even while it is not on the field
  Ref<Creature> creature;
  std::string status{};  // given back when the creature comes in again
  Ref<Table> state{};
  std::optional<int> usesLeft{};  // of its trainer's habit
};

struct Gen3BattleState : Object {
  RECORD(Gen3BattleState)
  static const Alias ALIASES[5];

  struct Positions {  // null: not used yet
    Ref<Gen3Battler> player, enemy, playerRight, enemyRight;
    Ref<Gen3Battler>& operator[](int position) {
      static constexpr Ref<Gen3Battler> Positions::*ALL[] = {&Positions::player, &Positions::enemy, &Positions::playerRight,
                                                             &Positions::enemyRight};
      return this->*ALL[position & 3];
    }
    const Ref<Gen3Battler>& operator[](int position) const { return const_cast<Positions&>(*this)[position]; }
    bool operator==(const Positions&) const = default;
  };

  BattleEnv* env = nullptr;  // what the running edition, or a match, lends
  Random* rng = nullptr;     // the battle's own source: all rules draw from it
  Ref<Gen3Session> session;  // null in a match

  // The sides.
  bool wild = false, isDouble = false, multi = false;
  Ref<Table> playerParty = list(), foeParty = list();  // the battle's own copies
  Positions battlers;
  std::array<bool, 4> absent{};
  Ref<BattleSide> playerSide = make<BattleSide>(), enemySide = make<BattleSide>();
  std::array<std::array<int, 7>, 2> partyOwner{};   // by side and party slot: the position that owns it
  std::optional<int> foeHalf, playerHalf;           // with two trainers: how many slots, from the first, are the left one's
  std::array<int, 2> knockedOff{};                  // by side, a bit for each party slot
  std::array<std::optional<int>, 2> hpOnSwitchout;  // by side, as it was when a battler last came in

  // The field and the turn.
  std::string weather;           // as it was set, "RAIN" or "RAINY"; empty: none
  std::string overworldWeather;  // the field's own: "RAIN" "SAND" "SUN"
  int weatherTurns = 0, turn = 0, fleeAttempts = 0;
  std::optional<int> terrain;
  Ref<Table> field = table({{"tokens", list()}});  // for mods
  std::array<Ref<BattleAction>, 4> chosen;
  std::vector<Ref<BattleAction>> turnActions;
  std::vector<int> turnOrder;
  std::array<std::optional<int>, 4> dezToSwitchInto, moveTarget;
  int randomTurnNumber = 0xFFFF;
  std::vector<Ref<Gen3Battler>> focusPunchSetup;

  // How it ends.
  bool over = false;
  std::string result;  // "win" "lose" "draw" "run" "catch" "fled" "no_safari_balls" "forfeited" "player_teleported" "dez_teleported"
  std::string endReason;
  int moneyMultiplier = 1, payDayCoins = 0;

  // What kind it is.
  Ref<Table> kinds = table();  // name → true, or the name of the variant
  Flag safari, roamer, legendary, wildScripted, firstBattle, oldManTutorial, kivdude, ghostBattle, ghostUnveiled, trainerTower, eReader,
      battleTower, towerLinkMulti, secretBase, pyramid, earlyRival, rivalHealAfter, frontierTrainer, adviceIntroDone;
  Ref<Table> safariState;
  int safariReaction = 0;                            // 0 watches, 1 is angry, 2 eats
  std::optional<int> lastUsedItem, backPicOverride;  // the thrown ball; the picture of someone who throws in the player's place
  int adviceMsgFlags = 0;                            // the mentor's comments that were made in the first battle
  std::shared_ptr<Facility> facility;
  std::optional<int> facilityTurn, facilityEndTurn;  // the turn for which it was last called
  std::optional<int> modResidualTurn;                // … and mods at the end of a turn

  // The opponents, and the player.
  std::optional<int> trainerId, trainerIdB, trainerClass, trainerPicId;
  int trainerPartySize = 0, playerGender = 0;
  std::optional<int> badges;  // the player's, a bit each
  std::string trainerClassName, trainerName, defeatText, victoryText, playerName, rivalName, peerName;
  Ref<BattleTrainer> trainerB, partner;
  uint32_t aiFlags = 0;
  std::array<int, 4> trainerItems{};
  std::optional<std::string> aiClass;
  Ref<Table> aiMods;
  std::shared_ptr<AiHistory> aiHistory;
  std::vector<ModMemory> modMemory;

  // Linked battles. Positions are this machine's own.
  Flag link, spectate, unionRoom;
  std::optional<int> moveMax;     // the last move that "metronome" may call
  std::vector<int> moveExcluded;  // … and what it may not
  bool linkMaster = true;
  int linkFlags = 0;
  std::string hostRules;  // the edition whose rules hold; empty: this one's
  std::optional<int> linkOwn;
  std::array<std::string, 4> linkNames;
  std::array<int, 4> linkGenders{}, linkSeatOf{}, linkLocalOf{};
  std::vector<int> linkOrder;
  std::array<Ref<Table>, 4> enigmaBerries;

  // Results that outlive it, where the edition keeps them.
  Ref<Table> battleResults;

  // A move that waits for an answer.
  bool interactiveChoices = false;
  std::unique_ptr<PausedMove> pendingChoice;

  BattleSide& sideOf(Side side) { return side == Side::Player ? *playerSide : *enemySide; }
  Gen3Battler* at(int position) const { return battlers[position].get(); }
  bool isPresent(int position) const { return at(position) && !absent[size_t(position & 3)]; }
  void drop();  // call it when the battle is over: battlers that refer to each other would never be freed
};

}  // namespace gen3

namespace base {
template <>
struct As<gen3::Gen3BattleState::Positions> {  // by position, from 0
  static Value get(const gen3::Gen3BattleState::Positions& battlers);
  static bool set(gen3::Gen3BattleState::Positions&, const Value&) { return false; }
};
}  // namespace base
