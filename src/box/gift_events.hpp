// `GiftEvents`: tickets that were once given away at fairs, each to some editions in some languages. A relay's operator may offer them
// again; the box brings one into a save of generation 3 as it came then: from a partner, or by a card whose gift is fetched afterwards.
// What they are called and what they open stands in the cartridges' manifests: `codes`, `events`.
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
  // What the relay offers; asked again until it is no longer pending. Never waits.
  using Fetch = std::function<Answer(std::string_view family, std::string_view edition)>;
  using Names = std::function<const gen3::Constants&(std::string_view edition)>;  // made-up cartridges have numbers of their own
  GiftEvents(Catalog& catalog, Names names, Fetch fetch) : catalog_(catalog), names_(std::move(names)), fetch_(std::move(fetch)) {}

  struct Listed {
    std::string_view id, method;
    std::string name, route;  // `route`: where it leads
    bool card = false;        // received first, then collected
  };
  std::vector<Listed> list(std::string_view edition, int language = ENGLISH);  // also begins to ask the relay

  // "Collected", "Available", "Event already completed" or "Ticket pending".
  Result<std::string> status(const Value& save, std::string_view edition, std::string_view id) const;
  // A changed copy of the save.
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
  std::map<std::string, Value, std::less<>> offers_;  // by edition, as long as the program runs
};

}  // namespace box
