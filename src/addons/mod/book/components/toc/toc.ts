import { Component, Input } from '@angular/core';
import { ModalController } from '@/core/singletons';
import type { AddonModBookBook, AddonModBookChapter } from '../../types';

/** The table of contents beside the text. Closes with the id of the chosen chapter. */
@Component({ selector: 'addon-mod-book-toc', templateUrl: './toc.html', standalone: false })
export class AddonModBookTocComponent {
  @Input() moduleId?: number;
  @Input() chapters: AddonModBookChapter[] = [];
  /** Id of the chapter that is being read. */
  @Input() selected?: number;
  @Input() courseId?: number;
  @Input() book?: AddonModBookBook;

  loadChapter(id: number): void {
    void ModalController.dismiss(id);
  }

  closeModal(): void {
    void ModalController.dismiss();
  }
}
