/*
 * Reports to the site and to analytics that the participants of a course were viewed, on top of
 * the list handling it inherits. The course id comes from the source, so both reports are about
 * the course whose list is loaded.
 */
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreUser } from '../services/user';
import type { CoreUserParticipant } from '../types';
import type { CoreUserParticipantsSource } from './participants-source';

/** The list of participants of a course. */
export class CoreUserParticipantsManager extends CoreListItemsManager<CoreUserParticipant, CoreUserParticipantsSource> {
  protected override async logActivity(): Promise<void> {
    const { COURSE_ID: courseId } = this.getSource();
    // if the site can't be told, the list works all the same
    await CoreUtils.ignoreErrors(CoreUser.logParticipantsView(courseId));
    // This runs even when the call above has failed, as its errors are ignored. For course 5 the
    // address ends in `id=5`.
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_user_view_user_list',
      name: Translate.instant('core.user.participants'),
      data: { courseid: courseId, category: 'user' },
      url: `/user/index.php?id=${courseId}`,
    });
  }
}
