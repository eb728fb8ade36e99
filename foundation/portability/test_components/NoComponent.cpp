extern "C" int nothingToOffer() {
    return 0;
}
