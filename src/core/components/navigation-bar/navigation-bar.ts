import { Component, EventEmitter, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import type { CoreNavigationBarItem } from './types';

/** Buttons that lead to the previous and the next entry of a list, with the position between them. */
@Component({
  selector: 'core-navigation-bar',
  templateUrl: './navigation-bar.html',
  styleUrl: './navigation-bar.scss',
  standalone: false,
})
export class CoreNavigationBarComponent<T = unknown> implements OnChanges {
  /** The entries. The page has to pass a new list when another entry is shown. */
  @Input() items: CoreNavigationBarItem<T>[] = [];
  /** Keys of the labels of the buttons. Each label contains the title of the entry to which the button leads. */
  @Input() previousTranslate = 'core.previous';
  @Input() nextTranslate = 'core.next';
  // These have no effect, but pages still set them.
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Emits the entry that the user wants to see. */
  @Output() readonly action = new EventEmitter<T>();

  currentIndex = 0;
  previousIndex = -1;
  nextIndex = -1;
  previousTitle = '';
  nextTitle = '';
  progress = 0;
  progressText = '';

  ngOnChanges(changes: SimpleChanges): void {
    if (!changes['items'] || !this.items?.length) return;

    this.currentIndex = this.items.findIndex(({ current }) => current);
    if (this.currentIndex < 0) return;
    this.progress = ((this.currentIndex + 1) / this.items.length) * 100;
    this.progressText = `${this.currentIndex + 1} / ${this.items.length}`;

    this.nextIndex = this.items.findIndex(({ enabled }, index) => enabled && index > this.currentIndex);
    if (this.nextIndex < 0) this.nextIndex = this.items.length;
    this.nextTitle = this.titleOf(this.nextIndex, this.nextTranslate);

    this.previousIndex = this.items
      .slice(0, this.currentIndex)
      .map(({ enabled }) => enabled)
      .lastIndexOf(true);
    this.previousTitle = this.titleOf(this.previousIndex, this.previousTranslate);
  }

  navigate(index: number): void {
    if (index === this.currentIndex || !this.items[index]?.enabled) return;
    this.currentIndex = index;
    this.action.emit(this.items[index].item);
  }

  private titleOf(index: number, key: string): string {
    const item = this.items[index];
    return item ? Translate.instant(key, { $a: CoreTextUtils.cleanTags(item.title) }) : '';
  }
}
