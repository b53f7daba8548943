/*
 * Loads a Lua file into a Lua state of its own and runs it once. The constructor needs a function
 * in return and makes it a task for resume() to continue; run() returns a copy of the file's data
 * instead.
 */
#include "shell/frame_driver.hpp"

#include "base/table.hpp"
#include "host/files.hpp"

namespace shell {

// The script can load other files from its own folder.
static mods::LuaOptions optionsFor(const std::string& path, host::Clock& clock) {
  size_t slash = path.find_last_of("/\\");
  // Keeps the slash, so that a name can be appended directly: "bots/walk.lua" gives "bots/", and a
  // bare file name gives "".
  std::string folder = slash == path.npos ? "" : path.substr(0, slash + 1);
  return {.owner = "driver",
          .read = [folder](const std::string& name) -> std::optional<std::string> {
            auto text = host::NativeFiles::read(folder + name);
            return text ? std::optional(std::move(*text)) : std::nullopt;
          },
          .clock = &clock,
          .limited = false};
}

static Value runFile(mods::LuaState& state, const std::string& path) {
  auto text = host::NativeFiles::read(path);
  if (!text) throw std::runtime_error(text.error());
  auto chunk = state.load(*text, path);
  if (!chunk) throw std::runtime_error(chunk.error());
  // The file's top level runs here, and only its first result counts.
  return chunk->function()->call({})[0];
}

FrameDriver::FrameDriver(const std::string& path, host::Clock& clock, const Value& game, const Value& host)
    : state_(optionsFor(path, clock)) {
  Value play = runFile(state_, path);
  if (!play.isFunction()) throw std::runtime_error(path + " returns no function");
  const Value arguments[] = {game, host};
  task_.emplace(state_, play, arguments);
}

Value FrameDriver::run(const std::string& path, host::Clock& clock) {
  mods::LuaState state(optionsFor(path, clock));
  return deepCopy(runFile(state, path));  // copied, since the Lua state ends here
}

}  // namespace shell
