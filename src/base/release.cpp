#include "base/release.h"

#include <utility>
#include <vector>

namespace qor {
namespace {

std::vector<Releasable*>& letGo() {
    static auto* list = new std::vector<Releasable*>;  // outlives every static object that lets go
    return *list;
}

bool isFreeing = false;

}  // namespace

Releasable::~Releasable() { forget(); }

void Releasable::forget() {
    if (m_self) *m_self = nullptr;
    m_self.reset();
}

// What is let go while others are freed is a part of theirs: it ends in its turn, before what it was made of.
void Release::operator()(Releasable* object) const {
    object->silence();
    object->forget();
    isFreeing ? delete object : letGo().push_back(object);
}

void releaseNow() {
    const bool outer = std::exchange(isFreeing, true);
    while (!letGo().empty()) {
        std::vector<Releasable*> objects;
        objects.swap(letGo());
        for (const Releasable* object : objects) delete object;
    }
    isFreeing = outer;
}

}  // namespace qor
