// Songs written in the test, as they lie in an edition's cache.
#pragma once

#include <cmath>
#include <numbers>

#include "base/save_serializer.hpp"
#include "base/table.hpp"
#include "gen3/audio/m4a_worker.hpp"

namespace tests {

using base::list;
using base::Ref;
using base::table;
using base::Table;
using base::Value;

// Songs gather in plain tables and are encoded only when reader() is called. A song added
// afterwards is missing from a reader already handed out.
struct SoundFiles {
  Ref<Table> index = table(), songs = table();
  std::string samples;

  void song(int id, const Value& voices, const Value& tracks, std::initializer_list<std::pair<std::string_view, Value>> more = {}) {
    // The usual fields go in first, so that a pair in more can replace one: a kind of "fanfare"
    // overwrites "song".
    auto made = table({{"kind", "song"}, {"player", 1}, {"voices", voices}, {"tracks", tracks}});
    for (const auto& [key, value] : more) made->set(key, value);
    songs->set(id, made);
  }
  gen3::m4a::ReadFile reader() const {
    std::map<std::string, std::string> files{{"a/index.tdat", *base::SaveSerializer::encode(index)},
                                             {"a/songs.tdat", *base::SaveSerializer::encode(songs)},
                                             {"a/samples.bin", samples}};
    // The map is captured by value, so the reader may outlive this struct.
    return [files](const std::string& path) -> base::Result<std::string> {
      auto at = files.find(path);
      if (at == files.end()) return base::fail("no file");
      return at->second;
    };
  }
  // The result is unwrapped unchecked, so this is only for songs that load. Tests of broken packs
  // need reader().
  std::shared_ptr<const gen3::m4a::Pack> pack() const { return *gen3::m4a::loadPack(reader(), "a"); }
};

inline Value row(int wait, std::string_view name, std::initializer_list<Value> values = {}) {
  auto made = list({wait, name});
  for (const Value& value : values) made->append(value);
  return made;
}

inline Value square() { return list({table({{"type", "square"}, {"duty", 2}})}); }

// Two notes a second, without end: the second begins at frame 22,050, one pass has 44,100.
inline Value twoNotes() {
  // A wait of 24 is half a second here. The loop goes back to row 3, counted from one, which is
  // the first note, so tempo and voice are set only once.
  return list({list({row(0, "tempo", {120}), row(0, "voice", {1}), row(0, "note", {60, 100, 20}), row(24, "note", {64, 100, 20}),
                     row(24, "loop", {3})})});
}

}  // namespace tests
