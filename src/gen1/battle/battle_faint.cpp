// Fainting: the replacement, experience and money, and how a battle is lost.
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/trainer_ai.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using Battler = Ref<Gen1Battler>;

// Reads the option and lowercases its ASCII letters, so "SET" and "set" count alike. A hook may
// replace it, with the option as the default result. An answer other than "set" or "shift" is
// dropped in favour of the option. The option itself is not checked: offerShift treats everything
// but "set" as shift.
std::string battleStyle(BattleState& b) {
  std::string option(b.game.options->get("battleStyle").text("shift"));
  for (char& c : option) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  if (!b.game.runtime.wantsHook(events::Hook::BattleStyle)) return option;
  const Value arguments[] = {Ref<BattleState>(&b)};
  Value style = b.game.runtime.call(
      events::Hook::BattleStyle, [&](Args) { return Results(option); }, arguments)[0];
  return style == "set" || style == "shift" ? std::string(style.text()) : option;
}

// Prefers the map of the running overworld and falls back to the one in the save when the
// overworld gives no text id.
std::string currentMapId(const BattleState& b) {
  Value map = Value(b.game.overworld)["map"]["id"];
  return std::string(map.isText() ? map.text() : b.game.save->get("player")["map"].text());
}
bool isStarterLabRival(const BattleState& b) { return b.oppClass == classes::OPP_RIVAL1 && currentMapId(b) == maps::MENTORS_LAB; }

// --- the player chooses the next creature

static Value switchRefusal(const BattleState& b, const Creature& picked) {
  // The same creature is recognised by its address, not by species or name. The `hp > 0` test lets
  // a fainted active creature fall through to the next line, where it is refused for having no
  // will to fight.
  if (&picked == b.player->dez.get() && picked.hp > 0) return b.romText("_AlreadyOutText", "%s is\nalready out!", b.player->name);
  if (picked.hp <= 0) return b.romText("_NoWillText", "There's no will\nto fight!");
  return {};
}

// Opens the party menu over the battle; `chosen` gets the picked creature once the menu has closed.
static Ref<core::ScreenState> partyMenu(BattleState& b, bool forced, const std::function<void(const Ref<Creature>&)>& chosen) {
  // `chosen` is captured by copy, because the menu calls back long after partyMenu has returned. A
  // refused pick leaves the menu open, so this can run several times before a pick is accepted.
  auto onSwitch = function(whileAlive(b, [&b, chosen](Args a) {
    Ref<Creature> picked(argument(a, 0).as<Creature>());
    Value menu = argument(a, 1);
    if (!picked) return Results();
    auto ask = [&](const char* operation, const Value& with = {}) {
      const Value arguments[] = {menu, with};
      if (menu[operation].isFunction()) b.game.runtime.run(menu[operation], arguments);
    };
    if (Value no = switchRefusal(b, *picked); !no.isNone()) {
      ask("refuse", no);
      return Results();
    }
    ask("close");
    chosen(picked);
    return Results();
  }));
  return b.game.screens.build(b.game, "PartyMenu",
                              std::array{Value(table({{"battle", Ref<BattleState>(&b)},
                                                      {"party", b.playerPartyView()},
                                                      {"forceSwitch", forced},
                                                      {"keepOpen", true},
                                                      {"onSwitch", onSwitch}}))});
}

// Against a peer the pick is only submitted, as a place in the party, and nothing is sent out
// here. Otherwise the creature comes out at once; a link battle passes no save along with it.
void openReplacementMenu(BattleState& b) {
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  b.ui([&b] {
    return partyMenu(b, true, [&b](const Ref<Creature>& creature) {
      if (b.peer) return submitLinkChoice(b, "next", placeOf(*b.playerPartyView(), creature));
      b.nextInsert = 0;
      sendOutPlayerCreature(b, creature, b.kind == "link" ? nullptr : b.game.save.get());
    });
  });
}

void openParty(BattleState& b) {
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  b.ui([&b] { return partyMenu(b, false, [&b](const Ref<Creature>& creature) { resolveSwitch(b, creature); }); });
}

// --- the enemy's side

static void slideInTrainer(BattleState& b) {  // the trainer's picture returns, beaten or gloating
  b.actNext([&b] {
    b.fx->showEnemyTrainer = !b.fx->trainerPic.empty();
    if (b.fx->showEnemyTrainer) b.fx->slidePic("foe", 64, 16, 2);
  });
  // The slide covers 64 - 16 = 48 px at 2 px per update, which takes 24 updates. The wait has to
  // include those 24, or the next text would start while the picture is still moving.
  b.waitNext(24 + Timing::TRAINER_VICTORY);
}

