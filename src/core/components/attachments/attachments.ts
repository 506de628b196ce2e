import { Component, Input, type OnInit } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreFileUploader, type CoreFileUploaderTypeList } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFileProvider, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

const UNLIMITED = -1;

/** Lets the user attach files. It changes the given list itself; nothing is sent before the feature does that. */
@Component({ selector: 'core-attachments', templateUrl: './attachments.html', styleUrl: './attachments.scss', standalone: false })
export class CoreAttachmentsComponent implements OnInit {
  /** A file of the site marked `offline` can't be downloaded. */
  @Input() files?: (CoreFileEntry & { offline?: boolean })[];
  /** In bytes: -1 for no limit, 0 for that of the course or site. */
  @Input() maxSize?: number | string;
  /** How many files there can be; any number when negative. */
  @Input() maxSubmissions?: number | string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: (value: unknown) => !!value && !CoreUtils.isFalseOrZero(value) }) allowOffline = false;
  @Input() acceptedTypes?: string;
  @Input({ transform: isOn }) required = false;
  /** The course whose limit applies when the activity has none. */
  @Input() courseId?: number;

  maxSizeReadable = '';
  maxSubmissionsReadable?: string;
  unlimitedFiles = false;
  fileTypes?: CoreFileUploaderTypeList;
  loaded = false;
  readonly isFileEntry = CoreUtils.isFileEntry;
  /** In bytes; nothing when it is not known. */
  private maxBytes?: number;

  async ngOnInit(): Promise<void> {
    this.files ??= [];
    await this.findMaxSize();

    const count = this.maxSubmissions;
    this.unlimitedFiles = count === undefined || count === null || Number(count) < 0;
    if (!this.unlimitedFiles) this.maxSubmissionsReadable = String(count);
    else if (!count) this.maxSubmissionsReadable = Translate.instant('core.unknown');

    this.fileTypes = CoreFileUploader.prepareFiletypeList(this.acceptedTypes ?? '');
    this.loaded = true;
  }

  get canAdd(): boolean {
    return this.unlimitedFiles || this.files!.length < Number(this.maxSubmissions);
  }

  async add(): Promise<void> {
    if (!this.allowOffline && !CoreNetwork.isOnline()) {
      return void CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);
    }

    // types that the app doesn't know are left to the site
    const mimetypes = this.fileTypes?.mimetypes.length ? this.fileTypes.mimetypes : undefined;
    try {
      this.files!.push(await CoreFileUploaderHelper.selectFile(this.maxBytes, this.allowOffline, undefined, mimetypes));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error selecting file.');
    }
  }

  /** @param askConfirm Whether nobody has asked the user yet. */
  async delete(index: number, askConfirm?: boolean): Promise<void> {
    if (askConfirm && await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('core.confirmdeletefile'))) return;
    this.files!.splice(index, 1);
  }

  /** Whether a file waits to be sent as it is: whoever leaves without saving wants to find it again. */
  isStored({ fullPath }: FileEntry): boolean {
    return !fullPath.startsWith(`${CoreFileProvider.TMPFOLDER}/`);
  }

  renamed(index: number, { file }: { file: FileEntry }): void {
    this.files![index] = file;
  }

  private async findMaxSize(): Promise<void> {
    const given = this.maxSize === undefined || this.maxSize === null ? NaN : Number(this.maxSize);
    const size = given === 0 ? await this.getMaxSizeOfArea() : given;
    if (size > 0 || size === UNLIMITED) this.maxBytes = size;

    if (size > 0) this.maxSizeReadable = CoreTextUtils.bytesToSize(size, 2);
    else this.maxSizeReadable = Translate.instant(size === UNLIMITED ? 'core.unlimited' : 'core.unknown');
  }

  /** The limit of the course or else of the site, 0 when there is none. */
  private async getMaxSizeOfArea(): Promise<number> {
    const course = this.courseId && await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', this.courseId));
    return course && course.maxbytes || CoreSites.getCurrentSite()?.getInfo()?.usermaxuploadfilesize || 0;
  }
}
