// The storage box: conversion previews, items, search, sorting, event tickets and memory cards.
#include <algorithm>

#include "box/collection.hpp"
#include "box/gift_events.hpp"
#include "box/memory_card_file.hpp"
#include "host/files.hpp"
#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

using box::Items;
using box::Store;

// --- converting creatures to another generation

void BoxPage::notesOf(Sheet& sheet, const box::Migration::Preview& preview) {
  using Tone = box::ConversionNotes::Tone;
  // A single creature that can be converted gets no row of its own, because the question's title
  // names it already. With several creatures, or after a refusal, a row with the name comes first,
  // so that the facts below it can be told apart.
  for (const box::Migration::Row& row : preview.rows) {
    if (preview.rows.size() > 1 || !row.converted) {
      // The running number of rows makes the id unique across all creatures of the preview; two
      // creatures may well have the same fact.
      const std::string id = "who:" + std::to_string(sheet.rows.size());
      sheet.rows.push_back({.id = id, .text = row.name, .note = row.refusal, .failed = !row.converted});
    }
    for (const auto& fact : row.notes.facts) {
      // A lost fact shows its value as the note and is marked as failed. The others show it at the
      // value's place, and kept ones are dimmed as well.
      const bool lost = fact.tone == Tone::Lost;
      sheet.rows.push_back({.id = "fact:" + std::to_string(sheet.rows.size()),
                            .text = fact.label,
                            .note = lost ? fact.value : "",
                            .value = lost ? "" : fact.value,
                            .dim = fact.tone == Tone::Kept,
                            .failed = lost});
      // `back()` is the fact's row from just above, so this has to follow the `push_back`. The
      // experience is copied, since the preview may be gone when the player presses the row.
      if (row.notes.natureExp && fact.label == "Nature")
        sheet.rows.back().press = [this, experience = *row.notes.natureExp] { natures(experience); };
    }
  }
}

// Lists the natures that the creature would get with a little more experience before its conversion.
void BoxPage::natures(int experience) {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Nature"), .text = S("It depends on how much experience the creature has when it leaves.")};
  // `add` is the extra experience for a nature: 0 is shown as "Now", 120 as "+120". The rows have
  // no action and only inform.
  for (const auto& [nature, add] : box::Migration::natureSteps(experience))
    sheet.rows.push_back({.id = std::string(nature), .text = S(nature), .value = add ? "+" + std::to_string(add) : S("Now")});
  context_.ui.open(std::move(sheet));
}

// Asks only about creatures that must be converted; `then` receives the preview that the player has accepted.
void BoxPage::confirmConversion(const std::vector<box::BoxRef>& refs, const std::string& edition, const box::Migration::Moves& moves,
                                std::function<void(const box::Migration::Preview& agreed)> then) {
  // Nothing is converted here: the method only asks, and the work is left to `then`. `edition`
  // must be an id that `GameVersion::find` knows, because its label is read without a check.
  const core::Strings& S = context_.S;
  const auto preview = service_.previewMigration(refs, edition, moves);
  if (!preview) return context_.showError(preview.error());
  // With one reference the name comes from the first row of the preview, otherwise the title gives
  // the number of creatures.
  const std::string who = refs.size() == 1 ? preview->rows[0].name : S("%d creatures", refs.size());
  // The focus starts on "no", so that a hasty press cancels.
  Sheet sheet{.name = "question", .title = S("%s goes to %s", who, core::GameVersion::find(edition)->label), .focus = "no"};
  notesOf(sheet, *preview);
  sheet.answers.push_back({.id = "no", .text = S("Cancel"), .press = [] {}});
  // There are three outcomes. If the preview is allowed, "Take it along" hands it to `then`. If it
  // isn't, but other moves are recommended, the same question is asked again with them. Otherwise
  // only Cancel is left. The test for empty `moves` ends this after one round: the second call
  // brings moves along and so can't offer them again.
  const auto recommended = box::Migration::recommended(*preview, show_.catalog);
  if (preview->allowed)
    sheet.answers.push_back({.id = "yes", .text = S("Take it along"), .press = [then, preview = *preview] { then(preview); }});
  else if (!recommended.empty() && moves.empty())
    sheet.answers.push_back(
        {.id = "moves", .text = S("Use recommended moves"), .press = [=, this] { confirmConversion(refs, edition, recommended, then); }});
  context_.ui.open(std::move(sheet));
}

