/*
 * Hands the text to CryptoUtility; a digest can't be turned back.
 */
#include "client/util/MD5Helper.h"

#include "client/util/CryptoUtility.h"

std::string MD5Helper::EncryptString(const std::string &aStr) { return Quillmark::Utils::CryptoUtility::Md5Sum(aStr); }
