/*
 * Checks how the delegate turns an address into a sorted list of actions, and where the handlers
 * for activities lead. Each test registers its own handlers, asks for the actions of an address
 * and then compares the list or runs the first entry. Two accounts of one demo site are logged in
 * beforehand, and the student's is the current one. Navigation is replaced by spies where an
 * action would leave the page, so the tests look at the calls and not at a screen.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { CoreContentLinksHandlerBase } from '../classes/base-handler';
import { CoreContentLinksModuleGradeHandler } from '../classes/module-grade-handler';
import { CoreContentLinksModuleIndexHandler } from '../classes/module-index-handler';
import { CoreContentLinksModuleListHandler } from '../classes/module-list-handler';
import type { CoreContentLinksData } from '../types';
import { CoreContentLinksDelegate } from './contentlinks-delegate';

let demoSite: DemoSite, teacher: string, student: string;

beforeEach(async () => {
  const { demoSite: site, site: account } = await useLoggedInSite('teacher');
  demoSite = site;
  teacher = account.getId();
  // The order of the logins matters: the student comes last and is thus the current account, which
  // the tests expect whenever no username is given.
  student = (await logIn(demoSite, 'student')).getId();
});

/** Registers a handler for pages below "/blog/", with one action. */
function addHandler(name: string, members: Partial<CoreContentLinksHandlerBase> = {}) {
  const run = vi.fn();
  const handler = Object.assign(new CoreContentLinksHandlerBase(), {
    name,
    pattern: /\/blog\/index\.php/,
    getActions: () => [{ message: name, action: run }],
    ...members,
  });
  // The tests use names such as "plain" again and again. Since a name that is taken is refused,
  // `run` is only reached if the delegate starts without the handlers of earlier tests.
  return { handler, run, isRegistered: CoreContentLinksDelegate.registerHandler(handler) };
}

const actionsFor = (path: string, ...more: [courseId?: number, username?: string, data?: CoreContentLinksData]) =>
  CoreContentLinksDelegate.getActionsFor(demoSite.url + path, ...more);
/**
 * By default the message of an action is the name of its handler, so this list shows which
 * handlers answered and in which order.
 */
const namesFor = async (path: string): Promise<string[]> => (await actionsFor(path)).map(({ message }) => message);

