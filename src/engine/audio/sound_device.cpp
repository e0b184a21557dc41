// Sound devices over OpenAL.
#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

#include "base/log.h"
#include "engine/audio/sound_list.h"

namespace engine {

using namespace base;

namespace {

// Keeps OpenAL sources in step with the list of heard sounds, matched by number: Play releases
// those that left the list, adjusts those that go on and begins the new ones. Sources and buffers
// are kept for reuse, with one buffer for each pair of clip and flatness. The constructor makes
// the context current, and the al calls in the other methods depend on that.
class AlDevice : public SoundDevice {
public:
    AlDevice(ALCdevice* device, std::span<const ALCint> attributes) : device_(device) {
        if (!device_) throw std::runtime_error("The machine has no sound device that opens");
        context_ = alcCreateContext(device_, attributes.data());
        if (!context_ || !alcMakeContextCurrent(context_)) {
            // A constructor that throws doesn't run the destructor of its class, so the device is
            // closed here.
            Close();
            throw std::runtime_error("The sound device refuses to play");
        }
        alDistanceModel(AL_NONE);  // the volumes that Play gets already depend on the distance
    }
    ~AlDevice() override {
        // Sources go before buffers, since OpenAL refuses to delete a buffer that a source still
        // holds, and both go before their context.
        for (Voice& voice : voices_) alDeleteSources(1, &voice.source);
        for (auto& [key, buffer] : buffers_) alDeleteBuffers(1, &buffer.name);
        Close();
    }

    void Play(const std::vector<HeardSound>& sounds, double) override {
        for (Voice& voice : voices_)
            if (voice.number && std::ranges::none_of(sounds, [&](auto& sound) { return sound.number == voice.number; }))
                Release(voice);
        DropUnusedBuffers();
        for (const HeardSound& sound : sounds) {
            // A sound that found no source in an earlier frame has no voice yet, so it is tried
            // again here and begins at its current time.
            auto voice = std::ranges::find(voices_, sound.number, &Voice::number);
            if (voice != voices_.end())
                Adjust(*voice, sound);
            else if (sound.clip)
                Begin(sound);
        }
    }

protected:
    ALCdevice* Device() const { return device_; }

private:
    // The clip's id, and whether it is played flat: without a direction.
    using BufferKey = std::pair<int, bool>;
    // An OpenAL source and the number of the sound that it plays. A source with number 0 is reused once it is silent.
    struct Voice {
        ALuint source;
        uint64_t number;
        BufferKey buffer;
    };
    struct Buffer {
        ALuint name;
        Onlooker<const AudioClip> clip;
    };

    void Begin(const HeardSound& sound) {
        Voice* voice = FindFree();
        if (!voice) return;
        voice->number = sound.number;
        voice->buffer = {sound.clip->Id(), !sound.direction};
        alSourceRewind(voice->source);  // to AL_INITIAL; Adjust starts it once its pitch is above 0
        alSourcei(voice->source, AL_BUFFER, ALint(BufferOf(*sound.clip, !sound.direction)));
        alSourcef(voice->source, AL_SEC_OFFSET, float(sound.time));
        // Positions count from the listener, because the direction is already given in its axes.
        alSourcei(voice->source, AL_SOURCE_RELATIVE, AL_TRUE);
        // Flat sounds keep their stereo channels.
        alSourcei(voice->source, AL_SOURCE_SPATIALIZE_SOFT, sound.direction ? AL_TRUE : AL_FALSE);
        Adjust(*voice, sound);
    }

    static void Adjust(const Voice& voice, const HeardSound& sound) {
        const Vector3 from = sound.direction.value_or(Vector3(0));
        // OpenAL looks along negative z, so a sound in front, (0, 0, 1), goes to (0, 0, -1).
        alSource3f(voice.source, AL_POSITION, from.x, from.y, -from.z);
        alSourcef(voice.source, AL_GAIN, sound.volume);
        alSourcei(voice.source, AL_LOOPING, sound.loops);
        if (sound.pitch <= 0) return alSourcePause(voice.source);
        alSourcef(voice.source, AL_PITCH, sound.pitch);
        // A source that has stopped by itself reached its end slightly before the list says so;
        // playing it again would repeat the sound. One that still plays would jump back to its
        // start.
        if (const ALint state = StateOf(voice); state == AL_INITIAL || state == AL_PAUSED) alSourcePlay(voice.source);
    }

