/*
 * Picks the page to start with, then keeps the frame, the navigation bar and the stored reading
 * position in step. After the ids are read from the route, fetchContent loads the module and the
 * package, downloads files if needed and flattens the table of contents into items. The first
 * page, the bar and the side menu all go through loadItemHref, the one method here that changes
 * currentHref and src. It needs the module to be loaded and does nothing before that.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreNavigationBarItem } from '@/core/components/navigation-bar/types';
import {
  type CoreCourseResourceDownloadResult,
  downloadResource,
  getDownloadWarning,
} from '@/core/features/course/classes/module-download';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { AddonModImscpTocComponent } from '../../components/toc/toc';
import { AddonModImscp } from '../../services/imscp';
import type { AddonModImscpFlatItem, AddonModImscpImscp } from '../../types';

/** Shows a content package, page by page. */
@Component({ selector: 'page-addon-mod-imscp-view', templateUrl: './view.html', standalone: false })
export class AddonModImscpViewPage implements OnInit {
  cmId = 0;
  courseId = 0;
  title = '';
  /** Address of the page in the frame. */
  src = '';
  /** HTML. */
  warning = '';
  /**
   * Set once the first attempt is over, whether it worked or not, and not reset by a retry.
   */
  loaded = false;
  /** Whether there is no page to show. */
  hasFailed = false;
  items: AddonModImscpFlatItem[] = [];
  /**
   * Stays undefined until a page has been loaded, which tells a first attempt from a retry on an
   * open page.
   */
  currentHref?: string;
  navigationItems: CoreNavigationBarItem<AddonModImscpFlatItem>[] = [];

  private readonly route = inject(ActivatedRoute);
  private initialItemHref?: string;
  private module?: CoreCourseModuleData;
  private imscp?: AddonModImscpImscp;

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      // Nothing can be fetched without both ids, so an error here closes the page instead of
      // offering a retry.
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    this.initialItemHref = CoreNavigator.getRouteParam('initialHref', { route });
    await this.fetchContent();
  }

  async retry(refresher: CoreRefresher): Promise<void> {
    // Errors are handled inside fetchContent, so the refresher is completed after a failed attempt
    // too.
    await this.fetchContent();
    refresher.complete();
  }

  /** Shows the page that was chosen at the foot. One that can't be had leaves the old one in its place. */
  async loadItem({ href }: AddonModImscpFlatItem): Promise<void> {
    await CoreUtils.ignoreErrors(this.loadItemHref(href));
    // if the page could not be loaded, this sets the bar back to the one that is shown
    this.updateNavigation();
  }

  async showToc(): Promise<void> {
    const href = await CoreDomUtils.openSideModal<string>({
      component: AddonModImscpTocComponent,
      componentProps: { items: this.items, selected: this.currentHref },
    });
    // An empty result, such as the path of a heading, leaves the current page in place.
    if (href) await CoreUtils.ignoreErrors(this.loadItemHref(href));
  }

  protected async fetchContent(): Promise<void> {
    try {
      const module = await this.loadImscpData();
      // Has to be done before a page is loaded, because getIframeSrc looks for the files stored by
      // this step.
      const download = await this.downloadResourceIfNeeded(module);
      this.items = AddonModImscp.createItemList(await CoreCourse.getModuleContents(module, this.courseId));
      // A retry stays on the page that is already open; otherwise the starting page is chosen
      // anew.
      const href = this.currentHref ?? (await this.findFirstHref());
      if (!href) throw new CoreError('Empty TOC');
      await this.showFirst(href, download);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      // Judged by the address, not by the error: showFirst handles its own errors, and a failed
      // retry may still have the earlier page in the frame.
      this.hasFailed = !this.src;
      this.loaded = true;
    }
  }

  protected async loadImscpData(): Promise<CoreCourseModuleData> {
    const { cmId, courseId } = this;
    // Both fields are assigned after both requests have succeeded, so a failure of either leaves
    // the old pair together.
    [this.module, this.imscp] = await Promise.all([
      CoreCourse.getModule(cmId, courseId),
      AddonModImscp.getImscp(courseId, cmId),
    ]);
    this.title = this.imscp.name;
    return this.module;
  }

  protected async downloadResourceIfNeeded(module: CoreCourseModuleData): Promise<CoreCourseResourceDownloadResult> {
    return downloadResource(
      module,
      this.courseId,
      await CoreCourseModulePrefetchDelegate.getModuleStatus(module, this.courseId),
    );
  }

  protected async loadItemHref(href: string): Promise<void> {
    const { module, imscp } = this;
    if (!module) return;

    // Comes before any change of state: if it fails, currentHref and src still belong to the page
    // shown before.
    const src = await AddonModImscp.getIframeSrc(module, href);
    this.currentHref = href;
    this.updateNavigation();
    if (src === this.src) {
      // the frame would not load the same address again
      this.src = '';
      // The timeout lets the empty address reach the frame first, so that setting the old one
      // again counts as a change.
      setTimeout(() => (this.src = src));
    } else {
      this.src = src;
    }
    // Not waited for, and errors are dropped: a position that can't be stored must not disturb the
    // page being read.
    if (imscp) void CoreUtils.ignoreErrors(AddonModImscp.storeLastItemViewed(imscp.id, href, this.courseId));
  }

  /**
   * Catches errors itself so that a page that fails to load gets its own message, not the one for
   * a failed fetch. The download warning is set after the page has loaded.
   */
  private async showFirst(href: string, download: CoreCourseResourceDownloadResult): Promise<void> {
    try {
      await this.loadItemHref(href);
      this.warning = getDownloadWarning(download);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_imscp.deploymenterror', true);
    }
  }

  /** The page that was asked for, the last one, or the first. A package may have lost pages since they were read. */
  private async findFirstHref(): Promise<string | undefined> {
    const hrefs = this.items.map(({ href }) => href).filter((href) => href);
    const last = this.imscp && (await AddonModImscp.getLastItemViewed(this.imscp.id));
    // With the paths a.html and b.html, a request for x.html and a last page b.html, this gives
    // b.html. If neither is in the list it gives a.html, and with headings alone it gives
    // undefined, which fetchContent reports.
    return [this.initialItemHref, last].find((href) => href && hrefs.includes(href)) ?? hrefs[0];
  }

  /**
   * Headings stay in the list but are disabled, so the bar keeps the length and order of items.
   * Entries that share a path are all marked as current.
   */
  private updateNavigation(): void {
    this.navigationItems = this.items.map((item) => ({
      item,
      title: item.title,
      current: item.href === this.currentHref,
      enabled: !!item.href,
    }));
  }
}
