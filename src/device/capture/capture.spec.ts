/*
 * Runs the scanner, the camera and the video recorder in a real browser, with a drawn QR code in
 * place of the camera's picture. The tests start a capture without waiting for it, press the
 * buttons of its screen by their names, and only then await the result. Files go to a store in
 * memory.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { memoryFileStore } from '../files/file-store';
import { PictureSource, webCamera } from '../camera';
import { webMediaCapture } from '../media-capture';
import { webQRScanner } from '../qr-scanner';

/** A QR code that says "didavivirevad://s.example": one number for each row, whose bits are the dots. */
const CODE = [
  0x1fd357f, 0x104c141, 0x174595d, 0x174185d, 0x174a55d, 0x1045441, 0x1fd557f, 0x16b00, 0x1b4e541, 0x599b3c, 0xf66749,
  0x33f24d, 0x17cb14a, 0x15a8e90, 0x1c43bc7, 0x10a230d, 0x10c99f5, 0x17b1e, 0x1fc6959, 0x104491b, 0x175d7f8, 0x17561c3,
  0x17474b3, 0x105a0df, 0x1fd1151,
];
/**
 * Empty dots around the code, which readers need to find its edges. With 25 rows, the canvas is
 * (25 + 2 * 4) * 8 = 264 pixels wide.
 */
const MARGIN = 4;
const DOT = 8;

let camera: MediaStream;

/** Replaces the camera by one that sees a QR code. */
beforeEach(() => {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  canvas.width = canvas.height = (CODE.length + 2 * MARGIN) * DOT;
  const draw = (): void => {
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.fillStyle = 'black';
    CODE.forEach((row, y) =>
      CODE.forEach((_, x) => {
        // The highest of the 25 bits is the leftmost dot: x = 0 reads bit 24, and x = 24 reads bit
        // 0.
        if ((row >> (CODE.length - 1 - x)) & 1) context.fillRect((x + MARGIN) * DOT, (y + MARGIN) * DOT, DOT, DOT);
      }),
    );
  };
  draw();
  camera = canvas.captureStream(10);
  // the stream only gets a picture when something is drawn, so the code is drawn again and again
  const timer = setInterval(draw, 50);
  // The screen stops the tracks it gets, and a stopped track can't be started again. With a clone
  // for each call, the original goes on for the next one.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => camera.clone());
  // Vitest calls the returned function after each test.
  return () => clearInterval(timer);
});

const press = (name: string): Promise<void> => page.getByRole('button', { name }).click();

it('reads a code from the camera', async () => {
  expect(await webQRScanner().scan()).toBe('didavivirevad://s.example');
  expect(document.querySelector('dialog')).toBeNull();
});

it('answers nothing when the scanner is closed', async () => {
  // Without a width, `readCode` takes the picture as not yet sent, so the code is never found and
  // the screen stays open until it is closed.
  vi.spyOn(HTMLVideoElement.prototype, 'videoWidth', 'get').mockReturnValue(0);
  const scanning = webQRScanner().scan();
  await press('Close');
  expect(await scanning).toBeUndefined();
});

it('takes the picture that the user is content with', async () => {
  const files = memoryFileStore();
  const taking = webCamera(files).getPicture({ source: PictureSource.CAMERA });
  for (const name of ['Take a picture', 'Try again', 'Take a picture', 'Use it']) await press(name);
  const address = await taking;
  expect(address).toMatch(/\/tmp\/.+\/picture\.jpg$/);
  // `keepFile` puts each file into a folder with a random name, so the name has to be looked up.
  const [folder] = await files.list('tmp');
  const picture = await createImageBitmap(await files.read(`tmp/${folder.name}/picture.jpg`));
  expect(picture.width).toBe((CODE.length + 2 * MARGIN) * DOT);
});

it('records a video, and nothing when the user closes the camera', async () => {
  const files = memoryFileStore();
  const capture = webMediaCapture(files);
  // `CameraView` only adds the button for switching if there are at least two cameras.
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(
    Array(2).fill({ kind: 'videoinput' }) as MediaDeviceInfo[],
  );
  const recording = capture.captureVideo();
  const canSwitch = (): boolean =>
    !(page.getByRole('button', { name: 'Switch camera' }).element() as HTMLButtonElement).disabled;
  await press('Switch camera');
  // The button is disabled while the other camera starts, and is enabled again once the new
  // picture plays.
  await vi.waitFor(() => expect(canSwitch()).toBe(true));
  await press('Start recording');
  // switching the camera would end the recording
  expect(canSwitch()).toBe(false);
  for (const name of ['Stop recording', 'Use it']) await press(name);
  // The ending depends on whether the browser records MP4 or WebM.
  expect(await recording).toEqual([
    expect.objectContaining({ name: expect.stringMatching(/^video\./), type: expect.stringMatching(/^video\//) }),
  ]);

  // The expectation is attached before the buttons are pressed, so that the rejection doesn't
  // count as unhandled.
  const cancelled = expect(capture.captureVideo()).rejects.toMatchObject({ code: 3 });
  await press('Start recording');
  await press('Close');
  await cancelled;
});

it('says so when the app allowed to use the camera', async () => {
  // Replaces the drawn camera of `beforeEach`. `CameraView.open` turns this error into a text for
  // the user.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValue(new DOMException('no', 'NotAllowedError'));
  await expect(webQRScanner().scan()).rejects.toThrow('allowed to use the camera');
});
