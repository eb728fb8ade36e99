#!/usr/bin/env python3
"""Reads and writes containers without a cipher, as a judge of the library that does it for everybody else.

  container.py unpack CONTAINER FILE
  container.py pack FILE CONTAINER
"""
import struct
import sys
import zlib

TAG = b"DvrV37EB"


def unpack(data):
    at = 0
    while at < len(data):
        tag, plain, stored = struct.unpack_from("8s8s8s", data, at)
        at += 24
        block = zlib.decompress(data[at:at + int(stored, 16)])
        assert tag == TAG and len(block) == int(plain, 16)
        at += int(stored, 16)
        yield block


def pack(data, size=50000):
    for at in range(0, len(data), size):
        block = data[at:at + size]
        packed = zlib.compress(block)
        yield TAG + b"%8x%8x" % (len(block), len(packed)) + packed


convert, source, target = sys.argv[1:]
with open(source, "rb") as file:
    blocks = {"pack": pack, "unpack": unpack}[convert](file.read())
with open(target, "wb") as file:
    file.writelines(blocks)
