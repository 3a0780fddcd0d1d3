/*
 * Turns the exception being handled into an UncaughtError, offers it to listeners and then logs it
 * if none claimed it.
 */
#include "base/signal.h"

#include "base/log.h"
#include "base/type_name.h"

namespace qor {
namespace {

constexpr Logger logger("base.Signal");

}  // namespace

void reportUncaught() {
    UncaughtError error;
    try {
        throw;
    } catch (const std::exception& thrown) {
        error.message = thrown.what();
        error.kind = typeName(typeid(thrown));
    } catch (...) {
        error.message = "an exception of unknown type";
    }
    // A failing listener must not hide the original error, which is still logged below.
    try {
        uncaughtError(error);
    } catch (const std::exception& thrown) {
        logger.error("a listener of uncaughtError failed: {}", thrown.what());
    }
    if (!error.handled) logger.error("uncaught error: {}", error.message);
}

}  // namespace qor