// Offers the editions into which the creature at `place` can be converted. A press leads through
// `confirmConversion`, and only the preview accepted there reaches `migrate`.
void BoxPage::convertMenu(const Place& place) {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Convert for")};
  for (const core::Edition& edition : core::GameVersion::editions()) {
    // An edition of the creature's own generation needs no conversion, and one whose catalog isn't
    // ready can't be a target.
    if (at(place)["generation"] == edition.generation || !show_.catalog.get(edition.id).ready) continue;
    sheet.rows.push_back(
        {.id = std::string(edition.id), .text = std::string(edition.label), .press = [this, place, id = std::string(edition.id)] {
           // The empty moves mark the first round, in which `confirmConversion` may still offer
           // recommended ones.
           confirmConversion({place.ref()}, id, {}, [this](const box::Migration::Preview& agreed) { finished(service_.migrate(agreed)); });
         }});
  }
  if (sheet.rows.empty()) sheet.text = S("No game of another generation is here.");
  context_.ui.open(std::move(sheet));
}

// Lists the archived forms of the creature at `place`; a press restores the chosen one.
void BoxPage::earlierFormsMenu(const Place& place) {
  const core::Strings& S = context_.S;
  Sheet sheet{
      .name = "menu", .title = S("Earlier forms"), .text = S("It turns back into what it was then. Its present form is kept as well.")};
  const Value forms = at(place)["archives"];
  // The list counts from 1 and ends at the first missing entry. The same `i` goes to
  // `restoreOriginal`, so no entry may be skipped or renumbered here.
  for (int i = 1; !forms[i].isNone(); ++i)
    sheet.rows.push_back({.id = std::to_string(i),
                          .text = std::string(forms[i]["display"]["name"].text()),
                          .note = summaryLine(forms[i]),
                          .press = [this, place, i] { finished(service_.restoreOriginal(place.ref(), i)); }});
  context_.ui.open(std::move(sheet));
}

// --- items

void BoxPage::itemMenu(const Place& place, bool ball) {
  // `ball` selects the list, the texts and the action together: balls are swapped with `swapBall`,
  // other items are handed over with `give`. A row from one list must not reach the other call.
  const core::Strings& S = context_.S;
  // The creature's generation decides which family of items from the locker is listed for it. The
  // list of balls doesn't depend on it.
  const std::string_view family = Items::family(at(place)["generation"].whole());
  Sheet sheet{.name = "menu", .title = ball ? S("Ball") : S("Give an item")};
  for (const Items::LockerRow& row : ball ? Items::balls(service_.state()) : Items::locker(service_.state(), family))
    sheet.rows.push_back({.id = row.key, .text = row.name, .value = std::to_string(row.count), .press = [this, place, ball, key = row.key] {
                            finished(ball ? service_.swapBall(place.ref(), key) : service_.give(place.ref(), key));
                          }});
  if (sheet.rows.empty()) sheet.text = ball ? S("No balls lie in the locker.") : S("The locker is empty. Put something in from a bag.");
  context_.ui.open(std::move(sheet));
}

