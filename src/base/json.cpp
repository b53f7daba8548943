/*
 * Converts between JSON text and values. For decoding, the nlohmann parser reports what it reads
 * to a builder, which keeps a stack of open containers and puts each value into the innermost one.
 * Encoding walks the value recursively and appends to one string; the first part that JSON cannot
 * express ends the walk, and the text so far is discarded.
 */
#include "base/json.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
#include <vector>

namespace base {

namespace {

struct Builder : nlohmann::json_sax<nlohmann::json> {
  struct Open {
    Ref<Table> table;
    Value key;         // the key in an object; absent in an array
    double index = 0;  // the index in an array
    bool array;
  };
  Builder(std::string_view text, int maxDepth) : text(text), maxDepth(maxDepth) {}

  bool add(Value value) {
    // With no container open, the value is the whole document.
    if (open.empty()) {
      root = std::move(value);
      return true;
    }
    Open& top = open.back();
    // Lists start at 1. A null advances the index too: in [5,null,7] the 7 gets key 3.
    if (top.array)
      top.table->set(++top.index, std::move(value));
    else
      top.table->set(top.key, std::move(value));
    return true;
  }
  bool begin(bool array) {
    // Counts the containers already open: with a maxDepth of 1, [1] passes and [[1]] fails.
    if (int(open.size()) >= maxDepth) {
      error = "nesting too deep";
      return false;
    }
    auto table = make<Table>();
    // The table joins its parent while still empty; parent and stack refer to the same one, so
    // later entries show up in both. Pushing it first would add it to itself.
    add(table);
    open.push_back({table, {}, 0, array});
    return true;
  }
  bool close() {
    open.pop_back();
    return true;
  }

  bool null() override { return add({}); }
  bool boolean(bool flag) override { return add(flag); }
  bool number_integer(number_integer_t n) override { return add(n); }
  bool number_unsigned(number_unsigned_t n) override { return add(n); }
  bool number_float(number_float_t n, const string_t&) override { return add(n); }
  bool string(string_t& text) override { return add(text); }
  // The parser calls this for binary formats such as CBOR, not for JSON text.
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return begin(false); }
  bool end_object() override { return close(); }
  bool start_array(size_t) override { return begin(true); }
  bool end_array() override { return close(); }
  bool key(string_t& name) override {
    open.back().key = name;
    return true;
  }
  bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception& e) override {
    // The position includes the byte that failed, which is left out here: a stray line break is
    // reported in the line that it ends. Position 0 stays 0 instead of wrapping around.
    const auto line = 1 + std::ranges::count(text.substr(0, position - (position > 0)), '\n');
    error =
        std::string(e.what()).find("out of range") != std::string::npos ? "number out of range" : "no JSON in line " + std::to_string(line);
    return false;
  }

  std::string_view text;
  int maxDepth;
  Value root;
  std::string error;
  std::vector<Open> open;
};

// Length of the UTF-8 character at `i`; 0 where there is none.
size_t characterAt(std::string_view text, size_t i) {
  // Past the end this yields 0, which is no continuation byte, so a character cut off by the end
  // is rejected without a check of the length.
  auto byte = [&](size_t k) { return i + k < text.size() ? static_cast<unsigned char>(text[i + k]) : 0u; };
  auto follows = [&](size_t k, unsigned low = 0x80, unsigned high = 0xBF) { return byte(k) >= low && byte(k) <= high; };
  unsigned first = byte(0);
  if (first < 0x80) return 1;
  // C0 and C1 are left out, as they could start just overlong forms of ASCII.
  if (first >= 0xC2 && first <= 0xDF) return follows(1) ? 2 : 0;
  // The second byte has a narrower range after E0, where lower ones would be overlong, and after
  // ED, where higher ones would make surrogates. Below, F0 excludes overlong forms and F4 what
  // lies beyond U+10FFFF.
  if ((first & 0xF0) == 0xE0) return follows(1, first == 0xE0 ? 0xA0 : 0x80, first == 0xED ? 0x9F : 0xBF) && follows(2) ? 3 : 0;
  if (first >= 0xF0 && first <= 0xF4)
    return follows(1, first == 0xF0 ? 0x90 : 0x80, first == 0xF4 ? 0x8F : 0xBF) && follows(2) && follows(3) ? 4 : 0;
  return 0;
}

void writeText(std::string& out, std::string_view text) {
  out += '"';
  for (size_t i = 0; i < text.size();) {
    char c = text[i];
    size_t length = characterAt(text, i);
    if (c == '"' || c == '\\') {
      (out += '\\') += c;
    } else if (c == '\n') {
      out += "\\n";
    } else if (length == 1 && static_cast<unsigned char>(c) < 32) {
      static constexpr char DIGITS[] = "0123456789abcdef";
      ((out += "\\u00") += DIGITS[c >> 4]) += DIGITS[c & 15];
    } else if (length) {
      out += text.substr(i, length);
    } else {
      out += "\xEF\xBF\xBD";  // U+FFFD, the replacement character
    }
    // A byte that starts no valid character is replaced alone, and reading goes on at the next
    // byte.
    i += std::max(length, size_t(1));
  }
  out += '"';
}

bool write(std::string& out, const Value& value, int depth) {
  switch (value.kind()) {
    case Value::None:
      out += "null";
      return true;
    case Value::Flag:
      out += value.truthy() ? "true" : "false";
      return true;
    case Value::Text:
      writeText(out, value.text());
      return true;
    case Value::Number: {
      double n = value.number();
      if (!std::isfinite(n)) return false;
      char buffer[40];
      // Whole numbers below 2^53 are written as integers, so a million becomes 1000000 and not
      // 1e+06. The others get the shortest text that reads back as the same double.
      auto end = std::fabs(n) < 9007199254740992.0 && n == std::trunc(n)
                     ? std::to_chars(buffer, buffer + sizeof buffer, static_cast<long long>(n))
                     : std::to_chars(buffer, buffer + sizeof buffer, n);
      out.append(buffer, end.ptr);
      return true;
    }
    case Value::Table:
      break;
    default:
      return false;
  }
  const Table& table = *value.table();
  // The depth limit ends the walk through a table that contains itself. The size limit stops
  // tables that refer to the same ones many times over, whose text can multiply at each level.
  if (depth >= 128 || out.size() > size_t(256) << 20) return false;
  // A named key beside 1 to n makes size() exceed length(); the table then becomes an object, with
  // its numbers as text keys.
  bool array = table.size() > 0 && table.length() == table.size(), first = true;
  out += array ? '[' : '{';
  if (array) {
    for (size_t i = 1; i <= table.size(); ++i) {
      if (!std::exchange(first, false)) out += ',';
      if (!write(out, table.get(double(i)), depth + 1)) return false;
    }
  } else {
    for (const auto& [key, item] : table) {
      if (!std::exchange(first, false)) out += ',';
      writeText(out, toText(key));
      out += ':';
      if (!write(out, item, depth + 1)) return false;
    }
  }
  out += array ? ']' : '}';
  return true;
}

}  // namespace

Result<std::string> Json::encode(const Value& value) {
  std::string out;
  if (!write(out, value, 0)) return fail("a value that JSON cannot hold");
  return out;
}

Result<Value> Json::decode(std::string_view text, int maxDepth) {
  Builder builder(text, maxDepth);
  if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return fail(builder.error);
  return std::move(builder.root);
}

}  // namespace base
