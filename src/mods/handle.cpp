/*
 * Implements the handle through which a mod's script reaches the game: files, kept texts, options,
 * hooks, events, registries, services and drawing. The constructor binds the functions of MEMBERS
 * to the handle and gives the computed fields their `look` functions, which run when a field is
 * read. Calls from scripts pass through HandleFunction, which drops the extra argument of a colon
 * call, and go on to the handle's methods and from there to the Loader. end() cuts these ties,
 * after which bound functions and loader() throw.
 */
#include "mods/handle.hpp"

#include "base/budget.hpp"
#include "core/dates.hpp"
#include "host/files.hpp"
#include "host/graphics.hpp"
#include "host/image_data.hpp"
#include "mods/drawing.hpp"
#include "mods/kept_text.hpp"
#include "mods/loader.hpp"
#include "mods/lua_state.hpp"

namespace mods {

FIELDS(ModHandle, id, generation, edition, exports, data, save, registries, game, battle, checkpoints, world, chip, graphics)

namespace {

// `next` as a function value. It is used again and again: making one for each call would cost more than the call.
struct NextFunction final : Function {
  // Set only while a Lease holds this function. A script may store `next` and call it later, and
  // then gets an error instead of a pointer to something gone.
  const events::Next* next = nullptr;
  Results call(Args arguments) override {
    if (!next) throw std::runtime_error("'next' works only while its hook is being asked");
    return (*next)(arguments);
  }
};

// Borrows a `next` function from the idle ones, or makes one if there are none. If a hook is asked
// again from within its own handler, the first function is still out, so the inner call gets
// another; the pool therefore grows to the deepest nesting and no further.
struct Lease {
  Lease(std::vector<Ref<NextFunction>>& idle, const events::Next& next) : idle(idle) {
    if (idle.empty()) idle.push_back(make<NextFunction>());
    function = std::move(idle.back());
    idle.pop_back();
    function->next = &next;
  }
  ~Lease() {
    // The pointer is cleared before the function goes back to the pool. As a destructor this also
    // runs when the handler throws.
    function->next = nullptr;
    idle.push_back(std::move(function));
  }
  std::vector<Ref<NextFunction>>& idle;
  Ref<NextFunction> function;
};

struct HandleFunction final : Function {
  HandleFunction(ModHandle& mod, std::function<Results(ModHandle&, Args)> body) : mod(&mod), body(std::move(body)) {}
  Results call(Args a) override {
    if (!mod || mod->isOver()) throw std::runtime_error("the mod has ended");
    // A call with a colon passes the table or record first: it is skipped.
    Table* group = argument(a, 0).table();
    // `mod.log:info("x")` passes the group table first, known by its first value being a bound
    // function; `mod:read("x")` passes the handle itself. The size is tested first because an
    // empty table has no first entry to look at.
    const bool colon = group ? group->size() && dynamic_cast<HandleFunction*>((*group->begin()).value.function())
                             : !a.empty() && a[0].object() == mod.get();
    return body(*mod.get(), colon ? a.subspan(1) : a);
  }
  // Weak, so a function that a script has stored does not keep its mod alive.
  Weak<ModHandle> mod;
  std::function<Results(ModHandle&, Args)> body;
};

}  // namespace

events::Wrapper wrapperOf(const Value& function) {
  return
      [handler = Ref<Function>(function.function()), idle = std::vector<Ref<NextFunction>>()](events::Next next, Args arguments) mutable {
        Lease lease(idle, next);
        std::array<Value, 4> few;
        std::vector<Value> many;
        // One place more than the hook's arguments, for `next` in front. Up to three arguments fit
        // into the array without an allocation; four need five places and so use the vector.
        size_t count = arguments.size() + 1;
        if (count > few.size()) many.resize(count);
        std::span<Value> all = many.empty() ? std::span(few).first(count) : std::span(many);
        all[0] = Ref<Function>(lease.function);
        std::copy(arguments.begin(), arguments.end(), all.begin() + 1);
        return handler->call(all);
      };
}

// --- what scripts find by name

static std::string textOf(Args a, size_t i) {
  const Value& value = argument(a, i);
  if (!value.isText())
    throw std::invalid_argument("argument " + std::to_string(i + 1) + " must be a string, not " + std::string(kindName(value.kind())));
  return std::string(value.text());
}
static const Value& functionOf(Args a, size_t i) {
  const Value& value = argument(a, i);
  if (!value.isFunction()) throw std::invalid_argument("argument " + std::to_string(i + 1) + " must be a function");
  return value;
}
static Value maybe(const std::optional<std::string>& text) { return text ? Value(*text) : Value(); }

static Results log(ModHandle& mod, Args a, std::string_view level) {
  // Only the message is cut to the limit, so the mod's id in front stays whole. The test for an
  // empty list is needed because subspan(1) of an empty span is undefined.
  std::string format = argument(a, 0).isText() ? std::string(argument(a, 0).text()) : toText(argument(a, 0));
  Logger::line(level,
               "[" + mod.id + "] " + std::string(budget::cut(Logger::message(format, a.empty() ? a : a.subspan(1)), budget::LOG_LINE)));
  return {};
}

static Results wrapHook(ModHandle& mod, Args a) {
  std::string name = textOf(a, 0);
  const Value& handler = functionOf(a, 1);
  // A wrong name is reported and not thrown, so the rest of the script still runs. An argument of
  // the wrong type does throw.
  if (auto hook = events::hookNamed(name))
    mod.wrap(*hook, wrapperOf(handler));
  else
    mod.reportError(mod.line() +
                    (events::eventNamed(name) ? "'" + name + "' is an event: mod.events.on" : "there is no hook '" + name + "'"));
  return {};
}
static Results onEvent(ModHandle& mod, Args a) {
  std::string name = textOf(a, 0);
  // Made before the name is looked up, so a missing handler throws even for an unknown event. The
  // listener passes the payload on as a list of one argument, without copying it.
  auto listener = [handler = Ref<Function>(functionOf(a, 1).function())](const Value& payload) { handler->call(Args(&payload, 1)); };
  if (auto event = events::eventNamed(name))
    mod.on(*event, listener, argument(a, 2).whole());
  else
    mod.reportError(mod.line() +
                    (events::hookNamed(name) ? "'" + name + "' is a hook: mod.hooks.wrap" : "there is no event '" + name + "'"));
  return {};
}

template <ModHandle::Keep KEEP>
static Results loadText(ModHandle& mod, Args a) {
  // The kind of storage is a template argument, so that each variant is a plain function that fits
  // into the constant table MEMBERS.
  return maybe(mod.load(KEEP, textOf(a, 0)));
}
template <ModHandle::Keep KEEP>
static Results storeText(ModHandle& mod, Args a) {
  return mod.store(KEEP, textOf(a, 0), textOf(a, 1));
}
static Results listTexts(ModHandle& mod, Args a) {
  auto names = list();
  for (const std::string& name : mod.list(ModHandle::Keep::Playthrough, argument(a, 0).text())) names->append(name);
  return Value(names);
}

static Results derivePicture(ModHandle& mod, Args a) {
  const Value& pixels = argument(a, 1);
  // ModHandle::derive() returns its failures; here they become errors that the script sees.
  auto done = mod.derive(textOf(a, 0), pixels["width"].whole(), pixels["height"].whole(), pixels["rgba"].text());
  if (!done) throw std::invalid_argument(done.error());
  return {};
}

template <auto write>
static auto moment(ModHandle& mod, Args a) {
  // The options are fetched anew at each call, so a change to them counts from the next call on.
  const auto& options = mod.loader().links.options;
  return write(options ? Value(options()) : Value(), argument(a, 0).number(-1));
}

namespace {
struct Member {
  std::string_view group, name;
  PlainFunction<ModHandle&, Args> call;
};
}  // namespace

using Keep = ModHandle::Keep;
// An empty group puts the function directly on the handle. Nothing here belongs to one mod: the
// constructor binds each entry to its handle, which the function then receives as first argument.
static constexpr Member MEMBERS[] = {
    {"", "read", [](ModHandle& mod, Args a) -> Results { return maybe(mod.read(textOf(a, 0))); }},
    {"", "reportError", [](ModHandle& mod, Args a) { mod.reportError(toText(argument(a, 0))); }},
    {"", "service", [](ModHandle& mod, Args a) -> Results { return mod.service(textOf(a, 0)); }},
    {"", "derive", derivePicture},
    {"log", "info", [](ModHandle& mod, Args a) { return log(mod, a, "info"); }},
    {"log", "warn", [](ModHandle& mod, Args a) { return log(mod, a, "warn"); }},
    {"log", "error", [](ModHandle& mod, Args a) { return log(mod, a, "error"); }},
    {"cache", "read", loadText<Keep::Installation>},
    {"cache", "write", storeText<Keep::Installation>},
    {"storage", "read", loadText<Keep::Playthrough>},
    {"storage", "write", storeText<Keep::Playthrough>},
    {"storage", "remove", [](ModHandle& mod, Args a) -> Results { return mod.erase(Keep::Playthrough, textOf(a, 0)); }},
    {"storage", "list", listTexts},
    {"options", "define", [](ModHandle& mod, Args a) { mod.defineOptions(argument(a, 0)); }},
    {"options", "get", [](ModHandle& mod, Args a) -> Results { return mod.option(textOf(a, 0)); }},
    {"hooks", "wrap", wrapHook},
    {"events", "on", onEvent},
    {"migrations", "add", [](ModHandle& mod, Args a) { mod.addMigration(textOf(a, 0), functionOf(a, 1)); }},
    {"input", "press", [](ModHandle& mod, Args a) -> Results { return mod.press(textOf(a, 0)); }},
    {"input", "release", [](ModHandle& mod, Args a) { mod.release(textOf(a, 0)); }},
    {"input", "tap", [](ModHandle& mod, Args a) { mod.release(mod.press(textOf(a, 0))); }},
    {"time", "date", [](ModHandle& mod, Args a) -> Results { return moment<core::Dates::of>(mod, a).date; }},
    {"time", "time", [](ModHandle& mod, Args a) -> Results { return moment<core::Dates::of>(mod, a).time; }},
    {"time", "dateTime", [](ModHandle& mod, Args a) -> Results { return moment<core::Dates::dateTime>(mod, a); }},
};

Value ModHandle::bound(std::function<Results(ModHandle&, Args)> body) {
  return Ref<Function>(make<HandleFunction>(*this, std::move(body)));
}

void ModHandle::keepUntilEnd(const Ref<host::Surface>& picture) {
  // Entries that are no longer alive are dropped on each addition, so the list does not grow with
  // pictures released long ago.
  std::erase_if(pictures_, [](const auto& p) { return !p->alive(); });
  pictures_.push_back(picture);
}

// Pictures already released count nothing, which is why needRoom() in drawing.cpp measures again
// after a collection.
size_t ModHandle::pixels() const {
  size_t all = 0;
  for (const auto& picture : pictures_)
    if (picture->alive()) all += size_t(picture->pixelSize().first) * size_t(picture->pixelSize().second);
  return all;
}

// A mod names its own songs by their path in its folder: makes that path complete.
void ModHandle::findSounds(const Value& record) const {
  // A path is changed only if the mod's folder has such a file; otherwise the field stays as the
  // mod wrote it.
  for (const char* field : {"file", "loopFile"})
    if (const std::string inner = innerPath(record[field].text()); !inner.empty() && loader().links.files->info(mod.folder + "/" + inner))
      record.table()->set(field, mod.folder + "/" + inner);
}

Value ModHandle::registryFunctions() {
  using Change = Value (Registry::*)(const Value&, const Value&, std::string_view, std::string_view);
  static constexpr std::pair<std::string_view, Change> CHANGES[] = {
      {"register", &Registry::add}, {"override", &Registry::override}, {"patch", &Registry::patch}};
  auto all = table();
  for (auto& [name, registry] : loader().registries()) {
    Table& functions = all->child(name);
    for (const auto& [change, method] : CHANGES)
      functions.set(change, bound([name = name, method = method](ModHandle& mod, Args a) -> Results {
                      // Looked up by name at each call, so the bound function holds no reference
                      // into the loader, which the mod may outlive.
                      Registry& registry = mod.loader().registries()[name];
                      // Must come before the registry method, which would otherwise receive the
                      // paths as the mod wrote them.
                      if (name == "songs" || name == "sfx" || name == "cries") mod.findSounds(argument(a, 1));
                      return (registry.*method)(argument(a, 0), argument(a, 1), mod.id, mod.line());
                    }));
    functions.set("get", bound([name = name](ModHandle& mod, Args a) -> Results {
                    return mod.loader().registries()[name].get(textOf(a, 0), mod.id);
                  }));
  }
  return all;
}

ModHandle::ModHandle(Loader& owner, const InstalledMod& installed)
    : id(installed.id),
      generation(owner.services.versions.active().generation),
      edition(std::string(owner.services.versions.active().id)),
      mod(installed),
      loader_(&owner) {
  const ModLinks& links = owner.links;
  extraFields = table();
  for (const Member& member : MEMBERS) {
    // Without a source of playthroughs the whole "storage" group is absent, so a script can test
    // for it.
    if (member.group == "storage" && !links.playthrough) continue;
    Table& group = member.group.empty() ? *extraFields : extraFields->child(member.group);
    group.set(member.name, bound(member.call));
  }
  exports.look = [this] { return published; };
  data.look = [this] { return loader().dataset; };
  save.look = [this]() -> Value { return Ref<Table>(&loader().modSave->child(id)); };
  game.look = [this]() -> Value { return Ref<Object>(loader().game.get()); };
  // The table is built at the first read and kept inside the lambda; later reads give the same
  // table, and a mod that does not use registries costs nothing here.
  registries.look = [this, made = Value()]() mutable {
    if (made.isNone()) made = registryFunctions();
    return made;
  };
  battle.look = [this] { return service("battle"); };
  checkpoints.look = [this] { return service("checkpoints"); };
  world.look = [this] { return service("world"); };
  chip.look = [this] { return service("chip"); };
  // If the host has no graphics, the field is left without a `look`.
  if (links.graphics) {
    graphics.look = [this, made = Value()]() mutable {
      if (made.isNone()) made = drawingFunctions(*this, *loader().links.graphics);
      return made;
    };
  }
}

ModHandle::~ModHandle() = default;

Loader& ModHandle::loader() const {
  if (!loader_) throw std::runtime_error("the mod has ended");
  return *loader_;
}

// Clears loader_ first, so that whatever still calls loader() during the steps below gets an
// error. Pictures are released explicitly, because scripts may still hold objects that refer to
// them.
void ModHandle::end() {
  loader_ = nullptr;
  script = nullptr;
  for (Computed* live : {&exports, &data, &save, &registries, &game, &battle, &checkpoints, &world, &chip, &graphics}) live->look = nullptr;
  extraFields = nullptr;
  published = optionRows = table();
  cartOptions = {};
  foundServices_.clear();
  for (const auto& picture : std::exchange(pictures_, {})) picture->release();
}

Value ModHandle::service(std::string_view member) {
  const auto& findService = loader().links.findService;
  if (auto at = foundServices_.find(member); at != foundServices_.end()) return at->second;
  Value value = findService ? findService(member, id) : Value();
  // Only a service that was found is remembered. A missing one is asked for again at the next
  // read, so it can still turn up later; a found one stays the same until end().
  if (!value.isNone()) foundServices_.emplace(member, value);
  return value;
}

void ModHandle::reportError(std::string_view text) const { loader().services.runtime.reportError(id, text); }
std::string ModHandle::line() const { return script ? script->line() : ""; }

std::optional<std::string> ModHandle::read(std::string_view path) const {
  std::string inner = innerPath(path);
  // An empty inner path means that the given one was not accepted, so nothing is read.
  if (inner.empty()) return {};
  auto text = readOf(*loader().links.files, mod, inner, budget::MOD_FILE);
  return text ? std::optional(std::move(*text)) : std::nullopt;
}

// Gives the path of a kept text, or an empty string if there is none. For a mod "x", "a.txt"
// becomes "mod_cache/x/a.txt" for the installation, and "mod_storage/red/run1/x/a.txt" for
// playthrough "run1" of edition "red".
std::string ModHandle::place(Keep keep, std::string_view name) const {
  std::string inner = innerPath(name), folder = "mod_cache/" + id;
  // An empty name stands for the mod's own folder, which list() uses. A name that is not empty but
  // has no inner path is refused, and so are staged names, which list() hides as well.
  if (inner.empty() != name.empty() || isStaged(inner)) return {};
  if (keep == Keep::Playthrough) {
    const auto& playthrough = loader().links.playthrough;
    std::string current = playthrough ? playthrough() : "";
    if (current.empty()) return {};
    folder = "mod_storage/" + *edition + "/" + current + "/" + id;
  }
  return inner.empty() ? folder : folder + "/" + inner;
}

std::optional<std::string> ModHandle::load(Keep keep, std::string_view name) const {
  // An empty name is stopped here, since place() would answer it with the folder.
  std::string path = name.empty() ? "" : place(keep, name);
  return path.empty() ? std::nullopt : readKept(loader().services.persistence, path);
}
static size_t folderSize(host::Files& files, const std::string& folder) {
  size_t bytes = 0;
  for (const std::string& name : files.list(folder)) {
    const std::string path = std::string(folder).append("/").append(name);
    // Goes down into folders; an entry that gives no info counts nothing.
    if (auto info = files.info(path))
      bytes += info->type == host::FileInfo::Type::Folder ? folderSize(files, path) : spaceOf(size_t(info->size));
  }
  return bytes;
}

// The bytes that this mod keeps in all playthroughs together: a mod could start as many of them as it likes.
size_t ModHandle::keptBytes() const {
  core::PersistenceFs& fs = loader().services.persistence;
  // Adds up the cache and the derived pictures, then the mod's folder in each playthrough of each
  // edition, so starting a new playthrough brings no new allowance.
  size_t bytes = sizeKept(fs, "mod_cache/" + id) + folderSize(*loader().links.files, "save/mod-derived/" + id);
  for (const std::string& of : fs.getDirectoryItems("mod_storage")) {
    const std::string runs = "mod_storage/" + of;
    for (const std::string& run : fs.getDirectoryItems(runs))
      bytes += sizeKept(fs, std::string(runs).append("/").append(run).append("/").append(id));
  }
  return bytes;
}
bool ModHandle::hasRoom(size_t more) {
  // kept_ is a running sum that does not notice removals, so the slow count on disk is made only
  // when it passes the limit. With a limit of 100, a sum of 90 and 20 more, 110 forces a count; if
  // it finds 50, the sum becomes 70 and there is room.
  if ((kept_ += spaceOf(more)) > budget::MOD_KEPT)
    kept_ = keptBytes() + spaceOf(more);  // texts may have been replaced or removed since the last count
  return kept_ <= budget::MOD_KEPT;
}

bool ModHandle::store(Keep keep, std::string_view name, std::string_view text) {
  std::string path = name.empty() ? "" : place(keep, name);
  // The order matters: a refused name must not add to the sum in hasRoom(), and nothing is written
  // without room.
  return !path.empty() && hasRoom(text.size()) && writeKept(loader().services.persistence, path, text);
}
bool ModHandle::erase(Keep keep, std::string_view name) const {
  std::string path = name.empty() ? "" : place(keep, name);
  return !path.empty() && eraseKept(loader().services.persistence, path);
}
std::vector<std::string> ModHandle::list(Keep keep, std::string_view folder) const {
  std::string path = place(keep, folder);
  if (path.empty()) return {};
  auto names = loader().services.persistence.getDirectoryItems(path);
  std::erase_if(names, isStaged);
  return names;
}

void ModHandle::defineOptions(const Value& rows) {
  Table* given = rows.table();
  if (!given) throw std::invalid_argument("options are given as a list of rows");
  // A second call replaces the rows of the first and does not add to them.
  optionRows->clear();
  // A single row passed without its list is recognised by its own "key"; the mod then has no
  // options.
  if (given->has("key")) return reportError(line() + "options are a list of rows, also when there is one: {{key = …}}");
  for (const auto& [i, row] : *given) {
    bool choice = row["type"] == "choice" && row["choices"].isTable();
    // A bad row is reported and left out, while the others remain.
    if (row["key"].isText() && (choice || row["type"] == "toggle"))
      optionRows->append(row);
    else
      reportError(line() + "option " + toText(i) + " needs a 'key', and a 'type' that is \"toggle\" or \"choice\" with 'choices'");
  }
}

Value ModHandle::option(std::string_view key) const {
  Value row;
  for (const auto& [i, candidate] : *optionRows)
    if (candidate["key"] == key) row = candidate;
  if (row.isNone()) return {};
  const auto& options = loader().links.options;
  Value stored = options ? Value(options())["modOptions"][id][key] : Value(), ofCart = cartOptions[key];
  // A fixed cart value beats the player's choice; otherwise the order is stored, cart, default.
  // With default false, cart true and stored false the result is false, or true if the cart's
  // options are fixed.
  if (cartOptionsFixed && !ofCart.isNone()) return ofCart;
  if (!stored.isNone()) return stored;
  return ofCart.isNone() ? row["default"] : ofCart;
}

void ModHandle::wrap(events::Hook hook, events::Wrapper wrapper) { loader().services.runtime.wrap(hook, std::move(wrapper), id); }
void ModHandle::on(events::Event event, events::Listener listener, int priority) {
  loader().services.runtime.listen(event, std::move(listener), priority, id);
}
void ModHandle::addMigration(std::string_view since, const Value& apply) {
  // Only records the step under the mod's id; `apply` is not called here.
  loader().migrations->child(id).append(table({{"since", since}, {"apply", apply}}));
}

// The text returned is the token that release() needs, as "tap" in MEMBERS shows.
std::string ModHandle::press(std::string_view button) { return loader().pressButton(id, button); }
void ModHandle::release(const std::string& token) { loader().releaseButton(token); }

Result<> ModHandle::derive(std::string_view path, int width, int height, std::string_view rgba) {
  // The 7 is the length of "assets/", so "assets/a.png" and "a.png" name the same picture.
  std::string inner = innerPath(path.starts_with("assets/") ? path.substr(7) : path);
  if (inner.empty()) return fail("'" + std::string(path) + "' is no path of a picture");
  auto picture = host::ImageData::raw(width, height, rgba);
  if (!picture) return fail(picture.error());
  const std::string png = picture->encodePng();
  // The allowance counts the encoded PNG and not the raw pixels, so encoding has to come first.
  if (!hasRoom(png.size())) return fail("the mod keeps too much on this disk");
  if (auto done = loader().links.files->write("save/mod-derived/" + id + "/" + inner, png); !done) return done;
  // Reached only after the write has succeeded, so the loader does not learn of a picture that
  // could not be stored.
  loader().addDerived(id, inner);
  return {};
}

}  // namespace mods
