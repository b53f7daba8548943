/*
 * Starts a host three times over the same save folder, with, without and again with an offscreen
 * display, and asks each what it offers. A host goes at the end of its round, which frees the
 * files for the next.
 */
#include "host/host.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace host {
namespace {

using Display = HostOptions::Display;

// Three starts in one process, as a restart does it.
TEST(Host, StartsWithWhatThereIs) {
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-host-XXXXXX").string();
  // Replaces the X's in the string itself, so `folder` holds the real name afterwards.
  mkdtemp(folder.data());
  for (Display display : {Display::Offscreen, Display::None, Display::Offscreen}) {
    HostOptions options;
    options.display = display;
    options.audio = display != Display::None;
    options.files.saveFolder = folder;
    auto host = Host::start(options);
    ASSERT_TRUE(host) << host.error();
    EXPECT_FALSE(Host::start(options));  // the first host still holds the files
    EXPECT_EQ((*host)->graphics() != nullptr, display != Display::None);
    EXPECT_EQ((*host)->audio() != nullptr, options.audio);
    EXPECT_TRUE((*host)->files().write("a", "b"));
    (*host)->events().pump();
    EXPECT_FALSE((*host)->platform().restartApp);
    EXPECT_FALSE((*host)->platform().sensor(Platform::Sensor::Gyroscope));
  }
  NativeFiles::removeTree(folder);
}

}  // namespace
}  // namespace host
