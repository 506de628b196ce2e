type Take = (piece: Uint8Array) => void;

/**
 * Size of the buffer that is used for all pieces, in bytes. With a new buffer for each piece, a large file would fill
 * the memory.
 */
const BUFFER_SIZE = 262144;

/** What is being read. If the browser removed a reader from memory while it reads, the read would never end. */
const pending = new Set<object>();

/** Reads a stream in pieces. Each piece must be used at once, as the next one overwrites it. */
export async function readPieces(stream: ReadableStream<Uint8Array<ArrayBuffer>>, take: Take): Promise<void> {
  const read = openStream(stream);
  pending.add(read);
  try {
    for (let piece = await read(); piece; piece = await read()) take(piece);
  } finally {
    pending.delete(read);
  }
}

function openStream(stream: ReadableStream<Uint8Array<ArrayBuffer>>): () => Promise<Uint8Array | undefined> {
  let reader: ReadableStreamBYOBReader;
  try {
    reader = stream.getReader({ mode: 'byob' });
  } catch {
    // before version 26.4, Safari can't read into an existing buffer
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
