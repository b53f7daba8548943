// Phrases out of fixed words, and the letters made of them.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

constexpr int LETTER_COLUMNS = 3, LETTER_ROWS = 3;

void paintPhrase(Game& game, const std::vector<int>& words, int columns, float x, float y, int cursor = -1) {
  const DezDraw draw{game, *game.ui};
  const float room = 224.f / float(columns);
  for (int i = 0; i < int(words.size()); ++i) {
    const float cx = x + room * float(i % columns), cy = y + 13 * float(i / columns);
    if (i == cursor) {
      game.ui->graphics->setColor({1, .87f, .5f, 1});
      game.ui->graphics->rectangle(true, {cx - 2, cy - 2, room - 3, 12});
      game.ui->graphics->setColor({});
    }
    const std::string word = game.easyChat.word(words[size_t(i)]);
    draw.small(word.empty() ? std::string_view("......") : std::string_view(word), cx, cy);
  }
}

// The phrase above. Below it what one can do, or the groups of words, or the words of one.
struct EasyChat final : TalkPage {
  EasyChat(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Page),
        columns_(std::clamp(options["columns"].whole(id == "mail_composer" ? LETTER_COLUMNS : 2), 1, 3)) {
    const int rows = std::clamp(options["rows"].whole(id == "mail_composer" ? LETTER_ROWS : 2), 1, 3);
    for (int i = 1; i <= columns_ * rows; ++i) words_.push_back(options["words"][i].whole(EasyChatText::EC_WORD_UNDEFINED));
    // A cache without words leaves nothing to choose from.
    const auto read = guard([&] {
      for (const auto& [key, group] : game.easyChat.groups())
        if (!wordsOf(key.whole()).empty()) groups_.push_back(key.whole());
    });
    if (!read) Logger::warn("[game3/words] %s", read.error());
    std::ranges::sort(groups_);
  }

  // Of creatures only those that the player has met.
  std::vector<int> wordsOf(int group) {
    std::vector<int> words;
    const Value all = game.easyChat.group(group)["words"];
    const bool creatures = group == 0 || group == 21;
    for (int i = 1; all.isTable() && i <= int(all.table()->length()); ++i) {
      const int word = all[i]["id"].whole();
      if (!creatures || game.dex->isSeen(game.session->dex.get(), EasyChatText::decodeWord(word).index)) words.push_back(word);
    }
    return words;
  }

  void idle() override {
    if (over_) return finish("onDone", answer_);
    if (where_ == Where::Phrase) return phrase();
    const bool inGroup = where_ == Where::Words;
    int& at = inGroup ? word_ : group_;
    const int count = int(inGroup ? shown_.size() : groups_.size());
    walk(at, count, 2, direction.step(*game.input));
    for (const auto& [button, way] : {std::pair("l", -1), std::pair("r", 1)})
      if (pressed(button)) at = std::clamp(at + way * ROWS * 2, 0, count - 1), ui.play("SE_SELECT");
    if (pressed("b")) {
      ui.play("SE_SELECT");
      where_ = inGroup ? Where::Groups : Where::Phrase;
    } else if (pressed("a")) {
      ui.play("SE_SELECT");
      if (!inGroup) {
        shown_ = wordsOf(groups_[size_t(group_)]);
        word_ = 0, where_ = Where::Words;
        return;
      }
      words_[size_t(cell_)] = shown_[size_t(word_)];
      cell_ = std::min(cell_ + 1, int(words_.size()) - 1);
      where_ = Where::Phrase;
    }
  }

