import jsQR from 'jsqr';
import { deviceTexts } from '../texts';
import { CameraView } from './camera-view';

/** Pictures are reduced to this size before searching for a code, in pixels. Larger ones take longer and don't help. */
const MAX_SIZE = 640;

const PAUSE = 100;

const STYLES = `
  .view > video { object-fit: cover; }
  .view::after {
    content: ''; position: absolute; inset: 50% auto auto 50%; width: min(70vmin, 320px); aspect-ratio: 1; translate: -50% -50%;
    border: 3px solid #fff; border-radius: 24px; box-shadow: 0 0 0 100vmax rgb(0 0 0 / 50%);
  }
`;

/** Shows the camera until it sees a QR code. Answers `undefined` if the user closes the screen first. */
export async function scanCode(): Promise<string | undefined> {
  const camera = await CameraView.open({ title: deviceTexts.scanCode, styles: STYLES });
  camera.controls.textContent = deviceTexts.scanHint;

  let text: string | undefined;
  let isClosed = false;
  void camera.closed.then(() => (isClosed = true));
  while (!isClosed && !text) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    text = readCode(camera.video);
  }
  camera.close();

  return isClosed ? undefined : text;
}

function readCode(video: HTMLVideoElement): string | undefined {
  const scale = Math.min(1, MAX_SIZE / Math.max(video.videoWidth, video.videoHeight));
  const width = Math.floor(video.videoWidth * scale);
  const height = Math.floor(video.videoHeight * scale);
  // the camera hasn't sent a picture yet
  if (!width || !height) return;

  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(video, 0, 0, width, height);

  return jsQR(context.getImageData(0, 0, width, height).data, width, height)?.data || undefined;
}
