#pragma once

#include <stdexcept>

namespace qor {

struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Thrown if a function is called with an invalid argument.
struct ArgumentError : Error {
    using Error::Error;
};
// Thrown if a function is called in a state in which it isn't allowed.
struct IllegalOperationError : Error {
    using Error::Error;
};

// Thrown if data from a file, a peer or the server are invalid.
struct DataError : Error {
    using Error::Error;
};

}  // namespace qor
