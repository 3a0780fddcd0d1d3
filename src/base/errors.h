#pragma once

#include <stdexcept>

namespace qor {

struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct ArgumentError : Error {
    using Error::Error;
};
// Thrown if a function isn't allowed in the current state.
struct IllegalOperationError : Error {
    using Error::Error;
};

// Thrown if data from a file, a peer or the server are invalid.
struct DataError : Error {
    using Error::Error;
};

}  // namespace qor
