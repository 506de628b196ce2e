/*
 * Shows tabs, slides and navigation bars. In the example with slides, a source supplies the
 * chapters and a manager holds it for the slides. Each change of slide rebuilds the entries of the
 * bar, and a click in the bar sends the chapter back to the slides, so the two stay in step.
 */
import { CoreSwipeSlidesItemsManager } from '@/core/classes/items-management/swipe-slides-items-manager';
import { CoreSwipeSlidesItemsManagerSource } from '@/core/classes/items-management/swipe-slides-items-manager-source';
import type { GalleryExample } from './example';

interface Chapter {
  id: number;
  title: string;
  text: string;
}

class Chapters extends CoreSwipeSlidesItemsManagerSource<Chapter> {
  /**
   * The item may be partial, as the { id: 2 } below is, but its id has to be there. The assertion
   * only quiets the type check and tests nothing.
   */
  override getItemId({ id }: Partial<Chapter>): number {
    return id!;
  }
  protected override async loadItems(): Promise<Chapter[]> {
    const titles = ['The pond', 'What lives in it', 'A year at the water', 'Questions'];
    // Ids start at 1. The sentence is repeated 3, 9, 3 and 9 times, so neighbouring slides differ
    // in height and autoHeight has something to do.
    return titles.map((title, index) => ({
      id: index + 1,
      title,
      text: 'Still water looks quiet, and is not. '.repeat(3 + 6 * (index % 2)),
    }));
  }
}

export const tabsExamples: GalleryExample[] = [
  {
    title: 'Tabs in a page',
    template: `<core-tabs [hideUntil]="true">
      <core-tab title="Submission" icon="fas-file"><ng-template><p class="ion-padding">What was handed in</p></ng-template></core-tab>
      <core-tab title="Grade" icon="fas-star" [badge]="3" badgeA11yText="core.percentagenumber"><ng-template><p class="ion-padding">A good one</p></ng-template></core-tab>
    </core-tabs>`,
  },
  {
    title: 'More tabs than fit, the last but one selected',
    template: `<core-tabs [hideUntil]="true" [selectedIndex]="6" layout="icon-top">
      <core-tab *ngFor="let name of names" [title]="name" icon="fas-book" [enabled]="name !== 'Hidden'"><ng-template><p class="ion-padding">{{ name }}</p></ng-template></core-tab>
    </core-tabs>`,
    context: class {
      /**
       * Counted from 0, the selected index 6 is "Notes", with "Hidden" included in the count. That
       * entry is the one the template disables, by comparing its name, so both spellings have to
       * agree.
       */
      names = ['Course', 'Participants', 'Grades', 'Hidden', 'Competencies', 'Badges of this course', 'Notes', 'Files'];
    },
  },
  { title: 'Tabs that are loading', template: '<core-tabs><core-tab title="One"></core-tab></core-tabs>' },
  {
    title: 'Slides, with a bar that leads through them',
    template: `
      <core-swipe-slides #slides [manager]="manager" [options]="{ autoHeight: true, scrollOnChange: 'top' }" (onWillChange)="show($event.index)">
        <ng-template let-chapter="item"><div class="ion-padding"><h3>{{ chapter.title }}</h3><p>{{ chapter.text }}</p></div></ng-template>
      </core-swipe-slides>
      <core-navigation-bar [items]="items" (action)="slides.slideToItem($event)"></core-navigation-bar>`,
    context: class {
      /**
       * The partial chapter names the one with id 2, "What lives in it".
       */
      manager = new CoreSwipeSlidesItemsManager(new Chapters({ id: 2 }));
      /**
       * Empty until the slides report their first change, so the bar has no entries before that.
       */
      items: unknown[] = [];

      constructor() {
        void this.manager.getSource().load();
      }

      /**
       * Builds a new array each time, so the bar sees a changed input. Index 1 marks the second
       * chapter as current. Before loading there may be no items, and the list is then empty. The
       * chapter itself goes along as "item", because slideToItem needs it back.
       */
      show(current: number): void {
        this.items = (this.manager.getSource().getItems() ?? []).map((item, index) => ({
          item,
          title: item.title,
          current: index === current,
          enabled: true,
        }));
      }
    },
  },
  {
    title: 'A sequence with an entry that cannot be opened',
    template: '<core-navigation-bar [items]="items"></core-navigation-bar>',
    context: class {
      /**
       * Step 3 is current and step 4 is disabled, so the entry right after the current one is the
       * one that cannot be opened.
       */
      items = [1, 2, 3, 4, 5].map((item) => ({
        item,
        title: `Step ${item}`,
        current: item === 3,
        enabled: item !== 4,
      }));
    },
  },
];
