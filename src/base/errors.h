#pragma once

#include <stdexcept>

namespace qor {

struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The caller made a mistake.
struct ArgumentError : Error {
    using Error::Error;
};
struct IllegalOperationError : Error {
    using Error::Error;
};

// Something that came from a file, a peer or a server can't be what it claims to be.
struct DataError : Error {
    using Error::Error;
};

}  // namespace qor
