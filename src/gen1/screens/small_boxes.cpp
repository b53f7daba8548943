/*
 * Implements six small screens that wait for a button or count steps, then close or report a
 * choice. For each of them `update` changes a few private members and `paint` draws from those
 * members without changing them. Answers leave through callbacks given at construction, or through
 * the `done` value handed to `Screen`. A callback may take its screen off the stack, so what is
 * still needed is copied, moved out or held by a reference beforehand.
 */
#include "gen1/screens/small_boxes.hpp"

#include "gen1/creatures/sprites.hpp"
#include "save/save_meta.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// When no species is given, the constructor searches for the one whose `spriteFront` is this
// picture. The loop does not stop at a match, so the last one stands. Without a match `species_`
// stays empty and `paint` skips the colouring.
PicBox::PicBox(Game& game, std::string path, std::string words, std::string species)
    : Screen(game, "PicBox", {}, false), path_(std::move(path)), words_(std::move(words)), species_(std::move(species)) {
  Value all = game.dataset["kivvet"];
  if (!species_.empty() || !all.isTable()) return;
  for (const auto& [id, row] : *all.table())
    if (row["spriteFront"] == path_) species_ = id.text();
}

// With words, the end of the message closes the screen, and `talking_` keeps `update` from closing
// it on the same buttons. Without words, `update` waits for A or B.
void PicBox::enter(Args) {
  if (words_.empty()) return;
  talking_ = true;
  say(words_, [this] { close(); });
}

void PicBox::update(double) {
  if (!talking_ && (pressed("a") || pressed("b"))) {
    theme->press();
    close();
  }
}

void PicBox::paint() {
  box(6, 1, 9, 9);
  const host::Rect shown = standing(path_, 84, 72);
  if (!species_.empty()) colour(species_, shown);
}

AmountBox::AmountBox(Game& game, int most, std::function<void(int)> chosen, int price)
    : Screen(game, "AmountBox", {}, false), chosen_(std::move(chosen)), most_(std::max(1, most)), price_(price) {}

void AmountBox::update(double) {
  std::string_view way = direction.step(*game.input);
  // Both ways wrap within 1 to `most_`. With `most_` 5, up from 5 gives 5 % 5 + 1 = 1, and down
  // from 1 gives (1 + 5 - 2) % 5 + 1 = 5. The constructor keeps `most_` at 1 or more, so the
  // remainder never divides by zero.
  if (way == "up") count_ = count_ % most_ + 1;
  if (way == "down") count_ = (count_ + most_ - 2) % most_ + 1;
  const bool taken = pressed("a");
  if (!taken && !pressed("b")) return;
  theme->press();
  // The count and the callback move into locals because no member may be touched after `close`. B
  // closes without calling back.
  const int count = count_;
  auto chosen = std::move(chosen_);
  close();  // it may be gone now
  if (taken) chosen(count);
}

void AmountBox::paint() {
  // Without a price there is no total to show, so the box shrinks from 13 columns to 5 at the
  // right edge.
  const int left = price_ > 0 ? 7 : 15;
  box(left, 12, 20 - left, 3);
  text("×" + std::to_string(count_), float(left + 1), 13);
  if (price_ > 0) textRight("¥" + std::to_string(price_ * count_), 19, 13);
}

PrizeCounter::PrizeCounter(Game& game, const Value& rows, Value onPick, Value onCancel, int index)
    : Screen(game, "PrizeCounter", {}, false), onPick_(std::move(onPick)), onCancel_(std::move(onCancel)), index_(index) {
  // Script rows count from 1, and reading ends at the first place that holds no table, so rows
  // behind a gap are left out.
  for (int i = 1; rows[i].isTable(); ++i) rows_.push_back(rows[i]);
}

