// Menus and forms of the storage box.
#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

using box::Store;

static Control row(std::string id, std::string text, std::function<void()> press) {
  return {.id = std::move(id), .text = std::move(text), .press = std::move(press)};
}

// --- a creature's menu

void BoxPage::summaryOf(const Value& entry) {
  // A set `summaryEntry_` is what makes `build` show the summary. The entry is a copy, so the page
  // stays the same if its place changes. `back` clears it and stops the animation and the cry
  // through `leave`.
  summaryEntry_ = entry;
  moving_ = box::Animation::of(show_.pictures, show_.moving, entry);
  show_.cries.play(entry);
  // The id of the row that `summaryPage` puts first.
  context_.ui.setFocus("back");
}

void BoxPage::creatureMenu(const Place& place) {
  const core::Strings& S = context_.S;
  const Value entry = at(place);
  if (entry.isNone()) return;
  Sheet sheet{.name = "menu", .title = std::string(entry["display"]["name"].text()), .text = summaryLine(entry)};
  sheet.rows.push_back(row("summary", S("Summary"), [this, entry] { summaryOf(entry); }));
  // Carrying from the menu replaces what was held before and ends the selection mode.
  sheet.rows.push_back(row("carry", S("Carry"), [this, place] {
    selecting_ = false;
    held_ = {place};
  }));
  // These tools work on the warehouse's own entries by box and slot, so a creature still in a save
  // is not offered them. They capture the place and look the creature up again when pressed.
  if (place.side == Place::Store) {
    sheet.rows.push_back(row("marks", S("Marks and labels"), [this, place] { labelsForm(place); }));
    // Taking and giving exclude each other: a held item must be taken before another can be given.
    // Generation 1 is not offered giving.
    if (!entry["display"]["item"].text().empty())
      sheet.rows.push_back(row("take", S("Take its item"), [this, place] { finished(service_.takeHeld(place.ref())); }));
    else if (!(entry["generation"] == 1))
      sheet.rows.push_back(row("give", S("Give an item"), [this, place] { itemMenu(place, false); }));
    if (entry["generation"] == 3) sheet.rows.push_back(row("ball", S("Ball"), [this, place] { itemMenu(place, true); }));
    // Lists count from 1, so this asks whether there is at least one archived form.
    if (!entry["archives"][1].isNone()) sheet.rows.push_back(row("forms", S("Earlier forms"), [this, place] { earlierFormsMenu(place); }));
    sheet.rows.push_back(row("convert", S("Convert"), [this, place] { convertMenu(place); }));
  }
  context_.ui.open(std::move(sheet));
}

void BoxPage::labelsForm(const Place& place) {
  const core::Strings& S = context_.S;
  static constexpr std::string_view MARKS[] = {core::Strings::source("Circle"), core::Strings::source("Square"),
                                               core::Strings::source("Triangle"), core::Strings::source("Heart")};
  const Value entry = at(place);
  struct Form {
    int marks;
    std::string tags;
  };
  // Generation 3 keeps the marks in the creature's own data; for the others they stand in the
  // warehouse's entry.
  const Value own = entry["generation"] == 3 ? entry["dez"]["markings"] : entry["markings"];
  // The 15 keeps the four lowest bits, one for each mark: 5 is binary 0101 and switches on the
  // circle and the triangle. The form is shared, because the rows and the answer use it long after
  // this function has returned.
  auto form = std::make_shared<Form>(Form{own.whole() & 15, std::string(entry["tags"].text())});
  Sheet sheet{.name = "form", .title = S("Marks and labels"), .focus = "ok"};
  // Rebuilds the rows from the form, so a switch or a label that was just changed shows its new
  // state.
  sheet.refresh = [this, form](Sheet& open) {
    const core::Strings& S = context_.S;
    open.rows.clear();
    for (int i = 0; i < 4; ++i)
      open.rows.push_back({.id = "mark:" + std::to_string(i + 1),
                           .text = S(MARKS[i]),
                           .mark = Control::Mark::Switch,
                           .on = bool(form->marks >> i & 1),
                           .press = [form, i] { form->marks ^= 1 << i; }});
    open.rows.push_back({.id = "labels", .text = S("Labels"), .value = form->tags.empty() ? S("None") : form->tags, .press = [this, form] {
                           context_.ui.edit(context_.S("Labels"), form->tags, [form](const std::string& text) { form->tags = text; });
                         }});
  };
  // Until "Save" is pressed only the form has changed. Marks and labels are then written together
  // in one call, and "Cancel" simply lets the form go.
  sheet.answers = {{.id = "no", .text = S("Cancel"), .press = [] {}}, {.id = "ok", .text = S("Save"), .press = [this, place, form] {
                                                                         finished(service_.mark({place.ref()}, form->marks, form->tags));
                                                                       }}};
  context_.ui.open(std::move(sheet));
}

