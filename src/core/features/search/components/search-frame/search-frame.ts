import { Component, Input } from '@angular/core';
import type { CoreSearchPageBase } from '../../classes/search-page';

/** What all pages have that ask the site's own search: the field, what was found, and more of it on the way down. */
@Component({ selector: 'core-search-frame', templateUrl: './search-frame.html', styleUrl: './search-frame.scss', standalone: false })
export class CoreSearchFrameComponent {
  @Input({ required: true }) page!: CoreSearchPageBase;
}
