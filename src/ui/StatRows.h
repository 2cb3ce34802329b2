#pragma once
#include "battle/stats/StatusManager.h"
#include "engine/widgets/Box.h"

#include <vector>

// A line of a list of values: what it is, and how much.
class CharacterStatInfoElement : public Component {
 public:
  Ref<Text> _titleText, _infoText;

  void Set(std::string title, std::string info);
  static ComponentParts Parts();
};

// What the panels of characters tell of their stats.
namespace StatRows {

struct Row {
  int title;  // its UI text
  float value;
  float ofItems = 0;  // the part that comes from items, told apart where there is one
};

std::vector<Row> OfPlayer(const Tolvane::Status::StatusManager& status);
std::vector<Row> OfCompanion(const Tolvane::Status::StatusManager& status, int mainElement);
// As many copies of the template as there are rows.
void Show(const Ref<CharacterStatInfoElement>& element, const std::vector<Row>& rows);

}  // namespace StatRows
