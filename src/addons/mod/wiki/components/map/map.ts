import { Component, Input } from '@angular/core';
import { ModalController } from '@/core/singletons';
import type { AddonModWikiListedPage, AddonModWikiWiki } from '../../types';

/** What the map closes with: the page to open, or the path of the wiki's first screen. */
export interface AddonModWikiMapResult {
  page?: AddonModWikiListedPage;
  home?: string;
}

/** All pages of a subwiki. */
@Component({ selector: 'addon-mod-wiki-map', templateUrl: './map.html', styleUrl: './map.scss', standalone: false })
export class AddonModWikiMapModalComponent {
  /** In the order in which they are shown. */
  @Input() pages: AddonModWikiListedPage[] = [];
  /** Id of the page that is shown. */
  @Input() selectedId?: number;
  /** Its title, for one without an id. */
  @Input() selectedTitle?: string;
  @Input() moduleId?: number;
  @Input() courseId?: number;
  /** Path of the wiki's first screen, unless that is the one below. */
  @Input() homeView?: string;
  @Input() wiki?: AddonModWikiWiki;

  isWaiting(page: AddonModWikiListedPage): boolean {
    return !('id' in page);
  }

  isSelected(page: AddonModWikiListedPage): boolean {
    return this.selectedId ? 'id' in page && page.id === this.selectedId : page.title === this.selectedTitle;
  }

  goToPage(page: AddonModWikiListedPage): void {
    this.close({ page });
  }

  goToWikiHome(): void {
    this.close({ home: this.homeView });
  }

  close(result?: AddonModWikiMapResult): void {
    void ModalController.dismiss(result);
  }
}
