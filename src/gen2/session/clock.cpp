/*
 * Reckons the game's time as the machine's local time plus an offset in minutes that the save
 * keeps. `setTime` stores that offset, `now` reads it anew on each call, and `newDays` compares
 * the game's day with the one saved last. A pinned hour replaces only the hour that `now` reports,
 * not the day or the minute.
 */
#include "gen2/session/clock.hpp"

#include <chrono>
#include <cmath>
#include <ctime>

#include "core/option_values.hpp"
#include "host/system.hpp"

namespace gen2 {

static constexpr int DAY = 24 * 60, DAYS = 7;

namespace {
struct Daytime {
  int from;
  std::string_view name;
};
struct Moment {  // the time in the game; before the clock is set the machine's
  int day;       // since 1970
  int minute;    // of that day
};
}  // namespace

static constexpr Daytime DAYTIMES[] = {{0, "NITE"}, {4, "MORN"}, {10, "DAY"}, {18, "NITE"}};

static Moment machineTime(const Game& game) {
  const std::time_t seconds = game.services.clock.wall();
  std::tm local{};
  if (!localtime_r(&seconds, &local)) return {};
  using namespace std::chrono;
  const sys_days date = year(local.tm_year + 1900) / month(unsigned(local.tm_mon + 1)) / day(unsigned(local.tm_mday));
  return {int(date.time_since_epoch().count()), local.tm_hour * 60 + local.tm_min};
}

static Moment gameTime(const Game& game) {
  Moment machine = machineTime(game);
  const int minutes = machine.minute + std::clamp(game.save->get("clock")["offset"].whole(), -DAY, DAY);
  // Rounds down, where plain division would round towards zero: -1 minute gives day -1 and minute
  // 1439, and -1440 gives day -1 and minute 0.
  const int days = minutes < 0 ? -((DAY - 1 - minutes) / DAY) : minutes / DAY;
  return {machine.day + days, minutes - days * DAY};
}

std::optional<int> Clock::pinnedHour(const Game& game) {
  static const std::string NAME = "VASTREL_OSTREL_HOUR";  // static, since every step asks for it: no allocation
  auto asked = game.services.system ? game.services.system->env(NAME) : std::nullopt;
  auto hour = asked ? core::readNumber(*asked) : std::nullopt;
  return hour && *hour >= 0 && *hour < 24 ? std::optional(int(*hour)) : std::nullopt;
}

bool Clock::isSet(const Table& save) { return save.get("clock")["offset"].isNumber(); }

void Clock::setTime(Game& game, int hour, int minute) {
  const Moment machine = machineTime(game);
  Table& clock = game.save->child("clock");
  // May be negative: 10:00 set while the machine shows 22:30 is 600 - 1350 = -750. The clamps keep
  // it within a day either way, the range that `gameTime` accepts.
  clock.set("offset", std::clamp(hour, 0, 23) * 60 + std::clamp(minute, 0, 59) - machine.minute);
  clock.insert("dayOffset", 0);
  clock.set("lastDay", machine.day);  // setting the clock does not begin a new day
}

Clock::Now Clock::now(const Game& game) {
  const Moment at = gameTime(game);
  const int day = at.day + 4 + game.save->get("clock")["dayOffset"].whole() % DAYS;  // 1970 began on a Thursday
  // The second remainder brings a negative sum into 0 to 6: -3 becomes 4.
  return {(day % DAYS + DAYS) % DAYS, pinnedHour(game).value_or(at.minute / 60), at.minute % 60};
}

std::string_view Clock::daytimeOf(int hour) {
  std::string_view name;
  for (const Daytime& row : DAYTIMES)
    if (hour >= row.from) name = row.name;
  return name;
}

int Clock::newDays(Game& game) {
  const int today = gameTime(game).day;
  Table& clock = game.save->child("clock");
  // Without a `lastDay` the first call only notes today. After a clock was put back the count
  // starts again from the earlier day.
  const int days = clock.has("lastDay") ? today - std::max(clock.get("lastDay").whole(), 0) : 0;
  clock.set("lastDay", today);
  if (days <= 0) return 0;
  auto daily = table();
  // Draws 0 to 3, so half of the new days have no swarm.
  if (int swarm = game.random(4); swarm == 1 || swarm == 2) daily->set("fishSwarm", swarm);
  game.save->set("daily", daily);
  return days;
}

}  // namespace gen2
