import { Mp3Recorder } from './mp3-recorder';

/** Details of the sound's picture: the more, the finer. */
const FFT_SIZE = 2048;

/** Every device delivers it, and the encoder takes it. */
const SAMPLE_RATE = 44100;

export interface SoundCapture {
  recorder: Mp3Recorder;
  /** Shows what can be heard right now. */
  analyser: AnalyserNode;
}

/** Opens the microphone for one recording. Rejects when there is none or the app may not use it. */
export async function openMicrophone(): Promise<SoundCapture> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const context = new AudioContext({ sampleRate: SAMPLE_RATE });
  const analyser = context.createAnalyser();
  analyser.fftSize = FFT_SIZE;
  context.createMediaStreamSource(stream).connect(analyser);

  const worker = new Worker(new URL('./mp3.worker', import.meta.url), { type: 'module' });
  return { recorder: new Mp3Recorder(stream, worker, context), analyser };
}