// --- menus of a box and a save

void BoxPage::boxMenu() {
  const core::Strings& S = context_.S;
  const std::string name(service_.state().get("boxes")[box_]["name"].text());
  Sheet sheet{.name = "menu", .title = name};
  // The name is noted when the menu opens and serves as the text to begin with; the box to rename
  // is the one open when the answer comes.
  sheet.rows.push_back(row("name", S("Name"), [this, name] {
    context_.ui.edit(context_.S("Name of this box"), name, [this](const std::string& text) { finished(service_.rename(box_, text)); });
  }));
  sheet.rows.push_back(row("theme", S("Theme"), [this] { themeMenu(); }));
  sheet.rows.push_back(row("sort", S("Sort"), [this] { sortMenu(); }));
  sheet.rows.push_back(row("search", S("Search"), [this] { search(); }));
  sheet.rows.push_back(row("go", S("Go to another box"), [this] {
    // The ids of these rows are the box numbers, so the list opens with the focus on the current
    // box.
    Sheet boxes{.name = "menu", .title = context_.S("Boxes"), .focus = std::to_string(box_)};
    for (int i = 1; i <= Store::BOXES; ++i) {
      const Value box = service_.state().get("boxes")[i];
      Control to = row(std::to_string(i), std::string(box["name"].text()), [this, i] { box_ = i; });
      // A box without a list of creatures counts as 0.
      to.value = std::to_string(box["mons"].isTable() ? box["mons"].table()->size() : 0);
      boxes.rows.push_back(std::move(to));
    }
    context_.ui.open(std::move(boxes));
  }));
  context_.ui.open(std::move(sheet));
}

void BoxPage::themeMenu() {
  const core::Strings& S = context_.S;
  const Value now = service_.state().get("boxes")[box_]["theme"];
  Sheet sheet{.name = "menu", .title = S("Theme")};
  for (std::string_view theme : box::StoreCheck::THEMES) {
    if (theme == "Showcase") continue;  // set by choosing a stage
    Control c = row(std::string(theme), S(theme), [this, theme] { finished(service_.theme(box_, {.theme = theme})); });
    c.mark = Control::Mark::Ring;
    // A box that has no theme yet is shown as having "Launcher", so one ring is set for it too.
    c.on = now == theme || (now.isNone() && theme == "Launcher");
    sheet.rows.push_back(std::move(c));
  }
  context_.ui.open(std::move(sheet));
}

void BoxPage::saveMenu() {
  Sheet sheet{.name = "menu", .title = context_.S("Saves"), .focus = std::to_string(source_ + 1)};
  // The jump is given as a distance, so that `stepSave` does the rest, such as letting go of the
  // creatures held from this save. From index 4 to 1 it is -3, which never reaches back a full
  // round.
  for (size_t i = 0; i < sources_.size(); ++i)
    sheet.rows.push_back(row(std::to_string(i + 1), sources_[i].label, [this, i] { stepSave(int(i) - int(source_)); }));
  context_.ui.open(std::move(sheet));
}

// --- the page's menu

void BoxPage::pageMenu() {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Storage box")};
  sheet.rows.push_back(row("search", S("Search"), [this] { search(); }));
  sheet.rows.push_back(row("tidy", S("Tidy up"), [this] {
    // The sorting page gets the save only if it could be read; otherwise it works without one.
    sorter_ = std::make_unique<BoxSorter>(context_, service_, save_ ? std::optional(source()) : std::nullopt);
  }));
  sheet.rows.push_back(row("teams", S("Teams"), [this] { teams(); }));
  sheet.rows.push_back(row("items", S("Items"), [this] { showsItems_ = true; }));
  sheet.rows.push_back(row("collection", S("Collection"), [this] { collection(); }));
  sheet.rows.push_back(row("stages", S("Stages"), [this] { stageMenu(); }));
  // Rows that need the open save appear only while one is read. Eggs and tickets also need
  // generation 3, and tickets the service's `events`.
  if (save_ && generation() == 3) sheet.rows.push_back(row("egg", S("Gift egg"), [this] { giftEgg(); }));
  if (save_ && generation() == 3 && service_.needs.events) sheet.rows.push_back(row("tickets", S("Tickets"), [this] { ticketMenu(); }));
  if (save_) sheet.rows.push_back(row("trainer", S("One trainer everywhere"), [this] { unifyTrainers(); }));
  sheet.rows.push_back(row("card", S("Card file"), [this] { cardMenu(); }));
  sheet.rows.push_back(row("sound", S("Sound"), [this] { soundMenu(); }));
  context_.ui.open(std::move(sheet));
}

