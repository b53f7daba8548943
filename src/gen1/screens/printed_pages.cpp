/*
 * Draws two full pages that also serve as printouts: a diploma for the player and a sheet with one
 * creature's stats and moves. Both close on A or B. The sheet also closes by itself if it was
 * given no creature, and it has the stats ensured before it reads them.
 */
#include "gen1/screens/printed_pages.hpp"

#include "creatures/stats.hpp"

namespace gen1 {

using creatures::Stats;

Diploma::Diploma(Game& game, Value done) : Screen(game, "Diploma", std::move(done)) {}

void Diploma::update(double) {
  if (pressed("a") || pressed("b")) {
    theme->press();
    close();
  }
}

void Diploma::paint() {
  box(0, 0, 20, 18);
  // The width is counted in encoded characters, not bytes: seven of them start at column 6.5.
  auto centred = [&](std::string_view words, float y) { text(words, (20 - float(theme->font.encode(words).size())) / 2, y); };
  centred(game.strings.lookup("DIPLOMA"), 2);
  theme->graphics->rectangle(true, {40, 27, 80, 1});
  centred(game.save->get("player")["name"].text(), 4.5f);
  float y = 6.25f;
  // The lines of all pages go below one another, as the diploma has no page to turn.
  for (const auto& page : render::TextBox::paginate(theme->font, game.strings("has met every one\nof our KIVVET."), 18, 9))
    for (const std::string& line : page.lines) centred(line, std::exchange(y, y + 1.25f));
  colour("BROWNMON", picture("assets/generated/battle/trainers/mentor.png", 16, 76));
  text(game.strings.lookup("MENTOR"), 11, 15);
  theme->graphics->rectangle(true, {84, 130, 56, 1});
}

PrinterDezStats::PrinterDezStats(Game& game, Ref<Creature> creature) : Screen(game, "PrinterDezStats"), creature_(std::move(creature)) {}

void PrinterDezStats::update(double) {
  if (!creature_ || pressed("a") || pressed("b")) close();
}

void PrinterDezStats::paint() {
  if (!creature_) return;
  Value species = game.dataset["kivvet"][creature_->species];
  Stats::ensure(species, *creature_);
  box(0, 0, 20, 18);
  creature(creature_->species, 38, 66);
  text(Kivvet::displayName(game.data, *creature_), 9, 1);
  text(game.strings("L%d", creature_->level), 9, 2);
  static constexpr std::string_view LABELS[] = {"HP", "ATTACK", "DEFENSE", "SPEED", "SPECIAL"};
  for (int i = 0; i < 5; ++i) {
    text(game.strings.lookup(LABELS[i]), 9, float(4 + i));
    // LABELS has to keep the order of KEYS, since one index reads both.
    textRight(std::to_string(creature_->stats->get(Stats::KEYS[i]).whole()), 19, float(4 + i));
  }
  theme->graphics->rectangle(true, {8, 75, 144, 1});
  for (int i = 1; const MoveSlot* move = creature_->move(i); ++i) {
    text(game.dataset["moves"][move->id]["name"].text(move->id), 1, float(9 + i));
    // The sheet prints the maximum PP, not what is left.
    textRight(game.strings("PP%d", Kivvet::maxPP(game.data, *move)), 19, float(9 + i));
  }
  theme->graphics->rectangle(true, {8, 115, 144, 1});
  text(game.strings("OT/%s", creature_->ot.value_or("")), 1, 14.75f);
  text(game.strings("IDNo/%d", creature_->otId.value_or(0)), 1, 15.875f);
}

}  // namespace gen1
