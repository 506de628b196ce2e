/*
 * Shows one action or detail of an entry and runs what the user chooses, either directly or from a
 * popover menu. Viewing and editing open another page through open(), while deleting and approving
 * are left to AddonModDataHelper. Only undoDelete works on the stored offline data itself, which
 * is why it has to keep clear of a running sync. The actions keep no state here: they read the
 * inputs at the moment they run.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_DATA_COMPONENT,
  ADDON_MOD_DATA_ENTRY_CHANGED,
  ADDON_MOD_DATA_PAGE_NAME,
  AddonModDataEntryAction,
  AddonModDataRenderMode,
} from '../../constants';
import { AddonModData } from '../../services/data';
import { AddonModDataHelper } from '../../services/data-helper';
import { AddonModDataOffline } from '../../services/data-offline';
import { AddonModDataSync } from '../../services/data-sync';
import type { AddonModDataAccessInfo, AddonModDataDatabaseRecord, AddonModDataEntryRecord } from '../../types';
import { AddonModDataActionsMenuComponent, type AddonModDataActionsMenuItem } from '../actionsmenu/actionsmenu';

/** An action for an entry, or a detail that is not a field, such as the author. */
@Component({
  selector: 'addon-mod-data-action',
  templateUrl: './action.html',
  styleUrl: './action.scss',
  standalone: false,
})
export class AddonModDataActionComponent implements OnInit {
  @Input({ required: true }) action!: AddonModDataEntryAction;
  @Input({ required: true }) entry!: AddonModDataEntryRecord;
  @Input({ required: true }) mode!: AddonModDataRenderMode;
  @Input({ required: true }) database!: AddonModDataDatabaseRecord;
  @Input() access?: AddonModDataAccessInfo;
  /** Id of the course module. */
  @Input() title?: string = '';
  /** Id of the selected group. */
  @Input() group?: number = 0;
  /** Position of the entry in the list, if it is shown in one. */
  @Input() offset?: number;
  @Input() sortBy?: string | number;
  @Input() sortDirection?: string;

  /**
   * Read once at creation, so undoDelete uses the same site for the block, the stored data and the
   * event, even if the current site changes while it waits.
   */
  siteId = CoreSites.getCurrentSiteId();
  tagsEnabled = CoreTag.areTagsAvailableInSite();
  userPicture?: string;

  /**
   * Only the user picture needs a request. For other actions nothing is loaded.
   */
  async ngOnInit(): Promise<void> {
    if (this.action !== AddonModDataEntryAction.USERPICTURE) return;
    // if the profile can't be loaded, the initials of the name are shown instead of the picture
    const profile = await CoreUtils.ignoreErrors(CoreUser.getProfile(this.entry.userid, this.database.course));
    this.userPicture = profile?.profileimageurl;
  }

  /**
   * Passes on the place in the list, so the opened page gets the same group, offset and sort
   * order.
   */
  async viewEntry(): Promise<void> {
    const { title, group, offset, sortBy, sortDirection } = this;
    await this.open(String(this.entry.id), { title, group, offset, sortBy, sortDirection });
  }

  async editEntry(): Promise<void> {
    await this.open(`edit/${this.entry.id}`, { title: this.title });
  }

  async deleteEntry(): Promise<void> {
    await AddonModDataHelper.showDeleteEntryModal(this.database.id, this.entry.id, this.database.course);
  }

  async approveEntry(): Promise<void> {
    await AddonModDataHelper.approveOrDisapproveEntry(this.database.id, this.entry.id, true, this.database.course);
  }

  async disapproveEntry(): Promise<void> {
    await AddonModDataHelper.approveOrDisapproveEntry(this.database.id, this.entry.id, false, this.database.course);
  }

