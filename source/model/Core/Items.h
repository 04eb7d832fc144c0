// The records of all eleven kinds of items.
#pragma once
#include "Core/EngineItem.h"
#include "Core/LevelItem.h"
#include "Core/PlaylistItem.h"
#include "Core/PostItem.h"
#include "Core/ReplayItem.h"
#include "Core/RoomItem.h"
#include "Core/UserItem.h"
