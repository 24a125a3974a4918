#include "updater/signature.h"

#include <sodium.h>

#include <array>

#include "platform/error.h"

namespace zintra {
namespace {

template <std::size_t Size>
using Bytes = std::array<unsigned char, Size>;

template <std::size_t Size>
Bytes<Size> Decoded(std::string_view text, const std::string& problem) {
    Bytes<Size> bytes{};
    std::size_t length = 0;
    const char* end = nullptr;
    const int failed = sodium_base642bin(bytes.data(), Size, text.data(), text.size(), nullptr,
                                         &length, &end, sodium_base64_VARIANT_ORIGINAL);
    if (failed != 0 || length != Size || end != text.data() + text.size()) {
        throw RuntimeError(ErrorNumber::BadFileContent, problem);
    }
    return bytes;
}

template <std::size_t Size>
std::string Encoded(const Bytes<Size>& bytes) {
    std::string text(sodium_base64_ENCODED_LEN(Size, sodium_base64_VARIANT_ORIGINAL), '\0');
    sodium_bin2base64(text.data(), text.size(), bytes.data(), Size, sodium_base64_VARIANT_ORIGINAL);
    text.pop_back();  // the end of a C string
    return text;
}

const unsigned char* BytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

void StartLibrary() {
    if (sodium_init() < 0) {
        throw RuntimeError(ErrorNumber::DeviceIo, "Signatures can't be checked on this computer.");
    }
}

}  // namespace

std::string OpenSigned(std::string_view file, std::string_view publicKey) {
    StartLibrary();
    const std::string notSigned =
        "What the update server sent isn't signed with the key that is set. It was dropped.";
    const auto key = Decoded<crypto_sign_PUBLICKEYBYTES>(
        publicKey, "The key of the update server is no key. Please check it in Update Setup.");
    const std::size_t end = file.find('\n');
    if (end == file.npos) throw RuntimeError(ErrorNumber::BadFileContent, notSigned);
    const auto signature = Decoded<crypto_sign_BYTES>(file.substr(0, end), notSigned);
    const std::string_view content = file.substr(end + 1);
    if (crypto_sign_verify_detached(signature.data(), BytesOf(content), content.size(),
                                    key.data()) != 0) {
        throw RuntimeError(ErrorNumber::BadFileContent, notSigned);
    }
    return std::string(content);
}

SigningKeys MakeSigningKeys() {
    StartLibrary();
    Bytes<crypto_sign_PUBLICKEYBYTES> publicKey{};
    Bytes<crypto_sign_SECRETKEYBYTES> secretKey{};
    crypto_sign_keypair(publicKey.data(), secretKey.data());
    return {Encoded(secretKey), Encoded(publicKey)};
}

std::string Sign(std::string_view content, std::string_view secretKey) {
    StartLibrary();
    const auto key = Decoded<crypto_sign_SECRETKEYBYTES>(secretKey, "This is no secret key.");
    Bytes<crypto_sign_BYTES> signature{};
    crypto_sign_detached(signature.data(), nullptr, BytesOf(content), content.size(), key.data());
    return Encoded(signature) + '\n' + std::string(content);
}

}  // namespace zintra
