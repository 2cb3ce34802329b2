/*
 * Lists the places where an item can be got, with a button that leads to each. The widget checks
 * the item, then pairs the drop types of its row with their values and fills one list element per
 * pair. An element looks the type up in places and lets LinkTo turn it into a Link, either a way
 * to a campaign stage, a screen or a content, or a closed one that can tell why. Following an open
 * link from the widget's list can also register the item for tracking while the player has too few
 * of it.
 */
#include "ui/items/AcquisitionPathWidget.h"

#include "core/Global.h"
#include "player/HeldItems.h"
#include "player/MonsterHunt.h"
#include "player/NotificationManager.h"
#include "tables/CompanionMissionTable.h"
#include "tables/Messages.h"
#include "tables/TableIndex.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/CampaignData.h"
#include "ui/data/CharacterManagementDataType.h"

#include <functional>

using TBL::HuntTable::ChapterInfo;
using TBL::HuntTable::MonsterHunt;
using UIExtension::TextExtension;

namespace {

// What the number beside a kind of place means.
enum class Of { Nothing, Chapter, Stage, FirstChapter, HardChapter, Exploration };

// The kinds of places. What isn't a stage of the campaign is a content, or a screen of its own.
struct Place {
  // LinkTo tries the members in this order: a value other than Nothing leads to a stage, then
  // comes the screen, then the content. A row with none of them, such as type 13, has a title but
  // a closed button.
  int type;
  int title = 0;
  Of value = Of::Nothing;
  int content = 0;
  std::string_view screen = {};
  std::optional<CharacterManagementType> tab = {};
};

constexpr int kNowhere = 1;  // it can be got, but nothing leads there
// Type 16 has both a screen and a content: LinkTo takes the screen, and the content only goes to
// the button's _contentsManagerIndex.
constexpr Place places[] = {
    {2, 160098, Of::Nothing, 1001},
    {3, 160099, Of::Chapter},
    {4, 160099, Of::Stage},
    {5, 160100, Of::FirstChapter},
    {6, 160101, Of::HardChapter},
    {7, 160101, Of::Stage},
    {8, 160102, Of::Nothing, 1003},
    {9, 160103, Of::Exploration},
    {10, 160104, Of::Nothing, 1006},
    {11, 160105, Of::Nothing, 1007},
    {12, 160106, Of::Nothing, 1008},
    {13, 160107},
    {14, 160108},
    {15, 160109, Of::Nothing, 1012},
    {16, 160110, Of::Nothing, 1012, "Widgets/SmithyExtractWidget"},
    {17, 0, Of::Nothing, 0, "CharacterManagementPage"},
    {18, 0, Of::Nothing, 0, "CharacterManagementPage", CharacterManagementType::skill},
    {19, 0, Of::Nothing, 0, "CharacterManagementPage", CharacterManagementType::inven},
    {20, 0, Of::Nothing, 0, "CharacterManagementPage", CharacterManagementType::attribGem},
    {21, 0, Of::Nothing, 0, "CompanionManagementPage1"},
    {22, 0, Of::Nothing, 1010},
    {23, 0, Of::Nothing, 1031},
    {24, 0, Of::Nothing, 1009},
};

const Place* FindPlace(int type) {
  const auto* const found = std::ranges::find(places, type, &Place::type);
  return found == std::end(places) ? nullptr : found;
}

ChapterInfo::Handle FindChapter(int id) {
  return ChapterInfo::FindIf([id](const ChapterInfo& row) { return row.ChapterID == id; });
}

TBL::CompanionMissionTable::LocalMissionTime::Handle FindMission(int id) {
  return TBL::CompanionMissionTable::LocalMissionTime::FindIf(
      [id](const auto& row) { return row.LocalMissionID == id; });
}

std::string NameOf(Of kind, int value) {
  if (kind == Of::Stage) {
    const auto stage = MonsterHunt::Find(value);
    return stage ? stage->Hunt_Title : "";
  }
  if (kind == Of::Exploration) {
    const auto mission = FindMission(value);
    return mission ? mission->LocalMissionName : "";
  }
  const auto chapter = FindChapter(value);
  return chapter ? chapter->ChapterName : "";
}

using UIExtension::Table::MonsterHunt::ConditionFunction;
using UIExtension::Table::MonsterHunt::HuntCondition;
using UIExtension::Table::MonsterHunt::MessageFunction;

const MonsterHunt* FirstStage(int chapter) {
  const auto stages = TableIndex<&MonsterHunt::ChapterID>::Find(chapter);
  return stages.empty() ? nullptr : stages.front();
}

// The last stage of a chapter that can be played now, or the first one.
const MonsterHunt* LastPlayable(int chapter) {
  // Searched from the back: of stages A, B and C with A and B playable, B is found. If none is
  // playable, the first stage is still returned, so that ToStage can say what bars it.
  for (const MonsterHunt* stage : TableIndex<&MonsterHunt::ChapterID>::Find(chapter) | std::views::reverse) {
    if (ConditionFunction::IsPlayable(*stage) == HuntCondition::Playable) return stage;
  }
  return FirstStage(chapter);
}

// Expects a kind other than Nothing, as whatever reaches the end is taken for an exploration. Null
// means that there is no such stage, and LinkTo then gives a closed link.
const MonsterHunt* FindStage(Of kind, int value) {
  constexpr int kFirstChapter = 101, kHard = 1;
  if (kind == Of::Chapter) return LastPlayable(value);
  if (kind == Of::Stage) return MonsterHunt::Find(value).get();
  if (kind == Of::FirstChapter) return FirstStage(kFirstChapter);
  if (kind == Of::HardChapter) {
    // The value is the chapter to be cleared beforehand: 105 finds the chapter of type 1 whose
    // Clear_ChapterID is 105, and its first stage is returned.
    const auto chapter = ChapterInfo::FindIf(
        [=](const ChapterInfo& row) { return row.Clear_ChapterID == value && row.ChapterType == kHard; });
    return chapter ? FirstStage(chapter->ChapterID) : nullptr;
  }
  const auto mission = FindMission(value);
  return mission ? FindChapterBoss(mission->Clear_ChaterID) : nullptr;
}

// Where a button leads. One that is closed says why.
struct Link {
  bool isOpen = false;
  // Starts as an action that does nothing, so a press can call it without asking whether it was
  // set.
  std::function<void()> follow = [] {};
};

Link Closed(std::string why) {
  return {false, [why = std::move(why)] { Global::UIManager()->ShowToast(why); }};
}

// Turns what IsPlayable says into a link: the conditions handled here give a closed one with a
// message of their own, anything else an open one to the campaign page. The chapter's row may be
// lacking, so the texts fall back on the stage's LimitLV or an empty name.
Link ToStage(const MonsterHunt& stage, HuntType part, int index) {
  using System::Linq::MessageExtentions;
  constexpr int kOpensAtLevel = 11000205, kClearFirst = 11000183, kOnlyOnce = 11000335;
  const auto chapter = FindChapter(stage.ChapterID);
  switch (ConditionFunction::IsPlayable(stage)) {
    case HuntCondition::LevleLimit:
      return Closed(StringUtil::Format(MessageExtentions::SystemMessage(kOpensAtLevel, "{0}"),
                                       chapter ? chapter->OpenConditionLV : stage.LimitLV));
    case HuntCondition::NoClearChapterCondition:
      return Closed(StringUtil::Format(MessageExtentions::SystemMessage(kClearFirst, "{0}"),
                                       chapter ? NameOf(Of::Chapter, chapter->Clear_ChapterID) : ""));
    case HuntCondition::NoRelease:
      return Closed(MessageFunction::GetMessageReleaseLimit(stage));
    case HuntCondition::OncePlayAble:
      return Closed(MessageExtentions::SystemMessage(kOnlyOnce, ""));
    default:
      break;
  }
  // None means the stage's own Hunt_Type. Explorations pass their part themselves, with the
  // mission's id as the index in place of the stage's HuntGroup.
  const CampaignData target{._huntType = part == HuntType::None ? static_cast<HuntType>(stage.Hunt_Type) : part,
                            ._target_ChapterId = stage.ChapterID,
                            ._target_index = index};
  return {true, [target] { OpenScreen("CampaignPage", target); }};
}

Link LinkTo(const Place& place, int value) {
  if (place.value != Of::Nothing) {
    const MonsterHunt* const stage = FindStage(place.value, value);
    if (!stage) return {};
    if (place.value == Of::Exploration) return ToStage(*stage, HuntType::Exploration, value);
    return ToStage(*stage, HuntType::None, stage->HuntGroup);
  }
  if (!place.screen.empty()) {
    const Value data = place.tab ? Value(CharacterManagementDataType{*place.tab}) : Value();
    return {true, [path = std::string(place.screen), data] { OpenScreen(path, data); }};
  }
  if (place.content == 0) return {};
  return {true, [content = place.content] { OpenContent(content); }};
}

}  // namespace

