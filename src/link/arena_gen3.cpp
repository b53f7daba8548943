/*
 * Runs a battle of generation 3 between invited players, or lets a spectator follow it. `update`
 * polls `peerFinder` until there is a match, `begin` then greets the others and starts `lb`, and
 * from then on each update drives `lb`. The callback given to `lb` only stores a word in `result`,
 * and `finish` returns to the launcher once no battle is active. `helloOf` builds the greeting,
 * which the cable club's entry sends too.
 */
#include "link/arena_gen3.hpp"

#include "base/logger.hpp"
#include "gen3/creatures/party.hpp"
#include "link/cable_entry.hpp"
#include "link/peer_finder.hpp"
#include "link/trainer_card.hpp"

namespace links {

using gen3::Owner;

// Works without a session as well: name and card are then empty and the numbers 0. Only the low 16
// bits of the trainer's id are sent, so 0x12345678 goes out as 0x5678.
Ref<Table> helloOf(gen3::Game& game, int linkType) {
  constexpr int ALL_KINDS = 1, FINISHED = 2;
  const gen3::Profile& profile = game.profile();
  const auto flag = [&](const char* name) {
    const auto id = game.constantSet().flag(name);
    // A flag that this edition doesn't define counts as not set.
    return id && game.session && game.flags.getFlag(game.session, int(*id));
  };
  // The two flags are bits of one number: both set give 3, only the second gives 2.
  const int progress = (flag("FLAG_SYS_NATIONAL_DEX") ? ALL_KINDS : 0) | (flag("FLAG_SYS_GAME_CLEAR") ? FINISHED : 0);
  HostRules rules(*game.kivvet, game.battle->env().moves);
  return table(
      {{"gen", 3},
       {"version", profile.id},
       {"name", game.session ? game.session->name : ""},
       {"trainerId", game.session ? game.session->trainerId & 0xFFFF : 0},
       {"gender", game.session ? gen3::Party::otGender(*game.session) : 0},
       {"card", game.session ? Value(cardOf(game)) : Value()},
       {"linkType", linkType},
       {"game3", table({{"linkType", linkType}, {"version", profile.id}, {"progressFlags", progress}, {"moves", rules.digests()}})}});
}

namespace {

// Anything other than "double" or "multi", also a missing mode, means a single battle.
int modeOf(const Value& spec) { return spec["mode"] == "double" ? LB::DOUBLE : spec["mode"] == "multi" ? LB::MULTI : LB::SINGLE; }

struct ArenaOfGen3 final : gen3::ArenaScreen {
  // `owner.session` must exist, since its name is read here. The callbacks read `match` when they
  // are called, so `lb` sees the link as soon as `update` has found it.
  ArenaOfGen3(Owner& owner, Online& online, const Value& spec)
      : owner(owner),
        spec(spec),
        mode(modeOf(spec)),
        client(online.client),
        peerFinder(client, spec, activityName(arenaLinkType(mode)), owner.session->name.empty() ? "PLAYER" : owner.session->name),
        lb(owner, {.link = [this] { return match; },
                   .closeLink =
                       [this](std::string_view) {
                         client.ask(table({{"op", "leave"}}));
                       },
                   .startBattle = [&owner](const Value& foe,
                                           gen3::BattleRequest request) { return startArenaBattle(owner, foe, std::move(request)); }}) {
    owner.linkSession = true;
  }

  void update(double) override {
    if (left) return;
    if (!match) {
      match = peerFinder.poll(owner.services.clock.now());
      if (!match && !peerFinder.why().empty()) return finish(peerFinder.why());
      if (match) begin();
    }
    // B leaves only while nothing is decided and no battle is running. During a battle the key
    // belongs to the battle.
    if (result.empty() && !owner.battle->isActive() && owner.input->wasPressed("b")) return finish("left");
    lb.update();
    // A negative seat marks a spectator, who may have to catch up with the players.
    if (match && match->seat() < 0) keepPace(owner, lb.isSpectatorBehind());
    // The result can arrive while the battle is still active, so it waits in `result` until the
    // battle has ended.
    if (!result.empty() && !owner.battle->isActive()) finish(result);
  }

  void begin() {
    std::optional<int> level;
    // A level outside the range is moved to its edge: 120 becomes 100, and 0 becomes 1. Without a
    // number no level is forced.
    if (const Value forced = spec["profile"]["rule"]["forceLevel"]; forced.isNumber()) level = std::clamp(forced.whole(), 1, 100);
    auto told = [this](std::string_view word) { result = word; };
    // A spectator sends no greeting and brings no team.
    if (match->seat() < 0) return lb.startSpectator({.mode = mode, .headless = spec["headless"].truthy(), .forceLevel = level}, told);
    match->hello(helloOf(owner, arenaLinkType(mode)));
    lb.startArena({.mode = mode,
                   .headless = spec["headless"].truthy(),
                   .autoFight = spec["autoFight"].truthy(),
                   .party = spec["myParty"],
                   .forceLevel = level},
                  told);
  }

  void draw() override {
    if (!owner.ui || !owner.ui->graphics) return;
    owner.ui->window.print(owner.strings("Waiting for the\nother player…"), 3, 8);
  }

  void finish(const std::string& how) {
    // Set first, so that later updates do nothing and the launcher is told once.
    left = true;
    Logger::info("arena: %s%s", how, how == "error" ? ": " + lb.endReason : "");
    if (how == "left") client.ask(table({{"op", "leave"}}));
    owner.linkSession = {};
    if (owner.returnToLauncher) owner.returnToLauncher(table({{"tab", "online"}, {"result", inWords(how)}}));
  }

  // What the launcher tells the player, who saw the battle end early or not begin.
  std::string inWords(const std::string& how) const {
    // The order of the tests matters: leaving by choice needs no words, a spectator hears only
    // "over", and a lost peer outranks whatever result came with it.
    const std::string& why = lb.endReason;
    if (how == "left") return "";
    if (match && match->seat() < 0) return "over";
    if (why == "peer_dropped" || why == "peer_left") return owner.strings("The other player is gone.");
    return how == "error" ? owner.strings("The battle couldn't start: %s.", why) : how;
  }

  Owner& owner;
  Value spec;
  // Declared before `peerFinder`, whose initialiser derives the activity's name from it.
  int mode;
  Client& client;
  PeerFinder peerFinder;
  std::shared_ptr<Link> match;
  LB lb;
  std::string result;
  bool left = false;
};

}  // namespace

std::unique_ptr<gen3::ArenaScreen> arenaOfGen3(Owner& owner, Online& online, const Value& spec) {
  return std::make_unique<ArenaOfGen3>(owner, online, spec);
}

}  // namespace links
