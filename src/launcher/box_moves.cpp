// The storage box: moving creatures within the warehouse, within a save, and between the two.
#include "launcher/box_page.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

using box::SavedCreatures;
using box::Store;

// A first choice picks a creature up, the second puts it down; while selecting, a choice marks or
// unmarks instead. Choosing the held place again just lets go.
void BoxPage::choose(const Place& place) {
  dragged_.reset();
  const bool empty = at(place).isNone();
  if (selecting_) {
    if (empty) return;
    if (!marked_.empty() && (marked_[0].side == Place::Store) != (place.side == Place::Store)) marked_.clear();  // only one side at a time
    if (std::erase(marked_, place) == 0) marked_.push_back(place);
    return;
  }
  if (held_.empty()) {
    if (!empty) held_ = {place};
    return;
  }
  // Emptied before put() runs, so nothing stays held if the move fails or a question is cancelled.
  const Places from = std::exchange(held_, {});
  if (std::ranges::find(from, place) == from.end()) put(from, place);
}

static std::vector<box::BoxRef> refsOf(const auto& places) {
  std::vector<box::BoxRef> refs;
  for (const auto& place : places) refs.push_back(place.ref());
  return refs;
}
static std::vector<box::PcRef> pcRefsOf(const auto& places) {
  std::vector<box::PcRef> refs;
  for (const auto& place : places) refs.push_back(place.pcRef());
  return refs;
}

// Needs at least one place in from, whose side counts for the whole group. The two sides pick the
// service call; all but a move within the store need a loaded save.
void BoxPage::put(const Places& from, const Place& to) {
  const bool out = from[0].side == Place::Store, in = to.side == Place::Store;
  if (out && in) return finished(from.size() == 1 ? service_.move(from[0].ref(), to.ref()) : service_.moveGroup(refsOf(from), to.ref()));
  if (!save_) return context_.showError(refusal_.empty() ? "Choose a save." : refusal_);
  if (in) return deposit(from, to, false);
  if (!out) return finished(service_.movePC(source(), pcRefsOf(from), to.pcRef(), {.seen = save_->text}), true);

  std::vector<box::BoxRef> changing;
  // Creatures whose generation differs need a conversion that is agreed to first; the agreed moves
  // go on to withdraw.
  for (const Place& place : from)
    if (!(at(place)["generation"] == generation())) changing.push_back(place.ref());
  if (changing.empty()) return withdraw(from, to, false, {});
  // Captures copies, since the answer may come after this call has returned and its references are
  // gone.
  confirmConversion(changing, source().version, {},
                    [=, this](const box::Migration::Preview& agreed) { withdraw(from, to, false, agreed.moves); });
}

void BoxPage::deposit(const Places& from, const Place& to, bool repair) {
  const auto refs = pcRefsOf(from);
  // If a question was opened, this call ends here; "yes" calls again with repair set, which skips
  // the audit and so cannot ask twice.
  if (!repair && needsRepair(service_.audit(source(), refs), [=, this] { deposit(from, to, true); })) return;
  finished(service_.deposit(source(), refs, to.ref(), {.seen = save_->text, .repair = repair}), true);
}

void BoxPage::withdraw(const Places& from, const Place& to, bool repair, const box::Migration::Moves& moves) {
  const auto refs = refsOf(from);
  if (!repair && needsRepair(service_.audit(source(), refs), [=, this] { withdraw(from, to, true, moves); })) return;
  finished(service_.withdraw(source(), refs, to.pcRef(), {.repair = repair, .moves = moves}), true);
}

// Returns true when it has opened a question; the work in then waits for "yes". Without rows there
// is nothing to ask, and the caller goes on at once.
bool BoxPage::needsRepair(const std::vector<box::Service::AuditRow>& rows, std::function<void()> then) {
  if (rows.empty()) return false;
  const core::Strings& S = context_.S;
  Sheet sheet{.name = "question", .title = S("Needs a change first"), .focus = "no"};
  for (const auto& row : rows) {
    std::string fixes;
    for (const std::string& fix : row.fixes) fixes += (fixes.empty() ? "" : ", ") + fix;
    sheet.rows.push_back(
        {.id = "fix:" + std::to_string(sheet.rows.size() + 1), .text = row.name, .note = LauncherContext::sentence(fixes)});
  }
  sheet.answers = {{.id = "no", .text = S("Cancel"), .press = [] {}},
                   {.id = "yes", .text = S("Repair and go on"), .press = std::move(then)}};
  context_.ui.open(std::move(sheet));
  return true;
}

void BoxPage::finished(const Result<>& done, bool saveToo) {
  marked_.clear();
  selecting_ = false;
  // A pending transfer, or a store that cannot be opened again, is kept in problem_; other errors
  // are shown once the store has been reopened.
  if (!done) {
    if (done.error().starts_with("Box transfer is pending"))
      problem_ = done.error();
    else if (const auto opened = service_.open(); !opened)  // another window may have changed it
      problem_ = opened.error();
    else
      context_.showError(done.error());
  }
  // Done after a failure too, so the page does not go on with an outdated save.
  if (saveToo) {
    readSave();
    context_.reload();
  }
  context_.ui.changed();
}

}  // namespace launcher