// Puts the speaker's name before the words, on a line of its own where the first line has no room for both.
static std::string withSpeakerName(const BattleState& b, const std::string& name, const std::string& words) {
  // Measures the name, the colon, the space and the first line in encoded symbols, not bytes. With
  // one symbol per letter, a name of 5 and a first line of 11 make 18 and share the line; a first
  // line of 12 makes 19, so the name gets its own line.
  constexpr size_t COLUMNS = 18;
  const std::string line = name + ": " + words.substr(0, words.find_first_of("\n\v"));
  const bool fits = render::Theme::of(b.game).font.encode(line).size() <= COLUMNS;
  return name + (fits ? ": " : ":\n") + words;
}

// Splits the text at form feeds into pages. The first spoken page gets the trainer's name, and the
// sound goes once with the first page whose number reaches endBattleSoundPage, or with page 1 if
// none is set. Without a sound, `sounded` starts true, which also guards the dereference of
// endBattleSound.
static void sayLossLine(BattleState& b) {
  std::string text = b.endBattleText.value_or(""), name(b.trainer["name"].text());
  int page = 0;
  bool sounded = !b.endBattleSound;
  // `<=` together with `from = to + 1` ends the loop after the last page, even for an empty text.
  // "A\f\fB" gives "A", an empty page and "B"; the empty one is neither spoken nor counted, so "B"
  // is page 2.
  for (size_t from = 0; from <= text.size();) {
    size_t to = std::min(text.find('\f', from), text.size());
    std::string words = text.substr(from, to - from);
    from = to + 1;
    if (words.empty()) continue;
    if (++page == 1) words = withSpeakerName(b, name, words);
    if (!sounded && page >= b.endBattleSoundPage.value_or(1)) {
      sounded = true;
      sayWithSound(b, words, *b.endBattleSound);
    } else {
      b.sayNext(words);
    }
  }
}

static void showDefeatAndPrize(BattleState& b) {
  std::string name(b.trainer["name"].text());
  // The level is that of the last enemy sent out: a base of 35 and level 20 pay 700. The money is
  // added right away, before its message is shown, and is capped at 999999, while the message
  // names the full prize.
  int prize = b.trainer["baseMoney"].whole() * b.enemy->dez->level;
  b.game.save->set("money", std::min(999999, b.game.save->get("money").whole() + prize));
  b.actNext([&b] { playVictoryMusic(b); });
  b.sayNext(b.romText("_TrainerDefeatedText", "%s defeated\n%s!", playerName(b), name));
  slideInTrainer(b);
  sayLossLine(b);
  b.sayNext(b.romText("_MoneyForWinningText", "%s got ¥%d\nfor winning!", playerName(b), prize));
}

static void sendNextEnemy(BattleState& b, int index) {
  // Keeps the old battler, since the next line overwrites b.enemy and announceSwitch needs both.
  Battler previous = b.enemy;
  b.enemy = makeBattler(b, Creature::at(*b.enemyParty, index, b.data), false, nullptr);
  b.lastSwitchInEnemyHP = b.enemy->dez->hp;
  endTrapping(b.player.get());
  syncSides(b);
  announceSwitch(b, b.enemy, previous);
  b.aiUses = TrainerAI::usesFor(b);
  markSeen(*b.game.save, b.enemy->dez->species);
  b.fx->showEnemyBalls = false;
  if (b.player->dez->hp > 0) markParticipant(b);  // a creature that fell together with the last enemy has no share in the next
  b.fx->enemySendingOut = true;
  b.sayNextAuto(b.romText("_TrainerSentOutText", "%s sent\nout %s!", b.trainer["name"], b.enemy->name));
  // Runs after the text has been shown. startGrowIn inserts its wait first, so the cry queued
  // behind it sounds when the picture has grown.
  b.actNext([&b] {
    b.fx->enemySendingOut = false;
    b.fx->startGrowIn(b.enemy);
    b.fx->queueEnemySendOutCry();
  });
}

// Only queues the question; the answer arrives after this function has returned, so it travels in
// the shared `shift`, which stays empty if the player declines. Nothing is asked with a fainted
// active creature or a party of one.
static void offerShift(BattleState& b, const Creature& next, const std::shared_ptr<Ref<Creature>>& shift) {
  if (battleStyle(b) == "set" || b.playerPartyView()->length() < 2 || b.player->dez->hp <= 0) return;
  b.say(b.game.strings("%s is\nabout to use\v%s!", b.trainer["name"], Kivvet::displayName(b.data, next)));
  b.sayChoice(
      b.game.strings("Will %s\nchange KIVVET?", playerName(b)),
      [&b, shift](bool yes) {
        if (!yes) return;
        auto menu = partyMenu(b, true, [shift](const Ref<Creature>& creature) { *shift = creature; });
        if (!menu) return;
        b.waitingUI = true;
        b.game.stack->push(menu);
      },
      render::Theme::of(b.game).choiceBox("trainerSwitchBox"));
}

