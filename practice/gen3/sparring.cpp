// The sparring partner in the healing houses: he has a trainer for each effect of a move.
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {

static constexpr int RESULT = 0x800D, CANCELLED = 127, EQUAL = 1;

// A list to choose from, and where each of its rows leads.
static void choice(Scripts& scripts, const std::string& key, const std::vector<std::pair<std::string, std::string>>& rows,
                   const std::string& otherwise) {
  // The command names `key` as its list, which is why the names are stored in `choices` under the
  // same key as the script.
  auto names = list(), script = list({list({"choose_list", key, 1, 1, 0, false})});
  auto leads = [&](int answer, const std::string& to) {
    script->append(list({"compare", RESULT, answer}));
    script->append(list({"goto_if", EQUAL, to}));
  };
  for (const auto& [name, to] : rows) {
    // The answer is the row's place counted from 0, taken before the name is added; in the other
    // order each answer would lead to the row after it.
    leads(int(names->length()), to);
    names->append(name);
  }
  // An answer that equals no row's number passes all the comparisons and ends here: a type's page
  // leads back to the list of types, and that list to the goodbye.
  script->append(list({"goto", otherwise}));
  scripts.rows->set(Value(key), script);
  scripts.choices->set(Value(key), names);
}

// Writes a ring of scripts: the greeting, the list of types, a page of moves for each type, and a
// fight that returns to its page. Their names all begin with `key`, so partners with different
// keys do not overwrite each other.
void writeSparring(Scripts& scripts, const std::string& key) {
  // Stores a text and returns its name; each call needs a line number of its own, or it would
  // replace an earlier text.
  auto says = [&](int line, std::string_view words) {
    const std::string text = key + "#" + std::to_string(line);
    scripts.texts->set(Value(text), speech(words));
    return text;
  };
  const std::string kinds = key + ".kinds", over = key + ".over", bye = key + ".bye";
  scripts.rows->set(Value(key), list({list({"lock"}), list({"face_player"}),
                                      list({"show_text", says(1,
                                                              "I know every trick there is, and I am happy to lose with any of them.|"
                                                              "It costs nothing, and there is tea afterwards. What shall it be?")}),
                                      list({"goto", kinds})}));
  const std::string taught = says(2, "So that is how it goes. Drink your tea.|And another one?"),
                    goodbye = says(3, "Come back when you are curious."), lost = says(4, "There! Did you see it?"),
                    won = says(5, "Yes, it does that to people.");

  // The map sorts the types by number, which fixes their order in the list; within a type the
  // moves keep the order of sparringMoves().
  std::map<int, std::vector<MoveInfo>> byType;
  for (const MoveInfo& move : sparringMoves()) byType[typeId(move.type)].push_back(move);
  std::vector<std::pair<std::string, std::string>> types;
  for (const auto& [type, moves] : byType) {
    const std::string page = kinds + "." + std::to_string(type);
    types.emplace_back(typeName(type), page);
    std::vector<std::pair<std::string, std::string>> tricks;
    for (const MoveInfo& move : moves) {
      // `third` names the script and also picks the trainer, so two moves with the same one would
      // share a fight.
      const std::string fight = key + ".fight." + std::to_string(move.third);
      tricks.emplace_back(move.name, fight);
      // The party is healed before the talk goes on, and the page of the same type opens again.
      scripts.rows->set(Value(fight), list({list({"trainer_battle", "friendly", SPARRING + move.third, 0, lost, won}),
                                            list({"special", "HealPlayerParty"}), list({"show_text", taught}), list({"goto", page})}));
    }
    choice(scripts, page, tricks, kinds);
  }
  choice(scripts, kinds, types, bye);
  scripts.rows->set(Value(bye), list({list({"show_text", goodbye}), list({"release"}), list({"end"})}));
}

}  // namespace practice::gen3
