/*
 * Runs the report link handler and the prefetch handler against a demo site that is set up again
 * before each test. The link tests replace the navigation and look at the path it is given. The
 * download tests let the prefetch handler do its work, then look at what can be read without a
 * connection or at which requests the site has received. A login has to come first in each test,
 * as the handlers work for the account that it opens.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CORE_XAPI_SCHEMA } from '@/core/features/xapi/services/database';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { AddonModH5PActivity } from '../h5pactivity';
import { AddonModH5PActivityPrefetchHandler } from './prefetch';
import { AddonModH5PActivityReportLinkHandler } from './report-link';

const COURSE = 90;
/**
 * Links name the activity by id, the "a" of their address, while getModule and the paths of the
 * app use cm: 10400 in a link becomes 9400 in a path.
 */
const TAPS = { cm: 9400, id: 10400 };
const UNTRACKED = { cm: 9403, id: 10403 };
let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [...COURSE_SCHEMAS, CORE_XAPI_SCHEMA, CORE_H5P_SCHEMA, USER_SITE_SCHEMA] });
  await initializeDatabases();
});

/** Somebody who has tried it before. */
const learner = (): string => demoSite.courses.find(({ id }) => id === COURSE)!.students[2];

// The rows follow the choices of the handler in their order: an attempt wins even if a user is
// named too, then comes the named user, then everybody for a teacher, and last the own attempts.
it.each([
  ['teacher', '&attemptid=7&userid=5', 'attemptresults/7'],
  ['teacher', '&userid=5', 'userattempts/5'],
  ['teacher', '', 'users'],
  ['aino', '', 'userattempts/me'],
])('%s opens a report link with "%s" at %s', async (username, query, page) => {
  const site = await logIn(demoSite, username);
  const url = `${demoSite.url}/mod/h5pactivity/report.php?a=${TAPS.id}${query}`;
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  expect(AddonModH5PActivityReportLinkHandler.handles(url)).toBe(true);
  await AddonModH5PActivityReportLinkHandler.getActions([], url, CoreUrlUtils.extractUrlParams(url))[0].action(
    site.getId(),
  );
  // The id of the user is known only after the login, so "me" holds its place. The other pages
  // don't contain these letters and stay as they are.
  const path = `mod_h5pactivity/${COURSE}/${TAPS.cm}/${page.replace('me', String(site.getUserId()))}`;
  expect(navigate).toHaveBeenCalledExactlyOnceWith(path, { siteId: site.getId() });
});

it('a download brings the package, how far the user is, and the attempts', async () => {
  const site = await logIn(demoSite, learner());
  const module = await CoreCourse.getModule(TAPS.cm, COURSE);
  // The package hasn't been downloaded at this point, so prefetchMainFile has to drop this state.
  // The last check of the test would find it if it were still there.
  await CoreXAPIOffline.saveState('mod_h5pactivity', TAPS.cm, 'state', '"of an older package"');
  await AddonModH5PActivityPrefetchHandler.download(module, COURSE);

  playConnection('none');
  // The login and the download have filled this list. Emptied here, it shows just the requests
  // made from now on, and there must be none.
  demoSite.received.length = 0;
  const { deployedfile } = await AddonModH5PActivity.getH5PActivity(COURSE, TAPS.cm);
  const { attempts } = await AddonModH5PActivity.getUserAttempts(TAPS.id);
  expect(await CoreFilepool.getFileStateByUrl(site.getId(), deployedfile!.fileurl!, deployedfile!.timemodified)).toBe(
    CoreConstants.DOWNLOADED,
  );
  expect((await AddonModH5PActivity.getAttemptResults(TAPS.id, attempts[0].id)).results).toHaveLength(2);
  expect([await CoreXAPI.getState('mod_h5pactivity', TAPS.cm, 'state'), demoSite.received]).toEqual([null, []]);
});

it.each([
  ['teacher', TAPS, ['mod_h5pactivity_get_user_attempts', 'mod_h5pactivity_get_user_attempts']],
  ['aino', UNTRACKED, []],
])('a download by %s asks for attempts that can be seen', async (username, { cm }, expected) => {
  await logIn(demoSite, username);
  await AddonModH5PActivityPrefetchHandler.download(await CoreCourse.getModule(cm, COURSE), COURSE);
  // The pattern lets through requests for attempts, with or without a word such as "user_" before
  // it, and names with "_results". A request for the results of single attempts would thus make
  // the lists differ.
  expect(
    demoSite.received.map(({ name }) => name).filter((name) => /h5pactivity_get_(?:\w+_)?attempts|_results/.test(name)),
  ).toEqual(expected);
});
