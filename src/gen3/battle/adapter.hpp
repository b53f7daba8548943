// `Adapter`: how rules act on a battle. Whatever changes HP or a status, says a line or draws a random number goes through here, and is
// added to the list of events in that order.
#pragma once

#include "gen3/battle/policies.hpp"

namespace gen3 {

class Adapter {
 public:
  using Say = std::function<void(const std::string& text)>;
  explicit Adapter(Gen3BattleState& st, Say say = {});

  Gen3BattleState& st;
  Say sink;  // a move puts its own there for as long as it runs
  std::vector<BattleEvent> events;

  // --- events and lines
  BattleEvent& push(BattleEvent event) { return events.emplace_back(std::move(event)); }
  size_t mark() const { return events.size(); }
  std::vector<BattleEvent> since(size_t mark) const { return {events.begin() + ptrdiff_t(std::min(mark, events.size())), events.end()}; }
  void playAnim(std::string_view kind, std::string name, const Gen3Battler* attacker = {}, const Gen3Battler* target = {},
                std::optional<int> arg = {});
  void statusAnim(const Gen3Battler& who, std::string_view status = {});
  void say(const std::string& text, std::string_view id);
  std::string sayText(std::string_view id, const BattleTextFill& fill = {});
  void sayFail() { sayText("STRINGID_BUTITFAILED"); }

  // --- chance: both ends included, one draw each
  int roll(int low, int high) { return st.rng->draw(low, high); }
  int rollSleepTurns() { return roll(0, 3) % 4 + 2; }

  // --- HP
  static int hp(const Gen3Battler* who) { return who && who->dez ? who->dez->hpLeft() : 0; }
  static int maxHp(const Gen3Battler* who) { return who && who->dez ? who->dez->maxHp : 0; }
  static bool isFainted(const Gen3Battler* who) { return !who || who->fainted || hp(who) <= 0; }
  struct HpOptions {
    bool hit = false, healthbar = true;
  };
  int applyHpLoss(Gen3Battler& who, int amount, const HpOptions& options);  // → what it lost
  int applyHpLoss(Gen3Battler& who, int amount) { return applyHpLoss(who, amount, {}); }
  int heal(Gen3Battler& who, int amount);  // → what it gained
  void setHp(Gen3Battler& who, int hp, bool healthbar = false);

  // --- status and stages
  struct StatusOptions {
    bool ignoreSafeguard = false, force = false;
    std::optional<int> turns{};
  };
  static std::string_view status(const Gen3Battler& who) { return who.status; }
  std::optional<std::string_view> whyNotStatus(const Gen3Battler& who, std::string_view status, const Gen3Battler* source,
                                               const StatusOptions& options);  // none: it takes
  bool applyStatus(Gen3Battler& who, std::string_view status, Gen3Battler* source, const StatusOptions& options);
  void clearStatus(Gen3Battler& who);
  bool applyConfusion(Gen3Battler& who, std::optional<int> turns = {});

  // --- faints, in this order
  void setFaintScriptBattlers(const Gen3Battler* attacker, const Gen3Battler* target);
  void prepareFaintStep(const Gen3Battler* who, std::string_view phase);
  void prepareFaintAnnouncement(Gen3Battler& who, const FaintScript* script = {});
  void emitFaint(Gen3Battler& who, const FaintScript* script = {});

  // --- who stands where
  std::vector<Gen3Battler*> activeBattlers() const;  // in the battle's own order
  std::vector<Gen3Battler*> foesOf(const Gen3Battler& who) const;
  Gen3Battler* foeOf(const Gen3Battler& who) const;
  Gen3Battler* partnerOf(const Gen3Battler& who) const;
  BattleSide& ownSide(const Gen3Battler& who) const { return st.sideOf(who.side); }
  BattleSide& foeSide(const Gen3Battler& who) const { return st.sideOf(who.side == Side::Player ? Side::Enemy : Side::Player); }
  Gen3Battler* uproarActive() const;
  int abilityOf(const Gen3Battler& who) const;  // 0: none
  Table& partyMons(const Gen3Battler& who) const { return who.side == Side::Player ? *st.playerParty : *st.foeParty; }

  void setWeather(std::string_view kind, int turns = 5);

  int handlers = 0;  // how deep effects of moves are nested: a mod's may call itself

  // What lasts from one step to a later one.
  std::string syncEffect;  // a status that the ability "synchronize" may still pass back to the attacker
  struct FaintRoles {
    std::optional<int> attacker, target;
    std::string phase;
  } faintRoles;
  std::map<const Gen3Battler*, std::array<int, 3>> faintSnapshots;  // other's position, both levels
  std::array<std::optional<int>, 4> switchSelectors;
};

}  // namespace gen3
