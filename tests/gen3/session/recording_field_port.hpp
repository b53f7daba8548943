// A field on which nothing happens, and that records all calls: "lock default", "startTrack 3". Callbacks are called at once.
#pragma once

#include <set>

#include "gen3/session/field_port.hpp"

namespace tests {

// Answers the field port's calls without a map: actions are written as text into `calls`, and a
// few also change small fields such as `locks`, `sky`, `flash` and `wild`, which the matching
// queries then read back. Tests fill `objects`, `behaviors` and `battle` beforehand and compare
// `calls` afterwards. Methods that take a callback write their entry first and run the callback
// before they return, so whatever the callback does is recorded after the call that led to it. The
// link room below works alike, with `taken` as its input and two lists as its record.
struct RecordingFieldPort : gen3::FieldPort {
  using Value = base::Value;
  using Text = std::string_view;

  // Holds actions in the order they came. Plain queries such as isLocked, find, objectAt, behavior
  // and weather leave no entry, so code may ask as often as it likes without changing the expected
  // list.
  std::vector<std::string> calls;
  // A set and not a counter: two locks with the same tag are undone by one unlock.
  std::set<std::string, std::less<>> locks;
  std::map<std::string, base::Ref<gen3::ObjectEvent>> objects;  // by local id
  std::map<std::pair<int, int>, int> behaviors;
  int sky = 0, flash = 0;
  Value wild;             // the battle that waits
  base::Result<> battle;  // the result of the next request for a battle

  // Values pass through base::toText and are joined by spaces, so ("setObjectXY", 3, 5, 6) becomes
  // "setObjectXY 3 5 6". Texts get no quotes.
  template <class... V>
  void note(Text what, const V&... values) {
    // The entry must exist before the fold below, which appends to calls.back().
    calls.emplace_back(what);
    ((calls.back() += " " + base::toText(Value(values))), ...);
  }

  bool isLocked() override { return !locks.empty(); }
  void lock(Text tag) override {
    note("lock", tag);
    locks.emplace(tag);
  }
  void unlock(Text tag) override {
    note("unlock", tag);
    // The set compares string views, but erasing by key needs a real string before C++23.
    locks.erase(std::string(tag));
  }

  void startSurfing(Done done) override {
    note("startSurfing");
    done();
  }
  void setVisible(bool on) override { note("setVisible", on); }
  void scriptFace(Text dir) override { note("scriptFace", dir); }
  void syncSavePosition() override { note("syncSavePosition"); }
  bool getOnOff(Text bicycle) override {
    note("getOnOff", bicycle);
    return true;
  }
  void resetPlayer(int x, int y, Text facing) override { note("resetPlayer", x, y, facing); }

  gen3::ObjectEvent* find(const Value& id) override {
    // Keys are the text form of an id, so the number 3 and the text "3" find the same object. The
    // pointer returned is borrowed from the map.
    auto at = objects.find(base::toText(id));
    return at == objects.end() ? nullptr : at->second.get();
  }
  gen3::ObjectEvent* objectAt(int x, int y) override {
    // Goes by the order of the id texts, where "10" comes before "2"; the first object on the cell
    // wins. Entries must not be null.
    for (auto& [id, object] : objects)
      if (object->cellX == x && object->cellY == y) return object.get();
    return nullptr;
  }
  void freeze(const Value& id) override { note("freeze", id); }
  void release() override { note("release"); }
  void facePlayer(const Value& id) override { note("facePlayer", id); }
  void startTrack(const Value& id, const std::vector<gen3::MovementAction>& actions, Done done) override {
    note("startTrack", id);
    // Adds to the entry just made, as in "startTrack 3 walk-down". The action's other values are
    // not recorded.
    for (const auto& action : actions) calls.back() += " " + std::string(action.kind) + "-" + std::string(action.dir);
    done();
  }
  void removeObject(const Value& id) override { note("removeObject", id); }
  void addObject(const Value& id) override { note("addObject", id); }
  void setObjectXY(const Value& id, int x, int y) override { note("setObjectXY", id, x, y); }
  void copyObjectXYToPerm(const Value& id) override { note("copyObjectXYToPerm", id); }
  void syncFlagVisibility(int flag, bool on) override { note("syncFlagVisibility", flag, on); }
  void setObjectType(const Value& id, int type) override { note("setObjectType", id, type); }

