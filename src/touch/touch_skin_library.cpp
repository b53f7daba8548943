// The library of skins: the player's and the program's own, folders and archives.
#include "touch/delta_skin.hpp"
#include "touch/pdf_image.hpp"
#include "touch/touch_skin_parts.hpp"

namespace touch {

// --- one skin

std::optional<TouchSkin::Config> TouchSkin::findConfig(const std::string& root) {
  // The order decides when a folder holds several configurations: skin.tdat, the known .cfg names,
  // a Delta info file, then any other .cfg. A file that is too large counts as unreadable, and the
  // search goes on.
  auto readable = [&](const std::string& name) { return readFile(files_, root + "/" + name, budget::SKIN_CONFIG).has_value(); };
  if (readable("skin.tdat")) return Config{root + "/skin.tdat", "native", ""};
  for (const char* name : {"overlay.cfg", "skin.cfg", "layout.cfg"})
    if (readable(name)) return Config{root + "/" + name, "retroarch", ""};
  if (auto info = DeltaSkin::findInfo(files_, root)) return Config{info->path, "delta", info->prefix};
  auto names = listDir(files_, root);
  // Sorted so that among several unknown .cfg files the choice is the same wherever the folder
  // lies.
  std::sort(names.begin(), names.end());
  for (const std::string& name : names)
    if (name.ends_with(".cfg") && readable(name)) return Config{below(root, name), "retroarch", ""};
  return {};
}

Result<Skin> TouchSkin::parse(const Config& config, const std::string& root) {
  auto text = readFile(files_, config.path, budget::SKIN_CONFIG);
  if (!text) return fail("unreadable " + config.path);
  if (config.format == "native") return parseNative(*text);
  if (config.format == "retroarch") return parseOverlay(*text);
  // The Delta parser gets the names of the files beside the info file, which may lie in a
  // subfolder of root.
  size_t slash = config.path.rfind('/');
  return DeltaSkin::parse(*text, {config.prefix, listDir(files_, slash == config.path.npos ? root : config.path.substr(0, slash))});
}

// Loads the pictures of a skin. A hostile archive may name any number of any size, so both together are limited.
struct TouchSkin::Loading {
  TouchSkin& library;
  Skin& skin;
  // Both budgets are shared by all pages and controls of the skin and run down as pictures are
  // loaded.
  size_t pixels = budget::SKIN_PIXELS, bytes = budget::SKIN_ART;
  std::map<std::string, SkinArt, std::less<>> known{};

  // Whether that file still fits; its size is then subtracted.
  bool room(const std::string& path, const std::string& name) {
    auto info = library.files_.info(path);
    // A file without a known size costs nothing here and passes; the decoding that follows reports
    // it if it cannot be read.
    size_t size = info && info->size > 0 ? size_t(info->size) : 0;
    if (size <= std::min(bytes, budget::SKIN_PICTURE)) {
      bytes -= size;
      return true;
    }
    skin.warn(name + " is too large");
    return false;
  }

  SkinArt art(const std::string& name) {
    if (name.empty()) return nullptr;
    // Each name is charged and warned about once, even if a hundred controls share it. Failures
    // are remembered as well, as a null picture.
    if (auto at = known.find(name); at != known.end()) return at->second;
    // The entry exists from here on and stays null on every early return. References into a
    // std::map remain valid, so it can be filled in after the checks.
    SkinArt& picture = known[name];
    std::string path = joinPath(skin.root, name);
    if (path.empty()) skin.warn(name + " lies outside the skin");
    if (path.empty() || !room(path, name)) return nullptr;
    picture = library.decode(path, pixels);
    if (!picture) skin.warn(name + " is missing, damaged or too large");
    return picture;
  }

