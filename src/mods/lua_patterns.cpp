// `find`, `match`, `gmatch` and `gsub` with Lua's patterns. Lua's own ones can work for hours on a short text without
// running an instruction; these count their steps like everything else a script does.
#include <array>
#include <cctype>
#include <cstring>

#include "mods/lua_core.hpp"

namespace mods {

namespace {

// Matches Lua patterns by recursive backtracking and hands the results back on the Lua stack. A
// `Matcher` is made per call of a library function: `from` tries one start position, and the
// callers (`search`, `nextMatch`, `gsub`) move that position along the text. Captures stay in the
// matcher after a success, so they have to be pushed before the next `from`, which resets them.
// The matcher holds bare pointers into text and pattern, which stay valid because arguments or
// upvalues keep those strings on the Lua side. Work is charged through `spend` as matching goes
// on.
struct Capture {
  static constexpr ptrdiff_t OPEN = -1, PLACE = -2;  // "(" without its ")"; "()"
  const char* from = nullptr;
  ptrdiff_t length = OPEN;
};

class Matcher {
 public:
  Matcher(lua_State* L, std::string_view text, std::string_view pattern)
      : L_(L), text_(text.data()), end_(text.data() + text.size()), patternEnd_(pattern.data() + pattern.size()) {}

  // The end of the match that begins at `at`, or null.
  const char* from(const char* at, const char* pattern) {
    if (!at) return nullptr;  // never happens: even an empty text of Lua's has an address
    captures_ = 0;
    depth_ = 0;
    return match(at, pattern);
  }

  int count() const { return captures_; }
  // Index 0 without captures means the whole match, which is how `%1` works in a replacement for a
  // pattern without parentheses. A higher index that is not there raises an error.
  void pushCapture(int index, const char* from, const char* to) {
    if (index >= captures_) {
      if (index != 0) luaL_error(L_, "invalid capture index %%%d", index + 1);
      lua_pushlstring(L_, from, to - from);
      return;
    }
    const Capture& capture = list_[index];
    // A pattern such as `(a` can match to its end with the capture still open; it is found out
    // here, when the capture is pushed.
    if (capture.length == Capture::OPEN) luaL_error(L_, "unfinished capture");
    if (capture.length == Capture::PLACE)
      lua_pushinteger(L_, capture.from - text_ + 1);
    else
      lua_pushlstring(L_, capture.from, capture.length);
  }
  // All captures; the whole match where there are none and `whole` is asked for.
  int pushCaptures(const char* from, const char* to, bool whole) {
    int count = captures_ == 0 && whole ? 1 : captures_;
    // Up to 32 values may follow, so room is made before the first push.
    luaL_checkstack(L_, count, "too many captures");
    for (int i = 0; i < count; ++i) pushCapture(i, from, to);
    return count;
  }

 private:
  static constexpr int DEPTH = 200;

  void tick(ptrdiff_t steps = 1) {
    // Steps are gathered so that `spend` is not called for each character: 99 single steps charge
    // nothing yet, the 100th charges 300 and starts again from 0.
    if ((steps_ += steps) < 100) return;
    spend(L_, 3 * std::exchange(steps_, 0));
  }

  // Returns the place just behind one item, where a `*`, `+`, `-` or `?` may stand. For a set, the
  // callers rely on its "]" being the character before that place.
  const char* itemEnd(const char* p) {
    const char* start = p;
    char first = *p++;
    if (first == '%') {
      if (p == patternEnd_) luaL_error(L_, "malformed pattern (ends with '%%')");
      return p + 1;
    }
    if (first != '[') return p;
    if (p < patternEnd_ && *p == '^') ++p;
    do {  // a "]" at the start stands for itself
      if (p == patternEnd_) luaL_error(L_, "malformed pattern (missing ']')");
      // After `%` the next character is skipped unread, so `%]` does not end the set. This can
      // lead one past the pattern's end, hence the check that follows before anything is read
      // there.
      if (*p++ == '%') ++p;
      if (p > patternEnd_) luaL_error(L_, "malformed pattern (missing ']')");
    } while (p == patternEnd_ || *p != ']');
    tick((p - start) / 8);
    return p + 1;
  }

