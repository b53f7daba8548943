/*
 * Turns a tree of values into text of the form `return { … }` and back. Writing walks the tree
 * recursively and appends to a buffer that the thread keeps between calls. Reading is a recursive
 * descent over the bytes, which stops at the first error and reports its position. Both return a
 * `Result`, so unfit data or text comes back as a message. The two halves belong together: a
 * change in how names, numbers or escapes are written needs a reader that accepts it.
 */
#include "base/save_serializer.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <vector>

#include "base/format.hpp"
#include "base/object.hpp"

namespace base {

// The root has depth 0, so 128 nested tables pass and the next is refused. This also ends the walk
// through a table that contains itself.
static constexpr int MAX_DEPTH = 128;
static constexpr size_t MAX_WRITTEN =
    size_t(256) << 20;  // a table that is referenced in many places is written each time: a small tree could become a huge file

static bool isWordStart(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }
static constexpr auto WORD_BYTES = [] {
  std::array<bool, 256> word{};
  for (int c = 0; c < 256; ++c) word[c] = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
  return word;
}();
// The cast matters where `char` is signed: a byte such as 0xC3 would otherwise give a negative
// index.
static bool isWordByte(char c) { return WORD_BYTES[static_cast<unsigned char>(c)]; }
static bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

namespace {

// Only the first `size_` bytes of `out_` count; the rest is spare room. A method that refuses sets
// `reason_` and returns false. A `Writer` serves one call, and two on the same thread must not
// overlap, since they share `out_`.
class Writer {
 public:
  Result<std::string> write(const Value& root) {
    put("return ");
    if (!value(root, 0)) return fail("cannot serialize " + reason_);
    put("\n");
    std::string text(out_.data(), size_);
    if (out_.size() > KEPT) std::string().swap(out_);
    return text;
  }

 private:
  // Makes room for `bytes` more, which the caller writes in place: this runs for every entry of every save.
  char* room(size_t bytes) {
    // At least doubling keeps reallocations few. A resize may move the bytes, so a pointer from an
    // earlier `room` must not be used after the next call.
    if (out_.size() - size_ < bytes) out_.resize(std::max(out_.size() * 2, size_ + bytes + 4096));
    return out_.data() + size_;
  }
  void put(std::string_view bytes) {
    if (bytes.empty()) return;
    std::memcpy(room(bytes.size()), bytes.data(), bytes.size());
    size_ += bytes.size();
  }
  static char* indent(char* to, int depth) { return std::fill_n(to, depth * 2, ' '); }

  bool refuse(std::string_view reason) {
    reason_ = reason;
    return false;
  }

  bool value(const Value& v, int depth) {
    switch (v.kind()) {
      case Value::Flag:
        put(v.truthy() ? "true" : "false");
        return true;
      case Value::Number:
        return number(v.number());
      case Value::Text:
        text(v.text());
        return true;
      case Value::Table:
        return table(*v.table(), depth);
      case Value::Object:
        // A data record is written as the table of its present fields; any other object falls
        // through to the refusal.
        if (v.object()->type().isData()) return table(*v.object()->toTable(), depth);
        [[fallthrough]];
      default:
        return refuse(kindName(v.kind()));
    }
  }

  bool number(double n, bool isKey = false) {
    if (!std::isfinite(n)) return refuse("a number that is not finite");
    char *to = room(40), *end;
    // Negative zero is left to the other branch, as the cast to an integer would lose its sign.
    if (std::fabs(n) < 1e14 && n == std::trunc(n) && (n != 0 || !std::signbit(n))) {
      end = std::to_chars(to, to + 40, static_cast<long long>(n)).ptr;
    } else {
      // Values keep 14 significant digits, so 0.1 + 0.2 is written as 0.3. As a key, the same
      // number is read back, found to differ, and written again in the shortest exact form,
      // 0.30000000000000004.
      end = std::to_chars(to, to + 40, n, std::chars_format::general, 14).ptr;
      // Two keys that differ must not become one: nobody could read that save.
      double read = n;
      if (isKey) std::from_chars(to, end, read);
      if (read != n) end = std::to_chars(to, to + 40, n).ptr;
    }
    size_ += end - to;
    return true;
  }

