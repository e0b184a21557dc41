/*
 * Times how a sample message is compressed and enciphered, and how it is restored, against zlib
 * alone on the same bytes. Sample makes the message and Keyed a Security transform with a fixed
 * key. Update changes its argument in place, so the timed closures work on a fresh copy, whose
 * cost counts for our side. The zlib side has no cipher, so the limits cover compression and
 * cipher together.
 */
#include <zlib.h>

#include <random>

#include "bench/ratio.h"
#include "net/octets_stream.h"
#include "net/security/security.h"

namespace {

using Vortel::Common::Octets;
using Vortel::Common::OctetsStream;
using Vortel::Common::Security::Security;

// Makes data like a server's message about 2,500 lands of the map: small numbers in wide fields, names, random values.
Octets Sample() {
    // The fixed seed gives the same numbers in each run, so results can be compared between runs.
    std::mt19937 random(1);
    OctetsStream stream;
    for (int land = 0; land < 2500; ++land) {
        stream.marshal(true).compact_uint32(40113).marshal(100000 + land * 3).marshal(int32_t(random() % 8));
        stream.marshal(int64_t{1'000'000'000'000} + int64_t(random() % 5000))
            .marshal("player" + std::to_string(random() % 300));
        stream.marshal(random() % 2 == 0)
            .marshal(0)
            .marshal(1'600'000'000 + int32_t(random() % 100000))
            .marshal(0.5 * (random() % 9));
    }
    return stream;
}

std::shared_ptr<Security> Keyed(Security::Type type) {
    auto transform = Security::Create(type);
    transform->SetParameter(Octets::wrap("0123456789abcdef", "UTF-8"));
    return transform;
}

bench::Ratio compress("compress and encipher, to zlib level 1", 0.6, [] {
    auto data = std::make_shared<Octets>(Sample());
    // One transform serves all rounds. Its cipher goes on from where the last round ended, which
    // does no harm here because nothing deciphers the frames.
    auto ours = Keyed(Security::Type::CompressArc4);
    return bench::Measurement{[=] {
                                  Octets frame = *data;
                                  ours->Update(frame);
                                  bench::Keep(frame.size());
                              },
                              [=] {
                                  // Going in, size is the room in the buffer, and compress2
                                  // replaces it with the length of the result. It therefore has to
                                  // be set anew in each round.
                                  uLongf size = compressBound(data->size());
                                  std::vector<uint8_t> packed(size);
                                  compress2(packed.data(), &size, data->data(), data->size(), 1);
                                  bench::Keep(size);
                              }};
});

bench::Ratio decompress("decipher and decompress, to zlib", 1.0, [] {
    auto data = std::make_shared<Octets>(Sample());
    // A cipher's state changes with each byte, so each round needs a new cipher with the same key.
    auto wire = std::make_shared<Octets>(*data);
    Keyed(Security::Type::CompressArc4)->Update(*wire);
    uLongf size = compressBound(data->size());
    auto packed = std::make_shared<std::vector<uint8_t>>(size);
    compress2(packed->data(), &size, data->data(), data->size(), 1);
    // Cuts the buffer from its worst-case size to the bytes in use, because uncompress is given
    // packed->size() as the length of its input.
    packed->resize(size);
    return bench::Measurement{[=] {
                                  Octets frame = *wire;
                                  // Making the transform and setting its key is part of the timed
                                  // work.
                                  Keyed(Security::Type::DecompressArc4)->Update(frame);
                                  if (frame.size() != data->size()) abort();
                              },
                              [=] {
                                  uLongf size = data->size();
                                  std::vector<uint8_t> plain(size);
                                  // Any result but 0, which is Z_OK, ends the program, so a failed
                                  // round can't pass as a fast one.
                                  if (uncompress(plain.data(), &size, packed->data(), packed->size())) abort();
                                  bench::Keep(size);
                              }};
});

}  // namespace