void BoxPage::soundMenu() {
  Sheet sheet{.name = "form", .title = context_.S("Sound"), .focus = "ok"};
  sheet.refresh = [this](Sheet& open) {
    const core::Strings& S = context_.S;
    open.rows.clear();
    for (const auto& [key, text] : {std::pair("boxMusicVol", S("Music")), {"boxCryVol", S("Cries")}}) {
      // A missing setting counts as 7, the loudest, and a stored one outside 0 to 7 is brought
      // into range. The level is read anew at each refresh, so the next step starts from the
      // stored value.
      const int level = std::clamp(context_.options->get(key).whole(7), 0, 7);
      open.rows.push_back({.id = key,
                           .text = text,
                           .value = level ? std::to_string(level) : S("Off"),
                           .mark = Control::Mark::Choice,
                           .step = [this, key = key, level](int by) {
                             // Goes round through eight levels: from 0 by -1 comes (0 - 1 + 8) % 8
                             // = 7, and from 7 by 1 comes 0, shown as "Off".
                             context_.store(key, (level + by + 8) % 8);
                             // Applies the music's volume at once. After a change to the cries
                             // this just sets the same value again.
                             show_.music.setVolume(context_.options->get("boxMusicVol").number(7));
                           }});
    }
  };
  sheet.answers = {{.id = "ok", .text = context_.S("OK"), .press = [] {}}};
  context_.ui.open(std::move(sheet));
}

void BoxPage::stageMenu() {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Stages")};
  for (int slot = 1; slot <= Store::STAGES; ++slot) {
    const Value stage = service_.state().get("stages")[slot];
    // An empty slot can be opened as well, which is how a new stage begins. The editor is also
    // told which box is open at the time of the press.
    Control to = row("stage:" + std::to_string(slot), stage.isTable() ? std::string(stage["name"].text()) : S("An empty stage"),
                     [this, slot] { stage_ = std::make_unique<BoxStage>(context_, slot, box_); });
    to.value = stage.isTable() ? S(stage["music"].text()) : "";
    sheet.rows.push_back(std::move(to));
  }
  context_.ui.open(std::move(sheet));
}

void BoxPage::giftEgg() {
  const core::Strings& S = context_.S;
  const auto progress = service_.giftProgress(source());
  if (!progress) return context_.showError(progress.error());
  // `nextAward` counts from 1, so a number beyond the size means that no award is left: with three
  // awards, 4 ends here. This test has to come before the table is read below.
  if (size_t(progress->nextAward) > std::size(box::GiftEggs::AWARDS))
    return context_.ui.tell(S("Gift egg"), S("This player has them all."));
  const int wanted = box::GiftEggs::AWARDS[progress->nextAward - 1].threshold;
  // Not yet earned: the answer names the number wanted and the number reached, and nothing is
  // claimed.
  if (!progress->eligible)
    return context_.ui.tell(
        S("Gift egg"), S("The next one comes once this player has %d creatures of their own in the warehouse. Now there are %d.", wanted,
                         progress->current));
  // The egg is claimed only after the player agrees; "Later" leaves everything as it is.
  context_.ui.ask(S("Gift egg"), S("An egg is ready for %s.", source().label), S("Later"), S("Take it"),
                  [this] { finished(service_.claimEgg(source()), true); });
}

