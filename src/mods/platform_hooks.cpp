/*
 * Offers two steps of the shell to mods, and takes the direct way when no mod wants the hook.
 */
#include "mods/platform_hooks.hpp"

#include "core/service_owner.hpp"
#include "events/runtime.hpp"

namespace mods {

void PlatformHooks::update(events::Runtime& runtime, core::ServiceOwner& game, double dt) {
  if (!runtime.wantsHook(events::Hook::CoreUpdate)) return game.update(dt);
  const Value arguments[] = {Ref<Object>(&game), dt};
  runtime.call(
      events::Hook::CoreUpdate,
      [&](Args a) {
        // The time step that the mod passes on counts, with `dt` as the fallback.
        game.update(argument(a, 1).number(dt));
        return Results();
      },
      arguments);
}

bool PlatformHooks::quitToLauncher(events::Runtime& runtime, FunctionRef<bool()> vanilla) {
  if (!runtime.wantsHook(events::Hook::CoreQuitToLauncher)) return vanilla();
  // Anything but a plain true means no.
  return runtime.call(events::Hook::CoreQuitToLauncher, [&](Args) { return Results(vanilla()); }, {})[0].is(true);
}

}  // namespace mods
