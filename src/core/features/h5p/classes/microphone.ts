import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { Diagnostics, Translate } from '@/core/singletons';
import { PermissionStatus } from '@/device';
import { CoreH5P } from '../services/h5p';

/** Libraries that listen to the user. */
const LISTENING = ['H5P.AudioRecorder', 'H5P.SpeakTheWords'];
/** Addresses of the packages that the user has let listen since the app has started. */
const allowed = new Set<string>();

/** Whether a stored content has something that listens to the user. */
export async function wantsMicrophone(fileUrl: string): Promise<boolean> {
  const { id } = await CoreH5P.h5pFramework.getContentDataByUrl(fileUrl);
  const libraries = await CoreH5P.h5pFramework.loadContentDependencies(id);
  return LISTENING.some((name) => name in libraries);
}

/** Asks the user, and then the device. Answers the key of the reason when the content can't have the microphone. */
export async function askForMicrophone(fileUrl: string): Promise<string | undefined> {
  if (!allowed.has(fileUrl)) {
    const [question, yes, no] = ['core.h5p.confirmmicrophone', 'core.yes', 'core.no'].map((key) =>
      Translate.instant(key),
    );
    if (!(await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(question, undefined, yes, no))))
      return 'core.h5p.microphoneneeded';
    allowed.add(fileUrl);
  }
  const isGranted = (await Diagnostics.requestMicrophoneAuthorization()) === PermissionStatus.GRANTED;
  return isGranted ? undefined : 'core.fileuploader.microphonepermissiondenied';
}
