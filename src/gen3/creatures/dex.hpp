// `Dex`: the index of creatures: which species a player has seen and caught, and which belong to an edition's index. It needs no running
// game, so that the launcher can use it for saves. A record is the `dex` of a session or a save: the sets `seen`, `caught` and `owned` by
// species.
#pragma once

#include <functional>

#include "core/game_version.hpp"
#include "gen3/session/flags.hpp"
#include "gen3/session/gen3_session.hpp"
#include "gen3/session/profile.hpp"

namespace import {
class CacheFs;
}

namespace gen3 {

class DatasetCache;
class Kivvet;

class Dex {
 public:
  static constexpr int HOST_MAX = 251, REGION1_MAX = 151, NATIONAL_MAX = 386;

  // The pointers may be null: without caches the index of some editions is unknown, without `names` species are only numbers.
  struct Sources {
    const core::GameVersion& versions;
    const Constants& constants;
    DatasetCache* running = nullptr;  // of the active edition
    import::CacheFs* caches = nullptr;
    const Kivvet* names = nullptr;
  };
  explicit Dex(const Sources& sources) : sources_(sources), flags_(sources.constants) {}

  static std::optional<int> numberOf(const Value& key);  // at least 1; also one written as text, as some saves have them
  static Ref<Table> record() { return table({{"seen", table()}, {"caught", table()}, {"owned", table()}}); }  // an empty one

  // --- the index of an edition; an empty id is the active one. They throw if the edition's list is needed and missing.
  int regionalMax(std::string_view edition);
  std::optional<int> regionalNumber(const Value& species, std::string_view edition);
  bool inRegional(const Value& species, std::string_view edition) { return regionalNumber(species, edition).has_value(); }
  bool nationalInRegional(const Value& number, std::string_view edition);
  void resetPacks() { packs_.clear(); }

  // --- one species. A null record is ignored.
  bool isSeen(const Table* record, const Value& species) const;
  bool isCaught(const Table* record, const Value& species) const;
  void setSeen(Table* record, const Value& species) const;
  void setCaught(Table* record, const Value& species) const;
  // For species whose look depends on the personality the index keeps the personality of the first one seen, later of the first one caught.
  void handleSetKivdexFlag(Table* record, const Value& species, bool caught, int64_t personality) const;
  static uint32_t defaultPersonality(const Table* record, int species);
  bool registerEncounter(Table* record, const Value& species, const Gen3Session* session);                         // → seen before
  bool registerCapture(Table* record, const Value& species, const Gen3Session* session, int64_t personality = 0);  // → caught before

  // --- counts, and the national index
  static int countSeen(const Table* record, std::string_view mode = "region1");  // or "national"
  static int countCaught(const Table* record, std::string_view mode = "region1");
  bool nationalEnabled(const Value& save) const;  // a session or a save
  void enableNational(Gen3Session& session) const;
  int summaryCount(const Value& save);

  // --- within another generation's game, whose index has 251 species
  static void mergeFromHost(Table* record, const Value& host);
  static void restoreNational(Table* record, const Value& side);
  struct Split {
    Ref<Table> host, national;  // `seen` and `caught` each
  };
  static Split splitForHost(const Table* record);

 private:
  std::string editionOf(const Value& save) const;
  const Table& pack(std::string_view edition, std::string_view file);
  std::optional<std::string> read(std::string_view edition, const std::string& path) const;
  std::optional<int> idOf(const Value& species) const;
  bool isMarked(const Value& set, const Value& species) const;
  void mark(Table& set, const Value& species) const;
  bool isRegistrationBlocked(const Table& record, const Value& species, const Gen3Session* session) const;

  Sources sources_;
  Flags flags_;
  std::map<std::string, Ref<Table>, std::less<>> packs_;
};

}  // namespace gen3
