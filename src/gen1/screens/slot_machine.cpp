/*
 * Plays a slot machine with three reels and a bet of one to three coins. Update goes through
 * betting, spinning and won: spin draws the odds and takes the bet, turnReels stops one reel at a
 * press, and prize adds up the lines. The odds do not choose the symbols; they say which wins
 * stopOf may look for when it places the last reel.
 */
#include "gen1/screens/slot_machine.hpp"

#include "render/renderer.hpp"

namespace gen1 {
namespace {

constexpr int PITCH = 24, PACE = 4, SLIP = 4;  // px between two symbols, px a step; symbols that a reel may slip

// The order of SYMBOLS must match the columns of ART, as paintReels turns the index into a picture
// offset.
struct Symbol {
  char mark;
  int pays;
  std::string_view colours;
};
constexpr Symbol SYMBOLS[] = {
    {'7', 300, "PURPLEMON"}, {'*', 100, "YELLOWMON"}, {'o', 8, "REDMON"}, {'l', 8, "GREENMON"}, {'d', 15, "BLUEMON"}};
constexpr int BIG = 100;
constexpr int REEL_LENGTH = 16;
// Each string has to hold REEL_LENGTH symbols, with marks from SYMBOLS only.
constexpr std::string_view REELS[] = {"7odl*odlod7lod*l", "7lod*ldol7dol*do", "7dlo*dold7lod*ol"};

// The lines that each number of coins adds, as a row of the window for each reel.
struct Line {
  int coins;
  std::array<int, 3> rows;
};
// One coin plays the middle row, two add the top and bottom rows, three add both diagonals.
constexpr Line LINES[] = {{1, {1, 1, 1}}, {2, {0, 0, 0}}, {2, {2, 2, 2}}, {3, {0, 1, 2}}, {3, {2, 1, 0}}};

// The symbols side by side, 16 × 16 each.
constexpr std::string_view ART =
    "................................................................................"
    "..############.........##................###..............####.........##......."
    "..#----------#.........##..............##..#............##---#.........##......."
    "..#----------#........#--#............#..##...........##----##........#--#......"
    "..#######----#........#--#............#..............#---##--#........#--#......"
    "........#---#....######--######.....######..........#---#----#.......#----#....."
    ".......#----#....#------------#....#------#.........#--#----#........#----#....."
    ".......#---#......##--------##....#--  ----#.......#--#-----#.......#------#...."
    "......#----#........#------#......#- ------#.......#-#-----#........#------#...."
    "......#---#.........#------#......#--------#.......##-----#........#--------#..."
    ".....#----#........#---##---#.....#--------#.......#-----#.........#- ------#..."
    ".....#---#.........#--#..#--#.....#--------#......#.#####..........#- ------#..."
    ".....#---#........#-##....##-#.....#------#......#.................#-- -----#..."
    ".....#---#........##........##......######.......#..................#------#...."
    ".....#####...........................................................######....."
    "................................................................................";
constexpr int ART_WIDTH = 16 * int(std::size(SYMBOLS));
static_assert(ART.size() == size_t(ART_WIDTH) * 16);

host::ImageData drawSymbols() {
  host::ImageData image(ART_WIDTH, 16);
  for (int i = 0; i < int(ART.size()); ++i) {
    uint8_t grey = ART[size_t(i)] == '#' ? 0 : ART[size_t(i)] == '-' ? 170 : 255;
    if (ART[size_t(i)] != '.') image.set(i % ART_WIDTH, i / ART_WIDTH, {grey, grey, grey, 255});
  }
  return image;
}

// The symbol in that row of the window; reels turn downwards.
char symbolAt(size_t reel, int px, int row) { return REELS[reel][size_t((REEL_LENGTH - px / PITCH % REEL_LENGTH + row) % REEL_LENGTH)]; }

}  // namespace

SlotMachine::SlotMachine(Game& game, int seat, Value done)
    : Screen(game, "SlotMachine", std::move(done)), lucky_(game.overworld && seat > 0 && game.overworld->get("luckySlot") == seat) {
  isMenu = false;
  isMinigame = true;
  if (theme->graphics) art_ = theme->graphics->newImage(drawSymbols());
}

void SlotMachine::update(double) {
  ++step_;
  if (phase_ == Phase::Spinning) return turnReels();
  if (phase_ == Phase::Won) {
    // A only ends the message and does not also start a game, because this step returns.
    if (pressed("a") || step_ > 90) phase_ = Phase::Betting;
    return;
  }
  if (pressed("b") || (pressed("a") && coins() == 0)) {
    theme->press();
    return close();
  }
  std::string_view way = direction.step(*game.input);
  if (way == "up") bet_ = bet_ % 3 + 1;
  if (way == "down") bet_ = (bet_ + 1) % 3 + 1;
  // Limits the bet to the coins at hand: with 2 coins, going down from 1 gives 3, which is cut to
  // 2. The limit stays at 1 or more, so the clamp is valid even with no coins.
  bet_ = std::clamp(bet_, 1, std::clamp(coins(), 1, 3));
  if (pressed("a")) {
    theme->press();
    spin();
  }
}

// Whether a game may win is drawn before the reels turn; the player still has to stop them well.
void SlotMachine::spin() {
  Random& chance = game.services.chance;
  mayWinBig_ = chance.draw(1, 256) <= (lucky_ ? 8 : 4);
  // Leave for a big win includes leave for a small one, and then the second draw is not made.
  mayWin_ = mayWinBig_ || chance.draw(1, 256) <= (lucky_ ? 60 : 36);
  game.save->set("coins", coins() - bet_);
  // An empty stop never equals a position, so the reel keeps turning.
  for (Reel& reel : reels_) reel.stop.reset();
  stopped_ = 0;
  phase_ = Phase::Spinning;
}

void SlotMachine::turnReels() {
  // Positions move by 4 and stops are multiples of 24, so a reel meets its stop exactly as long as
  // px stays a multiple of 4. Both wrap at 24 × 16 = 384.
  for (Reel& reel : reels_)
    if (reel.stop != reel.px) reel.px = (reel.px + PACE) % (PITCH * REEL_LENGTH);
  // A press counts only when the reel stopped last is at rest. The test for 0 comes first because
  // stopped_ - 1 would underflow.
  bool still = stopped_ == 0 || reels_[stopped_ - 1].stop == reels_[stopped_ - 1].px;
  if (!still) return;
  if (stopped_ < reels_.size()) {
    if (!pressed("a")) return;
    theme->play("Tink");
    reels_[stopped_].stop = stopOf(stopped_);
    ++stopped_;
    return;
  }
  won_ = prize();
  step_ = 0;
  phase_ = won_ > 0 ? Phase::Won : Phase::Betting;
  if (won_ == 0) return;
  theme->play(won_ >= BIG ? "Get_Item2" : "Purchase");
  game.save->set("coins", std::min(coins() + won_, game.dataset["constants"]["coinCap"].whole(9999)));
}

int SlotMachine::stopOf(size_t reel) {
  // Rounds up to a whole symbol: 50 becomes 72 and 48 stays, while 380 becomes 384, which after
  // wraps to 0.
  int next = (reels_[reel].px + PITCH - 1) / PITCH * PITCH;
  auto after = [&](int slip) { return (next + slip * PITCH) % (PITCH * REEL_LENGTH); };
  if (reel + 1 < reels_.size()) return after(0);
  int losing = -1;
  for (int slip = 0; slip <= SLIP; ++slip) {
    // Each trial place is written to the reel so that prize can judge it; turnReels then stores
    // the one returned. The first allowed win is taken, otherwise the first losing place.
    reels_[reel].stop = after(slip);
    int pays = prize();
    if (pays > 0 && mayWin_ && (pays < BIG || mayWinBig_)) return after(slip);
    if (pays == 0 && losing < 0) losing = slip;
  }
  return after(std::max(losing, 0));
}

// Needs a stop on all three reels. With all stops at 0 the middle row reads o, l, d and pays
// nothing for one coin; a bet of 2 adds the top row 7, 7, 7 and pays 300.
int SlotMachine::prize() const {
  int sum = 0;
  for (const Line& line : LINES) {
    if (line.coins > bet_) continue;
    char first = symbolAt(0, *reels_[0].stop, line.rows[0]);
    bool same = first == symbolAt(1, *reels_[1].stop, line.rows[1]) && first == symbolAt(2, *reels_[2].stop, line.rows[2]);
    for (const Symbol& symbol : SYMBOLS)
      if (same && symbol.mark == first) sum += symbol.pays;
  }
  return sum;
}

void SlotMachine::paintReels() {
  host::SavedAll saved(*theme->graphics);
  game.renderer->clip({32, 16, 96, 72});
  theme->graphics->setColor({});
  for (size_t reel = 0; reel < reels_.size(); ++reel)
    for (int row = -1; row < 3; ++row) {
      char mark = symbolAt(reel, reels_[reel].px, row);
      auto symbol = std::find_if(std::begin(SYMBOLS), std::end(SYMBOLS), [&](const Symbol& s) { return s.mark == mark; });
      host::Quad part{float((symbol - std::begin(SYMBOLS)) * 16), 0, 16, 16};
      // The clip covers the pictures but not the colour zones, so these are cut to the window, 16
      // to 88, by hand: a symbol at y 6 ends at 22 and gets a zone 6 high from 16.
      const float x = float(40 + 32 * reel), y = float(20 + row * PITCH + reels_[reel].px % PITCH), top = std::max(y, 16.f);
      theme->graphics->draw(art_, part, x, y);
      colour(symbol->colours, {x, top, 16, std::min(y + 16, 88.f) - top});
    }
}

void SlotMachine::paint() {
  box(3, 1, 14, 11);
  if (art_) paintReels();
  ink();
  for (float x : {64.f, 96.f}) theme->graphics->rectangle(true, {x, 16, 1, 72});
  static constexpr std::pair<int, float> LIGHTS[] = {{3, 1.75f}, {2, 3}, {1, 6}, {2, 9}, {3, 10.25f}};
  for (auto [coins, y] : LIGHTS) {
    text(std::to_string(coins), 1, y);
    text(std::to_string(coins), 18, y);
    if (coins <= bet_) cursor(2, y);
  }
  box(0, 12, 20, 6);
  text(game.strings.lookup("COIN"), 1, 13.5f);
  textRight(std::to_string(coins()), 10, 13.5f);
  text(game.strings.lookup("BET"), 12, 13.5f);
  textRight(std::to_string(bet_), 19, 13.5f);
  std::string_view words = "A: PLAY  B: LEAVE";
  if (phase_ == Phase::Spinning) words = "A: STOP A REEL";
  if (phase_ == Phase::Betting && coins() == 0) words = "No coins are left.";
  text(phase_ == Phase::Won ? game.strings("%d coins for you!", won_) : std::string(game.strings.lookup(words)), 1, 15.5f);
}

}  // namespace gen1
