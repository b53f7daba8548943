/*
 * Connects the scripts of a running generation 3 game to online play. `addSpecials` registers the
 * script commands. The linkup commands lead through `entry`, which finds a group, and later ones
 * seat the players, warp them to a room or open the chat. A command that has to wait puts a
 * function into `ctx.nativePoll`, which returns true when the wait is over. `update` drives
 * battles and rooms and keeps `linkSession` in step with the connection.
 */
#include "link/cable_club.hpp"

#include "gen3/field/field.hpp"
#include "gen3/video/message_box.hpp"
#include "link/union_chat.hpp"

namespace links {

using gen3::ScriptContext, gen3::Space;

// `entry` is built before `battles`, yet its callback reaches `battles` through `this`, so it must
// not be called until construction is complete.
CableClub::CableClub(gen3::Game& game, Online& online, Start startBattle)
    : entry(
          game, online.client, [&game, &online] { online.connect(game, game.session ? game.session->name : ""); },
          [this](Linkup code) { battles.setScriptResult(code); }),
      battles(game,
              {.link = [&online] { return online.client.link; },
               .closeLink =
                   [&online](std::string_view) {
                     online.client.ask(table({{"op", "leave"}}));
                   },
               .startBattle = startBattle ? std::move(startBattle) : [&game](const Value& foe, gen3::BattleRequest request) -> Result<> {
                 gen3::Field* field = gen3::Field::of(game);
                 // Without a field there is nowhere to start the battle, and the caller gets an
                 // error instead.
                 return field ? field->battles->start(foe, std::move(request)) : Result<>(fail("no field"));
               },
               .lobby = [this](ScriptContext& ctx, const LinkupSpec& spec,
                               std::function<void()> handshake) { return entry.run(ctx, spec, std::move(handshake)); },
               .scriptCodes = online.catalog.code("linkup")}),
      chat(game),
      rooms(game, online, battles, chat),
      game_(game),
      client_(online.client) {
  addSpecials();
  online.watchTrades(game, 3);
}

void CableClub::update() {
  battles.update();
  rooms.update();
  const bool linked = client_.link && client_.link->isOpen();
  // Written only when the connection opens or closes, not on every update.
  if (linked != game_.linkSession.truthy()) game_.linkSession = linked ? Value(true) : Value();
}

void CableClub::leave() {
  rooms.leave();
  game_.linkSession = {};
}

Space::SpecialAnswer CableClub::enterChat(ScriptContext& ctx) {
  // Naming the wire here means that `entry` doesn't derive a room from a link type. The function
  // passed in runs later, from `CableEntry::poll`, when the group is complete and the link is
  // ready.
  return entry.run(ctx, {.min = 2, .max = 5, .wire = "chat"}, [this, &ctx] {
    if (!chat.start(client_.link, [this](std::string_view) { client_.ask(table({{"op", "leave"}})); })) return;
    if (game_.ui) game_.stack->push(make<UnionChat>(game_, chat));
    // Takes the place of the poll of `entry`, so the script waits until the chat is no longer
    // active.
    ctx.nativePoll = [this] { return !chat.isActive(); };
  });
}

// In a battle of four each player brings three creatures, and chooses them before the others are shown.
Space::SpecialAnswer CableClub::sitDownToFight(ScriptContext& ctx) {
  constexpr int EACH = 3;
  const gen3::ScriptLink script{*game_.space};
  // A choice from an earlier battle must not carry over, also where no new one is made.
  battles.chosenOrder.clear();
  if (script.getVar(gen3::ScriptLink::VAR_0x8004) != LB::MULTI || !script.yieldHost()) {
    waitForOthers(ctx);
    return Space::SpecialAnswer{};
  }
  // The poll below holds the talk, which therefore lives on after this method returns.
  const auto talk = std::make_shared<gen3::Talk>(game_, [this](gen3::Talk& t) { battles.chosenOrder = LinkRooms::choose(t, EACH); });
  ctx.nativePoll = [this, talk, &ctx] {
    // While the talk still has steps to do, the script keeps waiting.
    if (talk->step()) return false;
    waitForOthers(ctx);  // replaces this poll
    return true;
  };
  return {};
}

// Cancelling closes the connection, so that the others do not start without this player.
void CableClub::waitForOthers(ScriptContext& ctx) {
  battles.enterColosseumPlayerSpot(ctx);
  // If no poll was installed there is nothing to wait for, and no message is shown.
  if (!ctx.nativePoll) return;
  const char* whom = battles.mode == LB::MULTI ? "Waiting for the others…" : "Waiting for the other player…";
  if (game_.messageBox) game_.messageBox->showStay(game_.strings(whom));
  // The poll installed by `battles` is moved into `begins` first, then wrapped: the new one adds
  // the B key and closes the message at the end.
  ctx.nativePoll = [this, begins = std::move(ctx.nativePoll)] {
    const bool tired = game_.input->wasPressed("b");
    if (tired) rooms.disconnect();
    // After B, `begins` isn't asked any more, and the wait ends at once.
    if (!tired && !begins()) return false;
    if (game_.messageBox) game_.messageBox->closeStay();
    return true;
  };
}

Space::SpecialAnswer CableClub::sitDownToTrade(ScriptContext& ctx) {
  // Trading needs an open link in a room, a screen, and a script that can yield. If one is
  // missing, the script goes on without a poll.
  const bool open = client_.room && client_.link && client_.link->isOpen();
  if (!open || !game_.ui || !gen3::ScriptLink{*game_.space}.yieldHost()) return {};
  // Shared by the trade's callback and the poll, because both outlive this call.
  auto over = std::make_shared<bool>(false);
  // The callback keeps its own reference to the link, so `leaveTable` still has one if the client
  // has let go of it by then.
  rooms.trade([over, link = client_.link] {
    Trade::leaveTable(*link);
    *over = true;
  });
  ctx.nativePoll = [over] { return *over; };
  return {};
}

// Warps to the room of the agreed activity, or to the union room when there is no connection.
Space::SpecialAnswer CableClub::goToRoom(ScriptContext& ctx) {
  const bool open = client_.link && client_.link->isOpen();
  // Every link type except a trade leads to the colosseum.
  const auto room = !open                                        ? LinkRooms::Room::Union
                    : client_.link->linkType == link_type::TRADE ? LinkRooms::Room::Trade
                                                                 : LinkRooms::Room::Colosseum;
  // If the room can't be entered, no poll is installed and the script doesn't wait.
  if (!rooms.enter(room)) return {};
  ctx.nativePoll = [this, &ctx] {  // the script goes on after the warp
    if (!game_.field->warpBusy()) gen3::ScriptVm::leave(ctx);
    // The poll never returns true itself. Once the warp is over, `ScriptVm::leave` is called
    // instead.
    return false;
  };
  return {};
}

void CableClub::addSpecials() {
  auto& specials = game_.space->specials;
  auto add = [&](const char* name, auto run) {
    // Every command answers with nothing while no session is loaded, so the functions below may
    // use `game.session` unchecked. The stored functions hold `this`, so the club must outlive
    // their use.
    specials[name] = [this, run](ScriptContext& ctx) -> Space::SpecialAnswer {
      if (!game_.session) return {};
      return run(*this, ctx);
    };
  };
  add("TryBattleLinkup", [](CableClub& club, ScriptContext& ctx) { return club.battles.tryBattleLinkup(ctx); });
  add("TryRecordMixLinkup", [](CableClub& club, ScriptContext& ctx) { return club.battles.tryRecordMixLinkup(ctx); });
  add("TryTradeLinkup", [](CableClub& club, ScriptContext& ctx) { return club.battles.tryTradeLinkup(ctx); });
  add("EnterColosseumPlayerSpot", [](CableClub& club, ScriptContext& ctx) { return club.sitDownToFight(ctx); });
  add("EnterTradeSeat", [](CableClub& club, ScriptContext& ctx) { return club.sitDownToTrade(ctx); });
  add("DoCableClubWarp", [](CableClub& club, ScriptContext& ctx) { return club.goToRoom(ctx); });
  add("SetCableClubWarp", [](CableClub& club, ScriptContext&) {  // sets the warp back
    const gen3::Game& game = club.game_;
    // Stores the current map and the player's cell, so it has to run before the warp to the room
    // changes them.
    game.session->dynamicWarp = table({{"map", game.map.current}, {"warpId", 0xFF}, {"x", game.player->cellX}, {"y", game.player->cellY}});
    return Space::SpecialAnswer{};
  });
  add("EnterChatRoom", [](CableClub& club, ScriptContext& ctx) { return club.enterChat(ctx); });
  add("HasEnoughMonsForDoubleBattle",
      [](CableClub& club, ScriptContext&) { return Space::SpecialAnswer{.result = club.battles.hasEnoughMonsForDoubleBattle()}; });
  add("CloseLink", [](CableClub& club, ScriptContext&) {
    club.rooms.disconnect();
    return Space::SpecialAnswer{};
  });
}

}  // namespace links
