// `Adapter`: through it the rules change a battle. It changes HP and statuses, says lines, draws random numbers, and lists all that is seen
// or said as events, in that order.
#pragma once

#include "gen3/battle/policies.hpp"

namespace gen3 {

class Adapter {
 public:
  using Say = std::function<void(const std::string& text)>;
  explicit Adapter(Gen3BattleState& st, Say say = {});

  Gen3BattleState& st;
  Say sink;  // receives each line; a running move puts its own here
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

  // --- random numbers: both ends included, one draw each
  int roll(int low, int high) { return st.rng->draw(low, high); }
  int rollSleepTurns() { return roll(0, 3) % 4 + 2; }

  // --- HP
  static int hp(const Gen3Battler* who) { return who && who->dez ? who->dez->hpLeft() : 0; }
  static int maxHp(const Gen3Battler* who) { return who && who->dez ? who->dez->maxHp : 0; }
  static bool isFainted(const Gen3Battler* who) { return !who || who->fainted || hp(who) <= 0; }
  struct HpOptions {
    bool hit = false, healthbar = true;
  };
  int applyHpLoss(Gen3Battler& who, int amount, const HpOptions& options);  // → the HP it lost
  int applyHpLoss(Gen3Battler& who, int amount) { return applyHpLoss(who, amount, {}); }
  int heal(Gen3Battler& who, int amount);  // → the HP it gained
  void setHp(Gen3Battler& who, int hp, bool healthbar = false);

  // --- status and stages
  struct StatusOptions {
    bool ignoreSafeguard = false, force = false;
    std::optional<int> turns{};
  };
  static std::string_view status(const Gen3Battler& who) { return who.status; }
  std::optional<std::string_view> whyNotStatus(const Gen3Battler& who, std::string_view status, const Gen3Battler* source,
                                               const StatusOptions& options);  // none: it can be given
  bool applyStatus(Gen3Battler& who, std::string_view status, Gen3Battler* source, const StatusOptions& options);
  void clearStatus(Gen3Battler& who);
  bool applyConfusion(Gen3Battler& who, std::optional<int> turns = {});

  // --- the steps of a faint, in this order
  void setFaintScriptBattlers(const Gen3Battler* attacker, const Gen3Battler* target);
  void prepareFaintStep(const Gen3Battler* who, std::string_view phase);
  void prepareFaintAnnouncement(Gen3Battler& who, const FaintScript* script = {});
  void emitFaint(Gen3Battler& who, const FaintScript* script = {});

  // --- the battlers on the field
  std::vector<Gen3Battler*> activeBattlers() const;  // in the order of `battlerOrder`
  std::vector<Gen3Battler*> foesOf(const Gen3Battler& who) const;
  Gen3Battler* foeOf(const Gen3Battler& who) const;
  Gen3Battler* partnerOf(const Gen3Battler& who) const;
  BattleSide& ownSide(const Gen3Battler& who) const { return st.sideOf(who.side); }
  BattleSide& foeSide(const Gen3Battler& who) const { return st.sideOf(who.side == Side::Player ? Side::Enemy : Side::Player); }
  Gen3Battler* uproarActive() const;
  int abilityOf(const Gen3Battler& who) const;  // 0: none
  Table& partyMons(const Gen3Battler& who) const { return who.side == Side::Player ? *st.playerParty : *st.foeParty; }

  void setWeather(std::string_view kind, int turns = 5);

  int modEffectDepth = 0;  // how deep mods' move effects are nested, since one may call itself

  // Kept by one step for a later one.
  std::string syncEffect;  // a status that the ability "synchronize" may still pass back to the attacker
  struct FaintRoles {
    std::optional<int> attacker, target;
    std::string phase;
  } faintRoles;
  std::map<const Gen3Battler*, std::array<int, 3>> faintSnapshots;  // the other battler's position, then both levels: its own first
  std::array<std::optional<int>, 4> switchSelectors;
};

}  // namespace gen3
