/*
 * Holds the results of practice levels as a tree: SingleplayerProgress owns a group for each
 * campaign, a group lists its results, and a result points to the level and difficulty played. New
 * results enter through _addResult(), which also emits the signal.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"
#include "base/signal.h"

namespace qor {

// Unlike the other records here, this one reads and writes itself, because its fields depend on
// the version.
struct PlayedLevelInfo : amf::Record {
    PlayedLevelInfo(std::string level = {}, std::string atDifficulty = {})
        : levelId(std::move(level)), difficulty(std::move(atDifficulty)) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;

    std::string levelId;
    std::string difficulty;  // empty in results that older versions have saved
};

struct LevelResult : OrderedRecord {
    explicit LevelResult(std::shared_ptr<PlayedLevelInfo> level = nullptr, bool won = false)
        : played(std::move(level)), successful(won) {}
    void serialize(Fields& fields) override;

    // Null after default construction. It must be set before the result is added, since the
    // queries dereference it.
    std::shared_ptr<PlayedLevelInfo> played;
    bool successful;
};

struct CampaignResult : OrderedRecord {
    explicit CampaignResult(std::string campaign = {}) : campaignId(std::move(campaign)) {}
    void serialize(Fields& fields) override;

    std::string campaignId;
    std::vector<std::shared_ptr<LevelResult>> results;
};

// The results of all practice levels, which all players of this machine share.
class SingleplayerProgress : public OrderedRecord {
public:
    void _addResult(std::shared_ptr<LevelResult> result, const std::string& campaignId);
    bool _isLevelCompleted(const std::string& levelId) const { return _isDificultyCompleted(levelId, {}); }
    // If `difficultyId` is empty, any difficulty counts.
    bool _isDificultyCompleted(const std::string& levelId, const std::string& difficultyId) const;
    // Returns a new list on each call, but its elements are shared with the stored progress.
    std::vector<std::shared_ptr<LevelResult>> _getAllResults() const;
    // The reference follows later changes, while _addResult() may invalidate iterators into it.
    const std::vector<std::shared_ptr<CampaignResult>>& _getCampaignResults() const { return m_campaigns; }

    Signal<> _progressChanged;

private:
    void serialize(Fields& fields) override;

    std::vector<std::shared_ptr<CampaignResult>> m_campaigns;
};

}  // namespace qor
