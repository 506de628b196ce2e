import { Component, EventEmitter, Input, type OnDestroy, type OnInit, Output } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isOn } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNetwork } from '@/core/services/network';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { getOpenButton } from './open-button';

/** A file of the site, which can be downloaded and opened. */
@Component({ selector: 'core-file', templateUrl: './file.html', styleUrl: './file.scss', standalone: false })
export class CoreFileComponent implements OnInit, OnDestroy {
  @Input() file?: CoreWSFile;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isOn }) canDelete = false;
  /** Whether the file may have changed on the site without a new date or size. */
  @Input({ transform: isOn }) alwaysDownload = false;
  @Input({ transform: isOn }) canDownload = true;
  @Input({ transform: isOn }) showSize = true;
  @Input({ transform: isOn }) showTime = true;

  /** Emits when the user wants to delete the file. Whoever shows the file has to do that. */
  @Output() readonly onDelete = new EventEmitter<void>();

  fileName = '';
  fileIcon = '';
  fileSizeReadable?: string;
  timemodified = 0;
  state?: string;
  isDownloading = false;
  isDownloaded = false;
  readonly openButton = getOpenButton();

  private fileUrl = '';
  private siteId = '';
  /** Ends when it is known whether the file is downloaded. */
  private hasState?: Promise<void>;
  private observer?: CoreEventObserver;
  private destroyed = false;

  async ngOnInit(): Promise<void> {
    if (!this.file) return;

    const { filename = '', filesize = 0, mimetype, isexternalfile } = this.file;
    this.fileUrl = CoreFileHelper.getFileUrl(this.file);
    this.timemodified = CoreFileHelper.getFileTimemodified(this.file);
    this.siteId = CoreSites.getCurrentSiteId();
    this.fileName = filename;
    this.fileSizeReadable = filesize > 0 ? CoreTextUtils.bytesToSize(filesize, 2) : undefined;
    this.fileIcon = mimetype ? CoreMimetypeUtils.getMimetypeIcon(mimetype) : CoreMimetypeUtils.getFileIcon(filename);
    this.alwaysDownload ||= !!isexternalfile;
    if (!this.canDownload) return;

    this.hasState = CoreUtils.ignoreErrors(this.calculateState());
    // fails for files that don't belong to the site, which have no such event
    const event = await CoreUtils.ignoreErrors(CoreFilepool.getFileEventNameByUrl(this.siteId, this.fileUrl));
    if (event && !this.destroyed) this.observer = CoreEvents.on(event, () => void this.calculateState());
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.observer?.off();
  }

  /** @param open Whether to open the file after the download. */
  async download(event?: Event, open = false): Promise<void> {
    stop(event);
    if (!this.file || !this.siteId || (this.isDownloading && !open)) return;

    // If the user taps before this is known, the file would open on the site.
    await this.hasState;
    if (!this.canDownload || !this.state || this.state === CoreConstants.NOT_DOWNLOADABLE) {
      await this.openWhereItIs();
    } else if (!CoreNetwork.isOnline() && !(open && this.isDownloaded)) {
      void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
    } else if (open) {
      await this.openFile();
    } else {
      await this.fetch(this.file);
    }
  }

  /** @param isOpenButtonClicked Whether to open the file in the other way: see `getOpenButton`. */
  async openFile(event?: Event, isOpenButtonClicked = false): Promise<void> {
    stop(event);
    try {
      await CoreFileHelper.downloadAndOpenFile(
        this.file!,
        this.component,
        this.componentId,
        this.state,
        ({ calculating }) => {
          if (calculating) this.isDownloading = true;
        },
        undefined,
        isOpenButtonClicked ? this.openButton?.options : undefined,
      );
    } catch (error) {
      showError(error);
      // the download may not have begun, and then the file must not be shown as downloading
      await this.calculateState();
    }
  }

  delete(event: Event): void {
    stop(event);
    if (this.canDelete) this.onDelete.emit();
  }

  private async calculateState(): Promise<void> {
    if (!this.siteId) return;
    const state = await CoreFilepool.getFileStateByUrl(this.siteId, this.fileUrl, this.timemodified);
    this.canDownload = (await CoreSites.getSite(this.siteId)).canDownloadFiles();
    this.state = state;
    this.isDownloading = this.canDownload && state === CoreConstants.DOWNLOADING;
    this.isDownloaded = this.canDownload && CoreFileHelper.isStateDownloaded(state);
  }

  private async openWhereItIs(): Promise<void> {
    try {
      if (CoreUrlUtils.isLocalFileUrl(this.fileUrl)) await CoreUtils.openFile(this.fileUrl);
      else
        await CoreUtils.openOnlineFile(
          CoreUrlUtils.unfixPluginfileURL(this.fileUrl, CoreSites.getCurrentSite()?.getURL()),
        );
    } catch (error) {
      showError(error);
    }
  }

  private async fetch(file: CoreWSFile): Promise<void> {
    const { siteId, fileUrl, component, componentId, timemodified } = this;
    try {
      const size = await CorePluginFileDelegate.getFileSize(file, siteId);
      if (size) await CoreDomUtils.confirmDownloadSize({ size, total: true });

      // otherwise the stored copy would count as new enough
      await CoreUtils.ignoreErrors(CoreFilepool.invalidateFileByUrl(siteId, fileUrl));
      this.isDownloading = true;
      await CoreFilepool.addToQueueByUrl(
        siteId,
        fileUrl,
        component,
        componentId,
        timemodified,
        undefined,
        undefined,
        0,
        file,
      );
    } catch (error) {
      showError(error);
      await this.calculateState();
    }
  }
}

function stop(event?: Event): void {
  event?.preventDefault();
  event?.stopPropagation();
}

function showError(error: unknown): void {
  void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.errordownloading'));
}
