// Until the engine can do them: each in its smallest true form. A function leaves this file when its own is written.
#include "gen3/battle/battle_items.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/exp_awards.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/prize.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

// --- residuals.cpp
std::vector<ResidualStep> collectResiduals(Adapter&) { return {}; }

// --- exp_awards.cpp, prize.cpp, catching.cpp, battle_items.cpp, foe_items.cpp
std::vector<ExpAward> awardFoe(Game&, Gen3BattleState&, Gen3Battler&) { return {}; }
namespace prize {
int trainerWin(Game&, const Gen3BattleState&) { return 0; }
int credit(Gen3Session&, int) { return 0; }
int payDay(const Gen3BattleState&) { return 0; }
std::vector<Pick> pickup(Game&, const Gen3BattleState&) { return {}; }
}  // namespace prize
namespace catching {
Gen3Battler* targetFor(const Gen3BattleState& st, int thrower) { return st.at(oppositeOf(thrower)); }
bool isBall(const Gen3BattleState&, int item) { return item >= 1 && item <= 12; }
int ballMultiplier(Adapter&, int, const Gen3Battler&) { return 10; }
int catchOdds(Adapter&, int, const Gen3Battler&) { return 1; }
Throw tryCatch(Adapter&, int, Gen3Battler&) { return {}; }
bool roomForOne(Game&) { return true; }
Stored storeCaught(Game&, Gen3BattleState&, Gen3Battler&, int, bool) { return {}; }
bool givePending(Game&, Stored&) { return true; }
}  // namespace catching
namespace battle_items {
bool isStatBooster(Game&, int) { return false; }
bool isBattleUsable(Game&, const Gen3BattleState&, int) { return false; }
bool needsPartySelect(Game&, int) { return false; }
std::optional<std::string> whyNotUse(Game&, Adapter&, int, std::optional<int>, std::optional<int>) { return {}; }
Used use(Game&, Adapter&, int, std::optional<int>, int, int) { return {}; }
bool enemyUse(Adapter&, const BattleAction&) { return false; }
}  // namespace battle_items

}  // namespace gen3
