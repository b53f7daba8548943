/*
 * Shows the menu for a sorting job and runs that job through the box service. The constructor
 * fills one configuration table, build() turns it into rows, and the callbacks of those rows write
 * back into the same table. Callbacks hold values read while building, so a step counts from what
 * the row showed. preview() hands the service a copy made by asked(), lists the outcome in a
 * sheet, and applies it after a yes. A successful run sets both flags, `closed` and `moved`; going
 * back sets just `closed`.
 */
#include "launcher/box_sorter.hpp"

#include "launcher/launcher_context.hpp"

namespace launcher {

using Config = box::OrganizerConfig;

// Starts in the warehouse with one order for everything: the table has no "box" entry, which
// build() shows as all boxes. Whether a save was handed in decides later if the row for the place
// appears.
BoxSorter::BoxSorter(LauncherContext& context, box::Service& service, std::optional<box::BoxSource> save)
    : context_(context),
      service_(service),
      save_(std::move(save)),
      config_(table({{"mode", "sort"}, {"sort", "species"}, {"descending", false}, {"fallback", "keep"}})) {}

// Reading the save here relies on a rule kept elsewhere: inSave_ becomes true only while save_
// holds a value. The "where" row is built just for that case, and loading a preset tests save_
// first.
int BoxSorter::boxes() const { return inSave_ ? box::SavedCreatures::boxCount(save_->generation()) : box::Store::BOXES; }

Ref<Table> BoxSorter::asked() const {
  // The copy is shallow because only its "rules" entry is replaced. Rules left half done in the
  // other mode thus drop out of the request but stay in config_, where the player finds them again
  // after switching back. In "rules" mode they are passed on as they are.
  Ref<Table> config = box::shallowCopy(config_);
  if (config->get("mode") == "sort" && !Config::validate(config)) config->set("rules", {});
  return config;
}

void BoxSorter::choice(Column& column, const std::string& id, const std::string& text, const std::string& value,
                       std::function<void(int by)> step, float height) {
  column.row({.id = id, .text = text, .value = value, .mark = Control::Mark::Choice, .step = std::move(step)}, height);
}

void BoxSorter::build(View& view) {
  const Layout& l = context_.ui.layout;
  const core::Strings& S = context_.S;
  Rect area = l.body();
  if (l.wide()) {
    area.y = 76;
    area.h += 44;
  }
  const float height = l.small() ? 28 : 42;
  Column column(view, l, context_.paint, "tidy", area, context_.ui.scrolled("tidy"));
  column.pair({.id = "back", .text = S("Back"), .style = Control::Style::Button, .press = [this] { closed = true; }},
              {.id = "preview", .text = S("See what happens"), .style = Control::Style::Main, .press = [this] { preview(); }}, height);
  if (save_)
    choice(
        column, "where", S("Where"), inSave_ ? save_->label : S("Warehouse"),
        [this](int) {
          inSave_ = !inSave_;
          // The two places can differ in their number of boxes, so a box picked in one may not
          // exist in the other. Clearing it means all boxes.
          config_->set("box", {});
        },
        height);
  const bool byRules = config_->get("mode") == "rules";
  choice(
      column, "mode", S("How"), byRules ? S("By rules") : S("All in one order"),
      [this, byRules](int) {
        config_->set("mode", byRules ? "sort" : "rules");
        // The row for a single box is shown only when sorting in one order. Without this line its
        // limit would remain in the table while the rules are on screen.
        config_->set("box", {});
        config_->child("rules");
      },
      height);
  const auto word = std::ranges::find(Config::SORTS, config_->get("sort").text(), &Config::Word::key);
  // The sort key has to be one from SORTS, since its position gives both the label and the start
  // of the step. Adding count before the remainder lets a step back wrap around: with five orders,
  // (0 - 1 + 5) % 5 is 4, the last one.
  const int at = int(word - std::begin(Config::SORTS)), count = int(std::size(Config::SORTS));
  choice(
      column, "sort", S("Order"), S(word->label), [=, this](int by) { config_->set("sort", Config::SORTS[(at + by + count) % count].key); },
      height);
  column.row({.id = "descending",
              .text = S("The other way round"),
              .mark = Control::Mark::Switch,
              .on = config_->get("descending").truthy(),
              .press = [this] { config_->set("descending", !config_->get("descending").truthy()); }},
             height);
  if (!byRules) {
    const int box = config_->get("box").whole();
    choice(
        column, "box", S("Boxes"), box ? S("Only %d", box) : S("All"),
        [=, this](int by) {
          // The cycle has one value more than there are boxes, because 0 stands for all of them.
          // With 10 boxes, a step back from 0 gives (0 - 1 + 11) % 11 = 10, and a step on from 10
          // gives 22 % 11 = 0. A 0 is stored as an empty value, not as a number.
          const int next = (box + by + boxes() + 1) % (boxes() + 1);
          config_->set("box", next ? Value(next) : Value());
        },
        height);
  } else {
    rules(column, height);
  }
  column.row({.id = "presets", .text = S("Presets…"), .press = [this] { presets(); }}, height);
  view.focus = "back";
}

// --- rules

void BoxSorter::rules(Column& column, float height) {
  const core::Strings& S = context_.S;
  const int count = int(config_->child("rules").length());
  for (int i = 1; i <= count; ++i) {
    column.heading(S("Rule %d", i));
    // Ids carry the rule number, and conditions add their own: "rule:2:first" is a row of rule 2,
    // "rule:2:3" its third condition. Words and numbers keep the two kinds apart.
    const std::string id = "rule:" + std::to_string(i);
    const int first = rule(i).get("firstBox").whole(), last = rule(i).get("lastBox").whole();
    choice(
        column, id + ":first", S("From box"), std::to_string(first),
        [=, this](int by) {
          // The first box pushes the last one along, so the range never turns around: from 5 to 5,
          // one step up gives 6 to 6. A step down leaves the last box alone and makes the range
          // longer.
          const int now = std::clamp(first + by, 1, boxes());
          rule(i).set("firstBox", now);
          rule(i).set("lastBox", std::max(now, last));
        },
        height);
    choice(
        column, id + ":last", S("To box"), std::to_string(last),
        [=, this](int by) { rule(i).set("lastBox", std::clamp(last + by, first, boxes())); }, height);
    const bool all = rule(i).get("match") == "all";
    choice(
        column, id + ":match", S("Who"), all ? S("All of these are true") : S("One of these is true"),
        [=, this](int) { rule(i).set("match", all ? "any" : "all"); }, height);
    const int conditions = int(rule(i).child("conditions").length());
    for (int n = 1; n <= conditions; ++n) condition(column, i, n, height);
    column.pair(
        {.id = id + ":add", .text = S("Add a condition…"), .style = Control::Style::Button, .press = [this, i] { addCondition(i); }},
        {.id = id + ":remove",
         .text = S("Remove this rule"),
         .style = Control::Style::Button,
         .press =
             [this, i, count] {
               // Later rules move up by one and the last place is emptied, so the numbering stays
               // free of gaps, as the loop from 1 to the length needs. Removing rule 2 of 4 puts 3
               // into 2 and 4 into 3, then clears 4.
               Table& all = config_->child("rules");
               for (int n = i; n < count; ++n) all.set(n, all.get(n + 1));
               all.set(count, {});
             }},
        height);
  }
  column.row({.id = "rule:new",
              .text = S("Add a rule"),
              .press =
                  [this] {
                    // The rule gets an empty list of its own for the conditions, made anew at each
                    // press, so two new rules do not share one. The range is box 1 alone until the
                    // player widens it.
                    config_->child("rules").append(table({{"firstBox", 1}, {"lastBox", 1}, {"match", "all"}, {"conditions", list()}}));
                  }},
             height);
  const bool keep = config_->get("fallback") == "keep";
  choice(
      column, "fallback", S("Everybody else"), keep ? S("Stays") : S("Is sorted into the other boxes"),
      [this, keep](int) { config_->set("fallback", keep ? "sort" : "keep"); }, height);
}

void BoxSorter::condition(Column& column, int i, int n, float height) {
  const core::Strings& S = context_.S;
  const Value is = rule(i).get("conditions")[n], value = is["value"];
  // The key must be known to Config::field(), as the result is used directly for the label.
  // Conditions added in the menu meet this because their keys come from FIELDS.
  const Config::Field* field = Config::field(is["field"].text());
  const std::string shown = value.isFlag() ? (value.truthy() ? S("Yes") : S("No")) : toText(value);
  column.row({.id = "rule:" + std::to_string(i) + ":" + std::to_string(n),
              .text = S(field->label),
              .value = shown,
              .press = [this, i, n] { setValue(i, n); },
              .more =
                  [this, i, n] {
                    // Closes the gap in the same way as the removal of a rule, but reads the
                    // length at the moment of the press.
                    Table& all = rule(i).child("conditions");
                    const int count = int(all.length());
                    for (int k = n; k < count; ++k) all.set(k, all.get(k + 1));
                    all.set(count, {});
                  }},
             height);
}

void BoxSorter::addCondition(int i) {
  Sheet sheet{.name = "menu", .title = context_.S("Add a condition")};
  for (const Config::Field& field : Config::FIELDS) {
    // A save is offered just the fields its version has; the warehouse is offered the whole list.
    // Testing inSave_ first also keeps save_ from being read when there is none.
    if (inSave_ && !Config::available(field.key, save_->version)) continue;
    // The press comes after this loop has ended. Holding `field` by reference works because it
    // refers to an entry of FIELDS and not to a local copy.
    sheet.rows.push_back({.id = std::string(field.key), .text = context_.S(field.label), .press = [this, i, &field] {
                            using Takes = Config::Takes;
                            // The type of the first value matters as much as the value:
                            // condition() shows Yes or No only for a real flag, and setValue()
                            // turns it over with a single press.
                            const Value first = field.takes == Takes::Flag    ? Value(true)
                                                : field.takes == Takes::Level ? Value(50)
                                                : field.takes == Takes::Mark  ? Value(Config::MARKS[0])
                                                : field.takes == Takes::Game  ? Value(core::GameVersion::editions()[0].id)
                                                                              : Value("");
                            Table& all = rule(i).child("conditions");
                            all.append(table({{"field", field.key}, {"value", first}}));
                            // An empty value says nothing yet, so the player is asked for it at
                            // once. The condition was just appended, which makes the length its
                            // number.
                            if (first == "") setValue(i, int(all.length()));
                          }});
  }
  context_.ui.open(std::move(sheet));
}

void BoxSorter::setValue(int i, int n) {
  using Takes = Config::Takes;
  // A flag flips on the spot, text and levels go through the text editor, and marks and games get
  // a menu. The later callbacks hold the table of the condition instead of its numbers, so the
  // answer reaches the same condition even if the numbering has changed.
  Table& is = *rule(i).get("conditions")[n].table();
  const Config::Field& field = *Config::field(is.get("field").text());
  const Value now = is.get("value");
  if (field.takes == Takes::Flag) {
    is.set("value", !now.truthy());
    return;
  }
  if (field.takes == Takes::Text || field.takes == Takes::Level)
    return context_.ui.edit(context_.S(field.label), toText(now),
                            [kept = Ref<Table>(&is), level = field.takes == Takes::Level](const std::string& text) {
                              // Levels are kept within 0 to 255: "300" becomes 255, "-5" becomes
                              // 0, and text without a leading number also gives 0.
                              kept->set("value", level ? Value(std::clamp(std::atoi(text.c_str()), 0, 255)) : Value(text));
                            });
  Sheet sheet{.name = "menu", .title = context_.S(field.label)};
  // The key is captured as a view, so the text behind it has to outlive the sheet. Marks and
  // edition ids come from lists outside this method.
  auto option = [&](std::string_view key, std::string_view name) {
    sheet.rows.push_back(
        {.id = std::string(key), .text = context_.S(name), .press = [kept = Ref<Table>(&is), key] { kept->set("value", key); }});
  };
  if (field.takes == Takes::Mark)
    for (std::string_view mark : Config::MARKS) option(mark, mark);
  else
    for (const core::Edition& edition : core::GameVersion::editions()) option(edition.id, edition.label);
  context_.ui.open(std::move(sheet));
}

// --- presets

void BoxSorter::presets() {
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "menu", .title = S("Presets")};
  sheet.rows.push_back({.id = "keep", .text = S("Keep this one…"), .press = [this] {
                          context_.ui.edit(context_.S("Name"), "", [this](const std::string& name) {
                            // Stores what asked() returns, so a preset for one order carries no
                            // unfinished rules. The target is kept with it, because loading has to
                            // choose the place again.
                            const auto done = service_.saveOrganizer(name, inSave_ ? "pc" : "box", asked());
                            if (!done) context_.showError(done.error());
                          });
                        }});
  if (const Table* kept = service_.state().get("organizerProfiles").table())
    for (const auto& [key, profile] : *kept)
      sheet.rows.push_back({.id = toText(key),
                            .text = std::string(profile["name"].text()),
                            .press =
                                [this, profile = profile] {
                                  // A preset made for a save falls back to the warehouse when no
                                  // save is at hand, which keeps the rule that boxes() depends on.
                                  inSave_ = save_ && profile["target"] == "pc";
                                  // The deep copy separates the menu from the stored preset. With
                                  // a shared table, each later change of a row would also change
                                  // the preset.
                                  config_ = deepCopy(profile["config"]).table();
                                },
                            .more =
                                [this, index = key.whole()] {
                                  const auto done = service_.deleteOrganizer(index);
                                  // The open menu was built from the list before the deletion and
                                  // is closed either way; an error is shown after that.
                                  context_.ui.close();
                                  if (!done) context_.showError(done.error());
                                }});
  context_.ui.open(std::move(sheet));
}

