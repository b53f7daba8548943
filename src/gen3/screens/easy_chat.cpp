// Phrases made of fixed words, and the mail written with them.
#include "base/format.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Lets the player put phrases together from fixed words, and stores, shows and hands on letters
// made of them. The editor keeps a row of word numbers and moves between the phrase, the groups
// and the words of one group; a picked word lands in the current cell and leads back to the
// phrase. The finished phrase goes to the caller as a table. The mailbox lists letters kept in the
// session and opens the reader for one of them, and both get at the session's letters through the
// same helper.
constexpr int LETTER_COLUMNS = 3, LETTER_ROWS = 3;

// Fills the cells row by row across 224 px: two columns are 112 px apart, three about 75. A cursor
// of -1 matches no cell, so nothing is lit.
void paintPhrase(Game& game, const std::vector<int>& words, int columns, float x, float y, int cursor = -1) {
  const DezDraw draw{game, *game.ui};
  const float room = 224.f / float(columns);
  for (int i = 0; i < int(words.size()); ++i) {
    const int row = i / columns;
    const float cx = x + room * float(i % columns), cy = y + 13 * float(row);
    draw.fill(i == cursor ? Tints::LIT : Tints::DIM, {cx - 2, cy - 1, room - 4, 12}, 3);
    // Kept in a variable because the view passed on below points into it. An empty word is shown
    // as dots, so that the cell can still be seen.
    const std::string word = game.easyChat.word(words[size_t(i)]);
    draw.smallFitted(word.empty() ? std::string_view("......") : std::string_view(word), cx + 1, cy, int(room) - 9);
  }
}

// The phrase on top, and below it the commands, the groups of words, or the words of a group.
struct EasyChat final : TalkPage {
  EasyChat(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Page),
        columns_(std::clamp(options["columns"].whole(id == "mail_composer" ? LETTER_COLUMNS : 2), 1, 3)) {
    const int rows = std::clamp(options["rows"].whole(id == "mail_composer" ? LETTER_ROWS : 2), 1, 3);
    // The caller's words count from 1, and cells without one start as undefined. With both sides
    // clamped to 1 to 3, a phrase has between 1 and 9 cells.
    for (int i = 1; i <= columns_ * rows; ++i) words_.push_back(options["words"][i].whole(EasyChatText::EC_WORD_UNDEFINED));
    // A cache without words leaves nothing to choose from.
    const auto read = guard([&] {
      for (const auto& [key, group] : game.easyChat.groups())
        if (!wordsOf(key.whole()).empty()) groups_.push_back(key.whole());
    });
    // A failure is only logged: the page still opens, and phrase() refuses to go on if no group
    // was found.
    if (!read) Logger::warn("[game3/words] %s", read.error());
    std::ranges::sort(groups_);
  }

  // Names of creatures only if the player has met them.
  std::vector<int> wordsOf(int group) {
    std::vector<int> words;
    const Value all = game.easyChat.group(group)["words"];
    const bool creatures = group == 0 || group == 21;
    // If the group has no table of words, the loop does not run and the result is empty.
    for (int i = 1; all.isTable() && i <= int(all.table()->length()); ++i) {
      const int word = all[i]["id"].whole();
      // Only the two groups of creatures are checked against the dex; words of other groups are
      // taken as they are.
      if (!creatures || game.dex->isSeen(game.session->dex.get(), EasyChatText::decodeWord(word).index)) words.push_back(word);
    }
    return words;
  }

