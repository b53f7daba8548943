// The save editor's input fields, and its pages with long lists: bag, dex and flags.
#include <charconv>
#include <set>

#include "creatures/bag.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/items/bag.hpp"
#include "import/importer.hpp"
#include "launcher/save_editor.hpp"

namespace launcher {

// --- fields

void SaveEditor::number(Column& column, const std::string& id, const std::string& text, int value, int low, int high,
                        std::function<void(int)> set) {
  // Typed and stepped values both pass through here, so set() receives a number within the limits,
  // and edited() follows each change.
  auto put = [this, low, high, set = std::move(set)](int now) {
    set(std::clamp(now, low, high));
    edited();
  };
  column.row({.id = id,
              .text = text,
              .value = std::to_string(value),
              .mark = Control::Mark::Choice,
              .press =
                  [this, text, value, put] {
                    // The whole text must be a number that fits an int. "12a" or an empty entry
                    // changes nothing, while 500 in a field that ends at 255 is taken and clamped
                    // to 255.
                    ui.edit(text, std::to_string(value), [put](const std::string& typed) {
                      int now = 0;
                      const auto [end, error] = std::from_chars(typed.data(), typed.data() + typed.size(), now);
                      if (error == std::errc() && end == typed.data() + typed.size()) put(now);
                    });
                  },
              .step = [value, put](int by) { put(value + by); }},
             rowHeight());
}

// The dots stand in for an empty value on the row, but editing starts from the real text. Checking
// the entry and calling edited() are left to set().
void SaveEditor::word(Column& column, const std::string& id, const std::string& text, const std::string& value,
                      std::function<void(const std::string&)> set) {
  column.row(
      {.id = id, .text = text, .value = value.empty() ? "…" : value, .press = [this, text, value, set] { ui.edit(text, value, set); }},
      rowHeight());
}

void SaveEditor::flag(Column& column, const std::string& id, const std::string& text, bool on, std::function<void(bool)> set) {
  // The new state is the opposite of the one the row was built with; the stored value is not read
  // again when it is pressed.
  column.row({.id = id, .text = text, .mark = Control::Mark::Switch, .on = on, .press = [set = std::move(set), on] { set(!on); }},
             rowHeight());
}

static std::string lower(std::string text) {
  // This changes the 26 plain Latin letters and nothing else: "A" is 65 and becomes 97. The bytes
  // of accented letters in UTF-8 pass through, so those still have to match in case.
  for (char& c : text) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return text;
}

void SaveEditor::choose(const std::string& title, const Options& options, const Value& now, std::function<void(const Value&)> set) {
  Sheet sheet{.name = "menu", .title = title};
  // Only a long list gets the search row. A search opens this same sheet again with what it found,
  // so a result of more than 20 entries can be narrowed once more. The callbacks hold copies of
  // the options, because they run after this method has returned.
  if (options.size() > 20)
    sheet.rows.push_back({.id = "search", .text = S("Search…"), .press = [=, this] {
                            ui.edit(title, "", [=, this](const std::string& part) {
                              Options found;
                              for (const auto& option : options)
                                if (lower(option.second).find(lower(part)) != std::string::npos) found.push_back(option);
                              if (found.empty()) return ui.tell(title, S("Nothing has that name."));
                              choose(title, found, now, set);
                            });
                          }});
  for (const auto& [value, name] : options) {
    Control row{.id = toText(value), .text = name, .press = [set, value = value] { set(value); }};
    row.mark = Control::Mark::Ring;
    row.on = value == now;
    sheet.rows.push_back(std::move(row));
  }
  ui.open(std::move(sheet));
}

void SaveEditor::pick(Column& column, const std::string& id, const std::string& text, const Value& now, const Options& options,
                      std::function<void(const Value&)> set) {
  // A stored value may be missing from the options. It is then shown as its own text, so that the
  // player sees what the save holds, and an empty value is shown as none.
  const auto chosen = std::ranges::find_if(options, [&](const auto& option) { return option.first == now; });
  const std::string shown = chosen != options.end() ? chosen->second : now.isNone() ? S("None") : toText(now);
  column.row({.id = id, .text = text, .value = shown, .press = [=, this] { choose(text, options, now, set); }}, rowHeight());
}

// --- long lists can be searched

void SaveEditor::searchRow(Column& column) {
  // The text is kept in search_, which the dex and the flags share.
  word(column, "search", S("Search"), search_, [this](const std::string& text) { search_ = text; });
}

bool SaveEditor::matchesSearch(const std::string& name) const {
  return search_.empty() || lower(name).find(lower(search_)) != std::string::npos;
}

// --- bag

void SaveEditor::setItem(const Value& item, int count) {
  // Generation 3 sets an amount directly, while the older bags can only add or remove, so there
  // the difference is worked out first.
  if (edition_.generation == 3) {
    gen3::ItemsData items(gen3::Profile::of(edition_.id));
    items.installPack(table({{"items", data_.items}}));
    // A record without a bag gets an empty one before the item is set.
    Ref<Table> bag = record_->get("bag").table();
    if (!bag) {
      bag = gen3::Bag::make();
      record_->set("bag", bag);
    }
    // Bag::set() answers with the amount the bag really holds afterwards. It may be less than what
    // was asked for, and the player is then told the true number.
    const int now = gen3::Bag::set(items, *bag, item, count);
    if (now != count) ui.tell(S("Bag"), S("The bag holds %d of them.", now));
    return;
  }
  const Value data = table({{"items", data_.items}});
  const Table* inventory = record_->get("inventory").table();
  // With 5 held, asking for 8 adds 3, asking for 2 removes 3, and asking for 5 touches nothing and
  // counts as done. An item that is not held counts as 0.
  const int more = count - (inventory ? inventory->get(item).whole() : 0);
  const bool done =
      more > 0 ? creatures::Bag::add(*record_, item.text(), more, data) : more == 0 || creatures::Bag::remove(*record_, item.text(), -more);
  if (!done) ui.tell(S("Bag"), S("There is no room for that."));
}

void SaveEditor::bagPage(Column& column) {
  std::vector<std::pair<Value, int>> held;
  if (edition_.generation == 3) {
    for (std::string_view pocket : gen3::Bag::POCKETS)
      for (int i = 1; record_->get("bag")["pockets"][pocket][i].isTable(); ++i) {
        // Slots of the same item are added up into one row, so 99 and 20 appear as 119. setItem()
        // takes that total and not the amount of one slot.
        const Value slot = record_->get("bag")["pockets"][pocket][i];
        const auto other = std::ranges::find(held, slot["id"], &std::pair<Value, int>::first);  // it may fill several slots
        if (other == held.end())
          held.emplace_back(slot["id"], slot["qty"].whole());
        else
          other->second += slot["qty"].whole();
      }
  } else if (const Table* inventory = record_->get("inventory").table()) {
    // Badges lie in the same table as the items and are left out by their id. An entry that is not
    // a number counts as 1 if it is true and as 0 otherwise.
    for (const auto& [id, count] : *inventory)
      if (id.text().find("BADGE") == std::string_view::npos) held.emplace_back(id, count.whole(count.truthy()));
    // The table is ordered by label for display. Generation 3 skips this and keeps the order of
    // its pockets and slots.
    std::ranges::stable_sort(held, {}, [&](const auto& one) { return box::CatalogData::label(*data_.items, one.first); });
  }
  column.row({.id = "add",
              .text = S("Add an item…"),
              .press = [this] { choose(S("Item"), items(), {}, [this](const Value& item) { setItem(item, 1); }); }},
             rowHeight());
  // The upper limit is that of the input row. Whether the bag has room for the amount is decided
  // in setItem().
  for (const auto& [id, count] : held)
    number(column, "item:" + toText(id), box::CatalogData::label(*data_.items, id), count, 0, edition_.generation == 3 ? 999 : 99,
           [this, id = id](int now) { setItem(id, now); });
}

// --- dex

int SaveEditor::seen(const Value& species) const {
  // The result is 2 for caught, 1 for seen and 0 for neither, which is also the index into STATES
  // in dexPage(). Caught is tested first, because a caught species is normally marked as seen too.
  // A missing set counts as unmarked.
  const bool third = edition_.generation == 3;
  const Value dex = record_->get(third ? "dex" : "kivdex"), key = species;
  const Value caught = dex[edition_.generation == 1 ? "owned" : "caught"];
  auto marked = [&](const Value& set) { return set.isTable() && set.table()->get(key).truthy(); };
  return marked(caught) ? 2 : marked(dex["seen"]) ? 1 : 0;
}

void SaveEditor::setSeen(const Value& species, int state) {
  const bool third = edition_.generation == 3;
  Table& dex = record_->child(third ? "dex" : "kivdex");
  auto mark = [&](const char* set, bool on) { dex.child(set).set(species, on ? Value(true) : Value()); };
  mark("seen", state > 0);
  // Generation 1 writes "owned", generation 2 "caught", and generation 3 both. seen() reads
  // "owned" for generation 1 and "caught" for the others, so the two methods must be changed
  // together. An unmarked species is removed from the set, not stored as false.
  if (edition_.generation != 2) mark("owned", state > 1);
  if (edition_.generation != 1) mark("caught", state > 1);
}

void SaveEditor::dexPage(Column& column) {
  column.row({.id = "held",
              .text = S("All that you hold"),
              .press =
                  [this] {
                    // The candidates cover the party and the boxes, so a single press registers
                    // both.
                    for (const auto& row : box::SavedCreatures::candidates(record_, edition_.generation))
                      box::SavedCreatures::registerReceived(*record_, edition_.generation, row.dez);
                  }},
             rowHeight());
  searchRow(column);
  static constexpr std::string_view STATES[] = {"—", core::Strings::source("Seen"), core::Strings::source("Caught")};
  for (const auto& [species, name] : this->species()) {
    if (!matchesSearch(name)) continue;
    // The states go round in a circle. Adding 3 keeps a step back from going negative: from 0 it
    // gives (0 - 1 + 3) % 3 = 2, from unseen straight to caught.
    const int now = seen(species);
    column.row({.id = "species:" + toText(species),
                .text = name,
                .value = S(STATES[now]),
                .mark = Control::Mark::Choice,
                .step = [this, species = species, now](int by) { setSeen(species, (now + by + 3) % 3); }},
               rowHeight());
  }
}

// --- flags

static std::vector<std::string> ofThisProgram() {
  std::vector<std::string> names;
// Each ID(name) in the included list becomes a line that appends the name as text. The macro is
// removed again right after, so that it cannot touch the code below.
#define ID(name) names.push_back(#name)
#include "core/ids/gen1_flags.inc"
#undef ID
  return names;
}

// Flags named by the edition's scripts and objects, and by this program's own scripts.
const std::vector<std::string>& SaveEditor::flagNames() {
  // The files are read and searched once, and later calls get the kept list. An empty list does
  // not count as kept, so in that case the search runs again.
  if (!flagNames_.empty()) return flagNames_;
  // The same flag can be named in several files. The set drops the repeats and puts the names in
  // alphabetical order.
  std::set<std::string> names;
  if (edition_.generation == 1)
    for (std::string& name : ofThisProgram()) names.insert(std::move(name));
  for (const char* file : {"maps", "field", "items", "trainer_headers", "scripts", "std_scripts", "events", "initial_events"}) {
    static constexpr std::string_view START = "\"EVENT_";
    const auto text = services.importer.cache().readAt(edition_.cachePrefix() + "data/generated/" + file + ".tdat");
    // START includes the opening quote, so the name begins at at + 1 and keeps its "EVENT_". With
    // the quote at 10, "EVENT_A" closes at 18 and substr(11, 7) takes the name. A file that cannot
    // be read gives npos at once and is passed over.
    for (size_t at = text ? text->find(START) : text->npos, end; at != std::string::npos; at = text->find(START, end)) {
      // A name without a closing quote ends with the text. The next find() then starts at the very
      // end and stops the loop.
      end = std::min(text->find('"', at + 1), text->size());
      names.insert(text->substr(at + 1, end - at - 1));
    }
  }
  flagNames_.assign(names.begin(), names.end());
  return flagNames_;
}

void SaveEditor::flagsPage(Column& column) {
  const char* field = edition_.generation == 2 ? "events" : "flags";
  const Table* flags = record_->get(field).table();
  if (edition_.generation == 2 && !flags) return column.paragraph(S("Nothing has happened yet."));  // set at the first start
  searchRow(column);
  // The first part is the key in the save and the second the name shown. Generation 3 stores its
  // flags by number, the older games by name.
  std::vector<std::pair<Value, std::string>> rows;
  if (edition_.generation == 3) {
    const auto cache = services.importer.cacheInfo(std::string(edition_.id));
    const bool practice = cache && cache->revision.starts_with("Practice");  // practice editions have numbers of their own
    const gen3::Constants constants(&services.importer.manifests(), practice);
    if (const gen3::ConstantTable* known = constants.of(edition_.id).raw("flags"))
      for (const auto& flag : known->entries())
        if (flag.counted) rows.emplace_back(double(flag.id), flag.name);
  } else {
    for (const std::string& name : flagNames()) rows.emplace_back(std::string_view(name), name);
  }
  static constexpr size_t MOST = 200;  // rows shown at once
  // Only rows that match the search are counted, so a narrower search brings up flags that were
  // cut off before. The 201st match ends the page with a message.
  size_t shown = 0;
  for (const auto& [key, name] : rows) {
    if (!matchesSearch(name)) continue;
    if (++shown > MOST) return column.paragraph(S("There are more: search for one."));
    const bool text = flags && !flags->get(Value(toText(key))).isNone();  // the key may be 3 or "3"
    // The change goes to the form of the key that is already in use. If flag 3 is stored under
    // "3", writing it under the number would leave two entries for one flag.
    const Value under = text ? Value(toText(key)) : key;
    flag(column, "flag:" + name, name, flags && flags->get(under).truthy(),
         [this, field, under](bool on) { record_->child(field).set(under, on ? Value(true) : Value()); });
  }
}

}  // namespace launcher
