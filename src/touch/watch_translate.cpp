/*
 * Extracts translated texts from a game image in the watch's language and puts them in place of
 * the English ones. start() looks for an image first; build() checks it, decodes the places a
 * recipe names, writes a cache and then removes the image. Without a usable image the cache is
 * loaded, provided its stamp fits. Either way the result lands in `active`, which patchBundle()
 * reads, so start() has to come before it; while `active` is empty the bundle stays as it is.
 */
#include "touch/watch_translate.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iostream>
#include <set>

#include "base/budget.hpp"
#include "base/format.hpp"
#include "base/guard.hpp"
#include "base/save_serializer.hpp"
#include "creatures/text_ir.hpp"
#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/graphics.hpp"
#include "import/manifest.hpp"

namespace touch {

using creatures::TextIr;

struct WatchTranslate::Language {
  std::string_view code;
  const char* recipe;
  // Unused places in the row are empty, and findRom() passes over them.
  std::array<std::string_view, 4> roms;  // file names that are accepted, the best first
};
const std::array<WatchTranslate::Language, 4> WatchTranslate::LANGUAGES = {{
    {"pt", "recipe_ptbr.json", {"brakken_ptbr.gba", "brakken_pt.gba", "brakken_pt-br.gba", "brakken_pt_br.gba"}},
    {"es", "recipe_es_fanpatch.json", {"brakken_es.gba"}},
    {"fr", "recipe_fr.json", {"brakken_fr.gba"}},
    {"it", "recipe_it.json", {"brakken_it.gba"}},
}};

template <class... V>
static std::string said(std::string_view text, const V&... values) {
  // If the formatting fails, the pattern itself is returned, so a message is never lost.
  return format(text, values...).value_or(std::string(text));
}

void WatchTranslate::log(std::string message) {
  std::cout << "[watch-lang] " << message << std::endl;
  // The last message also remains readable as the status.
  status = std::move(message);
}

// --- the cache: a text of its own form, which is read as data

static void writeText(std::string& out, std::string_view text) {
  out += '"';
  for (size_t i = 0; i < text.size(); ++i) {
    const uint8_t c = uint8_t(text[i]);
    // A decimal escape takes up to three digits, so a digit that follows would be read as part of
    // it. Byte 1 before "2" is written \0012, since \12 would mean byte 12.
    const bool digitNext = i + 1 < text.size() && text[i + 1] >= '0' && text[i + 1] <= '9';
    // A line break stays a real one behind a backslash, which is why takeLine() must be able to
    // join lines.
    if (c == '"' || c == '\\' || c == '\n')
      out += {'\\', char(c)};
    else if (c < 32 || c == 127)
      out += digitNext ? said("\\%03d", c) : said("\\%d", c);
    else
      out += char(c);
  }
  out += '"';
}

// Calls itself for nested tables. Anything but text, number, flag or table is written as nil.
static void writeValue(std::string& out, const Value& value) {
  if (value.isText()) return writeText(out, value.text());
  if (!value.isTable()) {
    out += value.isNumber() || value.isFlag() ? toText(value) : "nil";
    return;
  }
  out += '{';
  int positions = 0;
  // The unbroken run from 1 is written without keys, and the loop below adds the rest with theirs:
  // 10, 20 and t="x" give {10,20,["t"]="x",}.
  while (!value[positions + 1].isNone()) {
    writeValue(out, value[++positions]);
    out += ',';
  }
  for (const auto& [key, field] : *value.table()) {
    if (key.isNumber() && key.number() >= 1 && key.number() <= positions) continue;
    out += '[';
    writeValue(out, key);
    out += "]=";
    writeValue(out, field);
    out += ',';
  }
  out += '}';
}

static std::string cacheText(const Table& entries, const Value& meta) {
  static constexpr int BLOCK = 200;
  std::string out = "local E = {}\n";
  // Entries go out in blocks: 450 of them begin blocks at 1, 201 and 401. Writing stops at the
  // first missing number. parseCache() compares the fixed lines around the entries word for word,
  // so both must change together.
  for (int first = 1; !entries.get(first).isNone(); first += BLOCK) {
    out += "do (function(E)\n";
    for (int i = first; i < first + BLOCK && !entries.get(i).isNone(); ++i) {
      out += "E[" + std::to_string(i) + "]=";
      writeValue(out, entries.get(i));
      out += '\n';
    }
    out += "end)(E) end\n";
  }
  out += "local M = ";
  // The meta data comes after the entries, which lets parseCache() notice a file that was cut
  // short.
  writeValue(out, meta);
  return out + "\nreturn { meta = M, entries = E }\n";
}

// Takes one line of the file; a text in quotes may go on over several.
static std::string_view takeLine(std::string_view& rest) {
  size_t end = rest.find('\n');
  auto goesOn = [&] {
    // An odd number of backslashes before the break means that the break itself is escaped and the
    // text goes on. An even number is just escaped backslashes, and the line ends here.
    size_t slashes = 0;
    while (slashes < end && rest[end - 1 - slashes] == '\\') ++slashes;
    return slashes % 2 == 1;
  };
  while (end != rest.npos && goesOn()) end = rest.find('\n', end + 1);
  const std::string_view line = rest.substr(0, end);
  // Moves past the break, or to the end if the last line has none.
  rest.remove_prefix(end == rest.npos ? rest.size() : end + 1);
  return line;
}

struct CacheFile {
  // `meta` stays null until its line has been read.
  Ref<Table> entries = list(), meta;
};
static Result<CacheFile> parseCache(std::string_view rest) {
  CacheFile file;
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  while (!rest.empty()) {
    // The sign is what stands before the first "=", such as "E[12]" or "local M ".
    const std::string_view line = takeLine(rest), sign = line.substr(0, line.find('='));
    if (line == "local E = {}" || line == "do (function(E)" || line == "end)(E) end" || line == "return { meta = M, entries = E }")
      continue;
    const bool meta = sign == "local M ";
    if (!meta && !(sign.starts_with("E[") && sign.ends_with("]"))) return fail("not a cache of texts");
    // Just the value is decoded, as data; the file is not run. Entries are appended in the order
    // of their lines, and the number in brackets is not used.
    auto value = SaveSerializer::decode("return " + std::string(line.substr(sign.size() + 1)), limits);
    if (!value) return fail(value.error());
    if (meta)
      file.meta = *value;
    else
      file.entries->append(*value);
  }
  if (!file.meta) return fail("it has no end");
  return file;
}

std::optional<WatchTranslate::Translation> WatchTranslate::load(std::string_view lang, std::string_view stamp) {
  const auto text = links_.files.read(std::string(CACHE_DIR) + "/" + std::string(lang) + "/text.tdat");
  if (!text) return {};
  auto file = parseCache(*text);
  // A broken cache and one with another stamp are treated alike: there is no cache.
  if (!file || !(file->meta->get("stamp") == stamp)) return {};
  return Translation{std::string(lang), file->entries};
}

// --- from the image

// Reads a flat object of names and places; everything else in it is skipped.
std::vector<WatchTranslate::Row> WatchTranslate::parseRecipe(std::string_view text) {
  std::vector<Row> rows;
  auto space = [&](size_t i) { return std::min(text.find_first_not_of(" \t\r\n\v\f", i), text.size()); };
  // Looks for a name in quotes, a colon and a number. On a mismatch the search resumes at the very
  // next quote, so after a value that is itself text it finds its way back to the following name.
  for (size_t open = text.find('"'); open != text.npos; open = text.find('"', open + 1)) {
    const size_t close = text.find('"', open + 1);
    if (close == text.npos) break;
    size_t at = space(close + 1);
    if (close == open + 1 || at == text.size() || text[at] != ':') continue;
    at = space(at + 1);
    Row row{std::string(text.substr(open + 1, close - open - 1))};
    const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), row.offset);
    if (end == text.data() + at) continue;
    // The row is kept with an impossible place, so textAt() refuses it and it is counted as bad
    // instead of vanishing.
    if (error != std::errc()) row.offset = std::string_view::npos;  // beyond the end of every image
    rows.push_back(std::move(row));
    open = close;
  }
  // The sort must be stable, because the order within the file decides between equal names.
  std::stable_sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a.name < b.name; });
  // Of two places for one text the later one counts.
  const auto kept = std::unique(rows.rbegin(), rows.rend(), [](const Row& a, const Row& b) { return a.name == b.name; });
  // Going backwards, unique() keeps the last of equal names and gathers the survivors at the back,
  // so the front is erased: a=1, a=2, b=3 leaves a=2, b=3.
  rows.erase(rows.begin(), kept.base());
  return rows;
}