  void idle() override {
    // answer_ is still empty when the player gave up, which is how the caller can tell that from a
    // finished phrase.
    if (over_) return finish("onDone", answer_);
    if (where_ == Where::Phrase) return phrase();
    const bool inGroup = where_ == Where::Words;
    // A reference to the cursor of the list in use, so that the code below serves groups and words
    // alike.
    int& at = inGroup ? word_ : group_;
    const int count = int(inGroup ? shown_.size() : groups_.size());
    moveCursor(at, count, 2, direction.step(*game.input));
    for (const auto& [button, way] : {std::pair("l", -1), std::pair("r", 1)})
      if (pressed(button)) {
        // L and R move by a screenful of 14 entries and stop at the ends: from entry 20 of 30, R
        // leads to 29. The upper limit needs a count of at least 1.
        at = std::clamp(at + way * ROWS * 2, 0, count - 1);
        ui.play("SE_SELECT");
      }
    if (pressed("b")) {
      ui.play("SE_SELECT");
      // Goes back one level only, and the phrase stays as it is.
      where_ = inGroup ? Where::Groups : Where::Phrase;
    } else if (pressed("a")) {
      ui.play("SE_SELECT");
      if (!inGroup) {
        shown_ = wordsOf(groups_[size_t(group_)]);
        // The old position could lie beyond the end of a shorter group. group_ is kept, so B
        // returns to the same group.
        word_ = 0;
        where_ = Where::Words;
        return;
      }
      words_[size_t(cell_)] = shown_[size_t(word_)];
      // Moves on to the next cell so that a phrase can be filled in one go; the cursor stays on
      // the last cell once it is there.
      cell_ = std::min(cell_ + 1, int(words_.size()) - 1);
      where_ = Where::Phrase;
    }
  }

  void phrase() {
    const int cells = int(words_.size());
    const std::string_view way = direction.step(*game.input);
    // A command_ below 0 means that the cursor is in the phrase; 0 to 2 are the commands. cell_ is
    // kept meanwhile, so the player returns to the same cell.
    if (command_ >= 0) {
      // Up from command 0 gives -1, which puts the cursor back into the phrase; down stops at 2.
      const int to = std::min(command_ + (way == "down") - (way == "up"), 2);  // above the first command lies the phrase
      if (to != command_) {
        command_ = to;
        ui.play("SE_SELECT");
      }
    } else if (way == "down" && cell_ + columns_ >= cells) {
      // Reached from cells with no cell below them: with 4 cells in 2 columns those are cells 2
      // and 3.
      command_ = 0;
      ui.play("SE_SELECT");
    } else {
      moveCursor(cell_, cells, columns_, way);
    }
    if (pressed("start")) {
      command_ = 0;
      ui.play("SE_SELECT");
    }
    // Works only in the phrase, so that no word is rubbed out while the cursor is on a command.
    if (pressed("select") && command_ < 0) {
      words_[size_t(cell_)] = EasyChatText::EC_WORD_UNDEFINED;
      ui.play("SE_SELECT");
    }
    if (pressed("b")) return giveUp();
    if (!pressed("a")) return;
    if (command_ < 0) {
      // Keeps the group list from opening empty, since idle would then have no valid position for
      // its cursor.
      if (groups_.empty()) return refuse(game.strings("There are no words to choose from."));
      ui.play("SE_SELECT");
      where_ = Where::Groups;
      return;
    }
    if (command_ == 2) return giveUp();
    ui.play("SE_SELECT");
    if (command_ == 1) {
      std::ranges::fill(words_, EasyChatText::EC_WORD_UNDEFINED);
      return;
    }
    // One word is enough. Only a phrase whose cells are all undefined is turned down, and the page
    // stays open.
    if (std::ranges::all_of(words_, [](int word) { return word == EasyChatText::EC_WORD_UNDEFINED; }))
      return begin([this](Talk& talk) { talk.refuse(game.strings("There is not a word in it yet.")); });
    auto words = list();
    // Undefined cells are passed on too, so that each word keeps its place in the phrase.
    for (int word : words_) words->append(word);
    answer_ = words;
    over_ = true;
  }

  void giveUp() {
    ui.play("SE_SELECT");
    // The answer goes straight into over_: yes ends the page at the next idle, no leaves the
    // phrase as it was.
    begin([this](Talk& talk) { over_ = talk.ask(game.strings("Stop here, and forget these words?")); });
  }

