#include <gtest/gtest.h>

#include <random>

#include "base/codec/bytes.hpp"
#include "base/codec/digest.hpp"
#include "base/codec/gzip.hpp"
#include "base/codec/percent.hpp"

namespace {

std::string noise(size_t size) {
    std::mt19937 random(static_cast<unsigned>(size));
    std::string bytes(size, '\0');
    for (char& c : bytes) c = static_cast<char>(random());
    return bytes;
}

}  // namespace

TEST(Digest, knownOnes) {
    EXPECT_EQ(Digest::md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Digest::md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Digest::sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Bytes, base64AndHex) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},      {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xff\xfe\xfd", "//79"},
        {"{}", "e30="}};
    for (auto& [bytes, text] : cases) {
        EXPECT_EQ(Bytes::toBase64(bytes), text);
        EXPECT_EQ(Bytes::fromBase64(text), bytes);
    }
    EXPECT_EQ(Bytes::fromBase64(" Zm\n9v "), "foo");
    for (const char* broken : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z-_v", "Zm9v="})
        EXPECT_EQ(Bytes::fromBase64(broken), std::nullopt) << broken;
    for (size_t size = 0; size < 70; ++size) {
        EXPECT_EQ(Bytes::fromBase64(Bytes::toBase64(noise(size))), noise(size));
        EXPECT_EQ(Bytes::fromHex(Bytes::toHex(noise(size))), noise(size));
    }
    EXPECT_EQ(Bytes::fromHex("aB0"), std::nullopt);
    EXPECT_EQ(Bytes::fromHex("0g"), std::nullopt);
}

TEST(Percent, addressesAndForms) {
    EXPECT_EQ(Percent::encode("a b+c&é~/"), "a%20b%2Bc%26%C3%A9~%2F");
    EXPECT_EQ(Percent::encodeForm("a b+c"), "a+b%2Bc");
    EXPECT_EQ(Percent::decodeForm("a+b%2Bc"), "a b+c");
    EXPECT_EQ(Percent::decode("%c3%A9+%%4%zz%"), "é+%%4%zz%");
    EXPECT_EQ(Percent::decodeForm(Percent::encodeForm(noise(500))), noise(500));
}

TEST(Gzip, thereAndBack) {
    for (const std::string& bytes : {std::string(), std::string("x"), std::string(1'000'000, 'a'), noise(100'000)}) {
        EXPECT_EQ(Gzip::unpack(Gzip::pack(bytes)), bytes);
        EXPECT_EQ(Gzip::unpack(Gzip::packZlib(bytes)), bytes);
    }
    EXPECT_EQ(Gzip::pack("x").substr(0, 2), "\x1f\x8b");
}

TEST(Gzip, refusesDamageAndBombs) {
    std::string packed = Gzip::pack(std::string(1'000'000, 'a'));
    EXPECT_TRUE(Gzip::unpack(packed, 1'000'000));
    EXPECT_FALSE(Gzip::unpack(packed, 999'999));
    EXPECT_FALSE(Gzip::unpack(packed.substr(0, packed.size() - 1)));
    EXPECT_FALSE(Gzip::unpack(packed + "x"));
    EXPECT_FALSE(Gzip::unpack(""));
    packed[packed.size() / 2] ^= 1;
    EXPECT_FALSE(Gzip::unpack(packed));
}
