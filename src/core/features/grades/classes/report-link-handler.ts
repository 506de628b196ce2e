/*
 * Turns a link to a grade report into navigation to that user's grades. Subclasses name the URL
 * parameter with the user's id; the course comes from the caller or, failing that, from the link's
 * `id`.
 */
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type {
  CoreContentLinksData,
  CoreContentLinksParams,
  CoreLinkHandlerAction,
} from '@/core/features/contentlinks/types';

/** Opens links to the grades of a user in a course. */
export abstract class CoreGradesReportLinkHandlerBase extends CoreContentLinksHandlerBase {
  /** Name of the parameter that has the user's id. */
  protected abstract readonly userParam: string;

  override async isEnabled(
    siteId: string,
    url: string,
    { id }: CoreContentLinksParams,
    courseId?: number,
  ): Promise<boolean> {
    // A missing or unreadable `id` gives NaN, which counts as no course, so the link isn't handled
    // and no service is loaded.
    const course = courseId || Number(id);
    return !!course && (await import('../services/grades')).CoreGrades.isPluginEnabledForCourse(course, siteId);
  }

  override getActions(
    siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
    data?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] {
    void [siteIds, url];
    // NaN and 0 both become undefined, so the helper is called without a user when the link names
    // none. The module id is treated alike.
    const userId = parseInt(params[this.userParam], 10) || undefined;
    const moduleId = parseInt(String(data?.['cmid']), 10) || undefined;
    return [
      {
        action: async (siteId) => {
          const { CoreGradesHelper } = await import('../services/grades-helper');
          await CoreGradesHelper.goToGrades(courseId || Number(params['id']), userId, moduleId, siteId);
        },
      },
    ];
  }
}
