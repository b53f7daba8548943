/*
 * Shows the region's map in one of three uses: looking around, choosing a town to fly to, or
 * marking where a species lives. The constructor turns game data into `spots_`, roads and
 * `stops_`, the spots that the cursor may visit or that get a ring. Everything refers to a spot by
 * its index in `spots_`, with -1 for none, and `byMap_` leads from a map's id to that index.
 * `update` moves the cursor and closes with the chosen map, and `paint` draws the layers from the
 * sea upwards.
 */
#include "gen1/screens/town_map.hpp"

namespace gen1 {

static constexpr host::Color SEA{170 / 255.f, 170 / 255.f, 170 / 255.f}, ROAD{85 / 255.f, 85 / 255.f, 85 / 255.f};
static constexpr float COAST = 12;  // px of land around everything

TownMap::TownMap(Game& game, const Value& options, Value done)
    : Screen(game, "TownMap", std::move(done)), species_(options["species"].text()), flies_(options["fly"].truthy()) {
  // The order matters: roads and `spotOf` need the `byMap_` that `readSpots` fills, and
  // `findStops` needs `here_`.
  readSpots();
  readRoads();
  here_ = spotOf(game.save->get("player")["map"].text());
  // A map without a spot of its own falls back on the last outdoor one.
  if (here_ < 0) here_ = spotOf(game.save->get("lastOutdoor")["id"].text());
  if (species_.empty())
    findStops();
  else
    findHomes();
}

void TownMap::findStops() {
  Value visited = game.save->get("visited");
  // For flying, only visited towns count; otherwise every spot is a stop. The cursor starts at the
  // player's spot if that is a stop, else at the first stop, else at -1.
  for (int i = 0; i < int(spots_.size()); ++i)
    if (!flies_ || (spots_[size_t(i)].town && visited[spots_[size_t(i)].map].truthy())) stops_.push_back(i);
  bool isStop = std::find(stops_.begin(), stops_.end(), here_) != stops_.end();
  at_ = isStop ? here_ : stops_.empty() ? -1 : stops_[0];
}

void TownMap::readSpots() {
  Value locations = game.dataset["field"]["townMap"]["locations"];
  if (!locations.isTable()) return;
  for (const auto& [map, row] : *locations.table()) {
    if (!map.isText() || !row.isTable()) continue;
    // Row 0 is kept free for the title, so `y` starts at 1 while `x` may be 0.
    Spot spot{std::string(map.text()), std::string(row["name"].text(map.text())), std::clamp(row["x"].whole(), 0, 19),
              std::clamp(row["y"].whole(), 1, 17), row["fly"].isTable()};
    auto same = std::find_if(spots_.begin(), spots_.end(), [&](const Spot& other) { return other.x == spot.x && other.y == spot.y; });
    // Maps in the same cell share one index. For a new cell `same` is the end, which gives the
    // index the spot is about to get. This must come before the moves below, which empty `spot`. A
    // town later replaces a plain spot in place, so indices already handed out stay valid.
    byMap_[spot.map] = int(same - spots_.begin());
    if (same == spots_.end())
      spots_.push_back(std::move(spot));
    else if (spot.town && !same->town)
      *same = std::move(spot);
  }
}

void TownMap::readRoads() {
  for (const auto& [map, from] : byMap_) {
    Value connections = game.dataset["maps"][map]["connections"];
    if (!connections.isTable()) continue;
    for (const auto& [side, connection] : *connections.table())
      if (int to = spotOf(connection["map"].text()); to > from) roads_.emplace_back(from, to);
  }
}

void TownMap::findHomes() {
  for (const auto& [map, spot] : byMap_) {
    bool lives = false;
    for (const char* ground : {"grass", "water"})
      if (Table* slots = game.dataset["encounters"][map][ground]["slots"].table())
        for (const auto& [i, slot] : *slots) lives |= slot["species"] == species_;
    // Several maps can share a spot, so it is added only if it is not there yet.
    if (lives && std::find(stops_.begin(), stops_.end(), spot) == stops_.end()) stops_.push_back(spot);
  }
}

int TownMap::spotOf(std::string_view map) const {
  auto at = byMap_.find(map);
  return at == byMap_.end() ? -1 : at->second;
}

void TownMap::update(double) {
  ++step_;
  if (species_.empty()) move(direction.step(*game.input));
  bool chosen = pressed("a");
  if (!chosen && !pressed("b")) return;
  // With nowhere to fly to, A is ignored, as there is no spot to return; B still closes.
  if (chosen && flies_ && at_ < 0) return;
  theme->press();
  close(chosen && flies_ ? Value(spots_[size_t(at_)].map) : Value());
}

// Moves the cursor to the next spot that way; one straight ahead is preferred to a nearer one.
void TownMap::move(std::string_view way) {
  int dx = (way == "right") - (way == "left"), dy = (way == "down") - (way == "up");
  if (at_ < 0 || (dx == 0 && dy == 0)) return;
  // A copy of the start, because `at_` changes during the loop while distances must still be
  // measured from here.
  const Spot from = spots_[size_t(at_)];
  int shortest = 0;
  for (int i : stops_) {
    int x = spots_[size_t(i)].x - from.x, y = spots_[size_t(i)].y - from.y;
    // Steps to the side count double. Going right, a spot 4 ahead costs 4, while one 1 ahead and 2
    // aside costs 1 + 4 = 5 and loses. Spots not ahead are skipped, so `far` is above 0 and 0 can
    // mean "none yet". On a tie the earlier stop stays.
    int ahead = x * dx + y * dy, far = ahead + 2 * std::abs(x * dy + y * dx);
    if (ahead <= 0 || (shortest && far >= shortest)) continue;
    shortest = far;
    at_ = i;
  }
}

void TownMap::paint() {
  host::Graphics& g = *theme->graphics;
  auto middle = [&](int i) { return std::pair(float(spots_[size_t(i)].x * 8 + 4), float(spots_[size_t(i)].y * 8 + 4)); };
  auto roads = [&](float width) {
    g.setLineWidth(width);
    for (auto [from, to] : roads_) {
      auto [x, y] = middle(from);
      auto [toX, toY] = middle(to);
      const float points[] = {x, y, toX, y, toX, toY};  // roads run only across and down
      g.line(points);
    }
    g.setLineWidth(1);
  };
  colour("TOWNMAP", {0, 12, 160, 132});
  g.setColor(SEA);
  g.rectangle(true, {0, 12, 160, 132});
  g.setColor({});
  // Wide strokes along the roads and discs around the spots merge into land with an even coast.
  roads(2 * COAST);
  for (int i = 0; i < int(spots_.size()); ++i) g.ellipse(true, middle(i).first, middle(i).second, COAST, COAST, 16);
  // Clears the title strip after the land, which reaches into it: a spot in row 1 has its centre
  // at y 12 and a coast 12 pixels wide.
  g.rectangle(true, {0, 0, 160, 11});
  g.setColor(ROAD);
  roads(2);
  for (int i = 0; i < int(spots_.size()); ++i) {
    auto [x, y] = middle(i);
    float half = spots_[size_t(i)].town ? 4 : 2;
    ink();
    g.rectangle(true, {x - half, y - half, 2 * half, 2 * half});
    if (!spots_[size_t(i)].town) continue;
    g.setColor({});
    g.rectangle(true, {x - 2, y - 2, 4, 4});
  }
  ink();
  g.rectangle(true, {0, 11, 160, 1});
  auto ring = [&](int i, float radius) {
    auto [x, y] = middle(i);
    g.setLineWidth(2);
    g.ellipse(false, x, y, radius, radius, 16);
    g.setLineWidth(1);
  };
  // Rings show for 16 steps and vanish for 16.
  bool lit = step_ / 16 % 2 == 0;
  if (!species_.empty()) {
    std::string name(game.dataset["kivvet"][species_]["name"].text(species_));
    text(theme->font.fitting(game.strings("%s'S HOME", name), 19 * 8), 0.5f, 0.25f);
    for (int i : stops_)
      if (lit) ring(i, 6);
    // Homes leave no cursor or player flag to draw, so painting ends here.
    if (!stops_.empty()) return;
    box(2, 7, 16, 5);
    return text(game.strings.lookup("AREA UNKNOWN"), 4, 9);
  }
  if (here_ >= 0) {  // the player: a small flag
    auto [x, y] = middle(here_);
    g.rectangle(true, {x, y - 11, 1, 9});
    g.rectangle(true, {x, y - 11, 6, 4});
  }
  if (at_ < 0) return text(game.strings.lookup(flies_ ? "NOWHERE TO FLY TO" : "AN EMPTY SHEET"), 0.5f, 0.25f);
  text(theme->font.fitting(spots_[size_t(at_)].name, 19 * 8), 0.5f, 0.25f);
  if (lit) ring(at_, 7);
}

}  // namespace gen1
