// What happens in a battle between generations, without a word of any language: who is a seat and a place in the party, what is said is a
// key with numbers in its slots. Both machines have the same events; each puts them into its own words.
#pragma once

#include "gen3/battle/events.hpp"

namespace links {

struct MatchEvent {
  enum Kind : uint8_t { Msg, Move, Hp, Status, Stage, Faint, Withdraw, Sendout, Weather, Anim, NeedReplacement, End } kind;
  int seat = 0;  // of whom it tells; of a move and its picture: who uses it

  std::string name{};  // the line's key, the status, the weather, the picture, or why it ends; "NONE": no more
  Ref<Table> fill{};   // of a line: its slots, as numbers, texts, {seat, index} or {move}, {species}, {type}, {ability}
  std::optional<int> target{};
  int move = 0, turn = 0;         // `turn`: the how manieth strike of it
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

// Names stand in a neutral battle as "{move:33}".
std::string nameToken(std::string_view kind, int number);
Value fromToken(std::string_view text);  // {move = 33}, or the text as it is

void normalize(const std::vector<gen3::BattleEvent>& raw, std::vector<MatchEvent>& out);

}  // namespace links
