import { CoreFileHelper } from '@/core/services/file-helper';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtilsOpenFileAction, type CoreUtilsOpenFileOptions } from '@/core/services/utils';

/** The button for the second way to open a file. */
export interface OpenButton {
  /** Key of the text. */
  label: string;
  icon: string;
  options: CoreUtilsOpenFileOptions;
}

/**
 * On iOS, a file can open in the app itself, or in another app that the user chooses. A tap on the file does one of
 * these, and this button does the other.
 */
export function getOpenButton(): OpenButton | undefined {
  if (!CorePlatform.isIOS()) return;
  return CoreFileHelper.defaultIsOpenWithPicker()
    ? { label: 'core.openfile', icon: 'fas-file', options: { iOSOpenFileAction: CoreUtilsOpenFileAction.OPEN } }
    : {
        label: 'core.openwith',
        icon: 'fas-share-from-square',
        options: { iOSOpenFileAction: CoreUtilsOpenFileAction.OPEN_WITH },
      };
}
