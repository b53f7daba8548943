/*
 * Gives all listed saves and the warehouse one trainer identity, a small step at a time. The
 * constructor loads the warehouse and lists the saves; `step` then reads each save, settles the
 * target, plans each change in memory and finally commits. Reading and planning are separate
 * passes because `owners_` must know every old identity before the first replacement. The texts
 * read at the start are kept and compared with the disk just before the commit, which hands over
 * all changed files together. The first error ends the run.
 */
#include "box/trainer_id_sync.hpp"

#include <set>

#include "base/save_serializer.hpp"
#include "box/character_set.hpp"
#include "box/saved_creatures.hpp"
#include "core/game_version.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace box {

static constexpr const char* SAVED_OPTIONS = "options.tdat";

TrainerIdSync::TrainerIdSync(const Service::Needs& needs, std::string scope, std::string slot)
    : needs_(needs), scope_(std::move(scope)), slot_(std::move(slot)) {
  // A constructor cannot return a failure, so it goes into `error` and the phase becomes Done. The
  // first `step` then reports the end, and the caller must look at `error`.
  if (auto begun = begin(); !begun) {
    error = begun.error();
    phase_ = Phase::Done;
  }
}

std::optional<std::string> TrainerIdSync::textOf(const std::string& path) {
  auto text = needs_.fs.read(path);
  return text ? std::optional(std::move(*text)) : std::nullopt;
}

Result<> TrainerIdSync::begin() {
  // Comes before all reads, so that whatever it does to the files is already in the texts
  // remembered below.
  if (auto ended = needs_.transfers.recover(); !ended) return fail(ended.error());
  auto stored = Store::load(needs_.fs);
  if (!stored) return fail(stored.error());
  warehouse_ = stored->state;
  boxText_ = stored->text;

  save::SaveData& saves = needs_.saves;
  auto add = [&](const save::Scope& scope, const std::string& cart, const std::string& version) {
    for (const save::SlotListing& slot : saves.listSlots(scope))
      if (slot.exists || !saves.neverSaved(scope, slot.id))
        members_.push_back({.scope = scope.key, .cart = cart, .version = version, .slot = slot.id, .path = scope.slotFile(slot.id)});
  };
  for (const core::Edition& edition : core::GameVersion::editions()) add(saves.edition(edition.id), "", std::string(edition.id));
  const Value carts = saves.loadOptions()->get("carts");
  // The base version is provisional: `read` replaces it when the save names its own.
  for (const std::string& cart : saves.cartsWithSlots()) add(saves.cart(cart), cart, std::string(carts[cart]["base"].text()));
  optionsText_ = textOf(SAVED_OPTIONS);  // read after the lists, since listing may register an unknown slot
  return {};
}

bool TrainerIdSync::step() {
  if (phase_ == Phase::Done) return true;
  Result<> done;
  if (phase_ == Phase::Commit) {
    done = commit();
    phase_ = Phase::Done;
  } else {
    const bool reading = phase_ == Phase::Read;
    if (at_ < members_.size()) {
      Member& member = members_[at_++];
      done = reading ? read(member) : plan(member);
    }
    // The last save of a pass also ends the pass within the same call. Two saves take five calls:
    // two to read, two to plan and one to commit. Without any save the first call goes straight to
    // `chooseTarget`, which fails for lack of a target.
    if (done && at_ == members_.size()) {
      if (reading) done = chooseTarget();
      phase_ = reading ? Phase::Plan : Phase::Commit;
      // Reset only for planning; afterwards `at_` stays at the end, so `progress` does not fall
      // back while the commit is due.
      if (reading) at_ = 0;
    }
  }
  if (!done) {
    error = done.error();
    phase_ = Phase::Done;
  }
  return phase_ == Phase::Done;
}

double TrainerIdSync::progress() const {
  if (phase_ == Phase::Done) return 1;
  const double all = double(members_.size()), before = phase_ == Phase::Read ? 0 : all;
  // The commit counts as one more unit: with two saves, one read gives 1/5 and all planned gives
  // 4/5. The cap matters from 50 saves on, where 100/101 would exceed 0.99; 1 is kept for a
  // finished run.
  return std::min(0.99, (before + double(at_)) / std::max(1.0, 2 * all + 1));
}

