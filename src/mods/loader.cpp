/*
 * Finds the installed mods, runs the entry code of those that a plan selects, and keeps them until
 * the session ends. A load first ends the session before it, then fills new registries, runs the
 * mods one after another with the dataset closed to their writes, and merges the registries when
 * all have had their turn. Success puts a mod into the list of running ones, on which asset
 * lookup, option rows, garbage collection and saving work. Whether the registries exist tells if
 * there is a session. What mods store lives in one table that is shared with the save.
 */
#include "mods/loader.hpp"

#include "base/budget.hpp"
#include "base/digests.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/input.hpp"
#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/graphics.hpp"
#include "mods/lua_state.hpp"
#include "save/mod_settings.hpp"

namespace mods {

FIELDS(Loader, status, exports, migrations, modSave)

Loader::Loader(const core::Services& services, ModLinks links)
    : status(table({{"loaded", list()}, {"errors", list()}})),
      exports(table()),
      migrations(table()),
      modSave(table()),
      dataset(table()),
      services(services),
      links(std::move(links)) {}
// Scripts hold callbacks that point back to this loader, so they are closed before its members go.
Loader::~Loader() { endSession(); }

// A mod that came with the program and is for other games: not worth a message here.
static bool isElsewhere(const InstalledMod& mod, const core::Edition& edition) {
  // The refusal is asked without force, so the answer depends on the mod and the edition alone. A
  // shipped native mod with a problem of its own does not count and still gets its message.
  return mod.shipped && mod.manifest->get("native").is(true) && mod.problem.empty() && !refusal(mod, edition, false).empty();
}

// Makes one row for each mod, in the order of the input. `installed` relies on that when it pairs
// row i + 1 with found[i]. A manifest whose name is no text gets the id as its name.
Ref<Table> Loader::rows(const std::vector<InstalledMod>& found) const {
  static constexpr const char* COPIED[] = {"version", "api", "experimental", "language", "github", "sha256", "archiveSha256"};
  auto rows = list();
  for (const InstalledMod& mod : found) {
    Value name = mod.manifest->get("name");
    auto row = table({{"id", mod.id}, {"name", name.isText() ? name : Value(mod.id)}, {"manifest", mod.manifest}});
    for (const char* key : COPIED) row->set(key, mod.manifest->get(key));
    if (!mod.problem.empty()) row->set("skipped", mod.problem);
    rows->append(row);
  }
  return rows;
}

// An empty plan is a valid answer and means that no mod runs. A planner that throws gives the same
// result plus one error under "base", so a broken mod list does not stop the game from starting.
save::ModPlan Loader::plan(const LoadMode& mode, const std::vector<InstalledMod>& found) {
  save::ModPlan all;
  if (mode.mode == "disableAll") return all;
  if (!links.plan) {
    // Without a planner every mod found is wanted, in the order found and without options. Two
    // folders with the same id give two entries here; `load` sorts that out.
    for (const InstalledMod& mod : found) all.mods.push_back({mod.id, nullptr});
    return all;
  }
  auto planned = guard([&] { return links.plan(mode, *rows(found)); });
  if (planned) return *planned;
  services.runtime.reportError("base", "mods failed to load, continuing without them: " + planned.error());
  return all;
}

// Works without a session: the registries are looked at just to see whether there is one, and the
// plan for the default mode tells which rows are enabled. Mods that the plan misses are not
// reported from here; `load` does that.
Ref<Table> Loader::installed() {
  if (!links.files) return list();
  auto found = findMods(*links.files);
  // Filtering comes before the plan and the rows, so that both describe the same list and the
  // indexes below fit. A mod in `exports` runs at this moment, perhaps because it was forced, and
  // therefore stays visible.
  if (registries_)  // a game runs
    std::erase_if(found, [&](const InstalledMod& mod) { return isElsewhere(mod, services.versions.active()) && !exports->has(mod.id); });
  auto planned = plan({}, found).mods;
  auto all = rows(found);
  for (size_t i = 0; i < found.size(); ++i) {
    // Lists count from 1 and the vector from 0, so found[0] belongs to row 1.
    Table& row = *all->get(double(i + 1)).table();
    // Hashing reads the whole archive, so it is done just for rows whose manifest brought no hash.
    // An archive that cannot be read leaves the row without one.
    if (!found[i].archive.empty() && !row.has("archiveSha256"))
      if (auto bytes = links.files->read(found[i].archive)) row.set("archiveSha256", sha256(*bytes));
    row.set("enabled", std::any_of(planned.begin(), planned.end(), [&](const save::PlannedMod& p) { return p.id == found[i].id; }));
  }
  return all;
}

// The order matters: the old session goes first, then the error sink is set so that all later
// steps can report, then the built-in records, the entry code of the mods, and the merge. The
// checks for pictures and moves come last because they read the merged dataset.
void Loader::load(const Ref<Table>& data, const LoadMode& mode) {
  events::Runtime& runtime = services.runtime;
  endSession();
  runtime.renew();
  // The sink holds the errors list itself and not `status`. It must be set after `endSession`,
  // which puts a new list there; otherwise messages would go into the old one.
  runtime.setErrorSink([errors = Ref<Table>(status->get("errors").table())](std::string_view owner, std::string_view text) {
    // For the owner "abc", the text "abc: bad" already has its id, since ":" follows at once, and
    // stays as it is. "abcd is bad" belongs to a longer word and becomes "abc: abcd is bad".
    bool named = text.starts_with(owner) && text.substr(owner.size()).find_first_of(" /:") == 0;
    std::string message(named ? "" : std::string(owner) + ": ");  // readers of the list expect the mod's id in front
    errors->append(table({{"mod", owner}, {"message", message.append(text)}}));
  });
  if (host::Graphics* graphics = links.graphics) runtime.setDrawing([=] { graphics->pushAll(); }, [=] { graphics->popAll(); });
  dataset = data;
  const core::Edition& edition = services.versions.active();
  registries_.emplace(runtime, data, edition.generation);
  if (links.builtIns) links.builtIns(*registries_, *data);

  std::vector<InstalledMod> found;
  if (links.files) found = findMods(*links.files);
  // From here on scripts may not write to the tables of the dataset; they add to the registries
  // instead, which can be withdrawn for one mod alone.
  collecting_ = true;
  registries_->collect();
  save::ModPlan wanted = plan(mode, found);
  for (const auto& [mod, message] : wanted.missing) runtime.reportError(mod, message);
  for (const save::PlannedMod& planned : wanted.mods) {
    auto mod = std::find_if(found.begin(), found.end(), [&](const InstalledMod& m) { return m.id == planned.id; });
    // A mod enters `exports` when it has started, so a second plan entry with its id ends here.
    // The `continue` also skips the cleanup below, which would take away what the first one
    // registered.
    if (exports->has(planned.id)) {
      runtime.reportError(planned.id, "is installed twice; only the first one runs");
      continue;
    }
    // Without an options record nothing is forced. Force is passed to `refusal`, which decides
    // what it changes.
    bool forced = links.options && save::modForced(*links.options(), planned.id, edition.id);
    std::string problem = mod == found.end() ? "is not installed" : refusal(*mod, edition, forced);
    // True if the mod itself has no defect and is refused just for this edition. It is fixed
    // before `start` runs, so an error from the mod's own code is not taken for this case.
    const bool foreign = !problem.empty() && mod != found.end() && mod->problem.empty() && mod->targetProblem.empty();
    if (foreign && isElsewhere(*mod, edition)) continue;
    if (problem.empty())
      if (auto started = start(*mod, planned); !started) problem = started.error();
    if (problem.empty()) continue;
    // Goes straight into the list with the mark `foreign`, past the runtime's error report, so
    // readers can tell it from a failure.
    if (foreign) {  // listed, but not an error
      Logger::info("%s: %s", planned.id, problem);
      status->get("errors").table()->append(table({{"mod", planned.id}, {"message", planned.id + ": " + problem}, {"foreign", true}}));
    } else {
      runtime.reportError(planned.id, problem);
    }
    // A mod may fail halfway, after it has registered hooks, records or migrations. All three are
    // taken back so that the merge sees nothing of it. `exports` needs no cleanup, as `publish`
    // runs after success.
    runtime.remove(planned.id);
    registries_->withdraw(planned.id);
    migrations->set(std::string_view(planned.id), {});
  }
  collecting_ = false;
  // `mayWrite` fills this set just when it is empty. Left as it is, the next load would compare
  // with table addresses of the old dataset.
  protected_.clear();
  registries_->merge();
  reportMissingPictures();
  reportMissingMoves();
}

// A creature whose picture is missing would be invisible, and nothing would say why.
void Loader::reportMissingPictures() {
  // Needs the merged dataset and the asset lists of the running mods. A mod's file is looked for
  // first, then the path as it stands; empty paths and those under assets/generated/ are passed
  // over.
  const Table* creatures = dataset->get("kivvet").table();
  if (!creatures || !links.files) return;
  for (const auto& [id, row] : *creatures)
    for (std::string_view field : {"spriteFront", "spriteBack"}) {
      const std::string path(row[field].text());
      if (path.empty() || path.starts_with("assets/generated/") || findAsset(path) || links.files->info(path)) continue;
      (*registries_)["kivvet"].blame(id.text(), "kivvet '" + std::string(id.text()) + "': there is no picture '" + path + "'");
    }
}

// A creature would learn a misspelt move all the same, without PP.
void Loader::reportMissingMoves() {
  const Table *creatures = dataset->get("kivvet").table(), *moves = dataset->get("moves").table();
  if (!creatures || !moves) return;
  // Both lists are read from index 1 to the first entry that is no table. An entry whose move is
  // no text is skipped here.
  for (const auto& [id, row] : *creatures)
    for (const char* field : {"learnset", "levelMoves"})
      for (int i = 1; row[field][i].isTable(); ++i)
        if (const Value move = row[field][i]["move"]; move.isText() && !moves->has(move))
          (*registries_)["kivvet"].blame(id.text(), "kivvet '" + std::string(id.text()) + "': there is no move '" + toText(move) + "'");
}

// Exceptions from the entry code become the returned error. While that code runs the mod is not in
// `running_` yet, so lookups such as `findAsset` do not see it. After a failure the handle is
// ended and the script goes with the local `running`.
Result<> Loader::start(const InstalledMod& mod, const save::PlannedMod& planned) {
  Running running;
  running.handle = make<ModHandle>(*this, mod);
  running.handle->cartOptions = planned.options;
  running.handle->cartOptionsFixed = planned.fixed;
  auto done = guard([&] { runEntry(running); });
  if (done) {
    publish(running);
    running_.push_back(std::move(running));
  } else {
    running.handle->end();
  }
  return done;
}

// The callbacks refer to the handle on the heap and not to `running`, so they stay valid when
// `running` is moved into the vector. A mod may fill its own exports during the entry phase,
// although other writes are checked then.
void Loader::openScript(Running& running) {
  ModHandle& handle = *running.handle;
  running.script = std::make_unique<LuaState>(LuaOptions{
      .owner = handle.id,
      .read = [&handle](const std::string& path) { return handle.read(path); },
      .mayWrite = [this, own = handle.published](const Table& table) { return !collecting_ || &table == own.get() || mayWrite(table); },
      .clock = &services.clock,
      .runtime = &services.runtime,
  });
  handle.script = running.script.get();
}

// Native code is considered just for shipped folders, so an installed mod with the same id cannot
// start it. For a script, the main file is run once to get a function, and that function is then
// called with the handle.
void Loader::runEntry(Running& running) {
  ModHandle& handle = *running.handle;
  const InstalledMod& mod = handle.mod;
  if (links.natives && mod.shipped)
    if (auto native = links.natives->find(mod.id); native != links.natives->end()) return native->second(handle);
  // Returning without an error counts as a start: the mod is published without a script, and its
  // asset files take effect.
  if (mod.shipped && mod.manifest->get("native").is(true)) return;  // this program was built without its code

  Value named = mod.manifest->get("main");
  std::string main = named.isText() ? std::string(named.text()) : "main.lua";
  auto text = handle.read(main);
  if (!text) throw std::runtime_error("has no file '" + main + "'");
  openScript(running);
  // Loading and setting up get a budget of their own. The one for ordinary calls is set at the
  // end, when the entry function has returned; a script that throws before that is dropped anyway.
  running.script->setSteps(budget::MOD_ENTRY_STEPS);
  auto chunk = running.script->load(*text, mod.id + "/" + main);
  if (!chunk) throw std::runtime_error(chunk.error());
  Value entry = chunk->function()->call({})[0];
  if (!entry.isFunction()) throw std::runtime_error(main + " must return a function that takes the mod's handle");
  const Value arguments[] = {running.handle};
  entry.function()->call(arguments);
  running.script->setSteps(budget::MOD_CALL_STEPS);
}

// A table or record with its fields, one level deep.
static std::string shown(const Value& value) {
  const Ref<Table> fields = value.isTable() ? Ref<Table>(value.table()) : value.isObject() ? value.object()->toTable() : nullptr;
  if (!fields) return std::string(budget::cut(toText(value), budget::LOG_LINE));
  std::string text;
  for (const auto& [key, field] : *fields) {
    text.append(text.empty() ? "" : ", ").append(toText(key)).append(" = ").append(budget::cut(toText(field), budget::NAME));
    if (text.size() > budget::MESSAGE) return "{" + text + ", …}";
  }
  return "{" + text + "}";
}

// The first line typed in a session creates a script for the console and keeps it in `running_`,
// so its globals last from line to line and `endSession` closes it with the others. It is not
// published and so appears in neither `status` nor `exports`.
void Loader::runTyped(std::string_view line) {
  static constexpr const char* ID = "@console";  // no mod can have it
  static constexpr const char* BEGINNING = R"(mod = ...
game, data = mod.game, mod.data
help = [[
mod: what main.lua gets, as in mod.registries.moves.patch("TACKLE", {power = 90})
data: the tables of the game, as in data.moves.TACKLE
game: all that runs. What the player has is game.save, in generation 3 game.session
Up and down: earlier lines. Escape: back to the game, where F5 reads all mods anew]])";
  if (!registries_ || !links.files) return;
  Logger::info("> %s", line);
  auto console = std::ranges::find_if(running_, [](const Running& running) { return running.handle->id == ID; });
  auto answers = guard([&]() -> Result<Results> {
    if (console == running_.end()) {
      Running made;
      made.handle = make<ModHandle>(*this, InstalledMod{.id = ID, .folder = std::string("mods/") + ID});
      openScript(made);
      console = running_.insert(console, std::move(made));
      const Value arguments[] = {console->handle};
      if (auto begun = console->script->load(BEGINNING, "console")) begun->function()->call(arguments);
    }
    // Tried as an expression first, so that "1 + 2" shows 3. "x = 1" does not compile behind
    // "return" and is loaded again as a statement; if that fails too, the second error is the one
    // shown.
    auto chunk = console->script->load("return " + std::string(line), "console");
    if (!chunk) chunk = console->script->load(line, "console");
    if (!chunk) return fail(chunk.error());
    return chunk->function()->call({});
  });
  if (!answers) return Logger::error("%s", answers.error());
  for (size_t i = 0; i < answers->size(); ++i) Logger::info("%s", shown((*answers)[i]));
}

