import { Component, Input } from '@angular/core';
import { ModalController } from '@/core/singletons';
import type { AddonModLessonPlayerPage } from '../../pages/player/player';

/** The pages of a lesson to choose from, and the file that belongs to it. */
@Component({
  selector: 'page-addon-mod-lesson-menu-modal',
  templateUrl: './menu-modal.html',
  styleUrl: './menu-modal.scss',
  standalone: false,
})
export class AddonModLessonMenuModalPage {
  /** The player that has opened this. */
  @Input() pageInstance?: AddonModLessonPlayerPage;

  closeModal(): void {
    void ModalController.dismiss();
  }

  loadPage(pageId: number): void {
    void this.pageInstance?.changePage(pageId);
    this.closeModal();
  }
}
