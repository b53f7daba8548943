// `Travel`: flying, waterfalls, white-outs, and cells that change during the game.
#pragma once

#include <functional>
#include <map>
#include <set>

#include "gen3/session/cells.hpp"
#include "gen3/session/layout_native.hpp"

namespace gen3 {

class Field;

class Travel {
 public:
  explicit Travel(Field& field) : field_(field) {}
  ~Travel() { clearMetatiles(); }

  // --- flying to a place on the region map (travel_fly.cpp)
  struct FlyDestination {
    std::string map;
    int x = 0, y = 0;
    std::optional<int> healLocation = {};
  };
  int installFlyDestinations(const Value& pack);  // throws if it is damaged
  int loadFlyDestinations();                      // reads the cache; throws if the pack is missing or damaged; → number of places
  bool flyDestinationsMounted();
  void invalidateFlyDestinations();
  const FlyDestination* flyDestination(const Value& section);  // `section`: a number or an id; null: not a place to land
  bool flyTo(const Value& section, const Value& dez, const FlyDestination* dest = nullptr);  // throws without a destination

  // --- waterfalls (travel_water.cpp)
  void rideWaterfall(std::string_view dir = "up", int delay = 0);
  bool riding() const { return waterfall_.has_value(); }
  void updateWaterfall();
  bool forcedMovementPending() const;  // the waterfall moves the player; buttons are ignored

  // --- cells that change (travel_cells.cpp)
  void setMetatile(int x, int y, int mid, bool impassable);
  struct Override {
    int x, y, metatile;
    bool impassable;
    LayoutCell before = {};  // the cartridge's own cell
  };
  const Override* metatileOverrideAt(std::string_view map, int x, int y) const;
  void restoreMetatile(int x, int y);  // restores a cell of the current map
  void clearMetatiles(LayoutNative* layout = nullptr);

  // --- temporary flags of a map, and the way back to the healer (travel_respawn.cpp)
  std::string tempFlagMap;  // the map for which temporary flags were last cleared
  bool pollMapChange();
  void clearTempFieldEventData(std::string_view map);
  bool pollSafariBalls();
  struct Respawn {
    bool fieldMove = false;  // the player used a move or a rope: no white-out
    std::string_view map = {};
    std::optional<Cell> cell = {};
  };
  void respawnAtHeal(const Respawn& options);
  void resetBikeRoadAfterTravel();
  void resetEliteFour();
  void setHealPoint(std::string_view map, int x, int y);
  bool setRespawn(int healLocation);
  bool continueAtHealer();  // a game saved in the hall of fame goes on at the healer's; false: any other continues where it was

 private:
  struct Waterfall {
    std::string dir;
    int wait = 0, steps = 0;
    bool started = false;
  };
  struct Place {
    std::string map;
    int x = 0, y = 0;
  };
  bool landAt(const FlyDestination& dest);
  void flyIn();
  bool onWaterfall() const;
  int codeOf(std::string_view pair, int mid) const;
  Place respawnPlace(const Respawn& options) const;
  void resetAfterWhiteOut(const Place& healer);
  void clearFlagsAndVar(std::initializer_list<std::string_view> flags, std::string_view var);

  Field& field_;
  std::optional<Waterfall> waterfall_;
  std::map<std::string, std::map<int64_t, Override>, std::less<>> metatileOverrides_;
  std::vector<Ref<LayoutNative>> overrideLayouts_;
  std::set<std::string, std::less<>> missing_;  // names that the edition lacks, each logged once
  std::map<std::string, FlyDestination, std::less<>> flyById_;
  std::map<int, FlyDestination> flyByNumber_;
  std::optional<std::string> flyRoot_;  // the cache that destinations were read from; none: not loaded
};

}  // namespace gen3