// Paths are stored relative to `folder`, as in "sprites/a.png". `below` is empty or ends with a
// slash. An entry without info, or a link to a folder, is stored like a file and not entered.
static void collectFiles(host::Files& files, const std::string& folder, const std::string& below,
                         std::set<std::string, std::less<>>& into) {
  for (const std::string& item : files.list(folder + below)) {
    std::string path = below;
    path += item;
    auto info = files.info(folder + path);
    if (info && info->type == host::FileInfo::Type::Folder && !info->link)  // a link may lead in circles
      collectFiles(files, folder, path += "/", into);
    else
      into.insert(path);
  }
}

void Loader::publish(Running& running) {
  const ModHandle& handle = *running.handle;
  Value api = handle.mod.manifest->get("api"), version = handle.mod.manifest->get("version");
  status->child("loaded").append(table({{"id", handle.id},
                                        {"version", version},
                                        {"api", api},
                                        {"gameplay", !handle.mod.manifest->get("gameplay").is(false)},
                                        {"shipped", handle.mod.shipped ? Value(true) : Value()}}));
  exports->set(std::string_view(handle.id), handle.published);
  // Listed after the entry code has run, so files that it wrote to the derived folder are found as
  // well.
  collectFiles(*links.files, handle.mod.folder + "/assets/", "", running.assets);
  collectFiles(*links.files, "save/mod-derived/" + handle.id + "/", "", running.derived);
}

