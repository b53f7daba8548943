/*
 * Turns the rows of a manifest and the bytes of an image into cache files. filesOf checks paths
 * and reader names and gathers neighbouring rows of one path into a CacheFile; Readers::make then
 * runs a new Reading for each. Its file() picks a reader by the row's "read": bytes and tiles give
 * the contents directly, the others fill one table that is encoded at the end. A fault anywhere
 * below throws Refused, which make turns into an error with the path. The totals live in Readers,
 * so all files of an import share one budget.
 */
#include "import/readers.hpp"

#include <charconv>

#include "base/budget.hpp"
#include "base/save_serializer.hpp"
#include "import/cache_fs.hpp"
#include "import/tiles.hpp"

namespace import {

namespace {
struct Refused {  // thrown to give up one file; never leaves this module
  std::string reason;
};
// Never returns, so code after a failed check may rely on the condition.
[[noreturn]] void refuse(std::string reason) { throw Refused{std::move(reason)}; }
}  // namespace

// The work on one file: values starts at 0 for each, while the totals in source go on growing.
struct Reading {
  Readers& source;
  size_t values = 0;

  std::string_view image() const { return source.image_; }

  // A missing value takes the default, which is not checked against most. Without a default it is
  // refused like any other wrong value.
  size_t number(const Value& row, const char* key, size_t most, std::optional<size_t> otherwise = {}) const {
    Value value = row[key];
    if (value.isNone() && otherwise) return *otherwise;
    int n = value.whole(-1);
    // The last test refuses whatever whole() had to alter, such as a fraction.
    if (n < 0 || size_t(n) > most || !(value == n))
      refuse("\"" + std::string(key) + "\" must be a number from 0 to " + std::to_string(most));
    return size_t(n);
  }

  // A name is looked up in the revision at hand, so one row can serve revisions that hold the same
  // data at different offsets. The offset is not checked here; bytes() does that when it is read.
  size_t place(const Value& at) const {
    if (at.isText()) {
      auto found = source.revision_.places.find(at.text());
      if (found == source.revision_.places.end()) refuse("no place named \"" + std::string(at.text()) + "\"");
      return found->second;
    }
    if (at.whole(-1) < 0) refuse("\"at\" must be a place");
    return size_t(at.whole());
  }

  std::string_view bytes(size_t at, size_t size) const {
    // Subtracting after the first test keeps the sum from overflowing. In an image of 100 bytes,
    // place 90 with 20 bytes is refused because 20 > 100 - 90.
    if (at > image().size() || size > image().size() - at)
      refuse("place " + std::to_string(at) + " with " + std::to_string(size) + " bytes lies outside of the image");
    return image().substr(at, size);
  }
  // The cast keeps bytes above 127 from turning negative.
  unsigned byte(size_t at) const { return static_cast<unsigned char>(bytes(at, 1)[0]); }
  size_t littleEndian(size_t at, int size) const {
    size_t n = 0;
    // Goes from the last byte to the first: 34 12 gives 0x12, then 0x1234.
    for (int i = size; i-- > 0;) n = n << 8 | byte(at + i);
    return n;
  }

  Value list(const Value& name) const {
    Value found = source.manifest_.root["lists"][name.text()];
    if (!found.isTable()) refuse("no list named \"" + std::string(name.text()) + "\"");
    return found;
  }

  // The rows' keys: ids of a list (none where it says null), or whole numbers.
  std::vector<Value> keys(const Value& row) {
    std::vector<Value> keys;
    if (Value name = row["keys"]; name.isText()) {
      Value ids = list(name);
      size_t count = 0;
      // The largest number among the keys counts, not how many entries there are: ids at 1, 2 and
      // 5 make five keys, with none at 3 and 4. This keeps later ids in step with their data.
      for (const auto& entry : *ids.table()) count = std::max(count, size_t(std::max(0, entry.key.whole())));
      count = std::min(count, size_t(65536));
      this->count(count);
      for (size_t i = 1; i <= count; ++i) keys.push_back(ids.table()->get(double(i)));
      return keys;
    }
    // A first of 5 with a count of 3 gives the keys 5, 6 and 7.
    size_t first = number(row, "first", 65536, 1), count = number(row, "count", 65536);
    this->count(count);
    for (size_t i = 0; i < count; ++i) keys.emplace_back(first + i);
    return keys;
  }