// Builds the page with the bag of the open save on the left and the locker on the right. In both
// columns a press moves one item to the other side, and the second action asks for a number first.
void BoxPage::itemsPage(View& view) {
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  Rect area = l.body();
  if (l.wide()) {
    area.y = 76;
    area.h += 44;
  }
  // `top` is the height of the strip with the button and the save's name. It is taken off the area
  // below, before the columns are laid out.
  const float row = l.small() ? 28 : 42, top = l.small() ? 30 : 46;
  view.controls.push_back(
      {.id = "back", .text = S("Back"), .box = {area.x, area.y, 110, top - 6}, .style = Control::Style::Button, .press = [this] {
         back();
       }});
  if (hasSave())
    view.labels.push_back(
        {context_.paint.cut(source().label, l.smallType(true), area.w - 130), area.x + 122, area.y + top * 0.55f, l.smallType(true), TEXT});
  area.y += top;
  area.h -= top;
  // The columns share the width with a gap of 16 between them: an area 400 wide gives two columns
  // of 192, and the second starts 208 from the left edge.
  const float half = (area.w - 16) / 2;
  // Asks for a number and passes it to `move`, cut down to what is there. With 12 in stock, "50"
  // moves 12. Text that isn't a number becomes 0 in `atoi`, so it moves nothing, and neither does
  // a negative number.
  auto amount = [this](const std::string& name, int most, std::function<void(int)> move) {
    context_.ui.edit(context_.S("How many: %s", name), std::to_string(most), [=](const std::string& typed) {
      const int count = std::atoi(typed.c_str());
      if (count > 0) move(std::min(count, most));
    });
  };
  {
    Column bag(view, l, context_.paint, "box:bag", {area.x, area.y, half, area.h}, context_.ui.scrolled("box:bag"));
    bag.heading(S("Bag"));
    // Without a save the list is simply empty, so the loop below needs no check of its own. The
    // paragraph then tells an empty bag from a missing save.
    const auto items = save_ ? Items::bag(show_.catalog.get(source().version), save_->record) : std::vector<Items::BagRow>();
    if (items.empty()) bag.paragraph(save_ ? S("Nothing is in it.") : S("Choose a save first."));
    for (const Items::BagRow& item : items) {
      // The id is copied into the action, because `items` lives only while the page is being
      // built. `press` and `more` share this function, so both ways end in the same service call.
      auto move = [this, id = item.id](int count) { finished(service_.depositItem(source(), id, count), true); };
      bag.row({.id = "bag:" + toText(item.id),
               .text = item.name,
               .value = std::to_string(item.count),
               .press = [move] { move(1); },
               .more = [=] { amount(item.name, item.count, move); }},
              row);
    }
  }
  Column locker(view, l, context_.paint, "box:locker", {area.x + half + 16, area.y, half, area.h}, context_.ui.scrolled("box:locker"));
  locker.heading(S("Locker"));
  // Only items of the family that fits the page's present generation are listed, so the locker may
  // hold more than is seen here.
  const auto items = Items::locker(service_.state(), Items::family(generation()));
  if (items.empty()) locker.paragraph(S("Press something in the bag to put it here."));
  for (const Items::LockerRow& item : items) {
    auto move = [this, key = item.key](int count) { finished(service_.withdrawItem(source(), key, count), true); };
    locker.row({.id = "locker:" + item.key,
                .text = item.name,
                .value = std::to_string(item.count),
                .press = [move] { move(1); },
                .more = [=] { amount(item.name, item.count, move); }},
               row);
  }
  view.focus = "back";
}

// --- search

void BoxPage::search() {
  // The last query is offered again as the starting text, so a search can be refined step by step.
  context_.ui.edit(context_.S("Search"), query_, [this](const std::string& query) {
    query_ = query;
    static constexpr size_t MOST = 200;
    const auto found = box::Search::find(service_.state(), query);
    Sheet sheet{.name = "menu", .title = context_.S("%d found", found.size())};
    for (const Store::Found& row : found) {
      // The title gives the full number while the rows stop at `MOST`: with 350 hits it says 350
      // and 200 are listed.
      if (sheet.rows.size() == MOST) break;
      const std::string box(service_.state().get("boxes")[row.place.box]["name"].text());
      sheet.rows.push_back({.id = std::to_string(sheet.rows.size() + 1),
                            .text = std::string(row.entry["display"]["name"].text()),
                            .note = summaryLine(row.entry),
                            .value = box,
                            .press = [this, place = row.place] {
                              // A press leads to the creature: its box is opened, the page turns
                              // from the save to the warehouse, and the focus goes to its slot.
                              // The place is copied, since `found` is gone by then.
                              box_ = place.box;
                              saveSide_ = false;
                              context_.ui.setFocus("place:" + std::to_string(place.slot));
                            }});
    }
    if (found.empty()) sheet.text = context_.S("Try a name, a type, level>=50, shiny or mark:heart.");
    context_.ui.open(std::move(sheet));
  });
}

