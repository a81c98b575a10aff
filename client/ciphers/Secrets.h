#pragma once

#include <array>
#include <string>

namespace Quillmark
{
/// What this build protects its data with. A game sets its own before anything else runs and then keeps them: data that
/// was stored under other secrets counts as forged, or can't be read.
struct Secrets
{
    /// For the digests that guard preferences: the salt, and the keys of which each digest takes one.
    static inline std::string PRIVATE_KEY = "hB5tWq2ZkR8vLm3XyD7c";
    static inline std::array<std::string, 5> EncryptionKeys = {"r7Kx2MvQ", "Zp4LwT9e", "u3GhYb8N", "Jd6sFc1R",
                                                               "m9VqXa5H"};

    /// Shared with the game servers, which know their clients by it: 8 letters.
    static inline std::string FrameKey = "v7Qm2XcT";

    /// For `SymmetryEncrypt`: the texts that its key and its initial vector are cut from.
    static inline std::string SymmetryKey = "k!8Vd#2qLz@5Rw%9Tn^3Yb&7Mf*1Xh(4Jc)6Gs_0Pu+Ae=Qi-Ko~Wl:Ey;Zr?Ba7";
    static inline std::string SymmetryIV = "F3$xN7^jC1*vS9(mH5)tU2_gD8+bK4=wQ6-eL0~zR:oP;aY?iT<hV>kJ,uM.nX|c";

    /// For the texts that the older asset system enciphers: 32 and 16 bytes.
    static inline std::string AssetTextKey = "\x5e\x1a\x0c\x93\xb7\xd2\x48\x6f\x1e\x3a\x9c\x70\xd5\xb2\xf4\x18"
                                             "\x6a\x0e\x7c\x3b\x9d\x5f\x2a\x41\x60\xc8\xe3\xb7\xa9\xd1\xf0\x52";
    static inline std::string AssetTextIV = "\x93\xc7\xe1\x08\x5f\xa2\xd6\x4b\x0e\x71\x39\xac\x28\xf5\xd6\xb1";

    /// By which the voice service knows the game: 5 letters and 40 digits of 16, and a text of 176 letters.
    static inline std::string VoiceAppKey = "vesprC285952B80DED27668CBE6E05E79F950F21A973A";
    static inline std::string VoiceAppSecret = "mEKw/JiGVk0gnRSL5blu14BuWAzbhDpVwp+a/DPNVU0vOkKYInjoPR2pqqikz2MNf+zBp7"
                                               "DWccPRbu+xM1rAR7GXZSwqEci74wPOAUF+ayo8+uB1ofeIozA8BeLwCI3EcDofq8rbMTRE"
                                               "ZTe91s3/QphsHdB2yjhSUiXQykOWS/j3M/zZ";
};
}
