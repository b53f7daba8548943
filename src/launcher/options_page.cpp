// The options page and the About page.
#include "core/option_rows.hpp"
#include "host/files.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

// Texts written for the games in capitals are shown in normal case.
static std::string inNormalCase(std::string text) {
  // A single small letter shows that the text already has its proper case, so it is left alone.
  if (std::any_of(text.begin(), text.end(), [](char c) { return c >= 'a' && c <= 'z'; })) return text;
  // The first letter stays a capital, wherever it stands: "VERY FAST" becomes "Very fast", and "2X
  // SPEED" becomes "2X speed", because the digit does not count as a letter. Bytes outside A to Z,
  // such as parts of accented letters, are not touched.
  bool first = true;
  for (char& c : text) {
    if (c < 'A' || c > 'Z') continue;
    if (!first) c = char(c + 32);
    first = false;
  }
  return text;
}

// Goes through the sections in the order of the list and picks the rows of each, so the order of
// the options matters only within a section.
void LauncherContext::optionsPage(View& view) {
  static constexpr std::string_view SECTIONS[] = {"Picture", "Sound", "Touch", "Date and time"};  // games show the others
  const Layout& l = ui.layout;
  float height = l.small() ? 30 : 46;
  Column column(view, l, paint, "options", l.body(), ui.scrolled("options"));
  for (std::string_view section : SECTIONS) {
    bool headed = false;
    for (const core::OptionRow& row : services.options.all()) {
      if (row.section != section) continue;
      // The heading waits for the first row, so a section without options leaves no empty title.
      // `headed` also tells the line after the loop whether there was a row.
      if (!std::exchange(headed, true)) column.heading(S(section));
      // Holds a copy of the key, as it is called long after the loop has moved on.
      auto step = [this, key = row.key](int direction) {
        // The step is tried on a deep copy, and only the one changed value goes through store().
        // If step() refuses, the options stay as they were.
        auto record = Ref<Table>(deepCopy(options).table());
        if (services.options.step(*record, key, direction)) store(key, record->get(Value(key)));
      };
      column.row({.id = "option:" + row.key,
                  .text = S(row.title),
                  .value = inNormalCase(row.label(options->get(Value(row.key)))),
                  .mark = Control::Mark::Choice,
                  .step = step},
                 height);
    }
    // The skin belongs to the touch controls and appears only where these have options.
    if (section == "Touch" && headed) skinRow(column, height);
  }

  column.heading(S("Launcher"));
  // `on` is the value at the time of drawing, so a press stores the opposite of what the switch
  // showed.
  auto flag = [&](const char* key, const std::string& title, bool on) {
    Control c{.id = std::string("option:") + key, .text = title, .mark = Control::Mark::Switch, .on = on};
    c.press = [this, key, on] { store(key, !on); };
    column.row(std::move(c), height);
  };
  // The two defaults differ: an unset "reduceMotion" is off, while "autoReimport" is on unless it
  // is explicitly false.
  flag("reduceMotion", S("Less motion"), options->get("reduceMotion").truthy());
  flag("autoReimport", S("Update added games automatically"), !options->get("autoReimport").is(false));
}

// Calls the hook without a check, which is why the About page offers the row only if the hook is
// set.
void LauncherContext::report() {
  IssueReply reply = links.reportIssue(options, modsFor(shelf.card().editionId()));
  std::string text = sentence(reply.message);
  // The link gets a line of its own, without an empty line above it if there is no message.
  if (!reply.link.empty()) text += (text.empty() ? "" : "\n") + reply.link;
  ui.tell(reply.ok ? S("Thank you") : S("Not sent"), text);
}

void LauncherContext::aboutPage(View& view) {
  const Layout& l = ui.layout;
  Column column(view, l, paint, "about", l.body(), ui.scrolled("about"));
  column.row({.id = "version", .text = "Tarnwick", .note = S("Version %s", services.core.version.engine)});
  if (links.lookForUpdate) {
    using Now = UpdateNews::Now;
    // Once an update is ready, the restart takes the place of the search.
    if (updateNews.now == Now::Ready)
      column.row(
          {.id = "restart", .text = S("Restart now"), .note = S("Version %s is ready.", updateNews.version), .press = links.restart});
    else
      column.row({.id = "update",
                  .text = S("Check for updates"),
                  .note = updateNews.now == Now::Looking   ? S("Looking …")
                          : updateNews.now == Now::Nothing ? S("Nothing newer was found.")
                                                           : "",
                  .press = links.lookForUpdate});
  }
  column.row({.id = "saves", .text = S("Saves and settings"), .note = folderOfSaves(), .value = S("Open"), .press = [this] {
                openHostFolder(folderOfSaves());
              }});
  if (!links.portableRefusal.empty()) column.paragraph(S("The file portable.txt was not followed: %s.", links.portableRefusal), FAILURE);
  if (links.reportIssue)
    column.row({.id = "report", .text = S("Report a problem"), .note = S("Opens a page with what is known about it"), .press = [this] {
                  report();
                }});
  column.row({.id = "licences", .text = S("Licences"), .note = S("Of the typefaces and libraries that ship with it"), .press = [this] {
                ui.tell(S("Licences"),
                        services.files.read("assets/fonts/LICENSE").value_or(S("The file assets/fonts/LICENSE is missing.")));
              }});
  // Nothing but the quit row may follow, since a platform with its own way to quit ends the page
  // here.
  if (links.systemQuit) return;
  column.space(l.small() ? 4 : 10);
  column.row({.id = "quit", .text = S("Quit Tarnwick"), .press = [this] {
                // The press only leaves the action in `leave`. Quitting is then an event like any
                // other, and without an event source nothing happens.
                leave = [this] {
                  if (services.events) services.events->post(host::Event::quit());
                };
              }});
}

// An empty path from hostPath() means that the usual save folder is in use. Both the note and the
// button of the About page take the folder from here.
std::string LauncherContext::folderOfSaves() const {
  std::string portable = services.core.persistence.hostPath("");
  return portable.empty() ? services.files.saveFolder() : portable;
}

}  // namespace launcher
