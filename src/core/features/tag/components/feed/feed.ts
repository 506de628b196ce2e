import { Component, Input } from '@angular/core';
import type { CoreTagFeedItem } from '../../types';

/** Items that carry a tag. */
@Component({ selector: 'core-tag-feed', templateUrl: './feed.html', standalone: false })
export class CoreTagFeedComponent {
  @Input() items: CoreTagFeedItem[] = [];
}
