import { Mp3Recorder } from './mp3-recorder';

/** The number of samples that are analysed together for the drawing. A larger number gives more detail. */
const FFT_SIZE = 2048;

/** Samples per second. All devices support this rate, and so does the MP3 encoder. */
const SAMPLE_RATE = 44100;

export interface SoundCapture {
  recorder: Mp3Recorder;
  /** Tells how loud the sound is at the moment. */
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
