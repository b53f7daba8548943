/*
 * Lets a conversation put the same menu to the player repeatedly. The menu's rows and its cancel
 * share one answer slot, which ask() fills and the first choice empties.
 */
#include "render/standing_menu.hpp"

namespace render {

using Answer = std::shared_ptr<std::function<void(int)>>;

static std::function<void()> chosen(const Answer& answer, int row) {
  return [answer, row] {
    // Emptied before the call, so a choice made while nothing is asked does nothing, and a
    // callback set during the call is not wiped.
    if (auto waiting = std::exchange(*answer, nullptr)) waiting(row);
  };
}

static Ref<Menu> build(core::Game& game, const Answer& answer, const std::vector<std::string>& labels, MenuOptions options) {
  std::vector<MenuItem> items;
  items.reserve(labels.size());
  for (const std::string& label : labels) items.push_back({label, chosen(answer, int(items.size()) + 1), true});
  options.onCancel = chosen(answer, 0);
  options.keepOnCancel = true;
  return make<Menu>(game, std::move(items), std::move(options));
}

StandingMenu::StandingMenu(Conversation& talk, const std::vector<std::string>& labels, MenuOptions options)
    : answer_(std::make_shared<std::function<void(int)>>()), menu(build(talk.game, answer_, labels, std::move(options))), talk_(talk) {
  talk.game.stack->push(menu);
}

StandingMenu::~StandingMenu() { core::leave(*talk_.game.stack, menu.get()); }

int StandingMenu::ask() {
  return talk_.awaitAnswer<int>([&](std::function<void(int)> done) { *answer_ = std::move(done); });
}

}  // namespace render