  static bool ofClass(int c, int letter) {
    bool in;
    switch (std::tolower(letter)) {
      case 'a':
        in = std::isalpha(c);
        break;
      case 'c':
        in = std::iscntrl(c);
        break;
      case 'd':
        in = std::isdigit(c);
        break;
      case 'g':
        in = std::isgraph(c);
        break;
      case 'l':
        in = std::islower(c);
        break;
      case 'p':
        in = std::ispunct(c);
        break;
      case 's':
        in = std::isspace(c);
        break;
      case 'u':
        in = std::isupper(c);
        break;
      case 'w':
        in = std::isalnum(c);
        break;
      case 'x':
        in = std::isxdigit(c);
        break;
      default:
        return letter == c;
    }
    // An upper-case letter negates its class: `%D` fits whatever `%d` does not.
    return std::isupper(letter) ? !in : in;
  }

  // `p` at "[", `last` at its "]".
  static bool ofSet(int c, const char* p, const char* last) {
    bool wanted = true;
    if (*++p == '^') {
      wanted = false;
      ++p;
    }
    for (; p < last; ++p) {
      if (*p == '%') {
        if (ofClass(c, uint8_t(*++p))) return wanted;
      } else if (p[1] == '-' && p + 2 < last) {
        // A range needs a character behind the "-" and before the "]": in `[a-]` both "a" and "-"
        // stand for themselves. Bytes are compared unsigned, so ranges above 127 work too.
        if (uint8_t(p[0]) <= c && c <= uint8_t(p[2])) return wanted;
        p += 2;
      } else if (uint8_t(*p) == c) {
        return wanted;
      }
    }
    return !wanted;
  }

  bool single(const char* at, const char* p, const char* itemEnd) {
    tick();
    // Checked before the text is read; it is also what stops `longest` and `shortest` at the end
    // of the text.
    if (at >= end_) return false;
    int c = uint8_t(*at);
    switch (*p) {
      case '.':
        return true;
      case '%':
        return ofClass(c, uint8_t(p[1]));
      case '[':
        tick((itemEnd - p) / 8);
        return ofSet(c, p, itemEnd - 1);
      default:
        return uint8_t(*p) == c;
    }
  }

  // Takes as many as fit, then gives them back one by one until the rest of the pattern matches.
  // With `a*ab` on "aab" it takes 2, fails to find "ab" there, goes back to 1 and ends at 3.
  const char* longest(const char* at, const char* p, const char* rest) {
    ptrdiff_t count = 0;
    while (single(at + count, p, rest)) ++count;
    for (; count >= 0; --count)
      if (const char* end = match(at + count, rest + 1)) return end;
    return nullptr;
  }
  // Tries the rest of the pattern first and takes one more character only when that fails, so the
  // earliest end wins.
  const char* shortest(const char* at, const char* p, const char* rest) {
    for (;; ++at) {
      if (const char* end = match(at, rest + 1)) return end;
      if (!single(at, p, rest)) return nullptr;
    }
  }

  const char* open(const char* at, const char* p, ptrdiff_t length) {
    if (captures_ >= int(list_.size())) luaL_error(L_, "too many captures");
    list_[captures_++] = {at, length};
    const char* end = match(at, p);
    // Backtracking must leave the list as it was, or the next alternative would number its
    // captures wrongly.
    if (!end) --captures_;
    return end;
  }
  const char* close(const char* at, const char* p) {
    // A ")" belongs to the newest capture still open, so in `((a)b)` the first one closes the
    // inner capture.
    int index = captures_ - 1;
    while (index >= 0 && list_[index].length != Capture::OPEN) --index;
    if (index < 0) luaL_error(L_, "invalid pattern capture");
    list_[index].length = at - list_[index].from;
    const char* end = match(at, p);
    // Opened again on failure, since an earlier item may take another length and come to this ")"
    // once more.
    if (!end) list_[index].length = Capture::OPEN;
    return end;
  }

  const char* balanced(const char* at, const char* p) {
    if (patternEnd_ - p < 2) luaL_error(L_, "malformed pattern (missing arguments to '%%b')");
    if (at >= end_ || *at != p[0]) return nullptr;
    int depth = 1;
    while (++at < end_) {
      tick();
      // The closing character is compared first, so with two equal ones, as in `%b""`, the next
      // one ends the match instead of nesting. For `%b()` on "(a(b)c)d" the depth goes 1, 2, 1, 0
      // and the match ends at 7.
      if (*at == p[1]) {
        if (--depth == 0) return at + 1;
      } else if (*at == p[0]) {
        ++depth;
      }
    }
    return nullptr;
  }

