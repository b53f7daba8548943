// Adding cartridges: by dialog, from the folder, or as dropped files.
#include "box/memory_card_file.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/mod_archive.hpp"
#include "save/cart_store.hpp"

namespace launcher {

// inboxPage() draws from this stored list, so files copied in later appear after the next call,
// such as the one Launcher::handle() makes when the window gets the focus back.
void LauncherContext::readInbox() {
  inbox = services.importer.inbox();
  ui.changed();
}

void LauncherContext::chooseImage() {
  static const FileKind IMAGES{"Cartridge image", {"gb", "gbc", "gba", "bin"}};
  bool dialog = links.romImportMode != "save-directory" && (links.pickFile || services.platform.pickFile);
  if (!dialog) return openPage("inbox");
  pick(S("Choose a cartridge image"), IMAGES, [this](const std::string& path) { addFile(path); });
}

// Shortens for display: with a home of /home/me, "/home/me/roms" becomes "~/roms". The slash in
// the comparison keeps "/home/menu" from matching, and the size check leaves out an unset home and
// one that is just "/".
static std::string shortPath(host::System& system, const std::string& path) {
  std::string home = system.env("HOME").value_or("");
  return home.size() > 1 && path.starts_with(home + "/") ? "~" + path.substr(home.size()) : path;
}

void LauncherContext::inboxPage(View& view) {
  const Layout& l = ui.layout;
  Column column(view, l, paint, "inbox", l.body(), ui.scrolled("inbox"));
  if (!l.small()) {
    column.paragraph(S("Tarnwick plays from your own cartridge images. Choose one, drop it here, or put it into the folder below."));
    column.space(6);
  }
  // The same condition as in chooseImage(). Without a dialog that method opens this very page, so
  // the button would lead nowhere.
  if (links.romImportMode != "save-directory" && (links.pickFile || services.platform.pickFile)) {
    Control choose{
        .id = "choose", .text = S("Choose a cartridge image…"), .style = Control::Style::Main, .press = [this] { chooseImage(); }};
    column.row(std::move(choose), l.small() ? 34 : 56);
    column.space(l.small() ? 2 : 6);
  }

  if (const import::ImportJob* job = imports.job(); job && job->busy) {
    // Stays null until the job has recognised the image, hence the "…" in the text.
    const core::Edition* edition = core::GameVersion::find(job->edition);
    Control row{.id = "job", .text = S("Adding %s", edition ? edition->launcherName() : "…"), .note = job->step};
    if (imports.waiting()) row.note += " · " + S("%d more waiting", imports.waiting());
    row.value = std::to_string(int(job->progress * 100)) + " %";
    row.valueNote = S("Cancel");
    row.progress = job->progress;
    row.press = [this] { cancelImport(); };
    column.row(std::move(row), l.small() ? 48 : 74);
  } else if (!imports.failure.empty()) {
    column.paragraph(imports.failure, FAILURE);
  }

  if (!inbox.empty()) column.heading(S("Found here"));
  for (const auto& found : inbox) {
    // Starts as the row of an unknown file, dimmed and without a press; a recognised edition
    // replaces text, note and press below.
    Control row{.id = "inbox:" + found.name, .text = found.name, .note = S("Not a supported cartridge image"), .dim = true};
    if (const core::Edition* edition = core::GameVersion::find(found.edition)) {
      auto info = services.importer.cacheReady(edition->id) ? services.importer.cacheInfo(edition->id) : std::nullopt;
      // "Added" means this very revision: if the cache was made from another one, the file is
      // still offered with "Add".
      bool added = info && info->revision == found.revision;
      row.text = edition->launcherName();
      row.note = found.revision.empty() ? found.name : found.name + " · " + found.revision;
      bool coming = imports.has(found.path);
      row.value = coming ? S("Adding…") : added ? S("Added") : S("Add");
      row.dim = false;
      auto add = [this, path = found.path] { imports.add(path); };
      if (added)  // importing again can repair a damaged cache
        row.press = [this, add, name = row.text] {
          ui.ask(S("Add %s again?", name), S("Its data is made anew. Your saves stay."), S("Cancel"), S("Add again"), add);
        };
      else
        row.press = add;
      // Comes last because it overrides both handlers above: an image that is running or waiting
      // cannot be added again.
      if (coming) row.press = nullptr;
    }
    column.row(std::move(row));
  }

  column.heading(S("Folder"));
  std::string note = links.inboxTransfer == "mtp"   ? S("Connect the console by USB and copy files here.")
                     : links.inboxTransfer == "ftp" ? S("Start the console's file server and copy files here.")
                                                    : S("Files copied here appear above");
  column.row({.id = "folder",
              .text = shortPath(services.system, services.files.saveFolder() + "/roms"),
              .note = note,
              .value = S("Open"),
              .press = [this] { openFolder("roms"); }});
}

void LauncherContext::cancelImport() {
  if (!imports.busy()) return;  // it finished before the press was handled
  // Looked up before cancelling, since the message below needs the edition whatever cancel() does
  // to the job.
  const core::Edition* edition = imports.job() ? core::GameVersion::find(imports.job()->edition) : nullptr;
  imports.cancel();
  shelf.fill(true);
  markMissing();
  if (!edition) return say(S("Nothing was added."));
  // Asked after the cancel: a cache that is still ready comes from an earlier import, so the
  // edition remains playable and the message must not say that it is gone.
  const bool kept = services.importer.cacheReady(edition->id);
  say(S(kept ? "%s stays as it was." : "%s was not added.", edition->launcherName()));
  ui.changed();
}

// Runs when an import has succeeded. It remembers where the image lies, so importStale() can find
// it again, and then brings the new card forward, unless this was an automatic renewal or a sheet
// is open.
void LauncherContext::added(const std::string& edition, const std::string& path) {
  auto info = services.importer.cacheInfo(edition);
  bool practice = path.starts_with("assets/") || (info && info->revision.starts_with("Practice"));
  if (!practice) {
    auto sources = table();
    if (Value old = options->get("romSources"); old.isTable())
      for (const auto& [key, value] : *old.table()) sources->set(key, value);
    // Paths within the save folder are stored in full, as "roms/a.gb" turns into the folder plus
    // "/roms/a.gb": importStale() looks the file up through NativeFiles by this text alone. The
    // other entries were copied above because the table is stored as a whole.
    sources->set(Value(edition), path.starts_with("roms/") ? services.files.saveFolder() + "/" + path : path);
    store("romSources", sources);
  }
  shelf.fill(true);
  markMissing();
  const std::string_view name = core::GameVersion::find(edition)->launcherName();
  // erase() returns how many entries it removed, so this both asks whether the path was a renewal
  // and forgets it.
  if (std::erase(reimporting, path)) {  // renewed automatically: the shelf does not move
    if (screen == "inbox") openPage("games");
    return say(S("%s renewed.", name));
  }
  say(S("%s added.", name));
  if (!ui.sheet().empty()) return;  // an open sheet refers to the current card
  shelf.choose(edition, "", true);
  // Puts the chosen card up and lets it fall within 0.55; cardBox() turns this value into the
  // height.
  shelf.drop.set(1);
  shelf.drop.go(0, 0.55f);
  if (screen == "games" || (screen == "inbox" && !imports.waiting())) openPage("games");  // stays on the page until the last import is done
}

// Imports editions again whose cache is too old for this program, if the image is still in its place. Images of practice editions come with
// the program.
void LauncherContext::importStale() {
  // Just an explicit false switches this off; a missing option counts as on.
  if (options->get("autoReimport").is(false)) return;
  const Value sources = options->get("romSources");
  std::vector<std::string_view> practice;
  auto renew = [this](const std::string& path) {
    // Noted before the import is queued, because added() tells a renewal from a new cartridge by
    // this list.
    reimporting.push_back(path);
    imports.add(path);
  };
  for (const core::Edition& edition : core::GameVersion::editions()) {
    if (services.importer.cacheReady(edition.id)) continue;
    if (const Value source = sources[edition.id]; source.isText()) {
      std::string file(source.text());
      if (auto info = host::NativeFiles::info(file); info && info->type == host::FileInfo::Type::File) renew(file);
    } else if (services.files.info(import::CacheMarker::path(edition.id))) {
      practice.push_back(edition.id);
    }
  }
  if (practice.empty()) return;
  for (const auto& found : services.importer.inbox())
    if (found.path.starts_with("assets/") && std::ranges::find(practice, found.edition) != practice.end()) renew(found.path);
}

// Works on its own copy and lowers A to Z alone, so "Red.ZIP" matches ".zip". The extension itself
// has to be given in lower case.
static bool endsIn(std::string name, std::string_view extension) {
  for (char& c : name) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return name.ends_with(extension);
}

// An archive may be a mod, a skin or a packed cartridge image, which its contents decide.
void LauncherContext::addArchive(const std::string& path) {
  auto info = host::NativeFiles::info(path);
  // Asked before reading, since the whole archive is taken into memory. The limit is 1 GiB.
  if (!info || info->size > int64_t(1) << 30) return say(S("%s is too large.", host::fileName(path)));
  auto bytes = host::NativeFiles::read(path);
  auto entries = bytes ? listZip(*bytes) : fail(bytes.error());
  // The manifest is looked for first, so a mod that also contains a .cfg file is not taken for a
  // skin.
  if (entries && !manifestIn(*entries).empty()) return addMod(std::move(*bytes));
  bool skin = entries && std::any_of(entries->begin(), entries->end(), [](const ZipEntry& entry) {
                return entry.name.ends_with("info.json") || entry.name.ends_with("skin.tdat") || entry.name.ends_with(".cfg");
              });
  if (skin) return addSkin(path);
  say(S("Nothing to add in %s. Unpack cartridge images first.", host::fileName(path)));
}

// Only a memory card save of the storage box's companion game can be added.
void LauncherContext::addSaveFile(const std::string& path) {
  const auto info = host::NativeFiles::info(path);
  // A card is accepted by its .gci ending or, under another name, by having exactly the size of a
  // memory card file.
  if (!box || !info || (!endsIn(path, ".gci") && info->size != int64_t(box::MemoryCardFile::SIZE)))
    return say(S("Cartridge saves cannot be added."));
  // Opened before the check and the question, so both appear over the warehouse they are about.
  openPage("box");
  if (!box->empty()) return say(S("A card fills only an empty warehouse."));
  ui.ask(S("Fill the warehouse from this card?"), std::string(host::fileName(path)), S("Cancel"), S("Fill it"),
         [this, path] { box->readCard(path); });
}

// The ending decides where a file goes. Whatever is not known here is queued as a cartridge image,
// and the import finds out whether it is one; a cart file is read and installed at once.
void LauncherContext::addFile(const std::string& path) {
  std::string name(host::fileName(path));
  if (endsIn(name, ".zip")) return addArchive(path);
  if (endsIn(name, ".deltaskin")) return addSkin(path);
  if (endsIn(name, ".sav") || endsIn(name, ".gci")) return addSaveFile(path);
  if (!endsIn(name, save::CartManifest::EXT)) {
    imports.add(path);
    return ui.changed();
  }
  auto info = host::NativeFiles::info(path);
  // The shift binds tighter than the comparison: the limit is 4 << 20 bytes, 4 MiB.
  if (info && info->size > 4 << 20) return say(S("%s is too large.", name));
  auto text = host::NativeFiles::read(path);
  auto installed = text ? services.carts.install(*text) : fail(text.error());
  if (installed)
    showCart(std::string(installed->cart->get("id").text()));
  else
    showError(installed.error());
}

}  // namespace launcher
