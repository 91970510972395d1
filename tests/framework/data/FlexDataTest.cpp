#include "framework/data/FlexData.h"

#include <gtest/gtest.h>

#include <random>

using namespace framework;

// tree["a"] = 5 would compile and change nothing.
static_assert(!std::is_assignable_v<FlexData, int>);

namespace {

// Writes down what it hears, as "listener:name=value".
struct Listener : Tracked {
  std::string heard;
  void Watch(const FlexData& node) {
    node.OnChange().Add(Bind(this, [this](auto& name, auto& value, auto& at) {
      heard += at.Name() + ":" + name + "=" + value + " ";
    }));
  }
  std::string Take() { return std::exchange(heard, {}); }
};

std::string Text(const FlexData& tree) { return WriteJson(tree.ToJObject()); }
JsonObject Json(const char* text) { return ParseJsonObject(text); }

struct SyncedTree {
  explicit SyncedTree(const char* json = "{}") : tree(FlexData::Pars(Json(json), diff)) {}
  FlexData diff, tree;
};

TEST(FlexData, AChangeIsRecordedAndAnnouncedUpwards) {
  SyncedTree synced;
  FlexData coin = synced.tree["Resource"]["Coin"];
  Listener listener;
  for (auto& node : {synced.tree, synced.tree["Resource"], coin}) listener.Watch(node);

  coin.SetInt(7);
  EXPECT_EQ(Text(synced.diff), R"({"Resource":{"Coin":7}})");
  EXPECT_EQ(listener.Take(), "Coin:Coin=7 Resource:Coin=7 ROOT:Coin=7 ");
  synced.diff.Clear();
  coin.SetInt(7);
  EXPECT_EQ(Text(synced.diff), "{}");
  EXPECT_EQ(listener.Take(), "");
}

TEST(FlexData, TheDiffTellsItsOwnerWithTheRightKind) {
  SyncedTree synced;
  struct Owner : Tracked {
    std::string seen;
  } owner;
  synced.diff.OnChange().Add(Bind(owner, [&](auto&, auto&, auto& root) { owner.seen = Text(root); }));
  synced.tree["on"].SetBool(true);
  EXPECT_EQ(owner.seen, R"({"on":true})");
  // A value that has become an object since the last send.
  synced.tree["on"].Clear();
  synced.tree["on"]["level"].SetInt(2);
  EXPECT_EQ(owner.seen, R"({"on":{"level":2}})");
}

TEST(FlexData, ADiffHoldsForAllBelowAndMayBeNone) {
  SyncedTree synced;
  FlexData own, coin = synced.tree["Resource"]["Coin"];
  coin.SetDiff(own);
  coin.SetInt(1);
  EXPECT_EQ(Text(synced.diff), "{}");
  EXPECT_EQ(Text(own), R"({"Resource":{"Coin":1}})");
  synced.tree["Resource"].SetDiff(std::nullopt);
  coin.SetInt(2);
  synced.tree.SetDiff(synced.diff);
  synced.tree["Resource"].SetName("Wallet");
  coin.SetInt(3);
  EXPECT_EQ(Text(synced.diff), R"({"Wallet":{"Coin":3}})");
  EXPECT_EQ(Text(own), R"({"Resource":{"Coin":1}})");
  EXPECT_EQ(Text(synced.tree), R"({"Resource":{"Coin":3}})");
}

TEST(FlexData, JsonRoundTrip) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"a":1,"b":true,"c":"x","d":1.5,"e":null,"f":{"g":2}})",
       R"({"a":1,"b":true,"c":"x","d":"1.5","e":"","f":{"g":2}})"},
      {R"({"big":1790000000000,"least":-9223372036854775808})",
       R"({"big":1790000000000,"least":-9223372036854775808})"},
      {R"({"list":[1,"a"]})", R"({"list":"[\n  1,\n  \"a\"\n]"})"},
      {"", "{}"},
      {"[1]", "{}"},
      {"{broken", "{}"},
  };
  for (auto [in, out] : cases) EXPECT_EQ(Text(FlexData::Parse(in)), out) << in;
  EXPECT_EQ(FlexData::Parse("").Name(), "ROOT");
  EXPECT_EQ(FlexData::Parse(R"({"a":{}})").ToString(), "{\n  \"a\": {}\n}");

  JsonObject account = Json(R"({"text":"{\"a\":1}","object":{"a":1},"odd":5})");
  for (const char* key : {"text", "object"}) EXPECT_EQ(FlexData::Parse(Find(account, key))["a"].asInt(), 1);
  for (const char* key : {"odd", "missing"}) EXPECT_EQ(Text(FlexData::Parse(Find(account, key))), "{}");
}

