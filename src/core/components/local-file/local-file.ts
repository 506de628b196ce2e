/*
 * Shows a file of the device with its icon, size and date, and lets the user open, rename or
 * delete it. `useFile` sets the file and what is derived from it, at the start and after a rename,
 * so that the path for the next operation fits the name on the screen. A rename starts in
 * `activateEdit` and ends in `changeName`, which moves the file within its folder. The parent
 * learns about changes through the outputs, and has to remove the entry of a deleted file itself.
 */
import { Component, ElementRef, EventEmitter, Input, type OnInit, Output, ViewChild } from '@angular/core';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { isOn } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry, isNotFound } from '@/core/services/file';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CorePath } from '@/core/singletons/path';
import { getOpenButton } from '../file/open-button';

/** A file of the device, such as one that waits to be sent. */
@Component({
  selector: 'core-local-file',
  templateUrl: './local-file.html',
  styleUrl: '../file/file.scss',
  standalone: false,
})
export class CoreLocalFileComponent implements OnInit {
  @Input() file?: FileEntry;
  /** Whether the user can rename and delete the file. */
  @Input({ transform: isOn }) manage = false;
  /** Whether a tap only emits `onClick` and doesn't open the file. */
  @Input({ transform: isOn }) overrideClick = false;

  /** Whether deleting only emits `onDelete` and leaves the file on the device. */
  @Input({ transform: isOn }) overrideDelete = false;

  /**
   * Emits once the file is removed or was found to be gone; with `overrideDelete`, right after the
   * user has confirmed.
   */
  @Output() readonly onDelete = new EventEmitter<void>();
  @Output() readonly onRename = new EventEmitter<{ file: FileEntry }>();
  @Output() readonly onClick = new EventEmitter<void>();

  fileName = '';
  fileIcon = '';
  fileExtension?: string;
  size?: string;
  timemodified?: string;
  newFileName = '';
  editMode = false;
  readonly openButton = getOpenButton();

  @ViewChild('nameForm') private form?: ElementRef<HTMLFormElement>;
  /**
   * The path without the base folder, as renaming and deleting pass it to `CoreFile`.
   */
  private relativePath = '';

  async ngOnInit(): Promise<void> {
    if (!this.file) return;
    this.useFile(this.file);

    // if the size and the date can't be read, only the name is shown
    const metadata = await CoreUtils.ignoreErrors(CoreFile.getMetadata(this.file));
    if (!metadata) return;
    // An empty file has the size 0, which is shown; a negative size is not.
    if (metadata.size >= 0) this.size = CoreTextUtils.bytesToSize(metadata.size, 2);
    this.timemodified = CoreTimeUtils.userDate(metadata.modificationTime.getTime(), 'core.strftimedatetimeshort');
  }

  /** @param isOpenButtonClicked Whether to open the file in the other way: see `getOpenButton`. */
  async openFile(event: Event, isOpenButtonClicked = false): Promise<void> {
    // While the name is edited, the event isn't even stopped, so that a tap in the form keeps its
    // usual effect.
    if (this.editMode || !this.file) return;
    stop(event);
    // If nobody listens to `onClick`, the file is opened in spite of `overrideClick`. The open
    // button opens it in either case.
    if (!isOpenButtonClicked && this.overrideClick && this.onClick.observed) return this.onClick.emit();

    try {
      if (!CoreFileHelper.isOpenableInApp(this.file))
        await CoreFileHelper.showConfirmOpenUnsupportedFile(false, this.file);
      await CoreUtils.openFile(this.file.toURL(), isOpenButtonClicked ? this.openButton?.options : undefined);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  activateEdit(event: Event): void {
    stop(event);
    this.editMode = true;
    this.newFileName = this.fileName;
  }

  async changeName(event: Event): Promise<void> {
    stop(event);
    const siteId = CoreSites.getCurrentSiteId();
    const form = this.form?.nativeElement;
    // Site, form and name are read before the first wait, so that later steps use what was there
    // when the user saved.
    const name = this.newFileName;
    // This must come before the check for an existing file, which would find the file itself.
    if (name === this.fileName) {
      this.editMode = false;
      return CoreForms.triggerFormCancelledEvent(form, siteId);
    }
    if (!isFileName(name)) return void CoreDomUtils.showErrorModal('core.errorrenamefile', true);

    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        // With tmp/a.txt and the new name c.txt, this gives tmp/c.txt.
        const newPath = CorePath.concatenatePaths(
          CoreFile.getFileAndDirectoryFromPath(this.relativePath).directory,
          name,
        );
        // A file that already has the name must not be replaced. The form stays open, so the user
        // can choose another name.
        if (await CoreUtils.promiseWorks(CoreFile.getFile(newPath))) {
          return void CoreDomUtils.showErrorModal('core.errorfileexistssamename', true);
        }

        const file = await CoreFile.moveFile(this.relativePath, newPath);
        CoreForms.triggerFormSubmittedEvent(form, false, siteId);
        this.editMode = false;
        // The old path is no longer valid, so the new entry must be in place before the parent is
        // told.
        this.useFile(file);
        this.onRename.emit({ file });
      },
      'core.errorrenamefile',
    );
  }

  async deleteFile(event: Event): Promise<void> {
    stop(event);
    // Stays undefined if the confirmation is rejected, and then there is nothing to dismiss.
    let loading: CoreIonLoadingElement | undefined;
    try {
      await CoreDomUtils.showDeleteConfirm('core.confirmdeletefile');
      loading = await CoreDomUtils.showModalLoading('core.deleting', true);
      if (!this.overrideDelete) {
        await CoreFile.removeFile(this.relativePath).catch((error: unknown) => {
          // if the file is gone already, the entry must still be removed
          if (!isNotFound(error)) throw error;
        });
      }
      this.onDelete.emit();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.errordeletefile'));
    } finally {
      await loading?.dismiss();
    }
  }

  private useFile(file: FileEntry): void {
    this.file = file;
    this.fileName = file.name;
    this.fileIcon = CoreMimetypeUtils.getFileIcon(file.name);
    this.fileExtension = CoreMimetypeUtils.getFileExtension(file.name);
    // When nothing is left after removing the base path, the entry's own full path is used.
    this.relativePath = CoreFile.removeBasePath(file.toURL()) || file.fullPath;
  }
}

/**
 * Prevents what the browser would do by itself, such as submitting the form, and keeps outer
 * elements from handling the same event.
 */
function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Whether a text is only a name, and doesn't lead to another folder. */
function isFileName(name: string): boolean {
  // The name is trimmed only for the comparison: " .. " is refused, while " a.txt" passes and
  // keeps its space.
  return !['', '.', '..'].includes(name.trim()) && !/[\\/]/.test(name);
}
