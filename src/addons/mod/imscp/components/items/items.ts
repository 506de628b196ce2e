import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { AddonModImscpFlatItem } from '../../types';

/** The pages of a content package as a list, with headings between them. */
@Component({
  selector: 'addon-mod-imscp-items',
  templateUrl: './items.html',
  styleUrl: './items.scss',
  standalone: false,
})
export class AddonModImscpItemsComponent {
  @Input() items: AddonModImscpFlatItem[] = [];
  /** Path of the page that is being read. */
  @Input() selected?: string;
  /** Told the path of a page. */
  @Output() readonly chosen = new EventEmitter<string>();

  /** One entry for each step of indentation. */
  getNumberForPadding(level: number | string): undefined[] {
    return Array<undefined>(Math.max(0, Number(level) || 0)).fill(undefined);
  }
}