// --- reading

Result<> TrainerIdSync::check(const Member& member) {
  // Runs when a save is read and again just before writing, since a trade may begin between two
  // steps.
  save::SaveData& saves = needs_.saves;
  if (!member.cart.empty() && saves.slotSealBroken(saves.cart(member.cart), member.slot)) return fail("A save's seal is broken.");
  const auto trading = saves.tradePending(member.path);
  if (!trading) return fail(trading.error());
  return *trading ? fail("Finish the pending online trade before using ID Sync.") : Result<>();
}

Result<> TrainerIdSync::read(Member& member) {
  if (auto sound = check(member); !sound) return sound;
  const auto text = textOf(member.path);
  const auto save = text ? SaveSerializer::decode(*text) : fail("");
  if (!save) return fail("A save could not be read: " + member.path);
  member.text = *text;
  member.save = *save;
  if (member.save->has("version")) member.version = member.save->get("version").text();
  member.generation = save::generationOf(*member.save, {member.version});
  const core::Edition* edition = core::GameVersion::find(member.version);
  const auto profile = TrainerIdentity::profile(member.save, member.generation);
  // The data, the version and the trainer profile must agree, because the later replacement is
  // chosen by generation.
  if (!edition || !profile || edition->generation != member.generation)
    return fail("A save has an incomplete or mismatched trainer profile: " + member.path);
  // Remains the old identity to the end; `replaceInEntry` compares depositors with it.
  member.profile = *profile;
  // Taken before the trainer changes, since afterwards the old progress could no longer be found
  // in the warehouse.
  member.giftKey = GiftEggs::identity(member.source(), *save);
  for (int generation = 1; generation <= 3; ++generation)  // the player's creatures may have been moved to any generation
    owners_.insert_or_assign(TrainerIdentity::key(generation, profile->id, profile->name, profile->sid.value_or(0)), *profile);
  // A copy, so filling in a missing secret id later leaves the member's own profile alone.
  if (member.scope == scope_ && member.slot == slot_) target_ = *profile;
  return {};
}

// Every stored or withdrawn creature, with its earlier forms.
template <class F>
static void eachForm(const Table& store, F body) {
  auto entry = [&](const Value& one) {
    body(one);
    // Goes one level down, which is enough because StoreCheck refuses archives within archives.
    if (const Table* archives = one["archives"].table())
      for (const auto& [i, form] : *archives) body(form);
  };
  // Needs every box to exist with its `mons` table, as `StoreCheck::state` demands; nothing is
  // tested here.
  for (int box = 1; box <= Store::BOXES; ++box)
    for (const auto& [slot, one] : *store.get("boxes")[box]["mons"].table()) entry(one);
  if (const Table* gone = store.get("departures").table())
    for (const auto& [id, departure] : *gone) entry(departure["entry"]);
}

Result<> TrainerIdSync::fits(int generation) const {
  static constexpr size_t LONGEST = 7;
  // Gen 3 names go through CharacterSet, those of the other generations through their name codes.
  if (generation == 3)
    return CharacterSet::fit(target_->name, LONGEST, 3) ? Result<>() : fail("The trainer name cannot be represented in a Gen 3 save.");
  const auto codes = TrainerIdentity::nameCodes(target_->name, generation);
  return codes ? Result<>() : fail(codes.error());
}