void BoxSorter::preview() {
  const core::Strings& S = context_.S;
  // The save goes along only if it is the chosen place; without one the service plans for the
  // warehouse.
  const auto seen = service_.previewOrganize(asked(), inSave_ ? save_ : std::nullopt);
  if (!seen) return context_.showError(seen.error());
  if (!seen->report.moved) return context_.say(S("Everything is already in place."));
  Sheet sheet{.name = "question", .title = S("%d of %d move", seen->report.moved, seen->report.total), .focus = "no"};
  for (const auto& box : seen->report.boxes) {
    // A box can trade creatures and still hold as many as before, so equal counts alone are no
    // reason to leave it out. With 30 before and after and 4 moved, the row says that 4 move;
    // otherwise it shows both counts.
    if (!box.moved && box.before == box.after) continue;
    sheet.rows.push_back(
        {.id = "box:" + std::to_string(sheet.rows.size() + 1),
         .text = box.name,
         .value = box.before == box.after ? S("%d move", box.moved) : std::to_string(box.before) + " → " + std::to_string(box.after)});
  }
  // The answer keeps its own copy of the previewed result, so what is applied is what the player
  // saw, not a new calculation. If applying fails, the flags stay unset and the menu remains open.
  sheet.answers = {{.id = "no", .text = S("Cancel"), .press = [] {}}, {.id = "yes", .text = S("Do it"), .press = [this, seen = *seen] {
                                                                         const auto done = service_.applyOrganize(seen);
                                                                         if (!done) return context_.showError(done.error());
                                                                         closed = moved = true;
                                                                       }}};
  context_.ui.open(std::move(sheet));
}

}  // namespace launcher
