// `BattleEvent`: all that is seen or said in a battle, in its order. The screen and matches between generations read these events: a reader
// remembers how far it got and looks at what came after. `BattleTextFill`: what fills the slots of a message.
#pragma once

#include "gen3/battle/battler.hpp"

namespace gen3 {

struct BattlerOrName {  // named in a message: a battler, or only a name
  Ref<Gen3Battler> battler;
  std::string name;
  std::optional<Side> side;
  BattlerOrName() = default;
  BattlerOrName(Gen3Battler* battler) : battler(battler) {}
  BattlerOrName(Gen3Battler& battler) : battler(&battler) {}
  BattlerOrName(std::string name, std::optional<Side> side = {}) : name(std::move(name)), side(side) {}
  explicit operator bool() const { return battler || !name.empty(); }
};

// Only the slots of the message itself must be filled. Trainers and the kind of battle are taken from the state, unless they are given
// here.
struct BattleTextFill {
  BattlerOrName atk{}, def{}, eff{}, active{}, scrActive{}, scrActivePartyDez{}, atkDez1{}, atkPartner{}, playerDez1{}, playerDez2{},
      opponentDez1{}, opponentDez2{};
  std::string buff1{}, buff2{}, buff3{};
  std::array<std::string, 3> stringVars{};
  std::optional<int> currentMove{}, lastMove{}, moveType{}, lastItem{};
  std::optional<int> lastAbility{}, atkAbility{}, defAbility{}, scrActiveAbility{}, effAbility{};
  std::string linkScrTrainerName{}, trainer1LoseText{}, trainer1WinText{}, trainer2LoseText{}, trainer2WinText{}, rivalName{};
  std::optional<bool> isDouble{}, namedPcOwner{}, linkRan{};
  std::optional<Side> side{};
  std::optional<int> hpScale{}, switchBattler{}, maxWidth{};
  std::string_view outcome{};  // "won" "lost" "drew"
  // Instead of a phrase, where lines go out as keys.
  std::optional<Stat> stat{};
  int delta = 0;
};

struct BattleEvent {
  enum class Kind : uint8_t {
    Msg,
    Move,
    Anim,
    Hp,
    Hit,  // HP lost to a move
    StatusApply,
    StatusClear,
    Stage,  // only where lines go out as keys
    Faint,
    Switch,
    SwitchOut,
    ItemUse,
    Status,
    End,
    AbilityRecord,  // this and the next one have no reader yet
    ControllerSetDezData
  } kind;
  std::optional<Side> side{};
  std::optional<int> battler{};  // a position

  // Msg: the line as it shows, its key, and how many frames it stays; absent: the reader decides.
  std::string text{}, id{};
  std::optional<int> wait{};
  std::shared_ptr<const BattleTextFill> fill{};  // where lines go out as keys

  // Move, Anim: `anim` "general" "status" "special", and its name there.
  int moveId = 0, turn = 0, damage = 0, power = 0;
  std::string_view anim{};
  std::string name{};
  std::optional<Side> attacker{}, target{};
  std::optional<int> attackerId{}, targetId{}, arg{};

  // Hp, Hit, Switch (party slots)
  int from = 0, to = 0, maxHp = 0;
  std::string status{}, result{}, reason{};  // `reason` of a switch: "switch" "replace" "shift" "roar" "baton_pass"
  std::optional<Stat> stat{};
  int delta = 0, item = 0;
};

}  // namespace gen3