void BoxPage::sortMenu() {
  Sheet sheet{.name = "menu", .title = context_.S("Sort this box by")};
  static constexpr std::string_view TIDY_ONLY[] = {"type", "shiny", "egg"};  // can only sort the whole warehouse
  // Offers each sorting except those in `TIDY_ONLY`. A new entry in `SORTS` therefore appears here
  // by itself, unless its key is added to that list.
  for (const auto& word : box::OrganizerConfig::SORTS)
    if (std::ranges::find(TIDY_ONLY, word.key) == std::end(TIDY_ONLY))
      sheet.rows.push_back({.id = std::string(word.key), .text = context_.S(word.label), .press = [this, key = word.key] {
                              finished(service_.arrange(box_, key));
                            }});
  context_.ui.open(std::move(sheet));
}

// In the words of the newest imported edition that has it.
static std::string speciesName(box::Catalog& catalog, int national) {
  const auto editions = core::GameVersion::editions();
  // Counts down from the last edition. The test comes before the decrement, so the unsigned `i`
  // takes the values 5 to 0 for six editions and the loop ends without using a wrapped index.
  for (size_t i = editions.size(); i-- > 0;) {
    const box::CatalogData& data = catalog.get(editions[i].id);
    // An edition that isn't ready gives an empty value and is passed over like one that doesn't
    // know the species.
    const Value species = data.ready ? data.speciesOf(national) : Value();
    // Generation 3 takes its labels from `names`, the others from `kivvet`.
    if (!species.isNone()) return box::CatalogData::label(data.generation == 3 ? *data.names : *data.kivvet, species);
  }
  return "?";
}

// Shows the figures of the warehouse, and those of the open save if there is one. Without a save
// `data` is null and the record is empty.
void BoxPage::collection() {
  const core::Strings& S = context_.S;
  const box::CatalogData* data = save_ ? &show_.catalog.get(source().version) : nullptr;
  const auto is = box::Collection::dashboard(service_.state(), save_ ? Value(save_->record) : Value(), data);
  Sheet sheet{.name = "menu", .title = S("Collection")};
  auto row = [&](const std::string& text, int count) {
    sheet.rows.push_back({.id = "row:" + std::to_string(sheet.rows.size() + 1), .text = text, .value = std::to_string(count)});
  };
  row(S("In the warehouse"), is.total);
  row(S("Species here"), int(is.held.size()));
  if (save_) row(S("Caught by %s", source().label), is.caught);
  row(S("Shiny"), is.shiny);
  row(S("Eggs"), is.eggs);
  if (!is.forms.empty()) row(S("Letters"), int(is.forms.size()));
  // `species`: number in the national list, and count.
  auto listed = [&](const std::string& text, std::vector<std::pair<int, int>> species) {
    // The row shows the number of species, not of creatures. If 25 is held three times and 4 once,
    // "More than once" shows 1, and the list behind it shows 3 beside number 25.
    row(text, int(species.size()));
    if (species.empty()) return;
    // `row` has just added the last row, which gets its action here. An empty list returns earlier
    // and can't be opened.
    sheet.rows.back().press = [this, text, species = std::move(species)] {
      Sheet which{.name = "menu", .title = text};
      for (const auto& [national, count] : species)
        which.rows.push_back({.id = std::to_string(national),
                              .text = std::to_string(national) + "  " + speciesName(show_.catalog, national),
                              .value = count ? std::to_string(count) : ""});
      context_.ui.open(std::move(which));
    };
  };
  std::vector<std::pair<int, int>> several, missing;
  std::ranges::copy_if(is.held, std::back_inserter(several), [](const auto& held) { return held.second > 1; });
  // The count 0 stands for "no number to show": the list leaves the value blank.
  for (int national : is.missing) missing.emplace_back(national, 0);
  listed(S("More than once"), several);
  listed(S("Still missing"), missing);
  for (const auto& [game, count] : is.byGame) {
    // A game that isn't among the editions appears under its stored id.
    const core::Edition* edition = core::GameVersion::find(game);
    row(S("From %s", edition ? edition->label : game), count);
  }
  context_.ui.open(std::move(sheet));
}

