#include "practice/gen3/script_text.hpp"

#include <charconv>
#include <stdexcept>
#include <vector>

#include "practice/cartridge.hpp"
#include "practice/gen3/letters.hpp"

namespace practice::gen3 {
namespace {

constexpr int BOX = 206;  // pixels in a line

struct Reader {
  std::string place;
  const std::set<std::string_view>& people;
  const NumberOf& numberOf;
  Scripts& into;
  std::string key = {};
  Ref<Table> rows = {};
  int said = 0;

  // Names with a dot, and those that rules call, belong to no place.
  std::string keyOf(std::string_view name) const {
    bool global = place.empty() || name.find('.') != std::string_view::npos || name.starts_with("EventScript_");
    return global ? std::string(name) : place + "." + std::string(name);
  }

  void begin(std::string_view name) {
    finish();
    key = keyOf(name);
    rows = list();
    said = 0;
    into.rows->set(Value(key), rows);
    if (name.find("_EventScript_") != std::string_view::npos || name.starts_with("EventScript_") || name.starts_with("S_"))
      into.labels->set(name, key);
    if (people.contains(name)) row({"lock"}), row({"face_player"});
  }

  void row(std::initializer_list<Value> items) { rows->append(list(items)); }

  void finish() {
    if (!rows) return;
    Value last = (*rows).get(int(rows->length()));
    if (last[1] == "end" || last[1] == "return" || last[1] == "goto") return;
    if ((*rows).get(1)[1] == "lock") row({"release"});
    row({"end"});
  }

  std::string text(std::string_view words) {
    std::string name = key + "#" + std::to_string(++said);
    into.texts->set(Value(name), speech(words));
    return name;
  }

  // "@name" is a script of this place, "[A,B]" a list.
  Value operand(std::string_view word) const {
    if (word[0] == '@') return keyOf(word.substr(1));
    if (word[0] == '[') {
      auto items = list();
      for (const std::string& item : split(word.substr(1, word.size() - 2))) items->append(operand(item));
      return items;
    }
    int n = 0;
    int base = word.starts_with("0x") ? 16 : 10;
    std::string_view digits = word.substr(base == 16 ? 2 : 0);
    if (auto read = std::from_chars(digits.data(), digits.data() + digits.size(), n, base); read.ptr == word.data() + word.size()) return n;
    Value number = numberOf(word);
    return number.isNone() ? Value(word) : number;
  }

  void line(std::string_view line) {
    if (!rows) throw std::runtime_error("a row without a script: " + std::string(line));
    if (line.starts_with("-> ")) return row({"goto", keyOf(line.substr(3))});
    if (line[0] == '"') {
      size_t end = line.rfind('"');
      std::string words = text(line.substr(1, end - 1));
      std::string_view rest = line.substr(end + 1);
      if (rest.empty()) return row({"show_text", words});
      if (!rest.starts_with(" no -> ")) throw std::runtime_error("what is: " + std::string(line));
      row({"ask", words}), row({"compare", 0x800D, 0});
      return row({"goto_if", 1, keyOf(rest.substr(7))});
    }
    auto made = list();
    while (!line.empty()) {
      bool quoted = line[0] == '"';
      size_t end = quoted ? line.find('"', 1) + 1 : std::min(line.find(' '), line.size());
      std::string_view word = line.substr(0, end);
      line.remove_prefix(std::min(line.size(), end + 1));
      if (word.empty()) continue;
      if (quoted)
        made->append(text(word.substr(1, word.size() - 2)));
      else
        made->append(made->length() == 0 ? Value(word) : operand(word));
    }
    rows->append(made);
  }
};

}  // namespace

void readScripts(std::string_view text, std::string_view place, const std::set<std::string_view>& people, const NumberOf& numberOf,
                 Scripts& into) {
  Reader reader{std::string(place), people, numberOf, into};
  while (!text.empty()) {
    size_t end = text.find('\n');
    for (size_t quote = text.find('"'); quote < end;) {  // a long talk goes on below
      size_t closed = text.find('"', quote + 1);
      end = text.find('\n', closed);
      quote = text.find('"', closed + 1);
    }
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    size_t from = line.find_first_not_of(' ');
    if (from == std::string_view::npos) continue;
    if (from == 0)
      reader.begin(line);
    else
      reader.line(line.substr(from));
  }
  reader.finish();
}

std::string speech(std::string_view prose) {
  std::string out;
  for (const std::string& page : split(prose, '|')) {
    std::string line;
    int lines = 0;
    auto end = [&] {
      if (!out.empty()) out += lines % 2 == 0 ? '\f' : '\n';
      out += line;
      line.clear();
      ++lines;
    };
    for (const std::string& part : split(page, '/')) {    // "/" ends a line
      for (const std::string& word : split(part, ' ')) {  // `split` drops what lies between
        if (!line.empty() && widthOf(line + " " + word) > BOX) end();
        line += (line.empty() ? "" : " ") + word;
      }
      end();
    }
  }
  return out;
}

}  // namespace practice::gen3
