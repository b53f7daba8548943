/*
 * Keeps the cartridge cards: builds them from the editions and the registered carts, reads their
 * saves and computes where a card is drawn. Filling the shelf replaces its cards, so missing mods
 * and saves noted in the old ones are lost and must be worked out again. Saves are read on the
 * first request for a card and kept in it until they are reset. The choice is an index, while a
 * separate animated position decides places and sizes.
 */
#include "launcher/shelf.hpp"

#include <cmath>

#include "import/importer.hpp"
#include "save/cart_store.hpp"

namespace launcher {

// Falls back from the label to the name and then to a numbered slot; an id without a number shows
// as 0.
std::string SaveRow::name(const core::Strings& strings) const {
  if (!slot.label.empty()) return slot.label;
  if (!slot.name.empty()) return slot.name;
  return strings("Slot %d", save::slotNumber(slot.id).value_or(0));
}

// Looks only at rows already read, so null can also mean that saves() has not run for this card.
// The pointer is valid until the saves are reset.
const SaveRow* Card::active() const {
  if (saves)
    for (const SaveRow& row : *saves)
      if (row.active) return &row;
  return nullptr;
}

static std::string upper(std::string text) {
  // Changes only ASCII letters, such as 'a' (97) to 'A' (65); the bytes of other UTF-8 characters
  // stay as they are.
  for (char& c : text) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return text;
}

static Card cartCard(const core::Edition& edition, const Ref<Table>& row) {
  Card card;
  card.cart = row->get("cart").isTable() ? Ref<Table>(row->get("cart").table()) : row;
  card.hash = row->get("cartHash").text(row->get("hash").text());
  // The look keeps a pointer to the edition, so the list of editions has to outlive the cards.
  card.look = {&edition,
               true,
               {},
               std::string(row->get("id").text()),
               std::string(row->get("title").text()),
               std::string(row->get("shell").text()),
               std::string(row->get("finish").text())};
  if (auto art = save::CartManifest::parseLabelArt(card.cart->get("labelArt")))
    if (auto picture = host::ImageData::decode(art->png)) card.look.art = std::make_shared<host::ImageData>(std::move(*picture));
  return card;
}

void Shelf::fill(bool files) {
  // The choice is remembered by its ids, since the same index may belong to another card after the
  // rebuild.
  std::string edition = cards.empty() ? "" : card().editionId(), cart = cards.empty() ? "" : card().cartId();
  auto carts = files ? services_.carts.list() : services_.carts.index();
  std::vector<Card> filled;
  // An edition's plain card comes first, followed by the carts based on it.
  for (const core::Edition& e : core::GameVersion::editions()) {
    Card plain;
    plain.look.edition = &e;
    plain.ready = services_.importer.cacheReady(e.id);
    plain.look.added = plain.ready;
    auto info = plain.ready ? services_.importer.cacheInfo(e.id) : std::nullopt;
    // A practice revision takes precedence over the beta badge.
    if (info && info->revision.starts_with("Practice"))
      plain.look.badge = upper(info->revision);
    else if (e.beta)
      plain.look.badge = "BETA";
    bool ready = plain.ready;
    filled.push_back(std::move(plain));
    for (const Ref<Table>& row : carts) {
      // A cart whose base matches no edition gets no card.
      if (!(row->get("base") == e.id)) continue;
      Card card = cartCard(e, row);
      card.ready = card.look.added = ready;
      filled.push_back(std::move(card));
    }
  }
  cards = std::move(filled);
  chosen = 0;
  // If the cart is gone, its edition's plain card is chosen instead; if that is missing too, the
  // choice stays at 0.
  if (!edition.empty() && !choose(edition, cart, true)) choose(edition, "", true);
}

void Shelf::markMissing(const Table& options, const Table& installed) {
  for (Card& card : cards) {
    if (!card.cart || !card.cart->get("mods").isTable()) continue;
    card.missing = save::planMods(options, card.edition().id, card.cart.get(), installed).missing;
    size_t count = card.missing.size();
    // A count of 0 also clears an older badge; 1 gives "1 MOD MISSING" and 3 gives "3 MODS
    // MISSING".
    card.look.badge = count == 0 ? "" : count == 1 ? "1 MOD MISSING" : std::to_string(count) + " MODS MISSING";
  }
}

save::Scope Shelf::scope(const Card& card) const {
  return card.cartId().empty() ? save::Scope::edition(card.edition().id) : save::Scope::cart(card.cartId());
}

// The returned reference points into the card, so it ends with the next reset of its saves or the
// next fill().
const std::vector<SaveRow>& Shelf::saves(Card& card) {
  if (card.saves) return *card.saves;
  save::Scope scope = this->scope(card);
  std::vector<SaveRow> rows;
  std::string active = services_.saves.activeSlot(scope);
  for (save::SlotListing& slot : services_.saves.listSlots(scope)) {
    if (!slot.exists && services_.saves.neverSaved(scope, slot.id)) continue;
    SaveRow row;
    row.active = slot.id == active;
    row.slot = std::move(slot);
    rows.push_back(std::move(row));
  }
  card.saves = std::move(rows);
  return *card.saves;
}

// Where the active slot was never saved, the newest existing save becomes active. Without such a
// save the slot stays active.
void Shelf::leaveUnsavedGames() {
  for (Card& card : cards) {
    save::Scope scope = this->scope(card);
    std::string active = card.ready ? services_.saves.activeSlot(scope) : "";
    if (active.empty() || !services_.saves.neverSaved(scope, active)) continue;
    const SaveRow* newest = nullptr;
    for (const SaveRow& row : saves(card))
      if (row.slot.exists && (!newest || row.slot.savedAt > newest->slot.savedAt)) newest = &row;
    if (newest) services_.saves.setActiveSlot(scope, newest->slot.id);
    // The active marks are out of date now. The reset must follow the use of `newest`, which
    // points into these rows.
    card.saves.reset();
  }
}

void Shelf::changed() {
  for (Card& card : cards) card.saves.reset();
}

void Shelf::choose(size_t index, bool still) {
  // An index past the end picks the last card: with 5 cards, 9 becomes 4. The shelf must not be
  // empty, or the size minus 1 wraps around.
  chosen = std::min(index, cards.size() - 1);
  if (still)
    at.set(float(chosen));
  else
    at.go(float(chosen), 0.18f);
}

bool Shelf::choose(std::string_view edition, std::string_view cart, bool still) {
  for (size_t i = 0; i < cards.size(); ++i)
    if (cards[i].edition().id == edition && cards[i].cartId() == cart) {
      choose(i, still);
      return true;
    }
  return false;
}

Rect Shelf::place(size_t index, float mid, float board, float width, float gap) const {
  float now = at.at(), x = mid;
  // Size falls evenly from 1 in the middle to 0.68 at a distance of one card or more; halfway it
  // is 0.84.
  auto size = [&](size_t i) { return 1 - (1 - RESTING) * std::min(std::abs(float(i) - now), 1.f); };
  auto wide = [&](size_t i) { return width * cards[i].look.width() * size(i); };
  // While the shelf moves, its middle is between two cards.
  size_t left = size_t(std::clamp(now, 0.f, float(cards.size() - 1)));
  float share = now - float(left);
  auto step = [&](size_t i) { return wide(i) / 2 + gap + wide(i + 1) / 2; };
  // At position 2.25, card 2 lies a quarter of the way to card 3, so its centre moves left by a
  // quarter of that distance.
  if (left + 1 < cards.size()) x -= share * step(left);
  // Card widths differ, so the distance is summed up card by card from the one near the middle.
  for (size_t i = left; i < index; ++i) x += step(i);
  for (size_t i = left; i > index; --i) x -= step(i - 1);
  // The middle card floats 10 units above the board; the lift shrinks to 0 at a distance of one
  // card.
  float lift = 10 * (1 - std::min(std::abs(float(index) - now), 1.f)), height = width * cards[index].look.height() * size(index);
  return {x - wide(index) / 2, board - lift - height, wide(index), height};
}

}  // namespace launcher
