import type { Mp3Piece, Mp3Start } from './mp3.worker';

/** Passes the samples on from the audio thread. */
const PROCESSOR = `registerProcessor('samples', class extends AudioWorkletProcessor {
  process([[samples]]) {
    if (samples) this.port.postMessage(samples.slice());
    return true;
  }
});`;

/**
 * Records MP3, which the browser's `MediaRecorder` doesn't support. It has the same methods and the events "start",
 * "pause", "resume", "dataavailable", "stop" and "error". After an error, the recording ends, but what was recorded
 * before can be used.
 */
export class Mp3Recorder extends EventTarget {
  state: RecordingState = 'inactive';
  private ending?: Promise<void>;

  /**
   * @param stream The microphone. It is closed at the end of the recording.
   * @param worker A new worker with the code of `mp3.worker`.
   */
  constructor(
    private readonly stream: MediaStream,
    private readonly worker: Worker,
    private readonly context: AudioContext,
  ) {
    super();
    worker.addEventListener('message', ({ data: { data, isLast } }: MessageEvent<Mp3Piece>) => {
      this.dispatchEvent(new BlobEvent('dataavailable', { data }));
      if (isLast) this.finish();
    });
    worker.addEventListener('error', ({ message }) => {
      this.dispatchEvent(new ErrorEvent('error', { message, error: new Error(message) }));
      // the first error has been reported already
      this.close().catch(() => undefined);
      this.finish();
    });
  }

  /** Rejects when the device can't record. */
  async start(): Promise<void> {
    try {
      const address = URL.createObjectURL(new Blob([PROCESSOR], { type: 'text/javascript' }));
      await this.context.audioWorklet.addModule(address).finally(() => URL.revokeObjectURL(address));
      const node = new AudioWorkletNode(this.context, 'samples', { numberOfOutputs: 0 });
      this.context.createMediaStreamSource(this.stream).connect(node);
      this.worker.postMessage({ sampleRate: this.context.sampleRate, samples: node.port } satisfies Mp3Start, [
        node.port,
      ]);
      // some devices only start the sound after this call
      await this.context.resume();
    } catch (error) {
      this.worker.terminate();
      await this.close();
      throw error;
    }
    this.change('recording', 'start');
  }

  async pause(): Promise<void> {
    await this.context.suspend();
    this.change('paused', 'pause');
  }

  async resume(): Promise<void> {
    await this.context.resume();
    this.change('recording', 'resume');
  }

  /** Ends the recording. The event "stop" comes after the last data. */
  async stop(): Promise<void> {
    await this.close();
    this.worker.postMessage(undefined);
  }

  private close(): Promise<void> {
    this.stream.getTracks().forEach((track) => track.stop());
    return (this.ending ??= this.context.close());
  }

  private finish(): void {
    this.worker.terminate();
    this.change('inactive', 'stop');
  }

  private change(state: RecordingState, event: string): void {
    this.state = state;
    this.dispatchEvent(new Event(event));
  }
}