  // Holds two limits, one for this file and one for the whole import. keys() and record() call it
  // before they build, so a huge count is refused before it costs memory.
  void count(size_t more = 1) {
    values += more;
    source.values_ += more;
    if (values > budget::CACHE_FILE_VALUES || source.values_ > budget::IMPORT_VALUES) refuse("more data than any cartridge holds");
  }
  // A table costs 1 plus its items, keys not included: a list of 1 and a list of 2 and 3 costs 1 +
  // 1 + 3 = 5.
  static size_t sizeOf(const Value& value) {
    size_t size = 1;
    if (const Table* items = value.table())
      for (const auto& [key, item] : *items) size += sizeOf(item);
    return size;
  }

  // A description holds name, offset, type and, if wanted, the name of a list that turns the
  // number into an entry.
  Value field(const Value& field, size_t record, size_t size) {
    Value offsetValue = field[2];
    std::string_view type = field[3].text();
    int offset = offsetValue.whole(-1);
    // Types not named here, bit ranges among them, read one byte; unknown ones are refused further
    // down.
    int width = type == "u16" || type == "s16" || type == "be16" ? 2 : type == "u32" ? 4 : 1;
    // The whole width must fit: a u16 at offset 3 of a 4-byte record is refused, as 3 + 2 > 4.
    if (offset < 0 || size_t(offset) + size_t(width) > size)
      refuse("field \"" + std::string(field[1].text()) + "\" lies outside of its record");
    size_t at = record + size_t(offset), n = littleEndian(at, width);
    double result = double(n);
    // Signed types wrap at half their range: an s8 of 200 is -56. Numbers were read low byte
    // first, so be16 swaps them: bytes 12 34 gave 0x3412 and become 0x1234. It must be tested
    // before the bit ranges, whose names start with b too.
    if (type == "s8")
      result = n > 127 ? double(n) - 256 : double(n);
    else if (type == "s16")
      result = n > 32767 ? double(n) - 65536 : double(n);
    else if (type == "be16")
      result = double((n & 255) << 8 | n >> 8);
    else if (type.starts_with('b'))
      result = double(bits(type, n));
    else if (type != "u8" && type != "u16" && type != "u32")
      refuse("unknown field type \"" + std::string(type) + "\"");
    if (field[4].isNone()) return result;
    // Numbers count from 0 and lists from 1, so 0 takes the first entry.
    return list(field[4]).table()->get(result + 1);
  }

  // The bits low to high, moved down to 0: "b3-5" of 0xB4 is 0xB4 >> 3 = 22, and 22 & 7 = 6. A
  // single number means one bit.
  static size_t bits(std::string_view type, size_t n) {  // "b3-5", "b7"
    int low = 0, high = 0;
    const char* end = type.data() + type.size();
    auto read = std::from_chars(type.data() + 1, end, low);
    high = low;
    if (read.ec == std::errc{} && read.ptr != end && *read.ptr == '-') read = std::from_chars(read.ptr + 1, end, high);
    // The type must be used up to its end, and bits above 7 are refused because one byte was read.
    if (read.ec != std::errc{} || read.ptr != end || low < 0 || high < low || high > 7)
      refuse("unknown field type \"" + std::string(type) + "\"");
    return n >> low & ((1u << (high - low + 1)) - 1);
  }

  Value record(const Value& row, size_t at, size_t size) {
    count(4);  // a table costs more than a number
    auto made = table();
    const Table* fields = row["fields"].table();
    if (!fields) refuse("\"fields\" is missing");
    // Called for its check alone: the record must lie wholly inside the image, even if its fields
    // read only a part.
    bytes(at, size);
    for (size_t i = 1; i <= fields->length(); ++i) {
      const Value& description = fields->get(double(i));
      count();
      // A field's name may be dotted and so nest tables. The key is none, so "*" is refused here.
      put(made, description[1].text(), {}, field(description, at, size));
    }
    return made;
  }

