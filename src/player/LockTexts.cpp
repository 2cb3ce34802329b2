/*
 * Fetches the texts for locked contents by their message ids and formats the required level or the
 * name into them.
 */
#include "player/LockTexts.h"

#include "core/util/StringUtil.h"
#include "tables/Messages.h"

using System::Linq::MessageExtentions;

std::string OpensAtLevel(int level) {
  return StringUtil::Format(MessageExtentions::SystemMessage(11000205, "{0}"), level);
}

std::string ClearFirst(const std::string& name) {
  return StringUtil::Format(MessageExtentions::SystemMessage(11000183, "{0}"), name);
}

std::string OnlyOnce() { return MessageExtentions::SystemMessage(11000335, ""); }
