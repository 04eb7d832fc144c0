#include "video/CodeReader.h"

#define ZX_USE_UTF8  // otherwise texts would be wide strings
#include <ZXing/ReadBarcode.h>

namespace Vantrel::Video {

String ReadCode(std::span<const uint8_t> pixels, int width) {
    int stride = 4 * width, height = stride > 0 ? static_cast<int>(pixels.size()) / stride : 0;
    if (height == 0) return "";
    // The last row is the uppermost.
    ZXing::ImageView picture(&pixels[pixels.size() - stride], width, height, ZXing::ImageFormat::RGBX, -stride);
    // No other kinds: looking for Micro QR codes, the library ends the program at what seems to be a corner of one.
    auto hints = ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode).setTryHarder(false).setTryRotate(false);
    return ZXing::ReadBarcode(picture, hints).text();
}

}  // namespace Vantrel::Video
