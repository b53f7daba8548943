/*
 * Holds the state behind the storage box page and reads the saves shown beside the warehouse.
 * Entering opens the service and lists the saves; the chosen one is read into `save_`, and its
 * party and open box are then cached as `party_` and `pc_`, from which `at` answers. A changed
 * save only sets `stale_`, and the next `update` reads again. That call also drops subpages once
 * they report being closed, advances a running trainer sync and keeps music and animation going.
 */
#include "launcher/box_page.hpp"

#include "launcher/launcher_context.hpp"

namespace launcher {

using box::SavedCreatures;

BoxPage::BoxPage(LauncherContext& context) : context_(context), service_(*context.links.box), show_(*context.links.boxMedia) {}
BoxPage::~BoxPage() { leave(); }

void BoxPage::enter() {
  held_.clear();
  marked_.clear();
  dragged_.reset();
  selecting_ = false;
  summaryEntry_ = {};
  const auto opened = service_.open();
  problem_ = opened ? "" : opened.error();
  if (!opened) return;
  if (!service_.recoveryNotice.empty()) context_.showError(service_.recoveryNotice);
  readSaves();
}

void BoxPage::leave() {
  moving_ = nullptr;
  show_.silence();
}

// Cancels one layer per call, in the order in which `build` lets one page cover another, then what
// is carried and what is selected. False means that nothing was left to cancel.
bool BoxPage::back() {
  context_.ui.changed();
  if (stage_) {
    stage_->back();
    return true;
  }
  if (sorter_) {
    sorter_ = nullptr;
    context_.ui.setFocus("menu");
    return true;
  }
  if (showsItems_) {
    showsItems_ = false;
    context_.ui.setFocus("menu");
    return true;
  }
  if (!summaryEntry_.isNone()) {
    summaryEntry_ = {};
    leave();
    return true;
  }
  if (!held_.empty()) {
    held_.clear();
    return true;
  }
  if (selecting_) {
    selecting_ = false;
    marked_.clear();
    return true;
  }
  return false;
}

bool BoxPage::update(double dt) {
  if (stale_ && problem_.empty()) {
    readSaves();
    context_.ui.changed();
  }
  if (sync_) stepSync();
  if (sorter_ && sorter_->closed) {
    // Copied first, because clearing `sorter_` destroys the object that holds it.
    const bool moved = sorter_->moved;
    sorter_ = nullptr;
    context_.ui.setFocus("menu");
    finished({}, moved);
  }
  if (stage_ && stage_->closed) {
    stage_ = nullptr;
    context_.ui.changed();
  }
  const std::string song = stage_ ? stage_->music() : box::Showcase::boxMusic(service_.state(), service_.state().get("boxes")[box_]);
  const char* owner = stage_ ? "editor" : "box";
  if (show_.music.asked(song, owner))
    show_.music.update();
  else
    (void)show_.music.ensure(song, owner);
  return moving_ && moving_->update(dt);
}

// --- saves

void BoxPage::readSaves() {
  stale_ = false;
  // Noted before `sources_` is replaced, since `source()` refers into that vector. The save is
  // found again by its path, not by its position; without a match the first one is taken.
  const std::string before = hasSave() ? source().path : "";
  sources_ = service_.sources();
  const Card& card = context_.shelf.card();
  const SaveRow* active = card.active();
  const std::string chosen = active ? context_.shelf.scope(card).slotFile(active->slot.id) : "";
  source_ = 0;
  for (const std::string& wanted : {chosen, before})  // the later one wins
    for (size_t i = 0; i < sources_.size(); ++i)
      if (!wanted.empty() && sources_[i].path == wanted) source_ = i;
  readSave();
}

void BoxPage::readSave() {
  save_.reset();
  refusal_.clear();
  if (hasSave()) {
    auto read = service_.read(source());
    if (read)
      save_ = std::move(*read);
    else
      refusal_ = read.error();
  }
  // The save may be of a generation with fewer boxes than the last one, so the open box is pulled
  // back into range before listing.
  pcBox_ = std::min(pcBox_, SavedCreatures::boxCount(generation()));
  listSave();
}

void BoxPage::listSave() {
  party_.assign(SavedCreatures::PARTY, {});
  pc_.assign(size_t(SavedCreatures::slotCount(generation())), {});
  if (!save_) return;
  auto entry = [&](box::PcRef place) {
    const Value dez = SavedCreatures::at(save_->record, generation(), place);
    if (dez.isNone()) return Value();
    return Value(table({{"version", source().version},
                        {"generation", generation()},
                        {"dez", dez},
                        {"display", show_.catalog.describe(source().version, dez)}}));
  };
  for (size_t i = 0; i < party_.size(); ++i) party_[i] = entry({true, 0, int(i) + 1});
  for (size_t i = 0; i < pc_.size(); ++i) pc_[i] = entry({false, pcBox_, int(i) + 1});
}

Value BoxPage::at(const Place& place) const {
  if (place.side == Place::Store) return box::Store::at(service_.state(), place.ref());
  // Only the open box is cached. A place in another box is read from the record, and the entry
  // made here has no `display`.
  if (place.side == Place::Pc && place.box != pcBox_) {
    const Value dez = save_ ? SavedCreatures::at(save_->record, generation(), place.pcRef()) : Value();
    return dez.isNone() ? Value() : Value(table({{"version", source().version}, {"generation", generation()}, {"dez", dez}}));
  }
  const std::vector<Value>& row = place.side == Place::Party ? party_ : pc_;
  return place.slot >= 1 && size_t(place.slot) <= row.size() ? row[size_t(place.slot) - 1] : Value();
}

// Steps through a ring that counts from 1: from 1 by -1 with 14 it gives (0 - 1 + 14) % 14 + 1 =
// 14. `by` must not go back further than one round.
static int turned(int at, int by, int count) { return (at - 1 + by + count) % count + 1; }

void BoxPage::stepBox(int by) { box_ = turned(box_, by, box::Store::BOXES); }

void BoxPage::stepPc(int by) {
  pcBox_ = turned(pcBox_, by, SavedCreatures::boxCount(generation()));
  listSave();
}

void BoxPage::stepSave(int by) {
  if (sources_.empty()) return;
  if (std::erase_if(held_, [](const Place& place) { return place.side != Place::Store; }))  // creatures of a save stay there
    context_.say(context_.S("The way to another game leads through the storage box."));
  // `source_` counts from 0 and `turned` from 1, hence the shift both ways.
  source_ = size_t(turned(int(source_) + 1, by, int(sources_.size()))) - 1;
  pcBox_ = 1;
  readSave();
}

}  // namespace launcher
