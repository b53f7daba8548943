// `CardArt`: draws the cartridges on the shelf from shapes. Each is rendered once for its size, four times as large, and halved twice for
// smooth edges.
#pragma once

#include <map>
#include <string>

#include "core/game_version.hpp"
#include "launcher/paint.hpp"

namespace launcher {

struct CardLook {
  const core::Edition* edition = nullptr;
  bool added = true;  // false: only an outline is drawn
  std::string badge{};
  // Only for carts.
  std::string cart{}, title{}, shell{}, finish{};
  std::shared_ptr<const host::ImageData> art{};  // a picture that covers the label

  bool flat() const { return edition->cartShape() == "gba"; }
  float width() const { return flat() ? 1.24f : 1; }  // relative to the plain card
  float height() const { return flat() ? 0.62f * 1.24f : 1.14f; }
  std::string name() const { return title.empty() ? std::string(edition->launcherName()) : title; }
  Color shellColor() const;
  Color labelColor() const;
  Color accent() const { return lighter(labelColor(), 0.3f); }
};

class CardArt {
 public:
  explicit CardArt(host::Graphics* graphics) : g_(graphics) {}

  // `size`: the card's width at rest, for which it is rendered.
  void draw(Paint& paint, const CardLook& look, Rect box, float size, float alpha = 1);
  void cover(Paint& paint, const CardLook& look, Rect box, double progress);  // an import fills the label from the bottom
  void finish(Paint& paint, const CardLook& look, Rect box, double time);     // animated sparkle and rainbow
  void forget(std::string_view cart = {}) {
    std::erase_if(baked_, [&](const auto& entry) { return cart.empty() || entry.first.starts_with(cart); });
  }

 private:
  struct Baked {
    Ref<host::Canvas> picture;
    float scale;  // px for one hundredth of the card's width
  };
  const Baked& bake(const CardLook& look, float scale);
  Ref<host::Canvas> halve(const Ref<host::Canvas>& canvas);
  void paintCard(const CardLook& look);
  void paintOutline(const CardLook& look);
  void paintNames(const CardLook& look, float scale);
  void paintLabel(const CardLook& look, Rect label);
  void emblem(const CardLook& look, float x, float y, float large, float small, float disc);
  void gradient(Color from, Color to, Rect box, bool diagonal);
  void plain();

  host::Graphics* g_;
  std::map<std::string, Baked, std::less<>> baked_;
  Ref<host::Shader> gradient_;
  Ref<host::Image> glint_, rainbow_;
};

}  // namespace launcher
