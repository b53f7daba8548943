// One run of the program over a disk in memory.
#pragma once

#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace save {

// Member order matters: disk refers into bench, and saves is built from its services. The files
// are put in after saves exists, so its constructor sees an empty disk.
struct Program {
  explicit Program(tests::MemoryFs::Files files = {}) { disk.files = std::move(files); }
  tests::Bench bench;
  tests::MemoryFs& disk = bench.persistence;
  SaveData saves{bench.services()};

  Scope tobrin = saves.edition("tobrin");
  // A file that is missing or cannot be read gives an empty value, so a test can index into it
  // without checking first.
  Value file(const std::string& name) { return readTable(disk, name).value_or(nullptr); }
};

// Tables are compared through their encoded text, which covers nested content. A value that cannot
// be encoded makes the test fail here.
inline std::string text(const Value& value) { return SaveSerializer::encode(value).value(); }
// Lets tests leave out the leading return and write lists such as { 1, 2 }, for which allowArray
// is switched on.
inline Ref<Table> parse(std::string_view body) {
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  return SaveSerializer::decode("return " + std::string(body), limits).value();
}

// The lines that were logged since.
class Lines {
 public:
  // Writes a marker into the shared log instead of remembering a position.
  Lines() { Logger::line("test", "from here"); }
  std::vector<std::string> take() const {
    const auto& all = Logger::history();
    // Searching backwards finds the newest marker, and base() points just behind it. A later Lines
    // therefore also moves the start for those made before.
    auto from = std::find(all.rbegin(), all.rend(), "[test] from here").base();
    return {from, all.end()};
  }
};

}  // namespace save
