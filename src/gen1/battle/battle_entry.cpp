// How a battle opens: the silhouettes slide in, the wild creature cries or the trainer is introduced, both sides send out their creatures.
#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_pictures.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/battle_view.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/creatures/sprites.hpp"
#include "gen1/session/item_actions.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using events::Event;

// `hp` in percent of the enemy's maximum, which the handheld computes from a quarter of it; −1: that quarter is 0.
static int percent(const Creature& enemy, int hp) {
  // Integer division loses the remainder, so a maximum of 50 gives a quarter of 12 and full health
  // counts as 104, not 100. A maximum below 4, or missing stats, gives −1. The floor also rounds a
  // negative `hp` downwards.
  int quarter = enemy.stats ? enemy.stats->hp / 4 : 0;
  return quarter > 0 ? int(std::floor(double(hp) * 25 / quarter)) : -1;
}

// Also notes the enemy's current HP in lastSwitchInEnemyHP, which withdrawText later measures the
// drop against. With a fainted or missing enemy the note stays as it was and the text is the one
// for 100 percent.
std::string sendOutText(BattleState& b, std::string_view name) {
  int left = 100;
  if (b.enemy && b.enemy->dez->hp > 0) {
    b.lastSwitchInEnemyHP = b.enemy->dez->hp;
    // An enemy with 20 of 50 HP counts as 20 * 25 / 12 = 41, which picks "Do it!". If no
    // percentage can be computed, `left` stays 100.
    if (int counted = percent(*b.enemy->dez, b.enemy->dez->hp); counted >= 0) left = counted;
  }
  if (left >= 70) return b.game.strings("Go! %s!", name);
  if (left >= 40) return b.game.strings("Do it! %s!", name);
  if (left >= 10) return b.game.strings("Get'm! %s!", name);
  return b.romText("_EnemysWeakText", "The enemy's weak!\nGet'm! %s!", name);
}

std::string withdrawText(const BattleState& b, std::string_view name) {
  int drop = 0;
  // Tests percent with 0 HP first: that is 0 whenever a quarter exists, so −1 here can only mean
  // there is none. The drop itself may be negative when the enemy has gained HP, so its own sign
  // could not tell the two apart.
  if (b.enemy && b.lastSwitchInEnemyHP && percent(*b.enemy->dez, 0) >= 0)
    drop = percent(*b.enemy->dez, *b.lastSwitchInEnemyHP - b.enemy->dez->hp);
  // A fall from 50 to 30 HP out of 50 gives 20 * 25 / 12 = 41 and so "OK!". A drop of 1 to 29 adds
  // no word between the name and the call back.
  std::string word = drop <= 0    ? b.romText("_EnoughText", "enough!")
                     : drop >= 70 ? b.romText("_GoodText", "good!")
                     : drop >= 30 ? b.romText("_OKExclamationText", "OK!")
                                  : "";
  return b.romText("_PlayerDez2Text", "%s, ", name) + word + b.romText("_ComeBackText", "\nCome back!");
}

render::SoundHandle playSfx(BattleState& b, std::string_view name) {
  return b.game.sound ? render::SoundHandle(b.game.sound->play(b.data, name)) : render::SoundHandle();
}

render::SoundHandle playEntranceCry(BattleState& b, const Gen1Battler& battler) {
  if (!battler.dez || !b.game.sound) return {};
  return b.game.sound->playCry(b.data, battler.dez->species, battler.dez->status == "SLP" ? 37 : 11);
}

// Decided by the leader's party, not by the class: the same leader fights elsewhere without a badge at stake.
static bool isBadgeFight(const BattleState& b) {
  // Class and party number must both match: OPP_BOSS counts with party 3 alone, the leaders with
  // party 1. A battle without a party number is looked up as party 1.
  static constexpr std::pair<std::string_view, int> FIGHTS[] = {
      {classes::OPP_LEADER1, 1}, {classes::OPP_LEADER2, 1}, {classes::OPP_LT_LEADER3, 1}, {classes::OPP_LEADER4, 1},
      {classes::OPP_LEADER5, 1}, {classes::OPP_LEADER6, 1}, {classes::OPP_LEADER7, 1},    {classes::OPP_BOSS, 3}};
  if (b.kind != "trainer" || !b.oppClass) return false;
  return std::find(std::begin(FIGHTS), std::end(FIGHTS), std::pair<std::string_view, int>(*b.oppClass, b.partyIndex.value_or(1))) !=
         std::end(FIGHTS);
}

