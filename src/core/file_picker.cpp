#include "core/file_picker.hpp"

#include <memory>

#include "core/host_shell.hpp"
#include "core/host_shell_windows.hpp"
#include "host/system.hpp"
#include "host/threads.hpp"

namespace core {

static std::string joined(const std::vector<std::string>& extensions, std::string_view before, std::string_view between) {
  std::string out;
  for (const std::string& extension : extensions) (out += out.empty() ? "" : between) += std::string(before) + extension;
  return out;
}

static std::string replaced(std::string text, std::string_view from, std::string_view to) {
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

// The dialog has an owner on top of all windows, knows about scaled displays, and hands on a copy whose name any program can read.
static std::string windowsScript(const std::string& prompt, const FileKind& kind) {
  std::string patterns = joined(kind.extensions, "*.", ";");
  return "Add-Type -AssemblyName System.Windows.Forms;"
         "try{$q=[char]34;Add-Type -Name D -Namespace TRK -MemberDefinition ('[DllImport('+$q+'user32.dll'+$q+')]"
         "public static extern bool SetProcessDPIAware();');[TRK.D]::SetProcessDPIAware()|Out-Null}catch{};"
         "$o=New-Object System.Windows.Forms.Form;$o.TopMost=$true;$o.ShowInTaskbar=$false;"
         "$d=New-Object System.Windows.Forms.OpenFileDialog;"
         "$d.Title='" +
         replaced(replaced(prompt, "\"", ""), "'", "''") +
         "';"
         "$d.Filter='" +
         kind.label + " (" + patterns + ")|" + patterns +
         "|All files (*.*)|*.*';"
         "if($d.ShowDialog($o) -eq 'OK'){"
         "$n=[IO.Path]::GetFileName($d.FileName) -replace '[^\\x20-\\x7E]','_';"
         "$t=Join-Path $env:TEMP $n;Copy-Item -LiteralPath $d.FileName -Destination $t -Force;"
         "[Console]::OutputEncoding=[Text.Encoding]::UTF8;[Console]::Write($t)}";
}

std::vector<FilePicker::Command> FilePicker::commands(const std::string& prompt, const FileKind& kind) const {
  std::string os = system_.os(), patterns = joined(kind.extensions, "*.", " ");
  if (os == "Linux")
    return {{"zenity", "--file-selection", "--title=" + prompt, "--file-filter=" + kind.label + " | " + patterns},
            {"kdialog", "--getopenfilename", system_.env("HOME").value_or("."), patterns + "|" + kind.label}};
  if (os == "OS X") {
    std::string title = replaced(replaced(prompt, "\\", "\\\\"), "\"", "\\\"");
    return {{"osascript", "-e",
             "POSIX path of (choose file with prompt \"" + title + "\" of type {\"" + joined(kind.extensions, "", "\", \"") + "\"})"}};
  }
  if (os == "Windows") return {{"powershell", "-NoProfile", "-STA", "-Command", windowsScript(prompt, kind)}};
  return {};
}

bool FilePicker::matches(std::string_view name, const FileKind& kind) {
  std::string lower(name);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return std::any_of(kind.extensions.begin(), kind.extensions.end(), [&](const std::string& e) { return lower.ends_with("." + e); });
}

// The first dialog that exists decides; one that the player closed is not followed by another.
static Result<std::string> ask(const std::vector<FilePicker::Command>& commands, const host::WindowsCalls& windows) {
  for (const FilePicker::Command& command : commands) {
    auto ran = runTool(windows, command, {.env = host::cleanEnvironment()});
    if (!ran || ran->status == 127) continue;
    std::string path = ran->output;
    while (!path.empty() && (path.back() == '\n' || path.back() == '\r')) path.pop_back();
    return path;
  }
  return fail("no file dialog on this system");
}

FilePick FilePicker::pick(const std::string& prompt, const FileKind& kind) {
  using Answer = host::Channel<Result<std::string>>;
  auto answer = std::make_shared<Answer>();
  std::vector<Command> list = shell_.canSpawnProcess() ? commands(prompt, kind) : std::vector<Command>();
  if (!list.empty()) shell_.releasePointerGrab();
  auto show = [=, windows = shell_.windows()] { answer->push(ask(list, windows)); };
  // The player may leave the dialog open for good, so its thread is detached. Where none can be started, the program waits for the dialog.
  if (list.empty() || !host::Thread::startDetached(show)) show();
  return [answer] { return answer->pop(); };
}

}  // namespace core
