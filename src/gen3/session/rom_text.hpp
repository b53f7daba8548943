// `RomText`: texts of the cartridge by key, in the player's language. They are plain text with placeholders in braces.
#pragma once

#include "core/strings.hpp"

namespace gen3 {

struct TextContext {
  std::string playerName, rivalName;
  std::array<std::string, 3> stringVars;  // {STRVAR1} to {STRVAR3}
};

class RomText {
 public:
  explicit RomText(const core::Strings& strings) : strings_(strings) {}
  void load(const Ref<Table>& file) { file_ = file ? file : table(); }

  bool has(std::string_view key) const { return raw(key).isText(); }
  std::string plain(std::string_view key) const;                            // throws if the edition has no such text
  std::string box(std::string_view key, const TextContext& context) const;  // for the message box, with placeholders filled in
  std::string at(std::string_view list, int index) const;                   // "stdStrings"; empty: none
  std::vector<std::string> labels(std::string_view key) const;  // the entries of a menu, which are separated by line ends or columns
  static std::string fill(std::string_view text, const TextContext& context);

  Ref<Table> overrides = table();  // texts of mods by key

 private:
  Value found(std::string_view key) const;  // as it was read: a text or a list of parts
  Value raw(std::string_view key) const;

  const core::Strings& strings_;
  Ref<Table> file_ = table();
};

}  // namespace gen3
