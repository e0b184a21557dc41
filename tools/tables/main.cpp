// Turns configuration tables that people write as XML into the files that the client loads.
#include <filesystem>
#include <set>

#include "base/text.h"
#include "config/coded_stream.h"
#include "config/config_data_manager.h"
#include "config/xml_records.h"
#include "engine/assets/archive.h"
#include "engine/files.h"

namespace {

using namespace engine;
using namespace GameConfiguration;

constexpr const char* USAGE =
    "tables FOLDER OUTPUT\n"
    "  FOLDER  has a file for each table, named after the class of its records: CostTemplate.xml\n"
    "  OUTPUT  gets them in one container, and the list that names it\n";

// Matches the name exactly, case included, and stops at the first member whose record has it. The
// two errors tell a known record that has no file from a name that no member has.
const TableMember& TableOf(std::string_view record) {
    for (auto& member : ConfigDataManager::Members()) {
        if (member.record->name != record) continue;
        if (member.hasFile) return member;
        throw std::runtime_error("this table has no file, because no `load` in schema/config/ names it");
    }
    throw std::runtime_error("there is no such table");
}

// A table becomes its records written one after another in the order of the XML, with no count
// added here; any other member is a single record.
std::string Convert(const TableMember& table, const std::string& xml) {
    // Only a view of the text, so `xml` has to stay alive and unchanged while the records are
    // read.
    std::span file(reinterpret_cast<const uint8_t*>(xml.data()), xml.size());
    CodedOutputStream output;
    if (table.isTable) {
        std::set<int32_t> ids;
        for (auto& record : ReadXmlTable(file, *table.record, UnknownFields::Refuse)) {
            // Records that aren't a Template give null here and skip the check. For the others,
            // ids 7, 8, 7 throw at the third record, because `insert` reports that 7 is already in
            // the set.
            const auto* known = dynamic_cast<const Template*>(record.get());
            if (known && !ids.insert(known->GetId()).second)  // the client would find only the first
                throw std::runtime_error("two records have the id " + std::to_string(known->GetId()));
            output.WriteConfiguration(*record);
        }
    } else {
        output.WriteConfiguration(*ReadXmlRecord(file, *table.record, UnknownFields::Refuse));
    }
    return {output.Bytes().begin(), output.Bytes().end()};
}

void Write(const std::string& folder, const std::string& output) {
    std::vector<ArchiveFile> files;
    for (const std::string& name : Files::List(folder, ".xml")) {
        try {
            // CostTemplate.xml gives CostTemplate, which keeps its case for TableOf; the entry in
            // the archive becomes costtemplate.bytes.
            const std::string record = std::filesystem::path(name).stem();
            const std::string bytes = Convert(TableOf(record), Files::Read(folder + "/" + name));
            files.push_back({base::ToLower(record) + ".bytes", bytes});
        } catch (const std::exception& error) {
            // The errors of TableOf and Convert don't say which file they are about, so the path
            // is put in front here.
            throw std::runtime_error(folder + "/" + name + ": " + error.what());
        }
    }
    if (files.empty()) throw std::runtime_error(folder + " has no tables");
    // Nothing is written until every table has been converted, so one bad table leaves the earlier
    // output as it was.
    Files::Write(output + "/Tables.container", PackArchive(files), Files::Readers::All);
    // The list holds the container's name without its extension, so the two names have to change
    // together.
    Files::Write(output + "/ConfigList.txt", "Tables\n", Files::Readers::All);
}

}  // namespace

int main(int count, char** words) {
    if (count != 3) {
        std::fputs(USAGE, stderr);
        return 1;
    }
    try {
        Write(words[1], words[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
