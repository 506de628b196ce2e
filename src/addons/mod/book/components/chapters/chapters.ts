import { Component, EventEmitter, Input, Output } from '@angular/core';
import { AddonModBookNumbering } from '../../constants';
import type { AddonModBookBook, AddonModBookChapter } from '../../types';

/** The chapters of a book as a list, marked as the book wants it. */
@Component({
  selector: 'addon-mod-book-chapters',
  templateUrl: './chapters.html',
  styleUrl: './chapters.scss',
  standalone: false,
})
export class AddonModBookChaptersComponent {
  @Input() chapters: AddonModBookChapter[] = [];
  /** Without it, chapters are numbered. */
  @Input() book?: Pick<AddonModBookBook, 'numbering'>;
  @Input() moduleId?: number;
  @Input() courseId?: number;
  /** Id of the chapter that is being read. */
  @Input() selected?: number;
  /** Told the id of a chapter. */
  @Output() readonly chosen = new EventEmitter<number>();

  get showNumbers(): boolean {
    return !this.book || Number(this.book.numbering) === AddonModBookNumbering.NUMBERS;
  }

  get showBullets(): boolean {
    return Number(this.book?.numbering) === AddonModBookNumbering.BULLETS;
  }

  get addPadding(): boolean {
    return !this.book || Number(this.book.numbering) !== AddonModBookNumbering.NONE;
  }

  isSubchapter({ level }: AddonModBookChapter): boolean {
    return Number(level) === 1;
  }
}
