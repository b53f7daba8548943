// `Shelf`: the cartridges in order, the chosen one, and what is known about each. Saves are read when a card is chosen, and again after a
// change.
#pragma once

#include <optional>

#include "launcher/card_art.hpp"
#include "launcher/eased_value.hpp"
#include "launcher/launcher_links.hpp"
#include "save/mod_plan.hpp"
#include "save/save_data.hpp"

namespace launcher {

struct SaveRow {
  save::SlotListing slot;
  bool active = false;

  std::string name(const core::Strings& strings) const;
};

struct Card {
  CardLook look;
  Ref<Table> cart;  // the complete cart once it is read, before that its registry record; null: a plain edition
  std::string hash;
  bool ready = false;                             // its edition is imported
  std::vector<save::ModPlan::Missing> missing{};  // required mods that are missing
  std::optional<std::vector<SaveRow>> saves{};

  const core::Edition& edition() const { return *look.edition; }
  std::string editionId() const { return std::string(look.edition->id); }
  const std::string& cartId() const { return look.cart; }
  std::string id() const { return "card:" + (look.cart.empty() ? editionId() : "cart_" + look.cart); }
  const SaveRow* active() const;
};

class Shelf {
 public:
  static constexpr float RESTING = 0.68f;  // relative size of cards that are not chosen

  explicit Shelf(const LauncherServices& services) : services_(services) {}

  // Reads the registry. With `files` it reads every cart file, to find carts that were copied there by hand.
  void fill(bool files);
  void markMissing(const Table& options, const Table& installed);  // mods that carts require
  save::Scope scope(const Card& card) const;
  const std::vector<SaveRow>& saves(Card& card);  // without slots that were never saved
  void changed();                                 // reads all saves again
  void leaveUnsavedGames();                       // leaves new games that were never saved

  std::vector<Card> cards;
  size_t chosen = 0;
  Card& card() { return cards[chosen]; }
  bool choose(std::string_view edition, std::string_view cart, bool still);  // false: there is no such card
  void choose(size_t index, bool still);

  EasedValue at;    // the position in the middle, animated
  EasedValue drop;  // 1 → 0 while a new card falls onto the shelf

  // A card's position. `mid`: the middle of the shelf; `width`: of the chosen card.
  Rect place(size_t index, float mid, float board, float width, float gap) const;

 private:
  const LauncherServices& services_;
};

}  // namespace launcher
