/*
 * Checks how cinema records are read from bytes, written back and filled from the JSON that people
 * write. Some tests join blocks by hand and read them, which reaches old versions and damaged
 * input without relying on the writer. Others go from JSON through ReadWrittenForm to a
 * CinemaData, and one of them goes on through WriteBlock and back to compare both ends. The tests
 * share nothing but constants and the small helpers, so they can run in any order.
 */
#include <gtest/gtest.h>

#include "base/log.h"
#include "cinema/file/block_file.h"
#include "cinema/file/written_form.h"
#include "cinema/object_maker.h"

namespace Cinema {
namespace {

// Builds the blocks of a cinema file byte by byte, so that tests can read older versions and broken files.
class Bytes {
public:
    // Joins the values from left to right without padding. Strings get no length in front, so a
    // test gives the length byte itself, and each number takes the width of its C++ type: a plain
    // 0 makes four bytes, char(0) makes one.
    template <class... Values>
    static std::string Of(const Values&... values) {
        std::string bytes;
        (Add(bytes, values), ...);
        return bytes;
    }
    template <class... Values>
    static std::string Block(int version, int type, const Values&... values) {
        std::string body = Of(values...);
        // The stated length counts the header of 4 + 2 + 4 = 10 bytes as well as the body. A body
        // of one byte, as in NO_PATH, therefore states 11.
        return Of(int32_t(body.size() + 10), int16_t(version), int32_t(type)) + body;
    }

private:
    static void Add(std::string& bytes, const std::string& value) { bytes += value; }
    static void Add(std::string& bytes, bool value) { bytes += char(value); }
    // Takes what the overloads for std::string and bool don't, and copies it as it lies in memory,
    // in the byte order of the machine that runs the test.
    template <class Number>
    static void Add(std::string& bytes, Number value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
};

// The zero byte is the length of an empty path. It is built by count because std::string("\0")
// would stop at the zero and hold nothing.
const std::string NO_PATH = Bytes::Block(1, DataType::ASSET, std::string(1, '\0'));

// The record starts with its defaults and ReadBlock fills in what the bytes hold, so tests can
// also look at fields that the bytes lack. An exception from ReadBlock passes through to the test.
template <class Record>
Record Read(const std::string& bytes) {
    Record record;
    ReadBlock(bytes, record);
    return record;
}

TEST(CinemaFile, OlderLayoutsOfTheRoot) {
    // Version 1 has the frame rate and the length directly in the root, where version 2 below has
    // a block of settings. The last two zeros are the counts of empty lists.
    auto first = Read<CinemaData>(Bytes::Block(1, DataType::CINEMA, NO_PATH, 25, 4.0f, 0, 0));
    EXPECT_EQ(first.mCommonData.mFPS, 25);
    EXPECT_EQ(first.mCommonData.mTimeLen, 4);
    EXPECT_EQ(first.mCommonData.mPivotScale.mVal, base::Vector3(1, 1, 1));

    // These settings end early, as in older files: the missing fields keep their defaults.
    const std::string settings = Bytes::Block(2, DataType::CINEMACOMMON, 20, 2.0f, true, true, 0.5f);
    auto second = Read<CinemaData>(Bytes::Block(2, DataType::CINEMA, NO_PATH, settings, 0, 0));
    EXPECT_EQ(second.mCommonData.mHalfPreScreenBlackTime, 0.5f);
    EXPECT_FALSE(second.mCommonData.mAftScreenBlack);

    // The byte 3 is the length of "a/b". The 7 in front of the inner block is the resource's ID.
    const std::string resource =
        Bytes::Block(6, DataType::RES, 7, Bytes::Block(6, DataType::ASSET, std::string("\3a/b")));
    // These versions have a third list, the resources, after the two empty ones: a count of 1 and
    // then the block.
    for (int version : {0, 3, 6, 7}) {
        auto any = Read<CinemaData>(Bytes::Block(version, DataType::CINEMA, NO_PATH, settings, 0, 0, 1, resource));
        ASSERT_EQ(any.mResList.size(), 1) << version;
        EXPECT_EQ(any.mResList[0]->mAssetData->mPath, "a/b");
    }
}

// The number of flag bytes before the value depends on the version: none in 1, one in 3, two in 6
// and none again in 7. A reader that takes one too many or too few gets a shifted number instead
// of 42.
TEST(CinemaFile, FlagsOfValuesByVersion) {
    struct Case {
        int version;
        std::string flags;
        bool usedOrigin, validSection;
    };
    for (auto& [version, flags, usedOrigin, validSection] :
         {Case{1, "", false, false}, {3, "\1", true, false}, {6, "\1\1", true, true}, {7, "", false, false}}) {
        auto value = Read<IntParamData>(Bytes::Block(version, DataType::PARAM_INT, true, 0, flags, 42));
        EXPECT_EQ(value.mVal, 42) << version;
        EXPECT_EQ(value.mUsedOriginValue, usedOrigin);
        EXPECT_EQ(value.mValidSection, validSection);
        // The bytes hold no keys for the curve, and this must not empty the curve that the record
        // starts with.
        EXPECT_EQ(value.mCurve.Keys().size(), 2) << "the straight one stays";
    }
}

TEST(CinemaFile, ColoursStandBackwards) {
    ColorParamData red;
    red.mVal = {1, 0, 0, 0.5f};
    std::string bytes = WriteBlock(red);
    // The last 16 bytes are the four floats, with alpha first and red last. Reading the block
    // again shows that the reader turns them round as well.
    EXPECT_EQ(bytes.substr(bytes.size() - 16), Bytes::Of(0.5f, 0.0f, 0.0f, 1.0f));
    EXPECT_EQ(Read<ColorParamData>(bytes).mVal, red.mVal);
}

TEST(CinemaFile, PassesOverWhatItDoesntKnow) {
    // Makes a track block with text behind its last known field. The reader has to use the stated
    // length to reach the next block, as the fields alone would leave it in the middle of this
    // text. The path's length is a single byte, so paths here must be short.
    auto track = [](int type, const std::string& path) {
        return Bytes::Block(6, type, char(path.size()), path, DataType::PARAM_INT, 0, char(0), char(0),
                            std::string("from a later version"));
    };
    base::LogCapture log;
    auto cinema = Read<CinemaData>(Bytes::Block(2, DataType::CINEMA, NO_PATH, Bytes::Block(6, DataType::CINEMACOMMON),
                                                0, 3, track(DataType::PROPERTY_REFLECT_INT, "A"), track(0x2999, "B"),
                                                track(DataType::PROPERTY_REFLECT_INT, "C")));
    // Three tracks are announced, but the one with the type 0x2999 is dropped and logged, with its
    // type in hexadecimal. Finding "C" in second place shows that reading went on exactly where
    // the dropped block ended.
    ASSERT_EQ(cinema.mTrackList.size(), 2);
    EXPECT_EQ(cinema.mTrackList[1]->mNamePath, "C");
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "错误的属性数据类型 2999"));
}

TEST(CinemaFile, DamageIsRefused) {
    const std::string whole = WriteBlock(CinemaData());
    // These 0xff bytes stand where the path's length is read.
    const std::string endlessPath = Bytes::Block(6, DataType::ASSET, std::string(6, '\xff'));
    // In turn: no bytes at all, a file cut in half, a list with the count -1, a block whose stated
    // length of 0 is below its own header of 10, and the path without a usable length. The size in
    // the message tells which one was accepted.
    for (const std::string& bytes :
         {std::string(), whole.substr(0, whole.size() / 2), Bytes::Block(1, DataType::CINEMA, NO_PATH, 25, 4.0f, -1),
          Bytes::Of(0, int16_t(6), DataType::CINEMA), Bytes::Block(6, DataType::CINEMA, endlessPath)})
        EXPECT_ANY_THROW(Read<CinemaData>(bytes)) << bytes.size();
}

TEST(CinemaFile, RecordsDontStandTooDeep) {
    // Wraps an empty record in depth further ones, each with a count of 1, so nested(20) is 21
    // records deep. The limit may lie anywhere between the two depths tested below.
    auto nested = [](int depth) {
        std::string value = Bytes::Block(1, DataType::PARAM_COMPONENT, false, 0, 0);
        while (depth-- > 0) value = Bytes::Block(1, DataType::PARAM_COMPONENT, false, 0, 1, value);
        return value;
    };
    EXPECT_NO_THROW(Read<ComponentParamData>(nested(20)));
    EXPECT_ANY_THROW(Read<ComponentParamData>(nested(100)));
}

// Each record here states a length that ends before the list that it holds, so the records behind it would be read over
// and over. The reader has to give up before that takes long.
TEST(CinemaFile, OverlappingRecordsComeToAnEnd) {
    // The length 19 covers the header of 10, the flag and two integers, so each record ends before
    // its children. If the reader goes on from that end, record i leads to the records i + 1 and i
    // + 2, and the reads grow like Fibonacci numbers: 1 for i = 30, 3 for 29, 5 for 28 and over
    // four million for i = 0.
    std::string values;
    for (int i = 0; i < 34; ++i)
        values += Bytes::Of(19, int16_t(1), DataType::PARAM_COMPONENT, false, 0, i < 30 ? 2 : 0);
    EXPECT_ANY_THROW(Read<ComponentParamData>(Bytes::Block(1, DataType::PARAM_COMPONENT, false, 0, 1, values)));
}

// The tracks are chosen so that each gets another type from its component and member, and
// WhatPeopleWriteComesBack expects these types in this order. Vectors are written as lists, and
// values of enums by name.
const char* const WRITTEN = R"({
    "settings": {"fps": 20, "length": 2.5, "pivotPosition": [1, 2, 3]},
    "actors": [{"name": "Hero", "asset": "Resources/models/hero"}],
    "resources": [{"id": 3, "asset": "Resources/sounds/horn"}],
    "tracks": [
        {"object": "Hero/Head", "component": "Transform", "member": "Position", "keys": [
            {"frame": 0, "value": [1, 0, 0], "isBetween": true, "curveType": "BEZIER", "controlPoints": [[2, 0, 0], [3, 0, 0]]},
            {"frame": 10, "value": [4, 0, 0], "curve": [[0, 0], [1, 1]]}]},
        {"object": "Hero", "component": "Light", "member": "intensity", "keys": [{"frame": 5, "value": 0.5}]},
        {"object": "Hero", "component": "Light", "member": "lightType", "keys": [{"frame": 5, "value": "Point"}]},
        {"object": "Hero", "component": "Transform", "member": "Parent", "keys": [{"frame": 1, "actor": "Hero"}]},
        {"object": "Hero", "component": "Animation", "member": "PlayClip", "keys": [{"frame": 1, "clip": "run"}]}]})";

