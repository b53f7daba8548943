// `Shelf`: the cartridges in their order, which one is chosen, and what is known of each. Saves are read when a card is
// chosen, and again after a change.
#pragma once

#include <optional>

#include "launcher/card_art.hpp"
#include "launcher/glide.hpp"
#include "launcher/links.hpp"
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
  Ref<Table> cart;  // the whole cart, once it was read; before that its registry record; null: a plain edition
  std::string hash;
  bool ready = false;                             // its edition was imported
  std::vector<save::ModPlan::Missing> missing{};  // mods that it pins and cannot run
  std::optional<std::vector<SaveRow>> saves{};

  const core::Edition& edition() const { return *look.edition; }
  std::string editionId() const { return std::string(look.edition->id); }
  const std::string& cartId() const { return look.cart; }
  std::string id() const { return "card:" + (look.cart.empty() ? editionId() : "cart_" + look.cart); }
  const SaveRow* active() const;
};

class Shelf {
 public:
  static constexpr float RESTING = 0.68f;  // the size of a card that is not chosen

  explicit Shelf(const LauncherServices& services) : services_(services) {}

  // The registry alone, or, with `files`, every cart file: that takes in those copied there by hand.
  void fill(bool files);
  void markMissing(const Table& options, const Table& installed);  // of the carts' mods
  save::Scope scope(const Card& card) const;
  const std::vector<SaveRow>& saves(Card& card);  // a slot in which nothing was ever saved is none
  void changed();                                 // read all saves again
  void backToSaved();                             // from new games that were left before their first save

  std::vector<Card> cards;
  size_t chosen = 0;
  Card& card() { return cards[chosen]; }
  bool choose(std::string_view edition, std::string_view cart, bool still);  // false: there is no such card
  void choose(size_t index, bool still);

  Glide at;    // the card in the middle, on its way
  Glide drop;  // 1 → 0: a new one falls

  // Where a card stands, `mid` being the middle of the shelf and `width` that of the chosen one.
  Rect place(size_t index, float mid, float board, float width, float gap) const;

 private:
  const LauncherServices& services_;
};

}  // namespace launcher