    Voice* FindFree() {
        // A released source may still be playing its last bit and must not be taken yet.
        for (Voice& voice : voices_)
            if (!voice.number && StateOf(voice) != AL_PLAYING) return &voice;
        ALuint source = 0;
        alGetError();
        alGenSources(1, &source);
        return alGetError() == AL_NO_ERROR ? &voices_.emplace_back(Voice{source, 0, {}}) : nullptr;
    }

    // The speakers lag a little behind the list of sounds. So a sound that has left the list plays to its end if less
    // than DELAY of it is left.
    static void Release(Voice& voice) {
        constexpr float DELAY = 0.1f;
        ALint buffer = 0, size = 0, channels = 0, frequency = 0, looping = 0;
        float time = 0;
        alGetSourcei(voice.source, AL_BUFFER, &buffer);
        alGetSourcei(voice.source, AL_LOOPING, &looping);
        alGetSourcef(voice.source, AL_SEC_OFFSET, &time);
        alGetBufferi(ALuint(buffer), AL_SIZE, &size);
        alGetBufferi(ALuint(buffer), AL_CHANNELS, &channels);
        alGetBufferi(ALuint(buffer), AL_FREQUENCY, &frequency);
        // Two bytes per sample: 176400 bytes in stereo at 44100 Hz last 1 second. At 0.95 such a
        // sound plays out, at 0.5 it is stopped.
        const float length = float(size) / float(2 * channels * frequency);
        if (looping || time < length - DELAY || StateOf(voice) != AL_PLAYING) alSourceStop(voice.source);
        voice.number = 0;
    }

    ALuint BufferOf(const AudioClip& clip, bool isFlat) {
        // A clip has separate buffers for flat and directional use, because a flat mono clip is
        // stored as stereo.
        auto [found, isNew] = buffers_.try_emplace({clip.Id(), isFlat});
        if (!isNew) return found->second.name;
        found->second.clip = Onlooker<const AudioClip>(&clip);
        alGenBuffers(1, &found->second.name);
        const std::vector<int16_t>* samples = &clip.Samples();
        int channels = clip.Channels();
        std::vector<int16_t> both;
        if (isFlat && channels == 1) {  // at full volume on both sides; OpenAL would divide a mono sound between them
            both.reserve(2 * samples->size());
            for (int16_t sample : *samples) both.push_back(sample), both.push_back(sample);
            samples = &both;
            channels = 2;
        }
        // OpenAL copies the samples, so `both` may end with the function. Three mono samples
        // played flat become six, or 12 bytes.
        alBufferData(found->second.name, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples->data(),
                     ALsizei(samples->size() * sizeof(int16_t)), clip.Frequency());
        return found->second.name;
    }

    void DropUnusedBuffers() {
        for (auto at = buffers_.begin(); at != buffers_.end();) {
            auto& [key, buffer] = *at;
            if (buffer.clip) {
                ++at;
                continue;
            }
            // Voices that were released count too: a buffer that is still attached can't be
            // deleted. The source is stopped first, since its buffer can't be changed while it
            // plays.
            for (Voice& voice : voices_) {
                if (voice.buffer != key) continue;
                alSourceStop(voice.source);
                alSourcei(voice.source, AL_BUFFER, 0);
            }
            alDeleteBuffers(1, &buffer.name);
            at = buffers_.erase(at);
        }
    }

    static ALint StateOf(const Voice& voice) {
        ALint state = 0;
        alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
        return state;
    }

    void Close() {
        // OpenAL wants a context to be no longer current before it is destroyed, and destroyed
        // before its device is closed. There is no context when creating it failed.
        alcMakeContextCurrent(nullptr);
        if (context_) alcDestroyContext(context_);
        alcCloseDevice(device_);
    }

