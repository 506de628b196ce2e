/*
 * Turns a link to the web player into a visit to the activity's page, with parameters that tell it
 * to go on to the player. The query of the link becomes `modNavOptions`, and the action picks the
 * navigation by the kind of id it finds.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase, getLinkCourseId } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SCORM_FEATURE_NAME } from '../../constants';

/** Opens links to the player: the activity's page, which goes on to the player by itself. */
@Injectable({ providedIn: 'root' })
export class AddonModScormPlayerLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModScormPlayerLinkHandler';
  override featureName = ADDON_MOD_SCORM_FEATURE_NAME;
  /**
   * The character before the name matters: "scoid=5" alone doesn't match, since its "id" follows
   * an "o" and not "?" or "&".
   */
  override pattern = /\/mod\/scorm\/player\.php.*[?&](?:id|a)=\d+/;

  override getActions(
    _siteIds: string[],
    _url: string,
    params: CoreContentLinksParams,
    linkCourseId?: number,
  ): CoreLinkHandlerAction[] {
    // A missing parameter becomes NaN and "0" becomes 0. Both are falsy, so the action passes over
    // them, and does nothing if neither id is usable.
    const cmId = Number(params['id']);
    const instanceId = Number(params['a']);
    const courseId = getLinkCourseId(params, linkCourseId);
    const modNavOptions = {
      params: {
        autoPlay: true,
        mode: params['mode'] || undefined,
        newAttempt: params['newattempt'] === 'on',
        organizationId: params['currentorg'],
        scoId: Number(params['scoid']) || undefined,
      },
    };
    return [
      {
        action: async (siteId) => {
          if (cmId) await CoreCourseHelper.navigateToModule(cmId, { courseId, modNavOptions, siteId });
          else if (instanceId)
            await CoreCourseHelper.navigateToModuleByInstance(instanceId, 'scorm', { courseId, modNavOptions, siteId });
        },
      },
    ];
  }
}

export const AddonModScormPlayerLinkHandler = makeSingletonProxy(AddonModScormPlayerLinkHandlerService);
