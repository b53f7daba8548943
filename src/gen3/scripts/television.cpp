// Television shows about the player: catches, fishing, battles, other trainers. Battles and fishing report events here, which are stored as
// shows; using a television set plays the next one.
#include "base/one_more.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/scripts/natives.hpp"

namespace gen3 {
namespace {

// A text's place in this list is the number of its `Show`, so both lists must keep the same order.
// The values given to `broadcast` must follow the placeholders: CAUGHT takes name, balls and
// nickname, RIVAL takes two names.
constexpr std::string_view WORDS[] = {
    core::Strings::source("KIVVET TODAY!\n%s was caught!\fBalls thrown: %d.\nIt is called %s now.\fIt says hello."),
    core::Strings::source("KIVVET TODAY!\n%s is still free!\fBalls thrown: %d.\nIt has asked for a helmet."),
    core::Strings::source("THE PATIENT ANGLER!\n%d fish caught, %d got away.\fThe fish are leading."),
    core::Strings::source("THE LONG GRASS REPORT!\n%d meetings in one day.\fThe grass would like to sleep."),
    core::Strings::source("PEOPLE OUT AND ABOUT!\n%s trains day and night.\fSo should you, says %s."),
};
enum Show { CAUGHT, ESCAPED, ANGLER, GRASS, RIVAL };
constexpr int KEPT = 5, CASTS = 5, MEETINGS = 20;

class Television {
 public:
  explicit Television(Game& game) : game_(game) {}

  void battleEnded(const Value& results, int outcome, const Value& kind) {
    constexpr int WON_OR_CAUGHT = 7;
    for (const char* other : {"link", "recordedLink", "trainer", "firstBattle", "safari", "ereaderTrainer", "catchTutorial", "battleTower"})
      if (kind[other].truthy()) return;
    int balls = 0;
    if (const Table* thrown = results["catchAttempts"].table())
      for (const auto& [ball, count] : *thrown) balls += count.whole();
    const int met = results["lastOpponentSpecies"].whole();
    if (outcome == WON_OR_CAUGHT && results["caughtDezSpecies"].whole()) {
      const std::string name = nameOf(results["caughtDezSpecies"].whole());
      const std::string_view nick = results["caughtDezNick"].text();
      // A catch without counted throws is reported with one ball, and one without a nickname
      // repeats the species' name.
      broadcast(CAUGHT, {name, std::max(1, balls), nick.empty() ? name : nick});
    } else if (balls && met) {
      broadcast(ESCAPED, {nameOf(met), balls});
    }
  }
  // Raises one counter and reads the other, so that the sum covers both results. With 3 fish and 1
  // miss stored, another miss gives 3 + 2 = 5: the show goes out and both counters return to zero.
  void countCast(bool caught) {
    const int own = count(caught ? "fish" : "misses");
    const int fish = caught ? own : state().get("fish").whole(), misses = caught ? state().get("misses").whole() : own;
    if (fish + misses < CASTS) return;
    broadcast(ANGLER, {fish, misses});
    state().set("fish", 0);
    state().set("misses", 0);
  }
  void met() {
    const int today = Rtc::calcLocalTime(game_.services.clock).days;
    // A day other than the stored one clears the counter before this meeting is counted, which
    // makes it the first of the day.
    if (!(state().get("day") == today)) {
      state().set("day", today);
      state().set("met", 0);
    }
    // Equality lets the show out at the 20th meeting and not again at the 21st.
    if (count("met") == MEETINGS) broadcast(GRASS, {MEETINGS});
  }
  // A show about a trainer whom the player has beaten.
  void rival() {
    std::vector<std::string> beaten;
    const Value all = game_.trainers ? game_.trainers->pack().get("trainers") : Value();
    if (!all.isTable()) return;
    for (const auto& [id, row] : *all.table())
      if (game_.flags.isTrainerDefeated(Value(session().store), id.whole()) && row["name"].isText())
        beaten.emplace_back(row["name"].text());
    // The draw below needs at least one name, since its upper bound is the size less one.
    if (beaten.empty()) return;
    const std::string& name = beaten[size_t(game_.cosmetic().draw(0, int(beaten.size()) - 1))];
    broadcast(RIVAL, {name, name});
  }

