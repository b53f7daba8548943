// Experience after a victory: each creature's share, its levels one after the other, new moves.
#include "core/ids/gen1_items.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_view.hpp"
#include "gen1/battle/experience.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/creatures/follower_creature.hpp"

namespace gen1 {

// Puts the text up directly instead of queueing a row, and holds it there without a prompt.
void holdPage(BattleState& b, std::string_view text) {
  b.message.show(text);
  b.current = nullptr;
  b.msgPrompt = false;
  b.msgHold = true;
}

void learnMove(BattleState& b, const Ref<Creature>& creature, const std::string& move) {
  Value row = b.moveData(move);
  // Unknown moves and moves the creature already has are skipped silently.
  if (row.isNone() || Kivvet::knows(*creature, move)) return;
  std::string who = Kivvet::displayName(b.data, *creature), name(row["name"].text(move));
  // With a free slot among the four the move is added at once, and only its message is queued. A
  // full set goes through the MoveLearn screen, which reports back through `done`.
  if (creature->moves->length() < 4) {
    creature->moves->append(Kivvet::newMove(b.data, move));
    FollowerCreature(b.game).onMoveLearned(*creature, move);
    if (b.game.runtime.wants(events::Event::KivvetMoveLearned))
      b.game.runtime.emit(events::Event::KivvetMoveLearned, table({{"dez", creature}, {"moveId", move}}));
    return sayWithSound(b, b.romText("_LearnedMove1Text", "%s learned\n%s!", who, name), "Level_Up");
  }
  b.uiNext([&b, creature, move, who, name] {
    Value done = function(whileAlive(b, [&b, who, name](Args a) {
      holdPage(b, argument(a, 0).truthy() ? b.romText("_LearnedMove1Text", "%s learned\n%s!", who, name)
                                          : b.romText("_DidNotLearnText", "%s\ndid not learn\v%s!", who, name));
      return Results();
    }));
    return b.game.screens.build(b.game, "MoveLearn", std::array<Value, 4>{creature, move, done, "Level_Up"});
  });
}

namespace {

// Works on one defeated enemy, whose species and level are read on construction, so it must be
// created while b.enemy is still that creature.
struct Award {
  BattleState& b;
  Experience::Defeated defeated{b.enemy->def, b.enemy->dez->level, b.kind == "trainer"};
  std::map<const Creature*, Experience::Step> pending;  // a creature may get two shares

