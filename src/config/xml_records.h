// Table files as XML, which people write by hand: an element for each record, and in it one for each field.
//
//   <ArrayOfCostTemplate>
//     <CostTemplate>
//       <Id>7</Id>
//       <Costs><Cost><Id>1</Id><Count>20</Count></Cost></Costs>
//     </CostTemplate>
//   </ArrayOfCostTemplate>
#pragma once

#include "config/configuration.h"

namespace GameConfiguration {

using AnyRecord = base::Shared<IGameConfigurationBase>;

// Elements that the schema doesn't know are skipped, since the file may be of a later version, or refused for those who
// write the file.
enum class UnknownFields { Skip, Refuse };
// ReadXmlRecord reads a file whose root element is a single record. Both functions throw std::runtime_error if the file
// is invalid.
std::vector<AnyRecord> ReadXmlTable(std::span<const uint8_t> file, const base::Schema& type,
                                    UnknownFields unknown = UnknownFields::Skip);
AnyRecord ReadXmlRecord(std::span<const uint8_t> file, const base::Schema& type,
                        UnknownFields unknown = UnknownFields::Skip);

}  // namespace GameConfiguration
