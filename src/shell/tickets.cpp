/*
 * Answers what the gift events ask through two callbacks: which constants belong to an edition,
 * and what the relay offers for it. `ask` polls the same fetcher that `update` supplies with the
 * time.
 */
#include "shell/tickets.hpp"

#include "shell/machine.hpp"

namespace shell {

// The callbacks hold `this`, so the object must stay at its address. `events` is declared last and
// so is destroyed before the members that its callbacks use.
Tickets::Tickets(Machine& machine)
    : m_(machine),
      real_(&machine.importer.manifests(), false),
      practice_(&machine.importer.manifests(), true),
      events(
          machine.catalog, [this](std::string_view edition) -> const gen3::Constants& { return names(edition); },
          [this](std::string_view family, std::string_view edition) { return ask(family, edition); }) {}

const gen3::Constants& Tickets::names(std::string_view edition) const {
  // An edition without a cache gets the real constants.
  const auto cache = m_.importer.cacheInfo(std::string(edition));
  return cache && cache->revision.starts_with("Practice") ? practice_ : real_;
}

void Tickets::update() { fetch_.update(m_.clock.now()); }

box::GiftEvents::Answer Tickets::ask(std::string_view family, std::string_view edition) {
  using State = box::GiftEvents::Answer::State;
  const auto relay = m_.system.env("VASTREL_RELAY");
  const auto address = links::Client::Address::of(relay ? *relay : m_.saves.loadOptions()->get("online.relay").text());
  const auto answer = fetch_.poll(address, family, edition);
  // Two layers: an empty outer value means still waiting, an empty inner one means failed.
  if (!answer) return {State::Pending};
  return *answer ? box::GiftEvents::Answer{State::Here, **answer} : box::GiftEvents::Answer{State::Failed};
}

}  // namespace shell
