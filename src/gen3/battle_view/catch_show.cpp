/*
 * Shows a throw as a sequence that waits for the ball and the reader. `begin` settles the result
 * at once and hands `play` to the flow, which `update` then steps. The ball itself is stepped by
 * the host's list; `play` watches it through a weak pointer until its ending is decided, then says
 * the matching line. In a headless battle the quiet sequence does the work and its results are
 * copied.
 */
#include "gen3/battle_view/catch_show.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_lines.hpp"

namespace gen3 {

void CatchShow::reset() {
  // The flow goes first, because its fiber uses the other members. Dropping `fanfareOver_` then
  // makes audio callbacks that still wait do nothing.
  flow_.drop();
  fanfareOver_ = nullptr;
  result = {};
  stored = {};
}

bool CatchShow::begin(Adapter& adapter, const Throw& thrown, Say say) {
  reset();
  if (host_.vm.headless) {
    const bool visible = quiet_.begin(adapter, thrown, std::move(say));
    result = quiet_.result;
    stored = quiet_.stored;
    return visible;
  }
  // Known before anything is shown. A dodge by a ghost fails even if `caught` is set.
  result = thrown.caught && !thrown.ghostDodge ? "catch" : "fail_catch";
  say_ = std::move(say);
  // `play` can outlast this call, so the throw is copied. The state is held by reference and must
  // live as long as the flow.
  flow_.begin([this, &st = adapter.st, thrown] { play(st, thrown); });
  return true;
}

void CatchShow::waitUntilRead() const {
  ShowFlow::until([this] { return !screen_.dialogPending(); });
}

void CatchShow::play(Gen3BattleState& st, const Throw& thrown) {
  constexpr int DODGED = 64;
  const BattleTextFill fill = ballFill(st, thrown.item);
  say_(lineOf(st, thrownBallLine(st), fill), {.wait = 0});
  ShowFlow::frame();
  waitUntilRead();
  // The endings below `Holds` are numbered by shakes, limited to 0 to 3.
  const auto ending = thrown.ghostDodge ? ThrownBall::Dodged
                      : thrown.caught   ? ThrownBall::Holds
                                        : ThrownBall::Ending(std::clamp(thrown.shakes, 0, 3));
  // Where a trainer is visible, the ball leaves his hand.
  const bool byTrainer = host_.vm.stage.player.visible && (st.safari || st.oldManTutorial || isCatchTutorial(st));
  const auto ball = throwBall(st, {.item = thrown.item, .target = thrown.target, .ending = ending, .byTrainer = byTrainer});
  ShowFlow::frame();
  // A ball that the host has dropped counts as decided. Testing this first also keeps `lock` from
  // giving null.
  ShowFlow::until([&] { return ball.expired() || ball.lock()->decided; });
  if (thrown.ghostDodge)
    say_(lineOf(st, "STRINGID_ITDODGEDBALL", fill), {.wait = DODGED});
  else if (thrown.caught)
    showCaught(st, thrown, fill);
  else
    say_(lineOf(st, brokeFreeLine(thrown.shakes), fill), {});
  ShowFlow::frame();
  waitUntilRead();
}

std::weak_ptr<const ThrownBall> CatchShow::throwBall(const Gen3BattleState& st, ThrownBall::Throw how) {
  const bool kestmar = !game_.profile().dunmere(), lesson = isCatchTutorial(st);
  const bool girl = host_.vm.stage.player.gender == 1;
  how.middle = float(pics_.center(how.target, pics_.lookOf(st, how.target)).y);
  how.leans = !game_.profile().dunlow();
  // A start is set only for a throw by a trainer; otherwise the default of `Throw` stays. The
  // player's gender matters in this branch alone.
  if (how.byTrainer && kestmar) how.from = st.oldManTutorial ? Flight::Point{60, 91} : Flight::Point{55, girl ? 93 : 91};
  if (how.byTrainer && !kestmar) how.from = lesson ? Flight::Point{64, 91} : Flight::Point{55, 85};
  auto ball = std::make_shared<ThrownBall>(host_, how);
  // The callback owns the ball, so it lives as long as the host keeps the entry. The caller gets
  // only a weak pointer.
  host_.balls.add([ball] { return ball->step(); });
  return ball;
}

AnimVm::IsBallFlying CatchShow::throwForScript(bool byTrainer) {
  const Gen3BattleState* st = screen_.state();
  const AnimCtx& ctx = host_.vm.now.ctx;
  if (!st) return {};
  // The number comes from the script's context, so it is limited to the range from no shakes to
  // `Holds`.
  const auto ending = ThrownBall::Ending(std::clamp(ctx.ballThrowCaseId, 0, int(ThrownBall::Holds)));
  // The script asks this function whether to go on waiting. It turns false once the ball is
  // decided or gone, so a removed ball cannot block the script.
  return [ball = throwBall(*st, {.item = ctx.lastUsedItem.value_or(0), .ending = ending, .byTrainer = byTrainer})] {
    const auto flies = ball.lock();
    return flies && !flies->decided;
  };
}

void CatchShow::showCaught(Gen3BattleState& st, const Throw& thrown, const BattleTextFill& fill) {
  constexpr int PAUSE = 127;
  // Throws in a tutorial store nothing.
  if (!isTutorialThrow(st)) stored = catching::storeCaught(game_, st, *st.at(thrown.target), thrown.item, true);
  // Without audio the flag starts as true, so the gate below does not hold the line back.
  fanfareOver_ = std::make_shared<bool>(!game_.audio);
  if (game_.audio)
    game_.audio->waitFanfare([audio = game_.audio, waits = std::weak_ptr(fanfareOver_)] {
      // Two waits in a row: first the fanfare, then the intro as a sound. Both callbacks hold the
      // flag weakly, so after `reset` the song does not start over something else.
      audio->waitSe("MUS_CAUGHT_INTRO", [audio, waits] {  // the intro may outlast the fanfare, and some cartridges do not play it as one
        const auto fanfareOver = waits.lock();
        if (!fanfareOver) return;
        *fanfareOver = true;
        audio->playSong("MUS_CAUGHT");
      });
    });
  const std::string_view line = caughtLine(st);
  const bool pressed = line == "STRINGID_GOTCHAKVVTCAUGHT" || line == "STRINGID_GOTCHAKVVTCAUGHTPLAYER";
  // The gate is true until the flag is set. It owns a share of the flag, so it can still read it
  // after `reset`. The two lines named above get no fixed pause, others 127.
  say_(lineOf(st, line, fill), {.gate = [over = fanfareOver_] { return !*over; }, .pause = pressed ? std::nullopt : std::optional(PAUSE)});
  if (stored.firstTime) say_(lineOf(st, "STRINGID_KVVTDATAADDEDTODEX", fill), {});
}

}  // namespace gen3
