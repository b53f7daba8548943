// Record books: results of link battles, and of the battle houses.
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"

namespace gen3 {
namespace {

// Each row of BOOKS is one screen: `id` is what it is opened by and `house` is matched against the
// keys in HOUSES.
struct Book {
  std::string_view id, title, house;  // without `house`: all of them
};
constexpr Book BOOKS[] = {{"link_records", core::Strings::source("LINK BATTLES"), ""},
                          {"frontier_records", core::Strings::source("HOUSES OF BATTLES"), ""},
                          {"frontier_pass", core::Strings::source("HOUSES OF BATTLES"), ""},
                          {"trainer_tower_records", core::Strings::source("THE TOWER"), "trainerTower"},
                          {"battle_tower_records", core::Strings::source("THE TOWER"), "battleTower"}};
// The first of each pair is the key in the session's "records" table, the second the label to
// translate. The order here is the order of the rows on the page. Both towers carry the label
// TOWER, so a page of all houses can show that name twice.
constexpr std::pair<std::string_view, std::string_view> HOUSES[] = {{"arena", core::Strings::source("ARENA")},
                                                                    {"dome", core::Strings::source("DOME")},
                                                                    {"palace", core::Strings::source("PALACE")},
                                                                    {"trainerTower", core::Strings::source("TOWER")},
                                                                    {"battleTower", core::Strings::source("TOWER")}};

struct Records final : Screen {
  // The result of the search is dereferenced at once, so `id` must be in BOOKS; `addRecords`
  // registers the ids straight from that table. `book_` refers into the constant array, which
  // outlives the screen.
  Records(Game& game, std::string_view id, const Value& options)
      : Screen(game, id, options, Kind::Page), book_(*std::ranges::find(BOOKS, id, &Book::id)) {
    if (book_.id == "link_records")
      readPeople();
    else
      readHouses();
  }

  void step() override {
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish("onClose");
    }
  }

  void paint() override {
    const DezDraw draw{game, ui};
    constexpr float COLUMNS[] = {150, 186, 222};
    backdrop(4);
    header(game.strings.lookup(book_.title));
    box({1, 3, 28, 16});
    const std::string_view heads[] = {game.strings.lookup("WON"), game.strings.lookup("LOST"),
                                      game.strings.lookup(people_ ? "DRAWN" : "BEST")};
    for (int i = 0; i < 3; ++i) draw.smallRight(heads[i], COLUMNS[i], 32);
    // The title, box and headings are already painted here, so an empty book still shows its
    // columns.
    if (rows_.empty()) return draw.small(game.strings.lookup("The pages are still white."), 20, 62);
    float y = 48;
    for (const Row& row : rows_) {
      draw.smallFitted(row.name, 20, y, 96);
      for (int i = 0; i < 3; ++i) draw.smallRight(std::to_string(row.counts[size_t(i)]), COLUMNS[i], y);
      draw.fill(Tints::DIM, {20, y + 12, 202, 1});
      // Five houses start at 48, 66, 84, 102 and 120, and the last rule lies at 132.
      y += 18;
    }
  }

 private:
  struct Row {
    std::string name;
    std::array<int, 3> counts;
  };
  // The order of `fields` must match the headings: won, lost, then drawn or best.
  void read(std::string name, const Value& record, const std::array<std::string_view, 3>& fields) {
    Row row{std::move(name), {}};
    for (size_t i = 0; i < 3; ++i) row.counts[i] = record[fields[i]].whole();
    rows_.push_back(std::move(row));
  }
  void readPeople() {
    people_ = true;
    if (const Table* met = game.session->linkBattleRecords.table())
      for (const auto& [n, who] : *met) read(std::string(who["name"].text()), who, {"wins", "losses", "draws"});
  }
  // A house without a table of its own gets no row, rather than a row of zeros. With `house` set
  // to "battleTower" only that entry passes; with an empty `house` each entry that has a table
  // does.
  void readHouses() {
    const Value kept = game.session->frontier ? game.session->frontier->get("records") : Value();
    for (const auto& [house, label] : HOUSES)
      if (kept[house].isTable() && (book_.house.empty() || book_.house == house))
        read(std::string(game.strings.lookup(label)), kept[house], {"wins", "losses", "streak"});
  }

  const Book& book_;
  std::vector<Row> rows_;
  bool people_ = false;
};

}  // namespace

// `Records` can be built from an id and options, so `add` passes it the id under which it was
// opened.
void addRecords(Game& game) {
  for (const Book& book : BOOKS) add<Records>(game, std::string(book.id));
}

}  // namespace gen3
