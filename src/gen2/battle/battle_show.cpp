// Shows the events of a turn in order: text, bars, animations.
#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "sound/sound.hpp"

namespace gen2 {

// Plays a list of battle events one after another, and waits inside each until its text, sound or
// animation is done. The screen draws from its own copy of each battler, because the battle has
// already computed the whole turn: events move that copy forward step by step, and syncShown()
// aligns it with the battle at the end. The list is kept in a member so that a step can look ahead
// to later events. Some state passes from one event to the next, such as the announced move, its
// hits and a substitute that is handed on.
static constexpr int READING = 30, LONGEST_SOUND = 600;  // steps

// An event without a side counts as the player's.
static std::string_view sideOf(const Gen2BattleEvent& e) { return e.side == sides::ENEMY ? sides::ENEMY : sides::PLAYER; }

// Copies the present state of a creature into what is shown. With null the place is emptied, but
// the last values shown remain.
void BattleState::follow(std::string_view side, const Ref<Dez>& dez) {
  place(side).dez = dez;
  if (!dez) return;
  ShownBattler& s = shown->of(side);
  s.species = dez->species;
  s.name = Dez::displayName(dez.get());
  s.gender = dez->gender;
  s.shiny = dez->shiny;
  s.letter = dez->formLetter;
  s.level = dez->level;
  s.hp = dez->hpLeft();
  s.maxHp = maxHpOf(*dez);
  s.status = dez->status.value_or("");
  s.experience = dez->experience;
}

// A transformed creature regains its own form once the battle is over; its picture stays as it is.
void BattleState::syncShown() {
  for (std::string_view side : {sides::PLAYER, sides::ENEMY}) {
    Ref<Dez> dez = battle->active(side);
    ShownBattler& s = shown->of(side);
    if (!dez || s.inside) continue;
    // follow() overwrites species and shininess, so the old ones are set aside to keep the picture
    // once the battle is over.
    const ShownBattler before = s;
    follow(side, dez);
    if (battle->over) {
      s.species = before.species;
      s.shiny = before.shiny;
    }
    s.substitute = behindSubstitute(*dez);
    s.vanished = vanished(*dez);
  }
}

// --- text

// Wraps a text to the width of the box. A button is awaited only where the text itself says so.
static std::string fitted(render::Font& font, std::string_view text) {
  constexpr int ANY_NUMBER = 99;
  std::string all;
  // Counts the lines already written of a run of pages, since a page that follows another repeats
  // them. Pages [A, B] and then [A, B, C] give "A\nB\vC"; a page that does not follow starts again
  // after '\f'.
  size_t known = 0;
  for (const render::TextPage& page : render::TextBox::paginate(font, text, int(render::TypedLines::COLUMNS), ANY_NUMBER)) {
    if (!page.follows) known = 0;
    if (!all.empty()) all += page.follows ? '\v' : '\f';
    for (size_t i = known; i < page.lines.size(); ++i) all += (i > known ? "\n" : "") + page.lines[i];
    known = page.lines.size();
  }
  return all;
}

void BattleState::say(std::string_view text, std::string_view sfx, bool waitSfx) {
  if (!text.empty()) {
    message = render::TextBox::substitute(game, text);
    lines_.start(fitted(theme->font, *message));
    waitUntil([&] { return lines_.step(); });
  }
  if (!sfx.empty()) {
    const render::SoundHandle sound = theme->play(sfx);
    // The wait ends after LONGEST_SOUND steps at the latest, so a sound that never reports its end
    // cannot hold up the battle. A handle that cannot tell whether it plays ends it at once.
    int left = waitSfx ? LONGEST_SOUND : 0;
    if (waitSfx) waitUntil([&] { return --left <= 0 || !sound.isPlaying || !sound.isPlaying(); });
  }
  if (text.empty()) return;
  // The text stays for READING steps, or until A or B is pressed.
  messageTimer = READING;
  waitUntil([&] { return --messageTimer <= 0 || pressed("a") || pressed("b"); });
}

void BattleState::cry(std::string_view side, int longer) {
  if (game.sound) game.sound->playLongCry(game.data, shown->of(side).species, longer);
}

// --- events

void BattleState::show(BattleEvents events) {
  shownEvents_ = std::move(events);
  for (eventIndex_ = 0; eventIndex_ < shownEvents_.size(); ++eventIndex_) {
    // Holds its own reference, because the insertion below may move the list's storage.
    const Ref<Gen2BattleEvent> event = shownEvents_[eventIndex_];
    show(*event);
    if (event->kind != "choose-forget") continue;
    const BattleEvents answer = takeEvents(*battle);  // the events of the player's answer come before the rest
    // The new events go directly behind the current one, so the loop shows them next.
    shownEvents_.insert(shownEvents_.begin() + long(eventIndex_) + 1, answer.begin(), answer.end());
  }
  shownEvents_.clear();
  // Only now may the copy catch up with the battle; earlier it would reveal results still to be
  // shown.
  syncShown();
}

// The coming event in which that side transforms; null: none.
const Gen2BattleEvent* BattleState::nextTransformOf(std::string_view side) const {
  return findLaterEvent([&](const auto& next) { return next.kind == "transform" && next.side == side && next.species; });
}

// Looks only behind the event being shown. The list owns the result, so it must not be kept beyond
// show().
const Gen2BattleEvent* BattleState::findLaterEvent(FunctionRef<bool(const Gen2BattleEvent&)> fits) const {
  for (size_t i = eventIndex_ + 1; i < shownEvents_.size(); ++i)
    if (fits(*shownEvents_[i])) return shownEvents_[i].get();
  return nullptr;
}

void BattleState::show(const Gen2BattleEvent& e) {
  const std::string_view side = sideOf(e);
  const std::string text = e.text.value_or("");
  const std::string& kind = e.kind;
  if (kind == "move") {
    if (e.wasVanished.value_or(false)) shown->of(side).vanished = false;
    say(text);
    // A deferred animation passes an empty move: showMove() then resets its counters and pauses,
    // and a later message with `moveAnim` plays it.
    showMove(e, e.deferAnim.value_or(false) ? std::string_view() : e.move.text());
  } else if (kind == "message") {
    if (e.moveAnim) showMove(e, *e.moveAnim);
    // Must come after showMove(), which clears the striking member.
    if (e.index) strikingMember_ = e.index;
    say(text, e.sfx.value_or(""), e.waitSfx.value_or(false));
    if (e.dropSub.value_or(false)) shown->of(side).substitute = false;
    if (e.textPause.value_or(false)) pause(READING);
  } else if (kind == "damage") {
    showDamage(e);
  } else if (kind == "heal") {
    if (e.anim.isText()) animate(e.anim.text(), side);
    animateHpBar(side, e.hp.value_or(shown->of(side).hp));
  } else if (kind == "status") {
    showStatus(e);
  } else if (kind == "send") {
    showSend(e);
  } else if (kind == "faint") {
    showFaint(e);
  } else if (kind == "run") {
    theme->play("Sfx_Run");
    say(text);
    if (e.side) {
      place(side).box = false;
      shown->of(side).inside = true;
    }
  } else if (kind == "experience") {
    showExperience(e);
  } else if (kind == "level") {
    showLevel(e);
  } else if (kind == "transform") {
    shown->of(side).species = e.species.value_or(shown->of(side).species);
    say(text);
  } else if (kind == "baton-pass") {
    // The next creature sent in uses up this flag in showSend().
    keepsSubstitute_ = true;
    say(text);
  } else if (kind == "trainer-return") {
    if (e.cleared.value_or(false)) place(sides::PLAYER).box = place(sides::ENEMY).box = false;
    shown->enemy->inside = true;
    slideTrainer(sides::ENEMY, true);
  } else if (kind == "text-pause") {
    pause(READING);
  } else if (kind == "choose-forget") {
    forgetMove(e);
  } else if (kind == "choose-switch") {
    // Only noted here; the choice is not made while the events are shown.
    mustReplace_ = true;
  } else {  // events that are only a text
    say(text);
  }
}

// `move`: empty while its animation is still to come.
void BattleState::showMove(const Gen2BattleEvent& e, std::string_view move) {
  const std::string_view side = sideOf(e);
  // Each move starts its own count of hits, which showDamage() uses to repeat the animation.
  hits_ = 0;
  strikingMember_.reset();
  moveSide_ = side;
  announcedMove_ = move;
  if (e.missed.value_or(false) || move.empty()) return pause(READING);
  const std::string_view effect = battle->moveDef(move)["effect"].text();
  // For this effect the first animation needs the party member that strikes, which is known only
  // from a later message.
  const Gen2BattleEvent* striker =
      effect == "EFFECT_BEAT_UP" ? findLaterEvent([](const auto& next) { return next.kind == "message" && next.index; }) : nullptr;
  animate(move, side, striker ? *striker->index : e.animParam.value_or(0));
  if (e.afterAnim == "damage") animate("ANIM_DAMAGE", side);
  if (e.afterAnim == "statdown") animate("ANIM_STAT_DOWN", side);
  // Takes the new species from the coming event, so the picture changes with the animation and not
  // only when the text appears.
  if (auto* change = nextTransformOf(side); change && effect == "EFFECT_TRANSFORM") shown->of(side).species = *change->species;
  if (effect == "EFFECT_SUBSTITUTE") shown->of(side).substitute = true;
  if (effect == "EFFECT_FLY" && e.animParam == 1) shown->of(side).vanished = true;
}

void BattleState::showDamage(const Gen2BattleEvent& e) {
  const std::string_view side = sideOf(e);
  if (e.animMove) {
    // The animation of a move belongs to the opponent of the one hurt, while a named animation
    // below belongs to the hurt creature itself, unless the event names a side.
    animate(*e.animMove, e.animSide.value_or(std::string(sides::other(side))));
  } else if (e.anim.isText()) {
    animate(e.anim.text(), e.animSide.value_or(std::string(side)));
  } else if (!e.anim.isFlag()) {
    // showMove() has already animated the first hit, so only the second and later ones play it
    // again. The count comes last in the condition, so damage to the attacker's own side is not
    // counted. Without a striking member the parameter alternates: true for the second hit, false
    // for the third.
    if (side != moveSide_ && !announcedMove_.empty() && ++hits_ > 1)
      animate(announcedMove_, moveSide_, strikingMember_.value_or(hits_ % 2 == 0));
    // 10 stands for normal effectiveness, also if the event gives none.
    const double effectiveness = e.effectiveness.value_or(10);
    theme->play(effectiveness > 10 ? "Sfx_SuperEffective" : effectiveness < 10 ? "Sfx_NotVeryEffective" : "Sfx_Damage");
    for (int left = 24; left > 0; --left) {
      // Changes every four steps: off at 24, on from 23 to 20, off from 19 to 16, and so on, which
      // makes three blinks.
      place(side).blinks = left / 4 % 2 == 1;
      pause(1);
    }
    place(side).blinks = false;
  }
  animateHpBar(side, e.hp.value_or(shown->of(side).hp));
}

void BattleState::animateHpBar(std::string_view side, int hp) {
  ShownBattler& s = shown->of(side);
  HpBar::Anim bar = HpBar::newAnim(s.hp, hp, s.maxHp);
  while (!HpBar::animStep(bar)) {
    s.hp = bar.hp;
    pause(1);
  }
  // Sets the exact target, whatever value the last step of the bar left.
  s.hp = hp;
}

void BattleState::showStatus(const Gen2BattleEvent& e) {
  static constexpr std::pair<std::string_view, std::string_view> ANIMS[] = {{"sleep", "ANIM_SLP"}, {"poison", "ANIM_PSN"},
                                                                            {"toxic", "ANIM_PSN"}, {"paralyze", "ANIM_PAR"},
                                                                            {"burn", "ANIM_BRN"},  {"freeze", "ANIM_FRZ"}};
  // The text comes before the new status is shown. A status that is not in the table changes
  // without an animation.
  say(e.text.value_or(""));
  std::string& status = shown->of(sideOf(e)).status;
  status = e.status.text();
  for (const auto& [known, anim] : ANIMS)
    if (status == known) animate(anim, sideOf(e));
}

// --- entering and leaving

void BattleState::slideTrainer(std::string_view side, bool in) {
  constexpr int WAY = 64, PACE = 4;
  Place& p = place(side);
  p.person = true;
  p.sunk = 0;
  // Both ends are included, so the way takes 17 steps: `away` falls from 64 to 0 on entering and
  // rises from 0 to 64 on leaving.
  for (int gone = 0; gone <= WAY; gone += PACE) {
    p.away = in ? WAY - gone : gone;
    pause(1);
  }
  p.person = in;
  p.away = 0;
}

void BattleState::sendOutCreature(std::string_view side) {
  Place& p = place(side);
  p.balls = false;
  // The trainer has to leave the place before the creature can appear in it.
  if (p.person) slideTrainer(side, false);
  p.sunk = 0;
  shown->of(side).inside = false;
  animate("ANIM_SEND_OUT", side);
  p.box = true;
  cry(side);
  if (shown->of(side).shiny) animate("ANIM_SHINY", side);
  if (side == sides::ENEMY && battle->save) markSeen(*battle->save, shown->enemy->species);
}

void BattleState::showSend(const Gen2BattleEvent& e) {
  const std::string_view side = sideOf(e);
  ShownBattler& s = shown->of(side);
  // Calls back a creature that still stands. One that fainted is already inside, by showFaint().
  if (!s.inside && s.hp > 0) animate("ANIM_RETURN", side);
  s.inside = true;
  place(side).box = false;
  say(e.text.value_or(""));
  follow(side, e.dez);
  // The creature may have changed since the event was emitted, so the event's own values replace
  // those that follow() has just read.
  s.species = e.species.value_or(s.species);
  s.hp = e.hp.value_or(s.hp);
  s.maxHp = e.maxHp.value_or(s.maxHp);
  s.level = e.level.value_or(s.level);
  s.experience = e.experience.value_or(s.experience);
  s.status = e.status.text();
  s.vanished = false;
  // A substitute survives only if a baton-pass came before, and the flag is cleared either way.
  s.substitute &= std::exchange(keepsSubstitute_, false);
  sendOutCreature(side);
  if (side == sides::ENEMY && e.replacement.value_or(false)) mayShift_ = true;
}

void BattleState::showFaint(const Gen2BattleEvent& e) {
  const std::string_view side = sideOf(e);
  Place& p = place(side);
  cry(side);
  theme->play("Sfx_Faint");
  // Sinks by 4 for 14 steps, until `sunk` is 56.
  for (p.sunk = 0; p.sunk < 56; p.sunk += 4) pause(1);
  p.box = false;
  shown->of(side).hp = 0;
  shown->of(side).inside = true;
  say(e.text.value_or(""));
  if (side == sides::PLAYER || battle->outcome != "win" || !game.music) return;
  // The victory song waits for the enemy's last faint in the list.
  if (findLaterEvent([](const auto& next) { return next.kind == "faint" && next.side == sides::ENEMY; })) return;
  // Tells the choice of song whether experience or money is still to come.
  const bool paid = findLaterEvent([](const auto& next) { return next.kind == "experience" || next.kind == "money"; });
  const Value trainer = battle->trainer["class"];
  const std::string_view song = BattleMusic::victorySong(trainer.text(), !paid);
  if (!song.empty())
    game.music->play(game.data, song, true, {.reason = "victory", .kind = battle->wild ? "wild" : "trainer", .trainerId = trainer});
}

// --- experience and levels

void BattleState::showExperience(const Gen2BattleEvent& e) {
  constexpr int STEPS = 24;
  say(e.text.value_or(""));
  // The bar belongs to the creature on the field; for others in the party only the text is shown.
  if (Dez::at(*battle->party, e.index.value_or(0)) != place(sides::PLAYER).dez || shown->player->inside) return;
  theme->play("Sfx_ExpBar");
  const int gained = e.amount.value_or(0), from = shown->player->experience;
  for (int step = 1; step <= STEPS; ++step) {
    // Multiplies before dividing, so small gains are not lost and the last step is exact: a gain
    // of 100 adds 4 at step 1, 50 at step 12 and 100 at step 24.
    shown->player->experience = from + gained * step / STEPS;
    pause(1);
  }
}

void BattleState::showLevel(const Gen2BattleEvent& e) {
  const int index = e.index.value_or(0);
  // Each place in the party is noted once, even if it gains several levels.
  if (std::ranges::find(leveledUp_, index) == leveledUp_.end()) leveledUp_.push_back(index);
  if (Dez::at(*battle->party, index) == place(sides::PLAYER).dez) {
    ShownBattler& s = *shown->player;
    s.level = e.level.value_or(s.level);
    s.maxHp = e.maxHp.value_or(s.maxHp);
    s.hp = e.hp.value_or(s.hp);
  }
  say(e.text.value_or(""), e.sfx.value_or(""), e.waitSfx.value_or(false));
  if (!e.stats) return;
  // The stats are set only while waiting for a button, and cleared afterwards.
  stats_ = e.stats;
  waitUntil([&] { return pressed("a") || pressed("b"); });
  theme->press();
  stats_ = nullptr;
}

void BattleState::forgetMove(const Gen2BattleEvent& e) {
  const int index = e.index.value_or(0);
  Ref<Dez> dez = Dez::at(*battle->party, index);
  const Ref<MoveEntry> entry = e.move.as<MoveEntry>();
  const std::string name = e.moveName.value_or("?");
  if (!dez || !entry) return;
  std::optional<int> slot;
  // The phase is "ask" only while the dialogue runs, and must return to "play" for the remaining
  // events.
  phase = "ask";
  runDialogue([&](Dialogue& dialogue) { slot = LearnMove::whichToForget(dialogue, dez, name); });
  phase = "play";
  // No slot means that the player kept the old moves. Either call may queue events, which show()
  // fetches right after this returns.
  if (slot)
    resolveForget(*battle, index, *slot, entry, name);
  else
    declineForget(*battle, index, name);
}

}  // namespace gen2
