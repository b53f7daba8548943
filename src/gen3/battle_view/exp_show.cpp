/*
 * Plays experience awards as a script on a fiber. `begin` keeps the awards that gained something,
 * and `update` steps `flow_`, in which `show` fills bars, announces levels and teaches moves,
 * waiting after each. Progress is crossed off in `awards_` itself, so if the battle turns headless
 * midway, `quiet_` can take over what is left.
 */
#include "gen3/battle_view/exp_show.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_lines.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/learn_move.hpp"

namespace gen3 {

void ExpShow::reset() {
  // With no flow running there is nothing to stop, and the sound, the streaks and the move
  // learning are left alone.
  if (!flow_.busy()) return;
  flow_.drop();
  streaks_.reset();
  if (game_.audio) game_.audio->stopSe("SE_EXP");
  if (game_.learnMove) game_.learnMove->reset();
}

bool ExpShow::begin(Gen3BattleState& st, const std::vector<ExpAward>& awards, Say say) {
  reset();
  if (host_.vm.headless) {
    const bool visible = quiet_.begin(st, awards, std::move(say));
    leveled = quiet_.leveled;
    return visible;
  }
  leveled.clear();
  awards_.clear();
  for (const ExpAward& award : awards) {
    if (award.result.gained <= 0) continue;
    // Collected up front, because `show` later erases the levels of the copies in `awards_`.
    if (!award.result.levels.empty()) leveled.push_back(award.partyIndex);
    awards_.push_back(award);
  }
  if (awards_.empty()) return false;
  say_ = std::move(say);
  flow_.begin([this, &st] {
    // An award is erased only after its `show` has returned, so one that is interrupted is still
    // at the front.
    for (; !awards_.empty(); awards_.erase(awards_.begin())) show(st, awards_.front());
  });
  return true;
}

// If the battle has become headless, the rest is awarded at once.
bool ExpShow::update() {
  if (!host_.vm.headless || !flow_.busy()) return flow_.step();
  // This drops the fiber but keeps `awards_` and `say_`, which the next line hands over.
  reset();
  if (Gen3BattleState* st = screen_.state()) quiet_.begin(*st, std::exchange(awards_, {}), say_);
  return true;
}

void ExpShow::say(const std::string& text) {
  say_(text, {});
  ShowFlow::frame();
  ShowFlow::until([this] { return !screen_.dialogPending(); });
}

void ExpShow::show(const Gen3BattleState& st, ExpAward& award) {
  // Cleared before the text is said, so an award handed over midway is no longer marked for
  // announcing.
  if (std::exchange(award.announce, false)) say(gainedText(st, award));
  for (const Experience::Step& step : award.result.steps) {
    // Only the box of a single battle has an experience bar, hence position 0.
    if (award.battler && !st.isDouble) fillBar(0, step);
    if (!step.grewTo) continue;
    levelUp(st, award, step);
    for (int move : st.env->creatures.movesLearnedAt(award.dez->species, *step.grewTo)) teach(st, award, move);
    // Crossed off once its moves are done: with levels 6 and 7 gained, only 7 is left after the
    // first. A level that is interrupted earlier stays in the list.
    std::erase(award.result.levels, *step.grewTo);
  }
}

void ExpShow::fillBar(int position, const Experience::Step& step) {
  if (game_.audio) game_.audio->playSe("SE_EXP");
  host_.tweenExp(position, step.fromRatio, step.toRatio, step.level, {});
  ShowFlow::until([this] { return !host_.busy(); });
  if (game_.audio) game_.audio->stopSe("SE_EXP");
}

void ExpShow::flash(const Gen3BattleState& st, int position) {
  launcher_.launchNamed("special", "LVL_UP", launcher_.makeLaunch(st, position, position));
  ShowFlow::until([this] { return !host_.busy(); });
}

void ExpShow::levelUp(const Gen3BattleState& st, const ExpAward& award, const Experience::Step& step) {
  const int controller = award.battler ? int(award.battler->id) : award.expGetterBattlerId;
  if (award.battler) {
    flash(st, controller);
    BattlerPresent& who = host_.vm.present[size_t(controller)];
    who.displayLevel = *step.grewTo;
    who.displayExp = 0;
    // A step with a maximum of 0 leaves the HP on display as they are.
    if (step.maxHp) {
      who.displayMaxHp = step.maxHp;
      who.displayHp = float(step.hp);
    }
  }
  if (streaks_.begin(controller, bool(award.battler))) ShowFlow::until([this] { return streaks_.update(); });
  if (game_.audio) {
    const std::optional<int> song = game_.audio->role("levelUp");
    game_.audio->playFanfare(song ? Value(*song) : Value("MUS_LEVEL_UP"));
  }
  say(grewText(st, award, *step.grewTo));

  auto stats = [](const Experience::Stats& of) {
    return table({{"maxHp", of.maxHp}, {"atk", of.atk}, {"def", of.def}, {"spa", of.spa}, {"spd", of.spd}, {"spe", of.spe}});
  };
  const Ref<Table> window = table({{"dez", award.dez}, {"old", stats(step.oldStats)}, {"new", stats(step.newStats)}, {"battle", true}});
  // If the window does not open, there is no frame to wait for and the script goes straight on.
  if (game_.screens.push(game_, "stat_growth", window)) ShowFlow::frame();  // the battle stands still until it is closed
}

void ExpShow::teach(const Gen3BattleState& st, const ExpAward& award, int move) {
  if (!game_.learnMove) return;
  LearnMove::Options how{.displayName = awardedName(st, award), .words = LearnMove::Words::Battle};
  how.pushMsg = [this](std::string_view text, Done read) { screen_.push(std::string(text), std::move(read)); };
  how.askYesNo = [this](std::string_view prompt, std::function<void(bool)> answer) {
    screen_.askYesNo(std::string(prompt), std::move(answer));
  };
  how.askForget = [this](const std::vector<std::string>& moves, std::function<void(int)> answer) {
    screen_.askForget(moves, std::move(answer));
  };
  how.battleText = [&st](std::string_view id, std::string_view name, std::string_view taught) {
    return lineOf(st, id, {.buff1 = std::string(name), .buff2 = std::string(taught)});
  };
  // Learning works on the party's creature, so the battler is synced to it before, and its moves
  // are refreshed after.
  if (award.battler) syncBattlerToParty(st, *award.battler);
  game_.learnMove->begin(award.dez, move, std::move(how));
  ShowFlow::until([this] { return !game_.learnMove->busy(); });
  if (award.battler) refreshMoves(*award.battler);
}

}  // namespace gen3
