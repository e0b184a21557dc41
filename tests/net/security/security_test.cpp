/*
 * Checks the stream transforms behind Security::Create against published vectors, against exact
 * wire bytes and against each other. A transform is created by type, gets its key if it has one,
 * and then takes data through Update in pieces of whatever size. Its state runs on from piece to
 * piece, so a test that wants a fresh start creates a new one. The decompressor gets the most
 * attention, since it has to cope with cut, joined and malformed input. Digests and password
 * hashes follow at the end.
 */
#include "net/security/security.h"

#include <gtest/gtest.h>

#include <random>

#include "net/octets_stream.h"
#include "net/security/decompress.h"
#include "net/security/digest.h"

namespace Vortel::Common::Security {
namespace {

Octets Hex(std::string_view text) {
    Octets bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    return bytes;
}

Octets Ascii(std::string_view text) {
    return Octets::wrap(text, "UTF-8");
}

std::shared_ptr<Security> Keyed(Security::Type type, const Octets& key) {
    auto transform = Security::Create(type);
    transform->SetParameter(key);
    return transform;
}

// Takes the data by value because Update changes the octets it is given, as the tests below rely
// on when they compress in place.
std::string Through(Security& transform, Octets data) {
    return transform.Update(data).ToString();
}

// Bytes that compress a little: runs, repeats and noise.
Octets Sample(uint32_t seed, int size) {
    std::mt19937 random(seed);
    Octets data;
    while (data.size() < size) {
        int length = static_cast<int>(random() % 40);
        // Repeats start 1 to 9000 bytes back, so some reach further than 8192 bytes. The check for
        // more than 9000 bytes keeps the start from being negative. If a repeat is longer than its
        // distance, it reads bytes that it has just appended, which gives runs.
        bool repeat = random() % 2 && data.size() > 9000;
        int from = repeat ? data.size() - 1 - static_cast<int>(random() % 9000) : 0;
        for (int i = 0; i < length; ++i)
            data.push_back(repeat ? data.getByte(from + i) : static_cast<uint8_t>(random() % (random() % 2 ? 256 : 4)));
    }
    // The last stretch can overshoot the size by up to 38 bytes.
    return data.resize(size);
}

TEST(Security, UnknownTypesPassThrough) {
    EXPECT_EQ(Security::Create(7)->type, Security::Type::Null);
    EXPECT_EQ(Security::Create(-1)->type, Security::Type::Null);
    // The pass-through is one shared object, while other transforms carry state and are made anew
    // for each caller.
    EXPECT_EQ(Security::Create(0), Security::Create(0));
    EXPECT_NE(Security::Create(2), Security::Create(2));
    for (int type = 0; type < 7; ++type) EXPECT_EQ(static_cast<int>(Security::Create(type)->type), type);
}

TEST(Security, Rc4MatchesItsPublishedVectors) {
    auto through = [](std::string_view key, std::string_view text) {
        return Through(*Keyed(Security::Type::Arc4, Ascii(key)), Ascii(text));
    };
    EXPECT_EQ(through("Key", "Plaintext"), "bbf316e8d940af0ad3");
    EXPECT_EQ(through("Wiki", "pedia"), "1021bf0420");
    EXPECT_EQ(through("Secret", "Attack at dawn"), "4543cb48deea40ac797757fb1333");

    // The key stream goes on across calls: "ped" and "ia" give the same bytes as "pedia" in one
    // piece, and the empty piece between them uses up none of it.
    auto pieces = Keyed(Security::Type::Arc4, Ascii("Wiki"));
    EXPECT_EQ(Through(*pieces, Ascii("ped")), "1021bf");
    EXPECT_EQ(Through(*pieces, Octets()), "");
    EXPECT_EQ(Through(*pieces, Ascii("ia")), "0420");
}

TEST(Security, CompressesToTheCodesOfThePeer) {
    struct Case {
        Octets plain;
        std::string wire;
    };
    // A byte below 0x80 is written as it is, in 8 bits, and a higher one as the bits 10 and its
    // low 7 bits. A copy is a distance and a length, and the distance 0 (1111 000000) ends a
    // block, which is then padded to whole bytes. So the second "abc" becomes 1111 000011 for 3
    // back and 0 for length 3. With the end code and three bits of padding that is f0de00.
    for (auto& [plain, wire] : std::vector<Case>{
             {Octets(), ""},
             {Ascii("abc"), "616263f000"},
             {Ascii("abcabc"), "616263f0de00"},
             {Hex("ff80"), "bfc03c00"},
             // These bytes fill the window, so an empty block follows.
             {Octets(std::vector<uint8_t>(8192, 0)), "00f07ffbfffc00f000"},
         })
        EXPECT_EQ(Through(*Security::Create(Security::Type::CompressArc4), plain), wire);
}

TEST(Security, DecompressesPiecesOfAnySize) {
    for (bool keyed : {false, true}) {
        auto compress = Security::Create(Security::Type::CompressArc4);
        auto decompress = Security::Create(Security::Type::DecompressArc4);
        if (keyed) compress->SetParameter(Ascii("0123456789abcdef"));
        if (keyed) decompress->SetParameter(Ascii("0123456789abcdef"));

        Octets plain, wire, got;
        // Sizes next to 8192 meet the edge of the window from both sides, and 0 must not upset the
        // state of either end.
        for (int size : {1, 2, 3, 100, 8191, 8192, 8193, 0, 50000, 40, 131072}) {
            Octets frame = Sample(size, size);
            // The plain bytes are kept first, because Update turns the frame into its compressed
            // form.
            plain.insert(plain.size(), frame);
            wire.insert(wire.size(), compress->Update(frame));
        }
        std::mt19937 random(1);
        for (int at = 0; at < wire.size();) {
            // Two pieces in three have 1 to 5 bytes, which cuts through codes; the others have up
            // to 19999 and can span several frames.
            int size = std::min<int>(wire.size() - at, random() % 3 ? 1 + random() % 5 : random() % 20000);
            Octets piece(wire, at, size);
            got.insert(got.size(), decompress->Update(piece));
            at += size;
        }
        EXPECT_TRUE(got.Equals(plain));
    }
}

TEST(Security, DecompressorGivesOutWhatHasFullyArrived) {
    auto whole = Security::Create(Security::Type::DecompressArc4);
    EXPECT_EQ(Through(*whole, Hex("616263f000")), "616263");
    // An empty block and then a byte that is held back: a byte comes out once another one has
    // arrived behind it, as the bytewise part below shows for each step.
    EXPECT_EQ(Through(*whole, Hex("f00061")), "");
    EXPECT_EQ(Through(*whole, Hex("62")), "61");

    auto bytewise = Security::Create(Security::Type::DecompressArc4);
    std::string given;
    for (std::string_view byte : {"61", "62", "63", "f0", "00"}) given += Through(*bytewise, Hex(byte)) + ",";
    EXPECT_EQ(given, ",61,62,63,,");
}

TEST(Security, AFollowingDecompressorPassesOverTheEndOfTheLastBlock) {
    // The end code has 10 bits, so it begins in the fourth byte and ends in the fifth. After four
    // bytes the text is already out, but one byte of the block is still to come.
    for (int arrived : {4, 5}) {  // of 5 bytes, the last 2 of which end the block
        auto first = Security::Create(Security::Type::DecompressArc4);
        auto second = Keyed(Security::Type::DecompressArc4, Ascii("key"));
        Octets wire = Hex("616263f000");
        EXPECT_EQ(Through(*first, Octets(wire, 0, arrived)), "616263");
        // The second one must drop that leftover byte without decrypting it. The first had no key,
        // and the peer's key stream begins with the next block, so spending a byte of it here
        // would garble what follows.
        second->Follow(*first);
        Octets next = Ascii("next");
        Keyed(Security::Type::CompressArc4, Ascii("key"))->Update(next);
        EXPECT_EQ(Through(*second, Octets(wire, arrived, 5 - arrived)), "");
        EXPECT_EQ(Through(*second, next), Ascii("next").ToString());
    }
}

TEST(Security, DecompressorRefusesWhatNoCompressorMakes) {
    Octets endless(std::vector<uint8_t>(9000, 'a'));
    Octets bomb;
    // Each of these 7-byte blocks expands to 8192 bytes and is valid alone. Together, 35,000 bytes
    // would become 40,960,000, so the limit that stops them is on the output of one call.
    for (int i = 0; i < 5000; ++i) bomb.insert(bomb.size(), Hex("00f07ffbfffc00"));
    for (const Octets& broken : {
             Hex("61f1000000"),          // copies from 4 bytes back, but only 1 byte precedes
             Hex("61f07fffffff"),        // a length code that begins with more than 11 ones
             Hex("6161f07ffbfffc0000"),  // 2 bytes and a copy of 8191: a block holds only 8192
             endless,
             bomb,
         }) {
        Octets data = broken;
        EXPECT_THROW(Security::Create(Security::Type::DecompressArc4)->Update(data), MarshalException);
    }
}

TEST(Security, Digests) {
    EXPECT_EQ(MD5Hash::Digest("").ToString(), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(MD5Hash::Digest("abc").ToString(), "900150983cd24fb0d6963f7d28e17f72");

    auto digest = [](Security& hash, std::string_view text) {
        Octets data = Ascii(text), result;
        hash.Update(data);
        return hash.Final(result).ToString();
    };
    auto md5 = Security::Create(Security::Type::Md5);
    EXPECT_EQ(digest(*md5, "abc"), "900150983cd24fb0d6963f7d28e17f72");
    // The same object hashes again, so Final has to leave it as if new.
    EXPECT_EQ(digest(*md5, ""), "d41d8cd98f00b204e9800998ecf8427e");

    // RFC 2202
    EXPECT_EQ(digest(*Keyed(Security::Type::HmacMd5, Ascii("Jefe")), "what do ya want for nothing?"),
              "750c783e6ab0b503eaa86e310a5db738");
    // A key longer than MD5's block of 64 bytes is hashed first and its digest serves as the key.
    EXPECT_EQ(digest(*Keyed(Security::Type::HmacMd5, Octets(std::vector<uint8_t>(80, 0xAA))),
                     "Test Using Larger Than Block-Size Key - Hash Key First"),
              "6b1ab7fe4bd7bf8f0b62e6ce61b9d0cd");
}

TEST(PasswordHash, AcceptsItsOwnHashes) {
    std::string hash = PasswordHash::CreateHash("secret");
    EXPECT_EQ(hash.size(), 102u);
    // Two hashes of one password differ because each has its own salt.
    EXPECT_NE(hash, PasswordHash::CreateHash("secret"));
    EXPECT_TRUE(PasswordHash::ValidatePassword("secret", hash));
    EXPECT_FALSE(PasswordHash::ValidatePassword("Secret", hash));
    // RFC 6070
    EXPECT_TRUE(PasswordHash::ValidatePassword("password", "2:73616c74:ea6c014dc72d6f8ccd1ed92ace1d41f0d8de8957"));
    for (std::string_view malformed : {"", "1000:aa", "x:aa:bb", "1000:aa:zz", "0:aa:bb", "1000:aa:"})
        EXPECT_THROW(PasswordHash::ValidatePassword("secret", malformed), std::invalid_argument);
}

}  // namespace
}  // namespace Vortel::Common::Security
