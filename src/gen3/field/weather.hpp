// `Weather`: the weather of the current map. It numbers the weathers, keeps the current one in the session, and runs the code that shows
// it: `DunmereWeather` for the second family, `LightWeather` for the first.
#pragma once

#include "base/function_ref.hpp"
#include "host/graphics.hpp"

namespace render {
class Renderer;
}

namespace gen3 {

class Field;
class DunmereWeather;
class DunmereWeatherView;
class LightWeather;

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
    ABNORMAL,  // drought and downpour in turn
    ROUTE_CYCLE_A = 20,
    ROUTE_CYCLE_B  // both choose one of the others by the day
  };
  static bool isRainy(int id) { return id == RAIN || id == RAIN_THUNDERSTORM || id == DOWNPOUR; }

  explicit Weather(Field& field);
  ~Weather();

  int get() const;  // the weather that is shown
  int getSaved() const;
  void setWeather(int id);                // while a script runs with the next fade, otherwise at once
  void apply(int id);                     // starts the change now, gradually if the map is visible
  void setNextWeather(int id);            // a gradual, visible change
  void setCurrentAndNextWeather(int id);  // a sudden change, behind a fade
  void crossEdge(std::string_view left);  // `left`: the previous map; clouds keep their place over it
  void readyForInit();                    // the fade in begins
  void fadingOut();                       // a fade covers the colours
  void fadeEnded();
  bool isSuspended() const;               // in battle, behind a screen, indoors
  DunmereWeather* dunmereEngine() const;  // null: the first family's simpler weather

  // Draws the weather into the field's picture. The camera is the world pixel at its top left corner.
  void update();
  void drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h);
  void draw(render::Renderer* renderer, host::Graphics& graphics, float camX, float camY, int w, int h);
  void invalidate();

  // People in some palettes stay brighter than the ground when the weather darkens it. Between `drawBelow` and `draw` everyone who draws a
  // person has to draw it again through `writeActorMask` with its palette's code, and whatever covers people with code 0.
  bool maskActive() const;
  int actorMaskCode(std::optional<int> paletteSlot);
  void writeActorMask(host::Graphics& graphics, int code, FunctionRef<void()> draw);

  // Draws the parts of the map that cover clouds again within `area`, in pixels of the map. Empty: there are none.
  std::function<void(const host::Rect& area, float camX, float camY)> coverWorldRect;

 private:
  int resolve(int id);
  void followFade();
  float fadeCover() const;

  Field& field_;
  std::unique_ptr<DunmereWeather> engine_;
  std::unique_ptr<DunmereWeatherView> picture_;
  std::unique_ptr<LightWeather> light_;
  float cover_ = 0;  // the fade's opacity at the last step
  bool darkening_ = false;
  bool pending_ = false;    // the session's weather is applied with the next fade
  bool suspended_ = false;  // `isSuspended` at the last step
};

}  // namespace gen3
