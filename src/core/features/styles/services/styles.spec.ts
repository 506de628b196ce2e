/*
 * Runs the style service against a demo site and checks the `style` elements that it leaves in the
 * page head. Each test starts with a logged-in student and one handler whose text names the site
 * id, so a sheet tells whose it is. The tests call `initialize` themselves once their handlers are
 * registered, since elements are created only for handlers known at that time. Expectations often
 * poll, because the service reacts to events with work whose promise the sender never gets.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreAppProvider } from '@/core/services/app';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import type { CoreStyleHandler } from '../types';
import { CoreStyles } from './styles';

const config = { mobilecssurl: 'a' } as CoreSitePublicConfig;

let demoSite: DemoSite, student: string;
/** The styles of the handler for each site. */
let getStyle: ReturnType<typeof vi.fn<CoreStyleHandler['getStyle']>>;

beforeEach(async () => {
  const { demoSite: site, site: account } = await useLoggedInSite();
  demoSite = site;
  student = account.getId();
  // The outer spaces are trimmed by the service and the comment marks are stripped by
  // `describeSheets`, which leaves the bare id.
  getStyle = vi.fn((siteId) => Promise.resolve(` /* ${siteId} */ `));
  CoreStyles.registerStyleHandler({ name: 'test', priority: 1, isEnabled: () => Promise.resolve(true), getStyle });
});

// The document is shared by the tests, and the service reuses an element whose id is already
// there.
afterEach(() => getSheets().forEach((sheet) => sheet.remove()));

const getSheets = (): HTMLStyleElement[] => [...document.head.querySelectorAll<HTMLStyleElement>('style[id^="test-"]')];
/** The text and the state of each style sheet, in their order. */
const describeSheets = (): string[] =>
  getSheets().map(({ textContent, sheet, media }) => {
    // The attribute and the property must agree. If only one of them says disabled, the result is
    // a text that no expectation contains.
    if (sheet?.disabled !== (media === 'disabled')) return 'between two states';
    return `${textContent.replace(/\/\* | \*\//g, '')}: ${media ? 'off' : 'on'}`;
  });

describe('the styles of accounts', () => {
  it('wait in the page, and count while theirs is the one in use', async () => {
    await CoreStyles.initialize();
    expect(describeSheets()).toEqual([`${student}: on`]);

    const teacher = (await logIn(demoSite, 'teacher')).getId();
    await vi.waitFor(() => expect(describeSheets()).toEqual([`${student}: off`, `${teacher}: on`]));
    await CoreSites.logout();
    // No polling is needed, as `clear` switches all sheets off synchronously.
    expect(describeSheets()).toEqual([`${student}: off`, `${teacher}: off`]);
    await CoreSites.loadSite(student);
    await vi.waitFor(() => expect(describeSheets()).toEqual([`${student}: on`, `${teacher}: off`]));

    await CoreSites.deleteSite(teacher);
    expect(describeSheets()).toEqual([`${student}: on`]);
    // Removing the site also dropped its entry in the service, so `load` rejects instead of
    // creating the sheet again.
    await expect(CoreStyles.load(teacher)).rejects.toThrow(`Cannot load styles, site not found: ${teacher}`);
  });

  it('count also when they come late', async () => {
    let answer: (text: string) => void = () => undefined;
    getStyle.mockReturnValue(
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    CoreSites.unsetCurrentSite();
    void CoreStyles.initialize();
    // Once the handler is asked, the sheet exists, still empty and off.
    await vi.waitUntil(() => getStyle.mock.calls.length);
    await CoreSites.loadSite(student);
    await vi.waitUntil(() => !getSheets()[0].media);
    // The sheet was created off but is on by now, and writing the text must keep the later state.
    answer('late');
    await vi.waitFor(() => expect(describeSheets()).toEqual(['late: on']));
  });

  it('are written again only when they have changed, and colour the bars of the system', async () => {
    await CoreStyles.initialize();
    // Setting `textContent` replaces this node even when the text is equal, so finding the same
    // node later proves that nothing was written.
    const text = getSheets()[0].firstChild;
    const setColors = vi.spyOn(TestBed.inject(CoreAppProvider), 'setSystemUIColors');
    await CoreStyles.load();
    expect(getSheets()[0].firstChild).toBe(text);
    getStyle.mockResolvedValue('new');
    CoreEvents.trigger(CoreEvents.SITE_UPDATED, { ...CoreSites.getRequiredCurrentSite().getInfo()! }, student);
    await vi.waitFor(() => expect(describeSheets()).toEqual(['new: on']));
    expect(setColors).toHaveBeenCalled();
  });

  it('come from all handlers that can give them, in the order of their priority', async () => {
    const handler = {
      name: 'test-0',
      priority: 0,
      isEnabled: () => Promise.resolve(true),
      getStyle: () => Promise.reject(new Error('No file')),
    };
    CoreStyles.registerStyleHandler(handler);
    vi.spyOn(console, 'error').mockReturnValue();
    await CoreStyles.initialize();
    // Priority 0 comes before 1. The failed handler keeps its empty sheet, and the other one is
    // still written.
    expect(describeSheets()).toEqual([': on', `${student}: on`]);
  });
});

describe('a site that somebody is about to log in to', () => {
  beforeEach(async () => {
    await CoreSites.logout();
    // Registers the listeners, so it has to come before the event.
    await CoreStyles.initialize();
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_CHECKED, { config });
    await vi.waitUntil(() => describeSheets().includes('tmpsite: on'));
    expect(getStyle).toHaveBeenLastCalledWith('tmpsite', config);
  });

  it('is shown with its styles until he gives up', () => {
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_UNCHECKED, { loginSuccessful: true });
    // A successful login leaves the temporary sheet beside that of the student, until the site
    // itself is shown.
    expect(getSheets()).toHaveLength(2);
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_UNCHECKED, { loginSuccessful: false });
    expect(describeSheets()).toEqual([`${student}: off`]);
  });

  it('or is logged in', async () => {
    await CoreSites.loadSite(student);
    await vi.waitFor(() => expect(describeSheets()).toEqual([`${student}: on`]));
  });
});
