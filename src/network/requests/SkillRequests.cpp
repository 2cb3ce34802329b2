/*
 * Sends changes of skill presets and skill upgrades, each as one Ask that gets the caller's
 * callbacks unchanged. The request fields are filled by position, so the order in the braces
 * decides what the server reads, and two swapped ints would still compile.
 */
#include "network/requests/SkillRequests.h"

#include "network/Request.h"

using namespace GameSlice::GameServer;

void SkillRequests::RequestSkillPresetChange(int _preset_id, Callback<bool> received, RequestFailed exception) {
  Ask<CharacterSkillGroupChange>({{}, _preset_id}, received, exception);
}

// Braces refuse narrowing: making preset_id an int needs a request field at least as wide.
void SkillRequests::RequestSkillChange(std::int16_t preset_id, int skill_group_id, int skill_id,
                                       Callback<bool> received, RequestFailed exception) {
  // The server's names are one off: its group is the preset, its skill the group, and its sub-skill the skill.
  Ask<CharacterSkillChange>({{}, preset_id, skill_group_id, skill_id}, received, exception);
}

// The item's uid has 64 bits: one such as 5000000000 would not fit in an int on the way.
void SkillRequests::RequestItemSkillUpgrade(std::int64_t itemuid, int _skill_id, Callback<bool> received,
                                            RequestFailed exception) {
  Ask<ItemSkillUpgrade>({{}, itemuid, _skill_id}, received, exception);
}

void SkillRequests::RequestCharacterSkillUpgrade(int _skill_id, Callback<bool> received, RequestFailed exception) {
  Ask<CharacterSkillUpGrade>({{}, _skill_id}, received, exception);
}

void SkillRequests::RequestCompanionSkillUpgrade(int companionid, int skill_id, Callback<bool> received,
                                                 RequestFailed exception) {
  Ask<CompanionSkillUpGrade>({{}, companionid, skill_id}, received, exception);
}

// Takes the same arguments as RequestCompanionSkillUpgrade; only the operation named in Ask sets
// the two apart.
void SkillRequests::RequestCompanionSkillMaxUpgrade(int companionid, int skill_id, Callback<bool> received,
                                                    RequestFailed exception) {
  Ask<CompanionSkillMaxUpGrade>({{}, companionid, skill_id}, received, exception);
}
