/*
 * Decodes Ogg Vorbis files into clips of 16-bit samples. Reader feeds the file's bytes to
 * vorbisfile, SOUND unpacks them piece by piece into one list, and the function that it returns
 * moves this list into a new AudioClip.
 */
#include "engine/audio/audio_clip.h"

#include <vorbis/vorbisfile.h>

#include "base/describe.h"
#include "engine/assets/asset_kind.h"

namespace engine {

using namespace base;

AudioClip::AudioClip(std::vector<int16_t> samples, int channels, int frequency)
    : samples_(std::move(samples)), channels_(channels), frequency_(frequency) {
    if (channels < 1 || channels > 2) throw std::invalid_argument("A sound has one channel or two");
    if (frequency < 1) throw std::invalid_argument("A sound needs a frequency");
}

float AudioClip::Length() const {
    // A frame has one sample for each channel: 88200 samples in 2 channels at 44100 Hz are 44100
    // frames, which last 1 second.
    const size_t frames = samples_.size() / size_t(channels_);
    return float(double(frames) / frequency_);
}

namespace {

// An Ogg Vorbis file in memory.
struct Reader {
    explicit Reader(std::string_view bytes) : left(bytes) {
        auto read = [](void* target, size_t size, size_t count, void* source) {
            auto& left = static_cast<Reader*>(source)->left;
            const size_t length = std::min(size * count, left.size());
            std::memcpy(target, left.data(), length);
            left.remove_prefix(length);
            return length;
        };
        // Without a function to seek, the file is read once from front to back. Vorbisfile keeps
        // the pointer to this reader, which therefore must not move.
        const int fault = ov_open_callbacks(this, &file, nullptr, 0, {read, nullptr, nullptr, nullptr});
        if (fault) throw std::runtime_error("it is no Ogg Vorbis file");
    }
    ~Reader() { ov_clear(&file); }

    std::string_view left;
    OggVorbis_File file;
};

// Limit for the samples of a clip: a small file can unpack to more than fits into memory.
constexpr size_t MOST_BYTES = 256 << 20;

const AssetKind SOUND(".ogg", [](std::string bytes, const std::string&) {
    Reader reader(bytes);
    // Copied, because the returned function needs the values when the reader is gone.
    const vorbis_info facts = *ov_info(&reader.file, -1);
    auto samples = std::make_shared<std::vector<int16_t>>();
    for (std::array<char, 16384> piece;;) {
        constexpr int LOW_BYTE_FIRST = 0, BYTES = 2, WITH_SIGN = 1;
        int section = 0;
        const long read = ov_read(&reader.file, piece.data(), piece.size(), LOW_BYTE_FIRST, BYTES, WITH_SIGN, &section);
        if (read == 0) break;
        // A section other than 0 is a further stream in the same file, whose channels and
        // frequency may differ from the facts read above.
        if (read < 0 || section != 0) throw std::runtime_error("the sound is damaged");
        const size_t start = samples->size();
        // Checked before the list grows. The limit allows about 25 minutes of stereo at 44100 Hz.
        if (start * BYTES + size_t(read) > MOST_BYTES) throw std::runtime_error("the sound is too long");
        samples->resize(start + size_t(read) / BYTES);
        std::memcpy(&(*samples)[start], piece.data(), size_t(read));
    }
    return DecodedAsset{[samples, facts](auto&) -> Living& {
        return Asset::Make<AudioClip>(std::move(*samples), facts.channels, int(facts.rate));
    }};
});

}  // namespace

DESCRIBE(AudioClip, "AudioClip") {
    type.base<Asset>();
    type.property("length", &AudioClip::Length);
    type.property("channels", &AudioClip::Channels).property("frequency", &AudioClip::Frequency);
}

}  // namespace engine
