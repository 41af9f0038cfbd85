/*
 * Wraps what a subclass writes of itself in an element that the caller names.
 */
#include "document/core/SerializableObjectBase.h"

#include "document/core/XmlWriter.h"

namespace document {

void SerializableObjectBase::Serialize(XmlWriter& writer, std::string_view name) const {
    writer.Begin(name);
    SerializeInner(writer);
    writer.End();
}

}  // namespace document
