/*
 * Checks the three stages of a launch against a demo site: the choice between browser and app, the
 * form written for the tool, and the whole way through the helper. Each test starts with a fresh
 * call of useCourses, and spies replace the parts that would open something or show an error.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { modulesOf, useCourses } from '@/core/features/course/testing';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreUtilsProvider } from '@/core/services/utils';
import { AddonModLti } from './services/lti';
import { AddonModLtiHelper } from './services/lti-helper';

const PRACTICE = 90;
const FEATURE = 'CoreCourseModuleDelegate_AddonModLti:';
let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useCourses('aino'));
});

// Each option matters on one side of 3.11 only: on 3.10, disabling launchViaSite changes nothing
// and the result stays false, while disabling openInAppBrowser turns it to true.
it.each([
  ['3.11', [], true],
  ['3.11', ['launchViaSite'], false],
  ['3.11', ['openInAppBrowser'], true],
  ['3.10', [], false],
  ['3.10', ['openInAppBrowser'], true],
  ['3.10', ['launchViaSite'], false],
])('on a site %s with %j disabled, tools open in the browser: %s', async (release, disabled, inBrowser) => {
  // True only if 3.11 is both asked for and simulated, so the 3.10 rows take the other branch of
  // shouldLaunchInBrowser.
  vi.spyOn(site, 'isVersionGreaterEqualThan').mockImplementation((wanted) => wanted === '3.11' && release === '3.11');
  vi.spyOn(site, 'isFeatureDisabled').mockImplementation((name) =>
    disabled.some((option) => FEATURE + option === name),
  );
  expect(await AddonModLti.shouldLaunchInBrowser()).toBe(inBrowser);
});

it('sends a tool exactly what the site has prepared', async () => {
  const url = 'https://tool.example/?a=1&b="2"';
  // Contains an ampersand, quotes and a tag, which come back unchanged only if the page escapes
  // them properly.
  const value = '1 & "2" <b>';
  await AddonModLti.generateLauncher(url, [
    { name: 'x', value },
    { name: 'ext_submit', value: 'Go' },
  ]);
  const { forms } = new DOMParser().parseFromString(await CoreFile.readFile('lti_launcher.html'), 'text/html');
  const form = forms.namedItem('ltiLaunchForm')!;
  // FormData built from a form alone leaves out submit buttons, so the text of ext_submit is read
  // from the button itself.
  expect([
    form.getAttribute('action'),
    [...new FormData(form)],
    form.querySelector<HTMLInputElement>('[type=submit]')?.value,
  ]).toEqual([url, [['x', value]], 'Go']);
  await AddonModLti.deleteLauncher();
  await expect(CoreFile.readFile('lti_launcher.html')).rejects.toBeDefined();
});

it("is launched in the app, and tells when it can't be", async () => {
  // With just launchViaSite disabled, tools stay in the app both before and from 3.11 on.
  vi.spyOn(site, 'isFeatureDisabled').mockImplementation((name) => name === `${FEATURE}launchViaSite`);
  const open = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInApp').mockReturnValue(undefined as never);
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const [tool, broken] = await modulesOf(PRACTICE, 'lti');
  await AddonModLtiHelper.getDataAndLaunch(PRACTICE, tool);
  // Must resolve although the launch fails, as the helper reports the error in a modal instead of
  // rejecting.
  await AddonModLtiHelper.getDataAndLaunch(PRACTICE, broken);
  expect([open.mock.calls, showError.mock.calls.map(([error]) => (error as Error).message)]).toEqual([
    [[expect.stringMatching(/lti_launcher\.html$/)]],
    [expect.stringContaining('not valid')],
  ]);
  // The helper logs the view without waiting for it, so the request may arrive after the launch
  // has ended.
  await vi.waitFor(() => expect(demoSite.received.map(({ name }) => name)).toContain('mod_lti_view_lti'));
});