// While entry scripts run, the dataset is read-only: what a mod changes there would outlive its failure.
bool Loader::mayWrite(const Table& table) {
  if (protected_.empty()) {
    std::vector<const Table*> open{dataset.get()};
    while (!open.empty()) {
      const Table* next = open.back();
      open.pop_back();
      if (!protected_.insert(next).second) continue;
      for (const auto& [key, value] : *next)
        if (value.isTable()) open.push_back(value.table());
    }
  }
  return !protected_.contains(&table);
}

void Loader::endSession() {
  // Makes a second call harmless, as from the destructor after an explicit end.
  if (!registries_) return;
  services.runtime.setErrorSink(nullptr);
  services.runtime.setDrawing(nullptr, nullptr);
  releaseModInput();
  for (Running& running : running_) {
    // Hooks go first, then the handle, then the Lua state, so that nothing calls into a state that
    // is already closed.
    services.runtime.remove(running.handle->id);
    running.handle->end();
    running.script.reset();
  }
  running_.clear();
  registries_.reset();
  dataset = table();
  modSave = table();
  save_ = {};
  // Emptied and not replaced, so that whoever holds this table sees the next session too. The two
  // lists in `status` are replaced instead; an old list that someone kept still has its entries.
  exports->clear();
  migrations->clear();
  status->set("loaded", list());
  status->set("errors", list());
}

