/*
 * Records a video on the camera screen and lets the user accept or repeat it. Each round records
 * between two presses of one button and hands the result to `review`, until a video is accepted or
 * the screen is closed. The screen is closed in the end, also after an error.
 */
import { deviceTexts } from '../texts';
import { CameraView } from './camera-view';
import { review } from './review';
import { createShutter, isPressed, SHUTTER_STYLES } from './shutter';

/** Records a video with the camera. Answers `undefined` if the user closes the screen. */
export async function recordVideo(): Promise<Blob | undefined> {
  const camera = await CameraView.open({ title: deviceTexts.recordVideo, styles: SHUTTER_STYLES, audio: true });
  try {
    for (;;) {
      const video = await record(camera);
      if (!video || (await review(camera, video))) return video;
      // `review` answers false both for another try and for a closed screen; only the latter has
      // left the page.
      if (!camera.body.isConnected) return;
      // `review` has stopped the camera.
      await camera.start();
    }
  } finally {
    camera.close();
  }
}

/** Records from the first press of the button until the second one. */
async function record(camera: CameraView): Promise<Blob | undefined> {
  const button = createShutter(deviceTexts.startRecording);
  const time = document.createElement('time');
  button.classList.add('video');
  camera.controls.replaceChildren(button);
  button.focus();
  do {
    if (!(await isPressed(button, camera))) return;
  } while (!camera.stream); // there is no stream while the user is switching to another camera

  const type = ['video/mp4', 'video/webm'].find((name) => MediaRecorder.isTypeSupported(name)) ?? '';
  const recorder = new MediaRecorder(camera.stream, { mimeType: type });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  // Set before the recorder can stop. The last data arrive before this event, so `parts` is
  // complete after it.
  const stopped = new Promise((resolve) => (recorder.onstop = resolve));
  recorder.start();
  camera.canSwitch = false;

  const start = Date.now();
  const showTime = (): void => {
    time.textContent = formatTime(Date.now() - start);
  };
  const timer = setInterval(showTime, 500);
  showTime();
  button.classList.add('recording');
  button.ariaLabel = button.title = deviceTexts.stopRecording;
  camera.controls.append(time);

  const isWanted = await isPressed(button, camera);
  clearInterval(timer);
  // Closing the screen stops the tracks, which can end the recorder by itself.
  if (recorder.state !== 'inactive') recorder.stop();
  await stopped;

  return isWanted ? new Blob(parts, { type }) : undefined;
}

function formatTime(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  // For example, 65400 ms are 65 seconds, which gives "1:05". Minutes go on after 59.
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
