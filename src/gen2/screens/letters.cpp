/*
 * Moves letters between the player, the creatures of the party and the mailbox. A held letter is
 * two things that must agree: the item on the creature and the words in a table ordered by party
 * place, and hand() sets both together. write() builds the letter before it is handed over;
 * takeOff() and mailbox() carry it to the mailbox and back, or drop the words and keep the item.
 * In each move the new owner gets it before the old one loses it, so a full mailbox or bag changes
 * nothing.
 */
#include "gen2/screens/letters.hpp"

#include "creatures/bag.hpp"
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/page.hpp"

namespace gen2 {

using creatures::Bag;

static constexpr int LINE = 16;

static std::string nameOf(const Game& game, std::string_view item) { return std::string(game.data->get("items")[item]["name"].text(item)); }

// Searches from the last place down; 0 means that the creature is not in the party.
static int placeOf(Game& game, const Ref<Dez>& dez) {
  Table& party = game.save->child("party");
  int place = int(party.length());
  while (place > 0 && !(Dez::at(party, place) == dez)) --place;
  return place;
}

// For an item that isn't mail this returns true and leaves the letter untouched, so a caller need
// not test first. The second line is optional and is joined to the first by a newline, where
// MailView splits them again.
bool Letters::write(Dialogue& talk, std::string_view item, Value& letter) {
  Game& game = talk.game;
  if (!Mail::isMail(item)) return true;
  auto line = [&](std::string_view title) {
    auto typed = talk.open("Gen2NamingScreen", table({{"title", game.strings(title)}, {"maxLen", LINE}}), {"onDone"});
    if (!typed.event.empty()) talk.close();
    return std::string(typed.first.text());
  };
  std::string words = line("Write a letter:");
  if (words.empty()) return false;
  if (const std::string second = line("A second line?"); !second.empty()) words += "\n" + second;
  const Value player = game.save->get("player");
  letter = table({{"item", item}, {"text", words}, {"author", player["name"]}, {"authorId", player["id"]}});
  return true;
}

// The item changes for any creature, but words are kept only for one in the party. The default
// empty letter overwrites the one at that place, so old words don't stay with a new item.
void Letters::hand(Game& game, const Ref<Dez>& dez, const std::optional<std::string>& item, const Value& letter) {
  dez->item = item;
  if (const int place = placeOf(game, dez)) Mail::held(*game.save)->set(place, letter);
}

Value Letters::of(Game& game, const Ref<Dez>& dez) { return Mail::held(*game.save)->get(placeOf(game, dez)); }

void Letters::read(Dialogue& talk, const Value& letter) {
  if (letter["text"].text().empty()) return talk.say(talk.game.strings("Nothing is written\non it."));
  if (!talk.open("Gen2MailView", table({{"text", letter["text"]}, {"author", letter["author"]}}), {"onClose"}).event.empty()) talk.close();
}

void Letters::takeOff(Dialogue& talk, const Ref<Dez>& dez) {
  Game& game = talk.game;
  const core::Strings& s = game.strings;
  const Value letter = of(game, dez);
  if (!letter["text"].text().empty()) {
    if (talk.ask(s("Send the letter to\nyour PC?"))) {
      const Ref<Table> stored = Mail::stored(*game.save);
      if (stored->length() >= size_t(Mail::BOX_SIZE)) return talk.say(s("The MAILBOX of\nyour PC is full."));
      // The item travels inside the letter and not into the bag; mailbox() reads it from there.
      stored->append(letter);
      hand(game, dez, std::nullopt);
      return talk.say(s("The letter is on\nyour PC now."));
    }
    if (!talk.ask(s("Its words will be\nlost. Take it?"))) return;
  }
  // The optional is read without a test, so the creature must hold something when this is called.
  const std::string item = *dez->item;
  if (!Bag::add(*game.save, item, 1, game.data)) return talk.say(s("Your PACK is full."));
  hand(game, dez, std::nullopt);
  talk.say(s("Took %s from\n%s.", nameOf(game, item), Dez::displayName(dez.get())));
}

void Letters::mailbox(Dialogue& talk) {
  Game& game = talk.game;
  const core::Strings& s = game.strings;
  const Ref<Table> stored = Mail::stored(*game.save);
  // Returns to the list after each action, until place 0 is chosen or no letter is left.
  while (stored->length() > 0) {
    auto rows = list();
    for (int i = 1; i <= int(stored->length()); ++i) {
      const std::string_view words = stored->get(i)["text"].text();
      rows->append(std::string(words.substr(0, words.find('\n'))));
    }
    auto chosen = talk.open("Gen2Shelf", table({{"rows", rows}}), {"onDone"});
    if (!chosen.event.empty()) talk.close();
    const int place = chosen.first.whole();
    if (place == 0) return;
    const Value letter = stored->get(place);
    const std::string item(letter["item"].text());
    // Closes the gap by moving later letters down: with place 1 of 3, the second and third become
    // first and second, and the read past the end empties place 3. To be called only when the
    // letter or its item has a new owner.
    auto gone = [&] {
      for (int i = place, last = int(stored->length()); i <= last; ++i) stored->set(i, stored->get(i + 1));
    };
    const int way = talk.choose({s("READ"), s("PUT IN PACK"), s("GIVE"), s("CANCEL")});
    if (way == 1) read(talk, letter);
    if (way == 2 && talk.ask(s("Its words will be\nlost. Go on?"))) {
      if (Bag::add(*game.save, item, 1, game.data))
        gone();
      else
        talk.say(s("Your PACK is full."));
    }
    if (way != 3) continue;
    auto taker = talk.open("Gen2PartyMenu", table({{"prompt", "choose"}}), {"onCancel", "onChoose"});
    if (!taker.event.empty()) talk.close();
    const Ref<Dez> dez = taker.event == "onChoose" ? Dez::from(taker.second) : nullptr;
    if (!dez) continue;
    if (dez->isEgg.value_or(false)) {
      talk.say(s("An EGG can't hold\na letter."));
    } else if (dez->item) {
      talk.say(s("It holds %s\nalready.", nameOf(game, *dez->item)));
    } else {
      hand(game, dez, item, letter);
      gone();
      talk.say(s("Made %s\nhold %s.", Dez::displayName(dez.get()), nameOf(game, item)));
    }
  }
  talk.say(s("There is no mail\nhere."));
}

namespace {

struct MailView final : Page {
  MailView(core::Game& game, const Value& options) : Page(game, "Gen2MailView", options) {}
  void update(double) override {
    if (!pressed("a") && !pressed("b")) return;
    theme->press();
    finish("onClose");
  }
  void paint() override {
    box(0, 0, 20, 18);
    const std::string_view words = options["text"].text();
    // Without a second line find() gives npos; min() turns that into the length, and the second
    // text is left out.
    const size_t end = std::min(words.find('\n'), words.size());
    text(words.substr(0, end), 2, 5);
    if (end < words.size()) text(words.substr(end + 1), 2, 7);
    textRight(options["author"].text(), 18, 14);
  }
};

}  // namespace

void addLetterScreens(Game& game) { add<MailView>(game, "Gen2MailView"); }

}  // namespace gen2