// Sets b.isGymLeader as a side effect, which enter() relies on. The rival's "final" is decided
// before "gym", and a battle that is neither of these nor wild gets "trainer".
std::string computeMusicKind(BattleState& b) {
  b.isGymLeader = isBadgeFight(b);
  Value id = b.trainer["id"];
  if (b.kind == "trainer" && id == classes::OPP_RIVAL3) return "final";
  if (*b.isGymLeader || id == classes::OPP_ELITE4) return "gym";
  return isWild(b) ? "wild" : "trainer";
}

void playBattleTheme(BattleState& b) {
  if (!b.game.music) return;
  Value own = b.trainer["battleTheme"];
  // The trainer's own theme comes first; the enemy species' theme is consulted only in a wild
  // battle where the trainer data names none.
  if (!own.isText() && isWild(b)) own = b.enemy->def["battleTheme"];
  b.game.music->playBattle(b.data, b.musicKind ? *b.musicKind : computeMusicKind(b), b.trainer["id"], own.text());
}

void syncSides(BattleState& b) {
  b.sides[0]->battlers = {b.player};
  b.sides[1]->battlers = {b.enemy};
}

// The first match wins, so a ghost is reported as "ghost" even if other flags are set. The stored
// kind is used when no special case applies.
std::string battleKind(const BattleState& b) {
  return b.ghost.value_or(false) ? "ghost" : b.safari ? "safari" : b.demo.value_or(false) ? "oldman" : b.kind;
}

// No creature can fight: the battle is lost before it begins.
static void loseAtOnce(BattleState& b) {
  // Leaving the stack may drop the last other reference to the battle, yet it is still needed for
  // the event and for onFinish. The callback below holds this reference too, because the text box
  // runs it after this function has returned.
  Ref<BattleState> kept(&b);
  b.result = "lose";
  core::leave(*b.game.stack, &b);
  if (b.game.music) b.game.music->restoreMap(b.data);
  if (b.game.runtime.wants(Event::BattleEnded))
    b.game.runtime.emit(Event::BattleEnded, table({{"battle", kept}, {"result", "lose"}, {"skipped", true}}));
  auto tell = [kept] {
    if (kept->onFinish) kept->onFinish("lose", *kept);
  };
  // The rival in the starter lab skips the blackout text and finishes immediately; otherwise
  // onFinish waits for the text box.
  if (isStarterLabRival(b)) return tell();
  std::string name = playerName(b);
  b.game.stack->push(make<render::TextBox>(
      b.game, b.romText("_PlayerBlackedOutText2", "%s is out of\nuseable KIVVET!\f%s blacked\nout!", name, name), tell));
}

