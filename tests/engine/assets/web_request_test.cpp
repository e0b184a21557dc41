/*
 * Fetches pages from a local HTTP server and files from the data folder through WebRequest, and
 * checks the bytes, the errors, the progress and the callback. Requests go on by themselves once
 * started, while their callbacks wait for a frame of the engine. Most tests therefore step frames
 * until a request is done, and one holds the frames back on purpose.
 */
#include "engine/assets/web_request.h"

#include "sample/server/http_server.h"
#include "tests/engine/assets/asset_folder.h"

namespace engine {
namespace {

using sample::HttpServer;

class WebRequestTest : public AssetTest {
protected:
    // Returns failed requests as well, since they are done too; Error tells them apart.
    std::shared_ptr<WebRequest> Get(const std::string& url, WebOptions options = {}) {
        auto request = WebRequest::Start(url, std::move(options));
        Await([&] { return request->IsDone(); });
        return request;
    }
    HttpServer server;
};

TEST_F(WebRequestTest, BringsFilesFromServersAndFolders) {
    const std::string content(100'000, 'x');
    server.Serve("/a%20file", content);
    // In a plain path, the percent sign and the hash are ordinary characters. In a file URL they
    // are escapes, so %25, %20 and %23 become a percent sign, a space and a hash, and what follows
    // the question mark is dropped.
    Write("50% of #1.txt", "half");
    for (auto& [url, bytes] : std::map<std::string, std::string>{
             {server.Url("/a file"), content},
             {server.Url("/a%20file"), content},
             {engine.GetHost().dataFolder + "/Resources/50% of #1.txt", "half"},
             {"file:" + engine.GetHost().dataFolder + "/Resources/50%25%20of%20%231.txt", "half"},
             {"file://" + engine.GetHost().dataFolder + "/Resources/50%25%20of%20%231.txt?timestamp=5", "half"}}) {
        auto request = Get(url);
        EXPECT_EQ(request->Error(), "") << url;
        EXPECT_EQ(request->Bytes(), bytes) << url;
        EXPECT_EQ(request->DownloadedBytes(), bytes.size());
        EXPECT_EQ(request->Progress(), 1);
    }
}

TEST_F(WebRequestTest, SaysWhatWentWrong) {
    server.Serve("/cut", std::string(1000, 'x'), HttpServer::ClosesHalfWay);
    server.Serve("/stalling", std::string(1000, 'x'), HttpServer::StallsHalfWay);
    server.Serve("/large", std::string(1000, 'x'));
    struct Case {
        std::string url;
        WebOptions options;
        std::string error;
        std::shared_ptr<WebRequest> request = nullptr;
    };
    // The server doesn't answer the greeting of an encrypted connection.
    const std::string neverConnects = server.Url("/").replace(0, 4, "https");
    // The limit of 999 is one byte less than the page has. In the path with %2e%2e, the escapes
    // stand for "..", so it climbs out of the data folder and has to be judged after decoding. The
    // last two texts leave out their first letter, so its case doesn't matter.
    std::vector<Case> cases{{server.Url("/none"), {}, "404"},
                            {server.Url("/cut"), {}, "Transferred a partial file"},
                            {server.Url("/stalling"), {.timeout = 0.2}, "Timeout was reached"},
                            {server.Url("/stalling"), {.stallTimeout = 1}, "Timeout was reached"},
                            {neverConnects, {.stallTimeout = 1}, "Timeout was reached"},
                            {server.Url("/large"), {.mostBytes = 999}, "larger than 999 bytes"},
                            {"http://127.0.0.1:1/", {}, "connect to server"},
                            {engine.GetHost().dataFolder + "/none", {}, "file"},
                            {"/proc/self/environ", {}, "none of the client's own places"},
                            {"file:///proc/self/environ?x#", {}, "none of the client's own places"},
                            {"file:" + engine.GetHost().dataFolder + "/%2e%2e/../..", {}, "own places"},
                            {"FILE:///proc/self/environ", {}, "nsupported protocol"},
                            {"gopher://127.0.0.1/", {}, "nsupported protocol"}};
    // All start before the first is awaited, so that the timeouts run side by side instead of
    // adding up.
    for (Case& each : cases) each.request = WebRequest::Start(each.url, each.options);
    for (Case& each : cases) {
        Await([&] { return each.request->IsDone(); });
        EXPECT_NE(each.request->Error().find(each.error), std::string::npos) << each.url << each.request->Error();
    }
}

TEST_F(WebRequestTest, SaysHowFarItIs) {
    server.Serve("/stalling", std::string(1000, 'x'), HttpServer::StallsHalfWay);
    auto request = WebRequest::Start(server.Url("/stalling"));
    // The server stops after 500 of 1000 bytes, so the request is never done and progress stays at
    // one half. Bytes stays empty meanwhile, rather than giving a part.
    Await([&] { return request->DownloadedBytes() == 500; });
    EXPECT_FLOAT_EQ(request->Progress(), 0.5f);
    EXPECT_EQ(request->Bytes(), "");
}

TEST_F(WebRequestTest, CallsBackUnlessItWasLetGo) {
    server.Serve("/page", "hello");
    int calls = 0;
    // Gets the answer and returns the function that counts it. That one may run after the answer
    // is gone, so it holds a copy of the bytes, and it adds 1 only if they are right.
    auto count = [&](const std::string& bytes, const std::string&) {
        return [&, bytes] { calls += bytes == "hello"; };
    };
    auto kept = WebRequest::Start(server.Url("/page"), {.takeAnswer = count});
    auto dropped = WebRequest::Start(server.Url("/page"), {.takeAnswer = count});
    auto alsoDropped = WebRequest::Start(server.Url("/page"), {.takeAnswer = count});
    dropped = nullptr;
    while (!alsoDropped->IsDone()) std::this_thread::yield();
    // Done but let go before any frame has run, so its callback must be dropped as well.
    alsoDropped = nullptr;
    Await([&] { return calls == 1; });
    // A few more frames, in which a late call from a dropped request would show.
    engine.StepFrames(3);
    EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace engine
