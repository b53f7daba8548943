// Transfers through a `curl` of our own: a script that writes down its arguments and answers what the test wants.
#include "core/host_shell.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <future>
#include <thread>

#include "core/file_picker.hpp"
#include "core/host_shell_windows.hpp"
#include "host/clock.hpp"
#include "host/events_scripted.hpp"
#include "host/files.hpp"
#include "host/platform.hpp"
#include "host/system_scripted.hpp"
#include "host/threads.hpp"

namespace core {

using testing::HasSubstr;
using testing::Not;

struct NoFiles : host::Files {
  std::string folder;
  Result<std::string> read(const std::string&) override { return fail("none"); }
  std::optional<host::FileInfo> info(const std::string&) override { return {}; }
  std::vector<std::string> list(const std::string&) override { return {}; }
  Result<> write(const std::string&, std::string_view) override { return fail("none"); }
  bool remove(const std::string&) override { return false; }
  bool createFolder(const std::string&) override { return false; }
  bool mount(const std::string&, const std::string&, bool) override { return false; }
  bool unmount(const std::string&) override { return false; }
  std::string saveFolder() override { return folder; }
  std::string sourceFolder() override { return folder; }
  std::string sourceBase() override { return folder; }
  std::string executable() override { return folder + "/tarnwick"; }
  bool packaged() override { return false; }
};

struct HostShellTest : testing::Test {
  HostShellTest() {
    folder = std::filesystem::temp_directory_path() / ("tarnwick-curl-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "bin");
    files.folder = folder.string();
    system.variables["APPDIR"] = folder.string();
  }
  ~HostShellTest() override { std::filesystem::remove_all(folder); }

  void answer(const std::string& body) {
    std::string path = (folder / "bin/curl").string(), place = folder.string();
    ASSERT_TRUE(host::NativeFiles::write(path,
                                         "#!/bin/sh\n[ \"$1\" = --version ] && { echo curl 8; exit; }\n"
                                         "printf '%s\\n' \"$@\" >" +
                                             place + "/arguments\ncat >" + place + "/input\n" + body + "\n"));
    chmod(path.c_str(), 0755);
  }
  std::string left(const char* name) { return host::NativeFiles::read((folder / name).string()).value_or(""); }
  HostShell shell() { return HostShell({system, platform, files, clock}); }

  std::filesystem::path folder;
  NoFiles files;
  host::ScriptedSystem system;
  host::Platform platform;
  host::ScriptedClock clock;
};

#define STATUS(code) "printf '\\n__tarnwick_http__" code "'"

TEST_F(HostShellTest, OnlyTheLastMarkerIsTheStatus) {
  answer("printf 'a\\n__tarnwick_http__500 b'; " STATUS("200"));
  HostShell http = shell();
  auto body = http.httpGet("https://example.org/a?b=$(touch x)&c='", {.accept = "text/plain"});
  ASSERT_TRUE(body) << body.error();
  EXPECT_EQ(*body, "a\n__tarnwick_http__500 b");
  EXPECT_THAT(left("arguments"), HasSubstr("--url\nhttps://example.org/a?b=$(touch x)&c='\n"));
  EXPECT_THAT(left("arguments"), HasSubstr("--proto\n=http,https\n--proto-redir\n=https\n"));
}

TEST_F(HostShellTest, FailuresTellPeopleWhatHappened) {
  struct Case {
    const char* answer;
    std::string error;
  };
  const Case cases[] = {
      {"printf 'not\\n  here'; " STATUS("404"), "HTTP 404 from u (not here)"},
      {"printf '%0200d' 0; " STATUS("500"), "HTTP 500 from u (" + std::string(157, '0') + "...)"},
      {STATUS("200"), "empty response from u"},
      {"echo 'curl: (6) no such   host' >&2; " STATUS("000") "; exit 6", "fetch failed for u: curl: (6) no such host"},
      {"exit 1", "fetch failed for u: no response"},
  };
  for (const Case& c : cases) {
    answer(c.answer);
    HostShell http = shell();
    auto got = http.httpGet("u");
    ASSERT_FALSE(got);
    EXPECT_EQ(got.error(), c.error);
  }
}

TEST_F(HostShellTest, ADownloadArrivesWholeOrNotAtAll) {
  const std::string write = "for a; do case $last in -o) echo new >$a ;; --etag-save) echo 2 >$a ;; esac; last=$a; done; ";
  const std::string file = (folder / "f").string(), tag = (folder / "e").string();
  HostShell http = [&] {
    answer(write + STATUS("200") "; echo 'curl: (18) cut off' >&2; exit 18");
    return shell();
  }();
  ASSERT_TRUE(host::NativeFiles::write(file, "old") && host::NativeFiles::write(tag, "1"));
  EXPECT_EQ(http.httpDownload("u", file, {.etagPath = tag}).error(), "fetch failed for u: curl: (18) cut off");
  EXPECT_EQ(left("f") + left("e"), "old1");
  EXPECT_THAT(http.httpGet("u").error(), HasSubstr("cut off"));
  answer(STATUS("304"));
  EXPECT_EQ(http.httpDownload("u", file, {.etagPath = tag}).value(), false);
  EXPECT_THAT(left("arguments"), HasSubstr("--etag-compare\ne\n"));
  answer(write + STATUS("200"));
  EXPECT_EQ(http.httpDownload("u", file, {.etagPath = tag}).value(), true);
  EXPECT_EQ(left("f") + left("e"), "new\n2\n");
  for (const auto& entry : std::filesystem::directory_iterator(folder)) EXPECT_NE(entry.path().extension(), ".part");
  EXPECT_EQ(http.httpDownload("u", "").error(), "missing path");
}

TEST_F(HostShellTest, WhoeverStillFetchesAtTheEndIsSentAway) {
  answer("sleep 30");
  auto http = std::make_unique<HostShell>(HostShell::Links{system, platform, files, clock});
  auto get = http->getter();
  auto got = std::async(std::launch::async, [&] { return get("u", {}); });
  while (left("arguments").empty()) std::this_thread::yield();
  http.reset();
  ASSERT_EQ(got.wait_for(std::chrono::seconds(5)), std::future_status::ready);
  EXPECT_FALSE(got.get());
  EXPECT_EQ(get("u", {}).error(), "the program ends");
}

TEST_F(HostShellTest, AnAnswerEndsWithTheFirstByteTooMuch) {
  size_t seen = 0;
  const HttpOptions options{.maxTime = 20, .maxBytes = 100'000, .arrived = [&](size_t bytes) { seen = bytes; }};
  answer("head -c 100000 /dev/zero; " STATUS("200"));
  HostShell http = shell();
  EXPECT_EQ(http.httpGet("u", options).value().size(), 100'000u);
  EXPECT_GE(seen, 100'000u);
  answer("head -c 100001 /dev/zero; " STATUS("200"));
  EXPECT_EQ(http.httpGet("u", options).error(), "u says too much");
  answer("cat /dev/zero");  // the answer names no size and never ends
  EXPECT_THAT(http.httpGet("u", options).error(), HasSubstr("more came than was announced"));
  EXPECT_LT(seen, 300'000u);
  const std::string file = (folder / "f").string();
  answer("for a; do [ \"$last\" = -o ] && cat /dev/zero >\"$a\"; last=$a; done");  // endless data straight into a file
  EXPECT_THAT(http.httpDownload("u", file, options).error(), HasSubstr("more came than was announced"));
  EXPECT_EQ(left("f") + left("f.part"), "");
}

// The system's own curl against a hostile server.
TEST_F(HostShellTest, NoServerKeepsOrFloodsUs) {
  const auto door = host::listen("127.0.0.1", 0).value();
  std::atomic<bool> over = false;
  std::thread server([&] {
    std::vector<std::pair<std::unique_ptr<host::Stream>, std::string>> lines;  // connections, and what each keeps sending
    while (!over) {
      if (auto line = door->accept()) {
        const std::string asked = line->receive(65536, 5).value_or("");
        const auto path = asked.substr(std::min(asked.size(), asked.find('/')), 5);
        const std::string ok = "HTTP/1.1 200 OK\r\n", sent = path == "/half"   ? ok + "Content-Length: 100\r\n\r\nhalf"
                                                             : path == "/huge" ? ok + "Content-Length: 99999999999\r\n\r\nx"
                                                             : path == "/file" ? "HTTP/1.1 302 No\r\nLocation: file:///etc/passwd\r\n\r\n"
                                                             : path == "/loop"
                                                                 ? "HTTP/1.1 302 No\r\nLocation: /loop\r\nContent-Length: 0\r\n\r\n"
                                                             : path == "/none" ? "\0\xFF nonsense"
                                                                               : ok + (path == "/head" ? "" : "\r\n");
        line->send(sent);
        if (path == "/more") lines.emplace_back(std::move(line), std::string(65536, 'x'));
        if (path == "/head") lines.emplace_back(std::move(line), "X-More: " + std::string(60000, 'x') + "\r\n");
        if (path == "/mute") lines.emplace_back(std::move(line), "");
      }
      std::erase_if(lines, [](auto& line) { return !line.second.empty() && !line.first->send(line.second); });
    }
  });
  HostShell http = shell();
  const std::string at = "http://127.0.0.1:" + std::to_string(door->port()), file = (folder / "f").string();
  for (const char* path : {"/half", "/huge", "/file", "/loop", "/none", "/more", "/head", "/mute"}) {
    const HttpOptions options{.maxTime = 1, .maxBytes = 1'000'000};
    EXPECT_THAT(http.httpGet(at + path, options).error(), testing::StartsWith("fetch failed for " + at + path)) << path;
    EXPECT_FALSE(http.httpDownload(at + path, file, options)) << path;
    EXPECT_EQ(left("f") + left("f.part"), "") << path;
  }
  over = true;
  server.join();
}

TEST_F(HostShellTest, WindowsTakesOneLineOfText) {
  EXPECT_EQ(windowsCommandLine({"C:\\a \"b.exe", "", "x\\y\\", "say \"hi\\\"", "c d\\"}), R"("C:\a b.exe" "" x\y\ "say \"hi\\\"" "c d\\")");
  system.name = "Windows";
  std::vector<host::WindowsCalls::Launch> launched;
  platform.windows.createProcess = [&](const host::WindowsCalls::Launch& launch) {
    launched.push_back(launch);
    return host::WindowsCalls::Launched{"curl\n__tarnwick_http__200", 0};
  };
  HostShell http = shell();
  EXPECT_TRUE(http.httpPost("https://x", "secret"));
  // Its body lies in a file of the save folder, in which curl is started.
  EXPECT_EQ(launched.back().folder, files.folder);
  EXPECT_THAT(launched.back().commandLine, testing::AllOf(HasSubstr("--data-binary @tarnwick-req-"), Not(HasSubstr("secret"))));
  EXPECT_TRUE(http.spawnSelfDetached({"--game=tobrin"}));
  EXPECT_FALSE(launched.back().captured);
}

TEST_F(HostShellTest, BodiesAndKeysStayOffTheCommandLine) {
  answer("printf denied; " STATUS("403"));
  HostShell http = shell();
  EXPECT_EQ(http.httpPost("u", "secret body").error(), "HTTP 403 from u (log post rejected)");
  EXPECT_EQ(left("input"), "secret body");
  auto reply = http.httpRequest("u", {.method = "put", .headers = {"Key: secret"}, .body = "secret"});
  ASSERT_TRUE(reply);
  EXPECT_EQ(reply->status, 403);
  EXPECT_EQ(reply->body, "denied");
  EXPECT_EQ(left("input"), "User-Agent: tarnwick\nKey: secret\n");
  EXPECT_THAT(left("arguments"), HasSubstr("-X\nPUT\n"));
  EXPECT_THAT(left("arguments"),
              HasSubstr("--no-location\n"));  // otherwise the key would be sent to any address that the answer redirects to
  EXPECT_THAT(left("arguments"), Not(HasSubstr("secret")));
  for (const auto& entry : std::filesystem::directory_iterator(folder)) EXPECT_NE(entry.path().extension(), ".tmp");
  EXPECT_EQ(http.httpRequest("u", {.headers = {"a: b\nc: d"}}).error(), "bad request header");
  EXPECT_EQ(http.httpRequest("u", {.method = "G T"}).error(), "bad request method");
}

TEST_F(HostShellTest, PhonesBringTheirOwnNetwork) {
  system.name = "Android";
  HostShell bare = shell();
  EXPECT_FALSE(bare.canFetch());
  EXPECT_EQ(bare.httpGet("u").error(), "no network transport on this platform");
  platform.network.download = [](const std::string&, const std::string& path, const std::string&, const std::string&) {
    return host::NativeFiles::write(path, "12345").has_value();
  };
  EXPECT_EQ(shell().httpGet("u", {.maxBytes = 5}).value(), "12345");
  EXPECT_EQ(shell().httpGet("u", {.maxBytes = 4}).error(), "u says too much");
  platform.network.download = nullptr;
  platform.network.request = [](const host::PhoneNetwork::Request& r) {
    return r.url == "ok" ? "STATUS 204\n" : r.url == "bad" ? "ERROR no route\n" : "nonsense";
  };
  EXPECT_EQ(shell().httpRequest("ok", {})->status, 204);
  EXPECT_EQ(shell().httpRequest("bad", {}).error(), "fetch failed for bad: no route");
  EXPECT_EQ(shell().httpRequest("x", {}).error(), "fetch failed for x: unreadable reply from the network bridge");
  EXPECT_EQ(shell().httpRequest("x", {.method = "patch"}).error(), "no request transport for PATCH on this platform");
}

TEST_F(HostShellTest, ADialogNeverReadsThePrompt) {
  HostShell tools = shell();
  FilePicker picker(tools, system);
  FileKind image{"Image", {"png", "jpg"}};
  EXPECT_EQ(picker.commands("$(x) \"y\"", image)[0],
            (FilePicker::Command{"zenity", "--file-selection", "--title=$(x) \"y\"", "--file-filter=Image | *.png *.jpg"}));
  EXPECT_TRUE(FilePicker::matches("A.PNG", image));
  EXPECT_FALSE(FilePicker::matches("a.png.zip", image));
  system.name = "Windows";
  EXPECT_THAT(picker.commands("it's", image)[0].back(), HasSubstr("$d.Title='it''s';"));
  system.name = "PS4";
  FilePick none = picker.pick("x", image);
  EXPECT_FALSE(none().value());
}

TEST_F(HostShellTest, ADialogNeedsNoThread) {
  const std::string dialog = (folder / "bin/zenity").string(), usual = getenv("PATH");
  ASSERT_TRUE(host::NativeFiles::write(dialog, "#!/bin/sh\necho '/home/ana/my picture.png'\n"));
  chmod(dialog.c_str(), 0755);
  setenv("PATH", ((folder / "bin").string() + ":" + usual).c_str(), 1);
  host::setThreadsAvailable(false);
  HostShell tools = shell();
  auto picked = FilePicker(tools, system).pick("x", {"Image", {"png"}})();
  host::setThreadsAvailable(true);
  setenv("PATH", usual.c_str(), 1);
  ASSERT_TRUE(picked && *picked);
  EXPECT_EQ(**picked, "/home/ana/my picture.png");
}

}  // namespace core
