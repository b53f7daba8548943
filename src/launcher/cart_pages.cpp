// Carts: creating them from the current mods, sharing them, and downloading the mods that they lack.
#include "base/base64.hpp"
#include "core/game_speed.hpp"
#include "host/files.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/mod_archive.hpp"
#include "mods/loader.hpp"
#include "save/cart_store.hpp"
#include "save/mod_settings.hpp"
#include "save/semantic_version.hpp"

namespace launcher {

// Makes a cart out of a filled-in form, shows it on the shelf, exports carts and fetches the mods
// that a card lacks. The form's rows and its "Make it" button share one `Draft`; the button turns
// it into an identity table, which gets an id and version from `numberCart` and passes through
// `buildCart` to the cart store. An error comes back as a `Result`, and `openDraft` then shows the
// form again with the same draft. Fetching is split: `getMods` starts it, and `stepFetch` has to
// be called repeatedly to store what has arrived.
struct Choice {
  // `value` is written into the cart, while `name` is source text that passes through `S` when a
  // row is shown.
  std::string_view value, name;
};
// A draft holds an index into these tables and starts at 0, so the first entry of each is what a
// new form shows.
static constexpr Choice COLOURS[] = {{"#c0453c", core::Strings::source("Red")},    {"#d9822b", core::Strings::source("Orange")},
                                     {"#d8b23a", core::Strings::source("Yellow")}, {"#5f9e4a", core::Strings::source("Green")},
                                     {"#2f8f83", core::Strings::source("Teal")},   {"#3f74b5", core::Strings::source("Blue")},
                                     {"#5b4fa0", core::Strings::source("Indigo")}, {"#96569c", core::Strings::source("Violet")},
                                     {"#c46a8d", core::Strings::source("Pink")},   {"#7a5a44", core::Strings::source("Brown")},
                                     {"#8b929e", core::Strings::source("Silver")}, {"#3a3f4b", core::Strings::source("Black")}};
// Plain must stay first: `makeCart` writes the "finish" key only for an index other than 0.
static constexpr Choice FINISHES[] = {{"", core::Strings::source("Plain")},
                                      {"sparkle", core::Strings::source("Sparkle")},
                                      {"holo", core::Strings::source("Rainbow")},
                                      {"sparkle+holo", core::Strings::source("Both")}};
static constexpr Choice SEALS[] = {{"sealed", core::Strings::source("Sealed: as it is")},
                                   {"sealed+", core::Strings::source("Its mods can be switched")},
                                   {"open", core::Strings::source("More mods can be added")}};
// The order matters, as `makeCart` goes by the index: 0 writes no "speeds" key, 1 keeps the levels
// up to 1, and 2 those up to 4.
static constexpr Choice SPEEDS[] = {
    {"", core::Strings::source("All")}, {"1", core::Strings::source("Normal only")}, {"4", core::Strings::source("Up to four times")}};

namespace {
struct Draft {  // the contents of the form
  std::string title, author, edition, label;
  size_t colour = 0, finish = 0, seal = 0, speeds = 0;
};
}  // namespace

// Lower-cases ASCII letters, keeps digits and turns each run of other characters into one hyphen,
// so "Mega  Run 2!" gives "mega-run-2". Bytes outside ASCII count as other characters; a title
// without a single plain letter or digit gives "cart".
static std::string idFrom(std::string_view title) {
  std::string id;
  for (char c : title) {
    char low = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    bool plain = (low >= 'a' && low <= 'z') || (low >= '0' && low <= '9');
    if (plain)
      id += low;
    else if (!id.empty() && id.back() != '-')
      id += '-';
  }
  // Cut before the hyphens are trimmed, because the cut itself can leave one at the end.
  id = id.substr(0, 48);
  while (id.ends_with('-')) id.pop_back();
  return id.empty() ? "cart" : id;
}

// A cart with the same title becomes a new version of the existing one.
static void numberCart(Table& identity, const std::vector<Card>& cards, const std::string& title) {
  std::string id = idFrom(title), version = "1.0.0";
  // Gives the card that has this id, or `cards.end()` if the id is free.
  auto taken = [&](const std::string& wanted) {
    return std::find_if(cards.begin(), cards.end(), [&](const Card& c) { return c.cart && c.cartId() == wanted; });
  };
  // Titles must match exactly, including case. "Mega Run" and "mega run" are two carts, though
  // both titles lead to the id "mega-run".
  auto same = std::find_if(cards.begin(), cards.end(), [&](const Card& c) { return c.cart && c.look.title == title; });
  if (same != cards.end()) {
    id = same->cartId();
    // Raises the middle number and resets the last: 1.4.2 becomes 1.5.0. If the old version cannot
    // be parsed, it stays at 1.0.0.
    if (auto old = save::SemanticVersion::parse(same->cart->get("version").text()))
      version = std::to_string(old->numbers[0]) + "." + std::to_string(old->numbers[1] + 1) + ".0";
  } else {
    // The number is added to the plain id each time, so the tries are "mega-run-2", "mega-run-3"
    // and so on, not "mega-run-2-3".
    std::string plain = id;
    for (int i = 2; taken(id) != cards.end(); ++i) id = plain + "-" + std::to_string(i);
  }
  identity.set("id", id);
  identity.set("version", version);
}

// Reduces the picture to a PNG that fits into a cart.
static Result<Ref<Table>> labelArt(const std::string& path) {
  auto bytes = host::NativeFiles::read(path);
  auto picture = bytes ? host::ImageData::decode(*bytes) : fail(bytes.error());
  if (!picture) return fail(picture.error());
  std::string png = picture->encodePng();
  using save::CartManifest;
  // Both limits must hold. The byte limit applies to the encoded PNG, which is why the picture is
  // encoded again after each halving.
  while (int64_t(png.size()) > CartManifest::MAX_LABEL_ART || picture->width() * picture->height() > CartManifest::MAX_LABEL_PIXELS) {
    host::ImageData half(picture->width() / 2, picture->height() / 2);
    // Keeps the top left pixel of each block of two by two, without blending. An odd last row or
    // column is dropped: 101 × 51 becomes 50 × 25.
    for (int y = 0; y < half.height(); ++y)
      for (int x = 0; x < half.width(); ++x) half.set(x, y, picture->at(2 * x, 2 * y));
    picture = std::move(half);
    png = picture->encodePng();
  }
  // "bytes" is the length of the PNG itself, not of the longer Base64 text in "data".
  return table({{"name", "label.png"}, {"encoding", "base64"}, {"bytes", png.size()}, {"data", Base64::encode(png)}});
}

// The draft is shared because the callbacks run long after this method has returned. They hold it
// by value, while the helpers `text` and `choice` are used only during a refresh and may therefore
// capture locals by reference.
void LauncherContext::makeCart() {
  auto draft = std::make_shared<Draft>();
  draft->edition = scopeEdition;
  openDraft(
      [this, draft](Sheet& sheet) {
        auto text = [&](const char* id, const std::string& title, std::string Draft::*field) {
          std::string value = (*draft).*field;
          sheet.rows.push_back({.id = id, .text = title, .value = value.empty() ? "…" : value, .press = [this, draft, title, field] {
                                  ui.edit(title, (*draft).*field, [draft, field](const std::string& typed) { (*draft).*field = typed; });
                                }});
        };
        // Adding N before the conversion keeps the sum from going negative, so the choice wraps
        // both ways: with 12 colours, a step of −1 from 0 gives (0 + 11) % 12 = 11.
        auto choice = [&]<size_t N>(const char* id, const std::string& title, const Choice(&all)[N], size_t Draft::*field) {
          sheet.rows.push_back({.id = id,
                                .text = title,
                                .value = S(all[(*draft).*field].name),
                                .mark = Control::Mark::Choice,
                                .step = [draft, field](int by) { (*draft).*field = ((*draft).*field + size_t(by + int(N))) % N; }});
        };
        text("title", S("Title"), &Draft::title);
        text("author", S("Author"), &Draft::author);
        const core::Edition* edition = core::GameVersion::find(draft->edition);
        // Built anew at each refresh, so the list of mods follows the game chosen in the row
        // below.
        sheet.text = edition ? modsIn(*edition) : S("A game with the mods that are on, as a cartridge of its own.");
        sheet.rows.push_back({.id = "base",
                              .text = S("Game"),
                              .value = edition ? std::string(edition->launcherName()) : "…",
                              .mark = Control::Mark::Choice,
                              .step = [draft](int by) {
                                auto all = core::GameVersion::editions();
                                size_t at = 0, count = all.size();
                                while (at < count && all[at].id != draft->edition) ++at;
                                // An unknown or still empty edition leads to the first one,
                                // whatever the direction. Otherwise the step wraps: with three
                                // editions, −1 from 0 gives (0 + 3 + 2) % 3 = 2.
                                draft->edition = all[at == count ? 0 : (at + count + size_t(by + int(count))) % count].id;
                              }});
        choice("colour", S("Colour"), COLOURS, &Draft::colour);
        choice("finish", S("Finish"), FINISHES, &Draft::finish);
        choice("seal", S("Seal"), SEALS, &Draft::seal);
        choice("speeds", S("Speeds"), SPEEDS, &Draft::speeds);
        // Without a way to pick a file the row is left out; the label then stays empty and
        // `buildCart` adds no picture.
        if (links.pickFile || services.platform.pickFile)
          sheet.rows.push_back(
              {.id = "picture",
               .text = S("Label picture"),
               .value = draft->label.empty() ? S("Choose…") : std::string(host::fileName(draft->label)),
               .press = [this, draft] {
                 pick(S("Choose a picture"), {"Image", {"png", "jpg", "jpeg"}}, [draft](const std::string& path) { draft->label = path; });
               }});
      },
      [this, draft] {
        auto identity = table({{"title", draft->title},
                               {"author", draft->author},
                               {"base", draft->edition},
                               {"shell", COLOURS[draft->colour].value},
                               {"seal", SEALS[draft->seal].value}});
        if (draft->finish) identity->set("finish", FINISHES[draft->finish].value);
        if (draft->speeds) {
          auto speeds = list();
          for (int level : core::GameSpeed::LEVELS)
            if (level <= (draft->speeds == 1 ? 1 : 4)) speeds->append(level);
          identity->set("speeds", speeds);
        }
        // Numbered at each attempt against the cards then on the shelf, since the title may have
        // changed after a failed one.
        numberCart(*identity, shelf.cards, draft->title);
        return buildCart(identity, draft->label);
      });
}

// The mods that a cart of this game would contain.
std::string LauncherContext::modsIn(const core::Edition& edition) const {
  std::string names;
  for (const mods::InstalledMod* mod : sortedMods())
    if (runsIn(*mod, edition)) {
      names += (names.empty() ? "" : ", ") + std::string(mod->manifest->get("name").text(mod->id));
      // A mod without a stored switch counts as on, so only one that was switched off gets the
      // "(off)".
      if (!save::modEnabled(*options, mod->id, edition.id).value_or(true)) names += " " + S("(off)");
    }
  return names.empty() ? S("None of your mods runs in this game.") : S("With %s", names);
}

// The form stays open until a cart was created.
void LauncherContext::openDraft(const std::function<void(Sheet& sheet)>& rows, const std::function<Result<>()>& make) {
  Sheet form{.name = "form", .title = S("Make a cart"), .focus = "title"};
  form.refresh = [rows](Sheet& sheet) {
    // Each refresh appends all rows again, so the old ones must go first.
    sheet.rows.clear();
    rows(sheet);
  };
  form.answers = {{.id = "cancel", .text = S("Cancel"), .press = [] {}}, {.id = "make", .text = S("Make it"), .press = [this, rows, make] {
                                                                            auto made = make();
                                                                            if (made) return;
                                                                            // `rows` and `make` still hold the same draft, so
                                                                            // everything entered so far is there again. The form
                                                                            // is opened before the message that tells what is
                                                                            // wrong.
                                                                            openDraft(rows, make);
                                                                            ui.tell(S("Not yet"), sentence(made.error()));
                                                                          }}};
  ui.open(std::move(form));
}

// Asks a loader made just for this call which mods are installed, with the plan worked out from
// the launcher's options for this edition. The returned reference keeps the table alive after the
// loader is gone.
Ref<Table> LauncherContext::modsFor(const std::string& edition) {
  mods::ModLinks lent;
  lent.files = &services.files;
  lent.plan = [this, edition](const mods::LoadMode&, const Table& installed) {
    return save::planMods(*options, edition, nullptr, installed);
  };
  return make<mods::Loader>(services.core, std::move(lent))->installed();
}

// All mods that its game can run, including those switched off: the cart stores their switches.
Ref<Table> LauncherContext::modsForCart(const std::string& edition) {
  auto rows = modsFor(edition), usable = list();
  for (const auto& [i, row] : *rows) {
    auto mod = std::ranges::find(modList, row["id"].text(), &mods::InstalledMod::id);
    // The edition must be a known one, as the result of `find` is used unchecked; `buildCart`
    // makes sure of it beforehand. Rows without a match in `modList` are left out.
    if (mod != modList.end() && runsIn(*mod, *core::GameVersion::find(edition))) usable->append(row);
  }
  return usable;
}

// Each check returns before `install`, so a failed attempt adds no cart. The game is checked first
// because collecting the mods depends on it.
Result<> LauncherContext::buildCart(const Ref<Table>& identity, const std::string& label) {
  std::string edition(identity->get("base").text());
  const core::Edition* base = core::GameVersion::find(edition);
  if (!base) return fail(S("Choose a game first."));
  // A title of nothing but spaces counts as empty, and so does such an author below.
  if (identity->get("title").text().find_first_not_of(' ') == std::string_view::npos) return fail(S("Give it a title first."));
  if (identity->get("author").text().find_first_not_of(' ') == std::string_view::npos) return fail(S("Say first who made it."));
  auto packed = modsForCart(edition);
  if (packed->length() == 0) return fail(S("A cart is a game with mods, and none of yours runs in %s.", base->launcherName()));
  auto captured = save::CartStore::capture(identity, packed, options->get("modOptions"));
  if (!captured) return fail(captured.error());
  if (!label.empty()) {
    auto art = labelArt(label);
    if (!art) return fail("The picture cannot be used: " + art.error());
    // The picture has to be in the table before it is encoded, since only the encoded text is
    // installed.
    captured->cart->set("labelArt", *art);
  }
  auto text = save::CartManifest::encode(*captured->cart);
  // An encoding error is passed on here, so the one check below covers both steps.
  auto installed = text ? services.carts.install(*text) : fail(text.error());
  if (!installed) return fail(installed.error());
  showCart(std::string(installed->cart->get("id").text()));
  // By now the cart is installed. Mods that could not be resolved only lead to a message with
  // their reasons, and the result is still a success, so the form does not come back.
  std::string alone;
  for (const auto& [i, row] : *captured->unresolved)
    alone += std::string(row["name"].text()) + ": " + std::string(row["reason"].text()) + "\n";
  if (!alone.empty()) ui.tell(S("Only this machine has all its mods"), alone);
  return {};
}

// The order matters: a new version keeps its id, so the pictures rendered for the old one are
// dropped first, and the index of the card can only be looked up once the shelf has been filled
// again.
void LauncherContext::showCart(const std::string& id) {
  art.forget(id);
  reload();
  shelf.fill(true);
  markMissing();
  for (size_t i = 0; i < shelf.cards.size(); ++i)
    if (shelf.cards[i].cart && shelf.cards[i].cartId() == id) shelf.choose(i, true);
  // Set to 1 first, because `go` does nothing if its target is already 0. The value then eases to
  // 0 within 0.55 seconds; halfway through, 0.5³ = 0.125 is left.
  shelf.drop.set(1);
  shelf.drop.go(0, 0.55f);
  openPage("games");
  say(S("%s added.", shelf.card().look.name()));
}

void LauncherContext::shareCart(const std::string& id) {
  // May run only when the question below is answered, so it holds a copy of the id and gets the
  // cart from the store again.
  auto write = [this, id] {
    auto cart = services.carts.get(id);
    auto file = services.carts.exportFile(id);
    if (!cart || !file) return showError(cart ? file.error() : cart.error());
    std::string name = id + "-" + std::string(cart->cart->get("version").text()) + std::string(save::CartManifest::EXT);
    services.files.createFolder("exports");
    if (auto done = services.files.write("exports/" + name, file->text); !done) return showError(done.error());
    say(S("%s lies in the folder.", name));
    openFolder("exports");
  };
  auto cart = services.carts.get(id);
  // A cart that is not publishable can still be shared: the reason becomes the text of the
  // question, and "Share" runs the same `write`.
  auto open = cart ? save::CartManifest::publishable(*cart->cart) : fail(cart.error());
  if (open) return write();
  ui.ask(S("Share it all the same?"), sentence(open.error()), S("Cancel"), S("Share"), write);
}

void LauncherContext::getMods() {
  std::vector<ModPin> pins;
  const Card& card = shelf.card();
  // A plain game has no table here, so it yields no pins.
  Value all = card.cart ? card.cart->get("mods") : Value();
  for (const auto& missing : card.missing)
    if (all.isTable())
      for (const auto& [i, pin] : *all.table())
        if (pin["id"] == missing.mod) pins.push_back(ModPin::of(pin));
  // Holds its own copy of the pins, as it may run after this method has returned. Without pins
  // nothing is fetched, and the page is only refreshed.
  auto go = [this, pins] {
    if (!pins.empty() && links.fetch) fetch = std::make_unique<ModFetch>(links.fetch, pins);
    ui.changed();
  };
  // Only one version of a mod can be installed, for all games.
  std::string replaced;
  // Lists each pinned mod that is already installed, such as "fog 1.2.0 → 1.3.0". If there is
  // none, nothing gets replaced and no question is needed.
  for (const ModPin& pin : pins)
    for (const mods::InstalledMod& mod : modList)
      if (mod.id == pin.id) replaced += mod.id + " " + std::string(mod.manifest->get("version").text()) + " → " + pin.version + "\n";
  if (replaced.empty()) return go();
  ui.ask(S("Replace these mods for all games?"), replaced, S("Keep them"), S("Replace"), go);
}

// Handles at most one arrived mod per call and returns false if there was none. A switch that is
// already stored for the mod, on or off, is left as it is.
bool LauncherContext::stepFetch() {
  auto got = fetch ? fetch->next() : std::nullopt;
  if (!got) return false;
  auto mod = got->archive ? checkMod(services.files, *got->archive) : fail(got->archive.error());
  // Checked before storing, so that an archive with another id never replaces a mod that was not
  // asked for.
  if (mod && mod->id != got->id) mod = fail("it holds another mod");
  // `mod` carries an error from the download or the check this far, so `done` stands for all three
  // steps.
  auto done = mod ? storeMod(services.files, *mod, *got->archive) : fail(mod.error());
  if (!done) fetchProblem_ = got->id + ": " + done.error();
  // Installed for the cart, so it stays switched off for the plain games.
  if (done && !save::modEnabled(*options, got->id, {})) changeMods([&](Table& record) { save::setModEnabled(record, got->id, false); });
  // The list of mods is read again once, after the last archive, and a problem kept from an
  // earlier step is shown then and cleared.
  if (fetch->taken()) {
    readMods();
    if (!fetchProblem_.empty()) showError(std::exchange(fetchProblem_, {}));
  }
  return true;
}

}  // namespace launcher
