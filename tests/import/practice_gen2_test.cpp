/*
 * Imports three editions and expects worldFaults to find nothing in each, then compares an edition
 * of the first generation with one of them: where both hold a row under the same key, the names
 * must be equal.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "practice/imported.hpp"
#include "practice/words/words.hpp"
#include "practice/world_check.hpp"

namespace practice {
namespace {

using base::Value;

TEST(PracticeSecond, IsAWholeWorld) {
  for (std::string edition : {"ostrel", "lirrow", "nevrin"}) {
    Imported practice(edition);
    auto exists = [&](const std::string& path) { return practice.files.files.contains(edition + "/" + path); };
    EXPECT_THAT(worldFaults(practice.data, exists), testing::IsEmpty());
  }
}

// What travels between the generations does so by number and by name.
TEST(PracticeSecond, SharesItsWordsWithTheFirst) {
  Imported first("vessik"), second("ostrel");
  for (const CreatureInfo& words : creatureInfo()) {
    // A word without a role is looked up by the species id made from its number. What the first
    // edition lacks is skipped.
    Value there = first.data["kivvet"][words.role.empty() ? std::string_view(speciesId(words.number)) : words.role];
    if (there.isTable()) {
      EXPECT_EQ(there["name"].text(), words.name) << words.number;
    }
  }
  for (const char* kind : {"moves", "items"})
    for (const auto& [id, row] : *first.data[kind].table()) {
      if (Value here = second.data[kind][id.text()]; here.isTable()) {
        EXPECT_EQ(here["name"].text(), row["name"].text()) << id.text();
      }
    }
}

}  // namespace
}  // namespace practice