  const char* repeated(const char* at, int digit) {
    int index = digit - '1';
    if (index < 0 || index >= captures_ || list_[index].length == Capture::OPEN) luaL_error(L_, "invalid capture index %%%d", index + 1);
    // A position capture has length -2 and counts as empty text here, so referring to it matches
    // anywhere.
    auto length = std::max<ptrdiff_t>(list_[index].length, 0);
    spend(L_, length / 16);
    // The length is compared first, which keeps `memcmp` within the text.
    return end_ - at >= length && std::memcmp(list_[index].from, at, length) == 0 ? at + length : nullptr;
  }

  const char* match(const char* at, const char* p) {
    // Bounds the native recursion. Plain items are handled by the loop in `walk` and cost no
    // depth; captures and repetitions do, because they match the rest of the pattern inside their
    // own call.
    if (++depth_ > DEPTH) luaL_error(L_, "pattern too complex");
    const char* end = walk(at, p);
    --depth_;
    return end;
  }

  const char* walk(const char* at, const char* p) {
    while (p != patternEnd_) {
      char next = p + 1 < patternEnd_ ? p[1] : '\0';
      // From here `open` matches everything that remains, so its result is the result of the whole
      // walk. The same goes for `close`, `longest` and `shortest`.
      if (*p == '(') return next == ')' ? open(at, p + 2, Capture::PLACE) : open(at, p + 1, Capture::OPEN);
      if (*p == ')') return close(at, p + 1);
      // Only as the pattern's last character is `$` an anchor; elsewhere it falls through and
      // stands for itself.
      if (*p == '$' && p + 1 == patternEnd_) return at == end_ ? at : nullptr;
      if (*p == '%' && next == 'b') {
        at = balanced(at, p + 2);
        if (!at) return nullptr;
        p += 4;
        continue;
      }
      if (*p == '%' && next == 'f') {
        p += 2;
        if (p == patternEnd_ || *p != '[') luaL_error(L_, "missing '[' after '%%f' in pattern");
        const char* rest = itemEnd(p);
        // Both ends of the text count as a zero byte. So `%f[%w]` fits before "hi" at the very
        // start, and `%f[%W]` fits behind it; `at` does not move.
        int before = at == text_ ? 0 : uint8_t(at[-1]), here = at == end_ ? 0 : uint8_t(*at);
        if (ofSet(before, p, rest - 1) || !ofSet(here, p, rest - 1)) return nullptr;
        p = rest;
        continue;
      }
      if (*p == '%' && std::isdigit(uint8_t(next))) {
        at = repeated(at, next);
        if (!at) return nullptr;
        p += 2;
        continue;
      }
      const char* rest = itemEnd(p);
      char how = rest < patternEnd_ ? *rest : '\0';
      if (how == '*') return longest(at, p, rest);
      if (how == '+') return single(at, p, rest) ? longest(at + 1, p, rest) : nullptr;
      if (how == '-') return shortest(at, p, rest);
      bool fits = single(at, p, rest);
      if (how == '?') {
        // Tries with the character first; if the rest fails then, the loop goes on without it from
        // the same `at`.
        if (fits)
          if (const char* end = match(at + 1, rest + 1)) return end;
        p = rest + 1;
        continue;
      }
      if (!fits) return nullptr;
      ++at;
      p = rest;
    }
    return at;
  }

