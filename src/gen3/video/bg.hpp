// `Bg`: the four background layers of a screen, each a picture that may scroll and repeat. `Display` puts the sprites between them.
#pragma once

#include "gen3/video/fx.hpp"

namespace gen3 {

class Bg {
 public:
  static constexpr int COUNT = 4;
  static constexpr int COORD_SET = 0, COORD_ADD = 1, COORD_SUB = 2;

  struct Layer {
    int id = 0;
    bool visible = false;
    int priority = 0;  // 0 to 3; 0 lies in front
    Ref<host::Surface> image;
    std::optional<host::Quad> quad;   // a part of it
    double scrollX = 0, scrollY = 0;  // this px of the picture lies in the screen's corner
    float wrapW = 0, wrapH = 0;       // it repeats after so many px; 0: never
    float offsetX = 0, offsetY = 0;
    float alpha = 1;
    std::optional<FxParams> fx;
    std::optional<BlendParams> blend;
    std::optional<host::Rect> clip;
  };
  struct Template {
    int bg = 0, priority = 0;
    bool visible = false;
  };

  explicit Bg(Fx& fx) : fx_(fx) { reset(); }

  void reset();
  Layer* get(int bg);  // null unless 0 to 3; the functions below then do nothing
  void initFromTemplates(std::span<const Template> templates);
  void setImage(int bg, const Ref<host::Surface>& image, const std::optional<host::Quad>& quad = {});
  void setQuad(int bg, const std::optional<host::Quad>& quad);
  void setPriority(int bg, int priority);
  void show(int bg);
  void hide(int bg);
  void setAlpha(int bg, float alpha = 1);
  void setOffset(int bg, std::optional<float> x, std::optional<float> y = {});  // an absent value stays as it is
  void setWrap(int bg, float w, float h);
  void setScrollPx(int bg, std::optional<double> x, std::optional<double> y = {});
  void changeBgX(int bg, double value, int mode = COORD_SET);  // in 256ths of a px
  void changeBgY(int bg, double value, int mode = COORD_SET);
  void setFx(int bg, const std::optional<FxParams>& fx);
  void setBlend(int bg, const std::optional<BlendParams>& blend);
  void setClip(int bg, const std::optional<host::Rect>& clip);

  bool hasVisible() const;
  void flushPriority(int priority);
  void flushAll();  // all layers, without sprites

 private:
  void draw(const Layer& layer);
  void drawCopies(const Layer& layer);

  Fx& fx_;
  std::array<Layer, COUNT> layers_;
};

}  // namespace gen3
