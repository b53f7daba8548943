// `ContestLink`: two to four players in one contest of the `dunmere` editions. Each machine sends one block for each key; a key is complete
// when every machine's block is there. The contest engine polls it every step at the start, for each appeal and at the end.
#pragma once

#include <map>
#include <set>

#include "base/result.hpp"
#include "gen3/creatures/creature.hpp"
#include "gen3/session/rng.hpp"
#include "link/link.hpp"

namespace links {

// Runs the contest. Its record is open: `mons` `status` `turnOrder` `results` `round1` `round2` `totals` `appealTotals` `standings`, by
// contestants from 0, and `contest` {`applauseLevel`, `appealNumber`}.
struct ContestEngine {
  struct Start {
    Value data;
    int category = 0, flags = 0, player = 0;  // linked contests always have the highest rank
    gen3::GbaRandom& chance;
  };
  virtual ~ContestEngine() = default;
  virtual Ref<Table> buildContestDez(const Value& from) = 0;
  virtual Ref<Table> begin(const Start& start) = 0;
  virtual void setLinkAIContestants(Table& contest, int players, int rank, bool cleared, gen3::GbaRandom& chance) = 0;
  virtual void calculateRound1Points(Table& contest) = 0;
  virtual void sortContestants(Table& contest) = 0;
};

class ContestLink {
 public:
  enum Flag { IS_LINK = 1, IS_WIRELESS = 2, HAS_DUNLOW_PLAYER = 4 };
  enum class Outcome { Ok, DiffContest, Error };
  static constexpr int CONTESTANTS = 4;
  template <class T>
  using Answer = Result<std::optional<T>>;  // none: some blocks are still missing. A failure: "closed", "timeout"
  using Blocks = std::vector<Value>;        // by seat

  ContestLink(std::shared_ptr<Link> link, bool wireless);

  bool isOpen() const { return !aborted_ && link_->isOpen(); }
  bool isLeader() const { return seat_ == 0; }
  int flags() const { return flags_; }
  void abort();

  Answer<Blocks> exchange(const std::string& key, const Value& block);
  Answer<Value> fromLeader(const std::string& key, const Value& block);
  Result<bool> standby();  // a barrier; true: every machine has reached it

  // --- the contest
  struct Entry {
    int category = 0;
    const gen3::Creature& dez;
    Value contestant, data;
    bool gameCleared = false;
    std::optional<uint32_t> seed{};  // none: the leader draws one and sends it
  };
  void enter(ContestEngine& engine, gen3::Rng& rng, const Entry& entry);
  std::optional<Outcome> step();  // once per step until it answers; `contest` is set from then on
  Answer<std::array<int, CONTESTANTS>> exchangeMoves(int move);
  Result<bool> exchangeFinalStandings();  // true: all machines now have the leader's result

  Ref<Table> contest;
  struct Desync {
    int round, seat;
  };
  std::optional<Desync> desync;  // the first difference between the machines; the contest goes on

  static Ref<Table> packDez(const Table& contestant);
  static Ref<Table> unpackDez(const Value& packed);
  static std::string hash(const Table& contest);
  static std::string setupDigest(const Table& contest);

 private:
  enum class Stage : uint8_t { Entry, Chance, Setup, Over };
  bool send(const std::string& key, const Value& block);
  void pump();
  std::string_view wait(const std::string& key);  // why waiting is pointless; empty: go on waiting
  void build();

  std::shared_ptr<Link> link_;
  int seat_, count_, flags_ = IS_LINK;
  std::map<std::string, std::map<int, Value>, std::less<>> blocks_;
  std::set<std::string, std::less<>> sent_;
  std::string waitsFor_, barrier_;
  int waited_ = 0, barriers_ = 0;
  bool aborted_ = false;

  ContestEngine* engine_ = nullptr;
  Stage stage_ = Stage::Entry;
  Outcome outcome_ = Outcome::Error;
  Value entry_, data_, seed_;
  Blocks entries_;
  std::string digest_;
  gen3::GbaRandom contestChance_, othersChance_;
};

}  // namespace links
