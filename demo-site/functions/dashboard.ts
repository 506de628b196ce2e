/*
 * Answers the call for the blocks on a user's dashboard or course page. The blocks come from the
 * fixed table PAGES, chosen by the mypage parameter, and a block's place in its list gives both
 * its weight and its id. Each one then goes through describeBlock, with its contents only if the
 * caller asks for them.
 */
import type { CoreCourseBlock } from '@/core/features/course/types';
import { describeBlock, type RenderedBlock } from '../data/rendered-blocks';
import { type SiteFunctions, siteFunction } from '../function';
import { flag, int, oneOf, optional } from '../parameters';
import { PLACE_FIELD, PLACES } from './courses';

/**
 * A block without settings is sent with an empty list of configs.
 */
type Block = Pick<CoreCourseBlock, 'name' | 'region'> & RenderedBlock & { settings?: Record<string, unknown> };

/**
 * Values are strings, even the switches and the list of places, which is JSON text already. The
 * places come from the course functions, so that this filter offers the values by which courses
 * are filtered there.
 */
const OVERVIEW_SETTINGS = {
  displaycategories: '1',
  layouts: 'card,list,summary',
  displaygroupingallincludinghidden: '0',
  displaygroupingall: '1',
  displaygroupinginprogress: '1',
  displaygroupingpast: '1',
  displaygroupingfuture: '1',
  displaygroupingfavourites: '1',
  displaygroupinghidden: '1',
  displaygroupingcustomfield: '1',
  customfiltergrouping: PLACE_FIELD,
  customfieldsexport: JSON.stringify(PLACES),
};

/** The pages that users can arrange for themselves. All of them still have the site's default blocks. */
const PAGES: Record<string, Block[]> = {
  __default: [
    { name: 'myoverview', region: 'forced', settings: OVERVIEW_SETTINGS }, // a block that sites add for their own use
    { name: 'timeline', region: 'content' },
    { name: 'myoverview', region: 'content', settings: OVERVIEW_SETTINGS },
    { name: 'recentlyaccessedcourses', region: 'content', settings: { displaycategories: '1' } },
    { name: 'recentlyaccesseditems', region: 'content' },
    { name: 'starredcourses', region: 'content', settings: { displaycategories: '1' } },
    { name: 'calendar_month', region: 'side-post' },
    { name: 'news_items', region: 'side-post' },
    { name: 'badges', region: 'side-post' },
    { name: 'online_users', region: 'side-post' },
    { name: 'tags', region: 'side-post' },
    { name: 'html', region: 'side-post', title: 'Canteen today', content: '<p>Lentil soup, then plum cake.</p>' },
  ],
  __courses: [{ name: 'myoverview', region: 'content', settings: OVERVIEW_SETTINGS }],
};

export const dashboard: SiteFunctions = {
  core_block_get_dashboard_blocks: siteFunction(
    {
      userid: optional(int),
      returncontents: optional(flag, false),
      mypage: optional(oneOf('__default', '__courses'), '__default'),
    },
    ({ returncontents, mypage }, { site }) => ({
      blocks: PAGES[mypage].map(({ name, region, settings = {}, ...contents }, weight) => {
        // The id follows from the position, so moving a block in PAGES changes it: the timeline at
        // index 1 gets 31. Forced blocks get 0.
        const instanceid = region === 'forced' ? 0 : 30 + weight;
        // Each value is encoded as JSON once more, so the string 1 is sent with quotation marks
        // around it.
        const configs = Object.entries(settings).map(([key, value]) => ({
          name: key,
          value: JSON.stringify(value),
          type: 'plugin',
        }));
        // After name, region and settings are taken out, contents holds the rest, such as the
        // title and content of the html block.
        return describeBlock(
          { instanceid, name, region, weight, configs },
          returncontents ? contents : undefined,
          site,
        );
      }),
      warnings: [],
    }),
  ),
};
