/*
 * Builds a game image as one string of bytes, together with a JSON manifest that says where each
 * thing lies in it and how to read it. The methods that add something encode it, let put lay the
 * bytes down and let row note the place; ids are turned into numbers through the lists, which must
 * therefore be set before the records that use them. finish pads and hashes the image, writes the
 * manifest and gives the image away, so it comes last. Apart from that, page breaks prose into
 * lines and pages with the control codes that texts can store.
 */
#include "practice/cartridge.hpp"

#include <map>
#include <span>
#include <stdexcept>

#include "base/digests.hpp"
#include "base/json.hpp"
#include "base/save_serializer.hpp"

namespace practice {

static constexpr int PLAYER = 2, RIVAL = 3;  // bytes that stand for the names

// Gives the sign at the start of the text and its code. Names in braces and LETTERS are tried
// before plain ASCII, and within LETTERS the first match wins, so a longer sign must stand before
// one it begins with. The text must not be empty. A 0 is refused because it ends a text in the
// image.
static std::pair<std::string_view, int> letterAt(std::string_view text) {
  if (text.starts_with("{PLAYER}")) return {"{PLAYER}", PLAYER};
  if (text.starts_with("{RIVAL}")) return {"{RIVAL}", RIVAL};
  for (const FontCode& letter : LETTERS)
    if (text.starts_with(letter.text)) return {letter.text, letter.code};
  if (static_cast<unsigned char>(text[0]) >= 0x7F || text[0] == 0) throw std::runtime_error("no letter for: " + std::string(text));
  return {text.substr(0, 1), text[0]};
}

// The way back from code to sign, for the manifest. It has to cover what letterAt can give, or a
// text could be stored that cannot be read again.
static Value characters() {
  auto chars = table({{std::to_string(PLAYER), "{PLAYER}"}, {std::to_string(RIVAL), "{RIVAL}"}});
  for (int code : {1, 10, 11, 12}) chars->set(Value(std::to_string(code)), std::string(1, char(code)));  // pause, line, scroll, page
  for (int code = 0x20; code < 0x7F; ++code) chars->set(Value(std::to_string(code)), std::string(1, char(code)));
  for (const FontCode& letter : LETTERS) chars->set(Value(std::to_string(letter.code)), letter.text);
  return chars;
}

static std::string tileBytes(const Picture& picture) {
  std::string bytes;
  for (int top = 0; top < picture.height; top += 8) {
    for (int left = 0; left < picture.width; left += 8) {
      for (int y = top; y < top + 8; ++y) {
        // Each line of a tile becomes two bytes, first the low bits of its shades, then the high
        // ones, with the leftmost pixel in the top bit. Shades 3 0 0 0 0 0 0 1 give 0x81 and 0x80.
        // This holds for shades 0 to 3 and sides that are multiples of 8.
        int low = 0, high = 0;
        for (int x = left; x < left + 8; ++x) {
          low = low << 1 | (picture.at(x, y) & 1);
          high = high << 1 | picture.at(x, y) >> 1;
        }
        bytes += char(low);
        bytes += char(high);
      }
    }
  }
  return bytes;
}

Cartridge::Cartridge(std::string_view edition, int content) : edition_(edition) {
  image_ = "TARNWICK PRACTICE\n" + edition_ + "\n" + std::to_string(content) + "\n";
  // The head is 256 bytes whatever the name, filled up with zeros, so the first block lies at 256.
  image_.resize(256);
}

// Rounds the end of the image up to a multiple of 16, so 257 becomes 272, and returns where the
// bytes start. With `inOneBank`, a block that would reach the next bank is moved to its start,
// even if it would only end right on the border. Bytes longer than a bank would still cross, which
// is why such callers check the size first.
size_t Cartridge::put(std::string_view bytes, bool inOneBank) {
  image_.resize((image_.size() + 15) / 16 * 16);
  if (inOneBank && image_.size() / BANK != (image_.size() + bytes.size()) / BANK) image_.resize((image_.size() / BANK + 1) * BANK);
  size_t at = image_.size();
  image_ += bytes;
  return at;
}

// A file without a slash is taken for generated data and gets its folder and ending. Options that
// are an empty text are left out of the row, so callers can pass `keys` or `into` without a check;
// an empty Value is not dropped by this.
Table& Cartridge::row(std::string_view file, std::string_view read, Options options) {
  bool path = file.find('/') != std::string_view::npos;
  auto row = table({{"file", path ? std::string(file) : "data/generated/" + std::string(file) + ".tdat"}, {"read", read}});
  for (const auto& [key, value] : options)
    if (!(value == "")) row->set(key, value);
  tables_->append(row);
  return *row;
}

void Cartridge::list(std::string_view name, std::vector<Value> values) { lists_[std::string(name)] = std::move(values); }

// The number is the place in the list, counted from 0, so a change in the order of a list changes
// the bytes of the records made from it. The list itself must have been set before.
int Cartridge::number(std::string_view list, std::string_view id) const {
  const auto& values = lists_.find(list)->second;
  auto found = std::find(values.begin(), values.end(), id);
  if (found == values.end()) throw std::runtime_error("no " + std::string(list) + " called " + std::string(id));
  return int(found - values.begin());
}

// Removes the indentation, a third of the manifest, which nobody reads there. Line ends inside of texts have a "\" in front.
static std::string dense(std::string_view text) {
  std::string all;
  for (size_t i = 0; i < text.size(); ++i) {
    all += text[i];
    // Jumps to the last blank of the indentation, and ++i then moves past it: in "{\n    a" the
    // line end is at 1, i becomes 5 and goes on at 6. If nothing but blanks is left, npos - 1 is
    // raised to npos, which ends the loop.
    if (text[i] == '\n' && i > 0 && text[i - 1] != '\\') i = text.find_first_not_of(' ', i + 1) - 1;
  }
  return all;
}

// `adapt`, if set, is called before the value is encoded. The text is made dense before it is
// stored, so that `size` is the length of what lies in the image.
void Cartridge::data(std::string_view file, const Value& value, std::string_view into) {
  if (adapt) adapt(file, value);
  auto text = base::SaveSerializer::encode(value);
  if (!text) throw std::runtime_error(std::string(file) + ": " + text.error());
  *text = dense(*text);
  row(file, "data", {{"at", put(*text)}, {"size", text->size()}, {"into", into}});
}

void Cartridge::value(std::string_view file, const Value& value) { row(file, "value", {{"value", value}}); }

void Cartridge::bytes(std::string_view path, std::string_view bytes, std::optional<size_t> at) {
  // A wanted place beyond the end is reached by padding; one before the end throws. It should be a
  // multiple of 16, since put rounds up and would otherwise lay the bytes further on.
  if (at && *at >= image_.size()) image_.resize(*at);
  if (at && *at != image_.size()) throw std::runtime_error("that place is taken");
  row(path, "bytes", {{"at", put(bytes)}, {"size", bytes.size()}});
}

static int sizeOf(std::string_view type) { return type == "u16" ? 2 : 1; }

// Fields and record go together by position. Numbers are written low byte first, and what is left
// after the last byte must be 0: 300 fits a u16 as 44, 1, but in one byte it leaves 1 and throws.
// A negative number stays negative when shifted, so it throws as well.
std::string Cartridge::packed(const std::vector<Field>& fields, const Record& record) const {
  std::string bytes;
  for (size_t i = 0; i < fields.size(); ++i) {
    const Value& value = record.at(i);
    int n = value.isText() ? number(fields[i].list, value.text()) : value.whole();
    for (int byte = 0; byte < sizeOf(fields[i].type); ++byte, n >>= 8) bytes += char(n & 255);
    if (n != 0) throw std::runtime_error(std::string(fields[i].name) + ": too large");
  }
  return bytes;
}

// Offsets add up the sizes of the fields before, so a one-byte, a u16 and another one-byte field
// lie at 0, 1 and 3. Both this and packed go by sizeOf and must keep doing so, or the manifest
// would point at the wrong bytes.
static Value described(const std::vector<Cartridge::Field>& fields) {
  auto rows = list();
  int offset = 0;
  for (const auto& field : fields) {
    auto row = list({field.name, offset, field.type});
    if (!field.list.empty()) row->append(field.list);
    rows->append(row);
    offset += sizeOf(field.type);
  }
  return rows;
}

// `rows` must not be empty, as the size of one record is found by dividing by their number.
void Cartridge::records(std::string_view file, std::string_view keys, std::string_view into, const std::vector<Field>& fields,
                        const std::vector<Record>& rows) {
  std::string bytes;
  for (const Record& record : rows) bytes += packed(fields, record);
  row(file, "records",
      {{"at", put(bytes)}, {"keys", keys}, {"into", into}, {"size", bytes.size() / rows.size()}, {"fields", described(fields)}});
}

// Lists of different lengths, each closed by a 0 byte, with a table of pointers to their starts. A
// record that begins with a 0 byte would look like the end of its list. The bytes go into the
// image before the pointers, which need to know where they landed.
void Cartridge::recordLists(std::string_view file, std::string_view keys, std::string_view into, const std::vector<Field>& fields,
                            const std::vector<std::vector<Record>>& rows) {
  std::string bytes;
  std::vector<size_t> starts;
  size_t size = 0;
  for (const Field& field : fields) size += size_t(sizeOf(field.type));
  for (const auto& records : rows) {
    starts.push_back(bytes.size());
    for (const Record& record : records) bytes += packed(fields, record);
    bytes += '\0';
  }
  if (bytes.size() > BANK) throw std::runtime_error(std::string(file) + ": too much for one bank");
  size_t at = put(bytes, true), bank = at / BANK;
  std::string pointers;
  for (size_t start : starts) {
    // A pointer holds an address, not a place in the image: the offset within the bank, plus BANK
    // for banks other than 0. A list at 3 * BANK + 42 gets BANK + 42. The bank is noted once in
    // the row, so the lists must all lie in the same one.
    size_t address = (at + start) % BANK + (bank ? BANK : 0);
    pointers += char(address & 255);
    pointers += char(address >> 8);
  }
  row(file, "records",
      {{"at", put(pointers)},
       {"pointers", "near"},
       {"bank", bank},
       {"stop", 0},
       {"keys", keys},
       {"into", into},
       {"size", size},
       {"fields", described(fields)}});
}

// Each line ends with a 0 byte, so an empty line is a single 0 and still counts as an entry. A
// sign that letterAt does not know throws.
void Cartridge::texts(std::string_view file, std::string_view keys, std::string_view into, const std::vector<std::string>& lines) {
  std::string bytes;
  for (std::string_view line : lines) {
    while (!line.empty()) {
      auto [letter, code] = letterAt(line);
      bytes += char(code);
      line.remove_prefix(letter.size());
    }
    bytes += '\0';
  }
  row(file, "texts", {{"at", put(bytes)}, {"keys", keys}, {"into", into}, {"chars", "letters"}, {"end", 0}});
}

void Cartridge::code(std::string_view file, std::string_view into, const Value& ops, const Value& ends, Code code) {
  if (code.bytes.size() > BANK) throw std::runtime_error(std::string(file) + ": too much code for one bank");
  size_t at = put(code.bytes, true);
  auto address = [&](size_t offset) { return (at + offset) % BANK + (at / BANK ? BANK : 0); };
  // `pointers` are the places in the code where two bytes, low one first, hold an offset from its
  // start; these become addresses now that `at` is known. The offset is read from code.bytes, not
  // from the image, so a place that is listed twice still comes out right.
  for (size_t pointer : code.pointers) {
    size_t target = address(uint8_t(code.bytes[pointer]) | size_t(uint8_t(code.bytes[pointer + 1])) << 8);
    image_[at + pointer] = char(target & 255);
    image_[at + pointer + 1] = char(target >> 8);
  }
  auto keys = table();
  // The starts go into the manifest as places in the whole image, unlike the addresses written
  // above.
  for (const auto& [key, offset] : code.starts) keys->set(std::string_view(key), at + offset);
  row(file, "code", {{"into", into}, {"ops", ops}, {"ends", ends}, {"keys", keys}});
}

// Writes exactly `count` colours, low byte first: missing ones become 0 and further ones are
// ignored.
static std::string bytesOf(std::span<const uint16_t> colours, size_t count) {
  std::string bytes;
  for (size_t i = 0; i < count; ++i) {
    const int colour = i < colours.size() ? colours[i] : 0;
    bytes += char(colour & 255);
    bytes += char(colour >> 8);
  }
  return bytes;
}

void Cartridge::picture(std::string_view path, const Picture& picture, Clear clear, std::span<const uint16_t> colours) {
  // An empty picture has sides of 0 and would pass as a multiple of 8, hence the look at the
  // shades.
  if (picture.width % 8 || picture.height % 8 || picture.shades.empty())
    throw std::runtime_error(std::string(path) + ": sides must be multiples of 8");
  Value see = clear == Clear::Edge ? Value("edge") : clear == Clear::Everywhere ? Value(true) : Value();
  row("assets/generated/" + std::string(path) + ".png", "tiles",
      {{"at", put(tileBytes(picture))},
       {"count", picture.width * picture.height / 64},
       {"columns", picture.width / 8},
       {"clear", see},
       {"colours", colours.empty() ? Value() : Value(put(bytesOf(colours, 4)))}});
}

void Cartridge::sheet(std::string_view path, const Picture& picture, const std::vector<uint16_t>& colours) {
  if (picture.width % 8 || picture.height % 8 || picture.shades.empty())
    throw std::runtime_error(std::string(path) + ": sides must be multiples of 8");
  std::string bytes;
  for (int top = 0; top < picture.height; top += 8)
    for (int left = 0; left < picture.width; left += 8)
      for (int i = 0; i < 64; i += 2) bytes += char(picture.at(left + i % 8, top + i / 8) | picture.at(left + i % 8 + 1, top + i / 8) << 4);
  row(path, "tiles",
      {{"at", put(bytes)},
       {"count", picture.width * picture.height / 64},
       {"columns", picture.width / 8},
       {"bits", 4},
       {"clear", true},
       {"colours", put(bytesOf(colours, 16))}});
}

void Cartridge::constant(std::string_view kind, std::string_view name, const Value& number) { constants_->child(kind).set(name, number); }

static std::string json(const Value& value) {
  auto text = value.isNone() ? std::string("null") : base::Json::encode(value);
  if (!text) throw std::runtime_error(text.error());
  return *text;
}

// The image grows to BANK times a power of two before it is hashed, so size and sha1 in the
// manifest are those of the image handed out. Afterwards image_ has been moved away, and the
// cartridge cannot be used for another image.
PracticeImage Cartridge::finish(std::string_view label) {
  size_t size = BANK;
  while (size < image_.size()) size *= 2;
  image_.resize(size);
  auto revision = table({{"label", label}, {"sha1", base::sha1(image_)}, {"size", image_.size()}, {"at", table()}});
  std::string lists;
  for (const auto& [name, values] : lists_) {
    lists += (lists.empty() ? "" : ",\n") + json(name) + ":[";
    for (const Value& value : values) lists += (&value == &values[0] ? "" : ",") + json(value);
    lists += ']';
  }
  // The importer wants the rows of a file together: they follow its first one.
  std::vector<std::pair<std::string_view, std::vector<Value>>> files;
  for (const auto& [place, row] : *tables_) {
    // Files keep the order in which they first appeared: rows for a, b, a are written as a, a, b.
    auto file = std::ranges::find(files, row["file"].text(), &decltype(files)::value_type::first);
    (file == files.end() ? files.emplace_back(row["file"].text(), std::vector<Value>()) : *file).second.push_back(row);
  }
  std::string tables;
  for (const auto& [file, rows] : files)
    for (const Value& row : rows) tables += (tables.empty() ? "" : ",\n") + json(row);
  std::string manifest = "{\"format\":1,\"edition\":" + json(edition_) + ",\n\"revisions\":" + json(base::list({revision})) +
                         ",\n\"lists\":{\n" + lists + "},\n\"chars\":{\"letters\":" + json(characters()) + "},\n\"tables\":[\n" + tables +
                         "],\n\"constants\":" + (constants_->size() ? json(constants_) : "{}") + ",\"codes\":" + json(codes()) + "}\n";
  return {std::move(image_), std::move(manifest)};
}

std::string lower(std::string_view id) {
  std::string out(id);
  for (char& letter : out) letter = char(std::tolower(letter));
  return out;
}

// Blanks and line ends around a part are cut off and parts with nothing else in them are dropped,
// so "a | | b" gives "a" and "b".
std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  while (!text.empty()) {
    std::string_view part = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(text.size(), part.size() + 1));
    size_t from = part.find_first_not_of(" \n");
    if (from != std::string_view::npos) parts.emplace_back(part.substr(from, part.find_last_not_of(" \n") + 1 - from));
  }
  return parts;
}

