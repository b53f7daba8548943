#include "voxel/mod.hpp"

#include "voxel/bridge.hpp"
#include "voxel/options.hpp"

namespace voxel {
namespace {

using events::Event, events::Hook;

// Only this exists until the player switches the view on; before that no frame is observed.
struct Diorama {
  std::shared_ptr<Bridge> bridge;  // null: the game is not ready, or has no window
  bool tried = false;              // the menu's setting was applied once

  bool installed() const { return bridge && bridge->installed; }
  void install() {
    tried = true;
    if (!bridge) return;
    installHooks(bridge);
    choose(*bridge);
  }
  int wanted() const { return bridge ? bridge->live.level.value_or(Settings::levelOf(bridge->mod)) : 0; }
  void followMenu() {
    if (!installed() && !tried && wanted() > 0) install();
  }
};

bool isKeyFree(const Bridge& b) {
  const Value free = b.game.get("zoomGateOK");
  if (!free.isFunction()) return true;
  const auto answer = events::run(free, {});
  return answer && (*answer)[0].is(true);
}

// While a map is built behind a waiting screen the player cannot move; pressing B ends the wait.
void holdInput(Bridge& b) {
  if (!preActive(b)) return;
  core::Input& input = *b.game.input;
  for (const auto& [place, button] : *input.pressQueue)
    if (button == "b") {
      endPre(b, "skipped");
      break;
    }
  input.reset();
}

// True: the key belongs to the diorama.
bool press(Diorama& diorama, std::string_view key) {
  Bridge* b = diorama.bridge.get();
  if (!b) return false;
  const std::string digit = b->game.input->hotkeyKey(key);
  if (digit == "7" && b->installed && b->settings.level > 0) {
    turnCamera(*b);
    return true;
  }
  if (digit != "6" || !isKeyFree(*b)) return false;
  if (!b->installed) diorama.install();
  const int level = cycleLevel(*b);
  b->mod.info("voxel view -> %s", Settings::LEVELS[size_t(level)]);
  if (level == 0) tell(*b, "VOXEL VIEW: OFF", 2);
  return true;
}

int setLevelLive(Diorama& diorama, const Value& wanted) {
  Bridge* b = diorama.bridge.get();
  if (!b) return 0;
  double level = wanted.number();
  if (wanted.isText()) level = std::strtod(std::string(wanted.text()).c_str(), nullptr);
  const int whole = level > 0 ? int(std::min(level, 3.)) : 0;  // mods may pass any value
  if (!b->installed) {
    if (whole == 0) return b->live.level = 0, 0;
    diorama.install();
  }
  return *(b->live.level = setLevel(*b, whole));
}

Value stats(const Diorama& diorama) {
  if (!diorama.installed()) return table();
  const Bridge& b = *diorama.bridge;
  const Passes& passes = b.passes;
  const std::optional<PreBuild>& pre = b.wholes.pre;
  return table(
      {{"capture", passes.captureMs},
       {"render", passes.renderMs},
       {"mesh", b.land.buildMs},
       {"avg", passes.averageMs ? Value(*passes.averageMs) : Value()},
       {"building", b.job != nullptr},
       {"groundW", b.view.w},
       {"groundH", b.view.h},
       {"renderW", b.framing.width},
       {"renderH", b.framing.height},
       {"verts", b.land.corners},
       {"tris", b.land.triangles},
       {"quality", b.preset().name},
       {"half", passes.half},
       {"pre", pre ? Value(table({{"kind", pre->first ? "start" : "warp"}, {"done", pre->done}, {"total", pre->total}})) : Value()},
       {"preLast", b.wholes.preLast.empty() ? Value() : Value(b.wholes.preLast)}});
}

Value status(const Diorama& diorama) {
  if (!diorama.installed()) return table({{"installed", false}, {"level", 0}});
  const Bridge& b = *diorama.bridge;
  auto textOr = [](const std::string& text) { return text.empty() ? Value() : Value(text); };
  return table({{"installed", true},
                {"level", b.settings.level},
                {"why", textOr(b.health.why)},
                {"lastError", textOr(b.health.lastError)},
                {"disabled", b.health.stopped},
                {"drawing", b.passes.shown.has_value() && !b.passes.flatSince}});
}

}  // namespace

void enter(mods::ModHandle& mod) {
  if (mod.generation && *mod.generation != 3) return mod.warn("Voxel Diorama (Gen 3) only runs on Gen 3 games; nothing installed");
  mod.defineOptions(optionRows());
  const auto diorama = std::make_shared<Diorama>();

  mod.on(Event::GameReady, [diorama, &mod](const Value& payload) {
    auto* game = payload["game"].as<gen3::Game>();
    if (!game || !game->renderer || !game->renderer->graphics) return;
    diorama->bridge = std::make_shared<Bridge>(*game, mod);
    diorama->followMenu();
  });
  for (const Event begins : {Event::SaveLoaded, Event::SaveCreated})
    mod.on(begins, [diorama](const Value&) {
      if (diorama->bridge) diorama->bridge->wholes.sessionBegins = true;
    });
  mod.wrap(Hook::InputStep, [diorama](events::Next next, Args arguments) {
    constexpr int SELDOM = 16;  // steps between two checks of the menu
    if (diorama->installed()) holdInput(*diorama->bridge);
    if (!diorama->tried && diorama->bridge && diorama->bridge->game.logicStep % SELDOM == 0) diorama->followMenu();
    return next(arguments);
  });
  mod.wrap(Hook::InputKey, [diorama](events::Next next, Args arguments) {
    const Value& event = argument(arguments, 1);
    if (event["phase"] == "pressed" && press(*diorama, event["key"].text())) return Results(true);
    return next(arguments);
  });

  Table& offered = *mod.published;
  offered.set("version", mod.mod.manifest->get("version"));
  offered.set("level", mod.bound([diorama](auto&, Args) { return Results(diorama->installed() ? diorama->bridge->settings.level : 0); }));
  offered.set("setLevel", mod.bound([diorama](auto&, Args a) { return Results(setLevelLive(*diorama, argument(a, 0))); }));
  offered.set("status", mod.bound([diorama](auto&, Args) { return Results(status(*diorama)); }));
  offered.set("stats", mod.bound([diorama](auto&, Args) { return Results(stats(*diorama)); }));
}

}  // namespace voxel