  void moveCursor(int& at, int count, int columns, std::string_view way) {
    const int step = way == "left" ? -1 : way == "right" ? 1 : way == "up" ? -columns : way == "down" ? columns : 0;
    // Steps that would leave the list are ignored, without a sound. Left and right move by one
    // entry and so cross from row to row: in two columns, right from 1 leads to 2.
    if (!step || at + step < 0 || at + step >= count) return;
    at += step;
    ui.play("SE_SELECT");
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(7);
    box({0, 0, 30, 7});
    // The cell stays lit while groups and words are shown, as a sign of where the word will go; it
    // is dark only while a command is chosen.
    paintPhrase(game, words_, columns_, 10, 12, where_ == Where::Phrase && command_ >= 0 ? -1 : cell_);
    box({0, 7, 30, 13});
    if (where_ == Where::Phrase) return commands(draw);
    const bool inGroup = where_ == Where::Words;
    const int at = inGroup ? word_ : group_, count = int(inGroup ? shown_.size() : groups_.size());
    // Keeps the cursor in the middle row where possible. At entry 20 of 40 the first visible row
    // is 10 - 3 = 7, so the cursor stands in the fourth of seven; the limits stop the list at both
    // ends.
    const int first = std::clamp(at / 2 - ROWS / 2, 0, std::max(0, (count + 1) / 2 - ROWS));
    for (int i = first * 2; i < std::min(count, (first + ROWS) * 2); ++i) {
      const int row = i / 2 - first;
      const float x = 20 + 108 * float(i % 2), y = 67 + 12 * float(row);
      if (i == at) {
        draw.fill(Tints::LIT, {x - 11, y - 1, 108, 12}, 2);
        ui.window.cursorPx(x - 10, y - 3);
      }
      draw.smallFitted(inGroup ? game.easyChat.word(shown_[size_t(i)]) : game.easyChat.groupName(groups_[size_t(i)]), x, y, 94);
    }
    // Makes the arrows blink, 16 steps on and 16 off. As it leaves the function, anything painted
    // later would blink as well.
    if (game.logicStep / 16 % 2) return;
    if (first > 0) ui.window.drawMoreArrow(116, 58, false);
    if ((first + ROWS) * 2 < count) ui.window.drawMoreArrow(116, 150, true);
  }

  // The commands for the phrase, and the person who says it.
  void commands(const DezDraw& draw) {
    const std::string_view labels[] = {game.strings.lookup("THAT'S IT"), game.strings.lookup("ALL NEW"), game.strings.lookup("STOP")};
    for (int i = 0; i < 3; ++i) {
      const float y = 65 + 17 * float(i);
      // While the cursor is in the phrase command_ is -1, so no command is lit.
      if (i == command_) {
        draw.fill(Tints::LIT, {10, y, 130, 16}, 3);
        ui.window.cursorPx(12, y);
      }
      ui.window.printPx(labels[i], 22, y, {});
    }
    draw.fill(Tints::EDGE, {12, 120, 140, 1});
    draw.lines(game.strings.lookup("A: choose a word.\nSELECT: rub it out."), 12, 126, 150, 2);
    draw.pedestal(166, 74);
    ui.pictures.draw("common", "players", 166, 74, Party::otGender(*game.session));
  }

 private:
  static constexpr int ROWS = 7;
  enum class Where { Phrase, Groups, Words };
  const int columns_;
  std::vector<int> words_, groups_, shown_;
  Where where_ = Where::Phrase;
  int cell_ = 0, command_ = -1, group_ = 0, word_ = 0;
  Value answer_;
  bool over_ = false;
};

// --- mail

Ref<Table>& letters(Gen3Session& session) {
  // Made at first use, so callers need not check for null. The reference is to the session's own
  // field, not to a copy.
  if (!session.mail) session.mail = table();
  return session.mail;
}