Ref<Table> Loader::optionRows() const {
  auto all = list();
  for (const Running& running : running_) {
    const ModHandle& handle = *running.handle;
    Value name = handle.mod.manifest->get("name");
    if (handle.optionRows->size())
      all->append(table({{"id", handle.id}, {"name", name.isText() ? name : Value(handle.id)}, {"rows", handle.optionRows}}));
  }
  return all;
}

static void setKey(const Value& record, const char* key, const Value& value) {
  if (record.isTable())
    record.table()->set(key, value);
  else
    record.object()->set(key, value);
}

// Afterwards `modSave` and the save's `modData` are the same table, so a mod's write is in the
// save without a copy step. The seed loop must read the old `modSave` before it is replaced.
void Loader::adoptSave(const Value& save, bool seed) {
  Value there = save["modData"];
  Ref<Table> kept = there.isTable() ? Ref<Table>(there.table()) : table();
  if (!there.isTable()) setKey(save, "modData", kept);
  if (seed)
    for (const auto& [mod, own] : *modSave) kept->insert(mod, own);
  modSave = kept;
  save_ = save;
}

namespace {
struct Cleaning {
  static constexpr int DEPTH = 100, VALUES = 1'000'000;  // limits for one entry
  std::vector<std::string> removed;                      // one line for each
  int left = VALUES;

