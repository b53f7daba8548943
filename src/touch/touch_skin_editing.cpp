// Making, saving and exporting skins.
#include "touch/delta_skin.hpp"
#include "touch/skin_zip.hpp"
#include "touch/touch_skin_parts.hpp"

namespace touch {

// Creates and copies skins, imports and measures their pictures, and writes skins out as folders
// or archives. Saving and exporting both take their text from a serializer and their pictures
// through readAsset. saveTo puts loose files into the user's folder and then points the skin at
// that folder, while the exporters collect entries in a Packing, have writeArchive encode them in
// memory, and leave the skin as it was. importImage may call saveTo first, since a picture is
// written into the skin's own user folder. The constant limits the pictures of one archive to 2^30
// bytes together.
static constexpr size_t MOST_PACKED_BYTES = size_t(1) << 30;

// The result is also compared with skin.root to tell whether a skin already lives in its own user
// folder, so that comparison and the saved path have to come from this one function.
static std::string userFolder(std::string_view id) { return std::string(TouchSkin::USER_ROOT) + "/" + std::string(id); }

std::shared_ptr<Skin> TouchSkin::newSkin(std::string_view id) {
  auto skin = std::make_shared<Skin>();
  skin->id = skin->name = id.empty() ? "new_skin" : id;
  // Nothing is written yet. Because root already names the user folder, a later saveTo under the
  // same id treats the pictures as being in place and copies none.
  skin->root = userFolder(skin->id);
  skin->format = "native";
  SkinPage& page = skin->pages.emplace_back();
  page.name = "main";
  page.aspect = PORTRAIT_ASPECT;
  page.viewport = SkinBox{0, 0, 1, 0.5};
  return skin;
}

// The copy keeps id and root, so saving it without another id writes to the folder of the
// original's id.
std::shared_ptr<Skin> TouchSkin::clone(const Skin& skin) {
  auto copy = std::make_shared<Skin>(skin);
  copy->system.clear();
  copy->identifier.clear();
  copy->pdfFiles.clear();
  return copy;
}

std::vector<std::string> TouchSkin::assetPaths(const Skin& skin) {
  std::vector<std::string> paths;
  // The keys are views into the skin's own strings, which stay put during the loop. Views into
  // paths would dangle once that vector grows and moves its strings.
  std::map<std::string_view, bool> known;
  auto add = [&](const std::string& path) {
    // A picture used by a page and by three controls is listed once, at its first use. The
    // comparison is literal, so "a.png" and "./a.png" are two entries.
    if (!path.empty() && known.emplace(path, true).second) paths.push_back(path);
  };
  for (const SkinPage& page : skin.pages) {
    add(page.imagePath);
    for (const SkinControl& control : page.controls) {
      add(control.imagePath);
      add(control.pressedImagePath);
    }
  }
  return paths;
}

// --- pictures of a skin

SkinArt TouchSkin::resolveImage(const std::string& root, std::string_view relative) {
  return relative.empty() ? nullptr : decodeImage(joinPath(root, relative));
}

std::vector<std::string> TouchSkin::listImages(const std::string& root) {
  std::vector<std::string> images;
  auto add = [&](const std::string& folder, const std::string& prefix) {
    for (const std::string& name : listDir(files_, folder))
      if (endsIn(name, ".png") || endsIn(name, ".jpg") || endsIn(name, ".jpeg")) images.push_back(prefix + name);
  };
  add(root, "");
  for (const std::string& name : listDir(files_, root))
    if (std::string folder = below(root, name); isDir(files_, folder)) add(folder, below(name, ""));
  std::sort(images.begin(), images.end());
  return images;
}

// Returns the path relative to the skin's root, in the form that imagePath expects, but assigns it
// to no page or control. The data is checked before any file is written.
Result<std::string> TouchSkin::importImage(Skin& skin, std::string_view name, std::string_view bytes) {
  if (bytes.empty()) return fail("no image data");
  if (!writable()) return fail("no writable filesystem");
  std::string clean(name);
  // Slashes are replaced too, so the name stays one component below img/. For example, "my
  // pad(1).png" becomes "my_pad_1_.png".
  for (char& c : clean) {
    bool kept = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' || c == '_' || c == '-';
    if (!kept) c = '_';
  }
  // An empty name is caught here as well, because the search finds nothing in it, just as in "..".
  if (clean.find_first_not_of('.') == clean.npos) return fail("bad file name");
  // The header's size is tested before decoding, so a small file that claims huge dimensions is
  // turned away cheaply. Dividing the budget by the height avoids an overflow of width times
  // height, and the zero test has to come before that division.
  if (auto size = pictureSize(bytes);
      !size || size->height == 0 || size->width > budget::SKIN_PICTURE_PIXELS / size->height || !host::ImageData::decode(bytes))
    return fail("not a PNG or JPEG that can be read");
  // A skin from elsewhere, such as a mounted archive, first becomes a user skin under its own id.
  // This changes skin.root, on which the paths below depend.
  if (skin.root != userFolder(skin.id))
    if (auto saved = saveTo(skin, skin.id); !saved) return fail(saved.error());
  std::string relative = "img/" + clean;
  files_.createFolder(skin.root + "/img");
  if (auto written = files_.write(skin.root + "/" + relative, bytes); !written) return fail(written.error());
  // Cache keys are the path, a colon, then size and time. An overwrite within the clock's
  // resolution could leave both equal, so the entries are dropped by hand; the colon ends the
  // match at the full file name.
  std::erase_if(pictures_, [&](const auto& known) { return known.first.starts_with(skin.root + "/" + relative + ":"); });
  return relative;
}

// Walks from the centre pixel in four straight lines until each meets a pixel that is not clear.
// Only this cross is looked at, so a window that does not cover the centre gives no result, and a
// window with an uneven edge is measured along the cross.
std::optional<ScreenHole> TouchSkin::detectViewport(const std::string& root, std::string_view imagePath) {
  std::string path = imagePath.empty() ? "" : joinPath(root, imagePath);
  auto bytes = path.empty() ? fail("") : readFile(files_, path, budget::SKIN_PICTURE);
  auto size = bytes ? pictureSize(*bytes) : std::nullopt;
  if (!size || size->width < 2 || size->height < 2 || size->width > budget::SKIN_PICTURE_PIXELS / size->height) return {};
  auto image = host::ImageData::decode(*bytes);
  if (!image) return {};
  // Pixels outside the picture count as not clear, which is what stops the four loops at its
  // borders. The limit is 12.75, so an alpha of 12 is still clear and 13 is not.
  auto clear = [&](int x, int y) {
    return x >= 0 && y >= 0 && x < image->width() && y < image->height() && image->at(x, y).a < 0.05 * 255;
  };
  int x = image->width() / 2, y = image->height() / 2;
  if (!clear(x, y)) return {};
  int left = x, right = x, top = y, bottom = y;
  while (clear(left - 1, y)) --left;
  while (clear(right + 1, y)) ++right;
  while (clear(x, top - 1)) --top;
  while (clear(x, bottom + 1)) ++bottom;
  // Both ends belong to the hole, hence the 1: from 10 to 19 is 10 pixels.
  ScreenHole hole{{}, right - left + 1, bottom - top + 1};
  if (hole.width < 8 || hole.height < 8) return {};
  double w = image->width(), h = image->height();
  // In a picture of 400 by 800, a hole over x 40 to 359 and y 80 to 479 becomes 0.1, 0.1, 0.8,
  // 0.5.
  hole.viewport = {left / w, top / h, hole.width / w, hole.height / h};
  return hole;
}

// --- saving

// Whether `list` will find it: a plain folder name.
static bool listable(std::string_view id) {
  // Follows the rules of scan, which skips names with a leading underscore and takes a name with
  // an archive ending for an archive. A folder called "pad.zip" would therefore not be found as a
  // skin folder.
  return !id.empty() && id[0] != '_' && id[0] != '.' && id.find_first_of("/\\") == id.npos && insideSkin(id) && !TouchSkin::archiveId(id);
}

// Pictures among the program's own files, which are the same everywhere.
static bool programs(std::string_view path) { return path.starts_with("/assets/"); }

// A picture of a skin, for an export. A skin may name any file it likes, but only pictures may leave with it.
static Result<std::string> readAsset(host::Files& files, const std::string& root, const std::string& path) {
  // joinPath would resolve such a path from the top of the tree instead of the skin's folder, so
  // it is refused before joining.
  if (path.starts_with('/') || path.starts_with('\\')) return fail("not in the skin");
  std::string from = joinPath(root, path);
  if (from.empty()) return fail("not in the skin");
  auto bytes = readFile(files, from, budget::SKIN_PICTURE);
  if (bytes && !pictureSize(*bytes)) return fail("no picture");
  return bytes;
}

// Everything that can be checked without writing comes first, then the pictures, then skin.tdat.
// The skin's id, root and format change only after the text was read back unchanged, so a failed
// save leaves them as they were. A picture that cannot be read is listed in failed and does not
// stop the save.
Result<SavedSkin> TouchSkin::saveTo(Skin& skin, std::string_view id) {
  std::string name(id.empty() ? std::string_view(skin.id) : id);
  if (name.empty()) return fail("no skin id");
  if (!listable(name)) return fail("a skin cannot be named " + name);
  if (!writable()) return fail("no writable filesystem");
  SavedSkin saved{userFolder(name)};
  auto text = serialize(skin);
  if (!text) return fail(text.error());
  if (auto back = parseNative(*text); !back) return fail(back.error());  // it could not be opened again
  files_.createFolder(saved.folder);
  for (const std::string& path : assetPaths(skin)) {
    // Pictures already in the target folder need no copy, and paths below /assets/ remain valid
    // from any folder.
    if (skin.root == saved.folder || programs(path)) continue;
    auto bytes = readAsset(files_, skin.root, path);
    if (!bytes) {
      saved.failed.push_back(path);
      continue;
    }
    std::string to = joinPath(saved.folder, path);
    files_.createFolder(to.substr(0, to.rfind('/')));
    if (files_.write(to, *bytes)) ++saved.copied;
  }
  std::string config = saved.folder + "/skin.tdat";
  if (auto written = files_.write(config, *text); !written) return fail(written.error());
  if (auto kept = files_.read(config); !kept || *kept != *text) return fail("could not write " + config);
  skin.id = name;
  skin.root = saved.folder;
  skin.format = "native";
  return saved;
}

// --- exporting

// For other programs: the skin with the program's own pictures as if they lay in its folder.
static Skin withOurPictures(const Skin& skin) {
  Skin copy = skin;
  auto own = [](std::string& path) {
    // "/assets/pad/a.png" becomes "assets/pad/a.png". Packing::add puts the slash back to
    // recognise such a path.
    if (programs(path)) path.erase(0, 1);
  };
  for (SkinPage& page : copy.pages) {
    own(page.imagePath);
    for (SkinControl& control : page.controls) {
      own(control.imagePath);
      own(control.pressedImagePath);
    }
  }
  return copy;
}

struct TouchSkin::Packing {
  std::vector<SkinZip::Entry> entries;
  std::vector<std::string> missing;
  size_t bytes = 0;

