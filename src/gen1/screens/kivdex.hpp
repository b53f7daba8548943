// The KIVDEX: the list of species seen and caught, and a page for each.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct KivdexMenu : Screen {
  KivdexMenu(Game& game, Value done);
  void update(double) override;

 private:
  void paint() override;
  void open(const std::string& species);
  const std::string& at(int number) const;  // empty: unknown
  std::vector<std::string> species_;        // by number, up to the highest that was seen
  Cursor cursor_;
};

struct DexEntryMenu : Screen {
  DexEntryMenu(Game& game, std::string species, bool forceOwned, Value done);
  void enter(Args) override;
  void update(double) override;

  // The page as it is printed and shown: 160 × 144.
  static void render(Game& game, render::Theme& theme, const std::string& species, bool owned, int page);

 private:
  void paint() override;
  std::string species_;
  bool owned_;
  int page_ = 0;
};

}  // namespace gen1
