import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import type { AddonModLessonLessonWSData } from '../../types';

/** Tells the statistics what the user looks at in a lesson. */
export function logView(
  { id, name }: AddonModLessonLessonWSData,
  ws: string,
  title: string,
  url: string,
  data?: CoreAnalyticsData,
): void {
  void CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws,
    name: `${name}: ${title}`,
    data: { id, ...data, category: 'lesson' },
    url,
  });
}
