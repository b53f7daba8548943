// `Trade`: exchanges two creatures between two machines. Both first write the trade into a journal; then the relay decides whether it
// happened, and gives both the same answer, however late they ask. So no creature is lost when a connection or a program fails.
#pragma once

#include "box/catalog.hpp"
#include "core/game.hpp"
#include "link/client.hpp"

namespace links {

// The running game, as a trade uses it. Creatures are passed in their packed form.
struct TradeHome {
  virtual ~TradeHome() = default;
  virtual int size() = 0;  // of the party
  virtual Value pack(int place) = 0;
  virtual std::string whyNotTradable(int place) = 0;  // why the creature may not be traded; empty: it may
  virtual Result<> canReceive(const Value& packed) = 0;
  virtual std::string nameOf(const Value& packed) = 0;
  // What would change about the own creature in the other game; empty: nothing. A failure: it cannot go there.
  virtual Result<std::string> changes(const Value& own, const Value& theirs) = 0;
  virtual bool has(const Value& packed) = 0;  // in the party or a box, even if it has changed since
  // Puts `got` in the place of `sent`. `keep`: the outcome is unknown, so `sent` stays and `got` goes into a box. False: there is no room.
  virtual bool exchange(const Value& sent, const Value& got, bool keep) = 0;
  // The same with the trade animation; `done` is called at its end. False: there is none, and nothing has changed.
  virtual bool show(const Value& /*sent*/, const Value& /*got*/, std::function<void()> /*done*/) { return false; }
  virtual bool isFree() { return true; }  // the player is not busy with anything that a trade would interrupt
  virtual Result<> save() = 0;
  std::string arrivalNotice;  // what happened to the received creature, such as an evolution
};
std::unique_ptr<TradeHome> tradeHomeOf(core::Game& game, int generation, box::Catalog& catalog);
std::unique_ptr<TradeHome> tradeHomeOfGen3(core::Game& game);

// Unfinished trades, stored beside the save: {`id`, `key`, `sent`, `got`, `at`, `relay`}.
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

// Applies the relay's decision to the save, and then removes the journal's entry. `settled` receives false if it must be tried again later.
void settleTrade(TradeHome& home, const TradeJournal& journal, const Value& entry, std::string_view is, std::function<void(bool)> settled);

class Trade {
 public:
  enum class State { Choosing, Agreed, Deciding, Settling, Over };
  Trade(core::Game& game, Client& client, std::unique_ptr<TradeHome> home)
      : home(std::move(home)), game_(game), client_(client), link_(client.link), match_(client.room->get("match").text()) {}

  void offer(int place);
  void agree();                        // to the two creatures shown
  static void leaveTable(Link& link);  // when the player stays in the room: another trade may follow over the same link
  void update();

  const std::unique_ptr<TradeHome> home;
  State state = State::Choosing;
  Value own, theirs;       // none: not chosen yet
  bool theyAgree = false;  // to the two creatures shown
  std::string notice;      // how the last trade ended

 private:
  std::string digest() const;  // of the two creatures shown
  std::string number() const;
  void receiveMessages();
  void begin();
  void applyDecision(const std::string& is);

  core::Game& game_;
  Client& client_;
  std::shared_ptr<Link> link_;
  std::string match_, nonce_, theirNonce_;
  Ref<Table> entry_;
  double asked_ = 0;
};

// Interrupted trades: when a save is loaded, it asks the relay how they ended.
class InterruptedTrades {
 public:
  explicit InterruptedTrades(Client& client) : client_(client) {}
  void loadEntries(core::Game& game, std::unique_ptr<TradeHome> home);  // after a save was loaded
  void forget() {
    home_ = nullptr;
    game_ = nullptr;
    entries_.clear();
  }
  bool hasEntries() const { return !entries_.empty(); }
  std::string relay() const;  // the relay that decides the first of them; empty: any relay will do
  void update(double now);    // call it whenever the player could save

 private:
  double age() const;  // of the first entry, in seconds
  bool shouldGiveUp(double now);
  void end(const std::string& is);  // settles the first entry

  Client& client_;
  core::Game* game_ = nullptr;
  std::unique_ptr<TradeHome> home_;
  std::vector<Value> entries_;
  double asked_ = 0;
  std::optional<double> silentSince_;  // since when its relay has not answered
};

}  // namespace links