  void setMetatile(int x, int y, int mid, bool impassable) override { note("setMetatile", x, y, mid, impassable); }
  std::optional<int> behavior(int x, int y) override {
    auto at = behaviors.find({x, y});
    // A cell without an entry gives no value, which is not the same as a behavior of 0.
    return at == behaviors.end() ? std::nullopt : std::optional(at->second);
  }
  void openDoor(int x, int y) override { note("openDoor", x, y); }
  void closeDoor(int x, int y) override { note("closeDoor", x, y); }

  void request(Text map, int x, int y, Text facing, const gen3::WarpOptions&) override { note("request", map, x, y, facing); }
  bool startTeleport(Text map, int x, int y) override {
    note("startTeleport", map, x, y);
    return true;
  }
  bool startFall(Text map, int x, int y) override {
    note("startFall", map, x, y);
    return true;
  }
  void respawnAtHeal(const Value&) override { note("respawnAtHeal"); }
  void setHealPoint(Text map, int x, int y) override { note("setHealPoint", map, x, y); }
  bool setRespawn(int place) override {
    note("setRespawn", place);
    return true;
  }
  bool flyTo(const Value& section, const Value&, const Value&) override {
    note("flyTo", section);
    return true;
  }

  void executeFieldMove(const gen3::FieldMoveResult&) override { note("executeFieldMove"); }
  bool startFishing(Text rod) override {
    note("startFishing", rod);
    return true;
  }
  bool useItemfinder() override {
    note("useItemfinder");
    return false;
  }

  int weather() override { return sky; }
  void setWeather(int id) override {
    note("setWeather", id);
    sky = id;
  }
  void applyWeather(int id) override {
    note("applyWeather", id);
    // Changes `sky` just as setWeather does; only the entry in `calls` tells the two apart.
    sky = id;
  }
  int getFlashLevel() override { return flash; }
  void setFlashLevel(int level) override {
    note("setFlashLevel", level);
    flash = level;
  }
  void animateFlashLevel(int from, int to) override {
    note("animateFlashLevel", from, to);
    // There is no animation: the final level counts at once, and `from` is merely noted.
    flash = to;
  }

  void setFieldEffectArgument(int slot, int value) override { note("setFieldEffectArgument", slot, value); }
  bool doFieldEffect(int id) override {
    note("doFieldEffect", id);
    return true;
  }
  void waitFieldEffect(int id, Done done) override {
    note("waitFieldEffect", id);
    done();
  }

  base::Result<> startBattle(const Value& foe, const Value&) override {
    note("startBattle", foe["trainerId"]);
    // The result is copied and stays in place, so later requests get the same answer until a test
    // sets another.
    return battle;
  }
  base::Result<> startWild(const Value& foe, const Value&) override {
    note("startWild", foe["species"], foe["level"]);
    return battle;
  }
  base::Result<> startFirstBattle(const Value&) override {
    note("startFirstBattle");
    return battle;
  }
  void setWildBattle(int species, int level, int item) override {
    note("setWildBattle", species, level, item);
    wild = base::table({{"species", species}, {"level", level}, {"item", item}});
  }
  // Hands the battle over and leaves an empty value, so a second call finds nothing waiting.
  Value takePendingWild() override { return std::exchange(wild, {}); }
};

// A link room with people on the given cells.
struct RecordingLinkPlayers : gen3::LinkPlayers {
  std::set<std::pair<int, int>> taken;
  std::vector<std::pair<int, int>> spokenTo, turned;

  bool inLinkRoom() override { return true; }
  // The comma expression notes the cell and yields true. On a free cell && stops before it, so
  // nothing is noted and the result is false.
  bool tryInteract(int x, int y) override { return blocks(x, y) && (spokenTo.emplace_back(x, y), true); }
  void forceSeatFacing(int x, int y) override { turned.emplace_back(x, y); }
  bool blocks(int x, int y) override { return taken.contains({x, y}); }
  std::vector<base::Ref<gen3::ObjectEvent>> forDraw() override { return {}; }
};

}  // namespace tests