void PrizeCounter::update(double) {
  // NO THANKS takes the place after the prizes: with three prizes, `last` is 4. It gives the same
  // answer as B.
  int last = int(rows_.size()) + 1;
  std::string_view way = direction.step(*game.input);
  if (way == "up") index_ = index_ > 1 ? index_ - 1 : last;
  if (way == "down") index_ = index_ < last ? index_ + 1 : 1;
  bool chosen = pressed("a");
  if (!chosen && !pressed("b")) return;
  theme->press();
  Ref<ScreenState> kept(this);  // the answer takes it off the stack
  if (!chosen || index_ == last) return answer(onCancel_);
  // `index_` counts from 1 and `rows_` from 0. The callback gets the place counted from 1.
  const Value arguments[] = {rows_[size_t(index_) - 1], index_};
  if (onPick_.isFunction()) onPick_.function()->call(arguments);
}

void PrizeCounter::paint() {
  box(9, 0, 11, 3);
  text(game.strings.lookup("COIN"), 10, 1);
  textRight(std::to_string(game.save->get("coins").whole()), 19, 1);
  box(0, 3, 20, 2 * int(rows_.size()) + 4);
  for (int i = 1; i <= int(rows_.size()) + 1; ++i) {
    float y = 2.5f + 2 * float(i);
    bool prize = i <= int(rows_.size());
    text(prize ? rows_[size_t(i) - 1]["name"].text() : game.strings.lookup("NO THANKS"), 2, y);
    if (prize) textRight(std::to_string(rows_[size_t(i) - 1]["cost"].whole()), 19, y);
    if (i == index_) cursor(1, y);
  }
}

static constexpr int TREMBLES = 200, CHIME_AT_MOST = 600;  // steps

ElevatorShake::ElevatorShake(Game& game, const Value& overworld, int leadIn, Value done)
    : Screen(game, "ElevatorShake", std::move(done), false), player_(overworld["player"].object()), leadIn_(std::max(leadIn, 0)) {}

// Remembers the resting position, which `scroll` measures from. Offsets therefore do not add up,
// and `exit` can restore it even if the shaking is cut short.
void ElevatorShake::enter(Args) {
  if (player_) y_ = player_->get("py").number();
}

void ElevatorShake::exit() { scroll(0); }

void ElevatorShake::scroll(int px) {
  if (player_) player_->set("py", y_ + px);
}

void ElevatorShake::update(double) {
  // Nothing happens until the lead-in has passed: with `leadIn_` 12, the thirteenth update gives
  // `at` 1, which stops the music and starts the shaking.
  int at = ++step_ - leadIn_;
  if (at <= 0) return;
  if (at == 1 && game.music) game.music->stop();
  if (at <= TREMBLES) {
    if (at % 2 == 1) theme->play("Collision");
    return scroll(at % 2 == 1 ? -1 : 1);
  }
  // Back at rest before the chime, since the last tremble left the view one pixel off.
  if (at == TREMBLES + 1) {
    scroll(0);
    chime_ = theme->play("Public_Address");
  }
  // Waits for the chime to end, but no longer than step 800, so a sound that keeps reporting
  // itself as playing cannot hold the player here.
  if (chime_.isPlaying && chime_.isPlaying() && at < TREMBLES + CHIME_AT_MOST) return;
  if (game.music) game.music->restoreMap(game.data);
  close();
}

TradeExchange::TradeExchange(Game& game, Ref<Creature> given, Ref<Creature> received, Value done)
    : Screen(game, "TradeExchange", std::move(done)), given_(std::move(given)), received_(std::move(received)) {}

static constexpr int GOODBYE = 130, PASSING = 150, WELCOME = 170;  // steps

// Events hang on exact values of `step_`, which grows by one per update: the first cry at 0, poofs
// at 130 and 280, the second cry at 300, the end after 450 steps.
void TradeExchange::update(double) {
  if (!theme->graphics || !given_ || !received_) return close();
  auto cry = [&](const Ref<Creature>& who) {
    if (game.sound) game.sound->playCry(game.data, who->species);
  };
  if (step_ == 0) cry(given_);
  if (step_ == GOODBYE || step_ == GOODBYE + PASSING) theme->play("Ball_Poof");
  if (step_ == GOODBYE + PASSING + 20) cry(received_);
  if (++step_ >= GOODBYE + PASSING + WELCOME) close();
}

