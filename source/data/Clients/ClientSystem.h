// Starts the clients that the whole program shares. Before the stores, which hold what these are asked for.
#pragma once

namespace Vantrel::Clients::ClientSystem {
void Initialize();
}
