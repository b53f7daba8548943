// `HostBridge`: a player of generation 1 or 2 visits the islands. Converts between the save of that game (the host) and a session of this
// one. What the host's save cannot hold is kept in a side record for the next visit.
#pragma once

#include "gen3/game/save_schema.hpp"

namespace gen3 {

struct HostBridge {
  static constexpr std::string_view SAVE_KEY = "brakken_game3";  // key of the side record in the save's `modData`

  Game& game;  // the edition of the islands, with creatures and items loaded
  const SaveSchema& schema;
  Ref<Table> save;  // the host's save, with name, money and coins at its top level
  Value data;       // the host's dataset: its species and moves

  static Ref<Table> getSidecar(Table& save);
  // `place`: `map`, `x`, `y`, `facing`, each optional.
  Ref<Gen3Session> enter(const Value& place) const;
  // Home: for the return; also updates the inventory and index of the host's save. Aside: leaves these two unchanged.
  enum class Write { Aside, Home };
  void write(Gen3Session& session, Write how) const;
  static void storageToSidecar(Table& side, const Gen3Session& session);
  static void persistFlags(Table& save, const Value& store);

  struct Landing {
    std::string map;
    int x, y;
    std::string facing;
  };
  static Landing landing(int generation, const Value& asked);  // where the player arrives at home

 private:
  void enterBag(Gen3Session& session, const Value& side) const;
  void enterDex(Gen3Session& session, const Value& side) const;
  void writeParty(Gen3Session& session, Table& side) const;
  void writeBag(Gen3Session& session, Table& side, Write how) const;
  void writeDex(const Gen3Session& session, Table& side, Write how) const;
  int numberOf(const Value& species) const;
};

}  // namespace gen3