Result<> TrainerIdSync::chooseTarget() {
  if (!target_) return fail("The selected save has no complete trainer identity.");
  if (!target_->sid) {  // chosen so that shiny creatures of the first save with a secret id stay shiny
    const auto third = std::ranges::find(members_, 3, &Member::generation);
    // Shininess in Gen 3 depends on id xor secret id, so that result is carried over. With secret
    // id 12 and id 10 it is 6; a target id of 5 then gets the secret id 3, and 5 xor 3 is 6 again.
    // This counts on each Gen 3 profile having a secret id. Without a Gen 3 save it becomes 0.
    target_->sid = third == members_.end() ? 0 : *third->profile.sid ^ third->profile.id ^ target_->id;
  }
  std::set<int> generations;
  for (const Member& member : members_) generations.insert(member.generation);
  // Stored creatures and their earlier forms can belong to generations of which no save exists.
  // The name must fit those too, and this is settled before anything is changed.
  if (boxText_) eachForm(*warehouse_, [&](const Value& entry) { generations.insert(entry["generation"].whole()); });
  for (int generation : generations)
    if (auto fit = fits(generation); !fit) return fit;
  return {};
}

Result<> TrainerIdSync::plan(Member& member) {
  // Alters the decoded save in memory. The result tells whether anything changed, so that
  // untouched saves need not be written.
  const auto changed = TrainerReplacer(*target_, owners_, report).save(*member.save, member.generation);
  if (!changed) return fail(member.path + ": " + changed.error());
  member.changed = *changed;
  return {};
}

// --- writing

// The warehouse identifies saves by their playthrough ids.
void TrainerIdSync::link(Member& member, const Value& options) {
  Table& meta = member.save->child("meta");
  const std::string known(save::playthroughIdOf(*member.save));
  std::string id = known;
  // The save's own id comes first, then the one remembered in the options for this slot, and a new
  // one only when both are empty. This keeps existing links to the save valid.
  if (id.empty()) id = options["playthroughIds"][member.scope][member.slot].text();
  if (id.empty()) id = needs_.saves.newPlaythroughId();
  const Value cart = member.cart.empty() ? Value() : Value(member.cart);
  // A save whose trainer was already right must still be written if its id or cart is new, or the
  // link would name something the file lacks.
  member.changed |= known != id || (!cart.isNone() && !(meta.get("cartId") == cart));
  meta.set("playthroughId", id);
  if (!cart.isNone()) meta.set("cartId", cart);
  const std::string key = member.version + "/" + id;
  warehouse_->child("syncMembers")
      .set(std::string_view(key),
           table({{"version", member.version}, {"playthroughId", id}, {"path", member.path}, {"cartId", cart}, {"slotId", member.slot}}));
}

Result<> TrainerIdSync::replaceInEntry(const Value& entry) {
  const int generation = entry["generation"].whole();
  const auto changed = TrainerReplacer(*target_, owners_, report).creature(*entry["dez"].table(), generation, nullptr);
  if (!changed) return fail(changed.error());
  // `display` is derived from the creature's data, so it is described anew after a change.
  if (*changed) entry.table()->set("display", needs_.catalog.describe(entry["version"].text(), entry["dez"]));
  if (const Table* archives = entry["archives"].table())
    for (const auto& [i, form] : *archives)
      if (auto done = replaceInEntry(form); !done) return done;
  if (generation != 3 || entry["depositorId"].isNone()) return {};
  // The id fills the lower 16 bits and the secret id the upper 16: id 1 with secret id 2 gives
  // 131073.
  auto packed = [](const TrainerProfile& who) { return uint32_t(who.id) | uint32_t(who.sid.value_or(0)) << 16; };
  for (const Member& member : members_) {
    // Without a slot id the packed number alone decides. With one, the slot, version and cart must
    // match as well, which tells apart saves that share a trainer.
    const bool his = member.generation == 3 && entry["depositorId"] == packed(member.profile) &&
                     (entry["slotId"].isNone() ||
                      (entry["slotId"] == member.slot && entry["version"] == member.version && entry["cartId"].text() == member.cart));
    if (!his) continue;
    entry.table()->set("depositorId", packed(*target_));
    // The depositor now holds the new number, so comparing it with further saves would no longer
    // be about the old owner.
    break;
  }
  return {};
}

