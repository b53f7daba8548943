/*
 * Ties the link features to the game's scripts. Script specials lead to the battle and chat
 * objects, and both kinds of linkup go through `entry`, which brings the players together before
 * the handshake runs. The handlers capture this object, so it must stay at its address while the
 * space can call them. Every update mirrors the state of the client's link into the game's
 * `linkSession`.
 */
#include "link/club.hpp"

#include "gen3/field/field.hpp"
#include "link/union_chat.hpp"

namespace links {

using gen3::ScriptContext, gen3::Space;

Club::Club(gen3::Game& game, Online& online, Start startBattle)
    : entry(game, online.client, [&game, &online] { online.connect(game, game.session ? game.session->name : ""); }),
      battles(game,
              {.link = [&online] { return online.client.link; },
               .closeLink =
                   [&online](std::string_view) {
                     online.client.ask(table({{"op", "leave"}}));
                   },
               .startBattle = startBattle ? std::move(startBattle) : [&game](const Value& foe, gen3::BattleRequest request) -> Result<> {
                 gen3::Field* field = gen3::Field::of(game);
                 return field ? field->battles->start(foe, std::move(request)) : Result<>(fail("no field"));
               },
               .lobby = [this](ScriptContext& ctx, const LinkupSpec& spec,
                               std::function<void()> handshake) { return entry.run(ctx, spec, std::move(handshake)); }}),
      chat(game),
      game_(game),
      client_(online.client) {
  addSpecials();
}

void Club::update() {
  battles.update();
  const bool linked = client_.link && client_.link->isOpen();
  // Assigns only when the truth value differs, so a truthy `linkSession` that is already there
  // keeps its content while the link stays open.
  if (linked != game_.linkSession.truthy()) game_.linkSession = linked ? Value(true) : Value();
}

// If the chat can't start, neither screen nor poll is set. Otherwise the script waits until the
// chat itself is inactive; that works without a UI too, when no screen is pushed.
Space::SpecialAnswer Club::enterChat(ScriptContext& ctx) {
  return entry.run(ctx, {.min = 2, .max = 5, .wire = "chat"}, [this, &ctx] {
    if (!chat.start(client_.link, [this](std::string_view) { client_.ask(table({{"op", "leave"}})); })) return;
    if (game_.ui) game_.stack->push(make<UnionChat>(game_, chat));
    ctx.nativePoll = [this] { return !chat.isActive(); };
  });
}

void Club::addSpecials() {
  auto& specials = game_.space->specials;
  // Wraps each handler so that without a session it gives the default answer and runs nothing.
  auto add = [&](const char* name, auto run) {
    specials[name] = [this, run](ScriptContext& ctx) -> Space::SpecialAnswer {
      if (!game_.session) return {};
      return run(*this, ctx);
    };
  };
  add("TryBattleLinkup", [](Club& club, ScriptContext& ctx) { return club.battles.tryBattleLinkup(ctx); });
  add("TryRecordMixLinkup", [](Club& club, ScriptContext& ctx) { return club.battles.tryRecordMixLinkup(ctx); });
  add("EnterColosseumPlayerSpot", [](Club& club, ScriptContext& ctx) { return club.battles.enterColosseumPlayerSpot(ctx); });
  add("EnterChatRoom", [](Club& club, ScriptContext& ctx) { return club.enterChat(ctx); });
  add("HasEnoughMonsForDoubleBattle",
      [](Club& club, ScriptContext&) { return Space::SpecialAnswer{.result = club.battles.hasEnoughMonsForDoubleBattle()}; });
  add("CloseLink", [](Club& club, ScriptContext&) {
    club.client_.ask(table({{"op", "leave"}}));
    // There may be no link left, but the battles are reset either way.
    if (club.client_.link) club.client_.link->close("left");
    club.battles.reset();
    return Space::SpecialAnswer{};
  });
}

}  // namespace links