TEST(CinemaFile, WhatPeopleWriteComesBack) {
    CinemaData written;
    ReadWrittenForm(base::ParseJson(WRITTEN, "cinema"), written);
    auto cinema = Read<CinemaData>(WriteBlock(written));
    // Equal bytes alone would not reveal a field that the writer leaves out both times, so the
    // checks below look at the values themselves.
    EXPECT_EQ(WriteBlock(cinema), WriteBlock(written));

    EXPECT_EQ(cinema.mCommonData.mPivotPos.mVal, base::Vector3(1, 2, 3));
    EXPECT_EQ(cinema.mActorList.at(0)->mResData->mPath, "Resources/models/hero");
    EXPECT_EQ(cinema.mResList.at(0)->mID, 3);
    std::vector<int32_t> types;
    for (auto& track : cinema.mTrackList) types.push_back(track->TypeId());
    EXPECT_EQ(types, (std::vector<int32_t>{DataType::PROPERTY_TRANSFORM_POSITION, DataType::PROPERTY_REFLECT_FLOAT,
                                           DataType::PROPERTY_REFLECT_ENUM, DataType::PROPERTY_REFLECT_TRANSFORM,
                                           DataType::PROPERTY_ANIMATION_PLAY}));
    auto& position = *cinema.mTrackList[0];
    EXPECT_EQ(position.ActorName() + "|" + position.ActorPath(), "Hero|Head");
    // The cast to a reference throws if the key holds another type of value, which fails the test
    // instead of reading the wrong object.
    auto& start = dynamic_cast<TransformPositionParamData&>(*position.GetKeyFrameData(0)->mParamData);
    EXPECT_TRUE(start.mIsBetween);
    EXPECT_EQ(start.mCurveType, CurveType::BEZIER);
    EXPECT_EQ(start.mCtrlPosList.at(1), base::Vector3(3, 0, 0));
}