  void add(host::Files& files, const std::string& root, const std::vector<std::string>& paths) {
    for (const std::string& path : paths) {
      if (programs(path)) continue;
      auto data = readAsset(files, root, path);
      // The skin's own folder has been tried first. Then "assets/pad/a.png" is looked up among the
      // program's files, with the 7 characters of "assets/" cut off because the root supplies
      // them.
      if (!data && programs("/" + path)) data = readAsset(files, "assets", path.substr(7));
      // A picture that would pass the limit is reported as missing, while a smaller one later in
      // the list may still fit.
      if (data && bytes + data->size() <= MOST_PACKED_BYTES) {
        bytes += data->size();
        entries.push_back({joinPath("", path).substr(1), std::move(*data)});  // "./a.png" would not be found there
      } else {
        missing.push_back(path);
      }
    }
  }
};

// "/x.zip", "C:/x.zip" and "C:\x.zip" count as full paths. "C:x.zip" and plain names do not, and
// writeArchive sends those to the program's file tree.
static bool absolute(std::string_view path) {
  bool drive = path.size() > 2 && path[1] == ':' && (path[2] == '/' || path[2] == '\\') && lower(path[0]) >= 'a' && lower(path[0]) <= 'z';
  return path.starts_with('/') || drive;
}

Result<std::string> TouchSkin::writeArchive(std::string path, const Packing& packing) {
  std::string bytes = SkinZip::encode(packing.entries);
  if (absolute(path)) {
    if (!host::NativeFiles::write(path, bytes)) return fail("cannot write " + path);
    return path;
  }
  if (size_t slash = path.rfind('/'); slash != path.npos) files_.createFolder(path.substr(0, slash));
  if (auto written = files_.write(path, bytes); !written) return fail(written.error());
  return path;
}

// With an empty path and the id "pad", a native export goes to EXPORT_ROOT/pad-export.zip.
static std::string destination(std::string_view path, const Skin& skin, const char* ending) {
  return path.empty() ? std::string(TouchSkin::EXPORT_ROOT) + "/" + skin.id + ending : std::string(path);
}

Result<ExportedSkin> TouchSkin::exportNative(const Skin& skin, std::string_view path) {
  auto text = serialize(skin);
  if (!text) return fail(text.error());
  Packing packing{{{"skin.tdat", *text}}, {}};
  packing.add(files_, skin.root, assetPaths(skin));
  // The configuration that the skin was read from travels along. It does not compete with
  // skin.tdat on import, because findConfig looks for skin.tdat first.
  if (skin.format == "retroarch" && !skin.configPath.empty())
    if (auto source = readFile(files_, skin.configPath, budget::SKIN_CONFIG))
      packing.entries.push_back({std::string(host::fileName(skin.configPath)), *source});
  auto written = writeArchive(destination(path, skin, "-export.zip"), packing);
  if (!written) return fail(written.error());
  return ExportedSkin{*written, packing.missing, {}};
}

Result<ExportedSkin> TouchSkin::exportRetroArch(const Skin& skin, std::string_view path) {
  Skin whole = withOurPictures(skin);
  Packing packing{{{"overlay.cfg", toRetroArchConfig(whole)}}, {}};
  // The list comes from the rewritten copy, so that the names in the archive agree with those in
  // overlay.cfg.
  packing.add(files_, skin.root, assetPaths(whole));
  auto written = writeArchive(destination(path, skin, "-retroarch.zip"), packing);
  if (!written) return fail(written.error());
  return ExportedSkin{*written, packing.missing, {}};
}

Result<ExportedSkin> TouchSkin::exportDelta(const Skin& skin, const DeltaOptions& options) {
  auto built = DeltaSkin::build(withOurPictures(skin), options);
  if (!built) return fail(built.error());
  Packing packing{{{DeltaSkin::INFO_NAME, DeltaSkin::json(built->info)}}, {}};
  packing.add(files_, skin.root, built->assets);
  auto written = writeArchive(destination(options.path, skin, ".deltaskin"), packing);
  if (!written) return fail(written.error());
  return ExportedSkin{*written, packing.missing, built->warnings};
}

}  // namespace touch
