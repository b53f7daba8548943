// `LB`: a linked battle of generation 3, from the handshake to the records. It tells the others what this player chooses, hands their
// choices to the battle, and compares after every turn whether all machines have come to the same.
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

// Scripts of the cartridge compare these, as `LB::tell` numbers them.
enum class Linkup { Ongoing, Success, Failed, ConnectionError, WrongNumPlayers, DiffSelections, PlayerNotReady, PartnerNotReady };

struct LinkupSpec {
  int min = 2, max = 2, linkType = 0;
  std::string wire{};  // what the relay calls it, where that does not follow from the type
};

class LB final : public gen3::LinkBattle {
 public:
  enum Mode { SINGLE = 1, DOUBLE = 2, MULTI = 5 };  // as the club's desk has them in its variable
  enum Outcome { WON = 1, LOST = 2, DREW = 3, RAN = 128 };
  enum class State : uint8_t { Off, Linkup, Seat, Setup, ArenaSetup, SpectateSetup, Battle, Done };
  using Told = std::function<void(std::string_view result)>;  // "win" "lose" "draw"; "error": it never began

  struct Lent {
    std::function<std::shared_ptr<Link>()> link;               // null: none is up
    std::function<void(std::string_view reason)> closeLink{};  // empty: closing it is enough
    std::function<Result<>(const Value& foe, gen3::BattleRequest request)> startBattle;
    // Where nothing is connected yet: the lobby. It calls the handshake once it is.
    std::function<gen3::Space::SpecialAnswer(gen3::ScriptContext&, const LinkupSpec&, std::function<void()> handshake)> lobby{};
    Value scriptCodes{};  // by name, where the cartridge's scripts have numbers of their own
  };
  struct Arena {  // a battle away from the field, which the launcher arranged
    int mode = SINGLE;
    bool headless = false, autoFight = false;
    Value party{};  // packed; none: that of the save
    std::optional<int> forceLevel{};
  };
  struct Watched {
    int mode = SINGLE;
    bool headless = false;
    std::optional<int> forceLevel{};
  };

  LB(gen3::Game& game, Lent lent);
  ~LB() override;
  LB(const LB&) = delete;

  bool update();  // a step, before the game's own; false: there is nothing to do

