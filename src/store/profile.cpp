/*
 * Loads the stored results of practice levels and stores the progress again when it changes.
 * Saving runs inside changeCookie, so the results of another process can be merged and the sum
 * written without a gap in between.
 */
#include "store/profile.h"

#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char* PROGRESS = "singleplayer:allUsers";

template <class Call>
void forEachResult(const amf::Value& stored, Call call) {
    // Does nothing if no progress is stored yet or the value has another type.
    if (const auto progress = stored.object<SingleplayerProgress>())
        for (const auto& campaign : progress->_getCampaignResults())
            for (const auto& result : campaign->results) call(result, campaign->campaignId);
}

}  // namespace

ProfileModel::ProfileModel(CookieModel& store) : m_store(store) {
    forEachResult(store.getCookie(PROGRESS), [this](const auto& result, const std::string& campaign) {
        _singleplayerProgress._addResult(result, campaign);
    });
    // Connected only after loading, so that adding the loaded results doesn't save them again.
    _singleplayerProgress._progressChanged.add(*this, &ProfileModel::save);
}

void ProfileModel::save() {
    // Adding a merged result below can trigger this method again. A nested changeCookie would wait
    // for the lock that the outer one holds.
    if (m_saving) return;
    m_saving = true;
    m_store.changeCookie(PROGRESS, [this](const amf::Value& stored) {
        // If the game is running twice, the other process may have stored more won levels. Add them.
        forEachResult(stored, [this](const auto& result, const std::string& campaign) {
            const PlayedLevelInfo& played = *result->played;
            // Skips lost games, and levels already won here at the same difficulty.
            if (result->successful &&
                !_singleplayerProgress._isDificultyCompleted(played.levelId, played.difficulty))
                _singleplayerProgress._addResult(result, campaign);
        });
        return amf::deepCopy(_singleplayerProgress);
    });
    m_saving = false;
}

}  // namespace qor
