import { Directive, HostListener, Input } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { Translate } from '@/core/singletons';

/** Makes an element download and open a file of the site when it is tapped. */
@Directive({ selector: '[core-download-file]', standalone: false })
export class CoreDownloadFileDirective {
  @Input({ alias: 'core-download-file' }) file?: CoreWSFile;
  @Input() component?: string;
  @Input() componentId?: string | number;

  @HostListener('click', ['$event'])
  async open(event: Event): Promise<void> {
    if (!this.file) return;
    event.preventDefault();
    event.stopPropagation();

    const loading = await CoreDomUtils.showModalLoading();
    const abort = loading.allowLeaving();
    try {
      await CoreFileHelper.downloadAndOpenFile(
        this.file,
        this.component,
        this.componentId,
        undefined,
        undefined,
        undefined,
        { abort },
      );
    } catch (error) {
      // the user has closed the loading dialog, so the error isn't shown
      if (abort.aborted) return;
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.errordownloading'));
    } finally {
      await loading.dismiss();
    }
  }
}
