#include "AppData/CustomServers.h"

#include "AppData/UserList.h"
#include "Core/Product.h"
#include "Core/ServerAddress.h"
#include "Resources/PackagedResources.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData {

RECORDS(CustomServer)

namespace {

std::vector<Shared<CustomServer>> GetDefaults() {
    auto& product = Product::Current();
    auto& packaged = PackagedResources::Get();
    if (!product.sampleServer.IsNull()) {
        return {CustomServer{
            .address = product.sampleServer,
            .name = R"(##LOCALIZE:{"en":"Lantern Street","ja":"ランタン通り"})",
            .description = R"(##LOCALIZE:{"en":"Levels, playlists and people to try everything with",)"
                           R"("ja":"レベルもプレイリストも、ためしほうだい"})",
        }};
    }
    return {
        CustomServer{
            .address = product.newsServer,
            .name = R"(##LOCALIZE:{"en":"Vantrel News & Community","ru":"Новости и Сообщество Vantrel'а",)"
                    R"("ko":"Vantrel 소식 & 커뮤니티","pt":"Vantrel Notícias & Comunidade"})",
            .description = R"(##LOCALIZE:{"en":"Get servers, news, and discuss with other players",)"
                           R"("el":"Βρείτε σέρβερ, νέα, και συζητήστε με άλλους παίκτες",)"
                           R"("pt":"Escolha servidores, veja notícias e fale com outros jogadores",)"
                           R"("vi":"Xem danh sách Server, nhận tin tức và thảo luận với mọi người",)"
                           R"("fr":"Obtenez des serveurs, des nouvelles et discutez avec d'autres joueurs",)"
                           R"("ja":"サーバー情報やニュースをゲットし、他のプレイヤーと話し合おう",)"
                           R"("id":"Dapatkan informasi server, berita, dan diskusi dengan pemain lain",)"
                           R"("es":"¡Obtén servidores, noticias y conversa con otros jugadores!",)"
                           R"("tr":"Vantrel sunucularını, haberlerini ve daha fazlasını bulun, ve diğer oyuncularla birlikte tartışın!",)"
                           R"("ko":"서버와 소식을 얻고 다른 플레이어와 토론","zhs":"获取服务器，新闻，并与其他玩家交流"})",
            .bannerHash = packaged.officialBannerHash,
        },
        CustomServer{
            .address = Join(product.communityHost, "/pallas"),
            .name = "Vantrel Pallas",
            .description = R"(##LOCALIZE:{"en":"Original rhythm game: Vantrel Pallas",)"
                           R"("el":"Πρωτότυπο παιχνίδι ρυθμού: Vantrel Pallas","pt":"Jogo de ritmo original: Vantrel Pallas",)"
                           R"("vi":"Game nhịp điệu độc quyền: Vantrel Pallas","fr":"Jeu de rythme original: Vantrel Pallas",)"
                           R"("ja":"オリジナルリズムゲーム: Vantrel Pallas","id":"Game ritme original: Vantrel Pallas",)"
                           R"("es":"Juego de ritmo original: Vantrel Pallas","tr":"Orijinal ritim oyunu: Vantrel Pallas",)"
                           R"("ko":"오리지널 리듬 게임: Vantrel Pallas","zhs":"Vantrel原创音游：Vantrel Pallas"})",
            .bannerHash = packaged.pallasBannerHash,
        },
        CustomServer{
            .address = product.multiplayerHost,
            .name = R"(##LOCALIZE:{"en":"Vantrel Multiplayer","ru":"Мультиплеер Vantrel'а","ko":"Vantrel 멀티플레이"})",
            .description = R"(##LOCALIZE:{"en":"Play together with other players","el":"Παίξτε μαζί με άλλους παίκτες",)"
                           R"("pt":"Jogue junto com outros jogadores","vi":"Kết nối và chơi cùng những người chơi khác",)"
                           R"("fr":"Jouez ensemble avec d'autres joueurs ","ja":"他のプレイヤーと一緒に遊ぼう",)"
                           R"("id":"Bermain bersama dengan pemain lain","es":"Juega con otros jugadores",)"
                           R"("tr":"Başka oyuncularla birlikte oynayın!","ko":"다른 플레이어와 함께 플레이","zhs":"与其他玩家一起游玩"})",
        },
    };
}

class CustomServersStore final : public Storage::ListStore<Shared<CustomServer>> {
public:
    explicit CustomServersStore(String sampleServerBefore)
        : ContainerStore(Files::DataFolder::Path("AppData", "CustomServers"), Storage::Unreadable::SetAside),
          sampleServerBefore_(std::move(sampleServerBefore)) {}

protected:
    using Servers = List<Shared<CustomServer>>;