  // Turns bytes into text by a table whose keys are the codes in decimal. Reads at most `most`
  // bytes; an end of -1 matches no byte, and then the full length is the normal end.
  std::string text(const Value& chars, size_t at, size_t most, int end, size_t* behind) {
    std::string out;
    size_t i = at;
    for (; i < at + most; ++i) {
      unsigned code = byte(i);
      // Tested before pairs, so an end byte counts where a character may start, but not as the
      // second half of a pair.
      if (int(code) == end) break;
      char key[8];
      auto look = [&](unsigned number) { return chars[std::string_view(key, std::to_chars(key, key + 8, number).ptr - key)]; };
      Value found;
      // A pair must not reach beyond the text's room or the image.
      if (i + 1 < at + most && i + 1 < image().size()) {
        found = look(code << 8 | byte(i + 1));
        // Pairs go before single bytes: 01 02 looks for "258", then for "1". A leading 0 is left
        // out because its pair would have the same key as the second byte alone, and a byte would
        // be swallowed.
        if (code != 0 && found.isText()) {
          out += found.text();
          ++i;
          continue;
        }
      }
      found = look(code);
      if (!found.isText()) refuse("no character for byte " + std::to_string(code) + " at " + std::to_string(i));
      out += found.text();
      if (out.size() > 65536) refuse("a text without an end at " + std::to_string(at));
    }
    if (end >= 0 && i == at + most) refuse("a text without an end at " + std::to_string(at));
    // One past the end byte, where the next text begins.
    if (behind) *behind = i + 1;
    count(1 + (i - at) / 16 + out.size() / 64);  // bytes read count too: their characters may be empty
    return out;
  }

  // Where each key's data lies: behind pointers, or one after another (none: the caller goes on from the last).
  size_t target(const Value& row, std::string_view kind, size_t& at) const {
    // Moves at past the pointer, so calls in a row walk through a pointer table. Addresses below
    // 0x4000 are offsets from the image's start whatever the bank; above, bank 3 and address
    // 0x4123 give 0xC000 + 0x123 = 0xC123.
    if (kind == "near") {
      size_t address = littleEndian(at, 2), bank = number(row, "bank", 0xFFFF, 0);
      at += 2;
      return address < 0x4000 ? address : bank * 0x4000 + (address - 0x4000);
    }
    if (kind == "far") {
      // Here the bank comes first, as one byte, and the address after it.
      size_t bank = byte(at), address = littleEndian(at + 1, 2);
      at += 3;
      return address < 0x4000 ? address : bank * 0x4000 + (address - 0x4000);
    }
    if (kind != "bus") refuse("unknown pointers \"" + std::string(kind) + "\"");
    size_t address = littleEndian(at, 4);
    at += 4;
    // The handheld sees the cartridge from 0x08000000 on, so 0x08001000 is offset 0x1000. Smaller
    // addresses would wrap around when subtracted; those beyond the image are refused when read.
    if (address < 0x08000000) refuse("a pointer at " + std::to_string(at - 4) + " leads out of the image");
    return address - 0x08000000;
  }

  void records(const Value& row, const Ref<Table>& into) {
    size_t at = place(row["at"]), size = number(row, "size", 65536);
    // With a size of 0 the loop up to the stop byte would never move on.
    if (size == 0) refuse("records without a size");
    Value pointers = row["pointers"], stop = row["stop"];
    for (const Value& key : keys(row)) {
      if (pointers.isNone()) {
        // A none key writes nothing, but its record still takes up room and is stepped over.
        if (!key.isNone()) put(into, row["into"].text("*"), key, record(row, at, size));
        at += size;
        continue;
      }
      // Must come before the test for none, so that at passes the pointer of a skipped key too.
      size_t from = target(row, pointers.text(), at);
      if (key.isNone()) continue;
      if (stop.isNone()) {
        put(into, row["into"].text("*"), key, record(row, from, size));
        continue;
      }
      auto items = table();
      // Ends at a record whose first byte is the stop byte; that may be the first, giving an empty
      // list. If none comes, the image's end or the value limit refuses the file.
      for (; !(stop == byte(from)); from += size) items->append(record(row, from, size));
      put(into, row["into"].text("*"), key, items);
    }
  }

