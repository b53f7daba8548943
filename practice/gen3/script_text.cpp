/*
 * Plain-text scripts become command rows in the tables of Scripts, and their spoken words become
 * pages cut to the message box. readScripts cuts the text into logical lines and hands them to one
 * Reader: a line without blanks in front goes to begin, the others to line. begin closes the
 * script before it through finish, so readScripts calls finish itself only for the last one.
 * Spoken words go through Reader::text to speech, and the rows keep only the key of the text.
 */
#include "practice/gen3/script_text.hpp"

#include <charconv>
#include <stdexcept>
#include <vector>

#include "practice/cartridge.hpp"
#include "practice/gen3/gossip.hpp"
#include "practice/gen3/letters.hpp"

namespace practice::gen3 {
namespace {

constexpr int BOX_WIDTH = 206;  // pixels in a line

struct Reader {
  std::string place;
  const std::set<std::string_view>& people;
  const NumberOf& numberOf;
  Scripts& into;
  std::string key = {};
  Ref<Table> rows = {};
  int said = 0;

  // Scripts that all places share, or that rules call, belong to no place.
  std::string keyOf(std::string_view name) const {
    bool global = place.empty() || name.starts_with("std.") || name.starts_with("cell.") || name.starts_with("thing.") ||
                  name.starts_with("EventScript_");
    return global ? std::string(name) : place + "." + std::string(name);
  }

  void begin(std::string_view name) {
    finish();
    key = keyOf(name);
    rows = list();
    said = 0;
    // A second script with the same key stops the reading, also across calls that share `into`.
    if (into.rows->has(Value(key))) throw std::runtime_error("written twice: " + key);
    into.rows->set(Value(key), rows);
    if (name.find("_EventScript_") != std::string_view::npos || name.starts_with("EventScript_") || name.starts_with("S_"))
      into.labels->set(name, key);
    if (people.contains(name)) {
      row({"lock"});
      row({"face_player"});
    }
  }

  void row(std::initializer_list<Value> items) { rows->append(list(items)); }

  // Before the first script there are no rows yet. Rows count from 1, so the length is the index
  // of the last one. A lock in row 1, as begin writes for people, calls for a release before the
  // end.
  void finish() {
    if (!rows) return;
    Value last = (*rows).get(int(rows->length()));
    // These rows already leave the script, so nothing behind them would be reached.
    if (last[1] == "end" || last[1] == "return" || last[1] == "goto") return;
    if ((*rows).get(1)[1] == "lock") row({"release"});
    row({"end"});
  }

  std::string text(std::string_view words) {
    std::string name = key + "#" + std::to_string(++said);
    into.texts->set(Value(name), speech(words));
    return name;
  }

  // "@name" is a script of this place, "[A,B]" a list, "(WALK_UP,FACE_DOWN)" the movements of a person.
  Value operand(std::string_view word) const {
    if (word[0] == '@') return keyOf(word.substr(1));
    if (word[0] == '(') {
      auto steps = list();
      for (const std::string& step : split(word.substr(1, word.size() - 2))) {
        if (numberOf(step).isNone()) throw std::runtime_error("nobody can " + step);
        steps->append(numberOf(step));
      }
      // Counted over all movements so far, not per script, so two lists in one script get two
      // keys.
      const std::string name = key + "~" + std::to_string(into.movements->size() + 1);
      into.movements->set(Value(name), steps);
      return name;
    }
    if (word[0] == '[') {
      auto items = list();
      for (const std::string& item : split(word.substr(1, word.size() - 2))) items->append(operand(item));
      return items;
    }
    int n = 0;
    int base = word.starts_with("0x") ? 16 : 10;
    std::string_view digits = word.substr(base == 16 ? 2 : 0);
    // A word is a number only if the reading stops at its very end: 0x10 gives 16, but 12TH stops
    // after 12 and is looked up as a constant.
    if (auto read = std::from_chars(digits.data(), digits.data() + digits.size(), n, base); read.ptr == word.data() + word.size()) return n;
    Value number = numberOf(word);
    return number.isNone() ? Value(word) : number;
  }

  // "night -> there", "rain -> there", "after FLAG_X -> there": jumps to another text under that condition.
  bool turnsOff(std::string_view line) {
    const size_t arrow = line.find(" -> ");
    if (arrow == std::string_view::npos || line[0] == '"') return false;
    const std::string_view when = line.substr(0, arrow);
    if (when == "night" || when == "rain") {
      row({"special", when == "night" ? "IsNight" : "IsRaining"});
      row({"compare", 0x800D, 1});
    } else if (when.starts_with("after ")) {
      row({"check_flag", operand(when.substr(6))});
    } else {
      return false;
    }
    // The 4 skips the arrow with its blanks. `night -> there` gives special IsNight, compare
    // 0x800D 1 and this jump; `after` needs only check_flag before it.
    row({"goto_if", 1, keyOf(line.substr(arrow + 4))});
    return true;
  }