  // Returns why a value cannot be saved, or an empty text. For tables and records it calls
  // `clean`, which removes bad parts inside, so one bad value does not cost the whole entry. Each
  // value costs 1, plus 1 for every 64 bytes of text: 640 bytes cost 11.
  std::string fault(const Value& value, const std::string& at, int depth) {
    Object* record = value.object();
    if (value.isFunction() || (record && !record->type().isData())) return "a " + std::string(kindName(value.kind()));
    if (value.isNumber() && !std::isfinite(value.number())) return "no finite number";
    left -= 1 + int(value.text().size() / 64);
    if (left <= 0) return "too large";
    if (!record && !value.isTable()) return {};
    // Also ends the walk through a table that contains itself.
    if (depth >= DEPTH) return "nested too deeply";
    clean(value, at, depth + 1);
    return left <= 0 ? "too large" : "";
  }
  void clean(const Value& holder, const std::string& name, int depth = 0) {
    Table* table = holder.table();
    Ref<Table> entries = table ? Ref<Table>(table) : holder.object()->toTable();
    std::vector<Value> bad;
    for (const auto& [key, value] : *entries) {
      // Each top-level entry gets the full allowance, so a huge one does not use up that of its
      // neighbours.
      if (depth == 0) left = VALUES;
      std::string at = name;
      at.append(".").append(toText(key));
      std::string what = fault(value, at, depth);
      if (what.empty() || (left <= 0 && depth > 0)) continue;  // too large: the whole entry goes
      // Noted here and removed after the loop, which thus does not change the table it walks by
      // itself.
      bad.push_back(key);
      removed.push_back(at.append(" cannot be saved: it is ").append(what));
    }
    for (const Value& key : bad)
      if (table)
        table->set(key, {});
      else
        holder.object()->set(key.text(), {});
  }
};
}  // namespace