struct MailReader final : Screen {
  MailReader(Game& game, const Value& options) : Screen(game, "mail_reader", options, Kind::Page) {
    letter_ = options["message"];
    // A letter given directly comes first; the slot is looked up only without one.
    if (!letter_.isTable() && options["slot"].isNumber()) letter_ = letters(*game.session)->get(options["slot"].whole());
    // Fills up to nine words whatever the letter holds, because paint reads all nine without
    // checking.
    for (int i = 1; i <= LETTER_COLUMNS * LETTER_ROWS; ++i) words_.push_back(letter_["words"][i].whole(EasyChatText::EC_WORD_UNDEFINED));
  }
  void step() override {
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish("onDone");
    }
  }
  void paint() override {
    const DezDraw draw{game, ui};
    // The item decides the look. Number 5 after FIRST_ITEM gets colour 5 % 4 = 1, marks of size 2
    // + 5 % 3 = 4, and discs because 5 is odd. A letter without an item counts as number 0.
    const int paper = letter_["itemId"].whole(Mail::FIRST_ITEM) - Mail::FIRST_ITEM;
    static constexpr host::Color PAPERS[] = {{.95f, .78f, .62f, 1}, {.68f, .84f, .95f, 1}, {.78f, .92f, .7f, 1}, {.93f, .75f, .86f, 1}};
    const host::Color paperColor = PAPERS[std::max(0, paper) % 4];
    draw.fill(paperColor, {0, 0, 240, 160});
    for (int y = 0; y < 9; ++y)  // each kind of paper has a pattern of its own
      for (int x = 0; x < 13; ++x) {
        // Every other row is shifted by half the distance of 20, which staggers the marks.
        const float cx = 20 * float(x) + (y % 2 ? 10.f : 0.f), cy = 20 * float(y), size = 2 + float(paper % 3);
        if (paper % 2)
          draw.disc(Tints::GLOW, cx, cy, size, size);
        else
          draw.fill(Tints::GLOW, {cx - size, cy - size, 2 * size, 2 * size}, 1);
      }
    draw.fill(Tints::SHADE, {11, 15, 222, 108}, 3);
    draw.fill({1, 1, .96f, 1}, {8, 12, 224, 108}, 3);
    // Draws rules at y 46, 70 and 94, each 15 px below the start of its row of text.
    for (float y = 46; y < 110; y += 24) draw.fill({.6f, .65f, .75f, .6f}, {16, y, 208, 1});
    for (int row = 0; row < LETTER_ROWS; ++row) {
      std::string line;
      // Empty words are skipped along with their space, so a gap in the phrase leaves no hole in
      // the line.
      for (int i = 0; i < LETTER_COLUMNS; ++i)
        if (const std::string word = game.easyChat.word(words_[size_t(row) * LETTER_COLUMNS + size_t(i)]); !word.empty())
          line += (line.empty() ? "" : " ") + word;
      draw.fitted(line, 18, 31 + 24 * float(row), 204);
    }
    draw.fill({1, 1, .96f, 1}, {130, 128, 102, 22}, 3);
    draw.fitted(game.strings("FROM %s", std::string(letter_["playerName"].text())), 137, 131, 92);
    // Without a species, or with 0, the whole stamp is left out.
    if (const int species = letter_["species"].whole()) {  // the creature on the stamp
      draw.fill({1, 1, .96f, 1}, {10, 124, 36, 32}, 2);
      draw.fill(paperColor, {12, 126, 32, 28});
      draw.icon(species, 12, 122);
    }
  }

 private:
  Value letter_;
  std::vector<int> words_;
};

// Mail that was taken from creatures.
struct Mailbox final : TalkPage {
  Mailbox(Game& game, std::string_view id, const Value& options) : TalkPage(game, id, options, Kind::Page) { collect(); }

  void collect() {
    slots_.clear();
    // Slots up to OF_PARTY are passed over. Empty slots are skipped as well, so a row of the list
    // is not a slot number and has to go through slots_.
    for (int slot = Mail::OF_PARTY + 1; slot <= Mail::OF_PARTY + Mail::IN_BOX; ++slot)
      if (letters(*game.session)->get(slot).isTable()) slots_.push_back(slot);
    // The extra row is CANCEL, so the list is never empty.
    list_.resize(int(slots_.size()) + 1);
  }

