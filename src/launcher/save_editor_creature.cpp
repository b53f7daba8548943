// The save editor's pages for the party, the boxes and a single creature.
#include <cmath>

#include "box/character_set.hpp"
#include "box/conversion.hpp"
#include "box/metadata.hpp"
#include "box/trainer_identity.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "launcher/save_editor.hpp"

namespace launcher {

using box::Catalog;
using box::CatalogData;
using box::SavedCreatures;
using gen3::Kivvet;

// Keys without a national number are left out. The order matters beyond the display, because
// createCreature() takes the first entry as its default species. Keys that share a number keep the
// order of their table.
auto SaveEditor::species() const -> Options {
  Options all;
  const Table& rows = edition_.generation == 3 ? *data_.names : *data_.kivvet;
  for (const auto& [key, row] : rows)
    if (data_.nationalOf(key) > 0) all.emplace_back(key, CatalogData::label(rows, key));
  std::ranges::stable_sort(all, {}, [&](const auto& one) { return data_.nationalOf(one.first); });
  return all;
}

auto SaveEditor::items() const -> Options {
  Options all;
  // The table's own rows are not all offered: knownItem() decides which of them this edition may
  // hold. The result is then sorted by label, since ids say nothing to the player.
  for (const auto& [id, row] : *data_.items)
    if (Catalog::knownItem(data_, id)) all.emplace_back(id, CatalogData::label(*data_.items, id));
  std::ranges::stable_sort(all, {}, &Options::value_type::second);
  return all;
}

// The pointer leads into record_ itself, so writing through it changes the save being edited.
// Replacing record_ makes an earlier pointer stale, which is why the callbacks below call this
// again instead of keeping one. It is null when nothing is chosen.
Table* SaveEditor::creature() { return chosen_ ? SavedCreatures::at(record_, edition_.generation, *chosen_).table() : nullptr; }

// --- the list

void SaveEditor::listPage(View& view, Rect area) {
  const Layout& l = ui.layout;
  const bool party = page_ == Page::Party, one = creature();
  // A choice that no longer leads to a creature is dropped here, before the layout is decided.
  // Otherwise a row could still be marked as chosen without a form to show for it.
  if (!one) chosen_.reset();
  const float left = l.wide() ? 320 : area.w;
  // A wide window shows the list and the form side by side. A narrow one shows the form in place
  // of the list as soon as a creature is chosen.
  if (l.wide() || !one) {
    Column column(view, l, paint, party ? "list:party" : "list:box", {area.x, area.y, left, area.h},
                  ui.scrolled(party ? "list:party" : "list:box"));
    if (!party)
      column.row({.id = "box",
                  .text = SavedCreatures::boxName(record_, edition_.generation, box_),
                  .value = std::to_string(box_),
                  .mark = Control::Mark::Choice,
                  .step =
                      [this](int by) {
                        const int count = SavedCreatures::boxCount(edition_.generation);
                        // Boxes count from 1, so the step is done from 0 and shifted back. Adding
                        // count keeps the left side of % from going negative: with 12 boxes, one
                        // step back from box 1 gives (0 - 1 + 12) % 12 + 1 = 12, and one step on
                        // from box 12 gives 1.
                        box_ = (box_ - 1 + by + count) % count + 1;
                        chosen_.reset();
                      }},
                 rowHeight());
    for (const auto& row : SavedCreatures::candidates(record_, edition_.generation)) {
      // candidates() lists the party and the boxes together, so the rows of the other page and of
      // the other boxes are skipped here.
      if (row.place.party != party || (!party && row.place.box != box_)) continue;
      const Ref<Table> is = links_.catalog.describe(edition_.id, row.dez);
      column.row({.id = (party ? "party:" : "pc:") + std::to_string(row.place.index),
                  .text = std::string(is->get("name").text()),
                  .value = is->get("egg").truthy() ? S("Egg") : S("Level %d", is->get("level").whole()),
                  .mark = Control::Mark::Ring,
                  .on = chosen_ == row.place,
                  .press = [this, place = row.place] { chosen_ = place; },
                  .more = [this, place = row.place] { creatureMenu(place); }},
                 rowHeight());
    }
    // add() decides by page_ where the new creature goes, so this one row serves both the party
    // and the boxes.
    column.row({.id = "new", .text = S("A new one"), .press = [this] { add(createCreature()); }}, rowHeight());
  }
  if (!one) return;
  const Rect right = l.wide() ? Rect{area.x + left + 24, area.y, area.w - left - 24, area.h} : area;
  Column column(view, l, paint, "creature", right, ui.scrolled("creature"));
  creatureForm(column);
}

void SaveEditor::creatureMenu(box::PcRef place) {
  // The creature is looked up once, when the menu opens. Copy and move use this value, while
  // delete works from the place.
  const Value dez = SavedCreatures::at(record_, edition_.generation, place);
  Sheet sheet{.name = "menu", .title = std::string(links_.catalog.describe(edition_.id, dez)->get("name").text())};
  // The copy lands on the page that is being shown: at the end of the party, or in the box that is
  // open.
  sheet.rows = {{.id = "copy", .text = S("Copy"), .press = [this, dez] { add(deepCopy(dez)); }},
                {.id = "move",
                 .text = place.party ? S("Into box %d", box_) : S("Into the party"),
                 .press =
                     [this, place, dez] {
                       // A move is a removal followed by an add, and either half can fail. The
                       // record from before both steps is kept, so that a failed second half can
                       // put the creature back.
                       const Ref<Table> before = record_;
                       // The copy is made before the removal, so it does not depend on what
                       // happens to the old place.
                       const Value moved = deepCopy(dez);
                       remove(place);
                       if (record_ == before) return;  // the change was refused
                       const Page here = page_;
                       // add() has no parameter for its target and reads page_, so the page is
                       // switched for the length of that call and set back below.
                       page_ = place.party ? Page::Boxes : Page::Party;
                       const Ref<Table> without = record_;
                       add(moved);
                       // add() assigns a new record_ when it succeeds and leaves it alone when it
                       // fails. If it is still the record without the creature, a full party or a
                       // full box would have lost it, so the first record returns.
                       if (record_ == without) record_ = before;
                       page_ = here;
                       // Adding to the party chooses the new member, but the page shown is still
                       // the one the creature left, so that choice is cleared.
                       chosen_.reset();
                     }},
                {.id = "delete", .text = S("Delete"), .press = [this, place] { remove(place); }}};
  ui.open(std::move(sheet));
}

// On failure neither record_ nor the choice changes, and the menu's move relies on that to notice
// a refusal. On success the choice is cleared, because it names a place and not a creature.
void SaveEditor::remove(box::PcRef place) {
  auto next = SavedCreatures::remove(record_, edition_.generation, {place});
  if (!next) return ui.tell(S("It stays"), next.error());
  record_ = *next;
  chosen_.reset();
}

void SaveEditor::add(const Value& dez) {
  // The party branch works on a copy of the whole record and assigns it at the end, so returning
  // early for a full party leaves record_ as it was.
  const Ref<Table> next = deepCopy(record_).table();
  if (page_ == Page::Party) {
    Table& party = SavedCreatures::party(*next);
    if (party.length() >= SavedCreatures::PARTY) return ui.tell(S("Party"), S("The party is full."));
    // The member is a copy of its own. Without it, a duplicated creature would share its table
    // with the one it came from, and an edit to one would change both.
    const Ref<Table> member = deepCopy(dez).table();
    SavedCreatures::leaveBox(data_, *member);
    party.append(member);
    if (edition_.generation == 2) SavedCreatures::clearMail(*next, int(party.length()));
    record_ = next;
    // Places count from 1, so after the append the party's length is the new member's place.
    chosen_ = box::PcRef{.party = true, .index = int(party.length())};
    // updateStats() finds its creature through record_ and chosen_, so both must be set before
    // this call.
    return updateStats();
  }
  Ref<Table> stored = deepCopy(dez).table();
  // The creature is put into its boxed form before insert() sees it, the counterpart of leaveBox()
  // above. This branch leaves chosen_ as it is.
  SavedCreatures::enterBox(data_, *stored);
  auto filled = SavedCreatures::insert(record_, edition_.generation, box_, {stored});
  if (!filled) return ui.tell(S("Box"), filled.error());
  record_ = *filled;
}

// A new creature: the edition's first species at level 5, owned by the player.
Ref<Table> SaveEditor::createCreature() {
  static constexpr int LEVEL = 5;
  const int generation = edition_.generation;
  const Options all = species();
  // With no species to offer, the creature is made with an empty species instead of reading past
  // the end of the list.
  const Value kind = all.empty() ? Value() : all[0].first;
  const auto player = box::TrainerIdentity::profile(record_, generation);
  // A record without a player profile gives the id 0 and an empty name.
  Ref<Table> dez = table({{"species", kind}, {"level", LEVEL}, {"otId", player ? player->id : 0}});
  dez->set(generation == 3 ? "otName" : "ot", player ? player->name : "");
  // Experience is stored to match the level, because updateStats() asks the catalog for the level
  // again.
  dez->set(generation == 2 ? "experience" : "exp", Catalog::experienceAt(data_, kind, LEVEL));
  const Ref<Table> learned = Catalog::lastLearned(data_, kind, LEVEL);
  // The length test sits inside the loop: the first move with PP is appended, the length is then
  // 1, and the remaining rows add nothing. When the species has learned moves by this level, the
  // loop changes nothing at all.
  for (const auto& [key, row] : *data_.moves)  // it needs at least one move
    if (!learned->length() && data_.moveRow(key)["pp"].whole() > 0) learned->append(key);
  const auto moves = list(), points = list();
  // Generation 3 gets four slots, with 0 for each empty one. The older games get a list as long as
  // the moves that are known, so two moves make two entries.
  for (int i = 1; i <= (generation == 3 ? 4 : int(learned->length())); ++i) {
    const Value move = learned->get(i);
    const int pp = move.isNone() ? 0 : data_.moveRow(move)["pp"].whole();
    // Generation 3 keeps bare move ids with the PP in a second list at the same places. The older
    // games keep one table per move that holds both.
    moves->append(generation == 3 ? Value(move.isNone() ? Value(0) : move) : Value(table({{"id", move}, {"pp", pp}})));
    points->append(pp);
  }
  if (generation == 3) {
    const Ref<Table> genes = table(), effort = table();
    for (const char* stat : {"hp", "atk", "def", "spe", "spa", "spd"}) {
      genes->set(stat, 15);
      effort->set(stat, 0);
    }
    // The upper bound keeps the number within a signed 32-bit int. Nature, gender and shininess
    // follow from this draw, so they are not set here.
    dez->set("personality", services.core.chance.draw(0, 0x7FFFFFFF));
    dez->set("otSecretId", player ? player->sid.value_or(0) : 0);
    dez->set("ivs", genes);
    dez->set("evs", effort);
    dez->set("friendship", 70);
    dez->set("kivball", 4);
    dez->set("moves", moves);
    dez->set("pp", points);
  } else {
    // The HP value is made of the lowest bits of the other four, as in genes(). All four are 8,
    // which is even, so it must be 0.
    dez->set("dvs", table({{"attack", 8}, {"defense", 8}, {"speed", 8}, {"special", 8}, {"hp", 0}}));
    dez->set("statExp", table());
    dez->set("moves", moves);
    if (generation == 2) dez->set("happiness", 70);
  }
  return dez;
}

// --- a creature

// Updates its stats after any change. Creatures in a box may have none.
void SaveEditor::updateStats() {
  Table* dez = creature();
  if (!dez) return;
  const int level = Catalog::levelOf(data_, Ref<Table>(dez));
  const Ref<Table> stats = Catalog::statsOf(data_, Ref<Table>(dez), level);
  // A boxed creature without "maxHp" gets no stats written, and neither does one whose stats
  // cannot be worked out. The change itself still has to be reported, hence edited().
  if (!stats || !(chosen_->party || dez->has("maxHp"))) return edited();
  const int most = stats->get("hp").whole();
  dez->insert("level", level);  // boxed creatures of generation 3 have none
  dez->set("maxHp", most);
  // Current HP is capped by the new maximum and is not scaled: with a new maximum of 22, 30
  // becomes 22 and 10 stays 10. A creature without the field starts at full HP.
  dez->set("hp", std::min(dez->get("hp").whole(most), most));
  // Generation 3 spreads the stats over fields of the creature itself, while the older games keep
  // them as one table.
  if (edition_.generation == 3)
    for (const char* stat : {"attack", "defense", "speed", "spAtk", "spDef"}) dez->set(stat, stats->get(stat));
  else
    dez->set("stats", stats);
  edited();
}

// Level and experience must agree, so this sets the experience to what the level starts at, and
// progress towards the next level is lost. A generation 3 creature without a stored level gets the
// experience here, and updateStats() does the rest. A creature must be chosen.
void SaveEditor::setLevel(int level) {
  Table& dez = *creature();
  if (edition_.generation != 3 || dez.has("level")) dez.set("level", level);
  dez.set(edition_.generation == 2 ? "experience" : "exp", Catalog::experienceAt(data_, dez.get("species"), level));
  updateStats();
}

void SaveEditor::setExperience(int experience) {
  Table& dez = *creature();
  dez.set(edition_.generation == 2 ? "experience" : "exp", experience);
  // The level is the highest one whose threshold has been reached, up to 100. If level 5 starts at
  // 125 and level 6 at 216, then 200 gives level 5. Unlike setLevel(), this keeps the exact
  // experience that was entered.
  int level = 1;
  while (level < 100 && Catalog::experienceAt(data_, dez.get("species"), level + 1) <= experience) ++level;
  if (edition_.generation != 3 || dez.has("level")) dez.set("level", level);
  updateStats();
}

// A creature must be chosen, which listPage() makes sure of before it calls this. The callbacks
// run later, and most of them look the creature up again.
void SaveEditor::creatureForm(Column& column) {
  Table& dez = *creature();
  const int generation = edition_.generation;
  const Ref<Table> is = links_.catalog.describe(edition_.id, Ref<Table>(&dez));
  if (!ui.layout.wide())
    column.row({.id = "list", .text = S("Back to the list"), .style = Control::Style::Button, .press = [this] { chosen_.reset(); }},
               rowHeight());

  // A fatal finding is shown without a remedy, while the fixes are listed together with a row that
  // applies them.
  const Catalog::Check check = links_.catalog.check(edition_.id, Ref<Table>(&dez));
  if (!check.fatal.empty()) column.paragraph(check.fatal, FAILURE);
  if (!check.fixes.empty()) {
    for (const std::string& fix : check.fixes) column.paragraph(fix, FAILURE);
    column.row({.id = "repair",
                .text = S("Repair"),
                .press =
                    [this, &dez] {
                      const auto mended = links_.catalog.repair(edition_.id, Ref<Table>(&dez));
                      if (!mended) return ui.tell(S("Repair"), mended.error());
                      const Ref<Table> next = *mended;
                      // The table is emptied and refilled in place instead of being exchanged, so
                      // that the record goes on holding this very table. The mended one is kept in
                      // next while its fields are copied over.
                      dez.clear();
                      for (const auto& [key, value] : *next) dez.set(key, value);
                      updateStats();
                    }},
               rowHeight());
  }

  pick(column, "kind", S("Species"), dez.get("species"), species(), [this](const Value& species) {
    Table& dez = *creature();
    // The level is read while the old species is still set. Species differ in how much experience
    // a level takes, so the level is carried over and setLevel() below writes the experience that
    // fits the new species.
    const int level = Catalog::levelOf(data_, Ref<Table>(&dez));
    const Table& rows = edition_.generation == 3 ? *data_.names : *data_.kivvet;
    // The old label is needed to tell a real nickname from a plain species name: a name equal to
    // it follows the change, and anything else is kept.
    const std::string before = CatalogData::label(rows, dez.get("species"));
    for (const char* name : {"name", "nickname"})  // the species' name is not a nickname
      if (dez.get(name) == before) dez.set(name, CatalogData::label(rows, species));
    if (dez.has("growthRate")) dez.set("growthRate", data_.meta->get(species)["growthRate"]);
    // These fields depend on the species. Setting them to nothing removes them, so that no value
    // of the old species stays behind.
    for (const char* follows : {"ability", "gender", "formLetter"}) dez.set(follows, {});
    // This must come before setLevel(), which reads the species to find the experience.
    dez.set("species", species);
    setLevel(std::clamp(level, 1, 100));
  });
  word(column, "nickname", S("Nickname"), std::string(dez.get("nickname").text()), [this](const std::string& name) {
    if (!box::CharacterSet::fit(name, 10, edition_.generation)) return ui.tell(S("Nickname"), S("This game cannot write that name."));
    // An empty entry removes the nickname instead of storing an empty text.
    creature()->set("nickname", name.empty() ? Value() : Value(name));
    edited();
  });
  number(column, "level", S("Level"), is->get("level").whole(), 1, 100, [this](int level) { setLevel(level); });
  // The upper limit is the experience this species has at level 100, so it differs from one
  // species to another.
  number(column, "experience", S("Experience"), is->get("experience").whole(), 0, Catalog::experienceAt(data_, dez.get("species"), 100),
         [this](int experience) { setExperience(experience); });
  moves(column, dez);
  if (generation > 1) {
    Options items = this->items();
    // The entry for no item has to equal what the save holds for it, or pick() would not find it:
    // 0 in generation 3, no value at all in generation 2.
    items.emplace(items.begin(), generation == 3 ? Value(0) : Value(), S("None"));
    const char* field = generation == 3 ? "heldItem" : "item";
    // In generation 3 a missing field is read as 0 here, which matches the option for no item.
    pick(column, "item", S("Held item"), generation == 3 ? Value(dez.get(field).whole()) : dez.get(field), items,
         [this, field](const Value& item) {
           creature()->set(field, item);
           edited();
         });
    const char* liking = generation == 3 ? "friendship" : "happiness";
    // No call to edited() is needed in this callback, because number() makes it. The callbacks
    // given to pick() and word() have to do it themselves.
    number(column, "friendship", S("Friendship"), dez.get(liking).whole(70), 0, 255,
           [this, liking](int value) { creature()->set(liking, value); });
  }
  if (generation == 3) natures(column, dez);
  genes(column, dez);
  owner(column, dez);
}

// Generation 3: removes a move with its PP, and closes the gap.
static void forget(Table& dez, int place) {
  // The entries behind the gap move up by one and the fourth becomes 0: removing place 2 from A,
  // B, C, D leaves A, C, D, 0. Lists that the creature does not have are passed over.
  for (const char* field : {"moves", "pp", "maxPp"})
    if (Table* row = dez.get(field).table())
      for (int i = place; i <= 4; ++i) row->set(i, i < 4 ? row->get(i + 1).whole() : 0);
  // The byte holds two bits for each move, with the first move lowest. The mask before covers the
  // moves in front of the gap, which keep their bits, while those behind it move down by two. For
  // place 2 the mask is 3, and 228 (binary 11100100) becomes 0 | (57 & ~3) = 56 (binary 00111000).
  const int raised = dez.get("ppBonusesPacked").whole() & 255, before = (1 << 2 * (place - 1)) - 1;
  dez.set("ppBonusesPacked", (raised & before) | (raised >> 2 & ~before));
}

void SaveEditor::moves(Column& column, Table& dez) {
  Options all{{Value(0), S("None")}};
  for (const auto& [id, row] : *data_.moves)
    if (data_.moveRow(id)["pp"].whole() > 0) all.emplace_back(id, CatalogData::label(*data_.moves, id));
  // The sort starts at the second entry, so that the choice of no move stays on top.
  std::ranges::stable_sort(all.begin() + 1, all.end(), {}, &Options::value_type::second);
  const bool third = edition_.generation == 3;
  for (int place = 1; place <= 4; ++place) {
    // moveKey() evens out the two forms of a stored move, a bare id or a table with an id. An
    // empty place is shown as 0, the entry for no move.
    const Value now = Catalog::moveKey(dez.get("moves")[place]);
    pick(column, "move:" + std::to_string(place), S("Move %d", place), now.isNone() ? Value(0) : now, all,
         [this, place, third](const Value& id) {
           Table& dez = *creature();
           Table& known = dez.child("moves");
           const int pp = data_.moveRow(id)["pp"].whole();
           const bool none = id == 0;
           if (third) {
             auto knows = [&](int slot) { return known.get(slot).whole() != 0; };
             // The new move is written at slot at. If place is already filled, at climbs all the
             // way to it and the move there is replaced. If place is empty, at stops at the first
             // empty slot, so no gap arises: with two moves known, a choice in row 4 is written to
             // slot 3.
             int count = 0, at = 1;
             for (int slot = 1; slot <= 4; ++slot) count += knows(slot);
             // Clearing a slot is refused while fewer than two moves are known, since a creature
             // must keep one.
             if (none && count < 2) return ui.tell(S("Moves"), S("One move must stay."));
             while (at < place && (knows(at) || knows(place))) ++at;
             if (none) {
               forget(dez, place);
             } else {
               known.set(at, id);
               dez.child("pp").set(at, pp);
               if (dez.has("maxPp")) dez.child("maxPp").set(at, pp);
               // The PP was just set to the move's base value, so the two bonus bits of the
               // replaced move must go as well. For slot 3 the mask is 3 << 4 = 48, and the bits
               // of the other slots stay.
               dez.set("ppBonusesPacked", dez.get("ppBonusesPacked").whole() & ~(3 << 2 * (at - 1)));
             }
           } else if (none) {  // the moves behind it close the gap
             if (known.length() < 2) return ui.tell(S("Moves"), S("One move must stay."));
             // With three moves, clearing place 1 copies the second and third one place forward
             // and then removes the third entry. A place behind the end changes nothing.
             const int last = int(known.length());
             for (int i = place; i < last; ++i) known.set(i, known.get(i + 1));
             if (place <= last) known.set(last, Value());
           } else {
             // The place is limited to the one right behind the last move, so the list stays
             // without gaps. The whole entry is replaced, and nothing of the old move's table
             // remains.
             known.set(std::min(place, int(known.length()) + 1), table({{"id", id}, {"pp", pp}}));
           }
           edited();
         });
  }
}

void SaveEditor::genes(Column& column, Table& dez) {
  struct Gene {
    const char *field, *text;
  };
  static constexpr Gene THIRD[] = {{"hp", "HP"},     {"atk", "Attack"},     {"def", "Defense"},
                                   {"spe", "Speed"}, {"spa", "Sp. Attack"}, {"spd", "Sp. Defense"}};
  static constexpr Gene OLDER[] = {{"hp", "HP"}, {"attack", "Attack"}, {"defense", "Defense"}, {"speed", "Speed"}, {"special", "Special"}};
  const bool third = edition_.generation == 3;
  const char *born = third ? "ivs" : "dvs", *earned = third ? "evs" : "statExp";
  column.heading(third ? S("Born with") : S("Born with (DVs)"));
  // The older games get no row for HP here, because that value is worked out from the other four.
  // It does have a row under stat experience further down, where it is a value of its own.
  for (const Gene& gene : third ? std::span<const Gene>(THIRD) : std::span<const Gene>(OLDER).subspan(1)) {
    number(column, std::string("born:") + gene.field, S(gene.text), dez.get(born)[gene.field].whole(), 0, third ? 31 : 15,
           [this, born, gene, third](int value) {
             Table& dez = *creature();
             Table& all = dez.child(born);
             all.set(gene.field, value);
             if (!third) {
               auto odd = [&](const char* field) { return all.get(field).whole() & 1; };
               // HP takes one bit from each of the others. Attack 15, defense 10, speed 7 and
               // special 4 give 8 + 0 + 2 + 0 = 10. A table that does not hold the field is left
               // without it.
               if (all.has("hp")) all.set("hp", 8 * odd("attack") + 4 * odd("defense") + 2 * odd("speed") + odd("special"));
               // Derived fields are removed, so that they are computed again.
               for (const char* field : {"shiny", "gender", "formLetter"})
                 if (dez.has(field)) dez.set(field, {});
               // The description has to be asked for after the stored fields are gone, or it could
               // repeat the old answer. Generation 2 then gets its shininess written back.
               const Ref<Table> is = links_.catalog.describe(edition_.id, Ref<Table>(&dez));
               if (edition_.generation == 2) dez.set("shiny", is->get("shiny"));
             }
             updateStats();
           });
  }
  column.heading(third ? S("Effort") : S("Stat experience"));
  for (const Gene& gene : third ? std::span<const Gene>(THIRD) : std::span<const Gene>(OLDER))
    number(column, std::string("earned:") + gene.field, S(gene.text), dez.get(earned)[gene.field].whole(), 0, third ? 255 : 65535,
           [this, earned, gene, third](int value) {
             Table& all = creature()->child(earned);
             // The sum covers the other five stats and leaves out the one being changed, with each
             // clamped to what a byte can hold. It matters for generation 3, the only one with a
             // shared limit.
             int others = 0;
             for (const Gene& other : THIRD)
               if (std::string_view(other.field) != gene.field) others += std::clamp(all.get(other.field).whole(), 0, 255);
             // What is entered is cut to the room that the others leave: if they add up to MAX_EVS
             // - 10, an entry of 200 is stored as 10. If they already exceed the limit, the result
             // is 0 and not a negative number.
             all.set(gene.field, third ? std::min(value, std::max(0, Kivvet::MAX_EVS - others)) : value);
             updateStats();
           });
}

// --- generation 3: nature, gender and shininess all follow from the personality

void SaveEditor::changeLooks(std::optional<int> nature, std::optional<bool> shiny, std::string_view gender) {
  // An argument left empty means that this trait stays as it is. Since all of them hang on one
  // number, the current traits are gathered first and a personality is then searched that has them
  // all together.
  Table& dez = *creature();
  const Value record = Ref<Table>(&dez), species = dez.get("species");
  const uint32_t was = Catalog::personalityOf(record);
  // Shininess depends on the trainer's two ids as well as on the personality, so the search needs
  // them combined. The mask drops anything that otId holds above 16 bits.
  const int trainer = (dez.get("otId").whole() ^ dez.get("otSecretId").whole()) & 0xFFFF;
  const int ratio = data_.meta->get(species)["genderRatio"].whole(255);
  const Ref<Table> is = links_.catalog.describe(edition_.id, record);
  static constexpr std::pair<std::string_view, std::string_view> GENDERS[] = {
      {"Male", "male"}, {"Female", "female"}, {"Genderless", "unknown"}};
  // The description's word for the gender is translated into the one the search expects. A caller
  // that passes a gender already uses the latter.
  if (gender.empty())
    for (const auto& [shown, meant] : GENDERS)
      if (is->get("gender") == shown) gender = meant;
  // For this one species the letter also follows from the personality, so it joins the search.
  // Otherwise a change of nature could turn the creature into another letter.
  const auto letter = species == Kivvet::LETTER_SPECIES ? std::optional(Kivvet::letterForm(was)) : std::nullopt;
  // The nature is the personality's remainder by 25, so a personality of 1003 has nature 3. That
  // is the value used when the caller asks for no other.
  const auto found = box::Conversion::personality(trainer, ratio, gender, shiny.value_or(is->get("shiny").truthy()), letter,
                                                  nature.value_or(int(was % 25)));
  // Some combinations do not exist, such as a female of a species that is always male. Nothing has
  // been written yet at this point, so the creature stays as it was.
  if (!found) return ui.tell(S("Not possible"), S("No creature of this species is like that."));
  dez.set("personality", *found);
  // Stored copies of these traits would contradict the new personality, so they are removed and
  // worked out anew.
  for (const char* follows : {"nature", "gender", "isShiny", "shiny"}) dez.set(follows, {});
  updateStats();
}

void SaveEditor::natures(Column& column, Table& dez) {
  const Ref<Table> is = links_.catalog.describe(edition_.id, Ref<Table>(&dez));
  Options all;
  // The position in the list is the nature's number, so the order of NATURES must not change.
  for (size_t i = 0; i < std::size(box::Metadata::NATURES); ++i) all.emplace_back(double(i), std::string(box::Metadata::NATURES[i]));
  pick(column, "nature", S("Nature"), is->get("natureId"), all, [this](const Value& nature) { changeLooks(nature.whole(), {}, ""); });
  flag(column, "shiny", S("Shiny"), is->get("shiny").truthy(), [this](bool on) { changeLooks({}, on, ""); });
  // A creature without a gender gets no row, as there is nothing to switch to. With two choices, a
  // step in either direction means the other one.
  if (const Value gender = is->get("gender"); gender == "Male" || gender == "Female")
    column.row({.id = "gender",
                .text = S("Gender"),
                .value = S(gender.text()),
                .mark = Control::Mark::Choice,
                .step = [this, male = gender == "Male"](int) { changeLooks({}, {}, male ? "female" : "male"); }},
               rowHeight());
  // The row appears for species with a second ability. The save counts the slots from 0 and the
  // row from 1, so choosing 2 stores 1, while the species' ability list is read at 2.
  if (data_.abilities->get(dez.get("species"))[2].whole() != 0)
    number(column, "ability", S("Ability %s", is->get("ability")), std::clamp(dez.get("abilityNum").whole(), 0, 1) + 1, 1, 2,
           [this](int slot) {
             Table& dez = *creature();
             dez.set("abilityNum", slot - 1);
             if (dez.has("ability")) dez.set("ability", data_.abilities->get(dez.get("species"))[slot]);
           });
  number(column, "ball", S("Ball"), dez.get("kivball").whole(4), 0, 12, [this](int ball) { creature()->set("kivball", ball); });
}

void SaveEditor::owner(Column& column, Table& dez) {
  column.heading(S("Trainer"));
  const Value record = Ref<Table>(&dez);
  word(column, "trainer", S("Name"), box::TrainerIdentity::dezName(record).value_or(""), [this](const std::string& name) {
    // An empty name is refused here, unlike an empty nickname, which simply removes the field.
    if (name.empty() || !box::CharacterSet::fit(name, 7, edition_.generation))
      return ui.tell(S("Name"), S("This game cannot write that name."));
    const auto done = box::TrainerIdentity::rename(*creature(), name, edition_.generation);
    if (!done) ui.tell(S("Name"), done.error());
    edited();
  });
  // The row shows the low 16 bits of the stored id, and a change replaces the whole field. The raw
  // form of the id is written along with it, so that the two do not disagree.
  number(column, "trainerId", S("Trainer id"), dez.get("otId").whole() & 0xFFFF, 0, 65535, [this](int id) {
    creature()->set("otId", id);
    box::TrainerIdentity::writeRawId(*creature(), edition_.generation, id);
  });
  if (edition_.generation == 3)
    number(column, "trainerSecret", S("Secret id"), dez.get("otSecretId").whole(), 0, 65535,
           [this](int id) { creature()->set("otSecretId", id); });
}

}  // namespace launcher
