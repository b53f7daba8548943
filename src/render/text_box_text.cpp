// What becomes of a text before it is typed, and box options that come as records.
#include "render/text_box.hpp"

namespace render {
namespace {

// The text with each "{…}" replaced by what `replace` answers; none keeps it.
template <class F>
std::string replaceBraces(std::string_view text, F replace) {
  std::string made;
  for (;;) {
    // A search from npos finds nothing, so a text without an opening brace ends here too, as does
    // one with a brace left open. Replaced text is never searched again: braces within a player's
    // name stay as they are.
    size_t open = text.find('{'), shut = text.find('}', open);
    if (shut == text.npos) return made.append(text);
    made.append(text.substr(0, open));
    std::optional<std::string> value = replace(text.substr(open + 1, shut - open - 1));
    made.append(value ? std::string_view(*value) : text.substr(open, shut + 1 - open));
    text.remove_prefix(shut + 1);
  }
}

std::optional<std::string> tokenText(core::Game& game, std::string_view token) {
  // The tokens table is asked first, so it can override PLAYER and the other names below. A
  // function that fails gives none and falls through to them.
  Value own = game.data->get("tokens")[token];
  if (own.isFunction()) {
    auto answer = game.runtime.run(own, std::array<Value, 1>{Ref<Object>(&game)});
    own = answer ? (*answer)[0] : NONE;
  }
  if (!own.isNone()) return toText(own);
  Value player = game.save->get("player");
  if (token == "PLAYER") return std::string(player["name"].text());
  if (token == "RIVAL") return std::string(player["rival"].text());
  if (token == "RAM:wStringBuffer") return game.stringBuffer;
  return {};
}

std::string withoutMarkup(std::string_view text) {
  // Tokens that substitute() left standing, because nothing knew them, vanish here.
  std::string made = replaceBraces(text, [](std::string_view) { return std::string(); });
  // The test for c >= 0 spares the bytes of UTF-8 characters, which are negative where char is
  // signed. Byte 1 and the line marks stay for paginate().
  std::erase_if(made, [](char c) { return (c >= 0 && c < 32 && c != '\1' && c != '\n' && c != '\v' && c != '\f') || c == 127; });
  return made;
}

// Bytes of the longest beginning that fits, at a blank where there is one.
size_t breakAt(Font& font, std::string_view line, size_t columns) {
  size_t taken = 0, blank = 0;
  for (const auto& [from, to] : font.split(line)) {
    if (line[from] == '\1') continue;
    if (line[from] == ' ') blank = from;
    // With 5 columns, "AB CDEF" overflows at E and breaks at the blank, index 2, leaving "AB". If
    // the overflowing glyph is itself a blank, the break falls there. A blank at index 0 counts as
    // none, or the piece would be empty.
    if (taken++ == columns) return blank ? blank : from;
  }
  return line.size();
}

// A failed run gives none, so that an error in a script's function does not stop the box.
Value call(core::Game& game, const Value& function, Args arguments) {
  auto answer = game.runtime.run(function, arguments);
  return answer ? (*answer)[0] : NONE;
}

std::function<void()> action(core::Game& game, const Value& function) {
  if (!function.isFunction()) return {};
  // The function is held by value but the game by reference, so the game must outlive the options.
  return [&game, function] { call(game, function, {}); };
}

std::function<SoundHandle()> sound(core::Game& game, const Value& function) {
  if (!function.isFunction()) return {};
  return [&game, function]() -> SoundHandle {
    Value handle = call(game, function, {});
    Value playing = handle["isPlaying"], duration = handle["getDuration"];
    // A handle that cannot say whether it plays becomes an empty one, which the box treats as
    // already silent.
    if (!playing.isFunction()) return {};
    return {[&game, handle, playing] { return call(game, playing, std::array<Value, 1>{handle}).truthy(); },
            [&game, handle, duration] { return call(game, duration, std::array<Value, 1>{handle}).number(); }};
  };
}

// The upper limit, 1048576, also keeps the sum of delay and overlap well within an int.
int steps(const Value& value) { return std::clamp(value.whole(), 0, 1 << 20); }

}  // namespace

std::string TextBox::substitute(core::Game& game, std::string_view text) {
  return replaceBraces(text, [&](std::string_view token) { return tokenText(game, token); });
}

std::string TextBox::strip(std::string_view text) {
  std::string made = withoutMarkup(text);
  std::erase(made, '\1');
  return made;
}

// Cleans the text, cuts it at its marks and wraps each part to the columns. Each page holds all
// that stands in the box at one time, so a scrolled page repeats the lines that remain. There is
// at least one page with at least one line, which beginPage() relies on.
std::vector<TextPage> TextBox::paginate(Font& font, std::string_view text, int columns, int rows) {
  std::string clean = withoutMarkup(text);
  std::vector<TextPage> pages(1);
  // before is the mark that stood ahead of the line; it decides where the line goes.
  auto add = [&](std::string_view line, char before) {
    TextPage& page = pages.back();
    if (before == '\f') {
      if (page.lines.size() == 1 && page.lines[0].empty()) page.lines.clear();  // a page without a word is none
      if (!page.lines.empty()) pages.emplace_back();
    } else if (before == '\v' || page.lines.size() == size_t(rows)) {  // a line that finds no room waits, too
      // With two rows, "A\nB\vC" gives a page of A and B, then one of B and C, of which only C is
      // typed.
      TextPage next{page.lines, true};
      if (next.lines.size() == size_t(rows)) next.lines.erase(next.lines.begin());
      pages.push_back(std::move(next));
    }
    pages.back().lines.emplace_back(line);
  };
  char before = '\f';
  // at may equal the size, so an empty text still gives one empty line.
  for (size_t at = 0; at <= clean.size();) {
    size_t end = std::min(clean.find_first_of("\n\v\f", at), clean.size());
    std::string_view line = std::string_view(clean).substr(at, end - at);
    bool more = true;
    // At least one column is needed, or breakAt() could return 0 and the loop would not advance.
    // Pieces after the first follow as if after \n. If only blanks remain, more turns false and no
    // empty line is added.
    for (size_t taken; more && (taken = breakAt(font, line, size_t(std::max(columns, 1)))) < line.size(); more = !line.empty()) {
      add(line.substr(0, taken), std::exchange(before, '\n'));
      line.remove_prefix(std::min(line.find_first_not_of(' ', taken), line.size()));
    }
    if (more) add(line, before);
    before = end < clean.size() ? clean[end] : '\0';
    at = end + 1;
  }
  // A \f at the end of the text would otherwise leave an empty page to click through.
  if (pages.size() > 1 && pages.back().lines == std::vector<std::string>{""}) pages.pop_back();
  return pages;
}

TextBoxOptions TextBox::soundOpts(core::Game& game, std::string sound, TextBoxOptions options) {
  // Replaces a pageSound already in the options; the theme is looked up only when the sound
  // starts.
  options.pageSound = [&game, sound = std::move(sound)] { return Theme::of(game).play(sound); };
  return options;
}

TextBoxOptions TextBoxOptions::from(core::Game& game, const Value& record) {
  TextBoxOptions made;
  if (Value choice = record["choice"]; choice.isFunction())
    made.choice = [&game, choice](bool yes) { call(game, choice, std::array<Value, 1>{yes}); };
  made.preSound = sound(game, record["preSound"]);
  made.pageSound = sound(game, record["pageSound"]);
  // A plain true stands for a delay of 30 steps; a table gives its own.
  if (Value row = record["auto"]; row.truthy())
    made.automatic = Auto{row.isTable() ? steps(row["delay"]) : 30,
                          action(game, row["onOverlap"]),
                          steps(row["overlap"]),
                          sound(game, row["sound"]),
                          row["wait"].truthy(),
                          action(game, row["tick"])};
  // stay may be a table that holds onShown and prompt itself; otherwise both are read from the
  // record.
  Value stay = record["stay"], shown = stay.isTable() ? stay : record;
  made.stay = stay.truthy();
  made.onShown = action(game, shown["onShown"]);
  made.prompt = shown["prompt"].truthy();
  // A function is called again at each drawing of the window, so the amount stays current. Another
  // true value reads the save, with the player's own money as the default.
  if (Value money = record["money"]; money.isFunction())
    made.money = [&game, money] { return call(game, money, {}).whole(); };
  else if (money.truthy())
    made.money = [&game] { return game.save->get("money").whole(game.save->get("player")["money"].whole()); };
  made.moneyOnShown = record["moneyOnShown"].truthy();
  // The word "choice" does two things: being true it turns the window on above, and here it holds
  // it back until the question.
  made.moneyWithChoice = record["moneyWithChoice"].truthy() || record["money"] == "choice";
  made.instant = record["instant"].truthy();
  As<std::vector<std::string>>::set(made.pauseSounds, record["pauseSounds"]);
  return made;
}

}  // namespace render
