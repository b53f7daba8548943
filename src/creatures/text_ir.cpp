/*
 * Translates between one-byte letter codes and UTF-8, for names and for longer texts. Names go
 * straight through a character map chosen by language. Texts are decoded into a list of segments,
 * where runs of letters lie between line breaks, placeholders and control codes; render() joins
 * the segments into a string with the caller's fillings, and plain() does the same with visible
 * markers. The maps are built at compile time from RUNS.
 */
#include "creatures/text_ir.hpp"

#include "base/format.hpp"

namespace creatures {

// --- letters

namespace {

struct Run {
  uint8_t first;
  std::string_view letters;
};
// Codes in the gaps keep an empty entry, by which the lookups recognise an unknown code.
constexpr Run RUNS[] = {{0x00, " "},
                        {0x01, "ÀÁÂÇÈÉÊËÌ"},
                        {0x0B, "ÎÏÒÓÔŒ"},
                        {0x12, "ÙÚÛÑßà"},
                        {0x19, "çèéêëì"},
                        {0x20, "îïòóôœùúûñºª"},
                        {0x5A, "Í"},
                        {0x68, "â"},
                        {0x6F, "í"},
                        {0xA1, "0123456789!?.-·…“”‘’♂♀"},
                        {0xB8, ","},
                        {0xBA, "/"},
                        {0xBB, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
                        {0xF0, ":ÄÖÜäöü"}};

// The lead byte of a UTF-8 letter tells its length; a byte from the middle of one would give a
// wrong answer.
constexpr size_t sizeOf(char lead) { return uint8_t(lead) < 0x80 ? 1 : uint8_t(lead) < 0xE0 ? 2 : uint8_t(lead) < 0xF0 ? 3 : 4; }

using Charmap = std::array<std::string_view, 256>;
constexpr void fill(Charmap& all, const Run& run) {
  uint8_t code = run.first;
  for (std::string_view left = run.letters; !left.empty(); ++code) {
    all[code] = left.substr(0, sizeOf(left[0]));
    left.remove_prefix(all[code].size());
  }
}

constexpr Charmap CHARMAP = [] {
  Charmap all{};
  for (const Run& run : RUNS) fill(all, run);
  return all;
}();

// Kana first; digits, marks and Latin letters stand where they always do.
constexpr Charmap JAPANESE_CHARMAP = [] {
  Charmap all = CHARMAP;
  // Code 0 stays a space, while the accented letters up to 0xA0 make way for kana.
  for (int code = 0x01; code <= 0xA0; ++code) all[size_t(code)] = {};
  fill(all, {0x01,
             "あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをん"
             "ぁぃぅぇぉゃゅょがぎぐげござじずぜぞだぢづでどばびぶべぼぱぴぷぺぽっ"});
  fill(all, {0x51,
             "アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲン"
             "ァィゥェォャュョガギグゲゴザジズゼゾダヂヅデドバビブベボパピプペポッ"});
  // Takes the place of the hyphen.
  fill(all, {0xAE, "ー"});
  return all;
}();
// Each kana list has 80 letters; one too many or too few would shift those behind it, and this
// line would not compile.
static_assert(JAPANESE_CHARMAP[0x50] == "っ" && JAPANESE_CHARMAP[0xA0] == "ッ" && JAPANESE_CHARMAP[0x8B] == "ゴ");

const Charmap& charmapOf(int language) { return language == TextIr::JAPANESE ? JAPANESE_CHARMAP : CHARMAP; }

enum Control : uint8_t {
  DYNAMIC = 0xF7,
  KEYPAD = 0xF8,
  SYMBOL = 0xF9,
  SCROLL = 0xFA,
  PAGE = 0xFB,
  EXTENDED = 0xFC,
  SLOT = 0xFD,
  LINE = 0xFE
};

Value segment(std::string_view kind) { return table({{"t", kind}}); }
Value numbered(std::string_view kind, int n) { return table({{"t", kind}, {"n", n}}); }

constexpr int PLAYER = 1, FIRST_VAR = 2, VARS = 3, RIVAL = 6;

Value slot(int n, bool battle) {
  if (battle) return table({{"t", "bph"}, {"code", n}});
  if (n == PLAYER) return segment("player");
  if (n == RIVAL) return segment("rival");
  // 2, 3 and 4 become string variables 1, 2 and 3; a number without a meaning here, such as 5, is
  // passed on as it is.
  if (n >= FIRST_VAR && n < FIRST_VAR + VARS) return numbered("strvar", n - FIRST_VAR + 1);
  return numbered("ph", n);
}

}  // namespace

std::string_view TextIr::letter(uint8_t code) { return CHARMAP[code]; }

std::string_view TextIr::ligature(uint8_t code) {
  switch (code) {
    case 0x34:
      return "Lv";
    case 0x53:
      return "KV";
    case 0x54:
      return "VT";
    default:
      return {};
  }
}

std::string TextIr::encodeName(std::string_view name, size_t width, uint8_t fill, int language) {
  const Charmap& letters = charmapOf(language);
  std::string bytes;
  // The width counts codes, not UTF-8 bytes, so a longer name is cut between letters.
  while (!name.empty() && bytes.size() < width) {
    const std::string_view next = name.substr(0, sizeOf(name[0]));
    const auto found = std::ranges::find(letters, next);
    // A letter that the map lacks becomes code 0, the space.
    bytes += found == letters.end() ? '\0' : char(found - letters.begin());
    name.remove_prefix(next.size());
  }
  // With another fill a short name needs an END of its own; one that takes up the whole width has
  // none.
  if (bytes.size() < width && fill != END) bytes += char(END);
  bytes.resize(width, char(fill));
  return bytes;
}

std::string TextIr::name(std::string_view bytes, int language) {
  std::string name;
  // Without an END all bytes are read. An unknown code becomes a question mark, which does not
  // encode back to the same byte; for such names BoxDez keeps the raw bytes.
  for (char byte : bytes.substr(0, bytes.find(char(END)))) {
    const std::string_view letter = charmapOf(language)[uint8_t(byte)];
    name += letter.empty() ? "?" : letter;
  }
  return name;
}

int TextIr::extArgs(uint8_t control) {
  static constexpr uint8_t BYTES[] = {0, 1, 1, 1, 3, 1, 1, 0, 1, 0, 0, 2, 1, 1, 1, 0, 2, 1, 1, 1, 1, 0, 0, 0, 0};
  // Codes beyond the table count as having no arguments.
  return control < std::size(BYTES) ? BYTES[control] : 0;
}

const TextIr::Dialect& TextIr::dialect(std::string_view name) {
  static const Dialect KESTMAR{DEFAULT_DIALECT, {}}, DUNMERE{"dunmere", {}}, DUNLOW{"dunlow", {}};
  // An unknown name gets the default dialect. The three are static, so the reference stays valid
  // after the call.
  return name == DUNMERE.name ? DUNMERE : name == DUNLOW.name ? DUNLOW : KESTMAR;
}

// --- from bytes

Ref<Table> TextIr::decode(std::string_view bytes, const Reading& reading) {
  const Letters& extra = dialect(reading.dialect).CHARMAP_EXTRA;
  auto made = list();
  std::string text;
  // Closes the pending run of letters before the next segment, which keeps the text in order; an
  // empty value only closes the run.
  auto add = [&](const Value& next) {
    if (!text.empty()) made->append(table({{"t", "text"}, {"s", text}}));
    text.clear();
    if (!next.isNone()) made->append(next);
  };
  auto letterOf = [&](uint8_t code) {
    // The dialect's own letters win over the lent ones, and both over the common map; ligatures
    // come last, for codes that the map leaves empty.
    for (const Letters* own : {&extra, reading.lent})
      if (own)
        if (const auto found = own->find(code); found != own->end()) return found->second;
    return letter(code).empty() ? ligature(code) : letter(code);
  };
  size_t at = 0;
  // Beyond the last byte it gives END, so a text that breaks off, even after a code that wants an
  // argument, still ends the loop.
  auto next = [&] { return at < bytes.size() ? uint8_t(bytes[at++]) : END; };
  for (uint8_t code = next(); code != END; code = next()) {
    switch (code) {
      case LINE:
        add(segment("line"));
        break;
      case SCROLL:
        add(segment("scroll"));
        break;
      case PAGE:
        add(segment("page"));
        break;
      case SLOT:
        add(slot(next(), reading.battle));
        break;
      case DYNAMIC:
        add(numbered("dynamic", next()));
        break;
      case KEYPAD:
        // The argument must be consumed, or it would be read as a letter; no segment is made of
        // it.
        next();
        break;
      case SYMBOL:
        text += *format("{EMOJI_%d}", next());  // fonts have signs of that name
        break;
      case EXTENDED: {
        const uint8_t control = next();
        add(table({{"t", "ctrl"}, {"code", control}}));
        // The arguments are skipped, not kept: the segment has the control code alone.
        at = std::min(bytes.size(), at + size_t(extArgs(control)));
        break;
      }
      default:
        text += letterOf(code);
    }
  }
  // Letters after the last code are still pending when the loop ends.
  add({});
  return made;
}

// --- to letters

Result<std::string> TextIr::render(const Value& segments, const Filling& filling) {
  if (!segments.isTable()) return std::string(segments.text());
  std::string made;
  for (const auto& [place, part] : *segments.table()) {
    const std::string_view kind = part["t"].text();
    const int n = part["n"].whole();
    if (kind == "text") made += part["s"].text();
    if (kind == "line" || kind == "scroll") made += '\n';
    if (kind == "page") made += '\f';
    if (kind == "player") made += filling.playerName;
    if (kind == "rival") made += filling.rivalName;
    if (kind == "strvar" && n >= 1 && n <= VARS) made += filling.stringVars[size_t(n) - 1];
    if (kind != "bph") continue;
    const int code = part["code"].whole();
    const auto known = filling.battle ? filling.battle(code) : std::nullopt;
    // One unfilled battle placeholder fails the whole text, while kinds without a rule above, such
    // as dynamic or ctrl, add nothing.
    if (!known) return fail("nobody fills " + placeholderName(code));
    made += *known;
  }
  return made;
}

std::string TextIr::plain(const Value& segments) {
  // The battle filler answers for each code, so the one failure in render() cannot occur here.
  return render(segments, {.playerName = "{PLAYER}",
                           .rivalName = "{RIVAL}",
                           .stringVars = {"{STRVAR1}", "{STRVAR2}", "{STRVAR3}"},
                           .battle = [](int code) { return "{" + placeholderName(code) + "}"; }})
      .value_or("");
}

// At least two hex digits: code 5 gives B_05, code 26 gives B_1A.
std::string TextIr::placeholderName(int code) { return *format("B_%02X", code); }

}  // namespace creatures
