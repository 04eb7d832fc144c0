// The members of records that have a value for each coordinate of a quad's four corners.
#pragma once

#define CORNER_MEMBERS(Type, need)                                                        \
    (Type, x1, need), (Type, y1, need), (Type, x2, need), (Type, y2, need),               \
    (Type, x3, need), (Type, y3, need), (Type, x4, need), (Type, y4, need)