  // The text of the next stored show. Empty: there is none.
  std::string nextReport() {
    const Table& shows = state().child("shows");
    if (!shows.length()) return {};
    // `next` counts from 0, the entries of the list from 1. With three shows, a stored 2 plays the
    // third and stores 3, which wraps to 0 at the next call.
    const int at = state().get("next").whole() % int(shows.length());
    state().set("next", at + 1);
    const Value show = shows.get(at + 1);
    std::vector<Value> names;
    if (const Table* own = show["names"].table())
      for (const auto& [n, name] : *own) names.push_back(name);
    // A stored number outside the texts is moved to the nearest valid one, so the array is not
    // read past its end.
    const size_t words = size_t(std::clamp(show["show"].whole(), 0, int(std::size(WORDS)) - 1));
    return game_.strings.get(WORDS[words], names);
  }

 private:
  Gen3Session& session() const { return *game_.session; }
  // Counters and shows live in the session, not in this object. The table is made on first use.
  Table& state() const {
    if (!session().tv.isTable()) session().tv = table();
    return *session().tv.table();
  }
  int count(std::string_view what) const {
    const int now = oneMore(state().get(what));
    state().set(what, now);
    return now;
  }
  std::string nameOf(int species) const { return game_.kivvet ? game_.kivvet->name(species).value_or("") : ""; }

  // Stores a show as the next one and drops older ones of its kind.
  void broadcast(Show show, std::initializer_list<Value> names) const {
    // Other kinds follow the new show, at most four of them. From GRASS, CAUGHT, RIVAL a new
    // CAUGHT makes CAUGHT, GRASS, RIVAL, and setting `next` to 0 plays it first.
    auto kept = list(), words = list();
    for (const Value& name : names) words->append(name);
    for (const auto& [n, other] : state().child("shows"))
      if (other["show"].whole() != show && kept->length() < KEPT - 1) kept->append(other);
    auto all = list({table({{"show", int(show)}, {"names", words}})});
    for (const auto& [n, other] : *kept) all->append(other);
    state().set("shows", all);
    state().set("next", 0);
  }

  Game& game_;
};

}  // namespace

void addTelevision(Space& space) {
  Game& game = space.game;
  // Shared, because the closures below outlive this function and work on the same object.
  const auto television = std::make_shared<Television>(game);
  // `rule` is a plain function pointer, so the functions passed here cannot capture anything.
  // Events without a session are dropped.
  auto listen = [&game, television](std::string_view operation, void (*rule)(Television&, Args)) {
    game.small.dunmere.add("tv", operation, [&game, television, rule](Args a) {
      if (game.session) rule(*television, a);
      return Value();
    });
  };
  listen("onBattleEnd", [](Television& tv, Args a) { tv.battleEnded(argument(a, 0), argument(a, 1).whole(), argument(a, 2)); });
  listen("recordFishingAttempt", [](Television& tv, Args a) { tv.countCast(argument(a, 0).truthy()); });
  listen("incrementDailyWildBattles", [](Television& tv, Args) { tv.met(); });
  listen("tryPutTodaysRivalTrainerOnAir", [](Television& tv, Args) { tv.rival(); });
  // Sets the script's first string even when there is no show; the result tells the two cases
  // apart.
  space.specials["NextTelevisionShow"] = [&game, television](ScriptContext& run) {
    const std::string words = game.session && game.profile().dunmere() ? television->nextReport() : std::string();
    run.strings[0] = words;
    return Space::SpecialAnswer{.result = !words.empty()};
  };
}

}  // namespace gen3
