/*
 * Connects a game with its field and drives both, step by step. The constructor puts its services
 * into `Game`, `start` loads the session's map, `update` advances the clock and then either the
 * battle or the field, and the destructor stops the field and withdraws what points into this
 * object.
 */
#include "gen3/field/runtime.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/rematches.hpp"
#include "gen3/field/roamer.hpp"
#include "gen3/field/safari_park.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

Runtime::Runtime(Game& game) : game(game), field(game), itemUse_(game), learnMove_(game) {
  game.itemUse = &itemUse_;
  game.learnMove = &learnMove_;
  auto roamer = std::make_unique<WanderingDez>(game);
  auto safari = std::make_unique<SafariPark>(game);
  if (game.space) {  // specials for scripts; `RoamerRelease` takes the species from the first argument
    constexpr int FIRST_ARGUMENT = 0x8004;
    auto offer = [&](const char* name, std::function<void()> does) {
      game.space->specials[name] = [does = std::move(does)](ScriptContext&) {
        does();
        return Space::SpecialAnswer();
      };
    };
    // These pointers are taken before the objects are moved into `game.small` below. Moving a
    // `unique_ptr` leaves its object at the same address, so they stay valid while `game.small`
    // keeps the objects.
    offer("SafariEnter", [park = safari.get()] { park->enter(); });
    offer("SafariLeave", [park = safari.get(), &game] { park->reset(*game.session); });
    offer("RoamerRelease", [dez = roamer.get(), &game] { dez->release(game.flags.getVar(game.space->store(), FIRST_ARGUMENT)); });
  }
  game.small.roamer = std::move(roamer);
  game.small.safari = std::move(safari);
  game.small.vsSeeker = std::make_unique<Rematches>(field);
}
Runtime::~Runtime() {
  stop();
  game.itemUse = nullptr;
  game.learnMove = nullptr;
  game.small.vsSeeker = std::make_unique<VsSeeker>();  // `Rematches` refers to this field
}

Result<> Runtime::start(std::string_view reason) {
  const Gen3Session& session = *game.session;
  if (field.travel->continueAtHealer()) reason = "heal";
  // Checked before the script space and the field begin, so an unknown map leaves both unstarted.
  if (!field.map->defOf(session.map)) return fail("there is no map " + session.map);
  if (game.space) game.space->begin();
  field.start();
  game.map.nextEnterVia = reason;
  if (!field.map->load(session.map, {.x = session.x, .y = session.y, .facing = session.facing})) return fail("the map cannot be loaded");
  return {};
}

void Runtime::stop() {
  if (!field.running()) return;
  if (game.space) {
    // The session is saved from the script space before that is finished.
    game.space->persistSession();
    game.space->finish();
  }
  field.stop();
  if (game.battle) game.battle->reset();
  field.battles->reset();
  field.objects->reset();
  game.tasks.clear();
  game.map = {};
  game.player->stepDone = {};
}

// The owner has already stepped screens and windows.
void Runtime::update(double dt) {
  Table& time = *game.session->playTime;
  // One frame is carried upwards: 59 frames become 0 and add a second, and the loop ends at the
  // first unit that does not overflow. Hours that would reach 1000 are not written, so they stay
  // at 999.
  int carry = 1;
  for (auto [field, most] : {std::pair("frames", 60), {"seconds", 60}, {"minutes", 60}, {"hours", 1000}}) {
    const int value = std::clamp(time.get(field).whole(), 0, most) + carry;
    carry = value >= most;
    if (!carry || most < 1000) time.set(std::string_view(field), carry ? 0 : value);
    if (!carry) break;
  }
  field.runDeferred();
  // During a battle neither the field nor its weather advances.
  if (game.battle && game.battle->isActive()) return game.battle->update(dt);
  if (auto stepped = guard([&] { field.update(dt); }); !stepped) {
    Logger::error("[game3/field] this step of the field failed: %s", stepped.error());
    field.unlock();
  }
  field.weatherService->update();
}

void Runtime::draw(const FieldPass& pass) {
  // The game's own painter goes first; the view draws if there is none or it returns false.
  if (!game.fieldPainter || !game.fieldPainter(pass)) field.view->draw(pass);
}

}  // namespace gen3
