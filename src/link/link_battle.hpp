// `LB`: a linked battle of generation 3, from the handshake to the win and loss records. It sends this player's choices, passes the others'
// choices to the battle, and compares digests after every turn to detect a desync.
#pragma once

#include "gen3/battle/battle_hash.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/scripts/script_link.hpp"
#include "link/host_rules.hpp"
#include "link/link.hpp"

namespace links {

struct LinkPlayerInfo {
  std::string name;
  int trainerId = 0, gender = 0;
};

// Scripts of the cartridge compare these, as `LB::setScriptResult` numbers them.
enum class Linkup { Ongoing, Success, Failed, ConnectionError, WrongNumPlayers, DiffSelections, PlayerNotReady, PartnerNotReady };

struct LinkupSpec {
  int min = 2, max = 2, linkType = 0;
  std::string wire{};  // the relay's name for the activity, where the type does not determine it
};

class LB final : public gen3::LinkBattle {
 public:
  enum Mode { SINGLE = 1, DOUBLE = 2, MULTI = 5 };  // the values that the cable club's scripts use
  enum Outcome { WON = 1, LOST = 2, DREW = 3, RAN = 128 };
  enum class State : uint8_t { Off, Linkup, Seat, Setup, ArenaSetup, SpectateSetup, Battle, Done };
  using ResultHandler = std::function<void(std::string_view result)>;  // "win" "lose" "draw"; "error": the battle never began

  struct Callbacks {
    std::function<std::shared_ptr<Link>()> link;               // null: none is up
    std::function<void(std::string_view reason)> closeLink{};  // empty: closing it is enough
    std::function<Result<>(const Value& foe, gen3::BattleRequest request)> startBattle;
    // Opens the lobby when there is no connection yet. It calls the handshake once there is one.
    std::function<gen3::Space::SpecialAnswer(gen3::ScriptContext&, const LinkupSpec&, std::function<void()> handshake)> lobby{};
    Value scriptCodes{};  // by name, where the cartridge's scripts have numbers of their own
  };
  struct ArenaOptions {  // a battle away from the field, which the launcher arranged
    int mode = SINGLE;
    bool headless = false, autoFight = false;
    Value party{};  // packed; none: the save's party
    std::optional<int> forceLevel{};
  };
  struct SpectatorOptions {
    int mode = SINGLE;
    bool headless = false;
    std::optional<int> forceLevel{};
  };

  LB(gen3::Game& game, Callbacks callbacks);
  ~LB() override;
  LB(const LB&) = delete;

  bool update();  // once per step, before the game's own update; false: nothing is running

  // --- link_battle_linkup.cpp: from the club's desk to a seat
  gen3::Space::SpecialAnswer tryBattleLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer tryTradeLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer tryRecordMixLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer createLinkupTask(gen3::ScriptContext& ctx, const LinkupSpec& spec);
  gen3::Space::SpecialAnswer enterColosseumPlayerSpot(gen3::ScriptContext& ctx);
  int hasEnoughMonsForDoubleBattle();
  void setScriptResult(Linkup code);                                                  // the script that waits
  Result<> startUnionRoomBattle(ResultHandler onResult, std::vector<int> team = {});  // a failure is one word
  bool pumpUnionSetup();  // once per step, until it returns true or `state` is Off
  void reset();

  // --- link_battle_arena.cpp
  bool startArena(const ArenaOptions& arena, ResultHandler onResult);
  void startSpectator(const SpectatorOptions& watched, ResultHandler onResult);
  bool isSpectatorBehind() const;  // the players are more than a turn ahead of what is shown

  // --- link_battle_setup.cpp
  Result<> validateParty(int mode, bool inUnionRoom) const;  // a failure is one word
  Result<Ref<Table>> unpackParty(const Value& packed) const;
  int unionRoomTrainerClass() const;

  // --- link_battle_turns.cpp: the battle's questions about its peers
  bool isActive() override { return state == State::Setup || state == State::Battle; }
  bool linkOpen() override;
  bool peerDropped() override;
  bool peerAhead(int seat, int turn) override;
  int turn() override { return turn_; }
  void sendChoice(int turn, const Choice& own) override;
  void sendSwitch(int slot) override;
  const Choice* choice(int seat, int turn) override;
  void forget(int seat, int turn) override { choices_[size_t(seat & 3)].erase(turn); }
  std::optional<int> replacement(int seat) override;
  void beginSpectatedTurn(int turn) override;
  void desync(int turn, std::string_view component, std::optional<int> seat = {}) override;
  void protocolError(std::string_view component) override { desync(turn_, component); }

  State state = State::Off;
  int mode = SINGLE;
  LinkPlayerInfo peer;                      // the opponent; in a battle of four the one opposite this player
  std::optional<int> outcome;               // set once the battle is over
  std::string endReason;                    // why it ended early or never began
  std::vector<int> chosenOrder;             // party slots in the order that the player chose on the party screen
  std::vector<std::string> log;             // the most recent lines
  std::map<int, gen3::BattleHash> history;  // by turn; with `keepsRaw` it includes the digested texts
  bool keepsRaw = false;

 private:
  static constexpr int SEATS = 4, LAST_TURN = 4096;
  struct Setup {
    LinkPlayerInfo who;
    Value party, enigma, hostRules;
  };
  struct PeerHash {
    std::string value;
    std::array<std::string, 5> parts;
  };
  struct PeerOutcome {
    int outcome;
    bool compared = false;
  };
  using Setups = std::array<std::optional<Setup>, SEATS>;