// --- event tickets

void BoxPage::ticketMenu() {
  // A save must be open here, because its record is read without a check.
  const core::Strings& S = context_.S;
  box::GiftEvents& events = *service_.needs.events;
  Sheet sheet{.name = "menu", .title = S("Tickets"), .text = S("They reach this save the way they did back then.")};
  for (const auto& event : events.list(source().version)) {
    const auto status = events.status(save_->record, source().version, event.id);
    // "Ticket pending" sets both flags, "Available" only `open`. Any other status, and an error
    // too, leaves the row disabled. `waits` is passed on to the service, which is how it learns
    // which of the two cases was pressed.
    const bool waits = status && *status == "Ticket pending", open = waits || (status && *status == "Available");
    sheet.rows.push_back({.id = std::string(event.id),
                          .text = event.name,
                          .note = status ? event.route + " · " + S(*status) : status.error(),
                          .enabled = open,
                          .failed = !status,
                          .press = [this, id = std::string(event.id), waits] { finished(service_.event(source(), id, waits), true); }});
  }
  context_.ui.open(std::move(sheet));
}

// --- memory cards

void BoxPage::readCard(const std::string& path) {
  // If the file can't be examined, it is read all the same, so that the player sees the error from
  // reading. A file that is too big is not loaded: empty bytes go to `importCard` in its place.
  const auto info = host::NativeFiles::info(path);
  const bool card =
      !info || info->size <= int64_t(box::MemoryCardFile::SIZE + box::MemoryCardFile::HEADER);  // other sizes need not be read
  const auto bytes = card ? host::NativeFiles::read(path) : Result<std::string>("");
  if (!bytes) return context_.showError(bytes.error());
  const auto notice = service_.importCard(*bytes);
  // An import can succeed and still have something to say. The result is handled first, and then a
  // notice that isn't empty is shown.
  finished(notice ? Result<>() : fail(notice.error()));
  if (notice && !notice->empty()) context_.showError(*notice);
}

// Offers to read a card file and to write one. Reading is enabled only if the warehouse is empty
// at the moment the menu opens.
void BoxPage::cardMenu() {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Card file"), .text = S("A companion game keeps its boxes on a memory card.")};
  sheet.rows = {{.id = "import",
                 .text = S("Fill the warehouse from a card…"),
                 .note = empty() ? "" : S("Only while it is empty"),
                 .enabled = empty(),
                 .press =
                     [this] {
                       static const FileKind CARDS{"Card file", {"gci", "sav"}};
                       context_.pick(context_.S("Choose a card file"), CARDS, [this](const std::string& path) { readCard(path); });
                     }},
                {.id = "export", .text = S("Write a card file"), .press = [this] {
                   const auto path = service_.exportCard();
                   if (!path) return context_.showError(path.error());
                   // Shows the path on the player's own system where there is one, otherwise the
                   // path that the export returned.
                   const std::string host = context_.services.core.persistence.hostPath(*path);
                   context_.ui.tell(context_.S("Card file"), host.empty() ? *path : host);
                 }}};
  context_.ui.open(std::move(sheet));
}

}  // namespace launcher
