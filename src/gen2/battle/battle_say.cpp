// The texts and events of a battle.
#include "gen2/battle/battle_rules.hpp"
#include "render/text_box.hpp"

namespace gen2 {

// Builds the events of a battle and the lines they carry, and queues them in `b.events` until
// takeEvents() empties the queue. Each emit function returns the very record that it queued, so
// callers add further fields after the call. HP, status and side are copied at that moment, which
// is why the battle must be changed before its event is emitted.
BattleEvents takeEvents(Battle& b) { return std::exchange(b.events, {}); }

std::string dezName(const Dez* dez) { return dez ? Dez::displayName(dez) : "?"; }

std::string battlerName(const Battle& b, const Dez* dez) {
  std::string name = dezName(dez);
  // The enemy is recognised by identity, so a creature on the bench gets its plain name.
  return dez && b.enemy == dez ? b.game.strings("Enemy %s", name) : name;
}

std::string sentOutText(const Battle& b, std::string_view trainerName, const Dez& dez) {
  return b.game.strings("%s\nsent out\v%s!", trainerName, dezName(&dez));
}

std::string moveName(const Battle& b, std::string_view id) { return std::string(b.moveDef(id)["name"].text(id)); }
std::string itemName(const Battle& b, std::string_view id) { return std::string(b.itemDef(id)["name"].text(id)); }

// --- events

Ref<Gen2BattleEvent> emit(Battle& b, Ref<Gen2BattleEvent> event) {
  b.events.push_back(event);
  return event;
}

Ref<Gen2BattleEvent> emit(Battle& b, std::string_view kind, std::string_view side, std::string text) {
  auto event = make<Gen2BattleEvent>();
  event->kind = kind;
  // An empty side or text stays unset, so that a reader can tell it from a given one.
  if (!side.empty()) event->side = side;
  if (!text.empty()) event->text = std::move(text);
  return emit(b, event);
}

Ref<Gen2BattleEvent> emitDamage(Battle& b, const Dez& dez, int amount, Value anim) {
  auto event = emit(b, "damage", b.sideOf(dez));
  event->amount = amount;
  event->hp = dez.hpLeft();
  event->anim = std::move(anim);
  return event;
}

Ref<Gen2BattleEvent> emitStatus(Battle& b, const Dez& dez, std::string text) {
  auto event = emit(b, "status", b.sideOf(dez), std::move(text));
  if (dez.status) event->status = *dez.status;
  return event;
}

Ref<Gen2BattleEvent> emitSend(Battle& b, const Ref<Dez>& dez, std::string text) {
  // The sides must be up to date before sideOf() is asked, since the creature has only just come
  // in.
  syncSides(b);
  auto event = emit(b, "send", b.sideOf(*dez), std::move(text));
  event->dez = dez;
  event->species = dez->species;
  event->hp = dez->hpLeft();
  event->maxHp = maxHpOf(*dez);
  // A healthy creature gets an explicit false here, whereas emitStatus() leaves the field as it
  // is.
  event->status = dez->status ? Value(*dez->status) : Value(false);
  event->level = dez->level;
  event->experience = dez->experience;
  return event;
}

void emitSwitched(Battle& b, const Ref<Dez>& dez, const Ref<Dez>& previous) {
  // The table is built only if somebody listens.
  if (!b.game.runtime.wants(events::Event::BattleBattlerSwitched)) return;
  b.game.runtime.emit(events::Event::BattleBattlerSwitched,
                      table({{"battle", Ref<Battle>(&b)}, {"side", sideRecord(b, *dez)}, {"battler", dez}, {"previous", previous}}));
}

// --- the cartridge's own lines

std::string romText(const Battle& b, std::string_view label, const Dez* user, const Dez* target, const Value& value) {
  // Both STRBUF and NUM get the one value, so a line may use either. A missing creature leaves its
  // slot empty.
  const Value slots[] = {table({{"USER", user ? Value(battlerName(b, user)) : Value()},
                                {"TARGET", target ? Value(battlerName(b, target)) : Value()},
                                {"STRBUF", value},
                                {"NUM", value}})};
  auto line = b.game.romText.line(label, slots);
  if (!line) b.game.runtime.reportError("base", line.error());  // reported once; the battle goes on without the line
  return line ? render::TextBox::strip(*line) : std::string();
}

void moveText(Battle& b, std::string_view label, const Dez& attacker, const Dez* defender, const Value& value) {
  // Without a defender the attacker also stands in as the target.
  emit(b, "message", {}, romText(b, label, &attacker, defender ? defender : &attacker, value));
}

}  // namespace gen2
