/*
 * Handles a voice message as a state machine that advances when Update polls the service of the
 * current stage. A recording passes through Preparing, Recording, Uploading and Translating; a
 * playback through Downloading, unless the file is already there, and Playing. Both end in Finish,
 * which returns to Ready and reports the outcome to the callback. Cancelling just sets a flag,
 * which Update or the method that ends the step acts on later. Init has to come first, since it
 * sets the folder that both services work in.
 */
#include "bridges/voice_message.h"

#include <openssl/evp.h>

#include <filesystem>

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/time.h"

using namespace base;
using engine::Time::Now;

namespace {

constexpr const char* VOICE_FOLDER_NAME = "voice";
constexpr const char* VOICE_FILE_NAME = "voice";          // what is sent
constexpr const char* VOICE_RAW_FILE_NAME = "voice_raw";  // what is transcribed: 16-bit samples
constexpr int ARC_VOICE_SAMPLE_RATE = 16000;

}  // namespace

// Each stage waits for a service, which answers 1 when it is done and -1 when it has failed.
struct VoiceMessage::Step {
    Stage stage;
    bool isCanceledAtOnce;  // otherwise a cancellation waits for the end of the step
    // A pointer to a member, so that the static table can refer to a field of the object that runs
    // the step.
    JavaClass VoiceMessage::*service;
    const char* isDone;
    // Has to change the stage through Enter or Finish, or the next Update would call it again.
    void (VoiceMessage::*next)();
    double timeout;  // seconds
    const char* timeoutText;
    const char* stop;  // method that ends the step early; nullptr if it needs none
    State failed, timedOut;
};

// Update finds the row by its stage, so the order of rows doesn't matter. Uninit and Ready have
// none, as nothing is awaited there. Where a cancellation has to wait, the method in `next` must
// check isCanceled_ itself.
const VoiceMessage::Step VoiceMessage::STEPS[] = {
    {Stage::Preparing, false, &VoiceMessage::recorder_, "IsPrepared", &VoiceMessage::Prepared, 10, "prepare timeout",
     "StopRecord", State::PrepareFailed, State::PrepareTimeout},
    {Stage::Recording, true, &VoiceMessage::recorder_, "IsRecorded", &VoiceMessage::Recorded, 30, "record timeout",
     "StopRecord", State::RecordFailed, State::RecordTimeout},
    {Stage::Uploading, false, &VoiceMessage::recorder_, "IsUploaded", &VoiceMessage::Uploaded, 10, "upload timeout",
     nullptr, State::UploadFailed, State::UploadTimeout},
    {Stage::Translating, false, &VoiceMessage::translator_, "IsTranslated", &VoiceMessage::Translated, 10,
     "translate timeout", nullptr, State::TranslateFailed, State::TranslateTimeout},
    {Stage::Downloading, false, &VoiceMessage::recorder_, "IsDownloaded", &VoiceMessage::Downloaded, 10,
     "download timeout", nullptr, State::DownloadFailed, State::DownloadTimeout},
    {Stage::Playing, true, &VoiceMessage::recorder_, "IsPlayFinished", &VoiceMessage::Played, 30, "play timeout",
     "StopPlayback", State::PlayFailed, State::PlayTimeout},
};

void VoiceMessage::Init(const Services& services) {
    folder_ = engine::Current().GetHost().WritableFolder() + "/" + VOICE_FOLDER_NAME + "/";
    // The folder and files_ are emptied together: a URL left in files_ would make BeginPlay skip
    // the download and play a file that is gone.
    std::filesystem::remove_all(folder_);
    std::filesystem::create_directories(folder_);
    files_.clear();
    language_ = services.translatorLanguage;
    accent_ = services.translatorAccent;
    try {
        recorder_.Call("Init", services.recorderAppId, services.recorderAppCredential, services.recorderRegion,
                       engine::Device::Get().UniqueId(), folder_);
    } catch (const std::exception&) {
        // The recorder then never reports that it is ready, and voice messages stay disabled.
    }
    translator_.Call("Init", services.translatorAppId, folder_);
}

bool VoiceMessage::BeginRecord(OnRecordStart started, OnRecordFinished finished) {
    if (stage_ != Stage::Ready) return false;
    recordStart_ = std::move(started);
    recordFinished_ = std::move(finished);
    isCanceled_ = false;
    // This precedes Enter, so that the stage is still Ready if the call throws.
    recorder_.Call("StartRecord", VOICE_FILE_NAME, VOICE_RAW_FILE_NAME);
    Enter(Stage::Preparing);
    return true;
}

bool VoiceMessage::EndRecord() {
    if (stage_ != Stage::Recording) return false;
    // The stage stays Recording until Update hears from the recorder that the file is complete.
    recorder_.Call("StopRecord");
    return true;
}

