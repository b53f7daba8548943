// `TownMap`: the map of the region, to look at, to choose where to fly, or to see where a species lives.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct TownMap : Screen {
  TownMap(Game& game, const Value& options, Value done);  // {`fly`, `species`}; done(map): the town to fly to, or none
  void update(double) override;

 private:
  struct Spot {  // maps at the same place are one spot, named after the town there
    std::string map, name;
    int x, y;
    bool town;
  };
  void paint() override;
  void readSpots();
  void readRoads();
  void findStops();
  void findHomes();
  void move(std::string_view way);
  int spotOf(std::string_view map) const;  // −1: it is not on the map

  const std::string species_;
  const bool flies_;
  std::vector<Spot> spots_;
  std::map<std::string, int, std::less<>> byMap_;
  std::vector<std::pair<int, int>> roads_;
  std::vector<int> stops_;  // where the cursor goes, or where the creature lives
  int here_ = -1, at_ = -1, step_ = 0;
};

}  // namespace gen1
