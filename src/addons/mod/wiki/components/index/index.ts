/*
 * Shows one page of a wiki and keeps it current while syncs run and other screens edit. A load
 * goes through fetchContent: it gets the wiki, syncs if asked, settles the subwiki, lists its
 * pages and then reads the page from the site or from the device. These steps share state: the
 * selection in subwikiData decides the subwiki, and currentPage decides whether the page is read
 * by its id or looked up by title on the device. A sync can give a waiting page its id or replace
 * it with a warning, which ends later loads before they reach the subwikis.
 */
import { Component, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreTag } from '@/core/features/tag/services/tag';
import type { CoreTagItem } from '@/core/features/tag/types';
import { CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { replaceEditLinks } from '../../classes/edit-links';
import { AddonModWikiSubwikiList } from '../../classes/subwiki-list';
import {
  ADDON_MOD_WIKI_AUTO_SYNCED,
  ADDON_MOD_WIKI_COMPONENT,
  ADDON_MOD_WIKI_MANUAL_SYNCED,
  ADDON_MOD_WIKI_PAGE_CREATED_EVENT,
  type AddonModWikiAutoSyncData,
  type AddonModWikiSyncedPages,
} from '../../constants';
import type { AddonModWikiStoredPage } from '../../services/database';
import { AddonModWiki } from '../../services/wiki';
import { AddonModWikiOffline } from '../../services/wiki-offline';
import { AddonModWikiSync, type AddonModWikiSyncWikiResult } from '../../services/wiki-sync';
import type {
  AddonModWikiEditedPageData,
  AddonModWikiListedPage,
  AddonModWikiPageContents,
  AddonModWikiSubwiki,
  AddonModWikiSubwikiPage,
  AddonModWikiWiki,
} from '../../types';
import { AddonModWikiScreenActions } from './screen-actions';
import { logPageView, logWikiView } from './view-logs';

/** Where links to missing pages lead. They lead to the page once it is there. */
const CREATE_PATH = '/mod/wiki/create.php';

/**
 * A page of a wiki: the first one, or the one that was chosen. Each page that is opened from here gets a screen of its
 * own.
 */
@Component({
  selector: 'addon-mod-wiki-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModWikiIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  /** "map" to show the list of pages at once. */
  @Input() action?: string;
  // What to show, if not the first page of the user's own subwiki.
  @Input() pageId?: number;
  /**
   * Also written here: if it is empty, the first page's title is filled in, and each loaded page
   * puts its own title in.
   */
  @Input() pageTitle?: string;
  /**
   * This and the next two become the selection in subwikiData at the start of each fetch.
   */
  @Input() subwikiId?: number;
  @Input() userId?: number;
  @Input() groupId?: number;

  override component = ADDON_MOD_WIKI_COMPONENT;
  protected override pluginName = 'wiki';
  protected override syncEventName = ADDON_MOD_WIKI_AUTO_SYNCED;

  readonly actions = new AddonModWikiScreenActions(this);
  readonly subwikiData = new AddonModWikiSubwikiList();
  readonly tagsEnabled = CoreTag.areTagsAvailableInSite();
  wiki?: AddonModWikiWiki;
  loadedSubwikis: AddonModWikiSubwiki[] = [];
  /**
   * The one of loadedSubwikis that matches the selection. Not set during the sync of the first
   * load, because that runs before the subwikis are fetched.
   */
  currentSubwiki?: AddonModWikiSubwiki;
  /** Those of the subwiki by title, with those that wait on the device. */
  subwikiPages?: AddonModWikiListedPage[];
  /** Id of the page that is shown, if the site has it. */
  currentPage?: number;
  /**
   * The two kinds are told apart by their "id" property, which a page that waits on the device
   * lacks.
   */
  currentPageObj?: AddonModWikiPageContents | AddonModWikiStoredPage;
  /** HTML. Nothing until a page was shown. */
  pageContent?: string;
  pageIsOffline = false;
  /** Why the site has refused the page that was shown. */
  pageWarning?: string;
  canEdit = false;
  tags: CoreTagItem[] = [];
  /** Whether this is the first screen of the wiki, which also shows the description of the activity. */
  isMainPage = false;
  isOnline = CoreNetwork.isOnline();
  /** Path of this screen. */
  currentPath = '';

  private readonly route = inject(ActivatedRoute, { optional: true });
  /** Whether this screen is just telling the others of its own sync, and must not react to that itself. */
  private ignoreManualSyncEvent = false;
  private manualSyncObserver?: CoreEventObserver;
  private newPageObserver?: CoreEventObserver;
  /**
   * Zone.run brings the change into Angular's zone, so that the template is rendered again. The
   * subscription starts with the construction and lasts until ngOnDestroy.
   */
  private readonly onlineSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );

  override async ngOnInit(): Promise<void> {
    super.ngOnInit();
    // The path is the key by which this screen is reported as opened and, in ngOnDestroy, as
    // closed. It must be set before the first load and stay the same after it.
    this.currentPath = this.route
      ? CoreNavigator.getRouteFullPath(this.route.snapshot)
      : CoreNavigator.getCurrentPath();
    // Has to be settled before the load, which fills in pageTitle even if none was given.
    this.isMainPage = !this.pageId && !this.pageTitle;
    // May get its value later, from a title or a sync, while pageId stays what the screen was
    // opened with.
    this.currentPage = this.pageId;
    this.manualSyncObserver = CoreEvents.on(
      ADDON_MOD_WIKI_MANUAL_SYNCED,
      ({ wikiId, subwikis }) => {
        // Until the first fetch has set the wiki, no event matches. The screen's own sync is
        // handled in hasSyncSucceed.
        if (wikiId !== this.wiki?.id || this.ignoreManualSyncEvent) return;
        this.checkPageCreatedOrDiscarded(this.currentSubwiki && subwikis[this.currentSubwiki.id]);
        if (!this.pageWarning) void this.showLoadingAndFetch();
      },
      this.siteId,
    );

    await this.loadContent(false, true);
    // The map shows subwikiPages, so it has to wait for the load. The user may have gone elsewhere
    // by then.
    if (this.action === 'map' && this.isInSight) await this.actions.openMap();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.manualSyncObserver?.off();
    this.newPageObserver?.off();
    this.onlineSubscription.unsubscribe();
    if (this.wiki) AddonModWiki.wikiPageClosed(this.wiki.id, this.currentPath);
  }

  /** Shows what the user has just written. */
  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    const edited = AddonModWiki.consumeEditedPageData();
    // a link may lead to the form of another wiki
    const isOther = !edited || (this.wiki && edited.wikiId !== this.wiki.id);
    // Nothing was edited in this wiki, so the text can stay and just the list is brought up to
    // date.
    if (isOther) return void CoreUtils.ignoreErrors(this.updatePages()); // if this fails, the old list of pages stays
    if (this.isShown(edited)) return void this.showLoadingAndRefresh(true);

    const { pageId, pageTitle, subwikiId, userId, groupId } = edited;
    void this.actions.openPageOrSubwiki({ pageId, pageTitle, subwikiId, userId, groupId });
    // A page that was just created may be the target of a link in the text below, which still
    // leads to the form for a missing page. That text is loaded again, as is a screen that had
    // none. In other cases the list is enough.
    if (pageId && (!this.pageContent || this.pageContent.includes(CREATE_PATH))) void this.showLoadingAndRefresh(true);
    else void CoreUtils.ignoreErrors(this.updatePages());
  }

  protected override async fetchContent(
    ...[, sync, showErrors]: [refresh?: boolean, sync?: boolean, showErrors?: boolean]
  ): Promise<void> {
    // The order matters: the sync needs the wiki's id and course module, and the subwikis and
    // pages are read after it so that they include what it has sent.
    try {
      const wiki = (this.wiki = await AddonModWiki.getWiki(this.courseId, this.module.id));
      if (this.pageContent === undefined) this.dataRetrieved.emit(wiki);
      // A fetch can end after the screen is gone. Reporting it as opened then would leave it so,
      // since ngOnDestroy has already run.
      if (!this.isDestroyed) AddonModWiki.wikiPageOpened(wiki.id, this.currentPath, wiki);
      if (sync) await this.syncActivity(showErrors);
      // The sync may just have found out that the site refuses the page. The warning stays and
      // nothing is loaded over it.
      if (this.pageWarning) return;

      this.description = wiki.intro || this.module.description;
      await this.fetchSubwikis(wiki);
      if (!this.subwikiData.isAnySubwikiSelected() || !this.subwikiData.count) {
        throw new CoreError(Translate.instant('addon.mod_wiki.errornowikiavailable'));
      }
      await this.fetchWikiPage();
    } catch (error) {
      // with a warning, the user already knows why the page can't be shown
      if (!this.pageWarning) throw error;
    }
  }

  protected override async invalidateContent(): Promise<void> {
    const { wiki, courseId, currentPage } = this;
    // Before the first load there may be no wiki, and a page that waits on the device has no id.
    // Those entries are then just undefined, which Promise.all accepts.
    await Promise.all([
      AddonModWiki.invalidateWikiData(courseId),
      wiki && AddonModWiki.invalidateLists(wiki.id),
      wiki && CoreGroups.invalidateActivityGroupInfo(wiki.coursemodule),
      currentPage && AddonModWiki.invalidatePage(currentPage),
    ]);
  }

  // Sync

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    const { wiki, currentSubwiki: subwiki } = this;
    if (!wiki) throw new CoreError('Cannot sync without a wiki.');
    // An open editor of this subwiki could still change what is about to be sent. In the first
    // load no subwiki is known yet, so there is nothing to wait for.
    if (subwiki)
      await this.whenEditorIsGone(
        AddonModWikiSync.getSubwikiBlockId(subwiki.id, subwiki.wikiid, subwiki.userid, subwiki.groupid),
      );
    return AddonModWikiSync.syncWiki(wiki.id, this.courseId, wiki.coursemodule);
  }

  protected override hasSyncSucceed(result: CoreCourseModuleSyncResult & Partial<AddonModWikiSyncWikiResult>): boolean {
    const { updated, warnings = [], subwikis = {} } = result;
    if (updated && this.wiki) {
      // The flag must enclose the trigger: this screen listens to the same event and would
      // otherwise start another load in the middle of its own sync.
      this.ignoreManualSyncEvent = true;
      CoreEvents.trigger(
        ADDON_MOD_WIKI_MANUAL_SYNCED,
        { updated, warnings, subwikis, wikiId: this.wiki.id },
        this.siteId,
      );
      this.ignoreManualSyncEvent = false;
    }
    // Done even if nothing was updated. It sets currentPage or pageWarning, on which the rest of a
    // load depends.
    if (this.currentSubwiki) this.checkPageCreatedOrDiscarded(subwikis[this.currentSubwiki.id]);
    return updated;
  }

  protected override isRefreshSyncNeeded(data: AddonModWikiAutoSyncData): boolean {
    const { currentSubwiki: subwiki } = this;
    // All four ids must match before the result is applied to the page that is shown. The answer
    // below doesn't depend on the match, only on whether there is a warning.
    if (
      subwiki &&
      data.subwikiId === AddonModWikiOffline.convertToPositiveNumber(subwiki.id) &&
      data.wikiId === subwiki.wikiid &&
      data.userId === subwiki.userid &&
      data.groupId === subwiki.groupid
    ) {
      this.showSyncWarnings(subwiki);
      this.checkPageCreatedOrDiscarded(data);
    }
    return !this.pageWarning;
  }

  /**
   * Shows the warnings of the last sync. Those from the time before the site had the subwiki are stored under another
   * id.
   */
  private showSyncWarnings({ id, wikiid, userid, groupid }: AddonModWikiSubwiki): void {
    // For a subwiki with id 7 this looks under 7 and under 0. It isn't awaited, so the page
    // doesn't wait for the messages.
    for (const known of [id, 0])
      void AddonModWikiSync.showSyncWarnings(AddonModWikiSync.getSubwikiBlockId(known, wikiid, userid, groupid));
  }

  /** Finds out what became of the page that is shown, if it waited on the device. */
  private checkPageCreatedOrDiscarded(pages?: AddonModWikiSyncedPages): void {
    // A page with an id is on the site already, and without a result for this subwiki there is
    // nothing to learn.
    if (this.currentPage || !pages) return;
    const isShown = ({ title }: { title: string }): boolean => title === this.pageTitle;
    const created = pages.created.find(isShown);
    // A title that is in both lists counts as created.
    const discarded = created ? undefined : pages.discarded.find(isShown);
    // With the id set, the next load reads the page from the site instead of the device.
    if (created) Object.assign(this, { currentPage: created.pageId, pageIsOffline: false });
    if (discarded)
      Object.assign(this, { pageWarning: discarded.warning, pageContent: '', pageIsOffline: false, hasOffline: false });
  }

  // Subwikis and pages

  private async fetchSubwikis({ id, coursemodule }: AddonModWikiWiki): Promise<void> {
    const { subwikiData } = this;
    const known = AddonModWiki.getSubwikiList(id);
    // With a list that is already known, the groups aren't asked for, and the check for separate
    // groups below is passed over.
    const [subwikis, groupInfo] = await Promise.all([
      AddonModWiki.getSubwikis(id, { cmId: this.module.id }),
      known ? undefined : CoreGroups.getActivityGroupInfo(coursemodule),
    ]);
    this.loadedSubwikis = subwikis;
    this.hasOffline = await AddonModWikiOffline.subwikisHaveOfflineData(subwikis);

    // Must come before the list is filled: build can still settle a selection that the inputs left
    // open, and the result is read back from subwikiData afterwards.
    subwikiData.setSelectedWiki(this.subwikiId, this.userId, this.groupId);
    if (known) return subwikiData.use(known);
    if (groupInfo?.separateGroups && !groupInfo.groups.length)
      throw new CoreError(Translate.instant('addon.mod_wiki.cannotviewpage'));
    subwikiData.build(subwikis, groupInfo?.groups ?? [], CoreSites.getCurrentSiteUserId());
    const { subwikis: groups, count, subwikiSelected, userSelected, groupSelected, groupWiki } = subwikiData;
    // Kept by the id of the wiki together with the selection, so that a later fetch can find it as
    // the known list.
    AddonModWiki.setSubwikiList(id, groups, count, subwikiSelected, userSelected, groupSelected, groupWiki);
  }

  private async fetchWikiPage(): Promise<void> {
    const { subwikiData } = this;
    const subwiki = this.loadedSubwikis.find((candidate) => subwikiData.isSubwikiSelected(candidate));
    if (!subwiki) throw new CoreError('');
    this.currentSubwiki = subwiki;
    this.showSyncWarnings(subwiki);
    // The selection may have matched by less than all three ids. From here on it names exactly the
    // subwiki that was found.
    subwikiData.setSelectedWiki(subwiki.id, subwiki.userid, subwiki.groupid);
    await this.fetchSubwikiPages(subwiki);

    // The right to write in the subwiki holds as long as there is no page, and so decides whether
    // a first one can be created. A loaded page replaces it with its own right.
    this.canEdit = subwiki.canedit;
    const page = await this.fetchPageContents(subwiki);
    // Neither the site nor the device has the page. On a first load currentPageObj stays
    // undefined, and editing then leads to the form for the first page.
    if (!page) return;
    subwikiData.setSelectedWiki(page.subwikiid, page.userid, page.groupid);
    this.pageTitle = page.title;
    this.pageContent = replaceEditLinks(page.cachedcontent);
    this.canEdit = !!page.caneditpage;
    this.currentPageObj = page;
    this.tags = 'tags' in page ? (page.tags ?? []) : [];
  }

  private async fetchSubwikiPages({ id, wikiid, userid, groupid }: AddonModWikiSubwiki): Promise<void> {
    // A subwiki without a positive id isn't on the site yet, so only the device can have pages of
    // it.
    const [pages, waiting] = await Promise.all([
      id > 0 ? AddonModWiki.getSubwikiPages(wikiid, { groupId: groupid, userId: userid, cmId: this.module.id }) : [],
      AddonModWikiOffline.getSubwikiNewPages(id, wikiid, userid, groupid),
    ]);
    // what the site may have got of a page that still waits is an older text, and the page is listed once
    const online = pages.filter(({ title }) => !waiting.some((page) => page.sent && page.title === title));
    // Gets the filtered list on purpose: if "Cats" was sent but still waits, the site's "Cats" is
    // left out, currentPage stays empty and the newer text is read from the device.
    this.setCurrentPage(online);
    this.subwikiPages = AddonModWiki.sortPagesByTitle<AddonModWikiListedPage>([...online, ...waiting]);
    // There are pages, but neither a first one nor a title to go by. An empty subwiki passes,
    // since its first page can still be written.
    if (!this.currentPage && !this.pageTitle && this.subwikiPages.length) throw new CoreError('');
  }

  /** Takes over what was written on other screens meanwhile. */
  private async updatePages(): Promise<void> {
    const { currentSubwiki, subwikiPages, currentPage, pageContent } = this;
    // A load that is under way fetches the list itself.
    if (!currentSubwiki || !subwikiPages || this.showLoading) return;
    await this.fetchSubwikiPages(currentSubwiki);
    this.hasOffline = await AddonModWikiOffline.subwikisHaveOfflineData(this.loadedSubwikis);
    // Compares with the list from before the fetch: 4 pages then and 5 now means a new one. A
    // change that leaves the number as it was renews just the list.
    const hasNewPages = (this.subwikiPages ?? []).length > subwikiPages.length;
    if (!hasNewPages || !currentPage || !pageContent?.includes(CREATE_PATH)) return;
    // Without this, the stored contents could come back with the link still leading to the form.
    await AddonModWiki.invalidatePage(currentPage);
    await this.fetchWikiPage();
  }

  private setCurrentPage(pages: AddonModWikiSubwikiPage[]): void {
    if (this.currentPage) return;
    const page = pages.find(({ title, firstpage }) => (this.pageTitle ? title === this.pageTitle : firstpage));
    this.currentPage = page?.id;
    // A title that was given is kept. Otherwise the found page provides it, or the wiki's setting
    // if there is no page yet. Sync results and pages on the device are matched by it.
    this.pageTitle ||= page?.title ?? this.wiki?.firstpagetitle;
  }

  private async fetchPageContents({
    id,
    wikiid,
    userid,
    groupid,
  }: AddonModWikiSubwiki): Promise<AddonModWikiPageContents | AddonModWikiStoredPage | undefined> {
    if (this.currentPage) {
      this.pageIsOffline = false;
      return AddonModWiki.getPageContents(this.currentPage, { cmId: this.module.id });
    }
    const title = this.pageTitle || this.wiki?.firstpagetitle || '';
    // A failed lookup counts as no page, while errors of the site above are passed on.
    const stored = await CoreUtils.ignoreErrors(AddonModWikiOffline.getNewPage(title, id, wikiid, userid, groupid));
    this.pageIsOffline = !!stored;
    if (stored) this.waitForPage(title);
    return stored;
  }

  /** Shows a page as the site has it, once its form has sent it. */
  private waitForPage(title: string): void {
    if (this.isDestroyed) return;
    // Repeated loads of a waiting page come through here each time, but keep the one observer they
    // have.
    this.newPageObserver ??= CoreEvents.on(
      ADDON_MOD_WIKI_PAGE_CREATED_EVENT,
      async ({ subwikiId, pageTitle, pageId }) => {
        // The title alone isn't enough, as another subwiki may have a page of the same name.
        if (subwikiId !== this.currentSubwiki?.id || pageTitle !== title) return;
        this.newPageObserver?.off();
        this.newPageObserver = undefined;
        // Must be set before the load, which would otherwise look on the device again.
        this.currentPage = pageId;
        await this.showLoadingAndFetch(true);
        await logPageView(this, pageId);
      },
      this.siteId,
    );
  }

  private isShown({ pageId, pageTitle, subwikiId, userId, groupId }: AddonModWikiEditedPageData): boolean {
    if (this.pageId && this.pageId === pageId) return true;
    const { currentSubwiki: subwiki } = this;
    // Ids only count when the site has given them. If the subwiki had id 0 here and the edited
    // data says 12, user 5 and group 2 on both sides still make it the same.
    const isSameSubwiki =
      subwiki &&
      ((subwiki.id > 0 && subwiki.id === subwikiId) || (subwiki.userid === userId && subwiki.groupid === groupId));
    return !!isSameSubwiki && pageTitle === this.pageTitle;
  }

  // Views

  protected override async storeModuleViewed(): Promise<void> {
    if (!this.pageId) await super.storeModuleViewed();
  }

  protected override async logActivity(): Promise<void> {
    // Goes by what the screen was opened with: a page found by its title, or as the first one, is
    // logged as a view of the wiki.
    if (this.pageId) {
      this.checkCompletionAfterLog = false;
      await logPageView(this, this.pageId);
    } else {
      await logWikiView(this);
    }
  }

  /** Tells the statistics of a view. */
  logEvent(...event: Parameters<CoreCourseModuleMainActivityComponent['analyticsLogEvent']>): Promise<void> {
    return this.analyticsLogEvent(...event);
  }
}
