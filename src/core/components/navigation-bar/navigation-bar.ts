import { Component, EventEmitter, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import { Translate } from '@/core/singletons';
import type { CoreNavigationBarItem } from './types';

/** Leads through a sequence: to the previous entry and the next one, with the position in between. */
@Component({ selector: 'core-navigation-bar', templateUrl: './navigation-bar.html', styleUrl: './navigation-bar.scss', standalone: false })
export class CoreNavigationBarComponent<T = unknown> implements OnChanges {
  /** The sequence. The page gives a new one when another entry is shown. */
  @Input() items: CoreNavigationBarItem<T>[] = [];
  /** Keys of what the buttons are called, given the title of where they lead. */
  @Input() previousTranslate = 'core.previous';
  @Input() nextTranslate = 'core.next';
  // Needless; pages still give them.
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** The user wants to see this entry. */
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
    this.progress = (this.currentIndex + 1) / this.items.length * 100;
    this.progressText = `${this.currentIndex + 1} / ${this.items.length}`;

    this.nextIndex = this.items.findIndex(({ enabled }, index) => enabled && index > this.currentIndex);
    if (this.nextIndex < 0) this.nextIndex = this.items.length;
    this.nextTitle = this.titleOf(this.nextIndex, this.nextTranslate);

    this.previousIndex = this.items.slice(0, this.currentIndex).map(({ enabled }) => enabled).lastIndexOf(true);
    this.previousTitle = this.titleOf(this.previousIndex, this.previousTranslate);
  }

  navigate(index: number): void {
    if (index === this.currentIndex || !this.items[index]?.enabled) return;
    this.currentIndex = index;
    this.action.emit(this.items[index].item);
  }

  private titleOf(index: number, key: string): string {
    const item = this.items[index];
    return item ? Translate.instant(key, { $a: item.title ?? '' }) : '';
  }
}
