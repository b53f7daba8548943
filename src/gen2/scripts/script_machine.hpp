// `ScriptMachine`: runs the scripts of the maps, row by row, and waits for boxes, walks and battles. What a script changes on the map goes
// through `World`.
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
  std::string curPhoneCaller;  // the contact who is calling
  double result = 0;           // of the last row that tests something; true is not 0
  Ref<Table> buffers;          // "1", "2" …: what "{RAM:1}" shows
  Ref<Table> memory;           // cells by number or name; absent: 0

  bool running() const;
  // `npc`: the one that was talked to. False: there is no such script, or one is running.
  bool start(std::string_view key, const Ref<Actor>& npc = {});
  void runAtOnce(std::string_view key);  // for a map that is being entered: the script cannot wait for anything
  void step();                           // in every logic step, under any screen
  void stop();                           // ends the running script at once
  Ref<Table> serializeMem() const;
  void restoreMem(const Value& mem);

 private:
  friend class ScriptRun;
  std::shared_ptr<ScriptRun> run_;
};

}  // namespace gen2
