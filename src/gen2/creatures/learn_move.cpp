/*
 * Puts a new move into a creature and, when `Dez::learnMove` reports a full list, lets the player
 * choose an old move to give up. `teach` runs the whole exchange and calls `whichToForget` only in
 * the full case. That method merely talks and returns a slot; the replacement, the mod event and
 * the closing message follow in `teach`.
 */
#include "gen2/creatures/learn_move.hpp"

#include <algorithm>

namespace gen2 {

// Compared with a move's id, not with the name on screen, so a renamed move stays covered.
static constexpr std::string_view HM_MOVES[] = {"CUT", "FLY", "SURF", "STRENGTH", "FLASH", "WATERFALL", "WHIRLPOOL"};
static constexpr std::string_view FANFARE = "Sfx_DexFanfare5079";

std::string moveName(const Value& data, std::string_view move) { return std::string(data["moves"][move]["name"].text(move)); }

// `move` is the name to show, not an id. The outer loop ends in two ways: with a chosen slot, or
// with a yes to giving up. A no there starts again from the first question.
std::optional<int> LearnMove::whichToForget(Dialogue& talk, const Ref<Dez>& dez, std::string_view move) {
  Game& game = talk.game;
  const core::Strings& strings = game.strings;
  const std::string name = Dez::displayName(dez.get());
  const Ref<Table> known = Dez::ownMoves(*dez);  // a transformed creature's current moves are only copied ones
  const std::string question =
      strings("%s is\ntrying to learn\v%s.\fBut %s\ncan't learn more\vthan four moves.\fDelete an older\nmove to make room\vfor %s?", name,
              move, name, move);
  while (true) {
    if (talk.ask(question)) {
      Ref<core::ScreenState> box = talk.sayAndKeep(strings("Which move should\nbe forgotten?"));
      while (true) {
        auto answer =
            talk.open("Gen2MoveDeleter", table({{"dez", dez}, {"moves", game.data->get("moves")}, {"layout", "forget"}, {"known", known}}),
                      {"onCancel", "onChoose"});
        if (!answer.event.empty()) talk.close();
        const MoveEntry* chosen = answer.event == "onChoose" ? known->get(answer.first.whole()).as<MoveEntry>() : nullptr;
        // An HM move only repeats the picker; the box with the question stays open meanwhile.
        if (chosen && std::find(std::begin(HM_MOVES), std::end(HM_MOVES), chosen->id) != std::end(HM_MOVES)) {
          talk.say(strings("HM moves can't be\nforgotten now."));
          continue;
        }
        // Reached with a choice or a cancel, so the box is gone before either the return or the
        // next question.
        core::leave(*game.stack, box.get());
        if (chosen) return answer.first.whole();
        break;
      }
    }
    if (talk.ask(strings("Stop learning\n%s?", move))) return {};
  }
}

bool LearnMove::teach(Dialogue& talk, Dez& creature, std::string_view move) {
  Game& game = talk.game;
  const core::Strings& strings = game.strings;
  const Ref<Dez> dez(&creature);
  const std::string name = Dez::displayName(&creature), learned = moveName(game.data, move);
  switch (Dez::learnMove(game, creature, move)) {
    case Dez::Learned::Known:
      return false;
    case Dez::Learned::Learned:
      talk.say(strings("%s learned\n%s!", name, learned), FANFARE);
      return true;
    case Dez::Learned::Full:
      break;
  }
  auto slot = whichToForget(talk, dez, learned);
  if (!slot) {
    talk.say(strings("%s\ndid not learn\v%s.", name, learned));
    return false;
  }
  // The old name must be read here, since the next line overwrites the slot.
  const std::string forgotten = moveName(game.data, creature.move(*slot)->id);
  creature.moves->set(*slot, Dez::newMove(game.data, move));
  if (game.runtime.wants(events::Event::KivvetMoveLearned))
    game.runtime.emit(events::Event::KivvetMoveLearned, table({{"dez", dez}, {"moveId", move}}));
  talk.nextBox.options = table({{"pauseSounds", list({"Sfx_SwitchKivvet"})}});
  talk.say(strings("1, 2 and…\1 Poof!\1\f%s forgot\n%s.\fAnd…\f%s learned\n%s!", name, forgotten, name, learned), FANFARE);
  return true;
}

}  // namespace gen2
