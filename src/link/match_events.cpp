/*
 * Translates the engine's battle events into `MatchEvent`s that carry seats, party slots and
 * numbers instead of finished text. `normalize` walks the raw list in order and appends to its
 * output; for messages it calls `fillOf`, which turns the filled slots into values, with the help
 * of `named` and `fromToken` for people and words. `nameToken` and `fromToken` belong together:
 * the first writes the names that a neutral battle uses, the second recovers the numbers from
 * them.
 */
#include "link/match_events.hpp"

#include <charconv>

namespace links {

using gen3::BattleEvent, gen3::BattleTextFill, gen3::Side, gen3::BattlerOrName;

// No side counts as seat 0, so a caller that cares about its absence must test for it first.
static int seatOf(std::optional<Side> side) { return side == Side::Enemy; }

std::string nameToken(std::string_view kind, int number) {
  std::string token("{");
  return token.append(kind).append(":").append(std::to_string(number)).append("}");
}

Value fromToken(std::string_view text) {
  const size_t colon = text.find(':');
  if (!text.starts_with('{') || !text.ends_with('}') || colon == text.npos || colon < 2) return text;
  // In "{move:33}" the colon is at 5, so the kind is the 4 characters from 1 and the digits are
  // the 9 - 5 - 2 = 2 characters from 6. A colon below 2 would mean an empty kind, which `all_of`
  // would let through.
  const std::string_view kind = text.substr(1, colon - 1), digits = text.substr(colon + 1, text.size() - colon - 2);
  int number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  // The cast matters, since `isalpha` is undefined for negative characters.
  const bool word = std::ranges::all_of(kind, [](char c) { return std::isalpha(uint8_t(c)); });
  // `end` must reach the end of the digits: "{move:3x}" parses as 3 but stays text, as does
  // "{move:}" or a number too large for an int.
  return word && error == std::errc() && end == digits.data() + digits.size() ? Value(table({{kind, number}})) : Value(text);
}

static Value named(const BattlerOrName& who) {
  if (!who.battler) return fromToken(who.name);
  return table({{"seat", seatOf(who.battler->side)}, {"index", who.battler->partyIndex.value_or(1)}});
}

// Only slots that hold something are set, so a reader can tell a missing one from a zero; without
// a fill the table is empty.
static Ref<Table> fillOf(const BattleTextFill* fill) {
  static constexpr std::pair<std::string_view, BattlerOrName BattleTextFill::*> PEOPLE[] = {{"atk", &BattleTextFill::atk},
                                                                                            {"def", &BattleTextFill::def},
                                                                                            {"eff", &BattleTextFill::eff},
                                                                                            {"active", &BattleTextFill::active},
                                                                                            {"scrActive", &BattleTextFill::scrActive}};
  static constexpr std::pair<std::string_view, std::string BattleTextFill::*> WORDS[] = {
      {"buff1", &BattleTextFill::buff1}, {"buff2", &BattleTextFill::buff2}, {"buff3", &BattleTextFill::buff3}};
  auto slots = table();
  if (!fill) return slots;
  for (const auto& [name, who] : PEOPLE)
    if (fill->*who) slots->set(name, named(fill->*who));
  for (const auto& [name, word] : WORDS)
    if (!(fill->*word).empty()) slots->set(name, fromToken(fill->*word));
  if (fill->currentMove) slots->set("currentMove", table({{"move", *fill->currentMove}}));
  if (fill->lastMove) slots->set("lastMove", table({{"move", *fill->lastMove}}));
  if (fill->moveType) slots->set("moveType", table({{"type", *fill->moveType}}));
  if (fill->side) slots->set("side", seatOf(fill->side));
  if (fill->stat) {
    slots->set("stat", int(*fill->stat));
    slots->set("delta", fill->delta);
  }
  return slots;
}

void normalize(const std::vector<BattleEvent>& raw, std::vector<MatchEvent>& out) {
  using Kind = BattleEvent::Kind;
  for (const BattleEvent& event : raw) {
    const int seat = seatOf(event.side);
    // Kept empty if there is no target, as `seatOf` alone would name seat 0.
    const auto target = event.target ? std::optional(seatOf(event.target)) : std::nullopt;
    switch (event.kind) {
      case Kind::Msg:
        out.push_back({.kind = MatchEvent::Msg, .name = event.id, .fill = fillOf(event.fill.get())});
        break;
      case Kind::Move:
        out.push_back(
            {.kind = MatchEvent::Move, .seat = seatOf(event.attacker), .target = target, .move = event.moveId, .turn = event.turn});
        break;
      case Kind::Hp:
      case Kind::Hit:
        out.push_back(
            {.kind = MatchEvent::Hp, .seat = seat, .from = event.from, .to = event.to, .max = event.maxHp, .hit = event.kind == Kind::Hit});
        break;
      case Kind::StatusApply:
      case Kind::StatusClear:
        out.push_back({.kind = MatchEvent::Status, .seat = seat, .name = event.kind == Kind::StatusClear ? "NONE" : event.status});
        break;
      case Kind::Stage:
        out.push_back({.kind = MatchEvent::Stage, .seat = seat, .stat = event.stat, .delta = event.delta});
        break;
      case Kind::Faint:
        out.push_back({.kind = MatchEvent::Faint, .seat = seat});
        break;
      // One switch becomes two events, the old slot leaving before the new one comes, both with
      // the same reason.
      case Kind::Switch:
        out.push_back({.kind = MatchEvent::Withdraw, .seat = seat, .index = event.from, .reason = event.reason});
        out.push_back({.kind = MatchEvent::Sendout, .seat = seat, .index = event.to, .reason = event.reason});
        break;
      case Kind::Anim:
        out.push_back({.kind = MatchEvent::Anim,
                       .seat = seatOf(event.attacker),
                       .name = event.name,
                       .target = target,
                       .reason = std::string(event.anim),
                       .arg = event.arg});
        break;
      default:  // nothing that a screen could show
        break;
    }
  }
}

}  // namespace links