TEST(CinemaFile, KeysAreEdited) {
    CinemaData cinema;
    ReadWrittenForm(base::ParseJson(R"({"actors": [{"name": "Hero"}], "tracks": [
        {"object": "Hero/Body", "component": "Light", "member": "intensity",
         "keys": [{"frame": 20, "value": 2}, {"frame": 5, "value": 1}]}]})",
                                    "cinema"),
                    cinema);
    TrackData& track = *cinema.mTrackList[0];
    // Lists the frames in their stored order, each followed by a space, which is why the expected
    // texts end in one.
    auto frames = [&] {
        std::string text;
        for (auto& key : track.mFrameList) text += std::to_string(key->mFrameIdx) + " ";
        return text;
    };
    EXPECT_EQ(frames(), "5 20 ") << "written out of order";
    // Frame 20 has a key already, and adding it again must not make a second one.
    for (int frame : {10, 20}) track.AddKeyFrame(frame);
    EXPECT_EQ(frames(), "5 10 20 ");
    // The key moves from 5 to 15 and so past 10: the list has to be sorted again after a move.
    track.MoveKeyFrame(*track.mFrameList[0], 15);
    EXPECT_EQ(frames(), "10 15 20 ");
    track.DelKeyFrame(10);
    track.SetActorName("Boss");
    EXPECT_EQ(track.mNamePath + " " + frames(), "Boss/Body 15 20 ");

    // Taken only after the edits, as the positions in the list have changed. The first is now the
    // key written for frame 5 with the value 1, the last the one written for 20.
    ParamData &first = *track.mFrameList[0]->mParamData, &last = *track.mFrameList[1]->mParamData;
    auto copy = last.DeepCopy();
    EXPECT_TRUE(AreEqual(*copy, last) && !AreEqual(*copy, first));
    copy->mIsBetween = true;
    // SetData takes over the value but leaves mIsBetween as it was, and it throws when the other
    // record is of another type.
    copy->SetData(first);
    EXPECT_TRUE(copy->mIsBetween && static_cast<FloatParamData&>(*copy).mVal == 1);
    EXPECT_ANY_THROW(copy->SetData(StringParamData()));
}

