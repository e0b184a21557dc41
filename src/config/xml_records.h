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

// ReadXmlRecord reads a file whose root element is a single record. Both functions throw std::runtime_error if the file
// is invalid.
std::vector<AnyRecord> ReadXmlTable(std::span<const uint8_t> file, const base::Schema& type);
AnyRecord ReadXmlRecord(std::span<const uint8_t> file, const base::Schema& type);

}  // namespace GameConfiguration
