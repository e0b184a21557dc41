// Feeds any bytes to the reader of configuration records. Whatever it accepts must survive being written and read
// again.
#include <cstdlib>

#include "config/coded_stream.h"
#include "config/tables/catalogue.h"

using Record = base::Shared<IGameConfigurationBase>;

// The first byte chooses the class of the records.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    auto schemas = GameConfiguration::Schemas();
    auto& schema = *schemas[*data % schemas.size()];
    CodedOutputStream written, again;
    try {
        for (CodedInputStream file({data + 1, size - 1}); !file.ReachedLimit();) {
            auto record = base::SharedCast<IGameConfigurationBase>(base::SharedAny(schema.create()));
            file.ReadConfiguration(*record);
            written.WriteConfiguration(*record);
        }
    } catch (const CodedStreamError&) {
    }
    for (CodedInputStream file(written.Bytes()); !file.ReachedLimit();) {
        auto record = base::SharedCast<IGameConfigurationBase>(base::SharedAny(schema.create()));
        file.ReadConfiguration(*record);
        again.WriteConfiguration(*record);
    }
    if (!std::ranges::equal(written.Bytes(), again.Bytes())) abort();
    return 0;
}