  template <class... V>
  void note(std::string_view what, const V&... values) {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    keepLine(base::Logger::message(what, list));
  }
  void keepLine(std::string line);
  double now() const { return game_.services.clock.now(); }
  std::shared_ptr<Link> link() const { return callbacks_.link ? callbacks_.link() : nullptr; }
  std::shared_ptr<Link> openLink() const;  // null: none, or it is closed
  gen3::ScriptLink script() const { return {*game_.space}; }
  void endIfPeerSilent();
  void receiveForfeit(const Table& message);
  int playerNumber() const;                                                                      // seat 0 is the host
  bool isOnSameSide(int seat) const { return mode == MULTI && seat % 2 == playerNumber() % 2; }  // on the same side
  int players() const { return mode == MULTI ? SEATS : 2; }
  bool offField() const { return arena_ || watched_; }
  void resetBattle();

  // setup
  LinkPlayerInfo localPlayer() const;
  std::optional<int> forcedLevel() const;
  Ref<Table> battleParty() const;
  const Value& myPacked();
  Result<Ref<Table>> myParty();
  std::string_view applyLinkStats(gen3::Creature& dez) const;
  bool sendSetup();
  std::optional<std::pair<int, Setup>> takeSetup(Link& from);  // with the seat that sent it
  Result<> applyHostRules(const Setup& host);
  int pictureOf(const LinkPlayerInfo& who) const;
  Value unionRoomClasses() const;
  std::optional<int> battleSong(int leadingTrainerId) const;
  Value foeOf(std::string_view name, const Ref<Table>& party) const;
  Ref<Table> factsOf(const LinkPlayerInfo& other, int leadingTrainerId);
  Result<> begin(const Setup& theirs, const ResultHandler& onResult);
  Result<> beginMulti(const Setups& setups, const ResultHandler& onResult);
  Result<> start(const Value& foe, const Ref<Table>& facts, const ResultHandler& onResult);
  Result<> refuse(const std::string& why, const ResultHandler& onResult,
                  std::string_view watched = "a party");  // the last: what a spectator refused

  // turns
  int senderIndex(const Table& message) const;
  void pump();
  void receiveChoice(const Table& message);
  void receiveSwitch(const Table& message);
  void receiveHash(const Table& message);
  void checkpoint(int turn);
  void checkHashes();

  // link_battle_end.cpp
  static int outcomeCode(std::string_view result);
  static std::string_view outcomeWord(int code);
  void receiveOutcome(const Table& message);
  void compareOutcomes();
  void finish(std::string_view result);
  void report(std::string_view word);
  void updateWinRecords(int code);
  bool peerDone() const;
  void saveAfterwards();

  // linkup, arena
  int scriptCode(std::string_view name, int otherwise) const { return callbacks_.scriptCodes[name].whole(otherwise); }
  Linkup linkupStatus(const LinkupSpec& spec, const std::vector<Value>& peers) const;
  bool pollLinkup(const LinkupSpec& spec, int& polls);
  void agreeOnSeed(const Link& up);
  bool exchange();  // true: everybody's setup is in, and the own one is out
  void beginExchanged(const ResultHandler& onResult);
  void stepArena();
  void stepSpectator();
  void watch(const Value& foe, const Ref<Table>& facts, const LinkPlayerInfo& first);
  void endWatching(std::string_view word);

  gen3::Game& game_;
  Callbacks callbacks_;
  HostRules rules_;
  std::string hostVersion_;  // the edition whose move table applies; empty: each machine's own
  bool unionRoom_ = false, started_ = false, reported_ = false, drained_ = false;
  std::optional<uint32_t> seed_;
  std::unique_ptr<gen3::CountedRandom> chance_;
  std::shared_ptr<Link> lastLink_;  // the last open link: its received messages can still be taken
  std::optional<ArenaOptions> arena_;
  std::optional<SpectatorOptions> watched_;
  ResultHandler onResult_;  // for a battle that is being set up or watched

  // Before the battle.
  int seat_ = 0;  // in the colosseum
  std::set<int> seated_;
  Setups setups_;
  bool setupSent_ = false;
  std::vector<int> team_;
  Value packed_;
  Ref<Table> unpacked_;

  // During the battle.
  int turn_ = 0;
  std::array<std::map<int, Choice>, SEATS> choices_;
  std::array<int, SEATS> lastChoice_{}, lastHash_{};
  std::array<std::deque<int>, SEATS> switches_;
  std::array<std::map<int, PeerHash>, SEATS> hashes_;
  std::array<std::optional<PeerOutcome>, SEATS> outcomes_;
  struct Stop {
    std::string_view result, why;
    std::string line;
  };
  std::optional<Stop> stop_;  // a peer's message ends the battle at the next step

  // Time limits, so that no player can delay a battle for ever. In seconds, not steps: machines may run at different speeds.
  static constexpr double MAX_WAIT = 5 * 60;
  double waitsSince_ = 0, choseAt_ = 0;  // since when this machine has waited for a peer; when this player last chose
  int awaited_ = 1;                      // the seat that this machine waits for
};

// Players of the two families can trade only once both have finished their stories.
Linkup tradeLinkupStatus(const gen3::Game& game, const Link& link);

// Starts a battle without a field around it.
Result<> startArenaBattle(gen3::Game& game, const Value& foe, gen3::BattleRequest request);

}  // namespace links
