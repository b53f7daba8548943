// A player with a full party, storage and bag, whose buttons follow a script. PICTURES=folder saves what is seen.
#pragma once

#include <fstream>
#include <sstream>

#include "base/json.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/bag.hpp"
#include "owner_fixture.hpp"

namespace gen3 {

// Gives the tests of the pages a player who owns something of everything, and a small script
// language to drive him. furnish() fills a new game, play() cuts a script into words and perform()
// carries out each, mostly followed by settle(), so that the next word meets a page at rest.
// census() turns creatures, items and money into one text that can be compared before and after a
// page. keep() writes pictures.
struct ScreensTest : OwnerTest {
  void furnish() {
    game->newGame({.action = BootAction::NewGame, .name = "ANA", .rivalName = "TOM"});
    frames(60);
    Gen3Session& session = *game->session;
    session.money = 3450;
    // More creatures than the party holds, so the rest fill the storage. The levels vary with the
    // species: 25 gets 12 + 7 = 19.
    for (int species : {1, 4, 7, 25, 2, 16, 19, 10}) {
      const auto given = Party::giveDez(*game, session, species, 12 + species % 9);
      game->dex->setSeen(session.dex.get(), species);
      game->dex->setCaught(session.dex.get(), species);
      ASSERT_TRUE(given.ok);
    }
    // One creature is hurt and the next one poisoned, so the pages have more to show than healthy
    // ones, and medicine has something to heal.
    Party::at(session, 2, game->kivvet)->hp = 5;
    Party::at(session, 3, game->kivvet)->status = "PSN";
    if (!session.bag) session.bag = Bag::make();
    for (int item : {13, 22, 85, 86, 68, 4, 3, 139, 261, 290, 340, 63, 24}) Bag::add(*game->itemsData, *session.bag, item, 3, game.get());
    game->hud->reset();
    frames(60);
  }
  std::string census() const {
    Gen3Session& session = *game->session;
    // Sorted by species, so moving a creature between the party and the first box changes nothing,
    // while a lost or doubled one does. The other boxes are not counted.
    std::multiset<int> everybody;
    for (int i = 1; i <= int(session.party->length()); ++i) everybody.insert(Party::at(session, i, game->kivvet)->species);
    for (int slot = 1; slot <= Storage::SLOTS; ++slot)
      if (auto dez = Storage::at(session, {1, slot}, *game->kivvet)) everybody.insert(dez->species);
    std::string all;
    for (int species : everybody) all += std::to_string(species) + " ";
    for (std::string_view pocket : Bag::POCKETS)
      for (const BagRow& row : Bag::listPocket(*game->itemsData, *session.bag, pocket))
        all += toText(row.id) + "x" + std::to_string(row.qty) + " ";
    return all + std::to_string(session.money);
  }
  void keep(const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    // Without a folder or an open window this does nothing, so a script may name pictures in any
    // run.
    if (!folder || !window) return;
    game->draw();
    std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary) << window->graphics()->capture().encodePng();
    window->graphics()->present();
  }
  // Plays a script, word by word: buttons ("a", "down*3"), "tap:a" without the wait after it, "+60" steps, "=name" keeps a picture, and
  // what the table below has.
  void play(std::string_view script) {
    // Words end at white space, so a record in braces must be written without any.
    std::istringstream words{std::string(script)};
    for (std::string word; words >> word;) {
      SCOPED_TRACE(word);
      perform(word);
    }
  }

  // Runs until no text is being typed, and no page opens or closes.
  void settle() {
    // Wants six quiet steps in a row, because there may be a short gap between one page closing
    // and the next one opening. Text that waits for a button counts as quiet, or this would run
    // through all 600 steps.
    for (int i = 0, still = 0; i < 600 && still < 6; ++i) {
      frames(1);
      const bool talks = game->messageBox->isOpen() && !game->messageBox->isWaiting() && !game->messageBox->isHeld();
      still = game->fade->isActive() || talks ? 0 : still + 1;
    }
  }

 private:
  void perform(const std::string& word) {
    if (word[0] == '+') return frames(std::stoi(word.substr(1)));
    if (word[0] == '=') return keep(word.substr(1));
    std::vector<std::string> parts;
    std::string rest = word;
    // Cuts at colons until a record begins, so the colons inside the braces stay: is:2:{"hp":5}
    // becomes "is", "2" and {"hp":5}.
    for (size_t colon; !rest.starts_with('{') && (colon = rest.find(':')) != rest.npos; rest.erase(0, colon + 1))
      parts.push_back(rest.substr(0, colon));
    parts.push_back(rest);
    auto part = [&](size_t i) { return i < parts.size() ? parts[i] : std::string(); };
    // A part that is missing or empty takes the other value, so "item:13" adds one piece. Text
    // that is no number throws.
    auto number = [&](size_t i, int otherwise = 0) { return part(i).empty() ? otherwise : std::stoi(part(i)); };
    auto record = [&](size_t i) { return part(i).empty() ? table() : Ref<Table>(Json::decode(part(i))->table()); };
    // Sets the fields by name, and fails the test when the object refuses one.
    auto write = [&](Object& to, const Ref<Table>& fields) {
      for (const auto& [key, value] : *fields) EXPECT_TRUE(to.set(key.text(), value));
    };
    // Starts an edition with a furnished player, while "boot" below stops before there is a game.
    if (parts[0] == "edition") {
      boot(part(1));
      return furnish();
    }
    if (parts[0] == "boot") return boot(part(1));
    // Before there is a session the whole word is taken as one button, so a count such as "down*3"
    // works just inside a game.
    if (!game->session) {  // the title screens
      press(word);
      return settle();
    }
    Gen3Session& session = *game->session;
    if (parts[0] == "open") {
      ASSERT_TRUE(game->screens.push(*game, part(1), record(2)));
      return settle();
    }
    if (parts[0] == "tap") return press(part(1));
    if (parts[0] == "close") {
      game->stack->clear();
      game->hud->reset();
      return settle();
    }
    if (parts[0] == "dez") return (void)Party::giveDez(*game, session, number(1), number(2, 5));
    if (parts[0] == "is") return write(*Party::at(session, number(1), game->kivvet), record(2));
    if (parts[0] == "session") return write(session, record(1));
    if (parts[0] == "item") return (void)Bag::add(*game->itemsData, *session.bag, number(1), number(2, 1), game.get());
    if (parts[0] == "window")  // where it is, then what it shows
      return game->hud->show(part(1), number(2, 0), number(3, 0), parts.size() > 4 ? Value(part(4)) : Value());
    if (parts[0] == "trade") {  // trades the first creature for one like the second
      // Receives a copy, so the second creature stays in the party as itself.
      const Ref<Creature> given = Party::at(session, 1, game->kivvet), received = Party::at(session, 2, game->kivvet)->copy();
      game->screens.push(*game, "trade_scene", table({{"given", given}, {"received", received}}));
      return settle();
    }
    if (parts[0] == "guest") return (void)Field::of(*game)->daycare->deposit(number(1));
    if (parts[0] == "nothing") {
      session.bag = Bag::make();
      return;
    }
    // "down*3" presses "down" three times and settles after each. Without a star, substr up to
    // npos is the whole word, pressed once.
    const size_t star = word.find('*');
    for (int i = star == word.npos ? 1 : std::stoi(word.substr(star + 1)); i > 0; --i) {
      press(word.substr(0, star));
      settle();
    }
  }
};

}  // namespace gen3