  // --- link_battle_linkup.cpp: from the desk to the seat
  gen3::Space::SpecialAnswer tryBattleLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer tryTradeLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer tryRecordMixLinkup(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer createLinkupTask(gen3::ScriptContext& ctx, const LinkupSpec& spec);
  gen3::Space::SpecialAnswer enterColosseumPlayerSpot(gen3::ScriptContext& ctx);
  int hasEnoughMonsForDoubleBattle();
  void tell(Linkup code);                                                // the script that waits
  Result<> startUnionRoomBattle(Told told, std::vector<int> team = {});  // a failure is one word
  bool pumpUnionSetup();                                                 // each step, until it answers true or `state` is off
  void reset();

  // --- link_battle_arena.cpp
  bool startArena(const Arena& arena, Told told);
  void startSpectator(const Watched& watched, Told told);
  bool spectatorBehind() const;  // the players are more than a turn ahead

  // --- link_battle_setup.cpp
  Result<> validateParty(int mode, bool inUnionRoom) const;  // a failure is one word
  Result<Ref<Table>> unpackParty(const Value& packed) const;
  int unionRoomTrainerClass() const;

  // --- link_battle_turns.cpp: what the battle asks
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
  LinkPlayerInfo peer;                      // the opponent; of four players the one that faces this one
  std::optional<int> outcome;               // once it is over
  std::string endReason;                    // why it ended early, or never began
  std::vector<int> chosenOrder;             // of party slots, by the screen that asked for them
  std::vector<std::string> log;             // the last lines
  std::map<int, gen3::BattleHash> history;  // by turn; with `keepsRaw` their texts too
  bool keepsRaw = false;

 private:
  static constexpr int SEATS = 4, LAST_TURN = 4096;
  struct Setup {
    LinkPlayerInfo who;
    Value party, enigma, hostRules;
  };
  struct Shown {  // what a battle is told besides who fights
    std::string name;
    int picture = 135;
    std::optional<int> song;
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
  std::shared_ptr<Link> link() const { return lent_.link ? lent_.link() : nullptr; }
  std::shared_ptr<Link> openLink() const;  // null: none, or closed
  gen3::ScriptLink script() const { return {*game_.space}; }
  void countSilence();
  void hearForfeit(const Table& message);
  int playerNumber() const;                                                                // seat 0 leads
  bool beside(int seat) const { return mode == MULTI && seat % 2 == playerNumber() % 2; }  // a friend
  int players() const { return mode == MULTI ? SEATS : 2; }
  bool offField() const { return arena_ || watched_; }
  void freshBattle();

  // setup
  LinkPlayerInfo localPlayer() const;
  std::optional<int> forcedLevel() const;
  Ref<Table> battleParty() const;
  const Value& myPacked();
  Result<Ref<Table>> myParty();
  std::string_view applyLinkStats(gen3::Creature& dez) const;
  bool sendSetup();
  std::optional<std::pair<int, Setup>> takeSetup(Link& from);  // and who sent it
  Result<> applyHostRules(const Setup& host);
  int pictureOf(const LinkPlayerInfo& who) const;
  Value unionRoomClasses() const;
  std::optional<int> battleSong(int leadingTrainerId) const;
  Value foeOf(std::string_view name, const Ref<Table>& party) const;
  Ref<Table> factsOf(const LinkPlayerInfo& other, int leadingTrainerId);
  Result<> begin(const Setup& theirs, const Told& told);
  Result<> beginMulti(const Setups& setups, const Told& told);
  Result<> start(const Value& foe, const Ref<Table>& facts, const Told& told);
  Result<> refuse(const std::string& why, const Told& told, std::string_view watched = "a party");  // the last: what a spectator refused

  // turns
  int placeOf(const Table& message) const;
  void pump();
  void hearChoice(const Table& message);
  void hearSwitch(const Table& message);
  void hearHash(const Table& message);
  void checkpoint(int turn);
  void checkHashes();

  // link_battle_end.cpp
  static int codeOf(std::string_view result);
  static std::string_view wordOf(int code);
  void hearOutcome(const Table& message);
  void compareOutcomes();
  void finish(std::string_view result);
  void report(std::string_view word);
  void keepRecords(int code);
  bool peerDone() const;
  void saveAfterwards();

  // linkup, arena
  int scriptCode(std::string_view name, int otherwise) const { return lent_.scriptCodes[name].whole(otherwise); }
  Linkup judge(const LinkupSpec& spec, const std::vector<Value>& peers) const;
  bool pollLinkup(const LinkupSpec& spec, int& polls);
  void dealSeed(const Link& up);
  bool exchange();  // true: everybody's setup is in, and the own one is out
  void beginExchanged(const Told& told);
  void stepArena();
  void stepSpectator();
  void watch(const Value& foe, const Ref<Table>& facts, const LinkPlayerInfo& first);
  void endWatching(std::string_view word);

  gen3::Game& game_;
  Lent lent_;
  HostRules rules_;
  std::string hostVersion_;  // whose rules hold; empty: everybody's own
  bool unionRoom_ = false, started_ = false, reported_ = false, drained_ = false;
  std::optional<uint32_t> seed_;
  std::unique_ptr<gen3::CountedRandom> chance_;
  std::shared_ptr<Link> heard_;  // the last one that was up: what has come can still be taken
  std::optional<Arena> arena_;
  std::optional<Watched> watched_;
  Told told_;  // of a battle that is still being set up, or watched

  // Before it begins.
  int seat_ = 0;  // in the colosseum
  std::set<int> seated_;
  Setups setups_;
  bool setupSent_ = false;
  std::vector<int> team_;
  Value packed_;
  Ref<Table> unpacked_;

  // Turn by turn.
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
  std::optional<Stop> stop_;  // what a peer has said ends the battle with the next step

  // Time limits, so that no player can hold up a battle for ever. In seconds, not steps: machines step at different speeds.
  static constexpr double PATIENCE = 5 * 60;
  double waitsSince_ = 0, choseAt_ = 0;  // this machine for somebody; this player
  int awaited_ = 1;                      // the seat that it waits for
};

// Between the families only those trade who have seen all of their own world.
Linkup tradeBetween(const gen3::Game& game, const Link& link);

// A battle without a field around it.
Result<> startAway(gen3::Game& game, const Value& foe, gen3::BattleRequest request);

}  // namespace links