// Appends the whole exchange in order: balls, pause, question, the new enemy, then the player's
// switch. The player therefore chooses before the enemy appears, but the switch itself is carried
// out afterwards.
static void queueNextEnemy(BattleState& b, int index) {
  b.enemyIndex = index;
  Ref<Creature> next = Creature::at(*b.enemyParty, index, b.data);
  auto shift = std::make_shared<Ref<Creature>>();
  b.act([&b] { b.fx->showEnemyBalls = true; });
  b.queue.push_back(std::make_shared<Row>(WaitRow{16}));
  offerShift(b, *next, shift);
  b.act([&b, index] { sendNextEnemy(b, index); });
  b.act([&b, shift] {
    if (!*shift) return;
    b.sayNextAuto(withdrawText(b, b.player->name), Timing::SWITCH_PLAYER_DEZ);
    b.fx->queueRetreatAnim();
    b.actNext([&b, shift] {
      // sendNextEnemy has just marked the creature that is now being withdrawn as a participant.
      // Clearing the list before the new one comes out keeps the old one from sharing in this
      // enemy's experience.
      b.participants.clear();
      sendOutPlayerCreature(b, *shift, b.game.save.get());
    });
  });
}

static void enemyDezFainted(BattleState& b) {
  // Comes first, while b.enemy is still the fallen creature; sendNextEnemy replaces it later from
  // the queue.
  awardExp(b);
  if (b.kind == "trainer") {
    // Party places count from 1, and the first creature with HP left comes next. Returning here
    // leaves b.result unset, so the battle goes on.
    for (int i = 1; i <= int(b.enemyParty->length()); ++i)
      if (Creature::at(*b.enemyParty, i, b.data)->hp > 0) return queueNextEnemy(b, i);
    showDefeatAndPrize(b);
  }
  b.result = "win";
  b.afterQueue = AfterQueue::Finish;
}

// --- the player's side

static void blackOut(BattleState& b) {
  if (b.oppClass == classes::OPP_RIVAL1) {
    slideInTrainer(b);
    Value line = b.data->get("text")["_Rival1WinText"];
    b.sayNext(line.isText() ? std::string(line.text()) : b.game.strings("{RIVAL}: Yeah! Am\nI great or what?"));
  }
  // Losing to the first rival in the lab still sets "lose", but without the blackout colours and
  // texts. finish makes the same exception and takes the ordinary way back to the map.
  if (!isStarterLabRival(b)) {
    b.fx->blackedOut = true;
    b.sayNext(b.game.strings("%s is out of\nuseable KIVVET!", playerName(b)));
    b.sayNext(b.game.strings("%s blacked\nout!", playerName(b)));
  }
  b.result = "lose";
  b.afterQueue = AfterQueue::Finish;
}

// What a side has left to lose or to spend.
static int strengthOf(const BattleState& b, Table& party, const Gen1Battler& active) {
  // Adds up the substitute's HP, the active battler's PP and the HP and PP of the whole party. The
  // sum means nothing by itself: offerToGiveUp only checks whether it differs from the one before.
  int left = active.substituteHP.value_or(0);
  for (int i = 1; const MoveSlot* move = active.move(i); ++i) left += move->pp;
  for (int i = 1; i <= int(party.length()); ++i) {
    const Ref<Creature> creature = Creature::at(party, i, b.data);
    left += creature->hp;
    for (int j = 1; const MoveSlot* move = creature->move(j); ++j) left += move->pp;
  }
  return left;
}

// The player cannot run from a trainer. If neither side can hurt the other, not even by struggling, the battle would never end.
void offerToGiveUp(BattleState& b) {
  constexpr int PATIENCE = 10;  // longer than any sleep
  if (b.kind != "trainer" || b.peer || b.result || !b.enemyParty) return;
  const std::array now{strengthOf(b, *b.playerPartyView(), *b.player), strengthOf(b, *b.enemyParty, *b.enemy)};
  // Both sums must stay the same for ten calls in a row; any change sets the count back to 0.
  // After asking it also restarts at 0, so a player who declines is asked again after ten more
  // idle turns.
  b.idleTurns = now == b.strengthBefore ? b.idleTurns + 1 : 0;
  b.strengthBefore = now;
  if (b.idleTurns < PATIENCE) return;
  b.idleTurns = 0;
  b.say(b.game.strings("Neither side can\nhurt the other!"));
  b.sayChoice(b.game.strings("Give up this\nbattle?"), [&b](bool yes) {
    if (yes) b.act([&b] { blackOut(b); });
  });
  // Relies on sayChoice having put a MessageRow at the end of the queue; std::get throws if the
  // last row is of another kind.
  std::get<MessageRow>(*b.queue.back()).careful = true;
}

