import { Injectable } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import type {
  AddonModWikiEditedPageData,
  AddonModWikiPickerGroup,
  AddonModWikiSubwikiListState,
  AddonModWikiWiki,
} from '../../types';

/** What the screens of a wiki leave to one another. It lives as long as the app runs. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiSharedState {
  /** By wiki. */
  private readonly subwikiLists = new Map<number, AddonModWikiSubwikiListState>();
  /** Paths, by main menu tab and wiki. */
  private readonly firstViewedPages = new Map<string, string>();
  /** The wikis on open screens, by path. */
  private readonly openWikis = new Map<string, AddonModWikiWiki>();
  private editedPage?: AddonModWikiEditedPageData;

  constructor() {
    CoreEvents.on(CoreEvents.LOGIN, () => this.clearSubwikiList());
  }

  // Subwikis to choose from

  setSubwikiList(
    wikiId: number,
    subwikis: AddonModWikiPickerGroup[],
    count: number,
    subwikiSelected: number,
    userSelected: number,
    groupSelected: number,
    groupWiki?: boolean,
  ): void {
    this.subwikiLists.set(wikiId, { count, subwikiSelected, userSelected, groupSelected, subwikis, groupWiki });
  }

  getSubwikiList(wikiId: number): AddonModWikiSubwikiListState | undefined {
    return this.subwikiLists.get(wikiId);
  }

  /** @param wikiId Nothing for all. */
  clearSubwikiList(wikiId?: number): void {
    if (wikiId) this.subwikiLists.delete(wikiId);
    else this.subwikiLists.clear();
  }

  // The first page of a wiki that was opened in a tab: the way home from all others

  /** @param wiki Lets links on the screen do without asking the site where they are. */
  wikiPageOpened(wikiId: number, path: string, wiki?: AddonModWikiWiki): void {
    if (wiki) this.openWikis.set(path, wiki);
    const key = keyOf(wikiId, path);
    if (key && !this.firstViewedPages.has(key)) this.firstViewedPages.set(key, path);
  }

  wikiPageClosed(wikiId: number, path: string): void {
    this.openWikis.delete(path);
    const key = keyOf(wikiId, path);
    if (key && this.firstViewedPages.get(key) === path) this.firstViewedPages.delete(key);
  }

  /** Nothing when it is the one of that path. */
  getFirstWikiPageOpened(wikiId: number, path: string): string | undefined {
    const key = keyOf(wikiId, path);
    const first = key && this.firstViewedPages.get(key);
    return first === path ? undefined : first || undefined;
  }

  /** The wiki that a screen shows; nothing when it shows something else. */
  getWikiAt(path: string): AddonModWikiWiki | undefined {
    return this.openWikis.get(path);
  }

  // The page that was saved last, for the screen below

  setEditedPageData(data: AddonModWikiEditedPageData): void {
    this.editedPage = data;
  }

  /** Answers the data once: they are for the first screen that asks. */
  consumeEditedPageData(): AddonModWikiEditedPageData | undefined {
    const { editedPage } = this;
    this.editedPage = undefined;
    return editedPage;
  }
}

function keyOf(wikiId: number, path: string): string | undefined {
  const tab = CoreNavigator.getMainMenuTabFromPath(path);
  return tab && `${tab}#${wikiId}`;
}