describe('what can be done with a link', () => {
  it('comes by priority from all handlers that know it, whatever happens to the others', async () => {
    addHandler('plain');
    addHandler('first', { priority: 100 });
    addHandler('other', { pattern: /\/notes/ });
    // The delegate catches errors for each handler separately. This rejection is logged and leaves
    // the others' actions in the list.
    addHandler('failing', { getActions: () => Promise.reject(new Error('No answer')) });
    addHandler('disabled', { featureName: 'CoreUserDelegate_Blog' });
    // The student is the only account asked about here, so no account remains and `getActions`
    // isn't called for this handler.
    addHandler('not for him', { isEnabled: (siteId) => siteId !== student });
    expect(addHandler('plain').isRegistered).toBe(false);
    // This may come after the registration because the delegate checks `featureName` when a link
    // is looked up, not when a handler is added.
    CoreSites.getRequiredCurrentSite().setConfig({ tool_mobile_disabledfeatures: 'CoreUserDelegate_Blog' });

    expect(await namesFor('/blog/index.php')).toEqual(['first', 'plain']);
    expect(await namesFor('/calendar')).toEqual([]);
  });

  it('is what a handler says of the address within the site, or the usual', async () => {
    const getActions = vi.fn(() => [{ action: vi.fn() }]);
    addHandler('plain', { getActions });
    const url = demoSite.url.replace('https://', 'http://www.');
    const actions = await CoreContentLinksDelegate.getActionsFor(
      `${url}/blog/index.php?id=3&tag=a%20b#p4`,
      8,
      undefined,
      { cmid: 1 },
    );

    // The address keeps its encoding ("a%20b"), while the parameters are decoded ("a b"). The part
    // after "#" comes as `urlHash`.
    expect(getActions).toHaveBeenCalledWith(
      [student],
      '/blog/index.php?id=3&tag=a%20b#p4',
      { id: '3', tag: 'a b', urlHash: 'p4' },
      8,
      { cmid: 1 },
    );
    // The handler answered only a function, so message, icon and accounts are filled in. The
    // function is the delegate's wrapper and not the handler's own, hence the loose check.
    expect(actions).toEqual([
      { message: 'core.view', icon: 'fas-eye', sites: [student], action: expect.any(Function) },
    ]);
  });

  it('is for the account in use, or else for all that the site has, of the person if one is given', async () => {
    addHandler('plain');
    const sitesFor = async (username?: string) => (await actionsFor('/blog/index.php', undefined, username))[0]?.sites;
    expect(await sitesFor()).toEqual([student]);
    expect(await sitesFor('teacher')).toEqual([teacher]);
    // An unknown name gives no accounts and so an empty list, which makes `[0]?.sites` undefined.
    expect(await sitesFor('nobody')).toBeUndefined();
    CoreSites.unsetCurrentSite();
    // No order is promised between the accounts when none is in use, so only their presence is
    // checked.
    expect(await sitesFor()).toEqual(expect.arrayContaining([student, teacher]));
  });

  it.each(['', 'https://other.example/blog/index.php', 'mailto:blog/index.php', 'ftp://other.example/blog/index.php'])(
    'is nothing for "%s"',
    async (url) => {
      addHandler('plain');
      expect(await CoreContentLinksDelegate.getActionsFor(url)).toEqual([]);
    },
  );

  it('waits until somebody has logged in whose session has expired, even if that turns out on the way', async () => {
    const { run } = addHandler('plain');
    const expired = vi.fn();
    const urlToOpen = `${demoSite.url}/blog/index.php`;
    // The action remembers the full address, not the account. The same one can therefore be run
    // for the student and later for the teacher.
    const [action] = await actionsFor('/blog/index.php');
    // this event may come several times, as requests that are still running can send it, too
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, expired);
    await action.action(student);
    expect(run).toHaveBeenCalledExactlyOnceWith(student);
    expect(expired).not.toHaveBeenCalledWith({ siteId: student, urlToOpen });

    // The event is sent while the action runs. The delegate notes it and sends it again with
    // `urlToOpen` once the action has ended, so the last call is the one that counts.
    run.mockImplementation(() => CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, student));
    await action.action(student);
    expect(expired).toHaveBeenLastCalledWith({ siteId: student, urlToOpen });

    // The login state is read when the action runs, so logging out after the action was fetched
    // still has an effect.
    await CoreSites.setSiteLoggedOut(teacher);
    // called when the current site is left
    vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigate').mockResolvedValue(true);
    await action.action(teacher);
    // Both calls are the student's. For the logged-out teacher the delegate loads the site with
    // `urlToOpen` and never gets to the handler's function.
    expect(run).toHaveBeenCalledTimes(2);
    expect(expired).toHaveBeenCalledWith({ siteId: teacher, urlToOpen });
  });
});

it('tells the site of a link, also when nobody has an account there', () => {
  addHandler('plain');
  // Here a handler has to recognise the address, as no account is looked up. What precedes
  // "/blog/" is the site, including the folder "/school".
  expect(CoreContentLinksDelegate.getSiteUrl('https://other.example/school/blog/index.php?id=1')).toBe(
    'https://other.example/school',
  );
  expect(CoreContentLinksDelegate.getSiteUrl('https://other.example/wiki')).toBeUndefined();
  expect(CoreContentLinksDelegate.getSiteUrl('')).toBeUndefined();
});