bool VoiceMessage::CancelRecord() {
    // Relies on the order of the enumerators: the four stages of a recording must stay next to
    // each other.
    if (stage_ < Stage::Preparing || stage_ > Stage::Translating) return false;
    // The assignment also yields the result, true. The finished callback comes later, from Update.
    return isCanceled_ = true;
}

bool VoiceMessage::BeginPlay(const std::string& url, OnPlayStart started, OnPlayFinished finished) {
    if (stage_ != Stage::Ready) return false;
    playStart_ = std::move(started);
    playFinished_ = std::move(finished);
    isCanceled_ = false;
    playedUrl_ = url;
    if (files_.contains(url)) {
        // Here the started callback runs before BeginPlay returns.
        Play();
    } else {
        recorder_.Call("DownloadVoice", url, UrlToName(url));
        Enter(Stage::Downloading);
    }
    return true;
}

bool VoiceMessage::CancelPlay() {
    if (stage_ != Stage::Downloading && stage_ != Stage::Playing) return false;
    return isCanceled_ = true;
}

// A running step goes on without callbacks; the places that call them test for null first.
void VoiceMessage::ClearCallback() {
    recordStart_ = nullptr;
    recordFinished_ = nullptr;
    playStart_ = nullptr;
    playFinished_ = nullptr;
}

void VoiceMessage::Update() {
    if (stage_ == Stage::Uninit && recorder_.Get("IsInited", 0) == 1 && translator_.Get("IsInited", 0) == 1)
        return Enter(Stage::Ready);
    auto step =
        std::find_if(std::begin(STEPS), std::end(STEPS), [&](const Step& step) { return step.stage == stage_; });
    if (step == std::end(STEPS)) return;

    const JavaClass& service = this->*step->service;
    // No answer counts as 0, which means still waiting, so a silent service ends in the timeout.
    const int answer = service.Get(step->isDone, 0);
    // Being done takes precedence over a cancellation: a playback that has just ended is reported
    // as PlaySucceed, whereas a recording goes on to Uploaded, which then reports RecordCanceled.
    if (answer == 1) return (this->*step->next)();
    if (answer == -1) {
        log::Warning(service.Get<std::string>("GetLastError"));
        return Finish(step->failed);
    }
    const bool isCanceled = isCanceled_ && step->isCanceledAtOnce;
    // With a timeout of 30, a recording that began at 100 may still go on at 130 and is stopped at
    // the first poll after that. A cancellation that has to wait doesn't suppress the timeout,
    // which is then reported instead.
    if (!isCanceled && Now() <= time_ + step->timeout) return;
    if (!isCanceled) log::Info(step->timeoutText);
    if (step->stop) service.Call(step->stop);
    // Recording and Playing are the two stages that can be cancelled here, so one test tells them
    // apart.
    Finish(!isCanceled ? step->timedOut : stage_ == Stage::Playing ? State::PlayCanceled : State::RecordCanceled);
}

void VoiceMessage::Enter(Stage stage) {
    stage_ = stage;
    // Each stage gets its full timeout, however long the earlier ones took.
    time_ = Now();
}

// The stage is reset first, because the callback may begin the next recording or playback.
void VoiceMessage::Finish(State state, const Text& text, const Text& url, float length) {
    // Must be read before Enter overwrites the stage.
    const bool wasPlaying = stage_ == Stage::Downloading || stage_ == Stage::Playing;
    Enter(Stage::Ready);
    if (wasPlaying) {
        // Calls a copy, because the callback may replace playFinished_ through BeginPlay or clear
        // it.
        if (auto finished = playFinished_) finished(state);
    } else {
        if (auto finished = recordFinished_) finished(state, text, url, length);
    }
}

void VoiceMessage::Prepared() {
    if (isCanceled_) {
        // The recorder is already running when a cancellation from the Preparing stage is noticed
        // here.
        recorder_.Call("StopRecord");
        return Finish(State::RecordCanceled);
    }
    // Comes before the callback, so that EndRecord already works inside it.
    Enter(Stage::Recording);
    if (auto started = recordStart_) started();
}

// The recording is transcribed while it is uploaded.
void VoiceMessage::Recorded() {
    recorder_.Call("UploadVoice", VOICE_FILE_NAME);
    translator_.Call("Translate", VOICE_RAW_FILE_NAME, ToText(ARC_VOICE_SAMPLE_RATE), language_, accent_);
    // Kept until Translated hands it to Finish, two stages later.
    recordedLength_ = GetVoiceLength(VOICE_RAW_FILE_NAME, ARC_VOICE_SAMPLE_RATE);
    Enter(Stage::Uploading);
}

void VoiceMessage::Uploaded() {
    // The transcription has been running since Recorded; from here on it is merely awaited.
    isCanceled_ ? Finish(State::RecordCanceled) : Enter(Stage::Translating);
}

