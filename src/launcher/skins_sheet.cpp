// The list of touch skins: choosing, adding and deleting them. They are created in the skin studio.
#include "host/files.hpp"
#include "launcher/launcher_context.hpp"
#include "touch/touch_skin.hpp"

namespace launcher {

std::string LauncherContext::chosenSkin() const { return std::string(options->get("touchControls")["skin"].text()); }

// Keeps the last id and its name, so that the skin is looked up again only when the choice
// changes. An id that is not found is shown as it is. The skins service must exist when the id
// differs from the kept one.
std::string LauncherContext::skinName() {
  const std::string id = chosenSkin();
  if (skinNamed_.first != id) {
    auto entry = services.skins->find(id);
    skinNamed_ = {id, entry ? services.skins->nameOf(*entry) : id};
  }
  return skinNamed_.second;
}

void LauncherContext::skinRow(Column& column, float height) {
  // The test for the service has to come before skinName(), which uses it without asking.
  if (!services.skins || links.watch) return;  // watch gestures use the whole screen
  std::string skin = skinName();
  column.row({.id = "skin", .text = S("Skin"), .value = skin.empty() ? S("None") : skin, .press = [this] { skinMenu(); }}, height);
}

void LauncherContext::editSkin(const std::string& id) {
  // The studio is opened from the leave action and not at once. The kept name is dropped because
  // the studio can rename a skin without changing its id. An empty id starts a new skin.
  leave = [this, id] {
    skinNamed_ = {};
    links.openSkinStudio(shelf.card().editionId(), id);
  };
}

void LauncherContext::useSkin(const std::string& id) {
  if (!id.empty()) {  // an unreadable skin would leave the screen empty
    auto entry = services.skins->find(id);
    auto loaded = entry ? services.skins->load(entry->root, id) : fail("no skin " + id);
    // Returns before the options are touched, so the previous choice survives a skin that does not
    // load.
    if (!loaded) return showError(loaded.error());
  }
  Value stored = options->get("touchControls");
  // Works on a deep copy, which keeps the other touch settings and leaves the loaded options
  // unchanged until store() is called.
  Ref<Table> record = stored.isTable() ? Ref<Table>(deepCopy(stored).table()) : table();
  // An empty value removes the entry, so "None" is stored as no skin at all.
  record->set("skin", id.empty() ? Value() : Value(id));
  // The hint appears only if the controls were explicitly switched off; a missing "enabled" entry
  // does not count as off.
  if (store("touchControls", record) && !id.empty() && stored["enabled"].is(false))
    say(S("The skin shows once the on-screen controls are on."));
}

void LauncherContext::skinMenu() {
  Sheet menu{.name = "menu", .title = S("Skin")};
  std::string chosen = chosenSkin();
  menu.rows.push_back(
      {.id = "none", .text = S("None"), .mark = Control::Mark::Ring, .on = chosen.empty(), .press = [this] { useSkin(""); }});
  for (const touch::SkinEntry& entry : services.skins->list()) {
    bool own = entry.source == "user";
    // The id is added as a note only when it tells the player more than the name does.
    std::string name = services.skins->nameOf(entry), note = !own ? S("Ships with Tarnwick") : name == entry.id ? "" : entry.id;
    Control row{.id = "skin:" + entry.id, .text = name, .note = note, .mark = Control::Mark::Ring};
    row.on = entry.id == chosen;
    row.press = [this, id = entry.id] { useSkin(id); };
    // A shipped skin cannot be removed, so without the studio its menu would offer nothing beyond
    // what the row itself does.
    if (own || links.openSkinStudio) row.more = [this, id = entry.id, name, own] { skinActions(id, name, own); };
    menu.rows.push_back(std::move(row));
  }
  if (links.pickFile || services.platform.pickFile)
    menu.rows.push_back({.id = "add", .text = S("Add…"), .press = [this] {
                           static const FileKind SKINS{"Touch skin", {"zip", "deltaskin"}};
                           pick(S("Choose a skin"), SKINS, [this](const std::string& path) { addSkin(path); });
                         }});
  if (links.openSkinStudio && !chosen.empty())
    menu.rows.push_back({.id = "edit", .text = S("Edit %s", skinName()), .press = [this, chosen] { editSkin(chosen); }});
  if (links.openSkinStudio) menu.rows.push_back({.id = "new", .text = S("New"), .press = [this] { editSkin(""); }});
  ui.open(std::move(menu));
}

void LauncherContext::skinActions(const std::string& id, const std::string& name, bool own) {
  ui.close();  // the list may change
  Sheet menu{.name = "menu", .title = name};
  menu.rows.push_back({.id = "use", .text = S("Use"), .press = [this, id] { useSkin(id); }});
  if (links.openSkinStudio) menu.rows.push_back({.id = "edit", .text = S("Edit"), .press = [this, id] { editSkin(id); }});
  if (own)
    menu.rows.push_back({.id = "remove", .text = S("Remove…"), .press = [this, id, name] {
                           ui.ask(S("Remove %s?", name), S("Its pictures and controls are deleted."), S("Keep it"), S("Remove"),
                                  [this, id] {
                                    auto removed = services.skins->remove(id);
                                    if (!removed) return showError(removed.error());
                                    // The choice is cleared only if the id no longer leads to any
                                    // skin. If another skin is still found under the same id, it
                                    // stays chosen.
                                    if (id == chosenSkin() && !services.skins->find(id)) useSkin("");
                                  });
                         }});
  ui.open(std::move(menu));
}

void LauncherContext::addSkin(const std::string& path) {
  if (!services.skins) return say(S("Skins cannot be added here."));
  std::string name(host::fileName(path));
  auto info = host::NativeFiles::info(path);
  // The limit is 512 × 1,048,576 = 536,870,912 bytes, checked before the file is read into memory.
  // If the size is unknown, the read below reports the problem.
  if (info && info->size > int64_t(512) << 20) return say(S("%s is too large.", name));
  auto bytes = host::NativeFiles::read(path);
  // A failed read and a failed installation end in the same result, so one check covers both.
  auto added = bytes ? services.skins->installArchive(name, *bytes) : fail(bytes.error());
  if (!added) return showError(added.error());
  std::string notes;
  for (const std::string& warning : added->warnings) notes += sentence(warning) + "\n";
  // The skin is already installed at this point. The question only decides whether it becomes the
  // chosen one.
  ui.open({.name = "question",
           .title = S("%s was added", added->id),
           .text = notes,
           .answers = {{.id = "later", .text = S("Not now"), .press = [] {}},
                       {.id = "use", .text = S("Use it"), .press = [this, id = added->id] { useSkin(id); }}},
           .focus = "use"});
}

}  // namespace launcher
