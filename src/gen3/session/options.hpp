// `Options`: what a player of generation 3 sets in the options menu. They stand in the machine's options under `game3`; the session holds
// that very record.
#pragma once

#include "gen3/session/gen3_session.hpp"

namespace gen3 {

struct Options {
  static Table& block(Table& options);  // made, and filled with what is missing
  static void bind(Gen3Session& session, Table& options);
  static Table& ensure(Gen3Session& session);  // a session without options gets a record of its own

  // Sound answers for whatever stands there.
  static std::string_view battleStyle(const Gen3Session& session);  // "shift", "set"
  static bool battleScene(const Gen3Session& session);
  static bool lEqualsA(const Gen3Session& session);
};

}  // namespace gen3
