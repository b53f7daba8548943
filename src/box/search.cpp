/*
 * Filters and sorts the creatures of the warehouse by a typed query. `compile` folds the query to
 * plain lowercase and splits it into terms, and an entry must satisfy all of them. Stored texts
 * pass through the same `normalize` before they are compared, so case and accents do not matter.
 * `find` runs the test over the boxes and sorts the hits; `arrange` reuses it with an empty query
 * to put one box in order.
 */
#include "box/search.hpp"

#include <algorithm>

#include "box/organizer_config.hpp"

namespace box {

// --- comparing names

std::string Search::normalize(const Value& value) {
  struct Fold {
    std::string_view from;  // letters of two bytes each
    char to;
  };
  static constexpr Fold FOLDS[] = {{"ÉéÈèÊê", 'e'}, {"ÀàÁáÄä", 'a'}, {"ÍíÏï", 'i'}, {"ÓóÖö", 'o'}, {"ÚúÜü", 'u'}, {"Ññ", 'n'}, {"Çç", 'c'}};
  const std::string text = value.isNone() ? "" : toText(value);
  std::string folded;
  for (size_t i = 0; i < text.size(); ++i) {
    const std::string_view letter = std::string_view(text).substr(i, 2);
    char plain = 0;
    // All listed letters start with byte 0xC3 in UTF-8. Testing for it keeps the search from
    // matching across two neighbours in `from`, and the size test rules out a lone 0xC3 at the end
    // of the text.
    for (const Fold& fold : FOLDS)
      if (const size_t at = uint8_t(letter[0]) == 0xC3 ? fold.from.find(letter) : letter.npos; at != letter.npos && letter.size() == 2)
        plain = fold.to;
    if (plain) {
      folded += plain;
      // Skips the second byte of the folded letter, which would otherwise be copied as a stray
      // byte.
      ++i;
    } else {
      folded += letter[0] >= 'A' && letter[0] <= 'Z' ? char(letter[0] + 32) : letter[0];
    }
  }
  return folded;
}

int Search::markings(const Value& entry) { return (entry["generation"] == 3 ? entry["dez"] : entry)["markings"].whole(); }

// --- parsing a query

namespace {

struct Field {
  std::string_view key, field;  // `field`: in `display`
};
constexpr Field NUMBERS[] = {
    {"level", "level"}, {"lv", "level"},        {"hp", "hp"},       {"attack", "attack"}, {"defense", "defense"},
    {"speed", "speed"}, {"special", "special"}, {"spatk", "spAtk"}, {"spdef", "spDef"},   {"friendship", "friendship"}};
constexpr Field TEXTS[] = {{"name", "name"},     {"species", "species"}, {"dex", "national"},     {"type", "types"},
                           {"move", "moves"},    {"item", "item"},       {"trainer", "trainer"},  {"gender", "gender"},
                           {"nature", "nature"}, {"ability", "ability"}, {"location", "location"}};

template <size_t N>
const Field* named(const Field (&fields)[N], std::string_view key) {
  const auto found = std::ranges::find(fields, key, &Field::key);
  return found == std::end(fields) ? nullptr : found;
}

struct Term {
  // Splits a term into word, signs and rest: "-lv>=50" is inverted, with "lv", ">=" and "50";
  // "type:fire" gives "type" and "fire". `text` keeps the whole term without its minus.
  explicit Term(std::string_view typed) : inverted(typed.starts_with('-')), text(typed.substr(inverted)) {
    auto letter = [](char c) { return c >= 'a' && c <= 'z'; };
    auto sign = [](char c) { return c == '<' || c == '>' || c == '='; };
    const auto after = std::ranges::find_if_not(text, letter), behind = std::find_if_not(after, text.end(), sign);
    word.assign(text.begin(), after);
    compares.assign(after, behind);
    rest.assign(behind, text.end());
    // A comparison needs a word before it and only digits after it. Otherwise, as in "lv>x",
    // `rest` becomes empty too and the whole term is searched as plain text.
    if (word.empty() || rest.empty() || rest.find_first_not_of("0123456789") != rest.npos) compares.clear();
    if (compares.empty()) rest = after != text.end() && *after == ':' ? std::string(after + 1, text.end()) : "";
  }

  bool holds(const Value& entry, std::string_view boxName) const { return matches(entry, boxName) != inverted; }

 private:
  bool matches(const Value& entry, std::string_view boxName) const {
    const Value display = entry["display"];
    // If the entry does not display this number, the term falls through to the plain text search
    // at the end.
    if (const Field* number = compares.empty() ? nullptr : named(NUMBERS, word); number && !display[number->field].isNone())
      return compare(display[number->field].number());
    if (text == "shiny" || text == "egg") return display[text].is(true);
    if (text.starts_with("mark:")) {
      const auto mark = std::ranges::find(OrganizerConfig::MARKS, rest);
      // The position in `MARKS` is the bit number: "heart" is at 3, so markings 10 (8 + 2) match
      // "mark:heart" and "mark:square". An unknown mark matches nothing.
      return mark != std::end(OrganizerConfig::MARKS) && (Search::markings(entry) >> (mark - OrganizerConfig::MARKS) & 1);
    }
    // Unknown words and values that the entry lacks give none, and the whole term, colon included,
    // is then looked for in all texts.
    if (const Value told = rest.empty() || !compares.empty() ? Value() : textOf(entry, boxName); !told.isNone()) {
      const std::string folded = Search::normalize(told);
      // Gender must match in full, since "male" is also contained in "female".
      return word == "gender" ? folded == rest : folded.find(rest) != folded.npos;
    }
    return searchableText(entry, boxName).find(text) != std::string::npos;
  }