// Publishes in game.battleItems the callbacks through which items act on this battle. They hold
// the battle by reference, so they must not outlive it; exit() removes them.
void provideItemActions(BattleState& b) {
  auto items = std::make_shared<BattleItemActions>();
  items->changeStage = [&b](std::string_view stat, int stages) {
    Messages messages = MoveEffects::changeStage(b, *b.player, stat, stages, false);
    for (std::string& line : messages.lines)
      if (!messages.failed) b.say(std::move(line));  // shown once the bag has closed
    return !messages.failed;
  };
  items->setField = [&b](std::string_view field) {
    // Names other than "xAccuracy" and "mist" fall through to focusEnergy. The flag is set in
    // either case, and the result is true only if it was not set before, so a second use reports
    // no effect.
    std::optional<bool>& flag = field == "xAccuracy" ? b.player->xAccuracy : field == "mist" ? b.player->mist : b.player->focusEnergy;
    return !std::exchange(flag, true).value_or(false);
  };
  items->cured = [&b](const Creature& cured) {
    // Compares identity, not species: curing a benched creature must not touch the sleep counter,
    // stat penalties or toxic counter of the one that is fighting.
    if (&cured != b.player->dez.get()) return;
    b.player->sleepTurns.reset();
    Status::dropPenaltyOnCure(b, *b.player);
    if (!Status::toxicSurvivesCure(b)) b.player->toxicCounter.reset();
  };
  items->playFlute = [&b] {
    if (b.game.sound) b.game.sound->playKivfluteInBattle(b.data);
    bool woke = false;
    // Party lists count from 1, and the enemy party may be null. The battlers get their own pass
    // below, which also reaches a creature that stands in neither list.
    for (const Ref<Table>& party : {b.playerPartyView(), b.enemyParty})
      for (int i = 1; party && i <= int(party->length()); ++i)
        if (Ref<Creature> creature = Creature::at(*party, i, b.data); creature->status == "SLP") {
          creature->status.reset();
          creature->sleepTurns.reset();
          woke = true;
        }
    for (Gen1Battler* battler : {b.player.get(), b.enemy.get()}) {
      if (battler->dez->status == "SLP") {
        battler->dez->status.reset();
        battler->dez->sleepTurns.reset();
        woke = true;
      }
      // Looks at the status rather than sitting in the branch above, because the party pass may
      // already have woken this creature while the battler's own counter is still running.
      if (!battler->dez->status) battler->sleepTurns.reset();
    }
    return woke ? b.romText("_FluteWokeUpText", "All sleeping\nKIVVET woke up.")
                : b.romText("_PlayedFluteNoEffectText", "Played the KIV\nFLUTE.\vNow, that's a\ncatchy tune!");
  };
  // Works in wild battles only. The stored result is what later makes itemUsed finish the battle,
  // since beginMessages puts afterQueue back to the menu.
  items->escapeWithDoll = [&b] {
    if (!isWild(b)) return false;
    b.result = "run";
    b.kivDollEscape = true;
    b.afterQueue = AfterQueue::Finish;
    return true;
  };
  b.game.battleItems = items;
}

static void queueFoeSendOut(BattleState& b) {
  BattleFx& fx = *b.fx;
  // The name falls back from the trainer data to opponentName and then to a plain "FOE".
  std::string foe(b.trainer["name"].text(b.opponentName ? *b.opponentName : b.game.strings("FOE")));
  if (fx.showEnemyTrainer) {
    b.act([&fx] { fx.slidePic("foe", 0, 64, 4); });
    // Matches the slide queued above: 64 in steps of 4 takes 16, so the picture is gone before the
    // next row hides the trainer.
    b.queue.push_back(std::make_shared<Row>(WaitRow{16}));
  }
  b.act([&fx] {
    fx.showEnemyTrainer = false;
    fx.enemySendingOut = true;
    fx.slidePic("foe");
  });
  b.sayAuto(b.romText("_TrainerSentOutText", "%s sent\nout %s!", foe, b.enemy->name));
  b.act([&b, &fx] {
    fx.enemySendingOut = false;
    fx.startGrowIn(b.enemy);
  });
  fx.queueEnemySendOutCry(true);
}

