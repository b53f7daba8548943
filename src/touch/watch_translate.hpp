// `WatchTranslate`: the game's own texts in the language of the watch. The player sends a cartridge image in that language once; a recipe
// says where its texts lie. They are kept in a cache, the image is deleted, and the running game's scripts get them in place of the English
// ones. Whatever is missing stays English.
#pragma once

#include "base/table.hpp"
#include "touch/watch_text.hpp"

namespace host {
class Graphics;
}
namespace import {
class Manifests;
}

namespace touch {

class WatchTranslate {
 public:
  static constexpr const char *EDITION = "brakken", *RECIPE_DIR = "watchlang", *ROM_DIR = "idioma", *CACHE_DIR = "watchlang-cache";
  static constexpr size_t SMALLEST_ROM = 0x800000, TEXT_MAX = 1024;

  struct Links {
    host::Files& files;
    host::Clock& clock;
    const import::Manifests& manifests;  // they say where the English texts lie
    host::Graphics* graphics = nullptr;
  };
  WatchTranslate(Watch& watch, WatchText& text, const Links& links) : watch_(watch), text_(text), links_(links) {}

  bool start(std::string_view edition);  // call it before each game. True: a translation is active
  void patchBundle(Table& bundle);       // `bundle`: the texts of the scripts. Call it each time they were read

  struct Translation {
    std::string lang;
    Ref<Table> entries;  // list of [name, key in the scripts, text]
  };
  std::optional<Translation> active;
  std::string status;  // the last message

  struct Row {
    std::string name;
    size_t offset = 0;
  };
  static std::vector<Row> parseRecipe(std::string_view text);
  struct Decoded {
    Ref<Table> entries = list();
    int ok = 0, bad = 0, unknownName = 0;
  };
  Decoded decodeTexts(std::string_view rom, const std::vector<Row>& recipe) const;

 private:
  struct Language;
  static const std::array<Language, 4> LANGUAGES;

  void log(std::string message);
  std::string findRom(const Language& language);  // its path; empty: none
  void removeRom(const std::string& path);
  Result<Translation> build(const Language& language, const std::string& path, std::string_view recipe, const std::string& stamp);
  std::optional<Translation> load(std::string_view lang, std::string_view stamp);
  void drawPreparing();

  Watch& watch_;
  WatchText& text_;
  const Links links_;
};

}  // namespace touch
