#include "Devices/FileUtils.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "UI/Popup/PopupExtensions.h"
#include "Web/WebUtils.h"
#include "base/Workers.h"
#include "draw/Picture.h"
#include "files/FilePicker.h"
#include "files/Files.h"

namespace Vantrel {

using Files::FilePicker, Routing::Router;

static Task<> ExplainPermission(Handle<Router> router) {
    using namespace UI::Common;
    UI::Popup::Buttons buttons{
        New<ImgLblBtn>()->Icon(Assets::XMark.Get())->Title(I18n::Common.Cancel)->Type(BtnType::Warning),
        New<ImgLblBtn>()->Icon(Assets::Open.Get())->Title(I18n::Common.PermissionError.Open),
    };
    auto message = I18n::Common.PermissionError.Description;
    int answer = co_await UI::Popup::ShowError(router, message, buttons);
    if (answer != 0) FilePicker::Current().OpenSettings();
}

static Task<bool> MayPick(Handle<Router> router) {
    if (FilePicker::Current().IsBusy()) co_return false;
    if (co_await FilePicker::Current().RequestPermission()) co_return true;
    FileUtils::ShowPermissionError(router);
    co_return false;
}

template <class T> static Task<T> OrExplain(Task<T> choice, Handle<Router> router) {
    MakeText explain;
    try {
        co_return co_await choice;
    } catch (const Files::NoDialogError& error) {
        Log(LogLevel::Error, error.what());
        explain = [] { return I18n::Common.NoDialogError.Description; };
    } catch (const Error& error) {
        Log(LogLevel::Error, error.what());
        auto reason = [words = String(error.what())] { return words; };
        explain = Web::WebUtils::FormatMessage(std::current_exception(), reason);
    }
    Spawn(UI::Popup::ShowErrorCancel(router, explain));
    co_return T();
}

void FileUtils::ShowPermissionError(const Handle<Router>& router) { Spawn(ExplainPermission(router)); }

Task<String> FileUtils::PickFileForImport(Handle<Router> router, CancellationToken token) {
    if (!co_await MayPick(router)) co_return nullptr;
    std::string path = co_await OrExplain(FilePicker::Current().PickFile(token), router);
    co_return path.empty() ? String() : String(path);
}

Task<bool> FileUtils::PickFileForExport(String path, Handle<Router> router, CancellationToken token) {
    if (!co_await MayPick(router)) co_return false;
    co_return co_await OrExplain(FilePicker::Current().SaveCopy(path.ToStd(), token), router);
}

Task<Handle<Draw::Texture>> GalleryUtils::PickImageForQRCode(Handle<Router> router, CancellationToken token) {
    if (!co_await MayPick(router)) co_return nullptr;
    std::string path = co_await OrExplain(FilePicker::Current().PickPicture(token), router);
    if (path.empty()) co_return nullptr;
    try {
        co_return Draw::MakeTexture(co_await RunOnWorker([path] { return Draw::ReadPhoto(path); }));
    } catch (const Error& error) {
        Log(LogLevel::Warning, error.what());
    }
    co_return nullptr;
}

}  // namespace Vantrel
