/*
 * Takes the user from a wiki screen to another page, another subwiki, the map or the edit form. It
 * keeps nothing but the screen and reads the screen's fields at each call, so what it does depends
 * on what has been loaded by then. Pages and subwikis are opened through openPageOrSubwiki, forms
 * through openForm, which adds the ids of the current subwiki. The picker and the map give back a
 * choice, and without one the user stays where they are.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { type AddonModWikiOpenOptions, openWikiPage } from '../../classes/open-page';
import { ADDON_MOD_WIKI_PAGE_NAME } from '../../constants';
import { AddonModWiki } from '../../services/wiki';
import type { AddonModWikiListedPage, AddonModWikiPickerEntry } from '../../types';
import { AddonModWikiMapModalComponent, type AddonModWikiMapResult } from '../map/map';
import { AddonModWikiSubwikiPickerComponent } from '../subwiki-picker/subwiki-picker';
import type { AddonModWikiIndexComponent } from './index';

/** Where one can go from a screen of a wiki. */
export class AddonModWikiScreenActions {
  constructor(private readonly screen: AddonModWikiIndexComponent) {}

  async showSubwikiPicker(event: Event): Promise<void> {
    const { subwikiData, courseId, currentSubwiki } = this.screen;
    // the names appear in the open list as they arrive
    void subwikiData.loadNames(courseId);
    const subwiki = await CoreDomUtils.openPopover<AddonModWikiPickerEntry>({
      component: AddonModWikiSubwikiPickerComponent,
      componentProps: { courseId, subwikis: subwikiData.subwikis, currentSubwiki },
      event,
    });
    if (subwiki) await this.goToSubwiki(subwiki.id, subwiki.userid, subwiki.groupid);
  }

  /** Takes the place of this screen. */
  async goToSubwiki(subwikiId: number, userId: number, groupId: number): Promise<void> {
    const { currentSubwiki: current } = this.screen;
    // All three are compared, because subwikis that the site doesn't have yet can't be told apart
    // by their id.
    if (current?.id === subwikiId && current.userid === userId && current.groupid === groupId) return;
    await this.openPageOrSubwiki({ subwikiId, userId, groupId, replace: true });
  }

  async openMap(): Promise<void> {
    const { subwikiPages: pages, wiki, currentPath, module, courseId, currentPage, currentPageObj } = this.screen;
    const result = await CoreDomUtils.openSideModal<AddonModWikiMapResult>({
      component: AddonModWikiMapModalComponent,
      componentProps: {
        pages,
        wiki,
        courseId,
        moduleId: module.id,
        selectedId: currentPage,
        selectedTitle: currentPageObj?.title,
        homeView: wiki && AddonModWiki.getFirstWikiPageOpened(wiki.id, currentPath),
      },
    });
    // If the map was opened without a homeView, going home closes it with neither a path nor a
    // page, and this screen stays.
    if (result?.home) await CoreNavigator.navigate(result.home, { animationDirection: 'back' });
    else if (result?.page) await this.goToPage(result.page);
  }

  async goToPage(page: AddonModWikiListedPage): Promise<void> {
    const { currentPage, pageTitle, module } = this.screen;
    // A page without an id waits on the device and is found by its title and subwiki.
    if (!('id' in page)) {
      // If currentPage is set, the site's page is on screen, so a waiting one is a different page
      // even under the same title.
      if (currentPage || pageTitle !== page.title)
        await this.openPageOrSubwiki({ pageTitle: page.title, ...subwikiOf(page) });
      return;
    }
    if (page.id === currentPage) return;
    // Fetched before the move: if the page can't be read, the user stays here instead of landing
    // on an empty screen.
    const contents = await CoreUtils.ignoreErrors(AddonModWiki.getPageContents(page.id, { cmId: module.id }));
    if (contents)
      await this.openPageOrSubwiki({ pageTitle: contents.title, pageId: contents.id, subwikiId: page.subwikiid });
  }

  async openPageOrSubwiki({ replace, ...options }: AddonModWikiOpenOptions & { replace?: boolean }): Promise<void> {
    const { module, courseId } = this.screen;
    await openWikiPage(module, courseId, options, { replace });
  }

  async goToCreateFirstPage(): Promise<void> {
    const { wiki, pageTitle, currentSubwiki } = this.screen; // a link to a missing page gives the title of that page
    await this.openForm({ pageTitle: pageTitle || wiki?.firstpagetitle || '', subwikiId: currentSubwiki?.id });
  }

  async goToEditPage(): Promise<void> {
    const { canEdit, currentPageObj: page } = this.screen;
    if (!canEdit) return;
    // The right to edit without a page comes from the subwiki, so the only thing to edit is a page
    // yet to be created.
    if (!page) return this.goToCreateFirstPage();
    // A waiting page has no id to pass on, so the form has to go by title and subwiki.
    await this.openForm({ pageTitle: page.title, subwikiId: page.subwikiid, ...('id' in page && { pageId: page.id }) });
  }

  async goToNewPage(): Promise<void> {
    const { canEdit, currentPageObj: page } = this.screen;
    if (!canEdit) return;
    // No title is passed, which leaves it to the form. An empty subwiki gets its first page
    // instead.
    if (page) await this.openForm({ subwikiId: page.subwikiid });
    else await this.goToCreateFirstPage();
  }

  private async openForm(params: { pageTitle?: string; pageId?: number; subwikiId?: number }): Promise<void> {
    const { courseId, module, currentSubwiki } = this.screen;
    // Until a subwiki is loaded, there are no ids to tell the form where the page belongs.
    if (!currentSubwiki) return;
    const { wikiid: wikiId, userid: userId, groupid: groupId } = currentSubwiki;
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_WIKI_PAGE_NAME}/${courseId}/${module.id}/edit`, {
      params: { ...params, wikiId, userId, groupId },
    });
  }
}

/** A subwiki that the site doesn't have yet has no id of its own. */
const subwikiOf = ({
  subwikiid: subwikiId,
  userid: userId,
  groupid: groupId,
}: {
  subwikiid: number;
  userid: number;
  groupid: number;
}) => ({ subwikiId, userId, groupId });
