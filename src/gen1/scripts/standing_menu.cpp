/*
 * Keeps one menu on the game's stack and lets a scene wait on it repeatedly. The rows' callbacks
 * and the waiting scene share one answer slot: ask() fills it, and a choice or a cancel empties it
 * and resumes the scene with the row.
 */
#include "gen1/scripts/standing_menu.hpp"

namespace gen1 {

using Answer = std::shared_ptr<std::function<void(int)>>;

static std::function<void()> chosen(const Answer& answer, int row) {
  return [answer, row] {
    // The slot is emptied before the call, so the resumed scene can store its next question at
    // once; a press while nobody waits does nothing.
    if (auto waiting = std::exchange(*answer, nullptr)) waiting(row);
  };
}

static Ref<render::Menu> build(Game& game, const Answer& answer, const std::vector<std::string>& labels, render::MenuOptions options) {
  std::vector<render::MenuItem> items;
  items.reserve(labels.size());
  for (const std::string& label : labels) items.push_back({label, chosen(answer, int(items.size()) + 1), true});
  options.onCancel = chosen(answer, 0);
  options.keepOnCancel = true;
  return base::make<render::Menu>(game, std::move(items), std::move(options));
}

// answer_ is declared before menu in the class and so exists when build() hands it to the rows.
StandingMenu::StandingMenu(Scene& scene, const std::vector<std::string>& labels, render::MenuOptions options)
    : answer_(std::make_shared<std::function<void(int)>>()), menu(build(scene.game, answer_, labels, std::move(options))), scene_(scene) {
  scene.game.stack->push(menu);
}

StandingMenu::~StandingMenu() { core::leave(*scene_.game.stack, menu.get()); }

int StandingMenu::ask() {
  return scene_.awaitAnswer<int>([&](std::function<void(int)> done) { *answer_ = std::move(done); });
}

}  // namespace gen1
