// HTTP through the system's curl, or through the networking of a phone.
#include <algorithm>
#include <atomic>
#include <charconv>
#include <filesystem>

#include "base/budget.hpp"
#include "base/format.hpp"
#include "core/host_shell.hpp"
#include "core/host_shell_windows.hpp"
#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/platform.hpp"

namespace core {

static constexpr std::string_view MARKER = "\n__tarnwick_http__";
static constexpr size_t BESIDE = 4096;  // bytes that curl may print besides the answer
static constexpr const char* NO_TRANSPORT = "no network transport on this platform";
static constexpr const char* OLD_BUILD = "this app build cannot make signed requests: update the app to use save sync";

// One line for people: runs of blanks become one, and a long text is cut.
static std::string brief(std::string_view text) {
  std::string out;
  for (char c : text) {
    bool blank = std::string_view(" \t\r\n\v\f").find(c) != std::string_view::npos;
    if (!blank) out += c;
    if (blank && !out.empty() && out.back() != ' ') out += ' ';
  }
  if (!out.empty() && out.back() == ' ') out.pop_back();
  return out.size() > 160 ? out.substr(0, 157) + "..." : out;
}

static std::string httpError(const std::string& url, int status, std::string_view detail) {
  std::string told = brief(detail), start = "HTTP " + std::to_string(status) + " from " + url;
  return told.empty() ? start : start + " (" + told + ")";
}
static std::string fetchError(const std::string& url, std::string_view noise) {
  std::string told = brief(noise);
  return "fetch failed for " + url + ": " + (told.empty() ? "no response" : told);
}
static bool good(int status) { return status >= 200 && status < 300; }

static std::vector<std::string> headersOf(const HttpOptions& options) {
  std::vector<std::string> arguments{"-H", "User-Agent: " + options.userAgent};
  if (!options.accept.empty()) arguments.insert(arguments.end(), {"-H", "Accept: " + options.accept});
  return arguments;
}

// A text that curl reads from a file. The file goes when this does.
struct HostShell::Staged {
  std::string path;
  Staged() = default;
  Staged(const Staged&) = delete;
  ~Staged() {
    if (!path.empty()) host::NativeFiles::remove(path);
  }
};

Result<> HostShell::stage(const std::string& text, Staged& staged) {
  static std::atomic<int> made = 0;
  staged.path =
      links_.files.saveFolder() + "/tarnwick-req-" + std::to_string(links_.clock.wall() % 1000000) + "-" + std::to_string(++made) + ".tmp";
  auto written = host::NativeFiles::write(staged.path, text);
  if (!written) return fail("could not write the request: " + written.error());
  return {};
}

Result<HostShell::Transfer> HostShell::runCurl(const std::string& url, std::vector<std::string> arguments, Limits limits,
                                               const HttpOptions& options, std::string input) {
  Staged staged;
  if (links_.platform.windows.createProcess && !input.empty()) {
    if (auto written = stage(input, staged); !written) return fail(written.error());
    std::replace(arguments.begin(), arguments.end(), std::string("@-"), "@" + staged.path);
  }
  // Paths below the save folder are made relative to it, and so hold plain letters only: on Windows curl cannot read others.
  std::string folder = links_.files.saveFolder();
  for (std::string& argument : arguments)
    if (size_t at = argument.find(folder + "/"); !folder.empty() && (at == 0 || (at == 1 && argument[0] == '@')))
      argument.erase(at, folder.size() + 1);

  const size_t maxBytes = options.maxBytes ? options.maxBytes : budget::DOWNLOAD;
  // curl's own limit does not work where the server names no size.
  auto isOverLimit = [&] {
    const auto written = limits.file.empty() ? std::nullopt : host::NativeFiles::info(limits.file);
    return written && size_t(written->size) > maxBytes;
  };
  double total = options.maxTime > 0 ? options.maxTime : limits.total;
  std::string scheme = url.substr(0, 6);
  for (char& c : scheme) c = char(c | 0x20);
  std::vector<std::string> line{curl_.path,
                                "-sSL",
                                "--globoff",  // brackets in a URL are no pattern
                                "--proto",
                                "=http,https",
                                "--proto-redir",
                                scheme == "https:" ? "=https" : "=http,https",  // a secure request is never redirected to plain HTTP
                                "--connect-timeout",
                                std::to_string(limits.connect),
                                "--max-time",
                                numberText(total),
                                "--max-filesize",
                                std::to_string(maxBytes)};
  line.insert(line.end(), arguments.begin(), arguments.end());
  line.insert(line.end(), {"-w", "\\n" + std::string(MARKER.substr(1)) + "%{http_code}", "--url", url});
  std::string body;
  auto take = [&](std::string_view bytes) {
    body += bytes;
    if (options.arrived) options.arrived(body.size());
  };
  auto ran = runTool(links_.platform.windows, line,
                     {.folder = folder,
                      .env = host::cleanEnvironment(curl_.bundled),
                      .input = std::move(input),
                      .errors = host::RunOptions::Errors::Apart,
                      .output = take,
                      .maxBytes = options.maxBytes ? options.maxBytes + BESIDE : budget::ANSWER,
                      .timeLimit = total + 5,
                      .giveUp = &lease_->over,
                      .isOverLimit = isOverLimit});
  if (isOverLimit() || (!ran && options.maxBytes && body.size() > options.maxBytes)) return Transfer{{}, "more came than was announced", 0};
  if (!ran) return fail(ran.error());
  Transfer transfer{ran->output.empty() ? std::move(body) : std::move(ran->output), std::move(ran->errors), 0};
  // Only the last marker counts: the body may hold that text itself.
  if (size_t at = transfer.body.rfind(MARKER); at != std::string::npos) {
    const char* digits = transfer.body.data() + at + MARKER.size();
    std::from_chars(digits, transfer.body.data() + transfer.body.size(), transfer.status);
    transfer.body.resize(at);
  }
  // The connection may break after the status has come: half an answer counts as none. 22: "-f" met an error page.
  if (ran->status != 0 && ran->status != 22) transfer.status = 0;
  if (!good(transfer.status) && transfer.noise.empty()) transfer.noise = transfer.body;  // Windows has one pipe for both
  return transfer;
}

bool HostShell::canFetch() { return haveCurl() || links_.platform.network.download; }
bool HostShell::canHttpRequest() { return haveCurl() || links_.platform.network.request; }

Result<bool> HostShell::httpDownload(const std::string& url, const std::string& path, const HttpOptions& options) {
  if (url.empty()) return fail("missing url");
  if (path.empty()) return fail("missing path");
  if (!haveCurl()) {
    if (!links_.platform.network.download) return fail(NO_TRANSPORT);
    if (!links_.platform.network.download(url, path, options.userAgent, options.accept)) return fail("download failed for " + url);
    return true;
  }
  // File and tag have other names until both are complete: otherwise an interrupted download would count as up to date for ever.
  std::string part = path + ".part", tag = options.etagPath, tagPart = tag + ".part";
  host::NativeFiles::remove(part);  // left by a program that was killed; an empty answer would not replace it
  std::vector<std::string> arguments = headersOf(options);
  arguments.push_back("-f");  // an error page is no file
  if (!tag.empty()) arguments.insert(arguments.end(), {"--etag-compare", tag, "--etag-save", tagPart});
  arguments.insert(arguments.end(), {"-o", part});
  auto transfer = runCurl(url, std::move(arguments), {15, 300, part}, options);
  std::error_code error;
  if (transfer && good(transfer->status)) {
    std::filesystem::rename(part, path, error);
    if (error) return fail("could not write " + path + ": " + error.message());
    if (!tag.empty()) std::filesystem::rename(tagPart, tag, error);
    if (error) host::NativeFiles::remove(tag);  // the new file has no tag
    return true;
  }
  host::NativeFiles::remove(part);
  if (!tag.empty()) host::NativeFiles::remove(tagPart);
  if (!transfer) return fail("could not start download");
  if (transfer->status == 304) return false;
  return fail(transfer->status ? httpError(url, transfer->status, transfer->noise) : fetchError(url, transfer->noise));
}

Result<std::string> HostShell::httpGet(const std::string& url, const HttpOptions& options) {
  if (url.empty()) return fail("missing url");
  if (haveCurl()) {
    auto transfer = runCurl(url, headersOf(options), {10, 40}, options);
    if (!transfer) return fail("could not run curl");
    if (!transfer->status) return fail(fetchError(url, transfer->noise));
    if (!good(transfer->status)) return fail(httpError(url, transfer->status, transfer->body));
    if (transfer->body.empty()) return fail("empty response from " + url);
    if (options.maxBytes && transfer->body.size() > options.maxBytes) return fail(url + " says too much");
    return std::move(transfer->body);
  }
  std::string file = links_.files.saveFolder() + "/http_fetch.tmp";
  host::NativeFiles::remove(file);
  if (auto loaded = httpDownload(url, file, options); !loaded) return fail(loaded.error());
  const auto info = host::NativeFiles::info(file);  // the networking of phones does not enforce the limit
  const bool large = info && size_t(info->size) > (options.maxBytes ? options.maxBytes : budget::ANSWER);
  std::string body = large ? "" : host::NativeFiles::read(file).value_or("");
  host::NativeFiles::remove(file);
  if (large) return fail(url + " says too much");
  return body.empty() ? fail("empty response from " + url) : Result<std::string>(std::move(body));
}

auto HostShell::getter() -> Getter {
  return [this, lease = lease_](const std::string& url, const HttpOptions& options) -> Result<std::string> {
    std::shared_lock use(lease->used, std::try_to_lock);
    if (!use || lease->over) return fail("the program ends");
    return httpGet(url, options);
  };
}

Result<> HostShell::httpPost(const std::string& url, const std::string& body, const std::string& contentType, const HttpOptions& options) {
  if (url.empty()) return fail("missing url");
  if (!haveCurl()) {
    if (!links_.platform.network.download) return fail(NO_TRANSPORT);
    if (!links_.platform.network.post) return fail("no POST transport on this platform");
    if (!links_.platform.network.post(url, body, contentType, options.userAgent)) return fail("log post rejected");
    return {};
  }
  std::vector<std::string> arguments = headersOf(options);
  arguments.insert(arguments.end(), {"-X", "POST", "--data-binary", "@-"});  // the body goes through the pipe, never onto the command line
  if (!contentType.empty()) arguments.insert(arguments.end(), {"-H", "Content-Type: " + contentType});
  auto transfer = runCurl(url, std::move(arguments), {10, 40}, options, body);
  if (!transfer) return fail("could not run curl");
  if (!transfer->status) return fail(fetchError(url, transfer->noise));
  if (!good(transfer->status)) return fail(httpError(url, transfer->status, "log post rejected"));
  return {};
}

static std::string trimmed(std::string_view text) {
  size_t from = text.find_first_not_of(" \t"), to = text.find_last_not_of(" \t");
  return from == std::string_view::npos ? "" : std::string(text.substr(from, to - from + 1));
}

Result<HttpReply> HostShell::httpRequest(const std::string& url, const HttpRequest& asked) {
  if (url.empty()) return fail("missing url");
  HttpRequest request = asked;
  for (char& c : request.method) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  if (request.method.empty() || !std::all_of(request.method.begin(), request.method.end(), [](char c) { return c >= 'A' && c <= 'Z'; }))
    return fail("bad request method");
  for (const std::string& line : request.headers)
    if (line.find_first_of("\r\n") != std::string::npos || line.find(':') == std::string::npos) return fail("bad request header");
  if (!haveCurl()) {
    if (links_.platform.network.request) return bridgeRequest(url, request);
    if (request.method == "GET" && request.headers.empty()) {
      auto body = httpGet(url, request.options);
      if (!body) return fail(body.error());
      return HttpReply{std::move(*body), 200};
    }
    return fail(links_.platform.network.download ? OLD_BUILD : "no request transport on this platform");
  }

  // Headers may carry keys, so they come through the pipe; the body then needs a file.
  std::string headers = "User-Agent: " + request.options.userAgent + "\n";
  for (const std::string& line : request.headers) headers += line + "\n";
  std::vector<std::string> arguments{"-X", request.method, "-H", "@-"};
  if (!request.headers.empty()) arguments.push_back("--no-location");  // keys are meant for this one address
  Staged staged;
  if (request.body) {
    if (auto written = stage(*request.body, staged); !written) return fail(written.error());
    arguments.insert(arguments.end(), {"--data-binary", "@" + staged.path});
  }
  auto transfer = runCurl(url, std::move(arguments), {10, 30}, request.options, headers);
  if (!transfer) return fail("could not run curl");
  if (!transfer->status) return fail(fetchError(url, transfer->noise));
  return HttpReply{std::move(transfer->body), transfer->status};
}

Result<HttpReply> HostShell::bridgeRequest(const std::string& url, const HttpRequest& request) {
  static constexpr std::string_view METHODS[] = {"GET", "POST", "PUT", "DELETE"};
  if (std::find(std::begin(METHODS), std::end(METHODS), request.method) == std::end(METHODS))
    return fail("no request transport for " + request.method + " on this platform");
  host::PhoneNetwork::Request sent{url, request.method, request.options.userAgent, {}, request.body};
  for (const std::string& line : request.headers) {
    size_t colon = line.find(':');
    std::string name = trimmed(std::string_view(line).substr(0, colon));
    if (name.empty()) return fail("bad request header");
    sent.headers.emplace_back(std::move(name), trimmed(std::string_view(line).substr(colon + 1)));
  }
  std::string reply = links_.platform.network.request(sent);
  if (reply.empty()) return fail(OLD_BUILD);
  size_t end = reply.find('\n');
  if (end == std::string::npos) return fail(fetchError(url, "unreadable reply from the network bridge"));
  std::string first = reply.substr(0, end);
  int status = 0;
  const char* last = first.data() + first.size();
  if (first.starts_with("STATUS ") && std::from_chars(first.data() + 7, last, status).ptr == last && first.size() > 7)
    return HttpReply{reply.substr(end + 1), status};
  return fail(fetchError(url, first.starts_with("ERROR ") ? first.substr(6) : first));
}

}  // namespace core