TEST(FlexData, TypedReadsNeverFail) {
  FlexData tree =
      FlexData::Parse(R"({"word":"abc","number":" 12 ","float":"1,234.5","yes":" TRUE ","big":5000000000})");
  EXPECT_EQ(tree["word"].asFloatDef(3), 0);
  EXPECT_EQ(tree["none"].asFloatDef(3), 3);
  EXPECT_EQ(tree["word"].asIntDef(3), 3);
  EXPECT_EQ(tree["none"].asIntDef(3), 3);
  EXPECT_EQ(tree["big"].asIntDef(3), 3);
  EXPECT_EQ(tree["number"].asInt(), 12);
  EXPECT_EQ(tree["float"].asFloat(), 1234.5f);
  EXPECT_TRUE(tree["yes"].asBool());
  EXPECT_TRUE(tree["word"].asBoolDef(true));
  EXPECT_EQ(tree["none"].asStringDef("d"), "d");
  EXPECT_EQ(tree["word"].asDatetime().ticks, 0);
  EXPECT_TRUE(tree["word"].asJobject().empty());
  EXPECT_FALSE(tree["word"].asEntityName());

  // Dates in both of the forms that servers send.
  DateTime date = DateTime::Of(2026, 12, 25, 18, 5, 9);
  tree["date"].SetDatetime(date);
  EXPECT_EQ(tree["date"].asString(), "12/25/2026 6:05:09 PM");
  EXPECT_EQ(tree["date"].asDatetime(), date);
  tree["date"].SetString("2026-12-25T18:05:09Z");
  EXPECT_EQ(tree["date"].asDatetime(), date);

  tree["entity"].SetEntityName({"Manager", "Economy"});
  EXPECT_EQ(tree["entity"].asString(), "Manager,Economy");
  EXPECT_EQ(tree["entity"].asEntityName()->name, "Economy");
}

TEST(FlexData, ReadingAMissingPathMakesIt) {
  SyncedTree synced;
  Listener listener;
  listener.Watch(synced.tree);
  EXPECT_EQ(synced.tree["a"]["b"].asString(), "");
  EXPECT_EQ(Text(synced.tree), R"({"a":{"b":{}}})");
  EXPECT_EQ(Text(synced.diff), "{}");
  EXPECT_EQ(listener.Take(), "");
  EXPECT_TRUE(synced.tree["a"].Exist("b"));
  EXPECT_FALSE(synced.tree["a"].Exist("B"));
}

TEST(FlexData, SetReplacesInPlaceWithACopy) {
  SyncedTree synced(R"({"a":1,"b":2,"c":3})");
  Listener listener;
  listener.Watch(synced.tree);
  synced.tree.Set("b", "x");
  EXPECT_EQ(listener.Take(), "ROOT:b=x ");
  EXPECT_EQ(Text(synced.diff), R"({"b":"x"})");

  FlexData source = FlexData::Parse(R"({"d":{"e":5}})");
  synced.tree.Set("a", source);
  source["d"]["e"].SetInt(6);
  EXPECT_EQ(Text(synced.tree), R"({"a":{"d":{"e":5}},"b":"x","c":3})");
  EXPECT_EQ(listener.Take(), "");                // an object is neither announced
  EXPECT_EQ(Text(synced.diff), R"({"b":"x"})");  // nor recorded
  synced.tree["a"]["d"]["e"].SetInt(7);          // but changes in it are
  EXPECT_EQ(Text(synced.diff), R"({"b":"x","a":{"d":{"e":7}}})");
  synced.tree.Set("a", synced.tree["a"]["d"]);  // from within what goes
  EXPECT_EQ(Text(synced.tree["a"]), R"({"e":7})");
}

