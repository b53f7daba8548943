// Where, when and by whom a creature was caught. Only the third edition keeps this, in two bytes on the cartridge.
#include "gen2/creatures/dez.hpp"

namespace gen2 {

namespace {
struct Time {
  std::string_view name;
  int code;
};
}  // namespace
static constexpr Time TIMES[] = {{"MORN", 1}, {"DAY", 2}, {"NITE", 3}, {"DARK", 3}};
static constexpr int LEVELS = 0x40, GIRL = 0x80, LOCATIONS = 0x80;

static std::string lowered(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return lower;
}

static int modulo(int number, int by) { return (number % by + by) % by; }

bool Dez::hasCaughtData(const core::Edition& edition) { return edition.engine == "nevrin"; }

int Dez::caughtTimeOf(const Value& timeOfDay) {
  if (timeOfDay.isText()) {
    for (const Time& time : TIMES)
      if (time.name == timeOfDay.text()) return time.code;
    return 0;
  }
  const int index = timeOfDay.whole(-1);
  return index < 0 || index > 3 ? 0 : std::min(index + 1, 3);
}

std::string_view Dez::caughtGenderOf(const Value& gender) {
  if (gender.isFlag()) return gender.truthy() ? "girl" : "boy";
  const std::string word = lowered(gender.text());
  return word == "girl" || word == "female" ? "girl" : word == "boy" || word == "male" ? "boy" : "";
}

void Dez::setCaughtData(Dez& dez, const Catch& how) {
  dez.caughtTime = caughtTimeOf(how.timeOfDay);
  dez.caughtLevel = std::max(0, how.level.value_or(dez.level));
  dez.caughtLocation = modulo(how.landmark.value_or(0), LOCATIONS);
  dez.caughtByGender = caughtGenderOf(how.playerGender) == "girl" ? "girl" : "boy";
}

// The cartridge shifts the giver's code by one bit before it joins it with the place, so that a boy changes the place.
void Dez::setGiftCaughtData(Dez& dez, std::string_view catcher) {
  const std::string word = lowered(catcher);
  unpackCaughtData(dez, 0, LANDMARK_GIFT | (word == "girl" ? GIRL : word == "boy" ? 1 : 0));
}

std::pair<int, int> Dez::packCaughtData(const Dez& dez) {
  const bool girl = dez.caughtByGender && caughtGenderOf(*dez.caughtByGender) == "girl";
  return {modulo(dez.caughtTime.value_or(0), 4) * LEVELS + modulo(dez.caughtLevel.value_or(0), LEVELS),
          (girl ? GIRL : 0) + modulo(dez.caughtLocation.value_or(0), LOCATIONS)};
}

void Dez::unpackCaughtData(Dez& dez, int first, int second) {
  dez.caughtTime = modulo(first, 256) / LEVELS;
  dez.caughtLevel = modulo(first, LEVELS);
  dez.caughtLocation = modulo(second, LOCATIONS);
  dez.caughtByGender = modulo(second, 256) >= GIRL ? "girl" : "boy";
}

}  // namespace gen2