static void leaveOrStay(BattleState& b, bool stay) {
  if (stay) return;
  Ref<Creature> first = Creature::at(b.game.save->child("party"), 1, b.data);
  b.nextInsert = 0;
  // The roll uses the speed of the first creature in the party, not of the one that fainted, and 0
  // if it has no stats. A failed roll leaves b.result unset, so the battle continues.
  if (!runRoll(b, first && first->stats ? first->stats->speed : 0, TurnOrder::effectiveSpeed(*b.enemy)))
    return b.sayNext(b.romText("_CantEscapeText", "Can't escape!"));
  playSfx(b, "Run");
  b.sayNext(b.romText("_GotAwayText", "Got away safely!"));
  b.result = "run";
  // Lets finish tell the player's own escape from another "run" result: only the latter affects
  // the follower's mood.
  b.playerRan = true;
  b.afterQueue = AfterQueue::Finish;
}

static void playerDezFainted(BattleState& b) {
  bool able = bool(Party::firstHealthy(*b.playerPartyView(), b.data));
  // A party with nobody left loses even if b.result is already "win" because the enemy fell too;
  // blackOut overwrites it. Only an earlier "lose" is left alone, so that the texts do not come
  // twice.
  if (!able && b.result != "lose") return blackOut(b);
  if (b.result || !isWild(b)) return;
  b.act([&b] {
    if (b.result) return;  // the enemy fainted as well
    Value line = b.data->get("text")["_UseNextDezText"];
    b.sayChoice(
        line.isText() ? std::string(line.text()) : b.game.strings("Use next KIVVET?"), [&b](bool yes) { leaveOrStay(b, yes); },
        render::Theme::of(b.game).choiceBox("useNextDezBox"));
  });
}

// --- fainting

void onFaint(BattleState& b, const Battler& battler) {
  // Sets the flag and reads its old value in one step, so repeated calls for the same battler
  // queue a single faint. An unset flag counts as false.
  if (std::exchange(battler->faintQueued, true).value_or(false)) return;
  // A fainted creature gives up its share before awardExp can run.
  if (battler->isPlayer) std::erase(b.participants, battler->dez);
  if (b.game.runtime.wants(events::Event::BattleFainted))
    b.game.runtime.emit(events::Event::BattleFainted, table({{"battle", Ref<BattleState>(&b)}, {"battler", battler}}));
  if (battler->isPlayer) {
    // An enemy at level 50 against a fallen creature at level 20 differs by 30 and counts as
    // careless; at level 21 it is an ordinary faint. Without an enemy its level counts as 0.
    bool careless = (b.enemy ? b.enemy->dez->level : 0) - battler->dez->level >= 30;
    FollowerCreature(b.game).modifyHappiness(careless ? "CARELESSTRAINER" : "FAINTED", battler->dez.get());
  }
  // Shared between two rows: the first starts the cry and stores its handle, and a later one reads
  // it to wait for the end. It stays empty when there is no sound.
  auto cry = std::make_shared<render::SoundHandle>();
  b.actNext([&b, battler, cry] {
    battler->fainted = true;
    if (battler->isPlayer && b.game.sound) *cry = b.game.sound->playCry(b.data, battler->dez->species, 4);
    if (!battler->isPlayer && !isWild(b)) playSfx(b, "Faint_Fall");
    b.fx->startFaint(battler);
  });
  b.waitNext(Timing::FAINT_SLIDE);
  if (battler->isPlayer)
    b.waitSfxNext([cry] { return *cry; });
  else if (isWild(b))
    b.actNext([&b] { playVictoryMusic(b); });
  else
    b.actNext([&b] { playSfx(b, "Faint_Thud"); });
  b.sayNext(battler->isPlayer ? b.romText("_PlayerDezFaintedText", "%s\nfainted!", battler->name)
                              : b.romText("_EnemyDezFaintedText", "Enemy %s\nfainted!", battler->name));
  if (b.kind == "link") return b.act([&b] { endLinkBattleIfDecided(b); });
  // Appended to the end of the queue, while the rows above are inserted near its front, so the
  // outcome is worked out after the slide and the text.
  b.act([&b, side = battler->isPlayer] {
    if (side)
      playerDezFainted(b);
    else
      enemyDezFainted(b);
  });
}

}  // namespace gen1
