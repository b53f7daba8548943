// `AnimSequencer`: shows the events that the rules have produced, in their order: a message is read, a move is seen, the hit sounds, the
// bar sinks; then comes the next.
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle_view/anim_launch.hpp"
#include "gen3/battle_view/battle_screen.hpp"

namespace gen3 {

struct SeqStep {
  enum Kind : uint8_t { Line, Pause, Move, Anim, HitEffect, Bar, Cry, Faint, Leave, Enter, Icon, Item } kind;
  BattleEvent event{.kind = BattleEvent::Kind::Msg};
  double effectiveness = 1;  // of a hit
  int frames = 0;            // of a pause
  std::optional<int> hp{};   // of a battler that enters: before anything hurts it
};
std::vector<SeqStep> buildSteps(std::span<const BattleEvent> events, double effectiveness = 1);

class AnimSequencer final : public AnimSeq {
 public:
  AnimSequencer(Game& game, BattleScreen& screen, AnimHost& host, AnimLauncher& launcher, SwitchSeq& switches)
      : game_(game), screen_(screen), host_(host), launcher_(launcher), switches_(switches) {}

  void begin(const MoveResolution& resolution, Say say) override;
  void beginEvents(const std::vector<BattleEvent>& events, Say say) override { start(events, 1, std::move(say)); }
  bool update() override;
  bool busy() const override { return flow_ != nullptr; }
  void reset() override;

 private:
  void start(const std::vector<BattleEvent>& events, double effectiveness, Say say);
  void keepFormerLooks(const std::vector<SeqStep>& steps);
  void reconcile();

  // --- each waits until it is over
  void show(const SeqStep& step);
  void pause(int frames);
  AnimLaunch makeLaunch(int attacker, int target) const;
  void playAndWait(const std::function<void(Done done)>& begin);
  void showMove(const BattleEvent& event);
  void showGeneral(const BattleEvent& event);
  void showStatus(const BattleEvent& event);
  void showSpecial(const BattleEvent& event, int move);
  void showHit(int position, double effectiveness);
  void leave(const BattleEvent& event);
  void enter(const SeqStep& step);

  Gen3BattleState& st() const { return *screen_.state(); }
  BattlerPresent& shown(int position) { return host_.vm.present[size_t(position)]; }
  bool isSemiInvulnerable(int position) const { return st().at(position) && st().at(position)->semiInvulnerable; }
  int substitute(int position) const { return st().at(position) ? st().at(position)->substituteHP.value_or(0) : 0; }
  Ref<Gen3Battler> formerBattler(const BattleEvent& left) const;

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  AnimLauncher& launcher_;
  SwitchSeq& switches_;
  Say say_;
  bool showsAnimations_ = true;            // the player's option to see move animations
  std::array<bool, 4> substituteAside_{};  // by position: the substitute has stepped aside while its owner acts
  std::unique_ptr<Fiber> flow_;            // declared last: its fiber uses the other members
};

}  // namespace gen3
