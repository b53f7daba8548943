/*
 * Keeps the machines of one contest in step by swapping blocks under agreed keys. `exchange` and
 * `fromLeader` are polls: the caller repeats the same key until an answer or a failure comes, and
 * only the first call sends. After `enter`, `step` swaps entries, shares the leader's seed, builds
 * the contest on every machine and compares digests of the result. `exchangeMoves` and
 * `exchangeFinalStandings` then work on that contest in the same way.
 */
#include "link/contest_link.hpp"

#include "base/format.hpp"
#include "base/logger.hpp"
#include "gen3/battle/battle_hash.hpp"
#include "gen3/creatures/ribbons.hpp"
#include "gen3/session/profile.hpp"

namespace links {

static constexpr const char* BLOCK = "game3_contest_block";
static constexpr const char* ABORT = "game3_contest_abort";

// At least two seats are expected even if the link lists fewer players, so an exchange then waits
// for the second seat instead of completing alone.
ContestLink::ContestLink(std::shared_ptr<Link> link, bool wireless)
    : link_(std::move(link)), seat_(link_->seat()), count_(std::clamp(int(link_->players().size()), 2, CONTESTANTS)) {
  if (wireless) flags_ |= IS_WIRELESS;
  for (const Link::Player& player : link_->players()) {
    const gen3::Profile* from = gen3::Profile::find(Value(player.hello)["version"].text());
    if (from && from->dunlow()) flags_ |= HAS_DUNLOW_PLAYER;
  }
}

// --- exchanging blocks

// A block counts only for its sender's own seat, and only the first one for each key.
void ContestLink::pump() {
  // Bounds the work of one poll; further blocks stay in the link for the next one.
  constexpr int AT_ONCE = 64;
  constexpr size_t KEYS = 64;  // more than any contest needs
  for (int i = 0; i < AT_ONCE; ++i) {
    const Ref<Table> said = link_->take(BLOCK);
    if (!said) break;
    const Value key = said->get("key");
    // Once 64 keys are known, blocks for new keys are dropped while known keys still fill up.
    // `try_emplace` keeps the first block, so a repeated message can't change an answer already
    // used.
    if (said->get("from") == said->get("seat") && key.isText() && (blocks_.size() < KEYS || blocks_.contains(key.text())))
      blocks_[std::string(key.text())].try_emplace(said->get("seat").whole(-1), said->get("data"));
  }
  if (const Ref<Table> said = link_->take(ABORT); said && said->get("from") == said->get("seat")) aborted_ = true;
}

// A key is sent once; later calls return at once, even with a different block. The own block is
// stored here directly, so `exchange` counts this seat without an echo from the link.
bool ContestLink::send(const std::string& key, const Value& block) {
  if (!sent_.insert(key).second) return true;
  blocks_[key].try_emplace(seat_, block);
  return isOpen() && link_->send(table({{"type", BLOCK}, {"key", key}, {"from", seat_}, {"data", block}}));
}

void ContestLink::abort() {
  if (link_->isOpen()) link_->send(table({{"type", ABORT}, {"from", seat_}}));
  aborted_ = true;
}

// Counts polls, not seconds: the 3601st unanswered poll for one key gives "timeout". Another key
// starts the count again, as does a finished one, because the callers clear `waitsFor_`.
std::string_view ContestLink::wait(const std::string& key) {
  constexpr int MAX_WAIT = 3600;
  if (waitsFor_ != key) {
    waitsFor_ = key;
    waited_ = 0;
  }
  ++waited_;
  return !isOpen() ? "closed" : waited_ > MAX_WAIT ? "timeout" : "";
}

auto ContestLink::exchange(const std::string& key, const Value& block) -> Answer<Blocks> {
  send(key, block);
  pump();
  const auto& said = blocks_[key];
  Blocks all;
  for (int seat = 0; seat < count_; ++seat)
    if (const auto at = said.find(seat); at != said.end()) all.push_back(at->second);
  // Only a complete set is returned, so an index into it is the seat number. This comes before
  // `wait`, so blocks that have already arrived still count after the link has closed.
  if (int(all.size()) == count_) {
    waitsFor_.clear();
    return all;
  }
  if (const std::string_view why = wait(key); !why.empty()) return fail(std::string(why));
  return std::nullopt;
}

auto ContestLink::fromLeader(const std::string& key, const Value& block) -> Answer<Value> {
  // The leader's own block is stored by `send`, so its answer is there in the same call. On the
  // other machines `block` is ignored.
  if (isLeader()) send(key, block);
  pump();
  const auto& said = blocks_[key];
  if (const auto at = said.find(0); at != said.end()) {
    waitsFor_.clear();
    return at->second;
  }
  if (const std::string_view why = wait(key); !why.empty()) return fail(std::string(why));
  return std::nullopt;
}

// With a `dunlow` player there are no barriers: those editions do not wait here.
Result<bool> ContestLink::standby() {
  if (flags_ & HAS_DUNLOW_PLAYER) return true;
  // The key is kept between polls and dropped when the barrier is passed or fails. Old blocks stay
  // in `blocks_`, so each barrier needs a new number, and all machines must go through the same
  // sequence: "standby:1", then "standby:2".
  if (barrier_.empty()) barrier_ = "standby:" + std::to_string(++barriers_);
  const auto all = exchange(barrier_, 1);
  if (!all || *all) barrier_.clear();
  if (!all) return fail(all.error());
  return all->has_value();
}

// --- contestants and digests

Ref<Table> ContestLink::packDez(const Table& contestant) {
  auto packed = table();
  for (const auto& [key, value] : contestant)
    if (!value.isTable() && !value.isFunction() && !value.as<Object>()) packed->set(key, value);
  auto moves = list();
  for (int i = 0; i < 4; ++i) moves->append(contestant.get("moves")[i].whole());
  packed->set("moves", moves);
  return packed;
}

Ref<Table> ContestLink::unpackDez(const Value& packed) {
  auto contestant = table(), moves = table();
  if (const Table* fields = packed.table())
    for (const auto& [key, value] : *fields)
      if (!value.isTable()) contestant->set(key, value);
  for (int i = 0; i < 4; ++i) moves->set(i, packed["moves"][i + 1].whole());
  contestant->set("moves", moves);
  // Set after the copy, so that values sent under these names don't survive. `build` marks only
  // this machine's own seat as the player.
  contestant->set("aiFlags", 0);
  contestant->set("isPlayer", {});
  return contestant;
}

// Both the order of the fields and the separators are part of the digest, so every machine must
// write them alike. Without separators, 1 and 12 would give the same text as 11 and 2.
std::string ContestLink::hash(const Table& contest) {
  static constexpr const char* FIELDS[] = {"pointTotal", "appeal",      "ranking",         "prevMove", "currMove",
                                           "nervous",    "noMoreTurns", "numTurnsSkipped", "condition"};
  std::string text;
  auto add = [&](const Value& number, char after) { text += std::to_string(number.whole()) + after; };
  for (int who = 0; who < CONTESTANTS; ++who) {
    for (const char* field : FIELDS) add(contest.get("status")[who][field], ',');
    add(contest.get("turnOrder")[who], ',');
    add(contest.get("results")["turnOrder"][who], ',');
    add(contest.get("round1")[who], ';');
  }
  add(contest.get("contest")["applauseLevel"], ',');
  return gen3::fnv(text + std::to_string(contest.get("contest")["appealNumber"].whole()));
}

std::string ContestLink::setupDigest(const Table& contest) {
  std::string text;
  // Each contestant gives species, first round points and place in the turn order. Values of 25,
  // 80 and 0 become "25,80,0", with a semicolon after all but the last contestant.
  for (int who = 0; who < CONTESTANTS; ++who)
    text += *format("%d,%d,%d%s", contest.get("mons")[who]["species"].whole(), contest.get("round1")[who].whole(),
                    contest.get("turnOrder")[who].whole(), who + 1 < CONTESTANTS ? ";" : "");
  return gen3::fnv(text);
}

// --- the start

void ContestLink::enter(ContestEngine& engine, gen3::Rng& rng, const Entry& entry) {
  engine_ = &engine;
  data_ = entry.data;
  const Ref<Table> own = engine.buildContestDez(entry.contestant);
  // A category outside the table of counted ribbons gives rank 0 instead of reading past its end.
  const bool known = entry.category >= 0 && entry.category < int(std::size(gen3::Ribbons::COUNTED));
  own->set("highestRank", known ? gen3::Ribbons::get(entry.dez, gen3::Ribbons::COUNTED[entry.category]) : 0);
  own->set("gameCleared", entry.gameCleared ? 1 : 0);
  constexpr int LEADER_ID = 0x6E;
  entry_ = table({{"dez", packDez(*own)}, {"category", entry.category}, {"leaderId", LEADER_ID}});
  // Only the leader draws, and only without a given seed, so `rng` doesn't advance on the other
  // machines.
  if (isLeader()) seed_ = entry.seed ? *entry.seed : rng.Random32();
}

// A finished stage falls through to the next, so one call can pass several of them. Once over, it
// repeats the stored outcome. A closed link, a timeout and differing digests all end in `Error`.
std::optional<ContestLink::Outcome> ContestLink::step() {
  auto over = [this](Outcome outcome) {
    stage_ = Stage::Over;
    return outcome_ = outcome;
  };
  if (stage_ == Stage::Entry) {
    const auto entries = exchange("entry", entry_);
    if (!entries) return over(Outcome::Error);
    if (!*entries) return {};
    entries_ = **entries;
    stage_ = Stage::Chance;
  }
  if (stage_ == Stage::Chance) {
    const auto seed = fromLeader("rng", seed_);
    if (!seed) return over(Outcome::Error);
    if (!*seed) return {};
    // Converting a double outside the range of the integer is undefined in C++, so it is clamped
    // first: -5 becomes 0.
    const auto shared = uint32_t(std::clamp((*seed)->number(), 0.0, 4294967295.0));
    // Both generators start from the same seed but run apart, so draws for the computer
    // contestants don't shift the contest's own sequence. They must be seeded before `build`,
    // which uses both.
    contestChance_.seed = othersChance_.seed = shared;
    build();
    digest_ = setupDigest(*contest);
    stage_ = Stage::Setup;
  }
  if (stage_ == Stage::Over) return outcome_;
  const auto digests = exchange("setup", digest_);
  if (!digests) return over(Outcome::Error);
  if (!*digests) return {};
  for (const Value& digest : **digests)
    if (!(digest == digest_)) return over(Outcome::Error);
  // Every machine built the contest with the category of seat 0, and the digest doesn't contain
  // it. Different choices can therefore pass the digest check and need this one.
  for (const Value& entry : entries_)
    if (entry["category"].whole(-1) != entries_[0]["category"].whole(-1)) return over(Outcome::DiffContest);
  return over(Outcome::Ok);
}

// Free places go to computer contestants, as strong as the best of the players.
void ContestLink::build() {
  contest = engine_->begin({.data = data_,
                            .category = std::clamp(entries_[0]["category"].whole(), 0, 4),
                            .flags = flags_,
                            .player = seat_,
                            .chance = contestChance_});
  Table& mons = contest->child("mons");
  int rank = 0;
  bool cleared = true;
  for (int seat = 0; seat < count_; ++seat) {
    const Ref<Table> dez = unpackDez(entries_[size_t(seat)]["dez"]);
    if (seat == seat_) dez->set("isPlayer", true);
    // The rank comes from another machine, so it is capped before it sets the strength of the
    // computer contestants.
    rank = std::max(rank, std::min(dez->get("highestRank").whole(), gen3::Ribbons::MAX));
    cleared = cleared && dez->get("gameCleared").whole();
    mons.set(seat, dez);
  }
  // The rank passed on is one below the best: a best rank of 3 gives 2, and 0 stays 0. `cleared`
  // holds only if all players have cleared the game.
  if (count_ < CONTESTANTS) engine_->setLinkAIContestants(*contest, count_, std::max(0, rank - 1), cleared, othersChance_);
  engine_->calculateRound1Points(*contest);
  engine_->sortContestants(*contest);
}

// --- appeals and results

auto ContestLink::exchangeMoves(int move) -> Answer<std::array<int, CONTESTANTS>> {
  const int round = contest->get("contest")["appealNumber"].whole();
  const auto all = exchange("move:" + std::to_string(round), table({{"move", move}, {"hash", hash(*contest)}}));
  if (!all) return fail(all.error());
  if (!*all) return std::nullopt;
  std::array<int, CONTESTANTS> moves{};
  const std::string own = hash(*contest);
  for (int seat = 0; seat < count_; ++seat) {
    const Value block = (**all)[size_t(seat)];
    moves[size_t(seat)] = block["move"].whole();
    // Only the first difference is recorded; after it the loop just collects the moves.
    if (desync || block["hash"] == own) continue;
    desync = Desync{round, seat};
    Logger::info("[contest link] desync round=%d seat=%d", round, seat);
  }
  return moves;
}

Result<bool> ContestLink::exchangeFinalStandings() {
  static constexpr const char* LISTS[] = {"totals", "appealTotals", "round2", "standings"};
  auto block = table();
  for (const char* name : LISTS) {
    auto numbers = list();
    for (int who = 0; who < CONTESTANTS; ++who) numbers->append(contest->get(name)[who].whole());
    block->set(name, numbers);
  }
  const auto all = exchange("final", block);
  if (!all) return fail(all.error());
  if (!*all) return false;
  for (const char* name : LISTS)
    for (int who = 0; who < CONTESTANTS; ++who)
      if (const Value number = (**all)[0][name][who + 1]; number.isNumber()) contest->child(name).set(who, number);
  return true;
}

}  // namespace links