void BoxPage::unifyTrainers() {
  const core::Strings& S = context_.S;
  // Needs a save that has been read, since `save_` is used without a test; `pageMenu` offers this
  // row only then. Without a readable profile the save's label stands in for the name.
  const auto player = box::TrainerIdentity::profile(save_->record, generation());
  const std::string name = player ? player->name : source().label;
  context_.ui.ask(
      S("One trainer everywhere"),
      S("Every save, and every creature that belongs to one of them, gets the name and the ids of %s. Creatures of others stay as "
        "they are.",
        name),
      S("Cancel"), S("Go on"), [this] {
        // Saves of a cart are kept under its id and others under their version: a `cartId` of "x1"
        // gives "cart_x1".
        const std::string scope = source().cartId.empty() ? source().version : "cart_" + source().cartId;
        // Only sets the work up. `update` then advances it through `stepSync` once a frame, so the
        // page keeps drawing and the bar can move.
        sync_ = std::make_unique<box::TrainerIdSync>(service_.needs, scope, source().slotId);
        Sheet sheet{.name = "job", .title = context_.S("One trainer everywhere"), .rows = {{.id = "bar", .text = ""}}};
        // `sync_` may already be gone while the sheet is still open; the bar then counts as full.
        sheet.refresh = [this](Sheet& open) { open.rows[0].progress = sync_ ? sync_->progress() : 1; };
        // Going back destroys the running sync, so no further step is made.
        sheet.back = [this] { sync_ = nullptr; };
        context_.ui.open(std::move(sheet));
      });
}

void BoxPage::stepSync() {
  context_.ui.changed();
  if (!sync_->step()) return;
  // Taken out of the member first, so the next frame does not step a finished sync, while its
  // error and report stay readable to the end of this function.
  const auto done = std::move(sync_);
  const core::Strings& S = context_.S;
  context_.ui.close();
  if (!done->error.empty()) return context_.ui.tell(S("Nothing was changed"), done->error);
  const box::SyncReport& report = done->report;
  // Either count is enough for the first text, as creatures can have changed without any save
  // having been written.
  std::string text = done->written || report.mons
                         ? S("All have one trainer now. Saves changed: %d. Creatures changed: %d.", done->written, report.mons)
                         : S("All had one trainer already.");
  if (report.unknown) text += " " + S("Creatures whose trainer is unknown: %d.", report.unknown);
  context_.ui.tell(S("One trainer everywhere"), text);
  (void)service_.open();
  // The warehouse was opened again just before, and now the open save is read again too, so that
  // neither side goes on showing the old trainers.
  readSave();
  context_.reload();
}

void BoxPage::teams() {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Teams"), .text = S("Select one to six in the warehouse, then name them as a team.")};
  // Marked creatures come before carried ones. Places in a save are then dropped, because a team
  // refers to places in the warehouse; if none remain, no new team is offered.
  Places team = marked_.empty() ? held_ : marked_;
  std::erase_if(team, [](const Place& place) { return place.side != Place::Store; });
  if (!team.empty())
    sheet.rows.push_back(row("new", S("New team of %d", team.size()), [this, team] {
      // The list is captured by value, so the team is the one chosen when the menu opened,
      // whatever is marked or held by the time the name is entered.
      context_.ui.edit(context_.S("Name of the team"), "", [this, team](const std::string& name) {
        std::vector<box::BoxRef> refs;
        for (const Place& place : team) refs.push_back(place.ref());
        held_.clear();
        finished(service_.preset(name, refs));
      });
    }));
  if (const Table* presets = service_.state().get("presets").table())
    for (const auto& [key, preset] : *presets)
      sheet.rows.push_back(row("team:" + toText(key), std::string(preset["name"].text()), [this, team = key.whole()] { teamMenu(team); }));
  context_.ui.open(std::move(sheet));
}

void BoxPage::teamMenu(int team) {
  const core::Strings& S = context_.S;
  const Value preset = service_.state().get("presets")[team];
  std::string members;
  // The ids count from 1 and end at the first gap. Members are looked up by id and not by place,
  // so one that was moved to another box is still found; one no longer in the warehouse is listed
  // as away.
  for (int i = 1; !preset["ids"][i].isNone(); ++i) {
    const auto member = Store::find(service_.state(), preset["ids"][i]);
    members += (i > 1 ? ", " : "") + (member ? std::string(member->entry["display"]["name"].text()) : S("one who is away"));
  }
  Sheet sheet{.name = "menu", .title = std::string(preset["name"].text()), .text = members};
  // Without a save that could be read there is no party to send the team to, and the menu only
  // lists the members.
  if (save_)
    sheet.rows.push_back(
        row("go", S("Into the party of %s", source().label), [this, team] { finished(service_.deployPreset(source(), team), true); }));
  context_.ui.open(std::move(sheet));
}

}  // namespace launcher