// Counts cells on the screen, not bytes. A name in braces gets a fixed allowance, since its text
// is filled in later: "{PLAYER}!" counts 7 + 1. A brace that is not closed is counted letter by
// letter.
static size_t lengthOf(std::string_view word) {
  size_t length = 0;
  while (!word.empty()) {
    size_t end = word.find('}');
    if (word[0] == '{' && end != std::string_view::npos) {
      length += word.starts_with("{RAM") ? 10 : word.starts_with("{NUM") ? 4 : 7;
      word.remove_prefix(end + 1);
    } else {
      ++length;
      word.remove_prefix(letterAt(word).first.size());
    }
  }
  return length;
}

namespace {

constexpr size_t WIDTH = 18;
constexpr int NEVER = 1 << 20, PRESS = 300;  // what a button costs the reader, in ragged lines

struct Word {
  std::string_view text;
  size_t length;
  bool last;  // must be the last of its line
};
struct Layout {
  int cost = NEVER;
  std::string text = {};
};

// Lays out the text from this word on as a person would break it: few presses, even lines, and rather a break after a full stop than one
// before the last word.
Layout layOut(std::span<const Word> words, int row, PageKind kind, std::map<std::pair<size_t, int>, Layout>& known) {
  if (words.empty()) return {0};
  if (auto found = known.find({words.size(), row}); found != known.end()) return found->second;
  Layout best;
  std::string line;
  size_t used = 0;
  for (size_t i = 0; i < words.size(); ++i) {
    const Word& word = words[i];
    used += word.length + (i > 0);
    if (used > WIDTH - (kind != PageKind::Book && row > 0)) break;  // the arrow takes the lower line's last cell
    line += (i > 0 ? " " : "") + std::string(word.text);
    int blank = int(WIDTH - used);
    // A closing quote is skipped to find the sign before it; for a word of nothing but quotes, the
    // last one is used.
    char end = word.text[std::min(word.text.find_last_not_of('"'), word.text.size() - 1)];
    bool stop = std::string_view(".!?").find(end) != std::string_view::npos && !word.text.ends_with("...");
    // With 6 blank cells the square is 36, which costs 18 after an ordinary word, 9 after a comma
    // or a forced end, and 4 after a full stop. Three dots do not count as a stop.
    int cost = blank * blank / (word.last || end == ',' ? 4 : stop ? 8 : 2);
    std::span<const Word> rest = words.subspan(i + 1);
    auto go = [&](std::string_view way, int next, int price) {
      Layout onward = layOut(rest, next, kind, known);
      // Only a strictly lower cost replaces the best, so the way tried first wins a tie. If the
      // rest cannot be laid out, its cost is NEVER and cannot win, which is how a word that is too
      // long is passed up to page.
      if (cost + price + onward.cost < best.cost) best = {cost + price + onward.cost, line + std::string(way) + onward.text};
    };
    if (rest.empty())
      go("", 0, 0);
    else if (kind == PageKind::Book)
      go(row == 2 ? "\f" : "\n", (row + 1) % 3, row == 2 ? PRESS : 0);
    else
      go(row == 0 ? "\n" : "\v", 1, row == 0 ? 0 : PRESS);
    if (!rest.empty() && row > 0 && stop && kind == PageKind::Box) go("\f", 0, PRESS);
    if (word.last) break;
  }
  return known[{words.size(), row}] = best;
}

}  // namespace

