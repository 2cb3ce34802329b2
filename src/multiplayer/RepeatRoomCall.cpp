/*
 * Sorts failed room calls by the exception's name, or by the code that a RoomRefusal carries, and
 * finds the words for them.
 */
#include "multiplayer/RepeatRoomCall.h"

#include "tables/MessageTable.h"
#include "tables/Messages.h"

using System::Linq::EnumExtensions;

RoomRefusal::RoomRefusal(GameSlice::eErrorCode code)
    : std::runtime_error(EnumExtensions::GetErrorMessage(code)), code(code) {}

bool IsRoomGone(const std::exception_ptr& failure) {
  const std::string name = NameOf(failure);
  return name == "ObjectNotExistException" || name == "ObjectNotFoundException";
}

std::string TextForPlayer(const std::exception_ptr& failure) {
  // RoomRefusal is itself a std::exception, so its handler has to stand first.
  try {
    std::rethrow_exception(failure);
  } catch (const RoomRefusal& refusal) {
    return refusal.what();
  } catch (const std::exception&) {
    // Without a row under the exception's name, the text is that of FAILURE.
    const auto row = TBL::MessageTable::ErrorMessage::Find(NameOf(failure));
    return row ? row->Text : EnumExtensions::GetErrorMessage(GameSlice::eErrorCode::FAILURE);
  }
}
