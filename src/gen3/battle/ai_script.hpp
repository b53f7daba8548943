// `AiPack`: the cartridge's AI scripts, by which trainers choose moves. Each looks at one move against one target and raises or lowers its
// score; `AiRun` runs one of them.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct AiRun;
struct AiOp;

struct AiCommand {
  enum Does : uint8_t { Nothing, Score, Goto, Call, End, Flee, Watch, Remember, IfLess, IfMore, IfEqual, IfOther, If, IfNot };
  std::string_view name;
  Does does;
  std::optional<int> (*ask)(AiRun&, const AiOp&) = nullptr;  // null: there is no question, or it is not supported and answers 0
  std::string_view operand = {};                             // the field of a script's row that holds its number
  int otherwise = 0;                                         // … and the number if the row has no such field
};

struct AiOp {
  const AiCommand* command;
  int target = -1;  // the script to jump to; −1: none, a jump there ends the run
  int battler = 0, value = 0, stat = 0, list = -1;
};

class AiPack {
 public:
  static constexpr std::string_view FILE = "/battle_ai/pack.tdat";  // below the cache's root
  static constexpr int BITS = 32;

  AiPack() { flagScripts_.fill(-1); }
  explicit AiPack(const Value& file);

  std::vector<std::string> faults;  // errors found while loading, for the log
  int scriptForFlag(int bit) const {
    return flagScripts_[size_t(bit)];
  }  // the script that this bit of a trainer's `aiFlags` enables; −1: none
  const std::vector<AiOp>& script(int n) const { return scripts_[size_t(n)]; }
  bool lists(int list, int number, int end) const;

 private:
  std::array<int, BITS> flagScripts_;
  std::vector<std::vector<AiOp>> scripts_;
  std::vector<std::vector<int>> lists_;
};

// What the AI remembers of a battle: the moves it has seen, and the trainer's items.
struct AiHistory {
  static constexpr size_t MOVES = 8;
  struct Row {
    Ref<Creature> dez;
    std::array<int, 4> moves{};
  };
  std::array<Row, 4> usedMoves;
  std::array<std::array<int, MOVES>, 2> positionMoves{};  // the older pair's memory: by position, whichever creature was there
  std::array<int, 4> abilities{}, itemEffects{};          // by position; not filled yet
  std::array<int, 4> stock{};                             // the trainer's items; 0: used, or none
  int stocked = 0;                                        // how many there were at first
};

struct AiRun {
  enum : uint8_t { DONE = 1, FLEE = 2, WATCH = 4, NO_MORE = 8 };
  static constexpr int LIMIT = 100000, MIN_SCORE = 0, MAX_SCORE = 127;

  const AiPack& pack;
  Gen3BattleState& st;
  const Adapter& trialAdapter;  // for trial calculations: the two battlers alone, without badges or partners
  Gen3Battler &user, &target;
  std::array<int, 4>& scores;
  const std::array<int, 4>& rolls;  // the random factor of a trial's damage in percent, by slot
  int slot;                         // from 1
  int move = 0, result = 0;
  uint8_t action = 0;

  void run(int script);

 private:
  bool step(const AiOp& op, std::vector<std::pair<int, size_t>>& callers, int& script, size_t& at);
};

std::span<const AiCommand> aiCommands();
bool aiCanEscape(const Gen3Battler& user, const Gen3Battler& from);
std::array<int, AiHistory::MOVES> aiUsedMoves(const Gen3BattleState& st, int position);
void aiRecordLastUsedMove(Gen3BattleState& st, int position);
int aiFleeRate(const Gen3BattleState& st);  // in a safari, in percent

}  // namespace gen3
