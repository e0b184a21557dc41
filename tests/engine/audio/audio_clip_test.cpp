/*
 * Checks that a clip is refused for the length it unpacks to, even when its file is small. Silence
 * encodes a few blocks with libvorbisenc and then repeats the last packet under new numbers, which
 * makes long files cheap. The test writes the files into the asset folder, loads them by name and
 * looks for the message in the log.
 */
#include "engine/audio/audio_clip.h"

#include <vorbis/vorbisenc.h>

#include "tests/engine/assets/asset_folder.h"

namespace engine {
namespace {

// An Ogg Vorbis file that is much smaller than its samples, since silence takes next to no space.
std::string Silence(int packets) {
    vorbis_info info;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, 2, 44100, 0);
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    std::string file;
    ogg_page page;
    auto flush = [&] {
        while (ogg_stream_flush(&stream, &page)) {
            file.append(reinterpret_cast<char*>(page.header), size_t(page.header_len));
            file.append(reinterpret_cast<char*>(page.body), size_t(page.body_len));
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
    for (auto& header : headers) ogg_stream_packetin(&stream, &header);
    flush();

    for (int i = 0; i < 16; ++i) {
        float** samples = vorbis_analysis_buffer(&state, 1024);
        for (int channel : {0, 1}) std::fill_n(samples[channel], 1024, 0.0f);
        vorbis_analysis_wrote(&state, 1024);
    }
    ogg_packet packet{};
    for (int i = 0; i < 8 && vorbis_analysis_blockout(&state, &block) == 1; ++i) {
        vorbis_analysis(&block, nullptr);
        vorbis_bitrate_addblock(&block);
        // The empty loop leaves the last packet in `packet`. Its bytes belong to the encoder, so
        // the encoder is cleared only after the last ogg_stream_packetin, which copies them.
        while (vorbis_bitrate_flushpacket(&state, &packet)) {
        }
    }
    for (int i = 0; i < packets; ++i) {
        packet.packetno = 3 + i;
        // The position counts samples: 100 packets end at 99 * 1024 = 101376, about 2.3 seconds,
        // and 70000 packets at about 27 minutes.
        packet.granulepos = int64_t(i) * 1024;
        packet.e_o_s = i == packets - 1;
        ogg_stream_packetin(&stream, &packet);
        // An Ogg page holds at most 255 segments, so pages are closed before that.
        if (i % 200 == 0) flush();
    }
    flush();
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

class AudioClipTest : public AssetTest {};

TEST_F(AudioClipTest, ASmallFileThatUnpacksToVeryMuchIsRefused) {
    const std::string tooLong = Silence(70'000);
    EXPECT_LT(tooLong.size(), 400'000u);
    Write("short.ogg", Silence(100));
    Write("long.ogg", tooLong);
    ASSERT_TRUE(Load<AudioClip>("short"));
    EXPECT_GT(Load<AudioClip>("short")->Length(), 2);
    EXPECT_FALSE(Load<AudioClip>("long"));
    EXPECT_EQ(log.Count("the sound is too long"), 1);
}

}  // namespace
}  // namespace engine