  bool compare(double value) const {
    const double than = std::strtod(rest.c_str(), nullptr);
    if (compares == "<") return value < than;
    if (compares == ">") return value > than;
    if (compares == "<=") return value <= than;
    if (compares == ">=") return value >= than;
    // Other runs of signs, such as "=<", match nothing.
    return compares == "=" && value == than;
  }

  Value textOf(const Value& entry, std::string_view boxName) const {
    if (word == "box") return boxName;
    if (word == "game") return entry["version"];
    if (word == "tag") return entry["tags"];
    const Field* field = named(TEXTS, word);
    return field ? entry["display"][field->field] : Value();
  }

  // Joins the parts with spaces, so a quoted term with a space in it can also match across two
  // neighbouring parts.
  static std::string searchableText(const Value& entry, std::string_view boxName) {
    const Value display = entry["display"];
    std::string all;
    auto add = [&](const Value& part) { all += (part.isNone() ? "" : toText(part)) + " "; };
    for (const char* field : {"name", "species", "national", "types", "moves", "item", "level"}) add(display[field]);
    add(entry["version"]);
    add(boxName);
    for (const char* field : {"trainer", "nature", "ability", "gender"}) add(display[field]);
    add(entry["tags"]);
    // Drops the last space; `all` cannot be empty here, as each `add` leaves at least one.
    return Search::normalize(std::string_view(all).substr(0, all.size() - 1));
  }

  // Has to stay declared before `text`, whose initializer uses it to cut off the minus.
  bool inverted;
  std::string text, word, compares, rest;
};

}  // namespace

// Quotes keep spaces inside a term and are themselves removed: name:"mr x" lv>5 gives "name:mr x"
// and "lv>5". An unclosed quote runs to the end. An empty query has no terms and so matches every
// entry.
auto Search::compile(std::string_view query) -> Test {
  std::vector<Term> terms;
  std::string typed;
  auto end = [&] {
    if (!typed.empty()) terms.emplace_back(typed);
    typed.clear();
  };
  bool quoted = false;
  for (char c : normalize(query))
    if (c == '"')
      quoted = !quoted;
    else if (!quoted && (c == ' ' || (c >= '\t' && c <= '\r')))
      end();
    else
      typed += c;
  // The last term has no space after it to end it.
  end();
  return [terms = std::move(terms)](const Value& entry, std::string_view boxName) {
    return std::ranges::all_of(terms, [&](const Term& term) { return term.holds(entry, boxName); });
  };
}

// --- searching the warehouse

auto Search::find(const Table& state, std::string_view query, std::string_view sort) -> std::vector<Store::Found> {
  struct Row {
    std::pair<double, std::string> key;
    Store::Found found;
  };
  static constexpr std::string_view TEXT_KEYS[] = {"name", "nature", "ability", "trainer", "gender"};
  // Keys compare by number first, then by text; each sort fills just one of them. For "slot" all
  // keys are equal.
  auto keyOf = [&](const Value& display) -> std::pair<double, std::string> {
    if (sort == "slot") return {};
    if (sort == "level" || sort == "species") return {display[sort == "level" ? "level" : "national"].number(), ""};
    if (std::ranges::find(TEXT_KEYS, sort) == std::end(TEXT_KEYS)) return {display[sort].number(-1), ""};
    std::string name = display[sort].isNone() ? "" : toText(display[sort]);
    for (char& c : name) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return {0, std::move(name)};
  };
  const Test test = compile(query);
  std::vector<Row> rows;
  for (int box = 1; box <= Store::BOXES; ++box) {
    const Value there = state.get("boxes")[box], mons = there["mons"];
    for (int slot = 1; slot <= Store::SLOTS; ++slot)
      if (const Value entry = mons[slot]; !entry.isNone() && test(entry, there["name"].text()))
        rows.push_back({keyOf(entry["display"]), {{box, slot}, entry}});
  }
  // Stable, so equal keys stay in the order of box and slot in which the rows were gathered.
  std::ranges::stable_sort(rows, {}, &Row::key);
  std::vector<Store::Found> found;
  for (Row& row : rows) found.push_back(std::move(row.found));
  return found;
}

Result<Store::State> Search::arrange(const Table& state, int box, std::string_view sort) {
  if (box < 1 || box > Store::BOXES) return fail("Choose a Box.");
  // The empty query returns the whole warehouse in sorted order; keeping the entries of this box
  // preserves that order, and appending them closes its gaps.
  const Ref<Table> packed = list();
  for (const Store::Found& found : find(state, "", sort))
    if (found.place.box == box) packed->append(found.entry);
  Draft next(state);
  next.box(box).set("mons", packed);
  return next.done();
}

}  // namespace box
