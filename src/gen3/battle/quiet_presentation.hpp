// `QuietPresentation`: a battle without a screen. Lines go to the log, questions are answered with no, and every change is made at once.
#pragma once

#include "gen3/battle/battle_lines.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3 {

// Owns one quiet implementation for each face of `Presentation`. Questions are answered inside the
// asking call itself, so the answer callback runs before `askYesNo` or `askForget` returns.
class QuietPresentation {
 public:
  explicit QuietPresentation(Game& game) : catching_(game), exp_(game), evolution_(game) {}

  // The result holds references to the members below, so this object must outlive it and stay
  // where it is.
  Presentation faces() { return {ui_, anim_, events_, intro_, switches_, catching_, exp_, evolution_, backdrop_}; }

 private:
  struct Ui final : BattleUi {
    void push(const std::string& text, Done read) override;
    // The frames of a timed line, and the gate and pause of a gated one, are ignored: nothing is
    // ever held back by a condition.
    void pushTimed(const std::string& text, int, Done read) override { push(text, std::move(read)); }
    void pushGated(const std::string& text, std::function<bool()>, std::optional<int>, Done read) override { push(text, std::move(read)); }
    bool pump() override;
    void askYesNo(const std::string&, std::function<void(bool)> answer) override { answer(false); }
    void askForget(const std::vector<std::string>&, std::function<void(int)> answer) override { answer(-1); }
    void reset(bool) override;

    // Callbacks of lines pushed since the last `pump`, in order.
    std::vector<Done> read;
  };
  struct Events final : AnimSeq {
    void beginEvents(const std::vector<BattleEvent>& events, Say say) override;
  };
  struct Switches final : SwitchSeq {
    bool beginSwitch(Adapter& adapter, int position, int slot, Options options) override;
    bool beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) override;
    // The rules have already exchanged the battler, so what remains is the stamp and the callback.
    bool beginEventSwitchIn(Adapter& adapter, int, Options options) override { return finish(adapter, options); }
    bool beginTrainerSlideIn(Adapter& adapter, Options options) override;
    bool beginCatchTutorialThrow(Adapter& adapter, Options options) override;
    static bool finish(Adapter& adapter, const Options& options);
  };
  struct Catching final : CatchSeq {
    explicit Catching(Game& game) : game(game) {}
    bool begin(Adapter& adapter, const Throw& thrown, Say say) override;
    Game& game;
  };
  struct Exp final : ExpSeq {
    explicit Exp(Game& game) : game(game) {}
    bool begin(Gen3BattleState& st, const std::vector<ExpAward>& awards, Say say) override;
    Game& game;
  };
  struct Evo final : EvoSeq {
    explicit Evo(Game& game) : game(game), rules(game) {}
    bool begin(std::vector<Evolution::Pending> pending, Say say, Done done) override;
    Game& game;
    Evolution rules;
  };

  Ui ui_;
  // The base classes serve unchanged: `BattleAnim` calls `done` at once, and `IntroSeq::begin`
  // returns false, which leaves the opening lines to the battle.
  BattleAnim anim_;
  Events events_;
  IntroSeq intro_;
  Switches switches_;
  Catching catching_;
  Exp exp_;
  Evo evolution_;
  BattleBg backdrop_;
};

}  // namespace gen3
