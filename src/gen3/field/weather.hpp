// `Weather`: what the sky of the current map does. It names the weathers, keeps the player's, and leads the engine that shows them.
#pragma once

#include "base/rooms.hpp"
#include "host/graphics.hpp"

namespace render {
class Renderer;
}

namespace gen3 {

class Field;
class DunmereWeather;

class Weather {
 public:
  enum Id {
    NONE,
    SUNNY_CLOUDS,
    SUNNY,
    RAIN,
    SNOW,
    RAIN_THUNDERSTORM,
    FOG_HORIZONTAL,
    VOLCANIC_ASH,
    SANDSTORM,
    FOG_DIAGONAL,
    UNDERWATER,
    SHADE,
    DROUGHT,
    DOWNPOUR,
    UNDERWATER_BUBBLES,
    ABNORMAL,
    ROUTE_CYCLE_A = 20,
    ROUTE_CYCLE_B
  };

  explicit Weather(Field& field);
  ~Weather();

  int get() const { return current_; }
  int getSaved() const;
  void setWeather(int id);                // with the next fade, or at once where one walks about
  void apply(int id);                     // now
  void setNextWeather(int id);            // a change that one watches
  void setCurrentAndNextWeather(int id);  // behind black
  void readyForInit();                    // the fade in begins
  void fadingOut();                       // a fade covers the colours
  void fadeEnded();
  bool isSuspended() const;                                        // a battle, a page, a room without a sky
  DunmereWeather* dunmereEngine() const { return engine_.get(); }  // null: the first family's simpler weather

  // The layer of the field's picture.
  void update();
  void drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h);
  void draw(render::Renderer* renderer, host::Graphics& graphics, float camX, float camY, int w, int h);
  void invalidate();
  void reset();

 private:
  Field& field_;
  std::unique_ptr<DunmereWeather> engine_;
  int current_ = NONE;
};

}  // namespace gen3
