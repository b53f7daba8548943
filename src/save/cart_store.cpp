/*
 * Each cart lives in a file of its own, and the options hold a second, short record of it in
 * `carts`. Reading a cart goes through `get`, which mends what a broken-off write left, decodes
 * the text and hashes the result; `list`, `labelArt`, `exportFile` and the version check of
 * `install` build on it. `index` answers from the registry alone, while `list` reads the files and
 * brings the registry in line with them. `install` and `uninstall` change the files first and the
 * registry last. `capture` stands apart: it touches neither and turns a set of mods into a checked
 * manifest.
 */
#include "save/cart_store.hpp"

#include <set>

#include "save/semantic_version.hpp"
#include "save/staged_file.hpp"

namespace save {

using M = CartManifest;

static constexpr std::string_view UNPINNED_VERSION = "0.0.0";
// Shared by registry records and the rows of `list`. A field added here makes stored records
// differ from fresh ones for carts that have it, so the next `list` rewrites the registry.
static constexpr std::string_view SHOWN_FIELDS[] = {"id",   "title", "version", "author", "base",
                                                    "seal", "shell", "finish",  "speeds", "summary"};

static Ref<Table> shownFields(const Table& cart) {
  auto row = table();
  for (std::string_view field : SHOWN_FIELDS) row->set(field, cart.get(field));
  return row;
}

static Ref<Table> registryRecord(const CartStore::Installed& installed) {
  auto record = shownFields(*installed.cart);
  record->set("hash", installed.hash);
  record->set("file", CartStore::fileFor(installed.cart->get("id").text()));
  return record;
}

// Only the letters A to Z are folded, byte by byte. The id settles ties: "Abc" and "ABC" both
// become "abc", and their order then depends on the id.
static void sortByTitle(std::vector<Ref<Table>>& rows) {
  auto key = [](const Ref<Table>& row) {
    std::string title(row->get("title").text());
    for (char& c : title) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return std::pair(title, std::string(row->get("id").text()));
  };
  std::sort(rows.begin(), rows.end(), [&](const auto& a, const auto& b) { return key(a) < key(b); });
}

std::string CartStore::fileFor(std::string_view id) { return std::string(M::DIR) + "/" + std::string(id) + std::string(M::EXT); }

bool CartStore::exists(const std::string& name) { return files_.getInfo(name) || files_.read(name); }

// A null result of `saveOptions` counts as failure. `activeCart` is none except when `uninstall`
// drops a choice.
bool CartStore::updateRegistry(const Ref<Table>& carts, const Value& activeCart) {
  return saves_.saveOptions(*table({{"carts", carts}, {"activeCart", activeCart}})) != nullptr;
}

Result<CartStore::Installed> CartStore::get(std::string_view id) {
  if (!M::isCartId(id)) return refuse("unknown cart id");
  const StagedFile file(files_, fileFor(id));
  auto reading = file.read();
  if (!reading.record) {
    // A missing file and an empty one both count as not installed; text that yields no record is a
    // bad file.
    if (files_.read(file.name).value_or("").empty()) return refuse("cart %q is not installed", id);
    return refuse("BAD FILE");
  }
  if (!reading.copy.empty()) {  // left by an interrupted install
    file.heal(reading);
    // The copies go only once the main file holds the very text that was read. If healing failed,
    // they stay, for one of them is then the source of that text.
    if (files_.read(file.name).value_or("") == reading.text)
      for (const std::string& copy : {file.staged(), file.backup()}) files_.remove(copy);
  }
  auto cart = M::decode(reading.text);
  if (!cart) return fail(cart.error());
  // A file renamed by hand is refused: "carts/a.trkcart" must hold the id "a", or registry key,
  // file name and manifest would disagree.
  if ((*cart)->get("id") != id) return refuse("cart file %s names %q", file.name, (*cart)->get("id"));
  return Installed{*cart, M::hash(**cart)};
}

Result<M::LabelArt> CartStore::labelArt(std::string_view id) {
  auto installed = get(id);
  return installed ? M::parseLabelArt(installed->cart->get("labelArt")) : fail(installed.error());
}

Result<CartStore::File> CartStore::exportFile(std::string_view id) {
  auto installed = get(id);
  if (!installed) return fail(installed.error());
  auto text = M::encode(*installed->cart);
  if (!text) return fail(text.error());
  return File{*text, installed->hash};
}

std::vector<Ref<Table>> CartStore::index() {
  std::vector<Ref<Table>> rows;
  Value registry = saves_.loadOptions()->get("carts");
  if (!registry.isTable()) return rows;
  for (const auto& [id, record] : *registry.table()) {
    if (!M::isCartId(id) || !record.isTable()) continue;
    // `id` and perhaps `title` are set on the row; without the copy they would land in the table
    // that `loadOptions` returned.
    auto row = Ref<Table>(deepCopy(record).table());
    row->set("id", id);
    if (!row->has("title")) row->set("title", id);
    rows.push_back(row);
  }
  sortByTitle(rows);
  return rows;
}

std::vector<Ref<Table>> CartStore::list(std::string_view edition) {
  Value registry = saves_.loadOptions()->get("carts");
  // The union of registry and folder, each id once. With a and b registered and b and c in the
  // folder, a, b and c are tried; a fails in `get` and so drops out of the registry.
  std::set<std::string> ids;
  if (registry.isTable())
    for (const auto& [id, record] : *registry.table()) ids.emplace(id.text());
  for (const std::string& name : files_.getDirectoryItems(std::string(M::DIR)))
    if (name.ends_with(M::EXT)) ids.insert(name.substr(0, name.size() - M::EXT.size()));

  std::vector<Ref<Table>> rows;
  auto found = table();
  for (std::string_view id : ids) {
    auto installed = get(id);
    if (!installed) continue;
    // Comes before the edition filter: the registry covers carts of all editions, and listing one
    // edition must not erase the others.
    found->set(id, registryRecord(*installed));
    if (!edition.empty() && installed->cart->get("base") != edition) continue;
    auto row = shownFields(*installed->cart);
    row->set("label", installed->cart->get("label"));
    row->set("cart", installed->cart);
    row->set("cartHash", installed->hash);
    row->set("file", fileFor(id));
    rows.push_back(row);
  }
  // Options are written only on a difference. A missing registry equals an empty one, so listing
  // without carts writes nothing.
  if (!deepEqual(found, registry.isTable() ? registry : Value(table()))) updateRegistry(found);
  sortByTitle(rows);
  return rows;
}

Result<CartStore::Installed> CartStore::install(std::string_view text) {
  auto cart = M::decode(text);
  if (!cart) return fail(cart.error());
  const Value id = (*cart)->get("id"), version = (*cart)->get("version");
  // If no cart is there, or the old one can't be read, the version check is skipped, so a damaged
  // cart can be replaced.
  if (auto old = get(id.text())) {
    Value installed = old->cart->get("version");
    // 1.2.0 over 1.3.0 is refused. The same version passes, and so does a pair that can't be
    // compared, which counts as equal.
    if (SemanticVersion::compare(version.text(), installed.text()).value_or(0) < 0)
      return refuse("%s %s is older than the installed %s", (*cart)->get("title"), version, installed);
  }
  auto encoded = M::encode(**cart);
  if (!encoded) return fail(encoded.error());
  files_.createDirectory(std::string(M::DIR));
  const StagedFile file(files_, fileFor(id.text()));
  if (auto written = file.write(*encoded); !written) return fail(written.error());
  files_.remove(file.backup());  // a cart that the player deletes by hand must not come back from it

  Installed installed{*cart, M::hash(**cart)};
  auto options = saves_.loadOptions();
  Ref<Table> carts = &options->child("carts");
  carts->set(id, registryRecord(installed));
  // The file is in place by now, so after this failure the next `list` can still add the cart to
  // the registry.
  if (!updateRegistry(carts)) return refuse("could not update the cart registry");
  return installed;
}

// Works without decoding the file, so a damaged cart can be removed too, as can a registry entry
// whose file is gone.
Result<> CartStore::uninstall(std::string_view id) {
  if (!M::isCartId(id)) return refuse("unknown cart id");
  const StagedFile file(files_, fileFor(id));
  auto options = saves_.loadOptions();
  Ref<Table> carts = &options->child("carts");
  bool registered = carts->has(id), present = false;
  // The main file last: whatever stops this, the cart is whole or gone.
  for (const std::string& copy : {file.backup(), file.staged(), file.name}) {
    if (!exists(copy)) continue;
    present = true;
    files_.remove(copy);
    // Asks again because `remove` gives no answer that is looked at here. Stopping now leaves the
    // registry as it was.
    if (exists(copy)) return refuse("could not delete the cart: %s", copy);
  }
  if (!present && !registered) return refuse("cart %q is not installed", id);

  carts->set(id, Value());
  auto choices = table();
  const Value activeCart = options->get("activeCart");
  if (activeCart.isTable())
    for (const auto& [edition, cart] : *activeCart.table())
      if (cart != id) choices->set(edition, cart);
  // Fewer choices than before means that some edition had this cart active. With two editions on
  // carts x and y, removing x leaves one of two, and the shorter table is saved.
  bool chosen = activeCart.isTable() && choices->size() < activeCart.table()->size();
  if ((registered || chosen) && !updateRegistry(carts, chosen ? Value(choices) : Value()))
    return refuse("could not update the cart registry");
  return {};
}

namespace {
struct Pinned {
  Ref<Table> pin, unresolved;  // null `unresolved`: others can fetch the mod
};
}  // namespace

static std::string firstText(std::initializer_list<Value> values) {
  for (const Value& value : values)
    if (!value.text().empty()) return std::string(value.text());
  return {};
}

static Pinned pinned(const Value& mod, const Value& settings) {
  const Value manifest = mod["manifest"];
  const std::string version = firstText({mod["version"], manifest["version"]}), repo = firstText({mod["github"], manifest["github"]});
  const std::string sha256 = firstText({mod["sha256"], mod["archiveSha256"], manifest["sha256"], manifest["archiveSha256"]});
  bool versioned = SemanticVersion::parse(version).has_value();
  // Needs 64 hex digits in lower case; a hash with capitals counts as unknown and makes the pin
  // local.
  bool hashed = sha256.size() == 64 && sha256.find_first_not_of("0123456789abcdef") == sha256.npos;

  Pinned made{table({{"id", mod["id"]}, {"source", "local"}, {"version", versioned ? std::string_view(version) : UNPINNED_VERSION}}),
              nullptr};
  // A missing `enabled` means off for a mod here but on in a pin (see `modEnabled`), so false has
  // to be written out.
  if (!mod["enabled"].truthy()) made.pin->set("enabled", false);
  auto options = table();
  // Settings that are neither text, number nor flag, such as tables, are left out of the pin.
  if (settings.isTable())
    for (const auto& [key, value] : *settings.table())
      if (!key.text().empty() && (value.isText() || value.isNumber() || value.isFlag())) options->set(key, value);
  if (options->size()) made.pin->set("options", options);

  if (!repo.empty() && versioned && hashed) {
    made.pin->set("source", "github");
    made.pin->set("repo", repo);
    made.pin->set("sha256", sha256);
    return made;
  }
  std::vector<std::string> reasons;
  if (repo.empty()) reasons.emplace_back("no GitHub repo is recorded");
  if (!versioned)
    reasons.push_back(format("version %s is not a semantic version, so it pins as %s",
                             version.empty() ? "is missing" : format("%q", version).value(), UNPINNED_VERSION)
                          .value());
  if (!repo.empty() && versioned) reasons.emplace_back("no archive hash is known yet");
  // At least one reason exists here, since repo, version or hash failed above. There are at most
  // two, because the hash is mentioned only when the other two are fine.
  std::string reason = reasons[0] + (reasons.size() > 1 ? " and " + reasons[1] : "");
  std::string name = firstText({mod["name"], manifest["name"], mod["id"]});
  made.unresolved = table({{"id", mod["id"]}, {"name", name}, {"version", version.empty() ? Value() : Value(version)}, {"reason", reason}});
  return made;
}

Result<CartStore::Captured> CartStore::capture(const Value& identity, const Value& mods, const Value& settings) {
  if (!identity.isTable()) return refuse("cart identity is required");
  auto manifest = Ref<Table>(deepCopy(identity).table());
  auto pins = base::list(), order = base::list(), unresolved = base::list();
  if (mods.isTable())
    for (const auto& [i, mod] : *mods.table()) {
      // A mod with an unfit id is left out of pins, load order and `unresolved` alike, so pins and
      // order name the same mods in the same sequence.
      if (!M::isId(mod["id"])) continue;
      Pinned made = pinned(mod, settings[mod["id"].text()]);
      pins->append(made.pin);
      order->append(mod["id"]);
      if (made.unresolved) unresolved->append(made.unresolved);
    }
  // Replaces `mods` and `load_order` if the identity brought its own; `parse` then checks the
  // whole.
  manifest->set("mods", pins);
  manifest->set("load_order", order);
  auto cart = M::parse(manifest);
  if (!cart) return fail(cart.error());
  return Captured{*cart, unresolved};
}

}  // namespace save
