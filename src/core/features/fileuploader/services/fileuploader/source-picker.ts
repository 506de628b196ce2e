/*
 * Offers the sources of files in an action sheet and gives the caller one promise for the outcome.
 * A tap runs the action of a source, and its answer is uploaded or copied unless the source has
 * already done so. Errors of this step are shown to the user and don't settle the promise, so
 * another source can be tried. The promise is settled from outside through finish and cancel, or
 * by the sheet itself, and settling it closes the sheet.
 */
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { ActionSheetButton } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { ActionSheetController, Translate } from '@/core/singletons';
import { whileComing } from '@/core/singletons/coming-overlays';
import type {
  CoreFileUploaderHandlerDataToReturn,
  CoreFileUploaderHandlerResult,
  CoreFileUploaderResult,
} from '../../types';
import { CoreFileUploaderDelegate } from '../fileuploader-delegate';
import { CoreFileUploaderHelper } from '../fileuploader-helper';

/** Time until the list of sources is on the screen with all its entries, in milliseconds. */
const RENDER_TIME = 500;

interface SelectOptions {
  /** In bytes; -1 for no limit. */
  maxSize?: number;
  /**
   * If not set, a tap without a connection only shows an error, even when the file would just be
   * copied.
   */
  allowOffline?: boolean;
  title?: string;
  mimetypes?: string[];
  /** Whether the file is uploaded at once. Otherwise, it is only copied to the temporary folder. */
  upload?: boolean;
}

/** The list with the sources of files. It stays open until a file was chosen. */
export class SourcePicker {
  private selection?: CorePromisedValue<CoreFileUploaderResult>;

  async select(options: SelectOptions): Promise<CoreFileUploaderResult> {
    // only one list can be open
    this.cancel();
    // The sheet gets this object as an argument, so its late callbacks settle their own selection
    // and not one that a newer call has put into the field.
    const selection = (this.selection = new CorePromisedValue<CoreFileUploaderResult>());
    const sources = CoreFileUploaderDelegate.getHandlers(options.mimetypes);
    // Not awaited, as the caller waits for the selection. A sheet that can't be created or
    // presented must reject it, or the caller would wait forever.
    whileComing(this.showSheet(sources, options, selection)).catch((error: unknown) => selection.reject(error));
    return selection;
  }

  finish(result: CoreFileUploaderResult): void {
    this.selection?.resolve(result);
  }

  cancel(): void {
    this.selection?.reject(new CoreCanceledError());
  }

  private async showSheet(
    sources: CoreFileUploaderHandlerDataToReturn[],
    options: SelectOptions,
    selection: CorePromisedValue<CoreFileUploaderResult>,
  ): Promise<void> {
    // a second tap would open the camera a second time
    let isBusy = false;
    const sheet = await ActionSheetController.create({
      header: options.title || Translate.instant(`core.fileuploader.${options.upload ? 'uploadafile' : 'selectafile'}`),
      buttons: [
        {
          text: Translate.instant('core.cancel'),
          icon: 'close',
          role: 'cancel',
          handler: () => CoreFileUploaderHelper.filePickerClosed(),
        },
        ...sources.map((source): ActionSheetButton => ({
          text: Translate.instant(source.title),
          icon: source.icon,
          cssClass: source.class,
          handler: () => {
            // The flag is also cleared after a failure, so that the user can tap again.
            if (source.action && !isBusy) {
              isBusy = true;
              void this.useSource(source, options).finally(() => {
                isBusy = false;
              });
            }
            // keeps the list open
            return false;
          },
        })),
      ],
    });
    // the list can also be closed with a tap beside it
    void sheet.onDidDismiss().then(() => selection.reject(new CoreCanceledError()));
    await sheet.present();
    const close = (): void => void sheet.dismiss();
    // Both outcomes close the sheet, so cancel does it too. A selection that was settled while the
    // sheet was still opening closes it here.
    selection.then(close, close);

    setTimeout(() => {
      if (selection.isSettled()) return;
      for (const source of sources)
        source.afterRender?.(options.maxSize, options.upload, options.allowOffline, source.mimetypes);
    }, RENDER_TIME);
  }

  private async useSource(
    source: CoreFileUploaderHandlerDataToReturn,
    { maxSize, upload, allowOffline }: SelectOptions,
  ): Promise<void> {
    if (!allowOffline && !CoreNetwork.isOnline()) {
      return void CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);
    }

    try {
      const answer = await source.action!(maxSize, upload, allowOffline, source.mimetypes);
      // A treated answer brings its own result. For { path: 'a.pdf', delete: true }, the file is
      // looked up, uploaded or copied, and then the original is removed. With neither a file nor a
      // result, the error below is thrown.
      const file = answer.treated ? undefined : await getFile(answer);
      const result = file
        ? await CoreFileUploaderHelper.uploadFileEntry(file, !!answer.delete, maxSize, upload, allowOffline)
        : answer.result;
      if (!result) throw new CoreError('No file received');
      CoreFileUploaderHelper.fileUploaded(result);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.fileuploader.errorreadingfile'));
    }
  }
}

async function getFile({ fileEntry, path }: CoreFileUploaderHandlerResult) {
  // The path is tried as a file of the app first, and as an external one if that fails.
  return fileEntry ?? (path ? CoreFile.getFile(path).catch(() => CoreFile.getExternalFile(path)) : undefined);
}
