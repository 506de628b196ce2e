import { CoreFileHelper } from '@/core/services/file-helper';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtilsOpenFileAction, type CoreUtilsOpenFileOptions } from '@/core/services/utils';

/** A second way to open a file. */
export interface OpenButton {
  /** Key of the text. */
  label: string;
  icon: string;
  options: CoreUtilsOpenFileOptions;
}

/** On iOS, a file opens at once or in an app that the user chooses. A tap on it does one of these, this button the other. */
export function getOpenButton(): OpenButton | undefined {
  if (!CorePlatform.isIOS()) return;
  return CoreFileHelper.defaultIsOpenWithPicker()
    ? { label: 'core.openfile', icon: 'fas-file', options: { iOSOpenFileAction: CoreUtilsOpenFileAction.OPEN } }
    : { label: 'core.openwith', icon: 'fas-share-from-square', options: { iOSOpenFileAction: CoreUtilsOpenFileAction.OPEN_WITH } };
}
