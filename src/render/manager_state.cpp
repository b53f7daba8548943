/*
 * Shows the mods as a list, with a note on the chosen one in a box below. The rows come from
 * mods_, and list() rebuilds them after a choice or a move; the inner list_ handles the cursor and
 * calls back into choose() and close(). update() looks at the page's own buttons first, and a step
 * that uses one of them does not reach the list.
 */
#include "render/manager_state.hpp"

#include "core/screens.hpp"

namespace render {

FIELDS(ManagerState, screenId, name, isOpaque, isMenu)

ManagerState::ManagerState(core::Game& game, ManagerLinks links) : game_(game), theme_(&Theme::of(game)), mods_(game, std::move(links)) {
  screenId = name = "ManagerState";
  isOpaque = isMenu = true;
  list_ = make<ListMenu>(
      game, game.strings("MODS"), std::vector<ListRow>(),
      ListOptions{.kind = "mods", .onChoose = [this](const ListRow&, ListMenu&) { choose(); }, .onCancel = [this] { close(); }});
  list();
}

void ManagerState::list() {
  list_->rows.clear();
  for (const ModList::Row& row : mods_.rows()) list_->rows.push_back({.label = row.label, .cancel = row.kind == ModList::Kind::Back});
  // No row has number 0, so the next update() of the list writes the note anew even if the cursor
  // stayed.
  noted_ = 0;
}

void ManagerState::choose() {
  if (list_->rows[row()].cancel) return close();
  mods_.choose(row());
  list();
}

void ManagerState::move(int direction) {
  if (!mods_.move(row(), direction)) return;
  // The cursor follows the mod to its new place; a refused move leaves both alone.
  list_->index += direction;
  list();
}

void ManagerState::openOptions() {
  std::vector<ListRow> lines;
  for (const ModList::Option& option : mods_.options(row())) lines.push_back({option.label, option.row});
  if (lines.empty()) return;
  // The callback holds a reference to this page, so mods_ lives as long as the options list does.
  // The mod's row is fixed when the list opens.
  ListOptions options{.onChoose = [alive = Ref<ManagerState>(this), mod = row()](const ListRow& line, ListMenu& list) {
    list.rows[size_t(list.index) - 1].label = alive->mods_.nextOption(mod, line.value);
  }};
  game_.stack->push(make<ListMenu>(game_, game_.strings("OPTIONS"), lines, options));
}

void ManagerState::close() {
  core::leave(*game_.stack, this);
  mods_.restart();
}

void ManagerState::update(double dt) {
  const core::Input& input = *game_.input;
  if (input.wasPressed("left") || input.wasPressed("right")) return move(input.wasPressed("left") ? -1 : 1);
  if (input.wasPressed("start")) return openOptions();
  if (input.wasPressed("select") && note_.size() > 1) {
    page_ = (page_ + 1) % note_.size();
    return;
  }
  list_->update(dt);
  // Stores the current row and compares it with the former one in one go, so pages are made only
  // when the row changed or list() asked for it.
  if (std::exchange(noted_, list_->index) == list_->index) return;
  note_ = TextBox::paginate(theme_->font, mods_.note(row()), 18);
  // The former page number may lie beyond the end of the new note.
  page_ = 0;
}

void ManagerState::draw() {
  if (!theme_->graphics) return;
  list_->draw();
  theme_->font.drawBox(0, 12, 20, 6);
  if (note_.size() > 1) {  // in the frame
    const std::string more = game_.strings("SELECT: MORE");
    theme_->graphics->setColor({});
    theme_->graphics->rectangle(true, {8, 96, float(theme_->font.split(more).size() * 8), 8});
    theme_->graphics->setColor({0, 0, 0});
    theme_->font.draw(more, 8, 96);
  }
  theme_->graphics->setColor({0, 0, 0});
  if (!note_.empty())
    for (size_t i = 0; i < note_[page_].lines.size(); ++i) theme_->font.draw(note_[page_].lines[i], 8, float(112 + i * 16));
  theme_->graphics->setColor({});
}

}  // namespace render
