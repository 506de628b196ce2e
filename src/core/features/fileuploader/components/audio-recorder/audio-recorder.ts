/*
 * Lets the user record, pause, listen to and save one MP3 file, and closes with that file or with
 * an error. The recorder's own state drives what the sheet shows, and the finished blob only
 * appears once the recorder reports "stop". All changes of recorder go through `useCapture`, which
 * ends the old one and frees its data. Failures of the user's actions are shown in a message and
 * leave the sheet open, so the user can try again.
 */
import { Component, HostListener, type OnDestroy } from '@angular/core';
import { CoreCaptureError } from '@/core/classes/errors/capture-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreModalComponent } from '@/core/classes/modal-component';
import type { BackButtonEvent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { Diagnostics, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { CaptureErrorCode, type CapturedFile, PermissionStatus } from '@/device';
import { openMicrophone, type SoundCapture } from '../../classes/microphone';

const TYPE = 'audio/mpeg';

/**
 * Priority for the device's back button: higher than that of the UI kit's overlays, as the list of sources lies below
 * this sheet.
 */
const BACK_BUTTON_PRIORITY = 200;

/** A sheet in which the user records sound. */
@Component({
  selector: 'core-fileuploader-audio-recorder',
  templateUrl: './audio-recorder.html',
  styleUrl: './audio-recorder.scss',
  standalone: false,
})
export class CoreFileUploaderAudioRecorderComponent extends CoreModalComponent<CapturedFile> implements OnDestroy {
  recording?: { url: string; blob: Blob };
  capture?: SoundCapture;
  readonly showsHistogram = !CorePlatform.prefersReducedMotion();
  /**
   * True from the press until the recorder runs or has failed. A second press in between would
   * open another microphone.
   */
  private starting = false;
  private destroyed = false;

  /**
   * An inactive recorder may be one that hasn't started, has failed or has finished; only the
   * presence of `recording` tells "done" from "empty".
   */
  get status(): 'recording-ongoing' | 'recording-paused' | 'done' | 'empty' {
    switch (this.capture?.recorder.state) {
      case 'recording':
        return 'recording-ongoing';
      case 'paused':
        return 'recording-paused';
      default:
        return this.recording ? 'done' : 'empty';
    }
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.useCapture(undefined);
  }

  @HostListener('document:ionBackButton', ['$event'])
  onBackButton(event: Event): void {
    if (document.querySelector('ion-alert')) return; // the back button closes the open message first
    (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, () => void this.leave());
  }

  async startRecording(): Promise<void> {
    if (this.starting) return;
    this.starting = true;
    await this.tryTo(async () => {
      if (CorePlatform.isMobile()) await askForMicrophone();
      const capture = await openMicrophone();
      // Done before the start, so that the listeners are in place when the first data or an error
      // arrives.
      this.useCapture(capture);
      await capture.recorder.start();
      // If the sheet was destroyed during the waiting, `ngOnDestroy` found no recorder or one that
      // was still inactive, and stopped nothing. Without this line the microphone would stay open.
      if (this.destroyed) await capture.recorder.stop();
    });
    this.starting = false;
  }

  async pauseRecording(): Promise<void> {
    await this.tryTo(() => this.capture?.recorder.pause());
  }

  async resumeRecording(): Promise<void> {
    await this.tryTo(() => this.capture?.recorder.resume());
  }

  async stopRecording(): Promise<void> {
    await this.tryTo(() => this.capture?.recorder.stop());
  }

  discardRecording(): void {
    this.useCapture(undefined);
  }

  cancel(): void {
    // Closing with an error makes the caller's promise reject, so leaving never looks like an
    // empty file.
    this.close(new CoreCaptureError(CaptureErrorCode.NO_MEDIA_FILES, 'Nothing was recorded.'));
  }

  async submit(): Promise<void> {
    const { recording } = this;
    const folder = CoreFileProvider.TMPFOLDER;
    if (!recording) return;
    await this.tryTo(async () => {
      // The folder may still have a recording from before, which must not be overwritten.
      const name = await CoreFile.getUniqueNameInFolder(folder, 'recording.mp3');
      const file = await CoreFile.writeFile(CorePath.concatenatePaths(folder, name), recording.blob);
      this.close({ name: file.name, fullPath: file.toURL(), type: TYPE });
    });
  }

  /**
   * Asks before the sheet closes, as the back button is easily pressed by mistake, and a recording can't be restored.
   */
  private async leave(): Promise<void> {
    // Also true while the microphone is being opened or after a failed start, when there is
    // nothing to lose. A declined question rejects, which `promiseWorks` turns into false, and the
    // sheet stays.
    const isEmpty = this.status === 'empty';
    if (isEmpty || (await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(Translate.instant('core.confirmloss')))))
      this.cancel();
  }

  /** Replaces the current recording by a new one, or by none. */
  private useCapture(capture: SoundCapture | undefined): void {
    const old = this.capture?.recorder;
    this.capture = capture;
    // An object URL keeps its blob in memory until it is revoked.
    if (this.recording) URL.revokeObjectURL(this.recording.url);
    this.recording = undefined;
    // not awaited, as the old recording isn't used any more
    if (old && old.state !== 'inactive') old.stop().catch(() => undefined);
    if (!capture) return;

    const chunks: Blob[] = [];
    // Stopping takes a while, so a replaced recorder can still report "stop" later. Without this
    // check its sound would come back as the current recording, with a URL that nobody revokes.
    const isCurrent = (): boolean => this.capture === capture;
    capture.recorder.addEventListener('dataavailable', (event) => chunks.push((event as BlobEvent).data));
    capture.recorder.addEventListener(
      'error',
      (event) => void CoreDomUtils.showErrorModal((event as ErrorEvent).error),
    );
    capture.recorder.addEventListener('stop', () => {
      // The pieces follow one another in the order of their arrival and form one MP3 file. After
      // an error, this has whatever came before it; with no data at all, the status returns to
      // "empty".
      const blob = new Blob(chunks, { type: TYPE });
      if (isCurrent() && blob.size) this.recording = { blob, url: URL.createObjectURL(blob) };
    });
  }

  /**
   * Shows an error instead of passing it on, so callers continue after it: `startRecording` resets
   * its flag even after a failure. The action may return undefined when there is no recorder.
   */
  private async tryTo(action: () => Promise<void> | undefined): Promise<void> {
    try {
      await action();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }
}

/**
 * Throws for a refusal only. With any other status the sheet goes on to open the microphone, which
 * can still reject by itself.
 */
async function askForMicrophone(): Promise<void> {
  const status = await Diagnostics.requestMicrophoneAuthorization();
  if (status === PermissionStatus.DENIED_ONCE || status === PermissionStatus.DENIED_ALWAYS) {
    throw new CoreError(Translate.instant('core.fileuploader.microphonepermissiondenied'));
  }
  if (status === PermissionStatus.RESTRICTED) {
    throw new CoreError(Translate.instant('core.fileuploader.microphonepermissionrestricted'));
  }
}
