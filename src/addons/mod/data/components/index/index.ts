/*
 * Shows the entries of one database page by page, for a selected group and an optional search.
 * fetchContent loads the database, groups, permissions and fields in turn, then calls
 * fetchEntriesData, which reads a page of entries and prepares what the template shows. A change
 * of group goes through setGroup, and a change of page or search through searchEntries; both lead
 * straight to fetchEntriesData. They share selectedGroup and search, which are changed before the
 * request, so that an answer that no longer matches them can be dropped.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CORE_COMMENTS_REFRESH_COMMENTS } from '@/core/features/comments/constants';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { watchWaitingRatings } from '@/core/features/rating/classes/watch-waiting-ratings';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { getGroupInfo } from '../../classes/groups';
import { renderList } from '../../classes/render-list';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import {
  ADDON_MOD_DATA_AUTO_SYNCED,
  ADDON_MOD_DATA_COMPONENT,
  ADDON_MOD_DATA_ENTRIES_PER_PAGE,
  ADDON_MOD_DATA_ENTRY_CHANGED,
  ADDON_MOD_DATA_PAGE_NAME,
  type AddonModDataSyncedData,
} from '../../constants';
import { AddonModData } from '../../services/data';
import { AddonModDataHelper } from '../../services/data-helper';
import { AddonModDataSync } from '../../services/data-sync';
import { AddonModDataPrefetchHandler } from '../../services/handlers/prefetch';
import type {
  AddonModDataAccessInfo,
  AddonModDataDatabaseRecord,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataListPosition,
  AddonModDataSearchState,
} from '../../types';
import { AddonModDataSearchComponent } from '../search/search';

/** The entries of a database, with the templates that its teacher has written. */
@Component({
  selector: 'addon-mod-data-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModDataIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  override component = ADDON_MOD_DATA_COMPONENT;
  protected override pluginName = 'data';
  protected override syncEventName = ADDON_MOD_DATA_AUTO_SYNCED;

  database?: AddonModDataDatabaseRecord;
  access?: AddonModDataAccessInfo;
  /** `undefined` while the database is closed. */
  groupInfo?: CoreGroupInfo;
  selectedGroup = 0;
  fieldsArray: AddonModDataFieldRecord[] = [];
  /** The entries of the current page. Those that are not sent yet come first. */
  entries: AddonModDataEntryRecord[] = [];
  /** Id of the entry that is opened first when the user looks at single entries. */
  firstEntry?: number;
  isEmpty = true;
  hasNextPage = false;
  canAdd = false;
  canSearch = false;
  hasOfflineRatings = false;
  hasComments = false;
  /**
   * A new search or a reset replaces the whole object, while paging only changes page.
   * fetchEntriesData relies on this: it compares the object and the page to recognise an outdated
   * answer.
   */
  search: AddonModDataSearchState = {
    sortBy: '0',
    sortDirection: 'DESC',
    page: 0,
    text: '',
    searching: false,
    searchingAdvanced: false,
    advanced: [],
  };
  foundRecordsTranslationData?: { num: number; max: number; reseturl: string };
  entriesRendered = '';
  templateData?: AddonModDataTemplateData;
  /** The time when the database opens or has closed. */
  timeAvailableFromReadable?: string;
  timeAvailableToReadable?: string;

  private observers: CoreEventObserver[] = [];
  /** Number of entries that the site doesn't have yet. */
  private offlineCount = 0;
  /**
   * Set by showSearch and called after each successful load. It is wrapped in CoreTime.once, so
   * paging through the results doesn't log the same search again.
   */
  private logSearch?: () => void;

  /**
   * Built anew on each read, so code that looks up many fields should keep the result.
   */
  get fields(): Record<number, AddonModDataFieldRecord> {
    return Object.fromEntries(this.fieldsArray.map((field) => [field.id, field]));
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Must be set before the first load, which checks this group against the groups of the
    // activity.
    this.selectedGroup = this.group ?? 0;
    this.observers = [
      CoreEvents.on(
        ADDON_MOD_DATA_ENTRY_CHANGED,
        ({ dataId }) => {
          // Until the database is loaded its id is undefined, so changes that arrive earlier are
          // ignored too.
          if (dataId !== this.database?.id) return;
          this.showLoading = true;
          this.checkCompletion();
          void this.loadContent(true);
        },
        this.siteId,
      ),
      ...watchWaitingRatings(
        'mod_data',
        'entry',
        () => ({ cmId: this.module.id }),
        (doThey) => (this.hasOfflineRatings = doThey),
        this.siteId,
      ),
    ];
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observers.forEach((observer) => observer.off());
  }

  /** Selects a group. If loading its entries fails, the previous group stays selected. */
  async setGroup(groupId: number): Promise<void> {
    const {
      database,
      search,
      search: { page },
    } = this;
    // Taken before anything changes, so that the catch block can restore the group together with
    // the permissions that belong to it.
    const before = { selectedGroup: this.selectedGroup, access: this.access, canAdd: this.canAdd };
    this.selectedGroup = groupId;
    search.page = 0;
    if (!database) return;
    try {
      if (this.fieldsArray.length) {
        // Permissions depend on the group, so they must be renewed before the entries are read:
        // fetchEntriesData passes this.access on to the rendered list.
        const access = await AddonModData.getDatabaseAccessInformation(database.id, { cmId: this.module.id, groupId });
        // the user has selected another group meanwhile
        if (this.selectedGroup !== groupId) return;
        this.access = access;
        this.canAdd = access.canaddentry;
      }
      await this.fetchEntriesData();
    } catch (error) {
      // If another group has been selected meanwhile, restoring would overwrite that newer choice.
      // The error is shown in both cases.
      if (this.selectedGroup === groupId) {
        Object.assign(this, before);
        search.page = page;
      }
      void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    }
  }

  async showSearch(): Promise<void> {
    const { search, fields, database } = this;
    // The dialog gets a copy, so changes that the user cancels don't reach the current search. It
    // returns nothing when cancelled.
    const wanted = await CoreDomUtils.openModal<AddonModDataSearchState>({
      component: AddonModDataSearchComponent,
      componentProps: { search: structuredClone(search), fields, database },
    });
    if (!wanted) return;
    this.search = wanted;
    // Created anew for each search, and set before loading because searchEntries calls it as soon
    // as the results are there.
    this.logSearch = CoreTime.once(() => this.performLogSearch());
    await this.searchEntries(0);
  }

  /** Shows one page of the search results, or of all entries. */
  async searchEntries(page: number): Promise<void> {
    const {
      search,
      search: { page: before },
    } = this;
    this.showLoading = true;
    search.page = page;
    try {
      await this.fetchEntriesData();
      this.logSearch?.();
      void this.content?.scrollToTop();
    } catch (error) {
      // Only undone while page is still the requested one. Going from page 1 to 2 and failing
      // gives 1 again, but if the user has moved on to page 3 meanwhile, 3 stays.
      if (search.page === page) search.page = before; // the previous page is still shown
      void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    } finally {
      this.showLoading = false;
    }
  }

  async searchReset(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    // A new object rather than changed members, so that the answer to a search still under way is
    // dropped when it arrives.
    this.search = {
      ...this.search,
      sortBy: '0',
      sortDirection: 'DESC',
      text: '',
      advanced: [],
      searchingAdvanced: false,
      searching: false,
    };
    await this.searchEntries(0);
  }

  async gotoAddEntries(): Promise<void> {
    await this.open('edit');
  }

  async gotoEntry(entryId: number): Promise<void> {
    await this.open(String(entryId), this.getPosition(entryId));
  }

  /**
   * The order matters: syncing comes before the reads so that they can include its results, and
   * the group must be valid before the permissions are requested for it. When the database is
   * closed, fields and entries are not loaded at all.
   */
  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const {
      courseId,
      module: { id: cmId },
    } = this;
    const database = (this.database = await AddonModData.getDatabase(courseId, cmId));
    this.hasComments = !!database.comments;
    this.description = database.intro || this.description;
    this.dataRetrieved.emit(database);
    if (sync) await this.syncActivity(showErrors);
    await AddonModDataSync.showSyncWarnings(database.id);

    const groupInfo = await getGroupInfo(cmId);
    // The group may come from outside or from an earlier load, so it is checked against the
    // current groups each time.
    this.selectedGroup = CoreGroups.validateGroupId(this.selectedGroup, groupInfo);
    const access = (this.access = await this.fetchAccess(database));
    if (!access.timeavailable) return this.showClosed();

    this.groupInfo = groupInfo;
    this.fieldsArray = (await AddonModData.getFields(database.id, { cmId })).sort((a, b) => a.id - b.id);
    // the search may contain fields that were deleted
    this.search.advanced = [];
    const hasFields = this.fieldsArray.length > 0;
    try {
      // The finally block sets the buttons even if the entries can't be loaded. The error still
      // goes on to the caller.
      await this.fetchEntriesData();
    } finally {
      this.canAdd = hasFields && access.canaddentry;
      this.canSearch = hasFields;
    }
  }

  protected override async invalidateContent(): Promise<void> {
    const {
      database,
      courseId,
      module: { id: cmId },
      siteId,
    } = this;
    // Comments are refreshed through an event, as this class doesn't load them itself.
    if (this.hasComments)
      CoreEvents.trigger(CORE_COMMENTS_REFRESH_COMMENTS, { contextLevel: 'module', instanceId: cmId }, siteId);
    // The list of databases is found by course and can be invalidated before anything is loaded.
    // The other data needs the database id or follows from it, so it is left alone until then.
    await Promise.all([
      AddonModData.invalidateDatabaseData(courseId),
      ...(database
        ? [
            AddonModData.invalidateDatabaseAccessInformationData(database.id),
            CoreGroups.invalidateActivityGroupInfo(cmId),
            AddonModData.invalidateEntriesData(database.id),
            AddonModData.invalidateFieldsData(database.id),
          ]
        : []),
    ]);
  }

  /**
   * An event with an entryId concerns a single entry and doesn't reload the list.
   */
  protected override isRefreshSyncNeeded({ dataId, entryId }: AddonModDataSyncedData): boolean {
    return dataId === this.database?.id && entryId === undefined;
  }

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    return AddonModDataPrefetchHandler.sync(this.module, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.database) return;
    // A failure to log the view, for example when offline, must not prevent the analytics event.
    await CoreUtils.ignoreErrors(AddonModData.logView(this.database.id));
    await this.analyticsLogEvent('mod_data_view_database');
  }

  /**
   * Asks the site for the permissions. If the database has opened or closed since the last answer, that one is
   * outdated.
   */
  private async fetchAccess({
    id,
    timeavailablefrom: from,
    timeavailableto: to,
  }: AddonModDataDatabaseRecord): Promise<AddonModDataAccessInfo> {
    const options = { cmId: this.module.id, groupId: this.selectedGroup };
    const access = await AddonModData.getDatabaseAccessInformation(id, options);
    const now = CoreSiteClock.timestamp();
    const format = (time: number): string => CoreTimeUtils.userDate(time * 1000, 'core.strftimedaydatetime');
    // A limit of 0 or undefined means no limit. With from = 1000, a time of 990 gives a readable
    // date, while 1010 gives undefined. The limits are in seconds, hence the factor 1000 for
    // userDate.
    this.timeAvailableFromReadable = from && now < from ? format(from) : undefined;
    this.timeAvailableToReadable = to && now > to ? format(to) : undefined;
    // The answer is accepted if it says the database is available, or if one of the limits
    // explains why it is not. "Not available" without such a reason is asked for again, with the
    // network preferred.
    if (access.timeavailable || this.timeAvailableFromReadable || this.timeAvailableToReadable) return access;
    return AddonModData.getDatabaseAccessInformation(id, {
      ...options,
      readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK,
    });
  }

  /**
   * Clears what would let the user work with the entries. groupInfo must be undefined here, as
   * that marks the database as closed.
   */
  private showClosed(): void {
    this.isEmpty = true;
    this.groupInfo = undefined;
    this.canAdd = this.canSearch = false;
  }

  private async fetchEntriesData(): Promise<void> {
    // The group, search and page are kept in local constants, to be compared with the current ones
    // after the request.
    const { database, access, fieldsArray, selectedGroup: groupId, search } = this;
    const { page, searching, searchingAdvanced } = search;
    if (!database || !access) return;
    const { entries, offlineEntries, totalcount, maxcount, hasOfflineActions, hasOfflineRatings } =
      await AddonModDataHelper.fetchEntries(database, fieldsArray, {
        groupId,
        page,
        sort: Number(search.sortBy),
        order: search.sortDirection,
        cmId: this.module.id,
        ...(searching && (searchingAdvanced ? { advSearch: search.advanced } : { search: search.text })),
      });
    // the user has selected something else meanwhile
    if (groupId !== this.selectedGroup || search !== this.search || page !== search.page) return;
    // the last page had a single entry, which was deleted
    if (page > 0 && !entries.length && totalcount) {
      // Goes back one page at a time until one has entries. This ends at page 0 at the latest,
      // where the condition above no longer holds.
      this.search.page = page - 1;
      return this.fetchEntriesData();
    }
    // an earlier failure no longer matters, even if it was for another group or search
    this.hasFailed = false;
    this.hasOffline = hasOfflineActions;
    this.hasOfflineRatings = hasOfflineRatings;
    // Both conditions are needed. With 25 entries per page and 50 in total, page 1 is full, but 2
    // * 25 < 50 is false, so there is no next page.
    this.hasNextPage =
      entries.length >= ADDON_MOD_DATA_ENTRIES_PER_PAGE && (page + 1) * ADDON_MOD_DATA_ENTRIES_PER_PAGE < totalcount;
    this.foundRecordsTranslationData =
      maxcount === undefined ? undefined : { num: totalcount, max: maxcount, reseturl: '#' };
    // Set together with entries and before renderList, because getPosition calculates with both.
    this.offlineCount = offlineEntries.length;
    this.entries = [...offlineEntries, ...entries];
    this.isEmpty = !this.entries.length;
    if (this.isEmpty) {
      if (!searching) this.canSearch = false;
      this.firstEntry = undefined;
      return;
    }

    // Outside of a search, this is the first entry of the current page, possibly one that is not
    // sent yet. During a search, an id that is already set is kept.
    if (!searching || !this.firstEntry) this.firstEntry = this.entries[0].id;
    this.entriesRendered = renderList(database, fieldsArray, access, this.entries, (entryId) =>
      this.getPosition(entryId),
    );
    // A new object for each load. The entries in it are the same objects as in this.entries, only
    // found by id.
    this.templateData = {
      fields: this.fields,
      entries: Object.fromEntries(this.entries.map((entry) => [entry.id, entry])),
      database,
      title: this.module.name,
      group: groupId,
      access,
      gotoEntry: (entryId) => void this.gotoEntry(entryId),
    };
  }

  /** The position of an entry in the whole list. Unknown in a search, as that only lists some of the entries. */
  private getPosition(entryId: number): AddonModDataListPosition {
    const { searching, page, sortBy, sortDirection } = this.search;
    const index = this.entries.findIndex(({ id }) => id === entryId);
    if (searching || index < 0) return {};
    // Entries that are not sent don't count, as the site doesn't know them. On page 0 with two of
    // them, the first sent entry has index 2 and gets offset 0, and the unsent ones get -2 and -1.
    // With 25 per page and none unsent, index 3 on page 2 gives 53.
    return { offset: page * ADDON_MOD_DATA_ENTRIES_PER_PAGE + index - this.offlineCount, sortBy, sortDirection };
  }

  private async open(page: string, params: object = {}): Promise<void> {
    const {
      courseId,
      module: { id, name: title },
      selectedGroup: group,
    } = this;
    // The given params come last, so they win over the title and group used for every page.
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_DATA_PAGE_NAME}/${courseId}/${id}/${page}`, {
      params: { title, group, ...params },
    });
  }

  private performLogSearch(): void {
    const {
      database,
      search: { searching, searchingAdvanced, text, sortBy: sort, sortDirection: order },
    } = this;
    // After a reset, logSearch may still be set from the search before, but there is no search
    // left to log.
    if (!database || !searching) return;
    const data = {
      perpage: ADDON_MOD_DATA_ENTRIES_PER_PAGE,
      search: searchingAdvanced ? '' : text,
      sort,
      order,
      advanced: searchingAdvanced ? 1 : 0,
      filter: 1,
    };
    // The same data goes into the address and the event, so both describe the search alike. In an
    // advanced search, the plain text is left out, since it wasn't used to find the entries.
    const url = CoreUrlUtils.addParamsToUrl(`/mod/data/view.php?d=${database.id}`, data);
    void this.analyticsLogEvent('mod_data_search_entries', { data, url });
  }
}