describe('links to activities', () => {
  /** Runs the first action for a link, and answers where it has led. */
  async function follow(path: string, courseId?: number, data?: CoreContentLinksData): Promise<unknown[] | undefined> {
    // Holds one entry for each call to a spy: the method's name, followed by its arguments.
    const told: unknown[][] = [];
    const watch = (target: object, method: string) =>
      vi
        .spyOn(target as Record<string, () => unknown>, method)
        .mockImplementation((...args) => void told.push([method, ...args]));
    watch(TestBed.inject(CoreCourseHelperProvider), 'navigateToModule');
    watch(TestBed.inject(CoreCourseHelperProvider), 'navigateToModuleByInstance');
    watch(TestBed.inject(CoreNavigatorService), 'navigateToSitePath');
    watch(TestBed.inject(CoreUtilsProvider), 'openInBrowser');
    const [action] = await actionsFor(path, courseId, undefined, data);
    await action?.action(action.sites[0]);
    // An action may return before it has navigated, so this waits for the first call. Without an
    // action there is nothing to wait for.
    await vi.waitFor(() => expect(told.length || !action).toBeTruthy());
    return told[0];
  }

  // The course where the link was found wins over the one in the address: with 8 given,
  // "courseid=4" is ignored, while "cid=4" counts when none is given. A grade link opens the
  // activity unless it names another user, such as 99, which leads to the browser.
  it.each<[path: string, courseId: number | undefined, method: string | undefined, ...args: unknown[]]>([
    ['view.php?q=7', undefined, 'navigateToModuleByInstance', 7, 'quiz', {}],
    ['view.php?id=9&courseid=4', 8, 'navigateToModule', 9, { courseId: 8 }],
    ['view.php?id=9&cid=4', undefined, 'navigateToModule', 9, { courseId: 4 }],
    ['view.php?cmid=9', undefined, undefined],
    [
      'index.php?id=5',
      undefined,
      'navigateToSitePath',
      'course/5/list-mod-type',
      { params: { modName: 'quiz', title: 'Exams' } },
    ],
    ['grade.php?id=9', undefined, 'navigateToModule', 9, {}],
    [
      'grade.php?id=9&userid=99',
      undefined,
      'openInBrowser',
      expect.any(String),
      { originalUrl: 'https://demo.example/mod/quiz/grade.php?id=9&userid=99' },
    ],
  ])('/mod/quiz/%s', async (path, courseId, method, ...args) => {
    const list = new CoreContentLinksModuleListHandler('AddonModQuiz', 'quiz');
    list.title = 'Exams';
    const handlers = [
      new CoreContentLinksModuleIndexHandler('AddonModQuiz', 'quiz', 'q'),
      list,
      new CoreContentLinksModuleGradeHandler('AddonModQuiz', 'quiz'),
    ];
    // The three handlers need different names, or the delegate would refuse the later ones.
    handlers.forEach((handler, index) =>
      CoreContentLinksDelegate.registerHandler(Object.assign(handler, { name: `quiz ${index}` })),
    );

    const told = await follow(`/mod/quiz/${path}`, courseId);
    // The comparison is partial: `{}` in a row accepts an object with further properties.
    if (method) expect(told).toMatchObject([method, ...args]);
    else expect(told).toBeUndefined();
  });

  it('take parameters for the page along', async () => {
    const handler = new CoreContentLinksModuleIndexHandler('AddonModWiki', 'wiki', 'wid');
    handler.getPageParams = (_, { title }) => (title ? { pageTitle: title } : {});
    CoreContentLinksDelegate.registerHandler(handler);
    expect(await follow('/mod/wiki/view.php?id=9&title=Arches')).toEqual([
      'navigateToModule',
      9,
      expect.objectContaining({ modNavOptions: { params: { pageTitle: 'Arches' } } }),
    ]);
    // Without a title `getPageParams` answers an empty object, and then no navigation options are
    // passed at all.
    expect(await follow('/mod/wiki/view.php?id=9')).toEqual([
      'navigateToModule',
      9,
      expect.objectContaining({ modNavOptions: undefined, isNews: false }),
    ]);
    // Even an empty data object marks the link as news; what matters is that data was given.
    expect(await follow('/mod/wiki/view.php?id=9', undefined, {})).toMatchObject([
      'navigateToModule',
      9,
      { isNews: true },
    ]);
  });

  it('show the work of another person where the app can', async () => {
    const handler = new CoreContentLinksModuleGradeHandler('AddonModLesson', 'lesson');
    const goToReview = vi.fn();
    // With `canReview` set, a link to user 99 goes to `goToReview` instead of the browser.
    CoreContentLinksDelegate.registerHandler(Object.assign(handler, { canReview: true, goToReview }));
    const [action] = await actionsFor('/mod/lesson/grade.php?id=9&userid=99', 4);
    await action.action(student);
    expect(goToReview).toHaveBeenCalledExactlyOnceWith(
      '/mod/lesson/grade.php?id=9&userid=99',
      { id: '9', userid: '99' },
      4,
      student,
    );
  });
});
