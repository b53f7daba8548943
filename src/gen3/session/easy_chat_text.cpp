/*
 * Turns the numbers of easy chat words into text for display. `word` splits a number into group
 * and index, `rawWord` finds the cartridge's text, and `display` looks for a translation or a
 * current species or move name before using that text. The word table is loaded on first use,
 * unless `install` has supplied one.
 */
#include "gen3/session/easy_chat_text.hpp"

#include <stdexcept>

#include "gen3/session/dataset_cache.hpp"

namespace gen3 {

// Throws before anything is changed, so the former words survive a bad table. If an id occurs
// twice, the later text stays.
void EasyChatText::install(const Table& words) {
  if (!words.get("groups").isTable()) throw std::runtime_error("easy chat words have no groups");
  groups_ = words.get("groups").table();
  words_.clear();
  for (const auto& [id, group] : *groups_)
    if (const Value list = group["words"]; list.isTable())
      for (const auto& [place, word] : *list.table()) words_[word["id"].whole(-1)] = word["text"].text();
}

const Table& EasyChatText::groups() {
  if (!groups_) {
    const Ref<Table> words = cache_.loadDataTable(FILE);  // it tells what is wrong
    if (words && words->get("groups").isTable())
      install(*words);
    else
      groups_ = table();  // letters are still letters, whatever they say
  }
  return *groups_;
}

std::string EasyChatText::rawWord(int word) {
  if (word == EC_WORD_UNDEFINED) return {};
  // Called for its effect: it fills `words_` before the search.
  groups();
  auto at = words_.find(word);
  return at == words_.end() ? "???" : at->second;
}

std::string EasyChatText::context(int group) {
  const Value name = this->group(group)["name"];
  return "easyChat." + (name.isText() ? std::string(name.text()) : std::to_string(group));
}

// The translation of exactly this key, if there is one.
static std::optional<std::string> entry(const core::Strings& strings, const std::string& key) {
  std::string_view found = strings.lookup(key);
  return found == key ? std::nullopt : std::optional<std::string>(found);
}

std::string EasyChatText::display(const std::string& raw, int group, int index) {
  if (raw.empty() || raw == "???") return raw;
  // The word's number is the most exact key and is tried first; an empty translation is passed
  // over.
  if (auto own = entry(strings_, "easyChat.word[" + std::to_string(encodeWord(group, index)) + "]"); own && !own->empty()) return *own;
  const std::string where = context(group);
  const bool species = group == 0 || group == 21, moves = group == 18 || group == 19;
  if (species || moves) {
    if (auto own = entry(strings_, where + "|" + raw)) return *own;
    const auto& nameOf = species ? speciesName : moveName;
    // In these groups the index is the number of the species or move. Index 0, a missing name
    // function and the placeholder names all lead on to the cartridge's text.
    std::string name = nameOf && index >= 1 ? nameOf(index) : std::string();
    if (!name.empty() && name != "-------" && name != "?????") return name;
  }
  return std::string(strings_.lookup(raw, where));
}

std::string EasyChatText::word(int word) {
  const Place place = decodeWord(word);
  return display(rawWord(word), place.group, place.index);
}

std::string EasyChatText::wordInGroup(const Value& word, int group) {
  // The text comes from the entry itself and the group from the caller; only the index is taken
  // from the id.
  return display(std::string(word["text"].text()), group, decodeWord(word["id"].whole()).index);
}

std::string EasyChatText::groupName(int group) {
  const Value name = this->group(group)["name"];
  if (!name.isText() || name == "") return {};
  if (auto own = entry(strings_, "easyChat.group[" + std::to_string(group) + "]"); own && !own->empty()) return *own;
  return std::string(strings_.lookup(name.text(), "easyChat.group"));
}

std::string EasyChatText::phrase(std::span<const int> words, int columns, int rows) {
  std::string text;
  for (int row = 0; row < rows; ++row) {
    if (row) text += '\n';
    std::string line;
    for (int column = 0; column < columns; ++column) {
      // Words lie row by row: with 2 columns, row 1 starts at cell 2. Cells past the end count as
      // empty, so the text always has `rows` lines, some perhaps blank.
      const size_t cell = size_t(row * columns + column);
      const std::string next = cell < words.size() ? word(words[cell]) : std::string();
      // An empty word leaves no stray space: "A", empty, "B", "C" in 2 columns give "A" and "B C".
      if (!line.empty() && !next.empty()) line += ' ';
      line += next;
    }
    text += line;
  }
  return text;
}

}  // namespace gen3
