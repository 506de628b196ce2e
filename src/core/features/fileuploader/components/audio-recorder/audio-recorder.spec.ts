/*
 * Drives the recording sheet through its real buttons in a browser, with an oscillator in place of
 * the microphone. Each test opens the sheet through the uploader service and holds on to the
 * promise, which settles only when the sheet closes. The variable `microphone` has the stream that
 * was opened last, so a test can check whether its tracks have ended.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { Zone } from '@/core/singletons';
import { type CapturedFile, FILE_STORE } from '@/device';
import { memoryFileStore } from '@/device/files/file-store';
import { CoreFileUploader } from '../../services/fileuploader';

let microphone: MediaStream, listen: ReturnType<typeof vi.fn>;

/** The microphone gets a constant tone. */
beforeEach(async () => {
  TestBed.overrideProvider(FILE_STORE, { useValue: memoryFileStore() });
  // Occupies the plain file name, so that saving has to choose another: `recording(1).mp3`.
  await CoreFile.writeFile('tmp/recording.mp3', 'an earlier one');
  listen = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const context = new AudioContext();
    const whistle = context.createOscillator();
    const destination = context.createMediaStreamDestination();
    whistle.connect(destination);
    whistle.start();
    // A fresh stream for each call, because a recorder ends the tracks of its stream for good.
    return (microphone = destination.stream);
  });
});

const record = (): Promise<CapturedFile[]> => Zone.run(() => CoreFileUploader.captureAudio());
const press = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();
/**
 * Calls the registered function at once and ignores its priority, so only the sheet's own reaction
 * is tested.
 */
const pressBack = (): unknown =>
  document.dispatchEvent(
    new CustomEvent('ionBackButton', { detail: { register: (_: number, leave: () => void) => leave() } }),
  );
const isOpen = (): boolean => microphone.getTracks().some(({ readyState }) => readyState === 'live');

it('records sound that players understand, without the pauses', async () => {
  const recording = record();
  const start = performance.now();
  await press('Start recording');
  await new Promise((resolve) => setTimeout(resolve, 500));
  await press('Pause recording');
  await new Promise((resolve) => setTimeout(resolve, 800));
  for (const name of ['Resume recording', 'Stop recording', 'Save']) await press(name);
  // Measured around the whole session, including the pause of 0.8 seconds and the time for the
  // clicks.
  const seconds = (performance.now() - start) / 1000;

  const [{ name, fullPath, type }] = await recording;
  expect([name, type, isOpen()]).toEqual(['recording(1).mp3', 'audio/mpeg', false]);
  const file = await CoreFile.getFileObjectFromFileEntry(await CoreFile.getExternalFile(fullPath));
  const sound = await new OfflineAudioContext(1, 1, 44100).decodeAudioData(await file.arrayBuffer());
  expect(sound.duration).toBeGreaterThan(0.4);
  // The pause must be missing from the sound. If the session took 1.7 seconds, the sound must be
  // shorter than 1.1; the 0.2 seconds between 0.6 and the real pause are tolerance.
  expect(sound.duration).toBeLessThan(seconds - 0.6);
  // At 44100 samples per second, this looks at about 0.23 to 0.45 seconds, which lies within the
  // part before the pause. Silence or a badly scaled tone would stay below the limit.
  expect(Math.max(...sound.getChannelData(0).slice(10000, 20000))).toBeGreaterThan(0.5);
});

it('closes the microphone when the user leaves, or starts anew', async () => {
  // The expectation is attached before the sheet closes, so the rejection never goes unhandled.
  const cancelled = expect(record()).rejects.toMatchObject({ code: 3 });
  for (const name of ['Start recording', 'Stop recording', 'Discard recording', 'Start recording']) await press(name);
  // Waits until the second recording runs, as closing earlier would test a different path.
  await expect.element(page.getByRole('button', { name: 'Stop recording' })).toBeVisible();
  await press('Close');
  await cancelled;
  await vi.waitFor(() => expect(isOpen()).toBe(false));
});

it('asks before the back button takes a recording away', async () => {
  // The first question is answered with no, which is a rejection, and later ones with yes.
  const confirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
    .mockRejectedValueOnce(new Error('Stay'))
    .mockResolvedValue(undefined);
  const cancelled = expect(record()).rejects.toMatchObject({ code: 3 });
  await press('Start recording');
  await expect.element(page.getByRole('button', { name: 'Stop recording' })).toBeVisible();
  pressBack();
  await press('Stop recording');
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeVisible();
  // A finished recording that isn't saved is also worth a question, hence two calls in all.
  pressBack();
  await cancelled;
  expect(confirm).toHaveBeenCalledTimes(2);
});

it('says so when the app may not listen', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  listen.mockRejectedValue(new DOMException('no', 'NotAllowedError'));
  const cancelled = expect(record()).rejects.toThrow();
  await press('Start recording');
  const message = expect.stringContaining('isn’t allowed to use the microphone') as string;
  await vi.waitFor(() => expect(showError.mock.lastCall?.[0]).toMatchObject({ message }));
  // Nothing was recorded after the failure, so the sheet closes without a question.
  pressBack();
  await cancelled;
});
