import { Component, Input } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreTagItem } from '../../types';

/** The tags of an item. Each of them opens the list of all items that have it. */
@Component({ selector: 'core-tag-list', templateUrl: './list.html', styleUrl: './list.scss', standalone: false })
export class CoreTagListComponent {
  @Input() tags: CoreTagItem[] = [];

  openTag({ id, rawname, tagcollid, taginstancecontextid }: CoreTagItem): void {
    const params = { tagId: id, tagName: rawname, collectionId: tagcollid, fromContextId: taginstancecontextid };
    void CoreNavigator.navigateToSitePath('/tag/index', { params });
  }
}
