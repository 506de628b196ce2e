import { BlobReader, type CreateReadableOptions, Reader } from '@zip.js/zip.js';

/** In bytes. */
const PIECE_SIZE = 262144;

/** Must be larger than the number of files that are unpacked at the same time, as each one may need its own piece. */
const MAX_PIECES = 32;

/**
 * Reads an archive in large pieces and keeps the last ones in memory. Each read takes the browser several milliseconds,
 * however short it is, and a package may consist of thousands of small files.
 */
export class ArchiveReader extends Reader<Blob> {
  private readonly archive: BlobReader;
  private readonly pieces = new Map<number, Promise<Uint8Array>>();

  constructor(archive: Blob) {
    super(archive);
    this.archive = new BlobReader(archive);
    this.size = archive.size;
  }

  override createReadable(options: CreateReadableOptions = {}): ReadableStream<Uint8Array> {
    const { size = this.size } = options;
    return size > PIECE_SIZE ? this.archive.createReadable(options) : super.createReadable(options);
  }

  override async readUint8Array(start: number, length: number): Promise<Uint8Array<ArrayBuffer>> {
    const result = new Uint8Array(Math.max(Math.min(length, this.size - start), 0));
    for (let done = 0; done < result.length;) {
      const position = start + done;
      const piece = await this.getPiece(Math.floor(position / PIECE_SIZE));
      const offset = position % PIECE_SIZE;
      const part = piece.subarray(offset, offset + result.length - done);
      result.set(part, done);
      done += part.length;
    }
    return result;
  }

  private getPiece(index: number): Promise<Uint8Array> {
    const start = index * PIECE_SIZE;
    const size = Math.min(PIECE_SIZE, this.size - start);
    const piece = this.pieces.get(index) ?? Promise.resolve(this.archive.readUint8Array(start, size));
    // the one that was used last stands at the end
    this.pieces.delete(index);
    this.pieces.set(index, piece);
    if (this.pieces.size > MAX_PIECES) this.pieces.delete(this.pieces.keys().next().value!);
    return piece;
  }
}
