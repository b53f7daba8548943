// `FldeffMisc`: field effects that only scripts of the second family start: moves with their cut-in, entrances of secret bases, the
// computer, the hall of fame's balls. Most make the script wait until they end.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "gen3/field/field_move_show.hpp"
#include "gen3/session/cells.hpp"

namespace gen3 {

class Field;
class FxDunmere;

class FldeffMisc {
 public:
  explicit FldeffMisc(Field& field) : field_(field) {}

  // None: this class has no effect of that name. False: it did not start.
  std::optional<bool> start(std::string_view name);
  bool isActive(std::string_view name) const { return active_.contains(name); }

  // --- furniture of secret bases
  void pcTurnOff(bool registered);
  void popBalloon(int base, int x, int y);
  void shatterBreakableDoor(int x, int y);
  void musicNoteMat(int metatile);
  void glitterMatSparkle();

 private:
  using Token = std::shared_ptr<const int>;  // a new one for each start
  struct RunningEffect {                     // a running effect
    std::string_view name;
    Token token;
  };
  struct Row;
  struct SecretPower {
    std::string_view sheet, sound;
    int opens;  // the step in which the entrance opens
  };
  static const Row ROWS[];

  RunningEffect begin(std::string_view name, bool holds);
  void finish(const RunningEffect& effect);
  bool isRunning(const RunningEffect& effect) const;
  void showDez(std::function<void()> done, const FieldMoveShowDez::Options& options);
  void play(std::string_view sound) const;
  void setMetatile(Cell cell, std::string_view label, bool impassable = false);

  bool moveWithSound(std::string_view name, std::string_view sound);
  bool surf();
  bool waterfall();
  bool dive(std::string_view name);
  bool secretPower(std::string_view name, const SecretPower& power);
  bool npcFlyOut(std::string_view name);
  bool pcTurnOn(std::string_view name);
  bool sandPillar(std::string_view name);
  bool hallOfFameRecord(std::string_view name);
  bool sparkle(std::string_view name);
  bool waterSurfacing();
  FxDunmere& effects() const;

  Field& field_;
  std::map<std::string_view, Token, std::less<>> active_;  // by the names of `ROWS`
};

}  // namespace gen3