  lua_State* L_;
  const char *text_, *end_, *patternEnd_;
  std::array<Capture, 32> list_;
  int captures_ = 0, depth_ = 0;
  ptrdiff_t steps_ = 0;
};

}  // namespace

static std::string_view textArgument(lua_State* L, int index) {
  size_t size = 0;
  const char* text = luaL_checklstring(L, index, &size);
  return {text, size};
}

// Where the search begins, counted from 0; beyond the text: nowhere.
static size_t startArgument(lua_State* L, int index, size_t size) {
  // With 5 characters, 2 gives 1, -2 gives 3, and 0 or -9 give 0. A start of 6 gives 5, the end
  // itself, where an empty match is still possible.
  lua_Integer start = luaL_optinteger(L, index, 1);
  if (start > 0) return size_t(start) - 1;
  if (start == 0 || start < -lua_Integer(size)) return 0;
  return size + start;
}

static const char* findPlain(lua_State* L, std::string_view text, std::string_view wanted) {
  if (wanted.empty()) return text.data();
  const char *at = text.data(), *end = at + text.size();
  while (size_t(end - at) >= wanted.size()) {
    // Looks only where `wanted` still fits: for 3 characters in 5 that is the first 3 places. This
    // keeps the comparison below within the text.
    auto* found = static_cast<const char*>(std::memchr(at, wanted[0], end - at - wanted.size() + 1));
    if (!found) return nullptr;
    spend(L, int64_t((found - at) + wanted.size()) / 16 + 1);
    if (std::memcmp(found, wanted.data(), wanted.size()) == 0) return found;
    at = found + 1;
  }
  return nullptr;
}

static int search(lua_State* L, bool find) {
  std::string_view text = textArgument(L, 1), pattern = textArgument(L, 2);
  size_t start = startArgument(L, 3, text.size());
  if (start > text.size()) {
    lua_pushnil(L);
    return 1;
  }
  const char* at = text.data() + start;
  // Without special characters the pattern is plain text, and the matcher can be skipped.
  if (find && (lua_toboolean(L, 4) || pattern.find_first_of("^$*+?.([%-") == pattern.npos)) {
    const char* found = findPlain(L, text.substr(start), pattern);
    if (!found) {
      lua_pushnil(L);
      return 1;
    }
    lua_pushinteger(L, found - text.data() + 1);
    lua_pushinteger(L, found - text.data() + lua_Integer(pattern.size()));
    return 2;
  }
  bool anchored = pattern.starts_with('^');
  Matcher matcher(L, text, pattern);
  do {
    const char* end = matcher.from(at, pattern.data() + anchored);
    // In a do-while loop, `continue` goes to the condition, which moves `at` on. The end of the
    // text is tried as well, and an anchored pattern gets a single try.
    if (!end) continue;
    if (!find) return matcher.pushCaptures(at, end, true);
    lua_pushinteger(L, at - text.data() + 1);
    // The offset behind the match, counted from 0, equals the last character's place counted from
    // 1: `l+` in "hello" gives 3 and 4. An empty match ends one before its start.
    lua_pushinteger(L, end - text.data());
    return matcher.pushCaptures(nullptr, nullptr, false) + 2;
  } while (at++ < text.data() + text.size() && !anchored);
  lua_pushnil(L);
  return 1;
}
static int find(lua_State* L) { return search(L, true); }
static int match(lua_State* L) { return search(L, false); }

// Upvalues: text, pattern, where to go on, where the last match ended (an empty one may not follow it there).
static int nextMatch(lua_State* L) {
  std::string_view text = textArgument(L, lua_upvalueindex(1)), pattern = textArgument(L, lua_upvalueindex(2));
  auto start = lua_tointeger(L, lua_upvalueindex(3)), last = lua_tointeger(L, lua_upvalueindex(4));
  Matcher matcher(L, text, pattern);
  for (; start <= lua_Integer(text.size()); ++start) {
    const char* at = text.data() + start;
    // `^` is not skipped here as in `search` and `gsub`, so it is matched as an ordinary
    // character.
    const char* end = matcher.from(at, pattern.data());
    // With `a*` on "baac" the results are "", "aa" and "": the empty matches at 0 and 3 are passed
    // over where a match has just ended.
    if (!end || end - text.data() == last) continue;
    lua_pushinteger(L, end - text.data());
    // The end becomes both the next start and the end to avoid. The number stays on the stack
    // below the captures, and the returned count leaves it out.
    lua_copy(L, -1, lua_upvalueindex(3));
    lua_copy(L, -1, lua_upvalueindex(4));
    return matcher.pushCaptures(at, end, true);
  }
  return 0;
}
static int gmatch(lua_State* L) {
  size_t size = textArgument(L, 1).size();
  // Called for its check: a wrong pattern type raises its error here and not at the first step of
  // the loop.
  textArgument(L, 2);
  size_t start = startArgument(L, 3, size);
  lua_settop(L, 2);
  // A start beyond the text is cut to size + 1, where the loop in `nextMatch` does not run at all.
  lua_pushinteger(L, lua_Integer(std::min(start, size + 1)));
  lua_pushinteger(L, -1);
  lua_pushcclosure(L, nextMatch, 4);
  return 1;
}

static void addTemplate(lua_State* L, luaL_Buffer* out, Matcher& matcher, const char* from, const char* to) {
  std::string_view by = textArgument(L, 3);
  spend(L, int64_t(by.size() / 16));
  while (!by.empty()) {
    size_t percent = std::min(by.find('%'), by.size());
    luaL_addlstring(out, by.data(), percent);
    by.remove_prefix(percent);
    if (by.empty()) return;
    char what = by.size() > 1 ? by[1] : '\0';
    if (what == '%') {
      luaL_addchar(out, '%');
    } else if (what == '0') {
      luaL_addlstring(out, from, to - from);
    } else if (std::isdigit(uint8_t(what))) {
      matcher.pushCapture(what - '1', from, to);
      // A position capture is a number, so it is turned into text first: replacing `()b` in "abc"
      // by `%1` gives "a2c". The original is removed from below, since `luaL_addvalue` takes the
      // value on top and the buffer needs its stack level back.
      luaL_tolstring(L, -1, nullptr);
      lua_remove(L, -2);
      luaL_addvalue(out);
    } else {
      luaL_error(L, "invalid use of '%%' in replacement string");
    }
    by.remove_prefix(2);
  }
}

// True: the match was replaced.
static bool addReplacement(lua_State* L, luaL_Buffer* out, Matcher& matcher, const char* from, const char* to) {
  int type = lua_type(L, 3);
  if (type == LUA_TFUNCTION) {
    lua_pushvalue(L, 3);
    int count = matcher.pushCaptures(from, to, true);
    lua_call(L, count, 1);
  } else if (type == LUA_TTABLE || type == LUA_TUSERDATA) {
    matcher.pushCapture(0, from, to);
    lua_gettable(L, 3);
  } else {
    addTemplate(L, out, matcher, from, to);
    return true;
  }
  // False or nil keeps the match as it was. The value is popped before the buffer is used again,
  // which expects the stack as it left it.
  if (!lua_toboolean(L, -1)) {
    lua_pop(L, 1);
    luaL_addlstring(out, from, to - from);
    return false;
  }
  if (!lua_isstring(L, -1)) luaL_error(L, "invalid replacement value (a %s)", luaL_typename(L, -1));
  luaL_addvalue(out);
  return true;
}

static int gsub(lua_State* L) {
  std::string_view text = textArgument(L, 1), pattern = textArgument(L, 2);
  int type = lua_type(L, 3);
  bool usable = type == LUA_TNUMBER || type == LUA_TSTRING || type == LUA_TFUNCTION || type == LUA_TTABLE || type == LUA_TUSERDATA;
  luaL_argexpected(L, usable, 3, "string/function/table");
  // By default the limit is one match for each position, the end included, so it does not cut
  // anything off. Zero or less returns the text unchanged.
  lua_Integer most = luaL_optinteger(L, 4, lua_Integer(text.size()) + 1), count = 0;
  bool anchored = pattern.starts_with('^'), changed = false;
  Matcher matcher(L, text, pattern);
  const char *at = text.data(), *end = at + text.size(), *last = nullptr;
  luaL_Buffer out;
  luaL_buffinit(L, &out);
  while (count < most) {
    const char* to = matcher.from(at, pattern.data() + anchored);
    // An empty match where the last one ended does not count: `%w*` on "abc" is replaced once, not
    // again at 3. Otherwise one character is copied and the search moves on, so the loop comes to
    // an end.
    if (to && to != last) {
      ++count;
      changed |= addReplacement(L, &out, matcher, at, to);
      at = last = to;
    } else if (at < end) {
      luaL_addlstring(&out, at++, 1);
    } else {
      break;
    }
    if (anchored) break;
  }
  // If no match was replaced, the original string is returned and the buffer is dropped; the count
  // still includes matches that were kept.
  if (changed) {
    luaL_addlstring(&out, at, end - at);
    luaL_pushresult(&out);
  } else {
    lua_pushvalue(L, 1);
  }
  lua_pushinteger(L, count);
  return 2;
}

void openPatterns(lua_State* L) {
  static constexpr luaL_Reg PATTERNS[] = {{"find", find}, {"match", match}, {"gmatch", gmatch}, {"gsub", gsub}, {nullptr, nullptr}};
  // Adds the functions to the table on top of the stack, so the caller has to put it there first.
  luaL_setfuncs(L, PATTERNS, 0);
}

}  // namespace mods
