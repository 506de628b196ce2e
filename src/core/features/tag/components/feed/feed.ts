import { Component, Input } from '@angular/core';
import type { CoreTagFeedItem } from '../../types';

/** A list of items that have a tag. */
@Component({ selector: 'core-tag-feed', templateUrl: './feed.html', standalone: false })
export class CoreTagFeedComponent {
  @Input() items: CoreTagFeedItem[] = [];
}
