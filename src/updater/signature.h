// Signed files: a line with an Ed25519 signature, then the content that it vouches for. Keys and
// signatures are written in base64.
#pragma once

#include <string>
#include <string_view>

namespace zintra {

// The content. Raises BadFileContent unless it was signed with the other half of the key.
std::string OpenSigned(std::string_view file, std::string_view publicKey);

// For whoever publishes: the program itself signs nothing.
struct SigningKeys {
    std::string Secret;
    std::string Public;
};
SigningKeys MakeSigningKeys();
std::string Sign(std::string_view content, std::string_view secretKey);

}  // namespace zintra
