/*
 * Runs the global search with filters that limit it to one course or one forum. Each change of the
 * route parameters starts `prepare`, which empties the page, derives a new search area id and sets
 * the filters on the results source. `search` waits for the latest preparation before the base
 * class runs the query, and a chosen result is opened through its URL by the content links helper.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreSearchPageBase } from '@/core/features/search/classes/search-page';
import type { CoreSearchGlobalSearchResult } from '@/core/features/search/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { AddonModForum } from '../../services/forum';
import type { AddonModForumRecord } from '../../types';

const POSTS = 'mod_forum-post';
const FORUMS = 'mod_forum-activity';

/** Looks for posts in a forum, or in all forums of a course. */
@Component({ selector: 'page-addon-mod-forum-search', templateUrl: './search.html', standalone: false })
export class AddonModForumSearchPage extends CoreSearchPageBase implements OnInit, OnDestroy {
  override showCourse = false;
  forum?: AddonModForumRecord;

  /**
   * Replaced at each change of the parameters. It is undefined until the first ones arrive, and
   * awaiting it then passes at once.
   */
  private ready?: Promise<void>;
  private paramsSubscription?: Subscription;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    this.loadSearchBanner();
    // the router keeps this page when the search in another forum is opened, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => {
      this.ready = this.prepare(params);
    });
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  override async search(query: string): Promise<void> {
    // Without this wait, a query typed while the forum is still loading would run before its
    // filters are set.
    await this.ready;
    await super.search(query);
  }

  async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await CoreContentLinksHelper.handleLink(url);
  }

  private async prepare(params: Params): Promise<void> {
    this.clearSearch();
    this.searchAreaId = this.forum = undefined;
    // gives the search field time to disappear, so that the next forum gets a new one
    await CoreUtils.nextTick();
    try {
      const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { params });
      const forumId = CoreNavigator.getRouteNumberParam('forumId', { params });
      // Course 5 with forum 12 gives `AddonModForumSearch-5-12`, and course 5 alone gives
      // `AddonModForumSearch-5`. A forum id of 0 counts as none, here and in the condition below.
      this.searchAreaId = `AddonModForumSearch-${courseId}${forumId ? `-${forumId}` : ''}`;
      if (forumId) {
        this.forum = await AddonModForum.getForumById(courseId, forumId);
        const { contextid } = await CoreCourse.getModule(this.forum.cmid, courseId);
        // The filter needs the context of the module, which the forum record isn't asked for,
        // hence the second request. Without a context id the key is left out entirely.
        this.resultsSource.setFilters({
          courseIds: [courseId],
          searchAreaIds: [POSTS],
          ...(contextid && { contextIds: [contextid] }),
        });
      } else {
        this.resultsSource.setFilters({ courseIds: [courseId], searchAreaIds: [FORUMS, POSTS] });
      }
    } catch (error) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      // Neither call is awaited, so `ready` settles without waiting for the dialog or the
      // navigation.
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
    }
  }
}
