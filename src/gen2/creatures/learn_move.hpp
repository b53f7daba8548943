// `LearnMove`: a creature learns a move, and with four of them the player decides which one it forgets.
#pragma once

#include "gen2/creatures/dez.hpp"
#include "gen2/session/dialogue.hpp"

namespace gen2 {

struct LearnMove {
  // Shows the messages, too. False: the creature knew the move already, or kept its old ones.
  static bool teach(Dialogue& talk, Dez& dez, std::string_view move);
  // The place of the move to forget, from 1; none: the player gave up.
  static std::optional<int> whichToForget(Dialogue& talk, const Ref<Dez>& dez, std::string_view moveName);
};

std::string moveName(const Value& data, std::string_view move);  // its id, if it has no name

}  // namespace gen2