Result<> TrainerIdSync::replaceInWarehouse() {
  for (int box = 1; box <= Store::BOXES; ++box)
    for (const auto& [slot, entry] : *warehouse_->get("boxes")[box]["mons"].table())
      if (auto done = replaceInEntry(entry); !done) return done;
  if (const Table* gone = warehouse_->get("departures").table())
    for (const auto& [id, departure] : *gone) {
      const Value entry = departure["entry"];
      if (auto done = replaceInEntry(entry); !done) return done;
      // Worked out after the replacement, as it depends on the creature's changed data. An empty
      // result is stored as none, not as empty text.
      const std::string identity = SavedCreatures::identity(entry["generation"].whole(), entry["dez"]);
      departure.table()->set("identity", identity.empty() ? Value() : Value(identity));
    }
  for (const Member& member : members_) {  // progress towards gift eggs moves to the new identity
    const std::string now = GiftEggs::identity(member.source(), member.save);
    const Value reached = warehouse_->get("progress")[member.giftKey];
    // An unchanged key must be skipped, or the removal below would delete the progress just
    // written.
    if (reached.isNone() || now == member.giftKey) continue;
    Table& progress = warehouse_->child("progress");
    // Several saves can end up with the same identity. The higher count wins and they are not
    // added: 3 and 5 give 5.
    progress.set(std::string_view(now), std::max(reached.number(), progress.get(std::string_view(now)).number()));
    progress.set(std::string_view(member.giftKey), {});
  }
  return {};
}

Result<> TrainerIdSync::unchangedOnDisk() {
  // Missing files are compared too, so a file created or deleted since the start also counts as a
  // change.
  if (textOf(SAVED_OPTIONS) != optionsText_ || textOf(Store::PATH) != boxText_)
    return fail("Save settings or Box changed. Run ID Sync again.");
  for (const Member& member : members_) {
    if (auto sound = check(member); !sound) return sound;
    if (textOf(member.path) != member.text) return fail("A save changed. Run ID Sync again.");
  }
  return {};
}

Result<> TrainerIdSync::commit() {
  const double now = double(needs_.clock.wall());
  const Value options = needs_.saves.loadOptions();
  std::vector<JournalJob> jobs;
  for (Member& member : members_) {
    // Must come before the test of `changed`, which it can set. Without a warehouse file there is
    // nothing to link.
    if (boxText_) link(member, options);
    if (!member.changed) continue;
    Table& meta = member.save->child("meta");
    meta.set("savedAt", now);
    meta.set(save::TRANSFER, needs_.saves.newPlaythroughId());
    const auto text = SaveSerializer::encode(member.save);
    if (!text) return fail(text.error());
    jobs.push_back({.path = member.path, .before = member.text, .after = *text});
  }
  // Counted before the warehouse is added, so that the two can be told apart at the end.
  const size_t saves = jobs.size();
  if (boxText_) {
    if (auto stamped = replaceInWarehouse(); !stamped) return stamped;
    auto text = SaveSerializer::encode(warehouse_);
    // Compared before the revision and time are set, as those would make every text differ. Only a
    // warehouse with real changes gets a new revision and is encoded a second time; a failure of
    // either encoding is caught below.
    if (text && *text != *boxText_) {
      if (warehouse_->child("syncMembers").size() > MAX_LINKS) return fail("ID Sync exceeds the 240-save cloud Box limit.");
      warehouse_->set("revision", warehouse_->get("revision").number() + 1);
      warehouse_->set("savedAt", now);
      text = SaveSerializer::encode(warehouse_);
      if (text) jobs.push_back({.path = Store::PATH, .before = *boxText_, .after = *text});
    }
    if (!text) return fail(text.error());
  }
  // Placed directly before the commit to leave little time for other changes. The jobs were built
  // from the old texts and would otherwise overwrite newer data.
  if (auto same = unchangedOnDisk(); !same) return same;
  if (jobs.empty()) return {};
  if (auto done = needs_.transfers.commitIdentity(jobs); !done) return done;
  // Set only after a successful commit, so a failed run reports no written saves.
  written = int(saves);
  boxUpdated = jobs.size() > saves;
  return {};
}

}  // namespace box
