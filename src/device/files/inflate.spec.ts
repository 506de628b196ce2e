/*
 * Compresses samples with the browser's own `CompressionStream` and expects `inflate` to restore
 * them exactly. Then it cuts and alters compressed data to see that `inflate` still comes to an
 * end and keeps to the given size.
 */
import { expect, it } from 'vitest';
import { inflate } from './inflate';

const noise = (size: number): Uint8Array<ArrayBuffer> => {
  const bytes = new Uint8Array(size);
  // `getRandomValues` throws if it is asked for more than 65536 bytes at once. `subarray` shortens
  // the last piece to what is left.
  for (let start = 0; start < size; start += 65536) crypto.getRandomValues(bytes.subarray(start, start + 65536));
  return bytes;
};
const deflate = async (content: Uint8Array<ArrayBuffer>): Promise<Uint8Array> =>
  new Uint8Array(
    await new Response(new Blob([content]).stream().pipeThrough(new CompressionStream('deflate-raw'))).arrayBuffer(),
  );

it.each<[string, Uint8Array<ArrayBuffer>]>([
  ['nothing', new Uint8Array()],
  ['a short text', new TextEncoder().encode('one two one')],
  ['long repetitions', new Uint8Array(300_000).fill(7)],
  ['what can’t be compressed', noise(200_000)],
  ['few different bytes', noise(100_000).map((byte) => byte % 11)],
  ['many different repetitions', noise(50_000).map((byte, index) => (index % 300 < 200 ? index % 251 : byte))],
])('inflates %s', async (_, content) => {
  const data = await deflate(content);
  expect(inflate(data, content.length)).toEqual(content);
  // One byte too few has to be noticed. Empty content is left out, as its size can't be lowered.
  if (content.length) expect(() => inflate(data, content.length - 1)).toThrow();
});

it('ends with damaged data', async () => {
  const content = noise(3000).map((byte) => byte % 50);
  const data = await deflate(content);
  // the last bytes may only say that this was all
  for (let end = 0; end < data.length - 4; end += 7) expect(() => inflate(data.subarray(0, end), 3000)).toThrow();
  // Flips one bit in each byte in turn, so that different bit positions are hit: byte 10 gets bit
  // 2 flipped.
  for (let index = 0; index < data.length; index++) {
    const damaged = Uint8Array.from(data);
    damaged[index] ^= 1 << (index % 8);
    // Altered data may still be readable, so both outcomes are fine: an answer within the size, or
    // an `Error`.
    try {
      expect(inflate(damaged, 3000).length).toBeLessThanOrEqual(3000);
    } catch (error) {
      expect(error).toBeInstanceOf(Error);
    }
  }
});
