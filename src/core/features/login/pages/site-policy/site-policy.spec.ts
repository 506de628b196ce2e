/*
 * Checks how the policy page shows a document, what agreeing and cancelling lead to, and when the
 * page closes by itself. Each test starts logged in as `student`, and the one about agreeing then
 * switches to the account `policy`. The policy is set on the demo site before `open`, because the
 * page asks for it as soon as it loads.
 */
import { beforeEach, expect, it } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { logIn } from '@/testing/demo-site';
import { currentPage, eventually, expectPath, press, useLoginPages, watchErrors } from '../../testing';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useLoginPages();
  await logIn(demoSite, 'student');
});

const open = (params?: Record<string, unknown>) => CoreNavigator.navigate('/login/sitepolicy', { params, reset: true });

// The link is there for both documents; only the HTML one is also put in a frame.
it.each([
  ['policy.html', true],
  ['policy.pdf', false],
])('%s: shown right here: %s', async (name, isInline) => {
  demoSite.files.add(`/1/core/policy/0/${name}`, 'Be kind.');
  demoSite.settings = { sitepolicy: `${demoSite.url}/pluginfile.php/1/core/policy/0/${name}` };
  await open();
  await eventually(() => expect(currentPage().querySelector('a')?.textContent).toBe('Read the site’s policy'));
  // The frame asks the site for a key. The test waits for that, so that the request doesn't end during the next test.
  await eventually(() => expect(!!currentPage().querySelector('iframe[src*="key="]')).toBe(isInline));
});

it('lets people in who agree', async () => {
  await logIn(demoSite, 'policy');
  // Starts to listen before the button is pressed, as the page triggers the event before it
  // navigates and a later listener would miss it.
  const agreed = CoreEvents.waitUntil(CoreEvents.SITE_POLICY_AGREED);
  await open();
  await press('I understand and agree');
  await expectPath('/main');
  expect(await agreed).toEqual({ siteId: CoreSites.getCurrentSiteId() });
  expect(demoSite.user('policy').sessionProblem).toBeUndefined();
});

it("leaves the account for those who don't", async () => {
  await open();
  await press('Cancel');
  await expectPath('/login/sites');
  expect(CoreSites.isLoggedIn()).toBe(false);
});

// Without a policy, fetching it fails and shows one error. For another account the page leaves
// before it asks for the policy, so no error appears.
it.each<[string, Record<string, unknown>, number]>([
  ['there is nothing to agree to', {}, 1],
  ['it was opened for another account', { siteId: 'other' }, 0],
])('goes away when %s', async (_, params, errors) => {
  const showErrorModal = watchErrors();
  demoSite.settings = { sitepolicy: '' };
  await open(params);
  await expectPath('/login/sites');
  expect(showErrorModal).toHaveBeenCalledTimes(errors);
});
