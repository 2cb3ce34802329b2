/*
 * Looks texts up by id or by name, in the table that the row type picks, and answers with a
 * default where the row is missing.
 */
#include "tables/Messages.h"

#include "tables/LoginMessageTable.h"
#include "tables/MessageTable.h"

namespace System::Linq {

namespace {

constexpr std::int32_t kUnknownError = 1000500;

template <class Row>
std::string TextOf(typename TableRow<Row, std::int32_t>::Key id, std::string_view otherwise) {
  const auto row = Row::Find(id);
  return row ? row->Text : std::string(otherwise);
}

}  // namespace

std::string MessageExtentions::SystemMessage(std::int32_t message_id, std::string_view default_message) {
  return TextOf<TBL::MessageTable::Message>(message_id, default_message);
}

std::string MessageExtentions::UITextMessage(std::int32_t message_id, std::string_view default_message) {
  return TextOf<TBL::MessageTable::UIText>(message_id, default_message);
}

std::string MessageExtentions::LoginTextMessage(std::int32_t message_id, std::string_view default_message) {
  return TextOf<TBL::LoginMessageTable::LoginMessage>(message_id, default_message);
}

// Enum values without a declared name arrive here as digits, such as 42. A name without a row gets
// the login text of kUnknownError, and if that is missing too, the default of LoginTextMessage.
std::string EnumExtensions::GetErrorMessage(std::string_view name) {
  const auto row = TBL::MessageTable::ErrorMessage::Find(name);
  return row ? row->Text : MessageExtentions::LoginTextMessage(kUnknownError);
}

}  // namespace System::Linq
