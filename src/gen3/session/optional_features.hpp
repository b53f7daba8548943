// Interfaces of small features that are used in several places. The classes here behave as if the feature did not exist; an implementation
// derives from one and replaces it in `game.small`. Callers therefore never have to test for null.
#pragma once

#include <functional>
#include <map>

#include "base/object.hpp"
#include "host/clock.hpp"

namespace gen3 {

struct Game;
struct Gen3Session;

// Records the latest events and replays them before a saved game continues.
struct QuestLog {
  struct Playback {
    virtual ~Playback() = default;
    virtual std::optional<int> song() = 0;  // the song of the current scene
    virtual void advance(bool a, bool b) = 0;
    virtual bool done() = 0;
    virtual void draw() = 0;
  };
  virtual ~QuestLog() = default;
  virtual void event(Gen3Session&, std::string_view /*name*/, Args) {}
  virtual Value location(std::string_view /*map*/) { return {}; }
  virtual void battle(Gen3Session&, const Value& /*state*/) {}
  virtual void update() {}
  virtual void save() {}
  virtual std::unique_ptr<Playback> begin(Gen3Session&) { return nullptr; }
};

// Features of the `dunmere` family by name ("tv", "secretBase"), each with operations that its implementation registers.
class Dunmere {
 public:
  using Operation = std::function<Value(Args)>;
  struct Answer {
    Value result;
    bool handled = false;
  };
  void add(std::string_view feature, std::string_view operation, Operation body);
  // Calls the operation; if there is none, the script special of that name. Otherwise returns `otherwise` with `handled` false.
  Answer call(std::string_view feature, std::string_view operation, std::string_view special = {}, const Value& otherwise = {},
              Args arguments = {});

  std::function<std::optional<Value>(std::string_view name, Args arguments)> specials;  // no value: there is no such special

 private:
  std::map<std::string, std::map<std::string, Operation, std::less<>>, std::less<>> features_;
};

struct Roamer {
  virtual ~Roamer() = default;
  virtual Value tryEncounter(Gen3Session&, std::string_view /*map*/, std::string_view /*area*/) { return {}; }
  virtual void onContinue(Gen3Session&, std::string_view /*map*/) {}
  virtual void onMapChange(Gen3Session&, std::string_view /*map*/) {}
  virtual void onBattleEnd(Gen3Session&, const Value& /*dez*/, std::string_view /*result*/, const Value& /*reason*/, const Value& /*foe*/) {
  }
};

struct Safari {
  virtual ~Safari() = default;
  virtual bool isActive(const Gen3Session&) { return false; }
  virtual int balls(const Gen3Session&) { return 0; }
  virtual bool outOfBalls(Gen3Session&) { return false; }  // → the safari is ending
  virtual bool outOfBallsMidBattle(Gen3Session&) { return false; }
  virtual void reset(Gen3Session&) {}
  virtual void onBattleEnd(Gen3Session&, const Value& /*state*/) {}
};

// The cartridge's real-time clock, for editions that have one. It shows the device's local time.
struct Rtc {
  struct Time {
    int days, hours, minutes, seconds;
  };
  static bool enabled(const Gen3Session& session);
  static Time calcLocalTime(host::Clock& clock);
};

// The Enigma Berry, whose data comes from a gift card.
struct Enigma {
  struct Hold {  // its effect as a held item
    int effect = 0, parameter = 0;
  };
  virtual ~Enigma() = default;
  virtual bool matches(const Gen3Session* /*null: the current one*/) const { return false; }  // that edition has this berry
  virtual std::optional<Hold> localBattleInfo(const Gen3Session*) const { return {}; }
  virtual std::optional<Hold> battleInfo(const Table& /*berry*/) const { return {}; }
  virtual Ref<Table> packet(const Gen3Session*) const { return nullptr; }       // its data for a link partner; null: there is none
  virtual Ref<Table> decode(const Value& /*packet*/) const { return nullptr; }  // reads such data
  virtual void reset() {}
};

struct VsSeeker {
  virtual ~VsSeeker() = default;
  virtual bool canUseHere(const Gen3Session&) { return false; }
  virtual std::string notTimeText() { return {}; }
  virtual bool use(Gen3Session&) { return false; }
  virtual void onWildBattleStart(Gen3Session&) {}
  virtual void onTrainerBattleStart(Gen3Session&) {}
};

struct OptionalFeatures {
  std::unique_ptr<QuestLog> questLog = std::make_unique<QuestLog>();
  std::unique_ptr<Roamer> roamer = std::make_unique<Roamer>();
  std::unique_ptr<Safari> safari = std::make_unique<Safari>();
  std::unique_ptr<Enigma> enigma = std::make_unique<Enigma>();
  std::unique_ptr<VsSeeker> vsSeeker = std::make_unique<VsSeeker>();
  Dunmere dunmere;
};

}  // namespace gen3
