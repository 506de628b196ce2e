/*
 * Repeats shutter, snapshot and review on one open camera view until a picture is accepted or the
 * screen is closed.
 */
import { deviceTexts } from '../texts';
import { CameraView } from './camera-view';
import { review } from './review';
import { createShutter, isPressed, SHUTTER_STYLES } from './shutter';

/** Takes a picture with the camera. Answers `undefined` if the user closes the screen. */
export async function takePicture(type: string, quality: number): Promise<Blob | undefined> {
  const camera = await CameraView.open({ title: deviceTexts.takePicture, styles: SHUTTER_STYLES });
  try {
    for (;;) {
      const shutter = createShutter(deviceTexts.takePicture);
      camera.controls.replaceChildren(shutter);
      shutter.focus();
      if (!(await isPressed(shutter, camera))) return;

      const picture = await getPicture(camera.video, type, quality);
      if (await review(camera, picture)) return picture;
      // Without an accepted picture, a body that has left the document ends the loop with
      // `undefined`. Otherwise the camera starts again for another round.
      if (!camera.body.isConnected) return;
      await camera.start();
    }
  } finally {
    camera.close();
  }
}

/**
 * Draws the current frame at the video's own pixel size, not the size it is shown at.
 */
function getPicture(video: HTMLVideoElement, type: string, quality: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
  canvas.getContext('2d')!.drawImage(video, 0, 0);

  return canvas.convertToBlob({ type, quality });
}
