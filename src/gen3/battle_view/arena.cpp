/*
 * Scores a one-against-one battle in three rows, mind, skill and body, and ends it by a referee's
 * decision when both battlers are still standing. turnStart notices new battlers and counts turns,
 * resolveMove adds points as moves are used, and endTurn judges once the counter reaches 2.
 * Headless, the decision is applied at once; otherwise a flow plays the gongs, the window and the
 * referee's words, and applies it at the end. The flow only changes the window, the text and the
 * number of letters shown, which draw reads to paint the current picture.
 */
#include "gen3/battle_view/arena.hpp"

#include "creatures/text_ir.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle_lines.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

static constexpr int LONG_PAUSE = 64;  // frames

// The flow is dropped first, since a judgment still running would go on using the window that is
// cleared here. Emptying seen_ makes the next turnStart treat both battlers as new.
void Arena::start(Gen3BattleState&) {
  flow_.drop();
  mind = skill = hpStart = {};
  counter = 0;
  seen_ = {};
  lastJudgment.reset();
  window_.reset();
  refereeBox_ = false;
  referee_.clear();
}

// A new pair starts without points, and its present HP becomes the measure for the body row. The
// turn counter is turnStart's business.
void Arena::beginPair(const Gen3BattleState& st) {
  mind = skill = {};
  for (int position : {0, 1}) hpStart[size_t(position)] = Adapter::hp(st.at(position));
}

// Returns true when it has started a show that must finish before the turn goes on. If nobody is
// replaced, calls with st.turn at 0, 1 and 2 leave the counter at 0, 1 and 2, so the announcement
// comes at the first and the judgment at the end of the third.
bool Arena::turnStart(Gen3BattleState& st, Adapter& adapter, bool headless) {
  // Kept for actions and announceBattle, which are not handed an adapter.
  adapter_ = &adapter;
  bool first = false, changed = false;
  for (int position : {0, 1}) {
    const Gen3Battler* who = st.at(position);
    const Ref<Creature> now = who ? who->dez : nullptr;
    Ref<Creature>& seen = seen_[size_t(position)];
    // Battlers are told apart by their creature. A place that was empty before counts as a first
    // arrival, any other difference as a replacement; either one restarts the scoring for both
    // sides.
    if (now == seen) continue;
    (seen ? changed : first) = true;
    seen = now;
  }
  if (changed) counter = 255;
  if (first || changed) beginPair(st);
  if (st.turn > 0) ++counter;
  // A counter other than 0 means this pair has been announced or needs no announcement yet;
  // headless there is nobody to show it to.
  if (counter || headless) return false;
  flow_.begin([this] { announceBattle(); });
  return true;
}

// --- points

