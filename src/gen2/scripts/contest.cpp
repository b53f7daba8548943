/*
 * Runs a catching contest on one table in the save, "contest", whose presence means that a contest
 * is on. start fills in the balls and the time, tick counts the time down, and over tells when
 * play has to stop. finish ranks the player's catch against rivals drawn at random, and reads the
 * catch and the map from that same table, so it has to run before the table is removed.
 */
#include "gen2/scripts/contest.hpp"

#include <algorithm>

namespace gen2 {

// STEPS is 72000, which is 20 minutes at 60 steps a second. An earlier contest is replaced.
void Contest::start(Table& save) { save.set("contest", table({{"balls", BALLS}, {"steps", STEPS}})); }

void Contest::tick(Table& save) {
  Table* contest = save.get("contest").table();
  if (!contest) return;
  if (const int left = contest->get("steps").whole(); left > 0) contest->set("steps", left - 1);
}

bool Contest::over(const Table& save, std::string_view here) {
  const Value contest = save.get("contest");
  return contest.isTable() && (contest["steps"].whole() <= 0 || contest["balls"].whole() <= 0 || contest["map"] != here);
}

// The score of a catch: its level, its stats, and the share of HP left.
int Contest::score(const Dez& dez) {
  if (!dez.stats) return 0;
  const Stats& s = *dez.stats;
  // At level 10, with five stats that add up to 80 and half the HP left, the score is 40 + 80 + 50
  // = 170. The max keeps a creature without HP from causing a division by zero.
  return dez.level * 4 + s.attack + s.defense + s.speed + s.specialAttack + s.specialDefense + dez.hpLeft() * 100 / std::max(1, dez.maxHp);
}

std::vector<Contest::Place> Contest::finish(Game& game, Table& save) {
  std::vector<Place> places;
  if (Ref<Dez> caught = Dez::from(save.get("contest")["dez"]))
    places.push_back({std::string(save.get("player")["name"].text()), caught->species, score(*caught), true});
  // The player competes with trainers of the region, who have caught the park's creatures. Leaders, rivals and the champion are busy.
  const Value slots = game.data->get("gen2Encounters")["grass"][game.save->get("contest")["map"].text("PARK")]["slots"]["DAY"];
  const Table* classes = game.data->get("gen2Trainers").table();
  std::vector<std::string> names;
  if (classes)
    for (const auto& [id, row] : *classes)
      if (Value name = row["parties"][1]["name"]; name.isText() && !id.text().starts_with("R") && id != "CHAMPION")
        names.emplace_back(name.text());
  // Up to five rivals enter. A name is erased once used, so no entry is drawn twice, and a
  // creature that cannot be made costs one of the five turns.
  for (int i = 0; i < 5 && !names.empty(); ++i) {
    const size_t who = size_t(game.random(int(names.size())));
    // random(7) gives 0 to 6, so this picks one of the slots 1 to 7.
    const Value slot = slots[1 + game.random(7)];
    Ref<Dez> theirs = Dez::make(game, slot["species"].text(), slot["level"].whole(5));
    if (!theirs) continue;
    places.push_back({names[who], theirs->species, score(*theirs), false});
    names.erase(names.begin() + long(who));
  }
  // The player's entry was added first, and a stable sort keeps it ahead of rivals with the same
  // score.
  std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.score > b.score; });
  // The min keeps a short list from being filled up with empty places.
  places.resize(std::min<size_t>(places.size(), 3));
  return places;
}

}  // namespace gen2
