import { Component, Input } from '@angular/core';
import type { CoreUserTagFeedElement } from '../../types';

/** The people who are interested in something. */
@Component({ selector: 'core-user-tag-area', templateUrl: './tag-area.html', standalone: false })
export class CoreUserTagAreaComponent {
  @Input() items: CoreUserTagFeedElement[] = [];
}
