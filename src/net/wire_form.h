// The wire format of a record's fields: in the order of the schema, without tags.
#pragma once

#include "net/marshal_data.h"

namespace Vortel::Common {

// Messages are sent with their type and serial, other records with their class number.
bool IsMessage(const base::Schema& schema);

void WriteFields(OctetsStream& os, const MarshalData& record);
void ReadFields(OctetsStream& os, MarshalData& record);
void WriteField(OctetsStream& os, const MarshalData& record, const base::Field& field);
void ReadField(OctetsStream& os, MarshalData& record, const base::Field& field);

}  // namespace Vortel::Common
