/*
 * Edits one stage, a picture with movable pieces, and can hang it behind a box. The work happens
 * on stage_, a copy of what the service has stored, and reaches the service through save().
 * build() first sets place_, the rectangle of the picture, which the spots, the drawing and the
 * dragging then use to convert positions. The piece rows act on the piece numbered chosen_, which
 * follows the focus, a drag or a newly added piece. Leaving compares the stage with before_ to see
 * whether to ask about saving.
 */
#include "launcher/box_stage.hpp"

#include <cmath>
#include <numbers>

#include "base/save_serializer.hpp"
#include "launcher/launcher_context.hpp"

namespace launcher {

using box::Showcase;
using box::StoreCheck;

// A spot's id is this prefix and the number of its piece, as in "piece:3". build() reads the
// number back from the focused id, so both places must use the same form.
static constexpr std::string_view PIECE = "piece:";

// The stage as text, used for comparing. If encoding fails, the result is empty text and not an
// error.
static std::string encodedStage(const Ref<Table>& stage) { return SaveSerializer::encode(stage).value_or(""); }

// The deep copy keeps edits away from the stored stage until save(). A slot without a stage starts
// with a fresh one, and before_ is taken after that, so a new stage nobody has touched counts as
// unchanged.
BoxStage::BoxStage(LauncherContext& context, int slot, int box)
    : context_(context), service_(*context.links.box), show_(*context.links.boxMedia), slot_(slot), box_(box) {
  const Value stored = service_.state().get("stages")[slot];
  stage_ = stored.isTable() ? Ref<Table>(deepCopy(stored).table()) : Showcase::fresh();
  before_ = encodedStage(stage_);
}

// Compares content and keeps no record of edits: a stage brought back to exactly the same content
// counts as unchanged.
bool BoxStage::changed() const { return encodedStage(stage_) != before_; }

// Pieces are numbered from 1, and 0 means that none is chosen. A number past the end also gives
// null, so a stale choice does not reach into the list.
Table* BoxStage::chosen() { return chosen_ >= 1 && chosen_ <= count() ? stage_->get("pieces")[chosen_].table() : nullptr; }

void BoxStage::build(View& view) {
  const Layout& l = context_.ui.layout;
  const std::string& focus = context_.ui.focus();
  // Focus on another row leaves chosen_ alone. That is what lets the player go from a piece to its
  // size or turn row without losing it.
  if (focus.starts_with(PIECE)) chosen_ = std::atoi(focus.c_str() + PIECE.size());
  const float side = l.small() ? 8 : l.upright() ? 12 : 32, top = l.wide() ? 68 : l.small() ? l.barHeight() + 6 : 44;
  const float bottom = l.height - (l.upright() ? l.barHeight() + 6 : l.hintHeight() + 4);
  const float panel = l.upright() ? 0 : l.small() ? 170 : 300, shape = float(box::ShowcaseArt::HEIGHT) / box::ShowcaseArt::WIDTH;
  // An upright screen has no side panel and puts the rows below the picture; otherwise they stand
  // to its right. With a screen width of 1280, a side of 32 and a panel of 300, the picture gets
  // 1280 - 64 - 316 = 900, and the rows start at 32 + 900 + 16 = 948.
  const float width = l.width - 2 * side - (panel > 0 ? panel + 16 : 0);
  // Has to be set before spots(), because boxOf() places the pieces relative to it. The height
  // follows from the width, so the picture keeps its proportions.
  place_ = {side, top, width, width * shape};
  const Rect rows =
      panel > 0 ? Rect{side + width + 16, top, panel, bottom - top} : Rect{side, top + place_.h + 12, width, bottom - top - place_.h - 12};
  spots(view);
  Column column(view, l, context_.paint, "stage", rows, context_.ui.scrolled("stage"));
  const float height = l.small() ? 28 : 42;
  pieceRows(column, height);
  stageRows(column, height);
  view.focus = "back";
  // Takes over the backdrop already in the view and paints it first, so the stage lies on top of
  // it. Drawing uses stage_, which makes unsaved edits visible.
  view.backdrop = [this, under = std::move(view.backdrop)](Paint& paint) {
    if (under) under(paint);
    show_.stages.draw(service_.state(), stage_, paint.px(place_));
  };
  // Looks the piece up at each drawing instead of keeping its box, so the ring follows a piece
  // that is being moved.
  view.front = [this](Paint& paint) {
    if (Table* piece = chosen()) paint.ring(boxOf(Ref<Table>(piece)), 4, 1.5f, faded(WHITE, 0.6f));
  };
}

// x and y are fractions of the picture and mark the centre of the piece. With the picture at 32
// and 900 wide, x = 0.5 and a size of 100 give a left edge of 32 + 450 - 50 = 432.
Rect BoxStage::boxOf(const Value& piece) const {
  const float size = Showcase::sizeOf(piece, place_);
  return {place_.x + float(piece["x"].number()) * place_.w - size / 2, place_.y + float(piece["y"].number()) * place_.h - size / 2, size,
          size};
}

// Topmost first, in the order in which they are hit.
void BoxStage::spots(View& view) {
  for (int i = count(); i >= 1; --i) {
    Control c{.id = std::string(PIECE) + std::to_string(i), .box = boxOf(stage_->get("pieces")[i]), .style = Control::Style::Spot};
    c.on = context_.ui.carried() == c.id;
    c.moveTo = [this, i](float toX, float toY) {
      Table& piece = *stage_->get("pieces")[i].table();
      chosen_ = i;
      // The reverse of boxOf(): with the same picture, 482 becomes (482 - 32) / 900 = 0.5. The
      // limits hold the centre on the picture, while the edge of a piece may still reach beyond
      // it.
      piece.set("x", double(std::clamp((toX - place_.x) / place_.w, 0.f, 1.f)));
      piece.set("y", double(std::clamp((toY - place_.y) / place_.h, 0.f, 1.f)));
    };
    view.controls.push_back(std::move(c));
  }
}

void BoxStage::pieceRows(Column& column, float height) {
  const core::Strings& S = context_.S;
  // Without a chosen piece there is just a hint and no rows, so the callbacks below can use
  // chosen() directly. They ask for it again at each press, as this pointer belongs to the moment
  // of building.
  Table* piece = chosen();
  if (!piece) return column.paragraph(count() ? S("Choose a piece to move, turn or size it.") : S("Bring up creatures and scenery."));
  auto number = [&](const char* id, const std::string& text, const std::string& value, std::function<void(int by)> step) {
    column.row({.id = id, .text = text, .value = value, .mark = Control::Mark::Choice, .step = std::move(step)}, height);
  };
  // A piece without a scale counts as 1, shown as 100 %. Steps are a quarter, from 25 % to 400 %,
  // and stop at the ends without wrapping.
  number("size", S("Size"), std::to_string(std::lround(piece->get("scale").number(1) * 100)) + " %",
         [this](int by) { chosen()->set("scale", std::clamp(chosen()->get("scale").number(1) + 0.25 * by, 0.25, 4.0)); });
  // A twelfth of pi is 15 degrees, so 12 steps make half a turn and 24 a full one.
  static constexpr double STEP = std::numbers::pi / 12;
  number("turn", S("Turn"), std::to_string(std::lround(piece->get("rotation").number() / STEP) * 15) + "°", [this](int by) {
    // Rounds to whole steps first, then wraps past half a turn: 12 + 1 = 13 becomes -11, so 180
    // degrees is followed by -165. The clamp catches what is still outside, such as a rounding
    // error at the end.
    const double turn = std::round(chosen()->get("rotation").number() / STEP) + by;
    chosen()->set("rotation", std::clamp((turn > 12    ? turn - 24
                                          : turn < -12 ? turn + 24
                                                       : turn) *
                                             STEP,
                                         -std::numbers::pi, std::numbers::pi));
  });
  for (const auto& [id, text, field] : {std::tuple("flip", S("Mirrored"), "flip"), {"flipY", S("Upside down"), "flipY"}})
    column.row({.id = id,
                .text = text,
                .mark = Control::Mark::Switch,
                .on = piece->get(field).truthy(),
                .press = [this, field = field] { chosen()->set(field, !chosen()->get(field).truthy()); }},
               height);
  number("order", S("Order"), S("%d of %d", chosen_, count()), [this](int by) {
    // The choice moves along with the piece; otherwise the next step would push a different one.
    // If reorder() gives no new number, the choice stays.
    const auto now = Showcase::reorder(*stage_, chosen_, chosen_ + by);
    if (now) chosen_ = *now;
  });
  column.row({.id = "remove",
              .text = S("Take it away"),
              .press =
                  [this] {
                    // The piece goes to the last place before that place is cleared, because
                    // emptying one in the middle would leave a gap in the numbering. Afterwards
                    // nothing is chosen.
                    Table& pieces = *stage_->get("pieces").table();
                    Showcase::reorder(*stage_, chosen_, count());
                    pieces.set(count(), Value());
                    chosen_ = 0;
                  }},
             height);
}

void BoxStage::choice(Column& column, const char* id, const std::string& text, const char* field, std::span<const std::string_view> words,
                      float height) {
  column.row({.id = id,
              .text = text,
              .value = context_.S(stage_->get(field).text()),
              .mark = Control::Mark::Choice,
              .step =
                  [this, field, words](int by) {
                    // A stored word that is not in the list counts as the first. The size is added
                    // to `by` before the conversion to an unsigned type, so a step back wraps:
                    // with four words, (0 + 4 + 3) % 4 = 3.
                    const auto now = std::ranges::find(words, stage_->get(field).text());
                    const size_t at = now == words.end() ? 0 : size_t(now - words.begin());
                    stage_->set(field, words[(at + words.size() + size_t(by + int(words.size()))) % words.size()]);
                  }},
             height);
}

void BoxStage::stageRows(Column& column, float height) {
  const core::Strings& S = context_.S;
  column.heading(std::string(stage_->get("name").text()));
  column.row({.id = "guests", .text = S("Bring up a creature…"), .press = [this] { addCreatureMenu(); }}, height);
  column.row({.id = "scenery", .text = S("Bring up scenery…"), .press = [this] { sceneryMenu(); }}, height);
  choice(column, "background", S("Background"), "background", StoreCheck::BACKGROUNDS, height);
  choice(column, "pattern", S("Pattern"), "pattern", StoreCheck::PATTERNS, height);
  choice(column, "music", S("Music"), "music", StoreCheck::TRACKS, height);
  column.row({.id = "name",
              .text = S("Name"),
              .value = std::string(stage_->get("name").text()),
              .press =
                  [this] {
                    context_.ui.edit(context_.S("Name of this stage"), std::string(stage_->get("name").text()),
                                     [this](const std::string& name) { stage_->set("name", name); });
                  }},
             height);
  const std::string box(service_.state().get("boxes")[box_]["name"].text());
  column.row({.id = "hang", .text = S("Hang it behind %s", box), .press = [this] { useAsWallpaper(); }}, height);
  // Saving closes the editor only if it worked; after an error the stage stays open with its
  // edits.
  column.pair({.id = "back", .text = S("Back"), .style = Control::Style::Button, .press = [this] { back(); }},
              {.id = "save", .text = S("Save"), .style = Control::Style::Main, .press = [this] { closed = save(); }}, height);
}

void BoxStage::sceneryMenu() {
  Sheet sheet{.name = "menu", .title = context_.S("Scenery")};
  for (std::string_view kind : StoreCheck::PIECES)
    sheet.rows.push_back({.id = std::string(kind), .text = context_.S(kind), .press = [this, kind] {
                            const Ref<Table> piece = Showcase::placed(count());
                            piece->set("kind", kind);
                            stage_->child("pieces").append(piece);
                            // Counted after appending, so this is the number of the new piece. The
                            // focus has to move with it, since build() takes the choice from a
                            // focused piece.
                            chosen_ = count();
                            context_.ui.setFocus(std::string(PIECE) + std::to_string(chosen_));
                          }});
  context_.ui.open(std::move(sheet));
}

void BoxStage::addCreatureMenu() {
  const Value box = service_.state().get("boxes")[box_];
  Sheet sheet{.name = "menu", .title = std::string(box["name"].text())};
  for (int slot = 1; slot <= box::Store::SLOTS; ++slot) {
    const Value entry = box["mons"][slot];
    if (entry.isNone()) continue;
    sheet.rows.push_back({.id = std::to_string(slot), .text = std::string(entry["display"]["name"].text()), .press = [this, slot] {
                            // add() returns a whole stage or an error, and stage_ is replaced only
                            // on success. A refused creature therefore leaves the stage as it was.
                            auto next = Showcase::add(stage_, {{box_, slot}}, service_.state());
                            if (!next) return context_.showError(next.error());
                            stage_ = *next;
                            chosen_ = count();
                            context_.ui.setFocus(std::string(PIECE) + std::to_string(chosen_));
                          }});
  }
  if (sheet.rows.empty()) sheet.text = context_.S("Nobody lives in this box yet.");
  context_.ui.open(std::move(sheet));
}

bool BoxStage::save() {
  // Works in two steps, a new state from Showcase and then the commit, and an error from either
  // ends up in the same message.
  const auto next = Showcase::save(service_.state(), slot_, stage_);
  const auto done = next ? service_.commit(*next) : fail(next.error());
  if (!done) {
    context_.showError(done.error());
    return false;
  }
  // The new point of comparison is set only after the commit. After a failure changed() still
  // compares with the last saved stage.
  before_ = encodedStage(stage_);
  return true;
}

void BoxStage::useAsWallpaper() {
  // The picture is exported from the stored slot and not from stage_, so edits must be saved
  // first. If that fails, save() has already shown the error and nothing is hung.
  if (changed() && !save()) return;
  const auto picture = show_.stages.exportStage(service_.state(), slot_);
  if (!picture) return context_.showError(picture.error());
  const auto done = service_.theme(box_, {.theme = "Showcase", .wallpaper = *picture, .music = stage_->get("music")});
  if (done)
    context_.say(context_.S("It hangs there."));
  else
    context_.showError(done.error());
}

void BoxStage::back() {
  if (!changed()) {
    closed = true;
    return;
  }
  const core::Strings& S = context_.S;
  // Discarding just closes, as the edits exist only in the copy. Choosing to save closes only
  // after a successful save, so a failure does not lose the work.
  context_.ui.open({.name = "question",
                    .title = S("Save this stage?"),
                    .answers = {{.id = "discard", .text = S("Discard"), .press = [this] { closed = true; }},
                                {.id = "save", .text = S("Save"), .press = [this] { closed = save(); }}},
                    .focus = "save"});
}

}  // namespace launcher