  // Two layouts: with "length" each text has a fixed room, which an end byte may cut short;
  // without it texts run up to their end byte and the next follows directly.
  void texts(const Value& row, const Ref<Table>& into) {
    Value chars = source.manifest_.root["chars"][row["chars"].text()];
    if (!chars.isTable()) refuse("no characters named \"" + std::string(row["chars"].text()) + "\"");
    size_t at = place(row["at"]), length = number(row, "length", 65536, 0);
    int end = row["end"].whole(-1);
    if (length == 0 && end < 0) refuse("texts need \"length\" or \"end\"");
    Value pointers = row["pointers"];
    for (const Value& key : keys(row)) {
      size_t from = pointers.isNone() ? at : target(row, pointers.text(), at), behind = 0;
      std::string line;
      if (length) {
        bytes(from, length);
        // With a length of 10 at 100 and an end byte at 104, four bytes are decoded, yet the next
        // text begins at 110.
        for (size_t i = from; i < from + length && behind == 0; ++i)
          if (int(byte(i)) == end) behind = i;  // a text shorter than its fixed room
        line = text(chars, from, (behind ? behind : from + length) - from, -1, nullptr);
        behind = from + length;
      } else {
        // The min keeps the room from wrapping when from lies behind the image; it is then 0, and
        // text() refuses.
        line = text(chars, from, image().size() - std::min(from, image().size()), end, &behind);
      }
      // With pointers, target() has already moved at to the next pointer.
      if (pointers.isNone()) at = behind;
      if (!key.isNone()) put(into, row["into"].text("*"), key, line);
    }
  }

  // Byte code into rows: a command and its operands. Whatever they lead to becomes a list of its own, from there on.
  void code(const Value& row, const Ref<Table>& into) {
    // Unlike in the other readers, "keys" is a table here, from name to starting place.
    const Table* starts = row["keys"].table();
    if (!starts || !row["ops"].isTable()) refuse("code needs \"keys\" and \"ops\"");
    auto ends = table();
    if (const Table* names = row["ends"].table())
      for (const auto& [i, name] : *names) ends->set(name, true);
    // names also tells which places were met already; open holds those still to be decoded, and
    // lists the finished rows.
    std::map<size_t, std::string> names;
    std::map<size_t, Ref<Table>> lists;
    std::vector<size_t> open;
    // Names a place and queues it the first time it is met. Later mentions get the same name
    // without queueing, so code that jumps back to itself ends.
    auto nameOf = [&](size_t at) {
      auto [found, isNew] = names.try_emplace(at, "at " + std::to_string(at));
      if (isNew) open.push_back(at);
      return found->second;
    };
    // Starts are entered before any decoding, so commands that lead to them use their given names,
    // not "at" and a number.
    for (const auto& [key, at] : *starts) {
      size_t from = place(at);
      if (names.try_emplace(from, key.text()).second) open.push_back(from);
    }
    while (!open.empty()) {
      size_t at = open.back();
      open.pop_back();
      auto rows = lists[at] = table();
      for (bool over = false; !over;) {
        char key[4];
        unsigned byteCode = byte(at);
        // Commands are keyed by their byte in decimal; three digits fit the buffer. Entry 1 is the
        // command's name, the rest are the kinds of its operands.
        const Value op = row["ops"][std::string_view(key, std::to_chars(key, key + 4, byteCode).ptr)];
        if (!op.isTable()) refuse("no command for byte " + std::to_string(byteCode) + " at " + std::to_string(at));
        count(1 + op.table()->length());
        size_t next = at + 1;
        auto made = table();
        made->append(op[1]);
        // Each operand moves next past its own bytes, so they must be read in order.
        for (size_t i = 2; i <= op.table()->length(); ++i) made->append(operand(row, op[int(i)], next, nameOf));
        rows->append(made);
        // Decoding runs on until a command named in "ends".
        over = ends->has(op[1]);
        at = next;
      }
    }
    for (const auto& [at, rows] : lists) put(into, row["into"].text("*"), names[at], rows);
    for (const auto& [key, at] : *starts) put(into, row["into"].text("*"), key, lists[place(at)]);  // two keys may begin at one place
  }

  // A number that stands for itself, one of the image, or a place in its own bank or another.
  template <class NameOf>
  Value operand(const Value& row, const Value& kind, size_t& at, NameOf&& nameOf) {
    // Takes no bytes of the image.
    if (kind.isNumber()) return kind;
    if (kind == "near") {
      // The bank is the one that the operand itself lies in: at 0x8010, address 0x4100 leads to 2
      // * 0x4000 + 0x100 = 0x8100.
      size_t address = littleEndian(at, 2), bank = at / 0x4000;
      at += 2;
      return nameOf(address < 0x4000 ? address : bank * 0x4000 + address - 0x4000);
    }
    if (kind == "far" || kind == "bus") return nameOf(target(row, kind.text(), at));
    // Borrows field() with a made-up description at offset 0; the rest of the image serves as the
    // record, so reading beyond it is refused.
    Value number = field(base::list({"operand", 0, kind}), at, image().size() - std::min(at, image().size()));
    // These widths must agree with those in field(), or the next operand is read from the wrong
    // place.
    at += kind == "u32" ? 4 : kind.text().ends_with("16") ? 2 : 1;
    return number;
  }

