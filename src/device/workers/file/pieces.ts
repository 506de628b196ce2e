type Take = (piece: Uint8Array) => void;

/** One buffer takes every piece, or a large file would fill the memory with them. */
const BUFFER_SIZE = 262144;

/** Hands over a stream's content piece by piece. What is not used at once is gone with the next piece. */
export async function readPieces(stream: ReadableStream<Uint8Array<ArrayBuffer>>, take: Take): Promise<void> {
  const read = openStream(stream);
  for (let piece = await read(); piece; piece = await read()) take(piece);
}

function openStream(stream: ReadableStream<Uint8Array<ArrayBuffer>>): () => Promise<Uint8Array | undefined> {
  let reader: ReadableStreamBYOBReader;
  try {
    reader = stream.getReader({ mode: 'byob' });
  } catch { // Safari can't fill a given buffer before version 26.4
    const simple = stream.getReader();
    return async () => (await simple.read()).value;
  }

  let buffer = new ArrayBuffer(BUFFER_SIZE);
  return async () => {
    const { done, value } = await reader.read(new Uint8Array(buffer));
    if (done) return undefined;
    buffer = value.buffer;
    return value;
  };
}
