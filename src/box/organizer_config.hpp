// `OrganizerConfig`: how the box shall sort creatures: all by one key, or by up to 24 rules that send those that match into a range of
// boxes. An open record {`mode`, `sort`, `descending`, `box`, `rules`, `fallback`}.
#pragma once

#include <span>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

struct OrganizerConfig {
  struct Word {
    std::string_view key, label;
  };
  static constexpr Word SORTS[] = {
      {"species", "Kivdex number"}, {"name", "Nickname"},   {"level", "Level"}, {"type", "Type"}, {"nature", "Nature"},
      {"ability", "Ability"},       {"trainer", "Trainer"}, {"shiny", "Shiny"}, {"egg", "Egg"},   {"friendship", "Friendship"}};

  enum class Takes { Flag, Level, Text, Game, Mark };
  struct Field {
    std::string_view key, label;
    Takes takes;
    int since;  // the first generation whose PC records it; above 3: none does
  };
  static constexpr Field FIELDS[] = {{"shiny", "Shiny", Takes::Flag, 1},
                                     {"egg", "Egg", Takes::Flag, 2},
                                     {"species", "Species", Takes::Text, 1},
                                     {"type", "Type", Takes::Text, 1},
                                     {"levelMin", "Level at least", Takes::Level, 1},
                                     {"levelMax", "Level at most", Takes::Level, 1},
                                     {"nature", "Nature", Takes::Text, 3},
                                     {"ability", "Ability", Takes::Text, 3},
                                     {"gender", "Gender", Takes::Text, 2},
                                     {"trainer", "Trainer", Takes::Text, 1},
                                     {"game", "Game", Takes::Game, 1},
                                     {"mark", "Marked", Takes::Mark, 3},
                                     {"tag", "Tag contains", Takes::Text, 4},
                                     {"name", "Nickname", Takes::Text, 1},
                                     {"move", "Move", Takes::Text, 1},
                                     {"item", "Held item", Takes::Text, 2}};
  static constexpr std::string_view MARKS[] = {"circle", "square", "triangle", "heart"};  // bits 1, 2, 4, 8

  static const Field* field(std::string_view key);                               // null: unknown
  static bool available(std::string_view field, std::string_view edition = {});  // `edition` empty: the warehouse
  static constexpr int WAREHOUSE = 25;
  static Result<> validate(const Value& config, int boxes = WAREHOUSE);
};

}  // namespace box
