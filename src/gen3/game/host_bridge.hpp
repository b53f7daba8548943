// `HostBridge`: a player of generation 1 or 2 visits the islands. He lives in the save of his own game; what that one cannot hold waits in
// a side record of it until he comes again.
#pragma once

#include "gen3/game/save_schema.hpp"

namespace gen3 {

struct HostBridge {
  static constexpr std::string_view SAVE_KEY = "brakken_game3";  // of the side record, in the save's `modData`

  Game& game;  // the islands, with their creatures and items loaded
  const SaveSchema& schema;
  Ref<Table> save;  // the host's; name, money and coins at its top
  Value data;       // the host's dataset: its species and moves

  static Ref<Table> getSidecar(Table& save);
  // `place`: `map`, `x`, `y`, `facing`, each optional.
  Ref<Gen3Session> enter(const Value& place) const;
  // Home: as he would return; inventory and index of his own game follow. Aside: those two stay as they are.
  enum class Write { Aside, Home };
  void write(Gen3Session& session, Write how) const;
  static void storageToSidecar(Table& side, const Gen3Session& session);
  static void persistFlags(Table& save, const Value& store);

  struct Landing {
    std::string map;
    int x, y;
    std::string facing;
  };
  static Landing landing(int generation, const Value& asked);  // where he comes ashore at home

 private:
  void enterBag(Gen3Session& session, const Value& side) const;
  void enterDex(Gen3Session& session, const Value& side) const;
  void writeParty(Gen3Session& session, Table& side) const;
  void writeBag(Gen3Session& session, Table& side, Write how) const;
  void writeDex(const Gen3Session& session, Table& side, Write how) const;
  int numberOf(const Value& species) const;
};

}  // namespace gen3