// Each mod's data is checked under its own name, so the error list shows whose value was removed.
// The rest of the save is reported under "base".
void Loader::cleanSave(const Value& record) {
  if (running_.empty()) return;
  auto clean = [&](std::string_view owner, const Value& holder) {
    Cleaning cleaning;
    cleaning.clean(holder, "save");
    for (const std::string& line : cleaning.removed) services.runtime.reportError(owner, line);
  };
  for (const auto& [mod, own] : *modSave)
    if (own.isTable()) clean(mod.text(), own);
  // `modData` is taken out for the check and put back afterwards; otherwise it would count as one
  // entry and share one allowance among all mods.
  for (const Value& save : {save_, record}) {
    if (save.isNone()) continue;
    setKey(save, "modData", {});  // its values were checked entry by entry already
    clean("base", save);
    setKey(save, "modData", modSave);
  }
}

// Goes from the last mod to the first, so the one loaded later wins; within a mod, its own files
// win over derived ones. "assets/a.png" and "a.png" mean the same: both become
// "<folder>/assets/a.png".
std::optional<std::string> Loader::findAsset(std::string_view path) const {
  if (path.starts_with("assets/")) path.remove_prefix(7);
  for (auto running = running_.rbegin(); running != running_.rend(); ++running) {
    const ModHandle& handle = *running->handle;
    if (running->assets.contains(path)) return handle.mod.folder + "/assets/" + std::string(path);
    if (running->derived.contains(path)) return "save/mod-derived/" + handle.id + "/" + std::string(path);
  }
  return {};
}

std::vector<std::string> Loader::overrides() const {
  std::vector<std::string> ids;
  for (const Running& running : running_)
    if (!running.assets.empty() || !running.derived.empty()) ids.push_back(running.handle->id);
  return ids;
}

// A mod whose entry code still runs is not in `running_`; the listing in `publish` covers its
// files.
void Loader::addDerived(const std::string& mod, const std::string& path) {
  for (Running& running : running_)
    if (running.handle->id == mod) running.derived.insert(path);
  services.caches.flush(core::Caches::Reason::Colours);  // only pictures: the cache may hold one for this path
}

// The counter is not reset with the session, so tokens stay different and two presses of one
// button are released separately: "mod:abc:1", "mod:abc:2".
std::string Loader::pressButton(const std::string& mod, std::string_view button) {
  std::string token = "mod:" + mod + ":" + std::to_string(++presses_);
  services.input.sourcePress(button, token);
  held_[token] = button;
  return token;
}
void Loader::releaseButton(const std::string& token) {
  // Taking the entry out first makes a second release, or one with an unknown token, do nothing.
  if (auto held = held_.extract(token)) services.input.sourceRelease(held.mapped(), token);
}
// Copies each token, because `releaseButton` removes the map entry that holds it.
void Loader::releaseModInput() {
  while (!held_.empty()) releaseButton(std::string(held_.begin()->first));
}

// Every script gets one step per round. The time is checked after a round, so even 0 seconds give
// one; 64 rounds are the limit when time is left.
void Loader::collectStep(double seconds) {
  static constexpr int STEPS = 64;
  double start = services.clock.now();
  for (int step = 0; step < STEPS; ++step) {
    for (Running& running : running_)
      if (running.script) running.script->collect();
    if (services.clock.now() - start >= seconds) return;
  }
}
void Loader::collect(const ModHandle& mod) {
  for (Running& running : running_)
    if (running.script && running.handle.get() == &mod) running.script->collect(true);
}
bool blame(const Ref<Object>& loader, std::string_view registry, std::string_view id, const std::string& what) {
  // An object that is no loader gives false. A loader must have a session, since `registries()`
  // reads the optional directly.
  auto* mods = dynamic_cast<Loader*>(loader.get());
  return mods && mods->registries()[registry].blame(id, what);
}

size_t Loader::memoryUse() const {
  size_t bytes = 0;
  for (const Running& running : running_)
    if (running.script) bytes += running.script->memoryUse();
  return bytes;
}

}  // namespace mods
