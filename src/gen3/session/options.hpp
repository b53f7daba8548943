// `Options`: the settings of generation 3's options menu. They are stored in the program's options under `game3`; the session refers to the
// same table.
#pragma once

#include "gen3/session/gen3_session.hpp"

namespace gen3 {

struct Options {
  static Table& block(Table& options);  // created if needed, with defaults for missing settings
  static void bind(Gen3Session& session, Table& options);
  static Table& ensure(Gen3Session& session);  // creates a separate table for a session without options

  // These return a valid value whatever the table contains.
  static std::string_view battleStyle(const Gen3Session& session);  // "shift", "set"
  static bool battleScene(const Gen3Session& session);
  static bool lEqualsA(const Gen3Session& session);
};

}  // namespace gen3
