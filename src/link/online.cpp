/*
 * Joins one relay connection to whichever game is running, mainly to finish trades that were
 * interrupted. Events for a loaded or a new save fill or clear the list of trades, and `update`
 * works on it once a frame while the overworld is shown. The line may have been opened for these
 * trades alone; `openedForTrades_` remembers this, so that it is closed when they are done.
 */
#include "link/online.hpp"

#include "gen3/session/game.hpp"
#include "host/system.hpp"
#include "link/arena_gen12.hpp"
#include "link/union_room.hpp"

namespace links {

void Online::update(double now, bool isVisiting) {
  client.update(now);
  const auto game = dynamic_cast<core::Game*>(tradingGame_.get());
  if (!game) return trades_.forget();
  const auto& screens = game->stack->states;
  const bool isWorldShown =
      std::ranges::all_of(screens, [](const auto& screen) { return screen->isPassive; }) || screens.back()->isOverworld;
  // With no screens at all, `all_of` is true and `back` is not called on an empty list.
  if (trades_.hasEntries() && !game->currentMapId().empty() && isWorldShown && !isVisiting) trades_.update(now);
  // The flag is cleared as soon as no trades are left, but the line stays open if the client is in
  // a room by then.
  if (!trades_.hasEntries() && std::exchange(openedForTrades_, false) && !client.room) client.close("quit");
}

void Online::resumeTrades(core::Game& game, int generation) {
  tradingGame_ = Weak<Object>(&game);
  trades_.loadEntries(game, generation == 3 ? tradeHomeOfGen3(game) : tradeHomeOf(game, generation, catalog));
  if (!trades_.hasEntries() || client.state() != Client::State::Offline) return;  // an open line reconnects by itself
  const Value name = generation == 3 ? Value(static_cast<gen3::Game&>(game).session->name) : game.save->child("player").get("name");
  const std::string relay = trades_.relay();
  if (relay.empty())
    connect(game, name.text("PLAYER"));
  else
    client.connect(Client::Address::of(relay), name.text("PLAYER"));
  // Must come after `connect`, which resets the flag because an ordinary connection is not ours to
  // close.
  openedForTrades_ = true;
}

void Online::watchTrades(core::Game& game, int generation) {
  loaded_ = game.runtime.on(
      events::Event::SaveLoaded, [this, &game, generation](const Value&) { resumeTrades(game, generation); }, 0, "base");
  begun_ = game.runtime.on(
      events::Event::SaveCreated, [this](const Value&) { trades_.forget(); }, 0, "base");  // they are of the game before it
}

void Online::addLinkPlay(core::Game& game, int generation) {
  watchTrades(game, generation);
  (generation == 1 ? addUnionRoomGen1 : addUnionRoomGen2)(game, *this);
  const auto arena = generation == 1 ? arenaOfGen1 : arenaOfGen2;
  game.screens.builtIn("ArenaState", {.make = [this, arena](core::Game& owner, Args a) { return arena(owner, *this, argument(a, 0)); }});
}

void Online::connect(const core::Game& game, std::string_view name) {
  openedForTrades_ = false;
  const auto asked = game.services.system ? game.services.system->env("VASTREL_RELAY") : std::nullopt;
  client.connect(Client::Address::of(asked ? *asked : game.options->get("online.relay").text()), name);
}

}  // namespace links
