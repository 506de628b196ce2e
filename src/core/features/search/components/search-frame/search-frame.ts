import { Component, Input } from '@angular/core';
import type { CoreSearchPageBase } from '../../classes/search-page';

/**
 * The parts of all pages with the site's own search: the field and the results. More results load when the user scrolls
 * down.
 */
@Component({
  selector: 'core-search-frame',
  templateUrl: './search-frame.html',
  styleUrl: './search-frame.scss',
  standalone: false,
})
export class CoreSearchFrameComponent {
  @Input({ required: true }) page!: CoreSearchPageBase;
}