TEST(CinemaFile, EqualWhateverTheOrder) {
    auto read = [](const char* tracks) {
        CinemaData cinema;
        ReadWrittenForm(
            base::ParseJson(std::string(R"({"actors": [{"name": "A"}], "tracks": [)") + tracks + "]}", "cinema"),
            cinema);
        return cinema;
    };
    const char* const ONE = R"({"object": "A", "component": "Light", "member": "range", "keys": [{"frame": 1}]})";
    const char* const OTHER = R"({"object": "A", "component": "Light", "member": "color"})";
    const std::string both = std::string(ONE) + "," + OTHER, turned = std::string(OTHER) + "," + ONE;
    const std::string twice = std::string(ONE) + "," + ONE;
    EXPECT_TRUE(AreEqual(read(both.c_str()), read(turned.c_str())));
    // Both sides have two tracks, and each track of the second also occurs in the first. Comparing
    // the counts and searching in that direction only would call them equal.
    EXPECT_FALSE(AreEqual(read(both.c_str()), read(twice.c_str())));
    EXPECT_FALSE(AreEqual(read(both.c_str()), read(ONE)));
}

// A macro, because only literals can be joined to the literal that follows. It leaves the track,
// the list and the root open, so each use has to close them with }]}. The actor exists, so that
// the mistake under test is the one reported.
#define MOVED R"({"actors": [{"name": "Hero"}], "tracks": [{"object": "Hero", "component": )"

// Mistakes inside a value are named by their path in the JSON, counted from 0. Those that show
// only when parts are compared, such as a key with an unknown actor, are named by the track's
// object and the frame. Only the beginning of each message is compared.
TEST(CinemaFile, WritingMistakesAreNamed) {
    struct Case {
        const char *text, *error;
    };
    for (auto [text, error] :
         {Case{R"({"settings": {"fsp": 30}})", R"(settings: "fsp" has no meaning)"},
          {R"({"settings": {"fps": "many"}})", "settings: fps: "},
          {R"({"settings": 30})", "settings: expected an object"},
          {R"({"actors": ["Hero"]})", "actors 0: expected an object"},
          {R"({"tracks": [{"component": "Light", "member": "mood"}]})", R"(tracks 0: Light has no member "mood")"},
          {R"({"tracks": [{"component": "Lamp"}]})", R"(tracks 0: There is no component "Lamp")"},
          {R"({"tracks": [{"component": "Transform", "member": "rotation"}]})", R"(tracks 0: Transform has no member)"},
          {R"({"settings": {"fps": 0}})", "It has 0 frames in a second"},
          {R"({"actors": [{"name": "Hero"}, {"name": "Hero"}]})", R"(There are two actors "Hero")"},
          {R"({"tracks": [{"object": "Hero/Head", "component": "Transform", "member": "Zoom"}]})",
           R"(A track moves "Hero/Head", but there is no such actor)"},
          {MOVED R"("Transform", "member": "Zoom", "keys": {"frame": 1}}]})", "tracks 0: keys: expected a list"},
          {MOVED R"("Transform", "member": "Zoom", "keys": [{"frame": 3000000000}]}]})",
           "tracks 0: keys 0: frame: 3000000000 is no whole"},
          {MOVED R"("Transform", "member": "Zoom", "keys": [{"frame": 1.5}]}]})", "tracks 0: keys 0: frame: "},
          {MOVED R"("Transform", "member": "Parent", "keys": [{"frame": 7, "actor": "Horse"}]}]})",
           R"(Hero, frame 7: there is no actor "Horse")"},
          {MOVED R"("AudioSource", "member": "complexaudio", "keys": [{"frame": 7, "clip": 3}]}]})",
           "Hero, frame 7: there is no resource 3"},
          {MOVED R"("Light", "member": "lightType", "keys": [{"frame": 1, "value": "Candle"}]}]})",
           R"(tracks 0: keys 0: value: LightType has no value "Candle")"}}) {
        CinemaData cinema;
        try {
            ReadWrittenForm(base::ParseJson(text, "cinema"), cinema);
            // Reached only if the text was accepted. It records the failure and lets the remaining
            // cases run.
            ADD_FAILURE() << text;
        } catch (const std::exception& thrown) {
            EXPECT_THAT(thrown.what(), testing::StartsWith(error));
        }
    }
}

}  // namespace
}  // namespace Cinema