// "|" starts a new page and "/" ends the line after the word before it. Each part is laid out by
// itself with a fresh `known`. The words are views into `part`, which has to live until layOut is
// done.
std::string page(std::string_view prose, PageKind kind) {
  std::string out;
  for (const std::string& part : split(prose, '|')) {
    std::vector<Word> words;
    for (std::string_view rest = part; !rest.empty();) {
      std::string_view text = rest.substr(0, rest.find_first_of(" \n/"));
      rest.remove_prefix(text.size());
      if (!text.empty()) words.push_back({text, lengthOf(text), false});
      if (rest.starts_with('/') && !words.empty()) words.back().last = true;
      if (!rest.empty()) rest.remove_prefix(1);
    }
    if (!words.empty()) words.back().last = true;
    std::map<std::pair<size_t, int>, Layout> known;
    Layout made = layOut(words, 0, kind, known);
    if (made.cost >= NEVER) throw std::runtime_error("too long for a line: " + part);
    out += (out.empty() ? "" : "\f") + made.text;
  }
  // A leading "/" has no word to mark and split trims a blank at the end, so both are put back
  // here: "/Hi. " becomes a line end, "Hi." and a blank.
  return (prose.starts_with('/') ? "\n" : "") + out + (prose.ends_with(' ') ? " " : "");
}

}  // namespace practice
