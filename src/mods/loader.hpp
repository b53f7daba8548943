// `Loader`: finds the mods, runs those that the player or his cart wants, merges what they add into the dataset, and ends them with the
// session. A mod that fails costs only itself and a line in the error list.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "core/game.hpp"
#include "mods/handle.hpp"
#include "mods/registries.hpp"
#include "save/mod_plan.hpp"

namespace mods {

class LuaState;

struct LoadMode {
  std::string mode{};  // "": the player's mods, "cartOnly", "disableAll"
  std::string cartId{};
};

using NativeMods = std::map<std::string, std::function<void(ModHandle&)>, std::less<>>;

// What a running game offers to its mods. A member that is empty here is absent from their handles.
struct ModLinks {
  host::Files* files = nullptr;  // none: no mods
  host::Graphics* graphics = nullptr;
  const NativeMods* natives = nullptr;  // by id; only for folders that came with the program

  // Which mods run, given the rows of `installed`. Empty: all of them.
  std::function<save::ModPlan(const LoadMode& mode, const Table& installed)> plan{};
  std::function<Ref<Table>()> options{};                     // the live options record
  std::function<std::string()> playthrough{};                // its id; empty while there is none
  std::function<void(Registries&, Table& data)> builtIns{};  // the generation's own records, with owner "base"
  // `battle`, `checkpoints`, `world`, `chip` of a handle, and its `service(name)`. Asked once for each mod and name.
  std::function<Value(std::string_view name, const std::string& mod)> findService{};
};

struct Loader : Object {
  RECORD(Loader)
  Loader(const core::Services& services, ModLinks links);
  ~Loader() override;

  Weak<Object> game;  // the owner, set before `load`

  // Over the dataset of the running edition; from then on mods may change it.
  void load(const Ref<Table>& data, const LoadMode& mode = {});
  void endSession();  // call it after `Runtime::reset`; nothing of a mod is alive afterwards

  Ref<Table> status;   // {`loaded` [{`id`, `version`, `api`, `gameplay`}], `errors` [{`mod`, `message`, `foreign`: made for other games}]},
                       // always the same one
  Ref<Table> exports;  // what mods export, by mod
  Ref<Table> migrations;  // by mod: [{`since`, `apply`(modTable, record)}]
  Ref<Table> modSave;     // by mod: what it keeps in the save
  Ref<Table> dataset;

  Ref<Table> installed();         // rows for the mod manager, carts and reports; needs no game
  Ref<Table> optionRows() const;  // [{`id`, `name`, `rows`}]

  // From now on mods read and write the `modData` of this save, which is a table or a record. `seed`: keeps what they stored before there
  // was a save.
  void adoptSave(const Value& save, bool seed = false);
  // Call it right after `save.writing`: removes the values of mods that no save can hold, also from `record`, the one to be written.
  void cleanSave(const Value& record = {});

  // Runs a line typed in the developer console, in the same sandbox as a mod. Results and errors go to the log.
  void runTyped(std::string_view line);

  std::optional<std::string> findAsset(std::string_view path) const;  // a mod's file in place of the game's
  std::vector<std::string> overrides() const;                         // the running mods that replace any

  std::string pressButton(const std::string& mod, std::string_view button);
  void releaseButton(const std::string& token);
  void releaseModInput();  // releases every button that mods hold

  void collectStep(double seconds = 0);  // a small step of garbage collection in the scripts; more while time is left
  void collect(const ModHandle& mod);    // a full collection for one mod
  size_t memoryUse() const;

  Registries& registries() { return *registries_; }
  void addDerived(const std::string& mod, const std::string& path);

  const core::Services services;
  const ModLinks links;

 private:
  struct Running {
    Ref<ModHandle> handle;
    std::unique_ptr<LuaState> script;  // none: native
    std::set<std::string, std::less<>> assets, derived;
  };
  save::ModPlan plan(const LoadMode& mode, const std::vector<InstalledMod>& found);
  Ref<Table> rows(const std::vector<InstalledMod>& found) const;
  Result<> start(const InstalledMod& mod, const save::PlannedMod& planned);
  void openScript(Running& running);
  void runEntry(Running& running);
  void publish(Running& running);
  void reportMissingPictures();
  void reportMissingMoves();
  bool mayWrite(const Table& table);

  std::vector<Running> running_;  // in load order
  std::optional<Registries> registries_;
  Value save_;
  bool collecting_ = false;
  std::unordered_set<const Table*> protected_;  // the dataset's tables, read-only while entry scripts run; filled at the first write
  std::map<std::string, std::string> held_;     // token → button
  uint64_t presses_ = 0;
};

// `Registry::blame` for callers that hold the loader as a plain `Object`.
bool blame(const Ref<Object>& loader, std::string_view registry, std::string_view id, const std::string& what);

}  // namespace mods
