// Sorting the warehouse and PCs, and memory cards.
#include "box/memory_card_file.hpp"
#include "box/organizer_config.hpp"
#include "box/service.hpp"

namespace box {

// --- sorting

bool Service::isFileUnchanged() {
  // The file has to equal `body_`, the text this service holds. When no text can be read, that
  // counts as unchanged only while `body_` is none.
  const auto text = needs.fs.read(Store::PATH);
  return text ? body_ == *text : body_.isNone();
}

// Works out an arrangement without committing it. The preview carries the state, a copy of the
// config and, for a game, the save's text, so that `applyOrganize` can tell whether its starting
// point still holds.
auto Service::previewOrganize(const Value& config, const std::optional<BoxSource>& source) -> Result<OrganizePreview> {
  if (!isFileUnchanged()) return fail("Box changed. Reload before organizing.");
  OrganizePreview preview{.source = source, .config = deepCopy(config), .state = state_};
  Result<Organizer::Arranged> arranged = fail("");
  if (source) {
    auto save = read(*source);
    if (!save) return fail(save.error());
    arranged = Organizer::applyGame(save->record, source->version, needs.catalog, config);
    preview.save = std::move(save->text);
  } else {
    arranged = Organizer::applyWarehouse(*state_, config);
  }
  if (!arranged) return fail(arranged.error());
  preview.report = std::move(arranged->report);
  return preview;
}

// The preview holds a report but not the arranged result, which is computed again here from the
// agreed config. That repeats the previewed moves only from the same start, hence the checks
// before any commit.
Result<> Service::applyOrganize(const OrganizePreview& agreed) {
  if (!agreed.config.isTable()) return fail("Preview the arrangement first.");
  if (agreed.state != state_ || !isFileUnchanged()) return fail("Box changed since the preview. Preview it again.");
  const std::string inPlace = "Everything is already in place.";
  if (!agreed.source) {
    const auto arranged = Organizer::applyWarehouse(*state_, agreed.config);
    if (!arranged) return fail(arranged.error());
    return arranged->report.moved ? commit(arranged->next) : fail(inPlace);
  }
  const auto save = read(*agreed.source);
  if (!save) return fail(save.error());
  if (save->text != agreed.save) return fail("The game save changed since the preview. Preview it again.");
  const auto arranged = Organizer::applyGame(save->record, agreed.source->version, needs.catalog, agreed.config);
  if (!arranged) return fail(arranged.error());
  // Box contents do not change in this case, so an unedited draft accompanies the arranged game
  // record.
  return arranged->report.moved ? commit(Draft(*state_).done(), *save, arranged->next) : fail(inPlace);
}

Result<> Service::saveOrganizer(std::string_view name, std::string_view target, const Value& config, int index) {
  if (!isName(name, 1, 64)) return fail("Name this preset with 1 to 64 bytes.");
  if (auto sound = OrganizerConfig::validate(config); !sound) return sound;
  if (target != "box" && target != "pc") return fail("Choose Box storage or Game PC.");
  Draft next(*state_);
  Table& profiles = next.part("organizerProfiles");
  const int after = int(profiles.length()) + 1;
  // Index 0 asks for a new slot. With three presets it becomes 4, while 1 to 3 overwrite and 5 is
  // refused because it would leave a gap.
  if (!index) index = after;
  if (index < 1 || index > std::min(after, Store::PROFILES)) return fail("All 20 preset slots are full.");
  profiles.set(index, table({{"name", name}, {"target", target}, {"config", deepCopy(config)}}));
  return commit(next.done());
}

Result<> Service::deleteOrganizer(int index) {
  if (state_->get("organizerProfiles")[index].isNone()) return fail("Choose a saved preset.");
  Draft next(*state_);
  Table& profiles = next.part("organizerProfiles");
  // Closes the gap by moving later presets down. Deleting 1 of 3 copies 2 to 1 and 3 to 2, then
  // puts the empty value past the end into slot 3.
  for (int i = index; i <= int(profiles.length()); ++i) profiles.set(i, Value(profiles.get(i + 1)));
  return commit(next.done());
}

// --- memory cards

Result<std::string> Service::importCard(std::string_view bytes) {
  const auto card = MemoryCardFile::import(*state_, needs.catalog, bytes);
  if (!card) return fail(card.error());
  const auto done = commit(card->state);
  return done ? Result<std::string>(card->notice) : fail(done.error());
}

Result<std::string> Service::exportCard() {
  const auto bytes = MemoryCardFile::write(*state_, needs.catalog);
  if (!bytes) return fail(bytes.error());
  const std::string path =
      "box/exports/kivvet-box-" + toText(state_->get("revision")) + (bytes->size() > MemoryCardFile::SIZE ? ".gci" : ".sav");
  if (!needs.fs.createDirectory("box/exports")) return fail("Could not create the export folder.");
  if (auto written = needs.fs.write(path, *bytes); !written) return fail(written.error());
  // Reading the file back catches a write that reported success but stored different bytes.
  const auto read = needs.fs.read(path);
  return read && *read == *bytes ? Result<std::string>(path) : fail("The exported file could not be verified.");
}

}  // namespace box
