// Small services that rules of several rooms ask. Each answers here as if its feature did not exist; the room that builds one derives from
// it and puts its own into the game. So every caller works from the first day, and nobody asks whether a service is there.
#pragma once

#include <functional>
#include <map>

#include "base/object.hpp"
#include "host/clock.hpp"

namespace gen3 {

struct Game;
struct Gen3Session;

// Records what happened lately and plays it before a game goes on.
struct QuestLog {
  struct Playback {
    virtual ~Playback() = default;
    virtual std::optional<int> song() = 0;  // of the scene that shows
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

// Features of the `dunmere` family by name ("tv", "secretBase"), each a table of operations that the room behind it fills.
class Dunmere {
 public:
  using Operation = std::function<Value(Args)>;
  struct Answer {
    Value result;
    bool handled = false;
  };
  void add(std::string_view feature, std::string_view operation, Operation body);
  // The operation; else the script special of that name; else `otherwise`, not handled.
  Answer call(std::string_view feature, std::string_view operation, std::string_view special = {}, const Value& otherwise = {},
              Args arguments = {});

  std::function<std::optional<Value>(std::string_view name, Args arguments)> specials;  // none: there is no special of that name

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
  virtual bool outOfBalls(Gen3Session&) { return false; }  // → its sequence began
  virtual bool outOfBallsMidBattle(Gen3Session&) { return false; }
  virtual void reset(Gen3Session&) {}
  virtual void onBattleEnd(Gen3Session&, const Value& /*state*/) {}
};

// The clock inside the cartridge, where it has one: the device's time.
struct Rtc {
  struct Time {
    int days, hours, minutes, seconds;
  };
  static bool enabled(const Gen3Session& session);
  static Time calcLocalTime(host::Clock& clock);
};

// The berry that only a card brings.
struct Enigma {
  struct Hold {  // its effect as a held item
    int effect = 0, parameter = 0;
  };
  virtual ~Enigma() = default;
  virtual bool matches(const Gen3Session* /*null: whoever plays*/) const { return false; }  // the item is that berry
  virtual std::optional<Hold> localBattleInfo(const Gen3Session*) const { return {}; }
  virtual std::optional<Hold> battleInfo(const Table& /*berry*/) const { return {}; }
  virtual Ref<Table> packet(const Gen3Session*) const { return nullptr; }       // for another machine; null: he has none
  virtual Ref<Table> decode(const Value& /*packet*/) const { return nullptr; }  // of one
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

struct SmallServices {
  std::unique_ptr<QuestLog> questLog = std::make_unique<QuestLog>();
  std::unique_ptr<Roamer> roamer = std::make_unique<Roamer>();
  std::unique_ptr<Safari> safari = std::make_unique<Safari>();
  std::unique_ptr<Enigma> enigma = std::make_unique<Enigma>();
  std::unique_ptr<VsSeeker> vsSeeker = std::make_unique<VsSeeker>();
  Dunmere dunmere;
};

}  // namespace gen3