TEST(FlexData, HeldNodesOutliveTheirTree) {
  SyncedTree synced(R"({"a":{"b":1},"c":{"d":1},"e":{"f":1}})");
  FlexData replaced = synced.tree["a"]["b"], cleared = synced.tree["c"]["d"], merged = synced.tree["e"]["f"];
  synced.tree.Set("a", FlexData::Parse(R"({"b":2})"));
  synced.tree["c"].Clear();
  synced.tree.Combine(Json(R"({"e":{"f":3}})"), false, true);
  EXPECT_EQ(replaced.asInt(), 1);
  EXPECT_EQ(cleared.asInt(), 1);
  EXPECT_EQ(merged.asInt(), 3);
  // What is no longer part of the tree changes nothing there and sends nothing.
  replaced.SetInt(8);
  cleared.SetInt(8);
  EXPECT_FALSE(replaced.Parent());
  EXPECT_FALSE(cleared.Parent());
  EXPECT_EQ(Text(synced.tree), R"({"a":{"b":2},"c":{},"e":{"f":3}})");
  EXPECT_EQ(Text(synced.diff), "{}");

  std::optional<FlexData> last = FlexData::Parse(R"({"x":{"y":1}})");
  FlexData leaf = (*last)["x"]["y"];
  last.reset();
  leaf.SetInt(2);
  EXPECT_FALSE(leaf.Parent());
}

TEST(FlexData, ServerMergeIsAnnouncedButNotRecorded) {
  SyncedTree synced(R"({"Resource":{"Coin":1}})");
  Listener listener;
  for (auto& node : {synced.tree, synced.tree["Resource"]}) listener.Watch(node);
  synced.tree.Combine(Json(R"({"Resource":{"Coin":5}})"), false, false);
  EXPECT_EQ(listener.Take(), "Resource:Coin=5 ROOT:Coin=5 ");
  synced.tree.Combine(Json(R"({"Resource":{"Coin":6}})"), false, true);
  EXPECT_EQ(listener.Take(), "Resource:Coin=6 ROOT:Coin=6 Resource:ROOT=6 ROOT:ROOT={\n  \"Coin\": 6\n} ");
  EXPECT_EQ(Text(synced.diff), "{}");
  synced.tree.Combine(FlexData::Parse(R"({"Resource":{"Cash":1}})"), true, false);
  EXPECT_EQ(Text(synced.diff), R"({"Resource":{"Cash":1}})");
}

TEST(FlexData, MergeTakesEveryKindOfValue) {
  SyncedTree synced(R"({"leaf":1,"object":{"x":1},"text":"t"})");
  synced.tree.Combine(
      Json(R"({"leaf":{"child":2},"list":[1],"big":5000000000,"half":0.5,"text":null,"last":true})"), false,
      true);
  EXPECT_EQ(
      Text(synced.tree),
      R"({"leaf":{"child":2},"object":{"x":1},"text":null,"list":"[\n  1\n]","big":5000000000,"half":"0.5","last":true})");
}

TEST(FlexData, AValueGivesWayToWhatIsWrittenBelowIt) {
  SyncedTree synced(R"({"info":null,"count":5})");
  synced.tree["count"]["only"]["read"].asInt();
  EXPECT_EQ(Text(synced.tree), R"({"info":"","count":5})");
  synced.tree["info"]["match"]["id"].SetInt(1);
  EXPECT_EQ(Text(synced.tree), R"({"info":{"match":{"id":1}},"count":5})");
  EXPECT_EQ(Text(synced.diff), R"({"info":{"match":{"id":1}}})");
}

