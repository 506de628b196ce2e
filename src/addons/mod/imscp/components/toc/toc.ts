import { Component, Input } from '@angular/core';
import { ModalController } from '@/core/singletons';
import type { AddonModImscpFlatItem } from '../../types';

/** The table of contents beside the page. Closes with the path of the chosen page. */
@Component({ selector: 'addon-mod-imscp-toc', templateUrl: './toc.html', standalone: false })
export class AddonModImscpTocComponent {
  @Input() items: AddonModImscpFlatItem[] = [];
  /** Path of the page that is being read. */
  @Input() selected?: string;

  loadItem(href: string): void {
    void ModalController.dismiss(href);
  }

  closeModal(): void {
    void ModalController.dismiss();
  }
}
