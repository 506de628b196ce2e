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

/**
 * Lets the user attach files. The component changes the given list itself. The files are sent when the feature around
 * it sends its form.
 */
@Component({
  selector: 'core-attachments',
  templateUrl: './attachments.html',
  styleUrl: './attachments.scss',
  standalone: false,
})
export class CoreAttachmentsComponent implements OnInit {
  /** The attached files. A file of the site that is marked `offline` can't be downloaded. */
  @Input() files?: (CoreFileEntry & { offline?: boolean })[];
  /** The largest size of a file in bytes: -1 for no limit, 0 for the limit of the course or site. */
  @Input() maxSize?: number | string;
  /** How many files can be attached; a negative number for any. */
  @Input() maxSubmissions?: number | string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: (value: unknown) => !!value && !CoreUtils.isFalseOrZero(value) }) allowOffline = false;
  @Input() acceptedTypes?: string;
  @Input({ transform: isOn }) required = false;
  /** Whether files that the site already has can be taken away again. */
  @Input() canDeleteSent = true;
  /** Id of the course whose limit counts when the activity has none. */
  @Input() courseId?: number;

  maxSizeReadable = '';
  maxSubmissionsReadable?: string;
  unlimitedFiles = false;
  fileTypes?: CoreFileUploaderTypeList;
  loaded = false;
  readonly isFileEntry = CoreUtils.isFileEntry;
  /** The largest size in bytes; undefined when it is not known. */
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

    // when the app knows none of the allowed types, the user can choose any file, and the site checks it
    const mimetypes = this.fileTypes?.mimetypes.length ? this.fileTypes.mimetypes : undefined;
    try {
      this.files!.push(await CoreFileUploaderHelper.selectFile(this.maxBytes, this.allowOffline, undefined, mimetypes));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error selecting file.');
    }
  }

  /** @param askConfirm Whether the user still has to confirm. */
  async delete(index: number, askConfirm?: boolean): Promise<void> {
    if (askConfirm && (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('core.confirmdeletefile')))) return;
    this.files!.splice(index, 1);
  }

  /**
   * Whether the file is stored with work that waits to be sent. Such a file must not be deleted here, as the user may
   * leave without saving.
   */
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

  /** The limit of the course or, if it has none, of the site; 0 when there is no limit. */
  private async getMaxSizeOfArea(): Promise<number> {
    const course = this.courseId && (await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', this.courseId)));
    return (course && course.maxbytes) || CoreSites.getCurrentSite()?.getInfo()?.usermaxuploadfilesize || 0;
  }
}
