/*
 * Exchanges the choices of a round between two machines and checks that both hold the same battle.
 * `choose` sends the player's choice with a digest of the state, and `of` takes a seat's choice
 * from the link and compares round and digest before it hands the choice out. The first problem is
 * kept in `failure`, after which `of` yields nothing more. The caller has to call `nextRound`
 * after each resolved round, or the next choices fail the round check.
 */
#include "link/lockstep.hpp"

#include "base/digests.hpp"
#include "render/text_box.hpp"

namespace links {

static std::string digest(std::string_view state) {  // eight digits for each line, so that a desync can be located
  std::string digests;
  // The `<=` also counts an empty last line: three lines give 24 digits, and an empty state gives
  // 8.
  for (size_t at = 0; at <= state.size();) {
    const size_t end = std::min(state.find('\n', at), state.size());
    digests += md5(state.substr(at, end - at)).substr(0, 8);
    at = end + 1;
  }
  return digests;
}

void Lockstep::choose(Choice own, std::string_view state) {
  link_->send(table({{"type", "b_choice"}, {"round", round_}, {"kind", own.kind}, {"slot", own.slot}, {"state", digest(state)}}));
}

void Lockstep::fail(std::string_view why) {
  // The first reason stands, and the peer is told only once.
  if (!failure.empty()) return;
  failure = why;
  link_->send(table({{"type", "b_bye"}, {"why", why}}));
}

bool Lockstep::hasStoppedWatching(core::Game& game) {
  if (!watches() || *stoppedWatching_ || !game.input->wasPressed("b")) return *stoppedWatching_;
  // The flag is shared with the text box, which calls back in a later step.
  const auto answer = [gone = stoppedWatching_](bool yes) { *gone = yes; };
  game.stack->push(make<render::TextBox>(game, game.strings("Stop watching?"), nullptr, render::TextBoxOptions{.choice = answer}));
  return false;
}

std::string Lockstep::explain(const core::Strings& strings) const {
  if (failure == "timeout") return strings("Nobody chose for\ntoo long.");
  if (failure == "desync") return strings("The two games do\nnot agree:\v%s.", strings(parts_[firstDifference_]));
  if (watches() && failure != "protocol") return strings("They have left.");
  if (failure == "illegal" || failure == "protocol") return strings("The other game did\nwhat cannot be.");
  return strings("The other player\nis gone.");
}

void Lockstep::nextRound(core::Game& game) {
  ++round_;
  if (watches()) keepPace(game, link_->count("b_choice") > 2);  // the choices of more than one round wait
}

std::optional<Lockstep::Choice> Lockstep::of(int seat, std::string_view state) {
  if (!failure.empty()) return {};
  const bool more = watches() && link_->count("b_choice");  // late spectators first get all earlier choices
  if (const Ref<Table> bye = more ? nullptr : link_->take("b_bye")) {
    // Other reasons from the peer are reduced to "bye".
    const bool known = bye->get("why") == "timeout" || bye->get("why") == "desync";
    failure = known ? bye->get("why").text() : "bye";
    return std::nullopt;
  }
  const Ref<Table> said = link_->take("b_choice", seat);
  if (!said) {
    if (!more && !link_->isOpen()) failure = link_->reason();
    return std::nullopt;
  }
  if (said->get("round").whole() != round_) {
    fail("protocol");
    return std::nullopt;
  }
  if (const std::string own = digest(state), theirs(said->get("state").text()); own != theirs) {
    // Compares eight digits at a time: a first mismatch in digits 8 to 15 gives part 1. `min`
    // keeps `substr` within a digest that is too short, which would otherwise throw.
    while (firstDifference_ + 1 < parts_.size() &&
           own.substr(firstDifference_ * 8, 8) == theirs.substr(std::min(firstDifference_ * 8, theirs.size()), 8))
      ++firstDifference_;
    fail("desync");
    return std::nullopt;
  }
  return Choice{std::string(said->get("kind").text()), said->get("slot").whole()};
}

}  // namespace links
