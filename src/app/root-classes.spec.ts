/*
 * Checks the class names that tell versions and sites, by adding them to the real root element and
 * reading them back. `getClasses` sees only the three prefixes in question, and the same list is
 * used to clear them after each test.
 */
import { afterEach, expect, it } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';
import {
  addSiteUrlClass,
  addVersionClasses,
  APP_VERSION_PREFIX,
  removeSiteClasses,
  replaceSiteClasses,
} from './root-classes';

const getClasses = (): string[] =>
  CoreDomUtils.getModeClasses().filter((name) => /^(url|version|kestroapp)-/.test(name));

afterEach(() => getClasses().forEach((name) => CoreDomUtils.toggleModeClass(name, false)));

it.each([
  ['4.3.1', ['kestroapp-4', 'kestroapp-4-3', 'kestroapp-4-3-1']],
  ['4.1', ['kestroapp-4', 'kestroapp-4-1', 'kestroapp-4-1-0']],
  ['', ['kestroapp-', 'kestroapp--0', 'kestroapp--0-0']],
])('tells the levels of version "%s"', (version, classes) => {
  addVersionClasses(APP_VERSION_PREFIX, version);
  expect(getClasses()).toEqual(classes);
});

// In the first case the domain gives `one-two-three`, the port `8080` and the trimmed path `lms`,
// joined by two hyphens. `school` has no domain, so only the prefix is left.
it.each([
  ['https://one.two.three:8080/lms/', 'url-one-two-three--8080--lms'],
  ['https://one.two/a/b', 'url-one-two--a-b'],
  ['https://one.two//', 'url-one-two'],
  ['school', 'url-'],
])('tells the site: %s', (url, name) => {
  addSiteUrlClass(url);
  expect(getClasses()).toEqual([name]);
});

it('tells of one site only', () => {
  addVersionClasses(APP_VERSION_PREFIX, '4');
  replaceSiteClasses('4.1', 'https://a.example');
  replaceSiteClasses('4.2', 'https://b.example');
  // The first three classes are those of the app version, which changing the site must leave
  // alone.
  expect(getClasses().slice(3)).toEqual(['version-4', 'version-4-2', 'version-4-2-0', 'url-b-example']);
  removeSiteClasses();
  expect(getClasses()).toHaveLength(3);
});