  // Sets a value at a dotted place; "*" is the row's key, "#3" the number 3. Tables that stand there are filled up.
  static void put(const Ref<Table>& root, std::string_view where, const Value& key, const Value& value) {
    // Walks one part at a time: "a.*.b" with the key 5 goes to a, then 5, then b.
    Ref<Table> at = root;
    for (;;) {
      std::string_view part = where.substr(0, where.find('.'));
      Value name = part == "*" ? key : Value(part);
      if (part.starts_with('#')) {
        int n = 0;
        auto [end, error] = std::from_chars(part.data() + 1, part.data() + part.size(), n);
        if (error != std::errc{} || end != part.data() + part.size()) refuse("no number in \"" + std::string(part) + "\"");
        name = n;
      }
      if (name.isNone() || name == "") refuse("no place \"" + std::string(where) + "\"");
      if (part.size() == where.size()) {
        const Value& old = at->get(name);
        // Two tables are merged, new items replacing old ones of the same key. A none is not
        // written, so what stood there stays.
        if (old.isTable() && value.isTable()) {
          for (const auto& [k, item] : *value.table()) old.table()->set(k, item);
        } else if (!value.isNone()) {
          at->set(name, value);
        }
        return;
      }
      // A plain value in the middle of the way gives place to a new table.
      if (!at->get(name).isTable()) at->set(name, table());
      at = at->get(name).table();
      where.remove_prefix(part.size() + 1);
    }
  }

  // JSON has no number keys: "#0" stands for one.
  static Value fromJson(const Value& value) {
    if (!value.isTable()) return value;
    auto made = table();
    for (const auto& [key, item] : *value.table()) {
      int n = 0;
      std::string_view name = key.text();
      // The digits must reach the end of the key: "#12" becomes 12, while "#" and "#1x" stay text.
      bool number = name.size() > 1 && name[0] == '#' &&
                    std::from_chars(name.data() + 1, name.data() + name.size(), n).ptr == name.data() + name.size();
      made->set(number ? Value(n) : key, fromJson(item));
    }
    return made;
  }

  Value colours(size_t at, size_t count, bool raw) const {
    auto made = table();
    for (size_t i = 0; i < count; ++i) {
      size_t word = littleEndian(at + 2 * i, 2);
      // Five bits for each part, red lowest, scaled to 0 to 255 and rounded: 31 becomes 255 and 16
      // becomes 132.
      auto part = [&](int shift) { return std::floor(double(word >> shift & 31) * 255 / 31 + 0.5); };
      made->append(raw ? Value(word) : Value(table({{"r", part(0)}, {"g", part(5)}, {"b", part(10)}})));
    }
    return made;
  }

  std::string picture(const Value& row, const std::string& path) {
    TileOptions options;
    options.count = number(row, "count", 65536);
    options.bits = int(number(row, "bits", 4, 2));
    options.columns = number(row, "columns", 4096, 16);
    options.clear = row["clear"].is(true)    ? TileOptions::Clear::Everywhere
                    : row["clear"] == "edge" ? TileOptions::Clear::Edge
                                             : TileOptions::Clear::No;
    if (options.count == 0 || options.columns == 0 || (options.bits != 1 && options.bits != 2 && options.bits != 4))
      refuse("tiles need \"count\", \"columns\" and 1, 2 or 4 \"bits\"");
    if (Value palette = row["colours"]; !palette.isNone()) {
      size_t at = place(palette);
      // One colour of two bytes for each shade: 2 bits take four colours, or 8 bytes.
      for (int i = 0; i < 1 << options.bits; ++i) options.palette.push_back(uint16_t(littleEndian(at + 2 * size_t(i), 2)));
    }
    // A tile has 64 pixels and so 8 bytes for each bit of depth, 16 at 2 bits. bytes() checks the
    // whole length here because drawTiles reads without checks of its own.
    host::ImageData picture = drawTiles(bytes(place(row["at"]), options.count * 8 * size_t(options.bits)), options);
    if (!path.ends_with(".rgba")) return picture.encodePng();
    return {reinterpret_cast<const char*>(picture.pixels().data()), picture.pixels().size() * sizeof(host::Pixel)};
  }