    Servers DefaultValue() const override { return GetDefaults(); }
    // An empty list is written as well; reading it adds the default servers again.
    bool IsDefault(const Servers&) const override { return false; }
    // Puts the default servers that the file lacks first, in their order.
    Servers Deserialize(std::string_view bytes) const override {
        Servers stored = ContainerStore::Deserialize(bytes);
        auto isStored = [&](const Shared<CustomServer>& server) {
            return std::ranges::any_of(stored, [&](auto& other) { return other->address == server->address; });
        };
        MoveSampleServer(stored.Items());
        auto missing = GetDefaults();
        std::erase_if(missing, isStored);
        stored.Items().insert(stored.begin(), missing.begin(), missing.end());
        return stored;
    }

private:
    // Gives the sample server's entry its new address if that has changed, so that the entry keeps its place in the list.
    void MoveSampleServer(std::vector<Shared<CustomServer>>& stored) const {
        const String& sampleServer = Product::Current().sampleServer;
        if (sampleServer.IsNull() || sampleServer == sampleServerBefore_) return;
        auto isAt = [](const String& address) {
            return [&address](const Shared<CustomServer>& server) { return server->address == address; };
        };
        if (std::ranges::any_of(stored, isAt(sampleServer))) std::erase_if(stored, isAt(sampleServerBefore_));
        for (auto& server : stored) {
            if (!isAt(sampleServerBefore_)(server)) continue;
            CustomServer moved = *server;
            moved.address = sampleServer;
            server = moved;
        }
    }

    String sampleServerBefore_;
};

[[clang::no_destroy]] std::unique_ptr<UserList<CustomServer>> list;

}  // namespace

namespace CustomServers {

void Initialize() {
    // The sample server gets another address if another program has taken its port. The entry is moved only once for each
    // new address, so a server that the user adds at the old one stays.
    auto& product = Product::Current();
    Storage::ConfigurationStore<String> lastAddress(
        Join("http://127.0.0.1:", std::to_string(product.samplePort)), Files::DataFolder::Path("AppData", "SampleServer"));
    lastAddress.Load();
    list = std::make_unique<UserList<CustomServer>>(std::make_unique<CustomServersStore>(lastAddress.data));
    bool hasMoved = !product.sampleServer.IsNull() && product.sampleServer != lastAddress.data;
    if (!hasMoved || list->IsUnreadable()) return;
    list->Save();
    lastAddress.data = product.sampleServer;
    lastAddress.Save();
}
Dep<Array<Shared<CustomServer>>> Value() { return list->Value(); }

void Add(Shared<CustomServer> server) { list->Add(std::move(server)); }
void Replace(int index, Shared<CustomServer> server) { list->Replace(index, std::move(server)); }
void RemoveAt(int index) { list->RemoveAt(index); }
void Move(int index, int direction) { list->Move(index, direction); }
Task<> Finish() { return list->Finish(); }

// Older entries may spell the address in another way.
static auto IsAt(const String& address) {
    return [&address](const CustomServer& server) { return Core::IsSameServer(server.address, address); };
}
void UpdateTitleAndDescription(const String& address, const String& title, const String& description) {
    list->ReplaceWhere(IsAt(address), [&](CustomServer server) {
        if (!title.IsBlank()) server.name = title;  // a blank title must not replace the known one
        server.description = description;
        return server;
    });
}
void UpdateBannerHash(const String& address, const String& bannerHash) {
    list->ReplaceWhere(IsAt(address), [&](CustomServer server) {
        server.bannerHash = bannerHash;
        return server;
    });
}

}  // namespace CustomServers

}  // namespace Vantrel::AppData
