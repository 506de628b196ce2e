import { Component, Input, type OnInit } from '@angular/core';
import type { FileEntry } from '@/core/services/file';
import { ModalController } from '@/core/singletons';
import { getListTitle } from '../../list-title';

/** Lets the user choose one of the shared files. */
@Component({ selector: 'core-shared-files-list-modal', templateUrl: './list-modal.html', standalone: false })
export class CoreSharedFilesListModalComponent implements OnInit {
  @Input() siteId?: string;
  @Input() mimetypes?: string[];
  @Input() manage = false;
  @Input() pick = false;
  @Input() path = '';
  @Input() hideSitePicker = false;

  title = '';

  ngOnInit(): void {
    this.calculateTitle(this.path);
  }

  calculateTitle(path: string): void {
    this.title = getListTitle(path);
  }

  /** @param file The file that the user has chosen. */
  closeModal(file?: FileEntry): void {
    void ModalController.dismiss(file);
  }
}
