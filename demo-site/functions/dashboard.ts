import type { CoreCourseBlock } from '@/core/features/course/types';
import { type SiteFunctions, siteFunction } from '../function';
import { flag, int, oneOf, optional } from '../parameters';

type Block = Pick<CoreCourseBlock, 'name' | 'region'> & { title?: string; content?: string; settings?: Record<string, unknown> };

const OVERVIEW_SETTINGS = {
  displaycategories: '1', layouts: 'card,list,summary', displaygroupingallincludinghidden: '0', displaygroupingall: '1',
  displaygroupinginprogress: '1', displaygroupingpast: '1', displaygroupingfuture: '1', displaygroupingfavourites: '1',
  displaygroupinghidden: '1', displaygroupingcustomfield: '0',
};

/** The pages that users arrange for themselves. Everybody still has what the site has put there. */
const PAGES: Record<string, Block[]> = {
  __default: [
    { name: 'myoverview', region: 'forced', settings: OVERVIEW_SETTINGS }, // sites add it for their own use
    { name: 'timeline', region: 'content' },
    { name: 'recentlyaccessedcourses', region: 'content', settings: { displaycategories: '1' } },
    { name: 'recentlyaccesseditems', region: 'content' },
    { name: 'starredcourses', region: 'content', settings: { displaycategories: '1' } },
    { name: 'calendar_month', region: 'side-post' },
    { name: 'html', region: 'side-post', title: 'Canteen today', content: '<p>Lentil soup, then plum cake.</p>' },
  ],
  __courses: [
    { name: 'myoverview', region: 'content', settings: OVERVIEW_SETTINGS },
  ],
};

export const dashboard: SiteFunctions = {
  core_block_get_dashboard_blocks: siteFunction({
    userid: optional(int), returncontents: optional(flag, false), mypage: optional(oneOf('__default', '__courses'), '__default'),
  }, ({ returncontents, mypage }) => ({
    blocks: PAGES[mypage].map(({ name, region, title = '', content = '', settings = {} }, weight): CoreCourseBlock => ({
      instanceid: region === 'forced' ? 0 : 30 + weight, name, region, positionid: null, collapsible: true, dockable: false, weight, visible: true,
      ...returncontents && { contents: { title, content, contentformat: 1, footer: '', files: [] } },
      configs: Object.entries(settings).map(([key, value]) => ({ name: key, value: JSON.stringify(value), type: 'plugin' })),
    })),
    warnings: [],
  })),
};
