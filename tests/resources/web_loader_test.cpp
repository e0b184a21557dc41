/*
 * Tests the web loader against a local HTTP server that counts requests and can stall. Requests
 * for the same address share one resource, which counts its users. Downloads advance only with the
 * loader's Update, which Until calls before each check.
 */
#include "resources/web_loader.h"

#include "sample/server/http_server.h"
#include "tests/engine/assets/asset_folder.h"

namespace Framework {
namespace {

using namespace base;

class WebLoaderTest : public engine::AssetTest {
protected:
    void Until(const std::function<bool()>& condition) {
        Await([&] {
            loader.Update();
            return condition();
        });
    }
    WWWResource::Callback Note(const std::string& name) {
        return [this, name](WWWResourceRef resource) { calls += name + "=" + resource->WWW()->Bytes() + " "; };
    }

    sample::HttpServer server;
    WWWLoader& loader = WWWLoader::Instance();
    std::string calls;
};

TEST_F(WebLoaderTest, OneDownloadServesAll) {
    server.Serve("/file", "content");
    auto first = loader.LoadAsync(server.Url("/file"), Note("1")),
         second = loader.LoadAsync(server.Url("/file"), Note("2"));
    EXPECT_EQ(first, second);
    EXPECT_EQ(first->ReferenceCount, 2);
    Until([&] { return first->IsValid(); });
    EXPECT_EQ(calls, "1=content 2=content ");
    // The content is there already, so the callback runs within LoadAsync, without an update.
    loader.LoadAsync(server.Url("/file"), Note("3"));
    EXPECT_EQ(calls, "1=content 2=content 3=content ");
    EXPECT_EQ(server.Requests("/file"), 1);

    // At the highest value, a further request must leave the count as it is, since adding 1 would
    // overflow.
    first->ReferenceCount = INT32_MAX;  // scripts can set it
    EXPECT_EQ(loader.LoadAsync(server.Url("/file"))->ReferenceCount, INT32_MAX);
    // Restores the count of the three requests made above, so that three releases bring it to 0.
    first->ReferenceCount = 3;

    for (int i = 0; i < 3; ++i) loader.Unload(first);
    EXPECT_FALSE(first->IsValid());
    EXPECT_EQ(first->ReferenceCount, 0);
    loader.Unload(first);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "资源重复卸载: " + server.Url("/file")));
    EXPECT_FALSE(loader.LoadAsync(""));
}

TEST_F(WebLoaderTest, TheEleventhWaitsForAPlace) {
    server.Serve("/stuck", "xx", sample::HttpServer::StallsHalfWay);
    server.Serve("/quick", "quick");
    std::vector<WWWResourceRef> stuck;
    // Different queries make nine separate downloads that never end. With the tenth, all places
    // are taken, and the eleventh can start only when the quick one is done.
    for (int i = 0; i < 9; ++i) stuck.push_back(loader.LoadAsync(server.Url("/stuck?" + std::to_string(i))));
    for (int i = 0; i < 9; ++i) server.Serve("/stuck?" + std::to_string(i), "xx", sample::HttpServer::StallsHalfWay);
    auto tenth = loader.LoadAsync(server.Url("/quick")), eleventh = loader.LoadAsync(server.Url("/none"));
    loader.Update();
    EXPECT_TRUE(tenth->WWW() && !eleventh->WWW());
    Until([&] { return eleventh->IsValid(); });
    // A failed download also becomes valid, and the error tells it apart.
    EXPECT_NE(eleventh->WWW()->Error(), "");
    loader.Fini();
}

}  // namespace
}  // namespace Framework
