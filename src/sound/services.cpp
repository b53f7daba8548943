/*
 * Tells both the log and the runtime about a sound definition that failed, naming the mod that
 * owns it, or "base" where the audio data records no owner.
 */
#include "sound/services.hpp"

#include "base/format.hpp"
#include "base/logger.hpp"

namespace sound {

void Services::reportBad(std::string_view kind, const Value& audio, std::string_view table, std::string_view key,
                         std::string_view error) const {
  Value owner = audio["_owners"][table][key.substr(0, key.find('@'))];  // a move's variant belongs to the sound's owner
  if (!owner.isText()) owner = "base";
  Logger::warn("audio: bad %s def %q (mod %s): %s", kind, key, owner, error);
  runtime.reportError(owner.text(), Logger::message("audio: bad %s def %q: %s", std::array<Value, 3>{kind, key, error}));
}

}  // namespace sound
