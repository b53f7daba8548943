// `RomText`: the lines that the cartridge itself prints, by label, with their slots ("{USER}") filled. A translated cartridge thus speaks
// its own language; the program's own wording stands in where the cache lacks a line that fits.
#pragma once

#include "base/result.hpp"
#include "core/strings.hpp"

namespace core {

class RomText {
 public:
  RomText(Ref<Table> data, const Strings& strings) : data_(std::move(data)), strings_(strings) {}

  // Values fill the slots in order; a single record fills them by name.
  template <class... V>
  std::string operator()(std::string_view label, std::string_view fallback, const V&... values) const {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    auto text = line(label, list);
    return text ? std::move(*text) : strings_.get(fallback, list);
  }
  // Without a fallback: a failure names the label.
  Result<std::string> line(std::string_view label, Args values) const;

 private:
  Ref<Table> data_;
  const Strings& strings_;
};

}  // namespace core
