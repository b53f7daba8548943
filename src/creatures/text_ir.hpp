// `TextIr`: texts of generation 3 as the cartridge keeps them, and as segments that name what is filled in later.
// A segment is {`t`, `s` | `n` | `code`}; the kinds are "text" "line" "scroll" "page" "player" "rival" "strvar" "ph" "bph" "dynamic"
// "ctrl".
#pragma once

#include <functional>
#include <map>

#include "base/result.hpp"
#include "base/table.hpp"

namespace creatures {

struct TextIr {
  using Letters = std::map<uint8_t, std::string_view>;
  static constexpr uint8_t END = 0xFF;
  static constexpr std::string_view DEFAULT_DIALECT = "kestmar";

  static std::string_view letter(uint8_t code);    // empty: no letter has it
  static std::string_view ligature(uint8_t code);  // one sign that prints as several letters

  // Names, as records keep them. Exactly `width` bytes: the letters, then `fill`, after one END where that is another byte. A letter
  // without a code becomes a blank, so `fits` reads the name back.
  static constexpr int JAPANESE = 1, ENGLISH = 2;
  static std::string encodeName(std::string_view name, size_t width, uint8_t fill = END, int language = ENGLISH);
  static std::string name(std::string_view bytes, int language = ENGLISH);  // up to END; "?" for a code without a letter
  static bool fits(std::string_view name, size_t width, int language = ENGLISH) {
    return TextIr::name(encodeName(name, width, END, language), language) == name;
  }
  static int extArgs(uint8_t control);  // bytes behind an extended control code

  struct Dialect {
    std::string_view name;
    Letters CHARMAP_EXTRA;
  };
  static const Dialect& dialect(std::string_view name);

  struct Reading {
    bool battle = false;  // its slots are the battle's
    std::string_view dialect = DEFAULT_DIALECT;
    const Letters* lent = nullptr;  // of another language
  };
  static Ref<Table> decode(std::string_view bytes, const Reading& reading);

  struct Filling {
    std::string playerName, rivalName;
    std::array<std::string, 3> stringVars;
    std::function<std::optional<std::string>(int code)> battle;  // none: an unknown slot
  };
  //
  // ends a line, \f a page. Fails only for a slot of a battle that has no value.
  static Result<std::string> render(const Value& segments, const Filling& filling);
  static std::string plain(const Value& segments);  // with slots in braces, the program's own form of texts
  static std::string placeholderName(int code);     // readable name of a battle's slot
};

}  // namespace creatures
