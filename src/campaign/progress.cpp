/*
 * Records the results of practice levels and answers whether a level was won. Results are grouped
 * by campaign, and a new one is appended without replacing earlier results of the same level. The
 * queries first flatten the groups into one list and then search it.
 */
#include "campaign/progress.h"

#include <algorithm>

namespace qor {

void PlayedLevelInfo::write(amf::Output& out) const {
    out.writeInt(2);
    out.writeText(levelId);
    out.writeText(difficulty);
    out.writeValue(nullptr);  // an unused field of the format
}

void PlayedLevelInfo::read(amf::Input& in) {
    const int version = in.readInt();
    levelId = in.readText();
    // Version 1 has no text for the difficulty. Reading one anyway would consume the value that
    // follows.
    difficulty = version == 1 ? std::string() : in.readText();
    // The unused value must be consumed too, or the next read would start at the wrong place.
    in.readValue();
}

void LevelResult::serialize(Fields& fields) {
    fields.version(1);
    fields(successful);
    // _isDificultyCompleted() dereferences `played` without a null check.
    fields.required(played);
}

void CampaignResult::serialize(Fields& fields) {
    fields.version(1);
    fields(campaignId, results);
}

void SingleplayerProgress::serialize(Fields& fields) {
    fields.version(1);
    fields(m_campaigns);
}

void SingleplayerProgress::_addResult(std::shared_ptr<LevelResult> result, const std::string& campaignId) {
    auto campaign = std::find_if(m_campaigns.begin(), m_campaigns.end(),
                                 [&](const auto& held) { return held->campaignId == campaignId; });
    // insert() returns the position of the new group, so the next step works for old and new
    // campaigns alike.
    if (campaign == m_campaigns.end())
        campaign = m_campaigns.insert(campaign, std::make_shared<CampaignResult>(campaignId));
    (*campaign)->results.push_back(std::move(result));
    // Signalled last, so that listeners already find the new result.
    _progressChanged();
}

bool SingleplayerProgress::_isDificultyCompleted(const std::string& levelId,
                                                 const std::string& difficultyId) const {
    const auto results = _getAllResults();
    return std::any_of(results.begin(), results.end(), [&](const auto& result) {
        return result->successful && result->played->levelId == levelId &&
               (difficultyId.empty() || result->played->difficulty == difficultyId);
    });
}

std::vector<std::shared_ptr<LevelResult>> SingleplayerProgress::_getAllResults() const {
    std::vector<std::shared_ptr<LevelResult>> all;
    for (const auto& campaign : m_campaigns)
        all.insert(all.end(), campaign->results.begin(), campaign->results.end());
    return all;
}

}  // namespace qor
