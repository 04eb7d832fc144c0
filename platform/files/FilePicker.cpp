#include "files/FilePicker.h"

#include <libportal/portal.h>

#include <filesystem>

#include "base/Frame.h"
#include "base/Workers.h"
#include "files/Files.h"

namespace Vantrel::Files {

namespace {

template <auto Free> struct Freer {
    void operator()(auto* pointer) const { Free(pointer); }
};
using Loop = std::unique_ptr<GMainContext, Freer<g_main_context_unref>>;
using Cancellable = std::unique_ptr<GCancellable, Freer<g_object_unref>>;
using Portal = std::unique_ptr<XdpPortal, Freer<g_object_unref>>;
using Variant = std::unique_ptr<GVariant, Freer<g_variant_unref>>;
using Problem = std::unique_ptr<GError, Freer<g_error_free>>;

// One dialog, which closes with this object. The answer comes through a main loop that the program does not have, so each
// frame turns a small one of the dialog's own.
class Dialog {
public:
    using Open = std::function<void(XdpPortal*, GCancellable*, GAsyncReadyCallback, void* data)>;
    using Finish = GVariant* (*)(XdpPortal*, GAsyncResult*, GError**);

    Dialog(const Open& open, Finish finish) : finish_(finish) {
        GError* problem = nullptr;
        GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, &problem);
        if (!bus) throw NoDialogError(Problem(problem)->message);
        g_object_unref(bus);
        WithinLoop([&] {
            portal_.reset(xdp_portal_new());
            open(portal_.get(), cancellable_.get(), TakeAnswer, this);
        });
    }
    Dialog(const Dialog&) = delete;
    ~Dialog() {
        WithinLoop([this] {
            if (!isAnswered_) g_cancellable_cancel(cancellable_.get());
            while (!isAnswered_) g_main_context_iteration(loop_.get(), true);
        });
    }

    bool IsAnswered() {
        WithinLoop([this] {
            while (g_main_context_iteration(loop_.get(), false)) {}
        });
        return isAnswered_;
    }

    // Empty when the user chose nothing.
    std::string Path() const {
        // A dialog that is cancelled, and one that is closed in another way; the bus has errors of its own.
        if (problem_ && problem_->domain == G_IO_ERROR) return "";
        if (problem_) throw NoDialogError(problem_->message);
        const char* uri = nullptr;
        Variant uris(g_variant_lookup_value(answer_.get(), "uris", G_VARIANT_TYPE_STRING_ARRAY));
        if (uris && g_variant_n_children(uris.get()) > 0) g_variant_get_child(uris.get(), 0, "&s", &uri);
        std::unique_ptr<char, Freer<g_free>> path(uri ? g_filename_from_uri(uri, nullptr, nullptr) : nullptr);
        if (!path) throw Error("The dialog gave no file");
        return path.get();
    }

private:
    template <class Call> void WithinLoop(Call call) {
        g_main_context_push_thread_default(loop_.get());
        call();
        g_main_context_pop_thread_default(loop_.get());
    }
    static void TakeAnswer(GObject*, GAsyncResult* result, void* data) {
        auto& dialog = *static_cast<Dialog*>(data);
        GError* problem = nullptr;
        dialog.answer_.reset(dialog.finish_(dialog.portal_.get(), result, &problem));
        dialog.problem_.reset(problem);
        dialog.isAnswered_ = true;
    }

    Loop loop_{g_main_context_new()};
    Cancellable cancellable_{g_cancellable_new()};
    Portal portal_;
    Finish finish_;
    Variant answer_;
    Problem problem_;
    bool isAnswered_ = false;
};

class DesktopPicker final : public FilePicker {
public:
    bool IsBusy() const override { return isBusy_; }
    Task<std::string> PickFile(CancellationToken token) override { return Pick(nullptr, token); }
    Task<std::string> PickPicture(CancellationToken token) override {
        // What Draw::DecodePhoto reads.
        return Pick(g_variant_new_parsed("[('PNG, JPEG, WebP, GIF, BMP, TIFF', [(uint32 1, 'image/png'), (1, 'image/jpeg'), "
                                         "(1, 'image/webp'), (1, 'image/gif'), (1, 'image/bmp'), (1, 'image/tiff')])]"),
            token);
    }
    Task<bool> SaveCopy(std::string path, CancellationToken token) override {
        std::string name = std::filesystem::path(path).filename();
        std::string place = co_await Ask([name](auto* portal, auto... rest) {
            // Some dialogs would begin where only root may write.
            const char* folder = g_get_home_dir();
            xdp_portal_save_file(portal, nullptr, "Vantrel", name.c_str(), folder, nullptr, nullptr, nullptr, nullptr,
                XDP_SAVE_FILE_FLAG_NONE, rest...);
        }, xdp_portal_save_file_finish, token);
        if (place.empty()) co_return false;
        co_await RunOnWorker([path, place] { Export(path, place); });
        co_return true;
    }

private:
    Task<std::string> Pick(GVariant* filters, CancellationToken token) {
        return Ask([filters](auto* portal, auto... rest) {
            xdp_portal_open_file(portal, nullptr, "Vantrel", filters, nullptr, nullptr, XDP_OPEN_FILE_FLAG_NONE, rest...);
        }, xdp_portal_open_file_finish, token);
    }
    Task<std::string> Ask(Dialog::Open open, Dialog::Finish finish, CancellationToken token) {
        struct Busy {
            bool& flag;
            explicit Busy(bool& isBusy) : flag(isBusy) { flag = true; }
            ~Busy() { flag = false; }
        } busy(isBusy_);
        Dialog dialog(open, finish);
        co_await Frame::Until([&dialog] { return dialog.IsAnswered(); }, token);
        co_return dialog.Path();
    }
    bool isBusy_ = false;
};

Handle<FilePicker>& Place() {
    [[clang::no_destroy]] static Handle<FilePicker> picker = New<DesktopPicker>();
    return picker;
}

}  // namespace

FilePicker& FilePicker::Current() { return *Place(); }
void FilePicker::Replace(Handle<FilePicker> picker) { Place() = std::move(picker); }

}  // namespace Vantrel::Files