void BattleState::enter(Args) {
  BattleState& b = *this;
  // Has to come first: the normal opening reads player->name for the send-out text, and there is
  // no player battler here.
  if (dead.value_or(false) && !player) return loseAtOnce(b);
  // Must precede the next two calls: it fills isGymLeader, which is dereferenced right below, and
  // playBattleTheme reuses the stored kind.
  musicKind = computeMusicKind(b);
  if (*isGymLeader) FollowerCreature(game).modifyHappiness("GYMLEADER");
  playBattleTheme(b);
  provideItemActions(b);
  if (game.renderer) view = std::make_unique<BattleView>(b);
  isOpaque = framing().bgMode != "world";

  fx->introSlide = Timing::BATTLE_SLIDE_IN_FRAMES;
  // A veiled creature, whether a ghost or one about to be revealed, gets neither the entrance cry
  // nor the ball display.
  bool people = !isWild(b), veiled = ghost.value_or(false) || scopeReveal.value_or(false);
  render::Assets& assets = render::Theme::of(game).assets;
  if (people) fx->trainerPic = trainerPicPath(data, trainer, oppClass.value_or(""), partyIndex.value_or(1));
  if (kind == "link" && fx->trainerPic.empty() && assets.exists(Sprites::PLAYER_FRONT)) fx->trainerPic = Sprites::PLAYER_FRONT;
  // Without a picture queueFoeSendOut leaves out the trainer's slide and its wait. A link opponent
  // with none has just been given the player's front picture, if that exists.
  fx->showEnemyTrainer = !fx->trainerPic.empty();
  fx->introBalls = BattleFx::Balls::Pending;
  using Who = Sprites::Demonstration;
  fx->playerBackPic = Sprites::player(!demo ? Who::None : mentorDemo ? Who::Mentor : Who::OldMan);
  if (!assets.exists(fx->playerBackPic)) fx->playerBackPic = Sprites::player();
  fx->showPlayerBack = true;

  if (people) {
    // The sound starts when the queue reaches the first row, not now. The shared holder carries
    // its handle to the SoundRow, which asks for it later.
    auto sound = std::make_shared<render::SoundHandle>();
    act([&b, sound] { *sound = playSfx(b, "Trainer_Appeared"); });
    queue.push_back(std::make_shared<Row>(SoundRow{[sound] { return *sound; }}));
    queue.push_back(std::make_shared<Row>(WaitRow{Timing::TRAINER_INTRO_SFX_GAP}));
  } else if (!veiled) {
    act([&b] { b.waitSfxNext([cry = playEntranceCry(b, *b.enemy)] { return cry; }); });
  }
  if (!veiled && !(game.services.versions.get() == "vessik" && (safari || demo))) act([&b] { b.fx->introBalls = BattleFx::Balls::Shown; });
  say(introText.value_or(""));
  if (ghost.value_or(false)) say(b.romText("_GhostCantBeIDdText", "Darn! The GHOST\ncan't be ID'd!"));
  if (scopeReveal.value_or(false)) queueScopeReveal(b);
  // Runs after the introduction has been read and clears the balls and the held page, so that the
  // send-out starts with an empty message.
  act([&b] {
    b.fx->introBalls = BattleFx::Balls::None;
    b.msgHold = false;
    b.message.clear();
  });
  if (people) queueFoeSendOut(b);
  queue.push_back(std::make_shared<Row>(WaitRow{Timing::BATTLE_START_SENDOUT}));
  // In a safari or demonstration no creature is sent out: the player's back picture stays up and
  // no participant is marked.
  if (!safari && !demo) {
    act([&b] { b.fx->slidePic("back", 0, -72, 4); });
    // The slide covers 72 in steps of 4, hence 18.
    queue.push_back(std::make_shared<Row>(WaitRow{18}));
    act([&b] {
      b.fx->showPlayerBack = false;
      b.fx->sendingOut = true;
      b.fx->slidePic("back");
    });
    // Evaluated while the queue is being filled, so both the wording and lastSwitchInEnemyHP come
    // from the enemy's HP on entry.
    sayAuto(sendOutText(b, player->name));
    fx->queueSendOutAnim(true);
    markParticipant(b);
  }
  // The rows above have only been queued; they play in this phase, and the menu follows once they
  // are used up.
  phase = BattlePhase::Messages;
  afterQueue = AfterQueue::Menu;
  // Done before the event is emitted, so that its listeners find both sides filled.
  syncSides(b);
  if (game.runtime.wants(Event::BattleStarted))
    game.runtime.emit(Event::BattleStarted, table({{"battle", Ref<BattleState>(this)},
                                                   {"kind", battleKind(b)},
                                                   {"trainerId", trainer["id"]},
                                                   {"species", enemy->dez->species},
                                                   {"level", enemy->dez->level}}));
}

void BattleState::exit() {
  fx->enemyHudPending = false;
  if (game.sound) game.sound->stopLoop("Low_Health_Alarm");
  game.partyMenuSavedIndex.reset();
  game.bagSavedMenuItem.reset();
  game.bagListScrollOffset.reset();
  // The item callbacks refer to this battle, so they have to go before it does.
  game.battleItems = nullptr;
  view = nullptr;
}

}  // namespace gen1