  std::string parts(const Value& row) {
    std::string joined;
    const Table* parts = row["parts"].table();
    if (!parts) return std::string(bytes(place(row["at"]), number(row, "size", 64 << 20)));
    for (size_t i = 1; i <= parts->length(); ++i) {
      Value part = parts->get(double(i));
      if (part[2].whole(-1) < 0) refuse("\"parts\" need places and sizes");
      joined += bytes(place(part[1]), size_t(part[2].whole()));
      // Checked after each piece, since many pieces may name the same bytes.
      if (joined.size() > budget::CACHE_FILE) refuse("more data than any cartridge holds");
    }
    return joined;
  }

  std::string file(const CacheFile& file) {
    auto root = table();
    for (const Value& row : file.rows) {
      std::string_view read = row["read"].text();
      // Such a row makes up the whole file: tables filled by rows before it are dropped, and rows
      // after it are not read.
      if (read == "bytes") return parts(row);
      if (read == "tiles") return picture(row, file.path);
      if (read == "records")
        records(row, root);
      else if (read == "texts")
        texts(row, root);
      else if (read == "code")
        code(row, root);
      else
        whole(row, read, root);
    }
    auto text = SaveSerializer::encode(root);
    if (!text) refuse(text.error());
    return *text;
  }

  void whole(const Value& row, std::string_view read, const Ref<Table>& root) {
    Value value;
    if (read == "value") {
      value = fromJson(row["value"]);
    } else if (read == "colours") {
      size_t count = number(row, "count", 65536);
      this->count(count);
      value = colours(place(row["at"]), count, row["raw"].truthy());
    } else {
      // Reached for "data", as filesOf lets no other name through. The limits bound the decoding
      // itself; the cost is counted afterwards.
      SaveSerializer::Limits limits;
      limits.allowArray = true;
      limits.maxNodes = budget::CACHE_FILE_VALUES;
      auto data = SaveSerializer::decode(bytes(place(row["at"]), number(row, "size", 64 << 20)), limits);
      if (!data) refuse(data.error());
      value = *data;
      count(sizeOf(value));
    }
    // Without "into" the value's items go straight into the file's root, which is why it must be a
    // table then.
    if (Value into = row["into"]; into.isText()) return put(root, into.text(), {}, value);
    if (!value.isTable()) refuse("a file must hold a table");
    for (const auto& [key, item] : *value.table()) root->set(key, item);
  }
};

Result<std::vector<CacheFile>> filesOf(const Manifest& manifest) {
  // A new reader needs a name here and a branch in file(); with the name alone it would be decoded
  // as "data".
  static constexpr std::string_view READERS[] = {"value", "bytes", "data", "tiles", "colours", "records", "texts", "code"};
  std::vector<CacheFile> files;
  Value tables = manifest.root["tables"];
  for (size_t i = 1; tables.isTable() && i <= tables.table()->length(); ++i) {
    Value row = tables.table()->get(double(i));
    std::string path(row["file"].text()), read(row["read"].text()), who = manifest.path;
    who.append(": ").append(path);
    if (!safePath(path) || !(path.starts_with("data/generated/") || path.starts_with("assets/generated/")))
      return fail(who.append(": not a place for generated files"));
    if (std::find(std::begin(READERS), std::end(READERS), read) == std::end(READERS))
      return fail(who.append(": needs reader ").append(read));
    // Only neighbours are joined: rows of one path with another between them make two entries.
    if (files.empty() || files.back().path != path) files.push_back({path, {}});
    files.back().rows.push_back(row);
  }
  return files;
}

Result<std::string> Readers::make(const CacheFile& file) {
  try {
    std::string bytes = Reading{*this}.file(file);
    // The sum stays raised after a refusal, so once the limit is passed later files of the same
    // import are refused as well.
    if ((bytes_ += bytes.size()) > budget::IMPORT) refuse("more data than any cartridge holds");
    return bytes;
  } catch (const Refused& refused) {
    return fail(manifest_.path + ": " + file.path + ": " + refused.reason);
  }
}

}  // namespace import
