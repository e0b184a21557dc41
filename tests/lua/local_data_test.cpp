// The client's data, files, resources and objects, used from scripts.
#include <thread>

#include "config/config_loader.h"
#include "engine/files.h"
#include "engine/test_host.h"
#include "resources/back_ends.h"
#include "resources/bundle_downloads.h"
#include "resources/optional_resources.h"
#include "resources/web_loader.h"
#include "tests/lua/scripts.h"

namespace {

class LocalDataOfScripts : public ScriptTest {
protected:
    // The added return stands on its own line, so a comment at the end of a script can't swallow
    // it. A script given here must not end in a `return` itself, because Lua takes that statement
    // only at the end of a block.
    void Run(const std::string& script) {
        Start({});
        LuaManager::Instance().Lua()->LoadBufferFenv(script + "\nreturn {}", "test");
    }
};

// Get hands out a copy of a nested list: writing 2 into it leaves the 0.5 in the object. A missing
// key gives an empty text unless a default is passed, and even an explicit nil counts as a
// default. Added keys are written after the existing ones.
TEST_F(LocalDataOfScripts, JsonObjectsHoldTheirValues) {
    Run(R"(
        local json = JsonWrapper('{"name": "Owl", "list": [1, {"a": 0.5}], "none": null}')
        local found, value = json:TryGet('name')
        assert(found and value == 'Owl')
        assert(json:TryGet('other') == false)
        assert(json:Get('none') == nil and json:Get('other') == '' and json:Get('other', 7) == 7)
        assert(json:Get('other', nil) == nil)
        local list = json:Get('list')
        list[2].a = 2
        assert(list[2].a == 2 and json:Get('list')[2].a == 0.5)
        list[2].a = 0.5
        json:Add('copy', list, true)
        json:Add('made', {1, 'b', {c = true}}, true)
        assert(json:ToJson() == '{"name":"Owl","list":[1,{"a":0.5}],"none":null,' ..
                                '"copy":[1,{"a":0.5}],"made":[1,"b",{"c":true}]}', json:ToJson())
        local effect = GameConfiguration.GFXEffectData()
        effect.Position = JsonWrapper('{"at": {"Y": 3, "X": 5}}'):Get('at')
        assert(effect.EPosition == Vector3(5, 3, 0))
    )");
}

// The keys decide between list and object. {[2] = 3, [3] = 5} doesn't start at 1 and {[1] = 5, [7]
// = 3} has a gap, so both come back under text keys such as '2' and '7'. {5, 3, n = 2} stays a
// list in spite of its extra key.
TEST_F(LocalDataOfScripts, TablesWhoseKeysAreIdsBecomeJsonObjects) {
    Run(R"(
        local function write(value)
            local json = JsonWrapper()
            json:Add('x', value, true)
            return JsonWrapper(json:ToJson()):Get('x')
        end
        local levels = write({[2] = 3, [3] = 5})
        assert(levels['2'] == 3 and levels['3'] == 5)
        levels = write({[1] = 5, [7] = 3})
        assert(levels['1'] == 5 and levels['7'] == 3)
        assert(write({5, 3, n = 2})[2] == 3)
        assert(not pcall(write, JsonWrapper('{"a": 1}')))
    )");
}

// The leading 5 is the length of the block that ends with 'hi'; the last four bytes lie behind it.
// PushLimit returns the outer limit, which PopLimit needs back. 1000 lies past the data and 0
// before the place already reached, so both raise an error.
TEST_F(LocalDataOfScripts, TaggedBytesAreReadStepByStep) {
    Run(R"(
        local reader = CodedInputStream('\5\0\0\0\2\0\2hi' .. '\7\0\0\0')
        local limit = reader:PushLimit(reader:ReadLength())
        local tag = reader:ReadTag()
        assert(TagWrapper.GetTagWrapType(tag) == TagWrapper.TagType.String)
        assert(reader:ReadString() == 'hi' and reader.ReachedLimit)
        assert(not pcall(reader.PopLimit, reader, 1000) and not pcall(reader.PopLimit, reader, 0))
        reader:PopLimit(limit)
        assert(reader:ReadInt() == 7 and reader.ReachedLimit)
        assert(TagWrapper.basicTypeName.string == TagWrapper.TagType.String)
    )");
}

TEST_F(LocalDataOfScripts, FilesComeByTheirAddress) {
    const std::string folder = engine.GetHost().WritableFolder();
    engine::Files::Write(folder + "/the notice.txt", "news");
    // The file name holds a real space, so the loader must decode %20 to find it.
    const std::string address = "file://" + folder + "/the%20notice.txt";
    Run("notice = Framework.WWWLoader.Instance:LoadAsync('" + address + R"(')
        assert(notice.WWW == nil)
        foreign = Framework.WWWLoader.Instance:LoadAsync('file:///proc/self/environ')
        missing = Framework.WWWLoader.Instance:LoadAsync('none', function(resource) failure = resource.WWW.error end)
    )");
    // The rounds sleep in real time as well as stepping the engine. The bound of 5000 makes a load
    // that never ends fail in the checks below instead of hanging.
    for (int i = 0; i < 5000 && Global("notice.IsValid and foreign.IsValid and missing.IsValid") != "true"; ++i) {
        Framework::WWWLoader::Instance().Update();
        engine.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Text, byte count and error are joined, so "news4" also proves that the error is empty.
    EXPECT_EQ(Global("notice.WWW.text .. #notice.WWW.bytes .. notice.WWW.error"), "news4");
    EXPECT_EQ(Global("notice.Path"), address);
    EXPECT_EQ(Global("failure ~= ''"), "true");
    EXPECT_EQ(Global("foreign.WWW.text .. foreign.WWW.error"), "/proc/self/environ is none of the client's own places");
    Run("assert(not pcall(Framework.WWWLoader.Instance.LoadAsync, Framework.WWWLoader.Instance, "
        "'/proc/self/environ'))");
}

// Unset texts must be nil, because an empty text counts as true in Lua.
TEST_F(LocalDataOfScripts, TextsThatNobodyHasSetAreNil) {
    Run(R"(
        assert(Framework.ModelManager.Instance:CreateModel('').ResourcePathKey == nil)
        local texts = JsonDictionaryData()
        texts:SetKeyValue('title', nil)
        assert(texts:GetByKey('title') == nil)
    )");
}

TEST_F(LocalDataOfScripts, ManagersStayForThoseWhoHoldThem) {
    using Downloads = Framework::AssetBundleDownloadManager;
    Downloads::Make(Framework::BundleAddresses("/app"));
    Run(R"(
        downloads = Framework.AssetBundleDownloadManager.Instance
        resources, optional = Framework.ResourceManager.Instance, Client.OptionalResourceManager.Instance
        downloads.Totalbyte = 7
    )");
    // New managers replace the current ones while the script still holds the first. Its references
    // must go on working and must not switch to the successors.
    for (int i = 0; i < 3; ++i) {
        Downloads::Make(Framework::BundleAddresses("/app"));
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        Client::OptionalResourceManager::Make();
    }
    // The 7 is what the script stored, the 0 is the number of asset names and the rest is the
    // answer of IsValid.
    EXPECT_EQ(Global("downloads.Totalbyte .. #resources.AssetNames .. tostring(optional:IsValid('a'))"), "70true");
    EXPECT_EQ(Global("Framework.AssetBundleDownloadManager.Instance.Totalbyte"), "0");
}

// CalculateSize must agree with what WriteTo really writes. Merging nil changes nothing, and the
// coordinates left out of Position become 0 in EPosition.
TEST_F(LocalDataOfScripts, RecordsReadAndWriteThemselves) {
    Run(R"(
        local text = GameConfiguration.LoadingTextTemplate()
        text.Id = 5
        local stream = CodedOutputStream()
        text:WriteTo(stream)
        assert(#stream.Bytes == text:CalculateSize() and text:GetId() == 5)
        local copy = GameConfiguration.LoadingTextTemplate()
        copy:MergeFrom(text)
        copy:MergeFrom(nil)
        assert(copy.Id == 5)
        local effect = GameConfiguration.GFXEffectData()
        effect.Position = {X = 5}
        assert(effect.EPosition == Vector3(5, 0, 0))
    )");
}

TEST_F(LocalDataOfScripts, ObjectsTakeFunctionsAndShowTheirKind) {
    Run(R"(
        local object = SceneObject('moving')
        local tween = object:AddComponent('TweenPosition')
        done = 0
        local function count() done = done + 1 end
        tween.duration = 0.1
        tween:SetOnFinished(count)
        tween:AddOnFinished(function() done = done + 10 end)
        tween:RemoveOnFinished(count)
        tween:PlayForward()
        assert(Framework.ResourceUtility.ConvertObjectToGameObject(object) == object)
        assert(Framework.ResourceUtility.ConvertObjectToMesh(object) == nil)
        local model = Framework.ModelManager.Instance:CreateModel('missing')
        model:AttachChild(object.transform)
        assert(model:GetChildCount() == 1)
    )");
    engine.StepFrames(10, 0.1);
    // `count` was set and then removed, so one run of the remaining function gives 10. With 11 the
    // removal would have failed, and with 20 the tween would have finished twice.
    EXPECT_EQ(Global("done"), "10");
}

}  // namespace
