#include "shell/owners.hpp"

#include "gen1/game/owner.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"

namespace shell {
namespace {

// Stands where a generation's rules are still to come: says so, and the drawer leads back.
struct NotPlayable final : core::ServiceOwner {
  RECORD(NotPlayable)
  explicit NotPlayable(Machine& machine) : machine(machine) {}
  void load(const core::LoadOptions&) override {}
  void update(double) override {}
  void handle(const host::Event&) override {}
  void reset() override {}
  void draw() override {
    host::Graphics& g = *machine.host.graphics();
    float width = machine.playfield.window().w, height = machine.playfield.window().h;
    g.clear({0.11f, 0.12f, 0.16f, 1});
    std::string text = std::string(machine.versions.active().displayName) + " cannot be played yet.\nF12 leads back.";
    g.printf(text, 0, height / 2 - 16, width, host::Align::Center);
  }
  Machine& machine;
};
FIELDS(NotPlayable, speedOverride, driverSpeed, capturePath)

core::Services lentBy(Machine& m) {
  core::Services lent = m.services;
  lent.system = &m.system;
  lent.saves = &m.saves;
  lent.carts = &m.carts;
  lent.sound = &m.sound;
  lent.music = &m.music;
  lent.chip = &m.chip;
  lent.viewport = m.host.graphics() ? &m.viewport : nullptr;
  lent.lifecycle = &m.lifecycle;
  lent.optionRows = &m.options;
  lent.restart = [&m] { m.restart(); };
  return lent;
}

}  // namespace

Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation) {
  if (generation == 1) return gen1::makeOwner(lentBy(machine));
  if (generation == 2) return gen2::makeOwner(lentBy(machine));
  return make<NotPlayable>(machine);
}

bool plays(int generation) { return generation <= 2; }

save::Gen2OptionsStore gen2Options(Machine& machine) {
  return {.load = [&machine] { return gen2::Save::loadOptions(lentBy(machine)); },
          .save = [&machine](Table& options) { return gen2::Save::saveOptions(lentBy(machine), options); }};
}

}  // namespace shell
