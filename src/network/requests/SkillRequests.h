#pragma once
#include "network/RequestTypes.h"

// The skills of the character, its items and its companions.
struct SkillRequests {
  void RequestSkillPresetChange(int _preset_id, Callback<bool> received, RequestFailed exception);
  // Puts one of the skills of a group into a preset.
  void RequestSkillChange(std::int16_t preset_id, int skill_group_id, int skill_id, Callback<bool> received,
                          RequestFailed exception);

  void RequestItemSkillUpgrade(std::int64_t itemuid, int _skill_id, Callback<bool> received, RequestFailed exception);
  void RequestCharacterSkillUpgrade(int _skill_id, Callback<bool> received, RequestFailed exception);
  void RequestCompanionSkillUpgrade(int companionid, int skill_id, Callback<bool> received, RequestFailed exception);
  void RequestCompanionSkillMaxUpgrade(int companionid, int skill_id, Callback<bool> received, RequestFailed exception);
};
