// How fast the data tree is read, written and changed.
#include <benchmark/benchmark.h>

#include "bench/Rows.h"
#include "framework/data/FlexData.h"

namespace framework {

using namespace bench;
namespace {

// A player's data, as wide and deep as saves are: inventories, histories, statistics.
std::string TreeOf(size_t bytes) {
  JsonObject root;
  for (size_t size = 0, part = 0; size < bytes; ++part) {
    JsonObject items;
    for (size_t i = 0; i < 100; ++i) {
      JsonObject item;
      item["Id"] = fmt::format("item_{}", i);
      item["Count"] = i * 7;
      item["Owned"] = i % 3 == 0;
      item["Title"] = "یک متن فارسی با چند واژه";
      item["ExpiryTime"] = "12/25/2026 6:05:09 PM";
      item["Stats"] = {{"Wins", i}, {"Losses", i / 2}, {"Rate", "0.25"}};
      items[fmt::format("{}", i)] = std::move(item);
    }
    size += WriteJson(items).size();
    root[fmt::format("Part{}", part)] = std::move(items);
  }
  return boost::json::serialize(root);
}

void PrintReadAndWrite() {
  std::string text = TreeOf(1 << 20);
  double library =
      BestOf(40, [&] { benchmark::DoNotOptimize(boost::json::serialize(boost::json::parse(text))); });
  double tree = BestOf(40, [&] { benchmark::DoNotOptimize(FlexData::Parse(text).ToString()); });
  Rows::Print("Data tree of 1 MB read and written, against the JSON library alone",
              fmt::format("{:.2f} times ({:.1f} ms)", tree / library, tree * 1000), "<= 2 times",
              tree <= 2 * library);
}

double SecondsPerChange(size_t bytes) {
  FlexData diff;
  FlexData tree = FlexData::Pars(ParseJsonObject(TreeOf(bytes)), diff);
  constexpr int kChanges = 20'000;
  int value = 0;
  double seconds = BestOf(20, [&] {
    for (int i = 0; i < kChanges; ++i) tree["Part0"]["50"]["Count"].SetInt(++value);
  });
  return seconds / kChanges;
}

void PrintChange() {
  double small = SecondsPerChange(64 << 10), large = SecondsPerChange(4 << 20);
  Rows::Print("Change of one leaf, in a tree of 4 MB against one of 64 KB",
              fmt::format("{:.2f} times ({:.0f} ns)", large / small, large * 1e9), "<= 1.5 times",
              large <= 1.5 * small);
}

const Rows rows([] {
  PrintReadAndWrite();
  PrintChange();
});

}  // namespace
}  // namespace framework
