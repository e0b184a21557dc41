// How the fields of a record stand on the wire: in their order, without tags.
#pragma once

#include "net/marshal_data.h"

namespace Vortel::Common {

// Messages travel with their type and serial, other records with their number.
bool IsMessage(const base::Schema& schema);

void WriteFields(OctetsStream& os, const MarshalData& record);
void ReadFields(OctetsStream& os, MarshalData& record);
void WriteField(OctetsStream& os, const MarshalData& record, const base::Field& field);
void ReadField(OctetsStream& os, MarshalData& record, const base::Field& field);

}  // namespace Vortel::Common