  // Lines that the gossip book remembers.
  bool passesOn(std::string_view line) {
    const bool heard = line.starts_with("gossip ");
    if (!heard && !line.starts_with("meet ")) return false;
    constexpr int FACE = 2;
    const auto words = split(line, ' ');
    // `gossip 3 1` gives who 3 and what 1; `meet 3` has no second number and takes FACE.
    const int who = std::stoi(words[1]), what = heard ? std::stoi(words[2]) : FACE;
    if (heard) row({"show_text", text(hearsay(who, what))});
    row({"set_var", 0x8004, who});
    row({"set_var", 0x8005, what});
    row({"special", heard ? "FameCheckerHear" : "FameCheckerMeet"});
    return true;
  }

  void line(std::string_view line) {
    if (!rows) throw std::runtime_error("a row without a script: " + std::string(line));
    if (passesOn(line)) return;
    if (line.starts_with("-> ")) return row({"goto", keyOf(line.substr(3))});
    if (turnsOff(line)) return;
    if (line[0] == '"') {
      // The last quote mark ends the text, so marks further in stay part of the words.
      size_t end = line.rfind('"');
      std::string words = text(line.substr(1, end - 1));
      std::string_view rest = line.substr(end + 1);
      if (rest.empty()) return row({"show_text", words});
      if (!rest.starts_with(" no -> ")) throw std::runtime_error("what is: " + std::string(line));
      row({"ask", words});
      row({"compare", 0x800D, 0});
      return row({"goto_if", 1, keyOf(rest.substr(7))});
    }
    auto made = list();
    while (!line.empty()) {
      bool quoted = line[0] == '"';
      // A quote or a [list] runs to its closing mark and may hold blanks; other words end at a
      // blank, so a (list) of movements is written without them.
      size_t end = quoted ? line.find('"', 1) + 1 : line[0] == '[' ? line.find(']') + 1 : std::min(line.find(' '), line.size());
      std::string_view word = line.substr(0, end);
      line.remove_prefix(std::min(line.size(), end + 1));
      if (word.empty()) continue;
      // The first word is the command and stays as written, even if a constant has that name.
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
    // While a quote opens before the line end found so far, the end moves to the first line break
    // behind its closing mark, and the next quote is tested against the new end.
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

using Words = std::vector<std::string>;

// As many words to a line as there is room for.
static Words linesOf(const Words& words, size_t from, size_t to, int room = BOX_WIDTH) {
  Words lines;
  for (size_t i = from; i < to; ++i) {
    if (lines.empty() || widthOf(lines.back() + " " + words[i]) > room)
      lines.push_back(words[i]);
    else
      lines.back() += " " + words[i];
  }
  return lines;
}

// Text that does not fit into one box is split near the middle, best at the end of a sentence or clause.
static void fill(const Words& words, size_t from, size_t to, std::vector<Words>& boxes) {
  constexpr size_t LINES = 2;
  if (Words lines = linesOf(words, from, to); lines.size() <= LINES) {
    // A last word does not stand alone: the line above is cut shorter.
    for (int room = BOX_WIDTH - 6; lines.size() == LINES && lines.back().find(' ') == std::string::npos && room > BOX_WIDTH / 2;
         room -= 6) {
      // Each round takes 6 pixels off, from 200 down, until the last line has two words; a try
      // that needs a third line is dropped.
      Words even = linesOf(words, from, to, room);
      if (even.size() > LINES) break;
      lines = std::move(even);
    }
    return boxes.push_back(std::move(lines));
  }
  size_t best = 0;
  double least = 1e9;
  // The lowest score wins: the distance from the middle as a share of the words, less a bonus for
  // the mark before the cut. With 20 words, a full stop after word 6 scores 0.2 - 0.45 = -0.25 and
  // beats a comma right in the middle at -0.2. i leaves at least one word on each side, so both
  // calls below get shorter pieces.
  for (size_t i = from + 1; i < to; ++i) {
    const char last = words[i - 1].back();
    const double off = std::abs(double(i - from) / double(to - from) - 0.5), breath = last == '.' || last == '!' || last == '?' ? 0.45
                                                                                      : last == ',' || last == ':'              ? 0.2
                                                                                                                                : 0;
    const double cut = breath || linesOf(words, from, i).size() >= LINES ? 0 : 0.2;  // after a single line, in the middle of a sentence
    if (off - breath + cut < least) {
      least = off - breath + cut;
      best = i;
    }
  }
  fill(words, from, best, boxes);
  fill(words, best, to, boxes);
}

std::string speech(std::string_view prose) {
  std::string out;
  for (const std::string& page : split(prose, '|')) {
    std::vector<Words> boxes;
    for (const std::string& part : split(page, '/')) {  // "/" ends a line
      const Words words = split(part, ' ');             // `split` drops what lies between
      const size_t first = boxes.size();
      fill(words, 0, words.size(), boxes);
      // boxes starts afresh for each page, so only parts within a page are joined: `Hi/there`
      // becomes one box of two lines, `Hi|there` two boxes.
      if (first && boxes[first - 1].size() + boxes[first].size() <= 2) {  // the previous box has room left
        boxes[first - 1].insert(boxes[first - 1].end(), boxes[first].begin(), boxes[first].end());
        boxes.erase(boxes.begin() + long(first));
      }
    }
    for (const Words& box : boxes)
      for (size_t line = 0; line < box.size(); ++line) out += (out.empty() ? "" : line ? "\n" : "\f") + box[line];
  }
  return out;
}

}  // namespace practice::gen3