  /** Restores an entry that was only deleted on the device. */
  async undoDelete(): Promise<void> {
    const {
      database: { id: dataId },
      entry: { id: entryId },
      siteId,
    } = this;
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      await CoreSync.whileBlocked(ADDON_MOD_DATA_COMPONENT, dataId, `restore${entryId}`, siteId, async () => {
        // A running sync may be sending this very deletion, so the stored record is read only
        // after it has ended.
        await AddonModDataSync.waitForSync(dataId, siteId);
        const stored = await CoreUtils.ignoreErrors(
          AddonModDataOffline.getEntry(dataId, entryId, AddonModDataEntryAction.DELETE, siteId),
        );
        // the deletion may have arrived, also without an answer; a new entry is then sent again
        if (!stored || (stored.sentat && entryId > 0)) {
          // Asked for a missing record, or for a sent one with a positive id: entry 12 with sentat
          // set is checked, entry -5 is not. A cached copy would prove nothing, as it can outlive
          // the entry on the site.
          const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
          const { entry } = await AddonModData.getEntry(dataId, entryId, options);
          // Throwing here or in the request skips the removal below, so the stored deletion is
          // kept and no change is announced.
          if (!entry.id) throw new CoreNetworkError();
        }
        await AddonModDataOffline.deleteEntry(dataId, entryId, AddonModDataEntryAction.DELETE, siteId);
      });
      // Reached only when the restore has succeeded. AddonModDataIndexComponent listens to this
      // event and reloads its list.
      CoreEvents.trigger(ADDON_MOD_DATA_ENTRY_CHANGED, { dataId, entryId }, siteId);
    });
  }

  async actionsMenu(event: Event): Promise<void> {
    // Keeps the click from also triggering the default action of the element or a handler further
    // out.
    event.preventDefault();
    event.stopPropagation();
    await CoreDomUtils.openPopover({
      component: AddonModDataActionsMenuComponent,
      componentProps: { items: this.getMenuItems() },
      id: 'actionsmenu-popover',
      event,
    });
  }

  /**
   * Builds the items from the current state each time the menu opens. In a list, a manageable
   * entry that is waiting for approval gives "show more", edit, delete and, with the right to
   * approve, approve. Once deleted, it gives only "show more" and restore.
   */
  private getMenuItems(): AddonModDataActionsMenuItem[] {
    const {
      mode,
      database,
      access,
      entry: { canmanageentry: canManage, deleted, approved },
    } = this;
    const items: AddonModDataActionsMenuItem[] = [];
    if (mode === AddonModDataRenderMode.LIST) {
      items.push({
        text: 'addon.mod_data.showmore',
        icon: 'fas-magnifying-glass-plus',
        // The promise is not awaited, so the menu can close at once while the action goes on.
        action: () => void this.viewEntry(),
      });
    }
    if (canManage && !deleted) items.push({ text: 'core.edit', icon: 'fas-pen', action: () => void this.editEntry() });
    if (canManage) {
      items.push(
        deleted
          ? { text: 'core.restore', icon: 'fas-rotate-left', action: () => void this.undoDelete() }
          : { text: 'core.delete', icon: 'fas-trash', action: () => void this.deleteEntry() },
      );
    }
    // Needs approval to be switched on in the database as well as the user's right to approve.
    // While access is not set, the item is left out.
    if (database.approval && access?.canapprove && !deleted) {
      items.push(
        approved
          ? { text: 'addon.mod_data.disapprove', icon: 'far-thumbs-down', action: () => void this.disapproveEntry() }
          : { text: 'addon.mod_data.approve', icon: 'fas-thumbs-up', action: () => void this.approveEntry() },
      );
    }
    return items;
  }

  /**
   * Builds the path from the course and the course module, not from the database id: course 3,
   * module 40 and page "edit/12" end in "/3/40/edit/12".
   */
  private async open(page: string, params: Record<string, unknown>): Promise<void> {
    const { course, coursemodule } = this.database;
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_DATA_PAGE_NAME}/${course}/${coursemodule}/${page}`, { params });
  }
}
