import { Mp3Encoder } from '@breezystack/lamejs';

/** The first message to the worker. A second message without data ends the recording. */
export interface Mp3Start {
  sampleRate: number;
  /** The port that receives blocks of samples, as numbers from -1 to 1. */
  samples: MessagePort;
}

/** A part of the recording, which the worker sends about once a second. */
export interface Mp3Piece {
  data: Blob;
  isLast: boolean;
}

/** In kilobits per second: good enough for music, and less than a megabyte a minute. */
const BIT_RATE = 96;

/** The number of MP3 frames that are sent together. */
const FRAMES = 40;

let encoder: Mp3Encoder;
let frames: BlobPart[] = [];

addEventListener('message', ({ data: start }: MessageEvent<Mp3Start | undefined>) => {
  if (!start) {
    frames.push(encoder.flush() as BlobPart);
    return send(true);
  }

  encoder = new Mp3Encoder(1, start.sampleRate, BIT_RATE);
  start.samples.onmessage = ({ data }: MessageEvent<Float32Array>) => {
    const frame = encoder.encodeBuffer(Int16Array.from(data, (sample) => Math.max(-1, Math.min(sample, 1)) * 32767));
    if (frame.length) frames.push(frame as BlobPart);
    if (frames.length === FRAMES) send(false);
  };
});

function send(isLast: boolean): void {
  postMessage({ data: new Blob(frames), isLast } satisfies Mp3Piece);
  frames = [];
}