  // Takes a picture embedded in the page's PDF. If there is none, the page stays without an image
  // and no warning is added here. The extracted bytes are kept in the page under a name made from
  // the PDF's: "bg.pdf" becomes "bg." and the extension found.
  void unwrapPdf(SkinPage& page) {
    std::string path = joinPath(skin.root, page.pdfPath);
    if (path.empty() || !room(path, page.pdfPath)) return;
    auto bytes = readFile(library.files_, path, budget::SKIN_PICTURE);
    auto found = bytes ? PdfImage::extract(*bytes) : fail("unreadable");
    if (!found) return;
    std::string_view name = host::fileName(page.pdfPath);
    if (endsIn(name, ".pdf")) name.remove_suffix(4);
    page.rasterName = std::string(name) + "." + found->ext;
    page.rasterData = std::move(found->data);
    page.image = library.decodeBytes(page.rasterData, page.rasterName, pixels);
  }
};

// An aspect given by the configuration wins over the picture's. The image must be loaded before
// the call; a picture of 1080 by 1920 gives 0.5625.
bool applyImageAspect(SkinPage& page) {
  if (page.aspectFromCfg || !page.image || page.image->width <= 0 || page.image->height <= 0) return false;
  page.aspect = double(page.image->width) / page.image->height;
  return page.aspectFromImage = true;
}

// Converts pixels of the base image to fractions of it. False: there is no image to measure by.
static bool applyPixelScale(SkinPage& page) {
  // A control's own setting overrides that of its page, so one page can mix pixels and fractions.
  auto inPixels = [&](const SkinControl& control) { return control.pixelCoords.value_or(page.pixelCoords); };
  // With no coordinates in pixels there is nothing to convert, and a page without an image is
  // fine.
  if (!page.pixelCoords && std::none_of(page.controls.begin(), page.controls.end(), inPixels)) return true;
  if (!page.image || page.image->width <= 0 || page.image->height <= 0) return false;
  double w = page.image->width, h = page.image->height;
  for (SkinControl& control : page.controls) {
    if (!inPixels(control)) continue;
    control.x /= w;
    control.y /= h;
    control.rangeX /= w;
    control.rangeY /= h;
    // Cleared so that a second call does not divide again. An x of 270 on a picture 1080 wide is
    // now 0.25.
    control.pixelCoords = false;
  }
  page.pixelCoords = false;
  return true;
}

// Reads a skin without making it active. A picture that cannot be loaded becomes a warning, but a
// page with pixel coordinates and no picture fails the whole skin, since its controls could not be
// placed.
Result<std::shared_ptr<Skin>> TouchSkin::load(const std::string& root, std::string_view id) {
  auto config = findConfig(root);
  if (!config) return fail("no skin.tdat, .cfg or info.json in " + root);
  auto parsed = parse(*config, root);
  if (!parsed) return fail(parsed.error());
  auto skin = std::make_shared<Skin>(std::move(*parsed));
  skin->id = id.empty() ? host::fileName(root) : id;
  skin->root = root;
  skin->configPath = config->path;
  skin->format = config->format;
  // The first page's name is the next choice, then the id. This needs at least one page from the
  // parser.
  if (skin->name.empty()) skin->name = skin->pages[0].name.empty() ? skin->id : skin->pages[0].name;
  Loading loading{*this, *skin};
  for (SkinPage& page : skin->pages) {
    page.image = loading.art(page.imagePath);
    // The PDF is used only when the page names no picture. One that is named but failed to load is
    // not replaced.
    if (!page.image && page.imagePath.empty() && !page.pdfPath.empty()) loading.unwrapPdf(page);
    // The order matters: the picture has to be loaded before its aspect is taken and before pixels
    // are divided by its size.
    applyImageAspect(page);
    if (!applyPixelScale(page))
      return fail("could not read " + page.imagePath + ", which " + page.name + " measures its coordinates against");
    for (SkinControl& control : page.controls) {
      control.image = loading.art(control.imagePath);
      control.pressedImage = loading.art(control.pressedImagePath);
    }
  }
  return skin;
}

// --- all of them

std::optional<std::pair<std::string, std::string>> TouchSkin::archiveId(std::string_view name) {
  // "pad.zip" gives "pad" and "zip". The ids "", "." and ".." are refused because mountPoint would
  // turn them into a path other than a folder of their own.
  for (std::string_view extension : {"zip", "deltaskin"}) {
    if (!endsIn(name, "." + std::string(extension))) continue;
    std::string id(name.substr(0, name.size() - extension.size() - 1));
    if (id.empty() || id == "." || id == "..") return {};
    return std::pair(id, std::string(extension));
  }
  return {};
}

bool TouchSkin::writable() const { return !files_.saveFolder().empty(); }

bool TouchSkin::mount(const std::string& archive, const std::string& point) {
  // A mount point holds one archive, so a different one is taken off first. The copy is needed
  // because unmount erases the map entry to which the reference would point.
  if (auto there = mounted_.find(point); there != mounted_.end() && there->second != archive) unmount(std::string(there->second));
  if (!files_.mount(archive, point)) return false;
  mounted_[point] = archive;
  return true;
}

void TouchSkin::unmount(const std::string& archive) {
  files_.unmount(archive);
  std::erase_if(mounted_, [&](const auto& mount) { return mount.second == archive; });
}

// The leading underscore of "_mounted" keeps scan from taking this folder for a skin.
static std::string mountPoint(std::string_view id) { return std::string(TouchSkin::USER_ROOT) + "/_mounted/" + std::string(id); }

// Adds what it finds to entries and passes over ids already there, so an earlier root hides the
// same id in a later one. Archives that hold a configuration stay mounted, as the entry's root is
// their mount point.
void TouchSkin::scan(const std::string& root, std::string_view source, std::vector<SkinEntry>& entries) {
  for (const std::string& name : listDir(files_, root)) {
    auto archive = archiveId(name);
    std::string id = archive ? archive->first : name, path = below(root, name);
    bool listed = std::any_of(entries.begin(), entries.end(), [&](const SkinEntry& entry) { return entry.id == id; });
    if (listed || name.starts_with('_')) continue;
    if (!archive) {
      if (isDir(files_, path) && findConfig(path)) entries.push_back({id, path, std::string(source), ""});
      continue;
    }
    std::string point = mountPoint(id);
    if (!mount(path, point)) continue;
    if (findConfig(point))
      entries.push_back({id, point, std::string(source), path});
    else
      unmount(path);  // another archive with this id may need the mount point
  }
}

std::vector<SkinEntry> TouchSkin::list() {
  if (writable()) files_.createFolder(USER_ROOT);
  std::vector<SkinEntry> entries;
  // The player's skins come first, so that they hide bundled ones with the same id.
  scan(USER_ROOT, "user", entries);
  scan(BUNDLED_ROOT, "bundled", entries);
  std::sort(entries.begin(), entries.end(), [](const SkinEntry& a, const SkinEntry& b) { return a.id < b.id; });
  return entries;
}

// Goes through list() each time, so it scans both folders and mounts archives. An id found here
// can be read from its root at once.
std::optional<SkinEntry> TouchSkin::find(std::string_view id) {
  if (id.empty()) return {};
  for (SkinEntry& entry : list())
    if (entry.id == id) return std::move(entry);
  return {};
}

// Parses the configuration without loading pictures. A skin with no name is shown by its id, not
// by its first page's name as in load.
std::string TouchSkin::nameOf(const SkinEntry& entry) {
  auto config = findConfig(entry.root);
  auto skin = config ? parse(*config, entry.root) : fail("");
  return skin && !skin->name.empty() ? skin->name : entry.id;
}

// --- installing and removing

static std::string cleanName(std::string_view name) {
  std::string clean(host::fileName(name));
  for (char& c : clean) {
    bool kept = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' || c == '_' || c == '-';
    if (!kept) c = '_';
  }
  // Leading underscores go because scan would skip such a file: "__my pad.zip" ends up as
  // "my_pad.zip". A name of underscores alone becomes empty and is refused by archiveId.
  return clean.erase(0, std::min(clean.find_first_not_of('_'), clean.size()));
}

// The number of files that an archive's last record gives. The library that opens archives takes minutes for tens of thousands.
static constexpr size_t MOST_FILES = 4096;
// Searches from the back, where a zip keeps its end record, and reads the two-byte total at offset
// 10, low byte first: 5 and 1 give 261. Without a record the answer is 0, and the trial mount has
// to decide.
static size_t filesIn(std::string_view archive) {
  const size_t end = archive.rfind("PK\5\6");
  if (end == archive.npos || archive.size() - end < 12) return 0;
  return uint8_t(archive[end + 10]) | size_t(uint8_t(archive[end + 11])) << 8;
}

// Runs in stages: cheap checks on name and size, a trial mount under a temporary name, the choice
// of a free id, then the real write and a last look through find.
Result<InstalledSkin> TouchSkin::installArchive(std::string_view name, std::string_view bytes) {
  if (bytes.empty()) return fail("empty archive");
  if (!writable()) return fail("no writable filesystem");
  std::string clean = cleanName(name);
  if (DeltaSkin::legacy(clean)) return fail("old GBA4iOS skin, not supported");
  auto archive = archiveId(clean);
  if (!archive) return fail("not a .zip or .deltaskin");
  if (bytes.size() > budget::SKIN_ARCHIVE || filesIn(bytes) > MOST_FILES) return fail(clean + " is too large");

  // Checked under another name first: a bad archive must not replace a skin of the player's that has the same name.
  const std::string waiting = std::string(USER_ROOT) + "/_incoming.zip", point = mountPoint("_incoming");
  files_.createFolder(USER_ROOT);
  if (auto written = files_.write(waiting, bytes); !written) return fail(written.error());
  bool found = mount(waiting, point) && findConfig(point);
  auto skin = found ? load(point, archive->first) : fail("");
  // Taken down before any of the results are looked at, so every outcome leaves the temporary
  // archive unmounted and removed. The loaded skin is already in memory.
  unmount(waiting);
  files_.remove(waiting);
  if (!found) return fail("no skin.tdat, .cfg or info.json inside " + clean);
  if (skin && DeltaSkin::needsConversion(**skin)) return fail(PDF_ONLY_MESSAGE);

  // A folder or another kind of archive may have that id: both stay.
  const auto& [id, extension] = *archive;
  std::string free = id, ending = clean.substr(id.size()), path = std::string(USER_ROOT) + "/" + clean;
  auto entries = list();
  // The same archive path is not taken, so installing pad.zip again replaces it. If a folder "pad"
  // exists, the new one becomes pad_2.zip. A bundled skin does not block an id; the player's then
  // hides it.
  auto taken = [&] {
    return std::any_of(entries.begin(), entries.end(),
                       [&](const SkinEntry& entry) { return entry.id == free && entry.source == "user" && entry.archive != path; });
  };
  for (int i = 2; taken(); ++i) {
    free = id + "_" + std::to_string(i);
    path = below(USER_ROOT, free).append(ending);
  }
  if (auto written = files_.write(path, bytes); !written) return fail(written.error());
  // The new archive appears at the same mount point as the one it replaces, so pictures cached
  // from there are forgotten.
  std::erase_if(pictures_, [&](const auto& known) { return known.first.starts_with(mountPoint(free) + "/"); });
  // Lists everything again, which also mounts the new archive. If it does not show up as a skin,
  // its file is removed again.
  if (!find(free)) {
    unmount(path);
    files_.remove(path);
    return fail("no skin.tdat, .cfg or info.json inside " + clean);
  }
  // A configuration that was found but could not be loaded does not prevent the installation; its
  // error is handed back as the only warning.
  return InstalledSkin{free, skin ? (*skin)->warnings : std::vector{skin.error()}};
}

// Deletes a file or folder. Of a link only the link goes, not its target.
static Result<> removeAll(host::Files& files, const std::string& path) {
  auto info = files.info(path);
  if (info && info->type == host::FileInfo::Type::Folder && !info->link)
    for (const std::string& name : files.list(path))
      if (auto gone = removeAll(files, below(path, name)); !gone) return gone;
  // A failed removal counts only if the path still exists, so deleting something already gone
  // succeeds. Folders are emptied first, and the first failure stops the work with the rest left
  // in place.
  if (!files.remove(path) && files.info(path)) return fail("could not delete " + path);
  return {};
}

Result<> TouchSkin::remove(std::string_view id) {
  auto entry = find(id);
  if (!entry) return fail("no skin " + std::string(id));
  if (entry->source != "user") return fail("bundled skins cannot be deleted");
  if (!writable()) return fail("no writable filesystem");
  for (; entry && entry->source == "user"; entry = find(id)) {  // an archive that was changed has a folder beside it
    // Unmounted before its file is deleted. For an archive the file itself goes, not the mount
    // point that root names. A bundled skin with this id may appear afterwards and ends the loop.
    if (!entry->archive.empty()) unmount(entry->archive);
    if (auto gone = removeAll(files_, entry->archive.empty() ? entry->root : entry->archive); !gone) return gone;
  }
  return {};
}

}  // namespace touch