// The bytes of the text that begins here, its end included; none: this is no text, but code or pictures.
static std::optional<std::string_view> textAt(std::string_view rom, size_t offset) {
  if (offset >= rom.size()) return {};
  // The search for an end goes no further than TEXT_MAX bytes; without one the result is none.
  const std::string_view bytes = rom.substr(offset, WatchTranslate::TEXT_MAX);
  const TextIr::Letters& extra = TextIr::dialect(TextIr::DEFAULT_DIALECT).CHARMAP_EXTRA;
  int characters = 0, letters = 0;
  for (size_t i = 0; i < bytes.size(); ++i) {
    const uint8_t code = uint8_t(bytes[i]);
    switch (code) {
      case 0xFF:
        // From six characters on, at least 45% must be letters: of 10 characters 4 are too few and
        // 5 are enough. Shorter texts are exempt, as a share says little there.
        if (characters >= 6 && letters < 0.45 * characters) return {};
        return bytes.substr(0, i + 1);
      case 0xFD:
      case 0xF7:
      case 0xF8:
      case 0xF9:
        // Skips the byte that belongs to this code, so that it is neither counted nor taken for an
        // end.
        ++i;
        break;
      case 0xFC:
        // The byte after this code tells how many more belong to it.
        if (++i < bytes.size()) i += size_t(TextIr::extArgs(uint8_t(bytes[i])));
        break;
      case 0xFA:
      case 0xFB:
      case 0xFE:
        break;
      default:
        // One byte that stands for no known character is enough to reject the whole place.
        if (TextIr::letter(code).empty() && TextIr::ligature(code).empty() && !extra.contains(code)) return {};
        ++characters;
        if ((code >= 0xBB && code <= 0xEE) || (code >= 0x01 && code <= 0x2B) || (code >= 0xF1 && code <= 0xF6) || code == 0x5A ||
            code == 0x68 || code == 0x6F)
          ++letters;
    }
  }
  return {};
}

