// Items used outside of battle, from the bag or with SELECT. An item is spent only once it has done something.
#include "creatures/bag.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/happiness.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/screens/party_result.hpp"
#include "gen2/session/clock.hpp"
#include "render/text_box.hpp"

namespace gen2 {
namespace {

using Kind = ItemEffects::Kind;

// Runs the use of an item as a Dialogue, so each function reads from top to bottom while open, say
// and await wait for the player. useItem picks the way: machines teach a move, items without a
// target act at once, and the rest go to a party member through giveToMember. The branch that sees
// success calls consume, which removes one from the bag. useSelectItem stands apart: the world has
// done the work, and only its outcome is put into words.
void consume(Game& game, std::string_view item) { creatures::Bag::remove(*game.save, item, 1); }

// Found by identity, not by species, so twins are told apart; places count from 1, and 0 means
// that it is not in the party.
int placeOf(Table& party, const Dez& dez) {
  for (int i = 1; i <= int(party.length()); ++i)
    if (Dez::at(party, i).get() == &dez) return i;
  return 0;
}

// True: it has evolved.
bool evolve(Dialogue& talk, const Ref<Dez>& dez, const Value& entry, bool force) {
  Game& game = talk.game;
  Table& party = game.save->child("party");
  auto done = talk.open("Gen2EvolutionAnim",
                        table({{"dez", dez},
                               {"entry", entry},
                               {"index", placeOf(party, *dez)},
                               {"party", Ref<Table>(&party)},
                               {"save", game.save},
                               {"force", force}}),
                        {"onDone"});
  if (!done.event.empty()) talk.close();
  // Called in any case, evolved or not: the map's song comes back whichever way the animation
  // ends.
  if (World* here = worldOf(game)) here->restoreMapMusic();
  return done.first["evolved"].truthy();
}

void teachFromMachine(Dialogue& talk, const std::string& item, const std::string& move) {
  Game& game = talk.game;
  auto choice = talk.open("Gen2PartyMenu", table({{"prompt", "choose"}}), {"onCancel", "onChoose"});
  if (!choice.event.empty()) talk.close();
  Ref<Dez> dez = Dez::from(choice.second);
  if (choice.event != "onChoose" || !dez) return;
  const std::string name = Dez::displayName(dez.get()), taught = moveName(game.data, move);
  const Table* able = game.data->get("kivvet")[dez->species]["tmhm"].table();
  bool learns = false, knows = false;
  // Without a list for the species, `learns` stays false and the creature is refused.
  for (size_t i = 1; able && i <= able->length(); ++i) learns |= able->get(double(i)) == move;
  for (int i = 1; i <= dez->moveCount(); ++i) knows |= dez->move(i)->id == move;
  if (!learns || dez->isEgg.value_or(false)) return talk.say(game.strings("%s can't learn %s!", name, taught));
  if (knows) return talk.say(game.strings("%s already knows %s!", name, taught));
  // A machine whose id starts with HM_ ends here even after teaching: it is not spent and brings
  // no happiness.
  if (!LearnMove::teach(talk, *dez, move) || item.starts_with("HM_")) return;
  Happiness::change(*dez, Happiness::LEARNMOVE);
  consume(game, item);
}

void afterCandy(Dialogue& talk, const Ref<Dez>& dez, const std::vector<std::string>& learned) {
  // Moves first: evolving may change the species, and `learned` was collected for the old one.
  for (const std::string& move : learned) LearnMove::teach(talk, *dez, move);
  if (Value entry = Evolution::checkDez(talk.game.data, *dez, Clock::daytime(talk.game)); !entry.isNone()) evolve(talk, dez, entry, false);
}

void giveToMember(Dialogue& talk, const std::string& item, Kind kind) {
  Game& game = talk.game;
  // Goes round again only when the list of moves is left without a choice.
  while (true) {
    auto choice = talk.open("Gen2PartyMenu", table({{"prompt", "useItem"}}), {"onCancel", "onChoose"});
    // Kept so that exactly this screen can leave later, whatever has been opened over it.
    Ref<core::ScreenState> menu = game.stack->top();
    Ref<Dez> dez = Dez::from(choice.second);
    if (choice.event != "onChoose" || !dez) {
      if (!choice.event.empty()) talk.close();
      return;
    }
    const int before = dez->hpLeft();
    ItemEffects::Used result;
    if (kind != Kind::Pp) {
      result = ItemEffects::useOnDez(game, item, *dez);
    } else if (dez->isEgg.value_or(false) || !ItemEffects::needsMove(item, game.data)) {
      result = ItemEffects::usePpItem(game, item, *dez, {});
    } else {
      auto move = talk.open("Gen2MoveDeleter", table({{"dez", dez}, {"moves", game.data->get("moves")}}), {"onCancel", "onChoose"});
      if (!move.event.empty()) talk.close();
      if (move.event != "onChoose") {  // back to the list of creatures
        talk.close();
        continue;
      }
      result = ItemEffects::usePpItem(game, item, *dez, move.first.whole());
    }
    if (!result.used) {
      talk.say(result.text);
      return core::leave(*game.stack, menu.get());
    }
    if (kind == Kind::Stone) {
      core::leave(*game.stack, menu.get());
      // The item is spent only if the evolution went through; one that was stopped keeps the
      // stone.
      if (evolve(talk, dez, result.evolution, true)) consume(game, item);
      return;
    }
    if (!result.keep) consume(game, item);
    // A heal from 12 to 32 HP passes fromHp 12 and toHp 32 with Sfx_Potion; a cure that leaves the
    // HP alone passes no fromHp and keeps the sound of its result.
    const bool climbs = (kind == Kind::Heal || kind == Kind::Revive) && dez->hpLeft() != before;
    if (auto* party = dynamic_cast<PartyResult*>(menu.get())) {
      // The dialogue waits until the menu calls `done`; taking the menu off earlier would cut off
      // the result it is showing.
      talk.await([&](auto done) {
        party->showItemResult(choice.first.whole(), {.fromHp = climbs ? std::optional(before) : std::nullopt,
                                                     .toHp = dez->hpLeft(),
                                                     .sfx = climbs ? "Sfx_Potion" : result.sfx,
                                                     .text = result.text,
                                                     .onDone = std::move(done)});
      });
      core::leave(*game.stack, menu.get());
    } else {
      talk.say(result.text, result.sfx);
    }
    if (kind == Kind::Candy) afterCandy(talk, dez, result.learned);
    return;
  }
}

void useItem(Dialogue& talk, const std::string& item) {
  Game& game = talk.game;
  if (Value move = game.data->get("items")[item]["teaches"]; move.isText()) return teachFromMachine(talk, item, std::string(move.text()));
  const Kind kind = ItemEffects::partyAction(item, game.data);
  if (kind == Kind::None) return;
  if (!ItemEffects::needsTarget(item, game.data)) {
    auto result = ItemEffects::useWithoutTarget(game, item);
    if (result.used && !result.keep) consume(game, item);
    if (!result.text.empty()) talk.say(result.text);
    return;
  }
  const Table* party = game.save->get("party").table();
  if (!party || party->length() == 0) return talk.say(game.strings("You don't have a\nKIVVET!"));
  giveToMember(talk, item, kind);
}

}  // namespace

void Owner::useFieldItem(const std::string& item) {
  // `item` is copied into the script, which can still run after the caller's string is gone.
  Dialogue::start(*this, [item](Dialogue& talk) { useItem(talk, item); });
}

void Owner::useSelectItem() {
  // To be called only while a world exists, since the pointer is used directly.
  const World::ItemUse use = overworld()->useSelectItem();
  if (use.outcome == "not_registered") return say(strings("An item in your\nPACK may be\fregistered for use\non SELECT Button."));
  if (use.outcome == "cant_use" || use.outcome == "nowhere") return say(strings("MENTOR: {PLAYER}!\nThis isn't the\vtime to use that!"));
  if (use.outcome == "repel_active") return say(strings("The REPEL used\nearlier is still\vin effect."));
  // Without a name in the data, the id of the item is shown.
  if (use.outcome == "repel_used") return say(strings("{PLAYER} used the\n%s.", data->get("items")[use.item]["name"].text(use.item)));
  if (use.outcome == "trophy_sent")
    say(strings("There was a trophy\ninside!\fThe trophy was\nsent home."), {}, render::TextBox::soundOpts(*this, "Sfx_DexFanfare5079"));
}

}  // namespace gen2
