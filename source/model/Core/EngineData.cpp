#include "Core/EngineData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Runtimes::Script {

// Documents write functions like the members of any enumeration.
static const Json::Enumeration& DescribeEnumeration(Function) {
    [[clang::no_destroy]] static const Json::Enumeration functions("Function", [] {
        std::vector<std::string_view> names;
        for (auto& function : Functions) names.push_back(function.name);
        return names;
    }());
    return functions;
}

}  // namespace Vantrel::Runtimes::Script

namespace Vantrel::Core {

RECORDS(EngineDataNode, EngineDataBucket, EngineDataBucket::Sprite, EngineDataImportEntry, EngineDataSkinImport,
    EngineDataEffectImport, EngineDataParticleImport, EngineDataCallback, EngineDataImport,
    EnginePlayData, EnginePlayData::Archetype, EngineWatchData, EngineWatchData::Archetype,
    EnginePreviewData, EnginePreviewData::Archetype, EngineTutorialData, EngineTutorialData::InstructionImport)

String EngineDataNode::GetValidationResult() const {
    return func != Runtimes::Script::Function::Constant && args.IsNull() ? ".Args is null" : String();
}

}  // namespace Vantrel::Core
