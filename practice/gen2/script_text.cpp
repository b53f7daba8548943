/*
 * Turns the text form of map scripts into lists of rows in a table. addScripts cuts the text into
 * lines for a Reader, which keeps the open script from one line to the next: a name at the margin
 * closes it and opens another, and an indented line is split into words and added as a row, a jump
 * or both. finish has to follow the last line, as it puts the closing "end" on the last script.
 * Faulty text throws, and what was read until then stays in the table.
 */
#include "practice/gen2/script_text.hpp"

#include <charconv>
#include <stdexcept>

namespace practice::gen2 {
namespace {

// Commands whose last operand is a script.
constexpr std::string_view JUMPS[] = {"jump", "jump_if_true", "jump_if_false", "jump_if", "call"};

struct Word {
  std::string text;
  // Keeps "5" in quotation marks a text and "no" before an arrow a word of the row.
  bool quoted = false;
};

std::vector<Word> wordsOf(std::string_view line) {
  std::vector<Word> words;
  while (true) {
    line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
    if (line.empty()) return words;
    const bool quoted = line[0] == '"';
    if (quoted) line.remove_prefix(1);
    size_t end = std::min(line.find(quoted ? '"' : ' '), line.size());
    // A bare word may run to the end of the line, but a quotation needs its closing mark.
    if (quoted && end == line.size()) throw std::runtime_error("a quotation without an end: " + std::string(line));
    words.push_back({std::string(line.substr(0, end)), quoted});
    line.remove_prefix(end + quoted);
  }
}

class Reader {
 public:
  Reader(Table& scripts, std::string_view place, const std::function<Value(std::string_view)>& operand)
      : scripts_(scripts), place_(place), operand_(operand) {}

  void line(std::string_view text) {
    if (text.find_first_not_of(' ') == std::string_view::npos) return;
    if (text[0] != ' ') return begin(text);
    if (!rows_) throw std::runtime_error(place_ + ": a row before any script");
    std::vector<Word> words = wordsOf(text);
    // The arrow counts only as the last word but one. In "Rest a while?" no -> bye it is word 2
    // and "no" word 1, so one word is left for the row, which becomes "ask", and "jump_if_false"
    // follows. With "-> bye" alone no word is left and only the jump is added.
    size_t arrow = words.size() > 1 && words[words.size() - 2].text == "->" ? words.size() - 2 : words.size();
    std::string_view condition =
        arrow < words.size() && arrow > 0 && !words[arrow - 1].quoted ? std::string_view(words[arrow - 1].text) : "";
    if (condition != "yes" && condition != "no") condition = {};
    size_t end = arrow - !condition.empty();
    if (end > 0) row(std::span(words).first(end), !condition.empty());
    if (arrow < words.size())
      add({condition.empty() ? "jump" : condition == "no" ? "jump_if_false" : "jump_if_true", key(words.back().text)});
  }

  void finish() {
    if (rows_) add({"end"});
    rows_ = {};
  }

 private:
  void begin(std::string_view name) {
    finish();
    rows_ = list();
    std::string id = key(name);
    if (!scripts_.get(std::string_view(id)).isNone()) throw std::runtime_error("two scripts are called " + id);
    // The list goes into the table while still empty; later rows reach it through rows_.
    scripts_.set(std::string_view(id), rows_);
  }

  void row(std::span<const Word> words, bool asked) {
    if (words[0].quoted) return add({asked ? "ask" : "show_text", page(words[0].text)});
    std::vector<Value> row;
    const bool jumps = std::ranges::find(JUMPS, words[0].text) != std::end(JUMPS);
    // The order of the tests matters: a script's name is taken before numbers are tried, so a
    // script may be called "2". A number must fill its word: "12" is one, "12a" stays text.
    for (const Word& word : words) {
      int number = 0;
      const char* end = word.text.data() + word.text.size();
      if (word.quoted)
        row.emplace_back(word.text.size() > 12 ? page(word.text) : word.text);  // labels of menus stay as they are
      else if (jumps && &word == &words.back())
        row.emplace_back(key(word.text));
      else if (word.text.starts_with('['))
        row.push_back(listed(std::string_view(word.text).substr(1, word.text.size() - 2)));
      else if (operand_ && word.text.starts_with('@'))
        row.push_back(operand_(std::string_view(word.text).substr(1)));
      else if (auto read = std::from_chars(word.text.data(), end, number); read.ptr == end && read.ec == std::errc())
        row.emplace_back(number);
      else
        row.emplace_back(word.text);
    }
    add(row);
  }

  static Value listed(std::string_view words) {
    auto made = list();
    for (const std::string& word : split(words)) made->append(word);
    return made;
  }

  void add(const std::vector<Value>& row) { rows_->append(base::listOf(row)); }
  std::string key(std::string_view name) const {
    return name.find('.') == std::string_view::npos ? place_ + "." + std::string(name) : std::string(name);
  }

  Table& scripts_;
  std::string place_;
  // Only a reference, so the function must outlive the Reader. If it is empty, words with "@" stay
  // text.
  const std::function<Value(std::string_view)>& operand_;
  Ref<Table> rows_;
};

}  // namespace

void addScripts(Table& scripts, std::string_view place, std::string_view text, const std::function<Value(std::string_view)>& operand) {
  Reader reader(scripts, place, operand);
  while (!text.empty()) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    reader.line(line);
  }
  reader.finish();
}

}  // namespace practice::gen2
