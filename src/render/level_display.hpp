// `LevelDisplay`: whether a creature's level shows in a status box: a mod may keep it secret.
#pragma once

#include "core/game.hpp"

namespace render {

struct LevelDisplay {
  static bool visible(const Value& dez, std::string_view context, core::Game& game) {  // "battle.player", "battle.enemy"
    if (!game.runtime.wantsHook(events::Hook::KivvetLevelVisible)) return true;
    const Value arguments[] = {dez, context, Ref<Object>(&game)};
    auto shown = [](Args) { return Results(true); };
    return !game.runtime.call(events::Hook::KivvetLevelVisible, shown, arguments)[0].is(false);
  }
};

}  // namespace render
