// `LearnMove`: a creature learns a move, and with four of them the player decides which one it forgets.
#pragma once

#include "gen2/creatures/dez.hpp"
#include "gen2/session/dialogue.hpp"

namespace gen2 {

struct LearnMove {
  // With its messages. False: it knew it already, or stayed with what it has.
  static bool teach(Dialogue& talk, Dez& dez, std::string_view move);
  // The place of the move that goes, from 1; none: the player gave up.
  static std::optional<int> whichToForget(Dialogue& talk, const Ref<Dez>& dez, std::string_view moveName);
};

std::string moveName(const Value& data, std::string_view move);  // else its id

}  // namespace gen2