WatchTranslate::Decoded WatchTranslate::decodeTexts(std::string_view rom, const std::vector<Row>& recipe) const {
  Decoded decoded;
  const import::Manifest* manifest = links_.manifests.find(EDITION);
  // The manifest gives the places of the English texts by name, the recipe those in the translated
  // image. Without a manifest every row counts as an unknown name.
  const Value named = manifest ? manifest->root["namedTexts"] : Value(), battle = manifest ? manifest->root["namedBattleTexts"] : Value();
  for (const Row& row : recipe) {
    // A name found in both tables takes its place from namedTexts but is still decoded as a battle
    // text.
    const Value plain = named[row.name], fought = battle[row.name], place = plain.isNumber() ? plain : fought;
    const auto bytes = textAt(rom, row.offset);
    if (!place.isNumber()) {
      ++decoded.unknownName;
    } else if (!bytes) {
      ++decoded.bad;
    } else {
      static constexpr uint32_t BUS = 0x08000000;
      // The key is the English place as a bus address: place 0x1234 gives "g3:08001234".
      const std::string key = said("g3:%08x", double(BUS + uint32_t(place.whole())));
      // patchBundle() reads these three by position: name, key, text.
      decoded.entries->append(list({row.name, key, TextIr::decode(*bytes, {.battle = fought.isNumber()})}));
      ++decoded.ok;
    }
  }
  return decoded;
}

std::string WatchTranslate::findRom(const Language& language) {
  const std::vector<std::string> names = links_.files.list(ROM_DIR);
  auto same = [](std::string_view a, std::string_view b) {
    // Just the first name is lowered, so the names in LANGUAGES must be in lower case.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return (x >= 'A' && x <= 'Z' ? x + 32 : x) == y; });
  };
  for (std::string_view wanted : language.roms) {
    // If several files differ only in case, the last one listed is taken.
    const auto found = std::find_if(names.rbegin(), names.rend(), [&](const std::string& name) { return same(name, wanted); });
    if (wanted.empty() || found == names.rend()) continue;
    std::string path = std::string(ROM_DIR) + "/" + *found;
    const auto info = links_.files.info(path);
    // A file of unsuitable size is passed over, and the next accepted name gets its turn.
    if (info && info->size >= int64_t(SMALLEST_ROM) && info->size <= int64_t(budget::IMAGE)) return path;
  }
  return {};
}

