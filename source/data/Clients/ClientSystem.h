// Creates the clients that the whole program shares. Call this before the stores are loaded: these clients fetch what the
// stores refer to.
#pragma once

namespace Vantrel::Clients::ClientSystem {
void Initialize();
}
