// `CartManifest`: the description of a cart. A cart pins a set of mods to exact versions and plays one edition with them, with a title,
// colour, picture, speeds and saves of its own. Here manifests are checked, and carts get their hash and file form.
#pragma once

#include "base/format.hpp"
#include "base/table.hpp"

namespace save {

template <class... V>
auto refuse(std::string_view message, const V&... values) {
  return fail(format(message, values...).value());
}

struct CartManifest {
  static constexpr int SCHEMA = 1;
  static constexpr std::string_view EXT = ".trkcart", FORMAT = "trkcart", DIR = "carts";
  static constexpr int MAX_ID = 64, MAX_TITLE = 48, MAX_AUTHOR = 64, MAX_SUMMARY = 120, MAX_LABEL = 128;  // bytes
  static constexpr int MAX_LABEL_ART = 1024 * 1024, MAX_LABEL_PIXELS = 4 * 1024 * 1024;
  static constexpr int MAX_MODS = 64, MAX_OPTIONS = 64, MAX_OPTION_KEY = 64, MAX_OPTION_TEXT = 256;

  static bool isId(const Value& id);      // of a cart or a mod
  static bool isCartId(const Value& id);  // one that can have saves, too

  // A new table with every field as it is kept, or what is wrong.
  static Result<Ref<Table>> parse(const Value& manifest);

  struct LabelArt {
    Ref<Table> record;  // `name`, `encoding`, `bytes`, `data`
    std::string png;
  };
  static Result<LabelArt> parseLabelArt(const Value& art);

  static bool modEnabled(const Value& pin) { return !pin["enabled"].is(false); }
  static Result<> publishable(const Table& cart);  // others can fetch every mod it pins

  // The hash stands in every save made with the cart: it names the exact set of mods, settings and order, not the picture.
  static std::string canonical(const Table& cart);
  static std::string hash(const Table& cart);

  static Result<std::string> encode(const Table& cart);
  static Result<Ref<Table>> decode(std::string_view text);
};

}  // namespace save