  void phrase() {
    const int cells = int(words_.size());
    const std::string_view way = direction.step(*game.input);
    if (command_ >= 0) {
      if (way == "left" || way == "right") command_ = (command_ + (way == "left" ? 2 : 1)) % 3, ui.play("SE_SELECT");
      if (way == "up") command_ = -1, ui.play("SE_SELECT");
    } else if (way == "down" && cell_ + columns_ >= cells) {
      command_ = 0, ui.play("SE_SELECT");
    } else {
      walk(cell_, cells, columns_, way);
    }
    if (pressed("start")) command_ = 0, ui.play("SE_SELECT");
    if (pressed("select") && command_ < 0) words_[size_t(cell_)] = EasyChatText::EC_WORD_UNDEFINED, ui.play("SE_SELECT");
    if (pressed("b")) return giveUp();
    if (!pressed("a")) return;
    if (command_ < 0) {
      if (groups_.empty()) return ui.play("SE_WALL_HIT");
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
    if (std::ranges::all_of(words_, [](int word) { return word == EasyChatText::EC_WORD_UNDEFINED; }))
      return begin([this](Talk& talk) { talk.say(game.strings("There is not a word in it yet.")); });
    auto words = list();
    for (int word : words_) words->append(word);
    answer_ = words, over_ = true;
  }

  void giveUp() {
    ui.play("SE_SELECT");
    begin([this](Talk& talk) { over_ = talk.ask(game.strings("Stop here, and forget these words?")); });
  }

  void walk(int& at, int count, int columns, std::string_view way) {
    const int step = way == "left" ? -1 : way == "right" ? 1 : way == "up" ? -columns : way == "down" ? columns : 0;
    if (!step || at + step < 0 || at + step >= count) return;
    at += step;
    ui.play("SE_SELECT");
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(7);
    box({0, 0, 30, 7});
    paintPhrase(game, words_, columns_, 10, 12, where_ == Where::Phrase && command_ >= 0 ? -1 : cell_);
    box({0, 7, 30, 13});
    if (where_ == Where::Phrase) {
      draw.lines(game.strings("A: choose a word. SELECT: rub it out."), 10, 68, 220, 2);
      const std::string_view commands[] = {game.strings.lookup("THAT'S IT"), game.strings.lookup("ALL NEW"), game.strings.lookup("STOP")};
      for (int i = 0; i < 3; ++i) {
        if (i == command_) ui.window.cursorPx(10 + 74 * float(i), 126);
        ui.window.printPx(commands[i], 19 + 74 * float(i), 126, {});
      }
      return;
    }
    const bool inGroup = where_ == Where::Words;
    const int at = inGroup ? word_ : group_, count = int(inGroup ? shown_.size() : groups_.size());
    const int first = std::clamp(at / 2 - ROWS / 2, 0, std::max(0, (count + 1) / 2 - ROWS));
    for (int i = first * 2; i < std::min(count, (first + ROWS) * 2); ++i) {
      const float x = 20 + 108 * float(i % 2), y = 67 + 12 * float(i / 2 - first);
      if (i == at) ui.window.cursorPx(x - 9, y - 3);
      draw.small(inGroup ? game.easyChat.word(shown_[size_t(i)]) : game.easyChat.groupName(groups_[size_t(i)]), x, y);
    }
    if (first > 0) ui.window.more(116, 58, false);
    if ((first + ROWS) * 2 < count) ui.window.more(116, 150, true);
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

// --- letters

Ref<Table>& letters(Gen3Session& session) {
  if (!session.mail) session.mail = table();
  return session.mail;
}

struct MailReader final : Screen {
  MailReader(Game& game, const Value& options) : Screen(game, "mail_reader", options, Kind::Page) {
    letter_ = options["message"];
    if (!letter_.isTable() && options["slot"].isNumber()) letter_ = letters(*game.session)->get(options["slot"].whole());
    for (int i = 1; i <= LETTER_COLUMNS * LETTER_ROWS; ++i) words_.push_back(letter_["words"][i].whole(EasyChatText::EC_WORD_UNDEFINED));
  }
  void step() override {
    if (pressed("a") || pressed("b")) ui.play("SE_SELECT"), finish("onDone");
  }
  void paint() override {
    const DezDraw draw{game, ui};
    const int paper = letter_["itemId"].whole(Mail::FIRST_ITEM) - Mail::FIRST_ITEM;
    static constexpr host::Color PAPERS[] = {{.95f, .78f, .62f, 1}, {.68f, .84f, .95f, 1}, {.78f, .92f, .7f, 1}, {.93f, .75f, .86f, 1}};
    ui.graphics->setColor(PAPERS[std::max(0, paper) % 4]);
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({1, 1, .96f, 1});
    ui.graphics->rectangle(true, {8, 16, 224, 104});
    ui.graphics->setColor({.6f, .65f, .75f, .6f});
    for (float y = 46; y < 110; y += 24) ui.graphics->rectangle(true, {16, y, 208, 1});
    ui.graphics->setColor({});
    for (int row = 0; row < LETTER_ROWS; ++row) {
      std::string line;
      for (int i = 0; i < LETTER_COLUMNS; ++i)
        if (const std::string word = game.easyChat.word(words_[size_t(row * LETTER_COLUMNS + i)]); !word.empty())
          line += (line.empty() ? "" : " ") + word;
      draw.fitted(line, 18, 31 + 24 * float(row), 204);
    }
    const std::string from = game.strings("FROM %s", std::string(letter_["playerName"].text()));
    ui.window.printRight(from, 28, 16);
    if (const int species = letter_["species"].whole()) draw.icon(species, 12, 122);
  }

 private:
  Value letter_;
  std::vector<int> words_;
};

// Letters that were taken off their carriers.
struct Mailbox final : TalkPage {
  Mailbox(Game& game, std::string_view id, const Value& options) : TalkPage(game, id, options, Kind::Page) { collect(); }

  void collect() {
    slots_.clear();
    for (int slot = Mail::OF_PARTY + 1; slot <= Mail::OF_PARTY + Mail::IN_BOX; ++slot)
      if (letters(*game.session)->get(slot).isTable()) slots_.push_back(slot);
    row_ = std::clamp(row_, 0, int(slots_.size()));
  }

  void idle() override {
    const std::string_view way = direction.step(*game.input);
    const int rows = int(slots_.size()) + 1;
    if (way == "up" || way == "down") row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows, ui.play("SE_SELECT");
    const bool takes = pressed("a");
    if (!takes && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (!takes || row_ == rows - 1) return finish(options["onDone"].isFunction() ? "onDone" : "onClose");
    begin([this, slot = slots_[size_t(row_)]](Talk& talk) { handle(talk, slot); });
  }

  void handle(Talk& talk, int slot) {
    Gen3Session& session = *game.session;
    const Value letter = letters(session)->get(slot);
    const int row = talk.choose(game.strings("What about this letter?"),
                                {game.strings("READ"), game.strings("TO THE BAG"), game.strings("GIVE"), game.strings("CANCEL")});
    if (row == 0) {
      talk.open("mail_reader", table({{"message", letter}}));
    } else if (row == 1) {
      if (!talk.ask(game.strings("The words will be lost. All right?"))) return;
      if (!session.bag) session.bag = Bag::make();
      if (!Bag::canAdd(*game.itemsData, *session.bag, letter["itemId"], 1)) return talk.say(game.strings("You have no room for it."));
      Bag::add(*game.itemsData, *session.bag, letter["itemId"], 1, &game);
      letters(session)->set(slot, {});
    } else if (row == 2) {
      const Value place = talk.open("party_menu", table({{"mode", "pick"}}), "onSelect");
      const Ref<Creature> dez = place.isNumber() ? Party::at(session, place.whole(), game.kivvet) : nullptr;
      if (!dez) return;
      if (dez->egg() || dez->heldItem) return talk.say(game.strings("It cannot carry a letter now."));
      if (!Mail::give(session, *dez, Ref<Table>(letter.table()))) return talk.say(game.strings("Nobody can carry another letter."));
      letters(session)->set(slot, {});
      talk.say(game.strings("The letter is on its way."));
    }
    collect();
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(5);
    box({0, 0, 30, 3});
    draw.small(game.strings("MAILBOX   %d/%d", int(slots_.size()), Mail::IN_BOX), 12, 8);
    box({0, 3, 30, 17});
    const int rows = int(slots_.size()) + 1;
    for (int i = 0; i < rows; ++i) {
      const float y = 32 + 11 * float(i);
      if (i == row_) ui.window.cursorPx(10, y - 3);
      const Value letter = i < rows - 1 ? letters(*game.session)->get(slots_[size_t(i)]) : Value();
      draw.small(letter.isTable() ? letter["playerName"].text() : game.strings.lookup("CANCEL"), 20, y);
      if (letter.isTable()) draw.smallRight(game.itemsData->displayName(letter["itemId"]), 230, y);
    }
  }

 private:
  std::vector<int> slots_;
  int row_ = 0;
};

}  // namespace

void addEasyChat(Game& game) {
  for (const char* id : {"easy_chat", "easy_chat_editor", "trendy_phrase", "mail_composer"}) add<EasyChat>(game, id);
  for (const char* id : {"mailbox", "mail"}) add<Mailbox>(game, id);
  add<MailReader>(game, "mail_reader");
}

}  // namespace gen3