TEST(FlexData, AMergeInsideAMergeLeavesTheOuterOneAsItWas) {
  SyncedTree synced;
  FlexData other;
  struct Owner : Tracked {
  } owner;
  synced.tree["first"].OnChange().Add(
      Bind(owner, [&other](auto&, auto&, auto&) { other.Combine(Json(R"({"x":1})"), false, false); }));
  synced.tree.Combine(Json(R"({"first":1,"second":2})"), false, true);
  EXPECT_EQ(Text(synced.diff), "{}");
  synced.tree["second"].SetInt(3);  // and recording goes on afterwards
  EXPECT_EQ(Text(synced.diff), R"({"second":3})");
}

TEST(FlexData, SubscribersMayTakeTheTreeApart) {
  std::optional<FlexData> tree = FlexData::Parse(R"({"a":{"b":{"c":1}}})");
  struct Owner : Tracked {
  } owner;
  (*tree)["a"]["b"].OnChange().Add(Bind(owner, [&tree](auto&, auto&, auto&) {
    if (tree) tree->Clear();
    tree.reset();
  }));
  (*tree)["a"]["b"]["c"].SetInt(2);
  EXPECT_FALSE(tree);
}

TEST(FlexData, WhoClearsTheDiffLeavesTheNextListenerTheName) {
  SyncedTree synced;
  struct Owner : Tracked {
    std::string heard;
  } owner;
  const std::string name = "A name that is too long to lie in the string itself";
  synced.diff.OnChange().Add(Bind(owner, [&](auto&, auto&, auto&) { synced.diff.Clear(); }));
  synced.diff.OnChange().Add(Bind(owner, [&](auto& changed, auto&, auto&) { owner.heard = changed; }));
  synced.tree[name].SetInt(1);
  EXPECT_EQ(owner.heard, name);
}

TEST(FlexData, WideObjectsFindTheirChildren) {
  FlexData tree;
  for (int i = 0; i < 200; ++i) tree[i].SetInt(i);
  for (int i = 0; i < 200; i += 3) tree.Set(std::to_string(i), -i);
  for (int i = 0; i < 200; ++i) ASSERT_EQ(tree[i].asInt(), i % 3 == 0 ? -i : i);
  EXPECT_EQ(tree.GetProperties().size(), 200u);
  EXPECT_FALSE(tree.Exist("200"));
  EXPECT_EQ(tree.ChangeId(), 267);
}

// What comes from outside may be anything; the sanitizers watch. Whatever was read must
// also be written back soundly.
TEST(FlexData, RandomAndDamagedInput) {
  std::mt19937 random(8);
  auto below = [&random](size_t limit) { return random() % limit; };
  const std::string good =
      R"({"Resource":{"Coin":5,"Gem":-7.25e3},"flag":true,"list":[1,{"a":null}],"name\"":"\u0633\u0001\\ \n","deep":{"e":{"f":""}}})";
  SyncedTree synced;
  int sound = 0;
  for (int round = 0; round < 20'000; ++round) {
    std::string text = good;
    for (size_t i = 0; i <= below(3); ++i) {
      size_t at = below(text.size());
      switch (below(3)) {
        case 0: text[at] = "{}[]\":,0e-\\ x"[below(13)]; break;
        case 1: text.erase(at, below(12)); break;
        default: text.insert(at, text.substr(below(text.size()), below(12)));
      }
      if (text.empty()) text = "{";
    }
    FlexData tree = FlexData::Parse(text);
    std::string written = tree.ToString();
    ASSERT_EQ(written, WriteJsonIndented(tree.ToJObject())) << text;
    ASSERT_EQ(FlexData::Parse(written).ToString(), written) << text;
    sound += written != "{}";
    synced.tree.Combine(tree, below(2), below(2));
  }
  EXPECT_GT(sound, 1000);
  EXPECT_TRUE(ParseJson(synced.tree.ToString()));
  EXPECT_TRUE(ParseJson(synced.diff.ToString()));
  EXPECT_EQ(Text(FlexData::Parse(std::string(1'000'000, '{'))), "{}");
}

}  // namespace
