import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { Translate } from '@/core/singletons';
import type { CoreFileUploaderResult } from '../../types';
import { CoreFileUploader } from '../fileuploader';
import { CoreFileUploaderHelper } from '../fileuploader-helper';

/** How long the entry is shown as pressed after a tap, in milliseconds. */
const PRESSED_TIME = 80;

type UseFile = (file: File) => Promise<CoreFileUploaderResult>;

/**
 * Puts an invisible file input over an entry of the list, so that a tap on the entry opens the browser's dialog.
 *
 * @param use Called with the chosen file.
 */
export function addFileInput(entry: HTMLElement, mimetypes: string[] | undefined, use: UseFile): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.className = 'core-fileuploader-file-handler-input';
  input.ariaLabel = entry.textContent;
  // browsers on Android only support a single type
  if (mimetypes && !(CorePlatform.isAndroid() && mimetypes.length > 1)) input.accept = mimetypes.join(', ');
  input.addEventListener('change', () => void useChosenFile(input, mimetypes, use));

  // on iOS, an element inside a button doesn't get any taps
  const isBeside = CorePlatform.isIOS();
  Object.assign(input.style, {
    position: 'absolute',
    zIndex: '1',
    opacity: '0',
    top: `${isBeside ? entry.offsetTop : 0}px`,
    left: '0',
    width: '100%',
    height: `${entry.offsetHeight}px`,
  });
  (isBeside ? entry.parentElement! : entry).append(input);
  if (isBeside) showPresses(input, entry);
}

async function useChosenFile(input: HTMLInputElement, mimetypes: string[] | undefined, use: UseFile): Promise<void> {
  const file = input.files?.[0];
  // otherwise choosing the same file again would have no effect
  input.value = '';
  if (!file) return;

  const problem = CoreFileUploader.isInvalidMimetype(mimetypes, file.name, file.type);
  if (problem) return void CoreDomUtils.showErrorModal(problem);
  try {
    CoreFileUploaderHelper.fileUploaded(await use(file));
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.fileuploader.errorreadingfile'));
  }
}

function showPresses(input: HTMLElement, entry: HTMLElement): void {
  for (const name of ['mousedown', 'touchstart']) input.addEventListener(name, () => entry.classList.add('activated'));
  for (const name of ['mouseup', 'touchend', 'touchcancel']) {
    input.addEventListener(name, () => setTimeout(() => entry.classList.remove('activated'), PRESSED_TIME));
  }
}
