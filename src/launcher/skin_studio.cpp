// The skin studio: loading, changing and saving a skin.
#include "launcher/skin_studio.hpp"

#include "host/files.hpp"
#include "host/system.hpp"
#include "launcher/launcher_context.hpp"
#include "save/save_data.hpp"

namespace launcher {

using touch::SkinControl;
using touch::SkinPage;
using touch::TouchSkin;

bool SkinStudio::available(host::System& system, host::Files& files) {
  std::string os = system.os();
  return (os == "Linux" || os == "Windows" || os == "OS X") && !files.saveFolder().empty();
}

// The link object is moved into links_, so skins_ reads its reference from there. This relies on
// links_ being declared before skins_.
SkinStudio::SkinStudio(const LauncherServices& given, const std::string& edition, const std::string& id, Links links)
    : Editor("skin_studio", given, links.padNavigation), links_(std::move(links)), skins_(links_.skins), edition_(edition) {
  ui.still = services.saves.loadOptions()->get("reduceMotion").truthy();
  if (auto entry = skins_.find(id)) {
    auto loaded = skins_.load(entry->root, entry->id);
    if (loaded) {
      (*loaded)->source = entry->source;
      // The editor changes this clone, not the skin that was loaded.
      skin_ = TouchSkin::clone(**loaded);
    } else {
      // Only remembered here; step() shows it later, over the new skin that is opened instead.
      problem_ = LauncherContext::sentence(loaded.error());
    }
  }
  if (!skin_) {
    std::string free = "new_skin";
    // Tries new_skin, new_skin_2, new_skin_3 and so on until an id is free.
    for (int i = 2; skins_.find(free); ++i) free = "new_skin_" + std::to_string(i);
    skin_ = TouchSkin::newSkin(free);
    touch::SkinPage& first = skin_->pages[0];
    first.aspectFromCfg = true;
    first.orient = touch::Orient::Portrait;  // leaves the wide display for a second page
  }
  // Copied after the defaults are set, so an untouched new skin does not count as changed and
  // back() closes without a question.
  before_ = *skin_;
  // Stays off while the editor is open; unload() turns it on again.
  skins_.autoOrient = false;
  skins_.setActive(skin_);
  focus = "page:1";
  ui.setFocus(focus);
}

// Gives the shared skin object back in the state that the stored options ask for. Controls that
// are switched off, or a stored skin that cannot be selected, leave no active skin.
void SkinStudio::unload() {
  skins_.autoOrient = true;
  skins_.clearSurface();
  skin_ = nullptr;
  Value stored = services.saves.loadOptions()->get("touchControls");
  if (stored["enabled"].is(false) || !skins_.select(stored["skin"].text())) skins_.setActive(nullptr);
}

void SkinStudio::handle(const host::Event& event) {
  if (event.kind == host::Event::Kind::FileDropped) return addImage(event.name);
  // While a key is awaited, the next one becomes the binding instead of reaching the editor.
  // Escape is left to the editor's normal handling.
  if (capturing_ && event.kind == host::Event::Kind::KeyPressed && event.name != "escape") {
    capturing_ = false;
    auto all = items();
    // The list is built anew, so the index is checked before use. In a pad the binding goes to the
    // lead control, not to its art.
    if (chosen_ == Chosen::Control && item_ < all.size()) touch::setBind(page().controls[all[item_].lead], "key:" + event.name);
    ui.close();
    return ui.waitForRelease();
  }
  Editor::handle(event);
}

bool SkinStudio::step(double) {
  // The exchange empties the text, so the message appears once.
  if (!problem_.empty()) ui.tell(S("This skin cannot be opened"), std::exchange(problem_, {}));
  if (ui.carried() != carriedBefore_) {  // a control picked up by keys becomes the chosen one
    carriedBefore_ = ui.carried();
    // Ids count from 1 and items from 0: "spot:3" chooses item 2.
    if (carriedBefore_.starts_with("spot:")) chooseItem(size_t(std::stoul(carriedBefore_.substr(5))) - 1);
    if (carriedBefore_ == "screen") chosen_ = Chosen::Screen;
    return true;
  }
  // The answer has two levels. An empty outer one means that the dialog is still open, an empty
  // inner one that there is no dialog here, and an empty path that there is nothing to add.
  auto answer = pick_ ? pick_() : std::nullopt;
  if (!answer) return false;
  pick_ = nullptr;
  if (!*answer) ui.tell(S("No file dialog here"), S("Drop the picture on this window."));
  if (*answer && !(*answer)->empty()) addImage(**answer);
  return true;
}

void SkinStudio::back() {
  if (!changed()) return close();
  ui.open({.name = "question",
           .title = S("Save this skin?"),
           .answers = {{.id = "discard", .text = S("Discard"), .press = [this] { close(); }},
                       {.id = "save",
                        .text = S("Save"),
                        .press =
                            [this] {
                              // A failed save keeps the editor open, so the changes are not lost.
                              if (save()) close();
                            }}},
           .focus = "save"});
}

// --- selection

std::vector<SkinStudio::Item> SkinStudio::items() {
  std::vector<Item> items;
  const auto& controls = page().controls;
  for (size_t i = 0; i < controls.size();) {
    // Counts a run of controls with sectors 1, 2, 3 and so on, up to 8. A control that does not
    // begin such a run is an item by itself.
    size_t count = 1;
    while (controls[i].sector == 1 && count < 8 && i + count < controls.size() && controls[i + count].sector == int(count) + 1) ++count;
    const SkinControl& control = controls[i];
    const SkinControl* below = count == 8 && i > 0 ? &controls[i - 1] : nullptr;
    // The art of a full pad is the decorative control directly before it, with exactly the same
    // centre and range. place() keeps these equal when the pad moves.
    bool art = below && below->decorative && below->sector == 0 && below->x == control.x && below->y == control.y &&
               below->rangeX == control.rangeX && below->rangeY == control.rangeY;
    // The round before has already added the art as an item, so that item is replaced. With art at
    // 4 and sectors at 5 to 12, the result is first 4, count 9, lead 5.
    if (art)
      items.back() = {i - 1, 9, i};
    else
      items.push_back({i, count, i});
    i += count;
  }
  return items;
}

void SkinStudio::choosePage(size_t index) {
  // The page index counts from 1, so index 0 is stored as 1. An index past the end gives the last
  // page.
  skins_.pageIndex = int(std::min(index, skin_->pages.size() - 1)) + 1;
  chosen_ = Chosen::Page;
  item_ = 0;
}

void SkinStudio::chooseItem(size_t item) {
  // An item that does not exist falls back to the page.
  chosen_ = item < items().size() ? Chosen::Control : Chosen::Page;
  item_ = item;
}

// --- pictures

void SkinStudio::useImage(std::string path) {
  if (!touch::insideSkin(path)) return ui.tell(S("Not in the skin"), S("Pictures of a skin lie in its own folder."));
  // Resolved before the path is moved away below.
  touch::SkinArt art = skins_.resolveImage(skin_->root, path);
  auto all = items();
  if (chosen_ == Chosen::Control && item_ < all.size()) {
    // The picture goes to the first control of the item, which in a pad with art is the art, while
    // bindings go to the lead.
    SkinControl& control = page().controls[all[item_].first];
    (pressedImage_ ? control.pressedImagePath : control.imagePath) = std::move(path);
    (pressedImage_ ? control.pressedImage : control.image) = std::move(art);
    return;
  }
  // The first picture of a page sets its shape; without one it keeps its current shape.
  if (path.empty() != page().imagePath.empty()) page().aspectFromCfg = path.empty();
  // Replaced only now, because the comparison above needs the old path.
  page().imagePath = std::move(path);
  page().image = std::move(art);
  page().aspectFromImage = false;
  touch::applyImageAspect(page());
}

void SkinStudio::imageMenu(bool pressed) {
  // Kept in a member, since a file dialog may answer long after this menu is gone.
  pressedImage_ = pressed;
  Sheet menu{.name = "menu", .title = S("Picture")};
  menu.rows.push_back({.id = "none", .text = S("None"), .press = [this] { useImage(""); }});
  for (const std::string& path : skins_.listImages(skin_->root))
    menu.rows.push_back({.id = "image:" + path, .text = path, .press = [this, path] { useImage(path); }});
  menu.rows.push_back({.id = "path", .text = S("Name a file of the skin…"), .press = [this] {
                         ui.edit(S("File of the skin"), "", [this](const std::string& path) { useImage(path); });
                       }});
  if (links_.pickFile || services.platform.pickFile)
    menu.rows.push_back({.id = "add", .text = S("Add a picture…"), .press = [this] { pickImage(); }});
  ui.open(std::move(menu));
}

void SkinStudio::pickImage() {
  static const FileKind PICTURES{"Picture", {"png", "jpg", "jpeg"}};
  // One dialog at a time; a second would replace the one that step() is waiting for.
  if (pick_) return;
  // This dialog is polled by step(), while the platform's own one gives its path at once.
  if (links_.pickFile)
    pick_ = links_.pickFile(S("Choose a picture"), PICTURES);
  else if (auto path = services.platform.pickFile(); path && !path->empty())
    addImage(*path);
}

void SkinStudio::addImage(const std::string& file) {
  auto info = host::NativeFiles::info(file);
  // The limit is 64 MiB, or 67,108,864 bytes, and is checked before the file is read into memory.
  if (!info || info->size > 64 << 20) return ui.tell(S("Not added"), S("This file is too large, or cannot be read."));
  bool ships = skin_->source == "bundled";
  auto path = skins_.importImage(*skin_, host::fileName(file), host::NativeFiles::read(file).value_or(""));
  if (!path) return ui.tell(S("Not added"), LauncherContext::sentence(path.error()));
  // From here on the skin counts as the player's own, so tryIt() no longer asks before saving.
  if (ships) skin_->source = "user";
  useImage(*path);
  ui.changed();
}

// --- saving

bool SkinStudio::changed() const { return skin_->name != before_.name || skin_->pages != before_.pages; }

bool SkinStudio::save() {
  // Remembered now, because a successful save changes the source to "user".
  bool ships = skin_->source == "bundled";
  for (SkinPage& page : skin_->pages) {  // pictures from a PDF exist only in memory until now
    // A page that already has a path is skipped, so saving again does not import its picture
    // twice.
    if (page.rasterData.empty() || !page.imagePath.empty()) continue;
    if (auto path = skins_.importImage(*skin_, page.rasterName, page.rasterData)) page.imagePath = *path;
  }
  auto saved = skins_.saveTo(*skin_);
  if (!saved) {
    ui.tell(S("Not saved"), LauncherContext::sentence(saved.error()));
    return false;
  }
  skin_->source = "user";
  // The saved state is the new base for changed().
  before_ = *skin_;
  kept_ = true;
  std::string text = ships ? S("This is your own skin from now on. The one that ships is there again when you remove it.") : "";
  // Unreadable pictures do not make the save fail; they are listed in the message, one per line.
  if (!saved->failed.empty()) text += (text.empty() ? "" : "\n") + S("Pictures that could not be read:");
  for (const std::string& path : saved->failed) text += "\n" + path;
  if (!text.empty()) ui.tell(S("Saved"), text);
  return true;
}

void SkinStudio::tryIt() {
  if (skin_->source != "bundled") return saveAndPlay();
  ui.ask(S("Save it as your own and try it?"), S("The one that ships is there again when you remove it."), S("Cancel"), S("Save"),
         [this] { saveAndPlay(); });
}

// The order matters: the skin is saved first, then the options name it, and only then does the
// editor leave. A failure at either step keeps the editor open.
void SkinStudio::saveAndPlay() {
  if (!save()) return;
  while (!ui.sheet().empty()) ui.close();
  Value stored = services.saves.loadOptions()->get("touchControls");
  // The deep copy keeps the record's other fields and leaves the loaded options untouched.
  Ref<Table> touchControls = stored.isTable() ? Ref<Table>(deepCopy(stored).table()) : table();
  touchControls->set("enabled", true);
  touchControls->set("skin", skin_->id);
  if (!services.saves.saveOptions(*table({{"touchControls", touchControls}})))
    return ui.tell(S("Not started"), S("Settings could not be saved."));
  leave = [this] { links_.onPlay(edition_); };
}

void SkinStudio::exportMenu() {
  Sheet menu{.name = "menu", .title = S("Export this skin")};
  // The row's callback holds its own copy of `make`, because it runs after this method has
  // returned.
  auto row = [&](const char* id, const std::string& text, const std::string& note,
                 const std::function<Result<touch::ExportedSkin>()>& make) {
    menu.rows.push_back({.id = id, .text = text, .note = note, .press = [this, make] { exported(make()); }});
  };
  row("native", S("For Tarnwick"), "zip", [this] { return skins_.exportNative(*skin_); });
  row("overlay", S("As an overlay"), "cfg, zip", [this] { return skins_.exportRetroArch(*skin_); });
  // Without a prefix this row is left out, as the export needs one.
  if (!links_.gameTypePrefix.empty())
    row("delta", S("As a Delta skin"), "deltaskin",
        [this] { return skins_.exportDelta(*skin_, {.gameTypePrefix = links_.gameTypePrefix}); });
  ui.open(std::move(menu));
}

// An export with missing pictures still counts as done: they and the warnings follow the path in
// the message.
void SkinStudio::exported(const Result<touch::ExportedSkin>& done) {
  if (!done) return ui.tell(S("Not exported"), LauncherContext::sentence(done.error()));
  std::string text = done->path;
  if (!done->missing.empty()) text += "\n" + S("Without these pictures:");
  for (const std::string& path : done->missing) text += "\n" + path;
  for (const std::string& warning : done->warnings) text += "\n" + LauncherContext::sentence(warning);
  services.system.openFolder(services.files.saveFolder() + "/" + TouchSkin::EXPORT_ROOT);
  ui.tell(S("Exported"), text);
}

}  // namespace launcher