namespace {

// Each message from this list costs the side that moved 3 skill points, on top of what skillOf
// gives.
constexpr std::string_view DEDUCT[] = {"STRINGID_KVVTSXMADEYUSELESS",        "STRINGID_KVVTSXMADEITINEFFECTIVE",
                                       "STRINGID_KVVTSXPREVENTSFLINCHING",   "STRINGID_KVVTSXBLOCKSY2",
                                       "STRINGID_KVVTSXPREVENTSYLOSS",       "STRINGID_KVVTSXMADEYINEFFECTIVE",
                                       "STRINGID_KVVTSXPREVENTSBURNS",       "STRINGID_KVVTSXBLOCKSY",
                                       "STRINGID_KVVTPROTECTEDBY",           "STRINGID_KVVTPREVENTSUSAGE",
                                       "STRINGID_KVVTRESTOREDHPUSING",       "STRINGID_KVVTPREVENTSPARALYSISWITH",
                                       "STRINGID_KVVTPREVENTSROMANCEWITH",   "STRINGID_KVVTPREVENTSPOISONINGWITH",
                                       "STRINGID_KVVTPREVENTSCONFUSIONWITH", "STRINGID_KVVTRAISEDFIREPOWERWITH",
                                       "STRINGID_KVVTANCHORSITSELFWITH",     "STRINGID_KVVTPREVENTSSTATLOSSWITH",
                                       "STRINGID_KVVTSTAYEDAWAKEUSING"};
constexpr std::string_view ALREADY[] = {"STRINGID_KVVTALREADYASLEEP",   "STRINGID_KVVTALREADYPOISONED",    "STRINGID_KVVTALREADYASLEEP2",
                                        "STRINGID_KVVTALREADYCONFUSED", "STRINGID_KVVTISALREADYPARALYZED", "STRINGID_KVVTHASSUBSTITUTE",
                                        "STRINGID_KVVTALREADYHASBURN"};
constexpr std::string_view PROTECTED[] = {"STRINGID_KVVTPROTECTEDITSELF", "sText_KvvtProtectedItself"};
// Also holds the two PROTECTED ids, so skillOf must look for those again to tell a blocked move
// from one that failed.
constexpr std::string_view NO_EFFECT[] = {"STRINGID_ATTACKMISSED",
                                          "sText_AttackMissed",
                                          "STRINGID_KVVTAVOIDEDATTACK",
                                          "sText_KvvtAvoidedAttack",
                                          "STRINGID_ITDOESNTAFFECT",
                                          "sText_ItDoesntAffect",
                                          "STRINGID_KVVTUNAFFECTED",
                                          "sText_KvvtUnaffected",
                                          "STRINGID_BUTITFAILED",
                                          "sText_ButItFailed",
                                          "STRINGID_KVVTPROTECTEDITSELF",
                                          "sText_KvvtProtectedItself",
                                          "STRINGID_KVVTSXMADEITINEFFECTIVE",
                                          "STRINGID_KVVTSXMADEYUSELESS"};
constexpr std::string_view SUPER[] = {"STRINGID_SUPEREFFECTIVE", "sText_SuperEffective"};
constexpr std::string_view NOT_VERY[] = {"STRINGID_NOTVERYEFFECTIVE", "sText_NotVeryEffective"};

using Events = std::vector<BattleEvent>;
// Counts messages, so the same line said twice counts twice. resolveMove multiplies by this
// number, while skillOf only asks whether it is zero.
ptrdiff_t countOf(const Events& events, std::span<const std::string_view> lines) {
  return std::ranges::count_if(events, [&](const BattleEvent& event) {
    return event.kind == BattleEvent::Kind::Msg && std::ranges::find(lines, event.id) != lines.end();
  });
}

// A "move used" message is enough, whoever it names. A Move event must belong to the position, or
// to its side if it carries no attacker id.
bool obeys(const Events& events, int position) {
  return std::ranges::any_of(events, [position](const BattleEvent& event) {
    if (event.kind == BattleEvent::Kind::Msg) return isMoveUsedId(event.id);
    return event.kind == BattleEvent::Kind::Move && (event.attackerId ? event.attackerId == position : event.attacker == sideOf(position));
  });
}

// The order decides: no move used gives 0, an existing condition -2, no effect -2, or 0 if the
// target protected itself. Only then does effectiveness count: strong 2, weak -1, both together 1.
// A plain move gives 1, or 0 if the user has expProtected set.
int skillOf(const Events& events, const Gen3Battler& user) {
  if (!obeys(events, user.id)) return 0;
  if (countOf(events, ALREADY)) return -2;
  if (countOf(events, NO_EFFECT)) return countOf(events, PROTECTED) ? 0 : -2;
  const bool super = countOf(events, SUPER), weak = countOf(events, NOT_VERY);
  if (super) return weak ? 1 : 2;
  return weak ? -1 : !user.expProtected;
}

}  // namespace

