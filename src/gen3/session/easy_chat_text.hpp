// `EasyChatText`: the fixed vocabulary of which players form phrases. A word is a number made of its group and its index there. Groups of
// creatures and moves show the edition's names.
#pragma once

#include <functional>
#include <unordered_map>

#include "core/strings.hpp"

namespace gen3 {

class DatasetCache;

class EasyChatText {
 public:
  static constexpr const char* FILE = "data/generated/gba/easy_chat/words.tdat";
  static constexpr int EC_WORD_UNDEFINED = 0xFFFF;  // an empty slot of a phrase
  using Phrase = std::array<int, 4>;
  static constexpr Phrase PASSPHRASE_MYSTERY_EVENT{3601, 7340, 2259, 6795}, PASSPHRASE_QUESTIONNAIRE{1890, 6423, 3377, 2946},
      DEFAULT_PROFILE{1147, 1403, 981, 6253};

  EasyChatText(DatasetCache& cache, const core::Strings& strings) : cache_(cache), strings_(strings) {}

  struct Place {
    int group, index;
    bool operator==(const Place&) const = default;
  };
  static constexpr Place decodeWord(int word) { return {word / 512 & 127, word & 511}; }
  static constexpr int encodeWord(int group, int index) { return (group & 127) * 512 + (index & 511); }

  void install(const Table& words);  // else the first question reads the cache; where that has none there are none
  const Table& groups();
  Value group(int id) { return groups().get(id); }
  std::string rawWord(int word);  // English; "???": unknown word
  std::string word(int word);     // in the player's language
  std::string wordInGroup(const Value& word, int group);
  std::string groupName(int group);
  std::string phrase(std::span<const int> words, int columns = 2, int rows = 2);

  std::function<std::string(int)> speciesName, moveName;  // names of species and moves; empty: the vocabulary's own texts

 private:
  std::string context(int group);
  std::string display(const std::string& raw, int group, int index);

  DatasetCache& cache_;
  const core::Strings& strings_;
  Ref<Table> groups_;
  std::unordered_map<int, std::string> words_;
};

}  // namespace gen3