  static bool plain(unsigned char byte) { return byte >= 32 && byte != 127 && byte != '"' && byte != '\\'; }

  void text(std::string_view bytes) {
    size_t longer = bytes.size();  // bytes that may need an escape of four
    // Up to 4096 bytes the worst case is assumed: a text of 100 gets room for 402. Longer texts
    // are counted first, so that a large one does not quadruple the buffer for nothing.
    if (longer > 4096) longer = size_t(std::ranges::count_if(bytes, [](char byte) { return !plain(static_cast<unsigned char>(byte)); }));
    char* to = room(bytes.size() + longer * 3 + 2);
    *to++ = '"';
    for (size_t i = 0; i < bytes.size(); ++i) {
      auto byte = static_cast<unsigned char>(bytes[i]);
      if (plain(byte)) {
        *to++ = bytes[i];
        continue;
      }
      *to++ = '\\';
      if (byte == '"' || byte == '\\' || byte == '\n') {
        *to++ = bytes[i];
        continue;
      }
      // Byte 7 before the digit 5 becomes `\0075`; the short `\75` would be read as the single
      // byte 75.
      bool full = i + 1 < bytes.size() && isDigit(bytes[i + 1]);  // followed by a digit, the code needs all its three digits
      if (full || byte >= 100) *to++ = static_cast<char>('0' + byte / 100);
      if (full || byte >= 10) *to++ = static_cast<char>('0' + byte / 10 % 10);
      *to++ = static_cast<char>('0' + byte % 10);
    }
    *to++ = '"';
    size_ = to - out_.data();
  }

  // The first eight bytes decide nearly every comparison of two names.
  struct Ordered {
    uint64_t start;
    const Table::Entry* entry;
    bool operator<(const Ordered& o) const {
      const Value &a = entry->key, &b = o.entry->key;
      if (a.isNumber() || b.isNumber()) return a.isNumber() && (!b.isNumber() || a.number() < b.number());
      return start != o.start ? start < o.start : a.text() < b.text();
    }
  };
  static uint64_t startOf(const Value& key) {
    uint64_t start = 0;
    if (std::string_view text = key.text(); !text.empty()) std::memcpy(&start, text.data(), std::min<size_t>(text.size(), 8));
    // On a little-endian machine the swap puts the first character in the highest place, so
    // comparing integers follows the order of the texts. Equal starts, as in `confused` and
    // `confusedTurns`, are settled by the full comparison.
    return __builtin_bswap64(start);
  }

  bool table(const Table& t, int depth) {
    if (depth >= MAX_DEPTH) return refuse("tables nested this deep");
    if (size_ > MAX_WRITTEN) return refuse("so much data");
    if (t.size() == 0) {
      put("{}");
      return true;
    }
    put("{\n");
    if (t.plainList()) {
      for (const auto& item : t)
        if (!entry(item, depth + 1)) return false;
    } else {
      size_t first = order_.size(), count = t.size();  // one vector serves all depths
      for (const auto& item : t) order_.push_back({startOf(item.key), &item});
      std::sort(order_.begin() + first, order_.end());
      // Goes by index, not iterator: a nested table pushes its own entries onto `order_`, which
      // may move the vector.
      for (size_t i = first; i < first + count; ++i)
        if (!entry(*order_[i].entry, depth + 1)) return false;
      order_.resize(first);
    }
    char* to = indent(room(size_t(depth) * 2 + 1), depth);
    *to++ = '}';
    size_ = to - out_.data();
    return true;
  }

