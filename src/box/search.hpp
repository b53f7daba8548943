// `Search`: finds creatures of the warehouse by what the player types: words that occur anywhere, "two words", type:fire, level>=50,
// mark:heart, shiny. A minus before one turns it round. Accents and capitals make no difference.
#pragma once

#include <functional>

#include "box/store.hpp"

namespace box {

struct Search {
  static std::string normalize(const Value& value);  // as names are compared in the whole box
  static int markings(const Value& entry);

  using Test = std::function<bool(const Value& entry, std::string_view boxName)>;
  static Test compile(std::string_view query);

  // `sort`: "slot", "level", "species", "name", "nature", "ability", "trainer", "gender", or a number that `display` holds.
  static std::vector<Store::Found> find(const Table& state, std::string_view query, std::string_view sort = "slot");
  static Result<Store::State> arrange(const Table& state, int box, std::string_view sort);  // without gaps
};

}  // namespace box
