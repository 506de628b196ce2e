/*
 * Shows the groups of subwikis it is given, marks the current one and closes the popover with the
 * entry that was chosen. It doesn't navigate itself: whoever opened it does so with the result.
 */
import { Component, Input } from '@angular/core';
import { PopoverController } from '@/core/singletons';
import type { AddonModWikiPickerEntry, AddonModWikiPickerGroup, AddonModWikiSubwiki } from '../../types';

/** Lets the user choose whose pages to read. Closes with the chosen subwiki. */
@Component({
  selector: 'addon-mod-wiki-subwiki-picker',
  templateUrl: './subwiki-picker.html',
  styleUrl: './subwiki-picker.scss',
  standalone: false,
})
export class AddonModWikiSubwikiPickerComponent {
  @Input() courseId?: number;
  @Input() subwikis: AddonModWikiPickerGroup[] = [];
  @Input() currentSubwiki?: AddonModWikiSubwiki;

  isSubwikiSelected({ id, userid, groupid }: AddonModWikiPickerEntry): boolean {
    const { currentSubwiki: current } = this;
    if (!current) return false;
    // An entry with id 0 still matches a current subwiki with id 12 if user and group agree.
    return id > 0 && current.id > 0 ? id === current.id : userid === current.userid && groupid === current.groupid;
  }

  openSubwiki(subwiki: AddonModWikiPickerEntry): void {
    void PopoverController.dismiss(subwiki);
  }
}
