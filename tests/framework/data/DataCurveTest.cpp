#include "framework/data/DataCurve.h"

#include <gtest/gtest.h>

#include <locale>

using namespace framework;

namespace {

struct German : std::numpunct<char> {
  char do_decimal_point() const override { return ','; }
};

TEST(DataCurve, StraightLinesAndFlatEnds) {
  // Texts are read and written in one form, wherever the device is from.
  std::locale former = std::locale::global(std::locale(std::locale(), new German));
  EXPECT_EQ(DataCurve::Pars("10,3,0,1.5,")->ToString(), "0,1.5,10,3,");
  std::locale::global(former);

  auto curve = DataCurve::Pars("0,1,10,3,").value();
  const std::pair<float, float> cases[] = {{5, 2}, {-1, 1}, {0, 1}, {20, 3}, {10, 3}, {2.5f, 1.5f}};
  for (auto [time, value] : cases) EXPECT_EQ(curve.Evalulate(time), value) << time;
  EXPECT_EQ(curve.MinTime(), 0);
  EXPECT_EQ(curve.MaxTime(), 10);
  curve.Remove(10);
  curve.AddValue(0, 8);
  EXPECT_EQ(curve.Evalulate(100), 8);
  curve.Clear();
  EXPECT_EQ(curve.Evalulate(100), 0);
  EXPECT_EQ(DataCurve(4).Evalulate(1), 4);
}

TEST(DataCurve, LinesBetweenTwoValuesEndAtThem) {
  const std::pair<float, float> cases[] = {
      {DataCurve::Clamp01(-2.f), 0},
      {DataCurve::Clamp01(0.3f), 0.3f},
      {DataCurve::Clamp01(7.f), 1},
      {DataCurve::Lerp(10.f, 20.f, 0.5f), 15},
      {DataCurve::Lerp(10.f, 20.f, 3.f), 20},
      {DataCurve::Lerp(0, 5, 0.5f), 2.5f},
      {DataCurve::InverseLerp(0, 2, 1), 0.5f},
      {DataCurve::InverseLerp(10.f, 20.f, 15.f), 0.5f},
      {DataCurve::InverseLerp(20.f, 10.f, 12.f), 0.8f},
      {DataCurve::InverseLerp(10.f, 20.f, 0.f), 0},
      {DataCurve::InverseLerp(5.f, 5.f, 9.f), 0},
  };
  for (auto [value, expected] : cases) EXPECT_FLOAT_EQ(value, expected);
}

TEST(DataCurve, OddTexts) {
  EXPECT_EQ(DataCurve::Pars("0,1,10,")->ToString(), "0,1,");
  EXPECT_EQ(DataCurve::Pars(",,0,,1,0,2")->ToString(), "0,2,");
  EXPECT_EQ(DataCurve::Pars("")->Count(), 0);
  for (const char* bad : {"0,x,", "x", "0,1,nan,1"}) EXPECT_FALSE(DataCurve::Pars(bad)) << bad;
}

}  // namespace
