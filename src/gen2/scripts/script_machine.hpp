// `ScriptMachine`: runs the scripts of the maps, row by row, for as long as the game waits for boxes, walks and battles. It is a
// conversation; what it changes on the map goes through `World`.
#pragma once

#include "gen2/scripts/world.hpp"

namespace gen2 {

class ScriptRun;

struct ScriptMachine : Object {
  RECORD(ScriptMachine)
  static const Operation OPERATIONS[2];
  explicit ScriptMachine(World& world);
  ~ScriptMachine() override;

  World& world;
  std::string curPhoneCaller;  // who rings just now
  double result = 0;           // of the last row that tests something; true is not 0
  Ref<Table> buffers;          // "1", "2" …: what "{RAM:1}" shows
  Ref<Table> memory;           // cells by number or name; those that are 0 are not there

  bool running() const;
  // `npc`: who was talked to. False: no such script, or one runs.
  bool start(std::string_view key, const Ref<Actor>& npc = {});
  void runAtOnce(std::string_view key);  // of a map that is being entered: it cannot wait for anything
  void step();                           // in every logic step, under any screen
  void stop();                           // nothing of it goes on
  Ref<Table> serializeMem() const;
  void restoreMem(const Value& mem);

 private:
  friend class ScriptRun;
  std::shared_ptr<ScriptRun> run_;
};

}  // namespace gen2
