/*
 * Numbers the states of a running battle and checks choices against them. A snapshot carries a
 * revision that rises when the signed state has changed, and a choice is played only if it brings
 * the current one. The battle itself comes from a subclass through `running`, `sign`, `describe`
 * and `play`.
 */
#include "owner/battle_api.hpp"

#include <cmath>

namespace owner {

// Signs the state afresh and compares it with the last text, so calls without a change between
// them answer the same number.
int BattleAPI::revise() {
  Signature now;
  sign(now);
  if (now.text_ != signature_) {
    signature_ = std::move(now.text_);
    ++revision_;
  }
  return revision_;
}

Value BattleAPI::snapshot() {
  if (!running()) return {};
  auto made = table({{"revision", revise()}});
  describe(*made);
  return made;
}

std::string BattleAPI::submit(const Value& intent) {
  if (!intent.isTable()) return "intent must be a table";
  const Value id = intent["id"];
  constexpr double MOST = 9007199254740991;  // above it a double can no longer count by ones
  // NaN fails both comparisons, so the negation refuses it together with 0 and anything above
  // MOST.
  if (!id.isNumber() || !(id.number() >= 1 && id.number() <= MOST) || id.number() != std::floor(id.number()))
    return "intent id must be a positive integer";
  if (id.number() <= lastIntent_) return "replayed intent";
  if (!running()) return "no battle";
  if (!(intent["revision"] == revise())) return "stale battle context";
  if (std::string refusal = play(intent["kind"].text(), intent); !refusal.empty()) return refusal;
  // Only a choice that was played uses up its id; after a refusal the same id may come again.
  lastIntent_ = id.number();
  // The next `revise` counts up even if the new state signs like the old one, so copies from
  // before this choice are stale.
  signature_.clear();
  return {};
}

Value BattleAPI::operations(std::shared_ptr<BattleAPI> api, Weak<Object> game) {
  auto snapshot = [api, game](Args) { return game ? Results(api->snapshot()) : Results(); };
  auto submit = [api, game](Args a) -> Results {  // mod.battle.submit(intent) and mod.battle:submit(intent)
    // The intent is the last argument in both forms of the call.
    const std::string refusal = game ? api->submit(a.empty() ? Value() : a.back()) : "no battle";
    return refusal.empty() ? Results(true) : Results(Value(), refusal);
  };
  return table({{"snapshot", function(snapshot)}, {"submit", function(submit)}});
}

std::optional<int> BattleAPI::wholeFrom1(const Value& number) {
  const int whole = number.whole();
  return number.isNumber() && number == whole && whole >= 1 ? std::optional(whole) : std::nullopt;
}

Value BattleAPI::lines(const std::vector<std::string>& shown) {
  auto made = list();
  for (const std::string& line : shown) made->append(line);
  return shown.empty() ? Value() : Value(made);
}

Value BattleAPI::lines(std::string_view text) {
  std::vector<std::string> shown;
  for (size_t at = 0; at < text.size();) {
    // Without a further break `find_first_of` gives npos, which is cut to the end: "a\n\nb"
    // becomes "a" and "b".
    const size_t end = std::min(text.find_first_of("\n\v\f", at), text.size());
    if (end > at) shown.emplace_back(text.substr(at, end - at));
    at = end + 1;
  }
  return lines(shown);
}

bool BattleAPI::isMenuChoice(const Value& choice) {
  return choice.isText() && std::ranges::find(MENU_CHOICES, choice.text()) != std::end(MENU_CHOICES);
}

Value BattleAPI::byName(std::vector<Ref<Table>> items) {
  std::ranges::sort(items, {}, [](const Ref<Table>& item) { return item->get("name").text(); });
  auto made = list();
  for (const Ref<Table>& item : items) made->append(item);
  return made;
}

}  // namespace owner
