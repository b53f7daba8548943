// `BoxSource`: a save that the storage box can access.
#pragma once

#include <string>

#include "base/table.hpp"
#include "core/game_version.hpp"

namespace box {

struct BoxSource {
  std::string version, slotId, cartId, path, label;  // `cartId` empty: an edition's own slot
  int generation() const {
    const core::Edition* edition = core::GameVersion::find(version);
    return edition ? edition->generation : 1;
  }
};

struct OpenSave {
  BoxSource source;
  Ref<Table> record;
  std::string text;  // exactly as it is in the file
};

}  // namespace box
