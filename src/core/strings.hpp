// `Strings`: the text catalog. What the program says is written in English where it is used, and that English is the key:
//   const Strings& S = game.strings;
//   S("%s gained %d EXP!", name, points)     S("BUG", "easyChat.group")   // the second with a context
// A translation mod fills the dataset's `strings`; whatever it does not cover stays English.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <string>

#include "base/table.hpp"

namespace core {

class Strings {
 public:
  void load(const Table& dataset);  // after the mods; an empty `strings` is no catalog
  bool active() const { return bool(catalog_); }

  template <class... V>
  std::string operator()(std::string_view source, const V&... values) const {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    return get(source, list);
  }
  std::string get(std::string_view source, Args values) const;

  // The catalog's own text, without a copy: for what is drawn every frame. Do not keep it.
  std::string_view lookup(std::string_view source, std::string_view context = {}) const;
  // None where the catalog has nothing else to say.
  std::optional<std::string> translate(std::string_view source, std::string_view context, Args values) const;
  std::optional<std::string> translateLabel(std::string_view label, std::string_view source, Args values) const;

  // Marks a text that stands in a table and is looked up later, so that tools which collect texts for translation find it.
  static constexpr std::string_view source(std::string_view text) { return text; }

 private:
  std::string render(std::string_view source, std::string_view translation, Args values) const;
  void complain(std::string_view source, const char* format, Args values) const;

  Ref<Table> catalog_;
  mutable std::set<std::string, std::less<>> complained_;  // sources that were reported already: one warning for each
};

}  // namespace core