  void idle() override {
    list_.moveCursor(ui, direction.step(*game.input));
    const bool takes = pressed("a");
    if (!takes && !pressed("b")) return;
    ui.play("SE_SELECT");
    // Ends here for B and for CANCEL, whose row has no entry in slots_. A caller without an
    // "onDone" function is told through "onClose".
    if (!takes || list_.onLast()) return finish(options["onDone"].isFunction() ? "onDone" : "onClose");
    // The slot is copied into the story, because collect() rebuilds slots_ before the story ends.
    begin([this, slot = slots_[size_t(list_.row)]](Talk& talk) { handle(talk, slot); });
  }

  void handle(Talk& talk, int slot) {
    Gen3Session& session = *game.session;
    const Value letter = letters(session)->get(slot);
    const int row = talk.menu(game.strings("What about this letter?"),
                              {game.strings("READ"), game.strings("TO THE BAG"), game.strings("GIVE"), game.strings("CANCEL")});
    if (row == 0) {
      talk.open("mail_reader", table({{"message", letter}}));
    } else if (row == 1) {
      // From here on each early return leaves the letter in its slot; the slot is cleared only
      // once the letter has gone elsewhere.
      if (!talk.ask(game.strings("The words will be lost. All right?"))) return;
      // The bag has to exist before canAdd and add, which are handed what the pointer refers to.
      if (!session.bag) session.bag = Bag::make();
      // Asked before anything is changed, so that a full bag costs the player neither the letter
      // nor its words.
      if (!Bag::canAdd(*game.itemsData, *session.bag, letter["itemId"], 1)) return talk.refuse(game.strings("You have no room for it."));
      Bag::add(*game.itemsData, *session.bag, letter["itemId"], 1, &game);
      letters(session)->set(slot, {});
    } else if (row == 2) {
      const Value place = talk.open("party_menu", table({{"mode", "give"}}), "onSelect");
      // Leaving the party menu without a choice gives no number and therefore no creature, and the
      // letter stays.
      const Ref<Creature> dez = place.isNumber() ? Party::at(session, place.whole(), game.kivvet) : nullptr;
      if (!dez) return;
      if (dez->egg() || dez->heldItem) return talk.refuse(game.strings("It cannot carry a letter now."));
      // Giving comes before clearing the slot: if it fails, the letter is still in the box.
      if (!Mail::give(session, *dez, Ref<Table>(letter.table()))) return talk.refuse(game.strings("Nobody can carry another letter."));
      letters(session)->set(slot, {});
      talk.say(game.strings("The letter is on its way."));
    }
    // The list is built anew, so that a letter that has left its slot loses its row.
    collect();
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(5);
    header(game.strings.lookup("MAILBOX"), *format("%d/%d", int(slots_.size()), Mail::IN_BOX));
    box({0, 3, 30, 17});
    list_.paint(draw, {6, 32, 228, 11}, [&](int i, float y) {
      // The row after the last letter gets an empty value, which is what turns it into CANCEL
      // below.
      const Value letter = i < int(slots_.size()) ? letters(*game.session)->get(slots_[size_t(i)]) : Value();
      draw.small(letter.isTable() ? letter["playerName"].text() : game.strings.lookup("CANCEL"), 20, y);
      if (letter.isTable()) draw.smallRight(game.itemsData->displayName(letter["itemId"]), 230, y);
    });
  }

 private:
  std::vector<int> slots_;
  // Shows as many rows as a full box has letters, and one more for CANCEL.
  ListView list_{.shown = Mail::IN_BOX + 1};
};

}  // namespace

void addEasyChat(Game& game) {
  // All four ids open the same editor; only "mail_composer" starts with three columns and rows,
  // unless the caller sets others.
  for (const char* id : {"easy_chat", "easy_chat_editor", "trendy_phrase", "mail_composer"}) add<EasyChat>(game, id);
  for (const char* id : {"mailbox", "mail"}) add<Mailbox>(game, id);
  add<MailReader>(game, "mail_reader");
}

}  // namespace gen3
