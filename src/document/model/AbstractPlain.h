#pragma once

#include "document/model/Opening.h"

namespace document {

// A flat surface that carries furniture: a floor, a ceiling or a face of a wall. Only the faces of walls have openings.
class AbstractPlain : public DomainObject {
public:
    DomainCollection<class Furniture>& Furniture() const { return *furniture_; }
    DomainCollection<Opening>& Openings() const { return *openings_; }

    virtual Outline Shape() const = 0;
    // Of the box around the outline.
    virtual Vec2 Center() const;
    virtual document::Size Size() const;

    const PropertyList& Properties() const override;

private:
    Owned<DomainCollection<class Furniture>> furniture_ = Make<DomainCollection<class Furniture>>();
    Owned<DomainCollection<Opening>> openings_ = Make<DomainCollection<Opening>>();
};

}  // namespace document
