#include "platform/device/Device.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "../objects/Recorder.h"
#include "TempFolder.h"
#include "platform/device/CopiedInstead.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/device/Launch.h"
#include "platform/device/TestStore.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// A desktop with a program for some kinds of links. It must stand before anybody asks for the first time.
struct Desk {
  Desk() {
    fs::create_directories(folder / "applications");
    std::ofstream(folder / "applications/opener.desktop")
        << "[Desktop Entry]\nType=Application\nName=Opener\nExec=true %u\n";
    std::ofstream list(folder / "applications/mimeapps.list");
    list << "[Default Applications]\n";
    for (const char* scheme : {"https", "market", "sms"})
      list << "x-scheme-handler/" << scheme << "=opener.desktop\n";
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
  }
  ~Desk() { fs::remove_all(folder); }
  fs::path folder = fs::temp_directory_path() / ("dovi-desk-" + std::to_string(getpid()));
} const desk;

// Programs of that name in the PATH that write down how they were called.
class DeviceTest : public WorldTest {
 protected:
  DeviceTest() {
    Folders::SetData(folder.path);
    Device::Reset();
    std::string script = "#!/bin/sh\nfor a in \"$@\"; do printf '[%s]' \"$a\"; done > " + Calls().string() +
                         ".new\nmv " + Calls().string() + ".new " + Calls().string() + "\n";
    for (const char* name : {"xdg-open", "notify-send"}) {
      Files::Replace(folder.path / name, script);
      fs::permissions(folder.path / name, fs::perms::owner_all);
    }
    path = getenv("PATH");
    setenv("PATH", (folder.path.string() + ":" + path).c_str(), 1);
  }
  ~DeviceTest() override { setenv("PATH", path.c_str(), 1); }

