#include "link/lockstep.hpp"

#include "base/digests.hpp"

namespace links {

static std::string digest(std::string_view state) { return md5(state).substr(0, 8); }

void Lockstep::choose(Choice own, std::string_view state) {
  link_->send(table({{"type", "b_choice"}, {"round", round_}, {"kind", own.kind}, {"slot", own.slot}, {"state", digest(state)}}));
}

void Lockstep::fail(std::string_view why) {
  if (!failure.empty()) return;
  failure = why;
  link_->send(table({{"type", "b_bye"}, {"why", why}}));
}

std::optional<Lockstep::Choice> Lockstep::peers(std::string_view state) {
  if (!failure.empty()) return {};
  if (Ref<Table> bye = link_->take("b_bye")) return failure = bye->get("why") == "timeout" ? "timeout" : "bye", std::nullopt;
  Ref<Table> said = link_->take("b_choice");
  if (!said) return link_->isOpen() ? void() : void(failure = link_->reason()), std::nullopt;
  if (said->get("round").whole() != round_) return fail("protocol"), std::nullopt;
  if (!(said->get("state") == digest(state))) return fail("desync"), std::nullopt;
  return Choice{std::string(said->get("kind").text()), said->get("slot").whole()};
}

}  // namespace links
