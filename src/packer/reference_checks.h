#pragma once

#include <set>

#include "engine/bundles/bundle.h"
#include "packer/content_overview.h"

/// Makes every template of the packed bundles once and names whatever it asks for in vain: classes, fields, paths,
/// sprites, clips, methods, and room for its texts. `fonts` may be none. Tells whose assets the templates of each
/// bundle name, as in "common_atlas".
std::map<std::string, std::set<std::string>> checkReferences(const std::vector<std::shared_ptr<Bundle>>& bundles,
                                                             const std::shared_ptr<Bundle>& fonts,
                                                             const ContentOverview& content,
                                                             std::vector<std::string>& problems);