    ALCdevice* device_;
    ALCcontext* context_ = nullptr;
    std::vector<Voice> voices_;
    std::map<BufferKey, Buffer> buffers_;
};

class Output final : public AlDevice {
public:
    Output() : AlDevice(alcOpenDevice(nullptr), {}) {}
    bool IsConnected() const {
        ALCint connected = ALC_TRUE;
        alcGetIntegerv(Device(), ALC_CONNECTED, 1, &connected);
        return connected;
    }
    void SetPaused(bool paused) override { paused ? alcDevicePauseSOFT(Device()) : alcDeviceResumeSOFT(Device()); }
};

// Opens another output when the one that plays is lost, for example with the headset that was unplugged.
class Speakers final : public SoundDevice {
public:
    void Play(const std::vector<HeardSound>& sounds, double seconds) override {
        // Keeps falling while an output works, so after a loss the first attempt usually comes at
        // once. The new output has no voices and begins the listed sounds at their current times.
        untilNextTry_ -= seconds;
        if (output_ && !output_->IsConnected()) output_ = nullptr;
        if (!output_ && untilNextTry_ <= 0) Open();
        if (output_) output_->Play(sounds, seconds);
    }
    void SetPaused(bool paused) override {
        if (output_) output_->SetPaused(paused);
    }

private:
    void Open() {
        constexpr double SECONDS_BETWEEN_TRIES = 2;
        untilNextTry_ = SECONDS_BETWEEN_TRIES;
        try {
            output_ = std::make_unique<Output>();
        } catch (const std::exception&) {
            // There is none at the moment.
        }
    }

    // Not guarded like Open: without a device, the constructor throws and OpenSpeakers fails.
    std::unique_ptr<Output> output_ = std::make_unique<Output>();
    double untilNextTry_ = 0;
};

// Renders the same voices into memory through a loopback device. It keeps a reference to the
// caller's samples, which must outlive it.
class Recorder final : public AlDevice {
public:
    explicit Recorder(std::vector<float>& samples)
        : AlDevice(alcLoopbackOpenDeviceSOFT(nullptr), ATTRIBUTES), samples_(samples) {}

    void Play(const std::vector<HeardSound>& sounds, double seconds) override {
        time_ += seconds;
        // Rounds the total time instead of each frame, so errors don't add up. At 110 frames per
        // second, a frame has about 400.9 samples: five counts of 401 are followed by one of 400.
        const auto due = int64_t(std::llround(time_ * RECORDING_FREQUENCY));
        const size_t start = samples_.size();
        const int64_t count = due - std::exchange(rendered_, due);
        samples_.resize(start + size_t(count) * 2);
        // Rendered before the new list is applied, because the time that has passed belongs to the
        // previous one.
        alcRenderSamplesSOFT(Device(), samples_.data() + start, ALCsizei(count));
        AlDevice::Play(sounds, seconds);
    }
    void SetPaused(bool) override {}  // during a pause no frames pass, so nothing is recorded

private:
    // Must agree with Play, which makes room for two floats per step of RECORDING_FREQUENCY. The 0
    // ends the list.
    static constexpr ALCint ATTRIBUTES[] = {ALC_FORMAT_CHANNELS_SOFT,
                                            ALC_STEREO_SOFT,
                                            ALC_FORMAT_TYPE_SOFT,
                                            ALC_FLOAT_SOFT,
                                            ALC_FREQUENCY,
                                            RECORDING_FREQUENCY,
                                            ALC_HRTF_SOFT,
                                            ALC_FALSE,
                                            0};
    std::vector<float>& samples_;
    double time_ = 0;
    int64_t rendered_ = 0;
};

}  // namespace

// Exceptions report what fails. Without this, OpenAL and ALSA below it would also write to the console.
static void DropLine(const char*, int, const char*, int, const char*, ...) {}
static void SilenceLibraries() {
    setenv("ALSOFT_LOGLEVEL", "0", false);
    // Looked up at run time, so that nothing happens where ALSA isn't loaded.
    if (void* set = dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler"))
        reinterpret_cast<int (*)(decltype(&DropLine))>(set)(&DropLine);
}

std::unique_ptr<SoundDevice> OpenSpeakers() {
    SilenceLibraries();
    return std::make_unique<Speakers>();
}

std::unique_ptr<SoundDevice> MakeSoundRecorder(std::vector<float>& samples) {
    return std::make_unique<Recorder>(samples);
}

}  // namespace engine
