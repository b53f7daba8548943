// `ModHandle`: all that a mod gets of the program. Native mods call its operations; scripts find the same things by
// name (`mod.options.get("speed")`). What the running game or the machine does not offer is absent.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/budget.hpp"
#include "base/logger.hpp"
#include "base/object.hpp"
#include "base/result.hpp"
#include "events/runtime.hpp"
#include "mods/installed.hpp"

namespace host {
class Surface;
}

namespace mods {

class LuaState;
struct Loader;

// A read-only field that is computed at each read.
struct Computed {
  std::function<Value()> look;
  bool operator==(const Computed&) const { return false; }
};

// Fields that scripts read and only the program sets: a mod's id decides which files and which part of the save are its own.
template <class T>
struct ReadOnly : T {
  explicit ReadOnly(T value) : T(std::move(value)) {}
  bool operator==(const ReadOnly&) const = default;
};

}  // namespace mods

template <class T>
struct base::As<mods::ReadOnly<T>> {
  static Value get(const mods::ReadOnly<T>& value) { return As<T>::get(value); }
  static bool set(mods::ReadOnly<T>&, const Value&) { return false; }
};
template <>
struct base::As<mods::Computed> {
  static Value get(const mods::Computed& live) { return live.look ? live.look() : Value(); }
  static bool set(mods::Computed&, const Value&) { return false; }
};

namespace mods {

struct ModHandle : Object {
  RECORD(ModHandle)
  ModHandle(Loader& loader, const InstalledMod& mod);
  ~ModHandle() override;

  ReadOnly<std::string> id;
  ReadOnly<std::optional<int>> generation;  // the running game's
  ReadOnly<std::optional<std::string>> edition;
  Ref<Table> published = table();  // `exports`: what other parts of the program find under this mod's id

  template <class... V>
  void info(std::string_view format, const V&... values) const {
    Logger::info("[" + id + "] " + std::string(format), values...);
  }
  template <class... V>
  void warn(std::string_view format, const V&... values) const {
    Logger::warn("[" + id + "] " + std::string(format), values...);
  }
  void reportError(std::string_view text) const;
  std::string line() const;  // "main.lua:7: ": the script's line that calls now, to stand before an error message

  std::optional<std::string> read(std::string_view path) const;  // a file of the mod
  // Texts that last: for this installation, or for this playthrough alone.
  enum class Keep { Installation, Playthrough };
  std::optional<std::string> load(Keep keep, std::string_view name) const;
  bool store(Keep keep, std::string_view name, std::string_view text);  // false also when the mod keeps too much already
  bool erase(Keep keep, std::string_view name) const;
  std::vector<std::string> list(Keep keep, std::string_view folder = {}) const;

  // Rows {`key`, `label`, `type` "choice" or "toggle", `choices` [{`label`, `value`}], `default`} in the order of the menu.
  void defineOptions(const Value& rows);
  Value option(std::string_view key) const;  // the player's value, else the default; none for an unknown key

  void wrap(events::Hook hook, events::Wrapper wrapper);
  void on(events::Event event, events::Listener listener, int priority = 0);
  void addMigration(std::string_view since, const Value& apply);

  std::string press(std::string_view button);  // a token that releases it
  void release(const std::string& token);
  // A picture that the game finds at `path` from now on.
  Result<> derive(std::string_view path, int width, int height, std::string_view rgba);

  Value service(std::string_view member);  // what the running game offers under this name
  // A function value that fails cleanly when it is called after the mod's end.
  Value bound(std::function<Results(ModHandle&, Args)> body);
  void keepUntilEnd(const Ref<host::Surface>& picture);  // frees its memory at the mod's end at the latest
  size_t pixels() const;                                 // pixels of all pictures that are kept until the end

  Loader& loader() const;
  bool isOver() const { return !loader_; }
  void end();

  const InstalledMod mod;
  const LuaState* script = nullptr;  // none: native
  Ref<Table> optionRows = table();
  Value cartOptions;              // values that a cart ships for them …
  bool cartOptionsFixed = false;  // … and whether they win over the player's

 private:
  std::string place(Keep keep, std::string_view name) const;
  size_t keptBytes() const;
  bool hasRoom(size_t more);
  Value registryFunctions();
  void findSounds(const Value& record) const;

  Loader* loader_;
  Computed exports, data, save, registries, game, battle, checkpoints, world, chip, graphics;
  std::map<std::string, Value, std::less<>> foundServices_;  // what `service` has found so far
  std::vector<Ref<host::Surface>> pictures_;
  size_t kept_ = budget::MOD_KEPT;  // estimate of the bytes on disk, never too low; counted anew when no room seems to be left
};

// A function value as a handler; its first argument is `next`, which works while the hook is being asked.
events::Wrapper wrapperOf(const Value& function);

}  // namespace mods
