// `SaveTracker`: what a game saved last, so that leaving right after a save asks for no confirmation.
#pragma once

#include "base/result.hpp"
#include "base/table.hpp"

namespace owner {

struct SaveTracker {
  virtual ~SaveTracker() = default;
  virtual bool unsaved() = 0;           // something that was played would get lost
  virtual bool quickSaveAllowed() = 0;  // the player can walk, and no script is in the middle of something
  std::string lastSavedDigest;          // its digest

  // For a reload: the playthrough leaves this game as text and enters the next one. No save is written.
  static constexpr const char* BUSY = "wait until you can walk";
  virtual Result<std::string> carry() = 0;
  virtual void carryOn(const Ref<Table>& record) = 0;  // after `load`
};

}  // namespace owner