std::optional<MoveResolution> Arena::resolveMove(Gen3BattleState& st, Adapter& adapter, const BattleAction& row) {
  constexpr int DEDUCTION = 3;
  // Without a battler in the action, the user's side gives position 0 or 1. The lowest bit of the
  // position is the side whose points change.
  const int position = row.battler.value_or(row.user == Side::Player ? 0 : 1) & 3;
  const size_t side = size_t(position & 1);
  Gen3Battler& user = *st.at(position);
  // The rating is that of the locked move, if there is one, not of the move in the action. It is
  // read before the move runs, because resolving works on this same battler.
  mind[side] += data_->get("mindRatings")[user.expLockedMove.value_or(row.move)].whole();
  MoveResolution made = gen3::resolveMove(user, st.at(row.target.value_or(oppositeOf(position)) & 3), row.move, row.slot, adapter);
  // A strong hit during which one line from DEDUCT appears gives 2 - 3 * 1 = -1, so the skill
  // total can fall below zero.
  skill[side] += skillOf(made.events, user) - DEDUCTION * int(countOf(made.events, DEDUCT));
  return made;
}

// --- the foe's trainer can only choose moves: no switch, no item

void Arena::actions(Gen3BattleState&, Actions& chosen) {
  // A reference into the list, so that the assignment below replaces the choice itself. Before the
  // first turnStart there is no adapter, and the choice stands, as it does when the AI finds no
  // move.
  Ref<BattleAction>& foe = chosen[1];
  if (!foe || !adapter_ || (foe->kind != "switch" && foe->kind != "item")) return;
  if (const Ref<BattleAction> move = aiChooseMove(*adapter_, 1)) foe = move;
}

// Answers with the refusal text whatever the state; the battler is used only for its name.
std::optional<std::string> Arena::refuseSwitch(Gen3BattleState& st, Adapter&, Gen3Battler& who) {
  return st.env->texts.get("gText_KvvtCantSwitchOut", st, {.stringVars = {displayName(st, &who)}});
}

// --- the referee

Arena::Judgment Arena::judge(const Gen3BattleState& st) const {
  Pair body{};
  // Body is the percentage left of the HP at the pair's start, in whole numbers: 45 of 120 gives
  // 37. The lower bound of 1 avoids a division by zero.
  for (size_t side = 0; side < 2; ++side) body[side] = Adapter::hp(st.at(int(side))) * 100 / std::max(1, hpStart[side]);
  Judgment made{};
  Pair total{};
  const Pair rows[] = {mind, skill, body};
  for (size_t row = 0; row < std::size(rows); ++row) {
    for (size_t side = 0; side < 2; ++side) {
      const int own = rows[row][side], other = rows[row][1 - side];
      made.icons[row][side] = own > other ? CIRCLE : own == other ? TRIANGLE : X;
      // The number of the icon is also its points, so changing the order or values of the icons
      // changes the result.
      total[side] += int(made.icons[row][side]);
    }
    // The totals run on from row to row: the entry for body is the sum of all three, which lets
    // the window show the score as it grows.
    made.totals[row] = total;
  }
  made.result = total[0] > total[1] ? Result::PlayerWon : total[0] < total[1] ? Result::PlayerLost : Result::Tie;
  return made;
}

static std::string verdict(const Gen3BattleState& st, Arena::Result result) {
  // Indexed by the result, so the lines must stay in the order of its values; the same holds for
  // RESULTS in showJudgment.
  constexpr std::string_view LINES[] = {"STRINGID_DEFEATEDOPPONENTBYREFEREE", "STRINGID_LOSTTOOPPONENTBYREFEREE",
                                        "STRINGID_TIEDOPPONENTBYREFEREE"};
  return lineOf(st, LINES[size_t(result)], {.playerDez1 = st.at(0), .opponentDez1 = st.at(1)});
}

void Arena::apply(Gen3BattleState& st, Result result) const {
  for (int position : {0, 1}) {
    // Skips the winner: position 0 if the player won, position 1 if the player lost. In a tie
    // neither is skipped, and both fall.
    if (result == (position ? Result::PlayerLost : Result::PlayerWon)) continue;
    Gen3Battler& loser = *st.at(position);
    loser.dez->hp = 0;
    loser.dez->status = "";
    loser.status = "";
    // Comes last, so that the party receives the HP and status just set.
    syncBattlerToParty(st, loser);
  }
}

