#include "gen3/video/ui.hpp"

namespace gen3 {

Ui::Ui(Game& game, host::Graphics* graphics)
    : game(game),
      graphics(graphics),
      assets(game.services, graphics),
      font(graphics,
           [&game](std::string_view file) { return game.cache.read(game.cache.paths.CACHE_ROOT + "/font/" + std::string(file)); }),
      pictures(game, assets),
      chrome(graphics, pictures),
      window(graphics, font, pictures),
      message(game),
      choice(game) {
  game.ui = this;
  game.messageBox = &message;
  game.choice = &choice;
  game.fade = &fade;
}

Ui::~Ui() {
  game.ui = nullptr;
  game.messageBox = nullptr;
  game.choice = nullptr;
  game.fade = nullptr;
}

}  // namespace gen3
