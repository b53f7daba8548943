#include "shell/islands.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace shell {

using gen3::HostBridge;

namespace {

// The controls on the screen stay those of the game at home.
struct LentTouch final : core::TouchOverlay {
  core::TouchOverlay* own = nullptr;
  void init(core::Game*, std::function<void(std::string_view, bool)>, std::function<bool()>) override {}
  void applyOptions(const Value&) override {}
  bool touchpressed(int id, double x, double y) override { return own->touchpressed(id, x, y); }
  void touchmoved(int id, double x, double y) override { own->touchmoved(id, x, y); }
  void touchreleased(int id, double x, double y) override { own->touchreleased(id, x, y); }
  void reset() override { own->reset(); }
  void noteGamepad() override { own->noteGamepad(); }
  void joystickremoved() override { own->joystickremoved(); }
  void draw() override { own->draw(); }
};

}  // namespace

// What each running game has for itself.
struct Islands::Ground {
  explicit Ground(host::Clock& clock) : pacing(clock) {}
  core::GameVersion versions;
  core::Caches caches;
  core::Pacing pacing;
  LentTouch touch;
};

Islands::Islands(Machine& machine) : m_(machine) {}
Islands::~Islands() = default;

// The save as the bridge reads it, and afterwards as its own game does.
template <class F>
auto Islands::bridged(Home& home, F body) {
  struct Names {
    Home& home;
    ~Names() {
      if (home.takeBack) home.takeBack(*home.game.save);
    }
  } names{home};
  if (home.lend) home.lend(*home.game.save);
  return body(HostBridge{*guest_, guest_->schema(), home.game.save, home.game.data});
}

void Islands::write(const std::shared_ptr<Home>& home, HostBridge::Write how) {
  if (active()) bridged(*home, [&](const HostBridge& bridge) { bridge.write(*guest_->session, how); });
}

Results Islands::enter(const std::shared_ptr<Home>& home, const Value& options) {
  if (home->game.playing().empty()) return {Value(), "no save"};
  if (active()) {  // he is there already
    if (!options["alreadyOnMap"].is(true) && options["map"].isText() && guest_->field)
      guest_->field->request(options["map"].text(), options["x"].whole(), options["y"].whole(), options["facing"].text("down"), {});
    Logger::info("[game3] enterFromHost skipped — already active (adopt)");
    return Value(guest_->session);
  }
  static constexpr std::string_view EDITIONS[] = {"brakken", "sollow"};
  const auto edition = std::ranges::find_if(EDITIONS, [&](std::string_view id) { return m_.importer.cacheReady(id); });
  if (edition == std::end(EDITIONS)) return {Value(), "the islands' cartridge was not added yet"};

  if (!ground_) ground_ = std::make_unique<Ground>(m_.clock);
  ground_->versions.set(*edition);
  ground_->pacing.speed = m_.pacing.speed;
  const core::Services& of = home->game.services;
  core::Services lent{of.runtime,      ground_->versions, of.version, of.cache,        of.persistence,
                      ground_->caches, of.clock,          of.chance,  ground_->pacing, of.input};
  lent.host = of.host, lent.display = of.display, lent.system = of.system, lent.viewport = of.viewport;
  lent.lifecycle = of.lifecycle, lent.optionRows = of.optionRows;
  if ((ground_->touch.own = of.touch)) lent.touch = &ground_->touch;

  m_.music.stop(), m_.sound.stop();
  home_ = home;
  guest_ = make<gen3::Owner>(lent, m_.importer);
  guest_->visit = gen3::Visit{.options = home->game.options,
                              .writeOptions = [home] { home->game.writeOptions(); },
                              .save =
                                  [this, home] {
                                    write(home, HostBridge::Write::Home);  // who loads this save stands at home
                                    return home->save();
                                  },
                              .giveUp = [this] { leaving_ = givenUp_ = true; },
                              .goHome =
                                  [this](std::string_view map, int x, int y, std::string_view facing) {
                                    return goHome(table({{"map", map}, {"x", x}, {"y", y}, {"facing", facing}}))[0].truthy();
                                  }};
  const auto begun = guard([&]() -> Result<> {
    guest_->load({});
    const auto session = bridged(*home, [&](const HostBridge& bridge) { return bridge.enter(options); });
    Logger::info("[game3] enterFromHost map=%s alreadyOnMap=%s reason=%s", session->map, options["alreadyOnMap"].is(true),
                 options["reason"].text("ferry"));
    return guest_->receive(session, options["reason"].text("ferry"));
  });
  if (!begun) {
    Logger::error("[game3] nobody can enter the islands: %s", begun.error());
    leaving_ = true;
    return {Value(), begun.error()};
  }
  m_.pacing.fixedStep.endFrame();
  return Value(guest_->session);
}

// He is written down and stands at home at once; the islands sink after this frame, for this may be one of their own steps.
Results Islands::goHome(const Value& options) {
  if (!home_ || home_->game.playing().empty()) return {Value(), "no save"};
  write(home_, HostBridge::Write::Home);
  if (guest_) {
    leaving_ = true;
    ground_->pacing.fixedStep.endFrame();
  }
  home_->arrive(HostBridge::landing(home_->generation, options));
  return true;
}

void Islands::follow(Ref<core::ServiceOwner>& driven) {
  if (!guest_) return;
  if (leaving_) return end(driven);
  if (driven.get() == guest_.get()) {
    if (home_->tidy) home_->tidy();
    if (!waiting_->capturePath.empty())
      guest_->capturePath = std::exchange(waiting_->capturePath, {});  // scripted runs know only that game
    return;
  }
  waiting_ = driven;
  guest_->speedOverride = driven->speedOverride, guest_->driverSpeed = driven->driverSpeed;
  guest_->askFirst = driven->askFirst, guest_->returnToLauncher = driven->returnToLauncher;
  driven = guest_;
}

void Islands::end(Ref<core::ServiceOwner>& driven) {
  if (!guest_) return;
  if (waiting_) driven = std::exchange(waiting_, nullptr);
  if (auto ended = guard([&] { guest_->reset(); }); !ended) Logger::warn("[game3] %s", ended.error());
  guest_ = nullptr;
  home_->resume();
  leaving_ = false;
  if (std::exchange(givenUp_, false)) home_->title();
}

// Mods pass their handle and their game first, as the services of this kind have it.
Value Islands::lentTo(Home given) {
  auto home = home_ = std::make_shared<Home>(std::move(given));
  auto bridge = table({
      {"SAVE_KEY", HostBridge::SAVE_KEY},
      {"enterFromHost", function([this, home](Args a) { return enter(home, argument(a, 2)); })},
      {"returnToHost", function([this](Args a) { return goHome(argument(a, 2)); })},
      {"persistSessionOnly", function([this, home](Args) { return write(home, HostBridge::Write::Aside), Results(); })},
      {"persistFlags", function([home](Args a) { return HostBridge::persistFlags(*home->game.save, argument(a, 2)), Results(); })},
      {"getSidecar", function([](Args a) -> Results {
         const Value save = argument(a, 0);
         return Value(save.table() ? HostBridge::getSidecar(*save.table()) : table());
       })},
  });
  return table({{"Bridge", bridge}, {"install", function([](Args) { return Results(); })}, {"isActive", function([this](Args) -> Results {
                                                                                              return active();
                                                                                            })}});
}

}  // namespace shell
