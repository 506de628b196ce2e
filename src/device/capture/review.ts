/*
 * Replaces the live picture by the one just taken and waits for a decision. The camera is stopped
 * meanwhile, so the caller has to start it again for another try.
 */
import { createButton } from '../screens/screen';
import { deviceTexts } from '../texts';
import type { CameraView } from './camera-view';

/** Shows the picture or video that was taken. Answers whether the user wants to use it. */
export async function review(camera: CameraView, taken: Blob): Promise<boolean> {
  const isVideo = taken.type.startsWith('video/');
  const url = URL.createObjectURL(taken);
  const media = document.createElement(isVideo ? 'video' : 'img');
  media.src = url;
  if (media instanceof HTMLVideoElement) Object.assign(media, { controls: true, playsInline: true });

  const retake = createButton(deviceTexts.retake);
  const use = createButton(deviceTexts.use);
  use.className = 'filled';
  camera.stop();
  camera.view.replaceChildren(media);
  camera.controls.replaceChildren(retake, use);
  use.focus();

  const answer = await new Promise<boolean>((resolve) => {
    retake.addEventListener('click', () => resolve(false));
    use.addEventListener('click', () => resolve(true));
    // Without this, closing the screen would leave the caller waiting forever.
    void camera.closed.then(() => resolve(false));
  });
  // The shown media load from this address, so it has to stay valid until the answer.
  URL.revokeObjectURL(url);

  return answer;
}
