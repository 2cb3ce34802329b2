#pragma once
#include <initializer_list>
#include <string_view>
#include <vector>

// A screen with something in it, for its picture.
struct Sample {
  std::string_view name;
  void (*open)();
  bool hasPlace = false;  // shows a place with characters
};

std::vector<Sample>& Samples();

// A file of samples ends with its list: `const AddSamples samples{{"battle-won", ShowWin, true}, ...};`
struct AddSamples {
  AddSamples(std::initializer_list<Sample> more) { Samples().insert(Samples().end(), more); }
};

// Of the list among them.
inline constexpr std::string_view kSampleRow =
    R"(SampleRow: row x92 pad=14,8 gap=18 fill=well radius=14 edge=line edge-width=1
  icon: ItemIcon 76x76
  name: text wide middle
  count: number middle dim)";
