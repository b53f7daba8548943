// `Trade`: a creature for another one. Both sides write down what they are about to do, then the relay says whether it happened: to both
// the same, however late they ask. Whatever breaks on the way, no creature is lost.
#pragma once

#include "box/catalog.hpp"
#include "core/game.hpp"
#include "link/client.hpp"

namespace links {

// The running game, as a trade knows it. Creatures are given as they travel.
struct TradeHome {
  virtual ~TradeHome() = default;
  virtual int size() = 0;  // of the party
  virtual Value pack(int place) = 0;
  virtual std::string whyNot(int place) = 0;  // it may not go; empty: it may
  virtual Result<> mayCome(const Value& packed) = 0;
  virtual std::string nameOf(const Value& packed) = 0;
  // What the own one keeps and loses where the other one comes from; empty: it stays as it is. A failure: it cannot go there.
  virtual Result<std::string> changes(const Value& own, const Value& theirs) = 0;
  virtual bool has(const Value& packed) = 0;  // in the party or a box, whatever has become of it
  // `got` stands where `sent` was. `keep`: nobody knows whether it went, so it stays, and `got` waits in a box. False: there is no room.
  virtual bool exchange(const Value& sent, const Value& got, bool keep) = 0;
  // The same before the player's eyes; `done` once he has seen all of it. False: nothing is to be seen, and nothing has happened.
  virtual bool show(const Value& /*sent*/, const Value& /*got*/, std::function<void()> /*done*/) { return false; }
  virtual bool free() { return true; }  // nothing else goes on that a trade would break into
  virtual Result<> save() = 0;
  std::string news;  // what happened to the one who came
};
std::unique_ptr<TradeHome> tradeHomeOf(core::Game& game, int generation, box::Catalog& catalog);
std::unique_ptr<TradeHome> tradeHomeOfGen3(core::Game& game);

// Beside the save, until all is over: {`id`, `key`, `sent`, `got`, `at`, `relay`}.
class TradeJournal {
 public:
  explicit TradeJournal(core::Game& game);
  std::vector<Value> entries() const;
  Result<> add(const Ref<Table>& entry) const;
  Result<> remove(const Value& id) const;

 private:
  Result<> write(const Ref<Table>& entries) const;
  core::PersistenceFs& fs_;
  std::string file_;
};

// What the relay has decided, done in the save: the entry goes once that is written. `settled` hears false: later.
void settleTrade(TradeHome& home, const TradeJournal& journal, const Value& entry, std::string_view is, std::function<void(bool)> settled);

class Trade {
 public:
  enum class State { Choosing, Agreed, Deciding, Settling, Over };
  Trade(core::Game& game, Client& client, std::unique_ptr<TradeHome> home)
      : home(std::move(home)), game_(game), client_(client), link_(client.link), match_(client.room->get("match").text()) {}

  void offer(int place);
  void agree();  // to what both show
  void update();

  const std::unique_ptr<TradeHome> home;
  State state = State::Choosing;
  Value own, theirs;       // none: not chosen yet
  bool theyAgree = false;  // to just this
  std::string notice;      // how the last one went

 private:
  std::string digest() const;  // of what both show
  std::string number() const;
  void listen();
  void begin();
  void decided(const std::string& is);

  core::Game& game_;
  Client& client_;
  std::shared_ptr<Link> link_;
  std::string match_, nonce_, theirNonce_;
  Ref<Table> entry_;
  double asked_ = 0;
};

// Those that were cut off: asked about when a save is loaded and there is a line.
class TradesLeft {
 public:
  explicit TradesLeft(Client& client) : client_(client) {}
  void look(core::Game& game, std::unique_ptr<TradeHome> home);  // a save was loaded
  void forget() { home_ = nullptr, game_ = nullptr, entries_.clear(); }
  bool any() const { return !entries_.empty(); }
  std::string relay() const;  // that knows how the first of them ended; empty: whichever it is
  void update(double now);    // while the player could save

 private:
  double age() const;  // of the first, in seconds
  bool givesUp(double now);
  void end(const std::string& is);  // the first

  Client& client_;
  core::Game* game_ = nullptr;
  std::unique_ptr<TradeHome> home_;
  std::vector<Value> entries_;
  double asked_ = 0;
  std::optional<double> silentSince_;  // its relay
};

}  // namespace links
