import { afterEach, expect, it, vi } from 'vitest';
import { environment, ignoreMistakes } from './environment';

afterEach(() => vi.restoreAllMocks());

const school = { url: 'https://school.example', name: 'Our school' };
const sites = [school];
it.each<[string, unknown, unknown]>([
  ['sites', sites, sites],
  ['sites', school, []],
  ['sites', [school.url], []],
  ['sites', null, []],
  ['demo_sites', null, {}],
  ['customMainMenuItems', { url: school.url }, []],
])('uses the setting "%s" only if it can: %j', (name, written, used) => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const config = { ...environment.config, [name]: written };
  ignoreMistakes(config);
  expect(config).toMatchObject({ [name]: used });
  expect(report).toHaveBeenCalledTimes(written === used ? 0 : 1);
});
