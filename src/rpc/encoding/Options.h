#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace RpcUtilInternal::Options {

// A quote that isn't closed.
struct BadQuote : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The arguments of a command line, with the quotes and escapes of a shell: '', "", $'' and backslashes.
std::vector<std::string> split(std::string_view line);

}  // namespace RpcUtilInternal::Options
