#include "render/manager_state.hpp"

#include "core/screens.hpp"
#include "render/text_box.hpp"
#include "save/mod_settings.hpp"
#include "save/options_record.hpp"

namespace render {
namespace {

constexpr std::string_view SAFE_MODE = "SAFE MODE", SETUP = "SETUP", BACK = "BACK";

// A stored answer, or the one that the mod itself starts with.
Value optionOf(const Table& options, const std::string& mod, const Value& row) {
  Value stored = options.get("modOptions")[mod][row["key"].text()];
  return stored.isNone() ? row["default"] : stored;
}

std::string labelOf(const core::Strings& strings, const Value& row, const Value& value) {
  std::string name(row["label"].text(row["key"].text()));
  if (row["type"] == "toggle") return name + " " + strings(value.truthy() ? "ON" : "OFF");
  for (const auto& [i, choice] : *row["choices"].table())
    if (choice["value"] == value) return name + " " + toText(choice["label"]);
  return name + " " + toText(value);
}

Value nextOf(const Value& row, const Value& value) {
  if (row["type"] == "toggle") return !value.truthy();
  const Table& choices = *row["choices"].table();
  for (size_t i = 1; i < choices.length(); ++i)
    if (choices.get(double(i))["value"] == value) return choices.get(double(i + 1))["value"];
  return choices.get(1)["value"];
}

}  // namespace

FIELDS(ManagerState, screenId, name, isOpaque, isMenu)

ManagerState::ManagerState(core::Game& game, ManagerLinks links) : game_(game), theme_(&Theme::of(game)), links_(std::move(links)) {
  screenId = name = "ManagerState";
  isOpaque = isMenu = true;
  readMods();
  list_ = make<ListMenu>(
      game, game.strings("MODS"), std::vector<ListRow>(),
      ListOptions{.kind = "mods", .onChoose = [this](const ListRow& row, ListMenu&) { choose(row); }, .onCancel = [this] { close(); }});
  list();
}

// As the next start will take them: the player's order, then the rest by id.
void ManagerState::readMods() {
  std::string_view edition = game_.services.versions.get();
  if (links_.installed)
    for (const auto& [i, row] : *links_.installed) {
      std::string id(row["id"].text());
      bool on = save::modEnabled(*game_.options, id, edition).value_or(true);
      mods_.push_back({id, std::string(row["name"].text(id)), toText(row["version"]), std::string(row["skipped"].text()), on});
    }
  std::vector<std::string> order = save::modOrder(*game_.options);
  auto place = [&](const Mod& mod) { return std::pair(std::find(order.begin(), order.end(), mod.id) - order.begin(), mod.id); };
  std::sort(mods_.begin(), mods_.end(), [&](const Mod& a, const Mod& b) { return place(a) < place(b); });
}

void ManagerState::list() {
  const core::Strings& strings = game_.strings;
  std::string on = strings("ON"), off = strings("OFF");
  auto& rows = list_->rows;
  rows.clear();
  for (const Mod& mod : mods_) rows.push_back({(mod.problem.empty() ? mod.on ? on : off : "--") + " " + mod.name, mod.id});
  rows.push_back({strings(SAFE_MODE) + " " + (save::isSafeMode(game_.options) ? on : off), true});
  if (game_.options->get("modProfiles")[1].isTable())
    rows.push_back({strings(SETUP) + " " + std::string(game_.options->get("activeProfile").text("--")), false});
  rows.push_back({.label = strings(BACK), .cancel = true});
  noted_ = 0;
}

ManagerState::Mod* ManagerState::chosen() {
  size_t row = size_t(list_->index) - 1;
  return row < mods_.size() ? &mods_[row] : nullptr;
}

void ManagerState::change() {
  changed_ = restarts_ = true;
  game_.options->set("activeProfile", NONE);  // no setup any more
}

void ManagerState::choose(const ListRow& row) {
  if (row.cancel) return close();
  if (Mod* mod = chosen()) {
    if (!mod->problem.empty()) return;
    mod->on = !mod->on;
    change();
    save::setModEnabled(*game_.options, mod->id, mod->on, game_.services.versions.get());
  } else if (row.value.is(true)) {
    changed_ = restarts_ = true;
    save::setSafeMode(*game_.options, !save::isSafeMode(game_.options));
  } else {
    chooseSetup();
  }
  list();
}

// The next of the player's setups. Which save belongs to it is the launcher's business: this game is still running.
void ManagerState::chooseSetup() {
  Value setups = game_.options->get("modProfiles"), next = setups[1];
  for (int i = 1; setups[i + 1].isTable(); ++i)
    if (setups[i]["name"] == game_.options->get("activeProfile")) next = setups[i + 1];
  for (Mod& mod : mods_) {
    mod.on = next["enabled"][mod.id].truthy();
    save::setModEnabled(*game_.options, mod.id, mod.on, game_.services.versions.get());
  }
  if (Table* own = next["options"].table())
    for (const auto& [mod, values] : *own) game_.options->child("modOptions").set(mod, deepCopy(values));
  change();
  game_.options->set("activeProfile", next["name"]);
}

void ManagerState::move(int direction) {
  size_t from = size_t(list_->index) - 1, to = from + size_t(direction);
  if (!chosen() || to >= mods_.size()) return;
  std::swap(mods_[from], mods_[to]);
  list_->index += direction;
  std::vector<std::string> order;
  for (const Mod& mod : mods_) order.push_back(mod.id);
  save::setModOrder(*game_.options, order);
  changed_ = restarts_ = true;
  list();
}

void ManagerState::openOptions(const std::string& mod) {
  Value rows;
  if (links_.optionRows)
    for (const auto& [i, entry] : *links_.optionRows)
      if (entry["id"] == mod) rows = entry["rows"];
  if (!rows.isTable()) return;
  std::vector<ListRow> lines;
  for (const auto& [i, row] : *rows.table()) lines.push_back({labelOf(game_.strings, row, optionOf(*game_.options, mod, row)), row});
  ListOptions options{.onChoose = [this, alive = Ref<ManagerState>(this), mod](const ListRow& line, ListMenu& list) {
    Value value = nextOf(line.value, optionOf(*game_.options, mod, line.value));
    game_.options->child("modOptions").child(mod).set(line.value["key"], value);
    list.rows[size_t(list.index) - 1].label = labelOf(game_.strings, line.value, value);
    changed_ = true;
  }};
  game_.stack->push(make<ListMenu>(game_, game_.strings("OPTIONS"), lines, options));
}

std::string ManagerState::note() {
  const Mod* mod = chosen();
  if (!mod) return mods_.empty() ? game_.strings("No mods are\ninstalled yet.") : "";
  if (!mod->problem.empty()) return mod->problem;
  std::string last;
  if (Table* errors = links_.status["errors"].table())
    for (const auto& [i, error] : *errors)
      if (error["mod"] == mod->id) last = error["message"].text();
  return last.empty() ? mod->version : last;
}

void ManagerState::close() {
  core::leave(*game_.stack, this);
  if (restarts_ && links_.restart) links_.restart();
}

void ManagerState::exit() {
  if (std::exchange(changed_, false) && links_.writeOptions) links_.writeOptions();
}

void ManagerState::update(double dt) {
  const core::Input& input = *game_.input;
  if (input.wasPressed("left") || input.wasPressed("right")) return move(input.wasPressed("left") ? -1 : 1);
  if (Mod* mod = chosen(); mod && input.wasPressed("start")) return openOptions(mod->id);
  list_->update(dt);
  if (std::exchange(noted_, list_->index) != list_->index) note_ = TextBox::paginate(theme_->font, note(), 18);
}

void ManagerState::draw() {
  if (!theme_->graphics) return;
  list_->draw();
  theme_->font.drawBox(0, 12, 20, 6);
  theme_->graphics->setColor({0, 0, 0});
  if (!note_.empty())
    for (size_t i = 0; i < note_[0].lines.size(); ++i) theme_->font.draw(note_[0].lines[i], 8, float(112 + i * 16));
  theme_->graphics->setColor({});
}

}  // namespace render
