import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { clearDoubts, hasSameWords } from '@/core/classes/arrived';
import { CoreCourse } from '@/core/features/course/services/course';
import { isSameText } from '@/core/features/editor/classes/same-text';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { getEditViewEvent } from '../../classes/edit-view-event';
import { keepOlderDraft } from '../../classes/older-draft';
import { saveNewPage } from '../../classes/save-new-page';
import { AddonModWikiSubwikiBlock } from '../../classes/subwiki-block';
import {
  ADDON_MOD_WIKI_COMPONENT,
  ADDON_MOD_WIKI_PAGE_CREATED_EVENT,
  ADDON_MOD_WIKI_RENEW_LOCK_TIME,
} from '../../constants';
import { AddonModWiki } from '../../services/wiki';
import { AddonModWikiOffline } from '../../services/wiki-offline';
import { AddonModWikiSync } from '../../services/wiki-sync';
import type { AddonModWikiSubwikiIds } from '../../types';

/** Time for the screen below to take what was saved, in milliseconds. */
const HAND_OVER_TIME = 200;
const PREFER_CACHE = { readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };

/** The form of a page, new or old, or of a section of it. */
@Component({
  selector: 'page-addon-mod-wiki-edit',
  templateUrl: './edit.html',
  styleUrl: './edit.scss',
  standalone: false,
})
export class AddonModWikiEditPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild('editPageForm') private formElement?: ElementRef<HTMLFormElement>;

  readonly component = ADDON_MOD_WIKI_COMPONENT;
  readonly editorId = 'newcontent_editor';
  readonly contentControl = new FormControl<string | null>('');
  readonly pageForm = new FormGroup({ title: new FormControl('', { nonNullable: true }), text: this.contentControl });
  cmId?: number;
  courseId?: number;
  /** Title of the screen. */
  title = '';
  /** Whether the user gives the page its title. */
  canEditTitle = false;
  /** What tells the drafts of different pages apart. */
  editorExtraParams: Record<string, unknown> = {};
  /** Whether the text is in another markup than HTML. */
  isPlain = false;
  loaded = false;
  /** Whether somebody else has changed the page since it was loaded. */
  wrongVersionLock = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly syncBlock = new AddonModWikiSubwikiBlock();
  private ids: AddonModWikiSubwikiIds = {};
  private pageId?: number;
  private section?: string;
  /** Title of the page that waits on the device, if the text comes from there. */
  private storedTitle?: string;
  /** Nothing for a page that is written for the first time. */
  private originalContent?: string;
  private version?: number;
  /** What the user has tried to save. */
  private sentContent?: string;
  private subwikiFiles: CoreWSExternalFile[] = [];
  private renewLockInterval?: ReturnType<typeof setInterval>;
  private isReady = false;
  private hasEditorStarted = false;
  private isSaving = false;
  private forceLeave = false;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    const { route } = this;
    const id = (name: string): number | undefined => CoreNavigator.getRouteNumberParam(name, { route });
    this.cmId = id('cmId') || undefined;
    this.courseId = id('courseId') || undefined;
    this.pageId = id('pageId');
    this.section = CoreNavigator.getRouteParam('section', { route }) || undefined;
    this.ids = { subwikiId: id('subwikiId'), wikiId: id('wikiId'), userId: id('userId'), groupId: id('groupId') };

    const { pageId, section } = this;
    const title = CoreTextUtils.cleanTags(CoreNavigator.getRouteParam('pageTitle', { route }), { singleLine: true });
    this.canEditTitle = !title && !pageId;
    this.editorExtraParams = pageId
      ? { pageid: pageId, ...(section && { section }) }
      : title
        ? { pagetitle: title }
        : {};
    this.showTitle(title);

    this.syncBlock.block(this.ids);
    if (await this.fetchWikiPageData()) {
      // blocks syncs once more, as all ids of the subwiki are known only now
      this.syncBlock.block(this.ids);
      this.isReady = true;
      void CoreAnalytics.logEvent(
        getEditViewEvent({ pageId: this.pageId, section, title: this.pageForm.controls.title.value, ...this.ids }),
      );
    }
    this.loaded = true;
  }

  ionViewDidLeave(): void {
    setTimeout(() => AddonModWiki.consumeEditedPageData(), HAND_OVER_TIME);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    clearInterval(this.renewLockInterval);
    this.syncBlock.unblock();
  }

  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    if (this.isReady && this.hasDataChanged())
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  /**
   * Notes what the editor makes of the text at first. It writes HTML in its own way, which must not count as a change
   * by the user.
   */
  editorChanged(text?: string | null): void {
    if (!this.hasEditorStarted && this.originalContent !== undefined) this.originalContent = text ?? undefined;
    this.hasEditorStarted = true;
  }

  async save(): Promise<void> {
    // before the text is loaded, this would replace the page with an empty one
    if (!this.isReady || this.isSaving) return;
    this.isSaving = true;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    const {
      pageId,
      pageForm: {
        value: { text },
      },
    } = this;
    const content = this.isPlain
      ? (text ?? '')
      : CoreTextUtils.formatHtmlLines(CoreTextUtils.restorePluginfileUrls(text ?? '', this.subwikiFiles));
    try {
      const isSaved = await (pageId ? this.savePage(pageId, content) : this.createPage(content));
      if (isSaved) await this.goToPage();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error saving wiki data.');
    } finally {
      this.isSaving = false;
      void modal.dismiss();
    }
  }

  // Loading

  /** Answers whether the user can go on. */
  private async fetchWikiPageData(): Promise<boolean> {
    try {
      const synced = await AddonModWikiSync.waitForSync(this.syncBlock.id);
      const title = this.pageForm.controls.title.value;
      // a sync may have just sent the page, which then has an id
      this.pageId ??= title ? synced?.created.find((page) => page.title === title)?.pageId : undefined;
      const canEdit = await (this.pageId ? this.loadPage(this.pageId) : this.loadNewPage(title));
      if (this.isDestroyed) return false;
      if (canEdit) return true;
      void CoreDomUtils.showAlertTranslated('core.notice', 'addon.mod_wiki.cannoteditpage');
    } catch (error) {
      if (this.isDestroyed) return false;
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting wiki data.');
    }
    await this.forceLeavePage();
    return false;
  }

  private async loadPage(pageId: number): Promise<boolean> {
    const { title, wikiid, subwikiid, groupid, userid, caneditpage } = await AddonModWiki.getPageContents(pageId, {
      cmId: this.cmId,
    });
    this.canEditTitle = false;
    this.showTitle(title);
    this.ids = { wikiId: wikiid, subwikiId: subwikiid, groupId: groupid, userId: userid };
    await this.fetchModuleAndCourseId();
    await this.clearDoubts(wikiid, title);

    this.subwikiFiles = await AddonModWiki.getSubwikiFiles(wikiid, {
      groupId: groupid,
      userId: userid,
      cmId: this.cmId,
    });
    // the user has left: the next call would lock the page for everybody else
    if (this.isDestroyed) return false;
    const { content = '', contentformat, version } = await AddonModWiki.getPageForEditing(pageId, this.section);
    this.isPlain = !!contentformat && contentformat !== 'html';
    this.setContent(this.isPlain ? content : CoreTextUtils.replacePluginfileUrls(content, this.subwikiFiles));
    this.version = version;
    if (this.cmId)
      this.wrongVersionLock = await keepOlderDraft(
        this.cmId,
        `id_${this.editorId}`,
        this.editorExtraParams,
        this.originalContent ?? '',
        this.isPlain,
      );
    if (caneditpage && !this.isDestroyed)
      this.renewLockInterval = setInterval(
        () => void CoreUtils.ignoreErrors(this.renewLock()),
        ADDON_MOD_WIKI_RENEW_LOCK_TIME,
      );
    return !!caneditpage;
  }

  private async clearDoubts(wikiId: number, title: string): Promise<void> {
    const waiting = (await AddonModWikiOffline.getAllNewPages(this.siteId)).filter(
      (page) => page.wikiid === wikiId && page.title === title,
    );
    this.syncBlock.unblock();
    await clearDoubts(waiting, () => AddonModWikiSync.syncWiki(wikiId, this.courseId, this.cmId, this.siteId));
  }

  private async loadNewPage(title: string): Promise<boolean> {
    await this.fetchModuleAndCourseId();
    if (!this.ids.wikiId && this.cmId && this.courseId) {
      this.ids.wikiId = (await CoreCourse.getModule(this.cmId, this.courseId, undefined, true)).instance;
    }
    await this.completeIds();
    if (!title) return true;

    const { subwikiId, wikiId, userId, groupId } = this.ids;
    const stored = await CoreUtils.ignoreErrors(
      AddonModWikiOffline.getNewPage(title, subwikiId, wikiId, userId, groupId),
    );
    this.storedTitle = stored?.title;
    if (stored) this.setContent(stored.cachedcontent);
    else this.pageId = await this.findPage(title);
    return this.pageId ? this.loadPage(this.pageId) : true;
  }

  /** The screen below may not know that the site has the page: the line can break right after it was written. */
  private async findPage(title: string): Promise<number | undefined> {
    const { wikiId, userId, groupId } = this.ids;
    if (!wikiId) return undefined;
    const pages = await CoreUtils.ignoreErrors(
      AddonModWiki.getSubwikiPages(wikiId, { groupId, userId, cmId: this.cmId }),
      [],
    );
    return pages.find((page) => page.title === title)?.id;
  }

  /** Links name a subwiki by its id alone, but a page that waits on the device is looked for by all ids. */
  private async completeIds(): Promise<void> {
    const { subwikiId = 0, wikiId, userId, groupId } = this.ids;
    if (subwikiId <= 0 || !wikiId || (userId !== undefined && groupId !== undefined)) return;
    const subwikis = await CoreUtils.ignoreErrors(
      AddonModWiki.getSubwikis(wikiId, { cmId: this.cmId, ...PREFER_CACHE }),
      [],
    );
    const subwiki = subwikis.find(({ id }) => id === subwikiId);
    this.ids = { subwikiId, wikiId, userId: userId ?? subwiki?.userid, groupId: groupId ?? subwiki?.groupid };
  }

  private async fetchModuleAndCourseId(): Promise<void> {
    const {
      ids: { wikiId },
      cmId,
      courseId,
    } = this;
    if (!wikiId || (cmId && courseId)) return;
    const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(wikiId, 'wiki', PREFER_CACHE);
    this.cmId = id;
    this.courseId = course;
  }

  private showTitle(title: string): void {
    this.pageForm.controls.title.setValue(title);
    this.title = Translate.instant(title ? 'addon.mod_wiki.editingpage' : 'addon.mod_wiki.newpagehdr', { $a: title });
  }

  private setContent(content: string): void {
    this.contentControl.setValue(content);
    this.originalContent = content;
  }

  /** Keeps the page locked for others. Rejects when the site doesn't tell whether somebody has changed it. */
  private async renewLock(): Promise<void> {
    if (!this.pageId) return;
    const { version } = await AddonModWiki.getPageForEditing(this.pageId, this.section, true);
    if (!version || version === this.version) return;
    if (await this.hasArrived(this.pageId)) this.version = version;
    else this.wrongVersionLock = true;
  }

  /** Whether the page has become what was sent from here: the site's answer may have got lost. */
  private async hasArrived(pageId: number): Promise<boolean> {
    if (!this.sentContent) return false;
    const page = await CoreUtils.ignoreErrors(AddonModWiki.getPageForEditing(pageId, this.section));
    return hasSameWords(page?.content, this.sentContent);
  }

  // Saving: these answer whether it was done

  private async savePage(pageId: number, content: string): Promise<boolean> {
    // the lock may have expired while the device was asleep or offline
    await this.renewLock();
    if (this.wrongVersionLock) {
      await CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_wiki.wrongversionlock'),
        undefined,
        Translate.instant('core.save'),
      );
    }
    this.sentContent = content;
    // only the site can say what another markup looks like
    const shown = this.isPlain
      ? CoreTextUtils.formatHtmlLines(CoreTextUtils.escapeHTML(content))
      : CoreTextUtils.replacePluginfileUrls(content, this.subwikiFiles);
    await AddonModWiki.editPage(pageId, content, this.section, this.siteId, shown);
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true, this.siteId);
    return true;
  }

  private async createPage(content: string): Promise<boolean> {
    const {
      ids,
      cmId,
      pageForm: { controls },
    } = this;
    const title = controls.title.value.trim();
    if (!title) {
      void CoreDomUtils.showAlertTranslated('core.notice', 'addon.mod_wiki.titleshouldnotbeempty');
      return false;
    }
    controls.title.setValue(title);
    const pageId = await saveNewPage(title, content, this.storedTitle, { ...ids, cmId }).catch((error: unknown) => {
      // The title may be taken by now. So the user can change it, even if it came from a link.
      this.canEditTitle = true;
      throw error;
    });
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, pageId > 0, this.siteId);
    if (pageId > 0) await this.pageCreated(pageId, title);
    return true;
  }

  /** Never rejects: the page is saved, whatever else there is to find out. */
  private async pageCreated(pageId: number, pageTitle: string): Promise<void> {
    const { subwikiId } = this.ids;
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'wiki' });
    this.pageId = pageId;
    const page = await CoreUtils.ignoreErrors(AddonModWiki.getPageContents(pageId, { cmId: this.cmId }));
    if (page) this.ids = { wikiId: page.wikiid, subwikiId: page.subwikiid, userId: page.userid, groupId: page.groupid };

    const { wikiId } = this.ids;
    const isNewSubwiki = !subwikiId || subwikiId <= 0;
    if (wikiId) {
      await CoreUtils.allPromisesIgnoringErrors([
        AddonModWiki.invalidateSubwikiPages(wikiId),
        isNewSubwiki && AddonModWiki.invalidateSubwikis(wikiId),
      ]);
    }
    CoreEvents.trigger(
      ADDON_MOD_WIKI_PAGE_CREATED_EVENT,
      { pageId, subwikiId: this.ids.subwikiId ?? 0, pageTitle },
      this.siteId,
    );
  }

  // Leaving

  /** Leaves the saved page to the screen below. */
  private async goToPage(): Promise<void> {
    const {
      cmId,
      courseId,
      pageId,
      ids: { wikiId, ...ids },
      pageForm: { controls },
    } = this;
    if (wikiId)
      AddonModWiki.setEditedPageData({ cmId, courseId, pageId, pageTitle: controls.title.value, wikiId, ...ids });
    await this.forceLeavePage();
  }

  private async forceLeavePage(): Promise<void> {
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private hasDataChanged(): boolean {
    const hasTitle = this.canEditTitle && !!this.pageForm.controls.title.value; // the user has typed it
    return hasTitle || !isSameText(this.originalContent, this.contentControl.value, this.isPlain);
  }
}
