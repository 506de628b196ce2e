import { Component, EventEmitter, Input, Output } from '@angular/core';
import { canLaunch } from '../../services/scorm-helper';
import type { AddonModScormAccessInfo, AddonModScormTocEntry } from '../../types';

/** The table of contents of a package as a list, with how far the user is. */
@Component({
  selector: 'addon-mod-scorm-items',
  templateUrl: './items.html',
  styleUrl: './items.scss',
  standalone: false,
})
export class AddonModScormItemsComponent {
  @Input() toc: AddonModScormTocEntry[] = [];
  /** Id of the entry that is being played. */
  @Input() selected?: number;
  /** Whether assets have an icon as well. */
  @Input() hasAssetIcons = true;
  /** Whether the package can be opened at all. */
  @Input() canOpen = true;
  @Input() accessInfo?: AddonModScormAccessInfo;
  @Input() moduleId?: number;
  @Input() courseId?: number;
  /** Told the entry that the user wants to open. */
  @Output() readonly chosen = new EventEmitter<AddonModScormTocEntry>();

  get visibleEntries(): AddonModScormTocEntry[] {
    return this.toc.filter(({ isvisible }) => isvisible);
  }

  canLaunch(sco: AddonModScormTocEntry): boolean {
    return this.canOpen && canLaunch(sco);
  }

  /** Headings have nothing to be done. */
  hasIcon({ icon, launch, scormtype }: AddonModScormTocEntry): boolean {
    return !!icon && !!launch && (this.hasAssetIcons || scormtype === 'sco');
  }

  hasScore({ scoreraw }: AddonModScormTocEntry): boolean {
    return !!this.accessInfo?.canviewscores && scoreraw !== undefined && scoreraw !== '';
  }
}
