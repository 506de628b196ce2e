const CRC_TABLE = Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value >>> 0;
});

const checksum = (bytes: Uint8Array): number =>
  (bytes.reduce((crc, byte) => CRC_TABLE[(crc ^ byte) & 255] ^ (crc >>> 8), -1) ^ -1) >>> 0;

/** Converts numbers into two or four bytes each, with the lowest byte first. */
const numbers = (...values: [size: 2 | 4, value: number][]): Uint8Array =>
  Uint8Array.from(
    values.flatMap(([size, value]) => Array.from({ length: size }, (_, index) => (value >>> (8 * index)) & 255)),
  );

/** Creates a ZIP archive with some texts, without compression. */
export function zip(files: Record<string, string>): Blob {
  const parts: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  const sizeOf = (list: Uint8Array[]): number => list.reduce((sum, { length }) => sum + length, 0);
  for (const [name, text] of Object.entries(files)) {
    const path = new TextEncoder().encode(name);
    const content = new TextEncoder().encode(text);
    const start = sizeOf(parts);
    // These are: version, flag for names in UTF-8, no compression, time, checksum, sizes, length of the name, and no
    // extra fields.
    const common = numbers(
      [2, 20],
      [2, 0x800],
      [2, 0],
      [4, 0x210000],
      [4, checksum(content)],
      [4, content.length],
      [4, content.length],
      [2, path.length],
      [2, 0],
    );
    parts.push(numbers([4, 0x04034b50]), common, path, content);
    directory.push(
      numbers([4, 0x02014b50], [2, 20]),
      common,
      numbers([2, 0], [2, 0], [2, 0], [4, 0], [4, start]),
      path,
    );
  }
  const count = Object.keys(files).length;
  const end = numbers(
    [4, 0x06054b50],
    [2, 0],
    [2, 0],
    [2, count],
    [2, count],
    [4, sizeOf(directory)],
    [4, sizeOf(parts)],
    [2, 0],
  );
  return new Blob([...parts, ...directory, end] as BlobPart[], { type: 'application/zip.h5p' });
}
