/*
 * Synthesizes mono sounds and music from sines and noise and stores them as Ogg Vorbis. Silence
 * fixes the length of a buffer of floats, then the instruments add their waves to it through Mix,
 * so sounds may overlap and whatever runs past the end is cut. Play arranges harp and flute into a
 * tune, while Wind computes its samples directly. WriteSounds builds one buffer after another and
 * passes it to Write, which clamps the samples and encodes them.
 */
#include "sounds.h"

#include <vorbis/vorbisenc.h>

#include <fstream>

#include "base/random.h"

namespace art {
namespace {

constexpr int FREQUENCY = 22050;
constexpr float TURN = 6.2831853f;
using Sound = std::vector<float>;

Sound Silence(float seconds) {
    // The samples start at zero, which Mix relies on because it adds to them. Four seconds are
    // 88200 samples.
    return Sound(size_t(seconds * FREQUENCY));
}

// The wave is given the time since its own start, not since the start of the buffer. `start` must
// not be negative, as it becomes an unsigned index.
void Mix(Sound& sound, float start, float seconds, const std::function<float(float)>& wave) {
    const size_t first = size_t(start * FREQUENCY);
    for (size_t i = 0; i < size_t(seconds * FREQUENCY) && first + i < sound.size(); ++i)
        sound[first + i] += wave(float(i) / FREQUENCY);
}

void Horn(Sound& sound, float start, float seconds, float pitch) {
    Mix(sound, start, seconds, [=](float t) {
        // Rises for 0.08 s and falls to zero over the last 0.15 s, so that neither end clicks.
        // With 0.45 s, the fall begins at 0.3 s.
        const float swell = std::min({t / 0.08f, (seconds - t) / 0.15f, 1.0f});
        // The vibrato is part of the phase. Multiplying this phase by the harmonic's number keeps
        // the harmonics in tune while it swings.
        const float wobble = TURN * pitch * t + 0.15f * std::sin(TURN * 5 * t);
        float wave = 0;
        for (int harmonic = 1; harmonic <= 7; ++harmonic)
            wave += std::sin(wobble * float(harmonic)) / float(harmonic) * (harmonic % 2 ? 1.0f : 0.7f);
        return 0.28f * swell * wave;
    });
}

void Drum(Sound& sound, float start, float pitch, float volume) {
    // The seed is the start in milliseconds, so each run of the program gives a drum the same
    // noise.
    base::Random random(uint64_t(start * 1000));
    // `last` lives in the lambda between calls and smooths the noise, so the wave depends on Mix
    // calling it once for each sample, in order.
    Mix(sound, start, 0.4f, [&, last = 0.0f](float t) mutable {
        last = 0.85f * last + 0.15f * random.Float(-1, 1);
        // The inner exponential bends the pitch: the frequency starts at a fifth of `pitch` and
        // climbs to it, from 14 to 70 Hz for a pitch of 70. The noise dies faster than the tone
        // and forms the stroke.
        return volume * (std::exp(-t * 14) * std::sin(TURN * pitch * (t + 0.02f * std::exp(-t * 40))) +
                         0.8f * std::exp(-t * 45) * last);
    });
}

// Higher harmonics die sooner: the first falls at a rate of 3.8 per second, the fifth at 10.2. A
// pluck rings for 1.6 s whatever the tempo, so plucks blend into each other.
void Harp(Sound& sound, float start, float pitch, float volume) {
    Mix(sound, start, 1.6f, [=](float t) {
        float wave = 0;
        for (int harmonic = 1; harmonic <= 5; ++harmonic)
            wave += std::exp(-t * (2.2f + 1.6f * float(harmonic))) * std::sin(TURN * pitch * float(harmonic) * t) /
                    float(harmonic);
        return volume * std::min(t / 0.004f, 1.0f) * wave;
    });
}

void Flute(Sound& sound, float start, float seconds, float pitch) {
    Mix(sound, start, seconds, [=](float t) {
        const float swell = std::min({t / 0.12f, (seconds - t) / 0.2f, 1.0f});
        // The vibrato deepens during the first second, so short notes stay almost straight.
        const float tone = TURN * pitch * t + 0.12f * std::min(t, 1.0f) * std::sin(TURN * 5.2f * t);
        return 0.2f * swell * (std::sin(tone) + 0.22f * std::sin(2 * tone) + 0.06f * std::sin(3 * tone));
    });
}

// The frequency of the note that lies `semitones` above the D below middle C.
float Note(int semitones) {
    // Twelve semitones double the frequency: 0 gives 146.83 Hz and 12 gives 293.66 Hz.
    return 146.83f * std::exp2(float(semitones) / 12);
}

// A piece of music: a chord for each bar of four beats, and notes with their lengths in beats.
struct Tune {
    float beat;  // in seconds
    std::vector<std::array<int, 3>> chords;
    std::vector<std::pair<int, float>> melody;
};
// Compared exactly, never played: it only moves the time forward. It must stay outside the range
// of real notes.
constexpr int REST = -100;

Sound Play(const Tune& tune) {
    // The extra 1.2 s let the last notes fade. Eight bars with beats of 0.6 s take 19.2 + 1.2 =
    // 20.4 s. The chords alone set the length, so a longer melody would be cut.
    Sound sound = Silence(tune.beat * 4 * float(tune.chords.size()) + 1.2f);
    for (size_t bar = 0; bar < tune.chords.size(); ++bar) {
        const auto& [low, middle, high] = tune.chords[bar];
        // Eight plucks, half a beat apart: the chord 0, 3, 7 becomes 0, 3, 7, 12, 7, 3, 7, 3. The
        // first is louder and marks the bar.
        const int steps[] = {low, middle, high, low + 12, high, middle, high, middle};
        for (size_t i = 0; i < 8; ++i)
            Harp(sound, (float(bar) * 4 + float(i) / 2) * tune.beat, Note(steps[i]), i ? 0.16f : 0.26f);
    }
    float beat = 0;
    for (auto [note, beats] : tune.melody) {
        // The flute plays an octave above the written note, and 5% longer than its beats so that
        // it runs into the next.
        if (note != REST) Flute(sound, beat * tune.beat, beats * tune.beat * 1.05f, Note(note + 12));
        beat += beats;
    }
    return sound;
}

// A sound that loops: its beginning is cross-faded with what would follow its end.
Sound Wind(float seconds) {
    Sound wind = Silence(seconds);
    base::Random random(11);
    float slow = 0, air = 0;
    constexpr float FADE = 1;
    // One second more than is returned; it supplies what would follow the end.
    Sound longer = Silence(seconds + FADE);
    for (size_t i = 0; i < longer.size(); ++i) {
        const float t = float(i) / FREQUENCY;
        slow += 0.02f * (random.Float(-1, 1) - slow);
        // A second filter whose strength swings between 0.01 and 0.05. This sine and the next
        // repeat after `seconds`, so the extra second swells just as the first one does and the
        // two can be blended.
        air += (0.03f + 0.02f * std::sin(TURN * t / seconds)) * (slow * 6 - air);
        longer[i] = air * (0.2f + 0.08f * std::sin(TURN * 2 * t / seconds));
    }
    for (size_t i = 0; i < wind.size(); ++i) {
        const float mix = std::min(float(i) / (FADE * FREQUENCY), 1.0f);
        wind[i] = longer[i] * mix;
        // At i = 0 the sample is wholly the one that follows the last sample of the loop, so the
        // jump back isn't heard. After half a second both parts count equally.
        if (mix < 1) wind[i] += longer[i + wind.size()] * (1 - mix);
    }
    return wind;
}

void Clang(Sound& sound) {
    for (auto [pitch, fall] : {std::pair{820.0f, 7.0f}, {1370, 9}, {2210, 11}, {3130, 14}, {4480, 19}})
        Mix(sound, 0, 0.7f,
            [pitch = pitch, fall = fall](float t) { return 0.16f * std::exp(-t * fall) * std::sin(TURN * pitch * t); });
    base::Random random(7);
    Mix(sound, 0, 0.05f, [&](float t) { return 0.4f * std::exp(-t * 90) * random.Float(-1, 1); });
}

void Write(const std::string& path, const Sound& sound) {
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, 1, FREQUENCY, 0.3f)) throw std::runtime_error("Sounds can't be packed");
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    std::ofstream file(path, std::ios::binary);
    auto writePage = [&](const ogg_page& page) {
        file.write(reinterpret_cast<const char*>(page.header), page.header_len);
        file.write(reinterpret_cast<const char*>(page.body), page.body_len);
    };
    ogg_page page;
    ogg_packet packets[3];
    vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
    // The three headers come first, and the flush ends their page, since Vorbis wants the audio to
    // begin on a fresh one.
    for (auto& packet : packets) ogg_stream_packetin(&stream, &packet);
    while (ogg_stream_flush(&stream, &page)) writePage(page);