// Returns true only if a show was started. If one of the two has no HP left, the battle has
// decided itself and the referee stays out.
bool Arena::endTurn(Gen3BattleState& st, Adapter& adapter, bool headless) {
  constexpr int LAST_TURN = 2;
  if (counter != LAST_TURN || Adapter::hp(st.at(0)) <= 0 || Adapter::hp(st.at(1)) <= 0) return false;
  // Done before the judgment, so that no move lasting several turns is carried past it.
  for (int position : {0, 1}) cancelMultiTurnMoves(*st.at(position));
  lastJudgment = judge(st);
  // Without a picture the verdict is reported and applied here, and false says there is nothing to
  // wait for.
  if (headless) {
    if (adapter.sink) adapter.sink(verdict(st, lastJudgment->result));
    apply(st, lastJudgment->result);
    return false;
  }
  // The flow keeps references to both, so the state and the adapter must outlive it or start()
  // must drop it first.
  flow_.begin([this, &st, &adapter] { showJudgment(st, adapter); });
  return true;
}

// --- presentation

void Arena::sound(const char* effect) const {
  if (game_.audio) game_.audio->playSe(effect);
}

void Arena::announceBattle() {
  const Gen3BattleState& st = adapter_->st;
  playGong();
  ShowFlow::wait(8);
  playGong();
  // draw paints the text box only while this is set, so it brackets the words and the pause after
  // them.
  refereeBox_ = true;
  say(st, COMMENCE_BATTLE);
  ShowFlow::wait(LONG_PAUSE);
  refereeBox_ = false;
}

void Arena::showJudgment(Gen3BattleState& st, Adapter& adapter) {
  constexpr Call CALLS[] = {JUDGE_MIND, JUDGE_SKILL, JUDGE_BODY}, RESULTS[] = {PLAYER_WON, OPPONENT_WON, DRAW};
  const Result result = lastJudgment->result;
  playGong();
  ShowFlow::wait(8);
  playGong();
  ShowFlow::wait(LONG_PAUSE);
  refereeBox_ = true;
  say(st, THATS_IT);
  ShowFlow::wait(LONG_PAUSE);
  // A new window has no rows revealed. The background darkens first and the frame opens
  // afterwards; at the end the order is reversed.
  window_ = Window();
  fadeWindow(8);
  window_->open = true;
  ShowFlow::wait(LONG_PAUSE);
  for (Call call : CALLS) {
    playGong();
    // Counted up before the words are said, because words() takes the totals of the last revealed
    // row.
    ++window_->rows;
    say(st, call);
  }
  sound("SE_ARENA_TIMEUP2");
  say(st, RESULTS[size_t(result)]);
  window_->open = false;
  fadeWindow(0);
  // Removed before the verdict, so that draw no longer paints it and words() no longer fills in
  // totals.
  window_.reset();
  refereeBox_ = false;
  if (adapter.sink) adapter.sink(verdict(st, result));
  ShowFlow::frame();  // goes on once the message has been read
  // The loser's HP falls only after the verdict has been read. The cries below depend on it, since
  // they go to whoever has none left; in a tie both are heard.
  apply(st, result);
  for (int position : {0, 1})
    if (const Gen3Battler* who = st.at(position); game_.audio && Adapter::hp(who) <= 0)
      game_.audio->playCry(who->dez->species, 5, position ? 25 : -25);
}

void Arena::fadeWindow(int target) {
  constexpr int FRAMES = 4;  // for each step
  // One step of fade takes 4 frames, in either direction: from 0 to 8 is 8 steps, or 32 frames.
  for (; window_->fade != target; window_->fade += window_->fade < target ? 1 : -1) ShowFlow::wait(FRAMES);
}

