/*
 * Shows one entry of a database and lets the user step through the list, switch groups or pull to
 * refresh. Each of these leads to fetchEntryData, which has loadEntry collect the database,
 * fields, groups, entry and access rights before it changes what is displayed. The entry is known
 * by its id, its position or both, and findEntry decides which one counts. Events about
 * synchronised or changed entries take the same path through follow. Loads can overlap, so they
 * share a counter that keeps an outdated one from overwriting newer results.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCommentsCommentsComponent } from '@/core/features/comments/components/comments/comments';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { IonContent } from '@/core/ionic';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { getGroupInfo } from '../../classes/groups';
import { type AddonModDataFoundEntry, findEntryAt } from '../../classes/find-entry';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import {
  ADDON_MOD_DATA_AUTO_SYNCED,
  ADDON_MOD_DATA_ENTRY_CHANGED,
  type AddonModDataEntryChangedData,
  AddonModDataRenderMode,
  type AddonModDataSyncedData,
  AddonModDataTemplateName,
} from '../../constants';
import { AddonModData } from '../../services/data';
import { AddonModDataHelper } from '../../services/data-helper';
import type { AddonModDataDatabaseRecord, AddonModDataEntryRecord, AddonModDataFieldRecord } from '../../types';

const DEFAULT_ERROR = 'core.course.errorgetmodule';

/** The page of a single entry, with buttons for the previous and the next one. */
@Component({
  selector: 'page-addon-mod-data-entry',
  templateUrl: './entry.html',
  styleUrl: './entry.scss',
  standalone: false,
})
export class AddonModDataEntryPage implements OnInit, OnDestroy {
  courseId = 0;
  cmId = 0;
  /**
   * Undefined while the entry is to be found by its position; loadEntry then fills in the id of
   * the entry found.
   */
  entryId?: number;
  title = '';
  moduleName = CoreCourse.translateModuleName('data');
  database?: AddonModDataDatabaseRecord;
  fieldsArray: AddonModDataFieldRecord[] = [];
  entry?: AddonModDataEntryRecord;
  ratingInfo?: CoreRatingInfo;
  groupInfo?: CoreGroupInfo;
  selectedGroup = 0;
  /** Position in the list. Entries that are not sent yet have negative positions. */
  offset?: number;
  sortBy = 0;
  sortDirection = 'DESC';
  hasPrevious = false;
  hasNext = false;
  entryHtml = '';
  templateData?: AddonModDataTemplateData;
  commentsEnabled = !CoreComments.areCommentsDisabledInSite();

  entryLoaded = false;
  /** Whether the entry is being prepared. */
  renderingEntry = false;
  isPullingToRefresh = false;

  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild(CoreCommentsCommentsComponent) private comments?: CoreCommentsCommentsComponent;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private observers: CoreEventObserver[] = [];
  private isDestroyed = false;
  /** Number of the latest load. Results of earlier ones are ignored. */
  private loads = 0;
  /**
   * Logs once, however often the same entry is loaded again, for example by a refresh.
   */
  private logView = CoreTime.once(() => this.performLogView());

