/*
 * Checks the bug report link, the diagnostics inside it and the ways in which the link is handed
 * over. The fixture joins a scripted system, an in-memory file store and a table of tool answers
 * to one report, which reads them anew at each call, so a test changes them and asks again.
 * Opening tries the browser first, then the clipboard, then a file, and fails only when all three
 * do.
 */
#include "shell/issue_report.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/files.hpp"
#include "host/system_scripted.hpp"

namespace shell {

using testing::HasSubstr;
using testing::Not;

// A file store in which only write can succeed. It keeps the last content for comparison, and a
// refused write returns before touching it.
struct OneFile : host::Files {
  bool writable = true;
  std::string name, content;
  Result<std::string> read(const std::string&) override { return fail("none"); }
  std::optional<host::FileInfo> info(const std::string&) override { return {}; }
  std::vector<std::string> list(const std::string&) override { return {}; }
  Result<> write(const std::string& path, std::string_view bytes) override {
    if (!writable) return fail("full");
    name = path;
    content = bytes;
    return {};
  }
  bool remove(const std::string&) override { return false; }
  bool createFolder(const std::string&) override { return false; }
  bool mount(const std::string&, const std::string&, bool) override { return false; }
  bool unmount(const std::string&) override { return false; }
  std::string saveFolder() override { return ""; }
  std::string sourceFolder() override { return ""; }
  std::string sourceBase() override { return ""; }
  std::string executable() override { return ""; }
  bool packaged() override { return false; }
};

struct IssueReportTest : testing::Test {
  host::ScriptedSystem system;
  host::Platform platform;
  OneFile files;
  core::Version version;
  std::map<std::string, std::string> tools;
  // Declared last because it uses the members above: changes made to them after this point show up
  // in the report.
  IssueReport report{{.system = system,
                      .platform = platform,
                      .files = files,
                      .version = version,
                      .ask = [this](const std::vector<std::string>& tool) { return tools[tool[0]]; },
                      .repository = "https://example.org/tarnwick"}};
};

TEST_F(IssueReportTest, TheFormComesFilledIn) {
  version.engine = "1.4.0";
  auto mod = [](const char* name, Value enabled) { return Value(table({{"name", name}, {"enabled", enabled}})); };
  // Only rows whose enabled is the boolean true are listed: the text "true" and the bare string
  // drop out. The last row has no name, so its id stands in, and sorting ignores case: A, a, b, é
  // x.
  Ref<Table> mods = list({mod("b", true), mod("A", true), mod("é x", true), mod("off", false), mod("text", "true"), "no row",
                          table({{"id", "a"}, {"enabled", true}})});
  std::string link = report.link(table(), mods);
  EXPECT_THAT(link,
              HasSubstr("/issues/new?template=bug_report.yml&title=bug%3A%20replace%20this%20with%20a%20meaningful%20title&summary=&"));
  EXPECT_THAT(
      link,
      HasSubstr(
          "&mods_which=A%2C%20a%2C%20b%2C%20%C3%A9%20x&version=1.4.0&location=&screenshot=&steps=&expected=&extra=Diagnostics%3A%0A-%20"));
  // In safe mode the list of mods stays empty, although the same rows are passed.
  EXPECT_THAT(report.link(table({{"safeMode", true}}), mods), HasSubstr("&mods_which=&"));
  EXPECT_THAT(report.diagnostics(true), HasSubstr("\n- App: Tarnwick v1.4.0\n- Safe mode: on"));
  // Of several lines only the first with an error is reported, without its indentation.
  report.panelError = [] { return "\nCould not compile:\n  ERROR: 0:7: no such thing\nERROR: 0:9"; };
  EXPECT_THAT(report.diagnostics(false), testing::EndsWith("\n- Shader FX: ERROR: 0:7: no such thing"));
  report.panelError = [] { return ""; };
  // A development build leaves the version field empty and names the program without a version.
  version.engine = "0.0.0-dev+0123456789ab";
  EXPECT_THAT(report.link(table(), {}), HasSubstr("&version=&"));
  EXPECT_THAT(report.diagnostics(false), testing::EndsWith("- App: Tarnwick"));
}

TEST_F(IssueReportTest, MachinesHaveTheNamesThatTheirOwnersKnow) {
  struct Case {
    const char *os, *tool, *says, *line;
  };
  // An answer of "unknown" gives no device line, and an unfamiliar system gives neither platform
  // nor device.
  const Case cases[] = {{"Linux", "cat", "Old Laptop 5\n", "- Platform: Linux\n- Device: Old Laptop 5\n"},
                        {"Linux", "cat", "unknown\n", "- Platform: Linux\n- App"},
                        {"OS X", "system_profiler", "  Model Name: MacBook\n  Chip: M2\n", "- Platform: macOS\n- Device: MacBook (M2)\n"},
                        {"OS X", "sysctl", "Mac14,3\n", "Device: Mac mini (M2)\n"},
                        {"PS4", "cat", "x", "Diagnostics:\n- App"}};
  for (const Case& c : cases) {
    system.name = c.os;
    // Replaces the whole table, so just one tool answers per row. The sysctl row thus shows what
    // happens when system_profiler is silent.
    tools = {{c.tool, c.says}};
    EXPECT_THAT(report.diagnostics(false), HasSubstr(c.line));
  }
  // The system name is still "PS4" from the last row, so the device line comes from this model
  // alone.
  platform.deviceModel = [] { return "iPhone15,2"; };
  EXPECT_THAT(report.diagnostics(false), HasSubstr("- Device: iPhone 14 Pro\n"));
}

TEST_F(IssueReportTest, TheLinkReachesThePlayerSomehow) {
  EXPECT_EQ(report.open({}, {}).message, "");
  ASSERT_EQ(system.opened.size(), 1u);
  system.hasBrowser = false;
  EXPECT_EQ(report.open({}, {}).message, "Issue URL copied to the clipboard.");
  EXPECT_EQ(system.copied, system.opened[0]);
  system.hasClipboard = false;
  EXPECT_EQ(report.open({}, {}).message, "Issue URL saved to issue-report-url.txt.");
  EXPECT_EQ(files.content, system.opened[0]);
  files.writable = false;
  EXPECT_FALSE(report.open({}, {}).ok);
}

}  // namespace shell