void Arena::say(const Gen3BattleState& st, Call call) {
  static constexpr int STEPS[] = {8, 4, 1};
  // The game's own text goes first, and the data table serves only if that is empty. A table entry
  // is turned into plain text, anything else is used as it is.
  const std::string own = game_.texts.at("gRefereeStringsTable", call);
  const Value otherwise = data_->get("refereeStrings")[int(call)];
  referee_ = words(st, !own.empty() ? own : otherwise.isTable() ? creatures::TextIr::plain(otherwise) : std::string(otherwise.text()));
  // Frames per letter: text speed 0 waits 8, 1 waits 4 and 2 waits 1. The setting is held within
  // this range, and 1 is assumed without options.
  const int pace = STEPS[std::clamp(game_.options ? game_.options->get("game3")["textSpeed"].whole(1) : 1, 0, 2)];
  for (shown_ = 0; shown_ < referee_.size();) {
    ShowFlow::wait(pace);
    // Advances by the bytes of a whole letter, so that draw never cuts one in half. The minimum of
    // 1 makes sure that the loop ends.
    shown_ += std::max<size_t>(1, game_.ui ? game_.ui->font.letterSize(std::string_view(referee_).substr(shown_)) : 1);
  }
  // The last step may have passed the end of the text.
  shown_ = referee_.size();
}

// Both totals read "0" until a row is revealed, then follow the running sums. After the second row
// they hold mind and skill together.
std::string Arena::words(const Gen3BattleState& st, std::string_view text) const {
  BattleTextFill fill{.playerDez1 = st.at(0), .opponentDez1 = st.at(1), .buff1 = "0", .buff2 = "0"};
  if (window_ && window_->rows) {
    const Pair& total = lastJudgment->totals[size_t(window_->rows - 1)];
    fill.buff1 = std::to_string(total[0]);
    fill.buff2 = std::to_string(total[1]);
  }
  return filledText(game_, st, text, fill).value_or("");
}

// --- its picture

void Arena::draw(Gen3BattleState& st) {
  constexpr int JUDGMENT_TEXT = 22;
  // The helpers below use the interface and its graphics without asking again, so this test has to
  // come first.
  if (!game_.ui || !game_.ui->graphics) return;
  if (window_) drawWindow(st);
  if (!refereeBox_) return;
  game_.ui->chrome.dialogueFrame();
  // Shows as much of the text as say() has revealed so far.
  drawText(JUDGMENT_TEXT, std::string_view(referee_).substr(0, shown_), false);
}

void Arena::drawWindow(const Gen3BattleState& st) {
  struct Label {
    int window;
    std::string_view key, otherwise;
  };
  // Each label has its place in the window tables, the key of the game's text and the key of the
  // fallback in the data.
  constexpr Label LABELS[] = {{15, "gText_PlayerDez1Name", "playerDez1Name"},
                              {16, "gText_Vs", "vs"},
                              {17, "gText_OpponentDez1Name", "opponentDez1Name"},
                              {18, "gText_Mind", "mind"},
                              {19, "gText_Skill", "skill"},
                              {20, "gText_Body", "body"},
                              {21, "gText_Judgment", "judgment"}};
  host::Graphics& g = *game_.ui->graphics;
  // The fade is counted in sixteenths, so the full 8 covers the scene with half-transparent black.
  g.setColor({0, 0, 0, float(window_->fade) / 16});
  g.rectangle(true, {0, 0, 240, 112});
  g.setColor({});
  // While fading in or out there is only the darkening, without frame or labels.
  if (!window_->open) return;
  game_.ui->chrome.userFrame({6, 1, 18, 12});
  for (const Label& label : LABELS) {
    const Value own = data_->get("text")[label.otherwise];
    const std::string text = game_.texts.has(label.key) ? game_.texts.plain(label.key)
                             : own.isTable()            ? creatures::TextIr::plain(own)
                                                        : std::string(own.text());
    drawText(label.window, words(st, text), true);
  }
  // Eight pieces, 16 apart, make one line: their centres run from 64 to 176.
  for (int i = 0; i < 8; ++i) drawIcon(LINE, float(64 + 16 * i), 84);
  // Draws the rows revealed so far, the player's icon at 80 and the opponent's at 160, at heights
  // 40, 56 and 72.
  for (int row = 0; row < window_->rows; ++row)
    for (size_t side = 0; side < 2; ++side) drawIcon(lastJudgment->icons[size_t(row)][side], side ? 160 : 80, float(40 + 16 * row));
}

