"""Reads the files that this library writes, from their description alone.

    read_files.py segments FILE     a line for each segment: name, type, value, bytes
    read_files.py names FILE        a line for each name: number, count, text; then the file's other pointers

The tests compare what it prints with what was written.
"""
import struct
import sys


class Bytes:
    """Numbers with their most significant byte first, and texts that end with a zero."""

    def __init__(self, data, position=0):
        self.data = data
        self.position = position

    def numbers(self, layout):
        values = struct.unpack_from(">" + layout, self.data, self.position)
        self.position += struct.calcsize(">" + layout)
        return values

    def text(self):
        end = self.data.index(0, self.position)
        text = self.data[self.position:end]
        self.position = end + 1
        return text.decode()


def segments(data):
    version, revision, data_version, data_revision, count, directory = Bytes(data).numbers("bbBBhi")
    assert (version, revision) == (2, 0) and not any(data[10:128])
    print("data", data_version, data_revision)
    entries = Bytes(data, directory)
    for _ in range(count):
        name = entries.text()
        offset, size, kind, value = entries.numbers("iiii")
        print(name, kind, value, data[offset:offset + size].decode())
    assert entries.position == len(data)


def names(data):
    section = Bytes(data)
    for _ in range(section.numbers("i")[0]):
        print(*section.numbers("Ii"), section.text())
    print(*section.numbers("%dI" % ((len(data) - section.position) // 4)))


READERS = {"segments": segments, "names": names}
with open(sys.argv[2], "rb") as file:
    READERS[sys.argv[1]](file.read())
