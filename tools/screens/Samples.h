#pragma once
#include "engine/SceneObject.h"

#include <functional>
#include <span>
#include <string_view>
#include <vector>

// A screen with something in it, for its picture.
struct Sample {
  std::string_view name;
  void (*open)();
  bool hasPlace = false;  // shows a place with characters
};
std::vector<Sample> Samples();
std::span<const Sample> LoginSamples();
std::span<const Sample> CampaignSamples();
std::span<const Sample> DungeonSamples();
std::span<const Sample> TutorialSamples();

// Of the list among them.
inline constexpr std::string_view kSampleRow =
    R"(SampleRow: row x92 pad=14,8 gap=18 fill=well radius=14 edge=line edge-width=1
  icon: ItemIcon 76x76
  name: text wide middle
  count: number middle dim)";

// A fight at its busiest, of one who strikes and one who shoots.
void ShowSwordFight();
void ShowBowFight();
void ShowCutIn();

// All of them belong to a character of level 24.
void SignInForSamples();
// What a player has after some weeks, with this character.
void GiveParty(int character);
// A character of some weeks, with a stand-in server that answers what screens ask.
void SignInAtServer(int character = 1);
void RunUntil(const std::function<bool()>& isSo);