// The cartridge's colours are words of 15 bits.
host::Color Arena::color(const Value& index) const {
  const int word = windowText_[index.whole()].whole();
  auto channel = [word](int shift) {
    // Widens 5 bits to the range 0 to 255 so that both ends are met: 31 gives 248 + 7 = 255, and
    // 16 gives 128 + 4 = 132.
    const int c = word >> shift & 31;
    return float(8 * c + c / 4) / 255;
  };
  return {channel(0), channel(5), channel(10), 1};
}

// Places are stored in tiles of 8 pixels, offsets within them in pixels. An unknown window draws
// nothing.
void Arena::drawText(int window, std::string_view text, bool fills) {
  const Value place = data_->get("windows")[window], look = data_->get("textInfo")[window];
  if (!place.isTable()) return;
  Ui& ui = *game_.ui;
  const float left = float(8 * place["left"].whole()), top = float(8 * place["top"].whole()), width = float(8 * place["w"].whole());
  const render::KestmarFont::Colors colors{color(look["fg"]), color(look["shadow"])};
  if (fills) {
    ui.graphics->setColor(color(look["bg"]));
    ui.graphics->rectangle(true, {left, top, width, float(8 * place["h"].whole())});
    ui.graphics->setColor({});
  }
  const int x = look["x"].whole();
  const float y = top + float(look["y"].whole());
  // An offset of zero or more is a fixed start from the left. A negative one asks for the centred,
  // fitted text below.
  if (x >= 0) return ui.window.printPx(text, left + float(x), y, {.colors = &colors});
  const bool small = float(ui.font.measure(text)) > width;  // long names are in small letters, narrowed where needed
  // At least 1, as an empty text would otherwise divide by zero in the scale.
  const float wide = float(std::max(1, ui.font.measure(text, small))), shown = std::min(width, wide);
  ui.graphics->push();
  ui.graphics->translate(left + (width - shown) / 2, small ? y + 2 : y);
  // In a width of 64, a small text of 80 is narrowed to 0.8, while one of 40 keeps its scale and
  // starts 12 further right. Push and pop keep this from affecting later drawing.
  ui.graphics->scale(shown / wide, 1);
  ui.window.printPx(text, 0, 0, {.colors = &colors, .small = small});
  ui.graphics->pop();
}

// The point is the centre of a picture 16 pixels wide. If the picture cannot be drawn, simple
// shapes take its place, and the colour is set back afterwards.
void Arena::drawIcon(Icon icon, float x, float y) {
  Ui& ui = *game_.ui;
  if (ui.pictures.draw("battle", "judgment", x - 8, y - 8, icon)) return;
  host::Graphics& g = *ui.graphics;
  g.setColor({.25f, .25f, .35f, 1});
  if (icon == CIRCLE) g.ellipse(false, x, y, 5, 5);
  if (icon == TRIANGLE) g.polygon(false, std::array{x, y - 5, x + 5, y + 4, x - 5, y + 4});
  if (icon == X) {
    g.line(std::array{x - 4, y - 4, x + 4, y + 4});
    g.line(std::array{x - 4, y + 4, x + 4, y - 4});
  }
  if (icon == LINE) g.rectangle(true, {x - 8, y, 16, 1});
  g.setColor({});
}

}  // namespace gen3
