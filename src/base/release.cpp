#include "base/release.h"

#include <utility>
#include <vector>

namespace qor {
namespace {

std::vector<Releasable*>& letGo() {
    static auto* list = new std::vector<Releasable*>;  // outlives every static object that lets go
    return *list;
}

}  // namespace

Releasable::~Releasable() { forget(); }

void Releasable::forget() {
    if (m_self) *m_self = nullptr;
    m_self.reset();
}

void Release::operator()(Releasable* object) const {
    object->silence();
    object->forget();
    Callback::running ? letGo().push_back(object) : delete object;
}

void releaseNow() {
    const int outer = std::exchange(Callback::running, 0);
    while (!letGo().empty()) {
        std::vector<Releasable*> objects;
        objects.swap(letGo());
        for (const Releasable* object : objects) delete object;
    }
    Callback::running = outer;
}

}  // namespace qor