    // Moves all finished blocks through the encoder into the file. It has to run after each
    // portion, and pages are written here only once they are full.
    auto drain = [&] {
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&state, &packet);) {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page)) writePage(page);
            }
        }
    };
    for (size_t i = 0; i < sound.size(); i += 1024) {
        const size_t count = std::min<size_t>(1024, sound.size() - i);
        float* target = vorbis_analysis_buffer(&state, int(count))[0];
        for (size_t j = 0; j < count; ++j) target[j] = std::clamp(sound[i + j], -1.0f, 1.0f);
        vorbis_analysis_wrote(&state, int(count));
        drain();
    }
    // A length of zero tells the encoder that the sound is over, so that it releases the remaining
    // blocks and marks the last packet.
    vorbis_analysis_wrote(&state, 0);
    drain();
    while (ogg_stream_flush(&stream, &page)) writePage(page);

    // The info goes last because the encoder's state refers to it.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    // Also catches a file that couldn't be opened, as the stream stays in its failed state.
    if (!file.flush()) throw std::runtime_error("Can't write " + path);
}

}  // namespace

void WriteSounds(const std::string& folder) {
    Sound horn = Silence(1.7f);
    Horn(horn, 0, 0.45f, 196);
    Horn(horn, 0.5f, 1.1f, 294);
    Write(folder + "/horn.ogg", horn);

    Sound clang = Silence(0.7f);
    Clang(clang);
    Write(folder + "/sword.ogg", clang);

    Sound click = Silence(0.08f);
    Mix(click, 0, 0.08f, [](float t) { return 0.5f * std::exp(-t * 90) * std::sin(TURN * 660 * t); });
    // The stream creates no folders, so `interface` must exist already.
    Write(folder + "/interface/click.ogg", click);

    Sound march = Silence(4);
    for (int beat = 0; beat < 8; ++beat) {
        // Eight beats of half a second fill the four seconds. Odd beats get a lighter stroke after
        // them, and beats 3 and 7 one more; the last begins at 3.875 s and is cut at the end.
        Drum(march, float(beat) * 0.5f, 70, 0.8f);
        if (beat % 2) Drum(march, float(beat) * 0.5f + 0.25f, 140, 0.35f);
        if (beat % 4 == 3) Drum(march, float(beat) * 0.5f + 0.375f, 140, 0.3f);
    }
    const float tune[] = {147, 147, 175, 196, 220, 196, 175, 147};
    for (int note = 0; note < 8; ++note) Horn(march, float(note) * 0.5f, 0.46f, tune[note]);
    // Horn and drums add up, so the sum is lowered before Write clips what lies beyond 1.
    for (float& value : march) value *= 0.6f;
    Write(folder + "/march.ogg", march);

    // Semitones for Note: 0, 3, 7 are D, F and A. Each chord needs exactly three, as Tune holds
    // arrays of that size.
    const std::array D_MINOR{0, 3, 7}, C_MAJOR{-2, 2, 5}, B_FLAT{-4, 0, 3}, F_MAJOR{3, 7, 10}, A_MINOR{-5, -2, 2};
    Write(folder + "/valley.ogg",
          Play({0.6f,
                {D_MINOR, C_MAJOR, D_MINOR, F_MAJOR, B_FLAT, C_MAJOR, A_MINOR, D_MINOR},
                {{7, 2}, {5, 1}, {3, 1}, {2, 3}, {REST, 1}, {3, 1}, {5, 1}, {7, 1},  {10, 1}, {7, 3},   {REST, 1},
                 {8, 2}, {7, 1}, {3, 1}, {5, 2}, {2, 2},    {3, 1}, {2, 1}, {-2, 2}, {0, 3},  {REST, 1}}}));
    Write(folder + "/evening.ogg",
          Play({0.75f,
                {F_MAJOR, C_MAJOR, D_MINOR, B_FLAT, F_MAJOR, D_MINOR},
                {{10, 3}, {7, 1}, {5, 2}, {2, 2}, {3, 1}, {5, 1}, {7, 2}, {3, 3}, {REST, 1}, {7, 2}, {5, 2}, {0, 4}}}));
    Write(folder + "/wind.ogg", Wind(8));
}

}  // namespace art
