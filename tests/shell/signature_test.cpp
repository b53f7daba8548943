#include "shell/signature.hpp"

#include <gtest/gtest.h>

#include <string>

namespace shell {

// From RFC 8032.
static const std::string KEY = "d75a980182b10ab7d54bfed3c964073a0ee172f3daa62325af021a68f707511a";
static const std::string SIGNATURE =
    "e5564300c360ac729086e2cc806e828a84877f1eb8e5d974d873e065224901555fb8821590a33bacc61e39701cf9b46bd25bf5f0595bbe24655141438e7a100b";

TEST(Signature, HoldsForItsMessageAndKeyOnly) {
  EXPECT_TRUE(signedBy(KEY, "", SIGNATURE));
  EXPECT_TRUE(signedBy("3D4017C3E843895A92B70AA74D1B7EBC9C982CCF2EC4968CC0CD55F12AF4660C", "\x72",
                       "92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                       "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00"));
  EXPECT_FALSE(signedBy(KEY, "a", SIGNATURE));
  for (size_t at : {0, 70}) {
    std::string changed = SIGNATURE;
    changed[at] = changed[at] == '0' ? '1' : '0';
    EXPECT_FALSE(signedBy(KEY, "", changed)) << at;
  }
}

TEST(Signature, RefusesSecondNamesAndWhatIsMalformed) {
  // The same signature with a larger, equivalent scalar.
  EXPECT_FALSE(signedBy(KEY, "", SIGNATURE.substr(0, 64) + "4c8c7872aa064e049dbb3013fbf29380d25bf5f0595bbe24655141438e7a101b"));
  // A key of order four, with which any stranger can sign some messages: in its only valid encoding, and in two invalid ones.
  const std::string neutral = "01" + std::string(126, '0'), rest(60, 'f');
  EXPECT_TRUE(signedBy(std::string(64, '0'), "g", neutral));
  EXPECT_FALSE(signedBy("ed" + rest + "7f", "a", neutral));
  EXPECT_FALSE(signedBy("ed" + rest + "ff", "d", neutral));
  for (const std::string& key : {KEY.substr(1), KEY + "0", " " + KEY.substr(1), std::string()}) EXPECT_FALSE(signedBy(key, "", SIGNATURE));
  EXPECT_FALSE(signedBy(KEY, "", SIGNATURE + "0"));
}

}  // namespace shell
