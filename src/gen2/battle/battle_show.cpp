// Event by event: words, bars, animations, in the order in which they happened.
#include "base/logger.hpp"
#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "sound/music.hpp"
#include "sound/sound.hpp"

namespace gen2 {

static constexpr int READING = 30;  // steps that a line stays

void BattleState::copyShown(std::string_view side, const Dez* dez) {
  if (!dez) return;
  ShownBattler& s = shown(side);
  s.species = dez->species;
  s.name = Dez::displayName(dez);
  s.gender = dez->gender;
  s.shiny = dez->shiny;
  s.level = dez->level;
  s.hp = dez->hpLeft();
  s.maxHp = std::max(1, dez->maxHp);
  s.status = dez->status.value_or("");
  s.experience = dez->experience;
}

void BattleState::settle() {
  if (battle->over) return;
  for (std::string_view side : {sides::PLAYER, sides::ENEMY})
    if (Ref<Dez> dez = battle->active(side); dez && dez->hpLeft() > 0 && boxesOut_[side == sides::ENEMY]) {
      copyShown(side, dez.get());
      shown(side).substitute = behindSubstitute(*dez);
      shown(side).vanished = vanished(*dez);
    }
}

// --- words

void BattleState::say(std::string_view text) {
  if (text.empty()) return;
  message = text;
  lines_.start(text);
  until([&] {
    const bool typed = lines_.step();
    if (!lines_.waiting()) return typed;
    if (pressed("a") || pressed("b")) {
      theme->press();
      lines_.read();
    }
    return false;
  });
  messageTimer = READING;
  until([&] { return --messageTimer <= 0 || pressed("a") || pressed("b"); });
}

void BattleState::cry(std::string_view side) {
  if (game.sound) game.sound->playCry(game.data, shown(side).species);
}

// --- events

void BattleState::show(BattleEvents events) {
  // A move to forget is asked for at once; what that tells comes before the rest.
  for (size_t i = 0; i < events.size(); ++i) {
    const Ref<Gen2BattleEvent> event = events[i];
    show(*event);
    if (event->kind == "choose-forget") {
      BattleEvents more = takeEvents(*battle);
      events.insert(events.begin() + long(i) + 1, more.begin(), more.end());
    }
  }
  settle();
}

void BattleState::show(const Gen2BattleEvent& e) {
  const std::string_view side = e.side ? std::string_view(*e.side) : sides::PLAYER;
  const std::string text = e.text.value_or("");
  const std::string& kind = e.kind;
  if (kind == "move") return showMove(e);
  if (kind == "damage") return showDamage(e);
  if (kind == "send") return sendOut(e);
  if (kind == "choose-forget") return forgetMove(e);
  if (kind == "message") {
    if (e.moveAnim) animate(*e.moveAnim, side);
    if (e.dropSub.value_or(false)) shown(side).substitute = false;
    if (e.sfx) theme->play(*e.sfx);
    say(text);
    if (e.textPause.value_or(false)) pause(READING);
  } else if (kind == "heal") {
    if (e.anim.isText()) animate(e.anim.text(), side);
    runBar(side, e.hp.value_or(shown(side).hp), shown(side).maxHp);
  } else if (kind == "status") {
    say(text);
    shown(side).status = e.status.text();
    static constexpr std::pair<std::string_view, std::string_view> ANIMS[] = {{"sleep", "ANIM_SLP"}, {"poison", "ANIM_PSN"},
                                                                              {"toxic", "ANIM_PSN"}, {"paralyze", "ANIM_PAR"},
                                                                              {"burn", "ANIM_BRN"},  {"freeze", "ANIM_FRZ"}};
    for (const auto& [status, anim] : ANIMS)
      if (shown(side).status == status) animate(anim, side);
  } else if (kind == "faint") {
    cry(side);
    int& sunk = sunk_[side == sides::ENEMY];
    for (sunk = 0; sunk < 56; sunk += 4) pause(0);
    boxesOut_[side == sides::ENEMY] = false;
    shown(side).hp = 0;
    say(text);
    if (side == sides::ENEMY && battle->outcome == "win" && game.music)
      game.music->playVictory(game.data, battle->wild ? "wild" : "trainer", battle->trainer["class"]);
  } else if (kind == "run") {
    theme->play("Sfx_Run");
    say(text);
    if (e.side) boxesOut_[side == sides::ENEMY] = false, shown(side).inside = true;
  } else if (kind == "experience") {
    say(text);
    if (e.index.value_or(0) == battle->playerIndex) {
      theme->play("Sfx_ExpBar");
      const int gained = e.amount.value_or(0), from = shownPlayer->experience;
      for (int step = 1; step <= 24; ++step) {
        shownPlayer->experience = from + gained * step / 24;
        pause(0);
      }
    }
  } else if (kind == "level") {
    const int index = e.index.value_or(0);
    if (std::find(grown_.begin(), grown_.end(), index) == grown_.end()) grown_.push_back(index);
    if (index == battle->playerIndex) {
      shownPlayer->level = e.level.value_or(shownPlayer->level);
      shownPlayer->maxHp = e.maxHp.value_or(shownPlayer->maxHp);
      shownPlayer->hp = e.hp.value_or(shownPlayer->hp);
    }
    if (e.sfx) theme->play(*e.sfx);
    say(text);
  } else if (kind == "transform") {
    shown(side).species = e.species.value_or(shown(side).species);
    say(text);
  } else if (kind == "trainer-return") {
    if (e.cleared.value_or(false)) boxesOut_[0] = boxesOut_[1] = false;
    trainerOut_ = true;
    shownEnemy->inside = true;
    pause(READING);
  } else if (kind == "text-pause") {
    pause(READING);
  } else if (kind == "choose-switch") {
    mustReplace_ = true;
  } else {  // what has only words
    say(text);
  }
}

void BattleState::showMove(const Gen2BattleEvent& e) {
  const std::string_view side = e.side.value_or("player") == sides::PLAYER ? sides::PLAYER : sides::ENEMY;
  if (e.wasVanished.value_or(false)) shown(side).vanished = false;
  say(e.text.value_or(""));
  if (e.missed.value_or(false) || e.deferAnim.value_or(false)) return pause(READING);
  const std::string move(e.move.text());
  animate(move, side, e.animParam.value_or(0));
  if (e.afterAnim == "damage") animate("ANIM_DAMAGE", side);
  if (e.afterAnim == "statdown") animate("ANIM_STAT_DOWN", side);
  const std::string_view effect = battle->moveDef(move)["effect"].text();
  if (effect == "EFFECT_SUBSTITUTE") shown(side).substitute = true;
  if (effect == "EFFECT_FLY" && e.animParam == 1) shown(side).vanished = true;
}

void BattleState::showDamage(const Gen2BattleEvent& e) {
  const std::string_view side = e.side.value_or("player") == sides::PLAYER ? sides::PLAYER : sides::ENEMY;
  if (e.animMove) {
    animate(*e.animMove, e.animSide.value_or(std::string(sides::other(side))));
  } else if (e.anim.isText()) {
    animate(e.anim.text(), e.animSide.value_or(std::string(side)));
  } else if (!e.anim.isFlag()) {
    const double effectiveness = e.effectiveness.value_or(10);
    theme->play(effectiveness > 10 ? "Sfx_SuperEffective" : effectiveness < 10 ? "Sfx_NotVeryEffective" : "Sfx_Damage");
    int& flicker = flicker_[side == sides::ENEMY];
    for (flicker = 24; flicker > 0; --flicker) pause(0);
  }
  runBar(side, e.hp.value_or(shown(side).hp), shown(side).maxHp);
}

void BattleState::runBar(std::string_view side, int hp, int maxHp) {
  ShownBattler& s = shown(side);
  HpBar::Anim bar = HpBar::newAnim(s.hp, hp, maxHp);
  while (!HpBar::animStep(bar)) {
    s.hp = bar.hp;
    pause(0);
  }
  s.hp = hp;
}

void BattleState::sendOut(const Gen2BattleEvent& e) {
  const std::string_view side = e.side.value_or("player") == sides::PLAYER ? sides::PLAYER : sides::ENEMY;
  const bool enemy = side == sides::ENEMY;
  if (shown(side).hp > 0 && boxesOut_[enemy]) {
    animate("ANIM_RETURN", side);
    boxesOut_[enemy] = false;
  }
  shown(side).inside = true;
  say(e.text.value_or(""));
  copyShown(side, e.dez.get());
  ShownBattler& s = shown(side);
  s.species = e.species.value_or(s.species);
  s.hp = e.hp.value_or(s.hp);
  s.maxHp = e.maxHp.value_or(s.maxHp);
  s.level = e.level.value_or(s.level);
  s.experience = e.experience.value_or(s.experience);
  s.status = e.status.text();
  s.substitute = s.vanished = false;
  sunk_[enemy] = 0;
  s.inside = false;
  animate("ANIM_SEND_OUT", side);
  boxesOut_[enemy] = true;
  cry(side);
  if (s.shiny) animate("ANIM_SHINY", side);
  if (enemy && e.replacement.value_or(false)) mayShift_ = true;
}

void BattleState::forgetMove(const Gen2BattleEvent& e) {
  const int index = e.index.value_or(battle->playerIndex);
  Ref<Dez> dez = Dez::at(*battle->party, index);
  const Ref<MoveEntry> entry = e.move.as<MoveEntry>();
  const std::string name = e.moveName.value_or("?");
  if (!dez || !entry) return;
  std::optional<int> slot;
  talk([&](Dialogue& dialogue) { slot = LearnMove::whichToForget(dialogue, dez, name); });
  if (slot)
    resolveForget(*battle, index, *slot, entry, name);
  else
    declineForget(*battle, index, name);
}

}  // namespace gen2
