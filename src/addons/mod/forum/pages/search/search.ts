import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreSearchPageBase } from '@/core/features/search/classes/search-page';
import type { CoreSearchGlobalSearchResult } from '@/core/features/search/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonModForum } from '../../services/forum';
import type { AddonModForumRecord } from '../../types';

const POSTS = 'mod_forum-post';
const FORUMS = 'mod_forum-activity';

/** Looks for posts in a forum, or in all forums of a course. */
@Component({ selector: 'page-addon-mod-forum-search', templateUrl: './search.html', standalone: false })
export class AddonModForumSearchPage extends CoreSearchPageBase implements OnInit {
  override showCourse = false;
  forum?: AddonModForumRecord;

  private readonly ready = new CorePromisedValue<void>();
  private readonly route = inject(ActivatedRoute);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.loadSearchBanner();
      const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      const forumId = CoreNavigator.getRouteNumberParam('forumId', { route });
      this.searchAreaId = `AddonModForumSearch-${courseId}${forumId ? `-${forumId}` : ''}`;
      if (forumId) {
        this.forum = await AddonModForum.getForumById(courseId, forumId);
        const { contextid } = await CoreCourse.getModule(this.forum.cmid, courseId);
        this.resultsSource.setFilters({ courseIds: [courseId], searchAreaIds: [POSTS], ...contextid && { contextIds: [contextid] } });
      } else {
        this.resultsSource.setFilters({ courseIds: [courseId], searchAreaIds: [FORUMS, POSTS] });
      }
      this.ready.resolve();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
    }
  }

  override async search(query: string): Promise<void> {
    await this.ready;
    await super.search(query);
  }

  async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await CoreContentLinksHelper.handleLink(url);
  }
}
