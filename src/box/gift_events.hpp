// `GiftEvents`: event tickets that were once distributed, each to some editions in some languages. A relay's operator may offer them again;
// the box then puts one into a save of generation 3 as the original event did: through record mixing, or as a card whose gift is collected
// afterwards. Their names and destinations are in the cartridges' manifests: `codes`, `events`.
#pragma once

#include <functional>
#include <map>
#include <span>

#include "box/catalog.hpp"
#include "gen3/session/constants.hpp"

namespace box {

class GiftEvents {
 public:
  static constexpr int ENGLISH = 2;

  struct Answer {
    enum class State { Pending, Here, Failed };
    State state = State::Failed;
    Value offer{};  // {`events`} for the family "dunlow", {`cards`} for the others
  };
  // Returns the relay's offer without blocking; ask again while it is pending.
  using Fetch = std::function<Answer(std::string_view family, std::string_view edition)>;
  using Names = std::function<const gen3::Constants&(std::string_view edition)>;  // practice editions have numbers of their own
  GiftEvents(Catalog& catalog, Names names, Fetch fetch) : catalog_(catalog), names_(std::move(names)), fetch_(std::move(fetch)) {}

  struct Listed {
    std::string_view id, method;
    std::string name, route;  // `route`: the place that the ticket leads to
    bool card = false;        // a card is received first, and its gift collected later
  };
  std::vector<Listed> list(std::string_view edition, int language = ENGLISH);  // also starts a request to the relay

  // "Collected", "Available", "Event already completed" or "Ticket pending".
  Result<std::string> status(const Value& save, std::string_view edition, std::string_view id) const;
  // Both return a changed copy of the save.
  Result<Ref<Table>> receive(const Value& save, std::string_view edition, std::string_view id, int language = ENGLISH);
  Result<Ref<Table>> collect(const Value& save, std::string_view edition, std::string_view id, int language = ENGLISH);

  static std::string_view familyOf(std::string_view edition);  // empty: none

 private:
  struct Row;
  struct Ticket;
  static std::span<const Row> rows();
  static const Row* allowed(std::string_view id, std::string_view edition, int language);
  Result<Ticket> ticket(std::string_view edition, std::string_view id) const;
  Answer poll(std::string_view edition);
  Result<Value> offered(std::string_view edition, const Ticket& ticket);

  Catalog& catalog_;
  Names names_;
  Fetch fetch_;
  std::map<std::string, Value, std::less<>> offers_;  // by edition, kept until the program ends
};

}  // namespace box
