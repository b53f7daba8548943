// `Weather`: what the sky of the current map does. It names the weathers, keeps the player's, and runs what shows them: the full engine of
// the second family, or the first one's three light layers.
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
    ABNORMAL,  // drought and downpour by turns
    ROUTE_CYCLE_A = 20,
    ROUTE_CYCLE_B  // … and one of the others, by the day
  };
  static bool isRainy(int id) { return id == RAIN || id == RAIN_THUNDERSTORM || id == DOWNPOUR; }

  explicit Weather(Field& field);
  ~Weather();

  int get() const;  // that shows
  int getSaved() const;
  void setWeather(int id);                // with the next fade, or at once where one walks about
  void apply(int id);                     // now
  void setNextWeather(int id);            // a change that one watches
  void setCurrentAndNextWeather(int id);  // behind black
  void crossEdge(std::string_view left);  // of that map: what drifts over it goes on
  void readyForInit();                    // the fade in begins
  void fadingOut();                       // a fade covers the colours
  void fadeEnded();
  bool isSuspended() const;               // a battle, a page, a room without a sky
  DunmereWeather* dunmereEngine() const;  // null: the first family's simpler weather

  // The layer of the field's picture. The camera is the world's pixel in the picture's left top corner.
  void update();
  void drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h);
  void draw(render::Renderer* renderer, host::Graphics& graphics, float camX, float camY, int w, int h);
  void invalidate();

  // People in some palettes stay brighter than the ground when the sky darkens it. Between `drawBelow` and `draw` whoever draws one draws
  // him again through `writeActorMask`, with the code of his palette; what covers people is drawn again with code 0.
  bool maskActive() const;
  int actorMaskCode(std::optional<int> paletteSlot);
  void writeActorMask(host::Graphics& graphics, int code, FunctionRef<void()> draw);

  // Draws a part of the map again that lies over clouds, in pixels of the map. Empty: nothing does.
  std::function<void(const host::Rect& area, float camX, float camY)> coverWorldRect;

 private:
  int resolve(int id);
  void followFade();
  float fadeCover() const;

  Field& field_;
  std::unique_ptr<DunmereWeather> engine_;
  std::unique_ptr<DunmereWeatherView> picture_;
  std::unique_ptr<LightWeather> light_;
  float cover_ = 0;  // of the fade, a step ago
  bool darkening_ = false;
  bool pending_ = false;    // the saved one comes with the next fade
  bool suspended_ = false;  // a step ago
};

}  // namespace gen3