void WatchTranslate::removeRom(const std::string& path) {
  const bool removed = links_.files.remove(path);
  // The result is not looked at, since usually there is no such file.
  links_.files.remove(path + ".part");  // left by a transfer that broke off
  std::cout << "[watch-lang] " << (removed ? "removed " + path + " (cache built)" : "could not remove " + path) << std::endl;
}

Result<WatchTranslate::Translation> WatchTranslate::build(const Language& language, const std::string& path, std::string_view recipe,
                                                          const std::string& stamp) {
  drawPreparing();
  const double since = links_.clock.now();
  Decoded decoded;
  {
    // The image is held only within this block, so its memory is free again before the cache text
    // is put together.
    const auto rom = links_.files.read(path);
    if (!rom || rom->size() < SMALLEST_ROM) return fail("cannot read " + path);
    const import::Manifest* manifest = links_.manifests.find(EDITION);
    const Value expected = manifest ? manifest->root["codes"]["languages"][language.code] : Value();
    // A GBA image has its game code in the four bytes at 0xAC. If the manifest names no code for
    // the language, the comparison fails as well. On failure the image stays where it is.
    if (const std::string code = rom->substr(0xAC, 4); !(expected == code))
      return fail(said("%s is %s, not %s", path, code, expected.text("known to this version")));
    decoded = decodeTexts(*rom, parseRecipe(recipe));
  }
  const std::string folder = std::string(CACHE_DIR) + "/" + std::string(language.code);
  const Value stats = table({{"ok", decoded.ok}, {"bad", decoded.bad}, {"unknownName", decoded.unknownName}});
  links_.files.createFolder(folder);
  const auto written = links_.files.write(
      folder + "/text.tdat", cacheText(*decoded.entries, table({{"stamp", stamp}, {"lang", language.code}, {"stats", stats}})));
  log(said("%s: built from %s in %.1fs: %d texts, %d rejected, font %s", language.code, path, links_.clock.now() - since, decoded.ok,
           decoded.bad, "US"));
  // Removes the image only once its texts are in the cache; otherwise they could not be had again.
  if (written)
    removeRom(path);
  else  // the image stays, to be read again at the next start
    log("language " + std::string(language.code) + ": cache not written: " + written.error());
  // Handed over even if the cache could not be written, so this run is translated in any case.
  return Translation{std::string(language.code), decoded.entries};
}

bool WatchTranslate::start(std::string_view edition) {
  active.reset();
  // An empty edition is let through; one other than EDITION has no translation.
  if (!edition.empty() && edition != EDITION) return false;
  const std::string lang(text_.lang);
  if (lang == "en") {
    log("language en: original text");
    return false;
  }
  const auto language = std::find_if(LANGUAGES.begin(), LANGUAGES.end(), [&](const Language& l) { return l.code == lang; });
  if (language == LANGUAGES.end()) {
    log("language " + lang + ": no recipe yet, English text");
    return false;
  }
  const std::string recipePath = std::string(RECIPE_DIR) + "/" + language->recipe;
  const auto recipe = links_.files.read(recipePath);
  if (!recipe) {
    log("language " + lang + ": " + recipePath + " missing");
    return false;
  }

  // Ties the cache to the length of the recipe: a recipe of 5321 bytes for French gives
  // "1:fr:5321", and one of another length makes load() reject the old cache.
  const std::string stamp = "1:" + lang + ":" + std::to_string(recipe->size());
  const std::string path = findRom(*language);
  if (!path.empty()) {
    // An image goes before the cache, so a newly supplied one replaces older texts. Exceptions and
    // ordinary errors both end in the log below.
    if (auto built = guard([&] { return build(*language, path, *recipe, stamp); })) {
      active = std::move(*built);
      return true;
    } else {
      log("language " + lang + " failed: " + built.error());
    }
  }
  // Also reached after a failed build, when an earlier cache may still serve. The messages below
  // are for the case without an image, since a failed build has already been logged.
  active = load(lang, stamp);
  if (active && path.empty()) log(said("%s: %d texts from cache", lang, int(active->entries->size())));
  if (!active && path.empty()) log(said("language %s: no cache and no ROM in %s/ (%s), English text", lang, ROM_DIR, language->roms[0]));
  return active.has_value();
}

