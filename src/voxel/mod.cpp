/*
 * Connects the diorama to the mod system: it registers the options, listens for game events, wraps
 * two input hooks and publishes functions for other mods. One DioramaLoader, held by a shared
 * pointer in the handlers, carries the state between them. Game ready creates the Diorama, yet its
 * hooks go in only when a level above 0 comes from the menu, when key 6 is pressed, or when
 * setLevel asks for one. After that the input wrappers hold input during a wait, and the published
 * functions read live state.
 */
#include "voxel/mod.hpp"

#include "voxel/diorama.hpp"
#include "voxel/options.hpp"

namespace voxel {
namespace {

using events::Event, events::Hook;

// Only this exists until the player switches the view on; before that no frame is observed.
struct DioramaLoader {
  std::shared_ptr<Diorama> diorama;  // null: the game is not ready, or has no window
  bool tried = false;                // the menu's setting was applied once

  bool installed() const { return diorama && diorama->installed; }
  // Ends the menu's say: once tried is set, followMenu never installs again, so the levels chosen
  // later by key or by setLevel are not overridden from there.
  void install() {
    tried = true;
    if (!diorama) return;
    installHooks(diorama);
    applySettings(*diorama);
  }
  // A level set live wins over the one in the menu, even when it is 0.
  int wanted() const { return diorama ? diorama->live.level.value_or(Settings::levelOf(diorama->mod)) : 0; }
  void followMenu() {
    if (!installed() && !tried && wanted() > 0) install();
  }
};

// The game may offer a function that decides whether the key is available. Without one the key
// counts as free; a call that yields no answer, or anything but true, counts as taken.
bool isKeyFree(const Diorama& b) {
  const Value free = b.game.get("zoomGateOK");
  if (!free.isFunction()) return true;
  const auto answer = events::run(free, {});
  return answer && (*answer)[0].is(true);
}

// While a map is built behind a waiting screen the player cannot move; pressing B ends the wait.
void holdInput(Diorama& b) {
  // The queue is searched before the reset, and the reset also follows a B, so the press that ends
  // the wait is not passed on as a move in the game.
  if (!isPrebuilding(b)) return;
  core::Input& input = *b.game.input;
  for (const auto& [place, button] : *input.pressQueue)
    if (button == "b") {
      endPrebuild(b, "skipped");
      break;
    }
  input.reset();
}

// True: the key belongs to the diorama.
bool press(DioramaLoader& loader, std::string_view key) {
  Diorama* b = loader.diorama.get();
  if (!b) return false;
  const std::string digit = b->game.input->hotkeyKey(key);
  // Key 7 counts only while the view is on; otherwise it falls through to the test for 6 and is
  // left to the game.
  if (digit == "7" && b->installed && b->settings.level > 0) {
    turnCamera(*b);
    return true;
  }
  if (digit != "6" || !isKeyFree(*b)) return false;
  if (!b->installed) loader.install();
  const int level = cycleLevel(*b);
  b->mod.info("voxel view -> %s", Settings::LEVELS[size_t(level)]);
  if (level == 0) showNotice(*b, "VOXEL VIEW: OFF", 2);
  return true;
}

int setLevelLive(DioramaLoader& loader, const Value& wanted) {
  Diorama* b = loader.diorama.get();
  if (!b) return 0;
  // Numbers and text both end up as a whole level from 0 to 3: "2" gives 2, 2.9 gives 2, 7 gives
  // 3, and negative values or NaN give 0.
  double level = wanted.number();
  if (wanted.isText()) level = std::strtod(std::string(wanted.text()).c_str(), nullptr);
  const int whole = level > 0 ? int(std::min(level, 3.)) : 0;  // mods may pass any value
  // Asking for 0 before installation only records it. wanted() then returns 0, so followMenu does
  // not install on behalf of the menu.
  if (!b->installed) {
    if (whole == 0) {
      b->live.level = 0;
      return 0;
    }
    loader.install();
  }
  // Keeps and returns what setLevel reports, which need not be the level asked for.
  return *(b->live.level = setLevel(*b, whole));
}

Value stats(const DioramaLoader& loader) {
  if (!loader.installed()) return table();
  const Diorama& b = *loader.diorama;
  const FrameState& frameState = b.frameState;
  const std::optional<PreBuild>& pre = b.wholes.pre;
  return table(
      {{"capture", frameState.captureMs},
       {"render", frameState.renderMs},
       {"mesh", b.land.buildMs},
       {"avg", frameState.averageMs ? Value(*frameState.averageMs) : Value()},
       {"building", b.job != nullptr},
       {"groundW", b.view.w},
       {"groundH", b.view.h},
       {"renderW", b.framing.width},
       {"renderH", b.framing.height},
       {"verts", b.land.corners},
       {"tris", b.land.triangles},
       {"quality", b.preset().name},
       {"half", frameState.half},
       {"pre", pre ? Value(table({{"kind", pre->first ? "start" : "warp"}, {"done", pre->done}, {"total", pre->total}})) : Value()},
       {"preLast", b.wholes.preLast.empty() ? Value() : Value(b.wholes.preLast)}});
}

Value status(const DioramaLoader& loader) {
  if (!loader.installed()) return table({{"installed", false}, {"level", 0}});
  const Diorama& b = *loader.diorama;
  auto textOr = [](const std::string& text) { return text.empty() ? Value() : Value(text); };
  return table({{"installed", true},
                {"level", b.settings.level},
                {"why", textOr(b.health.why)},
                {"lastError", textOr(b.health.lastError)},
                {"disabled", b.health.stopped},
                {"drawing", b.frameState.shown.has_value() && !b.frameState.flatSince}});
}

}  // namespace

void enter(mods::ModHandle& mod) {
  if (mod.generation && *mod.generation != 3) return mod.warn("Voxel Diorama (Gen 3) only runs on Gen 3 games; nothing installed");
  mod.defineOptions(optionRows());
  const auto loader = std::make_shared<DioramaLoader>();

  // The handle is captured by reference and passed on to the Diorama, so it must outlive both.
  mod.on(Event::GameReady, [loader, &mod](const Value& payload) {
    auto* game = payload["game"].as<gen3::Game>();
    if (!game || !game->renderer || !game->renderer->graphics) return;
    loader->diorama = std::make_shared<Diorama>(*game, mod);
    loader->followMenu();
  });
  for (const Event begins : {Event::SaveLoaded, Event::SaveCreated})
    mod.on(begins, [loader](const Value&) {
      if (loader->diorama) loader->diorama->wholes.sessionBegins = true;
    });
  mod.wrap(Hook::InputStep, [loader](events::Next next, Args arguments) {
    constexpr int SELDOM = 16;  // steps between two checks of the menu
    if (loader->installed()) holdInput(*loader->diorama);
    // Stops for good after the first installation; until then a change in the menu is noticed
    // within 16 logic steps.
    if (!loader->tried && loader->diorama && loader->diorama->game.logicStep % SELDOM == 0) loader->followMenu();
    return next(arguments);
  });
  mod.wrap(Hook::InputKey, [loader](events::Next next, Args arguments) {
    const Value& event = argument(arguments, 1);
    // A key the diorama uses is answered here without calling next, so the rest of the chain does
    // not see it.
    if (event["phase"] == "pressed" && press(*loader, event["key"].text())) return Results(true);
    return next(arguments);
  });

  Table& offered = *mod.published;
  offered.set("version", mod.mod.manifest->get("version"));
  offered.set("level", mod.bound([loader](auto&, Args) { return Results(loader->installed() ? loader->diorama->settings.level : 0); }));
  offered.set("setLevel", mod.bound([loader](auto&, Args a) { return Results(setLevelLive(*loader, argument(a, 0))); }));
  offered.set("status", mod.bound([loader](auto&, Args) { return Results(status(*loader)); }));
  offered.set("stats", mod.bound([loader](auto&, Args) { return Results(stats(*loader)); }));
}

}  // namespace voxel
