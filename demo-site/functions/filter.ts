/*
 * Reports the same text filters for every context the app asks about. The names live in the site's
 * state, with siteFilters supplying the starting list, so a name removed there disappears from
 * later answers.
 */
import type { CoreFilterRecord } from '@/core/features/filter/types';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, oneOf, recordOf } from '../parameters';
import { invalidParameter } from '../refusal';

const MAX_CONTEXTS = 300;

/** The text filters of the site, in the order in which they are applied. Tests can remove some. */
export const siteFilters = (): { names: string[] } => ({
  names: [
    'displayh5p',
    'activitynames',
    'mathjaxloader',
    'emoticon',
    'mediaplugin',
    'multilang',
    'multilang2',
    'urltolink',
  ],
});

export const filter: SiteFunctions = {
  core_filters_get_available_in_context: siteFunction(
    {
      contexts: listOf(
        recordOf({ contextlevel: oneOf('user', 'coursecat', 'course', 'module', 'block'), instanceid: int }),
      ),
    },
    ({ contexts }, { site }) => {
      // Exactly 300 contexts are still accepted; a larger request fails as a whole.
      if (contexts.length > MAX_CONTEXTS) throw invalidParameter(`At most ${MAX_CONTEXTS} contexts at once`);
      // Yields one record per pair of context and filter: two contexts and eight filters make 16.
      // The context id is derived, so instance 5 gets 105.
      return {
        filters: contexts.flatMap((context): CoreFilterRecord[] =>
          site.state(siteFilters).names.map((name) => ({
            ...context,
            contextid: context.instanceid + 100,
            filter: name,
            localstate: 0,
            inheritedstate: 1,
          })),
        ),
        warnings: [],
      };
    },
  ),
};
