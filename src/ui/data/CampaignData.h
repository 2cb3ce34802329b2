#pragma once
#include "network/requests/CharacterRequests.h"
#include "ui/rewards/RewardItemCollection.h"

// What the campaign's screens are opened with, for whoever leads there.

enum class HuntType : std::int32_t { Normal = 0, Hard = 1, Request = 3, Exploration = 4, Rank = 5, None = 6 };

// The part of the campaign's page to show, and the stage to point at. Without a part the page opens where the player
// left it.
struct CampaignData {
  static constexpr int kNone = -1;

  HuntType _huntType = HuntType::None;
  int _target_ChapterId = kNone;
  int _target_index = kNone;  // the stage's `HuntGroup`, or the exploration's id

  void ClearValue() { _target_ChapterId = _target_index = kNone; }
  void SetValue(const CampaignData& other) {
    if (other._huntType != HuntType::None) _huntType = other._huntType;
    _target_ChapterId = other._target_ChapterId;
    _target_index = other._target_index;
  }
};

struct CampaignRankInfos {
  CampaignRankBasicInfo _basicInfo;
  CharacterRequests::Rankers _rankLists;
};

// Rewards that the player can look at before they are earned.
struct CampaignStageRewardInfoClass {
  enum class eParentPageType { Campaign, Mission };

  RewardItemCollection _collection;
  bool _isRewardState = false;  // they can be taken; else the window says that something is missing
  eParentPageType _parentPageType = eParentPageType::Campaign;
};