ComponentParts AcquisitionPathListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(AcquisitionPathListElement, _noLinkItemObject, _itemlinkObject,
                                             _contentstext, _linkButtonUIModule, _diableLinkPanel);
  return {fields, {}};
}

void AcquisitionPathListElement::Set(const AcquisitionPathData& wanted, int DropLocationType, int value) {
  // Runs when an open link is followed. With 10 wanted and 4 held the item is registered; with 10
  // held, no target count or the link state None it isn't. The values are captured as copies, as
  // the press comes after this call has returned.
  const auto track = [wanted, DropLocationType] {
    const bool isMissing = wanted.IsTargetingCount() && HeldItems()[wanted.GetItemId()] < wanted.GetCount();
    if (!isMissing || wanted.GetAcquisitionLinkState() == AcquisitionLinkState::None) return;
    Global::NotificationManager()->RegTrackingItemEvent({.itemid = wanted.GetItemId(),
                                                         .targetcount = wanted.GetCount(),
                                                         .invenuid = wanted.Getinvenuid(),
                                                         .dropLocationType = DropLocationType,
                                                         .acquisitionLinkState = wanted.GetAcquisitionLinkState()});
  };
  SetActive(_noLinkItemObject, DropLocationType == kNowhere);
  SetActive(_itemlinkObject, DropLocationType != kNowhere);
  if (DropLocationType == kNowhere) return;
  const Place* const place = FindPlace(DropLocationType);
  SetText(_contentstext, place ? TextExtension::GetText(place->title, NameOf(place->value, value)) : "");
  SetLinkButton(DropLocationType, value, {this, track});
}

