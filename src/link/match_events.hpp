// What happens in a battle between generations, independent of language: a creature is a seat and a party slot, a message is a key with
// numbers in its slots. Both machines get the same events, and each puts them into its own words.
#pragma once

#include "gen3/battle/events.hpp"

namespace links {

struct MatchEvent {
  enum Kind : uint8_t { Msg, Move, Hp, Status, Stage, Faint, Withdraw, Sendout, Weather, Anim, NeedReplacement, End } kind;
  int seat = 0;  // the side that it concerns; for a move and its animation the user's

  std::string name{};  // the message's key, the status, the weather, the animation, or why it ends; "NONE": cleared
  Ref<Table> fill{};   // a message's slots, as numbers, texts, {seat, index} or {move}, {species}, {type}, {ability}
  std::optional<int> target{};
  int move = 0, turn = 0;         // `turn`: from 0, the hit of a multi-hit move or the turn of a two-turn one
  int from = 0, to = 0, max = 0;  // HP
  bool hit = false;
  std::optional<gen3::Stat> stat{};
  int delta = 0;
  bool sync = false;     // nobody said so, but it has changed
  int index = 0;         // in the party
  std::string reason{};  // "start" "switch" "baton_pass" … ; of a request "faint" too; of a picture its family
  std::optional<int> arg{};
  std::optional<int> winner{};  // of an end; none: a draw
};

// A neutral battle has tokens such as "{move:33}" in place of names.
std::string nameToken(std::string_view kind, int number);
Value fromToken(std::string_view text);  // {move = 33}, or the text as it is

void normalize(const std::vector<gen3::BattleEvent>& raw, std::vector<MatchEvent>& out);

}  // namespace links
