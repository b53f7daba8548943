// Commands for messages and questions, and for locking the player meanwhile.
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/scripts/commands.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

// Polls `read` until it returns true; the text itself must have been handed to `say` before.
static void waitForText(const Call& c) {
  c.wait([&vm = c.vm] { return vm.read(); });
}

static bool pressed(const Game& game) { return game.input->wasPressed("a") || game.input->wasPressed("b"); }

// --- questions

static void choose(const Call& c, std::vector<std::string> labels, int start, const ChoicePlace& place, int (*answer)(int row)) {
  // With no choice box or nothing to choose from, the script gets the answer for a cancelled
  // question at once and doesn't wait.
  if (!c.game.choice || labels.empty()) return c.result(answer(Choice::CANCEL));
  // The box's callback and the wait below share this, so it stays valid for whichever of them
  // lives longer. Empty means that no row has been reported yet.
  auto chosen = std::make_shared<std::optional<int>>();
  c.vm.setQuestionOpen(true);
  c.game.choice->multi(
      std::move(labels), start, [chosen](int row) { *chosen = row; }, place);
  c.wait([&vm = c.vm, &game = c.game, store = c.space.store(), chosen, answer] {
    if (!*chosen && game.choice && game.choice->active()) return false;  // a reset closes the question without an answer
    vm.setQuestionOpen(false);
    game.flags.setVar(store, Flags::VAR_RESULT, answer(chosen->value_or(Choice::CANCEL)));
    return true;
  });
}

// Shows the text, then asks YES or NO. If either box is missing, the result is 0, the same as for
// NO, and the text isn't said.
static void ask(const Call& c) {
  if (!c.game.choice || !c.game.messageBox) return c.result(0);
  c.vm.say(c.text(1), false, true);
  // The question opens only after the text has been read. `choose` then sets up its own wait from
  // inside this one, so this wait's end must not clear the new one.
  c.wait([c] {
    if (!c.vm.read()) return false;
    choose(c, {c.game.strings("YES"), c.game.strings("NO")}, 0, Choice::YES_NO, [](int row) { return int(row == 0); });
    return true;
  });
}

static void chooseRow(const Call& c) {
  Value items = c.raw(1);
  // A table operand is the list of labels itself; anything else is a key into the bundle's
  // `choices`.
  if (const Table* lists = c.space.ensureBundle().get("choices").table(); lists && !items.isTable()) items = lists->get(items);
  std::vector<std::string> labels;
  // An entry that isn't text takes no row, so the labels after it move up by one and the answer
  // counts only the labels shown. If no list was found, `labels` stays empty and `choose` answers
  // as if cancelled.
  if (items.isTable())
    for (const auto& [row, label] : *items.table())
      if (label.isText()) labels.push_back(c.space.text(label.text()));
  // Operand 5 forbids cancelling: if it is missing, false or 0, the player may cancel; with 1 a
  // row must be chosen.
  choose(c, std::move(labels), c.number(4), {.left = c.number(2), .top = c.number(3), .cancels = !c.raw(5).truthy() || c.raw(5) == 0},
         [](int row) { return row; });
}

// --- placeholders of texts

static std::string nameOf(const Call& c) {
  const Game& game = c.game;
  const std::string_view kind = c.word(2);
  const int n = c.number(3);
  if (kind == "number") return std::to_string(n);
  if (kind == "text") return c.text(3);
  if (kind == "item") return game.itemsData ? game.itemsData->displayName(c.raw(3).isText() ? c.raw(3) : Value(n)) : std::string();
  if (kind == "std") return game.texts.at("stdStrings", n);
  if (kind == "place") {
    const Ref<Table> file = c.game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/region_map/map_sections.tdat");
    return file ? std::string(file->get("sections")[n]["name"].text()) : std::string();
  }
  if (kind == "trainer") {
    const auto info = game.trainers ? game.trainers->info(n) : std::nullopt;
    return info ? info->name : std::string();
  }
  // The kinds below all need `kivvet`; those above must stay before this check to work without it.
  if (!game.kivvet) return {};
  if (kind == "species") return game.kivvet->name(n).value_or("");
  if (kind == "move") return game.kivvet->moveName(n).value_or("");
  // Scripts count party slots from 0 and `Party::at` from 1, so slot 0 is looked up as 1. An empty
  // slot falls through to the empty string.
  if (kind == "nickname" && game.session)
    if (const Ref<Creature> dez = Party::at(*game.session, n + 1, game.kivvet)) return game.kivvet->displayDezName(*dez);
  return {};
}

// --- the commands

static void lockPeople(const Call& c, bool everybody) {
  c.vm.lock(true);
  // An empty value makes `freeze` stop everybody, so a plain `lock` without a selected object must
  // skip the call, or it would freeze the whole map. The player is locked in either case.
  if (everybody || !c.run.selectedLocalId.isNone()) c.field().freeze(everybody ? Value() : c.run.selectedLocalId);
}

// Serves both `release` and `release_all`: it names no object, so it doesn't matter which lock
// came before.
static void releasePeople(const Call& c) {
  c.vm.closeText();
  c.field().release();
  c.vm.lock(false);
}

std::span<const Command> Commands::talk() {
  static constexpr Command ROWS[] = {
      {"lock", [](const Call& c) { lockPeople(c, false); }},
      {"lock_all", [](const Call& c) { lockPeople(c, true); }},
      {"release", releasePeople},
      {"release_all", releasePeople},
      {"face_player",
       [](const Call& c) {
         // A script that no object started has nobody to turn round.
         if (!c.run.selectedLocalId.isNone()) c.field().facePlayer(c.run.selectedLocalId);
       }},

      {"show_text",
       [](const Call& c) {
         // Says the text and waits for it in one command; `open_text` passes the opposite flag and
         // leaves the waiting to `wait_text`.
         c.vm.say(c.text(1), false);
         waitForText(c);
       },
       true},
      {"open_text", [](const Call& c) { c.vm.say(c.text(1), true); }},
      {"wait_text", waitForText, true},
      {"close_text", [](const Call& c) { c.vm.closeText(); }},
      {"wait_button", [](const Call& c) { c.wait([&game = c.game] { return pressed(game); }); }, true},
      {"ask", ask, true},
      {"choose", chooseRow, true},
      {"choose_list", chooseRow, true},
      {"string",
       [](const Call& c) {
         // Slots 1 to 3 fill `strings[0]` to `strings[2]`; any other slot is ignored, and its name
         // isn't even looked up.
         if (const int slot = c.raw(1).whole(); slot >= 1 && slot <= 3) c.run.strings[size_t(slot) - 1] = nameOf(c);
       }},
  };
  return ROWS;
}

}  // namespace gen3
