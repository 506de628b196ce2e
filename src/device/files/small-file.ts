import type { FileEntry } from '@zip.js/zip.js';
import type { ArchiveReader } from './archive-reader';
import { inflate } from './inflate';

/** In bytes. */
const LARGEST = 1_048_576;

const HEADER_SIZE = 30;
const HEADER_SIGNATURE = 0x04034b50;
const STORED = 0;
const DEFLATED = 8;

const CRC_TABLE = Int32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

/**
 * Reads a file of an archive in one piece. In the library, each file passes through several streams, which takes longer
 * than all the rest. Answers `undefined` for large files and for all that is unusual: those are left to the library.
 */
export async function readSmallFile(archive: ArchiveReader, entry: FileEntry): Promise<Uint8Array | undefined> {
  const { compressionMethod, compressedSize, uncompressedSize, encrypted, offset } = entry;
  if (encrypted || ![STORED, DEFLATED].includes(compressionMethod)) return undefined;
  if (compressedSize > LARGEST || uncompressedSize > LARGEST) return undefined;

  const header = new DataView((await archive.readUint8Array(offset, HEADER_SIZE)).buffer);
  if (header.byteLength < HEADER_SIZE || header.getUint32(0, true) !== HEADER_SIGNATURE) return undefined;
  const start = offset + HEADER_SIZE + header.getUint16(26, true) + header.getUint16(28, true);
  const data = await archive.readUint8Array(start, compressedSize);
  const content = compressionMethod === DEFLATED ? inflate(data, uncompressedSize) : data;
  if (content.length !== uncompressedSize || checksum(content) !== entry.crc32)
    throw new Error(`"${entry.filename}" is not what the archive says.`);
  return content;
}

function checksum(bytes: Uint8Array): number {
  let crc = -1;
  for (const byte of bytes) crc = CRC_TABLE[(crc ^ byte) & 255] ^ (crc >>> 8);
  return (crc ^ -1) >>> 0;
}