  bool entry(const Table::Entry& entry, int depth) {
    std::string_view name = entry.key.text();
    // `size_` stays put until the key's form is settled. If `word` gives up halfway, as at the
    // space in `a b`, the bracket form overwrites what it copied.
    char* start = indent(room(size_t(depth) * 2 + name.size() + 16), depth);
    if (char* to = word(start, name)) {
      size_ = std::copy_n(" = ", 3, to) - out_.data();
    } else {
      *start = '[';
      size_ = start + 1 - out_.data();
      if (entry.key.isNumber())
        number(entry.key.number(), true);
      else
        value(entry.key, 0);
      put("] = ");
    }
    if (!value(entry.value, depth)) return false;
    put(",\n");
    return true;
  }

  // Copies a key that needs no quotes; null for any other.
  static char* word(char* to, std::string_view name) {
    if (name.empty() || isDigit(name[0])) return nullptr;
    for (char c : name) {
      if (!isWordByte(c)) return nullptr;
      *to++ = c;
    }
    return to;
  }

  // The buffer is kept for the next save: allocating fresh pages would cost more than the writing.
  static constexpr size_t KEPT = 4 << 20;
  static thread_local std::string out_;
  std::string reason_;
  size_t size_ = 0;
  std::vector<Ordered> order_;
};
thread_local std::string Writer::out_;

// Apart from `decimal`, a method that returns false has recorded the reason in `error_`. Callers
// must then return at once, as `at_` and `depth_` are not restored. The text and the limits are
// not copied and must outlive the reader.
class Reader {
 public:
  Reader(std::string_view text, const SaveSerializer::Limits& limits)
      : begin_(text.data()), at_(begin_), end_(begin_ + text.size()), limits_(limits) {}

  Result<Ref<Table>> read() {
    Value root;
    skip();
    const char* start = at_;
    if (word() != "return") {
      refuse(start, "expected return");
    } else if (value(root)) {
      skip();
      if (at_ != end_) refuse(at_, "trailing content");
    }
    // The parse error goes first: after one, `root` may hold a half-filled table.
    if (!error_.empty()) return fail(std::move(error_));
    if (!root.isTable()) return fail(std::string(limits_.rootName) + " root must be a table");
    return Ref<Table>(root.table());
  }

 private:
  bool refuse(const char* where, std::string_view reason) {
    error_ = "parse error at byte " + std::to_string(where - begin_ + 1) + ": " + std::string(reason);
    return false;
  }

  void skip() {
    for (;;) {
      while (at_ != end_ && isBlank(*at_)) ++at_;
      if (!limits_.allowComments || end_ - at_ < 2 || at_[0] != '-' || at_[1] != '-') return;
      while (at_ != end_ && *at_++ != '\n') {
      }
    }
  }

  std::string_view word() {
    const char* start = at_;
    if (at_ != end_ && isWordStart(*at_))
      while (at_ != end_ && isWordByte(*at_)) ++at_;
    return {start, size_t(at_ - start)};
  }

  // With a limit of 3 the fourth value is refused. Keys in brackets count too, plain names as keys
  // do not.
  bool count(const char* where) { return ++nodes_ <= limits_.maxNodes.value_or(~size_t(0)) || refuse(where, "too many values"); }

  // Short texts repeat all the time: field names, ids. They share their bytes.
  Value shared(std::string_view text) {
    if (text.size() > 40) return text;
    // Each hash has one slot, and a different text found there is replaced: a collision costs only
    // the sharing.
    Value& known = known_[Text::hashOf(text) % known_.size()];
    if (!(known == text)) known = text;
    return known;
  }

  bool value(Value& out) {
    skip();
    if (at_ == end_) return refuse(at_, "unexpected end of input");
    char c = *at_;
    if (c == '"') return count(at_) && text(out);
    if (c == '{') return table(out);
    if (isDigit(c) || c == '-' || c == '.') return count(at_) && number(out);
    if (!isWordStart(c)) return refuse(at_, "unexpected character");
    const char* start = at_;
    auto name = word();
    if (name != "true" && name != "false") return refuse(start, "unexpected name '" + std::string(name) + "'");
    out = name == "true";
    return count(at_);
  }