void TradeExchange::paint() {
  const bool leaves = step_ < GOODBYE, passing = !leaves && step_ < GOODBYE + PASSING;
  if (passing) {  // both balls travel along one cable
    // Maps the 150 steps of the passing onto 120 pixels: 75 steps in, `way` is 60 and both balls
    // are at x 72, one above the cable and one below.
    const float way = std::floor(float(step_ - GOODBYE) * 120 / PASSING);
    text(Kivvet::displayName(game.data, *given_), 1.5f, 5);
    textRight(Kivvet::displayName(game.data, *received_), 18.5f, 12);
    theme->graphics->rectangle(true, {12, 71, 136, 1});
    if (auto sheet = theme->assets.image("assets/generated/battle/balls.png")) {
      theme->graphics->setColor({});
      theme->graphics->draw(sheet, host::Quad{0, 0, 8, 8}, 12 + way, 54, {.sx = 2, .sy = 2});
      theme->graphics->draw(sheet, host::Quad{0, 0, 8, 8}, 132 - way, 73, {.sx = 2, .sy = 2});
      ink();
    }
    return;
  }
  const Ref<Creature>& shown = leaves ? given_ : received_;
  box(0, 12, 20, 6);
  creature(shown->species, 80, 80);
  text(game.strings.lookup(leaves ? "Goodbye," : "Hello,"), 1, 14);
  text(Kivvet::displayName(game.data, *shown) + "!", 1, 16);
}

// Turns the whole report into `lines_` once, so that `update` and `paint` only move through a
// finished list.
QuarantineReport::QuarantineReport(Game& game, const Value& report) : Screen(game, "QuarantineReport") {
  auto tell = [&](std::string_view words) {
    if (words.empty()) return;
    for (const auto& page : render::TextBox::paginate(theme->font, words, 18, 99))
      lines_.insert(lines_.end(), page.lines.begin(), page.lines.end());
  };
  auto list = [&](const char* key, std::string_view title) {
    Value rows = report[key];
    // A missing or empty list adds neither a title nor rows.
    if (!rows.isTable() || rows.table()->size() == 0) return;
    tell(game.strings(title, int(rows.table()->size())));
    for (const auto& [place, row] : *rows.table())
      tell(" " + std::string(row.isText() ? row.text() : row["name"].text(row["species"].text(row["id"].text("?")))));
  };
  if (Value copy = report["recovered"]; copy.isText())
    tell(game.strings(copy == "bak" ? "Your save was read\nfrom its backup." : "Your save was read\nfrom its copy."));
  // Comparing sizes shows whether either list of lost things added a line. The reassurance appears
  // only then.
  const size_t before = lines_.size();
  list("lostMons", "%d KIVVET set aside:");
  list("lostItems", "%d items set aside:");
  if (lines_.size() > before) tell(game.strings("Nothing is lost.\nIt is kept aside."));
  list("restoredMons", "%d KIVVET came back:");
  list("restoredItems", "%d items came back:");
  list("remappedMaps", "%d places are gone:");
  tell(save::modsDiffNotice(report["modsDiff"], game.save->get("meta")));
}

static constexpr size_t REPORT_ROWS = 11;

void QuarantineReport::update(double) {
  // A report without lines closes at the first update, without waiting for a button.
  if (top_ < lines_.size() && !pressed("a") && !pressed("b") && !pressed("start")) return;
  theme->press();
  // Turns a page: 25 lines show from 0, 11 and 22, and the next press reaches 33 and closes.
  top_ += REPORT_ROWS;
  if (top_ >= lines_.size()) close();
}

void QuarantineReport::paint() {
  box(0, 0, 20, 18);
  text(game.strings.lookup("ABOUT YOUR SAVE"), 1, 1);
  for (size_t i = 0; i < REPORT_ROWS && top_ + i < lines_.size(); ++i) text(lines_[top_ + i], 1, 3 + 1.125f * float(i));
  textRight(game.strings.lookup(top_ + REPORT_ROWS < lines_.size() ? "A: MORE" : "A: GO ON"), 19, 16);
}

}  // namespace gen1
