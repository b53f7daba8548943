/*
 * Checks an organizer's settings and looks up the fields that rule conditions may name. `validate`
 * judges mode, sort, direction and box, then hands the rules to `checkRules`, which passes each
 * condition to `conditionProblem`. The first problem found ends the check and comes back as a
 * message for the player.
 */
#include "box/organizer_config.hpp"

#include "box/store_check.hpp"
#include "core/game_version.hpp"

namespace box {

const OrganizerConfig::Field* OrganizerConfig::field(std::string_view key) {
  const auto found = std::ranges::find(FIELDS, key, &Field::key);
  return found == std::end(FIELDS) ? nullptr : found;
}

// An edition that is not found, such as the empty one of the warehouse, skips the generation test,
// so a known field passes. For an edition of generation 2, `gender` (2) is available and `nature`
// (3) is not.
bool OrganizerConfig::available(std::string_view key, std::string_view edition) {
  const Field* field = OrganizerConfig::field(key);
  const core::Edition* of = core::GameVersion::find(edition);
  return field && (!of || of->generation >= field->since);
}

// Gives null for a valid condition. The unknown field has to be ruled out before `takes` is read.
static const char* conditionProblem(const Value& condition) {
  using Takes = OrganizerConfig::Takes;
  const auto* field = OrganizerConfig::field(condition["field"].text());
  const Value value = condition["value"];
  if (!field) return "A rule condition is invalid.";
  if (field->takes == Takes::Flag) return value.isFlag() ? nullptr : "Choose yes or no for this condition.";
  if (field->takes == Takes::Level) return isWhole(value, 0, 255) ? nullptr : "Choose a level from 0 to 255.";
  if (!isName(value, 1, 128)) return "Choose a value for this condition.";
  const bool known = field->takes == Takes::Game   ? core::GameVersion::find(value.text()) != nullptr
                     : field->takes == Takes::Mark ? isOneOf(value, OrganizerConfig::MARKS)
                                                   : true;
  return known ? nullptr : "Choose a valid game or marking.";
}

static Result<> checkRules(const Value& config, int boxes) {
  static constexpr std::string_view FALLBACKS[] = {"keep", "sort"}, MATCHES[] = {"all", "any"};
  const Value rules = config["rules"];
  if (!isList(rules, 1, 24) || !isOneOf(config["fallback"], FALLBACKS)) return fail("Add a rule and choose what happens to the rest.");
  for (int i = 1; !rules[i].isNone(); ++i) {
    const Value rule = rules[i], first = rule["firstBox"], conditions = rule["conditions"];
    const std::string name = "Rule " + std::to_string(i);
    // `lastBox` is bounded below by `firstBox`, so a range cannot run backwards: with 14 boxes and
    // `firstBox` 5, only 5 to 14 pass.
    if (!isWhole(first, 1, boxes) || !isWhole(rule["lastBox"], first.number(), boxes))
      return fail(name + " needs a destination available in this collection.");
    if (!isList(conditions, 1, 8) || !isOneOf(rule["match"], MATCHES)) return fail(name + " needs a condition.");
    for (int n = 1; !conditions[n].isNone(); ++n)
      if (const char* wrong = conditionProblem(conditions[n])) return fail(wrong);
  }
  return {};
}

Result<> OrganizerConfig::validate(const Value& config, int boxes) {
  const Value mode = config["mode"], box = config["box"];
  const bool byRules = mode == "rules";
  const bool known = std::ranges::any_of(SORTS, [&](const Word& sort) { return config["sort"] == sort.key; });
  if ((!byRules && !(mode == "sort")) || !known || !config["descending"].isFlag() || (!box.isNone() && !isWhole(box, 1, boxes)))
    return fail("Choose a valid sort and box.");
  if (byRules) return box.isNone() ? checkRules(config, boxes) : fail("Add a rule and choose what happens to the rest.");
  // Idle rules are held to the warehouse's 25 boxes, not to `boxes`: with 14 boxes, a rule ending
  // at box 20 passes here but is refused in mode `rules`.
  return config["rules"].isNone() ? Result<>() : checkRules(config, WAREHOUSE);  // kept for when the player sorts by rules again
}

}  // namespace box