  /**
   * During a pull to refresh, an entry that is being prepared again still counts as ready.
   */
  get isReady(): boolean {
    return this.entryLoaded && (this.isPullingToRefresh || !this.renderingEntry);
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }
    // An id of 0 becomes undefined, so that findEntry goes by the position instead.
    this.entryId = CoreNavigator.getRouteNumberParam('entryId', { route }) || undefined;
    this.title = CoreNavigator.getRouteParam('title', { route }) ?? '';
    this.selectedGroup = CoreNavigator.getRouteNumberParam('group', { route }) ?? 0;
    // Has no default, unlike the parameters around it: with an id, findEntry must tell an unknown
    // position from position 0.
    this.offset = CoreNavigator.getRouteNumberParam('offset', { route });
    this.sortBy = CoreNavigator.getRouteNumberParam('sortBy', { route }) ?? 0;
    this.sortDirection = CoreNavigator.getRouteParam('sortDirection', { route }) ?? 'DESC';
    this.observers = [
      CoreEvents.on(ADDON_MOD_DATA_AUTO_SYNCED, (data) => void this.entrySynced(data), this.siteId),
      CoreEvents.on(ADDON_MOD_DATA_ENTRY_CHANGED, (data) => void this.entryChanged(data), this.siteId),
    ];
    await this.fetchEntryData();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
  }

  async gotoEntry(offset: number): Promise<void> {
    // Has to come before the load, which calls logView at its end. The old wrapper has already run
    // and would not log the next entry.
    this.logView = CoreTime.once(() => this.performLogView());
    await this.show({ offset });
  }

  async setGroup(groupId: number): Promise<void> {
    this.selectedGroup = groupId;
    // Drops both id and position, as they belong to the list of the previous group. The first
    // entry of the new group is shown.
    await this.show({});
  }

  async refreshDatabase(refresher?: CoreRefresher | null): Promise<void> {
    // While show is loading an entry, no second load is started. Errors are ignored, so the
    // refresher is completed after a failure too.
    if (this.entryLoaded) await CoreUtils.ignoreErrors(this.refreshAllData(true));
    await refresher?.complete();
  }

  /** Loads the entry again when the site has stored a rating. */
  async ratingUpdated(): Promise<void> {
    const { database, entryId } = this;
    if (!database || !entryId) return;
    await CoreUtils.ignoreErrors(AddonModData.invalidateEntryData(database.id, entryId));
  }

  /** Shows the entry at a position in the list, or the one with an id. Without both, shows the first entry. */
  private async show({ offset, entryId }: { offset?: number; entryId?: number }, isRefresh = false): Promise<void> {
    // With an id, the last argument is false, which Object.assign skips. The old html then stays,
    // and loadEntry can compare the new one with it.
    Object.assign(this, { offset, entryId, entryLoaded: false }, !entryId && { entry: undefined, entryHtml: '' });
    await this.fetchEntryData(isRefresh);
  }

  /**
   * Tries at most twice. If the first attempt fails, refreshAllData invalidates the stored data
   * and calls this method again with isRefresh set; if that fails too, the error is shown. Even
   * then entryLoaded becomes true, so the page doesn't wait forever.
   */
  private async fetchEntryData(isRefresh = false, isPullingToRefresh = false): Promise<void> {
    // If load 1 is still waiting when the user moves on and starts load 2, the counter is 2, and
    // load 1 gives up at its next comparison.
    const load = ++this.loads;
    this.isPullingToRefresh = isPullingToRefresh;
    try {
      await this.loadEntry(load);
      if (load === this.loads) this.logView();
    } catch (error) {
      // Neither an outdated load nor a closed page may retry or open a dialog.
      if (load !== this.loads || this.isDestroyed) return;
      if (!isRefresh) return await this.refreshAllData(isPullingToRefresh);
      void CoreDomUtils.showErrorModalDefault(error, DEFAULT_ERROR, true);
    }
    if (load !== this.loads) return;
    void this.content?.scrollToTop();
    this.entryLoaded = true;
  }

  private async loadEntry(load: number): Promise<void> {
    const { courseId, cmId } = this;
    const database = await AddonModData.getDatabase(courseId, cmId);
    const fields = await AddonModData.getFields(database.id, { cmId });
    const groupInfo = await getGroupInfo(cmId);
    const group = CoreGroups.validateGroupId(this.selectedGroup, groupInfo);
    const found = await this.findEntry(database, fields, group);
    const access = await AddonModData.getDatabaseAccessInformation(database.id, { cmId });
    // Must stay behind the last await: from here on nothing is awaited, so no other load can come
    // between the assignments.
    if (load !== this.loads) return;

    const { entry } = found;
    const mode = AddonModDataRenderMode.SHOW;
    const actions = AddonModDataHelper.getActions(database, access, entry, mode);
    // The result of the search is spread last, so its offset, hasPrevious and hasNext replace the
    // old ones, even if the offset found is undefined.
    Object.assign(this, {
      database,
      fieldsArray: fields,
      groupInfo,
      selectedGroup: group,
      title: database.name || this.title,
      entryId: entry.id,
      ...found,
    });
    // Read after the assignment, because the html needs the position of the entry found, not the
    // one asked for.
    const { offset, sortBy, sortDirection, title } = this;
    const template = AddonModDataHelper.getTemplate(database, AddonModDataTemplateName.SINGLE, fields);
    const html = AddonModDataHelper.displayShowFields(template, fields, entry, mode, actions, {
      offset,
      sortBy,
      sortDirection,
    });
    // With the same html, renderingEntry isn't set, and isReady isn't held back. Changed values
    // still arrive through the new templateData below.
    if (html !== this.entryHtml) Object.assign(this, { entryHtml: html, renderingEntry: true });
    this.templateData = {
      fields: Object.fromEntries(fields.map((field) => [field.id, field])),
      entries: { [entry.id]: entry },
      database,
      title,
      group,
      access,
    };
  }

  /**
   * Finds the entry to show. The list may have changed, so the id is more important than the position. If the position
   * is unknown, there are no buttons for the previous and the next entry.
   */
  private async findEntry(
    database: AddonModDataDatabaseRecord,
    fields: AddonModDataFieldRecord[],
    groupId: number,
  ): Promise<AddonModDataFoundEntry> {
    const { entryId, offset, sortBy: sort, sortDirection: order, cmId } = this;
    const find = (place: number) => findEntryAt(database, fields, place, { groupId, sort, order, cmId });
    if (!entryId) {
      // If there is no entry at the position, the error thrown below makes fetchEntryData refresh
      // the data and search once more.
      const found = await find(offset ?? 0);
      if (!found) throw new CoreError('');
      return found;
    }
    // For id 42 and offset 3, the entry at position 3 is looked up first. If it is 42, the result
    // is used with its neighbours. If it is 57 by now, or the search fails, 42 is fetched by its
    // id and the position is given up.
    const listed = offset === undefined ? undefined : await CoreUtils.ignoreErrors(find(offset));
    if (listed?.entry.id === entryId) return listed;
    const { entry, ratinginfo: ratingInfo } = await AddonModDataHelper.fetchEntry(database, fields, entryId);
    // the entry was sent meanwhile and has another id now
    if (entryId < 0 && !entry.hasOffline) throw new CoreError('');
    return { entry, ratingInfo, offset: undefined, hasPrevious: false, hasNext: false };
  }

  private async refreshAllData(isPullingToRefresh = false): Promise<void> {
    const { courseId, cmId, database, entryId } = this;
    // If the first load failed before the database was known, its id is missing, and the data that
    // depends on it can't be invalidated. A failure here doesn't prevent the reload.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModData.invalidateDatabaseData(courseId),
      ...(database
        ? [
            entryId && AddonModData.invalidateEntryData(database.id, entryId),
            CoreGroups.invalidateActivityGroupInfo(cmId),
            AddonModData.invalidateEntriesData(database.id),
            AddonModData.invalidateFieldsData(database.id),
          ]
        : []),
      this.comments?.doRefresh(),
    ]);
    // The first argument stops fetchEntryData from coming back here after another failure, which
    // would repeat without end.
    await this.fetchEntryData(true, isPullingToRefresh);
  }

  private async entrySynced({ dataId, entryId, offlineEntryId, deleted }: AddonModDataSyncedData): Promise<void> {
    // If the page shows entry -5 and it is sent as 42, the event contains both ids: -5 matches the
    // page, and 42 is the one to follow. Until the first load has set the database, events are
    // ignored.
    if (!entryId || dataId !== this.database?.id || ![entryId, offlineEntryId].includes(this.entryId)) return;
    await this.follow(entryId, !!deleted);
  }

  private async entryChanged({ dataId, entryId, newEntryId, deleted }: AddonModDataEntryChangedData): Promise<void> {
    // Here entryId is the id before the change, so it is compared with the page; newEntryId, if
    // given, is the one to show next.
    if (!entryId || entryId !== this.entryId || dataId !== this.database?.id) return;
    await this.follow(newEntryId ?? entryId, !!deleted);
  }

  /**
   * Keeps showing an entry after it has changed. If it was sent to the site, its position in the list is different now.
   */
  private async follow(entryId: number, isDeleted: boolean): Promise<void> {
    if (isDeleted) await CoreNavigator.backFrom(this.route, this.destroyRef);
    else await this.show({ entryId, offset: entryId === this.entryId ? this.offset : undefined }, true);
  }

  private async performLogView(): Promise<void> {
    // Runs after loadEntry has finished, so the id is known even if the entry was found by its
    // position.
    const { database, entryId, courseId, cmId } = this;
    if (!database) return;
    // A failure is ignored, so that the two steps after it still run.
    await CoreUtils.ignoreErrors(AddonModData.logView(database.id));
    // if this fails, only a mark on the course page is missing
    void CoreUtils.ignoreErrors(CoreCourse.storeModuleViewed(courseId, cmId));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_data_view_database',
      name: database.name,
      data: { id: entryId, databaseid: database.id, category: 'data' },
      url: `/mod/data/view.php?d=${database.id}&rid=${entryId}`,
    });
  }
}
