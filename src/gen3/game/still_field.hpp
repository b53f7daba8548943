// `StillField`: the map around the player as its cells say, and nothing that moves. It stands where the field will run, so that a new game
// has a place to begin and to be saved in.
#pragma once

#include "gen3/session/field_port.hpp"
#include "gen3/session/game.hpp"
#include "gen3/video/display.hpp"

namespace gen3 {

class StillField final : public FieldPort {
 public:
  explicit StillField(Game& game) : game_(game) { game.field = this; }
  ~StillField() override;

  Result<> start();  // where the session says; fails for a map that the edition lacks
  void draw(host::Graphics& graphics, const FieldPass& pass);

  bool isLocked() override { return !locks_.empty(); }
  void lock(std::string_view tag) override { locks_.emplace(tag); }
  void unlock(std::string_view tag) override;

 private:
  void bake(host::Graphics& graphics, int columns, int rows);

  Game& game_;
  std::set<std::string, std::less<>> locks_;
  Ref<host::Image> ground_;     // the player stands in its middle
  int columns_ = 0, rows_ = 0;  // cells of it
};

}  // namespace gen3