  fs::path Calls() const { return folder.path / "calls"; }
  std::string Called() {
    for (int i = 0; i < 3000 && !fs::exists(Calls()); ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::string text = Files::Read(Calls()).value_or("nothing");
    fs::remove(Calls());
    return text;
  }

  TempFolder folder;
  std::string path;
};

TEST_F(DeviceTest, LinksOpenWithoutAShellAndOnlyWithAnExpectedScheme) {
  auto& links = *Device::I().links;
  EXPECT_TRUE(links.Open("https://a.b/?q=$(touch%20x)&r=';\"|`"));
  EXPECT_EQ(Called(), "[https://a.b/?q=$(touch%20x)&r=';\"|`]");
  EXPECT_TRUE(links.Open("market://details?id=x", "market"));
  EXPECT_EQ(Called(), "[market://details?id=x]");
  for (const char* bad : {"", "file:///etc/passwd", "market://details", "--help", "https", "javascript:1",
                          "https://a b", "https://a\n", "/bin/sh", ":x"})
    EXPECT_FALSE(links.Open(bad)) << bad;
}

TEST_F(DeviceTest, ALinkWithoutAProgramLiesInTheClipboardAndThePlayerHearsOfIt) {
  OnCopiedInstead().Add([](const std::string&) { Tell("told"); });
  EXPECT_FALSE(Device::I().links->Open("file:///etc/passwd"));
  EXPECT_EQ(Told(), "");
  EXPECT_FALSE(Device::I().links->Open("tg://resolve?domain=arash", "tg"));
  EXPECT_EQ(Told(), "told");
  EXPECT_EQ(Device::I().clipboard->Text(), "tg://resolve?domain=arash");
  EXPECT_FALSE(fs::exists(Calls()));
  EXPECT_TRUE(Device::I().links->Open("tg://resolve?domain=arash", "tg", "https://a.b/arash"));
  EXPECT_EQ(Called(), "[https://a.b/arash]");
  EXPECT_EQ(Told(), "");
}

TEST_F(DeviceTest, AMessageIsWrittenToANumberOnly) {
  auto& sms = *Device::I().sms;
  EXPECT_TRUE(sms.Compose("+98 912-000", "کد 1&2"));
  EXPECT_EQ(Called(), "[sms:+98912000?body=%DA%A9%D8%AF%201%262]");
  EXPECT_FALSE(sms.Compose("12?body=x", "text"));
  EXPECT_FALSE(sms.Compose("", "text"));
}

TEST_F(DeviceTest, RemindersAreShownAtTheirTimeUnlessCancelled) {
  auto& notifications = *Device::I().notifications;
  DateTime now = Clock::LocalNow();
  auto at = [&](double seconds) {
    return Notification{
        .channel = "game", .title = "--title", .text = "<b>", .time = now + TimeSpan::FromSeconds(seconds)};
  };
  EXPECT_EQ(notifications.Schedule(at(1)), 0);
  notifications.RegisterChannel({"game", "Game", ""});
  int cancelled = notifications.Schedule(at(2));
  notifications.Schedule(at(5));
  notifications.Cancel(cancelled);
  Step(4, 1);
  EXPECT_FALSE(fs::exists(Calls()));
  Step(2, 1);
  EXPECT_EQ(Called(), "[--][--title][&lt;b>]");
}

TEST_F(DeviceTest, EachInstallationHasAnIdOfItsOwn) {
  std::string id = Device::I().info().uniqueId;
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(Device::I().info().uniqueId, id);
  TempFolder other;
  Folders::SetData(other.path);
  EXPECT_NE(Device::I().info().uniqueId, id);
  Folders::SetData(folder.path);
  EXPECT_EQ(Device::I().info().uniqueId, id);
  EXPECT_GT(Device::I().info().memoryMegabytes, 100);
}

TEST_F(DeviceTest, TheTestStoreRemembersWhatWasNotConsumed) {
  auto listen = [](Billing& store) {
    store.onSupported.Add([] { Tell("supported"); });
    store.onNotSupported.Add([](const std::string&) { Tell("unsupported"); });
    store.onPurchased.Add([](const StorePurchase& p) { Tell("bought:" + p.productId + ":" + p.payload); });
    store.onPurchaseFailed.Add([](const std::string& why) { Tell(why); });
    store.onConsumed.Add([](const StorePurchase& p) { Tell("consumed:" + p.payload); });
    store.onConsumeFailed.Add([](const std::string&) { Tell("not consumed"); });
    store.onInventory.Add(
        [](const std::vector<StorePurchase>& owned, const std::vector<StoreProduct>& products) {
          Tell(std::to_string(owned.size()) + "/" + std::to_string(products.size()));
        });
  };
  auto store = std::make_unique<TestStore>();
  listen(*store);
  store->purchaseAnswers = {TestStore::Answer::Canceled, TestStore::Answer::Silence};
  store->Initialize("key");
  for (int i = 0; i < 4; ++i) store->Purchase("gem1", "order7");
  EXPECT_EQ(Told(), "");  // never within the call
  Step();
  EXPECT_EQ(Told(), "supported User canceled bought:gem1:order7 Item already owned");

  store->Purchase("gem2", "late");  // its answer finds nobody
  store = std::make_unique<TestStore>();
  listen(*store);
  store->QueryInventory({"gem1", "gem2", "gem3"});
  store->Consume("gem1");
  store->Consume("gem1");
  store->service = TestStore::Service::NotSupported;
  store->Initialize("key");
  Step();
  EXPECT_EQ(Told(), "1/3 consumed:order7 not consumed unsupported");
}

TEST_F(DeviceTest, AReceiptOfTheTestStoreIsGoodForItsOwnPurchaseOnly) {
  static std::string token;
  TestStore store;
  store.onPurchased.Add([](const StorePurchase& purchase) { token = purchase.token; });
  store.Initialize("key");
  store.Purchase("gem1", "order7");
  Step();
  EXPECT_TRUE(TestStore::IsReceipt(token, "gem1", "order7", "key"));
  EXPECT_FALSE(TestStore::IsReceipt(token, "gem3", "order7", "key"));
  EXPECT_FALSE(TestStore::IsReceipt(token, "gem1", "order8", "key"));
  EXPECT_FALSE(TestStore::IsReceipt(token, "gem1", "order7", "other"));
  EXPECT_FALSE(TestStore::IsReceipt("", "gem1", "order7", "key"));
  EXPECT_FALSE(TestStore::IsReceipt(token.substr(0, token.size() - 1), "gem1", "order7", "key"));
}

TEST_F(DeviceTest, AMissingProgramIsAFailure) { EXPECT_FALSE(Launch({"no-such-program-here", "x"})); }

}  // namespace
}  // namespace platform