// --- into the game

// The placeholders of a text: "player:", "strvar:2" …
static std::set<std::string> slotsOf(const Value& text) {
  static constexpr std::string_view KINDS[] = {"player", "rival", "strvar", "ph", "bph", "dynamic"};
  std::set<std::string> slots;
  for (const auto& [place, segment] : *text.table()) {
    const std::string_view kind = segment["t"].text();
    if (std::find(std::begin(KINDS), std::end(KINDS), kind) == std::end(KINDS)) continue;
    // A placeholder is told apart by its number, or by its code if it has none; with neither, the
    // kind alone remains, as in "player:".
    const Value which = segment["n"].isNone() ? segment["code"] : segment["n"];
    slots.insert(std::string(kind) + ":" + (which.isNone() ? "" : toText(which)));
  }
  return slots;
}

// Whether a translation asks only for placeholders that the English text has: the game fills in no others.
static bool canStandFor(const Value& translated, const Value& english) {
  // Without an English text to compare with, any translated table is accepted. slotsOf() needs
  // tables, so this test must come first.
  if (!english.isTable() || !translated.isTable()) return translated.isTable();
  const std::set<std::string> filled = slotsOf(english), asked = slotsOf(translated);
  // Leaving placeholders out is allowed, adding some is not: if English has player: and strvar:1,
  // a text with just player: passes and one with strvar:2 does not. includes() needs sorted input,
  // which the sets provide.
  return std::includes(filled.begin(), filled.end(), asked.begin(), asked.end());
}

void WatchTranslate::patchBundle(Table& bundle) {
  // The mark _watchLang keeps a bundle from being patched twice with the same language.
  if (!active || !bundle.get("text").isTable() || bundle.get("_watchLang") == active->lang) return;
  Table& texts = *bundle.get("text").table();
  int swapped = 0, kept = 0;
  for (const auto& [place, entry] : *active->entries) {
    // The text is looked up by name first, then by key.
    const Value name = entry[1], key = entry[2], english = texts.has(name) ? texts.get(name) : texts.get(key);
    if (!canStandFor(entry[3], english)) {
      ++kept;
      continue;
    }
    texts.set(name, entry[3]);
    // The name is set in any case, the key only where the bundle already has it, so that both ways
    // of looking up a text give the translation.
    if (texts.has(key)) texts.set(key, entry[3]);
    ++swapped;
  }
  bundle.set("_watchLang", std::string_view(active->lang));
  log(said("%s: %d texts translated (%d kept in English: placeholders differ)", active->lang, swapped, kept));
}

// Drawn before an image is read, since that holds up everything else.
void WatchTranslate::drawPreparing() {
  host::Graphics* graphics = links_.graphics;
  if (!graphics || !graphics->active()) return;
  host::Graphics& g = *graphics;
  const auto [x, y, r] = watch_.face();
  {
    const host::SavedAll saved(g);
    g.clear({0, 0, 0, 1});
    // Whole multiples of 22 px keep the pixel font crisp: a radius of 200 at density 2 gives 400 /
    // 170, rounded to 2, thus 44 px.
    const Ref<host::Font> font = text_.font(22 * std::max(1.0, std::floor(r * watch_.density() / 170 + 0.5)));
    const std::string_view text = text_.t("preparingLang");
    const float width = 1.45f * r, lines = float(font->wrap(text, width).size()), thick = std::max(4.f, 0.05f * r);
    g.setFont(font);
    g.setColor({});
    // The number of wrapped lines is needed to centre the block vertically.
    g.printf(text, x - width / 2, std::floor(y - lines * font->height() / 2), width, host::Align::Center);
    g.setColor({0.95f, 0.35f, 0.2f, 1});
    g.setLineWidth(thick);
    g.ellipse(false, x, y, r - thick, r - thick, 64);
  }
  // Shown at once, because build() goes on to read the image before returning.
  g.present();
}

}  // namespace touch
