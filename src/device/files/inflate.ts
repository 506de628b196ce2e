// The browser's own way to inflate is made for streams: for a small file, setting it up takes ten times as long as the
// work itself. Packages consist of thousands of small files.

/** Finds the symbol that the next bits stand for. */
interface Codes {
  /** Length of the longest code, in bits. */
  longest: number;
  /** For each value of that many bits: the symbol, and the length of its code in the last four bits. */
  table: Uint16Array;
}

/** Symbols for numbers only give the smallest number that they stand for. The bits behind the code are added to it. */
interface Numbers {
  smallest: number[];
  bits: number[];
}

const TOO_LONG = 'The file is larger than the archive says';
const DAMAGED = 'The compressed data are damaged';
/** The symbol at the end of a block. Smaller ones are bytes, larger ones say how many earlier bytes are repeated. */
const END = 256;
/** In which order a block lists the lengths of the codes with which its other codes are compressed. */
const ORDER = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];

const repeated = toNumbers(
  3,
  Array.from({ length: 28 }, (_, symbol) => Math.max((symbol >> 2) - 1, 0)),
);
repeated.smallest.push(258);
repeated.bits.push(0);
const distances = toNumbers(
  1,
  Array.from({ length: 30 }, (_, symbol) => Math.max((symbol >> 1) - 1, 0)),
);

/** What blocks without codes of their own use. */
const FIXED_SYMBOLS = toCodes(
  Uint8Array.from({ length: 288 }, (_, symbol) => (symbol < 144 ? 8 : symbol < 256 ? 9 : symbol < 280 ? 7 : 8)),
);
const FIXED_DISTANCES = toCodes(new Uint8Array(30).fill(5));

function toNumbers(start: number, bits: number[]): Numbers {
  let next = start;
  const smallest = bits.map((count) => {
    const first = next;
    next += 1 << count;
    return first;
  });
  return { smallest, bits };
}

/** @param lengths For each symbol, the length of its code. 0 for symbols that don't occur. */
function toCodes(lengths: Uint8Array): Codes {
  const counts = new Uint16Array(16);
  for (const length of lengths) counts[length]++;
  let longest = 15;
  while (longest > 1 && !counts[longest]) longest--;
  counts[0] = 0;
  const next = new Uint16Array(16);
  for (let length = 1; length < 16; length++) next[length] = (next[length - 1] + counts[length - 1]) << 1;

  const table = new Uint16Array(1 << longest);
  lengths.forEach((length, symbol) => {
    if (!length) return;
    // the first bit of a code is read first, but is the last one of the number
    let reversed = 0;
    for (let bit = 0, code = next[length]++; bit < length; bit++, code >>= 1) reversed = (reversed << 1) | (code & 1);
    for (let index = reversed; index < table.length; index += 1 << length) table[index] = (symbol << 4) | length;
  });
  return { longest, table };
}

/**
 * Inflates a small file at once.
 *
 * @param data In the format "deflate", without a header.
 * @param size Of the file, in bytes. It throws an error if there is more; if there is less, the answer is shorter.
 */
export function inflate(data: Uint8Array, size: number): Uint8Array<ArrayBuffer> {
  const result = new Uint8Array(size);
  let written = 0;
  /** In bits. */
  let position = 0;

  // behind the end of the data, all bits are 0
  const peek = (count: number): number => {
    const index = position >> 3;
    const bits = data[index] | (data[index + 1] << 8) | (data[index + 2] << 16);
    return (bits >> (position & 7)) & ((1 << count) - 1);
  };
  const read = (count: number): number => {
    const value = peek(count);
    position += count;
    return value;
  };
  const readSymbol = ({ longest, table }: Codes): number => {
    const entry = table[peek(longest)];
    position += entry & 15;
    // also when only the zeros behind the end of the data have made it a code
    if (!entry || position > data.length * 8) throw new Error(DAMAGED);
    return entry >> 4;
  };
  const readNumber = ({ smallest, bits }: Numbers, symbol: number): number => {
    if (symbol >= bits.length) throw new Error(DAMAGED);
    return smallest[symbol] + read(bits[symbol]);
  };

  const readCodes = (): [symbols: Codes, distances: Codes] => {
    const symbolCount = read(5) + 257;
    const lengths = new Uint8Array(symbolCount + read(5) + 1);
    const lengthsOfLengths = new Uint8Array(19);
    for (let index = 0, count = read(4) + 4; index < count; index++) lengthsOfLengths[ORDER[index]] = read(3);
    const codes = toCodes(lengthsOfLengths);
    for (let index = 0; index < lengths.length;) {
      const symbol = readSymbol(codes);
      if (symbol < 16) {
        lengths[index++] = symbol;
        continue;
      }
      const length = symbol === 16 ? lengths[index - 1] : 0;
      const count = symbol === 16 ? read(2) + 3 : symbol === 17 ? read(3) + 3 : read(7) + 11;
      lengths.fill(length, index, (index += count));
    }
    return [toCodes(lengths.subarray(0, symbolCount)), toCodes(lengths.subarray(symbolCount))];
  };

  const copyBlock = (): void => {
    const start = (position + 7) >> 3;
    const length = data[start] | (data[start + 1] << 8);
    const content = data.subarray(start + 4, start + 4 + length);
    if (start + 4 > data.length || content.length < length) throw new Error(DAMAGED);
    if (written + length > size) throw new Error(TOO_LONG);
    result.set(content, written);
    written += length;
    position = (start + 4 + length) * 8;
  };

  const inflateBlock = (symbols: Codes, distanceSymbols: Codes): void => {
    for (let symbol = readSymbol(symbols); symbol !== END; symbol = readSymbol(symbols)) {
      if (symbol < END) {
        if (written === size) throw new Error(TOO_LONG);
        result[written++] = symbol;
        continue;
      }
      const end = written + readNumber(repeated, symbol - END - 1);
      const distance = readNumber(distances, readSymbol(distanceSymbols));
      if (distance > written) throw new Error(DAMAGED);
      if (end > size) throw new Error(TOO_LONG);
      // one by one, as the end of what is repeated may only be written now
      for (; written < end; written++) result[written] = result[written - distance];
    }
  };

  for (let isLast = false; !isLast;) {
    isLast = !!read(1);
    const kind = read(2);
    if (kind === 0) copyBlock();
    else if (kind === 1) inflateBlock(FIXED_SYMBOLS, FIXED_DISTANCES);
    else if (kind === 2) inflateBlock(...readCodes());
    else throw new Error(DAMAGED);
  }
  return result.subarray(0, written);
}
