// PackEmbedded FILE NAME HEADER: writes a header that holds the file as the embedded pack `Packed::NAME`.
// The library is built from its output, so it uses none of it but the two encoders.
#include "authoring/LzEncoder.h"
#include "library/text/Base64.h"

#include <fstream>
#include <iostream>
#include <iterator>

int main(int count, char** arguments) {
    if (count != 4) return std::cerr << "usage: PackEmbedded FILE NAME HEADER\n", 2;
    std::ifstream source(arguments[1], std::ios::binary);
    if (!source) return std::cerr << "can't read " << arguments[1] << "\n", 1;
    const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(source), {});

    std::ofstream header(arguments[3]);
    header << "// Made by the build.\n#pragma once\n\nnamespace Packed {\n"
           << "inline constexpr char " << arguments[2] << "[] = \""
           << ReRuv::BytesToBase64Text(Authoring::EncodeLz(bytes)) << "\";\n}\n";
    header.close();
    return header ? 0 : 1;
}