  bool number(Value& out) {
    // The sign is set aside and applied at the end, which also keeps `-0` negative. Everything up
    // to the next blank, comma or closing bracket must belong to the number.
    const char *start = at_, *digits = at_ + (*at_ == '-');
    while (at_ != end_ && !isBlank(*at_) && *at_ != ',' && *at_ != ']' && *at_ != '}' && *at_ != '\v' && *at_ != '\f') ++at_;
    double n = 0;
    // Up to nine digits add up exactly in a double. The last condition is needed because `all_of`
    // is true for no digits at all, as after a lone `-`.
    if (at_ - digits <= 9 && std::all_of(digits, at_, isDigit) && digits != at_) {
      for (const char* d = digits; d != at_; ++d) n = n * 10 + (*d - '0');
    } else if (at_ - digits > 2 && digits[0] == '0' && (digits[1] | 32) == 'x') {
      for (const char* d = digits + 2; d != at_; ++d) {
        // `| 32` turns upper-case letters into lower case, so `0x1F` and `0x1f` both give 1 * 16 +
        // 15 = 31.
        int digit = isDigit(*d) ? *d - '0' : (*d | 32) >= 'a' && (*d | 32) <= 'f' ? (*d | 32) - 'a' + 10 : -1;
        if (digit < 0) return refuse(start, "malformed number");
        n = n * 16 + digit;
      }
    } else if (!decimal(digits, n)) {
      return refuse(start, "malformed number");
    }
    if (!std::isfinite(n)) return refuse(start, "malformed number");  // too large for a double: no save could hold it again
    out = digits == start ? n : -n;
    return true;
  }

  // Checks the form of the whole token itself, since `from_chars` would also take `inf` or stop
  // before trailing characters.
  bool decimal(const char* from, double& n) const {
    const char* p = from;
    long magnitude = 0;  // decimal exponent of the first significant digit, to tell an overflow from an underflow
    bool any = false, counts = false;
    for (; p != at_ && isDigit(*p); ++p, any = true) {
      counts |= *p != '0';
      magnitude += counts;
    }
    if (p != at_ && *p == '.') {
      for (++p; p != at_ && isDigit(*p); ++p, any = true) {
        counts |= *p != '0';
        magnitude -= !counts;
      }
    }
    if (!any) return false;
    if (p != at_) {
      if ((*p | 32) != 'e') return false;
      ++p;
      bool negative = p != at_ && *p == '-';
      if (p != at_ && (*p == '-' || *p == '+')) ++p;
      if (p == at_) return false;
      long exponent = 0;
      for (; p != at_ && isDigit(*p); ++p) exponent = std::min(exponent * 10 + (*p - '0'), 1000000000L);
      if (p != at_) return false;
      magnitude += negative ? -exponent : exponent;
    }
    auto [end, error] = std::from_chars(from, at_, n);
    // `from_chars` reports too large and too small with the same error and leaves `n` as it was.
    // `1e400` reaches a magnitude of 401 and becomes infinity, which `number` refuses; `1e-400`
    // reaches -399 and becomes 0.
    if (error == std::errc::result_out_of_range) n = magnitude > 0 ? HUGE_VAL : 0;
    return true;
  }

  bool text(Value& out) {
    const char* start = ++at_;
    while (at_ != end_ && *at_ != '"' && *at_ != '\\') ++at_;
    std::string_view bytes(start, size_t(at_ - start));
    if (at_ != end_ && *at_ == '\\') {
      buffer_.assign(bytes);
      while (at_ != end_ && *at_ != '"') {
        if (*at_ != '\\') {
          buffer_ += *at_++;
        } else if (!escape()) {
          return false;
        }
      }
      bytes = buffer_;
    }
    if (at_ == end_) return refuse(at_, "unterminated string");
    ++at_;
    // The limit applies to decoded bytes: `\0075` counts as two.
    if (bytes.size() > limits_.maxStringBytes.value_or(~size_t(0))) return refuse(at_, "string too long");
    out = shared(bytes);
    return true;
  }