void AcquisitionPathListElement::Set(int DropLocationType, int value) {
  // The link state None makes track return early, so a row filled this way registers nothing.
  Set(AcquisitionPathData(-1, AcquisitionPathData::kNoTarget, AcquisitionLinkState::None), DropLocationType, value);
}

void AcquisitionPathListElement::SetShortcutButton(int DropLocationType, int value) {
  SetActive(_linkButtonUIModule, DropLocationType != kNowhere);
  if (DropLocationType != kNowhere) SetLinkButton(DropLocationType, value, {});
}

// A type that isn't in places gets the default link, which is closed and has no message.
void AcquisitionPathListElement::SetLinkButton(int type, int value, const Callback<>& followed) {
  const Place* const place = FindPlace(type);
  const Link link = place ? LinkTo(*place, value) : Link();
  SetActive(_diableLinkPanel, !link.isOpen);
  if (!_linkButtonUIModule) return;
  const auto press = [link, followed] {
    // A closed link skips this and goes on to follow, which shows its reason if it has one.
    if (link.isOpen) followed();  // first, since the way there may destroy this
    link.follow();
  };
  _linkButtonUIModule->_contentsManagerIndex = place ? place->content : 0;
  _linkButtonUIModule->SetButtonAction(link.isOpen, {_linkButtonUIModule, press});
}

ComponentParts AcquisitionPathWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(AcquisitionPathWidget, _itemIcon, _itemNameText, _acquisitionPathListElement, _emptyMessage);
  return {fields, {}};
}

void AcquisitionPathWidget::InitializeWidget(const Value& acquisitionPathData) {
  const auto* const wanted = acquisitionPathData.Get<AcquisitionPathData>();
  // Set reads the item's row without a check, so an item without one has to end here.
  if (!wanted || !TBL::ItemTable::Item::Find(wanted->GetItemId())) return OnRemoveSelf();
  wanted_ = *wanted;
  Set();
  Widget::InitializeWidget(acquisitionPathData);
}

void AcquisitionPathWidget::Set() {
  const AcquisitionPathData& wanted = *wanted_;
  const auto item = TBL::ItemTable::Item::Find(wanted.GetItemId());
  const std::string count = UIExtension::CountText(HeldItems()[item->Item_ID], wanted.GetCount());
  SetText(_itemNameText, wanted.IsTargetingCount() ? fmt::format("{} ({})", item->Name, count) : item->Name);
  if (_itemIcon) _itemIcon->SetIconByTable(item.get());

  std::vector<std::pair<int, int>> found;
  for (std::size_t i = 0; i < item->DropLocationType.size(); ++i) {
    // Types 3, 0 and 7 give two rows, which pair 3 with the first value and 7 with the third. One
    // index reads both columns, so DropLocationValue has to be at least as long as
    // DropLocationType.
    if (item->DropLocationType[i] != 0) found.emplace_back(item->DropLocationType[i], item->DropLocationValue[i]);
  }
  const auto rows = Global::UIManager()->GetListElementArray(_acquisitionPathListElement, std::ssize(found));
  // Rows and found share the index, so there must not be more rows than were asked for.
  for (std::size_t i = 0; i < rows.size(); ++i) rows[i]->Set(wanted, found[i].first, found[i].second);
  SetActive(_emptyMessage, found.empty());
}
