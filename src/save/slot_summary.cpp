// What the launcher shows of a save, read from the record of any generation.
#include "base/budget.hpp"
#include "base/format.hpp"
#include "base/guard.hpp"
#include "creatures/badges.hpp"
#include "save/numeric.hpp"
#include "save/save_data.hpp"

namespace save {

int generationOf(const Table& save, const Scope& scope) {
  // Marks in the record outrank the version: either mark of generation 3 wins, and a 2 counts
  // unless the version's edition is of generation 3. Without them an unknown version gives 1.
  const core::Edition* edition = core::GameVersion::find(save.get("version").text(scope.key));
  int generation = edition ? edition->generation : 1;
  if (save.get("generation") == 3 || save.get("engine") == "game3") return 3;
  return save.get("generation") == 2 && generation != 3 ? 2 : generation;
}

static int countSet(const Value& marks) {
  int count = 0;
  // An entry set to false stays in the table but does not count, so the table's size could be too
  // high.
  if (const Table* set = marks.table())
    for (const auto& [key, value] : *set) count += value.truthy();
  return count;
}

static std::string timeText(const Table& save) {
  Value time = save.get("playTime");
  if (time.isNone()) time = save.get("playtime");
  if (time.isNone()) time = save.get("player")["playtime"];
  auto part = [&](const char* name) { return numeric(time[name]).value_or(0); };
  // Hours 1 and minutes 75 make 8100 seconds, which are 135 minutes, shown as 2:15.
  double seconds = time.isTable() ? part("hours") * 3600 + part("minutes") * 60 + part("seconds") : numeric(time).value_or(0);
  // A negated comparison, so that NaN becomes 0 too, along with infinity and 1e12 or more.
  if (!(std::fabs(seconds) < 1e12)) seconds = 0;
  double minutes = std::floor(seconds / 60);
  return *format("%d:%02d", std::floor(minutes / 60), minutes - std::floor(minutes / 60) * 60);
}

// Without the flag store: the eight flags of the badges, else the list that a save may carry.
static int gen3Badges(Table& save, const Gen3SaveFacts& facts) {
  std::optional<int> count;
  // A failed call and a store without an answer both leave `count` unset, which leads to the flags
  // below.
  if (facts.badgeCount) count = guard([&] { return facts.badgeCount(save); }).value_or(std::nullopt);
  if (!count) {
    count = 0;
    const Value& flags = save.get("flags");
    // The flags may be keyed by number or by text: 2080 or "2080" for the first.
    for (int flag = 0x820; flag <= 0x827; ++flag) *count += flags[flag].truthy() || flags[std::to_string(flag)].truthy();
  }
  // Zero is not taken as an answer yet: the badges in the save are counted next, then those of the
  // player.
  if (*count == 0) count = countSet(save.get("badges"));
  return *count ? *count : countSet(save.get("player")["badges"]);
}

std::pair<std::string, SlotSummary> SaveData::slotSummary(Table& save) const {
  Value player = save.get("player"), name = player["name"];
  for (auto other : {"name", "playerName"})
    if (name.isNone()) name = save.get(other);
  SlotSummary summary{.timeText = timeText(save)};
  if (const Table* party = save.get("party").table()) summary.party = int(party->size());
  switch (generationOf(save)) {
    case 3:
      if (links.gen3.dexCount) summary.dexCount = guard([&] { return links.gen3.dexCount(save); }).value_or(0);
      summary.badges = gen3Badges(save, links.gen3);
      break;
    case 2:
      summary.dexCount = countSet(save.get("kivdex")["caught"]);
      summary.badges = countSet(player["badges"]) + countSet(player["region1Badges"]);
      break;
    default:
      if (const Table* owned = save.get("kivdex")["owned"].table()) summary.dexCount = int(owned->size());
      summary.badges = creatures::Badges::count(save);
  }
  return {std::string(budget::cut(name.text(), budget::NAME)), summary};
}

}  // namespace save
