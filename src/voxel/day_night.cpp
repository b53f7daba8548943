/*
 * Turns an hour into the light, the sky and the sun. `DayNight::at` finds the two keys around the
 * hour and blends their moments, while the sun follows from a formula of its own. `sunKey` and
 * `sunOf` belong together: one names a half hour, the other gives the sun at its middle, so that
 * one position serves the whole half hour.
 */
#include "voxel/day_night.hpp"

#include <charconv>
#include <cmath>

namespace voxel {

namespace {

struct Moment {
  Colour tint;
  float desat;
  Colour skyTop, skyBottom;
};
constexpr Moment NIGHT{{.5f, .58f, .8f}, .65f, {.03f, .05f, .14f}, {.09f, .12f, .24f}};
constexpr Moment DAWN{{1, .84f, .74f}, .1f, {.42f, .52f, .84f}, {1, .8f, .68f}};
constexpr Moment DAY{{1, 1, 1}, 0, {.52f, .76f, .96f}, {.86f, .93f, .99f}};
constexpr Moment DUSK{{1, .76f, .58f}, .1f, {.34f, .4f, .7f}, {1, .66f, .46f}};

struct Key {
  double hour;
  const Moment* moment;
};
// The hours must rise and span the whole day, since `DayNight::at` searches them without a check
// for the end. Equal neighbours hold a moment, as by day from 8 to 16.5.
constexpr Key KEYS[] = {{0, &NIGHT}, {4.5, &NIGHT}, {6, &DAWN}, {8, &DAY}, {16.5, &DAY}, {18.5, &DUSK}, {20, &NIGHT}, {24, &NIGHT}};
constexpr double SUNRISE = 5.5, SUNSET = 19.5, DAY_LENGTH = 24;

float between(float a, float b, float t) { return a + (b - a) * t; }
Colour between(Colour a, Colour b, float t) { return {between(a.r, b.r, t), between(a.g, b.g, t), between(a.b, b.b, t)}; }

// `fmod` keeps the sign, so −1 first stays −1 and then becomes 23.
double ofOneDay(double hour) {
  hour = std::fmod(hour, DAY_LENGTH);
  return hour < 0 ? hour + DAY_LENGTH : hour;
}

// Shadows fall west in the morning and east in the afternoon, always slightly south, and are longest at both ends of the day.
std::optional<Sun> sunAt(double hour) {
  if (hour <= SUNRISE || hour >= SUNSET) return {};
  constexpr double LEAST = .18;  // never 0, since shadows are traced along x
  // `along` runs from −1 at sunrise to 1 at sunset. At 16 it is .5, so `length` is 1.225 and `x`
  // about .52.
  const double middle = (SUNRISE + SUNSET) / 2, along = (hour - middle) / (SUNSET - middle), length = 1 + .9 * along * along;
  const double x = .85 * along * length;
  return Sun{std::abs(x) >= LEAST ? x : x < 0 ? -LEAST : LEAST, .42 * length};
}

}  // namespace

DayNight DayNight::at(double hour) {
  hour = ofOneDay(hour);
  // Starts at the second key, so that there is one before it.
  const Key* to = KEYS + 1;
  while (hour > to->hour) ++to;
  const Key* from = to - 1;
  const double t = (hour - from->hour) / (to->hour - from->hour);
  const auto eased = float(t * t * (3 - 2 * t));
  const Moment &a = *from->moment, &b = *to->moment;
  return {hour,
          between(a.tint, b.tint, eased),
          between(a.desat, b.desat, eased),
          between(a.skyTop, b.skyTop, eased),
          between(a.skyBottom, b.skyBottom, eased),
          sunAt(hour)};
}

double DayNight::night() const {
  // The stronger sign of darkness counts: dusk has little desaturation (.15 of the night's), but
  // its tint gives about .44.
  const double light = .299 * tint.r + .587 * tint.g + .114 * tint.b, level = std::max(desat / .65, (1 - light) / .43);
  return level < .01 ? 0 : std::min(level, 1.);
}

std::string sunKey(double hour) {
  hour = ofOneDay(hour);
  // 14.75 becomes "29", which `sunOf` turns back into 14.75, the middle of 14.5 to 15.
  return sunAt(hour) ? std::to_string(int(hour * 2)) : "night";
}

std::optional<Sun> sunOf(std::string_view key) {
  if (key == NOON) return Sun{};
  int step = 0;  // 0 for "night"
  std::from_chars(key.data(), key.data() + key.size(), step);
  return sunAt(step / 2. + .25);
}

}  // namespace voxel
