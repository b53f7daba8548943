/*
 * Holds a lock of its own while a task keeps the picture black for 120 steps, repeats the engine's
 * sound and shakes the camera. The last fade then runs out, and the closing callback centres the
 * camera and unlocks the field.
 */
#include "gen3/field/truck_ride.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

static constexpr const char* TRUCK_LOCK = "truck";
static constexpr int DARK_FRAMES = 120, JOLT = 6, ENGINE = 40;  // steps

void rideTruck(Field& field) {
  Game& game = field.game;
  field.lock(TRUCK_LOCK);
  game.tasks.spawn(
      [&field, steps = 0]() mutable {
        Game& game = field.game;
        if (steps % ENGINE == 0 && game.audio) game.audio->playSe("SE_TRUCK_MOVE");
        // Steps 0 to 5 give -1 and steps 6 to 11 give 2, in turns.
        if (steps % JOLT == 0) field.view->setCameraPanning(0, steps / JOLT % 2 ? 2 : -1);
        if (++steps > DARK_FRAMES) return !game.fade->isActive();
        game.fade->clear();  // restarted in every step, so that it stays dark until the ride is over
        game.fade->begin(Fade::FROM_BLACK);
        return false;
      },
      [&field](int) {
        field.view->setCameraPanning(0, 0);
        if (field.game.audio) field.game.audio->playSe("SE_TRUCK_STOP");
        field.unlock(TRUCK_LOCK);
      });
}

}  // namespace gen3
