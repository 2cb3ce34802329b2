#include "rpc/encoding/Exceptions.h"

#include <gtest/gtest.h>

TEST(Exceptions, EqualOthersThatAgreeInTheirMembers) {
  const Rpc::ProtocolException general("x");
  const Rpc::MarshalException special("x");
  EXPECT_TRUE(general.Equals(special));
  EXPECT_FALSE(special.Equals(general));
  EXPECT_FALSE(special.Equals(Rpc::MarshalException("y")));
  EXPECT_TRUE(Rpc::SocketException(0, std::make_exception_ptr(general)).Equals(Rpc::SocketException()));
  const Rpc::ObjectNotExistException missing({"a", "b"}, "", "op");
  EXPECT_TRUE(missing.Equals(Rpc::ObjectNotExistException({"a", "b"}, "", "op")));
  EXPECT_FALSE(missing.Equals(Rpc::ObjectNotExistException({"a", "c"}, "", "op")));
  const Rpc::BadMagicException none, empty("", std::vector<std::uint8_t>());
  EXPECT_TRUE(none.Equals(Rpc::BadMagicException()));
  EXPECT_FALSE(none.Equals(empty));
}

TEST(Exceptions, PrintTheirMembersAndCauses) {
  const Rpc::ObjectNotExistException missing({"a", ""}, "", "op");
  EXPECT_EQ(
      missing.ToString(),
      "Rpc.ObjectNotExistException\n    id.name = \"a\"\n    id.category = \"\"\n    facet = \"\"\n    operation = "
      "\"op\"\n");
  const Rpc::UnknownUserException wrapped(
      "Rpc::ObjectNotFoundException",
      std::make_exception_ptr(Rpc::ObjectNotFoundException(std::make_exception_ptr(std::runtime_error("first")))));
  EXPECT_EQ(wrapped.ToString(),
            "Rpc.UnknownUserException\n    unknown = \"Rpc::ObjectNotFoundException\"\n\nCaused by: "
            "Rpc.ObjectNotFoundException\n\nCaused by: first\n");
  EXPECT_STREQ(Rpc::MarshalException("x").what(), "Rpc::MarshalException reason = \"x\"");
}
