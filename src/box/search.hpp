// `Search`: finds creatures of the warehouse by a typed query: words, "exact phrases", type:fire, level>=50, mark:heart, shiny. A minus
// before a term excludes matches. Accents and capitals are ignored.
#pragma once

#include <functional>

#include "box/store.hpp"

namespace box {

struct Search {
  static std::string normalize(const Value& value);  // lower case without accents; the box compares all names this way
  static int markings(const Value& entry);

  using Test = std::function<bool(const Value& entry, std::string_view boxName)>;
  static Test compile(std::string_view query);

  // `sort`: "slot", "level", "species", "name", "nature", "ability", "trainer", "gender", or a numeric field of `display`.
  static std::vector<Store::Found> find(const Table& state, std::string_view query, std::string_view sort = "slot");
  static Result<Store::State> arrange(const Table& state, int box, std::string_view sort);  // closes gaps
};

}  // namespace box
