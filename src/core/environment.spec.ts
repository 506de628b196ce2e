/*
 * Checks how mistakes in a school's settings are replaced and reported, with `console.error`
 * mocked to count and read the messages.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { environment, ignoreMistakes, nameUnknownSettings } from './environment';

afterEach(() => vi.restoreAllMocks());

const school = { url: 'https://school.example', name: 'Our school' };
const sites = [school];
// A row holds a name, the value written and the value left afterwards. Where both are the same
// object, no report is expected, otherwise exactly one.
it.each<[string, unknown, unknown]>([
  ['sites', sites, sites],
  ['sites', school, []],
  ['sites', [school.url], []],
  ['sites', null, []],
  ['demo_sites', null, {}],
  ['customMainMenuItems', { url: school.url }, []],
  ['contentorigin', 'stored.school.example', undefined],
])('uses the setting "%s" only if it can: %j', (name, written, used) => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const config = { ...environment.config, [name]: written };
  ignoreMistakes(config);
  expect(config).toMatchObject({ [name]: used });
  expect(report).toHaveBeenCalledTimes(written === used ? 0 : 1);
});

// "appName" differs from a known name only in case, so that name is suggested. "privacy" is merely
// the beginning of one, which isn't enough.
it('names settings that are misspelt, and no others', () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  nameUnknownSettings({ ...environment.config, appName: 'Our school', privacy: 'https://school.example' });
  expect(report.mock.calls.flat()).toEqual([
    'The app has no setting "appName". It is called "appname".',
    'The app has no setting "privacy". docs/deploy.md lists them.',
  ]);
});