  bool traded(const Creature& creature) const {
    // The original trainer's id decides when the creature has one, otherwise its traded flag. If
    // the save holds no numeric player id, nothing counts as traded.
    Value id = b.game.save->get("player")["id"];
    if (!id.isNumber()) return false;
    return creature.otId ? !(id == *creature.otId) : creature.traded.value_or(false);
  }
  void pay(const Ref<Creature>& creature, int split, std::string_view announce);
  void level(const Ref<Creature>& creature, const Experience::Step& step);
};

// Applies a new level's stats, also to the battler if the creature is fighting.
void Award::level(const Ref<Creature>& creature, const Experience::Step& step) {
  std::string name = Kivvet::displayName(b.data, *creature);
  // The new stats are committed when this row runs, in step with the message, and not while shares
  // are still being computed. That is why `step` is captured by value.
  b.actNext([&b = b, creature, step] {
    Gen1Battler& battler = *b.player;
    // Both are determined before the commit, which may replace the creature's stats and so make
    // the comparison fail.
    bool active = battler.dez == creature, ownStats = battler.curStats == creature->stats;
    Experience::commit(b.game, creature, step);
    FollowerCreature(b.game).modifyHappiness("LEVELUP", creature.get());
    if (!active) return;
    if (ownStats) battler.curStats = creature->stats;  // a transformed battler keeps the copied ones
    // Values derived from the old stats are dropped before bakeOnRecalc works on the new ones.
    battler.badgeExtraBoosts = battler.rawStats = {};
    battler.hazeStatReset.reset();
    Status::bakeOnRecalc(b, battler);
    // Brings the displayed HP and bar into line with the creature, whose HP and maximum may have
    // changed with the level.
    battler.shownHP = creature->hp;
    battler.shownPx = Timing::hpBarPixels(creature->hp, battler.maxHP());
    battler.drainFloor.reset();
  });
  sayWithSound(b, b.game.strings("%s grew\nto level %d!", name, step.level), "Level_Up", 0);
  b.uiNext([&b = b, stats = step.stats] { return Ref<core::ScreenState>(make<StatBox>(b.game, stats)); });
  for (const std::string& move : Experience::movesLearnedAt(b.data->get("kivvet")[creature->species], step.level))
    learnMove(b, creature, move);
}

void Award::pay(const Ref<Creature>& creature, int split, std::string_view announce) {
  bool foreign = traded(*creature);
  auto known = pending.find(creature.get());
  // Levels from an earlier share may still be waiting in the queue, so the creature itself does
  // not show them yet. The last pending step is passed in so that a second share continues from
  // there.
  Experience::Gain gain = Experience::apply(b.game, creature, defeated, split, foreign, known == pending.end() ? nullptr : &known->second);
  if (!gain.steps.empty()) {
    pending[creature.get()] = gain.steps.back();
    // Listed once, however many levels or shares the creature gets.
    if (std::find(b.leveledUp.begin(), b.leveledUp.end(), creature) == b.leveledUp.end()) b.leveledUp.push_back(creature);
  }
  if (b.game.runtime.wants(events::Event::BattleExpGained)) {
    auto levels = list();
    for (const auto& step : gain.steps) levels->append(step.level);
    b.game.runtime.emit(events::Event::BattleExpGained,
                        table({{"battle", Ref<BattleState>(&b)}, {"dez", creature}, {"gained", gain.gained}, {"levels", levels}}));
  }
  const char* text = announce == "all" ? "%s gained\nwith EXP.ALL,\v%d EXP. Points!"
                     : foreign         ? "%s gained\na boosted\v%d EXP. Points!"
                                       : "%s gained\n%d EXP. Points!";
  // Queued ahead of the level-ups it leads to. An empty `announce` pays silently, though the
  // levels are still shown.
  if (!announce.empty()) b.sayNext(b.game.strings(text, Kivvet::displayName(b.data, *creature), gain.gained));
  for (const Experience::Step& step : gain.steps) level(creature, step);
}

}  // namespace

void awardExp(BattleState& b) {
  Ref<Table> party = b.playerPartyView();
  int count = 0;
  std::vector<Ref<Creature>> alive, able;
  for (int i = 1; i <= int(party->length()); ++i) {
    Ref<Creature> creature = Creature::at(*party, i, b.data);
    bool fought = std::find(b.participants.begin(), b.participants.end(), creature) != b.participants.end();
    // Fainted fighters count as well, so their part is lost: if three fought and one fainted, the
    // two survivors are each paid with a split of 3.
    count += fought;
    if (creature->hp > 0 && fought) alive.push_back(creature);
    if (creature->hp > 0) able.push_back(creature);
  }
  // With no recorded participant, a standing active creature takes the whole amount.
  if (count == 0 && b.player->dez->hp > 0) {
    count = 1;
    alive = {b.player->dez};
  }

  Award award{b};
  auto split = [&](Args) {
    bool shared = b.game.save->get("inventory")[items::EXP_ALL].number() > 0;
    // With EXP.ALL the fighters' split doubles, and then each able creature, fighters included,
    // gets a second share. For three fighters in a party of six the splits are 6 and 3 * 6 * 2 =
    // 36; max keeps the latter above 0 when nobody fought.
    for (const Ref<Creature>& creature : alive) award.pay(creature, shared ? count * 2 : count, "own");
    for (const Ref<Creature>& creature : shared ? able : std::vector<Ref<Creature>>())
      award.pay(creature, std::max(1, count) * int(party->length()) * 2, "all");
    return Results();
  };
  if (b.game.runtime.wantsHook(events::Hook::BattleExpAward)) {
    auto fighters = list();
    for (const Ref<Creature>& creature : alive) fighters->append(creature);
    // `award` lives on this stack frame, while the function given to the hook can be kept longer.
    // The shared pointer lets that function see whether the award still exists.
    auto running = std::make_shared<Award*>(&award);
    Value pay = function([running](Args a) {
      Ref<Creature> creature(argument(a, 0).as<Creature>());
      // Calls without a creature are ignored, and a split below 1 is raised to 1. The third
      // argument decides whether the gain is announced.
      if (*running && creature) (*running)->pay(creature, std::max(1, argument(a, 1).whole(1)), argument(a, 2).truthy() ? "own" : "");
      return Results();
    });
    const Value arguments[] = {
        table({{"battle", Ref<BattleState>(&b)}, {"participants", count}, {"alive", fighters}, {"applyShare", pay}})};
    b.game.runtime.call(events::Hook::BattleExpAward, split, arguments);
    *running = nullptr;  // a mod may have kept the function: from now on it does nothing
  } else {
    split({});
  }
  // Cleared so that the next enemy's experience is divided among those who fight that one.
  b.participants.clear();
}

}  // namespace gen1