  bool escape() {
    const char* backslash = at_++;
    if (at_ == end_) return refuse(backslash, "bad string escape");
    if (isDigit(*at_)) {
      int code = 0;
      for (int i = 0; i < 3 && at_ != end_ && isDigit(*at_); ++i) code = code * 10 + (*at_++ - '0');
      if (code > 255) return refuse(backslash, "escape out of range");
      buffer_ += static_cast<char>(code);
      return true;
    }
    // The strings run in parallel: the byte at the same place in `BYTES` replaces the name. A
    // backslash before a real line feed or carriage return gives a line feed.
    static constexpr std::string_view NAMES = "\"\\nrtabfv\n\r", BYTES = "\"\\\n\r\t\a\b\f\v\n\n";
    size_t which = NAMES.find(*at_++);
    if (which == std::string_view::npos) return refuse(backslash, "bad string escape");
    buffer_ += BYTES[which];
    return true;
  }

  bool table(Value& out) {
    if (!count(at_)) return false;
    if (++depth_ > limits_.maxDepth) return refuse(at_, "table nesting too deep");
    auto made = make<Table>();
    out = made;
    double nextIndex = 1;
    ++at_;
    // At the end of the input the loop is still entered, so that `entry` reports the missing
    // brace.
    for (skip(); at_ == end_ || *at_ != '}';) {
      Value key, item;
      if (!entry(key, item, nextIndex)) return false;
      // Must come before `insert`, which is handed the key by move. An explicit `[1]` advances the
      // index too, so in `{[1] = "a", "b"}` the second item gets key 2.
      if (key == nextIndex) ++nextIndex;
      if (!made->insert(std::move(key), std::move(item))) return refuse(at_, "duplicate table key");
      if (made->size() > limits_.maxTableEntries.value_or(~size_t(0))) return refuse(at_, "too many table entries");
      skip();
      if (at_ != end_ && *at_ == ',') {
        // A comma may stand before the closing brace; `Writer` puts one after each entry.
        ++at_;
        skip();
      } else if (at_ == end_ || *at_ != '}') {
        return refuse(at_, "expected , or }");
      }
    }
    ++at_;
    --depth_;
    return true;
  }

  bool entry(Value& key, Value& item, double nextIndex) {
    if (at_ != end_ && *at_ == '[') {
      const char* start = ++at_;
      if (!value(key)) return false;
      if (!key.isText() && !key.isNumber()) return refuse(start, "expected key");
      return expect(']', "expected ]") && expect('=', "expected =") && value(item);
    }
    if (at_ != end_ && isWordStart(*at_)) {
      const char* start = at_;
      auto name = word();
      skip();
      if (at_ != end_ && *at_ == '=') {
        ++at_;
        key = shared(name);
        return value(item);
      }
      if (!limits_.allowArray) return refuse(at_, "expected =");
      // No `=` follows, so the word can only be a list item such as `true`: go back and let
      // `value` read it.
      at_ = start;
    }
    if (!limits_.allowArray) return refuse(at_, "expected key");
    key = nextIndex;
    return value(item);
  }

  bool expect(char c, std::string_view reason) {
    skip();
    if (at_ == end_ || *at_ != c) return refuse(at_, reason);
    ++at_;
    return true;
  }

  const char *begin_, *at_, *end_;
  const SaveSerializer::Limits& limits_;
  size_t nodes_ = 0;
  int depth_ = 0;
  std::string error_, buffer_;
  std::array<Value, 256> known_;
};

}  // namespace

Result<std::string> SaveSerializer::encode(const Value& value) { return Writer().write(value); }

Result<Ref<Table>> SaveSerializer::decode(std::string_view text, const Limits& limits) {
  // Checked before any parsing, so an oversized input costs no more than this comparison.
  if (limits.maxBytes && text.size() > *limits.maxBytes)
    return fail("input is " + std::to_string(text.size()) + " bytes (max " + std::to_string(*limits.maxBytes) + ")");
  return Reader(text, limits).read();
}

}  // namespace base
