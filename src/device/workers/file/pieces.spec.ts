/*
 * Checks that `readPieces` delivers the whole content both from a byte stream, which can fill a
 * given buffer, and from the output of a `TransformStream`, which can't, and that many reads can
 * run side by side.
 */
import { expect, it } from 'vitest';
import { readPieces } from './pieces';

it.each([
  ['fills a given buffer', new Blob(['one', 'two']).stream()],
  [
    'brings its own pieces',
    new Response('onetwo').body!.pipeThrough(new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>()),
  ],
])('reads a stream that %s', async (_, stream) => {
  const text = new TextDecoder();
  let read = '';
  await readPieces(stream, (piece) => {
    read += text.decode(piece, { stream: true });
  });
  expect(read).toBe('onetwo');
});

it('reads as many streams at once as a content has files', async () => {
  let size = 0;
  const read = () =>
    readPieces(new Blob(['one']).stream(), (piece) => {
      size += piece.length;
    });
  await Promise.all(Array.from({ length: 1000 }, read));
  // 1000 streams with 3 bytes each.
  expect(size).toBe(3000);
});