void VoiceMessage::Translated() {
    if (isCanceled_) return Finish(State::RecordCanceled);
    const auto text = translator_.Get<std::string>("GetResult");
    // Even without a text, the URL and the length are passed on.
    Finish(text.empty() ? State::TranslateNoData : State::RecordSucceed, text,
           recorder_.Get<std::string>("GetLastUploadedVoiceUrl"), recordedLength_);
}

void VoiceMessage::Downloaded() {
    // The file is complete even if the playback was cancelled, so a later BeginPlay needs no
    // download.
    files_.insert(playedUrl_);
    isCanceled_ ? Finish(State::PlayCanceled) : Play();
}

void VoiceMessage::Play() {
    recorder_.Call("StartPlayback", UrlToName(playedUrl_));
    Enter(Stage::Playing);
    if (auto started = playStart_) started();
}

void VoiceMessage::Played() {
    Finish(State::PlaySucceed);
}

// The download and the playback both derive the file's name from the URL, so they must use this
// same function. The 16 bytes of the MD5 digest become 32 hexadecimal digits; a byte of 10 gives
// "0A".
std::string VoiceMessage::UrlToName(const std::string& url) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    if (!EVP_Digest(url.data(), url.size(), digest.data(), &size, EVP_md5(), nullptr))
        throw std::runtime_error("MD5 isn't there");
    std::string name;
    for (unsigned i = 0; i < size; ++i) name += Format("{0:X2}", digest[i]);
    return name;
}

float VoiceMessage::GetVoiceLength(const std::string& rawName, int sampleRate) const {
    std::error_code error;
    const auto size = std::filesystem::file_size(folder_ + rawName, error);
    // Two bytes per sample: 64000 bytes at a rate of 16000 last 2 seconds. A file that can't be
    // measured has length 0.
    return error ? 0 : float(size) / float(sampleRate) / 2;
}

// Overwrites the file with one sample for every two, so later calls for it need the returned rate.
// A missing file or an odd number of bytes leaves everything as it was.
int VoiceMessage::CompressVoice(const std::string& rawName, int sampleRate) const {
    constexpr int LOUD = 3275;
    constexpr size_t MARGIN = 1250;  // samples to keep before and after the voice
    const std::string path = folder_ + rawName;
    try {
        if (!engine::Files::Exists(path)) return sampleRate;
        const std::string bytes = engine::Files::Read(path);
        if (bytes.size() % 2 != 0) return sampleRate;

        // The low byte comes first. The casts to uint8_t prevent a negative char from setting the
        // upper bits; 0xCD, 0x0C gives 3277.
        auto sampleAt = [&](size_t at) { return int16_t(uint8_t(bytes[at]) | uint8_t(bytes[at + 1]) << 8); };
        std::string halved;
        size_t first = 0, end = 0;  // of the loud part, in samples of `halved`
        for (size_t at = 0; at + 4 <= bytes.size(); at += 4) {
            // Adding 1 rounds positive halves up: 3 and 4 give 4. Even two samples of 32767 give
            // 32767.5, which is cut to 32767 and still fits.
            const float middle = float(sampleAt(at) + sampleAt(at + 2) + 1) * 0.5f;
            const auto sample = int16_t(middle);
            halved += char(sample & 0xFF);
            halved += char(sample >> 8 & 0xFF);
            if (std::abs(int(sample)) <= LOUD) continue;
            // An `end` of 0 means that nothing loud has been found yet, as it is at least 1
            // afterwards.
            if (end == 0) first = halved.size() / 2 - 1;
            end = halved.size() / 2;
        }
        const size_t from = first > MARGIN ? first - MARGIN : 0;
        // With a loud part from 3000 to 5000, `from` is 1750 and 4500 samples remain. If nothing
        // was loud, up to 1250 samples from the beginning stay. substr() shortens a range that
        // goes past the end.
        engine::Files::Write(path, std::string_view(halved).substr(from * 2, (end + MARGIN - from) * 2));
        return (sampleRate + 1) / 2;
    } catch (const std::exception& error) {
        log::Warning(Format("compress pcm failed: {0}", error));
        return sampleRate;
    }
}

DESCRIBE(VoiceMessage::Stage, "VoiceMessage.Stage") {
    VALUES(Uninit, Ready, Preparing, Recording, Uploading, Translating, Downloading, Playing);
}

DESCRIBE(VoiceMessage::State, "VoiceMessage.State") {
    VALUES(RecordSucceed, RecordCanceled, PlaySucceed, PlayCanceled, PrepareFailed, PrepareTimeout, RecordFailed,
           RecordTimeout, UploadFailed, UploadTimeout, TranslateFailed, TranslateTimeout, TranslateNoData,
           DownloadFailed, DownloadTimeout, PlayFailed, PlayTimeout);
}

DESCRIBE(VoiceMessage, "VoiceMessage") {
    MEMBERS(BeginRecord, EndRecord, CancelRecord, BeginPlay, CancelPlay, GetStage, ClearCallback);
    PROPERTIES(Instance);
}
