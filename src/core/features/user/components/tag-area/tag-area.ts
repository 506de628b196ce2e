import { Component, Input } from '@angular/core';
import type { CoreUserTagFeedElement } from '../../types';

/** The users who have a tag among their interests. */
@Component({ selector: 'core-user-tag-area', templateUrl: './tag-area.html', standalone: false })
export class CoreUserTagAreaComponent {
  @Input() items: CoreUserTagFeedElement[] = [];
}
