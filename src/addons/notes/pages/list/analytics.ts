/*
 * Reports to analytics what the user does with notes: opening the list, starting to write a note,
 * asking to delete one. Each exported function puts together the data and the site address of its
 * event and hands them to logEvent, which adds the name and category they share.
 */
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import type { AddonNotesPublishState } from '../../types';

/** The names that sites use for the publish states when a note is written. */
const STATES: Record<AddonNotesPublishState, string> = { personal: 'draft', course: 'public', site: 'site' };

const logEvent = (
  type: CoreAnalyticsEventType.VIEW_ITEM | CoreAnalyticsEventType.VIEW_ITEM_LIST,
  ws: string,
  data: CoreAnalyticsData,
  url: string,
): void =>
  void CoreAnalytics.logEvent({
    type,
    ws,
    name: Translate.instant('addon.notes.notes'),
    data: { ...data, category: 'notes' },
    url,
  });

export function logListViewed(courseId: number, userId?: number): void {
  // In the address the site home counts as no course, while courseid in the data still holds its
  // id.
  const course = courseId === CoreSites.getCurrentSiteHomeId() ? undefined : courseId;
  logEvent(
    CoreAnalyticsEventType.VIEW_ITEM_LIST,
    'core_notes_view_notes',
    { courseid: courseId, userid: userId || 0 },
    CoreUrlUtils.addParamsToUrl('/notes/index.php', { user: userId, course }),
  );
}

/**
 * The address takes the state under its name in STATES: type course gives the publishstate public,
 * and personal gives draft. Without a userId the data says 0.
 */
export function logAdding(courseId: number, type: AddonNotesPublishState, userId?: number): void {
  logEvent(
    CoreAnalyticsEventType.VIEW_ITEM,
    'core_notes_create_notes',
    { courseid: courseId, userid: userId || 0 },
    CoreUrlUtils.addParamsToUrl('/notes/edit.php', { courseid: courseId, userid: userId, publishstate: STATES[type] }),
  );
}

export function logDeleting(noteId: number): void {
  logEvent(
    CoreAnalyticsEventType.VIEW_ITEM,
    'core_notes_delete_notes',
    { id: noteId },
    `/notes/delete.php?id=${noteId}`,
  );
}
