/*
 * Runs a chat over an open `Link`: lines typed here go out and into the log, and the others'
 * lines, greetings and farewells come in by seat, with seat 0 as the leader. `update` does what
 * depends on time and the connection, `handleInput` what depends on buttons; both steer the same
 * `routine_`, which `go` switches together with its message box. A chat that ends by itself passes
 * through `end`, perhaps the questions about saving, and `Fade`, after which `stop` drops the link
 * and tells the callback. `start` must come first, since most helpers use `link_` unchecked.
 */
#include "link/chat.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "link/relay.hpp"

namespace links {

// Used when the session has no saved phrases; there must be one for each of the `ROWS`.
static constexpr const char* PHRASES[] = {"gText_Hello", "gText_Kivvet2", "gText_Trade",         "gText_Battle",   "gText_Lets",
                                          "gText_Ok",    "gText_Sorry",   "gText_YaySmileEmoji", "gText_ThankYou", "gText_ByeBye"};

// A notice of the cartridge, which begins with the player's name.
std::string Chat::words(std::string_view key, std::string_view name) const {
  return std::string(name) + guard([&]() -> Result<std::string> { return game_.texts.plain(key); }).value_or("");
}

const chat::Tokens& Chat::keys(int row) const {
  static constexpr const char* ROWS_OF[3][ROWS] = {
      {"ABCDE", "FGHIJ", "KLMNO", "PQRST", "UVWXY", "Z", "01234Upper", "56789Upper", "PunctuationUpper", "SymbolsUpper"},
      {"abcde", "fghij", "klmno", "pqrst", "uvwxy", "z", "01234Lower", "56789Lower", "PunctuationLower", "SymbolsLower"},
      {"Emoji1", "Emoji2", "Emoji3", "Emoji4", "Emoji5", "Emoji6", "Emoji7", "Emoji8", "Emoji9", "Emoji10"}};
  static const chat::Tokens NONE;
  if (page > EMOJI || row < 0 || row >= ROWS) return NONE;
  const std::string key = std::string("gText_UnionRoomChatKeyboard_") + ROWS_OF[page][row];
  // A row is split into tokens once and then kept under its text key. A text that cannot be read
  // stays an empty row.
  const auto [at, fresh] = keys_.try_emplace(key);
  if (fresh) at->second = chat::tokens(words(key));
  return at->second;
}

std::string Chat::nameOf(int seat) const {
  const auto at = people_.find(seat);
  return at == people_.end() ? std::string() : at->second;
}

// --- joining and leaving

bool Chat::start(std::shared_ptr<Link> link, Done done) {
  if (!link || !link->isOpen()) return false;
  lines.clear();
  buffer.clear();
  people_.clear();
  page = target_ = UPPER;
  column = row = slide = scroll = timer_ = 0;
  message.clear();
  how_.clear();
  yesNo.reset();
  swap.reset();
  changed_ = false;
  routine_ = Routine::Input;
  link_ = std::move(link);
  done_ = std::move(done);
  const Value known = game_.session->registeredTexts;
  // The saved table counts from 1, the array from 0.
  for (int i = 0; i < ROWS; ++i) registered[size_t(i)] = known.isTable() ? std::string(known[i + 1].text()) : words(PHRASES[i]);
  for (const Link::Player& player : link_->players()) people_[player.seat] = plainName(player.name, Relay::NAME);
  const gen3::Gen3Session& session = *game_.session;
  link_->send(table({{"type", "game3_union_hello"},
                     {"name", nameOf(link_->seat())},
                     {"gender", gen3::Party::otGender(session)},
                     {"trainerId", session.trainerId & 0xFFFF},
                     {"activity", 0x45}}));
  return true;
}

void Chat::stop(std::string_view how) {
  // Link and callback are taken out before the callback runs, so a second `stop` does nothing and
  // the callback may start another chat.
  const auto link = std::exchange(link_, nullptr);
  if (!link) return;
  // With `how_` set, the farewell has been sent already or the chat has ended from the other side.
  if (link->isOpen() && how_.empty()) link->send(table({{"type", "game3_chat_bye"}}));
  if (const Done done = std::exchange(done_, {})) done(how);
}

void Chat::push(Line line) {
  constexpr int HEIGHT = 15;
  lines.push_back(std::move(line));
  if (lines.size() <= LOG) return;
  lines.pop_front();
  // The tenth line pushes out the oldest, and the log glides up by one line: `update` takes 15 px
  // to 0 in three steps.
  scroll = HEIGHT;
}

void Chat::send() {
  if (buffer.empty() || !link_->isOpen()) return;
  const std::string name = nameOf(link_->seat());
  link_->send(table({{"type", "game3_chat_line"}, {"name", name}, {"text", chat::encode(buffer)}}));
  push({name, chat::joined(buffer)});
  buffer.clear();
}

// Messages are taken by type, not in order of arrival: greetings first, so that a newcomer's line
// finds a name, and farewells last, so that a final line still appears. Lines from unknown seats
// are dropped.
void Chat::receive() {
  auto each = [&](const char* type, auto&& receive) {
    while (const Ref<Table> said = link_->take(type)) receive(said->get("seat").whole(), *said);
  };
  each("game3_union_hello", [&](int seat, const Table& said) {
    people_[seat] = plainName(said.get("name").text(), Relay::NAME);
    push({{}, words("gText_F700JoinedChat", nameOf(seat))});
  });
  each("game3_chat_line", [&](int seat, const Table& said) {
    if (people_.contains(seat)) push({nameOf(seat), chat::joined(chat::decode(said.get("text").text()))});
  });
  each("game3_chat_bye", [&](int seat, const Table&) { leave(seat); });
  // Catches players who vanished without a farewell. It walks a copy, because `leave` erases from
  // `people_`.
  for (const auto& [seat, name] : std::map(people_))
    if (seat != link_->seat() && !link_->player(seat)) leave(seat);
}

void Chat::leave(int seat) {
  if (!people_.contains(seat)) return;
  const std::string name = nameOf(seat);
  // Erased before the count below, and a second report of the same departure stops at the check
  // above. Without the leader the chat is over for the rest; a leader ends it once nobody else
  // remains.
  people_.erase(seat);
  push({{}, words("gText_F700LeftChat", name)});
  if (!how_.empty()) return;
  if (seat == 0) return end("disbanded", words("gText_LeaderHasLeftEndingChat", name), 150);
  if (link_->seat() == 0 && people_.size() <= 1) end("leader_last", words("gText_ExitingTheChat"), 150);
}

void Chat::end(std::string_view how, std::string_view text, int frames) {
  // A filled `how_` marks the chat as ending, so later departures only add a notice and cannot
  // restart the countdown.
  how_ = how;
  swap.reset();
  yesNo.reset();
  message = text;
  routine_ = Routine::Ending;
  timer_ = frames;
}

// --- each step

bool Chat::update() {
  if (!link_) return false;
  if (routine_ != Routine::Fade) {
    receive();
    if (how_.empty() && !link_->isOpen()) {
      // A guest whose list still has seat 0 takes a closed link for the leader's departure;
      // otherwise the connection counts as dropped, without a text.
      const bool led = link_->seat() != 0 && people_.contains(0);
      end(led ? "disbanded" : "dropped", led ? words("gText_LeaderHasLeftEndingChat", nameOf(0)) : "", 150);
    }
  }
  constexpr int STEP = 12, OUT = 56;
  // The old keyboard slides out in five steps (12, 24, 36, 48, 56), the page changes while it is
  // out, and the new one returns over 44, 32, 20 and 8 to 0.
  if (page != target_ && !swap && slide < OUT) {
    slide = std::min(slide + STEP, OUT);
    if (slide == OUT) page = target_;
  } else if (slide > 0) {
    slide = std::max(slide - STEP, 0);
  }
  scroll = std::max(0, scroll - 5);
  // A running timer holds back the routines below; the step that brings it to 0 goes on. So 121
  // keeps the box for 120 steps and leaves on the next.
  if (timer_ > 0 && --timer_ > 0) return true;
  if (routine_ == Routine::Ending) {
    go(changed_ ? Routine::AskSave : Routine::Fade);
  } else if (routine_ == Routine::Saving) {
    auto phrases = list();
    for (const std::string& phrase : registered) phrases->append(phrase);
    // The session must hold the new phrases before `saveGame` runs, or they would be missing from
    // the save.
    game_.session->registeredTexts = phrases;
    const auto saved = guard([&] { return game_.saveGame(); });
    if (!saved) base::Logger::error("[link] the phrases are not saved: %s", saved.error());
    if (saved && game_.audio) game_.audio->playSe("SE_SAVE");
    message = saved ? words("gText_RegisteredTextChanged_SavedTheGame", nameOf(link_->seat())) : game_.strings("Saving failed.");
    routine_ = Routine::Saved;
    timer_ = 121;
  } else if (routine_ == Routine::Saved) {
    go(Routine::Fade);
  } else if (routine_ == Routine::Fade) {
    stop(how_.empty() ? "left" : how_);
  }
  return link_ != nullptr;
}

void Chat::go(Routine routine) {
  struct Box {
    Routine routine;
    const char* text;
    bool asks;
  };
  static constexpr Box BOXES[] = {{Routine::Quit, "gText_QuitChatting", true},
                                  {Routine::QuitLeader, "gText_IfLeaderLeavesChatWillEnd", true},
                                  {Routine::Register, "gText_RegisterTextWhere", false},
                                  {Routine::InputText, "gText_InputText", false},
                                  {Routine::AskSave, "gText_RegisteredTextChanged_OKtoSave", true},
                                  {Routine::AskOverwrite, "gText_RegisteredTextChanged_AlreadySavedFile", true},
                                  {Routine::Saving, "gText_RegisteredTextChanged_SavingDontTurnOff", false}};
  // Clears what the previous routine left behind, so that a box or question appears only if the
  // table names one for the new routine. Questions start on "no".
  routine_ = routine;
  timer_ = 0;
  message.clear();
  yesNo.reset();
  swap.reset();
  if (routine == Routine::Switch) swap = page;
  for (const Box& box : BOXES)
    if (box.routine == routine) {
      message = words(box.text);
      if (box.asks) yesNo = false;
    }
}

void Chat::answer(bool yes) {
  const bool saves = routine_ == Routine::AskSave || routine_ == Routine::AskOverwrite;
  // Saving takes two confirmations; a "no" to either leaves the chat without saving.
  if (saves) return go(!yes ? Routine::Fade : routine_ == Routine::AskSave ? Routine::AskOverwrite : Routine::Saving);
  if (!yes) return go(Routine::Input);
  // The leader is asked a second time, because leaving ends the chat for the others too.
  if (routine_ == Routine::Quit && link_->seat() == 0) return go(Routine::QuitLeader);
  // Has to be sent here: `end` fills `how_`, after which `stop` sends no farewell.
  link_->send(table({{"type", "game3_chat_bye"}}));
  end("left", {}, 1);
}

// --- input

// A held button repeats.
bool Chat::fires(const core::Input& input, std::string_view button) const {
  constexpr int FIRST = 20, NEXT = 5;
  // Fires on the press, then after 20 further steps and every 5 from there: 20, 25, 30.
  return input.wasPressed(button) || (held_ == button && heldFor_ >= FIRST && heldFor_ % NEXT == 0);
}

bool Chat::move(const core::Input& input) {
  for (const auto& [button, rows, columns] : {std::tuple{"up", -1, 0}, {"down", 1, 0}, {"left", 0, -1}, {"right", 0, 1}}) {
    if (!fires(input, button) || (columns && page == REGISTER)) continue;
    // Adding the size before the remainder wraps upwards too: row 0 goes to (0 − 1 + 10) % 10 = 9.
    row = (row + rows + ROWS) % ROWS;
    column = (column + columns + COLUMNS) % COLUMNS;
    return true;
  }
  return false;
}

void Chat::handleInput(const core::Input& input) {
  if (!link_) return;
  std::string held;
  for (const char* button : {"up", "down", "left", "right", "b"})
    if (held.empty() && input.isDown(button)) held = button;
  // Counted before the return below, so a button held while the keyboard slides keeps its time.
  // Only the first held button of the list above counts.
  heldFor_ = held == held_ && !input.wasPressed(held) ? heldFor_ + 1 : 0;
  held_ = held;
  if (slide > 0 || page != target_) return;

  const bool a = input.wasPressed("a"), b = input.wasPressed("b"), up = input.wasPressed("up"), down = input.wasPressed("down");
  const bool inMenu = yesNo || routine_ == Routine::Switch, next = down || (!yesNo && input.wasPressed("select"));
  if (inMenu && (a || b || up || next) && game_.audio) game_.audio->playSe("SE_SELECT");
  if (yesNo) {
    if (up || next) yesNo = !*yesNo;
    // B answers "no" wherever the mark stands.
    if (a || b) answer(a && *yesNo);
    return;
  }
  if (routine_ == Routine::Switch) {
    // Four forward out of five is one back, so up from the first page reaches `SWAP_EXIT`.
    if (up || next) swap = (*swap + (up ? 4 : 1)) % 5;
    if (!a && !b) return;
    const int chosen = a ? *swap : page;
    if (chosen != SWAP_EXIT && chosen != page) {
      // `update` starts the slide once `go` has closed the list; `page` keeps its old value until
      // the keyboard is out.
      target_ = chosen;
      row = column = 0;
    }
    return go(Routine::Input);
  }
  if (routine_ == Routine::Register) {
    if (a) {
      constexpr size_t KEPT = 10;
      // Keeps the last ten tokens: 13 in the buffer start at 3, while 4 start at 0.
      registered[size_t(row)] = chat::joined(buffer, buffer.size() - std::min(buffer.size(), KEPT));
      changed_ = true;
    }
    if (a || b)
      go(Routine::Input);
    else
      move(input);
    return;
  }
  if (routine_ == Routine::InputText && (a || b)) return go(Routine::Input);
  if (routine_ != Routine::Input) return;

  if (input.wasPressed("start")) return send();
  if (input.wasPressed("select")) return go(Routine::Switch);
  // B repeats while held, so it can empty the buffer and then bring up the question about leaving.
  if (fires(input, "b")) {
    if (buffer.empty())
      go(Routine::Quit);
    else
      buffer.pop_back();
    return;
  }
  if (a) {
    // A phrase goes in with a space after it. Tokens beyond `MAX_LENGTH` are left out, so a long
    // phrase may be cut.
    chat::Tokens more = page == REGISTER ? chat::tokens(registered[size_t(row)] + " ") : chat::Tokens();
    if (page != REGISTER && column < int(keys(row).size())) more = {keys(row)[size_t(column)]};
    for (std::string& token : more)
      if (buffer.size() < chat::MAX_LENGTH) buffer.push_back(std::move(token));
    return;
  }
  if (!input.wasPressed("r")) {
    move(input);
    return;
  }
  if (page == REGISTER) return go(buffer.empty() ? Routine::InputText : Routine::Register);
  // R changes the case of the last letter; a token without another case stays as it is.
  if (const std::string other = buffer.empty() ? std::string() : chat::caseOf(buffer.back()); !other.empty()) buffer.back() = other;
}

}  // namespace links
